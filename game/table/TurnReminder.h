#pragma once
#include <vector>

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
    /// Leads back to the table.
    void goBack();

    engine::WeakRef<ZQ::Game::Common::ZQVGame> table_;
    /// Ids of the scene and modals that covered the table at a press during a wait. Empty if no press waits.
    std::vector<std::int32_t> pressedOver_;
    double next_ = 0;
};
