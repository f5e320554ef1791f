#pragma once
#include <deque>
#include <functional>
#include <unordered_map>
#include <vector>

#include "core/Names.h"
#include "core/ZQCallback.h"
#include "core/ZQObjectUpdate.h"
#include "session/ZQSessionRequest.h"

namespace ZQ::Modules::Session {

class ZQHttpPack;
class ZQSocketPack;

/// The client's one connection to the game server: finds it, logs on, carries requests, answers and the server's own
/// commands, keeps the connection alive and gets it back. Requests leave and answers are read on its tick, every second
/// frame; an answer comes to the caller's handler as an event whose data is the ZQSessionRequest. Requests pending at a
/// loss, sleep, wake or close are dropped without calling anybody: views ask in a Waiting, which asks again. The
/// session's events are raised for failures too: look at their error first.
class ZQSession : public ZQObjectUpdate {
public:
    // Events of logging on, sleeping, reconnecting and logging out. Those with "Try" are sent before the attempt, the
    // others after it. If it failed, they carry its error, except eventDisconnect and eventLogout.
    static constexpr const char* eventCreateTry = "/event/session/create/try";
    static constexpr const char* eventCreate = "/event/session/create";
    static constexpr const char* eventOpen = "/event/session/open";
    static constexpr const char* eventSleepTry = "/event/session/sleep/try";
    static constexpr const char* eventSleep = "/event/session/sleep";
    static constexpr const char* eventWakeTry = "/event/session/wake/try";
    static constexpr const char* eventWake = "/event/session/wake";
    static constexpr const char* eventDisconnectTry = "/event/session/disconnect/try";
    static constexpr const char* eventDisconnect = "/event/session/disconnect";
    static constexpr const char* eventReconnectTry = "/event/session/reconnect/try";
    static constexpr const char* eventReconnect = "/event/session/reconnect";
    static constexpr const char* eventLogoutTry = "/event/session/logout/try";
    static constexpr const char* eventLogout = "/event/session/logout";

    // Events that say why the session ends. eventClose is sent at every end; after eventBan the session goes on.
    static constexpr const char* eventLost = "/event/session/lost";
    static constexpr const char* eventExpire = "/event/session/expire";
    static constexpr const char* eventBlock = "/event/session/block";
    static constexpr const char* eventBan = "/event/session/user/ban";
    static constexpr const char* eventDrop = "/event/session/user/drop";
    static constexpr const char* eventKill = "/event/session/user/kill";
    static constexpr const char* eventTimeout = "/event/session/user/timeout";
    static constexpr const char* eventShutdown = "/event/session/shutdown";
    static constexpr const char* eventClose = "/event/session/close";

    // Results of questions about accounts. eventSecretTry is sent before the question.
    static constexpr const char* eventSecretTry = "/event/session/secret/try";
    static constexpr const char* eventSecret = "/event/session/secret";
    static constexpr const char* eventRemind = "/event/session/remind";
    static constexpr const char* eventLast = "/event/session/last";
    // The result of asking the locator.
    static constexpr const char* eventLocator = "/event/session/locator";
    // The place in the lobby where the server last had the player.
    static constexpr const char* eventLocation = "/event/session/location";

    // The player's own account. eventBalanceRise has the session as data if the balance has grown, else nothing.
    // eventRatingUpdate says that the players' records have a new round.
    static constexpr const char* eventBalanceLoad = "/event/session/balance/load";
    static constexpr const char* eventBalanceUpdate = "/event/session/balance/update";
    static constexpr const char* eventBalanceRise = "/event/session/balance/update2";
    static constexpr const char* eventProfileLoad = "/event/session/profile/load";
    static constexpr const char* eventProfileSave = "/event/session/profile/save";
    static constexpr const char* eventProfileUpdate = "/event/session/profile/update";
    static constexpr const char* eventStatusUpdate = "/event/session/status/update";
    static constexpr const char* eventRatingUpdate = "/event/session/rating/update";
    static constexpr const char* eventAvatarRefresh = "/event/session/avatar/refresh";

    ZQSession();
    ~ZQSession() override;

    bool onCreate() override;
    void onDestroy() override;
    bool onStart() override;
    void onStop() override;
    void onPause() override;
    void onResume() override;
    void onUpdate(std::int64_t now) override;

    // Send a request to the game server or to the proxy. Only the child elements of `data` are sent, not its own name
    // and attributes.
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
    /// Sends a GET, or a POST with a tree or a text. The exchange is reused as soon as the handler returns.
    bool httpSend(const std::string& url, ZQCallbackPtr cb);
    bool httpSend(const std::string& url, const ZQDataPtr& data, ZQCallbackPtr cb);
    bool httpSend(const std::string& url, const std::optional<std::string>& data, ZQCallbackPtr cb);
    /// Sends the waiting requests over HTTP, and handles what the server answers.
    bool sessionQuery();

    // Log on or register. False if the session isn't closed, a path runs already, or the login or password is empty.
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
    // Questions that need no account.
    bool lastQuick(const std::string& quick);
    bool lastGcid(const std::string& quick, const std::string& gcid);
    bool remind(const std::string& email);
    bool secret(const std::string& social, const std::string& token, const std::string& socid);

    /// Logs out and closes the session. False if it isn't open.
    bool shutdown();
    /// Closes the session without logging out.
    void close();
    /// Handle a change of the client's state: `a` is whether it is active, `f` whether it is in the foreground. The
    /// session sleeps when both are false, and wakes when both are true.
    void sleep(bool a, bool f);
    void wake(bool a, bool f);
    /// These end the session for different reasons, except ban() and message(), which only send an event.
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
    /// Called when the session closes: sends eventClose, forgets the player, and drops every request and exchange under
    /// way.
    void clear();
    /// Drops every request and exchange under way.
    void clean();

    /// Whether a table still shows how a round ends. The player's balance and records would tell it too early.
    bool isRoundShown();
    /// Whether the server has counted such a round. Everything that shows results waits for eventRatingUpdate then.
    bool isRoundCounted() const { return !rounds_.empty(); }
    /// Calls `write`, which writes results into players' records: at once, or when no table shows a round any more.
    void afterRound(std::function<void()> write);

    std::int32_t id() const { return m_user; }
    const std::string& sid() const { return m_sid; }
    const std::string& key() const { return m_key; }
    const std::string& hsh() const { return m_hsh; }
    // The latest numbers given to packs and requests. With `next`, they count up first.
    std::int32_t seq(bool next) { return m_seq += next; }
    std::int32_t cmdProxy(bool next) { return m_prxRequestCount += next; }
    std::int32_t cmdServer(bool next) { return m_srvRequestCount += next; }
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
    /// The data that another instance of the client needs for logonSession(). Null unless the session is open and
    /// valid.
    ZQDataPtr info();
    std::optional<std::string> infoUrlParam(const std::optional<std::string>& context = {});

    // Finding the server: addresses of global lists and of locators, the current one first, and the proxies that the
    // locator named.
    bool globalUrl(const std::string& globalUrl);
    std::string globalUrl() const { return globalCurrent(); }
    std::string globalCurrent() const { return m_globalUrl.empty() ? "" : m_globalUrl.front(); }
    std::string locatorUrl() const { return locatorCurrent(); }
    std::string locatorCurrent() const { return m_locatorUrl.empty() ? "" : m_locatorUrl.front(); }
    std::int32_t globalFind(const std::string& glob) const;
    std::int32_t locatorFind(const std::string& locator) const;
    bool isGlobalExpire() const;
    bool isLocatorExpire() const;
    /// Make the next address the current one. The old one goes to the end, or is dropped if there are more than five.
    bool globalReconfig();
    bool locatorReconfig();
    /// Adds the addresses that a configuration names, at the front or at the end.
    bool globalConfigUpdate(const std::string& cfg, bool top);
    bool globalConfigSave() const;
    bool globalQuery();
    bool locatorQuery();
    bool locator() { return locatorQuery(); }
    std::int32_t proxySelect();
    std::int32_t proxySelect(const std::string& proxyUrlHttp, const std::string& proxyUrlSock);
    std::int32_t proxySelectNotCurrent();
    bool isProxySelect() const;
    std::string proxyUrlHttp() const { return isProxySelect() ? m_proxyUrlHttp[m_proxyId] : ""; }
    std::string proxyUrlSock() const { return isProxySelect() ? m_proxyUrlSock[m_proxyId] : ""; }

    /// The player's balance in hundredths of a chip. With `query`, the server is also asked for the present one.
    std::int64_t balance() const { return m_balance; }
    std::int64_t balance(bool query);
    bool isBalanceLow() const { return m_balance < 5000; }
    bool balanceQuery();
    bool topStarsQuery();
    bool profileLoad();
    /// Values that aren't given stay as they are. False if nobody is logged on, or if a login, password or nick is too
    /// short.
    bool profileSave(const std::optional<std::string>& login = {}, const std::optional<std::string>& password = {},
                     const std::optional<std::string>& nick = {}, std::int32_t gender = 0,
                     const std::optional<std::string>& birthday = {}, std::int32_t language = 0,
                     std::int32_t country = 0, std::int32_t avatar = -1, const std::optional<std::string>& color = {});
    void setRating(std::int32_t rating);
    /// The device remembers this account, and offers it at the next start.
    static void keepLast(const ZQMUser& user);
    /// Links the account to this device, so that it can log on without a password; sent once for a device.
    bool linkQuickQuery(const std::string& quick);
    bool linkQuick(const std::string& quick) { return linkQuickQuery(quick); }
    bool linkGcidQuery(const std::string& quick, const std::string& gcid);
    bool linkGcid(const std::string& quick, const std::string& gcid) { return linkGcidQuery(quick, gcid); }
    /// Tells the server where push messages reach this device.
    bool tokenQuery();
    bool token() { return tokenQuery(); }

    // Addresses on the hosts that the locator names. Those of photos carry the session key: they are never logged
    // whole.
    static const std::string& getUrlAuth() { return s_urlAuth; }
    static const std::string& getUrlCgi() { return s_urlCgi; }
    static const std::string& getUrlImg() { return s_urlImg; }
    static const std::string& getUrlPs() { return s_urlPs; }
    std::string photoUrlUpload(const std::string& key) const { return getDefaultPhotoUrlUpload(key); }
    std::string photoUrlDel(const std::string& key, const std::string& images) const {
        return getDefaultPhotoUrlDel(key, images);
    }
    /// With the session key; none while nobody is logged on.
    std::optional<std::string> photoUrlUpload() const;
    std::optional<std::string> photoUrlDel(const std::string& images) const;
    static std::string getDefaultPhotoUrlUpload(const std::string& key);
    static std::string getDefaultPhotoUrlDel(const std::string& key, const std::string& images);
    static std::string urlAward(std::int32_t aid);
    static std::string urlGift(std::int32_t gid);

    static std::string signMake(std::int32_t len, std::int32_t seq, const std::string& sid, const std::string& key);
    static bool signCheck(std::int32_t len, std::int32_t seq, const std::string& sid, const std::string& key,
                          const std::string& sign);

    /// Hosts that the locator names.
    static inline std::string s_urlAuth, s_urlCgi, s_urlImg, s_urlPs;
    /// The addresses for a client that has stored none in an earlier run, as XML.
    static std::string s_globalConfig;

    std::int32_t m_user = 0;
    bool m_open = false, m_valid = false, m_guest = false;
    std::string m_hsh, m_sid, m_key, m_version, m_location;
    /// Where the player is, as the server has found out. The next logon sends language, country and city.
    std::int32_t m_localLanguage = 0, m_localCountry = 0, m_localCity = 0;
    std::string m_localIp = "0.0.0.0";
    std::int64_t m_balance = 0;
    /// How many milliseconds the last ping took there and back.
    std::int64_t m_late = 0;
    /// m_regtime is the time of day at which the account was registered. m_quick and m_gcid are the device's code and
    /// the game center's id with which the last account was looked up.
    std::string m_regtime, m_quick, m_gcid;
    /// The level that the player's rating reaches, the next level, and the progress towards it in percent. ZQMUser has
    /// levels of its own: from 28 on they need a higher rating, and they go on after 30, where these end.
    std::int32_t m_level = 0, m_levelNext = 0, m_levelNextProgress = 0;
    bool m_announceShow = false, m_emergencyShow = false;
    std::int64_t m_announcePeriod = 0;
    std::int64_t m_requestTimeout = 50000, m_commandTimeout = 35000, m_globalTimeout = 30000, m_locatorTimeout = 30000;
    std::int64_t m_freezeTimeout = 10000, m_freezePeriod = 2500, m_sleepTimeout = 120000, m_pingTimeout = 120000;

private:
    using Requests = std::deque<ZQSessionRequestPtr>;
    using RequestTable = std::unordered_map<std::int32_t, ZQSessionRequestPtr>;
    struct Step;
    struct Path;
    struct Kind;
    struct Push;
    static const Step steps[];
    static const Kind kinds[];
    static const Push pushes[];
    static const std::vector<Path>& paths();
    static constexpr const char* pathProfileLoad = "/session/user/profile/common/load";
    static constexpr const char* pathProfileSave = "/session/user/profile/common/save";

    void onStep(ZQEvent& e);
    void onPathBegin(ZQEvent& e);
    void onPathEnd(ZQEvent& e);
    using Attributes = std::initializer_list<std::pair<const char*, std::string>>;
    /// Begins a path whose context is an element with these attributes.
    bool begin(const char* path, const char* context, Attributes attributes, const ZQDataPtr& child = nullptr);
    void track(const std::string& category, const std::string& action, std::int64_t error = 0) const;
    /// The number of the oldest request that the server hasn't answered; 0 if there is none.
    std::int64_t awaited() const;
    /// Whether a change that the player made to their profile is still being saved.
    bool savesProfile() const;
    bool finish();

    // The tick.
    void receive();
    void releaseSaved();
    bool release(Requests& query, Requests& ready, const char* channel, std::int64_t now);
    void deliver(Requests& ready, RequestTable& table);
    void expire(const std::string& what, std::int64_t now);

    // Requests.
    void cleanRequests();
    void queue(const ZQSessionRequestPtr& r, std::int32_t& count, RequestTable& table, Requests& wait);
    bool nextServerSend();
    bool nextProxySend();
    void onServerRecv(const ZQSessionRequestPtr& r);
    void onServerCmd(const ZQSessionRequestPtr& r);
    void onServerMsg(const ZQSessionRequestPtr& r);
    void onProxyRecv(ZQEvent& e);
    template <class T>
    std::shared_ptr<T> lend(const ZQCallbackPtr& cb);
    /// Sends an HTTP request for a step of the running path. When the path ends, the exchange is dropped.
    bool ask(const std::string& url, const ZQDataPtr& data, void (ZQSession::*answered)(ZQEvent&),
             std::int64_t connectTimeout = 0);
    void onHttpRecv(ZQEvent& e);
    void takeBack(const std::shared_ptr<ZQHttp>& http);
    void takeBack(const std::shared_ptr<ZQHttpPack>& http);
    void onSessionQuery(ZQEvent& e);

    // Steps of the session itself.
    bool sessionOpen();
    bool sessionCreate();
    bool sessionRestore();
    bool sessionSleep();
    bool sessionWake();
    bool sessionReady();
    bool sessionShutdown();
    bool sessionLost();
    bool sessionClose();

    // The WebSocket.
    bool socketOpen();
    bool socketConnect();
    bool socketDisconnect();
    bool socketReconnect();
    bool socketClose();
    bool isOwn(const ZQEvent& e) const;
    void onSocketConnect(ZQEvent& e);
    void onSocketDisconnect(ZQEvent& e);
    void onSocketLost(ZQEvent& e);
    void connectionLost();

    // Finding the server.
    bool globalConfigLoad();
    void onGlobalQuery(ZQEvent& e);
    void onLocatorQuery(ZQEvent& e);
    void locatorClear();
    bool locatorConfig(const ZQDataPtr& data);
    ZQDataPtr handedOver() const;
    bool finishLocator(std::int64_t error);

    // Accounts.
    bool registrationQuery(const ZQDataPtr& registration);
    void onRegistrationQuery(ZQEvent& e);
    bool logonQuery(const ZQDataPtr& logon);
    void onLogonQuery(ZQEvent& e);
    ZQDataPtr introduction() const;
    ZQDataPtr credentials() const;
    void takeAnswer(const ZQSessionRequest& request, const ZQData& answer);
    void takeProfile(const ZQData& user);
    void renewLast() const;
    void raiseLoaded();
    bool lastQuery(const ZQDataPtr& data);
    bool lastGcidQuery(const std::string& quick, const std::string& gcid);
    void onLastGcid(ZQEvent& e);
    bool remindQuery(const ZQDataPtr& remind);
    void onRemindQuery(ZQEvent& e);
    bool secretQuery(const ZQDataPtr& secret);
    void onSecretQuery(ZQEvent& e);
    bool link(const std::string& marker, const std::string& quick, const std::string& gcid,
              void (ZQSession::*answered)(ZQEvent&));
    void onLinkQuick(ZQEvent& e);
    void onLinkGcid(ZQEvent& e);
    void linked(const std::string& marker, const ZQSessionRequest& request);
    void onTokenQuery(ZQEvent& e);

    // The player's account while the session is open. Each query is a step of a path, or runs at any time outside of
    // it.
    bool claim(const char* condition);
    void settle(const char* condition, std::int64_t error);
    void onBalanceQuery(ZQEvent& e);
    void statusQuery();
    void onStatusQuery(ZQEvent& e);
    void onTopStarsQuery(ZQEvent& e);
    void onProfileLoad(ZQEvent& e);
    void onProfileSave(ZQEvent& e);

    // The server's own commands.
    const ZQSessionRequest* accept(const ZQEvent& e, const char* line, bool early = false);
    void onPing(ZQEvent& e);
    void pong(std::int64_t value);
    void onPong(ZQEvent& e);
    void onBalanceUpdate(ZQEvent& e);
    void onStatusUpdate(ZQEvent& e);
    void takeStatus(std::int32_t status);
    void onRatingUpdate(ZQEvent& e);
    void keepRound(std::function<void()> write);
    void tellRounds();
    void onTopUpdate(ZQEvent& e);
    void onAvatarRefresh(ZQEvent& e);
    void onBan(ZQEvent& e);
    void onBlock(ZQEvent& e);
    void onKill(ZQEvent& e);
    void onDrop(ZQEvent& e);
    void onTimeout(ZQEvent& e);
    void onMessage(ZQEvent& e);
    void onLog(ZQEvent& e);

    // Leaving and coming back.
    bool logoutQuery();
    void onLogoutQuery(ZQEvent& e);
    bool sleepQuery();
    void onSleepQuery();
    bool wakeQuery();
    void onWakeQuery(ZQEvent& e);
    bool restoreQuery();
    void onRestoreQuery(ZQEvent& e);
    void onSleep(ZQEvent& e);
    void onWake(ZQEvent& e);

    std::shared_ptr<ZQStateMachine2> m_state;
    std::deque<std::shared_ptr<ZQHttp>> m_buzyHttp, m_freeHttp;
    std::shared_ptr<ZQHttp> m_stepHttp;
    std::deque<std::shared_ptr<ZQHttpPack>> m_buzyProxy, m_freeProxy;
    /// The exchange of the last-account lookup, which runs while the session is closed.
    std::shared_ptr<ZQHttpPack> m_lastPack;
    // Requests by id, and in the order of sending: "Wait" for those to be sent, "Query" for those sent, "Ready" for
    // those answered. "prx" stands for the HTTP proxy channel, "srv" for the WebSocket.
    RequestTable m_prxRequest, m_srvRequest;
    Requests m_prxRequestWait, m_prxRequestQuery, m_prxRequestReady;
    Requests m_srvRequestWait, m_srvRequestQuery, m_srvRequestReady;
    std::int32_t m_prxRequestCount = 0, m_srvRequestCount = 0;
    std::int64_t m_queryWait = 0, m_querySend = 0, m_queryRecv = 0, m_queryPeriod = 0;
    std::int32_t m_proxyId = -1;
    std::vector<std::string> m_proxyUrlHttp, m_proxyUrlSock, m_globalUrl, m_locatorUrl;
    std::int64_t m_globalTime = 0, m_globalError = 0, m_locatorTime = 0, m_locatorError = 0;
    ZQDataPtr m_locatorData;
    std::int64_t m_heardTime = 0;    // of the last message received
    std::int64_t m_balanceTime = 0;  // when the server last announced a new balance
    /// Functions that write what the server has counted while a table still shows a round, and when the last was added.
    std::vector<std::function<void()>> rounds_;
    std::int64_t roundsTime_ = 0;
    std::int64_t m_pingTime = 0, m_sleepTime = 0, m_freezeTime = 0;
    std::int32_t m_seq = 0;
    std::shared_ptr<ZQSocketPack> m_socket;
    bool frozen_ = false, clearing_ = false, finishing_ = false;
    /// How many losses were announced with eventLost.
    std::int64_t losses_ = 0;
    /// Whether the latest loss began to close the session.
    bool lostBegan_ = false;
};

}  // namespace ZQ::Modules::Session

using ZQ::Modules::Session::ZQSession;
