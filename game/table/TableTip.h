#pragma once
#include "game/table/ZQVGameModal.h"

/// What a table has to say, for three seconds; in the middle, or as high and as large as the "TipPlace" in its layout.
class TableTip : public ZQVGameModal {
public:
    static void say(ZQ::Game::Common::ZQVGame& table, const std::string& text);
    bool givesWay() const override { return true; }
    void onShowModal() override;

    engine::Ref<engine::Object> m_body, m_there;
    engine::Ref<engine::Text> m_message;
};
