/*
 * Answers the engine's questions to a Linux desktop: what machine this is, where data is kept and
 * how to write it, how to open an address and what is on the clipboard. The machine is read once,
 * at the first deviceInfo(), and that shared record also carries the data folder. useDataFolder()
 * therefore has to succeed before a DataFolderHold is made or isDataFolderHeld() is asked, as both
 * use a lock file in that folder.
 */
#include "engine/Platform.h"

#include <SDL.h>
#include <fcntl.h>
#include <pwd.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/Log.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

std::string environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

/// The rest of the first line of a file that begins with `key`.
std::string lineOf(const char* path, std::string_view key = {}) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(key)) continue;
        // Skips the separators after the key and the quotes around the value: from "cpu MHz :
        // 2400.000" remains "2400.000". An empty key takes the first line of the file.
        const std::size_t first = line.find_first_not_of(" \t:=\"", key.size()), last = line.find_last_not_of(" \t\"");
        return first == std::string::npos ? "" : line.substr(first, last + 1 - first);
    }
    return {};
}

/// "ru_RU.UTF-8" is "ru"; machines without a language speak English.
std::string language() {
    std::string locale;
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (locale.empty()) locale = environment(name);
    // LANGUAGE is a list such as "ru:en" and counts only if a locale is set that doesn't begin
    // with C.
    if (const std::string wishes = environment("LANGUAGE"); !wishes.empty() && !locale.empty() && locale[0] != 'C')
        locale = wishes;
    // Counts the leading small letters, up to the whole length for a bare "de". "C" has none and
    // "fil_PH" has three, so both end as English.
    const std::size_t letters = std::min(locale.find_first_not_of("abcdefghijklmnopqrstuvwxyz"), locale.size());
    return letters == 2 ? locale.substr(0, 2) : "en";
}

/// The processor's highest frequency, since the current one differs at each start. The current one if the highest isn't
/// known.
int megahertz() {
    const int kilohertz = std::atoi(lineOf("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq").c_str());
    // 3600000 kHz become 3600. An unreadable file gives an empty text, which atoi() turns into 0.
    return kilohertz ? kilohertz / 1000 : std::atoi(lineOf("/proc/cpuinfo", "cpu MHz").c_str());
}

DeviceInfo readMachine() {
    DeviceInfo machine;
    // Zeroed, so that the names are empty texts if uname() fails.
    utsname names{};
    uname(&names);
    machine.language = language();
    machine.family = names.sysname;
    machine.system = lineOf("/etc/os-release", "PRETTY_NAME");
    machine.model = lineOf("/sys/class/dmi/id/product_name");
    machine.name = names.nodename;
    machine.processor = lineOf("/proc/cpuinfo", "model name");
    machine.megahertz = megahertz();
    machine.cores = SDL_GetCPUCount();
    machine.memory = SDL_GetSystemRAM();
    return machine;
}

// Returns true once the program has started, which doesn't tell whether it could open the address.
// No shell is involved, so the address arrives as one argument, unchanged.
bool openOnDesktop(const std::string& url) {
    std::string program = "xdg-open", address = url;
    char* arguments[] = {program.data(), address.data(), nullptr};
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addclosefrom_np(&files, 3);  // the browser must not inherit our connections
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // In a session of its own the program doesn't get the signals of our terminal, such as Ctrl+C.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    pid_t child = 0;
    const int failure = posix_spawnp(&child, program.c_str(), &files, &attributes, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    posix_spawnattr_destroy(&attributes);
    // posix_spawnp() returns the error number itself instead of setting errno.
    if (failure) {
        logError("no address opener: {}", std::strerror(failure));
        return false;
    }
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();  // else the system keeps the ended process
    return true;
}

// Takes the place of openOnDesktop() when set, even on a headless machine.
bool (*opener)(const std::string&) = nullptr;

// Stands in for the desktop's clipboard as long as SDL's video isn't running.
std::string& clipboardInMemory() {
    static std::string text;
    return text;
}

}  // namespace

DeviceInfo& deviceInfo() {
    static DeviceInfo machine = readMachine();
    return machine;
}

// On failure the data folder stays what it was.
bool useDataFolder(const std::string& path) {
    std::error_code failure;
    const fs::path folder = fs::absolute(path, failure).lexically_normal();
    fs::path made;
    // Makes "/a", then "/a/b" and so on, new ones for this user alone. Errors are ignored here
    // because most parts usually exist; the test after the loop decides.
    for (const fs::path& part : folder) {
        made /= part;
        mkdir(made.c_str(), S_IRWXU);
    }
    if (path.empty() || !fs::is_directory(folder, failure) || access(folder.c_str(), W_OK) != 0) {
        logError("no data folder at {}", path);
        return false;
    }
    deviceInfo().dataFolder = folder.string();
    return true;
}

std::string standardDataFolder(std::string_view program) {
    fs::path base = environment("XDG_DATA_HOME");
    // A relative XDG_DATA_HOME counts as unset, and so does a relative HOME, for which the user
    // database steps in. If that doesn't help either, the result is empty.
    if (!base.is_absolute()) {
        fs::path home = environment("HOME");
        const passwd* user = home.is_absolute() ? nullptr : getpwuid(getuid());
        if (user) home = user->pw_dir;
        base = home / ".local/share";
    }
    return base.is_absolute() ? (base / program).string() : "";
}

namespace {
/// Opens the file that DataFolderHold locks. ./play looks at this file, too, before it starts the next server.
int openHold(int flags) {
    // Closed on exec, because a child that inherited the descriptor would keep the lock alive.
    return ::open((deviceInfo().dataFolder + "/closing").c_str(), O_RDWR | O_CLOEXEC | flags, 0600);
}
}  // namespace

DataFolderHold::DataFolderHold() : file_(openHold(O_CREAT)) {
    // Lasts until the descriptor is closed, which the system also does when the process ends,
    // however it ends.
    flock(file_, LOCK_SH);  // shared, since two clients may hold it
}

DataFolderHold::~DataFolderHold() {
    ::close(file_);
}

bool isDataFolderHeld() {
    const int file = openHold(0);
    // A missing file can't be locked either, but gives another error and so counts as not held. A
    // hold of this same process does count, since each open() locks separately. If the lock is
    // gained, closing the file gives it back.
    const bool held = flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    ::close(file);
    return held;
}

// Writes beside the target and then renames, so that a reader finds the old content or the new,
// never a part. On failure an older file stays as it was.
bool writeFile(const std::string& path, std::string_view content, bool lasting) {
    std::error_code error;
    fs::create_directories(fs::path(path).parent_path(), error);
    const std::string beside = path + ".new";
    const int file = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file < 0) return false;
    bool good = true;
    while (good && !content.empty()) {
        // write() may take only a part, so the loop goes on with the rest.
        const ssize_t written = ::write(file, content.data(), content.size());
        good = written > 0;
        if (good) content.remove_prefix(static_cast<std::size_t>(written));
    }
    // When an older file is replaced, the system writes the new content to the disk first. For a new name it doesn't:
    // after a power cut that could stand for an empty file.
    if (good && lasting && !fs::exists(path, error)) good = ::fsync(file) == 0;
    // Called first in the expression, so that the file is closed even after a failed write.
    good = ::close(file) == 0 && good;
    if (good) fs::rename(beside, path, error);
    if (good && !error) return true;
    fs::remove(beside, error);
    return false;
}

bool openAddress(const std::string& url) {
    const std::string scheme = url.substr(0, url.find("://"));
    const bool known = SDL_strcasecmp(scheme.c_str(), "http") == 0 || SDL_strcasecmp(scheme.c_str(), "https") == 0 ||
                       SDL_strcasecmp(scheme.c_str(), "market") == 0;
    const bool plain = std::none_of(url.begin(), url.end(), [](unsigned char c) { return c < ' ' || c == 127; });
    // Without "://" the scheme is the whole text, so a bare "http" is refused. Control characters
    // are refused too, while bytes above 127 pass.
    if (!known || !plain || scheme.size() == url.size()) {
        logError("not an address to open");
        return false;
    }
    if (opener) return opener(url);
    return !deviceInfo().headless && openOnDesktop(url);
}

void setAddressOpener(bool (*other)(const std::string& url)) {
    opener = other;
}

std::string clipboard() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return clipboardInMemory();
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    // SDL hands over the text's memory, so it is released after the copy.
    SDL_free(text);
    return copy;
}

void setClipboard(std::string_view text) {
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetClipboardText(std::string(text).c_str());
    else
        clipboardInMemory() = text;
}

}  // namespace engine
