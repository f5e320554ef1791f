// Boards with pieces: the path that a player chooses, its steps played one by one, touches, and dice.
#include "engine/Canvas.h"
#include "engine/Class.h"
#include "game/boards/ZQMBoard.h"
#include "game/boards/ZQVBoardCell.h"
#include "game/boards/ZQVBoardDice.h"
#include "game/boards/ZQVShashka.h"
#include "tests/support/Online.h"
#include "ui/ZQVSpriteAnim.h"
#include "ui/ZQVTweens.h"

namespace {

/// Records in `told` what the board reports to its game.
struct Rules : ZQMBoard {
    using ZQMBoard::ZQMBoard;
    // Steps are noted as "9-18; ", with " #7" behind them if they come with an id, and whole paths
    // in brackets. One string for everything also shows the order of the calls.
    void onStepEnd(std::int32_t from, std::int32_t to) override { told += fmt::format("{}-{}; ", from, to); }
    void onStepEndWithId(std::int32_t from, std::int32_t to, std::int32_t id) override {
        told += fmt::format("{}-{} #{}; ", from, to, id);
    }
    void onPathEnd(const std::string& path) override { told += fmt::format("[{}]; ", path); }
    void onPathEndWithId(const std::string& path, std::int32_t id) override {
        told += fmt::format("[{}] #{}; ", path, id);
    }
    void doOnTheEndOfMoves(ZQEvent&) override { told += "played; "; }
    std::string told;
};

// A cell that notes its touches, each by the id of its model.
struct Touched : ZQVBoardCell {
    void onTouch() override { told += fmt::format("{}; ", m_model()->m_id()); }
    std::string told;
};
// Makes the class known by name before the tests run, so that a template can contain a Touched
// element.
const auto declaration = engine::Class<Touched>("Touched").base<ZQVBoardCell>();

// Gives each test a canvas with a game table, and helpers for models and views. The order matters:
// board() makes a model, show(board) gives its cells their views, and show(man) needs a piece that
// already stands on such a cell. Tests of the rules alone leave out the views.
struct Boards : Client {
    void SetUp() override {
        // The assertion leaves this function if the base fixture failed; the rest would build on a
        // client that isn't there.
        ASSERT_NO_FATAL_FAILURE(Client::SetUp());
        engine::templates::read(R"(<object name="BoardTable" place="0 0 1000 1000">
            <ZQ::Game::Common::ZQVGame m_gameLayer="."/>
            <object name="Here" place="0 100 800 100"/></object>)",
                                "BoardTable");
        engine::templates::read(
            R"(<object name="Board" place="0 0 800 100"><ZQ::Game::Common::Board::ZQVBoard/></object>)", "Board");
        engine::templates::read(
            R"(<object name="Cell" place="0 0 80 80"><ZQ::Game::Common::Board::ZQVBoardCell/></object>)", "Cell");
        engine::templates::read(
            R"(<object name="Man" place="0 0 60 60"><ZQ::Game::Common::Board::ZQVShashka/></object>)", "Man");
        engine::Object* canvas = engine::Object::make("canvas");
        canvas->add<engine::Canvas>();
        table = engine::templates::find("BoardTable")->clone(canvas)->get<ZQVGame>();
    }
    // Makes a board whose cells have their index as id, so the numbers in paths and in `told` are
    // also positions in m_cells. The cells are complete before create() runs.
    static std::shared_ptr<Rules> board(int cells) {
        auto board = std::make_shared<Rules>(cells);
        for (int i = 0; i < cells; ++i) {
            board->m_cells.push_back(std::make_shared<ZQMBoardCell>(i));
            board->m_cells.back()->m_board(board.get());
        }
        board->create();
        return board;
    }
    // The id 0 is a mere start: on the board a piece takes the number of its cell, as 2 after
    // moveShashka(1, 2).
    static ZQMShashkaPtr man(std::int32_t color = ZQMShashka::White) { return std::make_shared<ZQMShashka>(0, color); }
    /// Puts the board on the table, its cells in a row.
    ZQVBoard* show(Rules& board) {
        auto* view = ZQVBoard::board(engine::Template<ZQVBoard>("Board"), *table, *table->object().find("Here"));
        view->m_model(&board);
        for (const auto& cell : board.m_cells) {
            auto* made = ZQVBoardCell::cell(engine::Template<ZQVBoardCell>("Cell"), *view, *table);
            // Cells stand 100 apart and are 80 wide: cell 0 is at -350 and cell 2 at -150.
            made->object().transform().setPosition({100 * cell->m_id() - 350, 0, 0});
            made->m_model(cell.get());
            view->m_cells.emplace_back(made);
        }
        return view;
    }
    ZQVShashka* show(const ZQMShashkaPtr& man) {
        auto* view = ZQVShashka::shashka(engine::Template<ZQVShashka>("Man"), *table);
        // The piece hangs below its cell's view, so the model must have a cell and that cell a
        // view by now.
        view->object().setParent(&man->m_cell()->m_view()->transform());
        man->m_cell()->m_view()->m_shashkas().emplace_back(view);
        view->m_model(man.get());
        return view;
    }

    engine::WeakRef<ZQVGame> table;
};

TEST_F(Boards, PiecesKnowTheirCellAndTheirRank) {
    const auto board = this->board(3);
    const auto king = man(ZQMShashka::BlackKing), white = man();
    EXPECT_TRUE(king->m_king() && king->isBlack() && king->isKing());
    white->m_king(true);
    white->m_king(false);
    EXPECT_TRUE(white->isKing() && white->isWhite()) << "the colour says it from then on";
    board->addShashka(1, white);
    board->addShashka(1, king);
    // The piece added last stands on top and is the one that moves; the white one stays below.
    EXPECT_EQ(board->moveShashka(1, 2), king);
    EXPECT_EQ(king->m_id(), 2);
    EXPECT_EQ(board->shashka(1), white);
    // A move from an empty cell gives null and changes nothing else here.
    EXPECT_EQ(board->moveShashka(0, 2), nullptr);

    // Cell 1 now has two pieces, and clean() must part both from it.
    board->addShashka(1, king);
    board->clean();
    EXPECT_TRUE(board->cell(1)->m_shashkas.empty());
    EXPECT_TRUE(!white->m_cell() && !king->m_cell()) << "each of them has left";
}

TEST_F(Boards, TheChosenWayIsPlayedStepByStep) {
    const auto board = this->board(28);
    const auto man = this->man();
    board->addShashka(9, man);
    board->addShashka(13, this->man(ZQMShashka::Black));
    board->addShashka(22, this->man(ZQMShashka::Black));
    // The arguments are the way so far, the next cell and the cell whose piece is taken. The man
    // jumps from 9 over 13 to 18, and then from 18 over 22 to 27.
    board->pathWithDelAdd("9", 18, 13);
    board->pathWithDelAdd("9,18", 27, 22);
    board->activateShashkas();
    EXPECT_TRUE(man->m_active());

    board->stepNextShashka(9);
    EXPECT_TRUE(man->m_select() && board->cell(18)->m_active());
    // Dropping the choice leaves the ways themselves in place: the man can be chosen again.
    board->dropPath();
    EXPECT_TRUE(!man->m_select() && !board->cell(18)->m_active() && man->m_active());

    board->stepNextShashka(9);
    board->stepNextCell(27);
    EXPECT_EQ(board->told, "") << "that is not next";
    board->stepNextCell(18);
    EXPECT_TRUE(!board->cell(18)->m_active() && board->cell(27)->m_active());
    board->stepNextCell(27);
    // Steps and the finished path are reported while the player chooses, before any piece has
    // moved.
    EXPECT_EQ(board->told, "9-18; 18-27; [9,18,27]; ");
    board->stepComplete();
    EXPECT_EQ(board->cell(13)->m_shashkas.size(), 1u) << "nothing has been played yet";
    // The moves need frames. "played" comes after them, and by then both taken pieces are gone.
    ASSERT_TRUE(house.until([&] { return board->m_steps.empty(); }));
    EXPECT_EQ(board->told, "9-18; 18-27; [9,18,27]; played; ");
    EXPECT_EQ(board->shashka(27), man);
    EXPECT_TRUE(board->cell(13)->m_shashkas.empty() && board->cell(22)->m_shashkas.empty());
}

TEST_F(Boards, AStepHasTheIdOfItsOwnWay) {
    const auto board = this->board(5);
    board->pathAddWithId("1", 2, 7);
    board->pathAddWithId("1,2", 3, 8);
    // This step also leads from 2 to 3, but on a way that begins at 2. The way from 1 must report
    // 8 for it and not 9.
    board->pathAddWithId("2", 3, 9);
    // A step added without an id counts as 0, and the path ends with the id of its last step, so
    // it reports #0 as well.
    board->pathAdd("1,2,3", 4);
    board->stepNextShashka(1);
    for (const int to : {2, 3, 4}) board->stepNextCell(to);
    EXPECT_EQ(board->told, "1-2 #7; 2-3 #8; 3-4 #0; [1,2,3,4] #0; ");
}

TEST_F(Boards, ABoardPlaysOnWithoutTheOther) {
    const auto first = board(2), second = board(2);
    house.run(0.3);
    // The end of one board must not stop the steps of another. No views are shown here, so the
    // moves are also played without them.
    first->destroy();
    second->addShashka(0, man());
    second->pathAdd("0", 1);
    second->stepNextShashka(0);
    second->stepNextCell(1);
    EXPECT_TRUE(house.until([&] { return second->told.ends_with("played; "); }));
}

TEST_F(Boards, APieceGlidesToItsCell) {
    const auto board = this->board(3);
    show(*board);
    const auto man = board->addShashka(0, this->man()), other = board->addShashka(1, this->man());
    // Weak references, because the test destroys one view itself and the board's end has to take
    // the other.
    const engine::WeakRef<ZQVShashka> view = show(man), otherView = show(other);
    const auto go = [&](int from, int to) {
        board->pathAdd(std::to_string(from), to);
        board->stepNextShashka(from);
        board->stepNextCell(to);
        board->stepComplete();
    };
    go(0, 1);
    house.run(0.5);
    // Half a second into the move the piece is between the cells and its step is still in the
    // queue; after 1.3 seconds it has arrived.
    const float x = view->transform().worldPosition().x;
    EXPECT_TRUE(x > board->cell(0)->m_view()->x() && !board->m_steps.empty());
    house.run(0.8);
    auto* cell = dynamic_cast<ZQVBoardCell*>(board->cell(1)->m_view());
    EXPECT_EQ(view->object().parent(), &cell->object());
    EXPECT_EQ(cell->object().children().back(), &view->object()) << "above the one that stands there";
    EXPECT_EQ(cell->m_shashkas().size(), 2u);
    EXPECT_EQ(cell->shashka(), view.get());
    // The view belongs to the new cell now, so its place is relative to that cell and has to be
    // zero.
    EXPECT_EQ(view->transform().position(), engine::Vec3(0));
    view->moveTo(5, 5, 0.1f, 0, ZQVTweenMethod::Linear);  // no step waits for this move any more
    house.run(0.3);

    // The queue waits neither for a view that was destroyed nor for a step from an empty cell.
    go(1, 2);
    // Cell 0 has been empty since the first move, so this step has nothing to carry. The step
    // after it must still bring the other piece from 1 to 0.
    go(0, 2);
    go(1, 0);
    house.run(0.5);
    // Destroys the view while it glides, so the end of its movement can't release the step.
    view->destroy();
    EXPECT_TRUE(house.until([&] { return board->m_steps.empty(); }, 2));
    EXPECT_EQ(board->shashka(0), other);
    board->destroy();
    house.frame();
    EXPECT_TRUE(!otherView && !table->find<ZQVBoard>());
}

TEST_F(Boards, TouchesReachWhatCanBeTouched) {
    // Replaces the template that SetUp() read under this name, so show() now makes cells of type
    // Touched.
    engine::templates::read(R"(<object name="Cell" place="0 0 80 80"><Touched/></object>)", "Cell");
    const auto board = this->board(3);
    auto* view = show(*board);
    board->cell(0)->m_active(true);
    board->cell(1)->m_active(true);
    // Cell 1 could be touched for a moment, so this checks that the ability is taken away again.
    board->cell(1)->m_active(false);
    const auto tap = [&](int cell) {
        const auto at = view->m_cells[static_cast<std::size_t>(cell)]->object().transform().bounds().center();
        // Turns the middle of the cell from canvas units into those of a touch, which differ by
        // the scale of the app.
        const auto point = at / ZQApplication::app()->scale();
        table->touchesBegan(point);
        house.frame();
        table->touchesEnded(point);
        return dynamic_cast<Touched*>(view->m_cells[static_cast<std::size_t>(cell)].get())->told;
    };
    EXPECT_EQ(tap(0), "0; ");
    EXPECT_EQ(tap(1), "");
}

TEST_F(Boards, ADieRollsAndShowsItsFace) {
    auto* owner = table.get();
    const engine::Template<ZQVBoardDice> prefab("BoardDice");
    auto* first = ZQVBoardDice::dice(prefab, owner->object(), owner, nullptr, 0);
    auto* die = ZQVBoardDice::dice(prefab, owner->object(), owner, nullptr, 1);
    // Lists each skin that can be seen, so a comparison with one name also shows that the others
    // are hidden.
    const auto shown = [&] {
        std::string names;
        for (const auto& [name, skin] : die->m_skins)
            if (ZQVRectTransformAlphaExtension::getAlpha(*skin) > 0) names += name + " ";
        return names;
    };
    recorder.listen("ZQ_EVENT_ROLL_DICE_START");
    recorder.listen("ZQ_EVENT_ROLL_DICE_STOP");
    // Sets the face at once, with no events and no rolling.
    die->rollTo(4);
    EXPECT_EQ(shown(), "dice_4 ");
    EXPECT_TRUE(recorder.take().empty() && !die->isRoll());
    die->Hide();
    EXPECT_EQ(shown(), "");

    die->animationRollTo(2);
    EXPECT_EQ(shown(), "dice_anim ");
    house.run(0.3);
    // The second throw comes while the first still rolls and replaces it. Each throw reports its
    // start, but there is one stop, and the face is that of the second.
    die->animationRollTo(5);
    house.run(0.4);
    EXPECT_TRUE(die->isRoll()) << "thrown anew";
    ASSERT_TRUE(house.until([&] { return !die->isRoll(); }));
    EXPECT_EQ(shown(), "dice_5 ");
    EXPECT_EQ(recorder.take(), (std::vector<std::string>{"ZQ_EVENT_ROLL_DICE_START=0", "ZQ_EVENT_ROLL_DICE_START=0",
                                                         "ZQ_EVENT_ROLL_DICE_STOP=0"}));
    // The event carries the number given to dice() at the start, which tells this die from the
    // first.
    EXPECT_EQ(*recorder.last.as<std::int64_t>(), 1);
    first->destroy();
    house.frame();
    EXPECT_EQ(table->finds<ZQVBoardDice>().size(), 1u);
}

}  // namespace
