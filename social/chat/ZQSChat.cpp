/*
 * Puts a chat view on a scene: creation makes it, opening joins the lobby without a password,
 * waking refreshes it and destruction closes it.
 */
#include "social/chat/ZQSChat.h"

#include "engine/Class.h"
#include "social/chat/ZQVChat.h"

static const auto declaration =
    engine::Class<ZQSChat>("ZQSChat").base<ZQVSceneBase>().field("chatViewPrefab", &ZQSChat::chatViewPrefab);

void ZQSChat::OnZQSceneCreate() {
    setCaption(localizable("chat.titleChat", "Profile"));
    m_chatView = chatViewPrefab->instantiate<ZQVChat>(&object());
}

void ZQSChat::OnZQSceneOpen() {
    m_chatView->chatOpen(ZQVChat::lobby, "");
}

void ZQSChat::onWake() {
    m_chatView->chatReopen();
}

void ZQSChat::OnZQSceneDestroy() {
    // The weak reference is empty if the view went first.
    if (m_chatView) m_chatView->chatClose();
}
