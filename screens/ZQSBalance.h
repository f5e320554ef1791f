#pragma once
#include "ui/ZQVSceneBase.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

/// There is not enough money for what the player wants: to be let to any table, or to the one that the scene is about.
/// Leads to the bank, and is skipped on the way back from there. It goes by itself once he has enough, for chips that
/// he had at a table come back a moment after him.
class ZQSBalance : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void onTopUpButtonPress();

    engine::WeakRef<engine::Button> TopUpButton;
    engine::WeakRef<engine::Text> TopUpButtonLabel, WebViewLabel, CommentLabel;

private:
    void leaveWithEnough();
};

/// What the balance is for.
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
