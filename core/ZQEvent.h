#pragma once
#include "core/ZQObject.h"
#include "engine/Value.h"

namespace ZQ::Common::Events {

/// An event: a name, a result (0 is success) and its data. The data may be anything that a Value holds, and lives as
/// long as the event.
class ZQEvent : public ZQObject {
public:
    bool isOk() const { return m_error == 0; }
    bool isError() const { return m_error != 0; }
    bool isDelay() const { return m_delay; }

    std::string m_name;
    std::int64_t m_error = 0;
    engine::Value m_sender, m_data, m_info;
    bool m_delay = false;
};

ZQEventPtr zqEvent(std::string_view name, std::int64_t error = 0, engine::Value sender = {}, engine::Value data = {},
                   engine::Value info = {});

}  // namespace ZQ::Common::Events

using ZQ::Common::Events::zqEvent;
