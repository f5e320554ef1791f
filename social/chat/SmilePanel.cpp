/*
 * Creates a button for each smiley when the panel awakes, and fits the height of the rows to the
 * conversation in each late update. The buttons find the panel and the conversation by searching
 * upwards among the objects above them. A touched button has its name shown by the panel; a click
 * adds the smiley to the conversation's text and closes the panel.
 */
#include "social/chat/SmilePanel.h"

#include <cmath>

#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Layout.h"
#include "engine/Parts.h"
#include "engine/ScrollView.h"
#include "engine/World.h"
#include "social/chat/Conversation.h"
#include "social/chat/ZQVSmileText.h"

static const auto panel = engine::Class<SmilePanel>("SmilePanel")
                              .base<ZQVObject>()
                              .field("m_place", &SmilePanel::m_place)
                              .field("m_rows", &SmilePanel::m_rows)
                              .field("m_title", &SmilePanel::m_title)
                              .inSomeTemplate("m_textInfo", &SmilePanel::m_textInfo)
                              .inSomeTemplate("m_textSign", &SmilePanel::m_textSign)
                              .field("m_button", &SmilePanel::m_button);
static const auto button = engine::Class<ZQVSmileButton>("ZQVSmileButton")
                               .base<ZQVObject>()
                               .inSomeTemplate("m_text", &ZQVSmileButton::m_text)
                               .operation("onClick", &ZQVSmileButton::onClick);

void SmilePanel::onAwake() {
    m_title->setText(localizable("smile.title"));
    showSignName(-1);
    const auto& signs = ZQVSmileText::signs();
    for (int i = 0; i < static_cast<int>(signs.size()); ++i) {
        auto* cell = m_button->instantiate<ZQVSmileButton>(m_place);
        // The index into ZQVSmileText::signs(), which showSignName() and onClick() use to find the
        // smiley again.
        cell->m_sign = i;
        if (cell->m_text) cell->m_text->setText(signs[static_cast<std::size_t>(i)]);
    }
}

/// Makes the panel as high as its smileys need, at most from the input up to the heading. It covers the heading only
/// where less than one and a half rows would have room.
void SmilePanel::engineLateUpdate() {
    const auto* conversation = object().findAbove<Conversation>();
    if (!conversation) return;
    // The hints and edges read below depend on the layout, so it is brought up to date first, once
    // after each enabling.
    if (std::exchange(fresh_, false)) engine::world().updateLayouts();
    // What the panel needs besides the rows. The hint includes the rows' present height, so that
    // is taken off again, whatever the last frame has set.
    const float others = engine::sizeHintOf(object(), 1).preferred - m_rows->preferred.y;
    // The height left for the rows if the panel reaches up to the top of `edge`. It can be
    // negative; the clamp below makes that 0.
    const auto roomBelow = [&](const engine::Object& edge) {
        const float top = edge.transform().boundsIn(object().parent()->transform()).top();
        return top - transform().anchoredPosition().y - transform().position().y - others;
    };
    const float all = engine::sizeHintOf(*m_place, 1).preferred;
    const auto* grid = m_place->get<engine::GridLayout>();
    // Without a grid, the whole content counts as one row.
    const float row = grid ? grid->cellSize.y + grid->spacing.y : all;
    float height = roomBelow(conversation->m_historyScroll->object());
    // With rows of 100, 800 in all, 120 up to the history's top and 400 up to the conversation's,
    // this gives 150. The cut below then turns 330 into 260, but leaves 350, which already ends
    // near the middle of a row. Up to half a row it isn't applied: for 30 it would give -40.
    height = std::clamp(std::max(height, std::min(row * 1.5f, roomBelow(conversation->object()))), 0.f, all);
    // Cuts the last row in about half, to show that there are more.
    if (height < all && height > row / 2) height = std::min(height, row * (std::floor(height / row - 0.4f) + 0.6f));
    if (height != m_rows->preferred.y) m_rows->setPreferred({m_rows->preferred.x, height});
}

void SmilePanel::showSignName(int sign) {
    const bool known = sign >= 0;
    // The keys count from 1, the indexes from 0: smiley 0 has the key "smile.s1.name".
    engine::setText(m_textInfo, known ? localizable(fmt::format("smile.s{}.name", sign + 1)) : "");
    engine::setText(m_textSign, known ? ZQVSmileText::signs()[static_cast<std::size_t>(sign)] : "");
}

void ZQVSmileButton::showName(bool touched) {
    if (auto* panel = object().findAbove<SmilePanel>()) panel->showSignName(touched ? m_sign : -1);
}

void ZQVSmileButton::onClick() {
    auto* conversation = object().findAbove<Conversation>();
    if (!conversation) return;
    conversation->onTextAddSmile(ZQVSmileText::signs()[static_cast<std::size_t>(m_sign)]);
    // Comes before the closing, so that the bounds are those of the panel while it is still open.
    if (const auto* panel = object().findAbove<SmilePanel>()) engine::input().blockPresses(panel->transform().bounds());
    conversation->closePanelSmiles();
}
