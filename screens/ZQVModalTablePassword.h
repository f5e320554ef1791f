#pragma once
#include "core/Names.h"
#include "ui/ZQVModal.h"

namespace engine {
class TextInput;
}

/// Asks for the password of a private table before the player goes there. The table keeps it, encoded for the join.
class ZQVModalTablePassword : public ZQVModal {
public:
    using onJoinPressDelegateType = std::function<void(const std::shared_ptr<ZQMTable>&)>;
    using onCancelPressDelegateType = std::function<void()>;
    using ZQVModal::onAwake;

    void onAwake() override;
    void onStart() override;
    void onHardBackButtonPress() override { onCancelPress(); }
    void onJoinPress();
    void onCancelPress();
    void onPasswordEditChange();
    void onPasswordEditEnd();

    engine::Ref<engine::Text> titleLabel;
    engine::Ref<engine::TextInput> PasswordInputField;
    engine::Ref<engine::Text> PasswordPlaceHolder;
    engine::Ref<engine::Button> joinButton, cancelButton;
    engine::Ref<engine::Text> joinButtonLabel, cancelButtonLabel;
    onJoinPressDelegateType onJoinPressDelegate;
    onCancelPressDelegateType onCancelPressDeledate;
    std::shared_ptr<ZQMTable> m_table;

private:
    void close();
};
