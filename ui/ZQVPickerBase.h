#pragma once
#include "ui/ZQVModal.h"

/// Base of the sheets from which the player picks a value or an action. Closing one closes all that are open.
class ZQVPickerBase : public ZQVModal {
public:
    void onAwake() override;
    void onHardBackButtonPress() override { close(); }
    void onClosePress() { close(); }
    /// Called once, in the first frame. Fill the picker here.
    virtual void onFirstUpdate() {}
    virtual void close();
    void onFrame();

    engine::WeakRef<engine::Object> m_body;
    bool m_firstUpdate = false;

protected:
    void engineUpdate() override { onFrame(); }
};

/// Two buttons with texts. They leave the picker open: their handlers decide when to close it.
class ZQVPicker2Buttons : public ZQVPickerBase {
public:
    using OnButtonTouch = std::function<void()>;
    void setButton1Label(const std::string& text);
    void setButton2Label(const std::string& text);
    void onButton1Touch() { touch(onButton1TouchDelegat); }
    void onButton2Touch() { touch(onButton2TouchDelegat); }

    OnButtonTouch onButton1TouchDelegat, onButton2TouchDelegat;
    engine::WeakRef<engine::Text> Button1Label, Button2Label;

protected:
    /// Takes a copy of the handler, since its own call may replace it.
    static void touch(OnButtonTouch handler) {
        if (handler) handler();
    }
};

class ZQVPicker4Buttons : public ZQVPicker2Buttons {
public:
    void setButton3Label(const std::string& text);
    void setButton4Label(const std::string& text);
    void onButton3Touch() { touch(onButton3TouchDelegat); }
    void onButton4Touch() { touch(onButton4TouchDelegat); }

    OnButtonTouch onButton3TouchDelegat, onButton4TouchDelegat;
    engine::WeakRef<engine::Text> Button3Label, Button4Label;
};
