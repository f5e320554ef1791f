/*
 * Moves the player between scenes in answer to session, application and bar events. onStart()
 * loads the navigation tree and opens the loading scene; after that the handlers bound in
 * onCreate() do the work. Session tries put a wait on the top layout, and their results take it
 * off and may open an error scene or return to an entry scene. Other events and bar words go to
 * the scene on top by way of the constant tables, which hold the event or word beside the method
 * to call.
 */
#include "ui/ZQVNavigator.h"

#include <cctype>

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "models/ZQMUser.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

namespace ZQ::Modules::Navigator {

namespace {

/// Where a player is sent back to when the session has ended; the first that is stacked.
const std::vector<std::string> entries = {"ZQSRegister",     "ZQSLogon",        "ZQSLogonGameCenter", "ZQSLogonGooglePlay",
                                          "ZQSLogonLast",    "ZQSLogonQuick",   "ZQSLogonSocial",     "ZQSLogonSocialFB",
                                          "ZQSLogonSocialOK", "ZQSLogonSocialVK", "ZQSEnter"};

/// The ends of a session, and the text of the scene that tells of them; none with a scene of its own where the player
/// simply enters again.
struct End {
    std::string_view event;
    // Three cases: null only pops back to an entry scene, "" also opens ZQSFatal but with an empty
    // context, and a key is given to ZQSFatal as its context.
    const char* text;
};
// onCreate() subscribes from this table and onSessionEnd() looks its event up here without a null
// check, so a new ending needs a row and no other binding to that handler.
constexpr End ends[] = {{"/event/session/lost", ""},
                        {"/event/session/user/ban", "errors.errorBan"},
                        {"/event/session/block", "errors.errorBlock"},
                        {"/event/session/user/drop", "errors.errorDrop"},
                        {"/event/session/user/kill", "errors.errorKill"},
                        {"/event/session/user/timeout", "errors.errorTimeout"},
                        {"/event/session/expire", nullptr}};

/// What the scene on top is told.
struct Relay {
    std::string_view event;
    void (ZQVSceneBase::*step)();
    // `withError` lets the event through even when it carries an error. Without `onRootToo` at
    // least two scenes must be stacked, so an application wake on the root scene is dropped.
    bool withError = false, onRootToo = true;
};
constexpr Relay relays[] = {{"/event/session/sleep/try", &ZQVSceneBase::sleepTry},
                            {"/event/session/sleep", &ZQVSceneBase::sleep},
                            {"/event/session/wake/try", &ZQVSceneBase::wakeTry},
                            {"/event/session/wake", &ZQVSceneBase::wake},
                            {"/event/session/disconnect/try", &ZQVSceneBase::disconnectTry, true},
                            {"/event/session/disconnect", &ZQVSceneBase::disconnect, true},
                            {"/event/session/reconnect/try", &ZQVSceneBase::reconnectTry, true},
                            {"/event/session/reconnect", &ZQVSceneBase::reconnect, true},
                            {"/event/application/sleep", &ZQVSceneBase::appSleep, true, false},
                            {"/event/application/wake", &ZQVSceneBase::appWake, true, false}};

/// The bars' navigation words that the scene on top answers.
struct Word {
    std::string_view word;
    void (ZQVSceneBase::*press)();
};
// "profile2" asks the scene, while "profile" is absent because onNavigation() opens that scene
// itself. A word added here takes precedence over the ones handled there.
constexpr Word words[] = {{"info", &ZQVSceneBase::infoButtonPress},       {"bank", &ZQVSceneBase::bankButtonPress},
                          {"status", &ZQVSceneBase::bankButtonPress},     {"contact", &ZQVSceneBase::messageButtonPress},
                          {"rating", &ZQVSceneBase::topButtonPress},      {"profile2", &ZQVSceneBase::profileButtonPress}};

/// What a failed logon is called when its code has no name, by the scene it began in; the first that fits.
struct Failure {
    const char* scene;
    std::int64_t code;
};
// Order matters, as names overlap: "zqslogonsocialfb" contains both "social" and "logon" and must
// meet "social" first. The empty string is found in every name, so the last row must stay last and
// guarantees a match.
constexpr Failure failures[] = {{"gamecenter", ZQError::errorSessionLogonGamecenter},
                                {"google", ZQError::errorSessionLogonGamecenter},
                                {"last", ZQError::errorSessionLogonLast},
                                {"social", ZQError::errorSessionLogonExternal},
                                {"register", ZQError::errorSessionRegister},
                                {"logon", ZQError::errorSessionLogon},
                                {"", ZQError::errorUnknown}};

std::string lower(std::string text) {
    // tolower() is undefined for negative values, which a plain char can have outside ASCII, hence
    // the cast.
    for (char& c : text) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    return text;
}

// `name` selects the member that serves as the key, so one search works for tables with different
// rows. The result points into the table, or is null if nothing matches.
template <class Row, std::size_t N>
const Row* find(const Row (&table)[N], std::string_view key, std::string_view Row::*name) {
    const auto* found = std::find_if(std::begin(table), std::end(table), [&](const Row& row) { return row.*name == key; });
    return found == std::end(table) ? nullptr : found;
}

// An unknown key gives nullopt, which differs from a known key with an empty value.
std::optional<std::string> lookUp(const std::map<std::string, std::string>& map, const std::string& key) {
    const auto found = map.find(key);
    return found == map.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace

bool ZQVNavigator::onCreate() {
    for (const char* name : {"/event/session/create/try", "/event/session/secret/try", "/event/session/logout/try"})
        eventSign(name, &ZQVNavigator::onSessionTry);
    eventSign("/event/session/secret", &ZQVNavigator::onSessionSecret);
    eventSign("/event/session/location", &ZQVNavigator::onSessionLocation);
    eventSign("/event/session/create", &ZQVNavigator::onSessionCreate);
    eventSign("/event/session/logout", &ZQVNavigator::onSessionLogout);
    for (const auto& relay : relays) eventSign(relay.event, &ZQVNavigator::onSceneEvent);
    for (const auto& end : ends) eventSign(end.event, &ZQVNavigator::onSessionEnd);
    eventSign(eventNavigation, &ZQVNavigator::onNavigation);
    eventSign(eventNavbar, &ZQVNavigator::onNavbar);
    return true;
}

// The base must have started before init(), which already opens a scene.
bool ZQVNavigator::onStart() { return ZQNavigatorBase::onStart() && init(); }

bool ZQVNavigator::init() {
    eventSend(eventInitTry, this);
    m_versionShort = ZQApplication::app()->version();
    // Version 2.1 with build 57 gives "2.1.57" as the short form and "v.2.1.57" as the long one,
    // to which the date is added after " - ". A resource that can't be read just leaves its part
    // out.
    if (const auto build = engine::resources::read("version/build")) m_versionShort += "." + *build;
    m_version = "v." + m_versionShort;
    if (const auto date = engine::resources::read("version/date")) m_version += " - " + *date;
    const auto tree = zqDataFromResource("xml/navigator");
    if (tree)
        loadData(tree);
    else
        logErr("init failed");
    // Sent on failure too, with an error, so each eventInitTry is followed by an eventInit. On
    // success the loading scene has been requested by then.
    eventSend(eventInit, this, tree ? ZQError::errorNone : ZQError::errorUnknown);
    return tree != nullptr;
}

void ZQVNavigator::loadData(const ZQDataPtr& tree) {
    const auto* app = ZQApplication::app();
    m_data = tree;
    // A device without a node of its own keeps the whole tree.
    if (app->isPad() && tree->isNode("pad"))
        m_data = tree->node("pad");
    else if (app->isPhone() && tree->isNode("phone"))
        m_data = tree->node("phone");
    // targetData() reads m_data, so the device's part must have been chosen before.
    if (const auto target = targetData()) m_defaultScene = target->attr("defaultScene").value_or("");
    if (const auto targets = m_data->node("targets"))
        for (const auto& record : targets->m_nodes) {
            // Missing attributes are stored as "", so target() returns an empty string for such a
            // record, not nullopt. Of two records with the same name or location, the later wins.
            const std::string name = record->attr("name").value_or("");
            m_targets[name] = record->attr("target").value_or("");
            m_targetPaths[name] = record->attr("targetPath").value_or("");
            m_targetLocations[record->attr("location").value_or("")] = name;
        }
    gotoSceneNoAnim("ZQSAppLoad");
}

ZQDataPtr ZQVNavigator::targetData() const {
    if (!m_data) return nullptr;
    const auto own = m_data->node(ZQApplication::app()->targetName());
    // The application's own node replaces "universal" entirely; the two are not merged.
    return own ? own : m_data->node("universal");
}

std::optional<std::string> ZQVNavigator::target(const std::string& name) const { return lookUp(m_targets, name); }

std::optional<std::string> ZQVNavigator::targetPath(const std::string& name) const { return lookUp(m_targetPaths, name); }

ZQVObject* ZQVNavigator::SceneNomByName(const std::string& name, const engine::Value&, int) {
    // A template that exists but is no scene is passed over like a missing one, and ZQSNotFound
    // takes its place. What is returned is the template's view, not an instance; null means that
    // the fallback failed as well.
    for (const auto& wanted : {name, std::string("ZQSNotFound")})
        if (engine::Object* found = wanted.empty() ? nullptr : engine::templates::find(wanted))
            if (auto* prefab = found->get<ZQVObject>(); ZQVSceneBase::isScene(prefab)) return prefab;
    return nullptr;
}

ZQVLayout* ZQVNavigator::gotoDefaultScene() {
    // The tree's default goes before the one in the configuration; if both are empty, no scene is
    // opened.
    const std::string name =
        m_defaultScene.empty() ? ZQConfig::startScene(ZQApplication::app()->targetName()) : m_defaultScene;
    return name.empty() ? nullptr : gotoScene(name);
}

void ZQVNavigator::location(const std::string& path) {
    // A path without a slash is a scene name: "ZQSBank" opens that scene. An empty path, or one
    // such as "a/b", leads to the lobby.
    if (!path.empty() && path.find('/') == std::string::npos) {
        gotoScene(path);
        return;
    }
    auto* lobby = findLayout("ZQSLobby");
    if (!lobby)
        gotoScene("ZQSLobby");
    else if (lobby != top())
        scenePopTo({"ZQSLobby"});
}

void ZQVNavigator::waitShow(const std::string& label) {
    if (top()) top()->waitShow(label);
}

void ZQVNavigator::waitHide() {
    if (top()) top()->waitHide();
}

void ZQVNavigator::onSessionTry(ZQEvent& e) {
    waitShow(e.m_name == "/event/session/logout/try" ? "wait.Logout" : "wait.SessionOpen");
}

// A failure is reported as a failed external logon, whatever its code. Success only removes the
// wait.
void ZQVNavigator::onSessionSecret(ZQEvent& e) {
    waitHide();
    if (e.m_error > 0) gotoScene("ZQSError", ZQError::errorSessionLogonExternal);
}

// Success changes no scene here; the way on comes with the location event. Two errors have scenes
// of their own, and the others share ZQSError, which gets the code as its context.
void ZQVNavigator::onSessionCreate(ZQEvent& e) {
    waitHide();
    if (e.m_error == ZQError::errorSessionVersion) {
        gotoScene("ZQSUpdate");
    } else if (e.m_error == ZQError::errorSessionEmergency) {
        gotoScene("ZQSEmergency");
    } else if (e.m_error > 0) {
        std::int64_t code = e.m_error;
        if (!ZQError::knownError(code)) {
            // For an unnamed code, a top layout called "ZQSLogonGooglePlay" becomes
            // "zqslogongoogleplay", matches "google" and yields errorSessionLogonGamecenter. This
            // must be read before gotoScene() below puts another layout on top. Without a layout
            // the name is empty, and only the last row fits.
            const std::string scene = top() ? lower(top()->object().name()) : "";
            code = std::find_if(std::begin(failures), std::end(failures), [&](const Failure& f) {
                       return scene.find(f.scene) != std::string::npos;
                   })->code;
        }
        gotoScene("ZQSError", code);
    }
}

void ZQVNavigator::onSessionLogout(ZQEvent& e) {
    waitHide();
    // ZQSEnter stays beneath the new scene, which depends on whether the logout succeeded.
    scenePopToAndPush({"ZQSEnter"}, e.isOk() ? "ZQSLogonLast" : "ZQSFatal");
}

void ZQVNavigator::onSessionLocation(ZQEvent& e) {
    // Data that isn't a string is ignored, whereas an empty string is a valid path and leads to
    // the lobby.
    if (const auto* path = e.m_data.as<std::string>()) location(*path);
}

void ZQVNavigator::onSessionEnd(ZQEvent& e) {
    const End* end = find(ends, e.m_name, &End::event);
    logErr(e.m_name + " - fatal");
    // Null and "" differ here: only null does without ZQSFatal.
    if (!end->text)
        scenePopTo(entries);
    else
        scenePopToAndPush(entries, "ZQSFatal", *end->text ? engine::Value(end->text) : engine::Value());
}

void ZQVNavigator::onSceneEvent(ZQEvent& e) {
    const Relay* relay = find(relays, e.m_name, &Relay::event);
    // Checked before the stack is touched: one scene is enough for most rows, two are needed where
    // the root is left out. An event with an error passes only if its row allows it.
    if ((e.isError() && !relay->withError) || sceneCount() < (relay->onRootToo ? 1 : 2)) return;
    if (auto* scene = LastSceneInStack()) (scene->*relay->step)();
}

void ZQVNavigator::onNavigation(ZQEvent& e) {
    const auto* word = e.m_data.as<std::string>();
    if (!word) return;
    // Stays null while nothing is stacked. The words in the table then do nothing, but those below
    // still open their scenes.
    auto* scene = sceneCount() > 0 ? LastSceneInStack() : nullptr;
    if (const Word* known = find(words, *word, &Word::word)) {
        if (scene) (scene->*known->press)();
    } else if (*word == "profile") {
        gotoScene("ZQSProfile");
    } else if (*word == "awards") {
        // The player's own user is the context, as this scene and the gifts scene are opened for a
        // particular user.
        gotoScene("ZQSUserAward", ZQMUser::zqMe());
    } else if (*word == "gifts") {
        gotoScene("ZQSUserGift", ZQMUser::zqMe());
    } else if (*word == "rotate") {
        gotoSceneNoAnim("ZQSRotate");
    } else if (*word == "bugreport") {
        gotoScene("ZQSBugReport");
    }
}

void ZQVNavigator::onNavbar(ZQEvent& e) {
    auto* scene = sceneCount() > 0 ? LastSceneInStack() : nullptr;
    // The scene decides what going back means; the navigator doesn't pop anything itself.
    if (scene && e.m_data == "back") scene->backButtonPress();
}

void ZQVNavigator::onHardBackButtonPress() {
    // The order counts: LastSceneInStack() is reached only when going back is allowed and a scene
    // is stacked. The scene gets a different call than for the bar's back button, so it can treat
    // the two differently.
    auto* scene = canPressBack() && sceneCount() > 0 ? LastSceneInStack() : nullptr;
    if (scene) scene->hardBackButtonPress();
}

void ZQVNavigator::onDoubleHardBackButtonPress() {
    // `true` asks for a unique modal: a second double press brings the open one to the front
    // instead of stacking another.
    if (auto* modals = ZQVModalManager::manager()) modals->modalShow("ZQVModalExit", {}, true);
}

}  // namespace ZQ::Modules::Navigator
