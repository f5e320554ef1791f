#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "core/Names.h"

namespace ZQ::Common {
class Identity;
}

/// What people say in rooms and in private travels and is logged in the same way.
namespace ZQ::Modules::Chat::line {

/// Longer texts are cut, in UTF-16 units.
constexpr std::size_t longest = 768;

/// A text may begin with its writer's language: "_lang=en_hello" is "hello".
std::string withoutLanguage(std::string text);

/// NAME="value" and a blank.
std::string attribute(const char* name, std::string_view value);
std::string attribute(const char* name, std::int64_t value);
/// The id, 0 for nobody.
std::string attribute(const char* name, const std::shared_ptr<ZQMUser>& user);

/// Support finds messages in a player's log by the marks around them.
void log(const Common::Identity& who, const std::string& element);

}  // namespace ZQ::Modules::Chat::line
