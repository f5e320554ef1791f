#include "game/table/TurnReminder.h"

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
#include "social/chat/MessageToast.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQVModal.h"

static const auto declaration = engine::Class<TurnReminder>("TurnReminder")
                                    .base<ZQVObject>()
                                    .field("m_body", &TurnReminder::m_body)
                                    .field("m_text", &TurnReminder::m_text);

TurnReminder* TurnReminder::begin(ZQ::Game::Common::ZQVGame& table) {
    static const engine::Template<TurnReminder> sheet("TurnReminder");
    const auto* root = ZQVRoot::current();
    auto* call = root ? sheet->instantiate<TurnReminder>(root->CallPlace) : nullptr;
    if (!call) return nullptr;
    call->table_ = &table;
    MessageToast::giveWay(*call->m_body);
    return call;
}

void TurnReminder::engineUpdate() {
    // What was known when the line broke is old; the table begins anew when it is back.
    if (!table_ || !ZQApplication::app()->session()->isActive()) return retire(true);
    const auto& model = table_->m_model();
    const std::string key = model && table_->isCovered() ? model->waitsFor() : "";
    m_body->setActive(!key.empty());
    if (!key.empty()) stand();
    const double now = engine::world().realTime();
    if (key.empty()) {
        next_ = 0;
    } else if (now >= next_) {
        next_ = now + 5;
        m_text->setText(localizable(key));
        EntranceAnimation::popIn(*m_body, 1.4f);
    }
}

/// Of all that reaches up to the edge there is only the title of a table whose name takes two lines. The call stands
/// below that, as long as nothing but a veil lies there.
void TurnReminder::stand() {
    constexpr float edge = 12, beside = 6;
    const engine::Rect all = transform().rect();
    const auto* window = table_->object().findAbove<ZQVGameWindow>();
    const auto* caption = window ? window->object().find("caption") : nullptr;
    const auto* title = caption ? caption->get<engine::Text>() : nullptr;
    float y = edge;
    if (title && caption->activeInTree()) {
        const engine::Rect there = caption->transform().boundsIn(transform());
        const float lines = title->measure(there.width).y;
        const float below = there.center().y - lines / 2 - beside;
        const engine::Vec3 lowest(all.center().x, below - m_body->transform().height(), 0);
        const auto isFree = [&](engine::Object* on) {
            const engine::Rect veil = on->transform().boundsIn(transform());
            return !on->findAbove<ZQVModal>() || (veil.y <= all.y && veil.top() >= all.top());
        };
        if (lines > 1.5f * title->lineHeight() &&
            std::ranges::all_of(engine::input().allAt(engine::Vec2(transform().worldPoint(lowest))), isFree))
            y = below - all.top();
    }
    m_body->transform().setAnchoredPosition({0, y});
}
