#pragma once
#include "slots/bonus/ZQVSlotGambleCardColor.h"

class ZQVSlotCard;

namespace ZQ::Slot::Gamble {

/// The player guesses the colour of the next card, or its suit, which pays more. The cards of the game lie in a row.
class ZQVSlotGambleCardColorSuit : public CardGamble {
public:
    ZQVSlotGambleCardColorSuit();
    void onRed() { turn("color", 3); }
    void onBlack() { turn("color", 1); }
    void onPiki() { turn("suit", 1); }
    void onTrefi() { turn("suit", 2); }
    void onBubni() { turn("suit", 3); }
    void onChervi() { turn("suit", 4); }

    engine::WeakRef<Common::ZQGameButton> m_piki, m_trefi, m_bubni, m_chervi;
    std::vector<engine::WeakRef<ZQVSlotCard>> m_history;
    engine::WeakRef<engine::Text> m_txt_top1, m_txt_top2;
    /// The number of cards in the row. The next guess turns the one after them.
    std::int32_t m_cards_count = 0;

protected:
    void prepare() override;
    void begin() override;
    void offered(const ZQData& turn) override;
    void buttonsEnable(bool guess, bool take) override;
    std::string question(bool take) const override;
    void drawn(std::int32_t card, bool won) override;
    void taken() override { sounds().playDoubleExit(); }

private:
    void turn(const char* type, std::int32_t suit);
};

}  // namespace ZQ::Slot::Gamble
