#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "games/common/TablePiece.h"

class ZQMBlackjackPlace;

namespace ZQ::Game::Blackjack {

class ZQMBlackjack;
class ZQVBlackjack;

/// Base of what is the blackjack's own on the table.
class ZQVBlackjackPiece : public TablePiece {
public:
    void onCreate() override;

    engine::WeakRef<ZQMBlackjack> m_model;
    /// Whose box it belongs to; without a number the box's in which it lies.
    std::int32_t m_placeId = 0;

protected:
    ZQVBlackjack* table() const;
    /// The own box; and only when an event is about it; and the one that an event is about.
    std::shared_ptr<ZQMBlackjackPlace> box() const;
    std::shared_ptr<ZQMBlackjackPlace> boxOf(const ZQEvent& e) const;
    std::shared_ptr<ZQMBlackjackPlace> boxIn(const ZQEvent& e) const;
    /// Fades in after so many seconds.
    void appear(float delay);
};

/// How much of the time to bet, or to play, has run out; at its full length, its half and its quarter stands how long
/// that is.
class ZQVBlackjackTimer : public ZQVBlackjackPiece {
public:
    void onCreate() override;
    void setup();
    void setValue(float seconds);
    void setTime();

    engine::WeakRef<engine::Image> m_strip;
    engine::WeakRef<engine::Text> m_text1, m_text2, m_text3;
    std::int32_t m_timeFull = 0;
    float m_timeCurrent = 0;

private:
    void onChangeState(ZQEvent& e);
    void onTurnOfferGame(ZQEvent& e);

    double m_end = 0;  // in real time, which a standstill of the client doesn't stop
};

/// The smallest and the largest stake of a box.
class ZQVBlackjackMinMax : public ZQVBlackjackPiece {
public:
    void onCreate() override;
    engine::WeakRef<engine::Text> m_min, m_max;
};

/// Where hands lie, and what chips are made from.
class ZQVBlackjackPrefabs : public ZQVBlackjackPiece {
public:
    void onAwake() override { current_ = this; }
    static ZQVBlackjackPrefabs* self() { return current_; }

    /// One for each coin; one for each box of another player.
    std::vector<engine::WeakRef<engine::Object>> m_chipPrefabs, m_chipOtherPrefabs;
    /// One for each box.
    std::vector<engine::WeakRef<engine::Object>> m_hands, m_handsSplit;
    engine::WeakRef<engine::Object> m_handDealer;

private:
    static inline engine::WeakRef<ZQVBlackjackPrefabs> current_;
};

/// The dealer's total: during the play of what lies open, at the end of his whole hand.
class ZQVBlackjackDealerInfo : public ZQVBlackjackPiece {
public:
    void onCreate() override;
    void setState();

    engine::WeakRef<engine::Text> m_txt;
    engine::WeakRef<ZQVObject> m_txtObj;
    engine::WeakRef<engine::Image> m_image;

private:
    void showTotal(float duration);
    void onChangeState(ZQEvent& e);
    void onFinishShowDealerEnd(ZQEvent& e);
};

/// What the player has on the table, that it is his turn, and what he has won.
class ZQVBlackjackInfo : public ZQVBlackjackPiece {
public:
    void onCreate() override;
    engine::WeakRef<engine::Text> m_txt;

private:
    void write(const std::string& more);
    void writeBets();
    void onChangeState(ZQEvent& e);
    void onBetChange(ZQEvent& e) { writeBets(); }
    void onChips(ZQEvent& e);
    void onTurnOfferGame(ZQEvent& e);
    void onShowWinForPlacesStart(ZQEvent& e);
};

}  // namespace ZQ::Game::Blackjack
