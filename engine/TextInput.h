#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/Action.h"
#include "engine/Selectable.h"
#include "engine/Signal.h"
#include "engine/Text.h"

namespace engine {

/// A line, or several, of text that the player edits.
class TextInput : public Selectable,
                  public PointerClickHandler,
                  public DragBeginHandler,
                  public DragHandler,
                  public SubmitHandler {
public:
    const std::string& text() const { return text_; }
    void setText(std::string text);

    /// At every change of the text, also by code; at the end of editing: on submit, and on loss of focus when asked for.
    Signal<const std::string&> changed, ended;
    Action change, submitted;
    bool endOnFocusLoss = false;

    /// Accepting input: it has the focus and a caret.
    bool editing() const { return editing_; }
    void beginEditing();
    void endEditing();

    /// Called for each typed character in the order they were added; gives the character to insert, or 0 for none.
    using Validator = char32_t (TextInput::*)(const std::string& text, int place, char32_t character);
    template <class T>
    void addValidator(char32_t (T::*validator)(const std::string&, int, char32_t)) {
        validators_.push_back(static_cast<Validator>(validator));
    }

    void pointerDown(PointerEvent& event) override;
    void pointerClick(PointerEvent& event) override;
    void dragBegin(PointerEvent& event) override;
    void drag(PointerEvent& event) override;
    void submit() override;
    void focusGained() override;
    void focusLost() override;

    enum class Content { Any, Whole, Decimal, Letters, Email, Password };
    friend constexpr const char* names(Content) { return "any whole decimal letters email password"; }

    std::string text_;
    Ref<Text> label;           // shows the text
    Ref<Graphic> placeholder;  // shown while there is none
    Content content = Content::Any;
    int limit = 0;  // characters; 0: none
    bool lines = false, readOnly = false;
    Color caretColor, selectionColor{0.66f, 0.81f, 1, 0.75f};
    bool ownCaretColor = false;
    float caretWidth = 1;

protected:
    void engineEnabled() override;
    void engineDisabled() override;
    void engineUpdate() override;

private:
    std::vector<Validator> validators_;
    bool editing_ = false;
    int caret_ = 0, anchor_ = 0;
    Ref<Object> caretObject_;
};

}  // namespace engine
