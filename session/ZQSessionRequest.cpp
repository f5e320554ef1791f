/*
 * Holds a command and its answer as XML trees and brings the different forms of an error down to
 * one code. A request of the client starts with a command tree and gets its answer later through
 * msgSet(); a received element is sorted by its name into command or answer. The zqRequest()
 * functions pass 0 as id, and onIndexChange() writes the current id into the trees, which are what
 * gets sent.
 */
#include "session/ZQSessionRequest.h"

#include <stdexcept>

#include "core/ZQData.h"

namespace ZQ::Modules::Session {
namespace {

// Builds a new root and takes over only the child nodes. Other attributes of a received element
// are lost, so what is needed later has to be written here.
ZQDataPtr element(const ZQSessionRequest& request, const std::optional<std::string>& path, const ZQDataPtr& children,
                  std::optional<std::int32_t> error = {}) {
    auto tree = zqData(request.m_name);
    tree->attrAdd("id", request.m_id());
    if (path) tree->attrAdd("path", *path);
    if (error) tree->attrAdd("error", *error);
    if (children) tree->m_nodes = children->m_nodes;
    return tree;
}

/// Returns the error code of an answer: from its "error" element, else from its attribute "error". 0 is a success.
std::int32_t errorOf(const ZQData& answer) {
    // The forms are tried in turn: <error code="5"/> gives 5, an "error" child without a code
    // gives 1, an attribute error="7" gives 7, and <error id="3"/> gives 3. An explicit code of 0
    // stays a success if nothing else reports an error.
    std::int32_t error = answer.isName("error") ? answer.attrInt("code") : 0;
    if (const auto node = error ? nullptr : answer.node("error"))
        error = node->isAttr("code") ? node->attrInt("code") : 1;
    if (!error) error = answer.attrInt("error");
    // An error that does not say which one is still no success.
    if (!error && answer.isName("error") && !answer.isAttr("code"))
        error = answer.isAttr("id") ? answer.attrInt("id") : 1;
    return error;
}

}  // namespace

ZQSessionRequest::ZQSessionRequest(std::int32_t id, std::string name, std::optional<std::string> path,
                                   const ZQDataPtr& cmd, ZQDataPtr msg)
    : ZQMObject(id),
      m_name(std::move(name)),
      m_path(std::move(path)),
      m_msg(std::move(msg)),
      m_complete(m_msg != nullptr) {
    // Built in the body because element() reads the name and id, which must be set by then.
    m_cmd = element(*this, m_path.value_or(""), cmd);
    if (m_msg) m_error = m_msg->error();
}

ZQSessionRequest::ZQSessionRequest(std::int32_t id, const ZQDataPtr& data) {
    if (!data) throw std::invalid_argument("ZQSessionRequest has no data");
    m_error = data->attrInt("error");
    m_name = data->name();
    m_path = data->attr("path");
    // The element's own id wins over the parameter. It is set before the trees are built, since
    // element() copies it.
    m_id(data->isAttr("id") ? data->attrInt("id") : id);
    if (isCmd()) {
        m_cmd = element(*this, m_path.value_or(""), data);
    } else {
        if (!m_error && data->isName("error")) m_error = errorOf(*data);
        // The code is written into the new root even if it is 0. The root no longer has a "code"
        // attribute, so this is where msgSet() finds the error when the answer is handed to its
        // request.
        m_msg = element(*this, m_path, data, m_error);
    }
}

// Leaves m_cmd null, so toSocket() skips such a request and toHttp() refuses it.
ZQSessionRequest::ZQSessionRequest(std::int32_t id, std::string name, std::optional<std::string> path, std::string text)
    : ZQMObject(id), m_name(std::move(name)), m_path(std::move(path)), m_cmdStr(std::move(text)) {}

void ZQSessionRequest::onIndexChange() {
    for (const auto& tree : {m_cmd, m_msg})
        if (tree) tree->attrAdd("id", m_id());
}

// The callback is tied to this request, so one callback object can't serve two requests: the
// second would replace the first as its data.
void ZQSessionRequest::cb(ZQCallbackPtr callback) {
    m_cb = std::move(callback);
    if (m_cb) m_cb->m_data = this;
}

bool ZQSessionRequest::isServer() const {
    return m_name == "cmd_cts" || m_name == "cmd_stc" || m_name == "msg_cts" || m_name == "msg_stc";
}

bool ZQSessionRequest::isProxy() const {
    return m_name == "cmd_ctr" || m_name == "cmd_ctp" || m_name == "msg_ptc" || m_name == "msg_rtc";
}

// A successful proxy answer without an "ok" element gives null, which onSessionQuery() counts as a
// failure.
ZQDataPtr ZQSessionRequest::msg(bool justget) const {
    if (justget || !isProxy() || m_error || !m_cmd || !m_msg || m_msg->isName("ok")) return m_msg;
    return m_msg->node("ok");
}

bool ZQSessionRequest::cmdStrSet(std::string text) {
    m_cmdStr = std::move(text);
    return true;
}

bool ZQSessionRequest::msgStrSet(std::string text) {
    m_msgStr = std::move(text);
    return true;
}

bool ZQSessionRequest::cmdSet(ZQDataPtr cmd) {
    m_cmd = std::move(cmd);
    if (!m_cmd) return true;
    m_name = m_cmd->attr("name").value_or("");
    m_path = m_cmd->attr("path");
    m_id(m_cmd->attrInt("id"));
    return true;
}

bool ZQSessionRequest::msgSet(ZQDataPtr msg) {
    // The code is read before the move, which empties msg.
    m_error = msg ? errorOf(*msg) : 1;
    m_msg = std::move(msg);
    return true;
}

}  // namespace ZQ::Modules::Session

ZQSessionRequestPtr zqRequest(std::string name, std::optional<std::string> path, const ZQDataPtr& cmd, ZQDataPtr msg) {
    return std::make_shared<ZQSessionRequest>(0, std::move(name), std::move(path), cmd, std::move(msg));
}

ZQSessionRequestPtr zqRequest(std::string name, std::optional<std::string> path, std::string text) {
    return std::make_shared<ZQSessionRequest>(0, std::move(name), std::move(path), std::move(text));
}

ZQSessionRequestPtr zqRequest(const ZQDataPtr& data) {
    return std::make_shared<ZQSessionRequest>(0, data);
}
