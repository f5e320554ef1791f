#pragma once
#include "core/Names.h"
#include "ui/ZQVSceneBase.h"

namespace engine {
class Button;
class Image;
class Text;
class TextInput;
}  // namespace engine

/// Asks for a private table's password, as a screen. It leads on to the table, and can say that the table is gone.
class ZQSTablePassword : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void onEnterTouch();
    void onPasswordEditChange(std::string pass);
    void onPasswordEditEnd(std::string pass);
    void onTopUpTouch();
    void zombie();

    engine::WeakRef<engine::TextInput> PasswordInputField;
    engine::WeakRef<engine::Text> PasswordPlaceHolder;
    engine::WeakRef<engine::Button> JoinButton;
    engine::WeakRef<engine::Text> TextLabel;
    engine::WeakRef<engine::Image> ZombiePicture;
    engine::WeakRef<engine::Text> ZombieLabel;
    std::shared_ptr<ZQMTable> m_table;
};
