#include "game/table/LastStake.h"

#include <map>

#include "app/ZQApplication.h"
#include "session/ZQSession.h"

std::int32_t& lastStake(const std::string& machine) {
    static auto& stakes = *new std::map<std::pair<std::int32_t, std::string>, std::int32_t>;
    return stakes[{ZQApplication::app()->session()->id(), machine}];
}
