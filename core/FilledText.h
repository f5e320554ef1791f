#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

namespace ZQ::Common {

/// Marks in a text that are replaced by values, such as "#win#".
using TextMarks = std::initializer_list<std::pair<std::string_view, std::string>>;

/// Returns the text of a key in the player's language, with all its marks replaced.
std::string filledText(std::string_view key, TextMarks marks);

}  // namespace ZQ::Common

using ZQ::Common::filledText;
