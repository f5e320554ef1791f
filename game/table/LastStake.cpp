#include "game/table/LastStake.h"

#include <map>

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "services/ZQFile.h"
#include "session/ZQSession.h"

std::int32_t& lastStake(const std::string& machine) {
    static auto& stakes = *new std::map<std::pair<std::int32_t, std::string>, std::int32_t>;
    return stakes[{ZQApplication::app()->session()->id(), machine}];
}

static std::string stakeFile(const std::string& game) {
    return fmt::format("userData/user{}/{}.stake", ZQApplication::app()->session()->id(), game);
}

std::int32_t keptStake(const std::string& game) {
    ZQFileString kept;
    return kept.load(stakeFile(game)) ? std::max(0, ZQCommon::stringToInt(kept.contentString().value_or(""))) : 0;
}

void keepStake(const std::string& game, std::int32_t stake) {
    if (stake == keptStake(game)) return;
    ZQFileString kept;
    kept.contentStringSet(std::to_string(stake));
    kept.save(stakeFile(game));
}
