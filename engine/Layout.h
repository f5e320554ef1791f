#pragma once
#include <vector>

#include "engine/Component.h"

namespace engine {

/// The size that a component would like along an axis (0: width, 1: height). 0 is a real size, below 0 means no wish.
/// `flexible` is its share of free space, in proportion to that of others.
struct SizeHint {
    float min = -1, preferred = -1, flexible = -1;
};

/// A component with a say in its object's size.
class Sized {
public:
    virtual ~Sized() = default;
    virtual SizeHint sizeHint(int axis) const = 0;
    /// Decides between the components of an object, for each value of the hint: the highest priority that has a wish
    /// wins. Among equal priorities it is the largest value.
    virtual int priority() const { return 0; }
    /// Whether its object takes no part in the parent's layout.
    virtual bool ignored() const { return false; }
};

/// The size hints of an object's components taken together. A value that none of them wishes for is 0.
SizeHint sizeHintOf(const Object& object, int axis);

/// A component that places its children, or sizes its own object, when the layouts are brought up to date.
class Arranger {
public:
    virtual ~Arranger() = default;
    virtual void arrange(int axis) = 0;
    /// Whether it places its object's children, so that their size hints concern it. On one object, those that size the
    /// object itself are called first.
    virtual bool arrangesChildren() const { return false; }
};

/// Sets the minimum, preferred and flexible size of its object by hand. 0 is a real size, below 0 means no wish. With
/// `ignore`, the object takes no part in its parent's layout.
class LayoutElement : public Component, public Sized {
public:
    SizeHint sizeHint(int axis) const override;
    int priority() const override { return 1; }
    bool ignored() const override { return ignore; }
    void setMin(Vec2 min);
    void setPreferred(Vec2 preferred);
    /// Call it after changing a field without a setter.
    void changed();

    bool ignore = false;
    Vec2 min{-1}, preferred{-1}, flexible{-1};
};

enum class Align { LowerLeft, Lower, LowerRight, Left, Center, Right, UpperLeft, Upper, UpperRight };
constexpr const char* names(Align) {
    return "lowerLeft lower lowerRight left center right upperLeft upper upperRight";
}
/// Which fractions of the free space lie to the left of the content and below it.
Vec2 alignment(Align align);

/// Base of the layouts that place their object's children.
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
    /// Places a child along an axis. `position` is the distance from the left or upper edge.
    void put(Object& child, int axis, float position, float size) const;
};

/// Places the children in a row or a column, in order. They get their preferred sizes as far as there is room. What is
/// left goes to flexible children, and with `expandWidth` or `expandHeight` to all. Without `controlWidth` or
/// `controlHeight` the children keep their own size.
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
/// A row if its object is wider than high and the children fit beside each other, else a column. So one template serves
/// phones and pads.
class FoldLayout : public LineLayout {
public:
    FoldLayout() : LineLayout(1) {}
    void arrange(int axis) override;
};

/// Places the children in cells of one size, line by line from the upper left. With 0 columns and 0 rows, a line has as
/// many cells as fit.
class GridLayout : public LayoutGroup {
public:
    SizeHint sizeHint(int axis) const override;
    void arrange(int axis) override;
    void setCellSize(Vec2 size);

    Vec2 cellSize{100}, spacing{0};
    int columns = 0, rows = 0;
    /// Makes cells wider until they fill the line.
    bool stretch = false;
    /// Spreads the cells evenly over the lines: 8 cells with space for 5 per line become 4 and 4.
    bool even = false;
    /// If two lines of cells don't fit into the parent's height, all cells become lower so that two do, however many
    /// lines there are. If they had to be lower than this, they keep their height. 0: never.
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

/// Gives its object a ratio of width to height: by its own width or height, or as large as fits into the parent, or
/// just large enough to cover it.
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
