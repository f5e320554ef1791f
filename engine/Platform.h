#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"

namespace engine {

/// What the machine says about itself; each replaceable by a start option.
struct DeviceInfo {
    enum class Kind { Desktop, Phone };
    enum class Orientation { Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

    int width = 1152, height = 2048;  // the screen in pixels
    float dpi = 0;                    // 0: not known
    Rect safeArea;                    // in pixels; the whole screen when it has no cut-outs
    std::vector<Rect> cutouts;        // what the display lacks, in pixels
    Kind kind = Kind::Desktop;
    std::string language = "en";  // two letters
    std::string family, system;   // "Linux", and its name and version as one would tell support
    std::string model, name, id;  // of the machine; no id on a desktop
    std::string processor;
    int cores = 0, megahertz = 0, memory = 0;  // memory in MB
    // Known once a screen is open; the numbers are 0, and the memory in MB, too, where the system doesn't tell.
    std::string graphics, graphicsMaker;
    int graphicsId = 0, graphicsMakerId = 0, graphicsMemory = 0;
    std::string dataFolder;  // useDataFolder() sets it
    bool headless = false;

    Orientation orientation() const { return height >= width ? Orientation::Portrait : Orientation::LandscapeLeft; }
};
DeviceInfo& deviceInfo();

/// Makes the folder when it is missing, for its owner alone, and keeps the client's files there from now on.
bool useDataFolder(const std::string& path);
/// Where the desktop wants a program's files.
std::string standardDataFolder(std::string_view program);

/// A client that still finishes behind its closed window has the data folder until then: the next one waits for it.
class DataFolderHold {
public:
    DataFolderHold();
    ~DataFolderHold();
    DataFolderHold(const DataFolderHold&) = delete;

private:
    const int file_;
};
bool isDataFolderHeld();

/// Writes a file, and its folder when that is missing. It is written beside the old one and then put in its place, so
/// that a failed write leaves the old one whole. One that can be had again need not outlive a power cut: then nobody
/// waits for the disk.
bool writeFile(const std::string& path, std::string_view content, bool lasting = true);

/// Opens an address outside of the client: http, https and the store's scheme only, as an argument, never by a shell.
/// Without a window nothing opens.
bool openAddress(const std::string& url);
/// The desktop has found nothing to open the last one with. It takes a moment to say so.
bool isAddressRefused();
/// Who opens them instead of the desktop; null: the desktop again.
void setAddressOpener(bool (*opener)(const std::string& url));

std::string clipboard();
void setClipboard(std::string_view text);

/// Protected storage for passwords and tokens: the desktop's secret service, or memory only.
namespace credentials {
/// Seconds until the secret service counts as silent; then it is asked no more.
inline double patience = 1;
enum class Answer { Found, None, Unreadable };
struct Entry {
    Answer answer = Answer::None;
    std::string value;
};
/// Names belong to this client alone. What memory never had is Unreadable: it may stand in a store that is away.
Entry load(std::string_view name);
/// These two are false when the secret service did not follow, which a locked one never does: the player is not asked
/// for its password. What they said holds for this run only.
bool save(std::string_view name, std::string_view value);
bool remove(std::string_view name);
/// The players of each data folder have entries of their own, also when a link leads to it. Those of the usual folder
/// don't name it.
void useFolder(const std::string& folder, const std::string& usual);
/// Memory from now on; headless runs and tests never touch the player's key ring.
void keepInMemory();
}  // namespace credentials

}  // namespace engine
