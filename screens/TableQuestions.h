#pragma once
#include "app/ZQApplication.h"
#include "core/ZQCallback.h"
#include "core/ZQData.h"
#include "models/ZQMTable.h"
#include "session/ZQSession.h"

// What the screens of rooms and tables ask the server, and what it says of them.

/// Null when the request failed or the server refused.
ZQDataPtr answerOf(const ZQEvent& e);

/// What the server gave as its reason.
std::string errorOf(const ZQEvent& e);

/// The event of a room's changes.
std::string roomUpdateOf(const ZQMTable& table);

/// One of them: "table_add", "table_set" or "table_del", and the table.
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

/// A screen's visit to a room, of whose tables the server tells meanwhile. It alone knows whether the player is in the
/// room. One screen of a room may close after the next has opened, so the visits are counted: the room is left only if
/// nobody has come since.
class RoomVisit {
public:
    /// Asks to be let in.
    template <class T>
    void enter(const std::string& handle, std::int32_t room, T* receiver, void (T::*answer)(ZQEvent&)) {
        begin(handle, room);
        auto data = roomQuestion(handle, room);
        data->attrAdd("room.update", "on");
        data->attrAdd("room.version", gameServerVersion(handle));
        ZQApplication::app()->session()->sendServer("/lobby/room_enter", data, receiver, answer);
    }
    /// The player is there already.
    void begin(const std::string& handle, std::int32_t room);
    /// True if the player is there already, and so need not enter.
    bool join(const std::string& handle, std::int32_t room);
    void leave();
    /// The next leave() does nothing: the player goes on to something that belongs to this room.
    void stay() { stays_ = true; }
    /// The next join() enters; leave() still says goodbye.
    void again();
    /// The server did not let the player in, or was told already that the player leaves.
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
