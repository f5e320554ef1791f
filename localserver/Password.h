#pragma once
#include <string>

/// Passwords that people typed are kept as something from which nobody can tell them.
namespace localserver::password {

std::string hide(const std::string& typed);
bool matches(const std::string& hidden, const std::string& typed);
/// One that nobody can guess.
std::string make();
/// Letters and digits that nobody can guess.
std::string word(std::size_t length);

}  // namespace localserver::password
