#pragma once
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Image;
}

namespace ZQ::Slot::Bonus {

/// A character waits behind each of four boxes and offers free games, which the player takes or declines. There are
/// three attempts; the last one counts.
class ZQVSlotBonusFreespinQuest : public SideGame, public IZQVSlotBonus {
public:
    ZQVSlotBonusFreespinQuest();
    void selectBox(std::int32_t box);
    void onCollect();
    void onDecline();

    Buttons m_boxes, m_continue_btns;
    std::vector<engine::WeakRef<engine::Image>> m_boxesContent;
    std::vector<engine::WeakRef<engine::Object>> m_boxesSay, m_boxesSayOutline;
    engine::WeakRef<engine::Object> m_continue, m_continueBg;
    engine::WeakRef<engine::Text> m_roundText, m_selectText, m_collectTopText, m_collectBottText, m_DeclineText;
    engine::WeakRef<engine::Image> m_bgBonus;
    std::int32_t m_contentEmpty = 5, m_attempts = 3;

    /// In the box that was opened last, `m_boxCurrent`, the character `m_contentCurrent` offers `m_freespinCurrent`
    /// free games.
    std::int32_t m_boxCurrent = 0, m_contentCurrent = 0, m_freespinCurrent = 0;
    std::vector<std::int32_t> m_historyPos, m_historyFreespins;
    /// The characters that haven't been seen yet.
    std::vector<std::int32_t> m_girlsFree;

protected:
    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void first(const ZQData& turn) override;
    void made(const ZQData& turn) override;
    void ended() override;

private:
    void boxesEnable(bool on);
    void dialog(bool on);
    void writeAttempt(std::size_t attempt);
    void say(std::int32_t box, const std::string& phrase, std::int32_t freespins, bool bright);
    void animCell();
    void animScore();
    void continueDialogEnable();
    void gameEnd() { finish(0, m_contentCurrent); }
};

}  // namespace ZQ::Slot::Bonus
