#pragma once
#include "engine/Template.h"
#include "game/table/ZQVGameModal.h"

/// A message over the table, shown for three seconds: in the middle, or at the position and height of the layout's
/// "TipPlace".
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

/// The amount of a great win, in the same place, as wide as its text. It is shown for two seconds, or until cards are
/// dealt.
class TableWin : public TableTip {
public:
    /// Shows nothing if something else covers the table.
    static void showText(ZQ::Game::Common::ZQVGame& table, std::int64_t money);
    void onShowModal() override;
};
