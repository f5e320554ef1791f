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
