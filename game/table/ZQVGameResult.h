#pragma once
#include <map>

#include "engine/Geometry.h"
#include "game/table/Names.h"
#include "game/table/ZQVGameModal.h"

class ZQVFlag;

namespace ZQ::Game::Common::Modal {

/// A player's row in a result. The template gives the first row's nick the usual colour and the second one's the colour
/// for the player's own nick.
class ResultRow : public engine::Component {
public:
    engine::WeakRef<engine::Text> Pos, Nick;
    engine::WeakRef<ZQVFlag> Flag;
    virtual std::vector<engine::Text*> texts() const { return {Pos, Nick}; }
};

/// Base of the results of games and rounds: rows for up to six players, who are named even if they have left.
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
    /// The order of the rows: results by what was won, equal ones in their old order, then seats without a result.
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
    // activeButtons() shows one of the buttons 1 for `top` and one of the buttons 2 for `bottom`. With no `top`,
    // playAgainButton3 replaces playAgainButton2.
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

/// How a round ended. A player who doesn't answer plays on.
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
