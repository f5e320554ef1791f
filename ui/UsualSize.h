#pragma once
#include "engine/Component.h"

/// Keeps a form as large, in units, as in a window of 1280 points. Larger windows leave room around it.
class UsualSize : public engine::Component {
protected:
    void engineEnabled() override { engineUpdate(); }
    void engineUpdate() override;
};
