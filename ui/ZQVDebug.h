#pragma once
#include <deque>

#include "engine/Component.h"

namespace engine {
class Text;
}

/// The client's newest log lines over everything else, for testers. A swipe from the left edge shows them, one back to
/// it hides them, a drag near it scrolls.
class ZQVDebug : public engine::Component {
public:
    /// Writes all the texts as one line.
    static void Log(std::initializer_list<std::string_view> texts);
    static void LogString(const std::string& text);
    static void Clear();
    static void CreateInstance();
    /// A flag for code under test; the client itself never reads it. Turning it on creates the panel, which stays
    /// hidden.
    static bool debugRaycast() { return mRayDebug; }
    static void debugRaycast(bool on);
    /// A red frame around a rectangle of the screen, for one frame.
    static void DrawBounds(const engine::Rect& bounds);

    static inline std::deque<std::string> mLines;
    static inline engine::WeakRef<ZQVDebug> mInstance;
    static inline float scrollPosition = 0;
    static inline bool dolog = false, mRayDebug = false;

    engine::WeakRef<engine::Object> panel, box;
    engine::WeakRef<engine::Text> lines;

protected:
    void engineUpdate() override;

private:
    void gesture();
    void show();
    engine::Routine showOnce(engine::WeakRef<engine::Object> drawn);
    engine::Vec2 at_{0};
    bool touched_ = false;
    static inline bool changed_ = false;
};
