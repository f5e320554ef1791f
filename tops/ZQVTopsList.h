#pragma once
#include "engine/Template.h"
#include "models/OrderedMap.h"
#include "tops/IZQVTop.h"
#include "tops/ZQVTopCell.h"

namespace engine {
class ScrollView;
}

/// The tops to choose from: those of all games, and each game's. m_owner receives the one that was chosen.
class ZQVTopsList : public ZQVObject {
public:
    using ZQVObject::onCreate;
    void onCreate() override;
    void onRetire() override { m_tops.clear(); }
    /// Highlights the top `name` and opens it in the list's owner. With `select`, the list also scrolls to it.
    void topOpen(const std::string& name, bool select);
    /// The handles of the listed games that this build has.
    std::vector<std::string> games() const;
    /// The first top; empty when there is none.
    std::string defaultTop() const;
    virtual void onCellPress(ZQVTopCell& cell);
    ZQVTopCellHolder* createTopCell(const std::shared_ptr<ZQMRoom>& room);
    void SnapTo(const engine::Object& target);

    /// The name last opened in any list.
    static inline std::string m_lastViewedTop;
    engine::WeakRef<engine::Text> m_captionTop;
    engine::WeakRef<engine::ScrollView> m_topScroll;
    engine::WeakRef<engine::Object> m_topPlace;
    engine::Template<ZQVTopCellHolder> m_topCellHolderPrefab;
    engine::Template<ZQVTopCell> m_topCellPrefab;
    ZQ::Models::OrderedMap<engine::WeakRef<ZQVTopCellHolder>> m_tops;
    engine::WeakRef<IZQVTop> m_owner;
    /// m_winTop: the list begins with the richest players, and is about wins. m_rateTop: it begins with the best
    /// ratings. With neither it lists no casino games.
    bool m_winTop = false, m_rateTop = false;

protected:
    /// Adds the games that this build has, ordered by their titles: first those with a room in the lobby.
    void addGames(const std::vector<std::string>& handles);
    void engineEnabled() override { callLater(&ZQVTopsList::showChosen, 0); }

private:
    void showChosen();
    /// The cell to scroll to once the list is in view.
    engine::WeakRef<ZQVTopCellHolder> chosen_;
};
