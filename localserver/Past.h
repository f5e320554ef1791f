#pragma once
#include <cstdint>
#include <vector>

#include "localserver/People.h"

namespace localserver {

/// A made-up person, with all that their past depends on.
struct Regular {
    int id = 0;
    std::int64_t registered = 0;  // seconds since 1970
    int away = 0;                 // days since the last visit, rounded up
    int evenings = 0;             // evenings to which this person brings others along
    std::int64_t balance = 0;     // hundredths of a chip
};

/// Draws what these people have played with each other and alone until yesterday, the oldest evening first. Rates stay
/// 0. `now` is in seconds since 1970.
std::vector<GameDay> makePast(const std::vector<Regular>& regulars, unsigned seed, std::int64_t now);

}  // namespace localserver
