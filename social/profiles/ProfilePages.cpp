/*
 * Shows one player's pages in a scene or a modal. start() builds the profile, which also holds the
 * stat and history tabs; the gift, award and photo pages are built at the first press of their tab
 * and kept until the next start(). Both hosts call start() before open(): the scene when it is
 * created and opened, the modal in startProfile(). Hosts that show the player's name follow it
 * through the player's event, while ZQSProfile and ZQVModalProfile keep a fixed title.
 */
#include "social/profiles/ProfilePages.h"

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "models/ZQMUser.h"
#include "services/ZQMedia.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQVProfileRightPanel.h"
#include "social/profiles/PlayerPage.h"
#include "social/profiles/ZQVBaseProfile.h"
#include "ui/Tabs.h"
#include "ui/ZQVModalManager.h"

static const auto pages = engine::Class<ProfilePages>("ProfilePages")
                              .base<ZQVObject>()
                              .field("profilePlace", &ProfilePages::profilePlace)
                              .inSomeTemplate("giftPlace", &ProfilePages::giftPlace)
                              .inSomeTemplate("awardPlace", &ProfilePages::awardPlace)
                              .inSomeTemplate("photoPlace", &ProfilePages::photoPlace)
                              .field("profileSelection", &ProfilePages::profileSelection)
                              .inSomeTemplate("giftSelection", &ProfilePages::giftSelection)
                              .inSomeTemplate("awardSelection", &ProfilePages::awardSelection)
                              .inSomeTemplate("photoSelection", &ProfilePages::photoSelection)
                              .field("statSelection", &ProfilePages::statSelection)
                              .field("historySelection", &ProfilePages::historySelection)
                              .field("profilePrefab", &ProfilePages::profilePrefab)
                              .inSomeTemplate("giftPrefab", &ProfilePages::giftPrefab)
                              .inSomeTemplate("awardPrefab", &ProfilePages::awardPrefab)
                              .inSomeTemplate("photoPrefab", &ProfilePages::photoPrefab)
                              .operation("profileTabPress", &ProfilePages::profileTabPress)
                              .operation("statTabPress", &ProfilePages::statTabPress)
                              .operation("historyTabPress", &ProfilePages::historyTabPress)
                              .operation("giftTabPress", &ProfilePages::giftTabPress)
                              .operation("awardTabPress", &ProfilePages::awardTabPress)
                              .operation("photoTabPress", &ProfilePages::photoTabPress);
static const auto userInfo = engine::Class<ZQSUserInfo>("ZQSUserInfo")
                                 .base<ZQVSceneBase>()
                                 .field("m_pages", &ZQSUserInfo::m_pages)
                                 .optional("m_contacts", &ZQSUserInfo::m_contacts);
static const auto profile = engine::Class<ZQSProfile>("ZQSProfile").base<ZQSUserInfo>();
static const auto modal = engine::Class<ZQVModalUserInfo>("ZQVModalUserInfo")
                              .base<ZQVModal>()
                              .field("m_pages", &ZQVModalUserInfo::m_pages)
                              .field("m_title", &ZQVModalUserInfo::m_title)
                              .operation("startProfile", &ZQVModalUserInfo::startProfile)
                              .operation("onClosePress", &ZQVModalUserInfo::onClosePress)
                              .operation("onBesidePress", &ZQVModalUserInfo::onBesidePress);
static const auto modalProfile = engine::Class<ZQVModalProfile>("ZQVModalProfile").base<ZQVModalUserInfo>();

void ProfilePages::start(std::shared_ptr<ZQMUser> user) {
    m_user = std::move(user);
    // Pages of the player before have to go, because showThings() would find them and go on
    // showing that player. Places that the template lacks are null and skipped. The loop relies on
    // destroyNow() taking the child out of the list at once.
    for (engine::Object* place : {profilePlace.get(), giftPlace.get(), awardPlace.get(), photoPlace.get()})
        while (place && !place->children().empty()) place->children().back()->destroyNow();
    // Comes first: in a hidden place the profile would not awake, and have no lists to fill.
    show(profilePlace, profileSelection);
    m_content = profilePrefab->instantiate<ZQVBaseProfile>(profilePlace);
    // The player has to be set before create(), which gets no argument that tells whom to show.
    // Calling open() is left to the host.
    m_content->m_user = m_user;
    m_content->create();
    profileTabPress();
}

void ProfilePages::open() {
    if (m_content) m_content->open();
}

void ProfilePages::show(const engine::Object* place, const engine::Object* selection) {
    showOnly(place, {profilePlace, giftPlace, awardPlace, photoPlace});
    showOnly(selection,
             {profileSelection, giftSelection, awardSelection, photoSelection, statSelection, historySelection});
}

void ProfilePages::profileTabPress() {
    show(profilePlace, profileSelection);
    if (m_content) m_content->profileTabPress();
}

// The stat tab is a part of the profile, so the same place stays visible and only the selection
// differs. m_content is null until start() has run.
void ProfilePages::statTabPress() {
    show(profilePlace, statSelection);
    if (m_content) m_content->statTabPress();
}

void ProfilePages::historyTabPress() {
    show(profilePlace, historySelection);
    if (m_content) m_content->historyTabPress();
}

void ProfilePages::showThings(engine::Object* place, const engine::Template<PlayerPage>& prefab,
                              const engine::Object* selection) {
    show(place, selection);
    if (!place || !m_user) return;
    // A page that is already there loads again only after a refusal. A new one gets no layout to
    // block, so it says itself that it loads.
    if (auto* page = place->find<PlayerPage>())
        page->askAgain(m_user);
    else if (prefab)
        prefab->instantiate<PlayerPage>(place)->setUser(m_user, nullptr);
}

// A gift page whose tab was not pressed yet does not exist, and counts as not written.
bool ProfilePages::isWritten() const {
    const auto* gifts = giftPlace ? giftPlace->find<PlayerPage>() : nullptr;
    return gifts && gifts->isWritten();
}

void ZQSUserInfo::OnZQSceneCreate() {
    // The own player goes into the context too, because onUser() and showContacts() read the
    // player from there.
    if (!m_context.as<ZQMUser>()) context(ZQMUser::zqMe());
    const auto user = m_context.share<ZQMUser>();
    eventSign(user->eventCommon(), &ZQSUserInfo::onUser);
    setCaption(user->m_nick());
    begin(user);
}

void ZQSUserInfo::begin(const std::shared_ptr<ZQMUser>& user) {
    m_pages->start(user);
    eventSign(ZQContact::eventName(), &ZQSUserInfo::onContact);
    showContacts();
}

/// Shows the contacts on pads with room for both. Beside the own profile they stand only if there are any.
void ZQSUserInfo::showContacts() {
    if (!m_contacts) return;
    constexpr float both = 1800;
    const auto* app = ZQApplication::app();
    const auto user = m_context.share<ZQMUser>();
    // ZQSProfile puts no player into the context, so null stands for the own one.
    const bool own = !user || user->isMe();
    const bool any = !own || !app->contact()->m_usersContact.empty() || !app->contact()->m_usersIgnore.empty();
    // On a pad, a parent 1800 wide has room for both; at 1799 the contacts are closed.
    const bool shown = any && app->isPad() && m_contacts->object().parent()->transform().width() >= both;
    // This runs at contact events and screen changes, so contacts that are already in the right
    // state are left alone.
    if (shown == m_contacts->object().active()) return;
    shown ? m_contacts->open(own ? nullptr : user) : m_contacts->close();
}

void ZQSUserInfo::onUser(ZQEvent&) {
    setCaption(m_context.as<ZQMUser>()->m_nick());
}

void ZQSUserInfo::OnZQSceneOpen() {
    m_help = "Status";
    m_pages->open();
}

// Does not call the base method: that would sign the player's event, and onUser() would then
// replace this caption with the name.
void ZQSProfile::OnZQSceneCreate() {
    disableProfileButton();
    setCaption(localizable("profile.title_profile"));
    begin(ZQMUser::zqMe());
}

// Can run again on the same modal for another player. If the former player's event stayed signed,
// onUser() would put the wrong name into the title. No scene opens these pages, so open() follows
// right here.
void ZQVModalUserInfo::startProfile(ZQMUser& user) {
    eventUnsignAll();  // of the player shown before
    eventSign(user.eventCommon(), &ZQVModalUserInfo::onUser);
    m_title->setText(title(user));
    m_pages->start(user.shared_from_this());
    m_pages->open();
}

void ZQVModalUserInfo::onUser(ZQEvent& e) {
    // Takes the player from the event, so the modal needs no copy of its own. In ZQVModalProfile
    // title() ignores the player, and the fixed title is set again.
    if (const auto* user = e.m_data.as<ZQMUser>()) m_title->setText(title(*user));
}

std::string ZQVModalUserInfo::title(const ZQMUser& user) const {
    return user.m_nick();
}

void ZQVModalUserInfo::onClosePress() {
    m_modalManager->modalHide(this);
}

/// A press beside closes the modal, but not while the player chooses a picture: coming back from that window, they
/// press anywhere.
void ZQVModalUserInfo::onBesidePress() {
    // Something written on the gift page keeps the modal open as well. The close button and the
    // hardware back button reach onClosePress() without this condition.
    if (!m_pages->isWritten() && !ZQMedia::isChoosing()) onClosePress();
}

std::string ZQVModalProfile::title(const ZQMUser&) const {
    return localizable("profile.title_profile");
}
