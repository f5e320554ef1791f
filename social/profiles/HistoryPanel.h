/*
 * Declares a panel whose parts come in pairs, one for single games and one for totals per
 * opponent, both drawn from one user's history.
 */
#pragma once
#include "social/profiles/StatPanel.h"

class ZQVHistoryAltCell;
class ZQVHistoryCell;
namespace ZQ::Models {
class ZQMUserGame;
}

/// A player's latest games, one by one, and their totals against each opponent.
class HistoryPanel : public ZQVObject {
public:
    /// Asks the server until the data has come once.
    void open(const std::shared_ptr<ZQMUser>& user);
    // choice_ turns the dropdown's option into the handle that games() filters by.
    void onHistoryChange(std::int32_t option);
    void onHistoryAltChange(std::int32_t option);
    void onHistoryGameTouch() { showGames(true); }
    void onHistoryAltTouch() { showGames(false); }

    engine::WeakRef<engine::Object> historyGameTab, historyAltTab, historyGameSelection, historyAltSelection;
    engine::WeakRef<engine::Object> historyPlace, historyAltPlace;
    engine::WeakRef<ZQVDropdown> historyDropdown, historyAltDropdown;
    engine::WeakRef<engine::Text> historyEmptyLabel, historyAltEmptyLabel;
    std::vector<engine::Template<ZQVHistoryCell>> historyPrefab;
    std::vector<engine::Template<ZQVHistoryAltCell>> historyAltPrefab;

private:
    void showGames(bool games);
    void onUserHistory(ZQEvent& e);
    std::vector<std::shared_ptr<ZQ::Models::ZQMUserGame>> games(const std::string& handle) const;

    std::shared_ptr<ZQMUser> m_user;
    // Set by the first good answer and never reset; it ends further queries by open() and keeps
    // later errors off the labels.
    bool m_isHistory = false;
    GameChoice choice_;
};
