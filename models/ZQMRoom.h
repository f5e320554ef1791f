#pragma once
#include <map>
#include <vector>

#include "core/Names.h"
#include "core/ZQMObject.h"
#include "engine/Value.h"

namespace ZQ::Models {

/// A room of the lobby: the tables of one game, and what a table of this game can be played for. Its path is
/// "/game/room".
class ZQMRoom : public ZQMObject {
public:
    static std::shared_ptr<ZQMRoom> zqRoom() { return std::make_shared<ZQMRoom>(); }
    ZQMRoom() = default;
    ZQMRoom(std::int32_t id, std::string handle);
    explicit ZQMRoom(std::string_view path);

    void updatePath();
    /// Reads "/game/room" or "game.room". Anything else changes nothing.
    void setPath(std::string_view path);
    void updateName();
    void updateConventionParameters();
    /// The path with another separator. With ".", it is the key under which the server counts the room's players. For a
    /// room without a number, it is the game alone.
    std::string path(std::string_view separator) const;
    bool isServer() const;

    void updateTableModelsByData(const ZQDataPtr& tables);
    std::shared_ptr<ZQMTable> updateTableModelByData(const ZQDataPtr& table, bool& placesFreeChanged);
    void clean() { m_tables.clear(); }
    /// Compares the names of the games.
    virtual std::int32_t CompareTo(const ZQMRoom* other) const;

    /// The kind of lobby node it came from.
    std::string m_type;
    std::string m_path, m_handle, m_name;
    std::int32_t m_userCount = 0;
    std::map<std::int32_t, std::shared_ptr<ZQMTable>> m_tables;
    /// The possible numbers of seats and bets of the room's tables. Each bet is a chip's price (m_chpr) times a count
    /// of chips (m_chcn). Bets and prices are in hundredths of a chip.
    std::vector<std::int32_t> m_places, m_bets, m_chcn, m_chpr;
    std::string m_icon;
    bool m_mask = false;
    engine::Value m_intention;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMRoom;
