#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Text;
}
namespace ZQ::Game::Common {
class ZQVGame;
}

/// Calls back who looks at something else while his table waits for him, at the upper edge of whatever covers it.
class TurnReminder : public ZQVObject {
public:
    static TurnReminder* begin(ZQ::Game::Common::ZQVGame& table);

    engine::WeakRef<engine::Object> m_body;
    engine::WeakRef<engine::Text> m_text;

protected:
    void engineUpdate() override;

private:
    void stand();

    engine::WeakRef<ZQ::Game::Common::ZQVGame> table_;
    double next_ = 0;
};
