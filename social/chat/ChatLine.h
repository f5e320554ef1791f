#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "core/Names.h"

namespace ZQ::Common {
class Identity;
}

/// The common rules of messages in chat rooms and in private: their length, their language mark and the log.
namespace ZQ::Modules::Chat::line {

/// The length to which longer texts are cut, in UTF-16 units.
constexpr std::size_t longest = 768;

/// A text may begin with its writer's language: "_lang=en_hello" is "hello".
std::string withoutLanguage(std::string text);

/// Returns NAME="value" and a space.
std::string attribute(const char* name, std::string_view value);
std::string attribute(const char* name, std::int64_t value);
/// The user's id; 0 if `user` is null.
std::string attribute(const char* name, const std::shared_ptr<ZQMUser>& user);

/// Logs the element between two marks, by which support finds messages in a player's log.
void log(const Common::Identity& who, const std::string& element);

}  // namespace ZQ::Modules::Chat::line
