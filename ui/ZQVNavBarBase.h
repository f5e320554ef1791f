#pragma once
#include "ui/ZQBarButtons.h"
#include "ui/ZQVObject.h"

namespace engine {
class Button;
class Image;
class Text;
}  // namespace engine

/// The navigation bar on top of a scene: a caption, back and rotate. Any part may be missing.
class ZQVNavBarBase : public ZQVObject {
public:
    virtual void sceneOpen() {}
    virtual void sceneClose() {}
    virtual void hideBackButton();
    virtual void showBackButton();
    virtual void hideRotateButton();
    virtual void showRotateButton();
    virtual void disableBackButton();
    virtual void enableBackButton();
    virtual void disableRotateButton();
    virtual void enableRotateButton();
    virtual void setCaption(const std::string& text);
    virtual void onBackButtonPress();
    virtual void onRotateButtonPress();

    /// Changes a button, as scenes ask for it. This bar never shows a hidden button again.
    virtual void barButton(ZQBarButtons::Button button, ZQBarButtons::Change change);

    engine::WeakRef<engine::Text> caption;
    engine::WeakRef<engine::Button> backButton;
    engine::WeakRef<engine::Image> backButtonIcon;
    engine::WeakRef<engine::Button> rotateButton;
};

/// The tool bar at the bottom of a scene.
class ZQVToolBarBase : public ZQVObject {
public:
    /// Called when the scene opens. `navbar` is the bar at its top.
    virtual void sceneOpen(ZQVNavBarBase* navbar) {}
    virtual void barButton(ZQBarButtons::Button button, ZQBarButtons::Change change) {}
};
