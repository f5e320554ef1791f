#pragma once
#include "services/ZQHttp.h"
#include "session/ZQSessionPack.h"

namespace ZQ::Modules::Session {

/// Sends a pack with one request to the proxy over HTTP. Its callback gets an event whose sender is this exchange. The
/// event's data is the request, with its answer and error.
class ZQHttpPack : public ZQHttp {
public:
    /// Returns false, and doesn't call `cb`, unless the pack holds exactly one request.
    bool queryPack(std::string url, ZQSessionPackPtr pack, ZQCallbackPtr cb);
    const ZQSessionPackPtr& pack() const { return m_pack; }
    void clean() override;
    void onResponseVeryFail() override;
    void onResponseFail() override;
    void onResponseOk() override;

    ZQSessionPackPtr m_pack;

private:
    void finish();
};

}  // namespace ZQ::Modules::Session

using ZQ::Modules::Session::ZQHttpPack;
