/*
 * Provides what profiles have in common: switching between the three tabs, opening gifts, awards
 * and photos, and showing the player's data. A derived profile calls listen() to blank the view
 * and subscribe, ask() to send the additional queries, and showMarks() and showAvatar() to fill in
 * what is known. The counts have a path of their own: several events and the return to the first
 * tab lead to showCounts(). Nearly everything reads m_user without a test, so it must be set
 * first.
 */
#include "social/profiles/ZQVBaseProfile.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "services/ZQImage.h"
#include "services/ZQVSpriteStorage.h"
#include "social/profiles/HistoryPanel.h"
#include "social/profiles/KeepsakeStats.h"
#include "social/profiles/PlayerPage.h"
#include "social/profiles/ProfilePages.h"
#include "social/profiles/StatPanel.h"
#include "social/profiles/StatusLook.h"
#include "social/profiles/ZQVAvatar.h"
#include "social/profiles/ZQVProject.h"
#include "ui/Tabs.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVDatePicker.h"
#include "ui/ZQVFlag.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVSceneBase.h"

// References declared with field() are used below without a test. Those that are optional or in
// some templates only are tested first or go through engine::setText, so a part moved between
// these groups needs its uses changed too.
static const auto declaration = engine::Class<ZQVBaseProfile>("ZQVBaseProfile")
                                    .base<ZQVObject>()
                                    .field("profileTab", &ZQVBaseProfile::profileTab)
                                    .field("statTab", &ZQVBaseProfile::statTab)
                                    .field("historyTab", &ZQVBaseProfile::historyTab)
                                    .field("m_avatar", &ZQVBaseProfile::m_avatar)
                                    .field("m_flag", &ZQVBaseProfile::m_flag)
                                    .optional("m_localFlag", &ZQVBaseProfile::m_localFlag)
                                    .field("m_project", &ZQVBaseProfile::m_project)
                                    .field("nickLabel", &ZQVBaseProfile::nickLabel)
                                    .inSomeTemplate("statusImage", &ZQVBaseProfile::statusImage)
                                    .optional("genderIcon", &ZQVBaseProfile::genderIcon)
                                    .inSomeTemplate("statusLabel", &ZQVBaseProfile::statusLabel)
                                    .field("LevelLabelProgress", &ZQVBaseProfile::LevelLabelProgress)
                                    .field("ratingLabel", &ZQVBaseProfile::ratingLabel)
                                    .optional("LevelLabelCurrent", &ZQVBaseProfile::LevelLabelCurrent)
                                    .optional("LevelLabelNext", &ZQVBaseProfile::LevelLabelNext)
                                    .optional("LevelLabelDesc", &ZQVBaseProfile::LevelLabelDesc)
                                    .field("registerDateLabel", &ZQVBaseProfile::registerDateLabel)
                                    .field("registerDateShort", &ZQVBaseProfile::registerDateShort)
                                    .field("albumButtonLabel", &ZQVBaseProfile::albumButtonLabel)
                                    .field("giftButtonLabel", &ZQVBaseProfile::giftButtonLabel)
                                    .field("awardButtonLabel", &ZQVBaseProfile::awardButtonLabel)
                                    .optional("giftButtonLabelExt", &ZQVBaseProfile::giftButtonLabelExt)
                                    .optional("awardButtonLabelExt", &ZQVBaseProfile::awardButtonLabelExt)
                                    .operation("onGiftTouch", &ZQVBaseProfile::onGiftTouch)
                                    .operation("onAwardTouch", &ZQVBaseProfile::onAwardTouch)
                                    .operation("onAlbumTouch", &ZQVBaseProfile::onAlbumTouch);

ZQVLayout* ZQVBaseProfile::layout() const {
    return object().findAbove<ZQVLayout>();
}

ProfilePages* ZQVBaseProfile::pages() const {
    // A ProfilePages counts only if there is a modal above as well. The touch handlers take null
    // as the sign to open a scene instead.
    return object().findAbove<ZQVModal>() ? object().findAbove<ProfilePages>() : nullptr;
}

void ZQVBaseProfile::fail(std::int64_t error) {
    // Read before the wait is ended below, since afterwards it would no longer tell whether the
    // profile was still without its data.
    const bool empty = m_waiting.isWait();
    // exchange() returns the old value: the first error finds false and is passed to fail(), while
    // later ones find true and only end the wait. Nothing sets told_ back, so this holds for the
    // life of the object.
    std::exchange(told_, true) ? m_waiting.end() : m_waiting.fail(error);
    if (empty) leaveOut(*this);
}

void ZQVBaseProfile::profileTabPress() {
    showOnly(profileTab, {profileTab, statTab, historyTab});
    showCounts();
}

void ZQVBaseProfile::statTabPress() {
    showOnly(statTab, {profileTab, statTab, historyTab});
    // Called at each press. The panel itself decides whether it still has to ask, so pressing
    // again after an error is a new attempt.
    if (auto* panel = statTab->find<StatPanel>()) panel->open(m_user);
}

void ZQVBaseProfile::historyTabPress() {
    showOnly(historyTab, {profileTab, statTab, historyTab});
    if (auto* panel = historyTab->find<HistoryPanel>()) panel->open(m_user);
}

void ZQVBaseProfile::onGiftTouch() {
    // In a modal the profile switches to a sibling page; elsewhere it opens a scene and hands the
    // user on to it. The two handlers below work the same way.
    if (auto* all = pages()) return all->giftTabPress();
    ZQNavigatorBase::navigator()->gotoScene("ZQSUserGift", m_user);
}

void ZQVBaseProfile::onAwardTouch() {
    if (auto* all = pages()) return all->awardTabPress();
    ZQNavigatorBase::navigator()->gotoScene("ZQSUserAward", m_user);
}

void ZQVBaseProfile::onAlbumTouch() {
    if (auto* all = pages()) return all->photoTabPress();
    ZQNavigatorBase::navigator()->gotoScene("ZQSUserPhoto", m_user);
}

void ZQVBaseProfile::listen() {
    // Blanks the progress, the project and the status, so that values from the template don't show
    // before the data comes. showMarks() brings them back.
    LevelLabelProgress->setProgress(0);
    m_project->object().setActive(false);
    if (statusImage) statusImage->setAlpha(0);
    eventSign(m_user->eventShort(), &ZQVBaseProfile::onUserShort);
    // Gifts and awards share one handler, because either list can change the counts and
    // showCounts() rewrites them all.
    for (const auto& event : {m_user->eventGiftList(), m_user->eventAwardList()})
        eventSign(event, &ZQVBaseProfile::onKeepsakes);
    eventSign(m_user->eventAvatarDownloaded(), &ZQVBaseProfile::onAvatarDownload);
}

void ZQVBaseProfile::ask() {
    m_user->queryShort();
    m_user->queryGamePersonal();  // for templates that show it
    if (auto* achieves = find<AchievesList>()) achieves->setUser(m_user);
}

void ZQVBaseProfile::onUserShort(ZQEvent& e) {
    // A failure here goes through fail(), so if the main data is still awaited, it also makes
    // going back skip this scene.
    if (e.isError()) return fail(e.m_error);
    showCounts();
}

/// Called at every return to the page: the counts also change behind other tabs and scenes.
void ZQVBaseProfile::showCounts() {
    // Until the first short answer has come, the labels keep what they have instead of showing
    // counts that aren't known yet.
    if (!m_user->firstShortLoaded) return;
    albumButtonLabel->setText(std::to_string(m_user->m_photoCount()));
    giftButtonLabel->setText(std::to_string(m_user->m_giftCount()));
    awardButtonLabel->setText(std::to_string(m_user->m_awardCount()));
    engine::setText(giftButtonLabelExt, localizable("profile.profile_gifts") + std::to_string(m_user->m_giftCount()));
    engine::setText(awardButtonLabelExt,
                    localizable("profile.profile_awards") + std::to_string(m_user->m_awardCount()));
}

void ZQVBaseProfile::showMarks() {
    nickLabel->setText(nick());
    // At level 7 with 40 percent of the way to 8 done, the text is the first caption, "7 (40%",
    // the second caption and "8)". At the last level the part in brackets is left out.
    std::string level = localizable("profile.profile_level1") + std::to_string(m_user->m_level());
    if (m_user->m_levelNext() > m_user->m_level())  // the last level leads no further
        level += fmt::format(" ({}%{}{})", m_user->m_levelNextProgress(), localizable("profile.profile_level2"),
                             m_user->m_levelNext());
    ratingLabel->setText(std::move(level));
    // The user's progress is in percent and the bar gets a fraction: 40 becomes 0.4.
    LevelLabelProgress->setProgress(static_cast<float>(m_user->m_levelNextProgress()) / 100);
    engine::setText(LevelLabelCurrent, std::to_string(m_user->m_level()));
    engine::setText(LevelLabelNext, std::to_string(m_user->m_levelNext()));
    engine::setText(LevelLabelDesc, localizable("profile.profile_level1"));
    registerDateLabel->setText((registerDateShort ? "" : localizable("profile.profile_register") + " ") +
                               m_user->m_enterFirst().substr(0, m_user->m_enterFirst().find(' ')));
    m_flag->setFlag(m_localFlag ? m_user->m_country() : m_user->m_countryGeo());
    if (m_localFlag) m_localFlag->setFlag(m_user->m_countryGeo());
    m_project->object().setActive(true);
    m_project->setUser(*m_user);
    engine::setText(statusLabel, m_user->m_statusName());
    // Everything below needs the status image, so anything new that doesn't must go above this
    // line.
    if (!statusImage) return;
    const auto* look = StatusLook::of(m_user->m_status());
    statusImage->setOverrideSprite(look ? look->icon() : nullptr);
    // A status without a look is hidden by its alpha, as in listen(); the object itself stays
    // active.
    statusImage->setAlpha(look ? 1 : 0);
}

engine::SpritePtr ZQVBaseProfile::genderSprite(std::int32_t id) {
    return ZQVSpriteStorage::getSprite("gender", fmt::format("g{}", id));
}

/// Shows the known picture while the server's is loaded. It may be the one that the player has just chosen.
void ZQVBaseProfile::showAvatar() {
    const auto& image = m_user->m_avatarImage();
    image && image->image() ? m_avatar->setImage(image->image()) : m_avatar->showIndicator();
    // The download is started even if a picture is already shown. Its result arrives in
    // onAvatarDownload(), so listen() must have been called before.
    m_user->avatarDownload(true);
}

/// A download that failed leaves the known picture: after a broken connection it may fail long after the next one has
/// come.
void ZQVBaseProfile::onAvatarDownload(ZQEvent&) {
    const auto& image = m_user->m_avatarImage();
    // The event isn't examined; the picture is taken from the user as it stands now, and may be
    // null if there is none.
    m_avatar->setImage(image ? image->image() : nullptr);
}

std::string ZQVBaseProfile::nick() const {
    std::string nick = m_user->m_nick();
    // Removes every '#', wherever it stands: "#Ann#1" becomes "Ann1". This is done on a copy, so
    // the user's own nick is unchanged.
    std::erase(nick, '#');
    return nick;
}

bool ZQVBaseProfile::isDay(std::string_view date) {
    // The length is tested first, so that shorter text never reaches getMonthFromDate(). A blank
    // date such as "0000-00-00" is long enough but fails the second test, and a month without a
    // name fails the last.
    return date.size() >= 10 && date.find("0000") == std::string::npos &&
           !ZQCommon::MonthById(ZQCommon::getMonthFromDate(date)).empty();
}

std::string ZQVBaseProfile::birthday(const std::string& date) {
    // Handled before isDay(), which would also refuse an empty date and so let an empty label
    // through.
    if (date.empty()) return ZQLocalizator::text("profile.no_birthday");
    if (!isDay(date)) return date;
    return ZQVDatePicker::dayName(ZQCommon::getMonthFromDate(date), ZQCommon::getDayFromDate(date),
                                  ZQCommon::getYearFromDate(date));
}
