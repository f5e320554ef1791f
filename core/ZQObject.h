#pragma once
#include "core/Identity.h"

namespace ZQ::Common {

/// Root of every plain object: an identity on the bus and in the log, and a life that is created and destroyed once.
/// Destroying, and the destructor of an object that nobody destroyed, release its subscriptions, schedules and calls.
class ZQObject : public engine::Tracked, public Identity {
public:
    ~ZQObject() override;

    bool isCreate() const { return m_create; }
    bool isDestroy() const { return m_destroy; }

    virtual bool create();
    /// A new object is created only with the first, a destroyed one only with the second.
    virtual bool create(bool createEnable, bool recreateEnble);
    virtual bool onCreate() { return true; }
    virtual void destroy();
    /// The object's subscriptions still stand and its handlers are still called.
    virtual void onDestroy() {}

    bool m_create = false;
    bool m_destroy = false;

protected:
    engine::Tracked& tracked() override { return *this; }
};

}  // namespace ZQ::Common

using ZQ::Common::ZQObject;
