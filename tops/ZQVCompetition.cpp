/*
 * Joins two CompetitionSide panels to one ZQMCompetition and to the server's events.
 * createCompetition() stores the model, and doCreateCompetition() signs the events, binds both
 * sides and asks for data; runs_ tells whether that is in force. From then on the timer moves both
 * sides on, and an announcement goes into the model, which names the side to redraw.
 * unsignUpdate() ends this but keeps the model.
 */
#include "tops/ZQVCompetition.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "session/ZQSession.h"
#include "tops/TopLook.h"

static const auto declaration = engine::Class<ZQVCompetition>("ZQVCompetition")
                                    .base<ZQVObject>()
                                    .field("topTab", &ZQVCompetition::topTab)
                                    .field("progressTab", &ZQVCompetition::progressTab)
                                    .operation("topTabPress", &ZQVCompetition::topTabPress)
                                    .operation("progressTabPress", &ZQVCompetition::progressTabPress);

// A model given before the start was only stored, so it is taken up here.
void ZQVCompetition::onStart() {
    if (m_competition && !runs_) doCreateCompetition();
}

void ZQVCompetition::showGame(const std::string& handle) {
    // runs_ is tested first, because only while it is set is there sure to be a model to compare.
    if (runs_ && m_competition->m_gameHandle == handle) return;
    createCompetition(std::make_shared<ZQMCompetition>(handle, 20));
}

void ZQVCompetition::createCompetition(const std::shared_ptr<ZQMCompetition>& competition, bool captions) {
    m_competition = competition;
    captions_ = captions;
    if (isStarted()) doCreateCompetition();
}

void ZQVCompetition::doCreateCompetition() {
    // Signs off the timer and events of the former competition, which would otherwise be signed
    // twice.
    unsignUpdate();
    runs_ = true;
    now_ = turned_ = ZQCommon::now();
    const std::string timer = uniqueEvent("ZQVCompetitionUpdate");
    eventSign(timer, &ZQVCompetition::onTimer);
    eventSchedule(timer, 0, tick, tick);
    eventSign(ZQSession::eventOpen, &ZQVCompetition::onSessionOpen);
    eventSign(ZQSession::eventRatingUpdate, &ZQVCompetition::onRound);
    eventSign("/gamer/competition_end", &ZQVCompetition::onCompetitionEnd);
    eventSign("/gamer/competition_run", &ZQVCompetition::onCompetitionRun);
    eventSign("/gamer/competition_update", &ZQVCompetition::onCompetitionUpdate);
    const std::string game = TopLook::title(m_competition->m_gameHandle);
    const auto title = [&](const char* kind) {
        const char* between = ZQApplication::app()->isPortrait() ? "\n" : " - ";
        return captions_ ? localizable(kind) + between + game : game;
    };
    topTab->bind(m_competition, "win", title("competition.titleTop"));
    progressTab->bind(m_competition, "rate", title("competition.titleProgress"));
    askAll();
}

void ZQVCompetition::unsignUpdate() {
    if (!std::exchange(runs_, false)) return;
    eventUnschedule(uniqueEvent("ZQVCompetitionUpdate"));
    eventUnsignAll();
}

void ZQVCompetition::askAll() {
    topTab->ask();
    progressTab->ask();
}

/// Shows one of the two pages, where there is no room for both.
void ZQVCompetition::showTab(bool top) {
    topTab->object().setActive(top);
    progressTab->object().setActive(!top);
}

// Any other name gives null, which the event handlers take as nothing to redraw.
CompetitionSide* ZQVCompetition::sideOf(const std::string& name) const {
    return name == "win" ? topTab.get() : name == "rate" ? progressTab.get() : nullptr;
}

void ZQVCompetition::onTimer(ZQEvent&) {
    // The step is the time that really passed, not the nominal tick: an event 1'300 ms after the
    // last one counts 1'300, so the clocks don't fall behind.
    const std::int64_t now = ZQCommon::now(), step = now - std::exchange(now_, now);
    topTab->tick(step);
    progressTab->tick(step);
    // Both flags are read before the test, as || would skip the second call and leave its flag set
    // for the next tick.
    const bool isNew = topTab->isNew(), other = progressTab->isNew();
    // New rows show their scores for a full progressTimeout before the turning between scores and
    // rounds goes on.
    if (isNew || other) {
        turned_ = now;
        progress_ = false;
    } else if (now - turned_ > progressTimeout) {
        turned_ = now;
        progress_ = !progress_;
    }
    topTab->showProgress(progress_);
    progressTab->showProgress(progress_);
}

/// Earlier requests are never answered.
void ZQVCompetition::onSessionOpen(ZQEvent& e) {
    if (e.isError()) return;
    topTab->askAgain();
    progressTab->askAgain();
}

void ZQVCompetition::onCompetitionRun(ZQEvent& e) {
    if (auto* side = sideOf(m_competition->run(ZQMCompetition::announced(e)))) side->reload();
}
void ZQVCompetition::onCompetitionUpdate(ZQEvent& e) {
    if (auto* side = sideOf(m_competition->update(ZQMCompetition::announced(e)))) side->reload();
}
void ZQVCompetition::onCompetitionEnd(ZQEvent& e) {
    if (auto* side = sideOf(m_competition->end(ZQMCompetition::announced(e)))) side->ended();
}
