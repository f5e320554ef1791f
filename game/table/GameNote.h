#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Text;
}

/// That a game which was left goes on at the next visit, over the scene that comes. Goes by itself.
class GameNote : public ZQVObject {
public:
    /// Who has too few chips to be let in again reads how many that takes.
    static void waits(const std::string& handle);

    engine::Ref<engine::Text> m_text;

protected:
    /// Whoever sits down at the next game needs the place where it stands, and who logs out may lend his device.
    void engineUpdate() override;

private:
    void end() { retire(true); }

    bool m_left = false;
};
