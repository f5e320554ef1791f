/*
 * Loads the data of users, one kind at a time, such as basic details, statistics, history, photos,
 * awards, gifts or location. A question is answered at once with events if the user's data of that
 * kind is still valid, and otherwise the id is queued. Most kinds are then sent with all queued
 * ids in one request, while location and present list need a request for each user. The handlers
 * write the answer into the user's model through the reader functions and then send events, with
 * an error for users who couldn't be loaded. A table ties each kind to its path, event and reader.
 */
#include "models/ZQStorage.h"
#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "models/ZQMGift.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGameStat.h"
#include "models/ZQMUserGift.h"
#include "models/ZQMUserHistory.h"
#include "models/ZQMUserPhoto.h"
#include "models/ZQMUserStat.h"
#include "session/ZQSession.h"

namespace ZQ::Modules::Storage {
namespace {

using namespace ZQ::Models;

// A missing attribute reads as an empty text.
std::string text(const ZQData& data, std::string_view name) {
    return data.attr(name).value_or("");
}
/// Texts that users wrote themselves are URL-encoded.
std::string words(const ZQData& data, std::string_view name) {
    return ZQCommon::urlDecode(text(data, name));
}

/// The children of an element, which may be missing.
std::vector<ZQDataPtr> all(const ZQData& data, std::string_view name) {
    const auto node = data.node(name);
    return node ? node->m_nodes : std::vector<ZQDataPtr>();
}

// Sets only the numbers of awards, gifts and photos; the lists themselves are kinds of their own.
void readShort(ZQMUser& user, const ZQData& data) {
    user.m_nick(words(data, "nick"));
    user.m_awardCount(data.attrInt("award_count"));
    user.m_giftCount(data.attrInt("gift_count"));
    user.m_photoCount(data.attrInt("photo_count"));
    user.m_gameCount(data.attrInt("game_count"));
    user.m_statCount(data.attrInt("stat_count"));
}

// Shared by two kinds whose answers name the rating differently: "rating" in the minimal one,
// "rate_fun" in the common one.
void readBasics(ZQMUser& user, const ZQData& data, std::string_view rating) {
    user.m_nick(words(data, "nick"));
    user.m_avatar(data.attrInt("avatar"));
    user.m_country(data.attrInt("country"));
    user.m_countryGeo(data.attrInt("place_country"));
    user.m_projectAuth(data.attrInt("auth_project"));
    user.m_birthday(text(data, "birthday"));
    user.m_gender(data.attrInt("gender"));
    user.m_status(data.attrInt("status"));
    user.m_online(data.attrBool("online"));
    // The rating arrives as a fraction but is kept as a whole number.
    user.m_rating(ZQCommon::toInt(data.attrDouble(rating)));
    user.m_language(data.attrInt("language"));
    user.m_languageGeo(data.attrInt("place_language"));
    user.m_color(text(data, "color"));
}

void readMinimal(ZQMUser& user, const ZQData& data) {
    readBasics(user, data, "rating");
}

// Covers all that readMinimal() sets and adds registration, last visit and city.
void readCommon(ZQMUser& user, const ZQData& data) {
    readBasics(user, data, "rate_fun");
    user.m_projectReg(data.attrInt("reg_project"));
    user.m_enterFirst(text(data, "register"));
    user.m_enterLast(text(data, "last_enter"));
    user.m_cityGeo(data.attrInt("place_city"));
    // Only one of the two names is kept, and the language is checked when the answer is read, not
    // when the name is shown.
    user.m_cityGeoName = words(data, ZQLocalizator::isLanguage("ru") ? "place_city_ru" : "place_city_en");
}

void readPersonal(ZQMUser& user, const ZQData& data) {
    user.m_name(words(data, "name"));
    // This city is what the user wrote as an address, unlike m_cityGeo, which readCommon() takes
    // from "place_city".
    user.m_city(words(data, "address"));
    user.m_hobby(words(data, "hobby"));
    user.m_credo(words(data, "credo"));
    user.m_meet(words(data, "meet"));
}

void readStat(ZQMUser& user, const ZQData& data) {
    // Other objects hold the logged-on player's records, so these stay the same ones.
    const bool own = user.isMe();
    // For the logged-on player this list stays empty and is never stored, as user.stat() gives the
    // record to update. For others it is filled by game id and handed over at the end.
    ZQMUser::Stats list = own ? ZQMUser::Stats() : ZQMUserStat::zqStats(user.m_id());
    for (const auto& game : all(data, "games")) {
        const std::int32_t id = game->attrInt("id");
        const auto stat = own ? user.stat(id) : ZQMUserStat::zqStat(user.m_id(), id);
        if (!stat) continue;
        stat->read(*game, "rate");
        if (!own) list[id] = stat;
    }
    if (!own) user.m_statList(std::move(list));
}

// The old games are cleaned first, then elements are added, and gameStatUpdate() comes last, when
// all are in place. The award and gift statistics below follow the same order.
void readGameStat(ZQMUser& user, const ZQData& data) {
    user.gamesClean();
    for (const auto& game : all(data, "opponents")) {
        const std::int32_t opponent = game->attrInt("id");
        const auto element =
            ZQMUserGameStatElement::zqGameStat(user.storage()->user(opponent), game->attrInt("game_id"));
        element->m_score = game->attrDouble("score");
        element->m_scoreUser = game->attrDouble("score_user");
        element->m_gameCount = game->attrInt("game_count");
        element->m_power = game->attrInt("power");
        element->m_powerUser = game->attrInt("power_user");
        element->m_balance = game->attrLong("balance");
        element->m_lastGame(text(*game, "last"));
        // Records are grouped by opponent, with one element for each game: an opponent 7 met in
        // games 1 and 3 gives two elements in the record of 7.
        if (const auto record = user.userGame(opponent)) record->gameAdd(element);
    }
    user.gameStatUpdate();
}

// Builds one game from a node whose children are its players. All of them go into m_users, but
// date, bet, win, rates and result come only from the entry of the user whose history this is.
std::shared_ptr<ZQMUserGame> readGame(const ZQMUser& user, const ZQData& data) {
    const auto game = std::make_shared<ZQMUserGame>();
    game->m_logId = text(data, "log_id");
    game->m_gameId = data.attrInt("id");
    for (const auto& player : data.m_nodes) {
        const std::int32_t id = player->attrInt("id"), result = player->attrInt("result");
        if (id == user.m_id()) {
            auto time = ZQCommon::stringToArray(text(*player, "start_time"), " ");
            // Makes sure that both parts exist. If the text has no space, or is missing, the time
            // stays empty instead of being read past the end.
            time.resize(2);
            game->m_date = time[0];
            game->m_time = time[1];
            // The server sends hundredths of the unit kept here, so 2500 becomes 25.
            game->m_bet = player->attrLong("bet") / 100;
            game->m_win = player->attrLong("win") / 100;
            game->m_rate_before = player->attrDouble("rate_before");
            game->m_rate_after = player->attrDouble("rate_after");
            game->m_result = result;
        }
        const auto model = user.storage()->user(id);
        game->m_users.push_back(model);
        // Each player with result 1 is added, so a game can have several winners, or none.
        if (result == 1) game->m_winners.push_back(model);
    }
    return game;
}

void readHistory(ZQMUser& user, const ZQData& data) {
    // The 0 stands for all games, like the game number that queryUsers() sends.
    const auto history = ZQMUserHistory::zqHistory(user.m_id(), 0);
    for (const auto& node : all(data, "games")) {
        const auto game = readGame(user, *node);
        game->m_history = history;
        history->m_games.push_back(game);
    }
    // Works on a copy and sets it back as a whole, so that histories under other keys are kept.
    auto list = user.m_historyList();
    list[0] = history;
    user.m_historyList(std::move(list));
}

// Uses nothing but the ids, in the order of the answer. If the element is missing, the user ends
// up with an empty album.
void readPhotos(ZQMUser& user, const ZQData& data) {
    ZQMUser::Photos list;
    for (const auto& photo : all(data, "photos"))
        list.push_back(ZQMUserPhoto::zqPhoto(photo->attrInt("id"), user.shared_from_this()));
    user.m_photoList(std::move(list));
}

// Builds the list from the ids alone; the details in the nodes are read by readAwardStat() for
// another kind.
void readAwards(ZQMUser& user, const ZQData& data) {
    ZQMUser::Awards list;
    for (const auto& award : all(data, "awards"))
        list.push_back(ZQMUserAward::zqAward(award->attrInt("id"), user.shared_from_this(), true));
    user.m_awardList(std::move(list));
}

// As with photos, the new list replaces the old one completely.
void readGifts(ZQMUser& user, const ZQData& data) {
    ZQMUser::Gifts list;
    for (const auto& gift : all(data, "gifts"))
        list.push_back(ZQMUserGift::zqGift(gift->attrInt("id"), user.shared_from_this()));
    user.m_giftList(std::move(list));
}

void readAwardStat(ZQMUser& user, const ZQData& data) {
    user.awardsClean();
    for (const auto& award : all(data, "awards")) {
        const auto element = ZQMUserAwardStatElement::zqAward(award->attrInt("id"), user.shared_from_this());
        // Must come before the next step, which picks the group by the element's game.
        element->awardFromData(award);
        if (const auto group = user.userAward(element->game())) group->awardAdd(element);
    }
    user.awardStatUpdate();
}

// Groups the gifts by from(), where readAwardStat() groups by game. Here too the element is filled
// from the node before its group is looked up.
void readGiftStat(ZQMUser& user, const ZQData& data) {
    user.giftsClean();
    for (const auto& gift : all(data, "gifts")) {
        const auto element = ZQMUserGiftStatElement::zqGift(gift->attrInt("id"), user.shared_from_this());
        element->giftFromData(gift);
        if (const auto group = user.userGift(element->from())) group->giftAdd(element);
    }
    user.giftStatUpdate();
}

}  // namespace

// The index in the table is the UserKind, and onQueryUsers() turns a path back into that index, so
// each path must be unique.
struct ZQStorage::UserKindRow {
    /// The model's kind of data that says how fresh it is.
    std::int32_t data;
    // Used only in the log.
    const char* name;
    const char* path;
    /// The request's element, and its attribute for an id: that of the logged-on player, or in queryEach() that of the
    /// user asked about.
    const char *element, *own;
    // A method and not a text, because the event belongs to one user.
    std::string (ZQMUser::*event)() const;
    // If null, onQueryUsers() skips the reading but still sends the events.
    void (*read)(ZQMUser& user, const ZQData& data) = nullptr;
    // Set to true after an answer was read; null for kinds that keep no such flag.
    bool ZQMUser::*loaded = nullptr;
    /// Whether the request names a game. It is 0 here, for all games.
    bool games = false;
};

// In the order of UserKind.
const ZQStorage::UserKindRow ZQStorage::userRows[] = {
    {ZQMUser::dataShort, "short", "/user/info/short", "user", "id", &ZQMUser::eventShort, readShort,
     &ZQMUser::firstShortLoaded},
    {ZQMUser::dataMinimal, "minimal", "/user/info/list", "user", "id", &ZQMUser::eventMinimal, readMinimal,
     &ZQMUser::firstMinimalLoaded},
    {ZQMUser::dataCommon, "common", "/user/info/common", "user", "id", &ZQMUser::eventCommon, readCommon,
     &ZQMUser::firstCommonLoaded},
    {ZQMUser::dataStatList, "stat", "/user/info/stat", "user", "id", &ZQMUser::eventStat, readStat},
    {ZQMUser::dataGameStatList, "game stat", "/user/info/game/stat", "user", "id", &ZQMUser::eventGameStat,
     readGameStat, nullptr, true},
    {ZQMUser::dataGamePersonal, "game personal", "/user/info/game/personal", "user", "id", &ZQMUser::eventGamePersonal,
     nullptr, nullptr, true},
    {ZQMUser::dataHistory, "history", "/user/info/game", "user", "id", &ZQMUser::eventHistory, readHistory, nullptr,
     true},
    {ZQMUser::dataLocation, "location", "/lobby/user_find", "user", "id", &ZQMUser::eventLocation},
    {ZQMUser::dataPersonal, "personal", "/user/info/personal", "user", "id", &ZQMUser::eventPersonal, readPersonal,
     &ZQMUser::firstPersonalLoaded},
    {ZQMUser::dataPhotoList, "photo list", "/user/photo/list", "users", "user", &ZQMUser::eventPhotoList, readPhotos},
    {ZQMUser::dataAwardList, "award list", "/user/award/list", "users", "user", &ZQMUser::eventAwardList, readAwards},
    {ZQMUser::dataAwardStat, "award stat", "/user/award/stat", "users", "user", &ZQMUser::eventAwardStat,
     readAwardStat},
    {ZQMUser::dataGiftList, "gift list", "/user/gift/list", "users", "user", &ZQMUser::eventGiftList, readGifts},
    {ZQMUser::dataGiftStat, "gift stat", "/user/gift/stat", "users", "user", &ZQMUser::eventGiftStat, readGiftStat},
    {ZQMUser::dataPresentList, "present list", "/gift/list", "gifts", "user", &ZQMUser::eventPresentList},
};

// An id without a user model is dropped without an event. Valid data is announced before this
// returns.
void ZQStorage::ask(UserKind kind, std::int32_t userId) {
    const auto asked = user(userId);
    if (!asked) return;
    if (asked->isValid(userRows[kind].data))
        announce(kind, asked, 0);
    else
        users_[kind].ask(userId);
}

// Sends two events, the kind's own and the general one for any change of the user, both with the
// same error.
void ZQStorage::announce(UserKind kind, const std::shared_ptr<ZQMUser>& user, std::int64_t error) {
    eventSend((user.get()->*userRows[kind].event)(), user, error);
    eventSend(user->eventUpdate(), user, error);
}

// The id leaves the query set before the events go out, and also when there is no model to
// announce.
void ZQStorage::answer(UserKind kind, std::int32_t userId, std::int64_t error) {
    users_[kind].query.erase(userId);
    if (const auto asked = user(userId)) announce(kind, asked, error);
}

// Sends one request for the whole queue. With 5 and 9 queued, "about" is "5,9", while the
// element's own id is that of the logged-on player.
void ZQStorage::queryUsers(UserKind kind) {
    const auto ids = std::exchange(users_[kind].queue, {});
    if (ids.empty()) return;
    const UserKindRow& row = userRows[kind];
    auto* session = ZQApplication::app()->session();
    const auto data = zqData("data");
    const auto asked = data->nodeAdd(row.element);
    asked->attrAdd(row.own, session->id());
    if (row.games) asked->attrAdd("game", 0);
    asked->attrAdd("about", ZQCommon::listIntToString(ids, ","));
    logMsg(data->toString());
    session->sendProxy(row.path, data, this, &ZQStorage::onQueryUsers, true);
}

// Handles the answers to all requests of queryUsers(). Users are ticked off the list of ids from
// the request as they turn up, and those left at the end get an error.
void ZQStorage::onQueryUsers(ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const auto* row = std::find_if(std::begin(userRows), std::end(userRows),
                                   [&](const UserKindRow& r) { return request->path() == r.path; });
    if (row == std::end(userRows)) return;
    const auto kind = static_cast<UserKind>(row - userRows);
    auto pending = ZQCommon::arrayToListInt(
        ZQCommon::stringToArray(request->cmd()->attr(fmt::format("{}.about", row->element)).value_or(""), ","));
    if (e.isError()) {
        logErr(fmt::format("{} query failed, error = {}", row->name, e.m_error));
        // The whole request failed, so every user it asked about gets its error. Their data stays
        // as it was.
        for (const std::int32_t id : pending) answer(kind, id, e.m_error);
        return;
    }
    const auto body = request->msg();
    for (const auto& node : body ? all(*body, "users") : std::vector<ZQDataPtr>()) {
        // The id may be followed by a colon and a number.
        const std::string number = text(*node, "id");
        // Without a colon find() gives npos and substr() takes the whole text, so "42:3" and "42"
        // both give 42.
        const auto answered = user(ZQCommon::stringToInt(number.substr(0, number.find(':'))));
        if (!answered) continue;
        // False for a user who wasn't in the request. Such a node is never queued again, but it is
        // still read.
        const bool first = std::erase(pending, answered->m_id()) > 0;
        // The same moment counts as newer too: for a request made at 100, an update at 100 or 105
        // is newer, one at 99 isn't.
        const auto isNewer = [&](std::int32_t data) { return answered->m_update[data] >= request->m_timeCmd; };
        // This answer is too old if the album has changed since the request, or if the user has come online or left.
        // Then it is requested again.
        if (first &&
            ((kind == PhotoList && isNewer(row->data)) ||
             (kind == Common && isNewer(ZQMUser::dataOnline) && node->attrBool("online") != answered->m_online()))) {
            // answer() isn't called here, so the id stays in the query set and no events go out
            // until the next answer.
            users_[kind].queue.push_back(answered->m_id());
            continue;
        }
        // Kept from before the reading, which may change the name; the comparison below needs the
        // old one.
        const std::string known = answered->m_nick();
        if (row->read) row->read(*answered, *node);
        if (row->loaded) answered.get()->*row->loaded = true;
        answer(kind, answered->m_id(), 0);
        // Seats, lists and messages only listen to eventMinimal(), and load the avatar again each time. So it is sent
        // only for a new name.
        if (kind != Minimal && answered->firstMinimalLoaded && answered->m_nick() != known)
            eventSend(answered->eventMinimal(), answered);
    }
    // The request succeeded but left these users out. If "5,9" was asked and only 5 came, 9 gets
    // error 1.
    for (const std::int32_t id : pending) answer(kind, id, 1);
}

/// For Location and PresentList, whose answers are about one user only.
void ZQStorage::queryEach(UserKind kind) {
    const UserKindRow& row = userRows[kind];
    auto* session = ZQApplication::app()->session();
    for (const std::int32_t id : std::exchange(users_[kind].queue, {})) {
        const auto data = zqData("data");
        data->nodeAdd(row.element)->attrAdd(row.own, id);
        if (kind == PresentList) data->attrAdd("gifts.project", ZQApplication::app()->projectId());
        logMsg(data->toString());
        // Each of the two kinds has a handler of its own, so their answers don't pass through
        // onQueryUsers().
        if (kind == PresentList)
            session->sendProxy(row.path, data, this, &ZQStorage::onPresentListEnd, true);
        else
            session->sendServer(row.path, data, this, &ZQStorage::onQueryUserLocation);
    }
}

void ZQStorage::onQueryUserLocation(ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const std::int32_t id = request->cmd()->attrInt("user.id");
    const auto body = request->msg();
    // Null if the request failed or the answer has no location. Either way the user's old location
    // is cleared below.
    const auto place = e.isOk() && body ? body->node("user.location") : nullptr;
    if (!place) logMsg(fmt::format("location query failed, error = {}", e.m_error));
    // The three parts are joined with dots and then decoded: handle "abc", room "4" and table "12"
    // give "abc.4.12".
    if (const auto asked = user(id))
        asked->m_location(place ? ZQCommon::urlDecode(text(*place, "handle") + "." + text(*place, "room") + "." +
                                                      text(*place, "table"))
                                : "");
    answer(Location, id, e.m_error);
}

// Fills the list in the order of the answer. After an error the old list stays, and the event
// carries the error.
void ZQStorage::onPresentListEnd(ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const std::int32_t id = request->cmd()->attrInt("gifts.user");
    // Done before the user is looked up, so the id is also released when there is no model.
    users_[PresentList].query.erase(id);
    const auto asked = user(id);
    if (!asked) return;
    if (e.isOk()) {
        ZQMUser::Presents list;
        const auto body = request->msg();
        for (const auto& node : body ? all(*body, "gifts") : std::vector<ZQDataPtr>()) {
            const auto gift = this->gift(node->attrInt("id"));
            if (!gift) continue;
            m_presents.emplace(gift->m_id(), gift);
            // The size before the gift is added is its place. Skipped gifts leave no gap: if the
            // second of three is unknown, the others get 0 and 1.
            gift->m_order = static_cast<std::int32_t>(list.size());
            list.push_back(gift);
        }
        asked->m_presentList(std::move(list));
    }
    // Only the list's own event is sent here, without the general one that announce() adds.
    eventSend(asked->eventPresentList(), asked, e.m_error);
}

}  // namespace ZQ::Modules::Storage
