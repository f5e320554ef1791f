/*
 * Shows the choice of how the client uses the screen. Creation sets the texts, and each of the
 * three press operations hands its own number to the current root, which does the rest; the scene
 * keeps no choice itself.
 */
#include "screens/ZQSRotate.h"

#include "app/ZQVRoot.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "ui/Labels.h"

static const auto declaration = engine::Class<ZQSRotate>("ZQSRotate")
                                    .base<ZQVSceneBase>()
                                    .field("m_select", &ZQSRotate::m_select)
                                    .field("m_selectPhone", &ZQSRotate::m_selectPhone)
                                    .field("m_selectPad", &ZQSRotate::m_selectPad)
                                    .field("m_buttonPad", &ZQSRotate::m_buttonPad)
                                    .optional("m_buttonPC", &ZQSRotate::m_buttonPC)
                                    .field("m_buttonPhoneLand", &ZQSRotate::m_buttonPhoneLand)
                                    .field("m_buttonPhonePort", &ZQSRotate::m_buttonPhonePort)
                                    .operation("onRotatePadPress", &ZQSRotate::onRotatePadPress)
                                    .operation("onRotatePhoneLandPress", &ZQSRotate::onRotatePhoneLandPress)
                                    .operation("onRotatePhonePortPress", &ZQSRotate::onRotatePhonePortPress);

// The caption and labels are set once, at creation, from localization keys.
void ZQSRotate::OnZQSceneCreate() {
    setCaption(localizable("enter.titleRotate"));
    setTexts(
        {{m_select, "enter.rotateSelect"}, {m_selectPhone, "enter.rotatePhone"}, {m_selectPad, "enter.rotatePad"}});
}

// The three handlers differ only in the number: 1 here, 2 and 3 in the next two. Each must agree
// with what onRotateTouch expects.
void ZQSRotate::onRotatePadPress() {
    ZQVRoot::current()->onRotateTouch(1);
}
void ZQSRotate::onRotatePhoneLandPress() {
    ZQVRoot::current()->onRotateTouch(2);
}
void ZQSRotate::onRotatePhonePortPress() {
    ZQVRoot::current()->onRotateTouch(3);
}
