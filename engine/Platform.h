#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/Geometry.h"

namespace engine {

/// What the machine says about itself; each replaceable by a start option.
struct Machine {
    enum class Kind { Desktop, Phone };
    enum class Orientation { Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

    int width = 1152, height = 2048;  // the screen in pixels
    float dpi = 0;                    // 0: not known
    Rect safeArea;                    // in pixels; the whole screen when it has no cut-outs
    Kind kind = Kind::Desktop;
    std::string language = "en";      // two letters
    std::string system, model, id;    // as one would tell support; no id on a desktop
    std::string dataFolder;
    bool headless = false;

    Orientation orientation() const {
        return height >= width ? Orientation::Portrait : Orientation::LandscapeLeft;
    }
};
Machine& machine();

/// Opens an address outside of the client: http, https and the store's scheme only, as an argument, never by a shell.
bool openAddress(std::string_view url);

std::string clipboard();
void setClipboard(std::string_view text);

/// Protected storage for passwords and tokens: the desktop's secret service, or memory only. No call takes longer than a
/// second.
namespace credentials {
enum class Answer { Found, None, Unreadable };
struct Entry {
    Answer answer = Answer::None;
    std::string value;
};
/// Names belong to this client alone. What memory never had is Unreadable: it may stand in a store that is away.
Entry load(std::string_view name);
bool save(std::string_view name, std::string_view value);
bool remove(std::string_view name);
/// Memory from now on; headless runs and tests never touch the player's key ring.
void keepInMemory();
}  // namespace credentials

}  // namespace engine
