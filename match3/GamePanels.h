#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Animator;
class Text;
}  // namespace engine

// What stands around the board of the game by itself.
namespace ZQ::Game::Match3 {

class ZQWMatch3;

/// The player's chips. After a game that was won they swell.
class ZQVMatch3Balance : public ZQVObject {
public:
    void onCreate() override;
    /// The balance as the server knows it, at once.
    void showBalance();

    static constexpr const char* eBalanceFromServerShow = "/event/m3/eBalanceFromServerShow";

    engine::WeakRef<engine::Text> m_tfBalance;
    engine::WeakRef<ZQVObject> m_txtBalanceObj;

private:
    void onBalanceFromServerShow(ZQEvent& e);
    void onBalance(ZQEvent& e);
    void pulse(std::size_t stage);

    engine::WeakRef<ZQWMatch3> m_match3;
};

/// The player's best rating, on the way to all bets.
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

/// A short notice over the window, which goes by itself.
class ZQVMatch3Popup : public ZQVObject {
public:
    /// `needsChips` shows the way to the bank.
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
