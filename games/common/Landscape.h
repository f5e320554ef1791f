#pragma once
#include "engine/Component.h"

/// Where its object stands on a table that is wider than high; without it the template's own place serves both. The
/// parent's layout has no say there.
class LandscapePlace : public engine::Component {
public:
    void turn(bool sideways);

    /// Parts of the parent, and distances from them: both left, bottom, right, top.
    engine::Vec4 anchor{0, 0, 1, 1}, fill{0};
    /// There is no room for it.
    bool gone = false;

private:
    bool sideways_ = false;
};

/// A table with such places. It may turn at any time.
class LandscapeTable : public engine::Component {
public:
    bool isLandscape() const;

    /// Lower tables keep their upright order, as on a phone that is held sideways.
    float least = 0;

protected:
    void engineResized() override;
};
