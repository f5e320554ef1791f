/*
 * Opens, finds and closes the dialogs over a game table, and decides which of them may appear at
 * the current stage of the game. The table's own dialogs are made by modalCreate, mostly through
 * open, which also sets their times. The stage methods check the model first and return null when
 * the moment is wrong. The menus, the bank and the profiles ask mayOpenMenu for a free table
 * instead. isCovered and uncover look at the same list of modals, one to tell whether something
 * lies over the table, the other to clear it away.
 */
#include "game/table/ZQVGame.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameResult.h"
#include "game/table/ZQVGameChat.h"
#include "game/table/ZQVGameChatModal.h"
#include "game/table/ZQVGameMenu.h"
#include "game/table/ZQVGameResult.h"
#include "game/table/ZQVGameVotes.h"
#include "models/ZQMUser.h"
#include "screens/IZQVGameWindow.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVModalManager.h"

namespace ZQ::Game::Common {

namespace {
// How long after its event a modal appears, and how long it stays, in seconds.
constexpr float appears = 0.1f, stays = 10;
}  // namespace

// The result is null without a manager, with an empty prefab, or when the modal is not a
// ZQVGameModal, so callers must check it. The plain chat is hidden before the prefab is looked at,
// so it closes even when nothing opens.
ZQVGameModal* ZQVGame::modalCreate(const engine::Template<ZQVModal>& prefab, engine::Value context, bool unique) {
    auto* modals = ZQVModalManager::manager();
    if (modals) modals->modalHide<ZQVGameChat>(true);
    return modals && prefab
               ? dynamic_cast<ZQVGameModal*>(modals->modalCreate(prefab.object(), std::move(context), unique, false))
               : nullptr;
}

void ZQVGame::modalDestroy(std::string_view name) {
    if (auto* modal = modalFind(name)) modal->hideModal();
}

// Closes at most one modal, the last in the list that is of this kind. The search ends there even
// if that modal is not a ZQVGameModal and therefore stays open.
void ZQVGame::modalDestroy(const engine::ClassInfo& kind) {
    auto* modals = ZQVModalManager::manager();
    // With three modals i runs 2, 1, 0. Without a manager it starts at -1 and the loop does not
    // run.
    for (int i = modals ? modals->modalCount() - 1 : -1; i >= 0; --i) {
        auto* modal = modals->modalGet(i);
        if (!modal || !modal->classInfo().isA(kind)) continue;
        if (auto* table = dynamic_cast<ZQVGameModal*>(modal)) table->hideModal();
        return;
    }
}

ZQVGameModal* ZQVGame::modalFind(std::string_view className) const {
    auto* modals = ZQVModalManager::manager();
    return modals ? dynamic_cast<ZQVGameModal*>(modals->modalGet(className)) : nullptr;
}

ZQVGameModal* ZQVGame::modalFind(const engine::Template<ZQVModal>& prefab) const {
    auto* modals = ZQVModalManager::manager();
    return modals && prefab ? dynamic_cast<ZQVGameModal*>(modals->modalGet(prefab.object())) : nullptr;
}

namespace {
// Modals that are not ZQVGameModal, such as ZQVGameChat, are passed over without asking the
// predicate.
void hideTableModals(const std::function<bool(const ZQVGameModal&)>& which) {
    auto* modals = ZQVModalManager::manager();
    if (!modals) return;
    // The loop needs its own copy, because hideModal may change the manager's list.
    const auto listed = modals->m_modals;
    for (const auto& modal : listed)
        if (auto* table = dynamic_cast<ZQVGameModal*>(modal.get()); table && which(*table)) table->hideModal();
}
}  // namespace

void ZQVGame::modalHideAll(std::string_view className) {
    hideTableModals([&](const ZQVGameModal& modal) { return modal.className() == className; });
}

void ZQVGame::modalHideAllExcept(std::string_view className) {
    hideTableModals([&](const ZQVGameModal& modal) { return modal.className() != className; });
}

// The modal has already been told to show when the caller gets it, so a caller that has data for
// it must pass it on at once, as modalGameEnd does with start. Null means that no modal of class T
// was made.
template <class T>
T* ZQVGame::open(const engine::Template<ZQVModal>& prefab) {
    auto* modal = dynamic_cast<T*>(modalCreate(prefab, this, true));
    if (modal) modal->showModal(appears, stays);
    return modal;
}

// Offers the vote for a new game, unless the last result is still due. A player's first call after
// m_endFlag was set returns an existing result modal. The next call goes on to the vote, unless
// the result still answers isWillShow().
ZQVGameModal* ZQVGame::modalGameBegin() {
    if (!model_ || model_->isGameRun()) return nullptr;
    const bool plays = game_ && game_->m_joinType == ZQAGame::playerType;
    if (auto* result = dynamic_cast<ZQVGameResult*>(modalFind(modalGameResultPrefab))) {
        // The flag is read and cleared in one step. For anyone but a player && skips the exchange,
        // so the flag stays as it was.
        const bool ended = plays && std::exchange(m_endFlag, false);
        if (ended || result->isWillShow()) {
            if (plays) result->update(true);
            return result;
        }
    }
    // Watchers get no vote, but this test comes late enough for them to get a result that is still
    // due.
    if (game_ && game_->m_joinType == ZQAGame::watcherType) return nullptr;
    modalHideAll();
    return open<ZQVGameVoteBegin>(modalGameVoteBeginPrefab);
}

ZQVGameModal* ZQVGame::modalGameEnd(const ZQMGameResultPtr& results) {
    if (!model_ || model_->isGameRun()) return nullptr;
    modalHideAll();
    auto* modal = open<ZQVGameResult>(modalGameResultPrefab);
    if (modal) modal->start(results, m_users, m_flags);
    return modal;
}

// This does not ask whether the game runs, so unlike modalGameEnd it also works during a game. The
// results must not be null, and onGameEndIntermediate is called only if the modal was made.
void ZQVGame::gameEndIntermediate(const ZQMGameResultPtr& results) {
    results->m_isIntermediate = true;
    modalHideAll();
    auto* modal = open<ZQVGameResult>(modalGameResultPrefab);
    if (!modal) return;
    modal->start(results, m_users, m_flags);
    onGameEndIntermediate(results);
}

// Applies only between the rounds of a running game. A round result that is still due is updated
// and returned, for watchers too.
ZQVGameModal* ZQVGame::modalRoundBegin() {
    if (!model_ || !model_->isGameRun() || model_->isRoundRun()) return nullptr;
    if (auto* result = dynamic_cast<ZQVGameRoundResult*>(modalFind(modalGameRoundResultPrefab));
        result && result->isWillShow()) {
        result->update(true);
        return result;
    }
    if (game_ && game_->m_joinType == ZQAGame::watcherType) return nullptr;
    modalHideAll();
    return open<ZQVGameVoteRound>(modalGameVoteRoundPrefab);
}

// Closes no other table modals first, unlike modalGameEnd.
ZQVGameModal* ZQVGame::modalRoundEnd(const ZQMGameRoundResultPtr& results) {
    if (!model_ || !model_->isGameRun() || model_->isRoundRun()) return nullptr;
    auto* modal = open<ZQVGameRoundResult>(modalGameRoundResultPrefab);
    if (modal) modal->start(results, m_users, m_flags);
    return modal;
}

ZQVGameModal* ZQVGame::modalVotingSurrender() {
    return m_canPerformActions ? open<ZQVGameVoteSurrender>(modalGameVoteSurrenderPrefab) : nullptr;
}
ZQVGameModal* ZQVGame::modalVotingDraw() {
    return m_canPerformActions ? open<ZQVGameVoteDraw>(modalGameVoteDrawPrefab) : nullptr;
}
ZQVGameModal* ZQVGame::modalVotingDrawAccept() {
    return m_canPerformActions ? open<ZQVGameVoteDrawAccept>(modalGameVoteDrawAcceptPrefab) : nullptr;
}
// Opens whatever m_canPerformActions says, unlike the other votes.
ZQVGameModal* ZQVGame::modalVotingExit() {
    return open<ZQVGameVoteExit>(modalGameVoteExitPrefab);
}

// Asking has an effect: modals that give way are told to hide first, so that they do not stand in
// the way of a menu. A chat beside the table takes one place in the count, which raises the limit
// from 1 to 2.
bool ZQVGame::mayOpenMenu() const {
    hideTableModals([](const ZQVGameModal& modal) { return modal.givesWay(); });
    const auto* modals = ZQVModalManager::manager();
    return modals && modals->modalCount() < (isChatBeside() ? 2 : 1);
}

bool ZQVGame::isCovered() const {
    const auto* modals = ZQVModalManager::manager();
    // Starting at -1 makes up for the chat's own entry. The chat alone gives -1 + 1 = 0, not
    // covered; the chat and a menu give 1, covered.
    int over = isChatBeside() ? -1 : 0;
    for (int i = 0; modals && i < modals->modalCount(); ++i) {
        const auto* table = dynamic_cast<const ZQVGameModal*>(modals->modalGet(i));
        over += !table || !table->givesWay();
    }
    return covered_ || over > 0;
}

void ZQVGame::uncover() {
    auto* modals = ZQVModalManager::manager();
    // Closing one modal may change the manager's list, so the loop goes through a copy, from its
    // last entry to its first.
    const auto listed = modals->m_modals;
    for (auto modal = listed.rbegin(); modal != listed.rend(); ++modal) {
        // A modal may have closed together with another one. Tips cover nothing.
        if (!*modal || (*modal)->givesWay() || (modal->get() == chatPanel() && isChatBeside())) continue;
        if (auto* table = dynamic_cast<ZQVGameModal*>(modal->get()))
            table->hideModal();
        else
            modals->modalHide(*modal);
    }
    // Hiding modals does not remove what covered_ reports, so the scenes are taken back to the
    // game's as well.
    if (covered_) ZQNavigatorBase::navigator()->scenePopTo({"ZQSGame"});
}

namespace {
/// Opens a modal of the bank or of profiles by its name, and starts it by its operation `start`, as a template would.
ZQVModal* openModal(const char* name, const char* start, const engine::Value& about) {
    // The manager is used unchecked: callers come here only after mayOpenMenu returned true, which
    // requires one.
    auto* modal = ZQVModalManager::manager()->modalShow(name, {}, true);
    if (const auto* operation = modal ? modal->classInfo().operation(start) : nullptr) operation->call(*modal, about);
    return modal;
}
bool hasModal(const char* name) {
    const auto* modals = ZQVModalManager::manager();
    return modals && modals->modalPrefabByName(name);
}
}  // namespace

bool ZQVGame::canOpenBankMenu() const {
    return hasModal("ZQVModalBank");
}
bool ZQVGame::canOpenChatMenu() const {
    return m_chatSubview != nullptr;
}
// Both are needed, because the two forms of modalProfileMenu open different modals.
bool ZQVGame::canOpenProfileMenu() const {
    return hasModal("ZQVModalProfile") && hasModal("ZQVModalUserInfo");
}

// Works as a switch: a call while the menu shows closes it and still returns it, so a result that
// is not null does not mean that the menu is open.
ZQVGameMenu* ZQVGame::modalGameMenu() {
    if (auto* shown = dynamic_cast<ZQVGameMenu*>(modalFind(modalGameMenuPrefab)); shown && shown->m_shows) {
        shown->hideModal();
        return shown;
    }
    if (!mayOpenMenu()) return nullptr;
    auto* menu = dynamic_cast<ZQVGameMenu*>(modalCreate(modalGameMenuPrefab, this, true));
    if (!menu) return nullptr;
    // The buttons get their state before showModal, so the menu does not appear with wrong ones.
    menu->setInteractableDrawButton(m_canPerformActions && m_drawAvailable);
    menu->setInteractableOptionsButton(false);
    menu->setInteractableSurrenderButton(m_canPerformActions && m_surrenderAvailable);
    menu->setInteractableWatchButton(model_ && model_->placeMy());
    menu->showModal();
    return menu;
}

ZQVModal* ZQVGame::modalBankMenu() {
    return mayOpenMenu() ? openModal("ZQVModalBank", "bankStart", {}) : nullptr;
}
ZQVModal* ZQVGame::modalProfileMenu(const std::shared_ptr<ZQMUser>& user) {
    return mayOpenMenu() ? openModal("ZQVModalUserInfo", "startProfile", user) : nullptr;
}
ZQVModal* ZQVGame::modalProfileMenu() {
    return mayOpenMenu() ? openModal("ZQVModalProfile", "startProfile", ZQMUser::zqMe()) : nullptr;
}

/// The bars of other scenes raise this event too.
void ZQVGame::onEventNavbarHeaderTouch(ZQEvent&) {
    if (object().activeInTree()) modalGameMenu();
}
void ZQVGame::onEventNavbarBankTouch(ZQEvent&) {
    if (auto* window = game_ ? game_->m_window.get() : nullptr) window->goToBank();
}

}  // namespace ZQ::Game::Common
