/*
 * Creates the services that hang on the session and the root view, and carries them through start,
 * update, stop and destroy in step with ZQApplication. When a session opens, the player's launch
 * count is raised and the contact service reopened; when it closes, contact is closed. A press of
 * the back key reaches one receiver at most: the wait, the top modal or the navigator. Sound and
 * option live in files per player, found by the session's id.
 */
#include "app/ZQApplicationBase.h"

#include "app/ZQVRoot.h"
#include "bank/ZQBank.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Loop.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"
#include "screens/ZQNews.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQTracker.h"
#include "session/ZQSession.h"
#include "social/chat/ZQChat.h"
#include "social/chat/ZQContact.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVModalManager.h"

namespace ZQ::Modules {

ZQApplicationBase::ZQApplicationBase() = default;
// Tears down only if this object is still the registered application. The call names the class
// because the derived part is already gone by now.
ZQApplicationBase::~ZQApplicationBase() {
    if (s_application == this) ZQApplicationBase::onDestroy();
}

bool ZQApplicationBase::onCreate() {
    if (!ZQApplication::onCreate()) return false;
    const auto make = [this]<class T>(std::shared_ptr<T>& service, const char* failure, auto... place) {
        // The member is set before create() runs, so the accessors already reach the service, and
        // one that fails is still destroyed by onDestroy.
        service = std::make_shared<T>(place...);
        if (service->create()) return true;
        logErr(failure);
        return false;
    };
    // The first failure ends the chain. The services after it stay null, which onDestroy allows
    // for.
    return make(m_session, "create session failed") && make(m_storage, "create storage failed") &&
           make(m_contact, "create contact failed") && make(m_bank, "create bank failed") &&
           make(m_news, "create news failed") &&
           make(m_modalmanager, "create modalmanager failed", root()->ModalPlace.get()) &&
           make(m_navigator, "create navigator failed", root()->NavigatorPlace.get());
}

bool ZQApplicationBase::onStart() {
    if (!ZQApplication::onStart()) return false;
    restore();
    m_tracker->trackInstall();
    if (!m_navigator->start(5, 0)) {
        logErr("start navigator failed");
        return false;
    }
    eventSign(ZQSession::eventOpen, &ZQApplicationBase::onSessionOpen);
    eventSign(ZQSession::eventClose, &ZQApplicationBase::onSessionClose);
    return true;
}

void ZQApplicationBase::onUpdate(std::int64_t now) {
    if (!m_active || !m_create) return;
    ZQApplication::onUpdate(now);
    m_contact->update();
    m_storage->update();
    m_session->update();
    m_navigator->update();
    m_modalmanager->update();
}

void ZQApplicationBase::onStop() {
    m_navigator->stop();
    eventUnsign(ZQSession::eventOpen, &ZQApplicationBase::onSessionOpen);
    eventUnsign(ZQSession::eventClose, &ZQApplicationBase::onSessionClose);
    ZQApplication::onStop();
}

void ZQApplicationBase::onDestroy() {
    const auto end = [](auto& service) {
        if (service) service->destroy();
        service.reset();
    };
    // Roughly the reverse of onCreate: the navigator and the modals go first, the session last.
    end(m_navigator);
    end(m_modalmanager);
    end(m_bank);
    end(m_news);
    end(m_contact);
    end(m_storage);
    end(m_session);
    ZQApplication::onDestroy();
}

void ZQApplicationBase::onSessionOpen(ZQEvent& e) {
    if (e.isError()) return;
    const std::int32_t id = ZQMUser::zqMe()->m_id();
    const std::string path = fmt::format("userData{}/{}/launchCount", m_version, id);
    // Counts session openings for this version and player, not starts of the process: a file with
    // "4" gives 5.
    m_launchCount = ZQCommon::stringToInt(readString(path).value_or("")) + 1;
    writeString(path, std::to_string(m_launchCount));
    restoreForUser(id);
    // The first logon of a run clears the history too, as last_ is still 0. If player 7 opens a
    // session again it stays; if 9 follows 7 it goes.
    if (std::exchange(last_, id) != id) ZQChat::historyClear();  // it belongs to the previous player
    m_contact->reopen(id, true);
    m_contact->info();
}

void ZQApplicationBase::onSessionClose(ZQEvent&) {
    m_contact->close();
}

/// Two quick presses of the back key during a wait end the client. They don't if the wait began only after the first
/// press: that player just wanted to go back quickly.
void ZQApplicationBase::onEscape(bool, bool buttonHardBackDoublePress) {
    const bool waits = m_modalmanager->isModalWaitShow();
    // A gap above 499 starts a new series, and only then is the wait looked at. Presses at 10000
    // and 10300 are 300 apart, so the second keeps what the first one saw. Each press moves back_,
    // so the gap is measured from the latest press, not from the first.
    if (m_timeButtonHardBackPress - std::exchange(back_, m_timeButtonHardBackPress) > 499) backMetWait_ = waits;
    if (waits) {
        if (!buttonHardBackDoublePress || !backMetWait_) return;
        logMsg("application exit");
        engine::loop().quit();
    } else if (m_modalmanager->modalCount() > 0) {
        m_modalmanager->modalGet(m_modalmanager->modalCount() - 1)->onHardBackButtonPress();
    } else if (buttonHardBackDoublePress) {
        m_navigator->onDoubleHardBackButtonPress();
    } else if (m_navigator->sceneCount() > 2) {
        // With two scenes or fewer a single press does nothing.
        m_navigator->onHardBackButtonPress();
    }
}

namespace {
std::string userPath(std::int32_t id, const char* what) {
    return fmt::format("userData/user{}/{}", id, what);
}
}  // namespace

void ZQApplicationBase::readUser() {
    // In these files "1" is off.
    const auto on = [&](const char* what) {
        return ZQCommon::stringToInt(readString(userPath(m_session->id(), what)).value_or("")) != 1;
    };
    m_sound = on("sound");
    m_option = on("option");
}

void ZQApplicationBase::saveUser() {
    // Both flags are written, whichever setter called, and inverted to match readUser.
    writeString(userPath(m_session->id(), "sound"), m_sound ? "0" : "1");
    writeString(userPath(m_session->id(), "option"), m_option ? "0" : "1");
}

bool ZQApplicationBase::option() {
    // Read again at each call, because the path depends on the session's current id.
    readUser();
    return m_option;
}

void ZQApplicationBase::setOption(bool on) {
    m_option = on;
    saveUser();
}

}  // namespace ZQ::Modules
