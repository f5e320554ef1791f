#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"

namespace engine {

/// Facts about the device and its screen. Start options can replace a part of it.
struct DeviceInfo {
    enum class Kind { Desktop, Phone };
    enum class Orientation { Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

    int width = 1152, height = 2048;  // the screen in pixels
    float dpi = 0;                    // 0: not known
    Rect safeArea;                    // in pixels; the whole screen if its size is 0
    std::vector<Rect> cutouts;        // parts that the display lacks, in pixels
    Kind kind = Kind::Desktop;
    std::string language = "en";  // two letters
    std::string family, system;   // "Linux"; the distribution's name and version, for support
    std::string model, name, id;  // of the machine; no id on a desktop
    std::string processor;
    int cores = 0, megahertz = 0, memory = 0;  // memory in MB
    // Known once a screen is open. The memory is in MB. Numbers are 0 where the system doesn't tell them.
    std::string graphics, graphicsMaker;
    int graphicsId = 0, graphicsMakerId = 0, graphicsMemory = 0;
    std::string dataFolder;  // useDataFolder() sets it
    bool headless = false;

    Orientation orientation() const { return height >= width ? Orientation::Portrait : Orientation::LandscapeLeft; }
};
DeviceInfo& deviceInfo();

/// Keeps the client's files in this folder from now on. Makes it if it is missing, for its owner alone. False if it
/// can't be written to.
bool useDataFolder(const std::string& path);
/// The folder where the desktop wants a program's files; empty if there is none.
std::string standardDataFolder(std::string_view program);

/// Marks the data folder as in use while it lives. A client that still saves after its window was closed has one, and
/// the next client waits for it.
class DataFolderHold {
public:
    DataFolderHold();
    ~DataFolderHold();
    DataFolderHold(const DataFolderHold&) = delete;

private:
    const int file_;
};
bool isDataFolderHeld();

/// Writes a file, and makes its folder if that is missing. The new file is written beside the old one and then takes
/// its place, so that a failed write leaves the old one whole. With `lasting` this waits for the disk, so that a file
/// with a new name outlives a power cut. What can be had again doesn't need that.
bool writeFile(const std::string& path, std::string_view content, bool lasting = true);

/// Opens an address outside of the client. It takes http, https and the store's scheme only, and passes the address as
/// an argument, never through a shell. Returns false if the desktop has no program for that, and in a run without a
/// window.
bool openAddress(const std::string& url);
/// Sets what opens addresses instead of the desktop; null: the desktop again.
void setAddressOpener(bool (*opener)(const std::string& url));

std::string clipboard();
void setClipboard(std::string_view text);

/// Protected storage for passwords and tokens: the desktop's secret service, or memory only.
namespace credentials {
/// How many seconds to wait for the secret service. Once it has taken longer, nothing is read from it any more, and
/// changes reach it in the background.
inline double patience = 1;
enum class Answer { Found, None, Unreadable };
struct Entry {
    Answer answer = Answer::None;
    std::string value;
};
/// Reads an entry that this client has saved. Unreadable if the secret service can't be asked or is locked: the entry
/// may still be there.
Entry load(std::string_view name);
/// These return false if the secret service hasn't taken the change within `patience`; it may still do so later. A
/// locked one never does, since the player is not asked for its password: then the change holds for this run only.
bool save(std::string_view name, std::string_view value);
bool remove(std::string_view name);
/// Whether the secret service may still be working on a change. False if it has been silent for long.
bool isBusy();
/// Keeps the entries of different data folders apart: the folder's real path, with links resolved, stands before each
/// entry's name. Entries of the `usual` folder have no path.
void useFolder(const std::string& folder, const std::string& usual);
/// Keeps entries in memory only from now on. Headless runs and tests must never touch the player's key ring.
void keepInMemory();
}  // namespace credentials

}  // namespace engine
