// Reads what the server sends about a table.
#include "models/ZQMTable.h"
#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "models/ZQMConvention.h"
#include "models/ZQMPlace.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserStat.h"
#include "session/ZQSession.h"

namespace ZQ::Models {

namespace {

/// No game has nearly as many seats. A wrong number must not fill the memory.
constexpr std::int32_t mostPlaces = 100;

// A missing element counts as an empty one, so callers can pass the result of node() without
// testing it.
template <class Do>
void eachChild(const ZQDataPtr& node, Do&& what) {
    if (!node) return;
    for (const auto& child : node->m_nodes) what(*child);
}

// Empty entries are skipped, not read as a number: "5,,7" gives 5 and 7.
template <class Do>
void eachId(std::string_view list, Do&& what) {
    for (const auto& id : ZQCommon::stringToArray(list, ","))
        if (!id.empty()) what(ZQCommon::stringToInt(id));
}

// stat() gives null for a game id below 1; the rate is then dropped.
void setRate(ZQMUser& user, std::int32_t gameId, double rate) {
    if (const auto stat = user.stat(gameId)) stat->m_rate = rate;
}

/// Reads the ratings. Not every message has them. The next bets may begin while the table still shows how the last
/// round ends, which new ratings would tell. A newcomer, whose rating isn't known yet, hasn't played that round.
void readRates(ZQMUser& user, const ZQData& told, std::int32_t gameId) {
    const auto total = told.attr("rating_total"), rate = told.attr("rating_game");
    // The write may run after this call has returned, so it takes the id, not the reference, and
    // looks the user up again.
    const auto write = [id = user.m_id(), gameId, total, rate] {
        const auto player = ZQMUser::zqUser(id);
        // The rate goes in before the total, because m_rating() sends the event and its listeners
        // must find the new rate.
        if (rate) setRate(*player, gameId, ZQCommon::stringToDouble(*rate));
        if (total) player->m_rating(ZQCommon::stringToInt(*total));  // announces a change of either
    };
    // With a known rate and a rating of 1200, a message with 1250 waits for afterRound(), while
    // one that repeats 1200 or has no total is written at once.
    const bool isNews = total && ZQCommon::stringToInt(*total) != user.m_rating();  // each round changes the total
    if (isNews && user.rate(gameId) > 0)
        ZQApplication::app()->session()->afterRound(write);
    else
        write();
}

/// Whether the user's seats are child elements, not a list of numbers.
bool hasSeatNodes(const ZQData& user) {
    // A timer directly under the user belongs to the list form, where one timer serves all the
    // seats. In the other form each seat element has its own.
    return user.isNode("place") && !user.isNode("timer");
}

}  // namespace

// Appends places numbered from 1, so callers first check that there are none. A count of 0 or less
// adds nothing.
void ZQMTable::makePlaces(std::int32_t count) {
    for (std::int32_t pid = 1; pid <= std::min(count, mostPlaces); ++pid)
        m_places.push_back(std::make_shared<ZQMPlace>(pid));
}

// This clears just the link from place to user. Callers clear m_players themselves, or the two
// would disagree.
void ZQMTable::emptyPlaces() {
    for (const auto& place : m_places) place->m_user = nullptr;
}

// Call this after the exiters are read, since each of them takes a place too: of 6 places with 3
// taken and 1 exiter, 2 are free and 4 occupied. If 9 are said to be taken, 0 are free and 6
// occupied. The 64-bit type keeps the subtraction from overflowing, whatever number arrives.
void ZQMTable::countFree(std::int64_t taken) {
    const auto places = static_cast<std::int64_t>(m_places.size());
    m_placeFree = static_cast<std::int32_t>(
        std::clamp<std::int64_t>(places - taken - static_cast<std::int64_t>(m_exiters.size()), 0, mostPlaces));
    m_placeOccupied = static_cast<std::int32_t>(places) - m_placeFree;
}

void ZQMTable::updateTableModelByXmlData(const ZQDataPtr& info) {
    if (!info) return;
    // Places are made once and then kept, so a different count in a later message changes nothing.
    if (m_places.empty()) {
        const std::int32_t places = info->attrInt("places");
        makePlaces(places ? places : 1);
    }
    m_bet = info->attrInt("bet");
    m_chipPrice = info->attrInt("chpr");
    m_chipCount = info->attrInt("chcn");
    m_fee = info->attrInt("fee");
    m_private = info->attrBool("private");
    m_observe = info->attrBool("observe");
    // The status keeps its old value if the message has none, unlike the numbers around it, which
    // are overwritten each time.
    if (const auto status = info->attr("status"); status && !status->empty()) m_status = *status;
    m_turnTime = info->attrInt("ttm");
    m_gameTime = info->attrInt("rtm");

    // These texts use the options that the table had before. Those of "info" are read afterwards.
    const auto custom2 = info->attr("custom2");
    // "custom2" wins over "custom" even when it is empty.
    const std::string custom = custom2 ? *custom2 : info->attr("custom").value_or("");
    m_expandCustom = convention_->expandCustomFieldTableList(custom);
    m_expandCustoms2 = convention_->expandCustomFieldBigTable(custom);
    if (custom2) m_customs2 = ZQCommon::stringToArray(custom, ",");
    if (const auto options = info->attr("info")) convention_->fromString(*options);

    // Players and seats are rebuilt from the message, so whoever isn't in it any more disappears
    // from the table.
    m_players.clear();
    emptyPlaces();
    eachChild(info->node("users"), [this](const ZQData& user) {
        const std::int32_t uid = user.attrInt("id");
        if (hasSeatNodes(user))
            for (const auto& seat : user.m_nodes) playerAdd(uid, seat->attrInt("id"));
        else
            eachId(user.attr("places").value_or(""), [&](std::int32_t pid) { playerAdd(uid, pid); });
        // This must follow playerAdd(): ratings are read just for users who are players by now.
        if (const auto player = playerById(uid)) readRates(*player, user, gameId());
    });
    // The nodes kept here came from earlier user updates and no longer fit the new seating.
    for (const auto& place : m_places) place->m_data = nullptr;
    m_watchers.clear();
    eachChild(info->node("watchers"), [this](const ZQData& user) { watcherAdd(user.attrInt("id")); });
    m_gameNode = info->node("game");
    // Without a "game" element the former exiters stay, and countFree() below still subtracts
    // them.
    if (m_gameNode) {
        m_exiters.clear();
        eachChild(m_gameNode->node("exit"), [this](const ZQData& user) { exiterAdd(user.attrInt("id")); });
    }
    countFree(info->attrInt("players"));
    m_data = info->node("data");
}

// The older form lists the players without their seats, so the places keep the users they had.
void ZQMTable::updateTableModelByStringData(std::string_view desc, std::string_view status) {
    readText(desc, status, false);
}

// This form names the seats as well, so the places are emptied and filled anew.
void ZQMTable::updateTableModelByStringData2(std::string_view desc2, std::string_view status) {
    readText(desc2, status, true);
}

// Reads fields by position. The status comes separately and is stored even if the text is then
// rejected.
void ZQMTable::readText(std::string_view text, std::string_view status, bool withSeats) {
    m_status = status;
    const auto fields = ZQCommon::stringToArray(text, ";");
    // Fields 0 to 15 must exist, as they are read below without another check; only field 16 may
    // be missing. Rejecting here, before anything is cleared, keeps the former lists.
    if (fields.size() < 16) {
        logWrn(fmt::format("table {} not read: {} fields", path_, fields.size()));
        return;
    }
    m_waiters.clear();
    eachId(fields[0], [this](std::int32_t uid) { waiterAdd(uid); });
    if (m_places.empty()) makePlaces(ZQCommon::stringToInt(fields[1]));
    m_players.clear();
    if (withSeats) {
        emptyPlaces();
        readSeats(fields[3]);
    } else {
        eachId(fields[3], [this](std::int32_t uid) { playerAdd(uid); });
    }
    m_exiters.clear();
    eachId(fields[4], [this](std::int32_t uid) { exiterAdd(uid); });
    m_watchers.clear();
    eachId(fields[5], [this](std::int32_t uid) { watcherAdd(uid); });
    // Field 2 is used this late because countFree() needs the exiters from field 4.
    countFree(ZQCommon::stringToInt(fields[2]));

    m_bet = ZQCommon::stringToInt(fields[6]);
    m_chipPrice = ZQCommon::stringToInt(fields[7]);
    m_chipCount = ZQCommon::stringToInt(fields[8]);
    m_private = ZQCommon::stringToBool(fields[9]);
    m_observe = ZQCommon::stringToBool(fields[10]);
    m_turnTime = ZQCommon::stringToInt(fields[11]);
    m_gameTime = ZQCommon::stringToInt(fields[12]);

    // Numbers belong to players by position, so m_players must still be in the order in which
    // field 3 filled it. With three players, "1200,,900" sets the first and the third, and the
    // second stays as it was.
    const auto eachPlayer = [this](const std::string& numbers, auto&& what) {
        const auto list = ZQCommon::stringToArray(numbers, ",");
        // The shorter of the two lists sets the end, as the message may hold more numbers than
        // there are players, or fewer.
        for (std::size_t i = 0; i < std::min(list.size(), m_players.size()); ++i) {
            if (list[i].empty()) continue;
            // Having a number here is what marks a player as online; an empty entry doesn't mark
            // anyone as offline.
            m_players[i]->m_online(true);
            what(*m_players[i], ZQCommon::stringToDouble(list[i]));
        }
    };
    // Unlike in readRates(), these ratings are written at once, without waiting for the end of a
    // round.
    eachPlayer(fields[13], [](ZQMUser& user, double rating) { user.m_rating(ZQCommon::toInt(rating)); });
    eachPlayer(fields[15], [game = gameId()](ZQMUser& user, double rate) { setRate(user, game, rate); });

    const std::string custom = fields.size() > 16 ? fields[16] : "";
    // In the older form, an empty field says nothing; a missing one says that there are no options.
    if (withSeats || !custom.empty() || fields.size() == 16)
        m_expandCustom = convention_->expandCustomFieldTableList(custom);
    if (withSeats) {
        m_expandCustoms2 = convention_->expandCustomFieldBigTable(custom);
        // An empty field leaves the former list in place, although both expanded texts above were
        // renewed.
        if (!custom.empty()) m_customs2 = ZQCommon::stringToArray(custom, ",");
    }
}

/// "1,2=55:=56:57": user 55 on two seats, the others on none.
void ZQMTable::readSeats(std::string_view text) {
    for (const auto& entry : ZQCommon::stringToArray(text, ":")) {
        const auto parts = ZQCommon::stringToArray(entry, "=");
        // "1,2=55" calls playerAdd() once for each seat. "=56" has two parts but no seat, and "57"
        // is a single part, so both go to the branch below, which picks the part with the user's
        // id.
        if (parts.size() == 2 && !parts[0].empty())
            eachId(parts[0], [&](std::int32_t pid) { playerAdd(ZQCommon::stringToInt(parts[1]), pid); });
        else if (!parts.empty())
            playerAdd(ZQCommon::stringToInt(parts[parts.size() == 2 ? 1 : 0]));
    }
}

void ZQMTable::updateTableModelByUsers(const ZQDataPtr& update) {
    using Change = std::shared_ptr<ZQMUser> (ZQMTable::*)(std::int32_t);
    // The type Change also selects the playerAdd() that takes just a user id, not the one with a
    // seat.
    static constexpr std::pair<std::string_view, Change> changes[] = {
        {"waiter_add", &ZQMTable::waiterAdd},   {"waiter_del", &ZQMTable::waiterDel},
        {"watcher_add", &ZQMTable::watcherAdd}, {"watcher_del", &ZQMTable::watcherDel},
        {"player_add", &ZQMTable::playerAdd},   {"player_del", &ZQMTable::playerDel},
    };
    // Entries are applied in the order in which they came, so a user can be removed and added
    // again in one message. Unknown names are ignored.
    eachChild(update, [this](const ZQData& entry) {
        for (const auto& [name, change] : changes)
            if (entry.isName(name)) (this->*change)(entry.attrInt("user.id"));
    });
}

void ZQMTable::updateUsersDataByXmlDataWithTimeUpdate(const ZQDataPtr& users, bool time) {
    if (!users) return;
    // Passes on the pointers, which eachChild() would not do, because the places keep the node.
    for (const auto& user : users->m_nodes) updateUserDataByXmlDataWithTimeUpdate(user, time);
}

void ZQMTable::updateUserDataByXmlDataWithTimeUpdate(const ZQDataPtr& user, bool time) {
    if (!user) return;
    const std::int32_t uid = user->attrInt("id");
    if (const auto player = playerById(uid)) readRates(*player, *user, gameId());
    // Both forms below use the seats that the table already knows; this update seats nobody.
    const Places places = placesForPlayerWithId(uid);
    const auto restart = [](ZQMPlace& place, const ZQData& owner) {
        place.setUpCurrentTurnTimerAndGameTimer(owner.attrInt("timer.turntime"), owner.attrInt("timer.roundtime"));
    };
    if (hasSeatNodes(*user)) {
        // Each seat restarts with its own times. A seat number that the table doesn't have is
        // skipped.
        for (const auto& seat : user->m_nodes)
            if (const auto place = time ? placeById(seat->attrInt("id")) : nullptr) restart(*place, *seat);
    } else {
        if (time && user->isNode("timer"))
            for (const auto& place : places) restart(*place, *user);
        // Writes the known seats into the message itself, which the places then keep: for a user
        // on seats 1 and 2, "places" becomes "1,2".
        std::vector<std::int32_t> numbers;
        for (const auto& place : places) numbers.push_back(place->m_id());
        user->attrSet("places", ZQCommon::listIntToString(numbers, ","));
    }
    // Comes last and gives all seats of the user the same node, so a later change to it shows on
    // each of them.
    for (const auto& place : places) place->m_data = user;
}

}  // namespace ZQ::Models
