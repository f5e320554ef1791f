#pragma once
#include <deque>

#include "core/Names.h"
#include "ui/ZQVObject.h"

namespace ZQ::Modules::Chat {
class ZQContactMessage;
}
class ZQVSmileText;

/// Says at the upper edge, over whatever is open, what has just been written, given or won: five seconds for each of
/// the last three, as long as it is unread.
class ContactNews : public ZQVObject {
public:
    using Message = std::shared_ptr<ZQ::Modules::Chat::ZQContactMessage>;
    static void tell(const Message& message);

    /// What stands in the same place goes first.
    static void giveWay(engine::Object& to);

    engine::Ref<engine::Object> m_body;
    engine::Ref<ZQVSmileText> m_text;

protected:
    /// After those who read it.
    void engineLateUpdate() override;
    void engineResized() override;

private:
    void write(const std::string& words);

    static inline std::vector<engine::Ref<engine::Object>> before_;
    std::deque<Message> waiting_;
    Message shown_;
    std::string words_;
    double left_ = 0;
};
