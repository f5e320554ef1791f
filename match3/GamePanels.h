#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Animator;
class Text;
}  // namespace engine

// The panels around the board of the stand-alone match-3 game.
namespace ZQ::Game::Match3 {

class ZQWMatch3;

/// The player's balance in whole chips. It pulses after a game that was won, and chips fly into it from the board.
class ZQVMatch3Balance : public ZQVObject {
public:
    void onCreate() override;
    /// Shows the session's balance at once, without an animation.
    void showBalance();
    /// Shows the balance at once, and takes away the chips that are still flying.
    void end();

    static constexpr const char* eBalanceFromServerShow = "/event/m3/eBalanceFromServerShow";

    engine::WeakRef<engine::Text> m_tfBalance;
    engine::WeakRef<ZQVObject> m_txtBalanceObj;
    engine::WeakRef<engine::Object> m_icon;
    /// Copied for each chip that flies.
    engine::WeakRef<ZQVObject> m_chip;

private:
    void onBalanceFromServerShow(ZQEvent& e);
    void onBalance(ZQEvent& e);
    void pulse(std::size_t stage);
    void fly(int chips);

    engine::WeakRef<ZQWMatch3> m_match3;
};

/// A bar for the player's best rating, which opens the higher bets.
class ZQVMatch3ProgressBet : public ZQVObject {
public:
    void onCreate() override;
    void scaleTo(double rating, bool anim);

    engine::WeakRef<ZQVObject> m_scaler;
    engine::WeakRef<engine::Object> m_backActive;

private:
    void onServerFinishEnd(ZQEvent& e);

    engine::WeakRef<ZQWMatch3> m_match3;
    double m_rating = 0;
};

/// A short notice over the window. It hides itself after some seconds.
class ZQVMatch3Popup : public ZQVObject {
public:
    /// `needsChips` adds a button to the bank, and keeps the notice longer.
    void notMoney(bool needsChips) { show(localizable("match3.not_enough_money"), needsChips); }
    void betRating(std::int32_t rating);
    void notStarted() { show(localizable("match3.not_started")); }
    void hidePopup() { object().setActive(false); }

    void bank();

    engine::WeakRef<engine::Text> m_txt;
    engine::WeakRef<engine::Object> m_toBank;

private:
    using ZQVObject::show;
    void show(const std::string& text, bool needsChips = false);
};

}  // namespace ZQ::Game::Match3
