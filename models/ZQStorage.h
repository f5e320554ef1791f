#pragma once
#include <array>
#include <set>
#include <unordered_map>
#include <vector>

#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace ZQ::Models {
class ZQMAward;
class ZQMFindUser;
class ZQMGift;
class ZQMTop;
class ZQMUserAward;
class ZQMUserGift;
class ZQMUserPhoto;
}  // namespace ZQ::Models
using ZQ::Models::ZQMAward;
using ZQ::Models::ZQMFindUser;
using ZQ::Models::ZQMGift;
using ZQ::Models::ZQMTop;
using ZQ::Models::ZQMUserAward;
using ZQ::Models::ZQMUserGift;
using ZQ::Models::ZQMUserPhoto;

namespace ZQ::Modules::Storage {

/// Stores everything that the client knows about users, and is the only class that asks the server about them. It keeps
/// one shared model for each id as long as it lives.
///
/// To get data, first subscribe to its event, then ask. If the data is fresh, the event is sent inside the call. All
/// other requests wait for the next tick, which sends one request for each kind of data, whatever the number of users.
/// Those that a lost connection left unanswered are sent again once the session is open.
class ZQStorage : public ZQObjectUpdate {
public:
    ZQStorage();
    ~ZQStorage() override;
    bool onCreate() override;
    void onDestroy() override;
    bool onStart() override;
    void onStop() override;
    void onUpdate(std::int64_t now) override;

    // Ask about a user. Each ends with an event of the user and then their eventUpdate(). The error is 0, the server's
    // code, or 1 if the answer left this user out.
    void userShort(std::int32_t userId) { ask(Short, userId); }
    void userMinimal(std::int32_t userId) { ask(Minimal, userId); }
    void userCommon(std::int32_t userId) { ask(Common, userId); }
    void userPersonal(std::int32_t userId) { ask(Personal, userId); }
    void userLocation(std::int32_t userId) { ask(Location, userId); }
    void userPhotoList(std::int32_t userId) { ask(PhotoList, userId); }
    void userStat(std::int32_t userId) { ask(Stat, userId); }
    void userGameStat(std::int32_t userId) { ask(GameStat, userId); }
    void userGamePersonal(std::int32_t userId) { ask(GamePersonal, userId); }
    void userHistory(std::int32_t userId) { ask(History, userId); }
    void userAwardList(std::int32_t userId) { ask(AwardList, userId); }
    void userAwardStat(std::int32_t userId) { ask(AwardStat, userId); }
    void userGiftList(std::int32_t userId) { ask(GiftList, userId); }
    void userGiftStat(std::int32_t userId) { ask(GiftStat, userId); }
    void presentList(std::int32_t userId) { ask(PresentList, userId); }
    // Ask for the details of one thing, by its id. They end with the thing's eventInfoName().
    void awardInfo(std::int32_t index) { askInfo(AwardInfo, index); }
    void userAwardInfo(std::int32_t index) { askInfo(UserAwardInfo, index); }
    void giftInfo(std::int32_t index) { askInfo(GiftInfo, index); }
    void userGiftInfo(std::int32_t index) { askInfo(UserGiftInfo, index); }
    void userPhotoInfo(std::int32_t index) { askInfo(PhotoInfo, index); }
    /// Ends with the event of the search for these criteria: ZQMFindUser::makeKey().
    void findUser(const std::string& nick, std::int32_t gender, bool online, std::int32_t country,
                  std::int32_t countryGeo);
    /// Ends with an event for each half of the list that was requested: ZQMTop::eventInfoName() or eventInfoWinName().
    /// If the list is fresh, both are sent at once.
    void topInfo(const std::string& name);

    // The shared models. "…Find" returns null for an unknown id. "…Add" keeps a model that is there already, and
    // returns that one. The third function creates a missing model, but returns null for an id below 1 or an empty key.
    std::shared_ptr<ZQMUser> userFind(std::int32_t id) const;
    std::shared_ptr<ZQMUser> userAdd(const std::shared_ptr<ZQMUser>& u);
    std::shared_ptr<ZQMUser> user(std::int32_t id);
    std::shared_ptr<ZQMAward> awardFind(std::int32_t id) const;
    std::shared_ptr<ZQMAward> awardAdd(const std::shared_ptr<ZQMAward>& a);
    std::shared_ptr<ZQMAward> award(std::int32_t id);
    std::shared_ptr<ZQMGift> giftFind(std::int32_t id) const;
    std::shared_ptr<ZQMGift> giftAdd(const std::shared_ptr<ZQMGift>& g);
    std::shared_ptr<ZQMGift> gift(std::int32_t id);
    /// Only gifts from lists of presents, and those whose details were loaded.
    std::shared_ptr<ZQMGift> presentFind(std::int32_t id) const;
    std::shared_ptr<ZQMGift> presentFind(const std::string& id) const;
    std::shared_ptr<ZQMUserAward> userAwardFind(std::int32_t id) const;
    std::shared_ptr<ZQMUserAward> userAwardAdd(const std::shared_ptr<ZQMUserAward>& a);
    std::shared_ptr<ZQMUserAward> userAward(std::int32_t id, const std::shared_ptr<ZQMUser>& u);
    std::shared_ptr<ZQMUserGift> userGiftFind(std::int32_t id) const;
    std::shared_ptr<ZQMUserGift> userGiftAdd(const std::shared_ptr<ZQMUserGift>& g);
    std::shared_ptr<ZQMUserGift> userGift(std::int32_t id, const std::shared_ptr<ZQMUser>& u);
    std::shared_ptr<ZQMUserPhoto> userPhotoFind(std::int32_t id) const;
    std::shared_ptr<ZQMUserPhoto> userPhotoAdd(const std::shared_ptr<ZQMUserPhoto>& p);
    std::shared_ptr<ZQMUserPhoto> userPhoto(std::int32_t index) const { return userPhotoFind(index); }
    std::shared_ptr<ZQMUserPhoto> userPhoto(std::int32_t id, const std::shared_ptr<ZQMUser>& u);
    std::shared_ptr<ZQMFindUser> findFind(const std::string& key) const;
    std::shared_ptr<ZQMFindUser> findAdd(const std::shared_ptr<ZQMFindUser>& f);
    std::shared_ptr<ZQMFindUser> find(const std::string& key);
    std::shared_ptr<ZQMTop> topFind(const std::string& name) const;
    std::shared_ptr<ZQMTop> topAdd(const std::shared_ptr<ZQMTop>& t);
    std::shared_ptr<ZQMTop> top(const std::string& name);
    /// The logged-on player; null while nobody is logged on.
    std::shared_ptr<ZQMUser> me();

    /// Remove an owned thing from its recipient's list, and send the list's event.
    void userAwardDel(std::int32_t id);
    void userGiftDel(std::int32_t id);

    /// The handles of all games for which results are kept.
    static const std::vector<std::string>& games();

    std::unordered_map<std::int32_t, std::shared_ptr<ZQMUser>> m_users;
    std::unordered_map<std::int32_t, std::shared_ptr<ZQMAward>> m_awards;
    std::unordered_map<std::int32_t, std::shared_ptr<ZQMGift>> m_gifts, m_presents;
    std::unordered_map<std::int32_t, std::shared_ptr<ZQMUserAward>> m_userAwards;
    std::unordered_map<std::int32_t, std::shared_ptr<ZQMUserGift>> m_userGifts;
    std::unordered_map<std::int32_t, std::shared_ptr<ZQMUserPhoto>> m_photos;
    std::unordered_map<std::string, std::shared_ptr<ZQMFindUser>> m_finds;
    std::unordered_map<std::string, std::shared_ptr<ZQMTop>> m_tops;

private:
    /// Requests of one kind, until they are answered.
    template <class Key>
    struct Asked {
        /// Those that wait for the next tick, in the order in which they were made.
        std::vector<Key> queue;
        /// All of them: in the queue, or already sent.
        std::set<Key> query;

        void ask(const Key& key) {
            if (query.insert(key).second) queue.push_back(key);
        }
        void askAgain() { queue.assign(query.begin(), query.end()); }
    };

    enum UserKind {
        Short,
        Minimal,
        Common,
        Stat,
        GameStat,
        GamePersonal,
        History,
        Location,
        Personal,
        PhotoList,
        AwardList,
        AwardStat,
        GiftList,
        GiftStat,
        PresentList,
        userKinds
    };
    struct UserKindRow;
    static const UserKindRow userRows[];
    void ask(UserKind kind, std::int32_t userId);
    void queryUsers(UserKind kind);
    void onQueryUsers(ZQEvent& e);
    void queryEach(UserKind kind);
    void onQueryUserLocation(ZQEvent& e);
    void onPresentListEnd(ZQEvent& e);
    /// Ends the request and sends its events. In this order, since handlers may ask again.
    void answer(UserKind kind, std::int32_t userId, std::int64_t error);
    void announce(UserKind kind, const std::shared_ptr<ZQMUser>& user, std::int64_t error);

    enum InfoKind { AwardInfo, UserAwardInfo, GiftInfo, UserGiftInfo, PhotoInfo, infoKinds };
    struct InfoKindRow;
    static const InfoKindRow infoRows[];
    void askInfo(InfoKind kind, std::int32_t id);
    void queryInfo(InfoKind kind);
    void sendInfo(InfoKind kind, const std::vector<std::int32_t>& ids);
    void onInfoEnd(ZQEvent& e);

    void queryFindUser();
    void onQueryFindUser(ZQEvent& e);
    void queryTopInfo();
    void onTopInfoEnd(ZQEvent& e);

    /// Whether requests can be sent. Until then the queues wait.
    bool isOpen() const;
    void onSessionOpen(ZQEvent& e);
    void onBalance(ZQEvent& e);

    std::array<Asked<std::int32_t>, userKinds> users_;
    /// Ids of things whose details were requested. The same id may be there twice.
    struct Infos {
        std::vector<std::int32_t> queue, sent;
    };
    std::array<Infos, infoKinds> infos_;
    Asked<std::string> finds_;
    std::vector<std::string> queueTop_;
    /// Requests that were sent: path and name of the list.
    std::set<std::pair<std::string, std::string>> queryTop_;
};

}  // namespace ZQ::Modules::Storage

using ZQ::Modules::Storage::ZQStorage;
