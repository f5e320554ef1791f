#pragma once
#include "core/Names.h"
#include "screens/IZQVGameWindow.h"
#include "ui/ZQVObject.h"

class IZQAdapter;
class ZQVNavBarBase;

namespace engine {
class Text;
}

/// The window of every game. It asks the lobby for a seat, creates the adapter that joins the table, and has an area
/// each for the loading screen, the form for a new table's rules, and the table. The adapter lives as long as the
/// visit, also while other scenes cover the table.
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
    // This window has no toolbar and no front image.
    void SetActiveToolbarLobby(bool active) override {}
    void SetActiveFrontImage(bool active) override {}

    void setNavBarCaption(const std::string& text) override;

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

    /// Whether the visit is over: the lobby has been notified, or ended the visit itself.
    bool m_isLeave = false;
    std::shared_ptr<IZQAdapter> m_adapter;
    engine::WeakRef<engine::Object> m_backload, m_convention, m_game, m_conventionPlace, m_gamePlace;
    engine::WeakRef<engine::Text> m_loading;
    /// The bars over the table, the form and the loading screen.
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

    /// Whether the connection was lost and came back, or the client slept or stood still, while another scene covered
    /// the table.
    bool missed_ = false;
};
