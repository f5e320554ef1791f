#pragma once
#include <vector>

#include "engine/Component.h"

namespace engine {

/// What something would like along an axis (0: width, 1: height); below 0: no opinion.
struct SizeHint {
    float min = -1, preferred = -1, flexible = -1;
};

/// A component with a say in its object's size.
class Sized {
public:
    virtual ~Sized() = default;
    virtual SizeHint sizeHint(int axis) const = 0;
    /// The higher one overrules where it has an opinion.
    virtual int priority() const { return 0; }
    /// Its object is no part of the parent's layout.
    virtual bool ignored() const { return false; }
};

/// What all components of an object wish together; no opinion counts as 0.
SizeHint sizeHintOf(const Object& object, int axis);

/// A component that places its children, or sizes its own object, when the layouts are brought up to date.
class Arranger {
public:
    virtual ~Arranger() = default;
    virtual void arrange(int axis) = 0;
    /// It places its children, so their wishes concern it. Those that size their own object go first.
    virtual bool arrangesChildren() const { return false; }
};

/// Sets minimum, preferred and flexible sizes by hand; 0 to ignore it, as a child that takes no part.
class LayoutElement : public Component, public Sized {
public:
    SizeHint sizeHint(int axis) const override;
    int priority() const override { return 1; }
    bool ignored() const override { return ignore; }
    void setMin(Vec2 min);
    void setPreferred(Vec2 preferred);
    void changed();

    bool ignore = false;
    Vec2 min{-1}, preferred{-1}, flexible{-1};
};

enum class Align { LowerLeft, Lower, LowerRight, Left, Center, Right, UpperLeft, Upper, UpperRight };
constexpr const char* names(Align) {
    return "lowerLeft lower lowerRight left center right upperLeft upper upperRight";
}
/// The fractions of the free room left of and below what is aligned.
Vec2 alignment(Align align);

class LayoutGroup : public Component, public Sized, public Arranger {
public:
    bool arrangesChildren() const override { return true; }
    /// Call it after changing a field.
    void changed();

    /// Left, bottom, right, top.
    Vec4 padding{0};
    Align align = Align::UpperLeft;

protected:
    void engineEnabled() override { changed(); }
    void engineDisabled() override { changed(); }
    void engineResized() override { changed(); }
    std::vector<Object*> arranged() const;
    float paddings(int axis) const { return padding[axis] + padding[axis + 2]; }
    /// Places a child's rectangle by its distance from the left or upper edge.
    void put(Object& child, int axis, float position, float size) const;
};

/// Children in a row or a column, in order. They get their wishes as far as there is room; `expand` shares what is left
/// even among those that did not ask for it.
class LineLayout : public LayoutGroup {
public:
    SizeHint sizeHint(int axis) const override;
    void arrange(int axis) override;

    float spacing = 0;
    bool controlWidth = true, controlHeight = true;
    bool expandWidth = false, expandHeight = false;

protected:
    explicit LineLayout(int along) : along_(along) {}
    int along_;
};
class RowLayout : public LineLayout {
public:
    RowLayout() : LineLayout(0) {}
};
class ColumnLayout : public LineLayout {
public:
    ColumnLayout() : LineLayout(1) {}
};
/// A row where there is more width than height, and enough of it, else a column: one template for phones and pads.
class FoldLayout : public LineLayout {
public:
    FoldLayout() : LineLayout(1) {}
    void arrange(int axis) override;
};

/// Cells of one size, line by line from the upper left; 0 columns: as many as fit.
class GridLayout : public LayoutGroup {
public:
    SizeHint sizeHint(int axis) const override;
    void arrange(int axis) override;
    void setCellSize(Vec2 size);

    Vec2 cellSize{100}, spacing{0};
    int columns = 0, rows = 0;
    /// Cells are as much wider as a line has room for them.
    bool stretch = false;
    /// No line has more cells than it takes to fill all alike.
    bool even = false;
    /// Where two lines just don't fit into the parent, all cells are lower, down to this, however many there are.
    float minCellHeight = 0;

private:
    int columnsFor(float width, int count) const;
    float height() const;
    float cell(int axis, int across) const;
};

/// Gives its own object the size its content prefers.
class SizeFitter : public Component, public Arranger {
public:
    void arrange(int axis) override;

    bool width = false, height = false;

protected:
    void engineEnabled() override;
};

/// Keeps a width to height ratio inside the parent, or around it.
class AspectFitter : public Component, public Arranger {
public:
    enum class Mode { WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent };
    friend constexpr const char* names(Mode) {
        return "widthControlsHeight heightControlsWidth fitInParent envelopeParent";
    }
    void arrange(int axis) override;

    float ratio = 1;
    Mode mode = Mode::FitInParent;

protected:
    void engineEnabled() override;
    void engineResized() override;
};

}  // namespace engine
