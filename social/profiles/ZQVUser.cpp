/*
 * Shows one player by reading the user model and following its events. setUser() drops the earlier
 * subscriptions, hides the parts and signs for the new user's events; then it either asks for the
 * minimal data or fills the view at once. Later answers come to onUpdate(), onRatingUpdate() and
 * onAvatarDownload(), which first check that the event is still about m_user. Parts may be absent,
 * so they are made in firstinit() where a prefab allows it and tested for null before use. The
 * press methods hand m_user to the owner's handlers or open a profile.
 */
#include "social/profiles/ZQVUser.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "models/ZQMUser.h"
#include "services/ZQImage.h"
#include "session/ZQSession.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/profiles/StatusLook.h"
#include "social/profiles/ZQVAvatar.h"
#include "social/profiles/ZQVProject.h"
#include "social/profiles/ZQVRating.h"
#include "social/profiles/ZQVRelation.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVFlag.h"
#include "ui/ZQVModalManager.h"

// Operations are looked up by these strings, as showProfile() does with startProfile. A C++ method
// may be renamed freely, but a changed string also has to change wherever it is named.
static const auto user = engine::Class<ZQVUser>("ZQVUser")
                             .base<ZQVObject>()
                             .optional("m_avatar", &ZQVUser::m_avatar)
                             .optional("m_avatarPlace", &ZQVUser::m_avatarPlace)
                             .optional("m_avatarPrefab", &ZQVUser::m_avatarPrefab)
                             .optional("m_flag", &ZQVUser::m_flag)
                             .optional("m_flagPlace", &ZQVUser::m_flagPlace)
                             .optional("m_flagPrefab", &ZQVUser::m_flagPrefab)
                             .optional("m_rating", &ZQVUser::m_rating)
                             .optional("m_ratingPlace", &ZQVUser::m_ratingPlace)
                             .optional("m_ratingPrefab", &ZQVUser::m_ratingPrefab)
                             .optional("m_rating2", &ZQVUser::m_rating2)
                             .optional("m_ratingPlace2", &ZQVUser::m_ratingPlace2)
                             .optional("m_ratingPrefab2", &ZQVUser::m_ratingPrefab2)
                             .optional("m_status", &ZQVUser::m_status)
                             .field("m_statusStar", &ZQVUser::m_statusStar)
                             .optional("m_project", &ZQVUser::m_project)
                             .optional("m_projectPlace", &ZQVUser::m_projectPlace)
                             .optional("m_projectPrefab", &ZQVUser::m_projectPrefab)
                             .optional("m_relation", &ZQVUser::m_relation)
                             .optional("m_relationPlace", &ZQVUser::m_relationPlace)
                             .optional("m_relationPrefab", &ZQVUser::m_relationPrefab)
                             .optional("m_nick", &ZQVUser::m_nick)
                             .optional("m_ratingLabel", &ZQVUser::m_ratingLabel)
                             .optional("infoButton", &ZQVUser::infoButton)
                             .optional("touchButton", &ZQVUser::touchButton)
                             .field("m_load", &ZQVUser::m_load)
                             .field("m_userInfoScreen", &ZQVUser::m_userInfoScreen)
                             .field("m_gameId", &ZQVUser::m_gameId)
                             .operation("onInfoTouch", &ZQVUser::onInfoTouch)
                             .operation("onTouch", &ZQVUser::onTouch)
                             .operation("onTouch2", &ZQVUser::onTouch2)
                             .operation("shortPress", &ZQVUser::shortPress)
                             .operation("longPress", &ZQVUser::longPress);
static const auto userCell =
    engine::Class<ZQVUserCell>("ZQVUserCell").base<ZQVScrollCell>().field("UserView", &ZQVUserCell::UserView);

/// Views remember being hidden; the other parts are just switched off.
static void showPart(engine::Component* part, bool shown) {
    // An absent part is accepted: the cast of null gives null and the second test then does
    // nothing, so callers pass optional parts without checking them.
    if (auto* view = dynamic_cast<ZQVObject*>(part))
        shown ? view->show() : view->hide();
    else if (part)
        part->object().setActive(shown);
}

void ZQVUser::onAwake() {
    ZQVObject::onAwake();
    firstinit();
}

void ZQVUser::firstinit() {
    const auto make = []<class Mark>(engine::WeakRef<Mark>& mark, engine::Object* place,
                                     const engine::Template<ZQVObject>& prefab) {
        // A mark that already stands in the template is kept, and a second run makes no
        // duplicates. Without a place or a prefab the reference stays null and the part is simply
        // not shown.
        if (!mark && place && prefab) mark = prefab->template instantiate<Mark>(place);
    };
    make(m_avatar, m_avatarPlace, m_avatarPrefab);
    make(m_flag, m_flagPlace, m_flagPrefab);
    make(m_project, m_projectPlace, m_projectPrefab);
    make(m_relation, m_relationPlace, m_relationPrefab);
    make(m_rating, m_ratingPlace, m_ratingPrefab);
    make(m_rating2, m_ratingPlace2, m_ratingPrefab2);
}

void ZQVUser::onRetire() {
    // The forced call matters when the view has no user: null would equal null, and setUser()
    // would return before dropping subscriptions and clearing the avatar.
    setUser(nullptr, true);
    ZQVObject::onRetire();
}

void ZQVUser::setUser(std::shared_ptr<ZQMUser> user, bool brut) {
    // Two model objects with the same id count as the same user. If the view shows id 7 and gets
    // another object with id 7, it keeps the object it has, unless the call is forced.
    const bool same = user == m_user || (user && m_user && user->m_id() == m_user->m_id());
    if (same && !brut) return;
    eventUnsignAll();
    m_user = std::move(user);
    showParts(false);
    showPart(m_load, true);
    clearStatus();
    if (!m_user) {
        if (m_avatar) m_avatar->setImage(nullptr);
        return;
    }
    // Signing comes before any request, because an answer may be raised during the call that asks
    // for it and would otherwise be missed.
    eventSign(ZQVRelation::eventRelationPress, &ZQVUser::onRelation);
    eventSign(m_user->eventMinimal(), &ZQVUser::onUpdate);
    eventSign(m_user->eventStat(), &ZQVUser::onRatingUpdate);
    eventSign(m_user->eventRating(), &ZQVUser::onRatingUpdate);
    eventSign(ZQContact::eventName(), &ZQVUser::onContact);
    eventSign(m_user->eventAvatarDownloaded(), &ZQVUser::onAvatarDownload);
    if (m_user->isMe()) eventSign(ZQSession::eventAvatarRefresh, &ZQVUser::onAvatarRefresh);
    setText(m_nick, "");
    setText(m_ratingLabel, "");
    // The rest then waits for onUpdate(), which loads the avatar and fills the view in the same
    // order as below. The loader stays visible until then.
    if (!m_user->isValid(ZQMUser::dataMinimal)) return m_user->queryMinimal();
    loadAvatar();
    fill_view();
}

/// Shows or hides all parts but the loader and the status. A hidden relation keeps its place, without a mark.
void ZQVUser::showParts(bool shown) {
    for (engine::Component* part : std::initializer_list<engine::Component*>{
             m_avatar, m_flag, m_project, m_rating, m_rating2, m_nick, m_ratingLabel, infoButton, touchButton})
        showPart(part, shown);
    if (m_relation && !shown) m_relation->setRelation(-1, false);
}

void ZQVUser::clearStatus() {
    if (!m_status) return;
    m_status->setOverrideSprite(nullptr);
    // The image is made transparent as well as inactive, so setStatus() has to restore both the
    // colour and the active state.
    m_status->setColor({1, 1, 1, 0});
    showPart(m_status, false);  // the name gets its room in the row
}

// The user and the subscriptions stay, which is how later events can bring the parts back. Calling
// setUser() with the same user does not, unless it is forced, since it returns early.
void ZQVUser::reset() {
    showParts(false);
    showPart(m_load, false);
    showPart(m_relation, false);
    clearStatus();
}

// Needs m_user to be set, which each caller checks first. A view without an avatar asks for no
// download.
void ZQVUser::loadAvatar() {
    if (!m_avatar) return;
    // The indicator starts before the request; in the other order it could start after the picture
    // had already arrived.
    m_avatar->showIndicator();
    m_user->avatarDownload();  // may raise the event at once, and its handlers may change this view
}

void ZQVUser::fill_view() {
    // Checked again although callers had a user: loadAvatar() runs just before this in both
    // callers, and a handler it triggers may have taken the user away.
    if (!m_user) return;
    setText(m_nick, m_user->m_nick());
    showPart(m_load, false);
    showParts(true);
    showPart(m_relation, true);
    if (m_relation) m_relation->setRelation(m_user->m_relation(), m_user->m_ignore());
    if (m_project) m_project->setUser(*m_user);
    // Has to follow showParts() and the filling of the project mark, because a status icon takes
    // the place of that mark and hides it again.
    setStatus();
    if (m_flag) m_flag->setFlag(m_user->m_countryGeo());
    setRatings();
    // Sent last, so that listeners find the view already filled.
    eventSend(m_user->eventPostUpdate(), this);
}

// Needs a user. With m_gameId 0 the stars come from levelStar() and the rate from m_rating(); with
// m_gameId 5 they come from rateStar(5) and rate(5). The first rating mark gets the level in both
// cases, the second gets -1 in place of the level for a single game.
void ZQVUser::setRatings() {
    const bool overall = m_gameId == 0;
    const std::int32_t stars = overall ? m_user->levelStar() : m_user->rateStar(m_gameId);
    const double rate = overall ? m_user->m_rating() : m_user->rate(m_gameId);
    if (m_rating) m_rating->setRating(stars, rate, m_user->m_level());
    if (m_rating2) m_rating2->setRating(stars, rate, overall ? m_user->m_level() : -1);
    // Converted first, because std::to_string() of the double itself would write six decimals, as
    // in 1500.000000.
    setText(m_ratingLabel, std::to_string(ZQCommon::toLong(rate)));
}

void ZQVUser::setStatus() {
    if (!m_status) return;
    m_status->keepAspect = true;
    // The look is null for an ordinary status and also for one that StatusLook does not know; both
    // end without an icon and leave the project mark visible.
    const auto* look = m_user->isStatusOrdinary() ? nullptr : StatusLook::of(m_user->m_status());
    if (!look) return clearStatus();
    m_status->setOverrideSprite(look->icon(m_statusStar ? "statuses" : "statusStars"));
    m_status->setColor({1, 1, 1, 1});
    showPart(m_status, true);
    showPart(m_project, false);
}

/// An earlier handler of the event may have given this view another user, or none.
bool ZQVUser::isAboutUser(const ZQEvent& e) const {
    // The slash keeps ids apart that share their last digits: an event ending in "/112" does not
    // end in "/12", so user 12 ignores it. This relies on event names that close with a slash and
    // the id.
    return m_user && e.m_name.ends_with(fmt::format("/{}", m_user->m_id()));
}

void ZQVUser::onUpdate(ZQEvent& e) {
    if (!isAboutUser(e)) return;
    // Codes of 0 and below count as success. After a failure the user and the subscriptions
    // remain, so a later good answer still fills the view.
    if (e.m_error < 1) {
        loadAvatar();
        return fill_view();
    }
    showParts(false);
    showPart(m_load, false);
}

void ZQVUser::onRatingUpdate(ZQEvent& e) {
    if (!isAboutUser(e)) return;
    const bool known = e.m_error < 1;
    for (engine::Component* part : std::initializer_list<engine::Component*>{m_rating, m_rating2, m_ratingLabel})
        showPart(part, known);
    // Only a failure hides the loader here. After a success it is left as it is, since the minimal
    // data may still be on its way and fill_view() will hide it.
    if (!known) return showPart(m_load, false);
    setRatings();
    eventSend(m_user->eventPostUpdate(), this);
}

void ZQVUser::onAvatarDownload(ZQEvent& e) {
    if (!isAboutUser(e)) return;
    const auto& image = m_user->m_avatarImage();
    if (m_avatar) m_avatar->setImage(image ? image->image() : nullptr);  // a failed download leaves the known picture
}

/// The profile would load the new picture, but may be closed by now.
void ZQVUser::onAvatarRefresh(ZQEvent& e) {
    if (m_user && e.isOk()) loadAvatar();
}

void ZQVUser::onContact(ZQEvent& e) {
    // This event is not bound to one user, so the message has to tell whom it concerns. Data of
    // another type gives null and is ignored.
    const auto* message = e.m_data.as<ZQContactMessage>();
    if (m_user && m_relation && message && message->isAbout(m_user))
        m_relation->setRelation(m_user->m_relation(), m_user->m_ignore());
}

/// Every view receives the event; the pressed mark tells whose it is.
void ZQVUser::onRelation(ZQEvent& e) {
    if (m_relation && e.m_data.as<ZQVRelation>() == m_relation.get()) longPress();
}

/// A faulty server may name a player without an id, about whom nothing can be asked.
static bool hasProfile(const std::shared_ptr<ZQMUser>& user) {
    return user && user->m_id() > 0;
}

void ZQVUser::info() {
    if (!hasProfile(m_user)) return;
    if (object().findAbove<ZQVModal>()) return info2();  // it covers every scene
    ZQNavigatorBase::navigator()->gotoScene(m_userInfoScreen, m_user);
}

void ZQVUser::info2() {
    showProfile(m_user);
}

void ZQVUser::showProfile(const std::shared_ptr<ZQMUser>& user) {
    if (!hasProfile(user)) return;
    auto* modal = ZQApplication::app()->modalmanager()->modalShow(user->isMe() ? "ZQVModalProfile" : "ZQVModalUserInfo",
                                                                  {}, true);
    // Called as a template would: profiles show widgets, so widgets know nothing of profiles.
    if (const auto* start = modal ? modal->classInfo().operation("startProfile") : nullptr) start->call(*modal, user);
}

// Both the handler and the user may be replaced by the call.
static void callHandler(ZQVUser::OnUserButtonTouchDelegate handler, std::shared_ptr<ZQMUser> user) {
    if (handler) handler(user);
}
// The handler also runs for a view without a user and then receives null, unlike info(), which
// stops unless the id is above 0.
void ZQVUser::shortPress() {
    callHandler(onUserButtonShortPressDelegate, m_user);
}
void ZQVUser::longPress() {
    callHandler(onUserButtonLongPressDelegate, m_user);
}
void ZQVUser::m_onAvatarButtonTouch() {
    callHandler(onUserAvatarButtonTouch, m_user);
}

void ZQVUser::setTouchButtonSprites(engine::SpritePtr normal, engine::SpritePtr highlighted, engine::SpritePtr pressed,
                                    engine::SpritePtr disabled) {
    if (!touchButton) return;
    if (auto* image = touchButton->object().get<engine::Image>())
        setStateSprites(*touchButton, *image, std::move(normal), std::move(highlighted), std::move(pressed),
                        std::move(disabled));
    // Switched on even if the button has no image to take the sprites. The button still belongs to
    // showParts(), which hides it again when the user changes.
    touchButton->object().setActive(true);
}

void ZQVUser::setAvatarButtonDelegateUser(OnUserButtonTouchDelegate d) {
    onUserAvatarButtonTouch = std::move(d);
    // The avatar's button passes no arguments, so this wrapper adds the user. It reads m_user at
    // the press, and so stays right after setUser() has changed it. Both setters share one slot,
    // and the last call wins.
    setAvatarButtonDelegate([this] { m_onAvatarButtonTouch(); });
}

// Call this once the avatar exists, that is after onAwake(): firstinit() does not pass a stored
// delegate on to an avatar it makes.
void ZQVUser::setAvatarButtonDelegate(std::function<void()> d) {
    m_avatarButtonDelegate = std::move(d);
    if (m_avatar) m_avatar->onAvatarButtonTouch = m_avatarButtonDelegate;
}

void ZQVUser::turnOnButton(bool on) {
    if (!m_avatar) return;
    m_avatar->show();
    m_avatar->showButton(on);
}

void ZQVUser::linkNick(engine::Text* label) {
    // The new label must not be the one already linked, as that one is destroyed here. The new
    // text receives the nick at the next fill_view(), not at once.
    if (m_nick) m_nick->object().destroy();
    m_nick = label;
}

void ZQVUser::showBG(bool shown) {
    if (m_avatar) m_avatar->setBGVisible(shown);
}

// Only sets references and makes no parts. firstinit() uses the places, so they have to be known
// before onAwake(). The place of the second rating is left as it is.
void ZQVUser::findPlaces() {
    m_relationPlace = object().find("View - relation");
    m_ratingPlace = object().find("View - rating");
    m_avatarPlace = object().find("View - avatar");
    m_flagPlace = object().find("View - flag");
    m_projectPlace = object().find("View - project");
    m_nick = find<engine::Text>("Label - Nick");
}

void ZQVUserCell::setItem(engine::Value item) {
    ZQVScrollCell::setItem(std::move(item));
    // Read back from m_context after the base has taken the item. An item that is not a user gives
    // null, which leaves the view waiting; the same user again causes no reload.
    auto* user = m_context.as<ZQMUser>();
    if (UserView) UserView->setUser(user ? user->shared_from_this() : nullptr, false);
}

void ZQVUserCell::onRetire() {
    // Once the reference is dropped, a further setItem() leaves the view alone.
    UserView = nullptr;
    ZQVScrollCell::onRetire();
}
