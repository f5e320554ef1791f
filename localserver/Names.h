#pragma once
#include <string>
#include <string_view>

/// Rules for the names that players choose.
namespace localserver::names {

/// The name in one line, cut to the length that clients allow. Other players' clients and the club's letters show it as
/// it is.
std::string inOneLine(std::string_view name);

/// Whether the name is the club's own, "The club" or "Клуб", in any case of letters. Only the club may write under it.
bool isClubs(std::string_view name);

}  // namespace localserver::names
