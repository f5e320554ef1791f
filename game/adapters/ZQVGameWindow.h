#pragma once
#include "game/adapters/IZQVGameWindow.h"
#include "ui/ZQVObject.h"

class ZQVNavBarBase;

/// The window of every game: so far the laid table, and the way back from it.
class ZQVGameWindow : public ZQVObject, public IZQVGameWindow {
public:
    void setScene(ZQSGame* scene) override { m_scene = scene; }
    void setGameView(const engine::Template<ZQVObject>& game) override {}
    void setConventionView(const engine::Template<ZQVObject>& conv) override {}

    void prevwindow() override;
    void goToBank() override { goTo("ZQSBank"); }
    void goToMessages() override { goTo("ZQSCommunication"); }
    void goToProfile() override { goTo("ZQSProfileMy"); }
    void goToTop() override { goTo("ZQSTop"); }
    void openGameMenu() override {}
    void onHardBackButtonPress() override { prevwindow(); }

    void onWakeTry() override {}
    void onWake() override {}
    void onSleepTry() override {}
    void onSleep() override {}
    void onDisconnectTry() override {}
    void onDisconnect() override {}
    void onReconnectTry() override {}
    void onReconnect() override {}
    void OnSceneCreate() override;
    void OnSceneShowBegin() override {}
    void OnSceneHideBegin() override {}
    void OnSceneDestroy() override {}

    engine::Ref<ZQSGame> m_scene;
    engine::Ref<ZQVNavBarBase> m_navBarGame;

private:
    void goTo(const char* scene);
};
