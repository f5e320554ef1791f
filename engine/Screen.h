#pragma once
#include <string>

#include "engine/Sprite.h"

namespace engine {

/// Where the scene is drawn: a window, or an image in memory in a run without one. Passes what fingers, mouse and
/// keyboard do to input(), and the screen's size to deviceInfo().
class Screen {
public:
    struct Options {
        std::string title;
        int width = 1152, height = 2048;
        bool headless = false;
        /// The file that keeps the window's size between two starts. If there is none yet, the window gets the shape of
        /// its screen. If this is empty, nothing is kept and the window has the size above.
        std::string sizeFile{};
    };
    /// Returns false if there is nothing to draw on.
    static bool open(const Options& options);
    static void close();
    /// Hides the window; its textures stay.
    static void hide();
    /// Passes on what happened since the last frame. Returns false once the player has closed the window.
    static bool poll();
    /// Whether the window is open and neither minimised nor hidden; other windows may cover it. Always true in a run
    /// without a window.
    static bool visible();
    /// Pixels for each point, the unit in which desktops measure windows.
    static float density();
    /// Asks the desktop for a window that is wider than high, or higher than wide.
    static void turn(bool landscape);
    /// Sets whether the display stays lit while nobody touches it.
    static void keepLit(bool lit);
    /// Draws the scene and shows it. Does nothing if nothing visible has changed, or without a window.
    static void draw();
    /// The scene as a player would see it now.
    static Bitmap picture();
};

}  // namespace engine
