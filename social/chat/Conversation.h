#pragma once
#include "core/Names.h"
#include "engine/Template.h"
#include "ui/ZQVObject.h"

class MessageCell;
class ZQVChatUserCell;
class ZQVChatUserCellHolder;
namespace engine {
class ScrollView;
class Text;
class TextInput;
}  // namespace engine

/// Base of the views of chat rooms and of contacts: the history, scrolled to its end, the people beside it, and an
/// input with smileys. The input keeps a text that can't be sent, and gets back one that got lost. A text that isn't
/// sent yet is kept as a draft until the player comes back to that conversation, in any view.
class Conversation : public ZQVObject {
public:
    using User = std::shared_ptr<ZQMUser>;

    void onAwake() override;
    void onStart() override;
    void onRetire() override;

    /// Sends the text in the input.
    void onTextEditEnd();
    void onTextClear();
    void onTextAddSmile(const std::string& sign);
    void openPanelSmiles() { showSmiles(true); }
    void closePanelSmiles() { showSmiles(false); }
    void switchPanelSmiles();
    /// Closes the smileys that are open in the modal or scene on top, for the back key. Returns false if none are.
    static bool closeSmilesOnTop();
    void onUserFindPress();
    /// Makes the return key send the text, and refuses every character while mayWrite() is false.
    char32_t validateInput(const std::string& text, int index, char32_t character);
    void onUserShortPress1(const User& sender, const std::string& text);

    engine::WeakRef<engine::ScrollView> m_historyScroll;
    engine::WeakRef<engine::Object> m_historyPlace, m_usersPlace;
    engine::WeakRef<engine::TextInput> m_input;
    engine::WeakRef<engine::Text> m_inputPlaceholder, m_caption, m_captionHistory;
    engine::WeakRef<engine::Object> m_panelSmiles, m_smilesButton;
    engine::Template<ZQVChatUserCell> m_commonUserCell;
    engine::Template<ZQVChatUserCellHolder> m_commonUserCellHolderPrefab;

protected:
    /// Returns false if the text can't be sent now.
    virtual bool sendMessage(const std::string& text) = 0;
    virtual bool mayWrite() const { return true; }
    /// The text in the input, without line breaks at its end.
    std::string written() const;
    void append(const std::string& text);
    /// Keeps the input's text as a draft, and shows the draft for `whom`, named by Drafts::room() or Drafts::player().
    /// Empty for nobody.
    void talkTo(const std::string& whom);
    void scrollToEnd();
    /// Removes the cell later, when the history next scrolls to its end. Before that, the text that the player reads
    /// would jump.
    void drop(engine::WeakRef<MessageCell> cell) { dropped_.push_back(std::move(cell)); }
    void clearDropped();
    ZQVChatUserCellHolder* makeHolder(const User& user);
    void engineEnabled() override;
    void engineDisabled() override;
    void engineResized() override;

private:
    bool isAtEnd() const;
    void showSmiles(bool shown);
    void takeDraft();
    void leaveDraft();
    void goOnWriting();
    void onWritten(const std::string&) { fitLine(); }
    void fitLine();
    void onDraftReturned(ZQEvent&) { takeDraft(); }
    engine::Routine toEnd();

    std::string conversation_;  // the conversation that is shown, as Drafts::conversation() names it; empty for none
    bool cut_ = false;          // the input had no room for the end of the draft, which waits
    std::vector<engine::WeakRef<MessageCell>> dropped_;
};
