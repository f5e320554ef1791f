/*
 * Asks the player yes-or-no questions about a game: whether to start it, play another round, draw,
 * leave or surrender. Each vote sets its texts with ask() in onAwake(); the shared onStart() then
 * builds the header from the game and its bet and shows all captions. The answers go through
 * answer(), which hides the modal and calls one operation of the owner. ask() must therefore have
 * run before onStart(), which reads the header key it stores.
 */
#include "game/table/ZQVGameVotes.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameConvention.h"
#include "game/table/ZQVGame.h"
#include "ui/ISounds.h"
#include "ui/ZQVGrid.h"

namespace {
// Adds the namespace to the name and sets the common base. It returns the declaration itself, so a
// vote with parts of its own can go on adding fields, as the one for the beginning does with its
// grid.
template <class T>
engine::Class<T> vote(const char* name) {
    return engine::Class<T>(std::string("ZQ::Game::Common::Modal::") + name).template base<ZQVGameVote>();
}
}  // namespace
static const auto anyVote = engine::Class<ZQVGameVote>("ZQ::Game::Common::Modal::ZQVGameVote")
                                .base<ZQVGameModal>()
                                .inSomeTemplate("buttonOkLabel", &ZQVGameVote::buttonOkLabel)
                                .inSomeTemplate("buttonCancelLabel", &ZQVGameVote::buttonCancelLabel)
                                .inSomeTemplate("headerLabel", &ZQVGameVote::headerLabel)
                                .inSomeTemplate("titleLabel", &ZQVGameVote::titleLabel)
                                .operation("onCloseTouch", &ZQVGameVote::onCloseTouch)
                                .operation("onButtonOkTouch", &ZQVGameVote::onButtonOkTouch)
                                .operation("onButtonCancelTouch", &ZQVGameVote::onButtonCancelTouch);
static const auto begin = vote<ZQVGameVoteBegin>("ZQVGameVoteBegin").field("m_grid", &ZQVGameVoteBegin::m_grid);
static const auto roundVote = vote<ZQVGameVoteRound>("ZQVGameVoteRound");
static const auto draw = vote<ZQVGameVoteDraw>("ZQVGameVoteDraw");
static const auto drawAccept = vote<ZQVGameVoteDrawAccept>("ZQVGameVoteDrawAccept");
static const auto exit_ = vote<ZQVGameVoteExit>("ZQVGameVoteExit");
static const auto surrender = vote<ZQVGameVoteSurrender>("ZQVGameVoteSurrender");

namespace ZQ::Game::Common::Modal {

// The title and button texts are translated here, but the header only in onStart(), when the game
// and its bet are at hand. Only the pointer to the header key is kept, so it must stay valid until
// then; the votes pass literals.
void ZQVGameVote::ask(const char* title, const char* header, const char* cancel, const char* cancelDefault) {
    m_buttonOkCaption = localizable("game.game_yes", "Yes");
    m_buttonCancelCaption = localizable(cancel, cancelDefault);
    m_titleCaption = localizable(title);
    header_ = header;
}

// Each setter gets its own stored field back, so the values don't change and only the labels are
// written again.
void ZQVGameVote::showCaptions() {
    setHeaderCaption(m_headerCaption);
    setTitleCaption(m_titleCaption);
    setTimerCaption(m_timerCaption);
    setButtonCancelCaption(m_buttonCancelCaption);
    setButtonOkCaption(m_buttonOkCaption);
}

void ZQVGameVote::onStart() {
    ZQVGameModal::onStart();
    const auto* game = m_owner ? m_owner->m_adapterHelper() : nullptr;
    const auto rules = m_owner && m_owner->m_model() ? m_owner->m_model()->m_convention : nullptr;
    // Joins the game's name, a space, the bet and the translated header. The header follows the
    // bet directly, so a gap between them has to come from the texts. A missing game or missing
    // rules leave their part empty.
    m_headerCaption = fmt::format("{} {}{}", game ? localizable("games." + game->gameHandle()) : "",
                                  rules ? rules->betToString() : "", *header_ ? localizable(header_) : "");
    showCaptions();
}

// The owner is copied to a local reference before hideModal(), so the call doesn't depend on what
// hiding does to this modal. It is weak and is tested, because the owner may be gone by then.
void ZQVGameVote::answer(void (ZQVGame::*operation)()) {
    const engine::WeakRef<ZQVGame> owner = m_owner;
    hideModal();
    if (owner) ((*owner).*operation)();
}

void ZQVGameVote::onButtonCancelTouch() {
    engine::input().blockAfterAnswer();
    onButtonCancel();
}

// Like the other setters, stores the text along with showing it, so that showCaptions() can write
// it again later.
void ZQVGameVote::setButtonOkCaption(const std::string& text) {
    engine::setText(buttonOkLabel, m_buttonOkCaption = text);
}
void ZQVGameVote::setButtonCancelCaption(const std::string& text) {
    engine::setText(buttonCancelLabel, m_buttonCancelCaption = text);
}
void ZQVGameVote::setTimerCaption(const std::string& text) {
    engine::setText(timerLabel, m_timerCaption = text);
}
void ZQVGameVote::setTitleCaption(const std::string& text) {
    engine::setText(titleLabel, m_titleCaption = text);
}
void ZQVGameVote::setHeaderCaption(const std::string& text) {
    engine::setText(headerLabel, m_headerCaption = text);
}

void ZQVGameVoteBegin::onAwake() {
    ZQVGameVote::onAwake();
    ask("game.game_voting_start", "game.game_voting_start_header", "game.game_exit");
}

void ZQVGameVoteBegin::onStart() {
    if (auto* sounds = ZQApplication::app()->sounds()) sounds->playGameOffer(0, 1);
    ZQVGameVote::onStart();
    const auto rules = m_owner && m_owner->m_model() ? m_owner->m_model()->m_convention : nullptr;
    if (!rules || !m_grid) return;
    const auto fields = rules->displayableFields2();
    // The fields come as a flat list of names and values. Five entries give the rows 0 and 1, 2
    // and 3, and 4 with an empty value.
    for (std::size_t i = 0; i < fields.size(); i += 2)
        m_grid->addField(fields[i], i + 1 < fields.size() ? fields[i + 1] : "");
}

void ZQVGameVoteBegin::onButtonOk() {
    answer(&ZQVGame::gameAccept);
}
// Refusing to start isn't neutral: it drops the game, just as confirming the exit vote does.
void ZQVGameVoteBegin::onButtonCancel() {
    answer(&ZQVGame::gameDrop);
}

void ZQVGameVoteRound::onAwake() {
    ZQVGameVote::onAwake();
    ask("game.game_round_voting_start", "game.game_voting_start_header", "game.game_exit");
}
void ZQVGameVoteRound::onButtonOk() {
    answer(&ZQVGame::gameRoundAccept);
}
// Refusing another round leaves through exit(), not through gameDrop() as at the start of a game.
void ZQVGameVoteRound::onButtonCancel() {
    answer(&ZQVGame::exit);
}

void ZQVGameVoteDraw::onAwake() {
    ZQVGameVote::onAwake();
    ask("game.game_voting_draw_offer", "game.game_voting_draw_offer_header", "game.game_cancel");
}
void ZQVGameVoteDraw::onButtonOk() {
    answer(&ZQVGame::gameVotingDraw);
}

void ZQVGameVoteDrawAccept::onAwake() {
    ZQVGameVote::onAwake();
    ask("game.game_voting_draw_accept", "game.game_voting_draw_accept_header", "game.game_cancel");
}
void ZQVGameVoteDrawAccept::onButtonOk() {
    answer(&ZQVGame::gameDrawAccept);
}
// A refusal is passed on as well, so the owner learns of it instead of the modal just closing.
void ZQVGameVoteDrawAccept::onButtonCancel() {
    answer(&ZQVGame::gameDrawDecline);
}

void ZQVGameVoteExit::onAwake() {
    ZQVGameVote::onAwake();
    ask("game.game_voting_exit", "game.game_voting_exit_header", "game.game_cancel");
}
void ZQVGameVoteExit::onButtonOk() {
    answer(&ZQVGame::gameDrop);
}
// Staying is also reported to the owner, through decline().
void ZQVGameVoteExit::onButtonCancel() {
    answer(&ZQVGame::decline);
}

void ZQVGameVoteSurrender::onAwake() {
    ZQVGameVote::onAwake();
    ask("game.game_voting_surrender", "game.game_voting_surrender_header", "game.game_cancel");
}
void ZQVGameVoteSurrender::onButtonOk() {
    answer(&ZQVGame::gameVotingSurrender);
}

}  // namespace ZQ::Game::Common::Modal
