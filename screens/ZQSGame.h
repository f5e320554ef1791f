#pragma once
#include "core/Names.h"
#include "ui/ZQVSceneBase.h"

class IZQVGameWindow;

/// A game table. Its context is the table or the path of one. The game's own window stands in it, and is notified of
/// everything that happens around it.
class ZQSGame : public ZQVSceneBase {
public:
    std::string gameHandle() const override;
    void OnZQSceneCreate() override;
    void OnZQSceneShowBegin() override;
    void OnZQSceneHideBegin() override;
    void OnZQSceneDestroy() override;

    void onSleepTry() override;
    void onSleep() override;
    void onWakeTry() override;
    void onWake() override;
    void onDisconnectTry() override;
    void onDisconnect() override;
    void onReconnectTry() override;
    void onReconnect() override;

    void onHardBackButtonPress() override;
    void onNavbarProfileButtonPress() override;
    void onNavbarTopButtonPress() override;
    void onNavbarBackButtonPress() override;
    void onNavbarBankButtonPress() override;
    void onNavbarMessageButtonPress() override;
    void onNavbarInfoButtonPress() override;

    /// Null in a scene that has already led elsewhere, because its game cannot be played.
    engine::WeakRef<IZQVGameWindow> gameWindow;
    std::shared_ptr<ZQMTable> m_table;

private:
    void notify(void (IZQVGameWindow::*operation)());
};
