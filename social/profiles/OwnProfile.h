#pragma once
#include "engine/Sprite.h"
#include "social/profiles/ProfileSaver.h"
#include "social/profiles/ZQVBaseProfile.h"

class ZQVDropdown;
class ZQVToggle;
namespace engine {
class Object;
class TextInput;
}  // namespace engine

/// Changes the own account: name, password, gender, language, country and picture. Derived classes decide when a change
/// is saved. Until then it stays in the form, and the account's values fill only the rest.
class OwnProfile : public ZQVBaseProfile {
public:
    void onCreate() override;
    /// Loads what was changed elsewhere meanwhile. Own changes that are not saved yet stay.
    void open() override;

    void onAwake() override;
    void onGenderChange(std::int32_t option) { choose(m_genderId, option + 1); }
    void onLanguageChange(std::int32_t option) { choose(m_languageId, option); }
    void onCountryChange(std::int32_t option);
    void onSoundsChange(bool on);
    virtual void onNickEnd(const std::string&);
    virtual void onPasswordEnd(const std::string&) { end("password"); }
    // In templates without lists to choose from a press opens a picker.
    virtual void onGenderTouch();
    void onLanguageTouch();
    void onCountryTouch();

    // The picture: a new one from the camera or the gallery, or a quarter turn of the own one.
    void onTakeTouch();
    void take();
    void upload();
    void onRotateTouch();

    engine::WeakRef<engine::Text> loginLabel, versionLabel;
    /// The chosen values; countryGeoLabel tells where the server sees the player.
    engine::WeakRef<engine::Text> genderLabel, languageLabel, countryLabel, countryGeoLabel;
    engine::WeakRef<engine::Text> qrcodeLabel;
    engine::WeakRef<engine::TextInput> nickInput, passwordInput;
    engine::WeakRef<ZQVDropdown> genderDropdown, languageDropdown, countryDropdown;
    engine::WeakRef<ZQVToggle> soundToggle;
    engine::WeakRef<engine::Object> rotateButton;

protected:
    /// Called when a value may have changed, also when the form is filled.
    virtual void changed() = 0;
    /// The player's changes that are not saved yet.
    ProfileSaver::Values changes() const;
    /// Called when the player leaves the input of this value.
    void end(const char* value);
    /// The input of this value; null for a value that is chosen from a list.
    engine::TextInput* line(const std::string& value) const;
    virtual void fill();
    void save(const ProfileSaver::Values& changes);
    void engineUpdate() override;

    std::string m_birthday;
    std::int32_t m_genderId = 0, m_languageId = 0, m_countryId = 0;
    /// The values that the form was filled with, or has sent to be saved since. What differs from them was changed by
    /// the player.
    ProfileSaver::Values filled_;
    Waiting m_saving{*this};

private:
    std::string loginLine() const;
    ProfileSaver::Values form() const;
    ProfileSaver::Values account() const;
    void choose(std::int32_t& id, std::int32_t chosen);
    void showChoices();
    void onGenderPicked(const std::string&, const std::string& id);
    void onLanguagePicked(const std::string&, const std::string& id);
    void onCountryPicked(const std::string&, const std::string& id);
    void onProfileLoad(ZQEvent& e);
    void onSaved(ZQEvent& e);
    void waitForSaving();
    void onAvatarChange(ZQEvent& e);
    void onAvatarRefresh(ZQEvent& e);
    void onStatus(ZQEvent&) { showMarks(); }
    void onSessionOpen(ZQEvent& e);
    void pick(void (*from)());
    void forgetPick();
    void onImagePicked(ZQEvent& e);
    void onFileOpenAvatar(ZQEvent& e);
    void onImageNotPicked(ZQEvent& e);
    void waitForPicture();
    void showRotate();
    void send(const engine::TexturePtr& picture);
    void onAvatarDownloaded(ZQEvent& e);
    void onAvatarUploaded(ZQEvent& e);
    void buildAvatar();
    void onBuildAvatarToken(ZQEvent& e);

    /// Waits for a new picture. While turns_ is set, the current one has to come first, to be turned.
    Waiting m_picture{*this};
    bool turns_ = false;
};

/// The own profile over a table or a list: every change is saved at once.
class ZQVMiniProfile : public OwnProfile {
public:
    /// Chooses the next gender.
    void onGenderTouch() override { onGenderChange(m_genderId % 3); }
    void onNickEnd(const std::string&) override { leave("nick"); }
    void onPasswordEnd(const std::string&) override { leave("password"); }

protected:
    void changed() override;

private:
    void leave(const char* value);
};
