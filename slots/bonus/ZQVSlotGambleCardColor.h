#pragma once
#include "engine/Sprite.h"
#include "slots/bonus/IZQVSlotBonus.h"
#include "slots/bonus/SideGame.h"

namespace engine {
class Animator;
class Image;
}  // namespace engine

namespace ZQ::Slot::Gamble {

using Bonus::Buttons, Bonus::SideGame;

/// Base of the double-ups in which the player guesses the colour or the suit of cards.
class CardGamble : public SideGame, public IZQVSlotGamble {
public:
    void onTake();

    engine::WeakRef<Common::ZQGameButton> m_red, m_black, m_take;
    engine::WeakRef<engine::Text> m_txt_bet, m_txt_win, m_txt_info;
    /// The win of the last guess.
    std::int64_t m_lastWin = 0;

protected:
    void begin() override;
    void offered(const ZQData& turn) override;
    void made(const ZQData& turn) override;
    void ended() override { sounds().stopDoubleLoop(true); }

    /// Enables the buttons for a guess and for taking the win.
    virtual void buttonsEnable(bool guess, bool take);
    virtual std::string question(bool take) const = 0;
    /// Called when the card of a guess is known. `won` says whether the guess was right.
    virtual void drawn(std::int32_t card, bool won) = 0;
    virtual void taken() {}
    void guess(const char* type, std::int32_t suit);
    void turnOfferShow();
    void gambleExit() { finish(m_lastWin); }

    /// Seconds until the game ends, after a lost guess and after the win is taken.
    float m_loseTime = 2.5f, m_takeTime = 0.5f;

private:
    std::int64_t staked_ = 0;
    bool lost_ = false;
};

/// Red or black? The right colour doubles the win, the wrong one loses it.
class ZQVSlotGambleCardColor : public CardGamble {
public:
    enum SUIT { PIKI, TREFI, BUBNI, CHERVI, BACK };
    using Sprites = std::vector<engine::SpritePtr>;

    ZQVSlotGambleCardColor();
    void onRed() { choose(false); }
    void onBlack() { choose(true); }

    /// The images of the cards, by SUIT.
    Sprites m_cards;
    std::vector<engine::WeakRef<engine::Image>> m_history;
    engine::WeakRef<engine::Image> m_card;
    engine::WeakRef<engine::Animator> m_animator;
    SUIT m_suit = BACK;

protected:
    void begin() override;
    std::string question(bool take) const override;
    void drawn(std::int32_t card, bool won) override;
    virtual void nextStep();
    virtual void choose(bool black);
    void taken() override;
    void addHistory(const Sprites& pictures, SUIT suit);
    void fillHistory(const Sprites& pictures);
    static void show(engine::Image& image, const Sprites& pictures, SUIT suit);

    bool m_isTurnBlack = false;
};

/// The same game in the style of an old machine. Lamps show the guess, and suit signs the past cards.
class ZQVSlotGambleCardColorClassic : public ZQVSlotGambleCardColor {
public:
    Sprites m_suits;
    Buttons m_buttons;
    engine::WeakRef<engine::Image> m_black_big, m_red_big;

protected:
    void prepare() override;
    void begin() override;
    void drawn(std::int32_t card, bool won) override;
    void nextStep() override;
    void choose(bool black) override;

private:
    void lamps(bool red, bool black);
};

}  // namespace ZQ::Slot::Gamble
