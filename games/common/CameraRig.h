#pragma once
#include "app/ZQApplication.h"
#include "games/common/SceneOnly.h"

/// What the player looks at: the table while he bets, what decides while the game goes on. Phones and other machines
/// have a rig each, with a view for either.
template <class Own>
class CameraRig : public SceneOnly<Own> {
public:
    static void Spin() { show(1); }
    static void Bet() { show(0); }

    engine::WeakRef<engine::Object> desktopCameras, mobileCameras;
    /// The one in use.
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
