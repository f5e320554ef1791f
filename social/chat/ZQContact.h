#pragma once
#include <deque>
#include <map>
#include <set>
#include <vector>

#include "core/Names.h"
#include "core/ZQObjectUpdate.h"
#include "models/OrderedMap.h"
#include "models/ZQMUser.h"

namespace ZQ::Models {
class ZQMUserAward;
class ZQMUserGift;
}  // namespace ZQ::Models

namespace ZQ::Modules::Chat {

class ZQContactMessage;

/// The own player's contacts and their relations, the players who are ignored, and what all of them wrote or gave. The
/// application has one, which opens with the session. Whatever happens is raised as eventName() with a
/// ZQContactMessage.
class ZQContact : public ZQObjectUpdate {
public:
    using User = std::shared_ptr<ZQMUser>;
    using Users = Models::OrderedMap<User, std::int32_t>;
    using Message = std::shared_ptr<ZQContactMessage>;
    using Messages = std::map<std::int32_t, Message>;

    /// The relation of another player to the own one. Ignored players are kept on the device, not on the server: see
    /// ZQMUser::m_ignore.
    enum Relation : std::int32_t {
        relationNobody = ZQMUser::relationNobody,
        relationSelf = ZQMUser::relationMe,
        relationNeutral = ZQMUser::relationNeutral,
        relationFriend = ZQMUser::relationFriend,
        relationEnemy = ZQMUser::relationEnemy,
        relationIgnore
    };
    static const char* relationStr(std::int32_t relation);
    static std::int32_t relationInt(std::string_view word);

    /// Returns s_contact, which the first call makes, for code that runs without an application.
    static ZQContact* contact();
    /// Raised at every change of the list, with a ZQContactMessage; also when a request has failed.
    static std::string eventName();

    bool onCreate() override;
    bool onStart() override;
    void onStop() override;
    void onDestroy() override;
    bool open(std::int32_t uid);
    /// Opens for this player, unless it is open for them already, and goes online or offline as `online1` says.
    bool reopen(std::int32_t uid, bool online1);
    bool close();
    bool online();
    bool offline();
    /// Requests the list, unless it is known. Returns true while the request is on its way.
    bool info();

    bool isOpen() const;
    bool isOnline() const { return m_online; }
    bool isOnline(std::int32_t uid) const;
    /// Whether the player is logging out. Messages that come into view by that don't count as read.
    bool isLeaving() const { return leaves_; }
    /// The own player, a contact or an ignored player; null for anybody else.
    User user(std::int32_t uid) const;

    // Whether something has come that was not seen yet. All but hasGameMessages() see nothing while offline.
    bool hasMessages() const { return hasMessagesCt() > 0; }
    std::int32_t hasMessagesCt() const;
    bool hasGameMessages() const { return m_gameMessages; }
    bool hasAwards() const { return isOpen() && m_online && !m_receiveAward.empty(); }
    bool hasGifts() const { return isOpen() && m_online && !m_receiveGift.empty(); }

    /// Does what the message's type says, for its receiver: asks the server, or ignores them. Cuts a text that is too
    /// long.
    bool send(const Message& message);
    /// Returns the first player's text in m_receiveUser, which stays there. Null if there is none.
    Message receive() const;
    /// Takes the last text of this player, and marks all of theirs as read. Null if there is none.
    Message receive(const User& user);
    void receiveMessages() { m_receiveUser.clear(); }
    // Tell the server that what came with messages was seen. The marks go when it answers, or when the request has
    // failed.
    void receiveAwards();
    void receiveGifts();
    /// Whether MessageToast may show the message: it is still there and unread. What the player has won counts as
    /// unread until they log out.
    bool isNews(const Message& message) const;
    // Handle what somebody gave the own player.
    void userAward(const std::shared_ptr<Models::ZQMUserAward>& award);
    void userGift(const std::shared_ptr<Models::ZQMUserGift>& gift);

    // Requests to the promotion script: for what waits there, for awards that the player has earned, and to approve
    // what has been seen.
    bool notifyRequest();
    bool notifyAddAwards(const std::vector<std::string>& list);
    bool notifyApproveAwards();
    bool notifyApproveAwards(const std::vector<std::string>& list);
    bool notifyApproveGifts();
    bool notifyApproveGifts(const std::vector<std::string>& list);

    // Load and save the ignored players, who are kept on this device.
    void ignoreLoad();
    void ignoreSave() const;
    /// Files the message under the player whom it was exchanged with, and as unread if it came from them.
    void messageToHistory(const Message& message);

    // Handle pushes that ZQContact doesn't subscribe to: a text to many, and whole records of awards and gifts. Other
    // code may call them with such a push.
    void onUserMessageGroup(ZQEvent& e);
    void onUserAward(ZQEvent& e);
    void onUserGift(ZQEvent& e);

    static inline std::shared_ptr<ZQContact> s_contact;

    bool m_online = false;
    /// The last text by its sender's id; awards and gifts by their records' ids.
    Messages m_receiveUser, m_receiveAward, m_receiveGift;
    /// Messages, gifts and awards by the id of the player whom they were exchanged with, the oldest first. Everybody in
    /// it is listed, also without a message.
    std::map<std::int32_t, std::vector<Message>> m_historyUser;
    std::int32_t m_historyLength = 50;
    Users m_usersContact, m_usersIgnore;
    /// Whether something unread was said at the player's table.
    bool m_gameMessages = false;
    User m_user;
    /// The contact whom the player talks with.
    User m_userCurrent;
    /// m_info: whether the list is known. m_infoRun: whether a request for it is on its way.
    bool m_info = false, m_infoRun = false;
    /// The ids of awards and gifts that were claimed or have come already.
    std::set<std::string> m_awards, m_gifts;
    User m_lastMessageFrom;
    /// The player whom a complaint is about: set by a profile, taken by the form.
    User m_userComplaint;

private:
    void clear();
    std::string ownEvent() const;
    void raise(const Message& message, std::int64_t error = 0, bool file = false);
    void announce(const Message& message, void (ISounds::*sound)(float delay, float volume));
    bool ask(const char* path, void (ZQContact::*answered)(ZQEvent&));
    void askLater();
    bool ignore(const User& user);
    bool unignore(const User& user);
    void removed(const Message& message, std::int64_t error = 0);
    void forget(const User& user);
    void noteRead(const User& sender);
    void takeContacts(const ZQDataPtr& list, std::int32_t relation);
    void markWaiting();

    void onSleep(ZQEvent&) {}
    void onDisconnect(ZQEvent&) {}
    void onWake(ZQEvent& e);
    void onReconnect(ZQEvent& e) { onWake(e); }
    void onOpen(ZQEvent&) { info(); }
    void onLeave(ZQEvent&) { leaves_ = true; }
    void onClose(ZQEvent& e);
    void onOnline(ZQEvent& e);
    void onRefused(ZQEvent& e);
    void onOffline(ZQEvent& e);
    void onInfo(ZQEvent& e);
    void onSend(ZQEvent& e);

    // Pushes from the server.
    ZQDataPtr pushed(const ZQEvent& e) const;
    ZQDataPtr noteChange(const ZQEvent& e);
    void setPresence(ZQEvent& e, bool online);
    void onUserOnline(ZQEvent& e) { setPresence(e, true); }
    void onUserOffline(ZQEvent& e) { setPresence(e, false); }
    void onUserAdd(ZQEvent& e);
    void onUserChange(ZQEvent& e);
    void onUserDel(ZQEvent& e);
    void onWaits(ZQEvent&) { markWaiting(); }
    void onUserMessage(ZQEvent& e);
    void onUserBroadcast(ZQEvent& e);
    bool isKnown(const ZQContactMessage& message) const;
    void text(const ZQEvent& e, const ZQDataPtr& data, const User& sender, const User& receiver);
    void received(const User& sender);

    // Awards and gifts.
    bool isIgnored(std::int32_t uid) const;
    void onUserAward2(ZQEvent& e);
    void onUserAward3(ZQEvent& e);
    void onUserGift2(ZQEvent& e);
    void onUserGift3(ZQEvent& e);
    template <class Record>
    void keepsake(const std::shared_ptr<Record>& record, std::int32_t type,
                  std::shared_ptr<Record> ZQContactMessage::*);
    void onUserStat(ZQEvent& e);
    bool postPromotion(const char* command, const char* path, const std::vector<std::string>& ids,
                       void (ZQContact::*answered)(ZQEvent&));
    void approved(const ZQEvent& e, const char* path, Messages& waiting);
    void onNotifyRequestQuery(ZQEvent& e);
    void onNotifyAddAwardsQuery(ZQEvent& e);
    void onWon(ZQEvent& e);
    void onNotifyApproveAwards(ZQEvent& e);
    void onNotifyApproveGifts(ZQEvent& e);

    std::int64_t rang_ = 0;
    /// caughtUp_: whether everything that had waited for the logon has come. leaves_: whether the player is logging
    /// out.
    bool caughtUp_ = false, leaves_ = false;
    /// The guids of texts that were read on this device, the oldest first: the server may send them as new again.
    std::deque<std::string> read_;
    /// Players whom a push was about since the list was asked for.
    std::set<std::int32_t> changed_;
    /// The relation that each player is being added with, until a push tells of them or the server refuses.
    std::map<std::int32_t, std::int32_t> adding_;
};

}  // namespace ZQ::Modules::Chat
