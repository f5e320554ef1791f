/*
 * Fills and drives the result modals that appear when a game or a round ends. start() only stores
 * the results with the names and flags of everybody at the table, so it has to come before
 * onStart(), which prepares the rows and lets the subclass's showRows() sort and write them.
 * update() then picks the buttons from the player's role and whether an offer to go on exists, and
 * in a game's result also from the balance, the free seats and earlier offers. It can run again
 * while the modal is open. The button handlers hide the modal first and then pass the answer to
 * the owner, and onTimer() answers for a player who stays silent.
 */
#include "game/table/ZQVGameResult.h"

#include <numeric>

#include "app/ZQApplication.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameConvention.h"
#include "game/table/ZQMGameResult.h"
#include "game/table/ZQVGame.h"
#include "models/ZQMUser.h"
#include "screens/IZQVGameWindow.h"
#include "services/ZQVSpriteStorage.h"
#include "session/ZQSession.h"
#include "ui/ISounds.h"
#include "ui/ZQVFlag.h"

using ZQ::Game::Common::Modal::ResultModal;
using ZQ::Game::Common::Modal::ResultRow;

static const auto resultRow = engine::Class<ResultRow>("ResultRow")
                                  .field("Pos", &ResultRow::Pos)
                                  .field("Nick", &ResultRow::Nick)
                                  .inSomeTemplate("Flag", &ResultRow::Flag);
static const auto gameRow = engine::Class<ZQVGameResultElement>("ZQVGameResultElement")
                                .base<ResultRow>()
                                .field("CashWin", &ZQVGameResultElement::CashWin)
                                .field("GameResult", &ZQVGameResultElement::GameResult)
                                .field("RatingChange", &ZQVGameResultElement::RatingChange)
                                .field("RatingFinal", &ZQVGameResultElement::RatingFinal);
static const auto roundRow = engine::Class<ZQVGameRoundResultElement>("ZQVGameRoundResultElement")
                                 .base<ResultRow>()
                                 .field("RoundScore", &ZQVGameRoundResultElement::RoundScore)
                                 .field("RoundResult", &ZQVGameRoundResultElement::RoundResult)
                                 .field("GameScore", &ZQVGameRoundResultElement::GameScore)
                                 .field("GameResult", &ZQVGameRoundResultElement::GameResult);
static const auto modal = engine::Class<ResultModal>("ResultModal")
                              .base<ZQVGameModal>()
                              .field("m_gameIcon", &ResultModal::m_gameIcon)
                              .field("Player", &ResultModal::Player);
static const auto game = engine::Class<ZQVGameResult>("ZQ::Game::Common::Modal::ZQVGameResult")
                             .base<ResultModal>()
                             .field("GameResultsLabel", &ZQVGameResult::GameResultsLabel)
                             .field("PlayerLabel", &ZQVGameResult::PlayerLabel)
                             .field("WinLabel", &ZQVGameResult::WinLabel)
                             .field("RatingLabel", &ZQVGameResult::RatingLabel)
                             .field("exitButton1", &ZQVGameResult::exitButton1)
                             .field("spectateButton1", &ZQVGameResult::spectateButton1)
                             .field("playAgainButton1", &ZQVGameResult::playAgainButton1)
                             .field("exitButton2", &ZQVGameResult::exitButton2)
                             .field("spectateButton2", &ZQVGameResult::spectateButton2)
                             .field("playAgainButton2", &ZQVGameResult::playAgainButton2)
                             .field("playAgainButton3", &ZQVGameResult::playAgainButton3)
                             .field("exitButton1Label", &ZQVGameResult::exitButton1Label)
                             .field("spectateButton1Label", &ZQVGameResult::spectateButton1Label)
                             .field("playAgainButton1Label", &ZQVGameResult::playAgainButton1Label)
                             .field("exitButton2Label", &ZQVGameResult::exitButton2Label)
                             .field("spectateButton2Label", &ZQVGameResult::spectateButton2Label)
                             .field("playAgainButton2Label", &ZQVGameResult::playAgainButton2Label)
                             .field("playAgainButton3Label", &ZQVGameResult::playAgainButton3Label)
                             .operation("onButtonPlayAgainTouch", &ZQVGameResult::onButtonPlayAgainTouch)
                             .operation("onButtonSpectateTouch", &ZQVGameResult::onButtonSpectateTouch)
                             .operation("onButtonExitTouch", &ZQVGameResult::onButtonExitTouch)
                             .operation("onCloseTouch", &ZQVGameResult::onCloseTouch);
static const auto roundResult = engine::Class<ZQVGameRoundResult>("ZQ::Game::Common::Modal::ZQVGameRoundResult")
                                    .base<ResultModal>()
                                    .field("RoundResultsLabel", &ZQVGameRoundResult::RoundResultsLabel)
                                    .field("PlayerLabel", &ZQVGameRoundResult::PlayerLabel)
                                    .field("RoundLabel", &ZQVGameRoundResult::RoundLabel)
                                    .field("GameLabel", &ZQVGameRoundResult::GameLabel)
                                    .field("exitButton", &ZQVGameRoundResult::exitButton)
                                    .field("closeButton", &ZQVGameRoundResult::closeButton)
                                    .field("continueButton", &ZQVGameRoundResult::continueButton)
                                    .field("exitButtonLabel", &ZQVGameRoundResult::exitButtonLabel)
                                    .field("closeButtonLabel", &ZQVGameRoundResult::closeButtonLabel)
                                    .field("continueButtonLabel", &ZQVGameRoundResult::continueButtonLabel)
                                    .operation("onButtonContinueTouch", &ZQVGameRoundResult::onButtonContinueTouch)
                                    .operation("onButtonExitTouch", &ZQVGameRoundResult::onButtonExitTouch)
                                    .operation("onButtonCloseTouch", &ZQVGameRoundResult::onButtonCloseTouch)
                                    .operation("onCloseTouch", &ZQVGameRoundResult::onCloseTouch);

namespace ZQ::Game::Common::Modal {

// Reads both colours from the template before showPlayer() starts to recolour the nicks. Read any
// later, they could be colours that an earlier result had set. A missing row or nick gives a
// default engine::Color.
void ResultModal::onCreate() {
    ZQVGameModal::onCreate();
    const auto colorOf = [&](std::size_t i) {
        return i < Player.size() && Player[i] && Player[i]->Nick ? Player[i]->Nick->color() : engine::Color();
    };
    usual_ = colorOf(0);
    own_ = colorOf(1);
}

// Works in a fixed order: clear the rows, fill them through showRows(), then hide the texts that
// stayed empty. Hiding before filling would hide every text that was just cleared.
void ResultModal::onStart() {
    ZQVGameModal::onStart();
    if (m_gameIcon && m_owner && m_owner->m_model())
        m_gameIcon->setOverrideSprite(ZQVSpriteStorage::getSprite(
            "gameicon", fmt::format("ui_game_icon_small_{}", m_owner->m_model()->gameId())));
    for (std::size_t i = 0; i < Player.size(); ++i) {
        if (!Player[i]) continue;
        // With four seats and six rows, rows 0 to 3 stay visible and rows 4 and 5 are switched
        // off.
        const bool shown = static_cast<std::int32_t>(i) < seats();
        Player[i]->object().setActive(shown);
        // A visible row keeps its Pos, because showRows() writes the other texts but never this
        // one. A hidden row loses that text too.
        for (auto* text : Player[i]->texts())
            if (text != Player[i]->Pos || !shown) engine::setText(text, "");
        // Flags of visible rows are left to showPlayer(), which turns them on or off with the
        // name.
        if (!shown) engine::setActive(Player[i]->Flag.get(), false);
    }
    showRows();
    // Hiding empty texts centres the other one in its row.
    for (const auto& row : Player)
        for (auto* text : row ? row->texts() : std::vector<engine::Text*>())
            if (text) text->object().setActive(!text->text().empty());
}

// Never exceeds the number of rows, so the result can bound an index into Player: four places with
// six rows give 4, eight places give 6. Without an owner or a model it is 0, which hides all rows.
std::int32_t ResultModal::seats() const {
    const std::int32_t seats = m_owner && m_owner->m_model() ? m_owner->m_model()->placeCount() : 0;
    return std::min(seats, static_cast<std::int32_t>(Player.size()));
}

// False also while there is no owner or adapter, so the modal then offers what a watcher would
// get.
bool ResultModal::isPlayer() const {
    const auto* game = m_owner ? m_owner->m_adapterHelper() : nullptr;
    return game && game->m_joinType == ZQAGame::playerType;
}

// A missing model or convention counts as being unable to pay, not as an unknown state.
bool ResultModal::canPay() const {
    const auto model = m_owner ? m_owner->m_model() : nullptr;
    return model && model->m_convention && model->m_convention->checkBalance();
}

// Returns indices into the results, one for each visible row, with -1 for a seat without a result.
// For example, winnings of 50, 200 and 50 at a table of four give 1, 0, 2, -1. The length is
// seats(), so callers may index Player with it. The count must not be negative, since it becomes
// the size of a vector.
std::vector<std::int32_t> ResultModal::order(std::int32_t count, const std::function<double(std::int32_t)>& won) const {
    std::vector<std::int32_t> rows(static_cast<std::size_t>(count));
    std::iota(rows.begin(), rows.end(), 0);
    // The comparison has to be strict, as sorting requires; equal winnings then compare as
    // equivalent and the stable sort keeps their old order.
    std::stable_sort(rows.begin(), rows.end(), [&](auto a, auto b) { return won(a) > won(b); });
    // Pads with -1 when there are fewer results than seats. With more results than seats it cuts
    // off the lowest ones, which is why it follows the sort.
    rows.resize(static_cast<std::size_t>(seats()), -1);
    return rows;
}

// A uid that isn't in m_exiters is treated like an empty seat, even if the caller passes known as
// true: the row gets a dash, the usual colour and no flag.
void ResultModal::showPlayer(ResultRow& row, std::int32_t uid, bool known) {
    const auto name = m_exiters.find(uid);
    known = known && name != m_exiters.end();
    engine::setText(row.Nick, known ? name->second : "-");
    // Both colours are written each time, so a row that held the player's own name before gets the
    // usual colour back when somebody else moves into it.
    const auto& color = known && uid == ZQMUser::zqMe()->m_id() ? own_ : usual_;
    for (auto* text : {row.Nick.get(), row.Pos.get()})
        if (text) text->setColor(color);
    engine::setActive(row.Flag.get(), known);
    // The index operator adds an entry of 0 for a uid without a flag, so such a player gets
    // setFlag(0).
    if (known && row.Flag) row.Flag->setFlag(m_exiterFlags[uid]);
}

void ZQVGameResult::onAwake() {
    ResultModal::onAwake();
    engine::setText(PlayerLabel, localizable("game.game_results_player"));
    engine::setText(WinLabel, localizable("game.game_results_win"));
    engine::setText(RatingLabel, localizable("game.game_results_rating"));
}

void ZQVGameResult::onCreate() {
    ResultModal::onCreate();
    // Lets a top-up made while the modal is open change its buttons at once, through onBalance().
    eventSign(ZQSession::eventBalanceUpdate, &ZQVGameResult::onBalance);
}

void ZQVGameResult::start(ZQMGameResultPtr results, std::map<std::int32_t, std::string> exiters,
                          std::map<std::int32_t, std::int32_t> flags) {
    m_results = std::move(results);
    m_exiters = std::move(exiters);
    m_exiterFlags = std::move(flags);
}

// The balance is checked before update() runs, because update() chooses between watching and
// topping up by m_notEnoughMoney.
void ZQVGameResult::onStart() {
    if (auto* sounds = ZQApplication::app()->sounds()) sounds->playGameEnd(0, 1);
    engine::setText(GameResultsLabel, localizable("game.game_results_title"));
    // A shortage that was already noted is kept even if canPay() is true now; in this class only
    // onBalance() clears it.
    m_notEnoughMoney = m_notEnoughMoney || !canPay();
    ResultModal::onStart();
    // Passing the stored offer keeps the comparison at the top of update() from seeing a change.
    update(m_offer);
}

// Rows are sorted by cash, so the biggest winner comes first and seats without a result come last.
void ZQVGameResult::showRows() {
    if (!m_results) return;
    const auto rows = order(m_results->count(), [&](std::int32_t i) { return m_results->cash(i); });
    for (std::size_t l = 0; l < rows.size(); ++l) {
        // Player holds base rows, so the cast finds the columns of a game's result. An empty
        // reference or a row of another type gives null and is skipped.
        auto* row = dynamic_cast<ZQVGameResultElement*>(Player[l].get());
        const std::int32_t k = rows[l];
        if (!row) continue;
        // The 0 only fills the argument for an empty seat; known is false then, so no name is
        // taken from it.
        showPlayer(*row, k < 0 ? 0 : m_results->user(k)->m_id(), k >= 0);
        // The amount goes into GameResult and the word for the outcome into CashWin.
        const auto show = [&](std::string money, const char* word, std::string change, std::string rating) {
            engine::setText(row->GameResult, std::move(money));
            engine::setText(row->CashWin, localizable(word));
            engine::setText(row->RatingChange, std::move(change));
            engine::setText(row->RatingFinal, std::move(rating));
        };
        if (k < 0) {
            show("-", "game.game_result_leave", "", "-");
            continue;
        }
        // Cash is counted in hundredths: 1250 becomes "12.50".
        const std::string money = fmt::format("{:.2f}", m_results->cash(k) / 100.0);
        if (m_results->m_isIntermediate) {
            // While the game still runs for others, cash of at least 1 marks a player who has
            // already won. Anyone else is shown as still playing, with a dash for the amount, and
            // no rating is shown yet.
            const bool won = m_results->cash(k) >= 1;
            show(won ? money : "-", won ? "game.game_result_win" : "game.game_result_playing", "", "-");
        } else {
            // Only a gain or zero needs a sign added, since a negative number brings its own: from
            // 1500 to 1510.5 shows "+10.50", from 1500 to 1492 shows "-8.00".
            const double change = m_results->rateAfter(k) - m_results->rateBefore(k);
            show(money, m_results->localizedResult(k).c_str(), fmt::format("{}{:.2f}", change >= 0 ? "+" : "", change),
                 fmt::format("{:.2f}", m_results->rateAfter(k)));
        }
    }
}

// A null key leaves the labels of that action as they are; update() passes null only for actions
// whose buttons it hides. All buttons of an action get the same caption, so it doesn't matter
// which of them activeButtons() shows.
void ZQVGameResult::captions(const char* playAgain, const char* spectate, const char* exit) {
    const auto setCaption = [&](const char* key, std::initializer_list<engine::Text*> labels) {
        if (key)
            for (auto* label : labels) engine::setText(label, localizable(key));
    };
    setCaption(playAgain, {playAgainButton1Label, playAgainButton2Label, playAgainButton3Label});
    setCaption(spectate, {spectateButton1Label, spectateButton2Label});
    setCaption(exit, {exitButton1Label, exitButton2Label});
}

// Sets every button on each call, so nothing from the previous state remains visible. onTimer()
// later reads these states to decide whether silence means leaving.
void ZQVGameResult::activeButtons(ButtonsType top, ButtonsType bottom) {
    engine::setActive(spectateButton1.get(), top == spectateButton);
    engine::setActive(playAgainButton1.get(), top == playAgainButton);
    engine::setActive(exitButton1.get(), top == exitButton);
    engine::setActive(spectateButton2.get(), bottom == spectateButton);
    engine::setActive(exitButton2.get(), bottom == exitButton);
    engine::setActive(playAgainButton2.get(), bottom == playAgainButton && top != none);
    engine::setActive(playAgainButton3.get(), bottom == playAgainButton && top == none);
}

// The order of the branches matters: an unfinished game comes first, then a lack of money, and
// only then role, free seats and offer. For instance, a player who can pay at a full table with an
// offer gets play again above exit. If somebody then leaves, the table is no longer full and
// m_wasOffer is set, so only a close button remains.
void ZQVGameResult::update(bool offered) {
    // Has to compare before m_offer is overwritten below, or a change would never be noticed.
    if (offered != m_offer) showModal(0.1f, 10);
    const std::int32_t players = m_owner ? static_cast<std::int32_t>(m_owner->m_players.size()) : 0;
    const bool full = m_owner && m_owner->m_model() && players == m_owner->m_model()->placeCount();
    // Stays set once a seat has been seen free. If the table fills up again, the caption is "play"
    // instead of "again", because the group may have changed.
    if (!full) m_joiner = true;
    m_offer = offered;
    const char* watch = m_notEnoughMoney ? "game.game_topup" : "game.game_watch";
    if (m_results && m_results->m_isIntermediate) {
        activeButtons(spectateButton, playAgainButton);
        captions("game.game_close_button", watch, nullptr);
    } else if (m_notEnoughMoney) {
        // A player who can't pay is offered the exit, while others just close the modal. The upper
        // button then carries the top-up caption from watch.
        activeButtons(spectateButton, isPlayer() ? exitButton : playAgainButton);
        captions("game.game_close", watch, "game.game_exit_button");
    } else if (isPlayer() && full && offered) {
        // Remembered for later calls: once an offer has been shown, a player at a table that is no
        // longer full gets only the close button, not the choice to watch.
        m_wasOffer = true;
        activeButtons(playAgainButton, exitButton);
        captions(m_joiner ? "game.game_play" : "game.game_again", nullptr, "game.game_exit_button");
    } else if (isPlayer() && full) {
        // Runs on each pass through this branch, even if the offer hasn't changed since the last
        // call.
        showModal(0.1f, 10);
        activeButtons(none, playAgainButton);
        captions("game.game_close", nullptr, nullptr);
    } else if (isPlayer() && !m_wasOffer) {
        activeButtons(spectateButton, playAgainButton);
        captions("game.game_close_button", watch, nullptr);
    } else if (isPlayer() || full) {
        // Reached by a player whose earlier offer lapsed when a seat became free, and by a watcher
        // at a full table. Neither has anything to choose.
        activeButtons(none, playAgainButton);
        captions("game.game_close", nullptr, nullptr);
    } else {
        // What remains is a watcher who can pay at a table with a free seat, so the spectate
        // button is captioned as joining.
        activeButtons(spectateButton, playAgainButton);
        captions("game.game_close", "game.game_join", nullptr);
    }
}

void ZQVGameResult::onButtonPlayAgainTouch() {
    hideModal();
    const auto* game = m_owner ? m_owner->m_adapterHelper() : nullptr;
    // For a watcher, or while a game is running, the touch does no more than hide the modal.
    if (game && game->m_joinType != ZQAGame::watcherType && !game->isGameRun()) m_owner->gameAccept();
}

// One handler serves three captions. A watcher with enough money takes a seat; anyone else becomes
// a watcher, and if money is short the bank opens as well.
void ZQVGameResult::onButtonSpectateTouch() {
    hideModal();
    auto* game = m_owner ? m_owner->m_adapterHelper() : nullptr;
    if (!game) return;
    if (!m_notEnoughMoney && game->m_joinType == ZQAGame::watcherType) return m_owner->gamePlayerEnterToPlace(-1);
    // Taken before gameWatcherEnter() and held weakly, because that call may change the adapter or
    // the window; the reference is tested again afterwards.
    const engine::WeakRef<IZQVGameWindow> window = game->m_window;
    m_owner->gameWatcherEnter();
    if (m_notEnoughMoney && window) window->goToBank();
}

void ZQVGameResult::onButtonExitTouch() {
    hideModal();
    if (m_owner) m_owner->gameDrop();
}

// Reacts only once the balance suffices. A balance that falls while the modal is open doesn't set
// the flag again.
void ZQVGameResult::onBalance(ZQEvent&) {
    if (!canPay()) return;
    m_notEnoughMoney = false;
    update(m_offer);
}

// Running out of time counts as leaving only where an exit button is on show, such as after an
// unanswered offer to play again. In the other states this does nothing.
void ZQVGameResult::onTimer() {
    const auto seen = [](const engine::Button* button) { return button && button->object().active(); };
    if (seen(exitButton1) || seen(exitButton2)) onButtonExitTouch();
}

void ZQVGameRoundResult::onAwake() {
    ResultModal::onAwake();
    engine::setText(RoundResultsLabel, localizable("game.game_round_end_title"));
    engine::setText(PlayerLabel, localizable("game.game_results_player"));
    engine::setText(RoundLabel, localizable("game.game_results_round"));
    engine::setText(GameLabel, localizable("game.game_results_game"));
}

void ZQVGameRoundResult::start(ZQMGameRoundResultPtr results, std::map<std::int32_t, std::string> exiters,
                               std::map<std::int32_t, std::int32_t> flags) {
    m_results = std::move(results);
    m_exiters = std::move(exiters);
    m_exiterFlags = std::move(flags);
}

// The rows are filled before update() sets the buttons. An offer that arrived before the modal
// started is kept in m_offer and applied here.
void ZQVGameRoundResult::onStart() {
    ResultModal::onStart();
    update(m_offer);
}

void ZQVGameRoundResult::showRows() {
    if (!m_results) return;
    // Sorted by the score of this round, not of the whole game, so the leader of the game may
    // stand further down.
    const auto rows = order(m_results->count(), [&](std::int32_t i) { return m_results->roundScore(i); });
    for (std::size_t l = 0; l < rows.size(); ++l) {
        auto* row = dynamic_cast<ZQVGameRoundResultElement*>(Player[l].get());
        const std::int32_t k = rows[l];
        if (!row) continue;
        showPlayer(*row, k < 0 ? 0 : m_results->user(k)->m_id(), k >= 0);
        const auto show = [&](std::string round, std::string score, std::string gameResult, std::string gameScore) {
            engine::setText(row->RoundResult, std::move(round));
            engine::setText(row->RoundScore, std::move(score));
            engine::setText(row->GameResult, std::move(gameResult));
            engine::setText(row->GameScore, std::move(gameScore));
        };
        if (k < 0) {
            show("-", localizable("game.game_result_leave"), "", "-");
        } else if (m_results->m_isIntermediate) {
            // In an unfinished round a score of at least 1 means that the player has won it. A
            // lower score is shown as a dash with the word for still playing.
            const bool won = m_results->roundScore(k) >= 1;
            show(won ? std::to_string(m_results->roundScore(k)) : "-",
                 localizable(won ? "game.game_result_win" : "game.game_result_playing"), "-", "");
        } else {
            // An empty key means that there is no word to show, so it gives an empty text without
            // a lookup, and onStart() then hides that column in the row.
            const auto word = [&](const std::string& key) { return key.empty() ? "" : localizable(key); };
            show(word(m_results->roundResult(k)), std::to_string(m_results->roundScore(k)),
                 word(m_results->gameResult(k)), std::to_string(m_results->gameScore(k)));
        }
    }
}

// Plays the sound on every call with an offer, also on a repeated one. A player can leave at any
// time but continue only after an offer, while a watcher gets just the close button.
void ZQVGameRoundResult::update(bool offered) {
    if (auto* sounds = ZQApplication::app()->sounds(); sounds && offered) sounds->playGameBegin(0, 1);
    m_offer = offered;
    engine::setText(continueButtonLabel, localizable("game.game_continue_button"));
    engine::setText(exitButtonLabel, localizable("game.game_exit_button"));
    engine::setText(closeButtonLabel, localizable("game.game_close"));
    engine::setActive(continueButton.get(), offered && isPlayer());
    engine::setActive(exitButton.get(), isPlayer());
    engine::setActive(closeButton.get(), !isPlayer());
}

void ZQVGameRoundResult::onButtonContinueTouch() {
    hideModal();
    if (m_owner) m_owner->gameRoundAccept();
}

void ZQVGameRoundResult::onButtonExitTouch() {
    hideModal();
    // Leaves through exit(), unlike the result of a game, which calls gameDrop().
    if (m_owner) m_owner->exit();
}

// Doesn't look at m_offer or the buttons: a player's silence accepts the next round, and for a
// watcher nothing happens.
void ZQVGameRoundResult::onTimer() {
    if (isPlayer()) onButtonContinueTouch();
}

}  // namespace ZQ::Game::Common::Modal
