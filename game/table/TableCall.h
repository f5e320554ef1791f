#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Text;
}
namespace ZQ::Game::Common {
class ZQVGame;
}

/// Calls back who looks at something else while his table waits for him, at the upper edge of whatever covers it.
class TableCall : public ZQVObject {
public:
    static TableCall* begin(ZQ::Game::Common::ZQVGame& table);

    engine::Ref<engine::Object> m_body;
    engine::Ref<engine::Text> m_text;

protected:
    void engineUpdate() override;

private:
    void stand();

    engine::Ref<ZQ::Game::Common::ZQVGame> table_;
    double next_ = 0;
};
