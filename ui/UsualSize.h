#pragma once
#include "engine/Component.h"

/// Keeps a form at the size, in template units, that it has in a window 1280 points wide. Wider windows leave room
/// around it.
class UsualSize : public engine::Component {
protected:
    void engineEnabled() override { engineUpdate(); }
    void engineUpdate() override;
};
