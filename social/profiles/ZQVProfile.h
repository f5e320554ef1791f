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
    /// To the bank, and to what chips are for.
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
    // The one whose key is this number, else 0; nothing when there is neither.
    static std::string colorById(std::int32_t id);
    static std::string artById(std::int32_t id);

    engine::WeakRef<engine::Text> balanceLabel, birthdayLabel, saveCaptionLabel;
    engine::WeakRef<engine::Button> saveButton;
    engine::WeakRef<ZQVToggle> rememberToggle, gameOptionToggle;
    engine::WeakRef<ZQVDropdown> colorDropdown, artDropdown;
    /// What players of a higher status don't choose. Ours choose all: who has just bought one would miss his colours.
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
