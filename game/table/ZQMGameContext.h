#pragma once
#include <map>

#include "core/Names.h"
#include "game/table/ZQMGameObject.h"

namespace ZQ::Game::Common {

/// The data of a table as the server sends them to a player who enters. Each game derives its own class, which reads
/// that game's part of the tree in doLoad().
class ZQMGameContext : public ZQMGameObject {
public:
    virtual void load(const std::shared_ptr<ZQMTable>& table, const ZQDataPtr& data);
    virtual void doLoad(const std::shared_ptr<ZQMTable>& table, const ZQDataPtr& data) {}

    ZQDataPtr m_data;
    std::shared_ptr<ZQMTable> m_table;
    /// The server's data on the players, by the numbers of their seats.
    std::map<std::int32_t, ZQDataPtr> m_dataUsers;
    ZQDataPtr m_dataGame;

protected:
    virtual void loadUser(const ZQDataPtr& user);
};

/// At a casino table one player may hold several seats, each with data of its own.
class ZQMCasinoGameContext : public ZQMGameContext {
protected:
    void loadUser(const ZQDataPtr& user) override;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQMCasinoGameContext;
using ZQ::Game::Common::ZQMGameContext;
