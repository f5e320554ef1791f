#pragma once
#include "app/ZQApplication.h"
#include "core/ZQCallback.h"
#include "core/ZQData.h"
#include "models/ZQMTable.h"
#include "session/ZQSession.h"

// Requests about rooms and tables to the server, and its pushes about them.

/// Null when the request failed or the server refused.
ZQDataPtr answerOf(const ZQEvent& e);

/// The reason that the server gave.
std::string errorOf(const ZQEvent& e);

/// The event for changes of the table's room.
std::string roomUpdateOf(const ZQMTable& table);

/// A change in a room: "table_add", "table_set" or "table_del", and the table.
struct RoomUpdate {
    explicit RoomUpdate(const ZQEvent& e);
    bool is(std::string_view name) const { return change && change->isName(name); }

    ZQDataPtr change, table;
};

std::string gameServerVersion(const std::string& handle);

/// "data" with one child that names a room.
ZQDataPtr roomQuestion(const std::string& handle, std::int32_t room);

template <class T>
void askTableInfo(const ZQMTable& table, T* receiver, void (T::*answer)(ZQEvent&)) {
    auto data = zqData("data");
    data->attrAdd("table.id", table.m_id());
    data->attrAdd("table.room", table.m_room());
    data->attrAdd("table.handle", table.m_handle());
    ZQApplication::app()->session()->sendServer("/lobby/table_info2", data, receiver, answer);
}

/// A screen's visit to a room. Meanwhile the server sends the changes of the room's tables. Only this class knows
/// whether the player is in the room. One screen of a room may close after the next has opened, so the visits are
/// counted: leave() leaves the room only if no later visit to it has begun.
class RoomVisit {
public:
    /// Asks the server to let the player in.
    template <class T>
    void enter(const std::string& handle, std::int32_t room, T* receiver, void (T::*answer)(ZQEvent&)) {
        begin(handle, room);
        auto data = roomQuestion(handle, room);
        data->attrAdd("room.update", "on");
        data->attrAdd("room.version", gameServerVersion(handle));
        ZQApplication::app()->session()->sendServer("/lobby/room_enter", data, receiver, answer);
    }
    /// Begins the visit of a player who is there already.
    void begin(const std::string& handle, std::int32_t room);
    /// True if the player is there already, and so need not enter.
    bool join(const std::string& handle, std::int32_t room);
    void leave();
    /// The next leave() does nothing: the player goes on to something that belongs to this room.
    void stay() { stays_ = true; }
    /// Makes the next join() return false, so that the screen enters again. leave() still tells the server.
    void again();
    /// Ends the visit without telling the server: it did not let the player in, or knows already that they leave.
    void forget();

private:
    struct Visit {
        std::string session, handle;
        std::int32_t room = 0;
        std::int64_t number = 0;

        bool isIn(const std::string& otherHandle, std::int32_t otherRoom) const;
    };

    Visit own_;
    bool stays_ = false;
    static Visit latest;
};
