#pragma once
#include "engine/Pointer.h"
#include "engine/Template.h"
#include "ui/ZQVObject.h"

class Conversation;
class ZQVSmileText;
class ZQVSmileButton;
namespace engine {
class LayoutElement;
class Text;
}  // namespace engine

/// All smileys to choose from. The chosen one is added to the text in the input.
class SmilePanel : public ZQVObject {
public:
    void onAwake() override;
    /// Shows the name of the smiley with this index; -1 for none.
    void showSignName(int sign);

    engine::WeakRef<engine::Object> m_place;
    /// The rows of smileys, which scroll where there is no room for all.
    engine::WeakRef<engine::LayoutElement> m_rows;
    engine::WeakRef<engine::Text> m_title, m_textInfo, m_textSign;
    engine::Template<ZQVSmileButton> m_button;

protected:
    void engineEnabled() override { fresh_ = true; }
    void engineLateUpdate() override;

private:
    /// Whether the panel was just enabled, so that its width isn't known yet.
    bool fresh_ = true;
};

class ZQVSmileButton : public ZQVObject,
                       public engine::PointerEnterHandler,
                       public engine::PointerExitHandler,
                       public engine::PointerDownHandler,
                       public engine::PointerUpHandler {
public:
    void onClick();
    void pointerEnter(engine::PointerEvent&) override { showName(true); }
    void pointerExit(engine::PointerEvent&) override { showName(false); }
    void pointerDown(engine::PointerEvent&) override { showName(true); }
    void pointerUp(engine::PointerEvent&) override { showName(false); }

    engine::WeakRef<ZQVSmileText> m_text;
    int m_sign = 0;

private:
    void showName(bool touched);
};
