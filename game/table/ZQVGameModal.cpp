/*
 * Runs a modal by two points in time, m_timeShow and m_timeHide, which showModal() and hideModal()
 * set and a repeating timer compares with the clock. onTick() makes the modal appear once the
 * first is reached, updates the countdown while it is up, and closes it once the second is
 * reached. The forms without arguments act at once and don't wait for a tick.
 */
#include "game/table/ZQVGameModal.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "game/table/ZQVGame.h"
#include "ui/ZQVModalManager.h"

static const auto declaration = engine::Class<ZQVGameModal>("ZQ::Game::Common::Modal::ZQVGameModal")
                                    .base<ZQVModal>()
                                    .optional("timerLabel", &ZQVGameModal::timerLabel)
                                    .optional("timerLabel2", &ZQVGameModal::timerLabel2);

namespace ZQ::Game::Common::Modal {

void ZQVGameModal::onAwake() {
    ZQVModal::onAwake();
    engine::setText(timerLabel, "");
    engine::setText(timerLabel2, "");
}

void ZQVGameModal::onCreate() {
    ZQVModal::onCreate();
    m_owner = context().as<ZQVGame>();
    eventSign(uniqueEvent("timer"), &ZQVGameModal::onTick);
    eventSchedule(uniqueEvent("timer"), 0, 100, 100);
}

// Clears m_shows directly, so retiring doesn't itself call onHideModal().
void ZQVGameModal::onRetire() {
    m_shows = false;
    ZQVModal::onRetire();
}

// The data is stored before onSetData() runs, so an override can read it through m_data().
void ZQVGameModal::m_data(engine::Value data) {
    data_ = std::move(data);
    onSetData();
}

void ZQVGameModal::onHardBackButtonPress() {
    if (!givesWay()) return;
    hideModal();
    ZQApplication::app()->onEscape(true, false);  // the key is meant for what lies below
}

// Turns seconds into clock times: at 50000, a delay of 2 and a period of 10 give m_timeShow 52000
// and m_timeHide 62000. Without an end m_timeHide becomes 0, which also cancels an earlier
// deadline.
void ZQVGameModal::schedule(float delay, float period, bool ends) {
    create();
    const std::int64_t now = ZQCommon::now();
    m_timeShow = now + static_cast<std::int64_t>(delay * 1000);
    m_timeHide = ends ? m_timeShow + static_cast<std::int64_t>(period * 1000) : 0;
    // A modal that is already up won't pass through doShowModal() again, so its elapsed time
    // restarts here.
    if (m_shows && now >= m_timeShow && (!ends || now < m_timeHide)) m_time = now;
}

void ZQVGameModal::showModal(float delay) {
    schedule(delay, 0, false);
}
void ZQVGameModal::showModal(float delay, float period) {
    schedule(delay, period, true);
}
void ZQVGameModal::showModal() {
    showModal(0);
    doShowModal();
}

void ZQVGameModal::doShowModal() {
    create();
    // If the manager refuses, the times stay unchanged, and a due m_timeShow makes onTick() try
    // again.
    if (m_shows || !m_modalManager || !m_modalManager->modalShow(this)) return;
    const std::int64_t now = ZQCommon::now();
    // The real start replaces the planned one, but the deadline stays. Planned for 52000 to 62000
    // and shown at 52040, the modal has a whole time of 9960.
    if (m_timeShow != 0) m_timeShow = now;
    // A deadline that has already passed would close the modal at the next tick, so it is dropped.
    if (m_timeHide <= now) m_timeHide = 0;
    m_time = now;
    m_shows = true;
    onShowModal();
}

// Only moves the deadline. onTick() closes the modal later and then calls onTimer(), which the
// form without a delay doesn't do.
void ZQVGameModal::hideModal(float delay) {
    m_timeHide = ZQCommon::now() + static_cast<std::int64_t>(delay * 1000);
}
void ZQVGameModal::hideModal() {
    hideModal(0);
    doHideModal();
}

void ZQVGameModal::doHideModal() {
    if (isRetire()) return;
    m_timeHide = ZQCommon::now();
    // The flag is cleared before the call, so hiding again from within onHideModal() doesn't call
    // it twice.
    if (std::exchange(m_shows, false)) onHideModal();
    if (auto* modals = m_modalManager.get()) modals->modalHide(this);
}

bool ZQVGameModal::isWillShow() const {
    return m_shows || m_timeHide == 0 || m_timeHide >= ZQCommon::now();
}

void ZQVGameModal::onTick(ZQEvent&) {
    const std::int64_t now = ZQCommon::now();
    const bool ends = m_timeHide != 0 && now >= m_timeHide;
    if (ends && !m_shows) return doHideModal();  // its time was over before it appeared
    if (!ends && !m_shows && m_timeShow != 0 && now >= m_timeShow) doShowModal();
    if (ends && (m_timeShow == 0 || now > m_timeShow)) {
        const engine::WeakRef<ZQVGameModal> self(this);
        // A press that was meant for this modal must not place a bet.
        if (const auto* frame = object().child("Frame")) engine::input().blockPresses(frame->transform().bounds());
        doHideModal();
        // Hiding may have destroyed this object, so the weak reference decides whether onTimer()
        // can still be called.
        if (self) onTimer();
        return;
    }
    // Without a deadline m_timeHide is 0 and thus below `now`, so an open-ended modal gets no
    // countdown.
    if (!m_shows || m_timeHide < now) return;
    const std::string left = fmt::format("0:{:02}", (m_timeHide - now) / 1000);
    engine::setText(timerLabel, left);
    engine::setText(timerLabel2, left);
    onTimer(now - m_time, m_timeHide - m_timeShow);
}

}  // namespace ZQ::Game::Common::Modal
