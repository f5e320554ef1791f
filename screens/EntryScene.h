#pragma once
#include "ui/ZQVSceneBase.h"

namespace engine {
class Text;
}

/// Base of the scenes before the lobby: back as long as there is a way back, help and rules. They only start the
/// session; the navigator leads on from what becomes of it.
class EntryScene : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    /// Not in the open hook: who is sent back while the lobby still slides in finds the scene open.
    void OnZQSceneShowBegin() override;
    /// Goes only where the bar's button would.
    void onHardBackButtonPress() override {
        if (mayLeave_) ZQVSceneBase::onHardBackButtonPress();
    }
    void barButton(Button button, Change change) override;
    void onNavbarInfoButtonPress() override { onInfoButtonPress(); }
    void onToolbarInfoButtonPress() override { onInfoButtonPress(); }
    void onInfoButtonPress();
    void onRulesButtonPress();

protected:
    /// Nobody leaves while the session works; whoever comes back finds the button again.
    void stayWhile(bool started) {
        if (started) disableBackButton();
    }
    void offerBack();
    void writeVersion(engine::Text* label) const;

private:
    /// A ban sends the player here with the session still open, which would refuse every logon.
    void endVisit();
    bool mayLeave_ = true;
};
