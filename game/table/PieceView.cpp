/*
 * Moves, scales, fades and removes the pieces of a pile, and runs steps on them after a delay. A
 * delayed step waits in steps_ under an event name of its own until that event makes onLater run
 * it. A piece leaves through remove, which cuts its link to the model before the view goes; fade
 * and swallow end there too, on a visible table only after the alpha animation.
 */
#include "game/table/PieceView.h"

#include <numbers>

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Log.h"
#include "game/table/ZQVGame.h"
#include "game/table/ZQVGamePlace.h"
#include "ui/ZQVTweens.h"

namespace ZQ::Game::Common {

void PieceView::destroy() {
    if (m_owner) m_owner->removeChild(this);
}

// Both comparisons are exact. A tween that isn't enabled doesn't count, whatever its `to` holds.
bool PieceView::liesAt(engine::Vec2 target) const {
    const auto* way = get<ZQVPositionTween>();
    return engine::Vec2(transform().position()) == target &&
           (!way || !way->enabled() || engine::Vec2(way->to) == target);
}

void PieceView::fit(engine::Vec2 size, bool animated) {
    // The lower limit of 1 keeps a side of length 0 from dividing by zero. A piece of 60 by 90
    // gets the scale 0.5 for a place of 30 by 45.
    const engine::Vec2 scale = size / glm::max(transform().size(), engine::Vec2(1));
    // Each new card lays its pile out again. An animation that began anew each time would end long after the move.
    const auto* growth = get<ZQVScaleTween>();
    if (animated && growth && growth->enabled() && engine::Vec2(growth->to) == scale) return;
    ZQVObject::scaleTo(scale.x, scale.y, animated ? m_animationDuration : 0, 0, ZQVTweenMethod::EaseInOut);
}

engine::Object& PileView::spot(ZQVGame& game, const std::string& name) {
    engine::Object* found = game.object().find(name);
    if (found && found->child("card")) return *found;
    engine::logError("{}: a pile needs the object '{}' with a 'card' in it", game.object().name(), name);
    if (!found) found = engine::Object::make(name, &game.object());
    engine::Object::make("card", found)->transform().setSize({60, 90});
    return *found;
}

engine::Vec2 PileView::pieceSize() const {
    return slot().transform().size();
}

void PileView::apply(const Props& props) {
    for (const auto& [name, value] : props) {
        const engine::FieldInfo* setting = classInfo().field(name);
        // A field that can't read the number as text is tried again as a switch: 2 becomes "true",
        // 0 and -1 become "false".
        if (setting && !setting->read(*this, std::to_string(value))) setting->read(*this, value > 0 ? "true" : "false");
    }
}

void PileView::later(float delay, std::function<void()> step) {
    if (delay <= 0) return step();
    static std::int32_t count = 0;
    const std::string event = uniqueEvent(std::to_string(++count));
    steps_[event] = std::move(step);
    eventSign(event, &PileView::onLater);
    eventSchedule(event, 1, 0, static_cast<std::int64_t>(delay * 1000));
}

void PileView::onLater(ZQEvent& e) {
    // The step leaves the map before it runs, and the local keeps it alive meanwhile, even if it
    // destroys the pile.
    const auto step = steps_.extract(e.m_name);
    eventUnsign(e.m_name, &PileView::onLater);
    if (step) step.mapped()();
}

void PileView::lodge(PieceView& piece) {
    piece.fit(pieceSize(), false);
    // The parent is set first, because the world position is converted to one relative to it.
    piece.object().setParent(&object());
    piece.transform().setWorldPosition(slot().transform().worldPosition());
}

void PileView::remove(PieceView& piece) {
    piece.unlink();
    piece.destroy();
}

void PileView::fade(PieceView& piece) {
    if (!piece.object().activeInTree()) return remove(piece);
    // The pile may be gone before the animation ends, hence the weak reference.
    piece.onAlphaEnd = [self = engine::WeakRef<PileView>(this)](ZQVObject& view) {
        if (self) self->remove(dynamic_cast<PieceView&>(view));
    };
    piece.alphaTo(0, piece.m_animationDuration, 0);
}

void PileView::swallow(PieceView& piece) {
    piece.object().setParent(&object(), true);
    const engine::Vec3 at = slot().transform().position();
    piece.moveTo(at.x, at.y, piece.m_animationDuration, 0, ZQVTweenMethod::EaseInOut);
    piece.fit(pieceSize(), true);
    // This comes last, since on a covered table it removes the piece at once.
    fade(piece);
}

void PileView::gatherAround(const Place::ZQVGamePlace& player) {
    if (const auto* picture = player.object().find("View - avatar"))
        transform().setPosition(picture->transform().position());
}

void PileView::fan(const Pieces& pieces, Place::ZQVGamePlace* player, float spread) {
    static constexpr struct {
        std::string_view align;
        float angle;
    } seats[] = {{"DR", 35}, {"DT", 35}, {"DC", -5}, {"DL", -45}, {"UL", 215}, {"UT", 215}, {"UR", 135}, {"UC", 175}};
    float base = 31;
    for (const auto& seat : seats)
        if (player && player->m_align() == seat.align) base = seat.angle;
    const auto count = static_cast<std::int32_t>(pieces.size());
    // Up to five pieces lie 15 degrees apart; nine with a spread of 2 get 180 / 18 = 10.
    const float step = count <= 5 ? 15 : 180 / (spread * static_cast<float>(count));
    const auto* app = ZQApplication::app();
    const float away = !app || app->isPhone() ? 40 : 20;
    for (std::int32_t i = 0; i < count; ++i) {
        PieceView& piece = *pieces[static_cast<std::size_t>(i)];
        // The angle falls from piece to piece: four pieces around the base 31 get 61, 46, 31 and
        // 16 degrees.
        const float angle = base + step * static_cast<float>(count - i - count / 2);
        const float radians = angle * std::numbers::pi_v<float> / 180;
        const float duration = m_immediate ? 0 : piece.m_animationDuration;
        piece.fit(pieceSize(), true);
        piece.rotateTo(angle, duration, 0, ZQVTweenMethod::EaseInOut);
        piece.moveTo(-away * std::sin(radians), away * std::cos(radians), duration, 0, ZQVTweenMethod::EaseInOut);
        piece.placed = true;
    }
    if (player) player->bringToFront();
}

void PileView::change(Property property, bool all, const Chosen& chosen, bool on, bool modify) {
    for (PieceView* view : pieces()) {
        const auto piece = view ? view->piece() : nullptr;
        if (!piece) continue;
        const bool among = all || std::count(chosen.begin(), chosen.end(), piece) > 0;
        // Chosen pieces get `on`. With `modify` the others get the opposite, so `on` = false gives
        // them true; without it they keep what they had.
        if (among || modify) property(*view, among == on);
    }
}

}  // namespace ZQ::Game::Common
