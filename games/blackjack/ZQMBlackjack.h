#pragma once
#include <optional>

#include "game/cards/ZQMCardDeck.h"
#include "game/table/ZQMGameContext.h"
#include "games/blackjack/ZQMBlackjackPlace.h"
#include "games/common/ChipGame.h"

/// The data of a blackjack table when the player enters it.
class ZQMBlackjackContext : public ZQMCasinoGameContext {
public:
    void doLoad(const std::shared_ptr<ZQMTable>& table, const ZQDataPtr& data) override;
    ZQDataPtr m_dataBlackjack;
};

namespace ZQ::Game::Blackjack {

/// The model of a blackjack table: the shoe, the dealer and three boxes. The server leads it through bets, play and
/// finish. Bets and wins are counts of chips, each worth the rules' chip price.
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

    // Messages of the server.
    void onChangeState(const ZQDataPtr& data);
    void onTurnOffer(const ZQDataPtr& data);
    void onTurnMake(const ZQDataPtr& element);
    /// Called when the player's move was refused.
    void onTurnRefused(const ZQDataPtr& turn);
    /// Called when the player's move could not be sent yet.
    void onTurnHeld(const ZQDataPtr& turn);
    using ZQMGame::onTurnMake;
    using ZQMGame::onTurnOffer;

    // The player's actions during the bets. The table shows them at once; they are sent as soon as the server offers a
    // move.
    /// Asks for the box first if it is free.
    void chipsAdd(ZQMBlackjackPlace& box, std::int64_t units);
    void chipsDel(ZQMBlackjackPlace& box, std::int64_t units);
    void chipsClear();
    /// Returns false if the player's balance doesn't pay for all of it. A box that can't be paid keeps what lies on it.
    bool chipsRepeat();
    /// Whether taking chips off is still chosen from an earlier deal and has no meaning now, since none of the player's
    /// boxes has any.
    bool isDelLeft() const;
    /// Ends the betting. Boxes without a bet are given back.
    void deal() { done(); }
    void forgetDeal() { forgetDone(); }
    bool isDealing() const { return isDone(); }
    bool isBusy() const override;
    /// Whether the player still has a box that they bet on in the last round.
    bool canRepeat() const;
    /// The player's chips on boxes that haven't been dealt yet.
    std::int64_t chips() const override;
    /// A box's move as the server expects it.
    static ZQDataPtr turn(const char* action, std::int32_t box);

    std::vector<Box> boxes() const;
    /// Null for a number that no box has.
    Box box(std::int32_t id) const { return std::dynamic_pointer_cast<ZQMBlackjackPlace>(placeById(id)); }
    /// The sums of the player's boxes.
    std::int64_t allBet() const;
    std::int64_t allWin() const;
    bool hasBet() const override { return allBet() > 0 || chips() > 0; }
    std::string waitsFor() const override;
    /// The number of the first box whose turn it is, else -1.
    std::int32_t placeTurnGameId() const;
    /// Whether any box offers the action.
    bool isAction(std::string_view word) const;
    /// Shows `count` cards in the shoe, with one back for eight cards. Without a count it shows those that are left.
    void deckFill(std::int32_t count = -1);
    void coinIdSet(std::int32_t id) override;
    std::int32_t coinUnits(std::int32_t id) const override;
    std::int32_t coinsCurrent() const { return coinUnits(coinId()); }
    std::int32_t chipPrice() const;
    std::int64_t money(std::int64_t chips) const override { return chips * chipPrice(); }
    /// The server pays nobody while it is the player's turn, and never a player without a bet.
    bool isPayoutShown() const override {
        return m_state == ZQBlackjackStateBet || (m_state == ZQBlackjackStateGame && isAction("stand")) ||
               allBet() == 0;
    }
    /// Returns the next card of the shoe, which gets this number.
    ZQMCardPtr draw(std::int32_t cid);
    static ZQBlackjackState stateFromString(const std::optional<std::string>& text);
    /// Returns the numbers of a hand's cards as the server has sent them, but no more than a hand can have.
    static std::string cardsOf(const std::string& told);

    ZQBlackjackState m_state = ZQBlackjackStateNone, m_prevState = ZQBlackjackStateNone;
    std::int32_t m_timerSpin = 0;
    /// Whether chips were taken off since the bets began.
    bool m_isTaken = false;
    static constexpr std::int32_t m_coinPrices[] = {1, 5, 10, 25, 50};
    /// The bets that "repeat" places again: those on the player's boxes when the round began.
    std::int32_t m_prevBets[boxCount] = {};
    std::vector<std::int32_t> m_coins;
    std::shared_ptr<ZQMCardDeck> m_deck;
    std::int32_t m_deckCurrent = 312, m_deckLength = 312;
    std::shared_ptr<ZQMCardTrash> m_trash;
    std::string m_dealerWeights, m_dealerCards;
    std::int32_t m_weightBlackjack = 0;
    /// Seconds for which the result of a hand stands before that of the next one, unless the server is faster.
    static constexpr float resultTime = 1.5f;
    /// Seconds from one paid box to the next.
    float m_nextPayment = resultTime;
    std::shared_ptr<ZQMCardHand> m_handDealer;

private:
    void noteBets();
    bool canRepeat(const ZQMBlackjackPlace& box) const;
    /// Sends the moves that can be sent. `offered` means that the server's offer is newer than its answers.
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

/// A coin to bet with, as a server may describe it.
struct ZQMBlackjackCoin {
    explicit ZQMBlackjackCoin(const ZQData& data);
    std::string m_code;
    std::int32_t m_id, m_price, m_count;
};

/// A field to bet on, as a server may describe it.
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
