/*
 * Supplies a card table that needs no server: an adapter that answers with fixed values and a game
 * with little more than its seats. `readTemplates` has to run before the game's view is cloned,
 * and `show` then hands that view and the adapter to the game and starts it. What the player wants
 * ends up as text in the adapter's `told` and the game's `accepted`.
 */
#pragma once
#include "core/ZQData.h"
#include "game/adapters/IZQAdapter.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameContext.h"
#include "game/table/ZQMGameConvention.h"
#include "game/table/ZQMGamePlace.h"
#include "game/table/ZQVGame.h"
#include "models/ZQMTable.h"

/// A table without a server: writes down what the player wants.
class QuietAdapter : public ZQObject, public IZQAdapterCommon {
public:
    // Handle, room and table are the ones that PiecesAtTable gives its ZQMTable; keep them equal
    // if one side changes.
    std::string handle() const override { return "blackjack_sixdeck"; }
    std::int32_t roomId() const override { return 1; }
    std::int32_t tableId() const override { return 1007; }
    std::int32_t gameId() const override { return 54; }
    std::int32_t gameBet() const override { return 0; }
    std::int32_t gameFee() const override { return 0; }
    // The adapter knows no places, although the templates draw three seats: this is null and the
    // counts below are 0.
    std::shared_ptr<ZQMPlace> place(std::int32_t) const override { return nullptr; }
    std::int32_t placeCount() const override { return 0; }
    std::int32_t placeOccupiedCount() const override { return 0; }
    std::int32_t placeFreeCount() const override { return 0; }
    // Stays false even while a test plays, since the game answers `onIsGameRun` from its own
    // `runs`.
    bool isGameRun() const override { return false; }
    bool isRoundRun() const override { return false; }
    void gameLoaded() override {}
    void gameIntention(std::int32_t) override {}
    void gameApplyConvention(const ZQDataPtr&) override {}
    void gamePlayerEnterToPlace() override {}
    // Replaces the text, so `told` holds only the latest wish: place 2 gives "sit 2", and leaving
    // afterwards gives "drop". The overload without a place leaves it untouched.
    void gamePlayerEnterToPlace(std::int32_t place) override { told = fmt::format("sit {}", place); }
    void gameWatcherEnter() override { told = "watch"; }
    void gameTop() override {}
    void gameDrop() override { told = "drop"; }

    std::string told;
};

/// The smallest game there is: a table of three seats and nothing on it.
class TableGame : public ZQ::Game::ZQAGame {
public:
    /// The smallest template of a game's table.
    static constexpr const char* view = R"(
        <object name="TableGame" fill="0 0 0 0">
          <ZQ::Game::Common::ZQVGame m_gameLayer="layer" modalGameMenuPrefab="template:ZQVGameMenu"
              modalGameVoteExitPrefab="template:ZQVGameVoteExit" modalGameVoteBeginPrefab="template:ZQVGameVoteBegin"
              modalGameResultPrefab="template:ZQVGameResult" modalGameRoundResultPrefab="template:ZQVGameRoundResult">
            <placeWPrefabs><item value="template:Watchers_3"/></placeWPrefabs>
            <placePPrefabs><item value="template:Players_3"/></placePPrefabs>
            <placeViewPrefabs><item value="template:Seat_MY"/><item value="template:Seat_OTHER"/></placeViewPrefabs>
          </ZQ::Game::Common::ZQVGame>
          <Image color="#FFFFFF00"/>
          <PressActions down="onPointerDown" up="onPointerUp" cancel="onPointerCancel" move="onPointerMove"/>
          <object name="layer" fill="0 0 0 0"/>
        </object>)";
    // Both layouts share this text and differ in their name and the context of seat 0: "my" for a
    // player, "other" for a watcher, who has no seat of his own. The text goes through
    // `fmt::format`, so a literal brace in it would have to be doubled.
    static std::string layout(const std::string& name, const char* mine) {
        return fmt::format(R"(
        <object name="{}" fill="0 0 0 0">
          <object name="Felt" place="0 60 1000 620"><Image sprite="table/felt" touchable="false"/></object>
          <object name="Place0" anchor="bottom" place="0 460 240 240"><ZQVTemplate context="{}"/></object>
          <object name="Place1" anchor="topLeft" place="220 -520 240 240"><ZQVTemplate context="other"/></object>
          <object name="Place2" anchor="topRight" place="-220 -520 240 240"><ZQVTemplate context="other"/></object>
        </object>)",
                           name, mine);
    }
    static void readTemplates() {
        // The two layouts are the ones that the view's template names, and they are read before
        // it. The other templates it refers to, such as the seats and the dialogs, aren't made
        // here.
        engine::templates::read(layout("Players_3", "my"), "Players_3");
        engine::templates::read(layout("Watchers_3", "other"), "Watchers_3");
        engine::templates::read(view, "TableGame");
    }

    bool onIsGameRun() const override { return runs; }
    // Appends, so the order and number of calls can be checked: a game and then a round give "game
    // round ".
    void gameAccept() override { accepted += "game "; }
    void gameRoundAccept() override { accepted += "round "; }

    /// Gives the game its view, which its window would load otherwise.
    void show(engine::Object* view, IZQAdapterCommon& table) {
        // `view` is the parameter here and hides the template text of the same name. The game gets
        // its view before `rootCreate`, so that it is there when creation starts.
        m_view = view->get<ZQVGame>();
        rootCreate(&table);
    }
    bool onCreate() override {
        // Model and convention are in place before the base class goes on with creation. The game
        // and its model share one convention object.
        m_model = std::make_shared<ZQMGame>();
        m_convention = std::make_shared<ZQMGameConvention>("blackjack_sixdeck");
        m_model->m_convention = m_convention;
        return ZQAGame::onCreate();
    }
    ZQMGameContextPtr context() const {
        // Makes a new context at each call, so changes to one don't show in the next. It is loaded
        // from `m_table`, which has to be set before.
        auto made = std::make_shared<ZQMCasinoGameContext>();
        made->load(m_table, zqData("table"));
        return made;
    }

    std::shared_ptr<ZQMTable> m_table;
    // Whether a game is under way, as `onIsGameRun` reports it. A test that needs a running game
    // sets this itself.
    bool runs = false;
    std::string accepted;
};
