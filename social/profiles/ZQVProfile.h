#pragma once
#include "core/ZQCommon.h"
#include "social/profiles/OwnProfile.h"

namespace engine {
class Button;
}

/// The own profile with all that can be set: what others see is saved by a button, what concerns this device at once.
class ZQVProfile : public OwnProfile {
public:
    void onAwake() override;
    void onCreate() override;
    void onBirthdayTouch();
    void onBirthdayChange(const std::string& text, const std::string& month, const std::string& day,
                          const std::string& year);
    void onTyped(const std::string&) { changed(); }
    void onSaveTouch();
    /// onBalanceTouch() opens the bank, onBalanceColorTouch() explains what chips are for.
    void onBalanceTouch();
    void onBalanceColorTouch();
    void onColorChange(std::int32_t color);
    void onArtChange(std::int32_t art);
    void onGameOptionChange(bool on);
    void onRememberMeChange(bool on);
    void onExitTouch();

    /// The interface's colours and patterns, with their names.
    static ZQCommon::Names colors();
    static ZQCommon::Names arts();
    // Return the name for this key, or else that for key 0; empty if there is neither.
    static std::string colorById(std::int32_t id);
    static std::string artById(std::int32_t id);

    engine::WeakRef<engine::Text> balanceLabel, birthdayLabel, saveCaptionLabel;
    engine::WeakRef<engine::Button> saveButton;
    engine::WeakRef<ZQVToggle> rememberToggle, gameOptionToggle;
    engine::WeakRef<ZQVDropdown> colorDropdown, artDropdown;
    /// Shown only to players of the ordinary status. Our templates lack it: a player who has just bought a status would
    /// miss their colours.
    engine::WeakRef<engine::Object> themeBlock;

protected:
    void changed() override { showSave(); }
    void fill() override;

private:
    void showSave();
    void showBalance();
    void onBalance(ZQEvent&) { showBalance(); }
    void rememberMe(bool remember);
};
