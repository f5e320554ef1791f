#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "games/common/TablePiece.h"

class ZQMBlackjackPlace;

namespace ZQ::Game::Blackjack {

class ZQMBlackjack;
class ZQVBlackjack;

/// Base of the parts that only a blackjack table has.
class ZQVBlackjackPiece : public TablePiece {
public:
    void onCreate() override;

    engine::WeakRef<ZQMBlackjack> m_model;
    /// The number of its box; 0 for the box that it lies in.
    std::int32_t m_placeId = 0;

protected:
    ZQVBlackjack* table() const;
    /// box() returns the part's own box, boxOf() does so only if the event is about it, and boxIn() returns the event's
    /// box.
    std::shared_ptr<ZQMBlackjackPlace> box() const;
    std::shared_ptr<ZQMBlackjackPlace> boxOf(const ZQEvent& e) const;
    std::shared_ptr<ZQMBlackjackPlace> boxIn(const ZQEvent& e) const;
    /// Fades in after `delay` seconds.
    void appear(float delay);
};

/// A bar that shows how much of the time to bet, or to play, has run out. The times of its full length, its half and
/// its quarter are written there.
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

/// Shows the smallest and the largest bet of a box.
class ZQVBlackjackMinMax : public ZQVBlackjackPiece {
public:
    void onCreate() override;
    engine::WeakRef<engine::Text> m_min, m_max;
};

/// The places of the hands, and the templates of the chips.
class ZQVBlackjackPrefabs : public ZQVBlackjackPiece {
public:
    void onAwake() override { current_ = this; }
    static ZQVBlackjackPrefabs* self() { return current_; }

    /// `m_chipPrefabs`: a template for each coin. `m_chipOtherPrefabs`: one for each box of another player.
    std::vector<engine::WeakRef<engine::Object>> m_chipPrefabs, m_chipOtherPrefabs;
    /// A place for each box.
    std::vector<engine::WeakRef<engine::Object>> m_hands, m_handsSplit;
    engine::WeakRef<engine::Object> m_handDealer;

private:
    static inline engine::WeakRef<ZQVBlackjackPrefabs> current_;
};

/// The dealer's total: of the open cards during the play, of the whole hand at the end.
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

/// A text that says what the player has bet on the table, whether it is their turn, and what they have won. When the
/// next bets begin, the totals of the last round stand there for some seconds, unless the player bets first.
class ZQVBlackjackInfo : public ZQVBlackjackPiece {
public:
    void onCreate() override;
    engine::WeakRef<engine::Text> m_txt;

private:
    void write(const std::string& more);
    void writeBets();
    void writeWin();
    /// Notes the totals of the player's hands and of the dealer.
    void noteResult();
    void forgetResult();
    void onChangeState(ZQEvent& e);
    void onBetChange(ZQEvent& e) { writeBets(); }
    void onChips(ZQEvent& e);
    void onTurnOfferGame(ZQEvent& e);
    void onShowWinForPlacesStart(ZQEvent& e) { writeWin(); }

    std::string result_;  // totals of the last round; empty if the player had no bet, has bet again, or has read them
};

}  // namespace ZQ::Game::Blackjack
