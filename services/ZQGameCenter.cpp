/*
 * Checks whether the platform's player is signed in and reports the result through notify(), with
 * 0 for a signed-in player and 1 for anything else.
 */
#include "services/ZQGameCenter.h"

#include "app/ZQApplication.h"

namespace ZQ::Common {

bool ZQGameCenter::isAuthError() const {
    const auto* app = ZQApplication::app();
    return !app || !(app->platformIsAndroid() || app->platformIsIos()) || m_wasError;
}

bool ZQGameCenter::initGameCenter() {
    logMsg("initGameCenter...");
    if (isAuthError()) {
        logMsg("initGameCenter failed");
        notify(1);
        return false;
    }
    if (std::exchange(m_skip, false)) {
        logMsg("initGameCenter skip");
        notify(1);
        return false;
    }
    if (isAuth()) {
        logMsg("initGameCenter connected " + playerId());
        notify(0);
        return false;
    }
    if (m_timer) return true;
    m_wasError = false;
    m_timer = true;
    // isAuth() was false, so the check ends at once as a failure: this call clears m_timer again,
    // sets m_wasError and sends 1. Later checks then stop at isAuthError() until sleep() or
    // OnPlayerConnected() clears m_wasError.
    OnPlayerDisconnected();
    logMsg("initGameCenter ok");
    return true;
}

void ZQGameCenter::OnPlayerConnected() {
    m_wasError = m_isSleep = m_timer = false;
    logMsg("Game Center connected " + playerId());
    notify(0);
}

void ZQGameCenter::OnPlayerDisconnected() {
    m_timer = m_isSleep = false;
    m_wasError = true;
    logMsg("Game Center disconnected");
    notify(1);
}

void ZQGameCenter::sleep() {
    m_wasError = m_timer = false;
    m_isSleep = true;
}

void ZQGameCenter::onGameEvent(const std::string&, const std::string& eventName, const std::string& data) {
    logMsg(eventName + "-----------" + data);
}

}  // namespace ZQ::Common
