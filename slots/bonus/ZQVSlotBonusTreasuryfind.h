#pragma once
#include "engine/Sprite.h"
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Image;
}

namespace ZQ::Slot::Bonus {

/// Cells with treasures. After each one, the player keeps it, or leaves it and searches on.
class ZQVSlotBonusTreasuryfind : public SideGame, public IZQVSlotBonus {
public:
    ZQVSlotBonusTreasuryfind();
    void selectCell(std::int32_t pos);
    void collect();
    void decline();
    /// How large a treasure looks, 1 to 5.
    std::int32_t sizeOf(std::int64_t win, std::int64_t bet) const;

    /// The cells, then the two other buttons.
    Buttons m_buttons;
    std::vector<engine::WeakRef<engine::Image>> m_treasureImage;
    std::vector<engine::SpritePtr> m_treasureSprite;
    std::vector<engine::WeakRef<engine::Text>> m_scores;
    engine::WeakRef<Common::ZQGameButton> m_btnCollect, m_btnDecline;
    engine::WeakRef<engine::Text> m_txtAttempts, m_txtAttemptsTitle;
    engine::WeakRef<engine::Object> m_gameover;
    std::int32_t m_attempts = 3, m_min = 0, m_max = 100;

    std::int32_t m_attemptsCurrent = 0, m_pos = 0;
    std::int64_t m_win = 0;

protected:
    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void first(const ZQData& turn) override;
    void made(const ZQData& turn) override;

private:
    /// The number of cells. After them, `m_buttons` has two buttons that are no cells.
    std::int32_t cells() const { return static_cast<std::int32_t>(std::max(m_scores.size(), m_treasureImage.size())); }
    Common::ZQGameButton* cell(std::int32_t pos) const { return pos <= cells() ? at(m_buttons, pos) : nullptr; }
    void boxEnable(bool e);
    void light(std::int32_t pos, bool bright);
    void closeAll();
    void choose(const char* action);
    void showAttempts(std::int32_t left);
    void animCell(float normalizedTime, std::int32_t pos, std::int64_t win);
    void animScore(std::int32_t pos, std::int64_t win);
    void showFound();
    void offerFound();
    void gameOver();
    void gameEnd();
};

}  // namespace ZQ::Slot::Bonus
