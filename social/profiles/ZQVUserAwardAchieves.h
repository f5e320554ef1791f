#pragma once
#include "social/profiles/PlayerPage.h"

class AchievesList;
class ZQVUserAwardList;

/// A player's awards: one by one, and summed up for each game.
class ZQVUserAwardAchieves : public PlayerPage {
public:
    void onAwake() override;
    void setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) override;
    void achievesTabPress() { pressTab(true); }
    void awardsTabPress() { pressTab(false); }

    engine::WeakRef<engine::Object> achievesTab, awardsTab, achievesSelection, awardsSelection;
    /// The titles of the summary's columns.
    engine::WeakRef<engine::Text> awardStatTitle, awardStatFrom;
    engine::WeakRef<AchievesList> m_achieves;
    engine::WeakRef<ZQVUserAwardList> m_awards;

private:
    void pressTab(bool achieves);
    void showTab(bool achieves);

    std::shared_ptr<ZQMUser> m_user;
};
