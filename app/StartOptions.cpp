/*
 * Turns the command line into settings for the client. readStartOptions() looks each name up in
 * the table of options and hands the word that follows, if the option needs one, to that entry's
 * take(). The take() functions write straight into startOptions(), the device information, the
 * loop or the settings of other classes, and return whether the value is good. Some store it
 * before they judge it, which works because a refused value ends the program with status 2.
 */
#include "app/StartOptions.h"

#include <charconv>
#include <cstdio>

#include "app/ZQConfig.h"
#include "core/ZQCommon.h"
#include "engine/Clock.h"
#include "engine/Http.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "services/ZQHttp.h"
#include "slots/ZQWSlot.h"

StartOptions& startOptions() {
    static StartOptions options;
    return options;
}

// True only for a desktop that has a window and got no --size, as a size from the command line has
// to win over the stored one.
bool StartOptions::keepsWindow() const {
    const engine::DeviceInfo& machine = engine::deviceInfo();
    return !machine.headless && !sized && machine.kind == engine::DeviceInfo::Kind::Desktop;
}

namespace {

/// Reads all of "12x34" or "1,2,3,4": exactly as many numbers as there are values, none below 0.
bool numbers(std::string_view text, char between, std::initializer_list<float*> values) {
    const char *at = text.data(), *const end = at + text.size();
    bool first = true;
    for (float* value : values) {
        // The separator is checked before each value but the first. For "12x34" the 12 is read,
        // the x skipped and the 34 read; "12" ends where the x should be, and "12x34x" fails at
        // the end because something is left over.
        if (!std::exchange(first, false) && (at == end || *at++ != between)) return false;
        const auto [next, error] = std::from_chars(at, end, *value);
        // Written with a negation so that it refuses NaN too: from_chars() reads "nan", and both
        // comparisons with it are false.
        if (error != std::errc() || !(*value >= 0 && *value <= 100'000)) return false;
        at = next;
    }
    return at == end;
}

// With a single value the separator is never looked at, so 0 serves.
bool number(std::string_view text, float& value) {
    return numbers(text, 0, {&value});
}

struct Option {
    const char* name;
    const char* argument;  // null: it takes none
    const char* help;
    // Gets an empty text if the option takes no value. It is a plain function pointer, so the
    // lambdas below can't capture anything.
    bool (*take)(const std::string& value);
};

const Option options[] = {
    {"--headless", nullptr, "run without a window; time is made, not measured",
     [](const std::string&) { return engine::deviceInfo().headless = true; }},
    {"--size", "WxH", "the screen in pixels",
     [](const std::string& value) {
         float width = 0, height = 0;
         // The limits are tested before the cast drops the fraction, so 800.7 becomes 800 and no
         // side becomes 0.
         if (!numbers(value, 'x', {&width, &height}) || width < 1 || height < 1 || width > 16384 || height > 16384)
             return false;
         engine::deviceInfo().width = static_cast<int>(width);
         engine::deviceInfo().height = static_cast<int>(height);
         // Sets the flag and accepts the value in one go. The flag later keeps readStartOptions()
         // from swapping the sides.
         return startOptions().sized = true;
     }},
    {"--dpi", "N", "its pixels to an inch: they tell a phone from a pad",
     [](const std::string& value) { return number(value, engine::deviceInfo().dpi); }},
    {"--safe-area", "X,Y,W,H", "the part of it without cut-outs, from the lower left",
     [](const std::string& value) {
         engine::Rect& area = engine::deviceInfo().safeArea;
         return numbers(value, ',', {&area.x, &area.y, &area.width, &area.height});
     }},
    {"--kind", "desktop|phone", "the kind of device",
     [](const std::string& value) {
         const bool phone = value == "phone";
         engine::deviceInfo().kind = phone ? engine::DeviceInfo::Kind::Phone : engine::DeviceInfo::Kind::Desktop;
         return phone || value == "desktop";
     }},
    {"--language", "en|ru", "instead of the system's",
     [](const std::string& value) {
         engine::deviceInfo().language = value;
         return value.size() == 2;
     }},
    {"--data", "DIR", "the folder for all that the client keeps",
     [](const std::string& value) { return engine::useDataFolder(value); }},
    {"--server", "URL", "the server asked first",
     [](const std::string& value) {
         startOptions().server = value;
         return value.starts_with("http://") || value.starts_with("https://");
     }},
    {"--marker", "0xNNNN", "what its HTTP requests carry as \"X-Meps\"",
     [](const std::string& value) {
         ZQHttp::s_marker = value;
         return value.size() == 6 && value.starts_with("0x");
     }},
    {"--trust", "FILE", "a further certificate to trust (PEM)",
     [](const std::string& value) {
         engine::Network::trust(value);
         return !value.empty();
     }},
    {"--target", "NAME", "the build target to be, such as slots or poker",
     [](const std::string& value) {
         startOptions().target = value;
         // A target counts as known if it has a project name, without which
         // ZQApplication::identify() would fail at the start.
         return !ZQConfig::projectNameByTarget(value).empty();
     }},
    {"--logon", "KIND", "log on at once: guest",
     [](const std::string& value) {
         startOptions().logon = value;
         return !value.empty();
     }},
    {"--log", nullptr, "print the client's log", [](const std::string&) { return ZQCommon::m_logConsole = true; }},
    {"--log-panel", nullptr, "show it over the client, too: swipe in from the left edge",
     [](const std::string&) {
         ZQCommon::m_logQueue.emplace();
         return ZQCommon::m_logScreen = true;
     }},
    {"--gallery", nullptr, "show every control in every state instead of the client",
     [](const std::string&) { return startOptions().gallery = true; }},
    {"--script", "STEPS", "take steps from a file; docs/testing.md lists them",
     [](const std::string& value) {
         startOptions().script = value;
         return !value.empty();
     }},
#ifndef NDEBUG
    {"--quick-slots", nullptr, "slot machines that play by themselves show only what wins a game",
     [](const std::string&) { return ZQWSlot::m_isBot = true; }},
#endif
    {"--speed", "N", "how many times faster than life a headless run may go, 1 to 50; games need 20 or less",
     [](const std::string& value) {
         float speed = 0;
         const bool good = number(value, speed) && speed >= 1 && speed <= 50;
         engine::loop().speed = speed;
         return good;
     }},
    {"--clock", "FILE", "a headless run writes its time there, for a game server with the same option",
     [](const std::string& value) { return engine::Clock::share(value); }},
};

void printHelp() {
    std::puts("Start options:");
    // Goes through the table itself, so a new entry appears in the help without further work.
    for (const Option& option : options)
        std::printf("  %-24s %s\n", fmt::format("{} {}", option.name, option.argument ? option.argument : "").c_str(),
                    option.help);
}

int refuse(const std::string& why) {
    std::fprintf(stderr, "%s; --help lists the options\n", why.c_str());
    return 2;
}

}  // namespace

std::optional<int> readStartOptions(int argc, char** argv) {
    for (int i = 1; i < argc; ++i) {
        const std::string name = argv[i];
        // Not an entry of the table. It ends the program with status 0, where refuse() gives 2,
        // and the words after it aren't read.
        if (name == "--help") {
            printHelp();
            return 0;
        }
        const auto* option =
            std::find_if(std::begin(options), std::end(options), [&](const Option& o) { return name == o.name; });
        if (option == std::end(options)) return refuse(fmt::format("there is no option {}", name));
        if (option->argument && i + 1 == argc) return refuse(fmt::format("{} needs {}", name, option->argument));
        // The next word is the value whatever it looks like: in "--size --headless" the second
        // word is taken as the size and refused.
        const std::string value = option->argument ? argv[++i] : "";
        if (!option->take(value)) return refuse(fmt::format("{} cannot be '{}'", name, value));
    }
    // A desktop counts as a pad, and an upright pad would ask for another layout at every start. So the default window
    // is made wider than high.
    engine::DeviceInfo& machine = engine::deviceInfo();
    // Stands after the loop because --size, --kind and --dpi may come in any order. A dpi above 0
    // keeps the sides as they are.
    if (!startOptions().sized && machine.kind == engine::DeviceInfo::Kind::Desktop && machine.dpi <= 0)
        std::swap(machine.width, machine.height);
    return std::nullopt;
}
