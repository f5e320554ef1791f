/*
 * Builds the club's tree of categories and rooms from the navigator's data, and guards the way out
 * of it. Creation reads the entries one by one into a static root, which then becomes the scene's
 * context before the base class sets itself up. An entry may also name a game to open, which waits
 * in m_cat until onStart(). Each time the scene is shown, the session is checked and the time of a
 * return by "Back" is noted, which the back button later uses to tell a deliberate logout from one
 * press too many.
 */
#include "screens/ZQSLobby.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/World.h"
#include "models/ZQMCategory.h"
#include "models/ZQMRoom.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQWebBridge.h"
#include "session/ZQSession.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVNavBarBase.h"

static const auto declaration = engine::Class<ZQSLobby>("ZQSLobby").base<ZQSCategory>();

void ZQSLobby::OnZQSceneCreate() {
    // Without target data nothing is read, and a root from an earlier visit stays in use.
    if (const auto section = ZQApplication::app()->navigator()->targetData())
        for (const auto& space : section->m_nodes)
            if (space->isName("space") && !space->attrBool("test")) read(*space);
    context(s_lobby);
    ZQSCategory::OnZQSceneCreate();
}

// Files one entry under its parent. Entries must come after the root and after their own parents,
// because a parent that is not found drops the entry.
void ZQSLobby::read(const ZQData& space) {
    const std::string type = space.attr("type").value_or("");
    const auto path = ZQCommon::stringToArray(space.attr("virt").value_or(""), ".");
    if (type.empty() || path.empty()) return;

    const auto take = [&](auto& model) {
        model.m_type = type;
        model.m_icon = space.attr("icon").value_or("");
        model.m_mask = space.attrBool("mask");
    };
    const auto category = std::make_shared<ZQMCategory>(space.attr("absl").value_or(""));
    category->m_path = path.back();
    category->m_title = space.attr("title").value_or("");
    take(*category);
    // The first house becomes the root if there is none yet. On a later visit the kept root stays,
    // and a house with the same path only marks it as read, so the entries after it are accepted.
    if (type == "house" && (!s_lobby || s_lobby->m_path == category->m_path)) {
        if (!s_lobby) s_lobby = category;
        rootRead_ = true;
        return;
    }
    if (!rootRead_ || type == "table" || type == "quick") return;
    // This entry never joins the tree. If the fare is met, the game is kept for onStart(), where
    // the last such entry wins; otherwise the player is sent to the balance scene.
    if (type == "instant_tunnel") {
        if (isFare())
            m_cat = category;
        else
            m_navigator->gotoScene("ZQSBalance");
        return;
    }
    if (type.find("script") != std::string::npos && !ZQApplication::app()->isWeb()) return;

    auto parent = s_lobby;
    // The first part stands for the root and the last for the entry itself, so only the parts
    // between are looked up. For "a.b.c" that is "b", searched under the root; for "a.c" the loop
    // does not run and the root is the parent.
    for (std::size_t i = 1; i + 1 < path.size() && parent; ++i) parent = parent->subcategoryFind(path[i]);
    if (!parent) return;
    if (type == "room" || type == "tunnel_room" || type == "chat" || type == "contact") {
        // Rooms have a model of their own, so the category made above lends only its name and is
        // then dropped.
        const auto room = std::make_shared<ZQMRoom>(category->m_name);
        take(*room);
        if (!room->m_path.empty()) parent->roomAdd(room);
    } else {
        parent->subcategoryAdd(category);
    }
}

void ZQSLobby::onStart() {
    // A waiting game comes before the greeting, which is only for a first launch with a balance
    // below 10000.
    if (m_cat)
        openTable(m_cat->m_path);
    else if (ZQApplication::app()->launchCount() <= 1 && ZQApplication::app()->session()->m_balance < 10000)
        m_navigator->gotoScene("ZQSHello");
}

void ZQSLobby::OnZQSceneOpen() {
    if (ZQApplication::app()->isSocial()) disableBackButton();
    ZQSCategory::OnZQSceneOpen();
}

void ZQSLobby::OnZQSceneShowBegin() {
    ZQSCategory::OnZQSceneShowBegin();
    // A player who comes back from an entry scene, or from one that was opened while the session ended, has no session
    // here.
    auto* app = ZQApplication::app();
    if (!app->session()->isLogon()) app->navigator()->backToEntry();
}

void ZQSLobby::OnZQSceneShowEnd() {
    ZQSCategory::OnZQSceneShowEnd();
    // A return by "Back" is recognised by place: the last press lay within the bounds of this
    // scene's own back button. Any other arrival stores -5, and since the elapsed time is then at
    // least 5 seconds for any clock that starts at zero, the button does not ask.
    const auto* bar = m_layout->find<ZQVNavBarBase>();
    const engine::Object* button = bar && bar->backButton ? &bar->backButton->object() : nullptr;
    cameBack_ = button && button->transform().bounds().contains(engine::input().lastPress())
                    ? engine::world().realTime()
                    : -asksFor;
}

// After a return at second 100, presses before second 105 go to onHardBackButtonPress(), and from
// 105 on the button leaves the lobby.
void ZQSLobby::onNavbarBackButtonPress() {
    auto* app = ZQApplication::app();
    // The lobby's button to log out lies where other scenes have "Back". A player who pressed that several times to get
    // here may not mean to log out.
    if (engine::world().realTime() - cameBack_ < asksFor) return onHardBackButtonPress();
    // On the web, a page that names a parent gets the player back by way of showTarget(), and the
    // session is not shut down here. A missing "target" counts as an empty one.
    if (!app->isSocial() && app->isWeb()) {
        const auto& page = app->webBridge()->m_targetContext;
        const auto parent = page.find("parent"), target = page.find("target");
        if (parent != page.end() && !parent->second.empty())
            return showTarget(target == page.end() ? "" : target->second, parent->second,
                              app->session()->infoUrlParam(), "ZQSFatal");
    }
    // Without a connection nobody can be logged out: the button stays for later.
    if (app->isSocial() || app->session()->shutdown()) disableBackButton();
}
