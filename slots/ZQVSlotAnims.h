#pragma once
#include <optional>

#include "ui/ZQVObject.h"

#include "core/FilledText.h"
#include "slots/GreatWin.h"
namespace engine {
class Animator;
class Image;
class Text;
}  // namespace engine
namespace ZQ::Slot::Common {
class ZQVAnimHandler;
}

namespace ZQ::Slot::Slots {

class FreeLight;
class ZQMSlotModel;
class ZQMSlotSpinResult;
class ZQMSlotSpinResultComb;
class ZQVSlotLines;
class ZQWSlot;

/// Shows what a spin has won, as steps in a queue. First comes one win after the other, with its line, its cells and
/// the sum so far. Then all wins are shown until the next spin. If the spin has won a bonus game, that game begins in
/// between.
class ZQVSlotAnims : public ZQVObject {
public:
    using Comb = std::shared_ptr<const ZQMSlotSpinResultComb>;
    using Cells = std::vector<engine::WeakRef<engine::Animator>>;

    void onCreate() override;
    void onRetire() override;

    void infoSet(const std::string& text);
    /// One of the texts "slots.say_…".
    void say(const std::string& what, ZQ::Common::TextMarks marks = {});
    /// Shows `text` as the win; without a text, the model's last win.
    void winSet(std::optional<std::string> text = {});
    /// Says how much was won, or that nothing was.
    void sayResult(std::int64_t win);
    /// Stresses a new win in the text above the reels. A win that means more to the player is written in gold.
    void land(std::int64_t win);
    /// Whether the sum of a great win lies over the reels.
    bool isCelebrating() const { return m_greatWin && m_greatWin->isOn(); }
    /// Called when the player wants the next spin. Takes the sum of a great win away. After the last free game it leads
    /// to the result of all, which the player has to see before a spin costs chips. Returns false if there is neither.
    bool skip();
    /// To be asked before anything begins by itself. Shows the result of free games if it is still to come. Returns
    /// true while the sum of a great win is shown, and calls `next` once that has gone.
    bool delays(void (ZQWSlot::*next)());
    /// With `animHandlerClear`, also drops the steps that are left, and the sum of a great win.
    void animOff(bool animHandlerClear);
    void centerInfoShow();

    // The wins one after another (ZQVSlotAnims.cpp).
    void showWinActive();
    void showWinLine(std::int32_t index);
    void playSoundWin();
    void bonusLoad();
    void bonusMatch3Load();
    void showPopupFreespinResult();

    // The symbol that fills its reels, and the frozen one (ZQVSlotAnims.shows.cpp).
    void showSymbolShadow();
    void showSymbolExpanding(std::int32_t reel);
    void showSymbolExpandingLines();
    void onFreeze(ZQEvent& e);
    void freezeOther();
    void freezeEnd();

    // All wins together (ZQVSlotAnims.passive.cpp).
    void showWinPassive();
    /// On a machine that pays all ways instead of lines: shows the next win.
    void showWinLineIfLinesAll();
    void signAnimStartBubbleOnce();
    void onAnimStartBubbleOnce(ZQEvent& e);
    void onAnimStartBubbleRepeat(ZQEvent& e);

    /// Whether cells choose their state by the number "id", not by its name.
    bool m_isTransition = true;
    /// One for each cell of the window.
    Cells m_animators, m_animatorsDouble;
    engine::WeakRef<engine::Animator> m_animatorDouble, m_lightning;
    engine::WeakRef<engine::Text> m_txtInfo, m_txtWin;
    engine::WeakRef<engine::Image> m_infoBack;
    engine::WeakRef<ZQVObject> m_centerInfo;
    engine::WeakRef<engine::Object> m_freespinBorder;
    engine::WeakRef<GreatWin> m_greatWin;
    engine::WeakRef<FreeLight> m_freeLight;
    /// The ids of combinations that have an animation of their own.
    std::vector<std::int32_t> m_combs;

    std::shared_ptr<ZQMSlotModel> m_model;
    engine::WeakRef<ZQWSlot> m_slot;
    engine::WeakRef<ZQVSlotLines> m_lines;
    engine::WeakRef<ZQ::Slot::Common::ZQVAnimHandler> m_animHandler;
    std::shared_ptr<const ZQMSlotSpinResult> m_result;
    /// The sum of the wins up to each combination.
    std::vector<std::int32_t> m_listWin;
    std::int32_t m_bonusSteps = 0, m_indexPassive = 0;
    Comb m_rCombLast;

private:
    void onSpinStart(ZQEvent& e);
    void onSpinStop(ZQEvent& e) { showWinActive(); }
    void onGambleStart(ZQEvent& e) { animOff(true); }
    void onBonusStart(ZQEvent& e) { animOff(true); }
    void onMatch3InitEnd(ZQEvent& e);
    void onBonusEnd(ZQEvent& e);
    void onGambleEnd(ZQEvent& e);

    static engine::Animator* in(const Cells& cells, std::int32_t position);
    void animSlot(engine::Animator* cell, std::int32_t symbol, const ZQMSlotSpinResultComb& comb, const char* ending);
    void stopCells();
    /// Stops the cells of the last combination, so that the reels show their symbols again.
    void stopLast();
    bool isWild(std::int32_t symbol) const;
    /// The cell that the others copy: the first that isn't wild, from the end or from the beginning.
    std::int32_t donor(const ZQMSlotSpinResultComb& comb, bool fromEnd) const;
    void animCells(const ZQMSlotSpinResultComb& comb, std::int32_t donor, const char* ending);
    void animDouble(std::int32_t position);
    void showSteps(const ZQMSlotSpinResultComb& comb, std::int32_t steps);
    void expandLine();
    /// Shows the whole sum over the reels if the win is great.
    void celebrate(std::int64_t win);
    void onGreatWinChange();
    /// Adds a step that waits until the sum of a great win has gone.
    void waitForSum();
    void endFreeGames();
    void playSoundOfSize();
    void lightOut();
    void lightOutSoon();

    std::int64_t expandedLines_ = 0;
};

/// The animation of one cell. Its clip calls animStartBubble, which reports that the animation begins.
class ZQVSlotAnimCell : public ZQVObject {
public:
    void animStartBubble();

    std::int32_t m_coord = 0;
};

/// Shows, frame by frame, the image of another cell in place of its own animation, so that equal symbols move alike.
class ZQVSlotAnimRepeat : public engine::Component {
public:
    void donorSet(engine::Image* donor);
    void donorUnset();

    engine::WeakRef<engine::Image> m_donor, m_image;
    engine::WeakRef<engine::Animator> m_animator;
    bool m_isDonor = false;

protected:
    void engineAwake() override;
    void engineUpdate() override;
    void engineDisabled() override { donorUnset(); }
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQVSlotAnims;
