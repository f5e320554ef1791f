/*
 * Keeps one small text file for each user and game, with the stake as a decimal number.
 */
#include "game/table/LastStake.h"

#include <fmt/format.h>
#include <algorithm>

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "services/ZQFile.h"
#include "session/ZQSession.h"

static std::string stakeFile(const std::string& game) {
    return fmt::format("userData/user{}/{}.stake", ZQApplication::app()->session()->id(), game);
}

std::int32_t keptStake(const std::string& game) {
    ZQFileString kept;
    // A file that can't be loaded and a negative number both give 0.
    return kept.load(stakeFile(game)) ? std::max(0, ZQCommon::stringToInt(kept.contentString().value_or(""))) : 0;
}

void keepStake(const std::string& game, std::int32_t stake) {
    // Saves a write if nothing has changed; 0 without a file creates none.
    if (stake == keptStake(game)) return;
    ZQFileString kept;
    kept.contentStringSet(std::to_string(stake));
    kept.save(stakeFile(game));
}
