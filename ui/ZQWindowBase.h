#pragma once
#include "ui/ZQVObject.h"

namespace ZQ::Modules::Navigator {

class ZQNavigatorBase;

/// A view over the whole screen that stands on the navigator's stack of windows.
class ZQWindowBase : public ZQVObject {
public:
    /// False if it was constructed before.
    virtual bool construct(ZQNavigatorBase& navigator, const std::string& name, engine::Value context);
    void showBegin() { onShowBegin(); }
    void showEnd() { onShowEnd(); }
    void hideBegin() { onHideBegin(); }
    void hideEnd() { onHideEnd(); }
    void destroy() { onDestroy(); }
    virtual void onDestroy() {}
    virtual void onShowBegin() {}
    virtual void onShowEnd() {}
    virtual void onHideBegin() {}
    virtual void onHideEnd() {}

    engine::WeakRef<ZQNavigatorBase> m_navigator;
};

}  // namespace ZQ::Modules::Navigator

using ZQ::Modules::Navigator::ZQWindowBase;
