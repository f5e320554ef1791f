/*
 * Holds the part of the user model that decides whether its data is still fresh, and derives level
 * and status from plain numbers. Shared models are found or created through the store. Setters
 * stamp their kind of data with the time, and isValid() compares that stamp with the life of the
 * kind. Requests are passed to the store, and changes go out as events that carry the model. The
 * logged-on player is recognised by the session's id and follows other rules of validity.
 */
#include "models/ZQMUser.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQLocalizator.h"
#include "models/ZQStorage.h"
#include "services/ZQImage.h"
#include "session/ZQSession.h"

namespace ZQ::Models {
namespace {

constexpr std::int64_t fiveMinutes = 300'000, tenSeconds = 10'000;

/// How many milliseconds a kind of data is valid. The logged-on player's own data is requested each time, except large
/// lists and images.
std::int64_t life(std::int32_t dataType, bool own) {
    // The kinds that stand for a whole answer have no life of their own: isValid() judges them by
    // their parts.
    switch (dataType) {
        case 0:
        case ZQMUser::dataLogin:
        case ZQMUser::dataShort:
        case ZQMUser::dataMinimal:
        case ZQMUser::dataCommon:
        case ZQMUser::dataPersonal: return 0;
        case ZQMUser::dataAvatar:
        case ZQMUser::dataAvatarImage:
        case ZQMUser::dataPhotoCount:
        case ZQMUser::dataPhotoList:
        case ZQMUser::dataStatList:
        case ZQMUser::dataGameStatList:
        case ZQMUser::dataHistory: return fiveMinutes;
        case ZQMUser::dataLocation: return own ? 0 : tenSeconds;
        default: return own ? 0 : fiveMinutes;
    }
}

// Must stay in ascending order, because m_rating() searches it by halves.
constexpr std::int32_t ratings[] = {
    0,      30,      200,     500,     1000,    5000,    10000,   20000,   50000,   100000,  150000,  200000, 250000,
    300000, 350000,  400000,  450000,  500000,  550000,  600000,  650000,  700000,  750000,  800000,  850000, 900000,
    950000, 1000000, 1200000, 1400000, 1600000, 1800000, 2000000, 2200000, 2400000, 2600000, 2800000, 3000000};
// The index is the level, so levels run from 0 to 37.
static_assert(std::size(ratings) == 38);

// `name` is matched by statusIdFromName(), and `key` completes the id of the text to show.
struct StatusName {
    std::int32_t status;
    const char *name, *key;
};
// A status may have several names. Searching by status takes the first row, so rows with the same
// status should have the same key.
constexpr StatusName statusNames[] = {
    {ZQMUser::statusNone, "", "ordinary"},
    {ZQMUser::statusOrdinary, "ordinary", "ordinary"},
    {ZQMUser::statusPriveledge, "preferred", "priveledge"},
    {ZQMUser::statusVip, "vip", "vip"},
    {ZQMUser::statusBlock, "blocked", "block"},
    {ZQMUser::statusClub, "club", "club"},
    {ZQMUser::statusVipEu, "vip_eu", "vip"},
    {ZQMUser::statusClubEu, "club_eu", "club"},
    {ZQMUser::statusGold, "vip_gold", "gold"},
    {ZQMUser::statusGold, "gold", "gold"},
    {ZQMUser::statusPlatinum, "vip_platinum", "platinum"},
    {ZQMUser::statusPlatinum, "platinum", "platinum"},
};

}  // namespace

// Kinds that start at 0 count neither as first nor as expired, yet aren't valid. The others start
// at -1, which isFirst() reports as never written.
ZQMUser::ZQMUser(std::int32_t id) : Stored(id) {
    for (std::int32_t i = 0; i < dataCount; ++i)
        m_update[i] = i == 0 || i == dataLogin || (i >= dataShort && i <= dataPersonal) ? 0 : -1;
}

ZQMUser::~ZQMUser() = default;

std::shared_ptr<ZQMUser> ZQMUser::zqUser(std::int32_t id) {
    // Looking first keeps one model for each id; a second one would miss what is written to the
    // first.
    if (auto known = m_storage()->userFind(id)) return known;
    return m_storage()->userAdd(std::make_shared<ZQMUser>(id));
}

std::shared_ptr<ZQMUser> ZQMUser::zqUser() {
    return std::make_shared<ZQMUser>(0);
}

std::shared_ptr<ZQMUser> ZQMUser::zqMe() {
    return zqUser(ZQApplication::app()->session()->id());
}

bool ZQMUser::isMe() const {
    // Before the application or its session exists, nobody is the logged-on player.
    const auto* app = ZQApplication::app();
    return app && app->session() && app->session()->id() == m_id();
}

bool ZQMUser::isSelf() const {
    return isMe() && storage()->userFind(m_id()).get() == this;
}

std::int32_t ZQMUser::statusIdFromName(std::string_view name) {
    const auto* found = std::find_if(std::begin(statusNames), std::end(statusNames),
                                     [name](const StatusName& status) { return status.name == name; });
    // An unknown name counts as ordinary, while an empty one has its own row and gives statusNone.
    return found == std::end(statusNames) ? statusOrdinary : found->status;
}

std::string ZQMUser::event(std::string_view what) const {
    return fmt::format("/event/user/{}/{}", what, m_id());
}

std::string ZQMUser::eventAlbumName() const {
    return fmt::format("user/info/photo_list/{}", m_id());
}

void ZQMUser::announce(const std::string& event, std::int64_t error) {
    // shared_from_this() throws if no shared_ptr owns the object, so nothing may be announced from
    // the constructor.
    eventSend(event, shared_from_this(), error);
}

void ZQMUser::stamp(std::int32_t dataType) {
    m_update[dataType] = ZQCommon::now();
}

bool ZQMUser::isValid(std::int32_t dataType) const {
    return isValid(dataType, ZQCommon::now());
}

bool ZQMUser::isValid(std::int32_t dataType, std::int64_t now) const {
    // Not stored, because it can change: when another player logs on at this device, their user object may exist from
    // before.
    const bool own = isMe();
    const auto holds = [&](std::int32_t kind) { return m_update[kind] + life(kind, own) >= now; };
    // For the logged-on player's shared model, one loaded answer is enough. Most parts have a life
    // of 0 there, so testing them would make the answer invalid almost at once.
    const auto together = [&](bool loaded, std::initializer_list<std::int32_t> kinds) {
        return loaded && (isSelf() || std::all_of(kinds.begin(), kinds.end(), holds));
    };
    switch (dataType) {
        // An answer is as old as its oldest part: if the nick was written six minutes ago, another
        // user's dataShort is invalid even with fresh counts.
        case dataShort:
            return together(firstShortLoaded,
                            {dataNick, dataGameCount, dataStatCount, dataPhotoCount, dataGiftCount, dataAwardCount});
        case dataMinimal:
            return together(firstMinimalLoaded,
                            {dataNick, dataStatus, dataAvatar, dataGender, dataOnline, dataBirthday, dataColor,
                             dataCountry, dataCountryGeo, dataLanguage, dataLanguageGeo, dataProjectAuth, dataRating});
        case dataCommon:
            return together(firstCommonLoaded,
                            {dataNick, dataStatus, dataAvatar, dataGender, dataOnline, dataBirthday, dataCountry,
                             dataCountryGeo, dataCityGeo, dataLanguage, dataLanguageGeo, dataProjectAuth, dataRating,
                             dataRelation, dataEnterFirst, dataEnterLast});
        case dataPersonal: return together(firstPersonalLoaded, {dataName, dataCity, dataHobby, dataCredo, dataMeet});
        // Lists are still valid in the last millisecond of their life, single values aren't.
        case dataAwardList:
        case dataAwardStat:
        case dataGiftList:
        case dataGiftStat:
        case dataLocation:
        case dataPhotoList:
        case dataPresentList:
        case dataPriseList:
        case dataStatList:
        case dataGameStatList:
        case dataHistory:
        case dataGamePersonal: return holds(dataType);
        // A value written at 1000000 with a life of five minutes is valid up to 1299999, a list up
        // to 1300000. With a life of 0, a single value is never valid. at() throws for a number
        // that is no kind.
        default: return m_update.at(dataType) > 0 && now < m_update[dataType] + life(dataType, own);
    }
}

bool ZQMUser::isExpire(std::int32_t dataType) const {
    return isExpire(dataType, ZQCommon::now());
}

bool ZQMUser::isExpire(std::int32_t dataType, std::int64_t now) const {
    // False also for data that was never written or was reset to 0. To learn whether data must be
    // requested, test isValid() instead.
    return m_update.at(dataType) > 0 && !isValid(dataType, now);
}

// Like the query methods below, this only passes on the id; it doesn't check here whether the data
// is still valid.
void ZQMUser::queryShort() {
    storage()->userShort(m_id());
}
void ZQMUser::queryMinimal() {
    storage()->userMinimal(m_id());
}
void ZQMUser::queryCommon() {
    storage()->userCommon(m_id());
}
void ZQMUser::queryStat() {
    storage()->userStat(m_id());
}
void ZQMUser::queryGameStat() {
    storage()->userGameStat(m_id());
}
void ZQMUser::queryGamePersonal() {
    storage()->userGamePersonal(m_id());
}
void ZQMUser::queryHistory() {
    storage()->userHistory(m_id());
}
void ZQMUser::queryLocation() {
    storage()->userLocation(m_id());
}
void ZQMUser::queryAwards() {
    storage()->userAwardList(m_id());
}
void ZQMUser::queryAwardStat() {
    storage()->userAwardStat(m_id());
}
void ZQMUser::queryGifts() {
    storage()->userGiftList(m_id());
}
void ZQMUser::queryGiftStat() {
    storage()->userGiftStat(m_id());
}
void ZQMUser::queryAlbum() {
    storage()->userPhotoList(m_id());
}

void ZQMUser::m_enterLast(std::string time) {
    write(dataEnterLast, enterLast_, std::move(time));
    // Saves the field, as `time` was moved away above. Objects with id 0 are never saved, even if
    // the session's id is 0 too.
    if (m_id() > 0 && isMe()) ZQApplication::app()->writeString("userData/last", enterLast_);
}

void ZQMUser::m_online(bool online) {
    // Must come before write(), which overwrites the old value. Resetting the last entry also
    // makes another user's dataCommon invalid, since it is one of its parts.
    if (online != online_) m_update[dataEnterLast] = m_update[dataLocation] = 0;
    write(dataOnline, online_, online);
}

std::int32_t ZQMUser::m_relationWeighted() const {
    // Swaps the two values: enemies get 1 and the player 4, while neutral users keep 2 and friends
    // 3. Sorted upwards, this gives the order wanted; relationNobody stays in front with 0.
    return relation_ == relationMe ? relationEnemy : relation_ == relationEnemy ? relationMe : relation_;
}

void ZQMUser::m_ignore(bool ignore) {
    // No kind of data belongs to this flag, so nothing is stamped.
    ignore_ = ignore;
    if (ignore) logWrn("ignore");
}

void ZQMUser::m_status(std::int32_t status) {
    write(dataStatus, status_, status);
    const auto* found = std::find_if(std::begin(statusNames), std::end(statusNames),
                                     [status](const StatusName& name) { return name.status == status; });
    // statusUnknown has no row and is shown as ordinary.
    const char* key = found == std::end(statusNames) ? "ordinary" : found->key;
    statusName_ = ZQLocalizator::text(fmt::format("user.status.{}", key));
}

void ZQMUser::m_rating(std::int32_t rating) {
    // An unchanged rating is renewed too, but sends no event.
    stamp(dataRating);
    const bool changed = rating != rating_;
    rating_ = rating;
    // The level is the index of the highest threshold that it reaches; below the first one everything is 0.
    const auto* above = std::upper_bound(std::begin(ratings), std::end(ratings), rating);
    // For 700, the first higher threshold is 1000 at index 4, so the level is 3. A negative rating
    // would give -1 and is raised to 0.
    level_ = levelNext_ = std::max(0, static_cast<std::int32_t>(above - ratings) - 1);
    levelNextProgress_ = 0;
    // Needs a threshold on both sides. From 3000000 on there is no next level, so levelNext_ stays
    // equal to level_ and the progress is 0.
    if (above != ratings && above != std::end(ratings)) {
        ++levelNext_;
        // The percentage of the way from one threshold to the next: 700 lies between 500 and 1000,
        // 300 of 500 are missing, which is 60, so the progress is 40. The missing part is rounded
        // down, so 999 already shows 100.
        levelNextProgress_ =
            static_cast<std::int32_t>(100 - (std::int64_t{*above} - rating) * 100 / (*above - above[-1]));
    }
    // Sent last, so that listeners find the new level and progress.
    if (changed) announce(eventRating());
}

std::int32_t ZQMUser::levelStar() const {
    constexpr std::int32_t levels[] = {1, 2, 3, 5, 10, 15};
    // Counts the limits that the level has reached, from 0 to 6: level 7 has passed 1, 2, 3 and 5
    // and gets 4 stars.
    return static_cast<std::int32_t>(std::upper_bound(std::begin(levels), std::end(levels), level_) -
                                     std::begin(levels));
}

}  // namespace ZQ::Models
