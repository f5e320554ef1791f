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

/// A notice of the machine: the player has too few chips, free games begin, or what they have won. It hides itself.
class ZQVSlotPopup : public SlotPanel {
public:
    void onCreate() override;
    void hidePopup();
    /// Opens the bank.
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

/// Shows how many free games there are, which one is on, and what they have won.
class ZQVSlotFreegame : public SlotPanel {
public:
    void onCreate() override;
    void hidePopup();
    /// Shows the free games left from the last visit. They may have been offered before this panel was created.
    void resume();

    engine::WeakRef<engine::Text> m_txtFreespinCurrent, m_txtFreespinAll, m_txtMulti, m_txtWin;
    engine::WeakRef<engine::Object> m_multi;  // hidden while the multiplier is 1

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

/// The six boosters for the match-3 round, which can be won by spins. A higher coin opens more of them.
class ZQVSlotBoosters : public SlotPanel {
public:
    void onCreate() override;

    engine::WeakRef<engine::Image> m_cellDel, m_line, m_bomb, m_lightning, m_cellAny, m_steps;
    engine::WeakRef<engine::Text> m_txtCellDel, m_txtLine, m_txtBomb, m_txtLightning, m_txtCellAny, m_txtSteps;
    /// The colour of a booster that is open, but that the player doesn't have.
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

/// Shows a line alone while the pointer rests on its cap, the number at the line's end.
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
