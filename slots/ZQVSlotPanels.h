#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "ui/ZQVObject.h"

namespace ZQ::Slot::Slots {

class IMatch3Round;
class ZQMSlotModel;
class ZQVSlotLines;
class ZQWSlot;

/// Base of the small views that follow a machine's events.
class SlotPanel : public ZQVObject {
public:
    void onCreate() override;

    engine::WeakRef<ZQWSlot> m_slot;
    std::shared_ptr<ZQMSlotModel> m_model;
};

/// What the machine has to say: that money is short, that free rounds begin, what they have won. Goes by itself.
class ZQVSlotPopup : public SlotPanel {
public:
    void onCreate() override;
    void hidePopup();
    /// Where chips come from.
    void bank();

    engine::WeakRef<engine::Text> m_text;
    engine::WeakRef<engine::Object> m_backInfo, m_backWin, m_backLose;

private:
    void onBalanceLessBet(ZQEvent& e);
    void onBalanceLessWin(ZQEvent& e);
    void onFreespinFirst(ZQEvent& e);
    void onFeatureWin(ZQEvent& e);
    void onSpinStart(ZQEvent& e) { hidePopup(); }
    void say(const std::string& text, engine::Object* back, bool button, float seconds);
};

/// How many free rounds there are, which one it is, and what they have won.
class ZQVSlotFreegame : public SlotPanel {
public:
    void onCreate() override;
    void hidePopup();
    /// Shows what the last visit has left. It may have been offered before there was this panel.
    void resume();

    engine::WeakRef<engine::Text> m_txtFreespinCurrent, m_txtFreespinAll, m_txtMulti, m_txtWin;
    engine::WeakRef<engine::Object> m_multi;  // nothing is shown to be multiplied by one

private:
    void onFreespinFirst(ZQEvent& e);
    void onFreespinResult(ZQEvent& e) { showOffered(); }
    void onSpinStart(ZQEvent& e);
    void onAnimPassive(ZQEvent& e) { showWin(); }
    void onPopupFreespinsResult(ZQEvent& e) { hidePopup(); }
    void showOffered();
    void showCounts(std::int64_t current);
    void showWin();
};

/// The six boosters for the match-3 round, which spins bring. A higher coin opens more of them.
class ZQVSlotBoosters : public SlotPanel {
public:
    void onCreate() override;

    engine::WeakRef<engine::Image> m_cellDel, m_line, m_bomb, m_lightning, m_cellAny, m_steps;
    engine::WeakRef<engine::Text> m_txtCellDel, m_txtLine, m_txtBomb, m_txtLightning, m_txtCellAny, m_txtSteps;
    /// The colour of one that could be had and isn't there.
    engine::Color m_glow{1, 0.85f, 0.46f, 0.6f};

private:
    engine::Image* image(std::int32_t id) const;
    engine::Text* count(std::int32_t id) const;
    void onBoosterAddAnim(ZQEvent& e);
    void onChange(ZQEvent& e) { boosterSet(); }
    void boosterSet();

    engine::WeakRef<ZQVObject> match3_;
    const IMatch3Round* round() const;
};

/// Shows a line alone while the pointer rests on its cap.
class ZQVSlotCapOver : public engine::Component {
public:
    void idSet(std::int32_t id) { m_id = id; }
    void onPointerEnter();
    void onPointerExit();

    std::int32_t m_id = 0;
    engine::WeakRef<ZQVSlotLines> m_lines;

protected:
    void engineStart() override;
};

}  // namespace ZQ::Slot::Slots
