#pragma once
#include <map>

#include "core/Names.h"
#include "game/table/ZQMGameObject.h"

namespace ZQ::Game::Common {

/// The table as the server hands it over to whoever comes to it. Each game derives its own, which picks that game's
/// part out of the tree in doLoad().
class ZQMGameContext : public ZQMGameObject {
public:
    virtual void load(const std::shared_ptr<ZQMTable>& table, const ZQDataPtr& data);
    virtual void doLoad(const std::shared_ptr<ZQMTable>& table, const ZQDataPtr& data) {}

    ZQDataPtr m_data;
    std::shared_ptr<ZQMTable> m_table;
    /// What was said of the people, by their seats' numbers.
    std::map<std::int32_t, ZQDataPtr> m_dataUsers;
    ZQDataPtr m_dataGame;

protected:
    virtual void loadUser(const ZQDataPtr& user);
};

/// At a casino table one player may hold several seats, each with a part of its own.
class ZQMCasinoGameContext : public ZQMGameContext {
protected:
    void loadUser(const ZQDataPtr& user) override;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQMCasinoGameContext;
using ZQ::Game::Common::ZQMGameContext;
