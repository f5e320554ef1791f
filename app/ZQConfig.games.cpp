/*
 * Answers questions about games from one constant table, by the server's id or by handle. A
 * missing row becomes 0, an empty string or false, so callers need not check first whether a game
 * is known. Whether a target offers a game follows from the row's rule, and for casino and slot
 * games also from the running application. What a game can do follows from its feature bits, which
 * do not depend on the rule.
 */
#include <algorithm>

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "services/ZQVGameStorage.h"

namespace ZQ::Config {
namespace {

/// Which targets offer a game: those with a word in their name, those that the rules for the casino or the slots name,
/// or none.
enum Rule { Word, Casino, Slot, Never };
// Bits, so that a row can combine them: Draw | Surrender is 3. A further feature needs the next
// free power of two, 16.
enum Feature { Draw = 1, Surrender = 2, Tunnel = 4, CasinoGame = 8 };

// The word matters for the Word rule alone and must not be empty there, since an empty word is
// found in every target's name.
struct Game {
    std::int32_t id;
    std::string_view handle;
    Rule rule;
    std::string_view word, help;
    int features = 0;
};

// Ids and handles must each be unique, because find() takes the first match. A row with Never
// still translates: gameId("pool_9") is 69, though no target offers that game.
constexpr Game games[] = {
    {1, "debertz", Word, "debertz", "debertz"},
    {3, "devatka", Word, "devatka", "devatka"},
    {4, "thousand", Word, "tysacha", "tysacha"},
    {5, "preference", Word, "pref", "pref"},
    {6, "nardik", Word, "nardi", "nardik", Surrender},
    {7, "nardid", Word, "nardi", "nardid", Surrender},
    {8, "shashki", Word, "shashki", "shashki", Draw | Surrender},
    {9, "shahmati", Word, "shahmati", "shahmati", Draw | Surrender},
    {13, "poddavki", Word, "shashki", "poddavki", Draw | Surrender},
    {16, "joker", Word, "joker", "joker"},
    {19, "domino_kozel", Word, "domino", "domino_kozel"},
    {22, "domino_osel", Word, "domino", "domino_osel"},
    {39, "ugolki", Word, "shashki", "ugolki", Draw | Surrender},
    {48, "roulette_europe", Casino, "", "roulette_europe", CasinoGame},
    {54, "blackjack_sixdeck", Casino, "", "blackjack_sixdeck", CasinoGame},
    {60, "piramida_amer", Never, "", "pyramid", Surrender},
    {67, "pokers_texas", Word, "poker", "poker", CasinoGame},
    {68, "pool_8", Word, "pool", "pool_8", Surrender},
    {69, "pool_9", Never, "", "pool_9", Surrender},
    {70, "snooker", Word, "snooker", "snooker", Draw | Surrender},
    {72, "slots_d3avozivo", Casino, "", "slots_d3avozivo", Tunnel},
    {73, "slots_m3aladdin", Slot, "", "slots_m3aladdin", Tunnel},
    {89, "slots_treasuryfind", Slot, "", "slots", Tunnel},
    {92, "slots_aztecs", Slot, "", "slots", Tunnel},
    {93, "slots_alaska", Slot, "", "slots", Tunnel},
    {97, "durak2_teams", Word, "durak", "durak_teams"},
    {98, "durak2_podkidnoy", Word, "durak", "durak_podkidnoy"},
    {99, "durak2_perevodnoy", Word, "durak", "durak_perevodnoy"},
    {100, "durak2_dozavala", Word, "durak", "durak_dozavala"},
    {103, "bkozel2", Word, "bura", "bura"},
    {104, "bura", Word, "bura", "bura"},
    {107, "durak2_teams_p", Word, "durak", "durak_teams_p"},
    {110, "slots_pirates", Slot, "", "slots", Tunnel},
    {111, "slots_kingocean", Slot, "", "slots", Tunnel},
    {112, "slots_sphinx", Slot, "", "slots", Tunnel},
    {114, "slots_gnomes", Slot, "", "slots", Tunnel},
    {115, "slots_mystery", Slot, "", "slots", Tunnel},
    {116, "slots_piracyattack", Slot, "", "slots", Tunnel},
    {117, "slots_gusar", Slot, "", "slots", Tunnel},
    {118, "slots_bogatyrs", Never, "", ""},
    {119, "domino_classical", Word, "domino", "domino_classical"},
    {121, "slots_viking", Never, "", ""},
    {122, "slots_snowqueen", Slot, "", "slots", Tunnel},
    {123, "slots_paradise", Slot, "", "slots", Tunnel},
};

// Null if there is no such row, otherwise a pointer into the static table, which stays valid and
// is not to be freed.
const Game* find(std::string_view handle) {
    const auto* found =
        std::find_if(std::begin(games), std::end(games), [&](const Game& g) { return g.handle == handle; });
    return found == std::end(games) ? nullptr : found;
}
const Game* find(std::int32_t id) {
    const auto* found = std::find_if(std::begin(games), std::end(games), [&](const Game& g) { return g.id == id; });
    return found == std::end(games) ? nullptr : found;
}
// Any common bit counts as true: "shashki" has 3, and 3 & Surrender is 2. An unknown game has no
// features.
bool has(std::string_view handle, int feature) {
    const Game* game = find(handle);
    return game && (game->features & feature);
}

/// A target whose name contains it offers every game there is.
constexpr std::string_view multiGame = "allgames";
bool contains(std::string_view target, std::string_view word) {
    return target.find(word) != std::string_view::npos;
}

}  // namespace

// 0 can mean "unknown" because no row uses it as an id.
std::int32_t ZQConfig::gameId(std::string_view handle) {
    const Game* game = find(handle);
    return game ? game->id : 0;
}

std::string ZQConfig::handle(std::int32_t gameId) {
    const Game* game = find(gameId);
    return game ? std::string(game->handle) : "";
}

bool ZQConfig::isGameSupportedByTarget(std::int32_t gid, std::string_view target) {
    const Game* game = find(gid);
    // Comes before the test for multiGame, so a game with Never is refused even to a target with
    // all games.
    if (!game || game->rule == Never) return false;
    if (contains(target, multiGame)) return true;
    const bool club = contains(target, "club");
    // The club offers every game of this rule. Game 98 is thus offered by "club" and "durak", but
    // not by "nardi".
    if (game->rule == Word) return club || contains(target, game->word);
    const auto* app = ZQApplication::app();
    // Casino and Slot count alike here. While there is no application, the club gets neither, and
    // the word "slots" in the target's name decides alone.
    return (club && app && app->isWeb()) || contains(target, "slots");
}

// Returns the help column, which games can share: 89 and 92 both give "slots". Text is empty for
// an unknown id and for a row without help.
std::string ZQConfig::targetBySupportedGame(std::int32_t gid) {
    const Game* game = find(gid);
    return game ? std::string(game->help) : "";
}

bool ZQConfig::isImplementedGame(std::string_view name, std::string_view target) {
    const Game* game = find(name);
    if (!game || game->rule == Never) return false;
    // A view without data, such as a default-constructed one, stands for any target. An empty
    // literal does have data, goes on to the rules and matches no word.
    if (!target.data() || contains(target, multiGame)) return true;
    const bool club = contains(target, "club");
    if (game->rule == Word) return club || contains(target, game->word);
    const auto* app = ZQApplication::app();
    // Unlike in isGameSupportedByTarget(), the club gets Slot games if the application says
    // isPc(), and gets no Casino games.
    return (game->rule == Slot && club && app && app->isPc()) || contains(target, "slots");
}

// Decided by ZQVGameStorage and not by the table above.
bool ZQConfig::isIncludedGame(std::string_view name) {
    return ZQVGameStorage::isIncludedGame(std::string(name));
}
bool ZQConfig::isDrawAvailableGame(std::string_view name) {
    return has(name, Draw);
}
bool ZQConfig::isSurrenderAvailableGame(std::string_view name) {
    return has(name, Surrender);
}
// Follows the bit and not the handle: "slots_viking" has no Tunnel bit, so the answer is false.
bool ZQConfig::isTunnelGame(std::string_view name) {
    return has(name, Tunnel);
}
// Follows the CasinoGame bit and not the Casino rule: true for "pokers_texas", which has the rule
// Word, and false for "slots_d3avozivo", which has the rule Casino.
bool ZQConfig::isCasinoGame(std::string_view name) {
    return has(name, CasinoGame);
}

}  // namespace ZQ::Config
