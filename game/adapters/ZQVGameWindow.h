#pragma once
#include "core/Names.h"
#include "screens/IZQVGameWindow.h"
#include "ui/ZQVObject.h"

class IZQAdapter;
class ZQVNavBarBase;

namespace engine {
class Text;
}

/// The window of every game. It asks the lobby for a seat, makes the adapter that joins the table, and gives the game
/// its places: a picture while it loads, the form for a new table's rules, and the table. The adapter lives as long as
/// the visit, also while other scenes cover the table.
class ZQVGameWindow : public ZQVObject, public IZQVGameWindow {
public:
    void onStart() override;
    void onRetire() override;

    void setScene(ZQSGame* scene) override { m_scene = scene; }
    void setGameView(const engine::Template<ZQVObject>& game) override { m_gameViewPrefab = game; }
    void setConventionView(const engine::Template<ZQVObject>& conv) override { m_gameConventionPrefab = conv; }

    ZQ::Game::Common::IZQVGame* LoadGameView() override;
    void destroyGameView() override;
    ZQ::Game::Common::IZQVGameConvention* LoadGameConvention() override;
    void refused(std::int64_t error) override;
    void goBack() override;
    void goToTableInfo() override;
    void goToInfo() override;
    void SetActiveConvention(bool active) override;
    void SetActiveBackload(bool active) override;
    void SetActiveGame(bool active);
    // Nothing here covers the table or lies below it.
    void SetActiveToolbarLobby(bool active) override {}
    void SetActiveFrontImage(bool active) override {}
    void setNavBarCaption(const std::string& text) override;

    bool isAtRest() const override;

    void prevwindow() override;
    void goToBank() override;
    void goToMessages() override;
    void goToProfile() override;
    void goToTop() override;
    void openGameMenu() override;
    void onHardBackButtonPress() override { prevwindow(); }

    void onWakeTry() override {}
    void onWake() override;
    void onSleepTry() override;
    void onSleep() override {}
    void onDisconnectTry() override { onSleepTry(); }
    void onDisconnect() override {}
    void onReconnectTry() override {}
    void onReconnect() override { onWake(); }
    void OnSceneCreate() override { m_isLeave = false; }
    void OnSceneShowBegin() override;
    void OnSceneHideBegin() override;
    void OnSceneDestroy() override { end(); }

    /// The table of the game on screen.
    static inline std::shared_ptr<ZQMTable> table;

    /// The visit is over: the lobby knows, or said so itself.
    bool m_isLeave = false;
    std::shared_ptr<IZQAdapter> m_adapter;
    engine::WeakRef<engine::Object> m_backload, m_convention, m_game, m_conventionPlace, m_gamePlace;
    engine::WeakRef<engine::Text> m_loading;
    /// Over each of the three.
    std::vector<engine::WeakRef<ZQVNavBarBase>> m_navBars;
    engine::Template<ZQVObject> m_gameViewPrefab, m_gameConventionPrefab;
    engine::WeakRef<ZQ::Game::Common::IZQVGame> m_gameView;
    engine::WeakRef<engine::Object> m_gameViewGO;
    std::string m_screenProfile = "ZQSProfileMy";
    engine::WeakRef<ZQSGame> m_scene;

private:
    enum class Seat { Join, Quick, Create };
    void goTo(const char* scene);
    bool onTop() const;
    void askForSeat();
    void onTableJoin(ZQEvent& e) { seatAnswered(e, Seat::Join); }
    void onTableQuick(ZQEvent& e) { seatAnswered(e, Seat::Quick); }
    void onTableCreate(ZQEvent& e) { seatAnswered(e, Seat::Create); }
    void seatAnswered(ZQEvent& e, Seat seat);
    void createGame(Seat seat);
    void seatRefused(Seat seat);
    void onTableDrop(ZQEvent& e);
    void onReconnected(ZQEvent& e);
    void leave();
    void end();

    /// While another scene covered the table the line broke and came back, or the client stood still.
    bool missed_ = false;
};
