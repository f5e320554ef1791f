#pragma once
#include <cstdint>
#include <vector>

#include "localserver/People.h"

namespace localserver {

/// One of the made-up people, as far as their past depends on it.
struct Regular {
    int id = 0;
    std::int64_t registered = 0;  // seconds since 1970
    int away = 0;                 // days since the last visit
    int evenings = 0;             // to which this person brings others along
    std::int64_t balance = 0;     // hundredths of a chip
};

/// What these people have played with each other, and alone, until yesterday: the oldest first, without rates. `now` is
/// in seconds since 1970.
std::vector<GameDay> makePast(const std::vector<Regular>& regulars, unsigned seed, std::int64_t now);

}  // namespace localserver
