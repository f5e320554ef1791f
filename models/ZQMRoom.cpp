/*
 * Works out what can be known about one game room from its handle and number: its path, its
 * display name, and the seats and bets its tables can have. The handle is looked up in a fixed
 * list of offers, and the result refills the room's seat, price and bet lists. After a direct
 * change to the handle or number, updatePath and updateName must run, while setPath does the whole
 * job itself. Table data from the server ends up in ZQMTable objects, which the room keeps by
 * table id.
 */
#include "models/ZQMRoom.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "models/ZQMTable.h"

namespace ZQ::Models {

namespace {

using Numbers = std::vector<std::int32_t>;

/// The numbers of seats that a game's tables can have, and the counts and prices of the chips that make up a bet. A
/// game without prices of its own has the usual ones.
struct Offer {
    // Handles of the games that share this offer. They are views, so they must point to text that
    // outlives the list, as the string literals below do.
    std::vector<std::string_view> handles;
    Numbers places, counts = {1}, prices = {};
};

// Used for unknown games and for offers whose price list is empty.
const Numbers usualPrices = {2500, 10000, 20000, 50000, 100000, 500000, 2500000, 10000000, 25000000, 50000000};
// Must stay above the offers, whose initializers copy it while the program starts.
const Numbers scorePrices = {2, 5, 10, 20, 200, 1000, 5000, 10000, 50000};

// The first row that has the handle wins, so a handle belongs in one row only. The largest price
// times count here is 100000000, for example 50000 * 2000 for "thousand", which still fits in 32
// bits.
const Offer offers[] = {
    {{"bridge", "durak2_teams", "durak2_teams_p"}, {4}},
    {{"bura", "bkozel2", "domino_kozel", "domino_osel", "domino_classical", "joker"}, {2, 3, 4}},
    {{"debertz"}, {2, 3}},
    {{"devatka"}, {3, 4}},
    {{"durak2_podkidnoy", "durak2_perevodnoy", "durak2_dozavala"}, {2, 3, 4, 5, 6}},
    {{"nardik", "nardid", "shahmati", "shashki", "poddavki", "ugolki"}, {2}},
    {{"pokers_texas"},
     {4, 6, 10},
     {50},
     {100, 500, 2000, 10000, 20000, 50000, 100000, 200000, 500000, 1000000, 2000000}},
    {{"preference"}, {3}, {500}, scorePrices},
    {{"thousand"}, {3}, {2000}, scorePrices},
    {{"roulette_europe"}, {4}, {1}, {500, 1000, 5000, 25000, 100000, 250000}},
    {{"blackjack_sixdeck"}, {3}, {1}, {1000, 5000, 25000, 100000, 500000}},
    {{"snooker"},
     {2},
     {1},
     {5000, 10000, 20000, 50000, 100000, 500000, 2500000, 10000000, 25000000, 50000000, 100000000}},
};

// Holds "chat", "contact" and every handle from the offers. The two lists are separate, so a game
// added above must be added here too before isServer accepts it.
constexpr std::string_view servers[] = {"chat",
                                        "contact",
                                        "bridge",
                                        "bura",
                                        "bkozel2",
                                        "debertz",
                                        "devatka",
                                        "domino_kozel",
                                        "domino_osel",
                                        "domino_classical",
                                        "durak2_podkidnoy",
                                        "durak2_teams",
                                        "durak2_perevodnoy",
                                        "durak2_teams_p",
                                        "durak2_dozavala",
                                        "joker",
                                        "nardik",
                                        "nardid",
                                        "roulette_europe",
                                        "blackjack_sixdeck",
                                        "snooker",
                                        "pokers_texas",
                                        "preference",
                                        "thousand",
                                        "shahmati",
                                        "shashki",
                                        "poddavki",
                                        "ugolki"};

template <class List, class T>
bool holds(const List& list, const T& value) {
    return std::find(std::begin(list), std::end(list), value) != std::end(list);
}

// Takes a copy, so the caller's path keeps its slashes: "/bura/12" gives "_bura_12".
std::string underscored(std::string path) {
    std::replace(path.begin(), path.end(), '/', '_');
    return path;
}

}  // namespace

ZQMRoom::ZQMRoom(std::int32_t id, std::string handle) : ZQMObject(id), m_handle(std::move(handle)) {
    updatePath();
}

ZQMRoom::ZQMRoom(std::string_view path) {
    setPath(path);
}

// Also refreshes the seats and bets, since the handle may have changed. The name stays as it was.
void ZQMRoom::updatePath() {
    m_path = fmt::format("/{}/{}", m_handle, m_id());
    updateConventionParameters();
}

void ZQMRoom::setPath(std::string_view path) {
    std::string whole(path);
    auto parts = ZQCommon::stringToArray(whole, "/");
    // The form with slashes splits into three parts, the first one empty. "bura.12" has no slash
    // and gives a single part, so it is rewritten to "/bura/12" and split again.
    if (parts.size() < 3) {
        std::replace(whole.begin(), whole.end(), '.', '/');
        whole.insert(0, "/");
        parts = ZQCommon::stringToArray(whole, "/");
    }
    if (parts.size() != 3) return;
    m_handle = parts[1];
    m_id(ZQCommon::stringToInt(parts[2]));
    // Keeps the form with slashes even if the text came with a dot. It must be set before
    // updateName, which builds its first key from it.
    m_path = whole;
    updateName();
    updateConventionParameters();
}

// Tries the most specific text first. For "/bura/12" the keys are "games._bura_12" for this very
// room, then "games.bura" for the game, then the general one for an unknown game.
void ZQMRoom::updateName() {
    m_name = localizable("games." + underscored(m_path));
    if (m_name.empty()) m_name = localizable("games." + underscored(m_handle));
    if (m_name.empty()) m_name = localizable("games.UnknownGame", "Unknown");
}

void ZQMRoom::updateConventionParameters() {
    const auto* offer =
        std::find_if(std::begin(offers), std::end(offers), [&](const Offer& o) { return holds(o.handles, m_handle); });
    const bool known = offer != std::end(offers);
    // An unknown game has no seat numbers at all, but still gets the count 1 and the usual prices,
    // so its bets are never empty.
    m_places = known ? offer->places : Numbers();
    m_chcn = known ? offer->counts : Numbers{1};
    m_chpr = known && !offer->prices.empty() ? offer->prices : usualPrices;
    m_bets.clear();
    // Bets follow the order of the prices. For "pokers_texas" the first is 100 * 50 = 5000. Each
    // offer has a single count at present, so a bet has the same index as its price.
    for (const std::int32_t price : m_chpr)
        for (const std::int32_t count : m_chcn) m_bets.push_back(price * count);
}

std::string ZQMRoom::path(std::string_view separator) const {
    if (separator == "/") return m_path;
    // Room 12 of "bura" with "." gives "bura.12", and a number below 1 gives "bura". The "/" case
    // above returns the stored path whatever the number is.
    return m_id() < 1 ? m_handle : fmt::format("{}{}{}", m_handle, separator, m_id());
}

bool ZQMRoom::isServer() const {
    return holds(servers, m_handle);
}

// Replaces the whole list: tables that the data doesn't name are gone, and null data leaves the
// room empty. Every table is a new object afterwards, so pointers taken earlier no longer follow
// the room.
void ZQMRoom::updateTableModelsByData(const ZQDataPtr& tables) {
    m_tables.clear();
    bool changed = false;
    if (tables)
        for (const auto& table : tables->m_nodes) updateTableModelByData(table, changed);
}

std::shared_ptr<ZQMTable> ZQMRoom::updateTableModelByData(const ZQDataPtr& table, bool& placesFreeChanged) {
    // The index operator inserts an empty pointer for a new id, and the reference lets the next
    // line fill it in place. The table data must not be null.
    auto& known = m_tables[table->attrInt("id")];
    if (!known) known = std::make_shared<ZQMTable>(m_handle, m_id(), table->attrInt("id"));
    // Remembered before the update to tell whether the number of free seats changes. A new table
    // starts at 0, so it counts as changed as soon as it has a free seat.
    const std::int32_t placeFree = known->m_placeFree;
    const std::string status = table->attr("status").value_or("");
    if (const auto desc2 = table->attr("desc2"))
        known->updateTableModelByStringData2(*desc2, status);
    else
        known->updateTableModelByStringData(table->attr("desc").value_or(""), status);
    placesFreeChanged = known->m_placeFree != placeFree;
    return known;
}

// Compares the localized names byte by byte, with m_name as the substitute for a missing text. Two
// rooms of one game can give 0, so 0 doesn't mean that they are the same room. Any room comes
// after null.
std::int32_t ZQMRoom::CompareTo(const ZQMRoom* other) const {
    if (!other) return 1;
    if (other == this) return 0;
    const auto name = [this](const ZQMRoom& room) { return localizable("games." + room.m_handle, room.m_name); };
    const int order = name(*this).compare(name(*other));
    return (order > 0) - (order < 0);
}

}  // namespace ZQ::Models
