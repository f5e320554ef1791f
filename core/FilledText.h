#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

namespace ZQ::Common {

/// What stands in a text for what is only known later, "#win#", and its value.
using TextMarks = std::initializer_list<std::pair<std::string_view, std::string>>;

/// The text of a key in the player's language, its marks filled in wherever they stand.
std::string filledText(std::string_view key, TextMarks marks);

}  // namespace ZQ::Common

using ZQ::Common::filledText;
