/*
 * Sends session packs over the channel and cuts the incoming bytes, which may hold several packs
 * or a part of one, into whole packs. The first eventConnect means only that the socket is open;
 * after bind(), packs are dropped until the answer with pathBind arrives, and onBind() sends
 * eventConnect again. No eventMessage is sent for packs, so the owner has to ask hasMessages()
 * before receive().
 */
#include "session/ZQSocketPack.h"

#include "core/Utf16.h"
#include "core/ZQData.h"
#include "session/PackReader.h"
#include "session/ZQWebSocket.h"

namespace ZQ::Modules::Session {
namespace {
constexpr const char* pathBind = "/session/user/bind";
}

bool ZQSocketPack::send(const ZQSessionPackPtr& pack) {
    std::map<std::string, std::string> head;
    std::string bytes;
    if (!isConnect() || !pack || !pack->toSocket(head, bytes)) return false;
    m_request = bytes;
    logMsg(fmt::format("pack sent: {}b", utf16::length(bytes)), "yellow");
    logMsg("pack sent:" + bytes);
    const auto data = std::make_shared<ZQSocketData>();
    data->loadBytes(bytes);
    m_socket->write(data);
    return true;
}

ZQSessionPackPtr ZQSocketPack::receive() {
    auto pack = m_queue.front().share<ZQSessionPack>();
    m_queue.pop_front();
    return pack;
}

void ZQSocketPack::onConnect(ZQEvent& e) {
    if (isOwn(e)) connected(e, 1);
}

void ZQSocketPack::onReceive(std::string_view bytes) {
    m_response += bytes;
    // `rest` and `text` point into `received`, which must outlive the loop. m_response is empty
    // meanwhile, so nothing of a broken stream remains after lost().
    const std::string received = std::exchange(m_response, {});
    std::string_view rest = received, text;
    PackCut cut;
    while ((cut = cutPack(rest, text)) == PackCut::Pack) {
        const auto tree = zqDataFromString(text);
        logMsg((tree ? "read: " : "pack is not xml ") + std::string(text));
        if (!tree) return lost();
        if (m_state == stateBind)
            for (const auto& node : tree->m_nodes)
                if (node->isName("msg_ptc") && node->attr("path") == pathBind) onBind();
        // Tested after onBind(), which sets stateConnect: the pack that confirms the channel is
        // queued too, unless a handler changed the state.
        if (m_state == stateConnect) m_queue.emplace_back(zqPack(tree));
    }
    if (cut == PackCut::Broken) {
        logMsg("pack is invalid");
        return lost();
    }
    // With one and a half packs received, the half waits here for the next bytes.
    m_response = rest;
}

bool ZQSocketPack::bind() {
    logMsg("bind...");
    m_state = stateBind;
    const auto pack = zqPack();
    const auto request = zqRequest("cmd_ctp", pathBind);
    pack->requestAdd(request);
    pack->m_id(0);
    request->m_id(0);
    if (send(pack)) return true;
    logMsg("bind failed");
    m_error = errorUnknown;
    m_state = stateLost;
    const auto self = weak_from_this().lock();  // a handler may release this object
    eventSend(eventConnect, this, errorUnknown);
    disconnect();
    return false;
}

void ZQSocketPack::onBind() {
    logMsg("bind ok");
    logMsg("connection ready");
    m_error = errorNone;
    m_state = stateConnect;
    eventSend(eventConnect, this, errorNone);
}

}  // namespace ZQ::Modules::Session
