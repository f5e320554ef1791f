#pragma once
#include "core/Names.h"
#include "game/table/IZQVGamePlace.h"
#include "game/table/ZQVGameObject.h"

class ZQVUser;

namespace ZQ::Game::Common::Place {

/// Shows the player at a seat, with the widget for players.
class ZQVGameUser : public ZQVGameObject, public IZQVGameUser {
public:
    void setModel(const ZQMGameUserPtr& model) override;
    void onUpdate(ZQEvent& e);
    /// Called when a player was tapped: the player's own seat opens and closes the game's menu, others open a profile.
    void onUserInfo(const std::shared_ptr<ZQMUser>& user);
    void reset();
    void destroy();

    engine::WeakRef<ZQVUser> m_user;
    ZQMGameUserPtr m_model;
    engine::WeakRef<IZQVGamePlace> m_place;

private:
    void release();
};

}  // namespace ZQ::Game::Common::Place

using ZQ::Game::Common::Place::ZQVGameUser;
