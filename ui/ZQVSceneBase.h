#pragma once
#include "ui/ZQBarButtons.h"
#include "ui/ZQVObject.h"

namespace ZQ::Modules::Navigator {

class ZQNavigatorBase;
class ZQVLayout;

/// Names the template of a scene's layout. Lies beside the scene's own class in the scene's template.
class ZQVSceneLayout : public engine::Component {
public:
    engine::WeakRef<engine::Object> m_layout;
};

/// Base of every screen. The navigator makes it from its template, puts it into its layout and leads it through its
/// life: created once, opened and shown whenever it comes to the top, hidden and closed when it is covered, destroyed
/// once. Every step may open or close scenes, this one too.
class ZQVSceneBase : public ZQVObject, public ZQBarButtons {
public:
    using ZQVObject::onAwake;
    void onAwake(ZQVObject& o) override;
    /// Whether a template has what a scene needs.
    static bool isScene(const ZQVObject* prefab);
    /// Creates its layout and puts both into the navigator's place. False if that was done before.
    bool construct(ZQNavigatorBase& navigator, const std::string& name, engine::Value context);

    // The steps of its life. Each calls its hook.
    void ZQSceneCreate();
    void ZQSceneOpen();
    void ZQSceneShowBegin();
    void ZQSceneShowEnd();
    void ZQSceneHideBegin();
    void ZQSceneHideEnd();
    void ZQSceneClose();
    void ZQSceneDestroy();
    virtual void onConstruct() {}
    virtual void OnZQSceneCreate() {}
    virtual void OnZQSceneOpen() {}
    virtual void OnZQSceneClose() {}
    virtual void OnZQSceneShowBegin() {}
    virtual void OnZQSceneShowEnd() {}
    virtual void OnZQSceneHideBegin() {}
    virtual void OnZQSceneHideEnd() {}
    virtual void OnZQSceneDestroy() {}

    bool isCreated() const { return m_created; }
    bool isOpened() const { return m_opened; }
    /// Whether the player sees it, or is about to.
    bool isInView() const;
    /// Whether a step back that reveals this scene goes on to the one below.
    bool isNeedsRemove() const { return m_needsRemove; }
    void removeFromNavigator() { m_needsRemove = true; }
    ZQVSceneBase* prevScene() const;
    /// The handle of the game that is chosen or played here; empty elsewhere.
    virtual std::string gameHandle() const { return {}; }

    // Called when this happens to the session or the application while the scene is on top.
    void sleepTry() { onSleepTry(); }
    void sleep() { onSleep(); }
    void wakeTry() { onWakeTry(); }
    void wake() { onWake(); }
    void disconnectTry() { onDisconnectTry(); }
    void disconnect() { onDisconnect(); }
    void reconnectTry() { onReconnectTry(); }
    void reconnect() { onReconnect(); }
    void appWake() { onAppWake(); }
    void appSleep() { onAppSleep(); }
    virtual void onSleepTry() {}
    virtual void onSleep() {}
    virtual void onWakeTry() {}
    virtual void onWake() {}
    virtual void onDisconnectTry() {}
    virtual void onDisconnect() {}
    virtual void onReconnectTry() {}
    virtual void onReconnect() {}
    virtual void onAppWake() {}
    virtual void onAppSleep() {}
    void onScreenEvent(ZQEvent& e);
    /// Called when the screen has changed. The size is in the client's own units.
    virtual void onScreen(float screenWidth, float screenHeight) {}

    // The bars' buttons and the back key.
    virtual void backButtonPress() { onNavbarBackButtonPress(); }
    virtual void messageButtonPress() { onNavbarMessageButtonPress(); }
    virtual void bankButtonPress() { onNavbarBankButtonPress(); }
    virtual void topButtonPress() { onNavbarTopButtonPress(); }
    virtual void profileButtonPress() { onNavbarProfileButtonPress(); }
    virtual void infoButtonPress() { onNavbarInfoButtonPress(); }
    virtual void hardBackButtonPress() { onHardBackButtonPress(); }
    virtual void onHardBackButtonPress();
    virtual void onNavbarProfileButtonPress();
    virtual void onNavbarTopButtonPress();
    virtual void onNavbarBackButtonPress();
    virtual void onNavbarBankButtonPress();
    virtual void onNavbarAwardButtonPress();
    virtual void onNavbarGiftButtonPress();
    virtual void onNavbarMessageButtonPress();
    virtual void onNavbarInfoButtonPress();
    virtual void onNavbarOption1ButtonPress() {}
    virtual void onToolbarBankButtonPress();
    virtual void onToolbarProfileButtonPress();
    virtual void onToolbarInfoButtonPress();

    virtual void turnOnAwardNotification() {}
    virtual void turnOffAwardNotification() {}
    virtual void turnOnGiftNotification() {}
    virtual void turnOffGiftNotification() {}
    virtual void turnOnMessageNotification() {}
    virtual void turnOffMessageNotification() {}
    virtual void setCaption(const std::string& text);
    void barButton(Button button, Change change) override;

    engine::WeakRef<ZQNavigatorBase> m_navigator;
    engine::WeakRef<ZQVLayout> m_layout;
    bool m_created = false, m_opened = false, m_showing = false, m_hiding = false;
    /// The topic that the help scenes show: the general one, unless the open hook sets another.
    std::string m_help;
    bool m_needsRemove = false;

private:
    void step(const char* name) const;
    bool onTop() const;
    bool destroyed_ = false;
};

}  // namespace ZQ::Modules::Navigator

using ZQ::Modules::Navigator::ZQVSceneBase;
using ZQ::Modules::Navigator::ZQVSceneLayout;
