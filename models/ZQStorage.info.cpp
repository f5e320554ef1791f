/*
 * Gets details of single awards, gifts and photos, user searches and top lists from the server,
 * and reports the results through events. Each kind of question starts in a method that sends its
 * event at once if the stored data is still good, and otherwise queues the question. A query
 * method later empties the queue into requests, and a handler reads the answer into the models and
 * sends the event. The handlers learn what was asked from the request's own path and attributes,
 * so what a sender writes there and what its handler reads back must stay in step.
 */
#include <span>

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "models/ZQMAward.h"
#include "models/ZQMFindUser.h"
#include "models/ZQMGift.h"
#include "models/ZQMTop.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "models/ZQMUserPhoto.h"
#include "models/ZQMUserStat.h"
#include "models/ZQStorage.h"
#include "session/ZQSession.h"

namespace ZQ::Modules::Storage {
namespace {

// The finder is a template argument, so each table row gets a plain function pointer. A thing that
// isn't found counts as not fresh and is therefore asked for.
template <auto find>
bool fresh(ZQStorage& storage, std::int32_t id) {
    const auto thing = (storage.*find)(id);
    return thing && thing->skipQuery();
}
template <auto find>
engine::Value thing(ZQStorage& storage, std::int32_t id) {
    return (storage.*find)(id);
}

void readGift(const ZQDataPtr& data) {
    // Pairs each attribute with the member it fills, so another number of this type needs only one
    // more pair.
    static constexpr std::pair<const char*, std::int32_t ZQMGift::*> fields[] = {
        {"avl_from", &ZQMGift::m_avlFrom},    {"avl_user", &ZQMGift::m_avlUser}, {"avl_till", &ZQMGift::m_avlTill},
        {"exs_from", &ZQMGift::m_exsFrom},    {"exs_till", &ZQMGift::m_exsTill}, {"unit", &ZQMGift::m_unit},
        {"unit_def", &ZQMGift::m_unitDef},    {"unit_max", &ZQMGift::m_unitMax}, {"unit_min", &ZQMGift::m_unitMin},
        {"unit_price", &ZQMGift::m_unitPrice}};
    const auto gift = ZQMGift::zqGift(data->attrInt("id"));
    for (const auto& [name, field] : fields) gift.get()->*field = data->attrInt(name);
    gift->setUpdate();
    ZQMGift::m_storage()->m_presents.emplace(gift->m_id(), gift);
}

/// Doesn't add the photo to its album: only lists say whether it is still there.
void readPhoto(const ZQDataPtr& data) {
    ZQMUserPhoto::photoFromData(data);
}

}  // namespace

// The row's index is its InfoKind, and onInfoEnd() finds the row again by path, so no two rows may
// share a path.
struct ZQStorage::InfoKindRow {
    // The element holds the ids in the request and the things in the answer.
    const char *path, *element;
    /// The event's name without the thing's id, which follows.
    const char* event;
    // This and the next function may use different finders: gifts are checked with giftFind() but
    // handed out by gift().
    bool (*fresh)(ZQStorage& storage, std::int32_t id);
    engine::Value (*thing)(ZQStorage& storage, std::int32_t id);
    /// Null for awards of the catalogue: all their texts are in the client, so the answer isn't read.
    void (*read)(const ZQDataPtr& data);
};

// In the order of InfoKind.
const ZQStorage::InfoKindRow ZQStorage::infoRows[] = {
    {"/award/info", "awards", "/award/info/", fresh<&ZQStorage::award>, thing<&ZQStorage::award>, nullptr},
    {"/user/award/info", "awards", "/user/info/award_info/", fresh<&ZQStorage::userAwardFind>,
     thing<&ZQStorage::userAwardFind>, [](const ZQDataPtr& data) { ZQMUserAward::awardFromData(data); }},
    {"/gift/info", "gifts", "/gift/info/", fresh<&ZQStorage::giftFind>, thing<&ZQStorage::gift>, readGift},
    {"/user/gift/info", "gifts", "/user/info/gift_info/", fresh<&ZQStorage::userGiftFind>,
     thing<&ZQStorage::userGiftFind>, [](const ZQDataPtr& data) { ZQMUserGift::giftFromData(data); }},
    {"/user/photo/info", "photos", "/user/info/photo_info/", fresh<&ZQStorage::userPhotoFind>,
     thing<&ZQStorage::userPhotoFind>, readPhoto},
};

// Ids below 1 are dropped without an event. A fresh thing is announced before this returns, others
// once their answer is in.
void ZQStorage::askInfo(InfoKind kind, std::int32_t id) {
    if (id < 1) return;
    const InfoKindRow& row = infoRows[kind];
    if (row.fresh(*this, id)) {
        eventSend(row.event + std::to_string(id), row.thing(*this, id));
        return;
    }
    // Duplicates are kept, so an id that is asked for twice before the queue is sent goes out
    // twice.
    infos_[kind].queue.push_back(id);
    if (kind == PhotoInfo && isOpen()) queryInfo(kind);  // each photo has a request of its own anyway
}

void ZQStorage::sendInfo(InfoKind kind, const std::vector<std::int32_t>& ids) {
    const InfoKindRow& row = infoRows[kind];
    auto* session = ZQApplication::app()->session();
    const auto data = zqData("data");
    const auto asked = data->nodeAdd(row.element);
    asked->attrAdd("user", session->id());
    asked->attrAdd("about", ZQCommon::listIntToString(ids, ","));
    // Kinds without a reader are left out, because onInfoEnd() returns before it removes any ids
    // for them and they would pile up here.
    if (row.read) infos_[kind].sent.insert(infos_[kind].sent.end(), ids.begin(), ids.end());
    session->sendProxy(row.path, data, this, &ZQStorage::onInfoEnd, true);
}

// With 5 and 9 queued, photos make two requests, about "5" and about "9", while gifts make one
// about "5,9". The queue is emptied before anything is sent.
void ZQStorage::queryInfo(InfoKind kind) {
    const auto ids = std::exchange(infos_[kind].queue, {});
    if (kind == PhotoInfo)  // the server answers about one photo only
        for (const std::int32_t id : ids) sendInfo(kind, {id});
    else if (!ids.empty())
        sendInfo(kind, ids);
}

void ZQStorage::onInfoEnd(ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const auto* row = std::find_if(std::begin(infoRows), std::end(infoRows),
                                   [&](const InfoKindRow& r) { return request->path() == r.path; });
    // For catalogue awards the work ends here, without an event.
    if (row == std::end(infoRows) || !row->read) return;
    // Takes out one entry only, because an id stands in the list once for each time it was sent.
    // If photo 5 is under way in two requests, the first answer must leave the second entry in
    // place.
    const auto eraseFirst = [](std::vector<std::int32_t>& ids, std::int32_t id) {
        if (const auto place = std::find(ids.begin(), ids.end(), id); place != ids.end()) ids.erase(place);
    };
    // Ids still in this list at the end get an error event. If "5,9" was asked and only 5 comes
    // back, 9 gets error 1; if the request failed, both get the request's error.
    auto pending = ZQCommon::arrayToListInt(
        ZQCommon::stringToArray(request->cmd()->attr(fmt::format("{}.about", row->element)).value_or(""), ","));
    for (const std::int32_t id : pending) eraseFirst(infos_[row - infoRows].sent, id);
    const auto body = e.isOk() ? request->msg() : nullptr;
    const auto things = body ? body->node(row->element) : nullptr;
    for (const auto& node : things ? things->m_nodes : std::vector<ZQDataPtr>()) {
        const std::int32_t id = node->attrInt("id");
        if (id < 1) continue;
        // Read before the event goes out, so that listeners find the new data in the thing.
        row->read(node);
        std::erase(pending, id);
        eventSend(row->event + std::to_string(id), row->thing(*this, id));
    }
    // Nothing is known about things that the answer left out: their events carry an error.
    for (const std::int32_t id : pending)
        eventSend(row->event + std::to_string(id), row->thing(*this, id), e.isError() ? e.m_error : 1);
}

// The criteria are packed into one key, from which queryFindUser() and onQueryFindUser() get the
// same search back through find().
void ZQStorage::findUser(const std::string& nick, std::int32_t gender, bool online, std::int32_t country,
                         std::int32_t countryGeo) {
    const auto search = find(ZQMFindUser::makeKey(nick, gender, online, country, countryGeo));
    if (search->isValid())
        eventSend(search->eventFindUser(), search);
    else
        finds_.ask(search->m_key());
}

void ZQStorage::queryFindUser() {
    for (const std::string& key : std::exchange(finds_.queue, {})) {
        const auto search = find(key);
        // Values below 1 go out as an empty text: 0 gives "", 3 gives "3".
        const auto number = [](std::int32_t value) { return value < 1 ? "" : std::to_string(value); };
        const auto data = zqData("data");
        const auto asked = data->nodeAdd("user");
        // Comes back to onQueryFindUser() as "user.fq" and is its only link to the search.
        asked->attrAdd("fq", key);
        asked->attrAdd("nick", search->m_nick);
        asked->attrAdd("gender", number(search->m_gender));
        asked->attrAdd("presence", search->m_online ? "1" : "");
        asked->attrAdd("city", "");
        asked->attrAdd("country", number(search->m_country));
        asked->attrAdd("place_country", number(search->m_countryGeo));
        logMsg(data->toString());
        auto* session = ZQApplication::app()->session();
        asked->attrAdd("key", session->key());  // a secret, so it is added after the data was logged
        session->sendProxy("/user/find", data, this, &ZQStorage::onQueryFindUser, true);
    }
}

void ZQStorage::onQueryFindUser(ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const auto search = find(request->cmd()->attr("user.fq").value_or(""));
    if (!search) return;
    finds_.query.erase(search->m_key());
    // A good answer replaces the users found before, with an empty list if it has none. After a
    // failure the earlier users stay, and the event carries the error.
    if (e.isOk()) {
        ZQMFindUser::Users users;
        const auto body = request->msg();
        const auto list = body ? body->node("users") : nullptr;
        for (const auto& node : list ? list->m_nodes : std::vector<ZQDataPtr>()) {
            const auto found = user(node->attrInt("id"));
            if (!found) continue;
            // The user may have been found by a newer name than the one that is known, so it is loaded again.
            if (!search->m_nick.empty()) found->m_update[ZQMUser::dataNick] = 0;
            users.push_back(found);
        }
        search->m_users(std::move(users));
    } else {
        logErr(fmt::format("user list query failed, error = {}", e.m_error));
    }
    eventSend(search->eventFindUser(), search, e.m_error);
}

namespace {

/// A request that fills one half of a top list. A game's list has both halves.
struct TopRequest {
    const char* path;
    // Chooses the half: true for the list's second users, with usersWinSet() and
    // eventInfoWinName().
    bool wins;
    // The attribute of each row in the answer that holds the player's number.
    const char* value;
};
constexpr TopRequest topRich[] = {{"/top/userrich", true, "rate"}};
constexpr TopRequest topBest[] = {{"/top/userrate", false, "rate"}};
constexpr TopRequest topGame[] = {{"/top/userrategame", false, "rate"}, {"/top/userwingame", true, "total_win"}};

// Any name other than the two special ones is taken for a game's. The spans point at constants, so
// they stay valid after the return.
std::span<const TopRequest> requestsOf(const std::string& name) {
    if (name == "top_rich") return topRich;
    if (name == "top_100") return topBest;
    return topGame;
}

}  // namespace

void ZQStorage::topInfo(const std::string& name) {
    const auto list = top(name);
    if (!list) return;
    if (list->isValid()) {
        // Both halves are announced, whichever of them the list's name uses.
        eventSend(list->eventInfoName(), list);
        eventSend(list->eventInfoWinName(), list);
    } else {
        queueTop_.push_back(name);
    }
}

void ZQStorage::queryTopInfo() {
    for (const std::string& name : std::exchange(queueTop_, {})) {
        const auto list = top(name);
        // The list may have become valid while its name was waiting in the queue, so no request is
        // needed then.
        if (list->isValid()) {
            eventDelay(list->eventInfoName(), list);
            eventDelay(list->eventInfoWinName(), list);
            continue;
        }
        for (const TopRequest& half : requestsOf(name)) {
            // queryTop_ holds the pairs of path and name under way. If "top_100" was queued twice,
            // the second round finds its pair there and sends nothing.
            if (!queryTop_.emplace(half.path, name).second) continue;
            (half.wins ? list->m_users2Awaited : list->m_usersAwaited) = true;
            const auto data = zqData("data");
            data->attrAdd("top.name", name);
            data->attrAdd("top.type", "fun");
            ZQApplication::app()->session()->sendProxy(half.path, data, this, &ZQStorage::onTopInfoEnd, true);
        }
    }
}

void ZQStorage::onTopInfoEnd(ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const std::string name = request->cmd()->attr("top.name").value_or("");
    const auto list = top(name);
    if (!list) return;
    // The name gives the possible requests and the path then picks the half, as a game's two
    // requests carry the same name.
    const auto halves = requestsOf(name);
    const auto half =
        std::find_if(halves.begin(), halves.end(), [&](const TopRequest& r) { return request->path() == r.path; });
    if (half == halves.end()) return;
    // Done before the error check, so that a failed half can be requested again.
    queryTop_.erase({half->path, name});
    const std::string event = half->wins ? list->eventInfoWinName() : list->eventInfoName();
    if (e.isError()) {
        eventSend(event, list, e.m_error);
        return;
    }
    const auto body = request->msg();
    const auto users = body ? body->node("users") : nullptr;
    if (body) logMsg(fmt::format("top '{}':\n{}", name, body->toString()), "blue");
    const std::int32_t game = ZQConfig::gameId(name);
    ZQMTop::Users rows;
    for (const auto& node : users ? users->m_nodes : std::vector<ZQDataPtr>()) {
        const auto player = user(node->attrInt("id"));
        if (!player) continue;
        const double rate = node->attrDouble(half->value);
        rows.push_back(ZQMTopUser::zqTopUser(player, list, node->attrInt("top"), node->attrInt("move"), rate));
        // The winners' half never touches ratings: for a game its number is "total_win", not a
        // rate.
        if (half->wins) continue;
        // The logged-on player's own rating isn't overwritten from this list. For a game, the rate
        // goes into the player's record of that game instead.
        if (name == "top_100" && !player->isMe())
            player->m_rating(ZQCommon::toInt(rate));
        else if (game > 0)
            player->stat(game)->m_rate = rate;
    }
    // Only the half that was asked for is replaced; the other one waits for its own answer.
    if (half->wins)
        list->usersWinSet(std::move(rows));
    else
        list->usersSet(std::move(rows));
    eventDelay(event, list);
}

}  // namespace ZQ::Modules::Storage
