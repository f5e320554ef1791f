/*
 * Turns pointer events into touches in the table's own coordinates and hands them to the active
 * game objects. Each event is filtered by its pointer, scaled by pointOf and passed to a touches
 * method, which repeats it to every object that eachActive visits. The second set of touches
 * methods does the same for a touch that concerns a particular active object. The rest finds the
 * object under a point and orders objects within the game layer.
 */
#include "game/table/ZQVGame.h"
#include "app/ZQApplication.h"
#include "engine/Pointer.h"
#include "game/adapters/ZQAGame.h"

namespace ZQ::Game::Common {

namespace {
constexpr int mouse = -1, firstFinger = 0;
// Further fingers are ignored in all handlers, so a second finger can neither start nor end a
// touch.
bool counts(const engine::PointerEvent& event) {
    return event.id == mouse || event.id == firstFinger;
}
// With a scale of 2 the screen point (300, 200) becomes (150, 100).
engine::Vec2 pointOf(const engine::PointerEvent& event) {
    return event.at / ZQApplication::app()->scale();
}
}  // namespace

void ZQVGame::onPointerDown(engine::PointerEvent& event) {
    if (!counts(event)) return;
    m_isPressed = true;
    touchesBegan(pointOf(event));
}

void ZQVGame::onPointerUp(engine::PointerEvent& event) {
    if (!counts(event)) return;
    // Cleared before the objects are told, so they already find the pointer released.
    m_isPressed = false;
    touchesEnded(pointOf(event));
}

void ZQVGame::onPointerCancel(engine::PointerEvent& event) {
    if (!counts(event)) return;
    m_isPressed = false;
    touchesCancelled(pointOf(event));
}

void ZQVGame::onPointerMove(engine::PointerEvent& event) {
    // The mouse also reports moves with no button down, while a finger counts only between its
    // press and its release.
    if (event.id == mouse || (event.id == firstFinger && m_isPressed)) touchesMoved(pointOf(event));
}

void ZQVGame::touchesBegan(Point touch) {
    eachActive([&](ZQVGameObject& object) { object.touchesBegan(touch); });
}
void ZQVGame::touchesMoved(Point touch) {
    eachActive([&](ZQVGameObject& object) { object.touchesMoved(touch); });
}
void ZQVGame::touchesEnded(Point touch) {
    eachActive([&](ZQVGameObject& object) { object.touchesEnded(touch); });
}
void ZQVGame::touchesCancelled(Point touch) {
    eachActive([&](ZQVGameObject& object) { object.touchesCancelled(touch); });
}
void ZQVGame::touchesBegan(ZQVActiveObject& obj, Point coords) {
    eachActive([&](ZQVGameObject& object) { object.touchesBegan(obj, coords); });
}
void ZQVGame::touchesMoved(ZQVActiveObject& obj, Point coords) {
    eachActive([&](ZQVGameObject& object) { object.touchesMoved(obj, coords); });
}
void ZQVGame::touchesEnded(ZQVActiveObject& obj, Point coords) {
    eachActive([&](ZQVGameObject& object) { object.touchesEnded(obj, coords); });
}
void ZQVGame::touchesCancelled(ZQVActiveObject& obj, Point coords) {
    eachActive([&](ZQVGameObject& object) { object.touchesCancelled(obj, coords); });
}

// Tests objects with the given member function and keeps the one with the highest sibling index.
// For indices 2, 5, 5 the second 5 wins, because >= lets the later of equals replace the earlier.
// The result is null without a game layer or a hit.
ZQVGameObject* ZQVGame::topmost(Point pos, bool (ZQVGameObject::*hit)(engine::Vec3) const) const {
    ZQVGameObject* top = nullptr;
    if (!m_gameLayer) return top;
    for (ZQVGameObject* object : m_gameLayer->findAll<ZQVGameObject>(false))
        if ((object->*hit)({pos, 0}) && (!top || object->object().siblingIndex() >= top->object().siblingIndex()))
            top = object;
    return top;
}

ZQVGameObject* ZQVGame::hitTest(Point pos) const {
    return topmost(pos, &ZQVGameObject::hitTest);
}
ZQVGameObject* ZQVGame::hitTestAux(Point pos) const {
    return topmost(pos, &ZQVGameObject::hitTestAux);
}

bool ZQVGame::isTouchesAvailable() const {
    return game_ && game_->isGameRun();
}

// Returns its argument so that calls can be chained, as insertSubview does. The argument must not
// be null.
engine::Object* ZQVGame::addSubview(engine::Object* v) {
    v->setParent(m_gameLayer);
    return v;
}

void ZQVGame::insertSubview(ZQVGameObject& v, int index) {
    addSubview(&v.object())->setSiblingIndex(index);
}

void ZQVGame::bringSubviewToFront(ZQVObject* v) {
    if (!v) return;
    // If the layer is this table's own object, v is moved directly. Otherwise the layer's own
    // ZQVGameObject does it, and without one nothing happens.
    if (m_gameLayer == &object())
        v->bringToFront();
    else if (auto* layer = m_gameLayer ? m_gameLayer->get<ZQVGameObject>() : nullptr)
        layer->bringSubviewToFront(v);
}

}  // namespace ZQ::Game::Common
