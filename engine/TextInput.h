#pragma once
#include <string>
#include <vector>

#include "engine/Action.h"
#include "engine/Input.h"
#include "engine/Selectable.h"
#include "engine/Signal.h"
#include "engine/Text.h"

namespace engine {

class ScrollView;

/// A line, or several, of text that the player edits. Places in it count characters, not bytes. When the player leaves
/// a single line, blanks around the text are removed, since phones put one behind each word. In a password they count.
/// Nobody sees what stands in a password, so all of it is selected when its editing begins, and at each touch until
/// something is typed.
class TextInput : public Selectable,
                  public PointerClickHandler,
                  public DragReadyHandler,
                  public DragBeginHandler,
                  public DragHandler,
                  public SubmitHandler,
                  public TypingHandler {
public:
    const std::string& text() const { return text_; }
    void setText(std::string text);

    /// `changed` is sent at every change of the text, also by code. `ended` is sent at the end of editing: on submit,
    /// and with `endOnFocusLoss` also when the focus is lost. The actions are called just before: `change` and
    /// `submitted`.
    Signal<const std::string&> changed, ended;
    Action change, submitted;
    bool endOnFocusLoss = false;

    /// Whether the player is editing the text: it has the focus and shows a caret.
    bool editing() const { return editing_; }
    void beginEditing();
    void endEditing();
    /// On a desktop, lets what the player types from now on go to this input, though it wasn't pressed. It has the
    /// focus, but no caret until then, so that the back key still leads back. Does nothing while the player is editing
    /// another input.
    void awaitText();

    int caret() const { return caret_; }
    /// The caret's place while the text is being edited.
    const Transform& caretPlace() const;
    Rect caretBounds() const { return caretPlace().bounds(); }
    void caretToEnd();
    void selectAll();

    /// Adds a function that is called for each typed character, in the order in which they were added. It returns the
    /// character to insert, or 0 for none, and may change the text itself. The return key comes as a newline. A newline
    /// that was pasted among other characters is inserted without asking.
    template <class T>
    void addValidator(T* receiver, char32_t (T::*validator)(const std::string& text, int place, char32_t character)) {
        validators_.push_back({receiver, static_cast<Validate>(validator)});
    }
    template <class T>
    void addValidator(char32_t (T::*validator)(const std::string&, int, char32_t)) {
        addValidator(static_cast<T*>(this), validator);
    }

    /// Lets `show` fill the label in place of this input, for example with one gap for a picture in place of three
    /// characters. It returns the place in the text where each character of the label begins, and last the text's
    /// length. The caret only stands at these places, so that what is shown as one is selected and erased as one.
    /// Passwords are shown as ever.
    template <class T>
    void showBy(T* receiver, std::vector<int> (T::*show)(const std::string& text)) {
        show_ = {receiver, static_cast<Show>(show)};
        if (running()) showText();
    }

    void pointerDown(PointerEvent& event) override;
    void pointerUp(PointerEvent& event) override;
    void pointerClick(PointerEvent& event) override;
    void dragReady(PointerEvent& event) override;
    void dragBegin(PointerEvent& event) override;
    void drag(PointerEvent& event) override;
    void submit() override;
    void focusGained() override;
    void focusLost() override;
    void textTyped(std::string_view text) override;
    bool keyTyped(Key key) override;

    enum class Content { Any, Whole, Decimal, Letters, Email, Password };
    friend constexpr const char* names(Content) { return "any whole decimal letters email password"; }

    std::string text_;
    WeakRef<Text> label;           // shows the text
    WeakRef<Graphic> placeholder;  // shown while there is none
    Content content = Content::Any;
    int limit = 0;  // UTF-16 units that the text may have; 0: any number
    bool lines = false, readOnly = false;
    Color caretColor, selectionColor{0.66f, 0.81f, 1, 0.75f};
    bool ownCaretColor = false;  // whether to use caretColor; else the label's colour is used
    float caretWidth = 3;

protected:
    void engineEnabled() override;
    void engineDisabled() override;
    void engineResized() override;
    void engineUpdate() override;

private:
    using Validate = char32_t (Tracked::*)(const std::string&, int, char32_t);
    using Show = std::vector<int> (Tracked::*)(const std::string&);
    struct Validator {
        WeakRef<Tracked> receiver;
        Validate validate;
    };

    void goOn();
    void insert(std::u32string_view characters);
    char32_t allowed(char32_t character, bool pasted);
    int placeBy(int place, int step) const;
    void erase(int from, int to);
    void tellChange();
    void tellEnd();
    void dropBlanks();
    void moveCaret(int place, bool selecting);
    void selectWord();
    int placeAt(Vec2 screen) const;
    int placeBeside(int lines) const;
    bool isPlace(int place) const;
    int toLabel(int place) const;
    int fromLabel(int place) const;
    int edgeOfLine(int step) const;
    std::string selection() const;
    void showText();
    void showCaret();
    void keepInView();
    void scrollTo(const std::vector<Vec2>& places);
    void showMark(std::size_t index, Rect rect, const Color& color);

    std::vector<Validator> validators_;
    std::pair<WeakRef<Tracked>, Show> show_;
    std::vector<int> begins_;  // what `show_` has returned; empty if the label shows each character of the text
    bool editing_ = false, untold_ = false;
    bool written_ = false;        // whether the player has changed the text since editing began
    int caret_ = 0, anchor_ = 0;  // what is selected lies between them
    double touched_ = 0;          // when the caret was last moved: it blinks from then on
    int presses_ = 0;             // how many came in a row at one place
    Clock::Time pressed_{};
    Vec2 pressedAt_{0};
    bool began_ = false;                      // whether editing began with the last press
    int caretBefore_ = 0, anchorBefore_ = 0;  // where both were before that press
    WeakRef<ScrollView> page_;                // scroll view that the finger may mean to move
    Vec2 scrolled_{0};                        // how far the label was moved to show the caret
    WeakRef<Object> marks_;                   // the caret, and the selection's lines
};

}  // namespace engine
