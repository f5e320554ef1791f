#pragma once
#include "ui/ZQVSceneBase.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

/// There is not enough money for what the player wants; leads to the bank, and is skipped on the way back from there.
class ZQSBalance : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void onTopUpButtonPress();

    engine::Ref<engine::Button> TopUpButton;
    engine::Ref<engine::Text> TopUpButtonLabel, WebViewLabel, CommentLabel;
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

    engine::Ref<engine::Text> HeaderLabel;
};
