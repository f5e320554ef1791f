#pragma once
#include "engine/Component.h"

/// Shows a sign as long as the text on its own object isn't empty, for example when it says that a page is empty.
class TextSign : public engine::Component {
public:
    engine::WeakRef<engine::Object> sign;

protected:
    void engineStart() override { engineLateUpdate(); }
    void engineLateUpdate() override;
};
