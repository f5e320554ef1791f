#pragma once
#include "app/ZQApplication.h"
#include "games/common/SceneOnly.h"

/// Switches between two views of a table: one for betting, and one of the part that decides the game, such as the
/// wheel. Phones and other devices have a rig each, with both views.
template <class Own>
class CameraRig : public SceneOnly<Own> {
public:
    static void Spin() { show(1); }
    static void Bet() { show(0); }

    engine::WeakRef<engine::Object> desktopCameras, mobileCameras;
    /// The rig in use.
    engine::WeakRef<engine::Object> cameras;

protected:
    void engineStart() override {
        SceneOnly<Own>::engineStart();
        const auto* app = ZQApplication::app();
        const bool mobile = app->platformIsAndroid() || app->platformIsIos();
        desktopCameras->setActive(!mobile);
        mobileCameras->setActive(mobile);
        cameras = mobile ? mobileCameras : desktopCameras;
    }
    virtual void onShow() {}

private:
    static void show(std::size_t view) {
        CameraRig* rig = SceneOnly<Own>::getInstance();
        if (!rig || !rig->cameras) return;
        rig->onShow();
        const auto views = rig->cameras->children();
        for (std::size_t i = 0; i < 2 && i < views.size(); ++i) views[i]->setActive(i == view);
    }
};
