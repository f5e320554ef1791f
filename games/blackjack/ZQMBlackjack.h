#pragma once
#include <optional>

#include "game/cards/ZQMCardDeck.h"
#include "game/table/ZQMGameContext.h"
#include "games/blackjack/ZQMBlackjackPlace.h"
#include "games/common/ChipGame.h"

/// A blackjack table as it is entered.
class ZQMBlackjackContext : public ZQMCasinoGameContext {
public:
    void doLoad(const std::shared_ptr<ZQMTable>& table, const ZQDataPtr& data) override;
    ZQDataPtr m_dataBlackjack;
};

namespace ZQ::Game::Blackjack {

/// The blackjack table: bets, play and finish follow the server; the shoe, the dealer and three boxes. Stakes and wins
/// are counts of chips, each worth the rules' chip price.
class ZQMBlackjack : public ChipGame {
public:
    enum ZQBlackjackState { ZQBlackjackStateNone, ZQBlackjackStateBet, ZQBlackjackStateGame, ZQBlackjackStateFinish };
    using Box = std::shared_ptr<ZQMBlackjackPlace>;
    static constexpr std::int32_t boxCount = 3;

    bool onCreate() override;
    void onDestroy() override;
    ZQMGamePlacePtr placeNew(const std::shared_ptr<ZQMPlace>& place) override;
    void onContext(const ZQMGameContextPtr& context) override;
    void onPlayerEnter(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place) override;
    void onPlayerLeave(const ZQMGameUserPtr& user, const ZQMGamePlacePtr& place) override;

    // What the server says.
    void onChangeState(const ZQDataPtr& data);
    void onTurnOffer(const ZQDataPtr& data);
    void onTurnMake(const ZQDataPtr& element);
    /// A move of the player's was refused, or could not leave yet.
    void onTurnRefused(const ZQDataPtr& turn);
    void onTurnHeld(const ZQDataPtr& turn);
    using ZQMGame::onTurnMake;
    using ZQMGame::onTurnOffer;

    // What the player does during the bets. It shows at once; the server hears of it as soon as it offers a move.
    /// A free box is asked for first.
    void chipsAdd(ZQMBlackjackPlace& box, std::int64_t units);
    void chipsDel(ZQMBlackjackPlace& box, std::int64_t units);
    void chipsClear();
    /// False where his money doesn't pay all of it: what lies on a box that can't be paid stays there.
    bool chipsRepeat();
    /// Taking chips off means nothing: it is left from an earlier deal, and no box of his has any.
    bool isDelLeft() const;
    /// Done betting: a box without a bet is given back.
    void deal() { done(); }
    void forgetDeal() { forgetDone(); }
    bool isDealing() const { return isDone(); }
    bool isBusy() const override;
    /// He still has a box that he bet on.
    bool canRepeat() const;
    /// Own ones that lie on the boxes and have not been dealt on.
    std::int64_t chips() const override;
    /// A move of a box, as the table's server reads it.
    static ZQDataPtr turn(const char* action, std::int32_t box);

    std::vector<Box> boxes() const;
    /// Null for a number that no box has.
    Box box(std::int32_t id) const { return std::dynamic_pointer_cast<ZQMBlackjackPlace>(placeById(id)); }
    /// Of the own boxes.
    std::int64_t allBet() const;
    std::int64_t allWin() const;
    bool hasBet() const override { return allBet() > 0 || chips() > 0; }
    bool isAtRest() const override { return m_state == ZQBlackjackStateBet && !hasBet(); }
    std::string waitsFor() const override;
    /// The first box that has its turn, else -1.
    std::int32_t placeTurnGameId() const;
    /// Whether any box offers it.
    bool isAction(std::string_view word) const;
    /// Shows so many cards in the shoe, an eighth of them as backs; without a count those that are left.
    void deckFill(std::int32_t count = -1);
    void coinIdSet(std::int32_t id) override;
    std::int32_t coinUnits(std::int32_t id) const override;
    std::int32_t coinsCurrent() const { return coinUnits(coinId()); }
    std::int32_t chipPrice() const;
    std::int64_t money(std::int64_t chips) const override { return chips * chipPrice(); }
    /// Nobody is paid while it is the player's turn, nor who has no bet.
    bool isPayoutShown() const override {
        return m_state == ZQBlackjackStateBet || (m_state == ZQBlackjackStateGame && isAction("stand")) ||
               allBet() == 0;
    }
    /// The next card of the shoe, which turns out to be this one.
    ZQMCardPtr draw(std::int32_t cid);
    static ZQBlackjackState stateFromString(const std::optional<std::string>& text);

    ZQBlackjackState m_state = ZQBlackjackStateNone, m_prevState = ZQBlackjackStateNone;
    std::int32_t m_timerSpin = 0;
    /// Chips were taken off since the bets began.
    bool m_isTaken = false;
    static constexpr std::int32_t m_coinPrices[] = {1, 5, 10, 25, 50};
    /// What "repeat" bets again: of each own box as the round began.
    std::int32_t m_prevBets[boxCount] = {};
    std::vector<std::int32_t> m_coins;
    std::shared_ptr<ZQMCardDeck> m_deck;
    std::int32_t m_deckCurrent = 312, m_deckLength = 312;
    std::shared_ptr<ZQMCardTrash> m_trash;
    std::string m_dealerWeights, m_dealerCards;
    std::int32_t m_weightBlackjack = 0;
    std::shared_ptr<ZQMCardHand> m_handDealer;

private:
    void noteBets();
    bool canRepeat(const ZQMBlackjackPlace& box) const;
    /// Whatever can leave; `offered` when the server has nothing more to say on what left before.
    void sendChips(bool offered);
    void touched();
    void sendDone() override;
    void tellButtons() override;
    void forgetChips();
    void readDealer(const ZQDataPtr& node);
    void balance();
    void moved(const char* event, std::int32_t id);
    void drawTo(const ZQMCard::Pile& hand, std::int32_t cid);
};

/// A coin that one bets with, as a server may describe it.
struct ZQMBlackjackCoin {
    explicit ZQMBlackjackCoin(const ZQData& data);
    std::string m_code;
    std::int32_t m_id, m_price, m_count;
};

/// A field that one bets on, the same.
struct ZQMBlackjackPosition {
    explicit ZQMBlackjackPosition(const ZQDataPtr& data);
    ZQDataPtr m_data;
    std::string m_code;
    std::int32_t m_id;
    std::vector<std::int32_t> m_cells;
    std::int32_t m_pay, m_min, m_max;
};

}  // namespace ZQ::Game::Blackjack

using ZQ::Game::Blackjack::ZQMBlackjack;
