#include <SDL_mixer.h>
#include <sys/wait.h>
#include <unistd.h>

#include "app/ZQVRoot.h"
#include "engine/Class.h"
#include "models/ZQMRoom.h"
#include "models/ZQMTable.h"
#include "screens/ZQVNavigator.h"
#include "tests/support/Online.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

namespace {

/// Scenes are opened through the navigator, modals through their manager.
void open(const std::string& name, const engine::Value& context = {}) {
    if (engine::templates::find(name)->get<ZQVSceneBase>())
        ZQApplication::app()->navigator()->gotoSceneNoAnim(name, context);
    else
        ZQVModalManager::manager()->modalShow(name, context, true);
}

/// A template with this component alone; a scene also has its layout.
engine::Object* bare(const engine::ClassInfo& kind, const std::string& name) {
    const bool scene = kind.isA(engine::classOf<ZQVSceneBase>());
    engine::templates::read(fmt::format("<object name='{}'><::{}/>{}</object>", name, kind.name(),
                                        scene ? "<ZQVSceneLayout layout='template:LayoutNavbar'/>" : ""),
                            name);
    return engine::templates::find(name);
}

/// Templates may leave out any field, so each class must work on its own. Each is tried in a process of its own, so
/// that a crash doesn't hide the other classes.
TEST_F(Client, EveryClassStandsAlone) {
    const auto stand = [this](const engine::ClassInfo& kind) {
        const std::string name = kind.name().substr(kind.name().rfind(':') + 1);
        const bool opens = kind.isA(engine::classOf<ZQVSceneBase>()) || kind.isA(engine::classOf<ZQVModal>());
        const bool own = opens && engine::templates::find(name);
        const engine::Object* alone = bare(kind, own ? name : "Alone");
        if (!alone) return false;
        own ? open(name) : void(alone->clone(&ZQApplication::app()->root()->object()));
        house.run(0.7);
        return true;
    };
    house.run(2);  // the client's start, which each process would otherwise go through itself
    // The sound device's thread may hold a lock during fork(). The new process lacks that thread, so nothing would
    // release the lock there.
    Mix_CloseAudio();
    for (const engine::ClassInfo* kind : engine::ClassInfo::all()) {
        if (engine::codePlace(kind->where()).starts_with("tests/")) continue;
        const pid_t child = fork();
        if (child == 0) _exit(stand(*kind) ? 0 : 1);
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0) << kind->name();
    }
}

/// Empties every field that templates may leave out.
void strip(engine::Object& object) {
    for (engine::Component* component : object.components())
        component->classInfo().eachField([&](const engine::FieldInfo& field) {
            if (field.need != engine::Need::everywhere && !field.unbound(*component)) field.read(*component, "");
        });
    for (engine::Object* child : object.children()) strip(*child);
}

TEST_F(Player, ScenesAndModalsLiveWithoutWhatMayBeMissing) {
    const std::map<std::string, engine::Value> contexts = {
        {"ZQSRoom", std::make_shared<ZQMRoom>("blackjack_sixdeck.1")},
        {"ZQSTableInfo", std::make_shared<ZQMTable>("blackjack_sixdeck", 1, 1001)},
        {"ZQSTablePassword", std::make_shared<ZQMTable>("blackjack_sixdeck", 1, 1001)}};
    for (const char* kind : {"scenes", "modals"})
        for (const std::string& name : engine::templates::names(kind)) {
            fmt::print("{}\n", name);  // if the client crashes, the last name printed is the cause
            std::fflush(stdout);
            strip(*engine::templates::find(name));
            const auto context = contexts.find(name);
            open(name, context == contexts.end() ? engine::Value() : context->second);
            house.run(0.7);
            ZQVModalManager::manager()->modalHideAll();
        }
}

TEST_F(Player, TheLobbyNeedsNoPlacesForItsBars) {
    engine::templates::read(
        "<object name='LayoutLobby'><ZQVLayoutNavbarToolbar navbarType='template:NavBarLobby' "
        "toolbarType='template:ToolBarLobby' m_waitType='template:LayoutWait'/></object>",
        "LayoutLobby");
    open("ZQSLobby");
    house.run(0.7);
}

}  // namespace
