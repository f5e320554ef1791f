/*
 * Declares the link between a seat, the user who sits there and the view that shows them.
 */
#pragma once
#include "core/Names.h"
#include "engine/WeakRef.h"
#include "game/table/Names.h"
#include "game/table/ZQMGameObject.h"

namespace ZQ::Game::Common {

/// The player at a seat of the table.
class ZQMGameUser : public ZQMGameObject, public std::enable_shared_from_this<ZQMGameUser> {
public:
    ZQMGameUser() = default;
    explicit ZQMGameUser(std::int32_t uid);

    void setUser(std::shared_ptr<ZQMUser> user);
    std::int32_t gameId() const;
    void setView(IZQVGameUser* view);
    IZQVGameUser* view() const { return m_view; }
    bool create() override { return onCreate(); }
    /// Leaves the seat empty.
    void destroy() override;

    // Replace it through setUser(), which keeps m_id in step.
    std::shared_ptr<ZQMUser> m_user;
    // Weak, since the seat owns this object through its own m_user; takeUser() sets it.
    engine::WeakRef<ZQMGamePlace> m_place;
    engine::WeakRef<IZQVGameUser> m_view;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQMGameUser;
