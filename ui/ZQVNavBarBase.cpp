/*
 * Works the parts of a navigation bar and turns its presses into events, so that the bar needs no
 * knowledge of the scene it belongs to. The navigator receives those events and passes "back" to
 * the top scene or opens the rotate scene. In the other direction, scenes change the buttons
 * through barButton(), which hands over to the virtual methods for each button.
 */
#include "ui/ZQVNavBarBase.h"

#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "ui/ZQNavigatorBase.h"

static const auto navbar = engine::Class<ZQVNavBarBase>("ZQVNavBarBase")
                               .base<ZQVObject>()
                               .inSomeTemplate("caption", &ZQVNavBarBase::caption)
                               .inSomeTemplate("backButton", &ZQVNavBarBase::backButton)
                               .inSomeTemplate("backButtonIcon", &ZQVNavBarBase::backButtonIcon)
                               .optional("rotateButton", &ZQVNavBarBase::rotateButton)
                               .operation("onBackButtonPress", &ZQVNavBarBase::onBackButtonPress)
                               .operation("onRotateButtonPress", &ZQVNavBarBase::onRotateButtonPress);
static const auto toolbar = engine::Class<ZQVToolBarBase>("ZQVToolBarBase").base<ZQVObject>();

// Either part may be null. The icon stays white and only its opacity changes, from 1 to 0.5 when
// disabled.
static void enable(engine::Button* button, engine::Image* icon, bool enabled) {
    if (button) button->setInteractable(enabled);
    if (icon) icon->setColor({1, 1, 1, enabled ? 1 : 0.5f});
}

void ZQVNavBarBase::hideBackButton() {
    setActive(backButton, false);
}
void ZQVNavBarBase::showBackButton() {
    setActive(backButton, true);
}
void ZQVNavBarBase::hideRotateButton() {
    setActive(rotateButton, false);
}
void ZQVNavBarBase::showRotateButton() {
    setActive(rotateButton, true);
}
void ZQVNavBarBase::disableBackButton() {
    enable(backButton, backButtonIcon, false);
}
void ZQVNavBarBase::enableBackButton() {
    enable(backButton, backButtonIcon, true);
}
void ZQVNavBarBase::disableRotateButton() {
    // The rotate button has no separate icon to fade.
    enable(rotateButton, nullptr, false);
}
void ZQVNavBarBase::enableRotateButton() {
    enable(rotateButton, nullptr, true);
}

void ZQVNavBarBase::setCaption(const std::string& text) {
    if (caption) caption->setText(text);
}

void ZQVNavBarBase::onBackButtonPress() {
    eventSend(ZQNavigatorBase::eventNavbar, "back");
}

void ZQVNavBarBase::onRotateButtonPress() {
    // Sent as navigation, not as a navbar event like "back": the navigator answers this word
    // itself by opening a scene.
    eventSend(ZQNavigatorBase::eventNavigation, "rotate");
}

// Goes through the virtual methods, so a bar that overrides one of them also changes what scenes
// get from here. Enabling makes a button usable but doesn't make a hidden one visible; that takes
// a call to its show method. Other buttons and changes are ignored.
void ZQVNavBarBase::barButton(ZQBarButtons::Button button, ZQBarButtons::Change change) {
    using Bar = ZQBarButtons;
    if (button == Bar::Back) {
        if (change == Bar::Hide) hideBackButton();
        if (change == Bar::Disable) disableBackButton();
        if (change == Bar::Enable) enableBackButton();
    } else if (button == Bar::Rotate) {
        if (change == Bar::Hide) hideRotateButton();
        if (change == Bar::Disable) disableRotateButton();
        if (change == Bar::Enable) enableRotateButton();
    }
}
