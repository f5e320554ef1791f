/*
 * Fetches a data tree from a web address in a routine that suspends until the request has
 * finished, and reports every outcome through loaded().
 */
#include "core/ZQData.h"
#include "engine/Http.h"

namespace ZQ::Common {

engine::Routine ZQData::WaitForRequest(std::string path) {
    const auto self = weak_from_this().lock();  // keeps the element alive until the answer is read
    const auto request = engine::HttpRequest::make("GET", path);
    request->send();
    const engine::Wait answer = engine::finished(*request);
    co_await answer;
    // Cuts off the query for the log: "a/b?x=1" gives "a/b".
    const std::string where = path.substr(0, path.find('?'));
    const bool ok = request->ok() && request->error.empty() && fromString(request->answer);
    if (ok)
        logMsg(fmt::format("load from url '{}' ok", where));
    else
        logErr(fmt::format("load from url '{}' failed", where));
    loaded(ok);
}

}  // namespace ZQ::Common
