#pragma once
#include <string>

/// Passwords. Those that players typed are stored as salted hashes; others are drawn here.
namespace localserver::password {

std::string hide(const std::string& typed);
bool matches(const std::string& hidden, const std::string& typed);
/// A new password that nobody can guess.
std::string make();
/// Letters and digits that nobody can guess.
std::string word(std::size_t length);

}  // namespace localserver::password
