#pragma once
#include "engine/Pointer.h"
#include "ui/ZQVObject.h"

class ChipGame;
namespace engine {
class Text;
}

/// Base of all that lies on a table with chips and follows its events: made by the table when the player enters it.
class TablePiece : public ZQVObject {
public:
    void onCreate() override;

protected:
    /// Units as they stand on chips.
    std::string money(std::int64_t units) const;
    /// A word from the table, which goes by itself.
    void say(const std::string& text);

    engine::WeakRef<ChipGame> m_chips;
};

/// The player's money, as far as the table has shown what was won.
class TableBalance : public TablePiece {
public:
    void onCreate() override;
    engine::WeakRef<engine::Text> m_txtBalance;

private:
    void onBalanceGame(ZQEvent& e);
    void onBalanceUpdate(ZQEvent& e);
};

/// A coin to bet with, or, without a number, the sign that takes chips off.
class TableCoin : public TablePiece, public engine::PointerExitHandler {
public:
    void onCreate() override;
    /// A coin that is dragged away is chosen, too.
    void pointerExit(engine::PointerEvent& event) override;
    void onChangeCoin();

    engine::WeakRef<engine::Text> m_txt;
    std::int32_t m_id = 0;
};
