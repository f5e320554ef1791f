#pragma once
#include "tops/IZQVTop.h"
#include "ui/ZQVSceneBase.h"

class ZQVCompetition;
class ZQVTopsList;
class ZQVTopUsers;
namespace engine {
class Selectable;
class Text;
}  // namespace engine

/// The best players: by rating and by wins, of all games or of one; and the two competitions of a game.
class ZQSTop : public ZQVSceneBase, public IZQVTop {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneClose() override;
    void OnZQSceneDestroy() override;

    /// Called when a game was chosen in the competitions' list.
    void topOpen(const std::string& name) override { createCompetition(name); }
    void createCompetition(const std::string& handle);
    void destroyCompetition();

    void topTabPress();
    void top2TabPress();
    void absoluteTabPress();
    void progressTabPress();

    engine::WeakRef<ZQVTopUsers> m_topView, m_top2View;
    engine::WeakRef<ZQVCompetition> Competition;
    engine::WeakRef<ZQVTopsList> topList, top2List, CompetitionList;
    engine::WeakRef<engine::Object> topTab, top2Tab, competitionTab;
    engine::WeakRef<engine::Object> topSelection, top2Selection, absoluteSelection, progressSelection;
    engine::WeakRef<engine::Text> topLabel, top2Label, absoluteLabel, progressLabel;
    engine::WeakRef<engine::Selectable> absoluteButton, progressButton;

private:
    void showTab(const engine::Object* page, const engine::Object* selection);
    void showCompetition(const engine::Object* selection);
    /// Opens the list at the game below this scene, or at the top that was opened last. If the list lacks that, opens
    /// its first.
    void openList(ZQVTopsList& list, IZQVTop* owner);
};
