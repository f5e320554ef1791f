/*
 * Works out how large objects want to be and places children in rows, columns and grids, one axis
 * per call. Line layouts combine the merged hints of their children, and being components with a
 * hint themselves, they pass nested needs up to the parent. arrange() then divides the object's
 * current size and leaves the placing of each child to put(), while the two fitters size their own
 * object. Grid heights and aspect ratios depend on the width, so the width must be settled before
 * the call for axis 1. Setters and engine callbacks arrange nothing themselves; they report to the
 * world.
 */
#include "engine/Layout.h"

#include "engine/Class.h"
#include "engine/World.h"

namespace engine {
namespace {

const Class<LayoutElement> element = Class<LayoutElement>("engine::LayoutElement")
                                         .field("ignore", &LayoutElement::ignore)
                                         .field("min", &LayoutElement::min)
                                         .field("preferred", &LayoutElement::preferred)
                                         .field("flexible", &LayoutElement::flexible);
const Class<LayoutGroup> layoutGroup = Class<LayoutGroup>("engine::LayoutGroup")
                                           .field("padding", &LayoutGroup::padding)
                                           .field("align", &LayoutGroup::align);
// The direction, along_, is not among the fields: constructors set it, and FoldLayout chooses it
// anew in each arrange().
const Class<LineLayout> lineLayout = Class<LineLayout>("engine::LineLayout")
                                         .base<LayoutGroup>()
                                         .field("spacing", &LineLayout::spacing)
                                         .field("controlWidth", &LineLayout::controlWidth)
                                         .field("controlHeight", &LineLayout::controlHeight)
                                         .field("expandWidth", &LineLayout::expandWidth)
                                         .field("expandHeight", &LineLayout::expandHeight);
const Class<RowLayout> row = Class<RowLayout>("engine::RowLayout").base<LineLayout>();
const Class<ColumnLayout> column = Class<ColumnLayout>("engine::ColumnLayout").base<LineLayout>();
const Class<FoldLayout> fold = Class<FoldLayout>("engine::FoldLayout").base<LineLayout>();
const Class<GridLayout> grid = Class<GridLayout>("engine::GridLayout")
                                   .base<LayoutGroup>()
                                   .field("cellSize", &GridLayout::cellSize)
                                   .field("spacing", &GridLayout::spacing)
                                   .field("columns", &GridLayout::columns)
                                   .field("rows", &GridLayout::rows)
                                   .field("stretch", &GridLayout::stretch)
                                   .field("even", &GridLayout::even)
                                   .field("minCellHeight", &GridLayout::minCellHeight);
const Class<SizeFitter> fitter =
    Class<SizeFitter>("engine::SizeFitter").field("width", &SizeFitter::width).field("height", &SizeFitter::height);
const Class<AspectFitter> aspect =
    Class<AspectFitter>("engine::AspectFitter").field("ratio", &AspectFitter::ratio).field("mode", &AspectFitter::mode);

}  // namespace

// Each of the three values is decided on its own. If one component wishes for min 50 only, with
// priority 1, and another for min and preferred 200, with priority 0, the result is min 50 and
// preferred 200.
SizeHint sizeHintOf(const Object& object, int axis) {
    SizeHint result{0, 0, 0};
    // Holds the priority that supplied each value so far; -1 lets a component of priority 0
    // replace the initial 0.
    int at[3] = {-1, -1, -1};
    for (Component* component : object.components()) {
        const Sized* sized = component->sized();
        if (!sized || !component->enabled()) continue;
        const SizeHint sizeHint = sized->sizeHint(axis);
        const int priority = sized->priority();
        // The loop walks from min to preferred to flexible by pointer, so SizeHint must keep these
        // three floats in this order.
        const float* from = &sizeHint.min;
        float* to = &result.min;
        for (int i = 0; i < 3; ++i) {
            if (from[i] < 0 || priority < at[i]) continue;
            to[i] = priority > at[i] ? from[i] : std::max(to[i], from[i]);
            at[i] = priority;
        }
    }
    // The values may come from different components, so preferred can end up below min. The clamp
    // in LineLayout::arrange() needs them in order.
    result.preferred = std::max(result.preferred, result.min);
    return result;
}

SizeHint LayoutElement::sizeHint(int axis) const {
    return {min[axis], preferred[axis], flexible[axis]};
}

void LayoutElement::setMin(Vec2 value) {
    if (min == value) return;
    min = value;
    changed();
}

void LayoutElement::setPreferred(Vec2 value) {
    if (preferred == value) return;
    preferred = value;
    changed();
}

void LayoutElement::changed() {
    world().layoutChanged(object());
}

// Relies on the order of Align: three per line, left to right, from the lowest line up. Center is
// 4, so 4 % 3 = 1 and 4 / 3 = 1 give 0.5 and 0.5.
Vec2 alignment(Align align) {
    const int index = static_cast<int>(align);
    return {static_cast<float>(index % 3) / 2, static_cast<float>(index / 3) / 2};
}

void LayoutGroup::changed() {
    world().layoutChanged(object());
}

// Keeps the order of the children and leaves out inactive ones. A disabled component can't exclude
// its object, even if it has `ignore` set.
std::vector<Object*> LayoutGroup::arranged() const {
    std::vector<Object*> children;
    children.reserve(object().children().size());
    const auto ignored = [](const Component* component) {
        return component->sized() && component->enabled() && component->sized()->ignored();
    };
    for (Object* child : object().children())
        if (child->active() && std::none_of(child->components().begin(), child->components().end(), ignored))
            children.push_back(child);
    return children;
}

void LayoutGroup::put(Object& child, int axis, float position, float size) const {
    Transform& place = child.transform();
    // Whole vectors are read and written back with one component changed, so the result for the
    // other axis survives.
    Vec2 min = place.anchorMin(), max = place.anchorMax(), delta = place.sizeDelta(),
         anchored = place.anchoredPosition();
    const float pivot = place.pivot()[axis], scale = place.scale()[axis];
    // Both anchors go to the same edge, left or top. Vertical positions count downward from there,
    // hence the minus signs below: at position 10, size 100, pivot 0.25 and scale 1, the anchored
    // value is 35 across and -85 down.
    min[axis] = max[axis] = axis == 0 ? 0 : 1;
    delta[axis] = size;
    anchored[axis] = axis == 0 ? position + size * pivot * scale : -position - size * (1 - pivot) * scale;
    place.setAnchors(min, max);
    place.setSizeDelta(delta);
    place.setAnchoredPosition(anchored);
}

// Along the line the hints add up; across it the largest counts. Two children that prefer 30 and
// 50, with spacing 10 and padding 5 on both sides, make 100 along the line and 60 across.
SizeHint LineLayout::sizeHint(int axis) const {
    const auto children = arranged();
    const bool control = axis == 0 ? controlWidth : controlHeight;
    const bool expand = axis == 0 ? expandWidth : expandHeight;
    SizeHint total{0, 0, 0};
    for (const Object* child : children) {
        SizeHint sizeHint = sizeHintOf(*child, axis);
        if (!control) sizeHint = {child->transform().size()[axis], child->transform().size()[axis], 0};
        if (expand) sizeHint.flexible = std::max(sizeHint.flexible, 1.f);
        if (axis == along_) {
            total = {total.min + sizeHint.min, total.preferred + sizeHint.preferred,
                     total.flexible + sizeHint.flexible};
        } else {
            total = {std::max(total.min, sizeHint.min), std::max(total.preferred, sizeHint.preferred),
                     std::max(total.flexible, sizeHint.flexible)};
        }
    }
    float around = paddings(axis);
    // Without children there are no gaps; the check keeps size() - 1 from wrapping around.
    if (axis == along_ && !children.empty()) around += spacing * static_cast<float>(children.size() - 1);
    return {total.min + around, total.preferred + around, total.flexible};
}

void LineLayout::arrange(int axis) {
    const auto children = arranged();
    const bool control = axis == 0 ? controlWidth : controlHeight;
    const bool expand = axis == 0 ? expandWidth : expandHeight;
    const float size = transform().size()[axis], inner = size - paddings(axis);
    const float before = axis == 0 ? padding[0] : padding[3];
    // alignment() measures from below but positions count from the top, so the vertical fraction
    // is turned round.
    const float at = axis == 0 ? alignment(align).x : 1 - alignment(align).y;
    // Must treat a child just as sizeHint() does, or the rooms handed out below won't add up to
    // the total.
    const auto wishFor = [&](const Object& child) {
        SizeHint sizeHint = sizeHintOf(child, axis);
        if (!control) sizeHint = {child.transform().size()[axis], child.transform().size()[axis], 0};
        if (expand) sizeHint.flexible = std::max(sizeHint.flexible, 1.f);
        return sizeHint;
    };
    if (axis != along_) {
        for (Object* child : children) {
            const SizeHint sizeHint = wishFor(*child);
            // A flexible child fills the inner size, another one stops at its preferred size.
            // Neither goes below its minimum, even if it then sticks out.
            const float own =
                control ? std::clamp(inner, sizeHint.min,
                                     sizeHint.flexible > 0 ? std::max(sizeHint.min, inner) : sizeHint.preferred)
                        : sizeHint.preferred;
            put(*child, axis, before + (inner - own) * at, own);
        }
        return;
    }
    const SizeHint total = sizeHint(axis);
    // The total already contains padding and spacing, so it is compared with the full size, not
    // with `inner`.
    const float free = size - total.preferred;
    // Free space per unit of flexibility: with 100 free and children of flexibility 1 and 3, the
    // share is 25 and they gain 25 and 75.
    const float share = total.flexible > 0 && free > 0 ? free / total.flexible : 0;
    // How far children get from minimum to preferred size. With totals of 100 and 200 and a size
    // of 150 it is 0.5, so a child with 20 and 60 gets 40. Below the total minimum it is 0 and the
    // children overflow.
    const float squeeze =
        total.preferred > total.min ? std::clamp((size - total.min) / (total.preferred - total.min), 0.f, 1.f) : 1;
    // Alignment moves the whole line only if no flexible child takes up the free space.
    float position = before + (share == 0 ? std::max(0.f, free) * at : 0);
    for (Object* child : children) {
        const SizeHint sizeHint = wishFor(*child);
        const float room = sizeHint.min + (sizeHint.preferred - sizeHint.min) * squeeze + sizeHint.flexible * share;
        const float own = control ? room : sizeHint.preferred;
        put(*child, axis, position + (room - own) * at, own);
        position += room + spacing;
    }
}

void FoldLayout::arrange(int axis) {
    constexpr float rounding = 0.5f;
    // sizeHint(0) adds up widths only while along_ is 0, so the row must be set before it is
    // tested. The tolerance keeps a row whose minimum exceeds the width by a rounding error.
    along_ = 0;
    if (transform().width() <= transform().height() || sizeHint(0).min > transform().width() + rounding) along_ = 1;
    LineLayout::arrange(axis);
}

// The result is at least 1, also without children, since callers divide by it. A fixed column
// count goes before a row count; 7 cells in 3 rows need 3 columns.
int GridLayout::columnsFor(float width, int count) const {
    if (columns > 0) return columns;
    if (rows > 0) return std::max(1, (count + rows - 1) / rows);
    const float step = cellSize.x + spacing.x;
    // The last cell needs no spacing after it, so one spacing is added to the room: width 320,
    // cells of 100 and spacing 10 give 330 / 110 = 3. The small extra keeps rounding from losing a
    // cell that just fits.
    const int most = step > 0 ? std::max(1, static_cast<int>((width - paddings(0) + spacing.x + 0.001f) / step)) : 1;
    if (!even || count == 0) return most;
    const int lines = (count + most - 1) / most;
    return (count + lines - 1) / lines;
}

SizeHint GridLayout::sizeHint(int axis) const {
    const int count = static_cast<int>(arranged().size());
    const int across = columnsFor(transform().width(), count);
    // If the columns follow from the width, the width hint asks for one cell only. The line count
    // uses the current width.
    const int cells = axis == 0 ? (columns > 0 || rows > 0 ? across : 1) : (count + across - 1) / across;
    const float own = axis == 0 ? cellSize.x : height();
    const float size = paddings(axis) + static_cast<float>(cells) * (own + spacing[axis]) - spacing[axis];
    // Without cells, the subtracted spacing would push the height below the padding.
    return {std::max(size, paddings(axis)), std::max(size, paddings(axis)), -1};
}

float GridLayout::height() const {
    const Object* parent = object().parent();
    if (minCellHeight <= 0 || !parent) return cellSize.y;
    // With cell height 200, minimum 120, spacing 10 and no padding, a parent 330 high gives cells
    // of 160; one 210 high would give 100, so they stay at 200.
    const float half = (parent->transform().height() - paddings(1) - spacing.y) / 2;
    return half < minCellHeight ? cellSize.y : std::min(half, cellSize.y);
}

float GridLayout::cell(int axis, int across) const {
    if (axis != 0) return height();
    if (!stretch) return cellSize.x;
    // Width 350 with spacing 10 and 3 cells gives 360 / 3 - 10 = 110.
    return (transform().width() - paddings(0) + spacing.x) / static_cast<float>(across) - spacing.x;
}

void GridLayout::arrange(int axis) {
    const auto children = arranged();
    const int count = static_cast<int>(children.size());
    const int across = columnsFor(transform().width(), count);
    // A single line that isn't full is aligned by the cells it has. In a grid of several lines,
    // the last one starts at the same edge as the others.
    const int used = axis == 0 ? std::min(across, count) : (count + across - 1) / across;
    const float size = cell(axis, across), step = size + spacing[axis];
    const float free = transform().size()[axis] - paddings(axis) - (static_cast<float>(used) * step - spacing[axis]);
    const float at = axis == 0 ? alignment(align).x : 1 - alignment(align).y;
    const float start = (axis == 0 ? padding[0] : padding[3]) + free * at;
    for (int i = 0; i < count; ++i)
        put(*children[static_cast<std::size_t>(i)], axis,
            start + static_cast<float>(axis == 0 ? i % across : i / across) * step, size);
}

void GridLayout::setCellSize(Vec2 size) {
    if (size == cellSize) return;
    cellSize = size;
    changed();
}

void SizeFitter::engineEnabled() {
    world().layoutChanged(object());
}

void SizeFitter::arrange(int axis) {
    if (!(axis == 0 ? width : height)) return;
    Vec2 size = transform().size();
    size[axis] = sizeHintOf(object(), axis).preferred;
    transform().setSize(size);
}

void AspectFitter::engineEnabled() {
    world().layoutChanged(object());
}
void AspectFitter::engineResized() {
    world().layoutChanged(object());
}

void AspectFitter::arrange(int axis) {
    // Both dimensions are handled in the call for axis 1. A ratio of 0 or less has no usable size
    // and leaves the object as it is.
    if (axis == 0 || ratio <= 0) return;
    const Object* parent = object().parent();
    const Vec2 room = parent ? parent->transform().size() : transform().size();
    switch (mode) {
        case Mode::WidthControlsHeight: transform().setHeight(transform().width() / ratio); break;
        case Mode::HeightControlsWidth: transform().setWidth(transform().height() * ratio); break;
        case Mode::FitInParent:
        case Mode::EnvelopeParent: {
            // True if the room is too narrow for its height. With room 400 by 300 and ratio 2,
            // fitting goes by width and gives 400 by 200; covering goes by height and gives 600 by
            // 300.
            const bool wide = room.x < room.y * ratio;
            const bool byWidth = wide == (mode == Mode::FitInParent);
            transform().setAnchors({0, 0}, {1, 1});
            transform().setAnchoredPosition(Vec2(0));
            transform().setSize(byWidth ? Vec2(room.x, room.x / ratio) : Vec2(room.y * ratio, room.y));
            break;
        }
    }
}

}  // namespace engine
