/*
 * Reads the server's answers and pushes about rooms, builds requests, and tracks visits to rooms.
 * Each RoomVisit keeps its own visit, while the static `latest` is shared by all of them;
 * comparing the two tells whether a later visit has begun.
 */
#include "screens/TableQuestions.h"

#include "core/ZQEvent.h"
#include "services/ZQVGameStorage.h"

ZQDataPtr answerOf(const ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const auto answer = request && request->isOk() ? request->msg() : nullptr;
    return answer && !answer->isNode("error") ? answer : nullptr;
}

std::string errorOf(const ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    const auto answer = request ? request->msg() : nullptr;
    const auto code = answer ? answer->attr("error.code") : std::nullopt;
    // The code in the answer comes first, then the request's own error, and without a request that
    // of the event.
    return code.value_or(std::to_string(request ? request->error() : e.m_error));
}

std::string roomUpdateOf(const ZQMTable& table) {
    return fmt::format("/{}/{}/room_update", table.m_handle(), table.m_room());
}

RoomUpdate::RoomUpdate(const ZQEvent& e) {
    const auto* request = e.m_data.as<ZQSessionRequest>();
    if (request && request->cmd()) change = request->cmd()->node(0);
    if (change) table = change->node(0);
}

std::string gameServerVersion(const std::string& handle) {
    const auto* game = ZQVGameStorage::getGameDescription(handle);
    return game ? game->serverVersion : "";
}

ZQDataPtr roomQuestion(const std::string& handle, std::int32_t room) {
    auto data = zqData("data");
    data->attrAdd("room.id", room);
    data->attrAdd("room.handle", handle);
    return data;
}

RoomVisit::Visit RoomVisit::latest;

/// A new session is in no room yet.
bool RoomVisit::Visit::isIn(const std::string& otherHandle, std::int32_t otherRoom) const {
    // Number 0 marks an empty visit, which is in no room.
    return number && session == ZQApplication::app()->session()->sid() && handle == otherHandle && room == otherRoom;
}

void RoomVisit::begin(const std::string& handle, std::int32_t room) {
    static std::int64_t count = 0;
    own_ = latest = {ZQApplication::app()->session()->sid(), handle, room, ++count};
}

bool RoomVisit::join(const std::string& handle, std::int32_t room) {
    const bool here = latest.isIn(handle, room);
    // Takes a new number, so that leave() of the screen before finds a later visit and sends
    // nothing.
    if (here) begin(handle, room);
    return here;
}

void RoomVisit::again() {
    latest = {};
}

void RoomVisit::leave() {
    // stay() holds for a single leave(), which also keeps own_ as it is.
    if (std::exchange(stays_, false)) return;
    const Visit visit = own_;
    // Worked out before forget(), which may clear `latest`. If visits 4 and 5 are to the same
    // room, leaving 4 sends nothing and leaving 5 does. After again(), `latest` is empty and so in
    // no room, and the request still goes out.
    const bool last = latest.number == visit.number || !latest.isIn(visit.handle, visit.room);
    forget();
    // Asking the visit about its own room tests the rest: that it was begun, and in the present
    // session.
    if (!last || !visit.isIn(visit.handle, visit.room)) return;
    auto data = roomQuestion(visit.handle, visit.room);
    data->attrAdd("room.return", "1");
    ZQApplication::app()->session()->sendServer("/lobby/room_leave", data);
}

void RoomVisit::forget() {
    // A later visit by another screen must survive this.
    if (latest.number == own_.number) latest = {};
    own_ = {};
}
