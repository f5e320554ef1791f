#include "game/table/ZQVAnimHandler.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/World.h"

namespace ZQ::Game::Common {

static const auto declaration = engine::Class<ZQVAnimHandler>("ZQ::Game::Common::ZQVAnimHandler").base<ZQVObject>();
static const auto ofSlots =
    engine::Class<ZQ::Slot::Common::ZQVAnimHandler>("ZQ::Slot::Common::ZQVAnimHandler").base<ZQVAnimHandler>();

void ZQVAnimHandler::add(std::function<void()> play, std::string eventName) {
    m_listAnim.push_back({std::move(play), std::move(eventName)});
}

void ZQVAnimHandler::addToEnd(std::function<void()> play, std::string eventName) {
    m_listAnimEnd.push_back({std::move(play), std::move(eventName)});
}

void ZQVAnimHandler::addFromEnd() {
    for (ZQMAnim& step : std::exchange(m_listAnimEnd, {})) m_listAnim.push_back(std::move(step));
}

void ZQVAnimHandler::pause(std::int32_t milliseconds) {
    m_listAnim.push_back({nullptr, {}, std::max(static_cast<float>(milliseconds) / 1000, 0.001f)});
}

void ZQVAnimHandler::clear() {
    m_listAnim.clear();
    stopWaiting();
}

void ZQVAnimHandler::stopWaiting() {
    if (!m_event.empty()) eventUnsign(std::exchange(m_event, {}), &ZQVAnimHandler::onEventNext);
    m_pause = 0;
    m_isWait = false;
}

void ZQVAnimHandler::next() {
    if (m_listAnim.empty()) return;
    const ZQMAnim step = std::move(m_listAnim.front());
    m_listAnim.pop_front();
    m_event = step.eventName;
    m_pause = step.pause;
    m_isWait = m_pause > 0 || !m_event.empty();
    if (!m_event.empty()) eventSign(m_event, &ZQVAnimHandler::onEventNext);
    if (step.play) step.play();
}

void ZQVAnimHandler::onEventNext(ZQEvent&) {
    stopWaiting();
    next();
}

void ZQVAnimHandler::engineUpdate() {
    if (m_pause > 0 && (m_pause -= engine::world().gameDelta()) <= 0) stopWaiting();
    while (!m_isWait && !m_listAnim.empty()) next();
}

}  // namespace ZQ::Game::Common
