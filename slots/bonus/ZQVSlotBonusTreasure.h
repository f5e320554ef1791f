#pragma once
#include "engine/Sprite.h"
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Image;
}

namespace ZQ::Slot::Bonus {

/// Closed boxes, three of which may be opened. They hold nothing, a prize or more openings. The server sends the whole
/// board each time.
class ZQVSlotBonusTreasure : public SideGame, public IZQVSlotBonus {
public:
    ZQVSlotBonusTreasure();
    void selectBox(std::int32_t pos);

    Buttons m_boxes;
    std::vector<engine::WeakRef<engine::Image>> m_boxesContent;
    /// The images of an empty box, of a prize, and of more openings.
    std::vector<engine::SpritePtr> m_contentSprite;
    engine::WeakRef<engine::Text> m_headText, m_roundText, m_winText;
    engine::WeakRef<engine::Image> m_winPopup, m_bdBonus;
    std::int32_t m_attempts = 3, m_rounds = 0;
    std::int64_t m_win = 0;

protected:
    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void made(const ZQData& turn) override;
    void ended() override;

private:
    void boxEnable(bool e);
    void winPopUpEnable();
    void gameEnd();
};

}  // namespace ZQ::Slot::Bonus
