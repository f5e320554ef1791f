#include "app/ZQApplication.h"
#include "engine/Class.h"
#include "engine/Component.h"
#include "social/chat/ZQContact.h"

namespace {

/// Shows `mark`, on a button that leads to the contacts, as long as something unread waits there.
class UnreadMark : public engine::Component {
public:
    engine::WeakRef<engine::Object> mark;

protected:
    void engineUpdate() override {
        const auto* contact = ZQApplication::app()->contact();
        mark->setActive(contact && (contact->hasMessages() || contact->hasGifts() || contact->hasAwards()));
    }
};

}  // namespace

static const auto declaration = engine::Class<UnreadMark>("UnreadMark").field("mark", &UnreadMark::mark);
