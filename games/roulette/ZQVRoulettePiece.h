#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "games/common/TablePiece.h"

namespace ZQ::Game::Roulette {

class ZQMRoulette;

/// Base of the parts that only a roulette table has.
class ZQVRoulettePiece : public TablePiece {
public:
    void onCreate() override;

    engine::WeakRef<ZQMRoulette> m_model;
};

/// A text that says what the table is waiting for, which number fell, and what the player has bet and won.
class ZQVRouletteInfo : public ZQVRoulettePiece {
public:
    void onCreate() override;
    /// For players who only watch.
    void clearAndHide();
    void makeYourBet();

    engine::WeakRef<engine::Text> m_txt;
    std::int32_t m_lasBet = 0;

private:
    void write(const std::string& text, const char* style = "caption");
    std::string yourBet(std::int64_t units) const;
    void onChangeState(ZQEvent& e);
    void onWheelStop(ZQEvent& e);
    void onShowWinEnd(ZQEvent& e);
    void onFirstOffer(ZQEvent& e);
    void onTurnMakeSpin(ZQEvent& e);
    void onStakeAdd(ZQEvent& e);
    void onStakeDel(ZQEvent& e);
    void onTooLate(ZQEvent& e);

    bool result_ = false;  // whether the text is a result
};

/// Shows the smallest and the largest bet of the table. A touch opens the list of all limits.
class ZQVRouletteMinMax : public ZQVRoulettePiece {
public:
    void onCreate() override;
    void onClick();

    engine::WeakRef<engine::Text> m_min, m_max;
    engine::WeakRef<engine::Object> m_minMaxTable;
};

/// The list of all limits. A press on it or beside it closes it.
class ZQVRouletteMinMaxTable : public ZQVRoulettePiece {
public:
    void onCreate() override;
    void onClick() { object().setActive(false); }
    engine::WeakRef<engine::Text> m_min, m_max;
};

/// A bar that shows how much of the time to bet has run out.
class ZQVRouletteTimer : public ZQVRoulettePiece {
public:
    void onCreate() override;
    void setTime();

    engine::WeakRef<engine::Image> m_timer;
    engine::WeakRef<engine::Text> m_text1, m_text2, m_text3;
    std::int32_t m_timeBet = 0;

private:
    void onUpdateTimer(ZQEvent& e);

    double m_end = 0;  // in real time, which a standstill of the client doesn't stop
};

}  // namespace ZQ::Game::Roulette
