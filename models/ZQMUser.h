#pragma once
#include <array>
#include <map>
#include <optional>
#include <vector>

#include "core/Names.h"
#include "models/Stored.h"

namespace ZQ::Models {

class ZQMGift;
class ZQMUserAward;
class ZQMUserAwardStat;
class ZQMUserGameStat;
class ZQMUserGift;
class ZQMUserGiftStat;
class ZQMUserHistory;
class ZQMUserPhoto;
class ZQMUserStat;

/// A user as everybody sees them. There is one shared model for each id, which ZQStorage owns. Its data comes in kinds.
/// The model knows when each kind was last written and how long it is valid, and the store requests it again when it is
/// too old. Every setter renews the kind that it belongs to.
class ZQMUser : public Stored, public std::enable_shared_from_this<ZQMUser> {
public:
    explicit ZQMUser(std::int32_t id);
    ~ZQMUser() override;

    /// The shared model of an id, created if it is new. Never null.
    static std::shared_ptr<ZQMUser> zqUser(std::int32_t id);
    /// A new object that the store doesn't know.
    static std::shared_ptr<ZQMUser> zqUser();
    static std::shared_ptr<ZQMUser> zqMe();
    ZQStorage* storage() const { return m_storage(); }

    // Identity.
    bool isMe() const;
    /// Whether this is the logged-on player's shared model itself, not another object with the same id.
    bool isSelf() const;
    bool isAdmin() const { return false; }
    enum Relation : std::int32_t { relationNobody, relationMe, relationNeutral, relationFriend, relationEnemy };
    bool isNobody() const { return relation_ == relationNobody; }
    bool isNeutral() const { return relation_ == relationNeutral; }
    bool isFriend() const { return relation_ == relationFriend; }
    bool isEnemy() const { return relation_ == relationEnemy; }
    enum Status : std::int32_t {
        statusNone,
        statusOrdinary,
        statusPriveledge,
        statusVip,
        statusBlock,
        statusClub,
        statusUnknown,
        statusVipEu,
        statusClubEu,
        statusGold,
        statusPlatinum
    };
    bool isStatusOrdinary() const { return status_ == statusNone || status_ == statusOrdinary; }
    bool isStatusPriveledge() const { return status_ == statusPriveledge; }
    bool isStatusVip() const { return status_ == statusVip || status_ == statusVipEu; }
    bool isStatusClub() const { return status_ == statusClub || status_ == statusClubEu; }
    bool isStatusGold() const { return status_ == statusGold; }
    bool isStatusPlatinum() const { return status_ == statusPlatinum; }
    static std::int32_t statusIdFromName(std::string_view name);

    // The kinds of data. The four from dataShort on stand for what one answer of the server brings together.
    enum Data : std::int32_t {
        dataAvatar = 1,
        dataAvatarImage,
        dataAwardCount,
        dataAwardList,
        dataAwardStat,
        dataBirthday,
        dataCity,
        dataCityGeo,
        dataCredo,
        dataColor,
        dataCountry,
        dataCountryGeo,
        dataEnterFirst,
        dataEnterLast,
        dataGameCount,
        dataGameList,
        dataGender,
        dataGiftCount,
        dataGiftList,
        dataGiftStat,
        dataHobby,
        dataLanguage,
        dataLanguageGeo,
        dataLocation,
        dataLogin,
        dataMeet,
        dataName,
        dataNick,
        dataNotify,
        dataOnline,
        dataPassword,
        dataPhotoCount,
        dataPhotoList,
        dataPresentCount,
        dataPresentList,
        dataPriseCount,
        dataPriseList,
        dataProjectAuth,
        dataProjectReg,
        dataRating,
        dataRelation,
        dataStatCount,
        dataStatList,
        dataGameStatList,
        dataStatus,
        dataShort,
        dataMinimal,
        dataCommon,
        dataPersonal,
        dataHistory,
        dataGamePersonal,
        dataCount
    };
    /// Whether it was never written.
    bool isFirst(std::int32_t dataType) const { return m_update.at(dataType) < 0; }
    bool isValid(std::int32_t dataType) const;
    bool isValid(std::int32_t dataType, std::int64_t now) const;
    /// Whether it was written, but is too old now.
    bool isExpire(std::int32_t dataType) const;
    bool isExpire(std::int32_t dataType, std::int64_t now) const;
    void awardStatUpdate() { stamp(dataAwardStat); }
    void giftStatUpdate() { stamp(dataGiftStat); }
    void gameStatUpdate() { stamp(dataGameStatList); }
    /// The next request for the gift statistics goes to the server.
    void giftExpire() { m_update[dataGiftStat] = 0; }
    /// The next requests for the results, for those against single opponents and for the history go to the server.
    /// Called after a game and at logon.
    void gamesExpire() { m_update[dataStatList] = m_update[dataGameStatList] = m_update[dataHistory] = 0; }

    // These ask the store. The answer is the event of the same kind, which may be sent before they return.
    void queryShort();
    void queryMinimal();
    void queryCommon();
    void queryStat();
    void queryGameStat();
    void queryGamePersonal();
    void queryHistory();
    void queryLocation();
    void queryAwards();
    void queryAwardStat();
    void queryGifts();
    void queryGiftStat();
    void queryAlbum();

    // Events, each for this user alone.
    std::string eventUpdate() const { return event("update"); }
    std::string eventPostUpdate() const { return event("post_update"); }
    std::string eventShort() const { return event("short"); }
    std::string eventMinimal() const { return event("minimal"); }
    std::string eventCommon() const { return event("common"); }
    std::string eventPersonal() const { return event("personal"); }
    std::string eventLocation() const { return event("location"); }
    std::string eventRelation() const { return event("relation"); }
    std::string eventPresentList() const { return event("present/list"); }
    std::string eventPresent() const { return event("present"); }
    std::string eventPhotoList() const { return event("photo/list"); }
    std::string eventPhoto() const { return event("photo"); }
    std::string eventAwardList() const { return event("award/list"); }
    std::string eventAwardStat() const { return event("award/stat"); }
    std::string eventAward() const { return event("award"); }
    std::string eventGiftList() const { return event("gift/list"); }
    std::string eventGiftStat() const { return event("gift/stat"); }
    std::string eventGift() const { return event("gift"); }
    std::string eventStat() const { return event("stat"); }
    std::string eventGameStat() const { return event("game/stat"); }
    std::string eventGamePersonal() const { return event("game/personal"); }
    std::string eventHistory() const { return event("game/history"); }
    std::string eventRating() const { return event("rating"); }
    std::string eventAvatarDownloaded() const { return event("avatar/downloaded"); }
    std::string eventAvatarUploaded() const { return event("avatar/uploaded"); }
    /// Sent when the album has other photos.
    std::string eventAlbumName() const;

    // The account. The logged-on player's login, nick, last entry and password are also kept on the device, the
    // password in protected storage.
    const std::string& m_login() const { return login_; }
    void m_login(std::string login) { write(dataLogin, login_, std::move(login)); }
    const std::string& m_password() const { return password_; }
    void m_password(std::string password) { write(dataPassword, password_, std::move(password)); }
    const std::string& m_nick() const { return nick_; }
    void m_nick(std::string nick) { write(dataNick, nick_, std::move(nick)); }
    const std::string& m_enterFirst() const { return enterFirst_; }
    void m_enterFirst(std::string time) { write(dataEnterFirst, enterFirst_, std::move(time)); }
    const std::string& m_enterLast() const { return enterLast_; }
    void m_enterLast(std::string time);
    std::int32_t m_projectReg() const { return projectReg_; }
    void m_projectReg(std::int32_t project) { write(dataProjectReg, projectReg_, project); }
    std::int32_t m_projectAuth() const { return projectAuth_; }
    void m_projectAuth(std::int32_t project) { write(dataProjectAuth, projectAuth_, project); }

    // Facts that other players see.
    const std::string& m_color() const { return color_; }
    void m_color(std::string color) { write(dataColor, color_, std::move(color)); }
    std::int32_t m_relation() const { return relation_; }
    void m_relation(std::int32_t relation) { write(dataRelation, relation_, relation); }
    /// For sorting: enemies, neutral users, friends, the logged-on player.
    std::int32_t m_relationWeighted() const;
    /// Whether the logged-on player ignores this one.
    bool m_ignore() const { return ignore_; }
    void m_ignore(bool ignore);
    /// Whether something from this user is unread.
    bool m_notify() const { return notify_; }
    void m_notify(bool notify) { write(dataNotify, notify_, notify); }
    std::int32_t m_status() const { return status_; }
    void m_status(std::int32_t status);
    const std::string& m_statusName() const { return statusName_; }
    bool m_online() const { return online_; }
    /// If this changes, the location and the last entry are requested again.
    void m_online(bool online);
    std::int32_t m_rating() const { return rating_; }
    void m_rating(std::int32_t rating);
    void setRating(std::int32_t rating) { m_rating(rating); }
    std::int32_t m_level() const { return level_; }
    std::int32_t level() const { return level_; }
    std::int32_t m_levelNext() const { return levelNext_; }
    std::int32_t m_levelNextProgress() const { return levelNextProgress_; }
    std::int32_t levelStar() const;
    /// "handle.room.table", or a word for the screen that the logged-on player is on.
    const std::string& m_location() const { return location_; }
    void m_location(std::string location) { write(dataLocation, location_, std::move(location)); }

    // The person.
    std::int32_t m_gender() const { return gender_; }
    void m_gender(std::int32_t gender) { write(dataGender, gender_, gender < 1 || gender > 3 ? 3 : gender); }
    const std::string& m_birthday() const { return birthday_; }
    void m_birthday(std::string birthday) { write(dataBirthday, birthday_, std::move(birthday)); }
    std::int32_t m_language() const { return language_; }
    void m_language(std::int32_t language) { write(dataLanguage, language_, language); }
    std::int32_t m_country() const { return country_; }
    void m_country(std::int32_t country) { write(dataCountry, country_, country); }
    const std::string& m_name() const { return name_; }
    void m_name(std::string name) { write(dataName, name_, std::move(name)); }
    const std::string& m_city() const { return city_; }
    void m_city(std::string city) { write(dataCity, city_, std::move(city)); }
    const std::string& m_hobby() const { return hobby_; }
    void m_hobby(std::string hobby) { write(dataHobby, hobby_, std::move(hobby)); }
    const std::string& m_credo() const { return credo_; }
    void m_credo(std::string credo) { write(dataCredo, credo_, std::move(credo)); }
    const std::string& m_meet() const { return meet_; }
    void m_meet(std::string meet) { write(dataMeet, meet_, std::move(meet)); }
    // Where the server locates the user.
    std::int32_t m_languageGeo() const { return languageGeo_; }
    void m_languageGeo(std::int32_t language) { write(dataLanguageGeo, languageGeo_, language); }
    std::int32_t m_countryGeo() const { return countryGeo_; }
    void m_countryGeo(std::int32_t country) { write(dataCountryGeo, countryGeo_, country); }
    std::int32_t m_cityGeo() const { return cityGeo_; }
    void m_cityGeo(std::int32_t city) { write(dataCityGeo, cityGeo_, city); }
    std::string m_cityGeoName;

    // The avatar: the number of a stock image, or 0 for an image that the user uploaded.
    std::int32_t m_avatar() const { return avatar_; }
    void m_avatar(std::int32_t avatar);
    const std::string& m_avatarUrlDownloadBig() const { return avatarUrlDownloadBig_; }
    const std::string& m_avatarUrlDownloadSmall() const { return avatarUrlDownloadSmall_; }
    /// Contains the session key, so it is never logged whole. Empty for all users but the logged-on one.
    const std::string& m_avatarUrlUpload() const { return avatarUrlUpload_; }
    /// The image; null while none is loaded.
    const std::shared_ptr<ZQImage>& m_avatarImage() const { return avatarImage_; }
    /// Sends eventAvatarDownloaded() at once if a fresh image is there, else downloads the small one. With `force`, it
    /// always downloads the big one. Stock images have only a big one.
    void avatarDownload(bool force = false);
    void avatarUpload(const std::shared_ptr<ZQImage>& image);
    /// Whether a new avatar is being uploaded.
    bool isAvatarUploading() const;
    void avatarExpire();

    std::int32_t m_awardCount() const { return awardCount_; }
    void m_awardCount(std::int32_t count) { write(dataAwardCount, awardCount_, count); }
    std::int32_t m_giftCount() const { return giftCount_; }
    void m_giftCount(std::int32_t count) { write(dataGiftCount, giftCount_, count); }
    std::int32_t m_photoCount() const { return photoCount_; }
    void m_photoCount(std::int32_t count) { write(dataPhotoCount, photoCount_, count); }
    std::int32_t m_gameCount() const { return gameCount_; }
    void m_gameCount(std::int32_t count) { write(dataGameCount, gameCount_, count); }
    std::int32_t m_statCount() const { return statCount_; }
    void m_statCount(std::int32_t count) { write(dataStatCount, statCount_, count); }

    // Results by game, against each opponent, and of single games.
    using Stats = std::map<std::int32_t, std::shared_ptr<ZQMUserStat>>;
    using Histories = std::map<std::int32_t, std::shared_ptr<ZQMUserHistory>>;
    const Stats& m_statList() const { return statList_; }
    void m_statList(Stats list) { write(dataStatList, statList_, std::move(list)); }
    /// By game id; the history of all games stands under 0.
    const Histories& m_historyList() const { return historyList_; }
    void m_historyList(Histories list) { write(dataHistory, historyList_, std::move(list)); }
    const Histories& m_gamePersonalList() const { return gamePersonalList_; }
    void m_gamePersonalList(Histories list) { write(dataGamePersonal, gamePersonalList_, std::move(list)); }
    /// The record of a game, created if it is new; null for an id below 1.
    std::shared_ptr<ZQMUserStat> stat(std::int32_t gameId);
    std::shared_ptr<ZQMUserHistory> history(std::int32_t gameId);
    /// These two are always null: the client doesn't know them.
    std::shared_ptr<ZQMUserStat> gameStat(std::int32_t) const { return nullptr; }
    std::shared_ptr<ZQMUserStat> gamePersonal(std::int32_t) const { return nullptr; }
    double rate(std::int32_t gameId);
    /// The stars for this user's rate in the game, 0 to 6, by the logged-on player's thresholds.
    std::int32_t rateStar(std::int32_t gameId);
    /// Read what the server sends at logon: setStat() the results, setStars() the thresholds of the stars.
    void setStat(const ZQDataPtr& games);
    void setStars(const ZQDataPtr& data);
    void setGameResult(std::int32_t gameId, std::int32_t gameResult, double gameRating);
    // Results against single opponents, by the opponent's id.
    using GameStats = std::vector<std::shared_ptr<ZQMUserGameStat>>;
    const GameStats& m_gameStat() const { return gameStat_; }
    void m_gameStat(GameStats list) { write(dataGameStatList, gameStat_, std::move(list)); }
    std::shared_ptr<ZQMUserGameStat> userGame(std::int32_t id);
    std::shared_ptr<ZQMUserGameStat> userGameFind(std::int32_t id) const;
    std::shared_ptr<ZQMUserGameStat> userGameAdd(const std::shared_ptr<ZQMUserGameStat>& a);
    void gamesClean();
    /// The best scores first: in one game, or in all games if `gameid` is 0.
    GameStats gameStats(std::int32_t gameid) const;

    // Owned awards and gifts, in the order in which they are shown. Not set until the first one is known.
    using Awards = std::vector<std::shared_ptr<ZQMUserAward>>;
    using Gifts = std::vector<std::shared_ptr<ZQMUserGift>>;
    const std::optional<Awards>& m_awardList() const { return awardList_; }
    /// Sets the whole list. Awards that were received one by one before the first whole list are kept in front of it.
    void m_awardList(Awards list);
    const std::optional<Gifts>& m_giftList() const { return giftList_; }
    void m_giftList(Gifts list);
    /// Adds the award and makes this user its recipient. With `list`, a whole list is being read, and no event is sent.
    void awardAdd(const std::shared_ptr<ZQMUserAward>& award, std::int32_t i, bool list);
    void awardAdd(const std::shared_ptr<ZQMUserAward>& award, bool list);
    void awardDel(const std::shared_ptr<ZQMUserAward>& award);
    void giftAdd(const std::shared_ptr<ZQMUserGift>& g, std::int32_t at, bool list);
    void giftDel(const std::shared_ptr<ZQMUserGift>& g);
    /// The ids, joined by commas.
    std::string awards() const;
    std::string gifts() const;
    void setAwards(const ZQDataPtr& asn);
    void setGifts(const ZQDataPtr& gsn);
    // The same grouped: awards by game id, gifts by the giver's id.
    using AwardStats = std::vector<std::shared_ptr<ZQMUserAwardStat>>;
    using GiftStats = std::vector<std::shared_ptr<ZQMUserGiftStat>>;
    const AwardStats& m_awardStat() const { return awardStat_; }
    void m_awardStat(AwardStats list) { write(dataAwardStat, awardStat_, std::move(list)); }
    const GiftStats& m_giftStat() const { return giftStat_; }
    void m_giftStat(GiftStats list) { write(dataGiftStat, giftStat_, std::move(list)); }
    std::shared_ptr<ZQMUserAwardStat> userAward(std::int32_t id);
    std::shared_ptr<ZQMUserAwardStat> userAwardFind(std::int32_t id) const;
    std::shared_ptr<ZQMUserAwardStat> userAwardAdd(const std::shared_ptr<ZQMUserAwardStat>& a);
    void awardsClean();
    std::shared_ptr<ZQMUserGiftStat> userGift(std::int32_t id);
    std::shared_ptr<ZQMUserGiftStat> userGiftFind(std::int32_t id) const;
    std::shared_ptr<ZQMUserGiftStat> userGiftAdd(const std::shared_ptr<ZQMUserGiftStat>& a);
    void giftsClean();
    /// Without empty groups. The group with the highest weight comes first.
    AwardStats awardStats() const;
    GiftStats giftStats() const;

    /// The gifts that can be given to this user. Not set until it was requested.
    using Presents = std::vector<std::shared_ptr<ZQMGift>>;
    const std::optional<Presents>& m_presentList() const { return presentList_; }
    void m_presentList(Presents list) { write(dataPresentList, presentList_, std::optional(std::move(list))); }

    // The album. Adding makes this user the owner.
    using Photos = std::vector<std::shared_ptr<ZQMUserPhoto>>;
    const Photos& m_photoList() const { return photoList_; }
    void m_photoList(Photos list);
    std::shared_ptr<ZQMUserPhoto> photoAdd(const std::shared_ptr<ZQMUserPhoto>& photo, bool list);
    std::shared_ptr<ZQMUserPhoto> photoAdd(const std::shared_ptr<ZQMUserPhoto>& photo, std::int32_t i);
    std::shared_ptr<ZQMUserPhoto> photoDel(const std::shared_ptr<ZQMUserPhoto>& photo);
    std::shared_ptr<ZQMUserPhoto> photoDel(std::int32_t i);

    /// When each kind of data was last written: -1 for never, 0 if it must not be used any more.
    std::array<std::int64_t, dataCount> m_update{};
    /// Whether the store has read such an answer for this user.
    bool firstShortLoaded = false, firstMinimalLoaded = false, firstCommonLoaded = false, firstPersonalLoaded = false;

private:
    std::string event(std::string_view what) const;
    void announce(const std::string& event, std::int64_t error = 0);
    void stamp(std::int32_t dataType);
    template <class T>
    void write(std::int32_t dataType, T& field, std::type_identity_t<T> value) {
        stamp(dataType);
        field = std::move(value);
    }

    void albumChanged();
    void avatarUrls();
    void avatarSet(std::shared_ptr<ZQImage> image);
    void onAvatarDownload(ZQEvent& e);
    void onAvatarUpload(ZQEvent& e);

    std::string login_, password_, nick_, enterFirst_, enterLast_, color_, statusName_, location_, birthday_;
    std::string name_, city_, hobby_, credo_, meet_;
    std::int32_t projectReg_ = 0, projectAuth_ = 0, relation_ = 0, status_ = 0, gender_ = 0;
    std::int32_t rating_ = 0, level_ = 0, levelNext_ = 0, levelNextProgress_ = 0;
    std::int32_t language_ = 0, country_ = 0, languageGeo_ = 0, countryGeo_ = 0, cityGeo_ = 0;
    std::int32_t awardCount_ = 0, giftCount_ = 0, photoCount_ = 0, gameCount_ = 0, statCount_ = 0;
    bool ignore_ = false, notify_ = false, online_ = false;

    std::int32_t avatar_ = 0;
    std::string avatarUrlDownloadBig_, avatarUrlDownloadSmall_, avatarUrlUpload_;
    std::shared_ptr<ZQImage> avatarImage_;
    /// An image that is being loaded or uploaded, and the avatar for which it was requested.
    struct Transfer {
        std::shared_ptr<ZQImage> image;
        std::int32_t avatar;
        bool force;
        bool outdated = false;  // a newer image was uploaded meanwhile
    };
    std::vector<Transfer> transfers_;

    Stats statList_;
    Histories historyList_, gamePersonalList_;
    GameStats gameStat_;
    std::optional<Awards> awardList_;
    std::optional<Gifts> giftList_;
    AwardStats awardStat_;
    GiftStats giftStat_;
    std::optional<Presents> presentList_;
    Photos photoList_;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMUser;

inline std::shared_ptr<ZQMUser> zqUser(std::int32_t id) {
    return ZQMUser::zqUser(id);
}
inline std::shared_ptr<ZQMUser> zqMe() {
    return ZQMUser::zqMe();
}
