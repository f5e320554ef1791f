#include <resolv.h>

#include <cstdio>
#include <fstream>
#include <sstream>

#include "app/StartOptions.h"
#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "core/ZQEventManager.h"
#include "core/ZQLocalizator.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Screen.h"
#include "engine/Sprite.h"
#include "engine/Steps.h"
#include "engine/Template.h"
#include "engine/World.h"

namespace {

std::unique_ptr<engine::Steps> readSteps() {
    const StartOptions& options = startOptions();
    if (options.script.empty()) return nullptr;
    std::ifstream file(options.script);
    std::ostringstream text;
    text << file.rdbuf();
    if (!file) {
        std::fprintf(stderr, "%s cannot be read\n", options.script.c_str());
        std::exit(1);
    }
    return std::make_unique<engine::Steps>(text.str(), options.script, options.server);
}

/// Copies the engine's lines to the client's log, which support reports contain. Errors are also printed to the
/// terminal.
void log(const std::string& line, bool error) {
    ZQCommon::log("engine", line, error ? "red" : "");
    if (error && !ZQCommon::m_logConsole) std::fprintf(stderr, "%s\n", line.c_str());
}

/// Creates the event bus and the texts: the gallery has no application that would do that.
void prepareGallery() {
    static ZQEventManager events;
    events.create();
    events.start(15);
    engine::world().addPoll([] { events.update(); });
    static ZQLocalizator texts;
    texts.create();
    texts.init();
}

void showFirstScene() {
    const char* name = startOptions().gallery ? "Gallery" : "Canvas";
    engine::Object* first = engine::templates::find(name);
    if (!first) {
        engine::logError("there is no template '{}' to begin with", name);
        engine::loop().quit(1);
        return;
    }
    if (startOptions().gallery) prepareGallery();
    auto* root = first->get<ZQVRoot>();
    if (root && !startOptions().target.empty()) root->m_targetName = startOptions().target;
    first->clone();
}

/// If the first of several name servers doesn't answer, the system asks the next one after 5 s. By then the time to
/// connect is over, at every try. So it asks sooner. Much sooner would be wrong on a slow connection: it would ask
/// again before an answer can arrive.
void askNextNameServerInTime() {
    _res.retrans = 3;
    res_init();  // reads the time that this machine's own settings name, if they do
    if (_res.retrans >= 3) setenv("RES_OPTIONS", "timeout:3 attempts:4", 0);
}

}  // namespace

int main(int argc, char** argv) {
    askNextNameServerInTime();  // before there are threads
    engine::setLog(log);
    if (const auto status = readStartOptions(argc, argv)) return *status;
    const engine::DeviceInfo& machine = engine::deviceInfo();
    if (machine.headless) engine::credentials::keepInMemory();
    const std::string usual = engine::standardDataFolder("tables");
    if (machine.dataFolder.empty() && !engine::useDataFolder(usual)) return 1;
    engine::credentials::useFolder(machine.dataFolder, usual);
    const auto steps = readSteps();
    engine::loop().prepare();
    // Every first screen shows these, so their textures are read while the window opens.
    for (const char* name : {"theme/ui_theme_color_default", "kit/panel_shape"})
        if (const auto sprite = engine::sprites::find(name)) sprite->texture->prepare();
    const std::string sizeFile = startOptions().keepsWindow() ? machine.dataFolder + "/device/window" : "";
    if (!engine::Screen::open({"Tables", machine.width, machine.height, machine.headless, sizeFile})) {
        if (!machine.headless)
            std::fputs("There is no screen to open a window on. Without one: --headless --script STEPS\n", stderr);
        return 1;
    }
    const int status = engine::loop().run(showFirstScene, steps.get());
    engine::Screen::close();
    return status;
}
