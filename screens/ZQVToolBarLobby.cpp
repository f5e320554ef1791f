/*
 * Shows the logged-on player in a bar and turns presses on its buttons into navigation events.
 * onAwake makes the avatar, flag and rating views and blanks the texts; engineEnabled takes the
 * current player, subscribes to changes and fills the bar, while disabling it drops the
 * subscriptions. Later events redraw single parts from m_userMe and the session. The money has two
 * sources: the session's balance, and the game's reports, which take over while m_balanceFromGame
 * is set.
 */
#include "screens/ZQVToolBarLobby.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavBarLobby.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQImage.h"
#include "services/ZQVSpriteStorage.h"
#include "session/ZQSession.h"
#include "social/profiles/StatusLook.h"
#include "social/profiles/ZQVAvatar.h"
#include "social/profiles/ZQVRating.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQVFlag.h"

// m_avatar, m_flag and m_rating are not bound here, since onAwake makes them from their prefabs.
static const auto declaration = engine::Class<ZQVToolBarLobby>("ZQVToolBarLobby")
                                    .base<ZQVToolBarBase>()
                                    .inSomeTemplate("AvatarPlace", &ZQVToolBarLobby::AvatarPlace)
                                    .optional("FlagPlace", &ZQVToolBarLobby::FlagPlace)
                                    .inSomeTemplate("RatingPlace", &ZQVToolBarLobby::RatingPlace)
                                    .inSomeTemplate("nickText", &ZQVToolBarLobby::nickText)
                                    .inSomeTemplate("cashText", &ZQVToolBarLobby::cashText)
                                    .optional("statusText", &ZQVToolBarLobby::statusText)
                                    .inSomeTemplate("ratingText", &ZQVToolBarLobby::ratingText)
                                    .optional("ratingText2", &ZQVToolBarLobby::ratingText2)
                                    .optional("buttonText", &ZQVToolBarLobby::buttonText)
                                    .inSomeTemplate("profileButton", &ZQVToolBarLobby::profileButton)
                                    .inSomeTemplate("bankButton", &ZQVToolBarLobby::bankButton)
                                    .optional("bankButton2", &ZQVToolBarLobby::bankButton2)
                                    .optional("statusImage", &ZQVToolBarLobby::statusImage)
                                    .inSomeTemplate("statusFrame", &ZQVToolBarLobby::statusFrame)
                                    .inSomeTemplate("AvatarPrefab", &ZQVToolBarLobby::AvatarPrefab)
                                    .optional("FlagPrefab", &ZQVToolBarLobby::FlagPrefab)
                                    .inSomeTemplate("RatingPrefab", &ZQVToolBarLobby::RatingPrefab)
                                    .field("m_screenProfile", &ZQVToolBarLobby::m_screenProfile)
                                    .field("m_statusPrefix", &ZQVToolBarLobby::m_statusPrefix)
                                    .optional("m_myNavbar", &ZQVToolBarLobby::m_myNavbar)
                                    .operation("onProfileButtonPress", &ZQVToolBarLobby::onProfileButtonPress)
                                    .operation("onBankButtonPress", &ZQVToolBarLobby::onBankButtonPress)
                                    .operation("onInfoButtonPress", &ZQVToolBarLobby::onInfoButtonPress)
                                    .operation("onRatingButtonPress", &ZQVToolBarLobby::onRatingButtonPress)
                                    .operation("onRichButtonPress", &ZQVToolBarLobby::onRichButtonPress)
                                    .operation("onStatusButtonPress", &ZQVToolBarLobby::onStatusButtonPress);

// A result of 0 makes SetRatingStar show the overall rating instead of that of one game.
static std::int32_t currentGame() {
    return ZQConfig::gameId(ZQApplication::app()->navigator()->isGameRoom());
}

static std::string read(const engine::Text* label) {
    return label ? label->text() : "";
}

/// Without a sprite the image gets transparent.
static void showSprite(engine::Image* image, engine::SpritePtr sprite) {
    if (!image) return;
    // The colour is set first because the sprite is moved away on the next line and could no
    // longer be tested.
    image->setColor({1, 1, 1, sprite ? 1.0f : 0.0f});
    image->setSprite(std::move(sprite));
}

void ZQVToolBarLobby::onAwake() {
    const auto make = []<class View>(engine::WeakRef<View>& view, engine::Object* place,
                                     const engine::Template<ZQVObject>& prefab) {
        // Makes a view only if there is none yet and the layout has both a place and a prefab for
        // it. The type to make follows from the reference passed in.
        if (!view && place && prefab) view = prefab->instantiate<View>(place);
    };
    make(m_avatar, AvatarPlace, AvatarPrefab);
    make(m_flag, FlagPlace, FlagPrefab);
    make(m_rating, RatingPlace, RatingPrefab);
    // Hidden until SetRatingStar has values to show.
    if (m_rating) m_rating->hide();
    m_userMe = ZQMUser::zqMe();
    SetNickname("");
    SetCash(-1);
    SetRating("", "");
    setText(statusText, "");
    setText(buttonText, localizable("bank.buttonBuy"));
}

// Runs each time the bar is enabled. Without a logon it hides the three views and subscribes to
// nothing, so no handler runs without a player.
void ZQVToolBarLobby::engineEnabled() {
    const bool known = ZQApplication::app()->session()->isLogon();
    for (ZQVObject* view : std::initializer_list<ZQVObject*>{m_avatar, m_flag, m_rating})
        if (view) known ? view->show() : view->hide();
    if (!known) return;
    // Taken again, since the player stored in onAwake may date from before the logon. It must be
    // set before the subscriptions below, as some of the event names come from it.
    m_userMe = ZQMUser::zqMe();
    eventSign(ZQSession::eventBalanceUpdate, &ZQVToolBarLobby::onBalance);
    eventSign("ZQ_EVENT_BALANCE_GAME_START", &ZQVToolBarLobby::onBalanceGameStart);
    eventSign("ZQ_EVENT_BALANCE_GAME_END", &ZQVToolBarLobby::onBalanceGameEnd);
    eventSign("ZQ_EVENT_BALANCE_GAME", &ZQVToolBarLobby::onBalanceGame);
    eventSign(ZQSession::eventRatingUpdate, &ZQVToolBarLobby::onLevel);
    eventSign(m_userMe->eventRating(), &ZQVToolBarLobby::onLevel);
    eventSign(ZQSession::eventStatusUpdate, &ZQVToolBarLobby::onStatus);
    eventSign(ZQSession::eventProfileSave, &ZQVToolBarLobby::onUpdateInfo);
    eventSign(ZQSession::eventProfileUpdate, &ZQVToolBarLobby::onUpdateInfo);
    eventSign(ZQSession::eventAvatarRefresh, &ZQVToolBarLobby::onUpdateInfo);
    eventSign(m_userMe->eventAvatarUploaded(), &ZQVToolBarLobby::onAvatarDownload);
    showPlayer();
    // A picture that is already loaded is used as it is; otherwise a download starts.
    if (m_userMe->m_avatarImage() && m_userMe->m_avatarImage()->image())
        showAvatar();
    else
        loadAvatar();
}

// A bar of another type gives null here, and SetCash then looks for one itself. The flag has to be
// dropped before onRefresh, which leaves the money alone while it is set.
void ZQVToolBarLobby::sceneOpen(ZQVNavBarBase* navbar) {
    m_myNavbar = dynamic_cast<ZQVNavBarLobby*>(navbar);
    m_balanceFromGame = false;  // the game's table has slid out
    onRefresh();
}

// Only disabling the bank has an effect; other buttons and changes are ignored.
void ZQVToolBarLobby::barButton(ZQBarButtons::Button button, ZQBarButtons::Change change) {
    if (button == ZQBarButtons::Bank && change == ZQBarButtons::Disable) disableBankButton();
}

void ZQVToolBarLobby::go(const std::string& word) {
    eventSend(ZQNavigatorBase::eventNavigation, word);
}

// The flag is tested here as well because not every way to the bank is one of the two buttons that
// allowBank switches off: the status button, for example, also comes through here.
void ZQVToolBarLobby::goToBank(const std::string& word) {
    if (!m_bankDisabled) go(word);
}

void ZQVToolBarLobby::allowBank(bool allowed) {
    m_bankDisabled = !allowed;
    for (engine::Button* button : {bankButton.get(), bankButton2.get()})
        if (button) button->setInteractable(allowed);
}

// Needs m_userMe to be set. The status, the rating stars and the money are drawn through
// onRefresh.
void ZQVToolBarLobby::showPlayer() {
    SetNickname(m_userMe->m_nick());
    showLevel();
    onRefresh();
    if (m_flag) m_flag->setFlag(m_userMe->m_countryGeo());
}

void ZQVToolBarLobby::showLevel() {
    SetRating(localizable("profile.profile_level1"), std::to_string(m_userMe->m_level()));
}

void ZQVToolBarLobby::onRefresh() {
    if (!m_userMe) return;  // a layout without a place for the bar never shows it
    SetStatus();
    SetRatingStar(currentGame());
    // While the game reports the money, the session's balance must not replace it.
    if (!m_balanceFromGame) SetCash(ZQApplication::app()->session()->m_balance);
}

// A change to the profile may include the picture, so the avatar is fetched again even if one is
// loaded.
void ZQVToolBarLobby::onUpdateInfo(ZQEvent& e) {
    logMsg(e.m_name);
    showPlayer();
    loadAvatar();
}

void ZQVToolBarLobby::loadAvatar() {
    if (!m_avatar) return;
    // Signed before the download is started, so that an answer that comes at once is not missed.
    eventSign(m_userMe->eventAvatarDownloaded(), &ZQVToolBarLobby::onAvatarDownload);
    m_avatar->showIndicator();
    m_userMe->avatarDownload();
}

void ZQVToolBarLobby::showAvatar() {
    const auto& image = m_userMe->m_avatarImage();
    // With no picture the view is given null, which takes away the one set before.
    if (m_avatar) m_avatar->setImage(image ? image->image() : nullptr);
}

// Serves finished downloads and uploads alike. The download event is withdrawn here and signed
// again by the next loadAvatar, while the upload event stays signed until the bar is disabled.
void ZQVToolBarLobby::onAvatarDownload(ZQEvent& e) {
    eventUnsign(m_userMe->eventAvatarDownloaded(), &ZQVToolBarLobby::onAvatarDownload);
    if (e.isOk())
        showAvatar();
    else if (m_avatar)
        m_avatar->setImage(nullptr);
}

void ZQVToolBarLobby::onBalance(ZQEvent&) {
    if (!m_balanceFromGame) SetCash(ZQApplication::app()->session()->m_balance);
}

// An event without a number reads as -1, and the session's balance is shown instead. A report of
// 2500 is passed on as it is and means 25 chips.
void ZQVToolBarLobby::onBalanceGame(ZQEvent& e) {
    const auto balance = e.m_data.as<std::int64_t>(-1);
    SetCash(balance == -1 ? ZQApplication::app()->session()->m_balance : balance);
}

std::string ZQVToolBarLobby::GetNickname() const {
    return read(nickText);
}

void ZQVToolBarLobby::SetNickname(const std::string& nick) {
    setText(nickText, nick);
}

// Gives the text on the label, not the number that was passed to SetCash.
std::string ZQVToolBarLobby::GetCash() const {
    return read(cashText);
}

void ZQVToolBarLobby::SetCash(std::int64_t cash) {
    if (!cashText) return;
    EntranceAnimation::countUp(cashText, cash);
    auto* navbar = m_myNavbar.get();
    const auto* navigator = ZQApplication::app()->navigator();
    // Without a bar from sceneOpen, one is searched for in the current scene. The result is not
    // stored, so the search is repeated on the next call.
    if (!navbar && navigator && navigator->m_scenePlace) navbar = navigator->m_scenePlace->find<ZQVNavBarLobby>();
    if (navbar) navbar->SetCash(cash);
}

// With a second label the number goes there and the word stands alone. Without one they share a
// label: "Level " and "7" become "Level 7".
void ZQVToolBarLobby::SetRating(const std::string& rating, const std::string& a) {
    setText(ratingText2, a);
    setText(ratingText, ratingText2 ? rating : rating + a);
}

void ZQVToolBarLobby::SetRatingStar(std::int32_t gameId) {
    if (!m_rating) return;
    m_rating->show();
    // For one game the level is passed as -1; the overall rating passes the player's real level.
    if (gameId)
        m_rating->setRating(m_userMe->rateStar(gameId), m_userMe->rate(gameId), -1);
    else
        m_rating->setRating(m_userMe->levelStar(), m_userMe->m_rating(), m_userMe->m_level());
}

void ZQVToolBarLobby::SetStatus() {
    const StatusLook* look = StatusLook::of(m_userMe->m_status());
    const bool prefixed = m_statusPrefix.size() > 1;
    // May be called only when there is a look, since it reads its name. With the prefix "ab", a
    // look named "x" and the state "_hl", it takes the sprite "ab_x_hl" from the set "status_ab".
    const auto own = [&](const char* state) {
        return ZQVSpriteStorage::getSprite("status_" + m_statusPrefix,
                                           fmt::format("{}_{}{}", m_statusPrefix, look->name, state));
    };
    setText(statusText, m_userMe->m_statusName());
    showSprite(statusImage, look ? look->badge() : nullptr);
    showSprite(statusFrame, !look ? nullptr : prefixed ? own("") : look->icon("statusFrames"));
    // The button's sprites for its states are changed only if the frame is drawn by the profile
    // button's own object; a separate frame leaves the button as it is.
    if (!statusFrame || !profileButton || &statusFrame->object() != &profileButton->object()) return;
    // A look without a frame name has no sprites for the states. They are then set to null, so
    // that those of an earlier status do not remain.
    const bool states = look && !look->frameName.empty();
    profileButton->highlightedSprite = !states ? nullptr : prefixed ? own("_hl") : look->frame("hl");
    profileButton->pressedSprite = !states ? nullptr : prefixed ? own("_down") : look->frame("down");
    // Uses the sprite that was given to the frame above, so the frame has to be set first. A set
    // with its own prefix gets no sprite for the selected state.
    profileButton->selectedSprite = !states || prefixed ? nullptr : statusFrame->sprite();
}
