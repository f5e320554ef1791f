/*
 * Plays backgammon against itself on a board with views, dice and pieces. onStart() builds 24
 * points and two bars, makes a view for each and starts the coroutine play(), which runs one turn
 * after another. In a turn both dice roll, then each die asks Backgammon::offer() for the moves it
 * allows, and one is taken at random. The board holds the position and the views show it, so
 * setUp() must put the same pieces into both.
 */
#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Template.h"
#include "game/boards/ZQMBoard.h"
#include "game/boards/ZQVBoardCell.h"
#include "game/boards/ZQVBoardDice.h"
#include "game/boards/ZQVShashka.h"
#include "game/table/ZQVGame.h"

namespace {

using ZQ::Game::Common::Board::ZQMBoardMove;

// Light pieces go from point 0 to point 23, dark ones the other way. A piece that is hit begins again from the bar.
constexpr std::int32_t points = 24, lightBar = 24, darkBar = 25, home = 6, men = 15;
// The lower half has points 0 to 11 and the light bar; the rest is drawn from the upper edge
// downwards.
bool isLow(std::int32_t cell) {
    return cell < points / 2 || cell == lightBar;
}

/// Pieces lie side by side from the edge of the board; a sixth one lies on the first.
class GalleryPoint : public ZQVBoardCell {
public:
    void onFrame() override { engine::setActive(way, m_model()->m_active()); }
    // Gives the place of the piece added last, so that piece must be in m_shashkas already: with
    // an empty list size() - 1 would wrap round. Before half the height is taken off, the first
    // piece lies at 30, the fifth at 30 + 240 = 270 and the sixth at 30 + 0 + 30 = 60, half a step
    // further in than the first.
    engine::Vec3 shashkaRect() override {
        const std::size_t before = m_shashkas().size() - 1;
        const auto along =
            static_cast<float>(30 + 60 * (before % 5) + 30 * (before / 5)) - object().transform().height() / 2;
        return {0, isLow(m_model()->m_id()) ? along : -along, 0};
    }
    engine::WeakRef<engine::Object> way;
};
const auto point = engine::Class<GalleryPoint>("GalleryPoint").base<ZQVBoardCell>().field("way", &GalleryPoint::way);

class GalleryPiece : public ZQVShashka {
public:
    void onFrame() override {
        if (!m_model()) return;
        light->setActive(m_model()->isWhite());
        dark->setActive(m_model()->isBlack());
        chosen->setActive(m_model()->m_select());
    }
    engine::WeakRef<engine::Object> light, dark, chosen;
};
const auto piece = engine::Class<GalleryPiece>("GalleryPiece")
                       .base<ZQVShashka>()
                       .field("light", &GalleryPiece::light)
                       .field("dark", &GalleryPiece::dark)
                       .field("chosen", &GalleryPiece::chosen);

class Backgammon : public ZQMBoard {
public:
    // A hit piece goes to its bar as one more move at the end of m_steps, after the steps already
    // waiting. A path without an entry in m_dels hit nothing. The colour is read while the piece
    // still lies on its point.
    void onShashkaDel(const std::string& path) override {
        const auto hit = m_dels.find(path);
        if (hit == m_dels.end()) return;
        const auto toBar = std::make_shared<ZQMBoardMove>();
        toBar->m_cellFrom = cell(hit->second);
        toBar->m_cellTo = cell(shashka(hit->second)->isWhite() ? lightBar : darkBar);
        m_steps.push_back(toBar);
    }
    bool done() const { return m_steps.empty(); }

    /// Adds all moves for a die that shows `thrown` to the board, and returns the beginning and the end of each.
    std::vector<std::pair<std::int32_t, std::int32_t>> offer(bool light, std::int32_t thrown) {
        std::vector<std::pair<std::int32_t, std::int32_t>> ways;
        const std::int32_t bar = light ? lightBar : darkBar;
        // While a piece waits on the bar no other may move, so the loop then visits the bar's cell
        // alone.
        const bool waits = shashka(bar) != nullptr;
        for (std::int32_t from = waits ? bar : 0; from < (waits ? bar + 1 : points); ++from) {
            const auto own = shashka(from);
            if (!own || own->isWhite() != light) continue;
            // From the bar, light counts from -1 and dark from 24, one step outside the board.
            // With a 3 thrown, light enters at -1 + 3 = 2 and dark at 24 - 3 = 21.
            const std::int32_t begin = !waits ? from : light ? -1 : points, to = begin + (light ? thrown : -thrown);
            // Pieces don't leave the board here, so a move past either end is not offered.
            if (to < 0 || to >= points) continue;
            const auto there = shashka(to);
            const bool enemy = there && there->isWhite() != light;
            // A single enemy piece can be hit, but a second one under it closes the point.
            if (enemy && cell(to)->prevShashka()) continue;
            enemy ? pathWithDelAdd(std::to_string(from), to, -1) : pathAdd(std::to_string(from), to);
            ways.emplace_back(from, to);
        }
        return ways;
    }
    // Light is home on points 18 to 23, dark on 0 to 5. The front piece tells the colour of its
    // whole cell, as a point holds one colour between turns.
    bool isHome(bool light) const {
        std::size_t there = 0;
        for (std::int32_t i = 0; i < home; ++i) {
            const auto& own = cell(light ? points - 1 - i : i)->m_shashkas;
            if (!own.empty() && own.front()->isWhite() == light) there += own.size();
        }
        return there == men;
    }
};

/// Two simulated players play backgammon without end. A game is over when all pieces of one side are home.
class GalleryBoard : public ZQVGame {
public:
    void onStart() override {
        ZQVGame::onStart();
        m_board = std::make_shared<Backgammon>();
        for (std::int32_t i = 0; i <= darkBar; ++i) {
            m_board->m_cells.push_back(std::make_shared<ZQMBoardCell>(i));
            m_board->m_cells.back()->m_board(m_board.get());
        }
        m_board->create();
        auto* view = ZQVBoard::board(engine::Template<ZQVBoard>("GalleryField"), *this, object());
        view->m_model(m_board.get());
        for (const auto& cell : m_board->m_cells) {
            auto* made = ZQVBoardCell::cell(engine::Template<ZQVBoardCell>("GalleryPoint"), *view, *this);
            // Point 0 is at the lower right, 11 at the lower left, 12 above 11 and 23 above 0.
            // Column 0 lies at -387.5 and column 11 at -387.5 + 715 + 60 = 387.5; the extra 60
            // leaves room in the middle for the bars.
            const std::int32_t i = cell->m_id(), column = i < 12 ? 11 - i : i - 12;
            const float x = i < points ? -387.5f + 65 * static_cast<float>(column) + (column > 5 ? 60 : 0) : 0;
            made->object().transform().setPosition({x, isLow(i) ? -217 : 221, 0});
            if (!isLow(i)) dynamic_cast<GalleryPoint*>(made)->way->transform().setAngles({0, 0, 180});
            made->m_model(cell.get());
            view->m_cells.emplace_back(made);
        }
        const engine::Template<ZQVBoardDice> dice("BoardDice");
        for (engine::Object* at : {First.get(), Second.get()}) {
            m_dice.emplace_back(ZQVBoardDice::dice(dice, *at, this, at, static_cast<std::int32_t>(m_dice.size())));
            at->parent()->toFront();
        }
        run(play());
    }

    void setUp() {
        m_board->clean();
        // Pairs of a point and its number of pieces, 2 + 5 + 3 + 5 = 15 for a side. Dark stands
        // mirrored: 0 becomes 23 and 11 becomes 12.
        static constexpr std::int32_t stacks[][2] = {{0, 2}, {11, 5}, {16, 3}, {18, 5}};
        for (const bool light : {true, false})
            for (const auto& [at, count] : stacks)
                for (std::int32_t i = 0; i < count; ++i) {
                    const std::int32_t number = light ? at : points - 1 - at;
                    const auto man = std::make_shared<ZQMShashka>(0, light ? ZQMShashka::White : ZQMShashka::Black);
                    m_board->addShashka(number, man);
                    auto* view = ZQVShashka::shashka(engine::Template<ZQVShashka>("GalleryPiece"), *this);
                    auto* cell = m_board->cell(number)->m_view();
                    // Must come before shashkaRect(), which works out the place from the number of
                    // pieces in the cell.
                    cell->m_shashkas().emplace_back(view);
                    view->object().setParent(&cell->transform());
                    view->transform().setPosition(cell->shashkaRect());
                    view->m_model(man.get());
                }
    }

    engine::Routine play() {
        // Held by the coroutine itself, so the board lives through the waits below.
        const auto board = m_board;
        setUp();
        for (bool light = true;; light = !light) {
            if (board->isHome(true) || board->isHome(false)) setUp();
            for (const auto& die : m_dice) die->animationRollTo(ZQCommon::getRnd(1, 6));
            while (m_dice.front()->isRoll() || m_dice.back()->isRoll()) co_await engine::nextFrame();
            co_await engine::seconds(0.6);
            for (const auto& die : m_dice) {
                // Asked anew for each die, as the first move changes what the second may do. A
                // double is played as two moves.
                const auto ways = board->offer(light, die->m_value);
                if (!ways.empty()) {
                    const auto last = static_cast<std::int32_t>(ways.size()) - 1;
                    const auto way = ways[static_cast<std::size_t>(ZQCommon::getRnd(0, last))];
                    board->activateShashkas();
                    board->stepNextShashka(way.first);
                    co_await engine::seconds(0.5);
                    board->stepNextCell(way.second);
                }
                board->stepComplete();
                co_await engine::finished(*board);
            }
        }
    }

    engine::WeakRef<engine::Object> First, Second;
    std::shared_ptr<Backgammon> m_board;
    std::vector<engine::WeakRef<ZQVBoardDice>> m_dice;
};
const auto table = engine::Class<GalleryBoard>("GalleryBoard")
                       .base<ZQVGame>()
                       .field("First", &GalleryBoard::First)
                       .field("Second", &GalleryBoard::Second);

}  // namespace
