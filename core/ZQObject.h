#pragma once
#include "core/Identity.h"

namespace ZQ::Common {

/// Base of every plain object: an identity on the bus and in the log, created and destroyed once. destroy(), or else
/// the destructor, releases its subscriptions, schedules and calls.
class ZQObject : public engine::Tracked, public Identity {
public:
    ~ZQObject() override;

    bool isCreate() const { return m_create; }
    bool isDestroy() const { return m_destroy; }

    virtual bool create();
    /// A new object is created only with `createEnable`, a destroyed one only with `recreateEnble`.
    virtual bool create(bool createEnable, bool recreateEnble);
    virtual bool onCreate() { return true; }
    virtual void destroy();
    /// Called while the object's subscriptions still stand: its handlers can still be called.
    virtual void onDestroy() {}

    bool m_create = false;
    bool m_destroy = false;

protected:
    engine::Tracked& tracked() override { return *this; }
};

}  // namespace ZQ::Common

using ZQ::Common::ZQObject;
