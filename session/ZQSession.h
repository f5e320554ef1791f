#pragma once
#include <deque>
#include <unordered_map>
#include <vector>

#include "core/Names.h"
#include "core/ZQCallback.h"
#include "core/ZQObjectUpdate.h"
#include "session/ZQSessionRequest.h"

namespace ZQ::Modules::Session {

class ZQHttpPack;
class ZQSessionPack;
class ZQSocketPack;

/// The client's one connection to the game server: finds it, logs on, carries requests, answers and the server's own
/// commands, keeps the connection alive and gets it back. Requests leave and answers are read on its tick of half a
/// second; an answer comes to the caller's handler as an event whose data is the ZQSessionRequest. Requests pending at
/// a loss, sleep, wake or close are dropped without calling anybody: who shows a wait ends it on the session's events.
class ZQSession : public ZQObjectUpdate {
public:
    ZQSession();
    ~ZQSession() override;

    bool onCreate() override;
    void onDestroy() override;
    bool onStart() override;
    void onStop() override;
    void onPause() override;
    void onResume() override;
    void onUpdate(std::int64_t now) override;

    // Requests to the game server and to the proxy; children of `data` travel, its own name does not.
    template <class T>
    bool sendServer(std::string path, const ZQDataPtr& data, T* receiver, void (T::*method)(ZQEvent&)) {
        return sendServer("cmd_cts", std::move(path), data, zqCallback(receiver, method));
    }
    bool sendServer(std::string path, const ZQDataPtr& data) {
        return sendServer("cmd_cts", std::move(path), data, nullptr);
    }
    bool sendServer(std::string type, std::string path, const ZQDataPtr& data, ZQCallbackPtr callback);
    bool sendServer(const ZQSessionRequestPtr& r);
    template <class T>
    bool sendProxy(std::string path, const ZQDataPtr& data, T* receiver, void (T::*method)(ZQEvent&), bool websocket) {
        return sendProxy("cmd_ctp", std::move(path), data, zqCallback(receiver, method), websocket);
    }
    bool sendProxy(std::string type, std::string path, const ZQDataPtr& data, ZQCallbackPtr callback, bool websocket);
    bool sendProxy(const ZQSessionRequestPtr& r, bool websocket);
    /// A GET, or a POST of a tree or text. The exchange is reused as soon as the handler returns.
    bool httpSend(const std::string& url, ZQCallbackPtr cb);
    bool httpSend(const std::string& url, const ZQDataPtr& data, ZQCallbackPtr cb);
    bool httpSend(const std::string& url, const std::optional<std::string>& data, ZQCallbackPtr cb);

    // Ways to an account. False when the session is not closed or a path runs.
    bool registrationVelmaro(const std::string& login, const std::string& password,
                             const std::optional<std::string>& nick);
    bool logonVelmaro(const std::string& login, const std::string& password);
    bool logonLast(const std::string& login, const std::string& password);
    bool logonGuest();
    bool logonQuick(const std::string& quick);
    bool logonGameCenter(const std::string& quick, const std::string& gcid);
    bool logonSecret(const std::string& social, const std::string& token, const std::string& socid);
    bool logonExternal(const std::string& secret);
    bool logonSession(const std::string& proxyUrlHttp, const std::string& proxyUrlSock, const std::string& user,
                      const std::string& key, const std::string& sid, const std::string& hsh, const ZQDataPtr& locator);
    bool lastQuick(const std::string& quick);
    bool lastGcid(const std::string& quick, const std::string& gcid);
    bool remind(const std::string& email);
    bool secret(const std::string& social, const std::string& token, const std::string& socid);

    void close();
    void sleep(bool a, bool f);
    void wake(bool a, bool f);
    bool timeout(bool freeze);
    bool lost(std::int64_t error = 3);
    bool interrupt(std::int64_t error = 3);
    bool interrupt(std::int64_t error, const std::string& event1);
    bool interrupt(std::int64_t error, const std::string& event1, const std::string& event2);
    bool ban();
    bool block();
    bool kill();
    bool drop();
    bool message(const ZQDataPtr& message);

    std::int32_t id() const { return m_user; }
    const std::string& sid() const { return m_sid; }
    const std::string& key() const { return m_key; }
    const std::string& hsh() const { return m_hsh; }
    std::int32_t seq(bool next);
    bool isOpen() const { return m_open; }
    bool isValid() const { return m_open && m_user > 0 && m_valid; }
    bool isLogon() const { return m_user > 0; }
    bool isGuest() const { return m_guest; }
    bool isActive() const;
    bool isSleep() const;
    bool isConnect() const;
    bool isExpire() const;
    bool isEmergency() const { return m_emergencyShow; }
    bool isAnnounce() const { return m_announceShow; }
    std::int64_t announcePeriod() const { return m_announcePeriod; }
    /// The session for another instance of the client; none unless it is open and valid.
    ZQDataPtr info();
    std::optional<std::string> infoUrlParam(const std::optional<std::string>& context = {});

    /// Own balance in hundredths of a chip; the second asks the server for a fresh one too.
    std::int64_t balance() const { return m_balance; }
    std::int64_t balance(bool query);
    bool profileLoad();
    bool profileSave();
    std::string photoUrlUpload(const std::string& key) const;
    std::string photoUrlDel(const std::string& key, const std::string& images) const;
    static std::string getDefaultPhotoUrlUpload(const std::string& key);
    static std::string getDefaultPhotoUrlDel(const std::string& key, const std::string& images);
    static std::string urlAward(std::int32_t aid);
    static std::string urlGift(std::int32_t gid);

    /// Hosts that the locator names.
    static inline std::string s_urlAuth, s_urlCgi, s_urlImg, s_urlPs;
    static inline std::string s_globalConfig;

    std::int32_t m_user = 0;
    bool m_open = false, m_valid = false, m_guest = false;
    std::string m_hsh, m_sid, m_key, m_version, m_location;
    std::string m_regdate, m_regtime, m_quick, m_gcid, m_login, m_password, m_nick, m_birthday, m_color;
    std::int32_t m_gender = 0, m_language = 0, m_country = 0, m_avatar = 0, m_status = 0;
    std::int32_t m_rating = 0, m_level = 0, m_levelNext = 0, m_levelNextProgress = 0;
    std::int32_t m_localLanguage = 0, m_localCountry = 0, m_localCity = 0;
    std::string m_localIp = "0.0.0.0";
    std::int64_t m_balance = 0;
    bool m_announceShow = false, m_emergencyShow = false;
    std::int64_t m_announcePeriod = 0;
    std::int64_t m_requestTimeout = 50000, m_commandTimeout = 35000, m_globalTimeout = 30000, m_locatorTimeout = 30000;
    std::int64_t m_freezeTimeout = 10000, m_freezePeriod = 2500, m_sleepTimeout = 120000, m_pingTimeout = 120000;

private:
    std::shared_ptr<ZQStateMachine2> m_state;
};

}  // namespace ZQ::Modules::Session

using ZQ::Modules::Session::ZQSession;
