#pragma once
#include <map>

#include "engine/Geometry.h"
#include "game/table/Names.h"
#include "game/table/ZQVGameModal.h"

class ZQVFlag;

namespace ZQ::Game::Common::Modal {

/// A player's row in a result. The first row's nick carries the usual colour, the second one's that for oneself.
class ResultRow : public engine::Component {
public:
    engine::WeakRef<engine::Text> Pos, Nick;
    engine::WeakRef<ZQVFlag> Flag;
    virtual std::vector<engine::Text*> texts() const { return {Pos, Nick}; }
};

/// What the results of games and rounds have in common: rows for up to six players, named even if they have left.
class ResultModal : public ZQVGameModal {
public:
    void onCreate() override;
    void onStart() override;

    /// Names and countries of everybody who sat at the table.
    std::map<std::int32_t, std::string> m_exiters;
    std::map<std::int32_t, std::int32_t> m_exiterFlags;
    bool m_offer = false;
    engine::WeakRef<engine::Image> m_gameIcon;
    std::vector<engine::WeakRef<ResultRow>> Player;

protected:
    /// The rows to show: those of the result by what they won, equal ones in their order, then seats without one.
    std::vector<std::int32_t> order(std::int32_t count, const std::function<double(std::int32_t)>& won) const;
    std::int32_t seats() const;
    bool isPlayer() const;
    bool canPay() const;
    void showPlayer(ResultRow& row, std::int32_t uid, bool known);
    virtual void showRows() = 0;

private:
    engine::Color usual_, own_;
};

class ZQVGameResultElement : public ResultRow {
public:
    engine::WeakRef<engine::Text> CashWin, GameResult, RatingChange, RatingFinal;
    std::vector<engine::Text*> texts() const override {
        return {Pos, Nick, CashWin, GameResult, RatingChange, RatingFinal};
    }
};

/// How a game ended, and what the player may do now: play again, watch, sit down, buy chips or leave.
class ZQVGameResult : public ResultModal {
public:
    enum ButtonsType { none, exitButton, playAgainButton, spectateButton };

    void onAwake() override;
    void onCreate() override;
    void onStart() override;
    void onTimer() override;
    using ZQVGameModal::onTimer;
    void start(ZQMGameResultPtr results, std::map<std::int32_t, std::string> exiters,
               std::map<std::int32_t, std::int32_t> flags);
    void update(bool offered);

    void onButtonPlayAgainTouch();
    void onButtonSpectateTouch();
    void onButtonExitTouch();
    void onCloseTouch() { hideModal(); }
    void onBalance(ZQEvent& e);

    ZQMGameResultPtr m_results;
    bool m_notEnoughMoney = false, m_wasOffer = false, m_joiner = false;
    engine::WeakRef<engine::Text> GameResultsLabel, PlayerLabel, WinLabel, RatingLabel;
    // The upper row, the lower one, and the wide button that stands there alone.
    engine::WeakRef<engine::Button> exitButton1, spectateButton1, playAgainButton1, exitButton2, spectateButton2,
        playAgainButton2, playAgainButton3;
    engine::WeakRef<engine::Text> exitButton1Label, spectateButton1Label, playAgainButton1Label, exitButton2Label,
        spectateButton2Label, playAgainButton2Label, playAgainButton3Label;

private:
    void showRows() override;
    void activeButtons(ButtonsType top, ButtonsType bottom);
    void captions(const char* playAgain, const char* spectate, const char* exit);
};

class ZQVGameRoundResultElement : public ResultRow {
public:
    engine::WeakRef<engine::Text> RoundScore, RoundResult, GameScore, GameResult;
    std::vector<engine::Text*> texts() const override {
        return {Pos, Nick, RoundScore, RoundResult, GameScore, GameResult};
    }
};

/// How a round ended; a player who says nothing plays on.
class ZQVGameRoundResult : public ResultModal {
public:
    void onAwake() override;
    void onStart() override;
    void onTimer() override;
    using ZQVGameModal::onTimer;
    void start(ZQMGameRoundResultPtr results, std::map<std::int32_t, std::string> exiters,
               std::map<std::int32_t, std::int32_t> flags);
    void update(bool offered);

    void onButtonContinueTouch();
    void onButtonExitTouch();
    void onButtonCloseTouch() { hideModal(); }
    void onCloseTouch() {}

    ZQMGameRoundResultPtr m_results;
    engine::WeakRef<engine::Text> RoundResultsLabel, PlayerLabel, RoundLabel, GameLabel;
    engine::WeakRef<engine::Button> exitButton, closeButton, continueButton;
    engine::WeakRef<engine::Text> exitButtonLabel, closeButtonLabel, continueButtonLabel;

private:
    void showRows() override;
};

}  // namespace ZQ::Game::Common::Modal

using ZQ::Game::Common::Modal::ZQVGameResult;
using ZQ::Game::Common::Modal::ZQVGameResultElement;
using ZQ::Game::Common::Modal::ZQVGameRoundResult;
using ZQ::Game::Common::Modal::ZQVGameRoundResultElement;
