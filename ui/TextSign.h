#pragma once
#include "engine/Component.h"

/// Shows a picture as long as the text on its own object says something, such as that a page is empty.
class TextSign : public engine::Component {
public:
    engine::WeakRef<engine::Object> sign;

protected:
    void engineStart() override { engineLateUpdate(); }
    void engineLateUpdate() override;
};
