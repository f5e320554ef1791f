/*
 * Puts a bare table with a hand and a field into a running client, and logs as text what its
 * pieces are asked to do. Touches go straight to the table's touch methods, which lead to the
 * overridden handlers, and these add to `told`. `drag`, `tap` and `at` let a second pass at the
 * end or the start, so that movements have time to finish before a test looks.
 */
#pragma once
#include "engine/Class.h"
#include "game/table/PieceView.h"
#include "screens/ZQVNavigator.h"
#include "tests/support/Online.h"
#include "tests/support/TableGame.h"
#include "ui/ZQVSceneBase.h"

using ZQ::Game::Common::PieceView;
using ZQ::Game::Common::PileView;

/// Writes down what the player does with the pieces.
struct PieceTable : ZQVGame {
    // The request is logged before `offer` runs, for piece 7 as "places 7; ". The result is true
    // only if no `offer` is set.
    bool setAvailablePlaces(std::int32_t piece) override {
        told += fmt::format("places {}; ", piece);
        if (offer) offer(piece);
        return !offer;
    }
    bool onSwipe(ZQVActiveObject* obj, int direction) override {
        return note(fmt::format("swipe {} {}; ", idOf(obj), direction));
    }
    bool onDrag(ZQVActiveObject* obj, std::int32_t place, ZQVActiveObject*) override {
        return note(fmt::format("drag {} to {}; ", idOf(obj), place));
    }
    bool onClick(ZQVActiveObject* obj) override {
        // The text is written before `click` runs, so the callback can already read it.
        note(fmt::format("click {}; ", idOf(obj)));
        if (click) click();
        return true;
    }
    bool note(const std::string& what) {
        told += what;
        return true;
    }
    // The object must be a PieceView that holds a piece; neither the cast nor the piece is
    // checked.
    static std::int32_t idOf(ZQVActiveObject* obj) { return dynamic_cast<PieceView*>(obj)->piece()->m_id(); }
    std::string told;
    /// Offers places for a piece. If it isn't set, the player flicks or taps the piece.
    std::function<void(std::int32_t piece)> offer;
    /// Called for a piece that was tapped.
    std::function<void()> click;
};
// Makes the class known to templates, so that the tag `PieceTable` below can create it. As an
// inline variable it exists once, even if several sources include this header.
inline const auto pieceTable = engine::Class<PieceTable>("PieceTable").base<ZQVGame>();

/// A table in play with places for a hand and a field.
struct PiecesAtTable : Player {
    void SetUp() override {
        // The scene that the table goes into exists only after the player has logged on. If that
        // fails, setup stops here with `table` and `game` still null.
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        engine::templates::read(R"xml(
            <object name="PieceTable" place="0 0 1000 1000">
              <PieceTable m_gameLayer="layer"/>
              <object name="layer" fill="0 0 0 0">
                <object name="Hand" place="0 -300 600 300"><object name="card" place="0 0 60 90"/></object>
                <object name="Field" place="0 100 600 300"><object name="card" place="0 0 60 90"/>
                  <object name="card (1)" place="100.7 -40.2 60 90"/></object>
              </object>
            </object>)xml",
                                "PieceTable");
        scene = &ZQApplication::app()->navigator()->LastSceneInStack()->object();
        table = engine::templates::find("PieceTable")->clone(scene)->get<PieceTable>();
        game = std::make_shared<TableGame>();
        // The table's data and `runs` are set before `show`, which starts the game at once.
        game->m_table = std::make_shared<ZQMTable>("blackjack_sixdeck", 1, 1007);
        game->runs = true;
        game->show(&table->object(), adapter);
        house.frame();
    }
    void TearDown() override {
        // The game ends before its view is destroyed. The checks cover a setup that stopped early,
        // and the weak reference also covers a table that is already gone.
        if (game) game->rootDestroy();
        if (table) table->object().destroyNow();
        house.frame();
    }
    engine::Object& rectangle(const char* name) { return *table->object().find(name); }
    // Rounds to whole units, so a place of 100.7 and -40.2 reads "101 -40".
    std::string at(const PileView& pile, std::size_t piece) {
        house.run(1);
        const auto place = pile.pieces()[piece]->transform().position();
        return fmt::format("{} {}", std::round(place.x), std::round(place.y));
    }
    /// The middle of a piece, in the units of drag() and tap().
    engine::Vec2 middle(const engine::Component& piece) {
        return piece.transform().bounds().center() / ZQApplication::app()->scale();
    }
    void drag(engine::Vec2 from, engine::Vec2 way) {
        table->touchesBegan(from);
        // Moves in five equal parts with a frame before each: a way of 100 gives 20, 40, 60, 80
        // and 100. One more frame passes before the finger lifts at the end point.
        for (int i = 1; i <= 5; ++i) {
            house.frame();
            table->touchesMoved(from + way * (static_cast<float>(i) / 5));
        }
        house.frame();
        table->touchesEnded(from + way);
        house.run(1);
    }
    void tap(engine::Vec2 point) {
        table->touchesBegan(point);
        house.frame();
        table->touchesEnded(point);
        house.run(1);
    }

    // Declared before `game`, which is given its address, and therefore destroyed after it.
    QuietAdapter adapter;
    engine::Object* scene = nullptr;
    engine::WeakRef<PieceTable> table;
    std::shared_ptr<TableGame> game;
};
