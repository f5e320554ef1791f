#pragma once
#include "ui/ZQVSceneBase.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

/// Says that there is not enough money for what the player wants: any table, or the one that is the scene's context.
/// Leads to the bank, and is skipped on the way back from there. It closes by itself once the player has enough, since
/// chips from a table arrive a moment after the player has left it.
class ZQSBalance : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void onTopUpButtonPress();

    engine::WeakRef<engine::Button> TopUpButton;
    engine::WeakRef<engine::Text> TopUpButtonLabel, WebViewLabel, CommentLabel;

private:
    void leaveWithEnough();
};

/// Explains what the balance is for.
class ZQSBalanceStatus : public ZQSBalance {
public:
    void OnZQSceneCreate() override;
};

/// Welcomes a new player.
class ZQSHello : public ZQSBalance {
public:
    void OnZQSceneCreate() override;

    engine::WeakRef<engine::Text> HeaderLabel;
};
