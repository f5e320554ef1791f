#pragma once
#include "ui/ZQVSceneBase.h"

namespace engine {
class Text;
}

/// Base of the scenes before the lobby, with a way back if there is one, help and rules. They only start the session;
/// the navigator leads on, depending on how that ends.
class EntryScene : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    /// Not in OnZQSceneOpen(): a player who is sent back while the lobby still slides in finds the scene open already.
    void OnZQSceneShowBegin() override;
    /// Goes back only where the bar's back button would.
    void onHardBackButtonPress() override {
        if (mayLeave_) ZQVSceneBase::onHardBackButtonPress();
    }
    void barButton(Button button, Change change) override;
    void onNavbarInfoButtonPress() override { onInfoButtonPress(); }
    void onToolbarInfoButtonPress() override { onInfoButtonPress(); }
    void onInfoButtonPress();
    void onRulesButtonPress();

protected:
    /// Disables the back button if a session was started. The scene enables it again when it is next shown.
    void stayWhile(bool started) {
        if (started) disableBackButton();
    }
    void offerBack();
    void writeVersion(engine::Text* label) const;

private:
    /// Closes a session that is still open, as after a ban: it would refuse every logon.
    void endVisit();
    bool mayLeave_ = true;
};
