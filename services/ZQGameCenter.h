#pragma once
#include "core/Names.h"
#include "core/ZQObjectUpdate.h"
#include "engine/Services.h"

namespace ZQ::Common {

/// The player's account at the platform's game service. It is only looked at, never asked to sign in: a player who is
/// not signed in already counts as a failure, and a platform without such a service too.
class ZQGameCenter : public ZQObjectUpdate {
public:
    static constexpr const char* eventGameCenterAuth = "/event/gamecenter/auth";

    /// The event tells the result; true while a sign-in is under way.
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
    /// The player only goes to another screen of the phone for a moment: who isn't signed in is not looked at again
    /// when he comes back.
    void skip() { m_skip = !isInit(); }
    void sleep();
    void wake() { initGameCenter(); }
    void onGameEvent(const std::string& result_code, const std::string& eventName, const std::string& data);

    bool m_wasError = false, m_isSleep = false, m_timer = false;
    bool m_skip = false;  // the next check

private:
    /// Who is there now: another may have taken the phone since the last look.
    static engine::GameService::Player player() {
        return engine::GameService::get().player().value_or(engine::GameService::Player());
    }
    void notify(std::int64_t error) { eventSend(eventGameCenterAuth, this, error); }
};

}  // namespace ZQ::Common
