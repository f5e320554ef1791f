/*
 * Runs the button sheets on top of the modal base. Waking arms a flag and calls create(), and the
 * next update spends that flag on onFirstUpdate(). Presses come in through the operations
 * registered by name and go on to whatever handlers are stored in the delegates; an empty delegate
 * ignores its press. The back key and the close button both end in close().
 */
#include "ui/ZQVPickerBase.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "ui/ZQVModalManager.h"

static const auto picker = engine::Class<ZQVPickerBase>("ZQVPickerBase")
                               .base<ZQVModal>()
                               .inSomeTemplate("m_body", &ZQVPickerBase::m_body)
                               .operation("onClosePress", &ZQVPickerBase::onClosePress);
static const auto two = engine::Class<ZQVPicker2Buttons>("ZQVPicker2Buttons")
                            .base<ZQVPickerBase>()
                            .inSomeTemplate("Button1Label", &ZQVPicker2Buttons::Button1Label)
                            .inSomeTemplate("Button2Label", &ZQVPicker2Buttons::Button2Label)
                            .operation("onButton1Touch", &ZQVPicker2Buttons::onButton1Touch)
                            .operation("onButton2Touch", &ZQVPicker2Buttons::onButton2Touch);
static const auto four = engine::Class<ZQVPicker4Buttons>("ZQVPicker4Buttons")
                             .base<ZQVPicker2Buttons>()
                             .inSomeTemplate("Button3Label", &ZQVPicker4Buttons::Button3Label)
                             .inSomeTemplate("Button4Label", &ZQVPicker4Buttons::Button4Label)
                             .operation("onButton3Touch", &ZQVPicker4Buttons::onButton3Touch)
                             .operation("onButton4Touch", &ZQVPicker4Buttons::onButton4Touch);

void ZQVPickerBase::onAwake() {
    // Armed on each awake, so a picker that awakes again also fills itself again.
    m_firstUpdate = true;
    create();
}

void ZQVPickerBase::onFrame() {
    // The flag is cleared before the hook runs, so a nested onFrame() can't run the hook twice.
    if (std::exchange(m_firstUpdate, false)) onFirstUpdate();
}

void ZQVPickerBase::close() {
    // Hides by type, not by instance, and does nothing without a manager.
    if (auto* manager = m_modalManager.get()) manager->modalHide<ZQVPickerBase>(true);
}

void ZQVPicker2Buttons::setButton1Label(const std::string& text) {
    setText(Button1Label, text);
}
void ZQVPicker2Buttons::setButton2Label(const std::string& text) {
    setText(Button2Label, text);
}
void ZQVPicker4Buttons::setButton3Label(const std::string& text) {
    setText(Button3Label, text);
}
void ZQVPicker4Buttons::setButton4Label(const std::string& text) {
    setText(Button4Label, text);
}
