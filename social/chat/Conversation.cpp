#include "social/chat/Conversation.h"

#include "app/ZQApplication.h"
#include "core/Utf16.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/Parts.h"
#include "engine/Platform.h"
#include "engine/ScrollView.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"
#include "social/chat/Drafts.h"
#include "social/chat/MessageCell.h"
#include "social/chat/ZQVChatUserCell.h"
#include "social/chat/ZQVSmileText.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

static const auto declaration = engine::Class<Conversation>("Conversation")
                                    .base<ZQVObject>()
                                    .field("m_historyScroll", &Conversation::m_historyScroll)
                                    .field("m_historyPlace", &Conversation::m_historyPlace)
                                    .field("m_usersPlace", &Conversation::m_usersPlace)
                                    .field("m_input", &Conversation::m_input)
                                    .optional("m_inputPlaceholder", &Conversation::m_inputPlaceholder)
                                    .optional("m_caption", &Conversation::m_caption)
                                    .optional("m_captionHistory", &Conversation::m_captionHistory)
                                    .optional("m_panelSmiles", &Conversation::m_panelSmiles)
                                    .optional("m_smilesButton", &Conversation::m_smilesButton)
                                    .field("m_commonUserCell", &Conversation::m_commonUserCell)
                                    .field("m_commonUserCellHolderPrefab", &Conversation::m_commonUserCellHolderPrefab)
                                    .operation("onTextEditEnd", &Conversation::onTextEditEnd)
                                    .operation("onTextClear", &Conversation::onTextClear)
                                    .operation("openPanelSmiles", &Conversation::openPanelSmiles)
                                    .operation("closePanelSmiles", &Conversation::closePanelSmiles)
                                    .operation("switchPanelSmiles", &Conversation::switchPanelSmiles)
                                    .operation("onUserFindPress", &Conversation::onUserFindPress);

void Conversation::onAwake() {
    m_input->addValidator(this, &Conversation::validateInput);
    m_input->changed.connect(this, &Conversation::onWritten);
    if (!m_input->label) return;
    auto* smileys = m_input->label->object().add<ZQVSmileText>();
    smileys->m_textField = m_input->label;
    smileys->m_still = true;
    m_input->showBy(smileys, &ZQVSmileText::setText);
}

void Conversation::onStart() {
    closePanelSmiles();
}

void Conversation::onRetire() {
    talkTo("");
    ZQVObject::onRetire();
}

void Conversation::talkTo(const std::string& whom) {
    const auto* app = ZQApplication::app();
    const auto* session = app ? app->session() : nullptr;
    const std::string next = whom.empty() || !session ? "" : Drafts::conversation(session->id(), whom);
    if (next == conversation_ || !m_input) return;
    if (!conversation_.empty()) eventUnsign(Drafts::eventBack(conversation_), &Conversation::onDraftReturned);
    leaveDraft();
    conversation_ = next;
    if (!conversation_.empty()) eventSign(Drafts::eventBack(conversation_), &Conversation::onDraftReturned);
    takeDraft();
}

/// Empties the input. Its text goes to the view that shows the same conversation now, or waits as a draft.
void Conversation::leaveDraft() {
    const std::string text = m_input ? m_input->text() : "";
    if (text.empty()) return;
    m_input->setText("");
    if (!conversation_.empty()) Drafts::all().leave(conversation_, text, cut_);
}

/// Moves the draft into the input if this view is in view and the session is open. Otherwise the player finds it later.
/// Text that the input has no room for waits until the input is empty.
void Conversation::takeDraft() {
    if (conversation_.empty() || !running() || !ZQApplication::app()->session()->isValid()) return;
    if (const auto* scene = object().findAbove<ZQVSceneBase>(); scene && !scene->isInView()) return;
    const std::string draft = Drafts::all().take(conversation_), written = m_input->text();
    if (draft.empty()) return;
    cut_ = false;
    const std::string text = Drafts::joined(draft, written);
    const std::string shown =
        m_input->limit ? ZQVSmileText::first(text, static_cast<std::size_t>(m_input->limit)) : text;
    if (shown != text && !written.empty()) return Drafts::all().keep(conversation_, draft);
    m_input->setText(shown);
    m_input->caretToEnd();
    Drafts::all().keep(conversation_, text.substr(shown.size()));
    cut_ = shown != text;
}

void Conversation::engineEnabled() {
    scrollToEnd();
    takeDraft();
}

void Conversation::engineDisabled() {
    closePanelSmiles();
    leaveDraft();
}

bool Conversation::isAtEnd() const {
    return m_historyScroll->normalizedPosition().y < 0.01f;
}

/// Keeps the last messages in view when the window gets lower. A draft may have come before the input had its width.
void Conversation::engineResized() {
    callLater(&Conversation::fitLine, 0);
    if (isAtEnd()) scrollToEnd();  // the history still has its old size here
}

void Conversation::showSmiles(bool shown) {
    if (m_panelSmiles) m_panelSmiles->setActive(shown);
    // The button's next press does the opposite, so it means something else.
    if (m_smilesButton) m_smilesButton->setContentId(reinterpret_cast<std::uintptr_t>(m_smilesButton.get()) + shown);
}

void Conversation::switchPanelSmiles() {
    if (!m_panelSmiles) return;
    showSmiles(!m_panelSmiles->active());
    goOnWriting();
}

bool Conversation::closeSmilesOnTop() {
    const auto* modals = ZQVModalManager::manager();
    auto* navigator = ZQNavigatorBase::navigator();
    const ZQVObject* top = modals && modals->modalCount() > 0 ? modals->modalGet(modals->modalCount() - 1) : nullptr;
    if (!top && navigator && navigator->sceneCount() > 0) top = navigator->LastSceneInStack();
    if (!top) return false;
    for (Conversation* talk : top->finds<Conversation>()) {
        if (!talk->m_panelSmiles || !talk->m_panelSmiles->active()) continue;
        talk->closePanelSmiles();
        return true;
    }
    return false;
}

void Conversation::onUserFindPress() {
    ZQNavigatorBase::navigator()->gotoScene("ZQSUserFind");
}

std::string Conversation::written() const {
    const std::string text = m_input->text();
    return text.substr(0, text.find_last_not_of('\n') + 1);
}

void Conversation::onTextEditEnd() {
    const std::string text = written();
    if (text.empty()) return onTextClear();
    if (!sendMessage(text)) return;
    Drafts::all().sent(conversation_, text);
    closePanelSmiles();
    onTextClear();
}

void Conversation::onTextClear() {
    m_input->setText("");
    takeDraft();
    goOnWriting();
}

/// On a desktop the player types on. Elsewhere the keyboard on the screen goes.
void Conversation::goOnWriting() {
    engine::deviceInfo().kind == engine::DeviceInfo::Kind::Desktop ? m_input->beginEditing() : m_input->endEditing();
}

/// Lets the input grow with its text, up to `most` lines.
void Conversation::fitLine() {
    constexpr float most = 4;
    auto* element = m_input->object().get<engine::LayoutElement>();
    if (!element || !m_input->label) return;
    const float line = m_input->label->lineHeight();
    const float written = engine::sizeHintOf(m_input->label->object(), 1).preferred;
    const float height = element->min.y + std::clamp(written, line, most * line) - line;
    if (height == element->preferred.y) return;
    const bool atEnd = isAtEnd();
    element->setPreferred({element->preferred.x, height});
    if (atEnd) scrollToEnd();
}

char32_t Conversation::validateInput(const std::string&, int, char32_t character) {
    if (!mayWrite()) return 0;
    if (character != U'\n') return character;
    onTextEditEnd();
    return 0;
}

void Conversation::append(const std::string& text) {
    m_input->setText(m_input->text() + text);
    m_input->caretToEnd();
    goOnWriting();
}

/// Adds nothing if the input has no room for the whole sign: half of it would mean nothing.
void Conversation::onTextAddSmile(const std::string& sign) {
    const std::string added = " " + sign + " ";
    const auto length = static_cast<int>(utf16::length(m_input->text() + added));
    // The press on the smiley has taken the focus from the input.
    if (!mayWrite() || (m_input->limit && length > m_input->limit)) return goOnWriting();
    append(added);
}

void Conversation::onUserShortPress1(const User& sender, const std::string& text) {
    constexpr std::size_t most = 40;
    // The press on the message has taken the focus from the input.
    if (!sender || sender->m_nick().empty() || !mayWrite()) return goOnWriting();
    const bool longer = utf16::length(text) > most;
    append(fmt::format("[{}]: \"{}{}\"\n", sender->m_nick(), ZQVSmileText::first(text, most), longer ? "..." : ""));
}

void Conversation::scrollToEnd() {
    if (!object().activeInTree()) return clearDropped();
    stopRoutine("end");
    run(toEnd(), "end");
}

void Conversation::clearDropped() {
    for (const auto& cell : std::exchange(dropped_, {}))
        if (cell) {
            cell->object().setActive(false);  // takes no more room in this frame
            cell->retire(true);
        }
}

engine::Routine Conversation::toEnd() {
    co_await engine::endOfFrame();
    co_await engine::nextFrame();  // cells made in this frame have their size now
    clearDropped();
    co_await engine::endOfFrame();
    m_historyScroll->stop();
    m_historyScroll->setNormalizedPosition({0, 0});
}

ZQVChatUserCellHolder* Conversation::makeHolder(const User& user) {
    return dynamic_cast<ZQVChatUserCellHolder*>(
        ZQVScrollCellHolder::add(*m_commonUserCellHolderPrefab, m_commonUserCell, *m_usersPlace, user));
}
