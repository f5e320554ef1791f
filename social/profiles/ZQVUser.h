#pragma once
#include "core/Names.h"
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "ui/ZQVScrollCell.h"

namespace engine {
class Button;
class Image;
class Text;
}  // namespace engine

class ZQVAvatar;
class ZQVFlag;
class ZQVLoader;
class ZQVProject;
class ZQVRating;
class ZQVRelation;

/// Shows a player, wherever the client lists or seats people. Given a user, it asks for missing data, fills itself and
/// stays up to date. A template may have any of the parts below. Avatar, flag and the like stand in the template, or
/// are made from their prefabs at their places.
class ZQVUser : public ZQVObject {
public:
    using OnUserButtonShortPressDelegate = std::function<void(const std::shared_ptr<ZQMUser>&)>;
    using OnUserButtonLongPressDelegate = OnUserButtonShortPressDelegate;
    using OnUserButtonTouchDelegate = OnUserButtonShortPressDelegate;

    /// Does nothing for the same user, unless `brut`. Null leaves the view waiting.
    void setUser(std::shared_ptr<ZQMUser> user, bool brut);
    /// Hides every part. Data that comes for the user shows them again.
    void reset();
    /// Shows the nick in this text of the owner's, and destroys the view's own one. Null: no nick is shown.
    void linkNick(engine::Text* label);
    engine::Text* nick() const { return m_nick; }
    void showBG(bool shown);
    /// Finds the objects for places by their usual names, to prepare templates.
    void findPlaces();

    // Called by buttons. info() and the two after it open the player's profile as a scene, or from within a modal as
    // another modal. info2(), showProfile() and onTouch2() always open a modal. The others leave it to the owner.
    void info();
    void onInfoTouch() { info(); }
    void onTouch() { info(); }
    void info2();
    /// The profile of the own player or of anybody else, as a modal.
    static void showProfile(const std::shared_ptr<ZQMUser>& user);
    void onTouch2() { info2(); }
    void shortPress();
    void m_onUserButtonShortPress() { shortPress(); }
    void longPress();

    void setUserButtonShortPressDelegate(OnUserButtonShortPressDelegate d) {
        onUserButtonShortPressDelegate = std::move(d);
    }
    void setUserButtonLongPressDelegate(OnUserButtonLongPressDelegate d) {
        onUserButtonLongPressDelegate = std::move(d);
    }
    void setTouchButtonSprites(engine::SpritePtr normal, engine::SpritePtr highlighted, engine::SpritePtr pressed,
                               engine::SpritePtr disabled);
    void turnOnButton(bool on);
    void setAvatarButtonDelegateUser(OnUserButtonTouchDelegate d);
    void setAvatarButtonDelegate(std::function<void()> d);
    void m_onAvatarButtonTouch();

    void onAwake() override;
    void onRetire() override;

    engine::WeakRef<ZQVAvatar> m_avatar;
    engine::WeakRef<ZQVFlag> m_flag;
    engine::WeakRef<ZQVRating> m_rating, m_rating2;
    engine::WeakRef<ZQVProject> m_project;
    engine::WeakRef<ZQVRelation> m_relation;
    engine::WeakRef<engine::Object> m_avatarPlace, m_flagPlace, m_ratingPlace, m_ratingPlace2, m_projectPlace,
        m_relationPlace;
    engine::Template<ZQVObject> m_avatarPrefab, m_flagPrefab, m_ratingPrefab, m_ratingPrefab2, m_projectPrefab,
        m_relationPrefab;
    engine::WeakRef<engine::Image> m_status;
    /// Whether to use the large status icons, not those for small places.
    bool m_statusStar = false;
    engine::WeakRef<engine::Text> m_nick, m_ratingLabel;
    engine::WeakRef<engine::Button> infoButton, touchButton;
    engine::WeakRef<ZQVLoader> m_load;
    /// The scene of a player's profile.
    std::string m_userInfoScreen = "ZQSUserInfo";
    /// The game whose rating is shown; 0 for the level and the overall rating.
    std::int32_t m_gameId = 0;
    std::function<void()> m_avatarButtonDelegate;
    std::shared_ptr<ZQMUser> m_user;
    OnUserButtonTouchDelegate onUserAvatarButtonTouch;
    OnUserButtonShortPressDelegate onUserButtonShortPressDelegate;
    OnUserButtonLongPressDelegate onUserButtonLongPressDelegate;

private:
    void firstinit();
    void showParts(bool shown);
    void clearStatus();
    void loadAvatar();
    void fill_view();
    void setRatings();
    void setStatus();

    bool isAboutUser(const ZQEvent& e) const;
    void onUpdate(ZQEvent& e);
    void onRatingUpdate(ZQEvent& e);
    void onAvatarDownload(ZQEvent& e);
    void onAvatarRefresh(ZQEvent& e);
    void onContact(ZQEvent& e);
    void onRelation(ZQEvent& e);
};

/// Base of the rows whose item is a player.
class ZQVUserCell : public ZQVScrollCell {
public:
    void setItem(engine::Value item) override;
    void onRetire() override;

    engine::WeakRef<ZQVUser> UserView;
};
