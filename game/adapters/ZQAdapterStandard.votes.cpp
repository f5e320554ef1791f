// Draws, surrenders and whatever else the players of a table vote on.
#include "game/adapters/ZQAdapterStandard.h"
#include "core/ZQData.h"
#include "engine/Utf8.h"
#include "game/adapters/ZQGameDistributed.h"
#include "models/ZQMPlace.h"
#include "models/ZQMTable.h"
#include "session/ZQSession.h"

namespace ZQ::Game {

// Offers, for games whose rules the server runs.

void ZQAdapterStandard::offered(const char* subject, std::int64_t error) {
    // Zero means that the offer went through. After an error the earlier subject and state stay as
    // they were, while the callers still tell the game about the error.
    if (error) return;
    add("voting_in_progress");
    m_votingSubject = subject;
}

void ZQAdapterStandard::gameVotingSurrender() {
    if (!mayVote()) return;
    ask("surrender_request2", nullptr, [this](const ZQSessionRequest& request) {
        // The subject matters later: vote() answers only draws in games run by the server, so a
        // surrender can't be accepted or declined through it.
        offered("surrender", request.error());
        if (auto* game = centralized()) game->rootSurrenderOffer(request.error());
    });
}

void ZQAdapterStandard::gameVotingDraw() {
    if (!mayVote()) return;
    ask("draw_request", nullptr, [this](const ZQSessionRequest& request) {
        offered("draw", request.error());
        if (auto* game = centralized()) game->rootDrawOffer(request.error(), lastPlace(m_selfId));
    });
}

void ZQAdapterStandard::listenToOffers() {
    on("draw_request", [this](const ZQDataPtr& command) {
        // Another player's offer leaves the same state and subject as the user's own, which is
        // what lets vote() answer it.
        offered("draw", 0);
        if (auto* game = centralized()) game->rootDrawOffer(0, seatOf(command));
    });
    // Registers two handlers, each with its own copy of `accepts`, so the word heard decides which
    // vote the game is told.
    for (const bool accepts : {true, false})
        on(accepts ? "draw_accept" : "draw_decline", [this, accepts](const ZQDataPtr& command) {
            add("voting_in_progress");
            if (auto* game = centralized()) game->rootDrawVote(0, seatOf(command), accepts);
        });
}

// Votes, for games whose rules run in the clients.

bool ZQAdapterStandard::gameVoting(const std::string& subject, const ZQDataPtr& about) {
    if (!mayVote() || !distributed()) return false;
    const auto data = zqData("data"), proposal = data->nodeAdd("data");
    proposal->attrAdd("subject", subject);
    if (about) proposal->nodeAdd(about);
    ask("voting_request", data, [this](const ZQSessionRequest& request) {
        // The server may also refuse inside an answer that counts as successful, by an "error"
        // node in its message.
        const bool refused = request.isError() || (request.msg() && request.msg()->isNode("error"));
        if (!refused) add("voting_in_progress");
        // The request's own error code comes first. A refusal without a code becomes 1, and
        // approval is 0.
        const std::int64_t error = request.error() ? request.error() : refused ? 1 : 0;
        if (auto* game = distributed()) game->rootVotingRequestApproved(error);
    });
    return true;
}

void ZQAdapterStandard::vote(const std::string& answer) {
    if (!mayVote() || !is("voting_in_progress")) return;
    // Any word but "accept" counts as declining.
    const bool accepts = answer == "accept";
    if (!distributed()) {
        if (m_votingSubject != "draw") return;
        return ask(accepts ? "draw_accept" : "draw_decline", nullptr, [this, accepts](const ZQSessionRequest& request) {
            if (auto* game = centralized()) game->rootDrawVote(request.error(), lastPlace(m_selfId), accepts);
        });
    }
    // Games in the clients name the subject in each vote, while a draw in a game run by the server
    // is told by the word of the request alone.
    const auto data = zqData("data");
    data->attrAdd("data.subject", m_votingSubject);
    ask(accepts ? "voting_accept" : "voting_decline", data, [this, accepts](const ZQSessionRequest& request) {
        if (auto* game = distributed()) game->rootVotingVote(request.error(), lastPlace(m_selfId), accepts);
    });
}

void ZQAdapterStandard::gameVotingDrop() {
    if (!mayVote() || !is("voting_in_progress")) return;
    const auto data = zqData("data");
    data->attrAdd("data.subject", m_votingSubject);
    ask("voting_drop", data, [this](const ZQSessionRequest& request) {
        // The vote is over for this client whatever the answer says; the error, if there is one,
        // goes to the game afterwards.
        del("voting_in_progress");
        if (auto* game = distributed()) game->rootVotingDrop(request.error());
    });
}

void ZQAdapterStandard::listenToVotes() {
    on("voting_request", [this](const ZQDataPtr& command) { votingRequested(command); });
    for (const bool accepts : {true, false})
        on(accepts ? "voting_accept" : "voting_decline",
           [this, accepts](const ZQDataPtr& command) { distributed()->rootVotingVote(0, seatOf(command), accepts); });
    // Single votes leave voting_in_progress set. Of the commands heard here, only the close and
    // the drop end it.
    on("voting_close", [this](const ZQDataPtr& command) {
        del("voting_in_progress");
        distributed()->rootVotingClose(command->attrInt("data.result"));
    });
    on("voting_drop", [this](const ZQDataPtr&) {
        del("voting_in_progress");
        distributed()->rootVotingDrop(0);
    });
}

void ZQAdapterStandard::votingRequested(const ZQDataPtr& command) {
    logMsg(fmt::format("receiveCmdVotingRequest m_isTheLatestServer = {}", latest_ ? "YES" : "NO"));
    ZQDataPtr from = command;
    // With the latest server the proposal lies under "user" or, without that node, under "server".
    // With an older one it lies directly in the command, and no votes are read.
    if (latest_) from = command->isNode("user") ? command->node("user") : command->node("server");
    const ZQDataPtr proposal = from ? from->node("data") : nullptr;
    if (!proposal) return logMsg("receiveCmdVotingRequest data = null");
    const ZQDataPtr votes = latest_ ? from->node("votes") : nullptr;
    // If the user's id is among the votes, the request is ignored before any state or subject
    // changes, so the game doesn't ask twice.
    for (std::int32_t i = 0; votes && i < votes->nodeCount(); ++i)
        if (votes->node(i)->attrInt("id") == m_selfId) return logMsg("receiveCmdVotingRequest already voted!");
    add("voting_in_progress");
    // Made lower case so that "Draw" and "draw" are one subject; vote() and gameVotingDrop send it
    // back in this form.
    m_votingSubject = engine::lowerCase(proposal->attr("subject").value_or(""));
    // The first child is the tree that gameVoting received as `about`. A proposal without one
    // gives the game null.
    distributed()->rootVoting(m_votingSubject, proposal->nodeCount() > 0 ? proposal->node(0) : nullptr);
}

}  // namespace ZQ::Game
