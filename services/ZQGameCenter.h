#pragma once
#include "core/Names.h"
#include "core/ZQObjectUpdate.h"
#include "engine/Services.h"

namespace ZQ::Common {

/// The player's account at the platform's game service. The client only checks whether the player is signed in, and
/// never asks them to. If they aren't, or if the platform has no such service, that counts as a failure.
class ZQGameCenter : public ZQObjectUpdate {
public:
    static constexpr const char* eventGameCenterAuth = "/event/gamecenter/auth";

    /// Checks the account. The event reports the result. Returns false if a player is signed in already, or if nothing
    /// was checked.
    bool initGameCenter();
    bool isAuthError() const;
    bool isAuth() const { return !m_isSleep && player().signedIn; }
    bool isInit() const { return isAuth() && !m_timer; }
    bool isAuthOk() const { return isAuth() && !isAuthError(); }
    bool isAuthProcessing() const { return m_timer; }
    std::string playerId() const { return player().id; }
    std::string name() const { return {}; }
    engine::TexturePtr photo() const { return player().picture; }
    void OnPlayerConnected();
    void OnPlayerDisconnected();
    /// Called when the player only goes to another screen of the phone for a moment. If they aren't signed in, the next
    /// check is skipped.
    void skip() { m_skip = !isInit(); }
    void sleep();
    void wake() { initGameCenter(); }
    void onGameEvent(const std::string& result_code, const std::string& eventName, const std::string& data);

    bool m_wasError = false, m_isSleep = false, m_timer = false;
    bool m_skip = false;  // whether the next check is skipped

private:
    /// The player who is signed in now. Asked each time, since somebody else may have taken the phone meanwhile.
    static engine::GameService::Player player() {
        return engine::GameService::get().player().value_or(engine::GameService::Player());
    }
    void notify(std::int64_t error) { eventSend(eventGameCenterAuth, this, error); }
};

}  // namespace ZQ::Common
