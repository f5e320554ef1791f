/*
 * Puts a note over whatever covers a table while the table's model waits for the player. begin()
 * makes the note under the root's CallPlace and ties it to one table. From then on engineUpdate()
 * asks the model in each frame, shows or hides the body, and lets stand() choose its height before
 * the text lands. The note retires by itself once the table is gone or the session is no longer
 * active.
 */
#include "game/table/TableCall.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "game/adapters/ZQVGameWindow.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQVGame.h"
#include "screens/ZQSGame.h"
#include "session/ZQSession.h"
#include "social/chat/ContactNews.h"
#include "ui/Arrival.h"
#include "ui/ZQVModal.h"

static const auto declaration = engine::Class<TableCall>("TableCall")
                                    .base<ZQVObject>()
                                    .field("m_body", &TableCall::m_body)
                                    .field("m_text", &TableCall::m_text);

// Returns null if there is no root or the sheet gives no instance, so callers have to check the
// result.
TableCall* TableCall::begin(ZQ::Game::Common::ZQVGame& table) {
    static const engine::Template<TableCall> sheet("TableCall");
    const auto* root = ZQVRoot::current();
    auto* call = root ? sheet->instantiate<TableCall>(root->CallPlace) : nullptr;
    if (!call) return nullptr;
    call->table_ = &table;
    ContactNews::giveWay(*call->m_body);
    return call;
}

void TableCall::engineUpdate() {
    // What was known when the line broke is old; the table begins anew when it is back.
    if (!table_ || !ZQApplication::app()->session()->isActive()) return retire(true);
    const auto& model = table_->m_model();
    // An empty key means that there is nothing to call for: no model, a table in plain view, or a
    // model that waits for nothing.
    const std::string key = model && table_->isCovered() ? model->waitsFor() : "";
    m_body->setActive(!key.empty());
    if (!key.empty()) stand();
    const double now = engine::world().realTime();
    if (key.empty()) {
        // With 0 the next call lands in the very frame in which it is needed, without waiting for
        // the rest of the five seconds.
        next_ = 0;
    } else if (now >= next_) {
        // The call lands again every five seconds of real time while the wait lasts. A key that
        // changes in between is shown at the next landing.
        next_ = now + 5;
        m_text->setText(localizable(key));
        Arrival::land(*m_body, 1.4f);
    }
}

/// Of all that reaches up to the edge there is only the title of a table whose name takes two lines. The call stands
/// below that, as long as nothing but a veil lies there.
void TableCall::stand() {
    constexpr float edge = 12, beside = 6;
    const engine::Rect all = place().rect();
    const auto* window = table_->object().findAbove<ZQVGameWindow>();
    const auto* caption = window ? window->object().find("caption") : nullptr;
    const auto* title = caption ? caption->get<engine::Text>() : nullptr;
    float y = edge;
    if (title && caption->activeInTree()) {
        const engine::Rect there = caption->place().boundsIn(place());
        const float lines = title->measure(there.width).y;
        // The lower edge of the text, less a small gap. With the caption's centre at 300 and a
        // text 60 high this is 300 - 30 - 6 = 264.
        const float below = there.center().y - lines / 2 - beside;
        const engine::Vec3 lowest(all.center().x, below - m_body->place().height(), 0);
        // An object is no obstacle if it belongs to no modal, or if it spans the full height of
        // this place, as a veil does.
        const auto isFree = [&](engine::Object* on) {
            const engine::Rect veil = on->place().boundsIn(place());
            return !on->findAbove<ZQVModal>() || (veil.y <= all.y && veil.top() >= all.top());
        };
        // One and a half line heights tell one line from two: at a line height of 20, a height of
        // 20 stays below 30 and 40 exceeds it. If nothing lies at the tested point, all_of is true
        // and the note may stand there.
        if (lines > 1.5f * title->lineHeight() &&
            std::ranges::all_of(engine::input().allAt(engine::Vec2(place().worldPoint(lowest))), isFree))
            y = below - all.top();
    }
    m_body->place().setAnchored({0, y});
}
