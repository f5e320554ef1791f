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

/// What the views of chat rooms and of contacts have in common: what was said,
/// read from its end, the people beside it, and a line to write in, with
/// smileys. A text leaves the line only when it was sent, and comes back when
/// it got lost. What stands in the line waits there until the player comes back
/// to that conversation, in whatever view.
class Conversation : public ZQVObject {
public:
    using User = std::shared_ptr<ZQMUser>;

    void onAwake() override;
    void onStart() override;
    void onRetire() override;

    /// Sends what stands in the line.
    void onTextEditEnd();
    void onTextClear();
    void onTextAddSmile(const std::string& sign);
    void openPanelSmiles() { showSmiles(true); }
    void closePanelSmiles() { showSmiles(false); }
    void switchPanelSmiles();
    /// Those that are open in the view on top, for the back key; false when none are.
    static bool closeSmilesOnTop();
    void onUserFindPress();
    /// The return key sends.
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
    /// False when it can't be sent now.
    virtual bool sendMessage(const std::string& text) = 0;
    virtual bool mayWrite() const { return true; }
    /// What stands in the line, without line breaks at its end.
    std::string written() const;
    void append(const std::string& text);
    /// What comes next is for this room or player, or for nobody.
    void talkTo(const std::string& whom);
    void scrollToEnd();
    /// The cell goes as soon as the end is in view: what one reads would jump before.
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
    void fitLine(const std::string& text);
    void onDraftReturned(ZQEvent&) { takeDraft(); }
    void onArrived(ZQEvent& e);
    engine::Routine toEnd();

    std::string conversation_;  // as Drafts names it
    bool cut_ = false;          // the line had no room for the end of the draft, which waits
    std::vector<engine::WeakRef<MessageCell>> dropped_;
};
