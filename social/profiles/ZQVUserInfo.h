#pragma once
#include "social/profiles/ZQVBaseProfile.h"

class RelationButtons;
namespace engine {
class Button;
}

/// Another player's profile: who it is, and the way to the table where they sit.
class ZQVUserInfo : public ZQVBaseProfile {
public:
    void onCreate() override;
    void open() override;
    /// Follows the player to their table.
    void onPassTouch();

    engine::WeakRef<engine::Text> onlineLabel, birthdayLabel, genderLabel, countryLabel, languageLabel, locCountryLabel,
        cityLabel, passButtonLabel;
    engine::WeakRef<RelationButtons> relations;
    engine::WeakRef<engine::Button> passButton;
    engine::WeakRef<engine::Image> passIcon;

private:
    void askWhere();
    bool isSeen() const;
    void onContact(ZQEvent& e);
    void onUserCommon(ZQEvent& e);
    void onUserLocation(ZQEvent& e);

    bool located_ = false;  // whether the first request for the location has ended, even in an error
    Waiting m_passing{*this};
};
