/*
 * Fills two lists of a player's results, one by game and one by opponent, each narrowed by its own
 * drop-down. open() subscribes to the user's two events and sends both queries; came() waits until
 * both answers are in, then fills the drop-downs and calls the two change handlers, which build
 * the rows. Those handlers are also registered as operations, so a new option rebuilds its list
 * from data already held. GameChoice turns option numbers into game handles, so it must be filled
 * before an option means a single game.
 */
#include "social/profiles/StatPanel.h"

#include <algorithm>

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserGameStat.h"
#include "models/ZQMUserStat.h"
#include "screens/ZQVNavigator.h"
#include "social/profiles/ZQVStatCell.h"
#include "tops/TopLook.h"
#include "ui/Errors.h"
#include "ui/Labels.h"
#include "ui/ZQVDropdown.h"

// The drop-downs exist in some templates only, so their references can be null; GameChoice::fill()
// allows for that.
static const auto declaration = engine::Class<StatPanel>("StatPanel")
                                    .base<ZQVObject>()
                                    .field("statGameTab", &StatPanel::statGameTab)
                                    .field("gameStatTab", &StatPanel::gameStatTab)
                                    .field("statGameSelection", &StatPanel::statGameSelection)
                                    .field("gameStatSelection", &StatPanel::gameStatSelection)
                                    .field("statPlace", &StatPanel::statPlace)
                                    .field("gameStatPlace", &StatPanel::gameStatPlace)
                                    .field("emptyLabel", &StatPanel::emptyLabel)
                                    .inSomeTemplate("statDropdown", &StatPanel::statDropdown)
                                    .inSomeTemplate("gameStatDropdown", &StatPanel::gameStatDropdown)
                                    .field("statPrefab", &StatPanel::statPrefab)
                                    .field("gameStatPrefab", &StatPanel::gameStatPrefab)
                                    .operation("onStatChange", &StatPanel::onStatChange)
                                    .operation("onGameStatChange", &StatPanel::onGameStatChange)
                                    .operation("onStatGameTouch", &StatPanel::onStatGameTouch)
                                    .operation("onGameStatTouch", &StatPanel::onGameStatTouch);

std::int32_t GameChoice::fill(ZQVDropdown* chooser, std::vector<std::string> handles) {
    handles_ = std::move(handles);
    if (!chooser) return 0;
    std::vector<engine::Dropdown::Option> options{{ZQLocalizator::text("profile.history_all"), TopLook::icon("all")}};
    for (const auto& handle : handles_) options.push_back({TopLook::title(handle), TopLook::icon(handle)});
    const auto found = std::find(handles_.begin(), handles_.end(), ZQApplication::app()->navigator()->isGameRoom());
    chooser->setOptions(std::move(options));
    chooser->setInteractable(true);
    // Option 0 is "all games", so entry i of the list is option i + 1: if the second handle is
    // being played, found - begin() is 1 and the value is 2.
    chooser->setValue(found == handles_.end() ? 0 : static_cast<int>(found - handles_.begin()) + 1);
    chooser->showValue();
    return chooser->value();
}

std::string GameChoice::handle(std::int32_t option) const {
    // An option outside 1 to the size of the list gives the empty handle, which isWanted() takes
    // as all games.
    return option < 1 || option > static_cast<std::int32_t>(handles_.size()) ? "" : handles_[option - 1];
}

bool isWanted(std::int32_t gameId, const std::string& handle) {
    return handle.empty() ? ZQConfig::isGameSupportedByTarget(gameId, ZQApplication::app()->targetName())
                          : ZQConfig::gameId(handle) == gameId;
}

void StatPanel::open(const std::shared_ptr<ZQMUser>& user) {
    // After the lists have been filled once, a further call changes nothing, not even m_user.
    // Before that, each call starts over and asks again.
    if (m_isStat) return;
    m_user = user;
    eventSign(user->eventStat(), &StatPanel::onUserStat);
    eventSign(user->eventGameStat(), &StatPanel::onUserGameStat);
    // Cleared before the queries, so that both answers must come anew before the lists are filled.
    come_ = {};
    onStatGameTouch();
    showLoadingText(emptyLabel);
    user->queryStat();
    user->queryGameStat();
}

void StatPanel::onUserStat(ZQEvent& e) {
    // Later answers of this kind are dropped once the lists are filled. onUserGameStat() has no
    // such test, so a later answer about opponents rebuilds both lists.
    if (!m_isStat) came(e, Games);
}

void StatPanel::onUserGameStat(ZQEvent& e) {
    came(e, Opponents);
}

/// Fills the lists when both answers have come, in any order.
void StatPanel::came(const ZQEvent& e, Part part) {
    // An error replaces the loading text only while the lists are empty; afterwards the rows stay
    // as they are. The part that failed isn't marked as come, so the lists go on waiting for it.
    if (e.isError()) return m_isStat ? void() : engine::setText(emptyLabel, errorText(e.m_error));
    come_.set(part);
    if (!come_.all()) return;
    m_isStat = true;
    engine::setText(emptyLabel, "");
    std::vector<std::string> played, contested;
    for (const std::int32_t game : games()) {
        if (!isWanted(game, "")) continue;
        played.push_back(ZQConfig::handle(game));
        const auto& all = m_user->gameStats(0);
        // The second drop-down offers a game only if at least one opponent's record contains it.
        if (std::any_of(all.begin(), all.end(), [&](const auto& stat) { return stat->m_games.contains(game); }))
            contested.push_back(played.back());
    }
    // The handlers are called directly with the option that fill() returns, so the rows appear
    // even in a template without drop-downs, where it is 0.
    onStatChange(stat_.fill(statDropdown, std::move(played)));
    onGameStatChange(gameStat_.fill(gameStatDropdown, std::move(contested)));
}

/// The games played most go first. Among equals, those that the client lacks stand last.
std::vector<std::int32_t> StatPanel::games() const {
    std::vector<std::tuple<std::int32_t, bool, std::int32_t>> played;
    // The total is negated so that an ascending sort puts the largest first: 3 wins, 1 draw and 2
    // losses give -6, which goes before -5. A game without a record gets 1 and so follows even
    // those with a total of 0. Remaining ties go by id.
    for (const auto& [id, stat] : m_user->m_statList())
        played.emplace_back(stat ? -stat->m_win - stat->m_draw - stat->m_lose : 1,
                            !ZQConfig::isIncludedGame(ZQConfig::handle(id)), id);
    std::sort(played.begin(), played.end());
    std::vector<std::int32_t> ids;
    for (const auto& [count, missing, id] : played) ids.push_back(id);
    return ids;
}

void StatPanel::onStatChange(std::int32_t option) {
    if (!m_user) return;
    RecordRows rows(*statPlace);
    for (const std::int32_t game : games())
        if (isWanted(game, stat_.handle(option)))
            if (auto* row = rows.add(statPrefab)) row->setStat(m_user->stat(game), rows.count());
}

void StatPanel::onGameStatChange(std::int32_t option) {
    if (!m_user) return;
    const std::int32_t game = ZQConfig::gameId(gameStat_.handle(option));
    RecordRows rows(*gameStatPlace);
    // When game is 0, the test below is skipped and every record gets a row.
    for (const auto& stat : m_user->gameStats(game))
        if (!game || stat->m_games.contains(game))
            if (auto* row = rows.add(gameStatPrefab)) row->setStat(stat, rows.count(), game);
}

void StatPanel::showGames(bool games) {
    statGameTab->setActive(games);
    statGameSelection->setActive(games);
    gameStatTab->setActive(!games);
    gameStatSelection->setActive(!games);
}
