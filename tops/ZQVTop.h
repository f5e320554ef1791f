#pragma once
#include "tops/ZQVTopUsers.h"

class ZQSTop;

/// The tops to choose from and the rows of the chosen one in a single view, in up to three columns.
class ZQVTop : public ZQVTopUsers {
public:
    void onAwake() override;
    void onStart() override;
    void topOpen(const std::string& name) override;
    /// `select` also scrolls to it in the list.
    void topOpen(const std::string& name, bool select);
    void topClose() override;
    void showGame(const std::string& handle) override;

    /// The name last opened in any such view.
    static inline std::string m_lastViewedTop;
    /// Rows of the second and the third column, where there are such.
    engine::Template<ZQVTopUserCell> m_topUserCellPrefab2, m_topUserCellPrefab3;
    /// The scene whose competitions follow the open top.
    engine::WeakRef<ZQSTop> m_owner;

protected:
    std::string caption(const std::string& name) const override;
    ZQVTopUserCell* cellAt(std::size_t index) const override;

private:
    std::vector<ZQVTopUserCell*> columns() const;
};
