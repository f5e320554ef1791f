#pragma once
#include "services/ZQHttp.h"
#include "session/ZQSessionPack.h"

namespace ZQ::Modules::Session {

/// Carries a pack of one request to the proxy. Its callback gets an event whose sender is this exchange and whose data
/// is the request, answer and error set.
class ZQHttpPack : public ZQHttp {
public:
    /// False, and nobody is called, for a pack of none or several requests.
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
