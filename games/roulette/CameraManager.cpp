#include "games/roulette/CameraManager.h"

#include "engine/Class.h"
#include "engine/World.h"

namespace ZQ::Game::Roulette::Content {

static const auto manager = engine::Class<CameraManager>("ZQ::Game::Roulette::Content::CameraManager")
                                .field("desktopCameras", &CameraManager::desktopCameras)
                                .field("mobileCameras", &CameraManager::mobileCameras)
                                .field("m_wheel", &CameraManager::m_wheel)
                                .field("m_table", &CameraManager::m_table);
static const auto debug = engine::Class<DebugManager>("ZQ::Game::Roulette::Content::DebugManager")
                              .field("forceMobile", &DebugManager::forceMobile);
static const auto view =
    engine::Class<CameraView>("ZQ::Game::Roulette::Content::CameraView").field("spins", &CameraView::spins);

constexpr float duration = 0.5f;

void CameraView::engineEnabled() {
    manager_ = object().findAbove<CameraManager>();
    if (!manager_) return;
    passed_ = manager_->moves_ ? 0 : duration;
    wheelFrom_ = poseOf(*manager_->m_wheel);
    tableFrom_ = poseOf(*manager_->m_table);
    size_ = transform().size();
    manager_->moving_ = passed_ < duration;
}

CameraView::Pose CameraView::poseOf(const engine::Object& object) {
    return {object.transform().position(), object.transform().scale().x};
}

/// While the player bets, the felt takes the whole width and the height that its numbers can use; on a wide screen it
/// lies on its side. The wheel is above it, and may find no room there until it turns. If it turns beside the felt, it
/// is as high as there is room.
CameraView::Rooms CameraView::rooms() const {
    const engine::Rect all = transform().boundsIn(manager_->m_table->parent()->transform());
    constexpr float leastWheel = 150, flat = 0.7f;
    float felt = all.width > all.height ? std::min(all.height, all.width * 0.4f) : all.height * 0.865f;
    if (all.height - felt < leastWheel) felt = all.height;
    const engine::Vec2 size(all.width, felt);
    const engine::Rect left{all.x, all.y, all.width * 0.44f, all.height};
    const bool beside = all.width > 2 * all.height;
    const float wheel = beside ? std::clamp(left.height / left.width, flat, 1.f) : flat;
    if (!spins)
        return {{all.x, all.y + felt, all.width, all.height - felt}, {all.x, all.y, all.width, felt}, size, wheel};
    if (beside) return {left, {all.x + all.width * 0.46f, all.y, all.width * 0.54f, all.height}, size, wheel};
    return {{all.x, all.y + all.height * 0.46f, all.width, all.height * 0.54f},
            {all.x, all.y, all.width, all.height * 0.45f},
            size,
            wheel};
}

CameraView::Pose CameraView::goal(const engine::Object& object, const engine::Rect& room) {
    const engine::Vec2 size = object.transform().size();
    return {engine::Vec3(room.center(), 0),
            std::min(room.width / std::max(1.f, size.x), room.height / std::max(1.f, size.y))};
}

void CameraView::move(engine::Object& object, const Pose& from, const Pose& to, float part) {
    const float scale = glm::mix(from.scale, to.scale, part);
    const engine::Vec3 position = glm::mix(from.position, to.position, part);
    if (object.transform().position() == position && object.transform().scale().x == scale) return;
    object.transform().setPosition(position);
    object.transform().setScale(engine::Vec3(scale));
}

void CameraView::engineUpdate() {
    if (!manager_) return;
    passed_ = std::min(duration, passed_ + engine::world().realDelta());
    manager_->moving_ = passed_ < duration;
    show();
}

/// Ends the animation, since its starting points belong to the old size.
void CameraView::engineResized() {
    const engine::Vec2 size = transform().size();
    if (std::exchange(size_, size) != size) passed_ = duration;
    show();
}

/// Moves wheel and felt towards their places. In the first frame and after a resize they are there at once. Nothing
/// changes for those that are in place.
void CameraView::show() {
    if (!manager_) return;
    const float t = passed_ / duration, part = t * t * (3 - 2 * t);
    const Rooms rooms = this->rooms();
    if (manager_->m_table->transform().size() != rooms.size) manager_->m_table->transform().setSize(rooms.size);
    engine::Transform& wheel = manager_->m_wheel->transform();
    if (const engine::Vec2 drawn(wheel.width(), wheel.width() * rooms.wheelHeight); wheel.size() != drawn)
        wheel.setSize(drawn);
    move(*manager_->m_wheel, wheelFrom_, goal(*manager_->m_wheel, rooms.wheel), part);
    move(*manager_->m_table, tableFrom_, goal(*manager_->m_table, rooms.felt), part);
}

}  // namespace ZQ::Game::Roulette::Content
