#pragma once
#include "engine/Button.h"
#include "engine/Parts.h"
#include "ui/ZQVNavBarBase.h"

/// The navigation bar of the lobby and of most scenes reached from it. The navigator passes its presses, as words, to
/// the scene on top. One place on it shows the latest news: awards, else gifts, else messages, else the plain way to
/// the player's contacts. Any part may be missing.
class ZQVNavBarLobby : public ZQVNavBarBase {
public:
    /// The event of the one timer that keeps the news of all bars up to date.
    static constexpr const char* eventNavbarUpdate = "/event/navbar/update";

    void onStart() override;
    void sceneOpen() override;
    void barButton(ZQBarButtons::Button button, ZQBarButtons::Change change) override;

    virtual void onProfileButtonPress() { go(m_screenProfile); }
    virtual void onOptionButtonPress() { go("option1"); }
    virtual void onBankButtonPress() { go("bank"); }
    virtual void onGiftsButtonPress() { go(m_screenGift); }
    virtual void onAwardsButtonPress() { go(m_screenAward); }
    virtual void onContactsButtonPress() { go("contact"); }
    virtual void onInfoButtonPress();
    virtual void onRatingButtonPress() { go("rating"); }

    virtual void hideOptionButton() { engine::setActive(optionButton, false); }
    virtual void showOptionButton() { engine::setActive(optionButton, true); }
    virtual void disableOptionButton() { enable(optionButton, false); }
    virtual void enableOptionButton() { enable(optionButton, true); }
    virtual void hideProfileButton() { engine::setActive(profileButton, false); }
    virtual void showProfileButton() { engine::setActive(profileButton, true); }
    virtual void disableProfileButton() { enable(profileButton, false); }
    virtual void enableProfileButton() { enable(profileButton, true); }
    // The buttons for gifts, awards and messages show only while there is news. Hidden ones stay hidden even then.
    virtual void hideGiftButton() { allow(GiftsButton, m_giftsButtonActive, false); }
    virtual void showGiftButton() { allow(GiftsButton, m_giftsButtonActive, true); }
    virtual void disableGiftButton() { enable(GiftsButton, false); }
    virtual void enableGiftButton() { enable(GiftsButton, true); }
    virtual void hideMessageButton() { allow(contactsButton, m_contactsButtonActive, false); }
    virtual void showMessageButton() { allow(contactsButton, m_contactsButtonActive, true); }
    virtual void disableMessageButton();
    virtual void enableMessageButton();
    virtual void hideAwardButton() { allow(awardsButton, m_awardsButtonActive, false); }
    virtual void showAwardButton() { allow(awardsButton, m_awardsButtonActive, true); }
    virtual void disableAwardButton() { enable(awardsButton, false); }
    virtual void enableAwardButton() { enable(awardsButton, true); }
    virtual void hideBankButton() { engine::setActive(bankButton, false); }
    virtual void showBankButton() { engine::setActive(bankButton, true); }
    virtual void disableBankButton();
    virtual void enableBankButton();
    virtual void hideInfoButton() { engine::setActive(infoButton, false); }
    virtual void showInfoButton() { engine::setActive(infoButton, true); }
    virtual void disableInfoButton() { enable(infoButton, false); }
    virtual void enableInfoButton() { enable(infoButton, true); }

    virtual void turnOnAwardNotification() { m_needAwardNotify = true; }
    virtual void turnOnGiftNotification() { m_needGiftNotify = true; }
    virtual void turnOffAwardNotification() { m_needAwardNotify = false; }
    virtual void turnOffGiftNotification() { m_needGiftNotify = false; }
    virtual void turnOffMessageNotification() { m_needMailNotify = false; }
    void turnOnMessageNotification();

    /// `cash` is in hundredths of a chip; a negative value shows nothing.
    void SetCash(std::int64_t cash);
    /// `seen`: the player has seen the bar with its old numbers, so that higher ones pop in.
    void showNotification(bool seen = false);

    engine::WeakRef<engine::Text> cashText;
    engine::WeakRef<engine::Button> profileButton, optionButton, bankButton, GiftsButton, awardsButton;
    /// Both lead to the contacts: the first while there are unread messages, the second when there are none.
    engine::WeakRef<engine::Button> contactsButton, contactsButtonSimple;
    engine::WeakRef<engine::Button> infoButton;
    bool m_needGiftNotify = true, m_needAwardNotify = true, m_needMailNotify = true;
    /// The words of three buttons, which differ between bars.
    std::string m_screenGift, m_screenAward, m_screenProfile;
    engine::WeakRef<engine::Text> mailText, awardText, giftText;
    bool m_giftsButtonActive = true, m_awardsButtonActive = true, m_contactsButtonActive = true;

protected:
    void engineEnabled() override;
    /// Whether there is something new in the chat room that the button leads to.
    virtual bool isRoomNews() const;

private:
    void go(const std::string& word);
    void onUpdate(ZQEvent& e);
    void allow(const engine::Button* button, bool& allowed, bool allow);
    static void enable(engine::Button* button, bool enabled);
};

/// The navigation bar over a game. Its help button opens the game's own menu.
class ZQVNavBarGame : public ZQVNavBarLobby {
public:
    void onInfoButtonPress() override;

protected:
    bool isRoomNews() const override;
};
