#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Text;
}
namespace ZQ::Modules::Navigator {
class ZQVSceneBase;
}

/// A note over the next scene: the game that the player left goes on at the next visit. It stays over the lobby and its
/// categories until it is pressed, and ends with every other scene. While a message covers it, it is hidden. Players
/// who are sent out for being away read the text below that screen's button instead.
class ResumeHint : public ZQVObject {
public:
    /// A player with too few chips to be let in again also reads how many are needed.
    static void showFor(const std::string& handle);
    void end() { retire(true); }

    engine::WeakRef<engine::Object> m_body;
    engine::WeakRef<engine::Text> m_text;

protected:
    /// Also ends the note at a logout, since somebody else may use the device next.
    void engineUpdate() override;
    void engineResized() override;

private:
    void write();

    std::string m_handle;
    bool m_isFare = false;
    engine::WeakRef<ZQ::Modules::Navigator::ZQVSceneBase> m_over;
};
