#pragma once
#include <string>
#include <string_view>

/// Rules for the names that players choose.
namespace localserver::names {

/// The name in one line, cut to the length that clients allow. Other players' clients and the club's letters show it as
/// it is.
std::string inOneLine(std::string_view name);

/// Whether a name could be taken for the club's own, "The club" or "Клуб", under which only the club may write. Names
/// that only contain the word, such as "Fight club", are free.
bool isClubs(std::string_view name);

}  // namespace localserver::names
