#pragma once
#include "session/ZQSessionPack.h"
#include "session/ZQSocketBasePack.h"

namespace ZQ::Modules::Session {

/// The session's channel: sends packs, and cuts the received bytes into packs.
class ZQSocketPack : public ZQSocketBasePack {
public:
    /// False if there is no connection or nothing to send.
    bool send(const ZQSessionPackPtr& pack);
    /// Removes and returns the oldest pack. Call it only if hasMessages() is true.
    ZQSessionPackPtr receive();
    /// Asks the server to confirm the channel. Packs that arrive before that are dropped.
    bool bind();
    void onBind();

    void onConnect(ZQEvent& e) override;
    void onReceive(std::string_view bytes) override;
};

}  // namespace ZQ::Modules::Session

using ZQ::Modules::Session::ZQSocketPack;
