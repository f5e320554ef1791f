#pragma once
#include "session/ZQSessionPack.h"
#include "session/ZQSocketBasePack.h"

namespace ZQ::Modules::Session {

/// The session's channel: writes packs, and cuts what arrives into packs.
class ZQSocketPack : public ZQSocketBasePack {
public:
    /// Whether the pack could leave.
    bool send(const ZQSessionPackPtr& pack);
    /// The oldest; callers ask hasMessages() first.
    ZQSessionPackPtr receive();
    /// Asks for a confirmed channel before packs flow.
    bool bind();
    void onBind();

    void onConnect(ZQEvent& e) override;
    void onReceive(std::string_view bytes) override;
};

}  // namespace ZQ::Modules::Session

using ZQ::Modules::Session::ZQSocketPack;
