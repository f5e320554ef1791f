#pragma once
#include <deque>

#include "game/adapters/ZQGameCentralized.h"

namespace ZQ::Game {

class ZQAdapterStandard;

/// Card, domino and board games whose rules the server runs: rounds, draws and surrender.
class ZQGameCentralizedBase : public TurnGame {
public:
    void rootSurrenderOffer(std::int64_t error);
    void rootDrawOffer(std::int64_t error, const Place& place);
    void rootDrawVote(std::int64_t error, const Place& place, bool vote);

    void gameAccept() override;
    void gameSurrender() override;
    void gameDraw() override;
    void gameRoundAccept() override;
    void gameRoundDecline() override;
    void gameVotingAccept() override;
    void gameVotingDecline() override;
    void gameTurnOfferCancel(const Place& place);

    virtual void onSurrenderOffer(std::int64_t error) {}
    virtual void onDrawOffer(std::int64_t error, const Place& place) {}
    virtual void onDrawVote(std::int64_t error, const Place& place, bool vote) {}
    // Not called by the adapter: games that tell how a surrender or a draw ended call these themselves.
    virtual void onSurrenderVote(std::int64_t error, const Place& place, bool vote) {}
    virtual void onSurrender(std::int64_t error) {}
    virtual void onDraw(std::int64_t error) {}

    ZQMGameRoundResultPtr onRoundResultReceive(const ZQDataPtr& data) override;
};

/// Finds the client that proposes the end of a round or a game if none is responsible for it. Every two seconds it is
/// the next seat's turn, until somebody has proposed.
class ZQGameCommandChain : public ZQObject {
public:
    explicit ZQGameCommandChain(std::int32_t seat) : place(seat) {}
    void vote(std::function<void()> propose) { voteWithResponsibles(std::move(propose), all()); }
    void voteWithResponsibles(std::function<void()> propose, std::vector<std::int32_t> seats);
    void closeVoting();
    static std::vector<std::int32_t> all() { return {1, 2, 3, 4, 5, 6}; }

    const std::int32_t place;
    /// The seats whose turn is still to come.
    std::deque<std::int32_t> m_responsibles;

private:
    void onTimeout(ZQEvent& e);
    std::function<void()> reaction_;
};

/// Games whose rules run in the players' clients. The clients send each other their moves and vote on whatever ends or
/// interrupts a game: one proposes, the others compare that with their own state. A proposal made during another vote
/// follows it.
class ZQGameDistributedBase : public ZQAGame {
public:
    void onDestroy() override;
    void onAnalyseTableData(const ZQDataPtr& data) override;
    bool onIsRoundRun() const override { return onIsGameRun(); }

    // Called by the adapter.
    void rootGameBegin(std::int64_t error, const ZQDataPtr& data);
    void rootReceive(std::int64_t error, const ZQDataPtr& data);
    void rootTurnTimeIsUpForPlace(const Place& place);
    void rootGameTimeIsUpForPlace(const Place& place);
    void rootVotingRequestApproved(std::int64_t error);
    /// Another client proposes `subject`. `about` holds its results or a seat.
    void rootVoting(const std::string& subject, const ZQDataPtr& about);
    void rootVotingVote(std::int64_t error, const Place& place, bool vote);
    /// `result` is 1 if the players agreed.
    void rootVotingClose(std::int32_t result);
    void rootVotingDrop(std::int64_t error);
    void rootSaveRecoverData(std::int64_t error, std::int32_t sid);
    void rootLoadRecoverData(std::int64_t error, const ZQDataPtr& data);
    void rootRandom(std::int64_t error, const std::string& data);
    void rootShuffle(std::int64_t error, const std::string& data);

    // Called by the game and its views.
    void gameAccept() override;
    void gameSurrender() override { gameSendSurrender(); }
    void gameDraw() override { gameSendDraw(); }
    void gameRoundAccept() override { gameVotingAccept(); }
    void gameRoundDecline() override { gameVotingDecline(); }
    void gameVotingAccept() override;
    void gameVotingDecline() override;
    void gameSendMiss(std::int32_t pid) { propose("miss", pid); }
    void gameSendPlayerDrop(std::int32_t pid) { propose("player_drop", pid); }
    void gameSendPlaceDrop(std::int32_t pid) { propose("place_drop", pid); }
    void gameSendDraw() { propose("draw"); }
    void gameSendSurrender() { propose("surrender", m_myPlace); }
    void gameSendRoundEnd() { proposeInTurn("round_end"); }
    void gameSendGameEnd() { proposeInTurn("game_end"); }
    void gameSaveRecoverData(const ZQDataPtr& data);
    /// The adapter, for packets, clocks, random numbers and shuffles; null without one.
    ZQAdapterStandard* root() const;
    /// Whether the players agreed on a missed turn that this client proposed. It then answers no proposal until the
    /// next game.
    bool gameIsMiss() const { return m_misser; }

    virtual void onReceive(std::int64_t error, const ZQDataPtr& data) = 0;
    virtual void onTurnTimeIsUpForPlace(const Place& place) {}
    virtual void onGameTimeIsUpForPlace(const Place& place) {}
    /// Whether this client proposes the ends of rounds and games at once.
    virtual bool onIsResponsible() { return true; }
    /// The seats that propose in turn if this client isn't responsible.
    virtual std::vector<std::int32_t> onResponsibles() { return ZQGameCommandChain::all(); }
    /// Returns the data to propose for `subject`, null to propose nothing. `pid` is the seat concerned, or 0.
    virtual ZQDataPtr onSend(const std::string& subject, std::int32_t pid, const ZQDataPtr& about) { return about; }
    virtual void onLoadRecoverData(std::int64_t error, const ZQDataPtr& data) {}
    virtual void onRandom(std::int64_t error, const std::string& data) {}
    virtual void onShuffle(std::int64_t error, const std::string& data) {}
    virtual void onVotingStarted(const std::string& subject) {}
    virtual void onVotingAccept(const std::string& subject, const Place& place) {}
    virtual void onVotingSuccessful(const std::string& subject) {}
    virtual void onVotingFailed(const std::string& subject) {}
    /// Whether the state stored on the server equals this client's.
    virtual bool onVerifyData(const ZQDataPtr& newdata, const ZQDataPtr& olddata) { return true; }
    /// Whether another client's proposal agrees with this client's game.
    virtual bool onVerifyRequest(const std::string& subject, const ZQDataPtr& about) { return false; }

    std::string m_subject;
    std::int32_t m_recoverID = 0;
    bool m_recovered = false;

protected:
    /// The score and win of every seat, with the users from the beginning of the game. With `commission`, the club's
    /// share is taken off the wins.
    ZQDataPtr makeResultsData(bool commission) const;

private:
    struct Proposal {
        std::string subject;
        std::int32_t place = 0;
    };
    void propose(const std::string& subject, std::int32_t pid = 0);
    void proposeInTurn(const std::string& subject);
    void revote();
    void closed();
    void updatePlacesUids();
    ZQDataPtr resultOf(const ZQMGamePlacePtr& seat, std::int32_t fee) const;
    ZQMGamePlacePtr seatAbout(const std::string& subject, const ZQDataPtr& about) const;

    std::deque<Proposal> queued_, sent_;
    std::shared_ptr<ZQGameCommandChain> responsibles_;
    std::map<std::int32_t, std::int32_t> uids_;  // the users' ids by seat
    ZQDataPtr state_;
    bool m_misser = false, missTry_ = false;
};

}  // namespace ZQ::Game

using ZQ::Game::ZQGameCentralizedBase;
using ZQ::Game::ZQGameCommandChain;
using ZQ::Game::ZQGameDistributedBase;
