#pragma once
#include "ui/ZQVSceneBase.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

/// The player chooses how the client uses the screen.
class ZQSRotate : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void onRotatePadPress();
    void onRotatePhoneLandPress();
    void onRotatePhonePortPress();

    engine::WeakRef<engine::Text> m_select, m_selectPhone, m_selectPad;
    engine::WeakRef<engine::Button> m_buttonPad, m_buttonPC, m_buttonPhoneLand, m_buttonPhonePort;
};
