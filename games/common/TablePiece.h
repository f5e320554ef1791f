#pragma once
#include "engine/Pointer.h"
#include "ui/ZQVObject.h"

class ChipGame;
namespace engine {
class Text;
}

/// Base of everything that lies on a table with chips and follows its events. The table calls create() when the player
/// enters it.
class TablePiece : public ZQVObject {
public:
    void onCreate() override;

protected:
    /// The value of units, as it is written on chips.
    std::string money(std::int64_t units) const;
    /// Shows a tip over the table, which closes by itself.
    void say(const std::string& text);

    engine::WeakRef<ChipGame> m_chips;
};

/// The player's balance, without wins that the table hasn't shown yet.
class TableBalance : public TablePiece {
public:
    void onCreate() override;
    engine::WeakRef<engine::Text> m_txtBalance;

private:
    void onBalanceGame(ZQEvent& e);
    void onBalanceUpdate(ZQEvent& e);
    void onRoundAsked(ZQEvent& e);
};

/// A coin to bet with. The number 0 stands for the button that takes chips off.
class TableCoin : public TablePiece, public engine::PointerExitHandler {
public:
    void onCreate() override;
    /// A coin that is dragged away is chosen, too.
    void pointerExit(engine::PointerEvent& event) override;
    void onChangeCoin();

    engine::WeakRef<engine::Text> m_txt;
    std::int32_t m_id = 0;
};
