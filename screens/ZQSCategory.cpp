/*
 * Shows a category as a grid of tiles and opens what the player presses. The category comes from
 * the scene's context; updateCells() makes its tiles and keeps them in m_menuElems, where
 * updateInfo() later finds them to show the numbers of players. Those numbers come from the answer
 * to gameList() and from updates that the server sends by itself. A press leads to openCategory()
 * or openRoom(). A game that isn't included passes through fetch(), a question about its size and
 * the download; m_downloadRoom carries the chosen room through these steps.
 */
#include "screens/ZQSCategory.h"

#include <algorithm>
#include <set>

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/Platform.h"
#include "engine/Text.h"
#include "models/ZQMCategory.h"
#include "models/ZQMRoom.h"
#include "models/ZQMTable.h"
#include "screens/ZQSLobby.h"
#include "screens/ZQVCategoryCell.h"
#include "screens/ZQVNavBarLobby.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQAssetStorage.h"
#include "services/ZQWebBridge.h"
#include "session/ZQSession.h"
#include "session/ZQSessionRequest.h"
#include "social/chat/ZQContact.h"
#include "ui/Errors.h"
#include "ui/Notice.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVWindowChange.h"

static const auto declaration = engine::Class<ZQSCategory>("ZQSCategory")
                                    .base<ZQVSceneBase>()
                                    .field("categoryCellPrefab", &ZQSCategory::categoryCellPrefab)
                                    .field("roomCellPrefab", &ZQSCategory::roomCellPrefab)
                                    .field("emptyCellPrefab", &ZQSCategory::emptyCellPrefab)
                                    .field("GridLayOutGroup", &ZQSCategory::GridLayOutGroup)
                                    .optional("scalableGrid", &ZQSCategory::scalableGrid)
                                    .field("grid", &ZQSCategory::grid)
                                    .inSomeTemplate("m_playersCount", &ZQSCategory::m_playersCount);

static ZQSession& session() {
    return *ZQApplication::app()->session();
}

/// Reads a count that the server sent. It is limited, so that a wrong one can't spoil the sums.
static std::int32_t countOf(const std::string& text) {
    // A count of -5 becomes 0, and 5000000 becomes 1000000.
    return std::clamp(ZQCommon::stringToInt(text), 0, 1'000'000);
}

static std::int32_t usersOf(const ZQMCategory& category) {
    std::int32_t users = 0;
    for (const auto& room : category.allRooms()) users += room->m_userCount;
    return users;
}

bool ZQSCategory::isFare() {
    // The same limit as in ZQSBalance without a table, so that scene closes when the fare is
    // reached.
    return session().m_balance >= fare;
}

void ZQSCategory::OnZQSceneCreate() {
    // The size of the cells depends on the area, so they are fitted again whenever the window
    // changes.
    if (auto* change = GridLayOutGroup->get<ZQVWindowChange>())
        change->windowResizeEvent.connect(this, &ZQSCategory::fitCells);
    fitCells();
    m_category = m_context.share<ZQMCategory>();
    // Without a category there are no tiles, and no events are signed. Other methods that can run
    // in this state have to check m_category, as gameList() does.
    if (!m_category) return setCaption(localizable("lobby.unknown", "Unknown"));
    setCaption(localizable("lobby." + m_category->m_title, "Main menu"));
    eventSign(ZQContact::eventName(), &ZQSCategory::onContactEvent);
    eventSign("/lobby/lobby_update", &ZQSCategory::onGameListUpdate);
    updateCells();
    // The scene of the parent category left its latest entries here, so the counters have values
    // before the server answers. The tiles must exist by now, since updateInfo() writes into them.
    if (!m_category->m_gameList.empty()) updateInfo(m_category->m_gameList);
}

// Counts get old while the scene is closed, so they are requested at each opening.
void ZQSCategory::OnZQSceneOpen() {
    gameList();
}

/// On a computer, Escape does what the bar's back button does. In the lobby that logs out, so it asks there, and
/// everywhere on phones.
void ZQSCategory::onHardBackButtonPress() {
    const bool lobby = m_context.share<ZQMCategory>() == ZQSLobby::s_lobby;
    if (!lobby && engine::deviceInfo().kind == engine::DeviceInfo::Kind::Desktop) return onNavbarBackButtonPress();
    ZQVModalManager::manager()->modalShow("ZQVModalExit", {}, true);
}

// Chooses the number of columns and the size of a cell for the present area. It starts from
// `grid`, adds columns on a wide area while that makes the cards larger, and gives the result to
// both layouts.
void ZQSCategory::fitCells() {
    auto& layout = *GridLayOutGroup;
    const engine::Vec4& padding = layout.padding;
    const engine::Vec2 area = layout.transform().size() - engine::Vec2(padding.x + padding.z, padding.y + padding.w);
    // `grid` is meant for a wide area. On a tall one its sides are swapped: 4 by 2 becomes 2
    // columns and 4 rows.
    const engine::Vec2 shape = area.y > area.x ? engine::Vec2(grid.y, grid.x) : grid;
    // At least one column and one row remain, so sizeIn() doesn't divide by zero.
    engine::Vec2 cells = glm::max(glm::floor(shape), engine::Vec2(1));
    // Without scalableGrid the count is 0, so no row is ever shown in part.
    const auto all = static_cast<float>(scalableGrid ? scalableGrid->object().children().size() : 0);
    const auto sizeIn = [&](engine::Vec2 counts) {
        // Where more tiles follow than fit, the next row shows a little of itself.
        const engine::Vec2 seen = counts + engine::Vec2(0, all > counts.x * counts.y ? 0.4f : 0);
        // With 7 tiles in 3 columns and 2 rows, 2.4 rows are seen and ceil(1.4) = 2 gaps lie
        // between them. A height of 500 with a spacing of 10 gives (500 - 20) / 2.4 = 200. A tiny
        // area gives 0 instead of a negative size.
        return glm::max((area - layout.spacing * glm::ceil(seen - 1.0f)) / seen, engine::Vec2(0));
    };
    // Cards are square: a wide screen puts more of them side by side as long as they grow by it.
    const auto card = [&](engine::Vec2 counts) { return std::min(sizeIn(counts).x, sizeIn(counts).y); };
    // An extra column helps when it makes room for the last tiles, so that no partial row is
    // needed. With 3 tiles on 1200 by 400, no spacing and 1 row, 2 columns give cards of 285, 3
    // give 400 and 4 only 300, so the loop stops at 3.
    const engine::Vec2 oneMore(1, 0);
    while (area.x > area.y && card(cells + oneMore) > card(cells)) cells += oneMore;
    for (engine::GridLayout* tiles : {&layout, scalableGrid.get()}) {
        if (!tiles) continue;
        tiles->columns = static_cast<int>(cells.x);
        tiles->setCellSize(sizeIn(cells));
    }
}

// Tiles go into scalableGrid where the template has one, otherwise into the main layout. Without a
// prefab the result is null, and the casts in updateCells() then skip the tile.
ZQVCategoryCell* ZQSCategory::CreateCell(ZQVObject* prefab) {
    const auto* parent = scalableGrid ? scalableGrid.get() : GridLayOutGroup.get();
    return prefab ? prefab->instantiate<ZQVCategoryCell>(CreateChildrenGameObject(&parent->object())) : nullptr;
}

// Makes a tile for each key of m_order that names a room or a subcategory, in that order. A room
// wins if both have the key. Unknown keys and the category titled "main" get no tile.
void ZQSCategory::updateCells() {
    m_menuElems.clear();
    // Registers a finished tile. Its room or category must be set before, because update() is
    // called here. Rooms are kept under their path, which is how onContactEvent() finds its tile,
    // and categories under their key in m_order.
    const auto keep = [this](const std::string& key, ZQVCategoryCell& cell) {
        m_menuElems[key] = &cell;
        cell.OnButtonPress = [this](ZQVCategoryCell& pressed) { onCellPress(pressed); };
        cell.update();
    };
    for (const std::string& key : m_category->m_order) {
        if (const auto room = m_category->roomFind(key)) {
            if (auto* cell = dynamic_cast<ZQVCategoryCollectionRoomCell*>(CreateCell(roomCellPrefab))) {
                cell->m_room = room;
                cell->object().setName(room->m_handle);
                keep(room->path("."), *cell);
            }
        } else if (const auto category = m_category->subcategoryFind(key); category && category->m_title != "main") {
            if (auto* cell = dynamic_cast<ZQVCategoryCollectionCategoryCell*>(CreateCell(categoryCellPrefab))) {
                cell->m_category = category;
                cell->object().setName(key);
                keep(key, *cell);
            }
        }
    }
    // Fills the grid up with empty cells: a grid of 4 by 2 with 5 entries gets 3 of them. They
    // aren't registered, so they have no counter and no reaction to a press.
    for (auto place = static_cast<float>(m_category->m_order.size()); place < grid.x * grid.y; ++place)
        CreateCell(emptyCellPrefab);
    // The number of tiles has changed, and the size of the cells depends on it.
    fitCells();
}

// Asks for the counts of all rooms of the category in one request, with the paths joined by
// semicolons.
void ZQSCategory::gameList() {
    std::string paths;
    std::set<std::string> known;
    for (const auto& room : m_category ? m_category->allRooms() : std::vector<std::shared_ptr<ZQMRoom>>())
        if (const std::string path = room->path("."); known.insert(path).second)
            paths += (paths.empty() ? "" : ";") + path;
    if (paths.empty()) return;
    const auto data = zqData("data");
    data->attrAdd("point.path", paths);
    session().sendServer("/lobby/point_info", data, this, &ZQSCategory::onGameList);
}

void ZQSCategory::onGameList(ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    // The event, the request and the server's message can each carry an error. After one, the
    // counters keep their last values.
    if (e.isError() || !request || request->isError() || !request->msg() || request->msg()->isError()) return;
    if (const auto info = request->msg()->attr("point.info")) updateInfo(ZQCommon::stringToArray(*info, ";"));
}

void ZQSCategory::onGameListUpdate(ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    if (e.isError() || !request || request->isError() || !request->cmd()) return;
    // Here the server speaks first, so the data is in cmd() rather than in msg(), and under
    // another name. The entries have the same form as in the answer.
    const auto info = request->cmd()->attr("handle_set.point.info");
    if (!info) return;
    updateInfo(ZQCommon::stringToArray(*info, ";"));
}

// Takes entries of the form "path:count,more" and brings rooms and tiles up to date. "room.1:25,3"
// sets the room with the path "room.1" to 25; what follows the comma is ignored, and an entry
// without a colon is skipped.
void ZQSCategory::updateInfo(const std::vector<std::string>& rooms) {
    const auto known = m_category->allRooms();
    for (const std::string& entry : rooms) {
        const std::size_t colon = entry.find(':');
        if (colon == std::string::npos) continue;
        const std::string key = entry.substr(0, colon), value = entry.substr(colon + 1);
        for (const auto& room : known) {
            // Contacts are the exception: their entry names the handle instead of the path, and
            // the whole value is the count.
            if (key == "contact" && room->m_handle == key)
                room->m_userCount = countOf(value);
            else if (room->path(".") == key)
                room->m_userCount = countOf(value.substr(0, value.find(',')));
        }
    }
    // The sum is made from all tiles, not just from those with a new entry, because rooms without
    // one keep their last count.
    std::int64_t total = 0;
    for (const auto& [key, cell] : m_menuElems) {
        std::int32_t users = 0;
        if (const auto* tile = dynamic_cast<ZQVCategoryCollectionCategoryCell*>(cell.get())) {
            // Kept for the scene of that category, which shows these entries as soon as it is
            // created.
            tile->m_category->m_gameList = rooms;
            users = usersOf(*tile->m_category);
        } else if (const auto* place = dynamic_cast<ZQVCategoryCollectionRoomCell*>(cell.get())) {
            users = place->m_room->m_userCount;
        } else {
            // A null cell ends up here as well, since both casts then give null.
            continue;
        }
        cell->setCounter(users);
        total += users;
    }
    if (m_playersCount) m_playersCount->setText(localizable("lobby.players_count") + std::to_string(total));
}

void ZQSCategory::onContactEvent(ZQEvent&) {
    // This tile shows the size of the player's own contact list. A category without such a tile
    // has nothing to update.
    const auto found = m_menuElems.find("contact.1");
    if (found == m_menuElems.end() || !found->second) return;
    found->second->setCounter(static_cast<std::int32_t>(ZQApplication::app()->contact()->m_usersContact.size()));
}

void ZQSCategory::onCellPress(ZQVCategoryCell& cell) {
    if (const auto* tile = dynamic_cast<ZQVCategoryCollectionCategoryCell*>(&cell))
        openCategory(tile->m_category);
    else if (const auto* place = dynamic_cast<ZQVCategoryCollectionRoomCell*>(&cell))
        openRoom(place->m_room);
}

// Opens a category by its type. Types with a fixed scene are looked up in a table first, then come
// those that need a check or a modal. Whatever is left opens as another ZQSCategory with this
// category as its context, which is how nested categories work.
void ZQSCategory::openCategory(const std::shared_ptr<ZQMCategory>& category) {
    static const struct {
        std::string_view type;
        const char *scene, *context;
    } scenes[] = {{"userfind", "ZQSCommunication", "find"},
                  {"profile", "ZQSProfile", nullptr},
                  {"top", "ZQSTop", nullptr},
                  {"bugreport", "ZQSCommunication", "bugreport"},
                  {"help", "ZQSHelpTopic", nullptr}};
    const std::string& type = category->m_type;
    for (const auto& way : scenes)
        if (type == way.type) {
            // The context tells apart two uses of one scene: "userfind" opens ZQSCommunication
            // with "find", "bugreport" with "bugreport". The others get an empty value.
            m_navigator->gotoScene(way.scene, way.context ? engine::Value(way.context) : engine::Value());
            return;
        }
    const auto modal = [](const char* name) { ZQVModalManager::manager()->modalShow(name, {}, true); };
    if (type == "profile2") {
        if (auto* bar = m_layout->find<ZQVNavBarLobby>()) bar->onProfileButtonPress();
    } else if (type == "bank") {
        // Guests are asked to enter first; the bank is for players with an account.
        session().m_guest ? modal("ZQVModalEnter") : void(m_navigator->gotoScene("ZQSBank"));
    } else if (category->m_name == "pointsget") {
        // This case is recognised by the category's name, not its type. It stands before the
        // remaining types, so it wins over them.
        modal(session().m_guest ? "ZQVModalEnter" : "ZQVModalPointsget");
    } else if (type == "url") {
        // Remembered because showExternalModal1() needs the path again if the window doesn't open
        // at the first attempt.
        m_externalPath = category->m_name;
        auto* bridge = ZQApplication::app()->webBridge();
        bridge && bridge->jsWindowOpen(m_externalPath, "", "", "") ? showExternalModal() : showExternalModal1();
    } else if (type == "script" || type == "script_flash" || type == "script_canvas") {
        openScript(*category);
    } else if (type == "tunnel") {
        // A tunnel category has no room of its own. One is made from its path so that it takes the
        // same way as a tunnel room.
        openTunnel(std::make_shared<ZQMRoom>(0, category->m_path));
    } else {
        m_navigator->gotoScene("ZQSCategory", category);
    }
}

void ZQSCategory::openScript(const ZQMCategory& category) {
    logMsg("script " + category.m_name);
    const auto parts = ZQCommon::stringToArray(category.m_name, ";");
    // For the two special script types, a name such as "a;b" means target "a" with the parameter
    // "b". Otherwise the whole name is the target; "script_flash" can't do without the second part
    // and stops below.
    const bool two = category.m_type != "script" && parts.size() == 2;
    if (category.m_type == "script_flash" && !two) return;
    showTarget("lobby", two ? parts[0] : category.m_name,
               two ? session().infoUrlParam(parts[1]) : session().infoUrlParam(), "ZQSError");
}

void ZQSCategory::showTarget(const std::string& parent, const std::string& target,
                             const std::optional<std::string>& context, const char* failure) {
    auto* bridge = ZQApplication::app()->webBridge();
    // A missing context is passed as an empty string. Without a bridge, or if it refuses, the
    // scene named by `failure` opens with the error.
    if (bridge && bridge->jsTargetShow(parent, target, context.value_or("")))
        m_navigator->gotoScene("ZQSDownloadingWeb");
    else
        m_navigator->gotoScene(failure, ZQError::errorTargetShowFailed);
}

// Opens a room by its type; an unknown type does nothing. A game that is part of the client opens
// at once, and others go through fetch().
void ZQSCategory::openRoom(const std::shared_ptr<ZQMRoom>& room) {
    if (room->m_type == "chat")
        m_navigator->gotoScene("ZQSChat");
    else if (room->m_type == "contact")
        eventSend(ZQNavigatorBase::eventNavigation, "contact");
    else if (room->m_type == "room")
        ZQConfig::isIncludedGame(room->m_handle) ? void(m_navigator->gotoScene("ZQSRoom", room)) : fetch(room);
    else if (room->m_type == "tunnel_room")
        openTunnel(room);
}

void ZQSCategory::openTunnel(const std::shared_ptr<ZQMRoom>& room) {
    // The fare is checked before anything else, so a player without enough chips doesn't download
    // a game in vain.
    if (!isFare())
        m_navigator->gotoScene("ZQSBalance");
    else if (ZQConfig::isIncludedGame(room->m_handle))
        openTable(room->m_handle);
    else
        fetch(room);
}

void ZQSCategory::openTable(const std::string& handle) {
    m_navigator->gotoScene("ZQSGame", std::make_shared<ZQMTable>(handle, 1, 0));
}

void ZQSCategory::fetch(const std::shared_ptr<ZQMRoom>& room) {
    if (ZQApplication::app()->assets()->hasAvailableAsset(room->m_handle, "game")) {
        // The steps that follow read the room from this member. A later choice replaces it, and
        // isChosen() then ignores events about the earlier game.
        m_downloadRoom = room;
        downloadGame();
    } else {
        logWrn("Game is not supported!");
        showError(ZQError::errorNotImplementedGame);
    }
}

void ZQSCategory::downloadGame() {
    auto* assets = ZQApplication::app()->assets();
    // A cached game needs no question about its size. Otherwise the way goes on in onSize().
    if (assets->hasCachedGame(m_downloadRoom->m_handle)) return doDownloadGame();
    // Signed before the request, so that even an immediate answer arrives.
    eventSign(ZQAssetStorage::eventSize, &ZQSCategory::onSize);
    assets->getSizeGame(m_downloadRoom->m_handle);
}

/// Whether an event of the asset storage is about the game that was chosen last.
bool ZQSCategory::isChosen(const ZQEvent& e) const {
    return e.m_info == engine::Value(ZQApplication::app()->assets()->bundleOf(m_downloadRoom->m_handle, "game"));
}

void ZQSCategory::onSize(ZQEvent& e) {
    if (!isChosen(e)) return;
    // The handler is for one answer. An event about another game returns above and leaves it
    // signed.
    eventUnsign(ZQAssetStorage::eventSize, &ZQSCategory::onSize);
    if (!isInView()) return;  // the player may be at a table by now
    if (ZQApplication::app()->isPc()) return doDownloadGame();
    const auto size = ZQCommon::stringToLong(e.m_data.as<std::string>(""));
    auto* modal = ZQVModalManager::manager()->modalShow<ZQVModalYesNo>();
    if (!modal) return;
    // The size is shown in megabytes with two digits, cut off and not rounded: 12345678 becomes
    // "12,34", and 5060000 becomes "5,06" thanks to the leading zero.
    modal->setLabes(fmt::format("{}{},{:02}{}", localizable("enter.download", "Download "), size / 1000000,
                                size % 1000000 / 10000, localizable("enter.download_unit", " MB?")),
                    localizable("awards.modalDeleteYes", "Yes"), localizable("awards.modalDeleteNo", "No"),
                    localizable("enter.download_descr", "Download "));
    // The scene may be gone by the time the player answers, hence the weak reference.
    modal->onYesPressDelegate = [scene = engine::WeakRef<ZQSCategory>(this)] {
        if (scene) scene->doDownloadGame();
    };
}

void ZQSCategory::doDownloadGame() {
    const std::string& handle = m_downloadRoom->m_handle;
    // These games have no room scene, so the table opens directly, without the downloading scene
    // and the load event.
    if (ZQConfig::isTunnelGame(handle)) return openTable(handle);
    eventSign(ZQAssetStorage::eventLoad, &ZQSCategory::onSceneAssetLoad);
    // Kept so that onSceneAssetLoad() can tell whether the player is still waiting there.
    downloading_ = m_navigator->gotoSceneDownloading();
    ZQApplication::app()->assets()->downloadGame(handle);
}

void ZQSCategory::onSceneAssetLoad(ZQEvent& e) {
    if (!isChosen(e)) return;
    eventUnsign(ZQAssetStorage::eventLoad, &ZQSCategory::onSceneAssetLoad);
    // The player has left the downloading scene: don't open the game.
    auto* downloading = downloading_ ? downloading_->m_scene.get() : nullptr;
    if (!downloading) return;
    // The scene still exists but is out of view: it is removed quietly, and the game doesn't open
    // over what the player is doing now.
    if (!downloading->isInView()) return downloading->removeFromNavigator();
    // The downloading scene has to go first, so that the way back from the room doesn't lead to
    // it.
    m_navigator->sceneBack(false);
    if (e.isOk())
        m_navigator->gotoScene("ZQSRoom", m_downloadRoom);
    else
        showError(ZQError::errorUnknown);
}

void ZQSCategory::showExternalModal() {
    auto* notice = showNotice("lobby.modalExternalTitle", "lobby.modalExternalDescr",
                              localizable("lobby.modalExternalNo", "Close"));
    if (notice) notice->frame->transform().setSize({900, 600});
}

// Second attempt, this time with a title and two button labels. Without a bridge or a remembered
// path nothing happens.
void ZQSCategory::showExternalModal1() {
    auto* bridge = ZQApplication::app()->webBridge();
    if (bridge && !m_externalPath.empty())
        bridge->jsWindowOpen(m_externalPath, localizable("lobby.modalJSTitle"), localizable("lobby.modalJSYes", "Pass"),
                             localizable("lobby.modalJSNo", "Close"));
}
