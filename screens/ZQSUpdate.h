#pragma once
#include "ui/ZQVSceneBase.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

/// Says that this version is too old for the server, and leads to the new one.
class ZQSUpdate : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void onButtonDown() { openUpdateUrl(); }
    void openUpdateUrl();

    engine::WeakRef<engine::Text> captionLabel, contextLabel, footerLabel, updateButtonLine1Label,
        updateButtonLine2Label;
    engine::WeakRef<engine::Button> closeButton;
};
