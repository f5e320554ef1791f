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

/// What is said of a table, and offered at it, in the same way wherever it is shown.
class TableLook {
public:
    using Rows = ZQMConvention::Rows;

    TableLook() = delete;

    /// The status that it asks for; "1" is open to everybody, and so is one without a look of its own.
    static std::string level(const ZQMTable& table);
    static bool isOrdinary(const ZQMTable& table);
    /// Who left in the middle of a hand keeps his seat until it is paid, and comes back to it without another bet.
    static bool hasSeat(const ZQMTable& table);
    /// The player has a seat, or there is a free one and he has the bet.
    static bool canPlay(const ZQMTable& table);
    /// What is written where he can't: what is missing. While he sits at a table nothing is.
    static const char* lockedKey(const ZQMTable& table);
    static std::string bet(const ZQMTable& table);
    static std::string time(const ZQMTable& table);

    /// The name of the table's status and what the player gains by the own one.
    struct Bonus {
        std::string status, percent;
    };
    static std::optional<Bonus> bonus(const Rows& rules);
    static void showBadge(engine::Image* badge, const ZQMTable& table);
    static constexpr const char* noBonus = "+0/0%";

    /// To watch and to play: open, behind a password, or closed. Any may be missing.
    struct Buttons {
        engine::Object *watch, *watchPass, *watchLock, *join, *joinPass, *joinLock;
    };
    /// None without a table; all closed while the player sits at one.
    static void showButtons(const Buttons& buttons, const ZQMTable* table);
};
