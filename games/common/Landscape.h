#pragma once
#include "engine/Component.h"

/// The position of its object on a table that is wider than high. Without this component the template's own position is
/// used on all tables. While it is in use, the parent's layout ignores the object.
class LandscapePlace : public engine::Component {
public:
    void turn(bool sideways);

    /// Anchors in parts of the parent, and distances from them: both left, bottom, right, top.
    engine::Vec4 anchor{0, 0, 1, 1}, fill{0};
    /// Whether the object is hidden there, because there is no room for it.
    bool gone = false;

private:
    bool sideways_ = false;
};

/// A table whose parts may have a LandscapePlace. Its shape may change at any time.
class LandscapeTable : public engine::Component {
public:
    bool isLandscape() const;

    /// Tables lower than this keep their upright order, for example on a phone that is held sideways.
    float least = 0;

protected:
    void engineResized() override;
};
