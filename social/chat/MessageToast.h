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

/// Says at the upper edge, over whatever is open, what has just been written, given or won, as long as it is unread:
/// the last three, letters for five seconds each, and the others for seven, with their picture.
class MessageToast : public ZQVObject {
public:
    using Message = std::shared_ptr<ZQ::Modules::Chat::ZQContactMessage>;
    static void showMessage(const Message& message);

    /// What stands in the same place goes first.
    static void giveWay(engine::Object& to);

    engine::WeakRef<engine::Object> m_body, m_plaque;
    engine::WeakRef<ZQVSmileText> m_text, m_words;
    engine::WeakRef<KeepsakeIcon> m_medal, m_icon;

protected:
    /// After those who read it.
    void engineLateUpdate() override;

private:
    engine::Object* form() const;
    engine::Rect room() const;
    void write();

    static inline std::vector<engine::WeakRef<engine::Object>> before_;
    std::deque<Message> waiting_;
    Message shown_;
    engine::WeakRef<engine::Object> form_;  // in which it is said now
    engine::Rect room_, seen_;              // where it was written, and where it could be in the last frame
    std::size_t read_ = 0;                  // how much of long words was on the plaque before
    double left_ = 0, half_ = 0;            // of its time; the other half of that in this form
};
