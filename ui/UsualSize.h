#pragma once
#include "engine/Component.h"

/// Keeps a form as large, in units, as in a usual window. A large one, whose letters grow less than it does, leaves
/// room around it.
class UsualSize : public engine::Component {
protected:
    void engineEnabled() override { engineUpdate(); }
    void engineUpdate() override;
};
