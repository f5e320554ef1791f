#pragma once
#include <deque>

#include "core/Names.h"
#include "engine/Geometry.h"
#include "ui/ZQVObject.h"

namespace ZQ::Modules::Chat {
class ZQContactMessage;
}
class KeepsakeIcon;
class ZQVSmileText;

/// Shows new messages, gifts and awards for some seconds each at the upper edge, over everything else, as long as they
/// are unread. Of awards, and of everything else, the last three wait their turn.
class MessageToast : public ZQVObject {
public:
    using Message = std::shared_ptr<ZQ::Modules::Chat::ZQContactMessage>;
    static void showMessage(const Message& message);

    /// Shows nothing while `to` is active, which stands in the same place.
    static void giveWay(engine::Object& to);

    engine::WeakRef<engine::Object> m_body, m_plaque;
    engine::WeakRef<ZQVSmileText> m_text, m_words;
    engine::WeakRef<KeepsakeIcon> m_medal, m_icon;

protected:
    /// Late in the frame, after the views that mark messages as read.
    void engineLateUpdate() override;

private:
    engine::Object* form() const;
    engine::Rect room() const;
    float titleWidth() const;
    void write();

    static inline std::vector<engine::WeakRef<engine::Object>> before_;
    std::deque<Message> waiting_;
    Message shown_;
    engine::WeakRef<engine::Object> form_;  // m_body or m_plaque, whichever shows the message now
    engine::Rect room_, seen_;              // the free area: room_ when the text was laid out, seen_ in the last frame
    std::size_t read_ = 0;                  // how many characters of a long text were shown before
    double left_ = 0, half_ = 0;            // seconds to go; below half_, the rest of a long text is shown
};
