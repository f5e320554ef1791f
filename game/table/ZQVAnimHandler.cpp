/*
 * Runs queued steps in order, across frames. engineUpdate() ends pauses and waits for lost owners,
 * then calls next() until a step has to wait; an awaited event arrives in onEventNext() instead,
 * which goes on at once. While m_isWait is set, an m_pause above zero counts down, and otherwise
 * the handler is signed to the event of m_current.
 */
#include "game/table/ZQVAnimHandler.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/World.h"

namespace ZQ::Game::Common {

static const auto declaration = engine::Class<ZQVAnimHandler>("ZQ::Game::Common::ZQVAnimHandler").base<ZQVObject>();
static const auto handlerOfSlots =
    engine::Class<ZQ::Slot::Common::ZQVAnimHandler>("ZQ::Slot::Common::ZQVAnimHandler").base<ZQVAnimHandler>();

void ZQVAnimHandler::queue(std::deque<ZQMAnim>& steps, std::function<void()> play, std::string eventName,
                           engine::Tracked* eventOwner) {
    if (!play) return logWrn("Anim add error. Reason: method == null");
    steps.push_back({std::move(play), std::move(eventName), {}});
    if (eventOwner) steps.back().eventOwner = eventOwner;
}

void ZQVAnimHandler::add(std::function<void()> play, std::string eventName, engine::Tracked* eventOwner) {
    queue(m_listAnim, std::move(play), std::move(eventName), eventOwner);
}

void ZQVAnimHandler::addToEnd(std::function<void()> play, std::string eventName, engine::Tracked* eventOwner) {
    queue(m_listAnimEnd, std::move(play), std::move(eventName), eventOwner);
}

void ZQVAnimHandler::addFromEnd() {
    for (ZQMAnim& step : std::exchange(m_listAnimEnd, {})) m_listAnim.push_back(std::move(step));
}

bool ZQVAnimHandler::skipToEnd() {
    if (m_listAnimEnd.empty()) return false;
    // Must come first, or it would drop the steps that addFromEnd() moves over.
    clear();
    addFromEnd();
    next();
    return true;
}

void ZQVAnimHandler::pause(std::int32_t milliseconds) {
    ZQMAnimPause step(milliseconds);
    step.eventName = fmt::format("ZQVAnimHandler::eventPause{}_{}", uniqueName(), ++m_pauseId);
    add(step);
}

void ZQVAnimHandler::clear() {
    m_listAnim.clear();
    stopWaiting();
    m_pauseId = 0;
}

void ZQVAnimHandler::stopWaiting() {
    // Must precede the reset of m_pause, which tells whether next() signed an event.
    if (m_isWait && m_pause <= 0) eventUnsign(m_current.eventName, &ZQVAnimHandler::onEventNext);
    m_pause = 0;
    m_isWait = false;
}

void ZQVAnimHandler::next() {
    if (m_listAnim.empty()) return;
    m_current = std::move(m_listAnim.front());
    m_listAnim.pop_front();
    m_pause = static_cast<float>(m_current.m_pause) / 1000;
    m_isWait = m_pause > 0 || !m_current.eventName.empty();
    // Signed before the step plays, so an event raised during it isn't missed.
    if (m_isWait && m_pause <= 0) eventSign(m_current.eventName, &ZQVAnimHandler::onEventNext);
    // Plays a copy, as the step may lead to another next(), which overwrites m_current while the
    // step still runs.
    if (const auto play = m_current.play) play();
}

void ZQVAnimHandler::onEventNext(ZQEvent&) {
    stopWaiting();
    next();
}

void ZQVAnimHandler::engineUpdate() {
    const float delta = engine::world().gameDelta();
    if (m_pause > delta) {
        m_pause -= delta;
    } else if (m_pause > 0) {
        stopWaiting();
        // The name is copied because a handler of the event may start another step and overwrite
        // m_current.
        if (const std::string ended = m_current.eventName; !ended.empty()) eventSend(ended);
    } else if (m_isWait && m_current.eventOwner && !*m_current.eventOwner) {
        stopWaiting();
    }
    while (!m_isWait && !m_listAnim.empty()) next();
}

}  // namespace ZQ::Game::Common
