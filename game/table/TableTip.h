#pragma once
#include "engine/Template.h"
#include "game/table/ZQVGameModal.h"

/// What a table has to say, for three seconds; in the middle, or as high and as large as the "TipPlace" in its layout.
class TableTip : public ZQVGameModal {
public:
    static void showText(ZQ::Game::Common::ZQVGame& table, const std::string& text);
    bool givesWay() const override { return true; }
    void onShowModal() override;

    engine::WeakRef<engine::Object> m_body, m_there;
    engine::WeakRef<engine::Text> m_message;

protected:
    static void showText(ZQ::Game::Common::ZQVGame& table, const engine::Template<ZQVModal>& sheet,
                         const std::string& text, float seconds);
};

/// What a great win has brought, in the same place, as large as its words; two seconds, or until cards are dealt.
class TableWin : public TableTip {
public:
    /// Nothing where something else is open over the table.
    static void showText(ZQ::Game::Common::ZQVGame& table, std::int64_t money);
    void onShowModal() override;
};
