/*
 * Shows one chat room: its users, its latest messages and an input. chatOpen() finds or makes a
 * room by name, and chatConnect() takes one made elsewhere; both enter it if need be and end in
 * chatUpdate(), which fills the lists from what the room knows. From then on onChatEvent() keeps
 * the view in step, until chatClose() detaches it. Views that open the same name share one ZQChat
 * through the rooms map.
 */
#include "social/chat/ZQVChat.h"

#include "core/ZQCallback.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "models/ZQMUser.h"
#include "social/chat/Drafts.h"
#include "social/chat/MessageCell.h"
#include "social/chat/ZQChat.h"
#include "social/chat/ZQChatMessage.h"
#include "social/chat/ZQVChatUserCell.h"
#include "ui/Errors.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVSceneBase.h"

static const auto declaration = engine::Class<ZQVChat>("ZQVChat")
                                    .base<Conversation>()
                                    .field("m_chatUserMessageToAllCell", &ZQVChat::m_chatUserMessageToAllCell)
                                    .field("m_chatMyMessageToAllCell", &ZQVChat::m_chatMyMessageToAllCell);

/// The rooms that views have entered.
static std::map<std::string, std::weak_ptr<ZQChat>> rooms;

void ZQVChat::onAwake() {
    Conversation::onAwake();
    engine::setText(m_inputPlaceholder, localizable("chat.room_place", "Type your message here"));
    engine::setText(m_caption, localizable("chat.chat_caption", "In chat"));
    engine::setText(m_captionHistory, localizable("chat.chat_captionHistory", "History"));
}

/// Fills the view anew: if another view had entered the room before, only users and messages that came since are here.
void ZQVChat::onStart() {
    clearUsers();
    clearMessages();
    if (m_needUpdate) chatUpdate();
    Conversation::onStart();
}

void ZQVChat::engineEnabled() {
    Conversation::engineEnabled();
    m_input->awaitText();
}

void ZQVChat::onRetire() {
    chatClose();
    Conversation::onRetire();
}

void ZQVChat::chatOpen(const std::string& name, const std::string& password) {
    if (m_chat && m_chatName != name) chatClose();
    logMsg(fmt::format("open '{}' private '{}'", name, password.empty() ? "no" : "yes"), "blue");
    if (!m_chat) {
        // The map holds weak pointers, so it doesn't keep a room alive. A second view of the lobby
        // gets the same object; once the last holder has let go, lock() gives null and a new room
        // is made.
        m_chat = rooms[name].lock();
        if (!m_chat) rooms[name] = m_chat = ZQChat::zqChat();
        m_chatName = name;
        own_ = true;
    }
    if (m_chat->isOpen() || m_chat->open(name, password)) follow();
    if (!m_chat->isEnter()) {
        // The wait starts before the request, so that even an immediate answer finds it and can
        // end it.
        wait();
        m_chat->enter();
    }
    chatUpdate();
}

// With own_ false, closing detaches the view without leaving the room. A room that isn't open yet
// is remembered but not followed, so this has to be called again once it is open.
void ZQVChat::chatConnect(const std::shared_ptr<ZQChat>& chat) {
    if (m_chat != chat) chatClose();
    if (!m_chat) {
        m_chat = chat;
        m_chatName = chat->m_name;
        own_ = false;
    }
    logMsg(fmt::format("connect '{}'", object().name()), "blue");
    if (!m_chat->isOpen()) return;
    follow();
    if (!m_chat->isEnter()) {
        wait();
        m_chat->enter();
    }
    chatUpdate();
}

void ZQVChat::follow() {
    talkTo(Drafts::room(m_chatName));
    eventSign(m_chat->eventName(), &ZQVChat::onChatEvent);
}

/// Blocks the scene until the room answers; not at a table. ZQChat asks again by itself when the connection breaks.
void ZQVChat::wait() {
    auto* scene = object().findAbove<ZQVSceneBase>();
    if (!m_chatGame && scene) m_waiting.begin(nullptr, scene->m_layout);
}

void ZQVChat::chatClose() {
    // A second call ends here; a scene and onRetire() may both close the view.
    if (!m_chat) return;
    logMsg(fmt::format("close '{}'", m_chatName), "blue");
    m_waiting.end();
    talkTo("");
    clearUsers();
    clearMessages();
    if (m_chat->isOpen()) eventUnsign(m_chat->eventName(), &ZQVChat::onChatEvent);
    // A count of 1 means that nobody else holds the room. With two lobby views and no other
    // holder, the first to close sees 2 and just lets go; the second sees 1 and leaves. The check
    // must come before m_chat is reset.
    if (own_ && m_chat.use_count() == 1) m_chat->leave();
    m_chat = nullptr;
    m_chatName.clear();
}

void ZQVChat::chatReopen() {
    logMsg(fmt::format("reopen '{}'", m_chatName), "blue");
    if (m_chat) chatUpdate();
}

void ZQVChat::chatUpdate() {
    // Before the start the update is only noted; onStart() clears the view and then makes up for
    // it.
    m_needUpdate = !isStarted();
    if (m_needUpdate || !m_chat) return;
    if (m_chat->isEnter()) {
        if (m_messages.empty()) addMessages();
        if (m_users.empty()) addUsers();
    }
    // A typeInfo event ends this wait. At a table the first test fails, so info() isn't even
    // called.
    if (!m_chatGame && m_chat->info()) wait();
}

/// Keeps a text that is sent before the server has let the player in. onChatEvent() sends it, unless the player has
/// changed the input meanwhile.
bool ZQVChat::sendMessage(const std::string& text) {
    // The text is kept only if enter() takes the request now. Otherwise an older kept text is
    // dropped, so that it can't go out later.
    hurried_ = m_chat && !m_chat->isEnter() && m_chat->enter() ? text : "";
    return m_chat && m_chat->send(ZQChatMessage::zqMessage(m_chatName, ZQChatMessage::typeRoomMessage, "", text),
                                  zqCallback(&Drafts::all(), &Drafts::onRoomAnswer));
}

void ZQVChat::clearUsers() {
    for (const auto& [id, holder] : m_users)
        if (holder) holder->object().destroy();
    m_users.clear();
}

void ZQVChat::addUsers() {
    clearUsers();
    // One pass over the room for each relation gives the order: the own player, friends, neutrals,
    // enemies, then nobody. The own player counts as relationMe whatever m_relation() says, and a
    // user whose relation isn't in this list gets no cell.
    for (const std::int32_t relation : {ZQMUser::relationMe, ZQMUser::relationFriend, ZQMUser::relationNeutral,
                                        ZQMUser::relationEnemy, ZQMUser::relationNobody})
        for (const auto& [id, user] : m_chat->m_users)
            if ((user->isMe() ? ZQMUser::relationMe : user->m_relation()) == relation) addUser(user);
}

void ZQVChat::addUser(const User& user) {
    if (m_users.contains(user->m_id())) return;
    auto* holder = makeHolder(user);
    if (!holder) return;
    holder->m_gameId = m_gameId;
    holder->onShortCellTouch = holder->onLongCellTouch = [this](const User& touched) { onUserLongPress(touched); };
    m_users[user->m_id()] = holder;
}

void ZQVChat::delUser(const User& user) {
    if (const auto* holder = m_users.find(user->m_id()); holder && *holder) (*holder)->DestroyAnimated();
    // The entry goes at once though the cell's removal is animated, so a user who comes back
    // quickly gets a new cell.
    m_users.erase(user->m_id());
}

void ZQVChat::clearMessages() {
    clearDropped();
    for (const auto& [message, cell] : m_messages)
        if (cell) cell->retire(true);
    m_messages.clear();
}

void ZQVChat::addMessages() {
    constexpr std::size_t most = 100;
    clearMessages();
    const auto& said = ZQChat::s_chatHistory[m_chatName];
    // Looks at the last 100 entries: with 250 in the history, i runs from 150 to 249. Entries of
    // other types use up places in that window, and addMessage() leaves just the last 30 room
    // messages on show.
    for (std::size_t i = said.size() > most ? said.size() - most : 0; i < said.size(); ++i)
        if (said[i]->m_type == ZQChatMessage::typeRoomMessage) addMessage(said[i]);
}

bool ZQVChat::addMessage(const std::shared_ptr<ZQChatMessage>& message) {
    constexpr std::size_t most = 30;
    // The same message can come from the history and as an event. Identity decides, not the text,
    // so two messages with equal words both appear.
    if (std::any_of(m_messages.begin(), m_messages.end(), [&](const auto& shown) { return shown.first == message; }))
        return false;
    if (m_messages.size() == most) {
        drop(m_messages.front().second);
        m_messages.pop_front();
    }
    const auto& sender = message->m_sender;
    auto& prefab = sender && sender->isMe() ? m_chatMyMessageToAllCell : m_chatUserMessageToAllCell;
    auto* cell = prefab->instantiate<MessageCell>(m_historyPlace);
    cell->onUserButtonShortPressDelegate = [this, sender] { onUserShortPress(sender); };
    cell->onUserButtonShortPress1Delegate = [this, message] { onUserShortPress1(message->m_sender, message->m_text); };
    cell->onUserButtonLongPressDelegate = [this, sender] { onUserLongPress(sender); };
    cell->fill(sender, message->m_text,
               message->m_date.empty() ? ZQCommon::timeFromMilliseconds(message->m_tick) : message->m_date);
    m_messages.emplace_back(message, cell);
    scrollToEnd();
    return true;
}

void ZQVChat::onChatEvent(ZQEvent& e) {
    const auto message = e.m_data.share<ZQChatMessage>();
    if (!message || !m_chat) return;
    switch (message->m_type) {
        case ZQChatMessage::typeEnter:
            m_waiting.end();
            addUsers();
            addMessages();
            // The kept text is taken out before it is sent, so a second enter event can't repeat
            // it. It goes out only if the input still holds it; after a failed entry the error is
            // shown instead.
            if (const std::string text = std::exchange(hurried_, {}); text.empty())
                break;
            else if (e.isError())
                showError(e.m_error);
            else if (text == written())
                onTextEditEnd();
            break;
        case ZQChatMessage::typeLeave:
            m_waiting.end();
            clearUsers();
            clearMessages();
            break;
        case ZQChatMessage::typeInfo:
            m_waiting.end();
            addUsers();
            break;
        case ZQChatMessage::typeUserAdd: addUser(message->m_sender); break;
        case ZQChatMessage::typeUserDel: delUser(message->m_sender); break;
        case ZQChatMessage::typeRoomMessage: addMessage(message); break;
        default: break;
    }
}

void ZQVChat::onUserShortPress(const User& user) {
    // Addresses the user in the input: Ann gives "[Ann] - ". A user without a name adds nothing.
    if (user && !user->m_nick().empty()) append(fmt::format("[{}] - ", user->m_nick()));
}

void ZQVChat::onUserLongPress(const User& user) {
    if (!user || !m_commonUserCell) return;
    // At a table it lies over the chat, which covers every scene.
    if (m_chatGame) return ZQVUser::showProfile(user);
    auto* navigator = ZQNavigatorBase::navigator();
    user->isMe() ? navigator->gotoScene("ZQSProfile")
                 : navigator->gotoScene(m_commonUserCell->UserView->m_userInfoScreen, user);
}
