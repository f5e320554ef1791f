/*
 * Builds the list of tops and turns a choice into an opened top. onCreate() adds the overall tops
 * that the flags ask for, then the games. A press goes through onCellPress() to topOpen(), which
 * moves the highlight and tells m_owner. The cells are found in m_tops by their room's handle, so
 * a name has to be such a handle to be highlighted or scrolled to.
 */
#include "tops/ZQVTopsList.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/ScrollView.h"
#include "engine/World.h"
#include "models/ZQMCategory.h"
#include "models/ZQMRoom.h"
#include "models/ZQStorage.h"
#include "screens/ZQSLobby.h"

static const auto declaration = engine::Class<ZQVTopsList>("ZQVTopsList")
                                    .base<ZQVObject>()
                                    .optional("m_captionTop", &ZQVTopsList::m_captionTop)
                                    .optional("m_topScroll", &ZQVTopsList::m_topScroll)
                                    .field("m_topPlace", &ZQVTopsList::m_topPlace)
                                    .field("m_topCellHolderPrefab", &ZQVTopsList::m_topCellHolderPrefab)
                                    .field("m_topCellPrefab", &ZQVTopsList::m_topCellPrefab)
                                    .field("m_winTop", &ZQVTopsList::m_winTop)
                                    .field("m_rateTop", &ZQVTopsList::m_rateTop);

static std::shared_ptr<ZQMRoom> firstRoom(const std::string& handle) {
    // An entry is represented by a room path: "top_100" becomes "/top_100/1". The overall tops
    // take the same form as games, so one kind of cell serves both.
    return std::make_shared<ZQMRoom>("/" + handle + "/1");
}

std::vector<std::string> ZQVTopsList::games() const {
    auto handles = ZQStorage::games();
    std::erase_if(handles, [&](const std::string& handle) {
        // The word may stand anywhere in the handle, so slots_pirates counts as a casino game. It
        // is left out when both flags are off and may stay as soon as one is set.
        const auto is = [&](const char* kind) { return handle.find(kind) != std::string::npos; };
        const bool casino = is("slots") || is("roulette") || is("blackjack");
        return (casino && !m_winTop && !m_rateTop) ||
               !ZQConfig::isImplementedGame(handle, ZQApplication::app()->targetName());
    });
    return handles;
}

void ZQVTopsList::onCreate() {
    if (m_winTop) createTopCell(firstRoom("top_rich"));
    if (m_rateTop) createTopCell(firstRoom("top_100"));
    addGames(games());
}

void ZQVTopsList::addGames(const std::vector<std::string>& handles) {
    engine::setText(m_captionTop, localizable("top.tops_caption", "Tops"));
    const std::string target = ZQApplication::app()->targetName();
    std::vector<std::pair<std::string, std::shared_ptr<ZQMRoom>>> games;
    for (const std::string& handle : handles) {
        // Checked here too, because a derived list may pass handles that never went through
        // games().
        if (!ZQConfig::isImplementedGame(handle, target)) continue;
        const auto game = firstRoom(handle);
        games.emplace_back(localizable("top." + handle, game->m_name), game);
    }
    std::stable_sort(games.begin(), games.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    const auto rooms = ZQSLobby::s_lobby ? ZQSLobby::s_lobby->allRooms() : std::vector<std::shared_ptr<ZQMRoom>>();
    // Being stable, this keeps the order by title within both groups: of Chess, Durak and Poker
    // with only Poker in the lobby, the list becomes Poker, Chess, Durak. Without a lobby there
    // are no rooms to match, and the order by title remains.
    std::stable_partition(games.begin(), games.end(), [&](const auto& game) {
        return std::ranges::any_of(rooms, [&](const auto& room) { return room->m_handle == game.second->m_handle; });
    });
    for (const auto& [title, game] : games) createTopCell(game);
}

ZQVTopCellHolder* ZQVTopsList::createTopCell(const std::shared_ptr<ZQMRoom>& room) {
    auto* holder = dynamic_cast<ZQVTopCellHolder*>(
        ZQVScrollCellHolder::add(*m_topCellHolderPrefab, m_topCellPrefab, *m_topPlace, room));
    if (!holder) return nullptr;
    // Holds the list weakly, so that a press after the list is gone does nothing.
    holder->OnButtonPress = [list = engine::WeakRef(this)](ZQVTopCell& cell) {
        if (list) list->onCellPress(cell);
    };
    m_tops[room->m_handle] = holder;
    return holder;
}

std::string ZQVTopsList::defaultTop() const {
    return m_tops.empty() ? "" : m_tops.begin()->first;
}

void ZQVTopsList::onCellPress(ZQVTopCell& cell) {
    // No scrolling is needed, since a cell that was pressed is already in view.
    topOpen(cell.handle(), false);
}

void ZQVTopsList::topOpen(const std::string& name, bool select) {
    m_lastViewedTop = name;
    // A name without a cell turns all highlights off, and is still passed to the owner.
    for (const auto& [top, holder] : m_tops)
        if (holder) top == name ? holder->turnOnHighlight() : holder->turnOffHighlight();
    const auto* chosen = m_tops.find(name);
    if (select && chosen) chosen_ = *chosen;
    showChosen();
    // This has to be the variant without `select`: in ZQVTop the other one leads back to this
    // list.
    if (m_owner) m_owner->topOpen(name);
}

void ZQVTopsList::showChosen() {
    // Out of view the choice stays in chosen_, and engineEnabled() calls this again later.
    if (!chosen_ || !object().activeInTree()) return;
    SnapTo(chosen_->object());
    // Forgotten after one use, so that showing the list again doesn't undo the player's own
    // scrolling.
    chosen_ = nullptr;
}

void ZQVTopsList::SnapTo(const engine::Object& target) {
    if (!m_topScroll || !m_topScroll->content) return;
    // Cells may have been added just now, so the layout is brought up to date before anything is
    // measured.
    engine::world().updateLayouts();
    const engine::Transform& content = m_topScroll->content->transform();
    const engine::Rect all = content.rect(), cell = target.transform().boundsIn(content);
    const engine::Vec2 hidden = content.size() - m_topScroll->transform().size();
    // Gives the share of the hidden length that lies before the cell. With content 1000 high in a
    // view of 400, 600 are hidden: a cell 300 below the top gives 0.5, and one 900 below is
    // clamped to 1. The vertical position counts from the bottom, so these become 0.5 and 0. When
    // everything fits, the result is 0 without a division by zero.
    const auto part = [](float before, float hidden) { return hidden > 0 ? std::clamp(before / hidden, 0.f, 1.f) : 0; };
    m_topScroll->setNormalizedPosition({part(cell.x - all.x, hidden.x), 1 - part(all.top() - cell.top(), hidden.y)});
}
