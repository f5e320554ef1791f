#pragma once
#include "tops/PlayerRow.h"

namespace ZQ::Models {
class ZQMTopUser;
}
using ZQ::Models::ZQMTopUser;

/// A player of a top list.
class ZQVTopUserCell : public PlayerRow {
public:
    void setItem(engine::Value item) override;
    void setUser(const std::shared_ptr<ZQMTopUser>& row);

    std::shared_ptr<ZQMTopUser> m_user;
};

class ZQVTopUserCellHolder : public ZQVScrollCellHolder {
public:
    void onSetItem(const engine::Value& item) override;

    /// The game whose ratings the view shows; 0 for the overall ones.
    std::int32_t m_gameId = 0;
};
