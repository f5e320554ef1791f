/*
 * Builds what the table shows for one visit and takes it down again. onAwake() sorts the
 * template's prefabs into maps; enter() picks a layout from them, clones it, and adds chat, rules
 * and seats. Seats are placed relative to the player's own through slotOf(), and m_places then
 * leads from a seat's number to its view. The adapter and the model must both be set before the
 * player enters, as enter() relies on them.
 */
#include "game/table/ZQVGame.h"

#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Pointer.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/TurnReminder.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQMGameConvention.h"
#include "game/table/ZQMGamePlace.h"
#include "game/table/ZQVGamePlace.h"
#include "screens/IZQVGameWindow.h"
#include "ui/ZQVGrid.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVTemplate.h"

static const auto declaration = engine::Class<ZQVGame>("ZQ::Game::Common::ZQVGame")
                                    .base<ZQVActiveObject>()
                                    .field("placeWPrefabs", &ZQVGame::placeWPrefabs)
                                    .field("placePPrefabs", &ZQVGame::placePPrefabs)
                                    .field("placeViewPrefabs", &ZQVGame::placeViewPrefabs)
                                    .optional("modalGameMenuPrefab", &ZQVGame::modalGameMenuPrefab)
                                    .optional("modalGameVoteBeginPrefab", &ZQVGame::modalGameVoteBeginPrefab)
                                    .optional("modalGameResultPrefab", &ZQVGame::modalGameResultPrefab)
                                    .optional("modalGameVoteRoundPrefab", &ZQVGame::modalGameVoteRoundPrefab)
                                    .optional("modalGameRoundResultPrefab", &ZQVGame::modalGameRoundResultPrefab)
                                    .optional("modalGameVoteSurrenderPrefab", &ZQVGame::modalGameVoteSurrenderPrefab)
                                    .optional("modalGameVoteDrawPrefab", &ZQVGame::modalGameVoteDrawPrefab)
                                    .optional("modalGameVoteDrawAcceptPrefab", &ZQVGame::modalGameVoteDrawAcceptPrefab)
                                    .optional("modalGameVoteExitPrefab", &ZQVGame::modalGameVoteExitPrefab)
                                    .optional("gameChatButtonPrefab", &ZQVGame::gameChatButtonPrefab)
                                    .optional("gameChatModalPrefab", &ZQVGame::gameChatModalPrefab)
                                    .field("isChatPanel", &ZQVGame::isChatPanel)
                                    .inSomeTemplate("m_gameLayer", &ZQVGame::m_gameLayer)
                                    .field("m_doesShowToolbar", &ZQVGame::m_doesShowToolbar)
                                    .operation("onPointerDown", &ZQVGame::onPointerDown)
                                    .operation("onPointerUp", &ZQVGame::onPointerUp)
                                    .operation("onPointerCancel", &ZQVGame::onPointerCancel)
                                    .operation("onPointerMove", &ZQVGame::onPointerMove);

namespace ZQ::Game::Common {

// Key of the layout for two teams. It shares a map with the seat counts, so it stands for a kind
// of table here and not for 22 seats.
constexpr std::int32_t teamplay = 22;

namespace {
std::vector<std::string> nameParts(const std::string& name) {
    return ZQCommon::stringToArray(name, "_");
}
std::string upperCase(std::string text) {
    // toupper() is undefined for negative values, which a plain char can hold for bytes beyond
    // ASCII, hence the cast.
    for (char& c : text) c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
    return text;
}
}  // namespace

void ZQVGame::onAwake() {
    ZQVActiveObject::onAwake();
    // Without a layer from the template, the table's own object serves as one.
    if (!m_gameLayer) m_gameLayer = &object();
    // The second part of the name is the key: "Players_3" splits into "Players" and "3" and is
    // filed under 3. The part before the number must therefore hold no underscore. Empty prefabs
    // and names without a number part are left out, and of two with the same number the later one
    // stays.
    const auto bySeats = [](const auto& prefabs, auto& map) {
        for (const auto& prefab : prefabs)
            if (const auto parts = nameParts(prefab ? prefab->name() : ""); parts.size() > 1)
                map[ZQCommon::stringToInt(parts[1])] = prefab;
    };
    bySeats(placeWPrefabs, m_placeWPrefabs);
    bySeats(placePPrefabs, m_placePPrefabs);
    // Here the last part counts: "Seat_UC" is filed under "UC". Upper case on both sides lets
    // makePlaces() match a marker's text however it is written.
    for (const auto& prefab : placeViewPrefabs)
        if (const auto parts = nameParts(prefab.name()); !parts.empty())
            m_placeViewPrefabs[upperCase(parts.back())] = prefab;
}

void ZQVGame::m_adapterHelper(const std::shared_ptr<ZQAGame>& game) {
    game_ = game.get();
}

void ZQVGame::onStart() {
    ZQVActiveObject::onStart();
    if (!game_) return;
    game_->gameLoaded();
    call_ = TurnReminder::begin(*this);
    // A first value only: turnOffer() works out m_drawAvailable anew for each turn.
    m_drawAvailable = ZQConfig::isDrawAvailableGame(game_->gameHandle());
    m_surrenderAvailable = ZQConfig::isSurrenderAvailableGame(game_->gameHandle());
}

std::shared_ptr<ZQMGameConvention> ZQVGame::rules() const {
    return model_ ? model_->m_convention : nullptr;
}

// Returns false if there is no layout to show, and the callers then skip their hook. Three seats
// without teams ask for key 3, and any table with teams for 22. If the map has no such layout, one
// that is still standing is used again.
bool ZQVGame::enter(const std::map<std::int32_t, engine::WeakRef<engine::Object>>& layouts) {
    const std::int32_t key = rules() && rules()->m_teamplay ? teamplay : model_->placeCount();
    if (const auto layout = layouts.find(key); layout != layouts.end() && layout->second) {
        // At once, so that the searches by name below can't come upon markers of the old layout.
        if (m_window) m_window->destroyNow();
        m_window = layout->second->clone(&object());
    }
    if (!m_window) {
        logMsg(fmt::format("Could not load game scene {}", key));
        return false;
    }
    eventSign("/event/game/info", &ZQVGame::onEventNavbarHeaderTouch);
    // From here on the steps search the new layout: the chat for its button's place, showRules()
    // for the grid, makePlaces() for the markers.
    onChatCreate();
    showRules();
    game_->finishReplace();
    makePlaces();
    if (auto* window = game_->m_window.get())
        window->setNavBarCaption(
            fmt::format("{} {}", localizable("games." + game_->gameHandle()), rules() ? rules()->betToString() : ""));
    // Comes after makePlaces(), since it goes through the seats in m_places.
    spectateCheck();
    return true;
}

void ZQVGame::showRules() {
    m_grid = find<ZQVGrid>();
    if (!m_grid) return;
    m_grid->clear();
    const auto fields = rules() ? rules()->displayableFields2() : std::vector<std::string>();
    // Names and values alternate in the list. Five entries make three rows, the last with an empty
    // value.
    for (std::size_t i = 0; i < fields.size(); i += 2)
        m_grid->addField(fields[i], i + 1 < fields.size() ? fields[i + 1] : "");
    m_grid->object().setActive(!model_->isGameRun());
}

// Waiters and watchers share the W layouts, players have the P ones. The hook runs when the table
// is complete, so a game can look up its seats there.
void ZQVGame::enterAsWaiter() {
    if (enter(m_placeWPrefabs)) onEnterAsWaiter();
}
void ZQVGame::enterAsWatcher() {
    if (enter(m_placeWPrefabs)) onEnterAsWatcher();
}
void ZQVGame::enterAsPlayer() {
    if (enter(m_placePPrefabs)) onEnterAsPlayer();
}
// Leaving ends the chat but not the layout, which stands until destroy() or the next enter().
void ZQVGame::leaveAsWaiter() {
    chatDestroy();
    onLeaveAsWaiter();
}
void ZQVGame::leaveAsPlayer() {
    chatDestroy();
    onLeaveAsPlayer();
}
void ZQVGame::leaveAsWatcher() {
    chatDestroy();
    onLeaveAsWatcher();
}

// Works in two passes: first a view for each marker, in the order of the markers, then the model's
// places are dealt out to these views by slotOf(). m_places is filled in the second pass only.
void ZQVGame::makePlaces() {
    if (!m_window) return logMsg("TEMPLATE VIEW WAS NOT LOADED!!!!!!! UNABLE TO DISPLAY GAME VIEW!");
    if (m_placeViewPrefabs.empty()) return;
    std::vector<ZQVGamePlace*> seats;
    for (std::int32_t k = 0; k < model_->placeCount(); ++k) {
        const std::string name = fmt::format("Place{}", k);
        auto* marker = find<ZQVTemplate>(name);
        const std::string align = marker ? upperCase(marker->context) : "";
        const auto prefab = m_placeViewPrefabs.find(align);
        ZQVGamePlace* seat = marker && prefab != m_placeViewPrefabs.end() && prefab->second
                                 ? ZQVGamePlace::place(*prefab->second, *this, align)
                                 : nullptr;
        if (!seat) {
            logErr(fmt::format("There is no view for the seat {} \"{}\"", name, align));
            continue;
        }
        seat->m_game(this);
        // The view takes the marker's name, so relativePlayerPlacer() can later find it by that
        // name and its type.
        seat->object().setName(name);
        seat->object().setParent(&marker->object());
        seats.push_back(seat);
    }
    // All or nothing, because the index in seats must equal the slot. If "Place1" of three failed,
    // the view of "Place2" would stand at index 1 and get the wrong player.
    if (static_cast<std::int32_t>(seats.size()) != model_->placeCount()) return;
    for (const auto& place : model_->m_places) {
        ZQVGamePlace* seat = relativePlayerPlacer(place->m_id(), seats);
        if (!seat) continue;
        seat->m_model(place);
        seat->create();
        m_places[place->m_id()] = seat;
    }
}

void ZQVGame::eachPlace(const std::function<void(ZQVGamePlace&)>& step) const {
    // Walks a copy, so a step may change m_places. Views that are gone by now are skipped.
    const auto places = m_places;
    for (const auto& [id, place] : places)
        if (place) step(*place);
}

void ZQVGame::removePlaces() {
    eachPlace([](ZQVGamePlace& place) { place.destroy(); });
    m_places.clear();
    m_players.clear();
}

// Counts seats from the player's own, which gets slot 0; without a place, seat 1 takes that role.
// The remainder can be negative in C++, so the seat count is added: with four seats and the own
// place 3, seat 1 gives (1 - 3) % 4 = -2, then 2, and seat 4 gives 1.
std::int32_t ZQVGame::slotOf(std::int32_t pid) const {
    const std::int32_t seats = model_ ? model_->placeCount() : 0;
    const std::int32_t mine = game_ && game_->m_myPlace > 0 ? game_->m_myPlace : 1;
    return seats > 0 ? ((pid - mine) % seats + seats) % seats : 0;
}

ZQVGamePlace* ZQVGame::relativePlayerPlacer(std::int32_t pid) {
    return find<ZQVGamePlace>(fmt::format("Place{}", slotOf(pid)));
}

ZQVGamePlace* ZQVGame::relativePlayerPlacer(std::int32_t pid, const std::vector<ZQVGamePlace*>& places) {
    const auto slot = static_cast<std::size_t>(slotOf(pid));
    return slot < places.size() ? places[slot] : nullptr;
}

IZQVGamePlace* ZQVGame::place(std::int32_t pid) const {
    const auto place = m_places.find(pid);
    return place == m_places.end() ? nullptr : place->second.get();
}

IZQVGamePlaceMy* ZQVGame::placeMy() const {
    for (const auto& [id, place] : m_places)
        if (place && place->isMyPlace()) return dynamic_cast<IZQVGamePlaceMy*>(place.get());
    return nullptr;
}

void ZQVGame::playerAdd(const ZQMGamePlacePtr& place) {
    m_players[place->m_id()] = relativePlayerPlacer(place->m_id());
}

// Slots depend on the player's own number, so a new order means new views for all seats, which
// then need their users and the offer to sit down again.
void ZQVGame::placeOrder(const PlaceOrder* order) {
    removePlaces();
    makePlaces();
    eachPlace([](ZQVGamePlace& place) { place.updateUserModel(); });
    spectateCheck();
    onPlaceOrder(order);
}

void ZQVGame::spectateCheck() {
    if (!game_ || !model_) return;
    const bool watches = game_->m_joinType == ZQAGame::watcherType, runs = model_->isGameRun();
    setCanPerformActions(!watches && runs);
    // A seat is offered to a watcher who isn't waiting already, between games, and with enough
    // balance for the rules. The seats are updated for a no as well, which takes an earlier offer
    // back.
    const bool mayJoin = !game_->m_waiter && !runs && watches && rules() && rules()->checkBalance();
    eachPlace([&](ZQVGamePlace& place) {
        place.spectator = mayJoin;
        place.update();
    });
}

// Events and scheduled calls stop before the views go, so that none of them reaches a half-removed
// table. onDestroy() comes after seats and layout are gone, so an override must not count on them.
void ZQVGame::destroy() {
    logMsg(uniqueName() + " destroy...");
    chatDestroy();
    eventUnsignAll();
    eventUnscheduleAll();
    if (m_grid) m_grid->clear();
    m_grid = nullptr;
    removePlaces();
    // At once: a table that is entered again in this frame must not find the old seats.
    if (m_window) m_window->destroyNow();
    m_window = nullptr;
    // The chat, profiles and the bank stay open, also for a table that comes back after a lost connection.
    modalHideAllExcept("");
    onDestroy();
    logMsg(uniqueName() + " destroyed...");
}

}  // namespace ZQ::Game::Common
