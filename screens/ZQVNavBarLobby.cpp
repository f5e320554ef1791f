/*
 * Runs the navigation bar of the lobby and its variant for a game: it sends events for presses,
 * routes changes of buttons to the method for each, and shows news. The scheduled update, the
 * opening of a scene and the enabling of the bar all lead to showNotification, which picks at most
 * one of four buttons for awards, gifts and messages, then writes the counters. Flags for what to
 * notify of and which buttons are allowed steer that choice. ZQVNavBarGame has its own isRoomNews
 * and onInfoButtonPress.
 */
#include "screens/ZQVNavBarLobby.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "screens/ZQVToolBarLobby.h"
#include "session/ZQSession.h"
#include "social/chat/Drafts.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQVChat.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQNavigatorBase.h"

static const auto lobby = engine::Class<ZQVNavBarLobby>("ZQVNavBarLobby")
                              .base<ZQVNavBarBase>()
                              .optional("cashText", &ZQVNavBarLobby::cashText)
                              .optional("profileButton", &ZQVNavBarLobby::profileButton)
                              .optional("optionButton", &ZQVNavBarLobby::optionButton)
                              .optional("bankButton", &ZQVNavBarLobby::bankButton)
                              .inSomeTemplate("GiftsButton", &ZQVNavBarLobby::GiftsButton)
                              .inSomeTemplate("awardsButton", &ZQVNavBarLobby::awardsButton)
                              .inSomeTemplate("contactsButton", &ZQVNavBarLobby::contactsButton)
                              .inSomeTemplate("contactsButtonSimple", &ZQVNavBarLobby::contactsButtonSimple)
                              .inSomeTemplate("infoButton", &ZQVNavBarLobby::infoButton)
                              .field("m_screenGift", &ZQVNavBarLobby::m_screenGift)
                              .field("m_screenAward", &ZQVNavBarLobby::m_screenAward)
                              .field("m_screenProfile", &ZQVNavBarLobby::m_screenProfile)
                              .inSomeTemplate("mailText", &ZQVNavBarLobby::mailText)
                              .inSomeTemplate("awardText", &ZQVNavBarLobby::awardText)
                              .inSomeTemplate("giftText", &ZQVNavBarLobby::giftText)
                              .operation("onProfileButtonPress", &ZQVNavBarLobby::onProfileButtonPress)
                              .operation("onOptionButtonPress", &ZQVNavBarLobby::onOptionButtonPress)
                              .operation("onBankButtonPress", &ZQVNavBarLobby::onBankButtonPress)
                              .operation("onGiftsButtonPress", &ZQVNavBarLobby::onGiftsButtonPress)
                              .operation("onAwardsButtonPress", &ZQVNavBarLobby::onAwardsButtonPress)
                              .operation("onContactsButtonPress", &ZQVNavBarLobby::onContactsButtonPress)
                              .operation("onInfoButtonPress", &ZQVNavBarLobby::onInfoButtonPress)
                              .operation("onRatingButtonPress", &ZQVNavBarLobby::onRatingButtonPress);
static const auto game = engine::Class<ZQVNavBarGame>("ZQVNavBarGame").base<ZQVNavBarLobby>();

void ZQVNavBarLobby::onStart() {
    // Signed before it is scheduled, so that the handler is there for the first event.
    eventSign(eventNavbarUpdate, &ZQVNavBarLobby::onUpdate);
    eventScheduleGlobal(eventNavbarUpdate, 0, 550, 275);
    // Without a root, or with its m_rotation off, the button can't be pressed.
    if (rotateButton) rotateButton->setInteractable(ZQVRoot::current() && ZQVRoot::current()->m_rotation);
}

/// Shows the news without an animation: what came while another bar was in view has been seen there.
void ZQVNavBarLobby::engineEnabled() {
    // The bar can be enabled before the application exists, and showNotification uses the
    // application without a check.
    if (ZQApplication::app()) showNotification();
}

void ZQVNavBarLobby::sceneOpen() {
    showNotification();
    if (auto* toolBar = get<ZQVToolBarLobby>()) toolBar->onRefresh();
}

void ZQVNavBarLobby::barButton(ZQBarButtons::Button button, ZQBarButtons::Change change) {
    using Bar = ZQVNavBarLobby;
    // Rows follow the values of Button and columns those of Change, in the order hide, show,
    // disable, enable: changes[6][2] is disableBankButton. A new value in either enum needs its
    // place here, as the index isn't checked. Rows 4 and 9 both lead to the message button.
    static constexpr void (Bar::*changes[][4])() = {
        {&Bar::hideBackButton, &Bar::showBackButton, &Bar::disableBackButton, &Bar::enableBackButton},
        {&Bar::hideRotateButton, &Bar::showRotateButton, &Bar::disableRotateButton, &Bar::enableRotateButton},
        {&Bar::hideAwardButton, &Bar::showAwardButton, &Bar::disableAwardButton, &Bar::enableAwardButton},
        {&Bar::hideGiftButton, &Bar::showGiftButton, &Bar::disableGiftButton, &Bar::enableGiftButton},
        {&Bar::hideMessageButton, &Bar::showMessageButton, &Bar::disableMessageButton, &Bar::enableMessageButton},
        {&Bar::hideOptionButton, &Bar::showOptionButton, &Bar::disableOptionButton, &Bar::enableOptionButton},
        {&Bar::hideBankButton, &Bar::showBankButton, &Bar::disableBankButton, &Bar::enableBankButton},
        {&Bar::hideInfoButton, &Bar::showInfoButton, &Bar::disableInfoButton, &Bar::enableInfoButton},
        {&Bar::hideProfileButton, &Bar::showProfileButton, &Bar::disableProfileButton, &Bar::enableProfileButton},
        {&Bar::hideMessageButton, &Bar::showMessageButton, &Bar::disableMessageButton, &Bar::enableMessageButton}};
    (this->*changes[button][change])();
}

void ZQVNavBarLobby::go(const std::string& word) {
    eventSend(ZQNavigatorBase::eventNavigation, word);
}

void ZQVNavBarLobby::onInfoButtonPress() {
    go("info");
    eventSend("/event/game/info", "info");
}

// Leaves out go, so a press here sends the info event but asks for no navigation.
void ZQVNavBarGame::onInfoButtonPress() {
    eventSend("/event/game/info", "info");
}

// Accepts null, because several buttons exist only in some templates.
void ZQVNavBarLobby::enable(engine::Button* button, bool enabled) {
    if (button) button->setInteractable(enabled);
}

// The flag is set before the redraw, which reads such flags to pick a button. Where the template
// lacks the button, the flag keeps its value.
void ZQVNavBarLobby::allow(const engine::Button* button, bool& allowed, bool allow) {
    if (!button) return;
    allowed = allow;
    showNotification();
}

// Both message buttons change together, as showNotification swaps one for the other.
void ZQVNavBarLobby::disableMessageButton() {
    enable(contactsButton, false);
    enable(contactsButtonSimple, false);
}

void ZQVNavBarLobby::enableMessageButton() {
    enable(contactsButton, true);
    enable(contactsButtonSimple, true);
}

// The tool bar, where there is one, has a bank button too, and the two must agree.
void ZQVNavBarLobby::disableBankButton() {
    enable(bankButton, false);
    if (auto* toolBar = get<ZQVToolBarLobby>()) toolBar->disableBankButton();
}

void ZQVNavBarLobby::enableBankButton() {
    enable(bankButton, true);
    if (auto* toolBar = get<ZQVToolBarLobby>()) toolBar->enableBankButton();
}

// Only sets the flag; the button appears when a later showNotification finds messages. A missing
// or disabled button leaves the flag alone.
void ZQVNavBarLobby::turnOnMessageNotification() {
    if (contactsButton && contactsButton->interactable()) m_needMailNotify = true;
}

void ZQVNavBarLobby::SetCash(std::int64_t cash) {
    EntranceAnimation::countUp(cashText, cash);
}

void ZQVNavBarLobby::onUpdate(ZQEvent&) {
    const auto* contact = ZQApplication::app()->contact();
    // A bar out of view is skipped, so that no animation is spent unseen. engineEnabled catches up
    // when the bar returns.
    if (object().activeInTree() && contact && contact->isOpen()) showNotification(true);
}

/// Also true while a text that the player sent to the lobby's room has come back, and waits there as a draft.
bool ZQVNavBarLobby::isRoomNews() const {
    const auto* app = ZQApplication::app();
    // The contact is used unchecked here, since showNotification returns early without one.
    return app->contact()->m_gameMessages ||
           Drafts::all().waits(Drafts::conversation(app->session()->id(), Drafts::room(ZQVChat::lobby)));
}

// At a table only the game's messages count, not drafts for the lobby's room.
bool ZQVNavBarGame::isRoomNews() const {
    return ZQApplication::app()->contact()->m_gameMessages;
}

// With `seen`, which onUpdate passes as true, a counter that has risen pops in.
void ZQVNavBarLobby::showNotification(bool seen) {
    const auto* contact = ZQApplication::app()->contact();
    if (!contact) return;
    const bool said = isRoomNews();
    engine::Button* shown = nullptr;
    // The order is the rank: awards, then gifts, then messages. Each needs its notify flag, some
    // news and an allowed button. With both awards and gifts waiting, awardsButton wins; if it
    // isn't allowed, GiftsButton takes the place.
    if (m_needAwardNotify && contact->hasAwards() && m_awardsButtonActive)
        shown = awardsButton;
    else if (m_needGiftNotify && contact->hasGifts() && m_giftsButtonActive)
        shown = GiftsButton;
    else if (m_needMailNotify && (contact->hasMessages() || said) && m_contactsButtonActive)
        shown = contactsButton;
    // Also reached when the button chosen above is null because the template lacks it. The plain
    // contacts button then stands in.
    if (!shown && m_contactsButtonActive) {
        shown = contactsButtonSimple;
        enable(shown, true);
    }
    // Hides the other buttons in the same pass. If `shown` is still null, none of the four stays
    // visible.
    for (const engine::Button* button :
         {awardsButton.get(), GiftsButton.get(), contactsButton.get(), contactsButtonSimple.get()})
        setActive(button, button == shown);

    const auto count = [seen](engine::Text* label, std::size_t number) {
        if (!label) return;
        // The label is the only record of the last number, so it is read before it is overwritten.
        // From "2" to 3 counts as more; from "3" to 3 or 2 doesn't.
        const bool more = seen && ZQCommon::stringToInt(label->text()) < static_cast<std::int64_t>(number);
        label->setText(std::to_string(number));
        // Moves what surrounds the label, not the label alone, so the label must have a parent.
        if (more) EntranceAnimation::popIn(*label->object().parent(), 2);
    };
    // `said` adds one for the room, however much was written there: 4 messages and room news give
    // 5. The counters are written whichever button was chosen.
    count(mailText, contact->hasMessagesCt() + said);
    count(awardText, contact->m_receiveAward.size());
    count(giftText, contact->m_receiveGift.size());
}
