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

/// The own player's contacts: who they are and what they are to him, whom he ignores, and what they wrote or gave him.
/// There is one, the application's. It opens with the session; all that happens becomes a message of its event.
class ZQContact : public ZQObjectUpdate {
public:
    using User = std::shared_ptr<ZQMUser>;
    using Users = Models::OrderedMap<User, std::int32_t>;
    using Message = std::shared_ptr<ZQContactMessage>;
    using Messages = std::map<std::int32_t, Message>;

    /// What somebody is to the own player. Ignoring is no matter of the server's: see ZQMUser::m_ignore.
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

    /// One of its own for whoever runs without an application.
    static ZQContact* contact();
    /// Every change of the list, with a ZQContactMessage; also when a request failed.
    static std::string eventName();

    bool onCreate() override;
    bool onStart() override;
    void onStop() override;
    void onDestroy() override;
    bool open(std::int32_t uid);
    /// Opens for this player, or stays open, on the line or not.
    bool reopen(std::int32_t uid, bool online1);
    bool close();
    bool online();
    bool offline();
    /// Asks for the list unless it is known. True while it is on its way.
    bool info();

    bool isOpen() const;
    bool isOnline() const { return m_online; }
    bool isOnline(std::int32_t uid) const;
    /// The player is logging out: what is uncovered by that is not read.
    bool isLeaving() const { return leaves_; }
    /// The own player, a contact or somebody ignored; none for everybody else.
    User user(std::int32_t uid) const;

    // What has come and was not seen yet; nothing while offline.
    bool hasMessages() const { return hasMessagesCt() > 0; }
    std::int32_t hasMessagesCt() const;
    bool hasGameMessages() const { return m_gameMessages; }
    bool hasAwards() const { return isOpen() && m_online && !m_receiveAward.empty(); }
    bool hasGifts() const { return isOpen() && m_online && !m_receiveGift.empty(); }

    /// Does what the message's type says, for its receiver. A text that is too long is cut.
    bool send(const Message& message);
    /// The first unread text; it stays unread.
    Message receive() const;
    /// The unread text of this player, who has been read now.
    Message receive(const User& user);
    void receiveMessages() { m_receiveUser.clear(); }
    // Approve what came with messages; the marks go with the answers.
    void receiveAwards();
    void receiveGifts();
    /// It was won, or came from somebody else, is still there, and nobody has read it yet.
    bool isNews(const Message& message) const;
    // Somebody gave the own player something.
    void userAward(const std::shared_ptr<Models::ZQMUserAward>& award);
    void userGift(const std::shared_ptr<Models::ZQMUserGift>& gift);
    /// A tournament's medal fills the screen: marks and the talk tell of it from now on, and the server not once more.
    void awardShown(const std::shared_ptr<Models::ZQMUserAward>& award);

    // The promotion script: what waits there, awards for won games, and what has been seen.
    bool notifyRequest();
    bool notifyAddAwards(const std::vector<std::string>& list);
    bool notifyApproveAwards();
    bool notifyApproveAwards(const std::vector<std::string>& list);
    bool notifyApproveGifts();
    bool notifyApproveGifts(const std::vector<std::string>& list);

    // Who is ignored is kept on the device.
    void ignoreLoad();
    void ignoreSave() const;
    /// Files it under the one it was exchanged with, and as unread if it came from him.
    void messageToHistory(const Message& message);

    // For whoever gets a text to many, or a whole record, by a way of its own.
    void onUserMessageGroup(ZQEvent& e);
    void onUserAward(ZQEvent& e);
    void onUserGift(ZQEvent& e);

    static inline std::shared_ptr<ZQContact> s_contact;

    bool m_online = false;
    /// The last text of each sender; awards and gifts by their records.
    Messages m_receiveUser, m_receiveAward, m_receiveGift;
    /// What was said and given, by whom it was with, the oldest first.
    std::map<std::int32_t, std::vector<Message>> m_historyUser;
    std::int32_t m_historyLength = 50;
    Users m_usersContact, m_usersIgnore;
    /// Something was said at the player's table.
    bool m_gameMessages = false;
    User m_user;
    /// The one he talks with.
    User m_userCurrent;
    /// The list is known; it has been asked for.
    bool m_info = false, m_infoRun = false;
    /// What was claimed or came already.
    std::set<std::string> m_awards, m_gifts;
    User m_lastMessageFrom;
    /// Handed from a profile to the form for complaints.
    User m_userComplaint;

private:
    void clear();
    std::string ownEvent() const;
    void raise(const Message& message, std::int64_t error = 0, bool file = false);
    void announce(const Message& message, void (ISounds::*sound)(float delay, float volume));
    bool ask(const char* path, void (ZQContact::*answered)(ZQEvent&));
    bool ignore(const User& user);
    bool unignore(const User& user);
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
    void onOffline(ZQEvent& e);
    void onInfo(ZQEvent& e);
    void onSend(ZQEvent& e);

    // What the server says on its own.
    ZQDataPtr pushed(const ZQEvent& e) const;
    ZQDataPtr noteChange(const ZQEvent& e);
    void setPresence(ZQEvent& e, bool online);
    void onUserOnline(ZQEvent& e) { setPresence(e, true); }
    void onUserOffline(ZQEvent& e) { setPresence(e, false); }
    void onUserAdd(ZQEvent& e);
    void onUserChange(ZQEvent& e);
    void onUserDel(ZQEvent& e);
    void onSaid(ZQEvent& e);
    void onWaits(ZQEvent&) { markWaiting(); }
    void onUserMessage(ZQEvent& e);
    void onUserBroadcast(ZQEvent& e);
    bool isKnown(const ZQContactMessage& message);
    void text(const ZQEvent& e, const ZQDataPtr& data, const User& sender, const User& receiver);
    void received(const User& sender);
    void repeated(const ZQContactMessage& message);

    // Awards and gifts.
    bool isIgnored(std::int32_t uid) const;
    void onUserAward2(ZQEvent& e);
    void onUserAward3(ZQEvent& e);
    void onUserGift2(ZQEvent& e);
    void onUserGift3(ZQEvent& e);
    template <class Record>
    void keepsake(const std::shared_ptr<Record>& record, std::int32_t type, std::shared_ptr<Record> ZQContactMessage::*,
                  const std::string& seen = {});
    void fileAward(const std::shared_ptr<Models::ZQMUserAward>& award);
    void onAwardShown(ZQEvent&) {}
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
    /// All that had waited for his logon has come; he is logging out.
    bool caughtUp_ = false, leaves_ = false;
    /// The guids of texts that were read on this device, the oldest first: the server may tell them as new once more.
    std::deque<std::string> read_;
    /// When gifts came that were seen in an earlier visit, until their records are here.
    std::map<std::int32_t, std::string> seenGifts_;
    /// Of whom the server has told since the list was asked for.
    std::set<std::int32_t> changed_;
    /// As what somebody is to be added, until the server has told of it.
    std::map<std::int32_t, std::int32_t> adding_;
};

}  // namespace ZQ::Modules::Chat
