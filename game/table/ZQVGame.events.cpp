/*
 * Turns the table's events into modals and flags, and passes the player's answers on to the
 * adapter. Where an event has a hook, it comes last, so a game's override finds the table's state
 * up to date. Games and rounds start through began(), and a draw offer is settled through
 * answered(), with m_offerer telling the side that asked from the side that must reply. The
 * adapter is held weakly and therefore tested before use.
 */
#include "game/table/ZQVGame.h"
#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "engine/Parts.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/TurnReminder.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameConvention.h"
#include "game/table/ZQMGamePlace.h"
#include "game/table/ZQMGameResult.h"
#include "game/table/ZQMGameUser.h"
#include "game/table/ZQVGameChatModal.h"
#include "game/table/ZQVGamePlace.h"
#include "game/table/ZQVSlidingSubView.h"
#include "models/ZQMUser.h"
#include "screens/IZQVGameWindow.h"
#include "social/chat/ChatTabs.h"
#include "social/chat/ZQContact.h"
#include "ui/ZQVGrid.h"

namespace ZQ::Game::Common {

void ZQVGame::showGame() {
    covered_ = false;
    // The flag is cleared first, since openChatPanel() may set it again.
    if (std::exchange(chatCovered_, false) && (isChatPanel || ZQVGameChatModal::hasRoom())) openChatPanel();
    spectateCheck();
    onShowGame();
}

void ZQVGame::hideGame() {
    covered_ = true;
    // The other scene opens below all modals, so the chat closes. A chat beside the table comes back with it.
    if (m_chatSubview && chatPanel()) {
        // Both are read before hideSubview(), as they ask the open panel.
        chatCovered_ = isChatBeside();
        wroteToContact_ = chatPanel()->m_tabs->isSwitchToContacts();
        m_chatSubview->hideSubview();
    }
    // A view without a layout was created below the other scene. It has shown no messages yet, so they stay unread.
    if (auto* contact = ZQApplication::app()->contact(); contact && m_window) contact->m_gameMessages = false;
    onHideGame();
}

void ZQVGame::setCanPerformActions(bool value) {
    m_canPerformActions = value;
    const bool plays = game_ && game_->m_joinType == ZQAGame::playerType;
    // The lobby toolbar is for a player who can't act at the moment, if the template wants it at
    // all. It goes when play begins.
    if (auto* window = game_ ? game_->m_window.get() : nullptr)
        window->SetActiveToolbarLobby(!value && plays && m_doesShowToolbar);
}

void ZQVGame::began(bool begin) {
    if (!begin) return setCanPerformActions(false);
    engine::setActive(m_grid.get(), false);
    // For a watcher the start only hides the rules; the right to act stays as it was.
    if (!game_ || game_->m_joinType != ZQAGame::playerType) return;
    m_canPerformActions = true;
    if (auto* window = game_->m_window.get()) window->SetActiveToolbarLobby(false);
}

void ZQVGame::gameBeginOffer() {
    modalGameBegin();
    onGameBeginOffer();
}

void ZQVGame::gameBegin(bool begin) {
    modalHideAll();
    began(begin);
    onGameBegin(begin);
}

void ZQVGame::gameEnd(const ZQMGameResultPtr& result) {
    spectateCheck();
    // Set before the modal opens, so it holds while modalGameEnd() runs. With two players at three
    // seats it is lowered right after; at a full table it stays until gameAccept().
    m_endFlag = true;
    clear();
    modalGameEnd(result);
    if (!model_ || static_cast<std::int32_t>(m_players.size()) < model_->placeCount()) m_endFlag = false;
    onGameEnd(result);
}

void ZQVGame::roundBeginOffer() {
    modalRoundBegin();
    onRoundBeginOffer();
}

void ZQVGame::roundBegin(bool begin) {
    // A watcher can go on reading the last round's result while the next round runs.
    modalHideAllExcept(game_ && game_->m_joinType == ZQAGame::watcherType ? "ZQVGameRoundResult" : "");
    began(begin);
    onRoundBegin(begin);
}

/// Called when an offered draw has been answered, with yes or no.
void ZQVGame::answered() {
    draw_.end();
    // The side that offered has only its wait to end, the other side a question to close. The
    // exchange also readies the flag for the next offer.
    if (!std::exchange(m_offerer, false)) modalDestroy("ZQVGameVoteDrawAccept");
}

void ZQVGame::roundEnd(const ZQMGameRoundResultPtr& result) {
    clear();
    // A round can end with an offer still open. Wait and flag are reset, or the next offer would
    // be taken for the player's own.
    draw_.end();
    m_offerer = false;
    modalRoundEnd(result);
    onRoundEnd(result);
}

void ZQVGame::drawOffer(bool offer) {
    // False withdraws the offer. Otherwise the one who asked waits, and everybody else gets the
    // question.
    if (!offer) {
        draw_.end();
        m_offerer = false;
    } else if (m_offerer) {
        draw_.begin(nullptr);
    } else {
        modalVotingDrawAccept();
    }
    onDrawOffer();
}

void ZQVGame::drawVote(const ZQMGamePlacePtr& place, bool vote) {
    // One no settles the offer. A yes changes nothing here until draw() brings the outcome.
    if (!vote) answered();
    onDrawVote(place, vote);
}

void ZQVGame::draw(bool draw) {
    answered();
    onDraw(draw);
}

void ZQVGame::turnOffer(const ZQMGamePlacePtr& place) {
    // A draw can be offered only during the player's own turn, and only in games that know draws.
    m_drawAvailable = game_ && ZQConfig::isDrawAvailableGame(game_->gameHandle()) && place->isMyPlace();
    onTurnOffer(place);
}

void ZQVGame::exit() {
    // Leaving a running game needs a confirmation; otherwise the player goes at once.
    if (m_canPerformActions)
        modalVotingExit();
    else
        gameDrop();
}

void ZQVGame::leaving() {
    if (call_) call_->retire(true);
}

void ZQVGame::gamePlayerEnterToPlace(std::int32_t pid) {
    // The balance is checked again, as the offer on the seat dates from the last spectateCheck().
    if (game_ && rules() && rules()->checkBalance()) game_->gamePlayerEnterToPlace(pid);
}

void ZQVGame::onAdd(const ZQMGameUserPtr& user) {
    if (!user->m_user) return;
    // Kept by user id apart from the places, so names and flags outlast a change of seats.
    m_users[user->m_id()] = user->m_user->m_nick();
    m_flags[user->m_id()] = user->m_user->m_countryGeo();
}

void ZQVGame::gameAccept() {
    if (game_) game_->gameAccept();
    m_endFlag = false;
}
void ZQVGame::gameRoundAccept() {
    if (game_) game_->gameRoundAccept();
}
void ZQVGame::gameVotingDraw() {
    // Set before the adapter is called, so that a drawOffer() that follows finds the player as the
    // one who asked.
    m_offerer = true;
    if (game_) game_->gameDraw();
}
void ZQVGame::gameVotingSurrender() {
    if (game_) game_->gameSurrender();
}
void ZQVGame::gameDrawAccept() {
    if (game_) game_->gameVotingAccept();
}
void ZQVGame::gameDrawDecline() {
    if (game_) game_->gameVotingDecline();
}
void ZQVGame::decline() {
    // Between two rounds of a running game the question about the next round comes back. At other
    // times declining has no effect here.
    if (model_ && model_->isGameRun() && !model_->isRoundRun()) modalRoundBegin();
}
void ZQVGame::gameDrop() {
    if (game_) game_->gameDrop();
}
void ZQVGame::gameWatcherEnter() {
    if (game_) game_->gameWatcherEnter();
}

}  // namespace ZQ::Game::Common
