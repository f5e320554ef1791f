#pragma once
#include "game/adapters/TableAdapter.h"

namespace ZQ::Game {

class ZQGameCentralizedBase;
class ZQGameDistributedBase;

/// The adapter of card, domino and board tables: games are offered and accepted, have rounds, and end with a result.
/// The server runs the rules of some; of others it only relays what the players' clients tell each other, and counts
/// their votes.
///
/// If the server runs the rules, players sit on the first seats, in the server's order. Its seat numbers count only in
/// the games 16 and 80.
class ZQAdapterStandard : public TableAdapter {
public:
    explicit ZQAdapterStandard(std::string handle);

    void sleepGame() override;
    bool isRoundRun() const override { return isGameRun() && is("round_run"); }
    void gamePlayerEnterToPlace(std::int32_t pid) override;
    bool gameTurnMake(const ZQDataPtr& turn) override;
    void gameTurnOfferCancel(const std::shared_ptr<ZQMPlace>& place);
    bool isTheLatestServer() const { return latest_; }

    void gameAccept();
    void gameRoundAccept();
    void gameRoundDecline();

    // `subject` is a word, `about` the tree that the players vote on.
    /// Returns false if nothing may be proposed now.
    bool gameVoting(const std::string& subject, const ZQDataPtr& about);
    void gameVotingSurrender();
    void gameVotingDraw();
    // The server has no commands for these: nothing is sent.
    void gameVotingEnd() { logMsg("gameVotingEnd not implemented!"); }
    void gameVotingCustom(const ZQDataPtr& data, const std::string& subject) {
        logMsg("gameVotingCustom not implemented! " + subject);
    }
    void gameVotingAccept() { vote("accept"); }
    void gameVotingDecline() { vote("decline"); }
    void gameVotingDrop();

    // Requests to the server for games that run in the clients (ZQAdapterStandard.relay.cpp).
    void gameSend(const ZQDataPtr& data, const ZQMUser& user);
    void gameSendAll(const ZQDataPtr& data);
    void gameSaveRecoverData(const ZQDataPtr& data);
    void gameLoadRecoverData();
    void gameRandom(std::int32_t size, std::int32_t max);
    void gameShuffle(std::int32_t size);
    // They return false for a seat of another table.
    bool gameSetUpTurnTimerAndGameTimer(std::int32_t turnTime, std::int32_t gameTime,
                                        const std::shared_ptr<ZQMPlace>& place);
    bool gameSetUpCurrentTurnTimerAndGameTimer(std::int32_t turnTime, std::int32_t gameTime,
                                               const std::shared_ptr<ZQMPlace>& place);
    bool gameStartTimerForPlace(const std::shared_ptr<ZQMPlace>& place);
    void gameStopTimerForPlace(const std::shared_ptr<ZQMPlace>& place);

    std::string m_votingSubject;

protected:
    void greeted(const ZQDataPtr& user) override;
    void listenMore() override;
    const char* emptyState() const override { return "state_adapter_game_ready"; }
    bool serverKeepsClocks() const override { return !distributed(); }
    void arrange(const ZQDataPtr& users) override;
    void resume(const std::string& state, bool back) override;
    ZQDataPtr tableData() const override;
    void notReady(std::int64_t error) override { m_game->rootGameOffer(error); }
    void tellMove(TurnGame& game, const ZQDataPtr& data, const std::shared_ptr<ZQMPlace>& moved) override {
        moved ? game.rootTurnMake(0, data, moved) : game.rootTurnMake(data);
    }
    void playerAdd(const ZQDataPtr& user) override;
    void playerDel(const ZQDataPtr& user) override;
    void turnTimeIsUp(const std::shared_ptr<ZQMPlace>& place) override;
    void gameTimeIsUp(const std::shared_ptr<ZQMPlace>& place) override;

private:
    using Heard = std::function<void(const ZQSessionRequest&)>;
    using Told = std::function<void(const ZQDataPtr&)>;

    ZQGameDistributedBase* distributed() const;
    ZQGameCentralizedBase* centralized() const;
    bool isAt(const std::shared_ptr<ZQMPlace>& place) const;
    std::shared_ptr<ZQMPlace> seatOf(const ZQDataPtr& command) const;
    bool mayVote() const { return isGameRun() && plays(); }

    // These take the name of a state without "state_adapter_".
    bool is(std::string_view state) const { return m_adapterMachine.findState(name(state)); }
    void add(std::string_view state) { m_adapterMachine.addState(name(state)); }
    void del(std::string_view state) { m_adapterMachine.delState(name(state)); }
    void go(std::string_view state) { m_adapterMachine.goToStateWithoutAction(name(state)); }
    static std::string name(std::string_view state) { return fmt::format("state_adapter_{}", state); }

    /// Sends a request and passes its answer to `heard`. Requests with the same word are answered in order.
    void ask(const char* word, const ZQDataPtr& data, Heard heard);
    void receiveMsg(ZQEvent& e);
    void on(const char* word, Told told);
    void receiveCmd(const ZQSessionRequest& command);

    void listenToRounds();
    void listenToOffers();
    void listenToVotes();
    void listenToRelay();
    void endGame(const ZQDataPtr& command);
    /// Passes the random numbers from the server's answer to the game, or the error.
    void tellLuck(const ZQSessionRequest& request,
                  void (ZQGameDistributedBase::*operation)(std::int64_t, const std::string&));
    void offered(const char* subject, std::int64_t error);
    void votingRequested(const ZQDataPtr& command);
    void vote(const std::string& answer);

    std::map<std::string, std::deque<Heard>, std::less<>> asked_;
    std::map<std::string, Told, std::less<>> told_;
    bool latest_ = true, ordered_ = false;
};

}  // namespace ZQ::Game

using ZQ::Game::ZQAdapterStandard;
