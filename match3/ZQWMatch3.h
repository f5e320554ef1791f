#pragma once
#include "core/Names.h"
#include "match3/Match3Window.h"
#include "match3/ZQMMatch3Model.h"

namespace engine {
class Text;
class Toggle;
}  // namespace engine
namespace ZQ::Game::Common {
class ZQGameButton;
class ZQGameToggle;
}  // namespace ZQ::Game::Common

namespace ZQ::Match3 {
class ZQVMatch3PayTable;
class ZQVMatch3Progress;
class ZQVMatch3ProgressWin;
class ZQVMatch3Score;
class ZQVMatch3Title;
}  // namespace ZQ::Match3

namespace ZQ::Game::Match3 {

class ZQAMatch3;
class ZQVMatch3Balance;
class ZQVMatch3Popup;
class ZQVMatch3ProgressBet;
class ZQVMatch3Template;

/// The window of the stand-alone match-3 game. The player chooses a bet, starts games by hand or one after the other,
/// and sees the score.
class ZQWMatch3 : public Match3Window {
public:
    void initTemplate(ZQVMatch3Template& table);
    void onCreate() override;
    void onRetire() override;

    Match3Model* model() const override { return m_model.get(); }
    /// Only CellDel can be used here. The other boosters belong to the round in slot machines.
    bool isBoosterOpen(std::int32_t id) const override { return id == Match3Model::CellDel; }
    ZQAMatch3* game() const { return m_zqaMatch3; }
    bool isOpen() const { return m_isOpen; }
    /// Whether a game with moves left is open, and the server knows of it or soon will. A player who leaves such a game
    /// can continue it later.
    bool isUnderWay() const;
    /// Whether the last move has been made, but the game isn't paid yet.
    bool isOver() const { return m_end != End::None; }
    /// "Back" after the last move finishes the game at once, and leaves once it is paid. Returns true while the player
    /// has to wait for that. Returns false if no payment is open, or when the player presses again after a second,
    /// since the server may be silent. A double press is quicker than that.
    bool leaveWhenPaid();

    // Called by the template's controls.
    void gameStart();
    /// Called when "Auto" was switched on or off. Switched on between two games, it starts the next one after a moment.
    void autoStart();
    void toggleBetChanged(std::int32_t i);
    /// Tells the player which rating opens a locked bet.
    void onBtnBet(std::int32_t id);
    void showRules();
    void soundSwitch();
    void exit();

    engine::WeakRef<Common::ZQGameButton> m_buttonStart;
    engine::WeakRef<engine::Object> m_startOutline;
    engine::WeakRef<Common::ZQGameToggle> m_checkAuto;
    /// In the order of the bets, each with its lock.
    std::vector<engine::WeakRef<Common::ZQGameToggle>> m_togglesBet;
    std::vector<engine::WeakRef<engine::Object>> m_buttonsBet;
    engine::WeakRef<engine::Text> m_tfSteps, m_tfPoints, m_tfRating, m_tfPointWin, m_rulesText;
    /// Says which bet the last game has opened. May also show a tip.
    engine::WeakRef<engine::Text> m_tfOpened;
    engine::WeakRef<engine::Object> opening, m_rules;
    engine::WeakRef<ZQVMatch3Score> m_score;
    engine::WeakRef<ZQVMatch3Title> m_animTitle;
    engine::WeakRef<ZQVMatch3Progress> m_progress;
    engine::WeakRef<ZQVMatch3ProgressWin> m_progressWin;
    engine::WeakRef<ZQVMatch3PayTable> m_payTable;
    engine::WeakRef<ZQVMatch3Balance> m_animBalance;
    engine::WeakRef<ZQVMatch3ProgressBet> m_progressBet;
    engine::WeakRef<ZQVMatch3Popup> m_popup;

private:
    void onFirstTurnOfferStart(ZQEvent& e);
    void onScriptReplace(ZQEvent& e);
    void onScriptStartEnd(ZQEvent& e);
    void onScriptError(ZQEvent& e);
    void onScriptSlow(ZQEvent& e);
    void onServerStartError(ZQEvent& e);
    void onServerFinishEnd(ZQEvent& e);
    void onModelTurnEnd(ZQEvent& e);
    void onAnimCombStart(ZQEvent& e);
    void onAnimTurnEnd(ZQEvent& e);

    /// Starts the model with the board, colours and ranks that the script sent.
    void dealt(const ZQData& info, std::int32_t step, std::int32_t score);
    void deal();
    std::int32_t betEnabled();
    void betDefault();
    void betChoose(std::int32_t bet);
    void betTake();
    void betNextAnim();
    void betAnim(ZQVObject& toggle, std::size_t step);
    bool isAffordable(double bet) const;
    void notMoney();
    void pointsShow();
    std::string nearly() const;
    void texts();
    void beforeStart();
    void leavePaid();
    void afterBetChange();
    void balanceFromServerShow();
    void animButtonStart();
    void animButtonStartStep();
    void startReady();

    engine::WeakRef<ZQAMatch3> m_zqaMatch3;
    std::shared_ptr<ZQMMatch3Model> m_model;
    /// Whether a game is open: from the start turn until the server reports the finish, so still for a moment after the
    /// last move.
    bool m_isOpen = false;
    /// Where the game is between its last move and its payment. Untold: the window hasn't asked for the finish yet.
    /// Told: it has. Leaving: it has, and the player wants to leave.
    enum class End { None, Untold, Told, Leaving } m_end = End::None;
    std::int64_t m_leavesSince = 0;
    bool m_isSlow = false;
    std::int32_t m_scores = 0;
    /// The text that returns if "Auto" is switched off before it has started a game.
    std::string m_textBeforeAuto;
    /// The data of a game that has begun, until its board is dealt.
    ZQDataPtr m_next;
};

}  // namespace ZQ::Game::Match3
