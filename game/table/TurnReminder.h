#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Text;
}
namespace ZQ::Game::Common {
class ZQVGame;
}

/// Tells the player that the table waits for them, at the upper edge of whatever covers it. A press there leads back to
/// the table.
class TurnReminder : public ZQVObject {
public:
    static TurnReminder* begin(ZQ::Game::Common::ZQVGame& table);
    void press();

    engine::WeakRef<engine::Object> m_body, m_plate;
    engine::WeakRef<engine::Text> m_text;

protected:
    void engineUpdate() override;

private:
    engine::WeakRef<ZQ::Game::Common::ZQVGame> table_;
    double next_ = 0;
};
