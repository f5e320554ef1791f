/*
 * Lists a player's latest games and sums them up per opponent, in two tabs with a dropdown each.
 * open() signs for the answer and sends the query; the first good answer fills both dropdowns and
 * then both lists. From then on a dropdown's choice builds its list anew from the history that the
 * user model holds, without asking again.
 */
#include "social/profiles/HistoryPanel.h"

#include <algorithm>

#include "app/ZQConfig.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserHistory.h"
#include "social/profiles/ZQVStatCell.h"
#include "ui/Errors.h"
#include "ui/Labels.h"
#include "ui/ZQVDropdown.h"

static const auto declaration = engine::Class<HistoryPanel>("HistoryPanel")
                                    .base<ZQVObject>()
                                    .field("historyGameTab", &HistoryPanel::historyGameTab)
                                    .field("historyAltTab", &HistoryPanel::historyAltTab)
                                    .field("historyGameSelection", &HistoryPanel::historyGameSelection)
                                    .field("historyAltSelection", &HistoryPanel::historyAltSelection)
                                    .field("historyPlace", &HistoryPanel::historyPlace)
                                    .field("historyAltPlace", &HistoryPanel::historyAltPlace)
                                    .inSomeTemplate("historyDropdown", &HistoryPanel::historyDropdown)
                                    .inSomeTemplate("historyAltDropdown", &HistoryPanel::historyAltDropdown)
                                    .field("historyEmptyLabel", &HistoryPanel::historyEmptyLabel)
                                    .field("historyAltEmptyLabel", &HistoryPanel::historyAltEmptyLabel)
                                    .field("historyPrefab", &HistoryPanel::historyPrefab)
                                    .field("historyAltPrefab", &HistoryPanel::historyAltPrefab)
                                    .operation("onHistoryChange", &HistoryPanel::onHistoryChange)
                                    .operation("onHistoryAltChange", &HistoryPanel::onHistoryAltChange)
                                    .operation("onHistoryGameTouch", &HistoryPanel::onHistoryGameTouch)
                                    .operation("onHistoryAltTouch", &HistoryPanel::onHistoryAltTouch);

void HistoryPanel::open(const std::shared_ptr<ZQMUser>& user) {
    // Until a good answer has come, each call asks again. Afterwards the panel keeps its player,
    // whichever user is passed.
    if (m_isHistory) return;
    m_user = user;
    // Signed before the query, so that the answer finds its handler.
    eventSign(user->eventHistory(), &HistoryPanel::onUserHistory);
    onHistoryGameTouch();
    for (engine::Text* label : {historyEmptyLabel.get(), historyAltEmptyLabel.get()}) showLoadingText(label);
    user->queryHistory();
}

void HistoryPanel::onUserHistory(ZQEvent& e) {
    // A failure before the data leaves m_isHistory false, so the next open() asks again. One that
    // comes later is ignored, and the lists stay as they are.
    if (e.isError()) {
        if (m_isHistory) return;
        for (engine::Text* label : {historyEmptyLabel.get(), historyAltEmptyLabel.get()})
            label->setText(errorText(e.m_error));
        return;
    }
    m_isHistory = true;
    std::vector<std::string> handles;
    for (const auto& game : games("")) {
        // Games with the same handle give one choice, in order of first appearance.
        const std::string handle = ZQConfig::handle(game->m_gameId);
        if (std::find(handles.begin(), handles.end(), handle) == handles.end()) handles.push_back(handle);
    }
    onHistoryChange(choice_.fill(historyDropdown, handles));
    onHistoryAltChange(choice_.fill(historyAltDropdown, handles));
}

// Gives an empty list when there is no user, no history under key 0, or a null one; otherwise the
// wanted games in the model's order.
std::vector<std::shared_ptr<ZQMUserGame>> HistoryPanel::games(const std::string& handle) const {
    std::vector<std::shared_ptr<ZQMUserGame>> found;
    if (!m_user) return found;
    const auto all = m_user->m_historyList().find(0);
    if (all == m_user->m_historyList().end() || !all->second) return found;
    for (const auto& game : all->second->m_games)
        if (isWanted(game->m_gameId, handle)) found.push_back(game);
    return found;
}

void HistoryPanel::onHistoryChange(std::int32_t option) {
    RecordRows rows(*historyPlace);
    for (const auto& game : games(choice_.handle(option)))
        if (auto* row = rows.add(historyPrefab)) row->setHistory(game, rows.count());
    // Any row empties the label, which may still hold the loading text or an error.
    historyEmptyLabel->setText(rows.count() ? "" : localizable("profile.nohistory"));
}

void HistoryPanel::onHistoryAltChange(std::int32_t option) {
    std::vector<std::shared_ptr<ZQMUserHistoryAlt>> partners;
    for (const auto& game : games(choice_.handle(option))) {
        for (const auto& user : game->m_users) {
            if (!user || user->m_id() == m_user->m_id()) continue;
            // Opponents are matched by object, not by id. A new one goes to the end, and found
            // takes the returned iterator because insertion can invalidate the old one.
            auto found = std::find_if(partners.begin(), partners.end(),
                                      [&](const auto& partner) { return partner->m_user.get() == user.get(); });
            if (found == partners.end()) found = partners.insert(found, ZQMUserHistoryAlt::zqHistory(user));
            auto& sum = **found;
            // Every result other than a win or a draw counts as lost.
            ++(game->m_result == ZQMUserHistoryAlt::resultWin    ? sum.m_win
               : game->m_result == ZQMUserHistoryAlt::resultDraw ? sum.m_draw
                                                                 : sum.m_lose);
            // The game's whole balance goes to each opponent in it: winning 300 on a bet of 100
            // against two players adds 200 to both sums.
            sum.m_profit += static_cast<double>(game->m_win - game->m_bet);
            sum.m_rate += game->m_rate_after - game->m_rate_before;
        }
    }
    // Stable, so partners that compare equal stay in the order in which the games first name them.
    std::stable_sort(partners.begin(), partners.end(),
                     [](const auto& a, const auto& b) { return ZQMUserHistoryAlt::Compare(*a, *b) < 0; });
    RecordRows rows(*historyAltPlace);
    for (const auto& partner : partners)
        if (auto* row = rows.add(historyAltPrefab)) row->setStat(partner, rows.count());
    historyAltEmptyLabel->setText(rows.count() ? "" : localizable("profile.nohistory"));
}

// Only switches visibility, without building rows, so each tab keeps its own choice.
void HistoryPanel::showGames(bool games) {
    historyGameTab->setActive(games);
    historyGameSelection->setActive(games);
    historyAltTab->setActive(!games);
    historyAltSelection->setActive(!games);
}
