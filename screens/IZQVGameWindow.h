#pragma once
#include "engine/Template.h"

class ZQSGame;
class ZQVObject;
namespace ZQ::Game::Common {
class IZQVGame;
class IZQVGameConvention;
}  // namespace ZQ::Game::Common

/// The window that a game is played in, as the scene around it sees it.
class IZQVGameWindow {
public:
    virtual ~IZQVGameWindow() = default;

    virtual void setScene(ZQSGame* scene) = 0;
    virtual void setGameView(const engine::Template<ZQVObject>& game) = 0;
    /// The form in which a player lays down the rules of a new table.
    virtual void setConventionView(const engine::Template<ZQVObject>& conv) = 0;

    // Calls from the game.
    /// Makes the game's table anew in the game's area, and returns it.
    virtual ZQ::Game::Common::IZQVGame* LoadGameView() = 0;
    virtual void destroyGameView() = 0;
    /// Opens the form for the rules of a new table, and returns it; null for games without one.
    virtual ZQ::Game::Common::IZQVGameConvention* LoadGameConvention() = 0;
    /// Called when the server doesn't let the player in: goes back to the room and says why.
    virtual void refused(std::int64_t error) = 0;
    virtual void goBack() = 0;
    virtual void goToTableInfo() = 0;
    virtual void goToInfo() = 0;
    virtual void SetActiveConvention(bool active) = 0;
    virtual void SetActiveBackload(bool active) = 0;
    virtual void SetActiveToolbarLobby(bool active) = 0;
    virtual void SetActiveFrontImage(bool active) = 0;
    virtual void setNavBarCaption(const std::string& text) = 0;

    // Calls from the bars' buttons and the back key.
    virtual void prevwindow() = 0;
    virtual void goToBank() = 0;
    virtual void goToMessages() = 0;
    virtual void goToProfile() = 0;
    virtual void goToTop() = 0;
    virtual void openGameMenu() = 0;
    virtual void onHardBackButtonPress() = 0;

    // Calls about changes of the session and the scene.
    virtual void onWakeTry() = 0;
    virtual void onWake() = 0;
    virtual void onSleepTry() = 0;
    virtual void onSleep() = 0;
    virtual void onDisconnectTry() = 0;
    virtual void onDisconnect() = 0;
    virtual void onReconnectTry() = 0;
    virtual void onReconnect() = 0;
    virtual void OnSceneCreate() = 0;
    virtual void OnSceneShowBegin() = 0;
    virtual void OnSceneHideBegin() = 0;
    virtual void OnSceneDestroy() = 0;
};
