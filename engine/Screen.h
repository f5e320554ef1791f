#pragma once
#include <string>

#include "engine/Sprite.h"

namespace engine {

/// Where the scene is drawn: a window, or a picture in memory when there is none. Feeds what fingers, mouse and
/// keyboard do into input() and the screen's size into machine().
class Screen {
public:
    struct Options {
        std::string title;
        int width = 1152, height = 2048;
        bool headless = false;
        /// The file that remembers how its player leaves the window. The first one has the shape of its screen; without
        /// a file it is as large as told.
        std::string place{};
    };
    /// False when there is nothing to draw on.
    static bool open(const Options& options);
    static void close();
    /// The window is gone for its player; what was drawn with stays.
    static void hide();
    /// Takes what happened since the last frame; false once the player closed the window.
    static bool poll();
    /// Whether the window is in front; the client sleeps while it is not visible.
    static bool visible();
    /// Its pixels to a point, which desktops measure windows in.
    static float density();
    /// Asks for a screen that is wider than high, or higher than wide.
    static void turn(bool landscape);
    /// Whether the display stays lit while nobody touches it.
    static void keepLit(bool lit);
    /// Draws the scene and shows it; does nothing when nothing visible changed.
    static void draw();
    /// The scene as a person would see it now.
    static Bitmap picture();
};

}  // namespace engine
