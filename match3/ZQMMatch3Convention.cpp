/*
 * Sets up a table with one seat, a bet of 100 and one speed, and saves fixed extra attributes on
 * top of those from the base class.
 */
#include "match3/ZQMMatch3Convention.h"

#include "core/ZQData.h"
#include "core/ZQLocalizator.h"

namespace ZQ::Game::Match3 {

ZQMMatch3Convention::ZQMMatch3Convention(std::string name) : ZQMGameConvention(std::move(name)) {
    m_placesList = {1};
    m_betsList = {100};
    m_timesList = {ZQLocalizator::text("game.game_speed_normal")};
    // The lists are filled before useDefault() runs.
    m_timeTurnList = m_timeGameList = {0};
    useDefault();
}

ZQDataPtr ZQMMatch3Convention::saveConvention() const {
    ZQDataPtr data = ZQMGameConvention::saveConvention();
    data->attrAdd("swapsides", 1);
    data->attrAdd("insurance", 0);
    data->attrAdd("team_size", 1);
    data->attrAdd("teams", "");
    return data;
}

}  // namespace ZQ::Game::Match3
