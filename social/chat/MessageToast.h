#pragma once
#include <deque>

#include "core/Names.h"
#include "ui/ZQVObject.h"

namespace ZQ::Modules::Chat {
class ZQContactMessage;
}
class ZQVSmileText;

/// Shows new messages, gifts and awards at the upper edge, over everything else: one after the other, as long as they
/// are unread. Presses reach what lies below.
class MessageToast : public ZQVObject {
public:
    using Message = std::shared_ptr<ZQ::Modules::Chat::ZQContactMessage>;
    static void showMessage(const Message& message);

    /// Shows nothing while `to` is active and lies, at least in part, where messages are shown.
    static void giveWay(engine::Object& to);
    /// Whether a message lies over a part of `place` now.
    static bool covers(const engine::Transform& place);

    engine::WeakRef<engine::Object> m_body;
    engine::WeakRef<ZQVSmileText> m_text;

protected:
    /// Late in the frame, after the views that mark messages as read.
    void engineLateUpdate() override;

private:
    static inline engine::WeakRef<MessageToast> current_;
    static inline std::vector<engine::WeakRef<engine::Object>> before_;  // what messages give way to
    std::deque<Message> waiting_;
    Message shown_;
    double left_ = 0;  // seconds for which `shown_` stays
};
