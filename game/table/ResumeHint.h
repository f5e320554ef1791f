#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Text;
}
namespace ZQ::Modules::Navigator {
class ZQVSceneBase;
}

/// That a game which was left goes on at the next visit, over the scene that comes. It stays over the lobby and its
/// categories until it is pressed, and goes with every other scene. Who is sent out for being away reads it below that
/// screen's button.
class ResumeHint : public ZQVObject {
public:
    /// Who has too few chips to be let in again reads how many that takes.
    static void showFor(const std::string& handle);
    void end() { retire(true); }

    engine::WeakRef<engine::Object> m_body;
    engine::WeakRef<engine::Text> m_text;

protected:
    /// Who logs out may lend his device.
    void engineUpdate() override;
    void engineResized() override;

private:
    void write();

    std::string m_handle;
    bool m_isFare = false;
    engine::WeakRef<ZQ::Modules::Navigator::ZQVSceneBase> m_over;
};
