#pragma once

namespace ZQ::Modules::Navigator {

/// The buttons of the bars around a scene and what can be done to them. The scene asks its layout, the layout its bars;
/// a bar that lacks a button ignores the request. Most bars never show a hidden back or rotate button again.
class ZQBarButtons {
public:
    enum Button { Back, Rotate, Award, Gift, Message, Option, Bank, Info, Profile, Contacts };
    enum Change { Hide, Show, Disable, Enable };

    virtual ~ZQBarButtons() = default;
    virtual void barButton(Button button, Change change) = 0;

    void hideBackButton() { barButton(Back, Hide); }
    void showBackButton() { barButton(Back, Show); }
    void enableBackButton() { barButton(Back, Enable); }
    void disableBackButton() { barButton(Back, Disable); }
    void hideRotateButton() { barButton(Rotate, Hide); }
    void showRotateButton() { barButton(Rotate, Show); }
    void enableRotateButton() { barButton(Rotate, Enable); }
    void disableRotateButton() { barButton(Rotate, Disable); }
    void hideAwardButton() { barButton(Award, Hide); }
    void showAwardButton() { barButton(Award, Show); }
    void hideGiftButton() { barButton(Gift, Hide); }
    void showGiftButton() { barButton(Gift, Show); }
    void hideMessageButton() { barButton(Message, Hide); }
    void showMessageButton() { barButton(Message, Show); }
    void hideOptionButton() { barButton(Option, Hide); }
    void showOptionButton() { barButton(Option, Show); }
    void enableBankButton() { barButton(Bank, Enable); }
    void disableBankButton() { barButton(Bank, Disable); }
    void enableInfoButton() { barButton(Info, Enable); }
    void disableInfoButton() { barButton(Info, Disable); }
    void enableProfileButton() { barButton(Profile, Enable); }
    void disableProfileButton() { barButton(Profile, Disable); }
    void enableContactsButton() { barButton(Contacts, Enable); }
    void disableContactsButton() { barButton(Contacts, Disable); }
};

}  // namespace ZQ::Modules::Navigator

using ZQ::Modules::Navigator::ZQBarButtons;
