/*
 * Creates the one application object, runs its services and opens and closes the client through a
 * state machine. onCreate() builds the services and the machine, and onStart() starts them once
 * identify() has succeeded. open() runs the path ptOpen: the machine calls onEventStep() for a
 * condition, that begins a service, and the service's event comes back through finishStep() to
 * mark the condition done or failed. onEventOpenEnd() reports the outcome and may try again.
 * During sleep m_active stops the updates, and onDestroy() takes the services down largely in
 * reverse order.
 */
#include "app/ZQApplication.h"

#include "app/ZQApplicationUpdator.h"
#include "app/ZQConfig.h"
#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "core/ZQLocalizator.h"
#include "core/ZQStateMachine2.h"
#include "engine/Http.h"
#include "engine/Screen.h"
#include "services/ZQAssetStorage.h"
#include "services/ZQFile.h"
#include "services/ZQGameCenter.h"
#include "services/ZQSocial.h"
#include "services/ZQTracker.h"
#include "services/ZQWebBridge.h"
#include "ui/ISounds.h"

namespace ZQ::Common {
namespace {

constexpr const char* eventOpenTry = "/event/application/open/try";
constexpr const char* eventCloseTry = "/event/application/close/try";
constexpr const char* eventClose = "/event/application/close";
constexpr const char* eventEscape = "escape";
constexpr const char* eventAssets = "event/assetstorage/init";
constexpr const char* eventLocalizator = "/event/localizator/init";
constexpr const char* eventGameCenter = "/event/gamecenter/auth";

}  // namespace

/// A step of opening or closing. `begin` starts a service, which sends an event when it is ready. A step without it is
/// done at once.
struct ZQApplication::Step {
    const char* condition;
    void (ZQApplication::*begin)();
};

const ZQApplication::Step ZQApplication::steps[] = {
    {"ctInitAssetStorage", &ZQApplication::initAssetStorage},
    {"ctInitLocalizator", &ZQApplication::initLocalizator},
    {"ctInitWebBridge", nullptr},
    {"ctInitGameCenter", &ZQApplication::initGameCenterStep},
    {"ctInitGooglePlay", nullptr},
    {"ctInitSocial", nullptr},
    {"ctInitTracker", nullptr},
    {"ctShutdown", nullptr},
};

ZQApplication::ZQApplication() {
    // A second object doesn't register itself, and onCreate() then refuses it because
    // s_application isn't this.
    if (s_application) {
        logErr("there is an application object already");
        return;
    }
    s_application = this;
    s_root = ZQVRoot::current();
}

ZQApplication::~ZQApplication() {
    // An application whose creation failed halfway was never destroyed: take down what was built, in the same order.
    if (s_application == this) ZQApplication::onDestroy();
}

ZQApplication* ZQApplication::appCreate(const std::string& targetName) {
    const auto report = [](const std::string& text) { ZQCommon::log("ZQApplication", text); };
    report("constructing...");
    if (s_application) {
        report("constructed ok - alredy constructed");
        return nullptr;
    }
    if (targetName.empty()) {
        report("target name is null");
        return nullptr;
    }
    return make(ZQConfig::application(targetName));
}

void ZQApplication::appDestroy() {
    ZQCommon::log("ZQApplication", "destroying...");
    if (!s_application) {
        ZQCommon::log("ZQApplication", "destroyed ok - alredy destroyed");
        return;
    }
    // A copy, since onDestroy() clears s_application and the object still has to be deleted.
    ZQApplication* app = s_application;
    if (app->isCreate()) app->stop();
    app->destroy();
    delete app;
    s_application = nullptr;
    ZQCommon::log("ZQApplication", "destroyed ok");
}

// Returns false at the first service that can't be created; what was built by then stays until
// onDestroy() takes it down.
bool ZQApplication::onCreate() {
    const auto failed = [this](const char* text) {
        logErr(text);
        return false;
    };
    // Makes an object of the type that the field points to. The field is set before create() runs,
    // so onDestroy() also finds a service whose create() failed.
    const auto make = [](auto& service) {
        service = std::make_shared<typename std::decay_t<decltype(service)>::element_type>();
        return service->create();
    };
    if (s_application != this || !s_root || s_root.get() != ZQVRoot::current())
        return failed("application alredy created");
    if (!make(m_manager)) return failed("create event manager failed");
    initMachine();
    if (!make(m_updator)) return failed("create app updator failed");
    if (!make(m_assets)) return failed("Asset storage failed");
    eventSign(eventAssets, &ZQApplication::onEventAssetStorage);
    m_webBridge = ZQWebBridge::webBridge();
    logMsg(m_webBridge ? "WebBridge created" : "WebBridge is not supported");
    if (!make(m_localizator)) return failed("localizator failed");
    eventSign(eventLocalizator, &ZQApplication::onEventLocalizator);
    if (!make(m_gameCenter)) return failed("create gamecenter failed");
    if (!make(m_social)) return failed("create social failed");
    if (!make(m_tracker)) return failed("create tracker failed");
    lastLoad();
    return true;
}

// The machine has two states, stClose at first and stOpen. A path lists its conditions, each with
// a time limit after the colon, and has a limit of its own as the last argument. The conditions
// share onEventStep(), so a new step needs an entry in steps as well as its name in a path.
void ZQApplication::initMachine() {
    if (m_state) m_state->destroy();
    m_state = std::make_shared<ZQStateMachine2>("ZQApplication.Open");
    m_state->create();
    m_state->defaultTimeout(25000);
    m_state->stateDefault("stClose");
    m_state->stateNew("stOpen");
    for (const Step& step : steps) m_state->conditionNew(step.condition, this, &ZQApplication::onEventStep);
    m_state->pathNew("ptClose", "ctShutdown+1:5000", this, &ZQApplication::onEventCloseBegin, this,
                     &ZQApplication::onEventCloseEnd, 15000);
    m_state->pathNew(
        "ptOpen",
        "ctInitAssetStorage+1:15000;ctInitLocalizator+1:15000;ctInitWebBridge+1:15000;ctInitGameCenter+1:15000;"
        "ctInitGooglePlay+1:15000;ctInitSocial+1:15000;ctInitTracker+1:15000",
        this, &ZQApplication::onEventOpenBegin, this, &ZQApplication::onEventOpenEnd, 35000);
    m_state->pathAdd("ptClose", "stOpen", "stClose");
    m_state->pathAdd("ptOpen", "stClose", "stOpen");
}

void ZQApplication::onEventStep(ZQEvent& e) {
    const std::string condition = e.m_info.as<std::string>("");
    logMsg(fmt::format("onEvent{} {}", condition.substr(2), m_state->trace(e)));
    if (!m_state->conditionWork(condition)) return;
    // Finds an entry for sure, since initMachine() made the conditions from this same table.
    const auto* step =
        std::find_if(std::begin(steps), std::end(steps), [&](const Step& s) { return condition == s.condition; });
    if (step->begin)
        (this->*step->begin)();
    else
        m_state->conditionDone(condition);
}

void ZQApplication::initAssetStorage() {
    m_assets->init();
}

void ZQApplication::initLocalizator() {
    // Must be set before init(). It is asked for at this step, after ctInitAssetStorage in the
    // path, rather than in onCreate().
    m_localizator->m_dlc = m_assets->isDlc();
    m_localizator->init();
}

void ZQApplication::initGameCenterStep() {
    // A failed sign-in settles the step as well, as the client can go on without it.
    if (m_gameCenter->isAuthOk() || m_gameCenter->isAuthError()) {
        m_state->conditionDone("ctInitGameCenter");
        return;
    }
    // The game service is optional. If it doesn't answer, the client opens without it before the step times out.
    eventSign(uniqueEvent("gamecenter"), &ZQApplication::onGameCenterAuth);
    // The 14000 has to stay below the 15000 that ptOpen grants this step, or the step could time
    // out first.
    eventSchedule(uniqueEvent("gamecenter"), 1, 0, 14000);
}

// Serves both the game service's event and the timer set in initGameCenterStep(). The first of
// them finishes the step and removes the other. At another time, such as after waking, no step is
// at work and nothing is marked done.
void ZQApplication::onGameCenterAuth(ZQEvent&) {
    if (m_state->conditionIsWork("ctInitGameCenter")) m_state->conditionDone("ctInitGameCenter");
    eventUnsign(eventGameCenter, &ZQApplication::onGameCenterAuth);
    eventUnschedule(uniqueEvent("gamecenter"));
}

void ZQApplication::onEventAssetStorage(ZQEvent& e) {
    finishStep("ctInitAssetStorage", e);
}

void ZQApplication::onEventLocalizator(ZQEvent& e) {
    finishStep("ctInitLocalizator", e);
}

void ZQApplication::finishStep(const char* condition, const ZQEvent& e) {
    // An event may come late or with no opening under way, and must not touch the path then.
    if (!m_state->conditionIsWork(condition)) return;
    if (e.isOk())
        m_state->conditionDone(condition);
    else
        m_state->conditionFail(condition, static_cast<std::int32_t>(e.m_error));
}

void ZQApplication::onEventOpenBegin(ZQEvent& e) {
    logMsg("onEventOpenBegin " + m_state->trace(e));
    if (m_state->pathIsRun("ptOpen")) eventSend(eventOpenTry, this);
}

void ZQApplication::onEventOpenEnd(ZQEvent& e) {
    std::string line = "onEventOpenEnd " + m_state->trace(e) + " ";
    if (const auto condition = m_state->historyConditionFailed()) line += *condition + " - failed, ";
    if (const auto error = m_state->historyConditionError()) line += fmt::format("{} - error, ", error);
    if (const auto condition = m_state->historyConditionTimeout()) line += *condition + " - timeout ";
    logMsg(line);
    if (m_state->pathIsRun("ptOpen")) return;
    eventDelay(eventOpen, this, e.m_error);
    // Tries again after a time-out or a failed step: the client may have slept or had no network, and nothing else
    // would open it. But texts that are missing now would be missing again.
    const auto failed = m_state->historyConditionFailed();
    // Goes on to the retry in two cases: the path timed out, or a step other than
    // ctInitLocalizator failed. A successful opening has neither and returns here.
    if (!m_state->historyPathIsTimeout() && (!failed || failed == "ctInitLocalizator")) return;
    eventSign(uniqueEvent("open"), &ZQApplication::onOpenAgain);
    eventSchedule(uniqueEvent("open"), 1, 0, 3000);
}

void ZQApplication::onOpenAgain(ZQEvent&) {
    open();
}

void ZQApplication::onEventCloseBegin(ZQEvent& e) {
    logMsg("onEventCloseBegin " + m_state->trace(e));
    if (m_state->pathIsRun("ptClose")) eventSend(eventCloseTry);
}

void ZQApplication::onEventCloseEnd(ZQEvent& e) {
    logMsg("onEventCloseEnd " + m_state->trace(e));
    if (!m_state->pathIsRun("ptClose") && e.isError()) eventSend(eventClose, {}, e.m_error);
}

bool ZQApplication::open() {
    return m_state && m_state->pathBegin("ptOpen", this);
}

// pathFail() first ends a path that is still running, so that the client can be closed in the
// middle of opening. Needs the machine from onCreate(), for which open() and isOpen() test.
bool ZQApplication::close() {
    m_state->pathFail(1);
    return m_state->pathBegin("ptClose", this);
}

bool ZQApplication::isOpen() const {
    return m_state && m_state->stateIsCurrent("stOpen");
}

bool ZQApplication::onStart() {
    if (!ZQObjectUpdate::onStart()) return false;
    ZQFile::deleteDir("avatars/");
    engine::Screen::keepLit(true);
    if (!identify()) return false;
    m_lockBackButton = false;
    m_manager->start(15);
    m_updator->start(500, 500);
    m_assets->start(50, 500);
    m_active = true;
    m_social->initSocial();
    m_gameCenter->initGameCenter();
    eventSign(eventEscape, &ZQApplication::escape);
    return true;
}

void ZQApplication::onUpdate(std::int64_t) {
    // An application that is asleep or stopped updates no service, but its log is still written
    // out.
    if (m_active && m_create) {
        m_updator->update();
        m_manager->update();
        m_assets->update();
    }
    ZQCommon::logFlush();
}

void ZQApplication::escape(ZQEvent&) {
    const std::int64_t now = ZQCommon::now();
    // A press within 499 of the last one is double unless that one was double already. After a
    // long pause, presses at 1000, 1300, 1600 and 1900 count as single, double, single and double.
    const bool doublePress = now - m_timeButtonHardBackPress <= 499 && m_timeButtonHardBackDoublePress == 0;
    m_timeButtonHardBackPress = now;
    m_timeButtonHardBackDoublePress = doublePress ? now : 0;
    onEscape(true, doublePress);
}

void ZQApplication::wake() {
    logMsg("wake...");
    if (m_sleepDisable) return;
    engine::Network::distrust();
    m_active = true;
    resume();
    onWake();
    // Signed at each wake, as onGameCenterAuth() unsigns itself, and before m_gameCenter->wake(),
    // so that an immediate answer isn't missed.
    eventSign(eventGameCenter, &ZQApplication::onGameCenterAuth);
    m_gameCenter->wake();
    eventSend(eventWake);
    logMsg("wake ok");
}

void ZQApplication::sleep() {
    if (m_sleepDisable) return;
    logMsg("sleep...");
    eventSend(eventSleep);
    m_tracker->trackShutdown();  // after eventSleep, at which the session drops what is under way
    m_active = false;
    onSleep();
    pause();
    m_gameCenter->sleep();
    logMsg("sleep ok");
}

void ZQApplication::onStop() {
    eventUnsign(eventEscape, &ZQApplication::escape);
    // Cleared first, so that onUpdate() doesn't touch a service that has been stopped.
    m_active = false;
    m_assets->stop();
    m_updator->stop();
    m_manager->stop();
    logMsg("stop ok");
}

void ZQApplication::onDestroy() {
    // Comes first, so that no event from a service being destroyed reaches this object.
    eventUnsignAll();
    // Skips fields that are empty because onCreate() stopped early.
    const auto end = [](auto& service) {
        if (service) service->destroy();
        service.reset();
    };
    end(m_tracker);
    end(m_social);
    end(m_gameCenter);
    end(m_localizator);
    end(m_assets);
    m_webBridge = nullptr;
    end(m_state);
    end(m_updator);
    end(m_manager);
    s_application = nullptr;
    s_root = nullptr;
}

void ZQApplication::setSounds(ISounds* sounds) {
    m_sounds = sounds;
}

}  // namespace ZQ::Common
