#pragma once
#include <string>
#include <string_view>

namespace ZQ::Models {

/// How a rule's value reads in words: by the first case that fits it, else by `other`.
///
/// The texts of these tables are keys when they have a dot or an underscore, and stand for themselves otherwise. A key
/// that begins with a dot belongs to the section one asks with. "=" is the value itself.
struct Wording {
    /// Count: no less than 0. Sign: "-" or "+". First: up to the first comma.
    enum Read { Text, Number, Count, Sign, Flag, First };
    struct Case {
        std::string_view value, text;
    };

    Read read = Text;
    Case cases[5] = {};
    std::string_view other = {};

    std::string of(std::string_view value, std::string_view section) const;
    /// A single text of such a table.
    static std::string say(std::string_view text, std::string_view section, std::string_view value = {});
};

constexpr Wording asItIs{Wording::Text, {}, "="};

}  // namespace ZQ::Models
