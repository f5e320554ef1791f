#include "localserver/SlotGames.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>

#include "localserver/Server.h"

namespace localserver::slots {

namespace {

bool isMove(pugi::xml_node turn, const char* action) {
    return std::string(turn.attribute("action").value()) == action;
}

/// The place that a player has chosen, from 1 to `count`; 0 if it is another one.
int placeOf(pugi::xml_node turn, const char* name, int count) {
    const int place = turn.attribute(name).as_int();
    return place >= 1 && place <= count ? place : 0;
}

using Picks = std::vector<std::pair<int, int>>;  // what was chosen, and what was there

std::string picksText(const Picks& picks) {
    std::vector<std::string> items;
    for (const auto& [place, prize] : picks) items.push_back(fmt::format("{}:{}", place, prize));
    return fmt::format("{}", fmt::join(items, ","));
}

bool isTaken(const Picks& picks, int place) {
    return std::any_of(picks.begin(), picks.end(), [place](const auto& pick) { return pick.first == place; });
}

/// Wins free rounds, then their multiplier, on wheels or in boxes. info: "wheels;15,10,…;4,2,…".
class RoundsAndMultiplier final : public SideGame {
public:
    using SideGame::SideGame;

    void offer(pugi::xml_node turn) const override {
        const bool wheels = infos().at(0) == "wheels";
        put(turn, "game", step_ == 1 ? "start" : "continue", "actions", step_ < 3 ? "select" : "end");
        if (step_ < 3) put(turn, "step_bonus", step_);
        if (step_ == 1) return;
        put(turn, "history",
            wheels ? fmt::format("{};{};{}", pos_, rounds, mult) : fmt::format("{};{}", pos_, fmt::join(boxes_, ",")));
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        put(result, "action", turn.attribute("action").value());
        if (step_ == 3) return over = isMove(turn, "end");
        const std::vector<int> prizes = wire::numbers(infos().at(static_cast<std::size_t>(step_)));
        const int pos = placeOf(turn, "pos", static_cast<int>(prizes.size()));
        if (!isMove(turn, "select") || !pos) return false;
        const int prize = prizes[static_cast<std::size_t>(draw(0, static_cast<int>(prizes.size()) - 1))];
        put(result, "step_bonus", step_, "pos", pos);
        if (step_ == 1) {
            pos_ = pos;
            boxes_ = prizes;
            std::shuffle(boxes_.begin(), boxes_.end(), table_.rng);
            std::swap(*std::find(boxes_.begin(), boxes_.end(), prize), boxes_[static_cast<std::size_t>(pos - 1)]);
        }
        step_ == 1 ? put(result, "win_freespins", rounds = prize) : put(result, "win_multiplicator", mult = prize);
        ++step_;
        return true;
    }

private:
    int step_ = 1, pos_ = 0;
    std::vector<int> boxes_;
};

/// Wins free rounds, and draws the symbol that fills its reels in them. info: rounds and symbols, "10;3,4,5". A third
/// part is a large symbol, which covers two rows of reel 4 and freezes another symbol: "10;3,4,5;9".
class Expanding final : public SideGame {
public:
    explicit Expanding(Table table) : SideGame(std::move(table)) {
        const std::vector<int> symbols = wire::numbers(infos().at(1));
        expanding = symbols[static_cast<std::size_t>(draw(0, static_cast<int>(symbols.size()) - 1))];
        // The frozen symbol is that on the first reel, in the row of the large symbol's lower half.
        if (infos().size() < 3) return;
        const int large = static_cast<int>(wire::number(infos().at(2)));
        for (const int lower : {4, 9})
            if (table_.window.at(lower) == large && table_.window.at(lower + 5) == large)
                expanding = table_.window.at(lower - 3);
    }
    void offer(pugi::xml_node turn) const override {
        put(turn, "game", "start", "actions", "end", "symbol_expanding", expanding);
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        put(result, "action", "end");
        rounds = static_cast<int>(wire::number(infos().at(0)));
        return over = isMove(turn, "end");
    }
};

/// Up to three guests offer free rounds. The player takes one offer or declines; the third one counts in any case.
/// info: the rounds with their weights, "5:4,10:6,…", for the first two guests, then for the third.
class Guests final : public SideGame {
public:
    using SideGame::SideGame;

    void offer(pugi::xml_node turn) const override {
        put(turn, "game", met_.empty() ? "start" : "continue", "actions", offered_ ? "collect,decline" : "select");
        if (!met_.empty()) put(turn, "history", picksText(met_));
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        put(result, "action", turn.attribute("action").value());
        if (offered_) {
            const bool declined = isMove(turn, "decline");
            if (!declined && !isMove(turn, "collect")) return false;
            offered_ = false;
            if (declined) return true;
            rounds = met_.back().second;
        } else {
            const int who = placeOf(turn, "pos", 4);
            if (!isMove(turn, "select") || !who || isTaken(met_, who)) return false;
            const bool last = met_.size() == 2;
            met_.emplace_back(who, drawWeighted(infos().at(last ? 1 : 0)));
            if (!last) return offered_ = true;
            rounds = met_.back().second;
            put(result, "pos", who, "freespin", rounds);
        }
        put(result, "game", "end");
        mult = 2;
        return over = true;
    }

private:
    Picks met_;
    bool offered_ = false;
};

/// Two wheels spin three times: each time the points of one, the multiplier of the other and the bet make the win.
/// info: "points;multipliers", by sectors.
class Wheels final : public SideGame {
public:
    using SideGame::SideGame;

    void offer(pugi::xml_node turn) const override {
        put(turn, "game", spins_.empty() ? "start" : "continue", "actions", spins_.empty() ? "start" : "continue");
        if (!spins_.empty()) put(turn, "history", picksText(spins_));
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        if (!isMove(turn, spins_.empty() ? "start" : "continue")) return false;
        const int outer = drawWeighted(infos().at(0)), inner = drawWeighted(infos().at(1));
        spins_.emplace_back(outer, inner);
        const auto& [point, multi] = spins_.back();
        win += std::int64_t{point} * multi * table_.bet;
        put(result, "action", turn.attribute("action").value(), "points", point, "multi", multi);
        over = spins_.size() == 3;
        put(result, "game", over ? "end" : "continue");
        return true;
    }

private:
    Picks spins_;
};

/// Three coffins, and a wheel that says whose colour wins and how many times its coffin is paid. info: what the coffins
/// can hold, as multiples of the bet.
class Colors final : public SideGame {
public:
    explicit Colors(Table table) : SideGame(std::move(table)) {
        for (int& value : values_) value = drawWeighted(infos().at(0)) * table_.bet;
    }
    void offer(pugi::xml_node turn) const override {
        put(turn, "game", step_ ? "continue" : "start", "actions", step_ == 0 ? "open" : step_ == 1 ? "spin" : "end");
        if (step_ == 1) put(turn, "cells", fmt::format("{}", fmt::join(values_, ",")));
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        if (step_ == 2) {
            put(result, "action", "end");
            return over = isMove(turn, "end");
        }
        if (step_++ == 0) {
            put(result, "action", "open");
            return true;
        }
        constexpr int colors[] = {2, 3, 2, 3, 1, 3, 2, 3, 2, 3, 1, 3}, multis[] = {3, 4, 3, 2, 7, 2, 4, 2, 3, 2, 9, 2};
        const std::vector<int> order = wire::numbers(turn.attribute("colors").value());
        std::vector<int> sorted = order;
        std::sort(sorted.begin(), sorted.end());
        if (!isMove(turn, "spin") || sorted != std::vector{1, 2, 3}) {
            --step_;
            return false;
        }
        const int sector = draw(0, 11), color = colors[sector], multi = multis[sector];
        win = std::int64_t{values_[std::find(order.begin(), order.end(), color) - order.begin()]} * multi;
        put(result, "action", "spin", "color", color, "multi", multi, "win", win);
        return true;
    }

private:
    int step_ = 0;
    int values_[3] = {};
};

/// A ship sails as far as the dice say, and wins a prize at each stop. info: "cells,throws;prizes;last cell's prize",
/// in tenths of the bet. The prizes repeat along the cells.
class Race final : public SideGame {
public:
    using SideGame::SideGame;

    void offer(pugi::xml_node turn) const override {
        put(turn, "game", thrown_.empty() ? "start" : "continue", "actions", "dice", "win", win);
        if (!thrown_.empty()) put(turn, "history", picksText(thrown_));
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        if (!isMove(turn, "dice")) return false;
        const std::vector<int> track = wire::numbers(infos().at(0)), prizes = wire::numbers(infos().at(1));
        const int dice = draw(1, 6);
        cell_ = std::min(track.at(0), cell_ + dice);
        const bool arrived = cell_ == track.at(0);
        const int prize = arrived ? static_cast<int>(wire::number(infos().at(2)))
                                  : prizes[static_cast<std::size_t>(cell_) % prizes.size()];
        const int chips = std::max(1, prize * table_.bet / 10);
        win += chips;
        thrown_.emplace_back(dice, chips);
        put(result, "action", "dice", "diceres", dice, "curpay", chips, "win", win);
        over = arrived || static_cast<int>(thrown_.size()) == track.at(1);
        put(result, "game", over ? "end" : "continue");
        return true;
    }

private:
    Picks thrown_;
    int cell_ = 1;
};

/// Chests hold nothing, a prize, or more openings. info: "boxes,openings;prizes in tenths of the bet", where -1 stands
/// for two more openings.
class Chests final : public SideGame {
public:
    explicit Chests(Table table)
        : SideGame(std::move(table)), opened_(static_cast<std::size_t>(part(0))), left_(part(1)) {}

    void offer(pugi::xml_node turn) const override {
        std::vector<std::string> all;
        for (const auto& [kind, value] : opened_) all.push_back(fmt::format("{}:{}", kind, value));
        put(turn, "game", "continue", "actions", left_ ? "open" : "exit", "table",
            fmt::format("{}", fmt::join(all, ",")));
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        put(result, "action", turn.attribute("action").value());
        if (!left_) return over = isMove(turn, "exit");
        const int box = placeOf(turn, "coord", static_cast<int>(opened_.size()));
        if (!isMove(turn, "open") || !box || opened_[static_cast<std::size_t>(box - 1)].first) return false;
        const int prize = drawWeighted(infos().at(1)), chips = std::max(0, prize) * table_.bet / 10;
        left_ += prize < 0 ? 1 : -1;
        win += chips;
        opened_[static_cast<std::size_t>(box - 1)] = {prize < 0 ? 3 : chips ? 2 : 1, prize < 0 ? 2 : chips};
        if (std::all_of(opened_.begin(), opened_.end(), [](const auto& one) { return one.first; })) left_ = 0;
        put(result, "win", chips, "addopen", prize < 0 ? 2 : 0);
        return true;
    }

private:
    int part(std::size_t i) const { return wire::numbers(infos().at(0)).at(i); }
    Picks opened_;  // kind and value of each box
    int left_;
};

/// Four shots at five ships. info: prizes in tenths of the bet.
class Cannon final : public SideGame {
public:
    using SideGame::SideGame;

    void offer(pugi::xml_node turn) const override {
        put(turn, "game",
            shots_.empty()      ? "start"
            : shots_.size() < 4 ? "continue"
                                : "end",
            "actions", shots_.size() < 4 ? "select" : "end");
        if (!shots_.empty()) put(turn, "history", picksText(shots_));
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        put(result, "action", turn.attribute("action").value());
        if (shots_.size() == 4) return over = isMove(turn, "end");
        const int ship = placeOf(turn, "pos", 5);
        const bool sunk = std::any_of(shots_.begin(), shots_.end(),
                                      [ship](const auto& shot) { return shot.first == ship && shot.second > 0; });
        if (!isMove(turn, "select") || !ship || sunk) return false;
        const int chips = drawWeighted(infos().at(0)) * table_.bet / 10;
        shots_.emplace_back(ship, chips);
        win += chips;
        put(result, "game", shots_.size() == 4 ? "end" : "continue", "pos", ship, "content", chips);
        return true;
    }

private:
    Picks shots_;
};

/// Treasures in the sand. The player keeps one or digs on; the last one counts. info: "cells,picks;prizes", as
/// multiples of the bet.
class Dig final : public SideGame {
public:
    using SideGame::SideGame;

    void offer(pugi::xml_node turn) const override {
        put(turn, "game", found_.empty() ? "start" : "continue", "actions", offered_ ? "collect,decline" : "select");
        std::vector<std::string> all;
        for (const auto& [cell, chips] : found_) all.push_back(fmt::format("{}:0:{}", cell, chips));
        if (!all.empty()) put(turn, "history", fmt::format("{}", fmt::join(all, ",")));
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        const std::vector<int> field = wire::numbers(infos().at(0));
        put(result, "action", turn.attribute("action").value());
        if (offered_) {
            const bool declined = isMove(turn, "decline");
            if (!declined && !isMove(turn, "collect")) return false;
            offered_ = false;
            if (declined) return true;
        } else {
            const int cell = placeOf(turn, "pos", field.at(0));
            if (!isMove(turn, "select") || !cell || isTaken(found_, cell)) return false;
            win = std::int64_t{drawWeighted(infos().at(1))} * table_.bet;
            found_.emplace_back(cell, static_cast<int>(win));
            put(result, "pos", cell, "win", win);
            if (static_cast<int>(found_.size()) < field.at(1)) return offered_ = true;
        }
        put(result, "game", "end");
        return over = true;
    }

private:
    Picks found_;
    bool offered_ = false;
};

/// A game with a deck of 52 cards, shuffled for each game. Two jokers lie below it and only come when a test orders
/// them: they beat every guess, and no player could know of them.
class Cards : public SideGame {
public:
    explicit Cards(Table table) : SideGame(std::move(table)), deck_(54), stake_(table_.stake) {
        std::iota(deck_.rbegin(), deck_.rend(), 1);
        std::shuffle(deck_.begin() + 2, deck_.end(), table_.rng);
    }
    std::int64_t atStake() const override { return stake_; }

protected:
    static constexpr int mostWins = 5;
    int next() {
        const int ordered = table_.nextCard ? table_.nextCard() : 0;
        const auto found = std::find(deck_.begin(), deck_.end(), ordered);
        if (found != deck_.end()) std::swap(*found, deck_.back());
        const int card = deck_.back();
        deck_.pop_back();
        return card;
    }
    static int suitOf(int card) { return (card - 1) / 13 + 1; }  // 5: a joker
    static int rankOf(int card) { return (card - 1) % 13; }
    bool leave(pugi::xml_node result) {
        put(result, "action", "exit");
        win = stake_;
        return over = true;
    }

    std::vector<int> deck_;
    std::int64_t stake_;
    int won_ = 0;
};

/// The player guesses the next card: its colour doubles the win, its suit multiplies it by four. Leaving before the
/// first guess returns it.
class ColorOrSuit final : public Cards {
public:
    using Cards::Cards;

    void offer(pugi::xml_node turn) const override {
        put(turn, "game", won_ ? "continue" : "start", "actions", won_ < mostWins ? "deal,exit" : "exit", "bet",
            stake_);
        if (!drawn_.empty()) put(turn, "history", fmt::format("{}", fmt::join(drawn_, ",")));
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        if (isMove(turn, "exit")) return leave(result);
        const std::string type = turn.attribute("type").value();
        const int guess = placeOf(turn, "suit", 4);
        if (!isMove(turn, "deal") || won_ == mostWins || !guess || (type != "color" && type != "suit")) return false;
        // Draws the suit first, each with the same chance. With the deck's next card, players who count could bet on
        // the suit that has come least.
        const int drawn = std::uniform_int_distribution<int>(1, 4)(table_.rng);
        std::iter_swap(deck_.rbegin(),
                       std::find_if(deck_.rbegin(), deck_.rend(), [=](int one) { return suitOf(one) == drawn; }));
        const int card = next(), suit = suitOf(card);
        const bool right = card <= 52 && (type == "suit" ? suit == guess : (suit > 2) == (guess > 2));
        stake_ *= right ? (type == "suit" ? 4 : 2) : 0;
        drawn_.insert(drawn_.begin(), card);
        won_ += right;
        over = !right;
        put(result, "action", "deal", "card", card, "win", stake_);
        return true;
    }

private:
    std::vector<int> drawn_;  // the newest first
};

/// Which of four cards is higher than the dealer's? The dealer shows no ace, which no card beats, and to make up for it
/// no two.
class HighCard final : public Cards {
public:
    explicit HighCard(Table table) : Cards(std::move(table)) {
        std::erase_if(deck_, [](int card) { return card > 52; });  // nobody knows how high a joker is
        deal();
    }

    void offer(pugi::xml_node turn) const override {
        put(turn, "game", won_ ? "continue" : "start", "bet", stake_);
        if (picks_)
            put(turn, "actions", "select", "cards", fmt::format("{},0,0,0,0", row_.front()));
        else
            put(turn, "actions", won_ < mostWins ? "deal,exit" : "exit");
    }
    bool move(pugi::xml_node turn, pugi::xml_node result) override {
        if (!picks_) {
            if (isMove(turn, "exit")) return leave(result);
            if (!isMove(turn, "deal") || won_ == mostWins) return false;
            deal();
            put(result, "action", "deal");
            return true;
        }
        const int pos = placeOf(turn, "pos", 5);
        if (!isMove(turn, "select") || pos < 2) return false;
        const int own = rankOf(row_[static_cast<std::size_t>(pos - 1)]), dealers = rankOf(row_.front());
        stake_ *= own > dealers ? 2 : own == dealers ? 1 : 0;
        ++won_;
        picks_ = false;
        over = stake_ == 0;
        put(result, "action", "select", "pos", pos, "cards", fmt::format("{}", fmt::join(row_, ",")), "win", stake_);
        return true;
    }

private:
    void deal() {
        row_.clear();
        if (deck_.size() < 5) return;
        std::iter_swap(deck_.rbegin(), std::find_if(deck_.rbegin(), std::prev(deck_.rend()),
                                                    [](int card) { return rankOf(card) % 12 != 0; }));
        for (int i = 0; i < 5; ++i) row_.push_back(next());
        picks_ = true;
    }
    std::vector<int> row_;
    bool picks_ = false;
};

template <class Game>
std::unique_ptr<SideGame> makeGame(SideGame::Table table) {
    return std::make_unique<Game>(std::move(table));
}

}  // namespace

std::unique_ptr<SideGame> SideGame::make(int id, Table table) {
    static const std::map<int, std::unique_ptr<SideGame> (*)(Table)> games{
        {1, makeGame<HighCard>},   {2, makeGame<ColorOrSuit>}, {3, makeGame<Chests>},
        {7, makeGame<Race>},       {8, makeGame<Dig>},         {9, makeGame<RoundsAndMultiplier>},
        {12, makeGame<Expanding>}, {13, makeGame<Cannon>},     {14, makeGame<Guests>},
        {15, makeGame<Wheels>},    {17, makeGame<Colors>},     {19, makeMatch3},
        {20, makeMatch3Double}};
    const auto found = games.find(id);
    return found == games.end() ? nullptr : found->second(std::move(table));
}

std::vector<std::string> SideGame::infos() const {
    return wire::split(table_.info, ';');
}

bool SideGame::ordered(int from, int to, int& outcome) const {
    outcome = table_.nextDraw ? table_.nextDraw() : -1;
    return outcome >= from && outcome <= to;
}

int SideGame::draw(int from, int to) const {
    int outcome = 0;
    return ordered(from, to, outcome) ? outcome : std::uniform_int_distribution<int>(from, to)(table_.rng);
}

int SideGame::drawWeighted(const std::string& prizes) const {
    std::vector<int> all, weights;
    for (const std::string& item : wire::split(prizes, ',')) {
        const std::vector<std::string> parts = wire::split(item, ':');
        all.push_back(static_cast<int>(wire::number(parts.at(0))));
        weights.push_back(parts.size() > 1 ? static_cast<int>(wire::number(parts[1])) : 1);
    }
    int outcome = 0;
    if (ordered(0, static_cast<int>(all.size()) - 1, outcome)) return all[static_cast<std::size_t>(outcome)];
    return all[std::discrete_distribution<std::size_t>(weights.begin(), weights.end())(table_.rng)];
}

}  // namespace localserver::slots
