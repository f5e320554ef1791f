/*
 * Fills the profile page of another player and keeps it current while it is open. onCreate() signs
 * for the player's events and then asks; the answers come back through onUserCommon(), which
 * writes the texts, and onUserLocation(), which sets up the button to the table. Contact messages
 * and each opening lead to askWhere(), so the same two handlers also serve refreshes. They tell
 * the cases apart by shared state: m_waiting marks the first common answer, located_ the first
 * location, and m_passing a press on the button that still waits for its answer.
 */
#include "social/profiles/ZQVUserInfo.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavigator.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/profiles/RelationButtons.h"
#include "tops/TopLook.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

static const auto declaration = engine::Class<ZQVUserInfo>("ZQVUserInfo")
                                    .base<ZQVBaseProfile>()
                                    .field("onlineLabel", &ZQVUserInfo::onlineLabel)
                                    .field("birthdayLabel", &ZQVUserInfo::birthdayLabel)
                                    .field("genderLabel", &ZQVUserInfo::genderLabel)
                                    .field("countryLabel", &ZQVUserInfo::countryLabel)
                                    .field("languageLabel", &ZQVUserInfo::languageLabel)
                                    .field("locCountryLabel", &ZQVUserInfo::locCountryLabel)
                                    .field("cityLabel", &ZQVUserInfo::cityLabel)
                                    .field("relations", &ZQVUserInfo::relations)
                                    .field("passButton", &ZQVUserInfo::passButton)
                                    .field("passButtonLabel", &ZQVUserInfo::passButtonLabel)
                                    .field("passIcon", &ZQVUserInfo::passIcon)
                                    .operation("onPassTouch", &ZQVUserInfo::onPassTouch);

void ZQVUserInfo::onCreate() {
    listen();
    // Signed before the requests below, so that an answer can't come while nobody listens for it.
    eventSign(m_user->eventCommon(), &ZQVUserInfo::onUserCommon);
    eventSign(m_user->eventLocation(), &ZQVUserInfo::onUserLocation);
    relations->setUser(m_user);
    eventSign(ZQContact::eventName(), &ZQVUserInfo::onContact);
    m_waiting.begin([this] { m_user->queryCommon(); }, layout());
    ask();
}

void ZQVUserInfo::open() {
    ZQVBaseProfile::open();
    askWhere();
}

/// Asks whether the player is online, and at which table. Errors are shown only for the first answer, not behind a
/// profile that is being read.
void ZQVUserInfo::askWhere() {
    m_user->m_update[ZQMUser::dataLocation] = 0;  // what was known a moment ago may have changed
    // The online label is written from the common data, not from the location, so both are asked
    // for.
    m_user->queryCommon();
    m_user->queryLocation();
}

bool ZQVUserInfo::isSeen() const {
    const auto* scene = object().findAbove<ZQVSceneBase>();
    // Without a scene above it, the active tab alone decides.
    return profileTab->activeInTree() && (!scene || scene->isInView());
}

/// The player has come or gone, or may have while the connection was down. Or they have written, perhaps that they sit
/// at a table now.
void ZQVUserInfo::onContact(ZQEvent& e) {
    const auto* message = e.m_data.as<ZQContactMessage>();
    if (!message || e.isError() || !message->isAbout(m_user)) return;
    const auto type = message->m_type;
    if (type == ZQContactMessage::typeInfo || type == ZQContactMessage::typeUserOnline ||
        type == ZQContactMessage::typeUserOffline || type == ZQContactMessage::typeUserMessage)
        askWhere();
}

void ZQVUserInfo::onUserCommon(ZQEvent& e) {
    // Read before m_waiting.end(), after which the first answer could no longer be told from a
    // refresh. A failed refresh leaves the texts as they are.
    const bool first = m_waiting.isWait();
    if (e.isError()) return first ? fail(e.m_error) : void();
    m_waiting.end();
    onlineLabel->setText(m_user->m_online() ? localizable("profile.profile_online")
                                            : localizable("profile.profile_last_enter") + m_user->m_enterLast());
    birthdayLabel->setText(birthday(m_user->m_birthday()));
    genderLabel->setText(ZQCommon::genderById(m_user->m_gender()));
    if (genderIcon) genderIcon->setSprite(genderSprite(m_user->m_gender()));
    countryLabel->setText(ZQCommon::countryById(m_user->m_country()));
    languageLabel->setText(ZQCommon::languageById(m_user->m_language()));
    locCountryLabel->setText(ZQCommon::countryById(m_user->m_countryGeo()));
    cityLabel->setText(m_user->m_cityGeoName);
    showMarks();
    relations->setUser(m_user);
    if (first) showAvatar();
}

/// Offers the way to the table only from outside of a game, and only to games that have tables to look at.
void ZQVUserInfo::onUserLocation(ZQEvent& e) {
    // The exchange marks the location as answered and yields the old value. Only an error in the
    // very first answer ends here; a later one goes on, so that a waiting press can be told of it
    // below.
    if (!std::exchange(located_, true) && e.isError()) return fail(e.m_error);
    logMsg("ZQVUserInfo location " + m_user->m_location());
    const auto parts = ZQCommon::stringToArray(m_user->m_location(), ".");
    // "a.b.12" has three parts and a last part of two characters, so it counts as a table; "a.b.0"
    // or an empty location doesn't. The size is checked first because the other tests read
    // parts[0] and parts[2].
    const bool sits = parts.size() == 3 && parts[2].size() > 1 && !ZQConfig::isTunnelGame(parts[0]);
    const bool can =
        sits && !ZQApplication::app()->navigator()->isGame() && ZQConfig::isIncludedGame(parts[0]) && !m_user->isMe();
    // The own profile keeps the usual label even without a table, but its button stays disabled,
    // as isMe() rules out can.
    passButtonLabel->setText(localizable(sits || m_user->isMe() ? "profile.profile_pass" : "profile.profile_no_table"));
    passButton->setInteractable(can);
    passIcon->object().setActive(can);
    if (can) passIcon->setSprite(TopLook::icon(parts[0]));
    // Without a press this was only a refresh: the button is up to date, and nobody is to be
    // moved.
    if (!m_passing.isWait()) return;
    e.isError() ? m_passing.fail(e.m_error) : m_passing.end();
    if (!can || !isSeen()) return;
    // Copied before the modal around this page is hidden, so that the last call needs nothing from
    // the page.
    const std::string there = m_user->m_location();
    if (auto* modal = object().findAbove<ZQVModal>()) ZQVModalManager::manager()->modalHide(modal);
    ZQApplication::app()->navigator()->passToLocation(there);
}

/// Asks again, since the player may have left the table a moment ago.
void ZQVUserInfo::onPassTouch() {
    m_user->m_update[ZQMUser::dataLocation] = 0;
    // onUserLocation() does the rest. It knows the answer to a press by this wait still being on.
    m_passing.begin([this] { m_user->queryLocation(); });
}
