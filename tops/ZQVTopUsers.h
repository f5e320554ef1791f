#pragma once
#include "engine/Template.h"
#include "models/ZQMTop.h"
#include "screens/IGameBoard.h"
#include "tops/IZQVTop.h"
#include "ui/ZQVObject.h"

class ZQVTopsList;
class ZQVTopUserCell;
class ZQVTopUserCellHolder;
namespace engine {
class Image;
class Text;
}  // namespace engine

/// The best players of a top, and the own one below them when not among them.
class ZQVTopUsers : public ZQVObject, public IZQVTop, public IGameBoard {
public:
    void topOpen(const std::string& name) override { topOpen(name, false); }
    void topOpen(const std::string& name, bool select);
    virtual void topClose();
    void topReopen() {}
    void showGame(const std::string& handle) override;
    void unsignUpdate() override {}
    void onTopInfo(ZQEvent& e);
    void addUsers(const ZQMTop::Users& rows);
    void delUsers();
    void reloadData();
    ZQVTopUserCellHolder* createTopUserCell(const std::shared_ptr<ZQMTopUser>& user, int index, bool alt);

    /// The tops to choose from. The rows are by wins if its m_winTop is set, else by rating.
    engine::WeakRef<ZQVTopsList> m_list;
    engine::WeakRef<engine::Text> m_captionUsers, m_caption2;
    /// Shown in place of the rows while the top is empty or hasn't come yet.
    engine::WeakRef<engine::Text> m_nobody;
    engine::WeakRef<engine::Image> m_image;
    /// m_topUsersPlace holds the rows if the own row isn't shown below them, m_topUsersPlace1 if it is.
    engine::WeakRef<engine::Object> m_topUsersPlace, m_topUsersPlace1;
    engine::Template<ZQVTopUserCellHolder> m_topUserCellHolderPrefab;
    std::vector<engine::Template<ZQVTopUserCell>> m_topUserCellPrefab;
    engine::WeakRef<ZQVTopUserCell> m_myCell;
    std::shared_ptr<ZQMTopUser> m_my;
    std::shared_ptr<ZQMTop> m_top;
    ZQMTop::Users m_users;
    std::vector<engine::WeakRef<ZQVTopUserCellHolder>> m_userViews;

protected:
    virtual std::string caption(const std::string& name) const;
    /// The template of the row at this index.
    virtual ZQVTopUserCell* cellAt(std::size_t index) const;
    void engineEnabled() override;

private:
    static constexpr std::size_t mostRows = 50;
    bool wins() const;
    /// Whether the top's answer hasn't come yet. Even a top without players then has the own row.
    bool isEmpty() const { return !m_my && m_users.empty(); }
    /// Whether the chosen top has to be asked for.
    bool isOutdated() const;
    std::string topEvent() const;
    double ownValue() const;
    void askTop();
    void queryTop();
    void askOwn();
    void showOwn();
    void onRound(ZQEvent& e);
    void onStat(ZQEvent&) { showOwn(); }
    void onBalance(ZQEvent& e);
};
