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
    // For games that tell how these ended; they call them themselves.
    virtual void onSurrenderVote(std::int64_t error, const Place& place, bool vote) {}
    virtual void onSurrender(std::int64_t error) {}
    virtual void onDraw(std::int64_t error) {}
    ZQMGameRoundResultPtr onRoundResultReceive(const ZQDataPtr& data) override;
};

/// Who of the players proposes the end of a round or a game when nobody is told to: seats in turn, two seconds apart,
/// until somebody has.
class ZQGameCommandChain : public ZQObject {
public:
    explicit ZQGameCommandChain(std::int32_t seat) : place(seat) {}
    void vote(std::function<void()> propose) { voteWithResponsibles(std::move(propose), all()); }
    void voteWithResponsibles(std::function<void()> propose, std::vector<std::int32_t> seats);
    void closeVoting();
    static std::vector<std::int32_t> all() { return {1, 2, 3, 4, 5, 6}; }

    const std::int32_t place;
    /// The seats still ahead.
    std::deque<std::int32_t> m_responsibles;

private:
    void onTimeout(ZQEvent& e);
    std::function<void()> reaction_;
};

/// Games whose rules run in the players' clients. They tell each other their moves, and vote on all that ends or
/// interrupts a game: one proposes, the others compare it with what they know themselves. What is proposed while
/// another vote is on follows it.
class ZQGameDistributedBase : public ZQAGame {
public:
    void onDestroy() override;
    void onAnalyseTableData(const ZQDataPtr& data) override;
    bool onIsRoundRun() const override { return onIsGameRun(); }

    // The adapter's.
    void rootGameBegin(std::int64_t error, const ZQDataPtr& data);
    void rootReceive(std::int64_t error, const ZQDataPtr& data);
    void rootTurnTimeIsUpForPlace(const Place& place);
    void rootGameTimeIsUpForPlace(const Place& place);
    void rootVotingRequestApproved(std::int64_t error);
    /// Somebody proposes: with his results, or a seat.
    void rootVoting(const std::string& subject, const ZQDataPtr& about);
    void rootVotingVote(std::int64_t error, const Place& place, bool vote);
    /// 1: agreed.
    void rootVotingClose(std::int32_t result);
    void rootVotingDrop(std::int64_t error);
    void rootSaveRecoverData(std::int64_t error, std::int32_t sid);
    void rootLoadRecoverData(std::int64_t error, const ZQDataPtr& data);
    void rootRandom(std::int64_t error, const std::string& data);
    void rootShuffle(std::int64_t error, const std::string& data);

    // What the game wants.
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
    /// A missed turn that this client proposed was agreed on: it answers no vote until the next game.
    bool gameIsMiss() const { return m_misser; }

    virtual void onReceive(std::int64_t error, const ZQDataPtr& data) = 0;
    virtual void onTurnTimeIsUpForPlace(const Place& place) {}
    virtual void onGameTimeIsUpForPlace(const Place& place) {}
    /// Whether this client proposes the ends of rounds and games at once.
    virtual bool onIsResponsible() { return true; }
    /// The line of seats that do it otherwise.
    virtual std::vector<std::int32_t> onResponsibles() { return ZQGameCommandChain::all(); }
    /// What this client proposes, about a seat where it is about one. A game may change it; none proposes nothing.
    virtual ZQDataPtr onSend(const std::string& subject, std::int32_t pid, const ZQDataPtr& about) { return about; }
    virtual void onLoadRecoverData(std::int64_t error, const ZQDataPtr& data) {}
    virtual void onRandom(std::int64_t error, const std::string& data) {}
    virtual void onShuffle(std::int64_t error, const std::string& data) {}
    virtual void onVotingStarted(const std::string& subject) {}
    virtual void onVotingAccept(const std::string& subject, const Place& place) {}
    virtual void onVotingSuccessful(const std::string& subject) {}
    virtual void onVotingFailed(const std::string& subject) {}
    /// Whether the stored state is the one that this client knows.
    virtual bool onVerifyData(const ZQDataPtr& newdata, const ZQDataPtr& olddata) { return true; }
    /// Whether what another client proposes agrees with this one's game.
    virtual bool onVerifyRequest(const std::string& subject, const ZQDataPtr& about) { return false; }

    std::string m_subject;
    std::int32_t m_recoverID = 0;
    bool m_recovered = false;

protected:
    /// Every seat's user as the game began, with score and win; after the house's share with `commission`.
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
    std::map<std::int32_t, std::int32_t> uids_;  // by seat
    ZQDataPtr state_;
    bool m_misser = false, missTry_ = false;
};

}  // namespace ZQ::Game

using ZQ::Game::ZQGameCentralizedBase;
using ZQ::Game::ZQGameCommandChain;
using ZQ::Game::ZQGameDistributedBase;
