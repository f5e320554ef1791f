/*
 * Decides which scene the player sees. Creation only signs handlers for session, application and
 * bar events; the start reads the version and the data file and opens the first scene. From then
 * on the handlers pop, push or open scenes by name, mostly with the help of the tables at the top,
 * which map events, words and failed logons to scene methods, texts and codes. SceneNomByName
 * turns a name into a template; if something must be fetched first, it returns the downloading
 * scene and keeps the wish in the pending fields until onAssetLoad fulfils or drops it. Only one
 * wish is pending at a time.
 */
#include "screens/ZQVNavigator.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"
#include "models/ZQMRoom.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "services/ZQAssetStorage.h"
#include "services/ZQVPrefabStorage.h"
#include "services/ZQWebBridge.h"
#include "session/ZQSession.h"
#include "social/chat/ZQContact.h"
#include "ui/Errors.h"
#include "ui/ISounds.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

namespace ZQ::Modules::Navigator {

namespace {

/// The scenes to which a player is sent back when the session has ended; the first one in the stack counts. A player
/// who doesn't want to be remembered isn't greeted by name, and no form that they filled in stays.
std::vector<std::string> entries() {
    // With nobody remembered, ZQSEnter is the only stop, so logon scenes and forms that stand
    // above it are popped as well.
    if (!ZQApplication::app()->isLast()) return {"ZQSEnter"};
    return {"ZQSRegister",   "ZQSLogon",       "ZQSLogonGameCenter", "ZQSLogonGooglePlay", "ZQSLogonLast",
            "ZQSLogonQuick", "ZQSLogonSocial", "ZQSLogonSocialFB",   "ZQSLogonSocialOK",   "ZQSLogonSocialVK",
            "ZQSEnter"};
}

/// The ends of a session, and the text for ZQSFatal, which has one of its own if this is empty. Null: the player simply
/// enters again, without that scene.
struct End {
    std::string_view event;
    const char* text;
};
// onCreate signs onSessionEnd from this same table, and the handler looks its row up without a
// null check. A new end therefore needs only a row here, and must not be signed by hand.
constexpr End ends[] = {{ZQSession::eventLost, ""},
                        {ZQSession::eventBan, "errors.errorBan"},
                        {ZQSession::eventBlock, "errors.errorBlock"},
                        {ZQSession::eventDrop, "errors.errorDrop"},
                        {ZQSession::eventKill, "errors.errorKill"},
                        {ZQSession::eventTimeout, "errors.errorTimeout"},
                        {ZQSession::eventExpire, nullptr}};

/// Events that are passed on to the scene on top.
struct Relay {
    std::string_view event;
    void (ZQVSceneBase::*step)();
    // By default an event that carries an error is dropped, and a single scene is enough to
    // receive one. With onRootToo false there must be at least one more scene beneath the top one.
    bool withError = false, onRootToo = true;
};
// As with the ends, onSceneEvent trusts that each event signed for it has a row here.
constexpr Relay relays[] = {{ZQSession::eventSleepTry, &ZQVSceneBase::sleepTry},
                            {ZQSession::eventSleep, &ZQVSceneBase::sleep},
                            {ZQSession::eventWakeTry, &ZQVSceneBase::wakeTry},
                            {ZQSession::eventWake, &ZQVSceneBase::wake},
                            {ZQSession::eventDisconnectTry, &ZQVSceneBase::disconnectTry, true},
                            {ZQSession::eventDisconnect, &ZQVSceneBase::disconnect, true},
                            {ZQSession::eventReconnectTry, &ZQVSceneBase::reconnectTry, true},
                            {ZQSession::eventReconnect, &ZQVSceneBase::reconnect, true},
                            {ZQApplication::eventSleep, &ZQVSceneBase::appSleep, true, false},
                            {ZQApplication::eventWake, &ZQVSceneBase::appWake, true, false}};

/// The bars' navigation words that the scene on top answers.
struct Word {
    std::string_view word;
    void (ZQVSceneBase::*press)();
};
// "bank" and "status" press the same button. Words that open a scene without asking the one on top
// are handled in onNavigation instead.
constexpr Word words[] = {{"info", &ZQVSceneBase::infoButtonPress},   {"bank", &ZQVSceneBase::bankButtonPress},
                          {"status", &ZQVSceneBase::bankButtonPress}, {"contact", &ZQVSceneBase::messageButtonPress},
                          {"rating", &ZQVSceneBase::topButtonPress},  {"profile2", &ZQVSceneBase::profileButtonPress}};

/// The codes for failed logons whose own code has no name, by the scene where the logon began. The first that fits
/// counts.
struct Failure {
    const char* scene;
    std::int64_t code;
};
// The order matters, since a scene's name may contain several of these words: the special ones
// must stand before "logon". The empty word is found in any string, even in the empty name used
// when no scene is on top, so the search always ends on a row. It must stay last.
constexpr Failure failures[] = {{"gamecenter", ZQError::errorSessionLogonGamecenter},
                                {"google", ZQError::errorSessionLogonGamecenter},
                                {"last", ZQError::errorSessionLogonLast},
                                {"social", ZQError::errorSessionLogonExternal},
                                {"register", ZQError::errorSessionRegister},
                                {"logon", ZQError::errorSessionLogon},
                                {"", ZQError::errorUnknown}};

/// The game that a table, or the path of one, belongs to.
std::string gameOf(const engine::Value& context) {
    // The context of a game scene is either a table model or a path, which a temporary ZQMTable
    // takes apart. Anything else gives an empty handle, and SceneNomByName then looks for no game
    // asset.
    if (const auto* table = context.as<ZQMTable>()) return table->m_handle();
    const auto* path = context.as<std::string>();
    return path ? ZQMTable(*path).m_handle() : "";
}

// Searches a table by the column that `name` points to, so that one function serves rows of
// different types. The result points into the table itself, or is null if no row has the key.
template <class Row, std::size_t N>
const Row* find(const Row (&table)[N], std::string_view key, std::string_view Row::*name) {
    const auto* found =
        std::find_if(std::begin(table), std::end(table), [&](const Row& row) { return row.*name == key; });
    return found == std::end(table) ? nullptr : found;
}

// Keeps a name that is not in the data file apart from one whose attribute was left out: the first
// gives nullopt, the second the empty string that loadData stored.
std::optional<std::string> lookUp(const std::map<std::string, std::string>& map, const std::string& key) {
    const auto found = map.find(key);
    return found == map.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace

// The load event of the asset storage is not signed here: fetch signs it for the time of one
// download, and forgetPending unsigns it.
bool ZQVNavigator::onCreate() {
    logMsg("navigator create...");
    for (const char* name : {ZQSession::eventCreateTry, ZQSession::eventSecretTry, ZQSession::eventLogoutTry})
        eventSign(name, &ZQVNavigator::onSessionTry);
    eventSign(ZQSession::eventSecret, &ZQVNavigator::onSessionSecret);
    eventSign(ZQSession::eventLocation, &ZQVNavigator::onSessionLocation);
    eventSign(ZQSession::eventCreate, &ZQVNavigator::onSessionCreate);
    eventSign(ZQSession::eventLogout, &ZQVNavigator::onSessionLogout);
    eventSign(ZQSession::eventBalanceRise, &ZQVNavigator::onSessionBalance);
    for (const auto& relay : relays) eventSign(relay.event, &ZQVNavigator::onSceneEvent);
    for (const auto& end : ends) eventSign(end.event, &ZQVNavigator::onSessionEnd);
    eventSign(eventNavigation, &ZQVNavigator::onNavigation);
    eventSign(eventNavbar, &ZQVNavigator::onNavbar);
    logMsg("navigator create ok");
    return true;
}

// The base must have started before init runs, because init already opens the first scene.
bool ZQVNavigator::onStart() {
    if (ZQNavigatorBase::onStart() && init()) return true;
    logErr("navigator init failed");
    return false;
}

// Sends eventInitTry at the beginning and eventInit at the end in either case, with errorUnknown
// if no tree could be read. On success the first scene has been asked for before eventInit goes
// out.
bool ZQVNavigator::init() {
    logMsg("init try...");
    eventSend(eventInitTry, this);
    m_versionShort = ZQApplication::app()->version();
    // If version() gives "1.2", the build file "34" and the date file "May", the short version
    // becomes "1.2.34" and the long one "v.1.2.34 - May". A file that can't be read just leaves
    // its piece out.
    if (const auto build = engine::resources::read("version/build")) m_versionShort += "." + *build;
    m_version = "v." + m_versionShort;
    if (const auto date = engine::resources::read("version/date")) m_version += " - " + *date;
    const bool dlc = ZQApplication::app()->assets()->isDlc();
    logMsg(dlc ? "fromWebResource..." : "fromResource...");
    const auto tree = dlc ? zqDataFromWebResource("xml/navigator.xml") : zqDataFromResource("xml/navigator");
    if (tree) {
        loadData(tree);
        logMsg("init ok");
    } else {
        logErr("init failed");
    }
    eventSend(eventInit, this, tree ? ZQError::errorNone : ZQError::errorUnknown);
    return tree != nullptr;
}

// A "pad" or "phone" node replaces the whole tree. Targets and build target parts are then looked
// up in that node alone, so it has to hold all that its kind of device needs.
void ZQVNavigator::loadData(const ZQDataPtr& tree) {
    const auto* app = ZQApplication::app();
    m_data = tree;
    if (app->isPad() && tree->isNode("pad"))
        m_data = tree->node("pad");
    else if (app->isPhone() && tree->isNode("phone"))
        m_data = tree->node("phone");
    // If the tree has no part for this build, the default scene stays as it was, and
    // gotoDefaultScene falls back to ZQConfig when it is empty.
    if (const auto target = targetData()) m_defaultScene = target->attr("defaultScene").value_or("");
    if (const auto targets = m_data->node("targets"))
        for (const auto& record : targets->m_nodes) {
            // Attributes that are left out are stored as empty strings, and a repeated name
            // overwrites the earlier record. The locations map runs the other way, from a location
            // to the name of its target.
            const std::string name = record->attr("name").value_or("");
            m_targets[name] = record->attr("target").value_or("");
            m_targetPaths[name] = record->attr("targetPath").value_or("");
            m_targetLocations[record->attr("location").value_or("")] = name;
        }
    if (gotoSceneNoAnim("ZQSAppLoad")) return;
    engine::logError("the first scene, ZQSAppLoad, cannot be shown");
    engine::loop().quit(1);
}

// The part named after the build target wins over "universal". The result is null before loadData
// has run, or when the tree has neither.
ZQDataPtr ZQVNavigator::targetData() const {
    if (!m_data) return nullptr;
    const auto own = m_data->node(ZQApplication::app()->targetName());
    return own ? own : m_data->node("universal");
}

std::optional<std::string> ZQVNavigator::target(const std::string& name) const {
    return lookUp(m_targets, name);
}

std::optional<std::string> ZQVNavigator::targetPath(const std::string& name) const {
    return lookUp(m_targetPaths, name);
}

// The order of the questions matters. A game that is neither included nor here is fetched first,
// even if the template of the game scene exists, since the scene can't do without it. Next comes
// the template, then a scene that can be fetched, and last the template that says that nothing was
// found. With Probe as method the answer is the same, but nothing is started or forgotten.
ZQVObject* ZQVNavigator::SceneNomByName(const std::string& name, const engine::Value& context, int method) {
    const auto* assets = ZQApplication::app()->assets();
    const std::string game = engine::lowerCase(name) == "zqsgame" ? gameOf(context) : "";
    if (!game.empty() && !ZQConfig::isIncludedGame(game) && assets->hasAvailableAsset(game, "game")) {
        logMsg("!!! downloadGame");
        return fetch(name, context, method, &ZQAssetStorage::downloadGame, game, "game");
    }
    if (auto* scene = ZQVPrefabStorage::scene(name)) {
        if (method != Probe) logMsg("!!! module is on scene");
        // A downloading scene that is opened under its own name waits for nothing. An older wish
        // has to go, or onAssetLoad would take this scene for its own and replace it.
        if (method != Probe && scene == ZQVPrefabStorage::m_instance->sceneDownloading.get()) forgetPending();
        return scene;
    }
    if (assets->hasAvailableAsset(name, "scene"))
        return fetch(name, context, method, &ZQAssetStorage::downloadScene, name, "scene");
    return ZQVPrefabStorage::m_instance ? ZQVPrefabStorage::m_instance->sceneNotFound.get() : nullptr;
}

// Stores the wish, starts the download and returns the downloading scene as a stand-by. For Probe
// it returns the same scene but leaves the pending fields, the handler and the storage alone.
ZQVObject* ZQVNavigator::fetch(const std::string& name, const engine::Value& context, int method,
                               void (ZQAssetStorage::*download)(const std::string&), const std::string& asset,
                               const char* kind) {
    if (method != Probe) {
        // Must come before the new wish is stored, because it clears pendingContext. It also takes
        // the handler of an earlier download off, so that signing below doesn't add a second one.
        forgetPending();
        auto* assets = ZQApplication::app()->assets();
        eventSign(ZQAssetStorage::eventLoad, &ZQVNavigator::onAssetLoad);
        pendingScene = name;
        pendingContext = context;
        pendingMethod = method;
        // onAssetLoad knows its own download by this name. It is stored before the download
        // begins, so the handler is ready even if the event comes during that call.
        pendingBundle_ = assets->bundleOf(asset, kind);
        (assets->*download)(asset);
    }
    return ZQVPrefabStorage::m_instance->sceneDownloading;
}

/// Forgets what the player was waiting for. A downloading scene that stands below others would never end, so it goes.
void ZQVNavigator::forgetPending() {
    eventUnsign(ZQAssetStorage::eventLoad, &ZQVNavigator::onAssetLoad);
    // Lets go of the models that the context may hold. The pending name and method stay on
    // purpose: onAssetLoad still reads them after this call.
    pendingContext = {};
    const auto* layout = findLayout(ZQVPrefabStorage::m_instance->sceneDownloading.name());
    if (layout && layout->m_scene) layout->m_scene->removeFromNavigator();
}

// Ends the wait for one bundle; loads of other bundles pass by. If the player still stands on the
// downloading scene, it is replaced by the wanted scene or by ZQSError.
void ZQVNavigator::onAssetLoad(ZQEvent& e) {
    if (e.m_info != pendingBundle_) return;
    // Copied because forgetPending, on the next line, clears the original. That call comes before
    // the checks that may return, so the handler is unsigned even if the player has left.
    const engine::Value context = pendingContext;
    forgetPending();
    auto* downloading = ZQVPrefabStorage::m_instance->sceneDownloading.object();
    // The player has left the downloading scene: don't open what it fetched.
    if (sceneCount() < 2 || !top() || top()->object().name() != downloading->name()) return;
    // A scene that still lacks something after this download would be fetched again for ever.
    const auto* found = e.isOk() ? SceneNomByName(pendingScene, context, Probe) : nullptr;
    // The scene under the downloading one serves as the anchor: popping to it removes the
    // downloading scene, and the result takes its place. The check for two scenes above makes sure
    // that there is one.
    const std::string below = PrevSceneInStack()->m_layout->object().name();
    // An Instant wish is still fulfilled without animation, although a download came between. The
    // former setting is kept and put back at the end.
    const bool still = std::exchange(m_disableAnimations, m_disableAnimations || pendingMethod == Instant);
    // If the probe names the downloading scene again, something is still lacking, and the player
    // gets the error instead of a second round.
    if (found && &found->object() != downloading)
        scenePopToAndPush({below}, pendingScene, context);
    else
        scenePopToAndPush({below}, "ZQSError", ZQError::errorUnknown);
    m_disableAnimations = still;
}

// Asks with Probe, so that no download starts. A scene that would have to be fetched counts as one
// that can be opened.
bool ZQVNavigator::canOpen(const std::string& name, const engine::Value& context) {
    return SceneNomByName(name, context, Probe) != ZQVPrefabStorage::m_instance->sceneNotFound.get();
}

// On the web the page's own scene name comes first, then the data file's default, then the one
// from ZQConfig. With none of them it opens nothing and returns null.
ZQVLayout* ZQVNavigator::gotoDefaultScene() {
    const auto* app = ZQApplication::app();
    std::string name = app->isWeb() ? ZQWebBridge::m_sceneName : "";
    if (name.empty()) name = m_defaultScene;
    if (name.empty()) name = ZQConfig::startScene(app->targetName());
    return name.empty() ? nullptr : gotoScene(name);
}

void ZQVNavigator::backToEntry() {
    scenePopTo(entries());
}

void ZQVNavigator::location(const std::string& path) {
    // A text without a slash is the name of a scene and is opened as it stands.
    if (!path.empty() && path.find('/') == std::string::npos) {
        gotoScene(path);
        return;
    }
    const auto parts = ZQCommon::stringToArray(path, "/");
    // The leading slash makes an empty first part: "/game" gives two parts, "/game/room" three and
    // "/game/room/table" four. With fewer than three the lobby is the goal and may be animated;
    // otherwise it is only a stop on the way.
    backToLobby(parts.size() < 3);
    if (parts.size() < 3) return;
    const std::string room = parts[1] + "." + parts[2];
    if (parts.size() == 3) {
        const auto model = std::make_shared<ZQMRoom>(room);
        if (canOpen("ZQSRoom", model)) gotoScene("ZQSRoom", model);
        return;
    }
    // Puts the room beneath the table, except for tunnel games, whose table stands directly on the
    // lobby.
    if (!ZQConfig::isTunnelGame(parts[1])) openRoomSilently(room);
    if (canOpen("ZQSGame", path)) gotoScene("ZQSGame", path);
}

void ZQVNavigator::passToLocation(const std::string& path) {
    // Turns "game.room.table" into "/game/room/table", the form that a table's path has. ".."
    // becomes "///", which has no game in it.
    std::string slashed = "/" + path;
    std::replace(slashed.begin(), slashed.end(), '.', '/');
    const auto table = std::make_shared<ZQMTable>(slashed);
    if (table->m_handle().empty()) return;  // ".." stands for a player who is nowhere
    const auto room = std::make_shared<ZQMRoom>(table->room()->path("."));
    // If the lobby lies under other scenes and both goals can be opened, a single step replaces
    // all that stands above it.
    const auto* lobby = findLayout("ZQSLobby");
    // The scene in view leaves last.
    if (lobby && lobby != top() && canOpen("ZQSRoom", room) && canOpen("ZQSTableInfo", table))
        return scenePopToAndPush({"ZQSLobby"}, "ZQSTableInfo", table, "ZQSRoom", room);
    // In the other cases the way is built piece by piece. A piece that can't be opened is skipped,
    // so the player may end in the lobby or the room.
    backToLobby(false);
    openRoomSilently(table->room()->path("."));
    if (canOpen("ZQSTableInfo", table)) gotoScene("ZQSTableInfo", table);
}

void ZQVNavigator::backToLobby(bool animated) {
    // In a page of its own the client begins with the game, without a lobby.
    if (!findLayout("ZQSLobby")) {
        if (!findLayout("ZQSAppLoadWeb")) gotoScene("ZQSLobby");
        return;
    }
    // Without an animation the lobby stands at once, and what opens next slides in over it.
    const bool still = m_disableAnimations;
    // A caller may already have turned animations off; this must not turn them on again, and the
    // old value returns after the pop.
    m_disableAnimations = still || !animated;
    scenePopTo({"ZQSLobby"});
    m_disableAnimations = still;
}

void ZQVNavigator::openRoomSilently(const std::string& path) {
    const auto room = std::make_shared<ZQMRoom>(path);
    // Without the probe, a room scene that doesn't exist would put the not-found scene into the
    // stack unnoticed.
    if (canOpen("ZQSRoom", room)) gotoSceneSilentInternal(SceneNomByName("ZQSRoom", room, Silent), room);
}

std::string ZQVNavigator::isGameRoom() const {
    // Goes from the top down and passes over empty layouts and scenes that name no game. With a
    // scene that is about no game open over a room, the room's game is returned.
    for (auto layout = m_layouts.rbegin(); layout != m_layouts.rend(); ++layout)
        if (const auto* scene = *layout ? (*layout)->m_scene.get() : nullptr)
            if (std::string handle = scene->gameHandle(); !handle.empty()) return handle;
    return {};
}

void ZQVNavigator::onSessionTry(ZQEvent& e) {
    // The wait needs a layout to stand in, so without one on top nothing is shown. Opening a
    // session and fetching its secret share one text.
    if (top())
        m_waiting.begin(nullptr, top(), e.m_name == ZQSession::eventLogoutTry ? "wait.Logout" : "wait.SessionOpen");
}

void ZQVNavigator::onSessionSecret(ZQEvent& e) {
    m_waiting.end();
    if (e.m_error > 0) showErrorScene(ZQError::errorSessionLogonExternal);
}

// Ends the wait first, whatever the outcome. An outdated version and an emergency have scenes of
// their own and are tested before the general errors; success opens nothing here.
void ZQVNavigator::onSessionCreate(ZQEvent& e) {
    m_waiting.end();
    if (e.m_error == ZQError::errorSessionVersion) {
        gotoScene("ZQSUpdate");
    } else if (e.m_error == ZQError::errorSessionEmergency) {
        gotoScene("ZQSEmergency");
    } else if (e.m_error > 0) {
        std::int64_t code = e.m_error;
        if (!ZQError::knownError(code)) {
            const std::string scene = top() ? engine::lowerCase(top()->object().name()) : "";
            // With "ZQSLogonSocialFB" on top, "gamecenter", "google" and "last" don't occur in the
            // name, but "social" does, which gives errorSessionLogonExternal before "logon" is
            // tried.
            code = std::find_if(std::begin(failures), std::end(failures), [&](const Failure& f) {
                       return scene.find(f.scene) != std::string::npos;
                   })->code;
        }
        showErrorScene(code);
    }
}

void ZQVNavigator::onSessionLogout(ZQEvent& e) {
    m_waiting.end();
    if (e.isError()) logErr("logout - fatal");
    // With nobody remembered there is nobody to greet, so ZQSEnter alone is shown. Otherwise
    // ZQSLogonLast goes on top of it, or ZQSFatal if the logout failed.
    if (e.isOk() && !ZQApplication::app()->isLast()) return backToEntry();
    scenePopToAndPush({"ZQSEnter"}, e.isOk() ? "ZQSLogonLast" : "ZQSFatal");
}

void ZQVNavigator::onSessionLocation(ZQEvent& e) {
    if (const auto* path = e.m_data.as<std::string>()) location(*path);
}

void ZQVNavigator::onSessionEnd(ZQEvent& e) {
    const End* end = find(ends, e.m_name, &End::event);
    // Logs only what follows the last slash. For a name without one, npos + 1 wraps to 0 and the
    // whole name is logged.
    logErr(e.m_name.substr(e.m_name.rfind('/') + 1) + " - fatal");
    const auto* app = ZQApplication::app();
    // A form that the player filled in may hold an old password, or would open an account that they have by now. The
    // other scenes let them in.
    const bool filled = findLayout("ZQSRegister") || findLayout("ZQSLogon");
    // True only if a form is in the stack and the application remembers the player of this very
    // session.
    const bool known = filled && app->isLast(app->session()->id());
    // An end with a text shows ZQSFatal, otherwise the player goes straight to the entry. In both
    // cases a known player is taken back to ZQSEnter, which removes the form, and gets
    // ZQSLogonLast as well. An empty text is passed as an empty value, so that ZQSFatal uses its
    // own.
    if (end->text)
        scenePopToAndPush(known ? std::vector<std::string>{"ZQSEnter"} : entries(), "ZQSFatal",
                          *end->text ? engine::Value(end->text) : engine::Value(), known ? "ZQSLogonLast" : "");
    else if (known)
        scenePopToAndPush({"ZQSEnter"}, "ZQSLogonLast");
    else
        backToEntry();
}

void ZQVNavigator::onSessionBalance(ZQEvent& e) {
    const std::string game = isGame() ? isGameRoom() : "";
    // Away from a table `game` is empty. At casino and slot tables this sound is left out.
    if (e.m_data.empty() || ZQConfig::isCasinoGame(game) || ZQConfig::isSlotGame(game)) return;
    // A player who leaves two boxes gets two bets back, but hears it once.
    static std::int64_t heard = 0;
    // The time is renewed even when nothing is played. Of rises at 1000, 1400 and 1800 only the
    // first is heard, since each later one comes 400 after its predecessor.
    const std::int64_t now = ZQCommon::now(), last = std::exchange(heard, now);
    auto* sounds = ZQApplication::app()->sounds();
    if (sounds && now - last > 500) sounds->playBalancePlus(1);
}

engine::Value ZQVNavigator::me() const {
    return ZQMUser::zqMe();
}

std::string ZQVNavigator::pageParameter() const {
    return ZQApplication::app()->session()->infoUrlParam().value_or("");
}

void ZQVNavigator::onSceneEvent(ZQEvent& e) {
    const Relay* relay = find(relays, e.m_name, &Relay::event);
    // The application's sleep and wake need two scenes, so the root scene alone doesn't get them;
    // for the session's events one scene is enough.
    if ((e.isError() && !relay->withError) || sceneCount() < (relay->onRootToo ? 1 : 2)) return;
    if (auto* scene = LastSceneInStack()) (scene->*relay->step)();
}

void ZQVNavigator::onNavigation(ZQEvent& e) {
    const auto* word = e.m_data.as<std::string>();
    if (!word) return;
    auto* scene = sceneCount() > 0 ? LastSceneInStack() : nullptr;
    // Words from the table need a scene and are lost without one. So "profile2" is left to the
    // scene on top, while "profile" opens ZQSProfile from anywhere. Unknown words do nothing.
    if (const Word* known = find(words, *word, &Word::word)) {
        if (scene) (scene->*known->press)();
    } else if (*word == "profile") {
        gotoScene("ZQSProfile");
    } else if (*word == "awards") {
        gotoScene("ZQSUserAward", ZQMUser::zqMe());
    } else if (*word == "gifts") {
        gotoScene("ZQSUserGift", ZQMUser::zqMe());
    } else if (*word == "awards2" || *word == "gifts2") {
        approve(*word);
    } else if (*word == "rotate") {
        gotoSceneNoAnim("ZQSRotate");
    } else if (*word == "bugreport") {
        gotoScene("ZQSBugReport");
    }
}

/// Approves new awards or gifts, since the player has seen that there are some, and leads to where they stand.
void ZQVNavigator::approve(const std::string& received) {
    auto* scene = sceneCount() > 0 ? LastSceneInStack() : nullptr;
    auto* contact = ZQApplication::app()->contact();
    const auto me = ZQMUser::zqMe();
    // Any word but "awards2" means gifts here; onNavigation passes only these two.
    const bool awards = received == "awards2";
    if (scene) awards ? scene->turnOffAwardNotification() : scene->turnOffGiftNotification();
    if (contact) awards ? contact->receiveAwards() : contact->receiveGifts();
    // Either list may still be null. Only a list with something in it leads on, by the same press
    // as the word "contact".
    const bool any =
        awards ? me->m_awardList() && !me->m_awardList()->empty() : me->m_giftList() && !me->m_giftList()->empty();
    if (scene && any) scene->messageButtonPress();
}

void ZQVNavigator::onNavbar(ZQEvent& e) {
    auto* scene = sceneCount() > 0 ? LastSceneInStack() : nullptr;
    if (scene && e.m_data == "back") scene->backButtonPress();
}

void ZQVNavigator::onHardBackButtonPress() {
    // With canPressBack false, or with no scene, the key press is dropped.
    auto* scene = canPressBack() && sceneCount() > 0 ? LastSceneInStack() : nullptr;
    if (scene) scene->hardBackButtonPress();
}

void ZQVNavigator::onDoubleHardBackButtonPress() {
    if (auto* modals = ZQVModalManager::manager()) modals->modalShow("ZQVModalExit", {}, true);
}

}  // namespace ZQ::Modules::Navigator
