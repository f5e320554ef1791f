#pragma once
#include <string>
#include <string_view>

namespace ZQ::Models {

/// The words for the value of a rule: those of the first case that fits, else `other`.
///
/// Texts in these tables are keys if they contain a dot or an underscore, else they are the words themselves. A key
/// that begins with a dot belongs to the `section` that the caller names. "=" stands for the value.
struct Wording {
    /// How the value is read. Count: a number, at least 0. Sign: "-" or "+". First: the part before the first comma.
    enum Read { Text, Number, Count, Sign, Flag, First };
    struct Case {
        std::string_view value, text;
    };

    Read read = Text;
    Case cases[5] = {};
    std::string_view other = {};

    std::string of(std::string_view value, std::string_view section) const;
    /// The words for a single text of such a table.
    static std::string say(std::string_view text, std::string_view section, std::string_view value = {});
};

constexpr Wording asItIs{Wording::Text, {}, "="};

}  // namespace ZQ::Models
