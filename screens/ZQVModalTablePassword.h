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

    engine::WeakRef<engine::Text> titleLabel;
    engine::WeakRef<engine::TextInput> PasswordInputField;
    engine::WeakRef<engine::Text> PasswordPlaceHolder;
    engine::WeakRef<engine::Button> joinButton, cancelButton;
    engine::WeakRef<engine::Text> joinButtonLabel, cancelButtonLabel;
    onJoinPressDelegateType onJoinPressDelegate;
    onCancelPressDelegateType onCancelPressDeledate;
    std::shared_ptr<ZQMTable> m_table;

private:
    void close();
};
