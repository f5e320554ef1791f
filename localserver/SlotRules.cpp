/*
 * Reads a slot machine's description from XML and works out what a spin costs, what the reels show
 * and what wins. load() must succeed first; afterwards the methods only read the machine, and
 * chance comes from the caller's generator. spin() draws one stop for each reel, windowAt() turns
 * the stops into a window, and wins() compares it with the combinations, position by position or,
 * on machines with many positions, by ways. with() takes the opposite path: it sets stops so that
 * a chosen combination appears, then lets wins() judge the result.
 */
#include "localserver/SlotRules.h"

#include <algorithm>
#include <pugixml.hpp>

#include "localserver/Wire.h"

namespace localserver::slots {

namespace {

int drawn(std::mt19937& rng, std::size_t count) {
    return std::uniform_int_distribution<int>(0, static_cast<int>(count) - 1)(rng);
}

}  // namespace

// The order of the sections matters: combinations need the number of positions, and games mark the
// combinations that start them. The tables are appended to, so the machine must still be empty.
bool Machine::load(const std::string& file) {
    pugi::xml_document document;
    if (!document.load_file(file.c_str())) return false;
    const pugi::xml_node root = document.document_element();
    for (const auto& node : root.child("positions").children())
        positions_[node.attribute("id").as_int()] = wire::numbers(node.attribute("coords").value());
    for (const auto& node : root.child("groups").children())
        groups_.push_back({wire::numbers(node.attribute("positions").value()), node.attribute("bet").as_int()});
    for (const auto& node : root.child("drums").children())
        reels_.push_back(wire::numbers(node.attribute("symbols").value()));
    for (const auto& node : root.child("symbols").children())
        if (const std::string replaced = node.attribute("replace").value(); !replaced.empty())
            for (const int symbol : wire::numbers(replaced)) wild_[node.attribute("id").as_int()].insert(symbol);
    for (const auto& node : root.child("coins").children()) prices_.push_back(node.attribute("price").as_int());
    const int everywhere = static_cast<int>(positions_.size());
    // From 243 positions on, wins() counts ways over the reels and doesn't test the positions one
    // by one.
    ways_ = everywhere > 242;
    for (const auto& node : root.child("combinations").children()) {
        Combination combination;
        combination.id = node.attribute("id").as_int();
        // Pay, free rounds and multiplier, of which only the pay is required: 500:10:3 brings 10
        // rounds at 3, while 25 alone brings no rounds and keeps the multiplier 1.
        const std::vector<int> pay = wire::numbers(node.attribute("pay").value(), ':');
        combination.pay = pay.at(0);
        combination.rounds = pay.size() > 1 ? pay[1] : 0;
        combination.mult = pay.size() > 2 ? pay[2] : 1;
        // Each part is a symbol and its count, written out in full for match(): 3:2;5:1 becomes 3,
        // 3, 5.
        for (const std::string& part : wire::split(node.attribute("symbols").value(), ';')) {
            const std::vector<int> symbol = wire::numbers(part, ':');
            combination.symbols.insert(combination.symbols.end(), static_cast<std::size_t>(symbol.at(1)), symbol.at(0));
        }
        const std::string positions = node.attribute("positions").value();
        const bool except = positions.rfind("except:", 0) == 0;
        const std::vector<int> named = wire::numbers(except ? positions.substr(7) : positions);
        // One flag for each id from 0 up to the number of positions, the last of which stands for
        // anywhere in the window. With three positions, a plain 3 sets just that last flag.
        for (int id = 0; id <= everywhere; ++id)
            combination.on.push_back((std::find(named.begin(), named.end(), id) == named.end()) == except);
        // Anywhere has to be named outright. Without this line, except:1 would turn the
        // combination into a scatter.
        if (except) combination.on.back() = false;
        combination.anywhere = combination.on.back();
        combination.replace = std::string(node.attribute("type").value()).find("replace") != std::string::npos;
        combinations_.push_back(std::move(combination));
    }
    for (const auto& node : root.child("games").children()) {
        Game& game = games_[node.attribute("id").as_int()];
        game.info = node.attribute("info").value();
        const std::string combinations = node.attribute("combinations").value();
        // The game keeps its entry with an empty list, which offersDouble() takes as the sign of a
        // double-up.
        if (combinations.find("except") != std::string::npos) continue;
        game.combinations = wire::numbers(combinations);
        for (Combination& combination : combinations_)
            if (std::count(game.combinations.begin(), game.combinations.end(), combination.id))
                combination.game = node.attribute("id").as_int();
    }
    return !reels_.empty() && !prices_.empty();
}

const Machine::Group* Machine::groupOf(int lines) const {
    // A group is found by how many positions it has, and the first of equals counts. Null means
    // that the machine doesn't offer this number of lines, which has() relies on.
    const auto found = std::find_if(groups_.begin(), groups_.end(), [lines](const Group& group) {
        return static_cast<int>(group.positions.size()) == lines;
    });
    return found == groups_.end() ? nullptr : &*found;
}

int Machine::cost(const Stake& stake) const {
    const Group* group = groupOf(stake.lines);
    // A group's own bet, if it isn't 0, replaces the number of lines as the factor. At a price of
    // 5, twenty lines cost 100 chips, or 125 if their group has the bet 25. at() throws for a coin
    // outside the list, so has() should be asked first.
    return prices_.at(static_cast<std::size_t>(stake.coin - 1)) * (group && group->bet ? group->bet : stake.lines);
}

// Cells are numbered row by row from below.
Machine::Window Machine::windowAt(const std::vector<int>& stops) const {
    Window window;
    for (int reel = 0; reel < reels(); ++reel) {
        const auto& strip = reels_[static_cast<std::size_t>(reel)];
        // Row 0 is the top one, and the strip continues from its end to its start. With five
        // reels, a first reel stopped at 7 shows places 7, 8 and 9 in cells 11, 6 and 1.
        for (int row = 0; row < rows_; ++row)
            window[reel + 1 + (rows_ - 1 - row) * reels()] =
                strip[static_cast<std::size_t>(stops[static_cast<std::size_t>(reel)] + row) % strip.size()];
    }
    return window;
}

Machine::Window Machine::spin(std::mt19937& rng) const {
    std::vector<int> stops;
    for (const auto& strip : reels_) stops.push_back(drawn(rng, strip.size()));
    return windowAt(stops);
}

bool Machine::matches(int symbol, int wanted, bool replace) const {
    const auto wild = wild_.find(symbol);
    return symbol == wanted || (replace && wild != wild_.end() && wild->second.count(wanted));
}

/// Where in the cells the combination begins, or -1. It must begin at the first cell; only symbols that cover two rows
/// may begin later.
int Machine::match(const Combination& combination, const std::vector<int>& cells, const Window& window) const {
    const std::size_t count = combination.symbols.size();
    // Only a position with as many cells as there are rows lets a shorter combination slide: two
    // symbols in three cells may begin at 0 or 1.
    const std::size_t last =
        cells.size() == static_cast<std::size_t>(rows_) && count < cells.size() ? cells.size() - count : 0;
    for (std::size_t from = 0; from <= last && count <= cells.size(); ++from) {
        std::size_t i = 0;
        while (i < count && matches(window.at(cells[from + i]), combination.symbols[i], combination.replace)) ++i;
        if (i == count) return static_cast<int>(from);
    }
    return -1;
}

/// Whether the symbol on the first reel in this cell's row can pay. A symbol that covers two rows wins only beside such
/// a one.
bool Machine::paysFirst(const Window& window, int cell) const {
    // Cells count from 1, hence the shift before dividing: with five reels, cell 8 gives 7 / 5 = 1
    // and so the row's first cell, 6.
    const int first = window.at((cell - 1) / reels() * reels() + 1);
    return std::any_of(combinations_.begin(), combinations_.end(),
                       [first](const Combination& one) { return one.pay > 0 && one.symbols.front() == first; });
}

std::vector<Win> Machine::wins(const Window& window, const Stake& stake) const {
    std::vector<Win> wins;
    const Group* group = groupOf(stake.lines);
    const int price = prices_.at(static_cast<std::size_t>(stake.coin - 1));
    if (!group) return wins;
    const auto cellsOf = [](const std::vector<int>& cells, int from, std::size_t count) {
        return std::vector<int>(cells.begin() + from, cells.begin() + from + static_cast<std::ptrdiff_t>(count));
    };
    if (ways_) winsOfWays(window, *group, price, wins);
    std::set<int> begun;  // each game begins once
    for (const auto& [position, cells] : positions_) {
        if (ways_) break;
        const bool played = std::count(group->positions.begin(), group->positions.end(), position) > 0;
        // A position with one cell for each reel is a line and must be played. Other shapes are
        // open whatever the lines, but only combinations that start a game can win there.
        const bool line = cells.size() == reels_.size();
        const Combination* best = nullptr;
        for (const Combination& one : combinations_) {
            if (one.anywhere || !one.on[static_cast<std::size_t>(position)] || (line && !played)) continue;
            // Of the combinations that merely pay, a line keeps the best, and the first of equals.
            // Those that start a game don't compete, so a line can bring both kinds.
            if (!one.game && (!line || one.pay == 0 || (best && best->pay >= one.pay))) continue;
            const int from = match(one, cells, window);
            if (from < 0 || (!line && !paysFirst(window, cells[static_cast<std::size_t>(from) + 1]))) continue;
            if (!one.game)
                best = &one;
            else if (begun.insert(one.game).second)
                wins.push_back({one.id, position, cellsOf(cells, from, one.symbols.size()), 0, 0, 1, one.game});
        }
        if (best)
            wins.push_back({best->id, position, cellsOf(cells, 0, best->symbols.size()), best->pay * price, 0, 1, 0});
    }
    // Scatters and bonus symbols win beside one another. Of each symbol only the longest combination counts.
    std::map<int, std::vector<int>> scattered;  // cells by symbol
    for (const auto& [cell, symbol] : window) scattered[symbol].push_back(cell);
    std::map<int, const Combination*> most;
    for (const Combination& one : combinations_) {
        const int symbol = one.symbols.front();
        // Scatters are counted in the whole window, whichever lines are played, and wild symbols
        // don't help. With four in view and combinations of three, four and five, the one of four
        // is kept.
        if (!one.anywhere || scattered[symbol].size() < one.symbols.size()) continue;
        const Combination*& best = most[symbol];
        if (!best || best->symbols.size() < one.symbols.size()) best = &one;
    }
    // Scatters pay by the cost of the whole spin, whereas lines pay by the coin's price. Their
    // position is the number of positions, the same id that means anywhere in load().
    for (const auto& [symbol, one] : most)
        wins.push_back({one->id, static_cast<int>(positions_.size()), scattered.at(symbol), one->pay * cost(stake),
                        one->rounds, one->mult, one->game});
    return wins;
}

/// Equal symbols on neighbouring reels, from the first on, pay once for each way through them. All ways together are
/// one win.
void Machine::winsOfWays(const Window& window, const Group& group, int price, std::vector<Win>& wins) const {
    std::set<int> played;
    for (const int position : group.positions) {
        const auto& cells = positions_.at(position);
        played.insert(cells.begin(), cells.end());
    }
    std::map<int, Win> best;  // by symbol; the one that pays most counts
    for (const Combination& one : combinations_) {
        if (one.anywhere) continue;
        std::vector<int> cells;
        int ways = 1;
        for (std::size_t reel = 0; reel < one.symbols.size(); ++reel) {
            int here = 0;
            for (int row = 0; row < rows_; ++row) {
                const int cell = static_cast<int>(reel) + 1 + row * reels();
                if (!played.count(cell) || !matches(window.at(cell), one.symbols[reel], one.replace)) continue;
                cells.push_back(cell);
                ++here;
            }
            // A reel without a match makes the product 0, which drops the combination. Matches in
            // 2, 1 and 2 cells give 4 ways; at a pay of 10 and a price of 5 that is 200 chips.
            ways *= here;
        }
        if (ways == 0) continue;
        if (one.game) {
            wins.push_back({one.id, group.positions.front(), cells, 0, 0, 1, one.game});
            continue;
        }
        Win& win = best[one.symbols.front()];
        if (one.pay * ways * price > win.chips)
            win = {one.id, group.positions.front(), cells, one.pay * ways * price, 0, 1, 0};
    }
    for (const auto& [symbol, win] : best)
        if (win.chips > 0) wins.push_back(win);
}

// The reels needn't be neighbours: a symbol on reels 1, 3 and 5 pays as three of a kind. A pay of
// 10, a price of 2 and 20 lines make 400 chips. Wild symbols don't count, and without a
// combination of that length the result is 0.
int Machine::expanded(const Window& window, const Stake& stake, int symbol) const {
    int reelsWithIt = 0;
    for (int reel = 1; reel <= reels(); ++reel) {
        bool there = false;
        for (int row = 0; row < rows_; ++row) there = there || window.at(reel + row * reels()) == symbol;
        reelsWithIt += there;
    }
    int pay = 0;
    for (const Combination& one : combinations_)
        if (!one.anywhere && !one.game && one.symbols.front() == symbol && one.symbols.back() == symbol &&
            static_cast<int>(one.symbols.size()) == reelsWithIt)
            pay = std::max(pay, one.pay);
    return pay * prices_.at(static_cast<std::size_t>(stake.coin - 1)) * stake.lines;
}

Machine::Window Machine::with(int combination, std::mt19937& rng) const {
    const auto wanted = std::find_if(combinations_.begin(), combinations_.end(),
                                     [combination](const Combination& one) { return one.id == combination; });
    const Stake allLines{1, static_cast<int>(groups_.back().positions.size())};
    if (wanted == combinations_.end()) {
        for (;;)
            if (Window window = spin(rng); wins(window, allLines).empty()) return window;
    }
    // The combination must win with the lines of the first group, and be the only win there unless
    // it starts a game. The last group's lines are judged separately below.
    const auto stands = [&](const Window& window) {
        const auto all = wins(window, {1, static_cast<int>(groups_.front().positions.size())});
        return (wanted->game || all.size() == 1) &&
               std::any_of(all.begin(), all.end(), [&](const Win& win) { return win.combination == combination; });
    };
    // Lays the symbols on one of the combination's places. Whether it wins there depends on the cells around.
    std::vector<const std::vector<int>*> places;
    for (const auto& [position, cells] : positions_) {
        const auto& played = groups_.front().positions;
        const bool open = cells.size() != reels_.size() || std::count(played.begin(), played.end(), position);
        if (open && wanted->on[static_cast<std::size_t>(position)] && cells.size() >= wanted->symbols.size())
            places.push_back(&cells);
    }
    constexpr int enough = 30;
    Window poorest;
    int least = 0;
    for (int tries = 0, found = 0; tries < 10000 && found < enough && !places.empty(); ++tries) {
        const std::vector<int>& cells = *places[static_cast<std::size_t>(drawn(rng, places.size()))];
        std::vector<int> stops;
        for (const auto& strip : reels_) stops.push_back(drawn(rng, strip.size()));
        for (std::size_t i = 0; i < wanted->symbols.size(); ++i) {
            const int cell = wanted->anywhere
                                 ? static_cast<int>(i) + reels() * drawn(rng, static_cast<std::size_t>(rows_))
                                 : cells[i] - 1;
            const auto reel = static_cast<std::size_t>(cell % reels());
            const auto& strip = reels_[reel];
            const int row = rows_ - 1 - cell / reels(), length = static_cast<int>(strip.size());
            int at = drawn(rng, strip.size());
            // Starting at a random place gives every copy of the symbol a chance. The walk ends
            // after one round of the strip even if the symbol isn't on it; stands() then decides.
            for (int step = 0; step < length && strip[static_cast<std::size_t>(at)] != wanted->symbols[i]; ++step)
                at = (at + 1) % length;
            // Undoes windowAt(): the stop lies as many places before the symbol as its row is
            // below the top. For the bottom row and place 1 of a strip of 30, it is (1 - 2 + 30) %
            // 30 = 29.
            stops[reel] = (at - row + length) % length;
        }
        Window window = windowAt(stops);
        if (!stands(window)) continue;
        const auto all = wins(window, allLines);
        // A window without further wins ends the search at once. Otherwise up to 30 candidates are
        // compared, and the one that pays the fewest chips is kept.
        if (all.size() == 1) return window;
        if (std::any_of(all.begin(), all.end(),
                        [&](const Win& win) { return win.combination != combination && (win.game || win.rounds); }))
            continue;
        ++found;
        int chips = 0;
        for (const Win& win : all) chips += win.chips;
        if (!poorest.empty() && chips >= least) continue;
        poorest = std::move(window);
        least = chips;
    }
    return poorest.empty() ? spin(rng) : poorest;
}

// Gives 0 for a double-up as well, since no combination is listed for it.
int Machine::combinationOf(int game) const {
    const auto found = games_.find(game);
    return found == games_.end() || found->second.combinations.empty() ? 0 : found->second.combinations.front();
}

int Machine::scatters() const {
    for (const Combination& one : combinations_)
        if (one.anywhere && one.rounds) return one.id;
    return 0;
}

}  // namespace localserver::slots
