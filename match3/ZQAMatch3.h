#pragma once
#include <deque>

#include "game/adapters/ZQGameCentralized.h"
#include "match3/ZQMMatch3Model.h"
#include "match3/ZQMMatch3Rating.h"

namespace ZQ::Game::Match3 {

/// The match-3 game at its table. The game server takes the bet and pays. A script on the web host deals the board,
/// receives every move and keeps the player's rating. A game is open from the turn "start" to the turn "finish", even
/// if the connection breaks: a player who comes back continues it.
class ZQAMatch3 : public ZQGameCentralizedSlot {
public:
    // Sent by the window.
    static constexpr const char* eGameStartSend = "/event/m3/eGameStart";
    static constexpr const char* eGameFinishSend = "/event/m3/eGameFinish";
    // Sent by this class.
    /// An earlier game is still open. The data is the element "info" of the script's answer.
    static constexpr const char* eScriptReplace = "/event/m3/script/replace";
    static constexpr const char* eFirstTurnOfferStart = "/event/m3/first/turnOffer/start";
    /// The board of a new game has come. The data is the element "info".
    static constexpr const char* eScriptStartEnd = "/event/m3/script/start/end";
    /// A paid game has no board. It stays open on the server, and the next start asks for the board again.
    static constexpr const char* eScriptError = "/event/m3/script/error";
    /// True when the script has kept the player waiting for three seconds, false once it has answered.
    static constexpr const char* eScriptSlow = "/event/m3/script/slow";
    /// No game began; the error says why.
    static constexpr const char* eServerStartError = "/event/m3/server/start/error";
    static constexpr const char* eServerFinishEnd = "/event/m3/server/finish/end";

    static constexpr std::int32_t pointWin = 100;
    static constexpr std::int32_t betCount = 5;

    bool onCreate() override;
    void onDestroy() override;
    std::shared_ptr<Common::ZQMGameConvention> onConventionReceive(const ZQDataPtr& data) override;
    ZQMGameContextPtr onContextReceive(const ZQDataPtr& data) override;
    void onEnterAsCreator(std::int64_t error, const Table& table, const ZQDataPtr& data) override;
    void onTurnOffers(std::int64_t error, const ZQDataPtr& data, const Places& places) override;

    /// The bet in chips, by its index in the list. bet() is the chosen one.
    double bets(std::int32_t i) const { return prices[static_cast<std::size_t>(i)] * pointWin; }
    double bet() const { return bets(m_coinId - 1); }
    /// Chips per point.
    double price() const { return prices[static_cast<std::size_t>(m_coinId - 1)]; }
    void betSet(std::int32_t i) {
        m_coinId = i + 1;
        m_isBetSet = true;
    }
    /// Stores the bet for the player's next visits too, unless they can't pay it: then they only wanted to see what it
    /// brings. Forgets the choice of betNextSet().
    void betKeep() const;
    /// The index of the bet that the player chose during this game for the next one, else of the current bet. A choice
    /// counts only for the game in which it was made: when the player comes back, another device may have begun a new
    /// game with another bet.
    std::int32_t betNext() const;
    void betNextSet(std::int32_t i) const;
    /// Whether a bet was set during this visit, also by an earlier window. So a broken connection doesn't change what
    /// the player pays.
    bool isBetSet() const { return m_isBetSet; }
    void betSetFromAmount(std::int64_t hundredths);
    /// Whether the last game's start has been sent to the server, instead of waiting for the next offer. It then counts
    /// even if the player leaves at once.
    bool hasBegun() const { return !isKept(); }
    bool isWithoutBoard() const { return m_isWithoutBoard; }
    void modelMatch3Set(ZQMMatch3Model* model) { m_modelMatch3 = model; }

    /// The number of the chosen bet, from 1.
    std::int32_t m_coinId = 1;
    ZQMMatch3Rating m_rating;

private:
    static constexpr std::array<double, betCount> prices{0.5, 2, 10, 50, 500};

    struct Question;
    /// `answer` is null if the request failed.
    using Answer = void (ZQAMatch3::*)(const ZQDataPtr& answer, const Question& question);
    /// Queues a request, since the script gets one at a time. The script repeats the moves on a board of its own, and a
    /// move that arrives too early would end the game there.
    void ask(const ZQDataPtr& request, Answer answer);
    void answered(const ZQDataPtr& answer);
    ZQDataPtr request(const char* act) const;

    void onGameStart(ZQEvent& e);
    void onTurnRecv(ZQEvent& e);
    void onTurnError(ZQEvent& e);
    void onTurnEnd(ZQEvent& e);
    void onGameFinish(ZQEvent& e);
    void onLeave(ZQEvent& e);
    void onScriptInit(const ZQDataPtr& answer, const Question&);
    void onScriptStart(const ZQDataPtr& answer, const Question&);
    void onScriptStep(const ZQDataPtr& answer, const Question& question);
    void onScriptFinish(const ZQDataPtr& answer, const Question&);
    void scoreSet();
    /// Whether there is such a bet, and the player has the chips for it.
    bool canPay(std::int32_t coinId) const;
    /// Sets the bet that the player chose earlier, if they can pay it.
    void betFind(std::int32_t coinId);
    void lookAtFirstOffer();
    /// Continues the open game. Reports an error if the script sent no data for it.
    void replace();
    void failed(const std::string& why);
    void logIdSet(const std::string& logId);
    void sendTurn(const char* action);

    engine::WeakRef<ZQMMatch3Model> m_modelMatch3;
    /// The first offer since the table was joined, which says whether a game is open. It waits here until the script
    /// has answered "init".
    ZQDataPtr m_firstOffer;
    bool m_isFirstTurnOffer = true, m_isInitScript = false;
    bool m_isWithoutBoard = false, m_isBetSet = false;
    ZQDataPtr m_initInfo;
    std::string m_logId;
    /// The moves of this game since the last answer to "init", as "number:fx,fy,sx,sy;…".
    std::string m_steps;
    std::string m_turn;
    /// Open requests. Only the first one has been sent.
    std::deque<std::shared_ptr<Question>> m_questions;
    /// The points that the script knows, which are the ones that are paid. `m_isHeard` is false once the script has
    /// missed a move.
    std::int64_t m_scoreHeard = 0;
    bool m_isHeard = true;
};

}  // namespace ZQ::Game::Match3
