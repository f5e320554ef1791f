#pragma once
#include <optional>
#include <string>

#include "core/Names.h"
#include "models/ZQMConvention.h"

namespace engine {
class Image;
class Object;
class Text;
}  // namespace engine

/// Texts and buttons for a table that are the same wherever it is shown.
class TableLook {
public:
    using Rows = ZQMConvention::Rows;

    TableLook() = delete;

    /// The status that the table asks for. "1" is open to everybody, and so is a status without a look of its own.
    static std::string level(const ZQMTable& table);
    static bool isOrdinary(const ZQMTable& table);
    /// Whether the player has a seat there. A player who left in the middle of a hand keeps it until the hand is paid,
    /// and comes back to it without another bet.
    static bool hasSeat(const ZQMTable& table);
    /// Whether the player has a seat, or there is a free one and they have enough for the bet.
    static bool canPlay(const ZQMTable& table);
    /// The key of the text on the button to play. If the player can't, the text says what is missing; not while they
    /// sit at a table.
    static const char* lockedKey(const ZQMTable& table);
    static std::string bet(const ZQMTable& table);
    static std::string time(const ZQMTable& table);

    /// The name of the table's status, and what the player gains by their own status.
    struct Bonus {
        std::string status, percent;
    };
    static std::optional<Bonus> bonus(const Rows& rules);
    static void showBadge(engine::Image* badge, const ZQMTable& table);
    static constexpr const char* noBonus = "+0/0%";

    /// The buttons to watch and to play: open, behind a password, or closed. Any may be null.
    struct Buttons {
        engine::Object *watch, *watchPass, *watchLock, *join, *joinPass, *joinLock;
    };
    /// Shows one button to watch and one to play: closed ones while the player is at a table, none if `table` is null.
    static void showButtons(const Buttons& buttons, const ZQMTable* table);
};
