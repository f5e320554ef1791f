/*
 * Turns the scene into textured quads, grouped into batches. collect() walks the tree and gives
 * the running graphics it reaches a Drawn, with the clip, mask, alpha, order and control that they
 * inherit. The result is kept in `last` until drawOrderChanged(); while it holds, measure() only
 * works out the clips again. updateClipping() decides from it what is culled, and whether the kept
 * sight may be reused. paint() then goes through the list: begin() sets up one graphic, whose
 * draw() calls back into the painter, and the quads end up in add().
 */
#include "engine/Painter.h"

#include "engine/Canvas.h"
#include "engine/Class.h"
#include "engine/Glyphs.h"
#include "engine/Pointer.h"
#include "engine/Selectable.h"
#include "engine/Text.h"
#include "engine/World.h"

namespace engine {
namespace {

enum class Role : std::uint8_t { None, Graphic, ClipRect, Mask, CanvasGroup, Canvas, Effect, Control, Pressed };

// The first match decides, so the order counts: a Selectable that also handles clicks is a
// Control, not merely Pressed.
Role askRole(const Component& component) {
    if (dynamic_cast<const Graphic*>(&component)) return Role::Graphic;
    if (dynamic_cast<const ClipRect*>(&component)) return Role::ClipRect;
    if (dynamic_cast<const SoftMask*>(&component)) return Role::Mask;
    if (dynamic_cast<const CanvasGroup*>(&component)) return Role::CanvasGroup;
    if (dynamic_cast<const Canvas*>(&component)) return Role::Canvas;
    if (dynamic_cast<const Shadow*>(&component) || dynamic_cast<const Outline*>(&component)) return Role::Effect;
    if (dynamic_cast<const Selectable*>(&component)) return Role::Control;
    const bool pressed =
        dynamic_cast<const PointerClickHandler*>(&component) || dynamic_cast<const PointerDownHandler*>(&component);
    return pressed ? Role::Pressed : Role::None;
}

/// Remembers the role of each class: that is far quicker than asking every component what it is.
Role roleOf(const Component& component) {
    static auto* roles = new std::unordered_map<const ClassInfo*, Role>;
    const auto [entry, fresh] = roles->try_emplace(&component.classInfo(), Role::None);
    if (fresh) entry->second = askRole(component);
    return entry->second;
}

/// The upright rectangle on the screen around `r`, which is seen from the object's pivot.
Rect onScreen(const Transform& place, const Rect& r) {
    const Mat4& m = place.toWorld();
    const Vec2 center = Vec2(m * Vec4(r.center(), 0, 1));
    // Adds up how far both axes reach in x and in y. A rectangle of 100 by 20, turned by 90
    // degrees, becomes 20 wide and 100 high.
    const Vec2 half = (glm::abs(Vec2(m[0])) * r.width + glm::abs(Vec2(m[1])) * r.height) * 0.5f;
    return {center.x - half.x, center.y - half.y, half.x * 2, half.y * 2};
}

/// A child of a long list, and the range of its graphics in Sight::all.
struct Row {
    Object* object;
    // A half-open range. It fits only until keep() sorts the list, so updateClipping() uses the
    // rows up before that.
    std::size_t first, last;
};
constexpr std::size_t longList = 30;

/// The part of the screen that a ClipRect lets through, together with those above it.
struct Area {
    const ClipRect* clip;
    // Index of the next clip above in Sight::areas, negative if there is none. That entry stands
    // before this one, which lets measure() work from front to back.
    int above;
    Rect rect;
};

/// All graphics of the scene as they are drawn.
struct Sight {
    std::vector<Drawn> all;
    std::vector<Area> areas;
    std::vector<Row> rows;
    // whether list rows out of view were left out: then it has to be collected again when something moves
    bool isPart = false;
};

/// The sight that was collected last. `holds`: whether it can be used after measuring its clips again. `changes` counts
/// the calls of drawOrderChanged(); `kept` is their number when the sight was stored.
struct {
    Sight sight;
    bool holds = false;
    std::uint64_t changes = 0, kept = 0;
} last;

// The padding counts left, bottom, right, top: a width of 100 with 10 and 20 at the sides leaves
// 70, starting at 10. A padding larger than the rectangle leaves a width of 0, not a negative one.
// A turned clip lets through the upright rectangle around it.
Rect areaOf(const ClipRect& clip, const Rect* above) {
    const Rect own = clip.transform().rect();
    const Vec4& padding = clip.padding;
    const Rect seen = onScreen(
        clip.transform(), {own.x + padding[0], own.y + padding[1], std::max(0.f, own.width - padding[0] - padding[2]),
                           std::max(0.f, own.height - padding[1] - padding[3])});
    return above ? above->cut(seen) : seen;
}

/// An id for what a control acts on. In a row with a content id, each control gets one of its own, made from the row's
/// id and the control's name. Ids of rows may be small numbers, as those of objects are. The multiplication spreads
/// them, so that they equal no other row's and no object's.
std::uint64_t meaningOf(const Object& control, const Object* row) {
    if (!row) return control.contentId();
    const std::uint64_t own = &control == row ? 0 : std::hash<std::string>()(control.name());
    return std::max<std::uint64_t>((row->contentId() + 1) * 0x9E3779B97F4A7C15 ^ own, 1);
}

// `state` is for the graphics on this object, `below` for its children. A clip or a mask goes into
// `below` alone, so it leaves the graphics beside it untouched, while alpha, order and control go
// into both. Parents are collected before children and earlier siblings before later ones, which
// is the order of drawing among equal canvas orders.
void collect(const Object& object, Drawn state, Sight& sight) {
    if (!object.activeInTree()) return;
    auto& all = sight.all;
    const std::size_t first = all.size();
    Drawn below = state;
    bool effects = false;
    const Selectable* control = nullptr;
    bool pressed = false;
    if (object.hasContentId()) state.row = &object;
    for (Component* component : object.components()) {
        const Role role = roleOf(*component);
        // a greyed-out control counts, too, even if it isn't running
        if (role == Role::Control) control = static_cast<const Selectable*>(component);
        if (!component->running()) continue;
        switch (role) {
            case Role::None: break;
            // Only a place is taken here. The state is filled in after the loop, since a later
            // component may still change it.
            case Role::Graphic: all.emplace_back().graphic = static_cast<Graphic*>(component); break;
            case Role::Effect: effects = true; break;
            case Role::Mask:
                // A mask without a sprite leaves the one from above in force; one with a sprite
                // replaces it.
                if (static_cast<SoftMask*>(component)->sprite()) below.mask = static_cast<SoftMask*>(component);
                break;
            case Role::CanvasGroup:
                // Nested groups multiply: 0.5 inside 0.5 gives 0.25. Once a group is untouchable,
                // no group below it can undo that.
                state.alpha *= static_cast<CanvasGroup*>(component)->alpha();
                state.untouchable = state.untouchable || !static_cast<CanvasGroup*>(component)->touchable;
                break;
            case Role::Control:
            case Role::Pressed: pressed = true; break;
            case Role::Canvas:
                state.order = static_cast<Canvas*>(component)->order;
                state.onCanvas = true;
                break;
            case Role::ClipRect: {
                const auto* clip = static_cast<const ClipRect*>(component);
                below.clip = areaOf(*clip, below.clipped ? &below.clip : nullptr);
                below.clipped = true;
                sight.areas.push_back({clip, below.area, below.clip});
                below.area = static_cast<int>(sight.areas.size()) - 1;
                break;
            }
        }
    }
    // The nearest object that can be pressed wins. With a mere handler on it `control` is null,
    // which also ends the control from above.
    if (pressed) {
        state.control = control;
        state.pressed = &object;
        state.contentId = meaningOf(object, state.row);
    }
    for (std::size_t i = first; i < all.size(); ++i) {
        Graphic* graphic = all[i].graphic;
        all[i] = state;
        all[i].graphic = graphic;
        all[i].effects = effects;
    }
    below.alpha = state.alpha;
    below.order = state.order;
    below.onCanvas = state.onCanvas;
    below.contentId = state.contentId;
    below.control = state.control;
    below.pressed = state.pressed;
    below.row = state.row;
    below.untouchable = state.untouchable;
    const bool isList = below.clipped && object.children().size() > longList;
    for (Object* child : object.children()) {
        if (child->hidden() && below.clipped &&
            !below.clip.overlaps(onScreen(child->transform(), child->transform().rect()))) {
            sight.isPart = true;
            continue;
        }
        const std::size_t before = all.size();
        collect(*child, below, sight);
        if (isList && all.size() > before) sight.rows.push_back({child, before, all.size()});
    }
}

/// Measures the clips of a sight again. That is enough for most frames, since they only move things.
void measure(Sight& sight) {
    if (sight.areas.empty()) return;
    for (Area& area : sight.areas)
        area.rect =
            areaOf(*area.clip, area.above < 0 ? nullptr : &sight.areas[static_cast<std::size_t>(area.above)].rect);
    for (Drawn& drawn : sight.all)
        if (drawn.clipped) drawn.clip = sight.areas[static_cast<std::size_t>(drawn.area)].rect;
}

void keep(Sight sight) {
    const auto lower = [](const Drawn& a, const Drawn& b) { return a.order < b.order; };
    auto& all = sight.all;
    // The stable sort keeps the order of the tree among equal canvas orders: 0, 1, 0 becomes 0, 0,
    // 1 with the first 0 still before the second.
    if (!std::is_sorted(all.begin(), all.end(), lower)) std::stable_sort(all.begin(), all.end(), lower);
    last.sight = std::move(sight);
    last.kept = last.changes;
}

bool isOut(const Drawn& drawn) {
    return drawn.clip.width <= 0 || drawn.clip.height <= 0 ||
           !drawn.clip.overlaps(onScreen(drawn.graphic->transform(), drawn.graphic->transform().rect()));
}

bool isInside(const Rect& inner, const Rect& outer) {
    constexpr float rounding = 0.5f;
    return inner.x > outer.x - rounding && inner.right() < outer.right() + rounding && inner.y > outer.y - rounding &&
           inner.top() < outer.top() + rounding;
}

std::uint8_t toByte(float part) {
    return static_cast<std::uint8_t>(std::clamp(part, 0.f, 1.f) * 255 + 0.5f);
}

// Lower left, upper left, upper right, lower right. smoothEdges() and addCut() depend on this
// order.
std::array<Vec2, 4> cornersOf(const Rect& r) {
    return {Vec2(r.x, r.y), Vec2(r.x, r.top()), Vec2(r.right(), r.top()), Vec2(r.right(), r.y)};
}

/// The corners of a part of a texture, in the order of cornersOf(). Fractions count from above, positions from below.
std::array<Vec2, 4> fractionsOf(const Rect& r) {
    return {Vec2(r.x, r.top()), Vec2(r.x, r.y), Vec2(r.right(), r.y), Vec2(r.right(), r.top())};
}

}  // namespace

// Only updateClipping() sets `holds`. Until it has run after a change, each call collects the
// scene anew. The list belongs to `last`, so a later call may replace what the reference shows.
const std::vector<Drawn>& drawOrder() {
    if (last.holds) {
        measure(last.sight);
    } else {
        Sight sight;
        collect(world().scene(), {}, sight);
        keep(std::move(sight));
    }
    return last.sight.all;
}

// Gives the stored list without measuring its clips, so they may be those of an earlier moment. It
// collects again only if drawOrderChanged() was called since.
const std::vector<Drawn>& lastDrawOrder() {
    return last.kept == last.changes ? last.sight.all : drawOrder();
}

void drawOrderChanged() {
    last.holds = false;
    ++last.changes;
}

void updateClipping() {
    // Empties `last` first: the signals below may change the scene, and their handlers may call drawOrder(), which
    // fills `last` anew.
    const bool isNew = !std::exchange(last.holds, false);
    Sight sight = std::exchange(last.sight, {});
    const std::uint64_t changes = last.changes;
    if (isNew) {
        sight = {};
        collect(world().scene(), {}, sight);
    } else {
        measure(sight);
    }
    for (const Row& row : std::exchange(sight.rows, {})) {
        const Rect own = onScreen(row.object->transform(), row.object->transform().rect());
        const bool hidden =
            std::all_of(sight.all.begin() + static_cast<std::ptrdiff_t>(row.first),
                        sight.all.begin() + static_cast<std::ptrdiff_t>(row.last), [&](const Drawn& drawn) {
                            const Transform& place = drawn.graphic->transform();
                            return isOut(drawn) && isInside(onScreen(place, place.rect()), own);
                        });
        row.object->setHidden(hidden);
        sight.isPart = sight.isPart || hidden;
    }
    for (const Drawn& drawn : sight.all) {
        // A graphic can only have left its clip since the last time if the sight is new.
        if (!drawn.clipped && !isNew) continue;
        Graphic& graphic = *drawn.graphic;
        if (!graphic.running()) continue;  // a signal before this one has switched it off
        if (drawn.clipped) {
            // A graphic that comes under a clip starts as culled, so that setCulled(false) is a
            // change for it if it is in view.
            if (!std::exchange(graphic.clipped_, true)) graphic.culled_ = true;
            graphic.setCulled(isOut(drawn));
        } else if (std::exchange(graphic.clipped_, false)) {
            // Without this a graphic that was culled when it lost its clip would stay so, and
            // paint() would skip it.
            graphic.setCulled(false);
        }
    }
    // A signal has changed the scene, so this sight is out of date. Dropping it leaves `holds`
    // false, and the next drawOrder() collects again.
    if (last.changes != changes) return;
    last.holds = !sight.isPart;
    keep(std::move(sight));
}

bool belowClip(const Object& object) {
    for (const Object* above = object.parent(); above; above = above->parent())
        for (const Component* component : above->components())
            if (roleOf(*component) == Role::ClipRect && component->running()) return true;
    return false;
}

void Painter::paint(int width, int height) {
    vertices_.clear();
    batches_.clear();
    // Forgets the mask, as it may have moved since the last frame; begin() would otherwise take
    // the same component for unchanged.
    mask_ = {};
    glyphs::tidy();
    const Rect screen{0, 0, static_cast<float>(width), static_cast<float>(height)};
    for (const Drawn& drawn : drawOrder()) {
        if (!drawn.onCanvas || drawn.alpha <= 0.002f || drawn.graphic->culled()) continue;
        clip_ = drawn.clipped ? drawn.clip.cut(screen) : screen;
        begin(drawn);
        if (drawn.effects)
            drawWithEffects(*drawn.graphic);
        else
            drawn.graphic->draw(*this);
    }
}

void Painter::begin(const Drawn& drawn) {
    const Transform& place = drawn.graphic->transform();
    const Mat4& m = place.toWorld();
    toScreen_ = &m;
    tint_ = drawn.graphic->tint() * Color{1, 1, 1, drawn.alpha};
    upright_ = std::abs(m[0][1]) < 1e-4f && std::abs(m[1][0]) < 1e-4f;
    whole_ = {};
    stretch_ = Vec2(1);
    shift_ = Vec2(0);
    // Stretches and shifts an upright graphic so that its edges meet whole pixels. From 10.3 to
    // 30.7 it becomes 10 to 31, so 20.4 pixels are stretched to 21. One pixel is the least, so
    // thin lines don't vanish; a side of 0.01 or less isn't stretched.
    if (upright_) {
        const Rect r = onScreen(place, place.rect());
        const Vec2 low(r.x, r.y), size(r.width, r.height);
        const Vec2 wholeLow = glm::round(low), whole = glm::max(glm::round(low + size) - wholeLow, Vec2(1));
        for (int i = 0; i < 2; ++i)
            if (size[i] > 0.01f) stretch_[i] = whole[i] / size[i];
        shift_ = wholeLow - low * stretch_;
    }
    // `own` is still set if cutOut() was called outside wear(). That call clears the component, so
    // without the test a following graphic with no mask would keep the cut-out.
    if (drawn.mask != mask_.component || mask_.own) wear(drawn.mask);
}

void Painter::wear(const SoftMask* mask) {
    if (mask)
        cutOut(*mask->sprite(), mask->transform());
    else
        mask_ = {};
    mask_.component = mask;
    mask_.own = false;
}

void Painter::cutOut(const Sprite& sprite, const Transform& masked) {
    mask_ = {};
    mask_.own = true;
    mask_.picture = sprite.texture->handle();
    const Rect own = masked.rect(), part = sprite.uv();
    const float parts[] = {part.x, part.y, part.width, part.height};
    for (std::size_t i = 0; i < 4; ++i) mask_.part[i] = static_cast<std::uint16_t>(std::lround(parts[i] * 65535));
    mask_.sliced = sprite.border != Vec4(0);
    mask_.slices[0] = Slices(sprite, 0, own.width);
    mask_.slices[1] = Slices(sprite, 1, own.height);
    // From the screen to fractions of the mask's rectangle, counted from the upper left.
    Mat4 uv(1);
    uv[0][0] = 1 / std::max(own.width, 0.01f);
    uv[1][1] = -1 / std::max(own.height, 0.01f);
    // Takes the upper left corner to (0, 0) and the lower right one to (1, 1). With x from -50 and
    // a width of 100, 50 gives 50 / 100 + 0.5 = 1.
    uv[3] = Vec4(-own.x * uv[0][0], -own.top() * uv[1][1], 0, 1);
    Mat4 place = masked.toWorld();
    if (std::abs(glm::determinant(place)) < 1e-12f) place = Mat4(1);
    mask_.toFractions = uv * glm::inverse(place);
}

// Draws the graphic once for each shadow and eight times for each outline, in steps of 45 degrees,
// and itself last so that it lies on top. The distances are turned and scaled with the object, but
// the matrix's translation is left out.
void Painter::drawWithEffects(Graphic& graphic) {
    const Mat4& m = *toScreen_;
    const auto again = [&](Vec2 distance, const Color& color) {
        effect_ = {Vec2(m[0]) * distance.x + Vec2(m[1]) * distance.y, color, true};
        graphic.draw(*this);
    };
    for (const Component* component : graphic.object().components()) {
        if (!component->running()) continue;
        if (const auto* shadow = dynamic_cast<const Shadow*>(component)) again(shadow->distance, shadow->color);
        if (const auto* outline = dynamic_cast<const Outline*>(component))
            for (int i = 0; i < 8; ++i) {
                const float angle = static_cast<float>(i) * glm::radians(45.f);
                again(Vec2(std::cos(angle), std::sin(angle)) * outline->width, outline->color);
            }
    }
    effect_.on = false;
    graphic.draw(*this);
}

void Painter::rect(unsigned picture, const Rect& at, const Rect& uv, const Color& color) {
    quad(picture, cornersOf(at), fractionsOf(uv), color);
    if (!upright_ && whole_.width > 0) smoothEdges(picture, at, uv, color);
}

/// Lets each outer edge fade over one more pixel.
void Painter::smoothEdges(unsigned picture, const Rect& at, const Rect& uv, const Color& color) {
    const auto places = cornersOf(at), parts = fractionsOf(uv);
    // In the order of the edges: left, top, right, bottom. A piece inside a larger graphic gets no
    // fading where it meets its neighbours.
    const bool outer[] = {at.x <= whole_.x + 0.01f, at.top() >= whole_.top() - 0.01f,
                          at.right() >= whole_.right() - 0.01f, at.y <= whole_.y + 0.01f};
    const Mat4& m = *toScreen_;
    const auto onScreen = [&](Vec2 p) { return Vec2(m[0]) * p.x + Vec2(m[1]) * p.y + Vec2(m[3]); };
    for (std::size_t i = 0; i < 4; ++i) {
        const std::size_t next = (i + 1) % 4;
        const Vec2 from = onScreen(places[i]), to = onScreen(places[next]);
        const Vec2 inwards = onScreen(at.center()) - from, along = to - from;
        const float length = glm::length(along);
        if (!outer[i] || length < 0.01f) continue;
        // A normal of the edge, one pixel long; it is flipped if it points to the centre.
        Vec2 away = Vec2(along.y, -along.x) / length;
        if (glm::dot(away, inwards) > 0) away = -away;
        const std::array<Vec2, 4> edge{from, to, to + away, from + away};
        const std::array<Vec2, 4> edgeParts{parts[i], parts[next], parts[next], parts[i]};
        add(picture, edge, edgeParts, color, true);
    }
}

void Painter::sprite(const Sprite& sprite, const Rect& at, const Color& color) {
    rect(sprite.texture->handle(), at, sprite.uv(), color);
}

void Painter::quad(unsigned picture, std::span<const Vec2, 4> at, std::span<const Vec2, 4> uv, const Color& color) {
    const Mat4& m = *toScreen_;
    std::array<Vec2, 4> places;
    for (std::size_t i = 0; i < 4; ++i)
        places[i] = (Vec2(m[0]) * at[i].x + Vec2(m[1]) * at[i].y + Vec2(m[3])) * stretch_ + shift_;
    mask_.sliced ? addCut(picture, places, uv, color) : add(picture, places, uv, color);
}

// Takes positions that are already on the screen, so neither matrix nor stretching applies.
void Painter::pixels(unsigned picture, const Rect& at, const Rect& uv, const Color& color) {
    mask_.sliced ? addCut(picture, cornersOf(at), fractionsOf(uv), color)
                 : add(picture, cornersOf(at), fractionsOf(uv), color);
}

// Cuts the quad where the slices of the mask meet. Within one slice the way from the quad to the
// mask's sprite is even, but not across a border, so a single quad couldn't be interpolated
// properly. add() shifts the corners by the effect later, hence `moved` is counted in here.
void Painter::addCut(unsigned picture, std::span<const Vec2, 4> at, std::span<const Vec2, 4> uv, const Color& color) {
    const Vec2 moved = effect_.on ? effect_.moved : Vec2(0);
    const Vec2 from = mask_.fractionsAt(at[0] + moved), to = mask_.fractionsAt(at[2] + moved);
    // the quad isn't cut up if the mask is turned relative to it
    if (std::abs(mask_.fractionsAt(at[1] + moved).x - from.x) > 0.001f) return add(picture, at, uv, color);
    std::array<std::array<float, 4>, 2> cuts;
    for (int axis = 0; axis < 2; ++axis) {
        const auto& place = mask_.slices[axis].place;
        const float length = to[axis] - from[axis];
        // Gives the cut as a fraction of the quad: if that reaches from 0.2 to 0.7 of the mask, a
        // border at 0.3 lies at 0.1 / 0.5 = 0.2. A border outside lands on 0 or 1, and the strip
        // it would close off is empty.
        const auto cut = [&](float where) {
            return length == 0 ? 0 : std::clamp((where - from[axis]) / length, 0.f, 1.f);
        };
        // The slices count from below, the fractions from above. What lies beyond the mask is not drawn.
        for (std::size_t i = 0; i < 4; ++i) cuts[axis][i] = cut(axis ? 1 - place[i] : place[i]);
        // A flipped or downward running side gives falling numbers; the strips need them rising.
        std::sort(cuts[axis].begin(), cuts[axis].end());
    }
    const auto between = [](std::span<const Vec2, 4> corners, float x, float y) {
        return glm::mix(glm::mix(corners[0], corners[3], x), glm::mix(corners[1], corners[2], x), y);
    };
    for (std::size_t i = 0; i < 3; ++i)
        for (std::size_t j = 0; j < 3; ++j) {
            const float left = cuts[0][i], right = cuts[0][i + 1], low = cuts[1][j], high = cuts[1][j + 1];
            if (right <= left || high <= low) continue;
            const Vec2 parts[] = {{left, low}, {left, high}, {right, high}, {right, low}};
            std::array<Vec2, 4> places, pictures;
            for (std::size_t k = 0; k < 4; ++k) {
                places[k] = between(at, parts[k].x, parts[k].y);
                pictures[k] = between(uv, parts[k].x, parts[k].y);
            }
            add(picture, places, pictures, color);
        }
}

void Painter::add(unsigned picture, std::span<const Vec2, 4> at, std::span<const Vec2, 4> uv, Color color,
                  bool fading) {
    color = color * tint_;
    // An effect replaces the colour but keeps the graphic's alpha as a factor: 0.5 of 0.5 gives
    // 0.25.
    if (effect_.on) color = {effect_.color.r, effect_.color.g, effect_.color.b, effect_.color.a * color.a};
    if (color.a <= 0) return;
    const std::uint8_t red = toByte(color.r), green = toByte(color.g), blue = toByte(color.b), alpha = toByte(color.a);
    // Only the last batch is extended, because joining an earlier one would change the drawing
    // order. Two masks cut from one texture can share a batch, as their coordinates stand in the
    // corners.
    if (batches_.empty() || batches_.back().picture != picture || !(batches_.back().clip == clip_) ||
        batches_.back().mask != mask_.picture)
        batches_.push_back({picture, mask_.picture, clip_, 0});
    ++batches_.back().quads;
    for (std::size_t i = 0; i < 4; ++i) {
        const Vec2 place = at[i] + effect_.moved * (effect_.on ? 1.f : 0.f);
        Vec2 mask = mask_.picture ? mask_.fractionsAt(place) : Vec2(0);
        if (mask_.sliced) mask = {mask_.slices[0].inSprite(mask.x), 1 - mask_.slices[1].inSprite(1 - mask.y)};
        // Written byte by byte: copying an array would wait for the bytes that were just written into it.
        gpu::Vertex& corner = vertices_.emplace_back();
        corner.at = place;
        corner.picture = uv[i];
        corner.color[0] = red;
        corner.color[1] = green;
        corner.color[2] = blue;
        // The last two corners are the outer ones of an edge from smoothEdges().
        corner.color[3] = fading && i >= 2 ? 0 : alpha;
        corner.mask = mask;
        corner.maskPart = mask_.part;
    }
}

}  // namespace engine
