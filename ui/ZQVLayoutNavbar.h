#pragma once
#include "ui/ZQVLayout.h"

class ZQVNavBarBase;
class ZQVToolBarBase;

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace ZQ::Modules::Navigator {

/// Marks the strip behind the device's own status bar.
class ZQVStatusBar : public ZQVObject {};

/// Shown in place of a scene's content while the scene waits.
class ZQVWait : public ZQVObject {
public:
    /// Fills the texts, since it may be drawn before its first update.
    void onStart() override { engineUpdate(); }

    std::string m_label;
    engine::WeakRef<engine::Text> errorText, percentText;
    engine::WeakRef<engine::Object> m_progressLoading, m_progressUnpacking;
    std::int64_t lastTime = 0;

protected:
    void engineUpdate() override;
};

/// A layout with a navigation bar, the strip of the status bar and a wait view, each made from its template. Screens
/// with a cut-out get the alternative bar, if there is one.
class ZQVLayoutNavbar : public ZQVLayout {
public:
    void onConstruct() override;
    void sceneOpen() override;
    void sceneClose() override;
    void sceneLeave() override;
    void waitShow(const std::string& label) override;
    void waitHide() override;
    bool isWait() override;
    void setCaption(const std::string& text) override;
    void barButton(Button button, Change change) override;

    engine::WeakRef<engine::Object> navbarPlace, m_statusbarPlace, m_waitPlace;
    engine::WeakRef<ZQVNavBarBase> navBar;
    engine::WeakRef<ZQVObject> navbarType, navbarTypeAlt, m_statusbarType, m_waitType;
    engine::WeakRef<ZQVStatusBar> m_statusBar;
    engine::WeakRef<ZQVWait> m_waitView;

protected:
    void engineEnabled() override;
    /// Follows the size of the window.
    void engineUpdate() override;

private:
    void onCover(ZQEvent& e);
    /// Replaces the content by the wait view. Until then, a wait only blocks touches.
    void cover(bool covered);

    /// Called when the scene has stopped moving, in view or below another one.
    void stand();

    bool filled_ = false, waits_ = false, leaves_ = false;
    std::int64_t uncovered_ = -1;  // the frame in which the content was last uncovered
};

/// The same with a tool bar at the bottom.
class ZQVLayoutNavbarToolbar : public ZQVLayoutNavbar {
public:
    void onConstruct() override;
    void sceneOpen() override;
    void barButton(Button button, Change change) override;

    engine::WeakRef<engine::Object> toolbarPlace;
    engine::WeakRef<ZQVToolBarBase> toolBar;
    engine::WeakRef<ZQVObject> toolbarType, toolbarTypeAlt;
};

/// The heading of a part of a list.
class ZQVListSection : public ZQVObject {
public:
    void setCaption(const std::string& text);

    engine::WeakRef<engine::Object> subItemsPlace;
    engine::WeakRef<engine::Text> Caption;
};

}  // namespace ZQ::Modules::Navigator

using ZQ::Modules::Navigator::ZQVLayoutNavbar;
using ZQ::Modules::Navigator::ZQVLayoutNavbarToolbar;
using ZQ::Modules::Navigator::ZQVListSection;
using ZQ::Modules::Navigator::ZQVStatusBar;
using ZQ::Modules::Navigator::ZQVWait;
