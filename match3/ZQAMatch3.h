#pragma once
#include <deque>

#include "game/adapters/ZQGameCentralized.h"
#include "match3/ZQMMatch3Model.h"
#include "match3/ZQMMatch3Rating.h"

namespace ZQ::Game::Match3 {

/// The match-3 game at its table. The table's server takes the bet and pays; a script on the web host deals the board,
/// hears of every move and keeps the player's rating. A game is open from the start turn to the finish turn, whatever
/// happens to the line: whoever comes back goes on with it.
class ZQAMatch3 : public ZQGameCentralizedSlot {
public:
    // What the window tells.
    static constexpr const char* eGameStartSend = "/event/m3/eGameStart";
    static constexpr const char* eGameFinishSend = "/event/m3/eGameFinish";
    // What comes of it.
    /// A game was open: its element "info".
    static constexpr const char* eScriptReplace = "/event/m3/script/replace";
    static constexpr const char* eFirstTurnOfferStart = "/event/m3/first/turnOffer/start";
    /// The board of a new game: the element "info".
    static constexpr const char* eScriptStartEnd = "/event/m3/script/start/end";
    /// A paid game has no board. It stays open on the server, and the next start asks for the board again.
    static constexpr const char* eScriptError = "/event/m3/script/error";
    /// The script has kept the player waiting for three seconds; false once it has answered.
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

    /// Bets in chips, by their place in the list; the chosen one without.
    double bets(std::int32_t i) const { return prices[static_cast<std::size_t>(i)] * pointWin; }
    double bet() const { return bets(m_coinId - 1); }
    /// What a point is worth.
    double price() const { return prices[static_cast<std::size_t>(m_coinId - 1)]; }
    void betSet(std::int32_t i) {
        m_coinId = i + 1;
        m_isBetSet = true;
    }
    /// What the player has chosen or played also holds for his next visits, unless he can't pay it: a look at what a
    /// higher bet brings is no choice.
    void betKeep() const;
    /// What he has chosen during a game for the next one, by its place in the list; else what he plays. It belongs to
    /// that game: when he comes back, another device may have begun one since, with another promise.
    std::int32_t betNext() const;
    void betNextSet(std::int32_t i) const;
    /// Also by an earlier view of this visit: a broken line does not change what the player pays.
    bool isBetSet() const { return m_isBetSet; }
    void betSetFromAmount(std::int64_t hundredths);
    /// The start of the last game has left for the server, which hears it also from who leaves at once.
    bool hasBegun() const { return !isKept(); }
    bool isWithoutBoard() const { return m_isWithoutBoard; }
    void modelMatch3Set(ZQMMatch3Model* model) { m_modelMatch3 = model; }

    /// Counts from 1.
    std::int32_t m_coinId = 1;
    ZQMMatch3Rating m_rating;

private:
    static constexpr std::array<double, betCount> prices{0.5, 2, 10, 50, 500};

    struct Question;
    /// Nothing comes when the script could not be asked.
    using Answer = void (ZQAMatch3::*)(const ZQDataPtr& answer, const Question& question);
    /// One after the other: the script plays along, and a move that comes before its time ends the game there.
    void ask(const ZQDataPtr& request, Answer answer);
    void answered(const ZQDataPtr& answer);
    ZQDataPtr request(const char* act) const;

    void onGameStart(ZQEvent& e);
    void onTurnRecv(ZQEvent& e);
    void onTurnError(ZQEvent& e);
    void onTurnEnd(ZQEvent& e);
    void onGameFinish(ZQEvent& e);
    void onLeave(ZQEvent& e) { gameDrop(); }
    void onScriptInit(const ZQDataPtr& answer, const Question&);
    void onScriptStart(const ZQDataPtr& answer, const Question&);
    void onScriptStep(const ZQDataPtr& answer, const Question& question);
    void onScriptFinish(const ZQDataPtr& answer, const Question&);
    void scoreSet();
    /// Whether there is such a bet, and he has the chips for it.
    bool canPay(std::int32_t coinId) const;
    /// What he has chosen before, if he can pay it.
    void betFind(std::int32_t coinId);
    void lookAtFirstOffer();
    /// Goes on with the open game, if the script has told of it.
    void replace();
    void failed(const std::string& why);
    void logIdSet(const std::string& logId);
    void sendTurn(const char* action);

    engine::WeakRef<ZQMMatch3Model> m_modelMatch3;
    /// The first offer says whether a game is open. It waits until the script has said what is known of it.
    ZQDataPtr m_firstOffer;
    bool m_isFirstTurnOffer = true, m_isInitScript = false;
    bool m_isWithoutBoard = false, m_isBetSet = false;
    ZQDataPtr m_initInfo;
    std::string m_logId;
    /// "1:3,4,3,5;2:…": every move of this game.
    std::string m_steps;
    std::string m_turn;
    /// The first has been asked.
    std::deque<std::shared_ptr<Question>> m_questions;
    /// What the script knows of the game's points: this is paid. False once it has missed a move.
    std::int64_t m_scoreHeard = 0;
    bool m_isHeard = true;
};

}  // namespace ZQ::Game::Match3
