#pragma once
#include "core/Names.h"
#include "engine/Template.h"
#include "ui/ZQVNavBarBase.h"

class ZQVAvatar;
class ZQVFlag;
class ZQVNavBarLobby;
class ZQVRating;

/// The logged-on player, in the lobby and around it: avatar, flag, name, level, status and money, kept up to date.
/// While m_balanceFromGame is set, the money is what the game reports. Any part may be missing.
class ZQVToolBarLobby : public ZQVToolBarBase {
public:
    void onAwake() override;
    void sceneOpen(ZQVNavBarBase* navbar) override;
    void barButton(ZQBarButtons::Button button, ZQBarButtons::Change change) override;

    virtual void onProfileButtonPress() { go(m_screenProfile); }
    virtual void onBankButtonPress() { goToBank("bank"); }
    virtual void onInfoButtonPress() { go("info"); }
    virtual void onRatingButtonPress() { go("rating"); }
    virtual void onRichButtonPress() { goToBank("bank"); }
    virtual void onStatusButtonPress() { goToBank("status"); }
    virtual void onUpdateInfo(ZQEvent& e);
    virtual void disableBankButton() { allowBank(false); }
    virtual void enableBankButton() { allowBank(true); }
    virtual void onRefresh();

    std::string GetNickname() const;
    void SetNickname(const std::string& nick);
    std::string GetCash() const;
    /// `cash` is in hundredths of a chip; a negative value shows nothing. The navigation bar shows the same.
    void SetCash(std::int64_t cash);
    void SetRating(const std::string& rating, const std::string& a);
    /// Shows how good the player is at this game; 0 for all games.
    void SetRatingStar(std::int32_t gameId);
    void SetStatus();
    /// Money has no rating of its own.
    void SetMoneyRating(std::int32_t) {}

    engine::WeakRef<engine::Object> AvatarPlace, FlagPlace, RatingPlace;
    engine::WeakRef<engine::Text> nickText, cashText, statusText, ratingText, ratingText2, buttonText;
    engine::WeakRef<engine::Button> profileButton, bankButton, bankButton2;
    /// The badge, and the frame around the picture, which may be the profile button itself.
    engine::WeakRef<engine::Image> statusImage, statusFrame;
    engine::Template<ZQVObject> AvatarPrefab, FlagPrefab, RatingPrefab;
    engine::WeakRef<ZQVAvatar> m_avatar;
    engine::WeakRef<ZQVFlag> m_flag;
    engine::WeakRef<ZQVRating> m_rating;
    std::shared_ptr<ZQMUser> m_userMe;
    bool m_bankDisabled = false, m_balanceFromGame = false;
    std::string m_screenProfile;
    /// The set of status frames, in the names of sprites. One letter or none stands for the usual set.
    std::string m_statusPrefix;
    engine::WeakRef<ZQVNavBarLobby> m_myNavbar;

protected:
    void engineEnabled() override;
    void engineDisabled() override { eventUnsignAll(); }

private:
    void go(const std::string& word);
    void goToBank(const std::string& word);
    void allowBank(bool allowed);
    void showPlayer();
    void showLevel();
    void loadAvatar();
    void showAvatar();
    void onBalance(ZQEvent& e);
    void onBalanceGame(ZQEvent& e);
    void onBalanceGameStart(ZQEvent& e) { m_balanceFromGame = true; }
    void onBalanceGameEnd(ZQEvent& e) { m_balanceFromGame = false; }
    void onLevel(ZQEvent& e) { showLevel(); }
    void onStatus(ZQEvent& e) { SetStatus(); }
    void onAvatarDownload(ZQEvent& e);
};
