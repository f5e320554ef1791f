/*
 * Shows the player's contact list and the conversation with one of them, following the state that
 * ZQContact holds. contactOpen() signs up for events and notes a wanted partner in m_userShow.
 * addUsers() builds the list, and as soon as that partner has a holder and the view is visible,
 * userCurrent() makes the choice and addMessages() fills in the history. Later events arrive in
 * onContactEvent(), which updates the list or passes texts, gifts and awards to onText(). What
 * comes while the view is hidden sets m_missed, and engineUpdate() catches up once the view is
 * visible.
 */
#include "social/chat/ZQVContacts.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "engine/Class.h"
#include "engine/ScrollView.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "social/chat/Drafts.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/profiles/KeepsakeCell.h"
#include "ui/ZQVModalManager.h"

static const auto message = engine::Class<ZQVContactsMessage>("ZQVContactsMessage")
                                .base<MessageCell>()
                                .optional("m_gift", &ZQVContactsMessage::m_gift)
                                .optional("m_award", &ZQVContactsMessage::m_award);
// Both marks are declared with field(), not optional(), because showMarks() uses them without a
// null check.
static const auto contactCell = engine::Class<ZQVContactsUserCell>("ZQVContactsUserCell")
                                    .base<ZQVChatUserCell>()
                                    .field("HighlightSelection", &ZQVContactsUserCell::HighlightSelection)
                                    .field("Notification", &ZQVContactsUserCell::Notification);
static const auto contactsUser = engine::Class<ZQVContactsUser>("ZQVContactsUser")
                                     .base<ZQVUser>()
                                     .optional("HighlightSelection", &ZQVContactsUser::HighlightSelection)
                                     .optional("Notification", &ZQVContactsUser::Notification);
static const auto holderClass =
    engine::Class<ZQVContactsUserCellHolder>("ZQVContactsUserCellHolder").base<ZQVChatUserCellHolder>();
static const auto contacts =
    engine::Class<ZQVContacts>("ZQVContacts")
        .base<Conversation>()
        .field("m_contactsUserMessageToAllCell", &ZQVContacts::m_contactsUserMessageToAllCell)
        .field("m_contactsMyMessageToAllCell", &ZQVContacts::m_contactsMyMessageToAllCell)
        .field("m_contactsGiftMessageToAllCell", &ZQVContacts::m_contactsGiftMessageToAllCell)
        .field("m_contactsAwardMessageToAllCell", &ZQVContacts::m_contactsAwardMessageToAllCell)
        .field("m_contactsCompetitionMessageCell", &ZQVContacts::m_contactsCompetitionMessageCell)
        .optional("m_sendButton", &ZQVContacts::m_sendButton)
        .optional("m_deleteButton", &ZQVContacts::m_deleteButton)
        .optional("m_nobody", &ZQVContacts::m_nobody)
        .field("m_alphaOffline", &ZQVContacts::m_alphaOffline)
        .operation("onDeleteContactPress", &ZQVContacts::onDeleteContactPress);
static const auto contactsScene = engine::Class<ZQSContacts>("ZQSContacts")
                                      .base<ZQVSceneBase>()
                                      .field("contactViewPrefab", &ZQSContacts::contactViewPrefab);

// A message without a date shows the time from its m_tick instead.
void ZQVContactsMessage::setMessage(const std::shared_ptr<ZQContactMessage>& message) {
    fill(message->m_sender, message->m_text,
         message->m_date.empty() ? ZQCommon::timeFromMilliseconds(message->m_tick) : message->m_date);
    if (m_time) m_time->object().setActive(!ZQApplication::app()->isPortrait());
    // Gifts and awards can't be thrown away from here.
    const auto show = [](KeepsakeCell* cell, const engine::Value& record) {
        // Plain texts carry no record, and a template may lack either cell, so both cases leave
        // the cell as it is.
        if (!cell || record.empty()) return;
        cell->buttonDelete = nullptr;
        cell->setItem(record);
    };
    show(m_gift, message->m_gift);
    show(m_award, message->m_award);
}

// The marks are set again for each item, since they may have been wanted before there was a cell
// to show them.
void ZQVContactsUserCellHolder::onSetItem(const engine::Value& item) {
    ZQVChatUserCellHolder::onSetItem(item);
    showMarks();
}

void ZQVContactsUserCellHolder::mark(bool& wanted, bool on) {
    wanted = on;
    showMarks();
}

// Without a cell nothing is drawn, but the two flags stay in the holder until onSetItem() brings
// them to the screen.
void ZQVContactsUserCellHolder::showMarks() {
    const auto* shown = dynamic_cast<ZQVContactsUserCell*>(m_cell.get());
    if (!shown) return;
    shown->HighlightSelection->setActive(needTurnOnHighlightSelection);
    shown->Notification->setActive(needTurnOnNotification);
}

void ZQVContacts::onAwake() {
    Conversation::onAwake();
    engine::setText(m_caption, localizable("chat.contacts_caption", "Contacts"));
    refresh();
}

void ZQVContacts::onStart() {
    addUsers();
    // contactUpdate() puts itself off before the start. `false` is enough here: an earlier forced
    // call has already set toWrite_ and dropped the choice.
    if (m_needUpdate) contactUpdate(false);
    refresh();
    Conversation::onStart();
}

/// Players in the list who are neither contacts nor ignored. They have written or given something: opening one gift or
/// award marks all as seen, so each must stay visible. Or the player has written to them.
static std::vector<ZQVContacts::User> strangers(const ZQContact& contact) {
    std::vector<ZQVContacts::User> found;
    for (const auto& [id, history] : contact.m_historyUser)
        if (!contact.m_usersContact.contains(id) && !contact.m_usersIgnore.contains(id))
            found.push_back(ZQMUser::zqUser(id));
    return found;
}

/// The first player with a mark for something unread, contacts before strangers. Null if there is none.
static ZQVContacts::User unread(const ZQContact& contact) {
    for (const auto& [id, user] : contact.m_usersContact)
        if (user->m_notify()) return user;
    for (const auto& user : strangers(contact))
        if (user->m_notify()) return user;
    return nullptr;
}

// Only notes the wish in m_userShow. The choice itself follows in userCurrent(), which needs a
// visible view and a holder in the list.
void ZQVContacts::contactOpen(const User& user) {
    m_contact = ZQApplication::app()->contact();
    m_userShow = user;
    if (!user) {
        const User& last = m_contact->m_lastMessageFrom;
        // A new list, as after a sleep, makes ZQContact forget who was chosen. This view still knows.
        const User& chosen = m_userCurrent ? m_userCurrent : m_contact->m_userCurrent;
        m_userShow = last && !last->isSelf() ? last : chosen;
        // A candidate with nothing unread gives way to somebody who has. If A was chosen last and
        // only B has a mark, B is shown; with no marks at all it stays A.
        if (!m_userShow || !m_userShow->m_notify())
            if (const User first = unread(*m_contact)) m_userShow = first;
    }
    if (!m_contact->isOpen()) return;
    eventSign(ZQContact::eventName(), &ZQVContacts::onContactEvent);
    eventSign(Drafts::eventWaits, &ZQVContacts::onWaits);
}

void ZQVContacts::writeTo(const User& user) {
    contactOpen(user);
    // The flag waits for the choice, which may come much later than this call, and userCurrent()
    // uses it up.
    toWrite_ = true;
}

void ZQVContacts::contactClose() {
    if (!m_contact) return;
    eventUnsign(ZQContact::eventName(), &ZQVContacts::onContactEvent);
    eventUnsign(Drafts::eventWaits, &ZQVContacts::onWaits);
}

void ZQVContacts::contactUpdate(bool force) {
    toWrite_ = toWrite_ || force;
    // The old choice is dropped because the code below picks somebody only while nobody is chosen.
    // userCurrent(nullptr) also clears the choice in m_contact, so it has to be put back
    // afterwards.
    if (force && m_userCurrent) {
        const User last = m_userCurrent;
        userCurrent(nullptr);
        m_contact->m_userCurrent = last;  // chosen again when nobody else has written
    }
    m_needUpdate = !isStarted();
    if (m_needUpdate || !m_contact) return;
    m_contact->info();  // an earlier answer may have been an error
    if (!m_contact->isOnline()) return;
    // m_lastMessageFrom is taken out, so it decides only one choice. While the view is hidden or
    // m_userShow still waits, it is left for a later call.
    if (!m_userCurrent && !m_userShow && !isHidden()) {
        const User last = std::exchange(m_contact->m_lastMessageFrom, nullptr);
        userCurrent(last ? last : m_contact->m_userCurrent);
    }
    // Must come after the choice: a player without a holder was only noted in m_userShow, and
    // addUsers() now makes the holder and chooses them.
    addUsers();
}

bool ZQVContacts::isHidden() const {
    const auto* scene = object().findAbove<ZQVSceneBase>();
    if (!object().activeInTree() || (scene && !scene->isInView()) || (m_contactGame && !m_contactGameIsShow) ||
        (m_contact && m_contact->isLeaving()))
        return true;
    const auto* modals = ZQVModalManager::manager();
    const auto* own = object().findAbove<ZQVModal>();
    // Goes from the last modal to the first. With a question opened after the view's own modal,
    // the question is met first: unless it gives way, the view is hidden. If only modals that give
    // way come before the own one, the view is visible.
    for (int i = modals ? modals->modalCount() : 0; i-- > 0;) {
        const ZQVModal* modal = modals->modalGet(i);
        if (modal == own) return false;
        if (modal && !modal->givesWay()) return true;
    }
    return own && own->isRetire();  // it closes together with the modal that covered it
}

void ZQVContacts::engineEnabled() {
    Conversation::engineEnabled();
    // Anything may have come while the view was disabled, so it is treated as missed. The direct
    // call catches up now if the view is already visible.
    m_missed = true;
    engineUpdate();
}

/// Shows what came while the view was hidden, which counts as read now. Checked in every update: a player who comes
/// back before the other scene has slid in doesn't enable this view again.
void ZQVContacts::engineUpdate() {
    if (!m_missed || !isStarted() || isHidden()) return;
    m_missed = false;
    // Comes before the check for a chosen player, because addUsers() may choose the one who waited
    // in m_userShow while the view was hidden.
    addUsers();
    if (!m_userCurrent) return;
    // Has to be asked before the next line clears the mark, or the input would never await an
    // answer here.
    if (m_userCurrent->m_notify()) m_input->awaitText();  // the player reads a message now, and may answer it
    m_userCurrent->m_notify(false);
    if (auto* shown = holder(m_userCurrent)) shown->turnOffNotification();
    // Goes through the whole history; addMessage() skips what already has a cell.
    addMessages();
}

// Null for a null user, for one who isn't in the list, and for one whose holder has been
// destroyed.
ZQVContactsUserCellHolder* ZQVContacts::holder(const User& user) const {
    const auto* found = user ? m_users.find(user->m_id()) : nullptr;
    return found ? found->get() : nullptr;
}

void ZQVContacts::userCurrent(const User& user) {
    // Unseen letters don't count as read, so the choice waits.
    if (user && (isHidden() || !holder(user))) {
        // A hidden view tries again through engineUpdate(). If just the holder is missing,
        // addUser() makes the choice when it has created one.
        m_missed = m_missed || isHidden();
        m_userShow = user;
        return;
    }
    if (user == m_userCurrent) return;
    // The old partner's event and highlight are undone while m_userCurrent still names them. After
    // the assignment they could no longer be found.
    if (m_userCurrent) eventUnsign(m_userCurrent->eventUpdate(), &ZQVContacts::onUserUpdate);
    if (auto* before = holder(m_userCurrent)) before->turnOffHighlightSelection();
    m_userCurrent = user;
    if (m_contact) m_contact->m_userCurrent = user;
    talkTo(user ? Drafts::player(user->m_id()) : "");
    clearMessages();
    // Choosing somebody counts as reading: the mark goes, and so do the wishes that pointed to
    // this player, or a later contactUpdate() would choose them again.
    if (user) {
        user->m_notify(false);
        if (m_userShow == user) m_userShow = nullptr;
        if (m_contact->m_lastMessageFrom == user) m_contact->m_lastMessageFrom = nullptr;
        holder(user)->turnOnHighlightSelection();
        holder(user)->turnOffNotification();
        addMessages();
        eventSign(user->eventUpdate(), &ZQVContacts::onUserUpdate);
    }
    refresh();
    // `user` is tested first, so dropping the choice doesn't use up toWrite_. contactUpdate(true)
    // relies on this: it sets the flag and then calls userCurrent(nullptr).
    if (user && std::exchange(toWrite_, false)) m_input->awaitText();
}

/// Updates what depends on the contact who is chosen.
void ZQVContacts::refresh() {
    constexpr std::int32_t lastOfHouse = 10;  // ids up to here belong to the club
    const bool chosen = m_userCurrent != nullptr;
    m_input->setInteractable(chosen);
    for (const engine::Object* button : {m_sendButton.get(), m_smilesButton.get()})
        if (button) button->get<engine::Selectable>()->setInteractable(chosen);
    engine::setText(m_inputPlaceholder, chosen ? localizable("chat.chat_place", "Type your message here")
                                               : localizable("chat.contacts_place", "Choose a player to conversate"));
    std::string caption = localizable(chosen ? "chat.contact_captionHistory" : "chat.chat_captionHistory");
    // The nick may still be empty. An update of the chosen player runs refresh() again, which then
    // adds it.
    if (chosen && !m_userCurrent->m_nick().empty()) caption += " - " + m_userCurrent->m_nick();
    engine::setText(m_captionHistory, caption);
    // A player who is only ignored is no contact.
    engine::setActive(m_deleteButton, chosen && m_userCurrent->m_id() > lastOfHouse && !m_userCurrent->isNobody());
}

// May be called again for a player who is already listed: then it just brings the mark and the
// alpha up to date, and makes a choice that was waiting.
void ZQVContacts::addUser(const User& user, float alpha) {
    if (!m_users.contains(user->m_id())) {
        auto* made = dynamic_cast<ZQVContactsUserCellHolder*>(makeHolder(user));
        if (!made) return;
        m_users[user->m_id()] = made;
        engine::setActive(m_nobody, false);
        made->onShortCellTouch = [this](const User& touched) { onUserShortPress(touched); };
        made->onLongCellTouch = [this](const User& touched) { onUserLongPress(touched); };
        // The chosen player can get a new holder, as when they come online, and it needs the
        // highlight again.
        if (user == m_userCurrent) made->turnOnHighlightSelection();
        if (user->m_notify()) {
            made->turnOnNotification();
            made->object().toBack();
        }
    } else if (auto* shown = holder(user); shown && shown->needTurnOnNotification != user->m_notify()) {
        // This player wrote, or was read elsewhere, while the list was hidden.
        user->m_notify() ? mark(user) : shown->turnOffNotification();
    }
    if (auto* shown = holder(user)) shown->alphaTo(alpha, 0, 0);  // they may have come or gone without a push
    // Now that the holder stands in the list, userCurrent() can carry out the wish, unless the
    // view is hidden.
    if (m_userShow == user) userCurrent(user);
}

// The entry is erased at once, though the holder may still be shrinking. The same player can
// therefore get a new holder right away.
void ZQVContacts::delUser(const User& user) {
    if (auto* gone = holder(user)) gone->DestroyAnimated();
    m_users.erase(user->m_id());
}

void ZQVContacts::addUsers() {
    if (!m_contact) return;
    const auto& contacts = m_contact->m_usersContact;
    const auto& ignored = m_contact->m_usersIgnore;
    const auto others = strangers(*m_contact);
    // Works on a copy, as delUser() erases from m_users. The chosen player stays even if no list
    // names them any more, so that the conversation doesn't lose its holder.
    for (const auto& [id, holder] : std::vector(m_users.begin(), m_users.end()))
        if (const auto user = ZQMUser::zqUser(id); user != m_userCurrent && !contacts.contains(id) &&
                                                   !ignored.contains(id) &&
                                                   std::find(others.begin(), others.end(), user) == others.end())
            delUser(user);
    // The server doesn't tell whether strangers are online.
    const auto alpha = [&](const User& user) {
        // An offline contact is drawn with m_alphaOffline, 0.4 by default, but an offline stranger
        // with 1.
        const bool known = contacts.contains(user->m_id()) || ignored.contains(user->m_id());
        return known && !user->m_online() ? m_alphaOffline : 1;
    };
    // Kept in a local, because choosing this player clears m_userShow and the holder is needed
    // again at the end. They are added first, and so get a holder even when none of the lists
    // names them.
    const User first = m_userShow;
    if (first) addUser(first, alpha(first));
    // Six passes give the order in which holders are made: online friends, neutral players and
    // enemies, then the same three offline. Strangers and ignored players follow.
    for (const bool online : {true, false})
        for (const std::int32_t relation :
             {ZQContact::relationFriend, ZQContact::relationNeutral, ZQContact::relationEnemy})
            for (const auto& [id, user] : std::vector(contacts.begin(), contacts.end()))
                if (user->m_online() == online && user->m_relation() == relation) addUser(user, alpha(user));
    for (const User& user : others) addUser(user, alpha(user));
    for (const bool online : {true, false})
        for (const auto& [id, user] : std::vector(ignored.begin(), ignored.end()))
            if (user->m_online() == online) addUser(user, alpha(user));
    if (auto* chosen = holder(first)) chosen->object().toBack();  // above those with unread messages
    // An empty list is announced only once m_info is set; before that, the contacts may simply not
    // have arrived.
    engine::setActive(m_nobody, m_contact->m_info && m_users.empty());
}

void ZQVContacts::clearMessages() {
    clearDropped();
    for (const auto& [message, cell] : m_messages)
        if (cell) cell->retire(true);
    m_messages.clear();
}

// Needs a contact service and a chosen player; the callers see to both. A player without a history
// just leaves the conversation empty.
void ZQVContacts::addMessages() {
    const auto history = m_contact->m_historyUser.find(m_userCurrent->m_id());
    if (history == m_contact->m_historyUser.end()) return;
    // A copy, because addMessage() calls m_contact->receive() inside the loop, and a change to the
    // history would break the iteration.
    for (const auto& message : std::vector(history->second)) addMessage(message);
}

// Returns false for a message of another conversation or one that already has a cell, which lets
// callers offer the same history repeatedly.
bool ZQVContacts::addMessage(const std::shared_ptr<ZQContactMessage>& message) {
    constexpr std::size_t most = 50;
    if (!m_userCurrent || (message->m_sender != m_userCurrent && message->m_receiver != m_userCurrent)) return false;
    if (std::any_of(m_messages.begin(), m_messages.end(), [&](const auto& shown) { return shown.first == message; }))
        return false;
    // The 51st message pushes out the oldest, so at most 50 stay in m_messages.
    if (m_messages.size() == most) {
        drop(m_messages.front().second);
        m_messages.pop_front();
    }
    // Stands after the checks, so only a message that is about to be shown is reported as
    // received.
    m_contact->receive(message->m_sender);
    const bool own = message->m_sender && message->m_sender->isSelf();
    // The type overrides the side: a gift or award gets its own template even when the player sent
    // it.
    auto* prefab = own ? &m_contactsMyMessageToAllCell : &m_contactsUserMessageToAllCell;
    if (message->m_type == ZQContactMessage::typeUserAward) {
        prefab = &m_contactsAwardMessageToAllCell;
        tellOnce(&ZQVContacts::awardsSeen);
    } else if (message->m_type == ZQContactMessage::typeUserGift) {
        prefab = &m_contactsGiftMessageToAllCell;
        tellOnce(&ZQVContacts::giftsSeen);
    } else if (message->m_type == ZQContactMessage::typeUserCompetition) {
        prefab = &m_contactsCompetitionMessageCell;
    }
    auto* cell = (*prefab)->instantiate<ZQVContactsMessage>(m_historyPlace);
    cell->onUserButtonShortPress1Delegate = [this, message] { onUserShortPress1(message->m_sender, message->m_text); };
    cell->setMessage(message);
    m_messages.emplace_back(message, cell);
    scrollToEnd();
    return true;
}

/// Calls `seen` once, however many awards or gifts come together.
void ZQVContacts::tellOnce(void (ZQVContacts::*seen)()) {
    // With three gifts in one history, the first schedules giftsSeen() and the other two find it
    // pending, so the service is told once.
    if (!isCallPending(seen)) callLater(seen, 0);
}

void ZQVContacts::awardsSeen() {
    // The call comes delayed, and the service may be gone by then.
    if (m_contact) m_contact->receiveAwards();
}
void ZQVContacts::giftsSeen() {
    if (m_contact) m_contact->receiveGifts();
}

/// Marks the sender of something unread, and moves them to the top of the list.
void ZQVContacts::mark(const User& sender) {
    if (!sender || sender->isMe()) return;
    // A stranger's first message finds no holder. addUsers() makes one, as the sender now has a
    // history, and the holder is looked up afterwards.
    if (!holder(sender)) addUsers();
    auto* marked = holder(sender);
    // After a logon the server also sends what was read: that gets no mark.
    if (!marked || !sender->m_notify() || (sender == m_userCurrent && !isHidden())) return;
    marked->turnOnNotification();
    marked->object().toBack();
    if (auto* scroll = m_usersPlace->findAbove<engine::ScrollView>()) scroll->setNormalizedPosition({0, 1});
}

void ZQVContacts::onText(const std::shared_ptr<ZQContactMessage>& message) {
    const User &sender = message->m_sender, &receiver = message->m_receiver;
    // The player's own message belongs here only if it went to the chosen partner.
    const bool own = sender && sender->isSelf() && receiver == m_userCurrent;
    // While the view is hidden, every message waits, so that they are shown in order afterwards.
    m_missed = m_missed || isHidden();
    // A message that isn't shown now isn't lost: addMessages() takes it from the history later.
    // m_missed counts even if the view has just become visible, since showing this message before
    // the older ones would break the order.
    if (!m_userCurrent || !(own || sender == m_userCurrent) || m_missed) return mark(sender);
    sender->m_notify(false);
    addMessage(message);
}

void ZQVContacts::onWaits(ZQEvent& e) {
    // An id of 0 means that the event concerns no player, and nothing is marked.
    if (const std::int32_t id = Drafts::partner(e.m_info.as<std::string>(""))) mark(ZQMUser::zqUser(id));
}

void ZQVContacts::onContactEvent(ZQEvent& e) {
    const auto message = e.m_data.share<ZQContactMessage>();
    if (!message) return;
    const User sender = message->m_sender;
    switch (message->m_type) {
        case ZQContactMessage::typeOnline:
        case ZQContactMessage::typeInfo:
            addUsers();
            refresh();  // the chosen one may be a contact now, or none any more
            break;
        case ZQContactMessage::typeOffline:
            // The whole list goes at once, without the shrinking of delUser(). m_userCurrent is
            // kept, and addUser() highlights that player again when a new list is built.
            for (const auto& [id, holder] : m_users)
                if (holder) holder->object().destroy();
            m_users.clear();
            clearMessages();
            break;
        case ZQContactMessage::typeUserContactAdd:
            addUser(sender, sender->m_online() ? 1 : m_alphaOffline);
            if (sender == m_userCurrent) refresh();
            break;
        case ZQContactMessage::typeUserContactDel:
            // The choice is dropped first, because addUsers() never removes the holder of the
            // chosen player.
            if (sender == m_userCurrent) userCurrent(nullptr);
            addUsers();  // ignored players stay in the list
            break;
        case ZQContactMessage::typeUserOnline:
        case ZQContactMessage::typeUserOffline:
            // The holder is replaced rather than changed: the old one shrinks away while
            // addUsers() makes a new one with the right alpha. Somebody who came online then moves
            // to the top.
            delUser(sender);
            addUsers();
            if (auto* moved = holder(sender); moved && sender->m_online()) moved->object().toBack();
            break;
        case ZQContactMessage::typeUserMessage:
        case ZQContactMessage::typeUserAward:
        case ZQContactMessage::typeUserGift: onText(message); break;
        case ZQContactMessage::typeUserCompetition: mark(sender); break;
        default: break;
    }
}

// Gives false without a partner, or else the result of sending the text itself.
bool ZQVContacts::sendMessage(const std::string& text) {
    if (!m_userCurrent || !m_contact) return false;
    const auto send = [this](std::int32_t type, const std::string& words) {
        const auto message =
            ZQContactMessage::message(std::to_string(m_userCurrent->m_id()), type, "", m_userCurrent, words, "");
        message->m_relation = ZQContact::relationNeutral;
        return m_contact->send(message);
    };
    // Strangers don't receive each other's texts, so the receiver becomes a contact first.
    if (m_userCurrent->isNobody()) send(ZQContactMessage::typeUserContactAdd, "");
    return send(ZQContactMessage::typeUserMessage, text);
}

void ZQVContacts::onUserShortPress(const User& user) {
    // The first press chooses a player, and another press on the same one opens the profile.
    if (user == m_userCurrent) return onUserLongPress(user);
    userCurrent(user);
    m_input->awaitText();
}

void ZQVContacts::onUserLongPress(const User& user) {
    ZQVUser::showProfile(user);
}

void ZQVContacts::onDeleteContactPress() {
    if (m_userCurrent) deleteContact(m_userCurrent);
}

// Only asks and sends. The list changes when onContactEvent() gets typeUserContactDel.
void ZQVContacts::deleteContact(const User& user) {
    auto* question = ZQVModalManager::manager()->modalShow<ZQVModalYesNo>();
    if (!question) return;
    std::string title = ZQLocalizator::text("chat.contact_del_title");
    if (!user->m_nick().empty()) title += "\n" + user->m_nick();  // the list behind the question may have moved
    question->setLabes(title, ZQLocalizator::text("chat.contact_del_yes"), ZQLocalizator::text("chat.contact_del_no"),
                       ZQLocalizator::text("chat.contact_del_desc"));
    // Holds the player who was asked about, not m_userCurrent, so the answer is right even if
    // another contact is chosen while the question is open.
    question->onYesPressDelegate = [user] {
        const auto message = ZQContactMessage::message(std::to_string(user->m_id()),
                                                       ZQContactMessage::typeUserContactDel, "", user, "", "");
        message->m_relation = user->m_relation();
        ZQApplication::app()->contact()->send(message);
    };
}

void ZQSContacts::OnZQSceneCreate() {
    disableContactsButton();
    setCaption(localizable("contact.titleContact", "Contact"));
    turnOffMessageNotification();
    m_contactView = contactViewPrefab->instantiate<ZQVContacts>(&object());
    // Without a player in the context, contactOpen() picks the partner itself.
    m_contactView->contactOpen(m_context.share<ZQMUser>());
}

void ZQSContacts::OnZQSceneOpen() {
    // `false` keeps a conversation that is already chosen; only a forced update would drop it.
    m_contactView->contactUpdate(false);
}

void ZQSContacts::onWake() {
    // Asks for the contact information again after a sleep and brings the list up to date, without
    // changing the chosen partner.
    m_contactView->contactUpdate(false);
}
