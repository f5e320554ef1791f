/*
 * Plays moves of a match-3 game on a grid of coloured pieces and counts their points. A move
 * starts in begin(), which swaps two pieces and collects what goes off as entries in groups_.
 * clear() turns those groups into points and empties their spots, then fall() and fill() complete
 * the board, and play() repeats this while something matches. groups_ is the state that find(),
 * blast(), fire() and strike() share: they append to it, and clear() leaves it empty for the next
 * round.
 */
#include "localserver/Match3Rules.h"

#include <algorithm>
#include <cstdlib>

namespace localserver::match3 {

const Scoring game{9, false, {0, 2, 3, 4, 5, 6, 6, 8, 2}, {1, 1, 1, 2, 2, 2, 2, 2, 3, 3, 3, 3, 3, 4, 4, 4, 4, 4, 5}};
const Scoring round{7, true, {0, 1, 2, 4, 5, 10, 10, 20, 2}, {1, 1, 2, 2, 2, 3, 3, 3, 3, 4, 4, 4, 4, 4, 5}};

namespace {

// The order matters: a kind is the index into Scoring::points, and tests such as kind <= corner
// take a single piece and the plain matches together.
enum Kind { single, three, four, five, corner, row, column, bomb, lightning };
constexpr int longest = 200;  // rounds of matches in one move: with few colours in the list they might never end

}  // namespace

std::string Board::text() const {
    std::string text;
    for (std::size_t i = 0; i < pieces_.size(); ++i) {
        if (i) text += i % static_cast<std::size_t>(width_) ? ',' : ';';
        text += std::to_string(pieces_[i].color);
        // A bomb of colour 4 comes out as 403: the colour, a 0, and the power's number in the
        // enum.
        if (pieces_[i].power != Power::none) text += "0" + std::to_string(static_cast<int>(pieces_[i].power));
    }
    return text;
}

int Board::count(Power power) const {
    return static_cast<int>(
        std::count_if(pieces_.begin(), pieces_.end(), [&](const Piece& piece) { return piece.power == power; }));
}

int Board::chestAtBottom() const {
    for (int x = 0; x < width_; ++x)
        if (at({x, height_ - 1}).power == Power::chest) return x;
    return -1;
}

// Draws again for a spot until its piece matches nothing. Spots not yet dealt have colour 0, so
// they can't match. Two equal pieces to the left and two above may rule out two colours, so it
// takes three to be sure that one fits.
void Board::deal(std::mt19937& rng, int colors) {
    std::uniform_int_distribution<int> color(1, colors);
    do {
        pieces_.assign(pieces_.size(), {});
        for (std::size_t i = 0; i < pieces_.size(); ++i) do
                pieces_[i].color = color(rng);
            while (matches(spot(i)));
    } while (!hasMove());
}

/// How many pieces of the same colour follow `from` in a direction.
int Board::reach(Spot from, int dx, int dy) const {
    // Outside the board at() gives colour -1, which ends the count at the edge. The start itself
    // must lie on the board, or -1 would go on matching -1.
    const int color = at(from).color;
    int count = 0;
    while (at({from.x + (count + 1) * dx, from.y + (count + 1) * dy}).color == color) ++count;
    return count;
}

bool Board::matches(Spot spot) const {
    const Power power = at(spot).power;
    if (power == Power::lightning || power == Power::chest) return false;
    // The spot itself isn't counted, so a sum of 2, such as one to the left and one to the right,
    // already makes three in a line.
    return reach(spot, 1, 0) + reach(spot, -1, 0) > 1 || reach(spot, 0, 1) + reach(spot, 0, -1) > 1;
}

bool Board::matchesAnywhere() const {
    for (std::size_t i = 0; i < pieces_.size(); ++i)
        if (matches(spot(i))) return true;
    return false;
}

void Board::trade(Spot a, Spot b) {
    std::swap(pieces_[index(a)], pieces_[index(b)]);
}

bool Board::suits(Spot a, Spot b) const {
    if (!holds(a) || !holds(b)) return false;
    const bool strikes = at(a).power == Power::lightning, struck = at(b).power == Power::lightning;
    // One lightning suits any neighbour, but two of them set nothing off, just as strike() refuses
    // them.
    if (strikes || struck) return strikes != struck;
    Board tried = *this;
    tried.trade(a, b);
    return tried.matches(a) || tried.matches(b);
}

bool Board::hasMove() const {
    for (std::size_t i = 0; i < pieces_.size(); ++i) {
        const Spot from = spot(i);
        // Trying the right and the lower neighbour covers all pairs, since a swap is the same from
        // both sides. suits() turns down spots beyond the edge.
        if (suits(from, {from.x + 1, from.y}) || suits(from, {from.x, from.y + 1})) return true;
    }
    return false;
}

bool Board::allows(Spot a, Spot b) const {
    return holds(a) && holds(b) && std::abs(a.x - b.x) + std::abs(a.y - b.y) == 1 && (suits(a, b) || !hasMove());
}

/// Finds the match around a spot; false if there is none. Two matches that cross go off as one, which is found where
/// they meet.
bool Board::find(Spot at, bool swapped) {
    const std::size_t here = index(at);
    const Piece piece = this->at(at);
    if (!piece.color || piece.power == Power::lightning || piece.power == Power::chest) return false;
    // play() asks at each spot, so a match that is already listed must not be found again from its
    // other pieces. Spots that only a bomb or a line has taken may still form a match.
    for (const Group& group : groups_)
        if (group.kind <= corner && std::count(group.spots.begin(), group.spots.end(), here)) return false;

    const int left = reach(at, -1, 0), right = reach(at, 1, 0), up = reach(at, 0, -1), down = reach(at, 0, 1);
    const bool across = left + right > 1, along = up + down > 1;
    if (!across && !along) return false;
    std::vector<Spot> spots;
    if (across) {
        for (int i = 1; i <= left; ++i) spots.push_back({at.x - i, at.y});
        for (int i = 0; i <= right; ++i) spots.push_back({at.x + i, at.y});
    }
    if (along) {
        for (int i = 1; i <= up; ++i) spots.push_back({at.x, at.y - i});
        for (int i = 0; i <= down; ++i) spots.push_back({at.x, at.y + i});
    }
    const int length = static_cast<int>(spots.size());
    // A straight match with a piece that also stands in a match across it is left alone here. It
    // is found from the spot where the two meet, as a corner.
    if (across != along)
        for (const Spot one : spots) {
            const bool crossed =
                across ? reach(one, 0, 1) + reach(one, 0, -1) > 1 : reach(one, 1, 0) + reach(one, -1, 0) > 1;
            if (crossed) return false;
        }

    const std::size_t own = groups_.size();
    // The kind follows from the length: 4 gives 4 - 3 + three, which is four, and 6 is first cut
    // to 5 and gives five. The group is reached by its number afterwards, because blast() and
    // fire() append to groups_ and may move its elements.
    groups_.push_back({across && along ? corner : std::min(length, 5) - 3 + three, {}, swapped});
    for (const Spot one : spots) {
        auto& list = groups_[own].spots;
        if (!std::count(list.begin(), list.end(), index(one))) list.push_back(index(one));
        if (this->at(one).power == Power::bomb) blast(one);
        fire(one);
    }
    // The piece that gets a power is the swapped one, or else the right or lower end of the match.
    const Spot end = swapped ? at : across ? Spot{at.x + right, at.y} : Spot{at.x, at.y + down};
    // The power is set before clear() runs. A match takes away plain pieces only, so the new power
    // piece outlives the match that made it.
    switch (groups_[own].kind) {
        case corner: pieces_[here].power = Power::bomb; break;
        case four: pieces_[index(end)].power = across ? Power::column : Power::row; break;
        case five: pieces_[index(end)] = {scoring_->lightning, Power::lightning}; break;
        default: break;
    }
    return true;
}

void Board::blast(Spot at) {
    const std::size_t here = index(at);
    // A bomb's group begins with its own spot. Without this test two bombs side by side would set
    // each other off without end.
    for (const Group& group : groups_)
        if (group.kind == bomb && group.spots.front() == here) return;
    const std::size_t own = groups_.size();
    groups_.push_back({bomb, {here}});
    for (int y = at.y - 1; y <= at.y + 1; ++y)
        for (int x = at.x - 1; x <= at.x + 1; ++x) {
            const Spot near{x, y};
            if (!holds(near) || index(near) == here) continue;
            groups_[own].spots.push_back(index(near));
            if (this->at(near).power == Power::bomb) blast(near);
        }
}

/// Sets off the row or column piece on a spot, if there is one. Row and column pieces on its way go off across it, and
/// set off nothing more.
void Board::fire(Spot at) {
    const Power power = this->at(at).power;
    if (power != Power::row && power != Power::column) return;
    const auto shoot = [this](bool isRow, int line) {
        for (const Group& group : groups_)
            if ((isRow ? group.row : group.column) == line) return false;
        Group group{isRow ? row : column, {}};
        (isRow ? group.row : group.column) = line;
        for (int i = 0; i < (isRow ? width_ : height_); ++i)
            group.spots.push_back(index(isRow ? Spot{i, line} : Spot{line, i}));
        groups_.push_back(group);
        return true;
    };
    const bool isRow = power == Power::row;
    // Without its power the piece is cleared like a plain one and can't fire a second time.
    pieces_[index(at)].power = Power::none;
    if (!shoot(isRow, isRow ? at.y : at.x)) return;
    for (int i = 0; i < (isRow ? width_ : height_); ++i) {
        Piece& met = pieces_[index(isRow ? Spot{i, at.y} : Spot{at.x, i})];
        if (met.power != Power::row && met.power != Power::column) continue;
        met.power = Power::none;
        // On its way along row 2, a row or column piece met at x = 5 sets off column 5. shoot()
        // ignores a line that has gone off already.
        shoot(!isRow, i);
    }
}

/// If one of the two pieces is a lightning, it takes all pieces of the other's colour. False if none or both are.
bool Board::strike(Spot a, Spot b) {
    if ((at(a).power == Power::lightning) == (at(b).power == Power::lightning)) return false;
    if (at(b).power == Power::lightning) std::swap(a, b);
    const int color = at(b).color;
    pieces_[index(a)].color = color;
    // The lightning and its partner come first, and the loop leaves both out, so no spot is listed
    // twice.
    Group group{lightning, {index(a), index(b)}};
    for (std::size_t i = 0; i < pieces_.size(); ++i)
        if (pieces_[i].color == color && pieces_[i].power != Power::lightning && i != index(b))
            group.spots.push_back(i);
    groups_.push_back(group);
    return true;
}

/// Takes away what goes off, and returns the points for it.
int Board::clear(int& matches) {
    const auto order = [this](const Group& group) {
        if (group.kind <= corner || group.kind == lightning) return 0;
        return scoring_->rowsFirst && group.kind == bomb ? 2 : 1;
    };
    // Matches count first, then lines and bombs, and the stable sort keeps the order of finding
    // among equals. The order changes the points, as the multiplier grows with each group: with
    // the numbers of round, a three, a row and a bomb give 1 x 1 + 10 x 1 + 20 x 2 = 51.
    std::stable_sort(groups_.begin(), groups_.end(),
                     [&](const Group& a, const Group& b) { return order(a) < order(b); });
    int points = 0;
    for (const Group& group : groups_) {
        const std::size_t last = scoring_->multipliers.size() - 1;
        int worth = scoring_->points[static_cast<std::size_t>(group.kind)] * (group.twice ? 2 : 1);
        // matches runs on through all rounds of a move. Past the end of the list the last
        // multiplier stays in force.
        worth *= scoring_->multipliers[std::min(static_cast<std::size_t>(matches++), last)];
        // The lightning itself doesn't count: seven spots in a game are worth 2 x 6 = 12.
        if (group.kind == lightning) worth *= static_cast<int>(group.spots.size()) - 1;
        points += worth;
        const bool all = group.kind == single || group.kind == bomb || group.kind == lightning;
        for (const std::size_t i : group.spots) {
            Piece& piece = pieces_[i];
            // A frozen piece only thaws and stays, though a second group that holds the same spot
            // then takes it. Matches and lines leave other powers in place, and no group removes a
            // chest.
            if (piece.power == Power::frozen)
                piece.power = Power::none;
            else if (piece.power == Power::none || (all && piece.power != Power::chest))
                piece = {};
        }
    }
    groups_.clear();
    return points;
}

void Board::fall() {
    for (int x = 0; x < width_; ++x)
        for (int y = height_ - 1, floor = y; y >= 0; --y)
            if (at({x, y}) != Piece{}) trade({x, y}, {x, floor--});
}

void Board::fill(const std::vector<int>& colors, std::size_t& next) {
    for (int x = 0; x < width_; ++x)
        for (int y = 0; y < height_; ++y)
            if (at({x, y}) == Piece{}) pieces_[index({x, y})].color = colors[next++ % colors.size()];
}

/// Swaps two pieces, and finds what that sets off. The same spot twice sets off the piece there.
void Board::begin(Spot a, Spot b) {
    if (index(a) == index(b)) {
        groups_.push_back({single, {index(a)}});
        return;
    }
    trade(a, b);
    if (strike(a, b)) return;
    const bool first = find(a, true), second = find(b, true);
    // Points double only if both swapped pieces made a match. Two threes in a game then give 4 + 4
    // = 8. Bombs and lines that they set off aren't marked as swapped and count once.
    for (Group& group : groups_) group.twice = first && second && group.swapped;
}

int Board::worth(Spot a, Spot b) const {
    Board tried = *this;
    int matches = 0;
    tried.begin(a, b);
    return tried.clear(matches);
}

int Board::play(Spot a, Spot b, const std::vector<int>& colors, int start) {
    int matches = 0;
    auto next = static_cast<std::size_t>(start);
    begin(a, b);
    int points = clear(matches);
    fall();
    fill(colors, next);
    for (int level = 1; level < longest && matchesAnywhere(); ++level) {
        for (int x = 0; x < width_; ++x)
            for (int y = 0; y < height_; ++y) find({x, y}, false);
        points += clear(matches);
        fall();
        fill(colors, next);
    }
    return points;
}

}  // namespace localserver::match3
