/*
 * Fills a machine's help pages with its texts and pay tables, and shows the pictures of its
 * symbols. takeModel() has to succeed before write() or writePays() is called, because both use
 * m_model unchecked. SymbolImage works apart from this and takes its sprite from the machine above
 * it.
 */
#include "slots/PayColumns.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQWSlot.h"
#include "social/chat/MessageToast.h"
#include "ui/BoardFrame.h"

namespace ZQ::Slot::Slots {

static const auto payColumns = engine::Class<PayColumns>("ZQ::Slot::Slots::PayColumns")
                                   .base<ZQVObject>()
                                   .field("m_txtCounts", &PayColumns::m_txtCounts)
                                   .field("m_txtPays", &PayColumns::m_txtPays);
static const auto picture =
    engine::Class<SymbolImage>("ZQ::Slot::Slots::SymbolImage").field("symbol", &SymbolImage::symbol);

void PayColumns::onCreate() {
    ZQVObject::onCreate();
    // In a wide window the pages begin at the upper edge.
    for (const auto* page : object().findAll<BoardFrame>()) MessageToast::giveWay(*page->object().children().front());
}

bool PayColumns::takeModel() {
    m_model = context().share<ZQMSlotModel>();
    return m_model != nullptr;
}

void PayColumns::write(engine::Text* text, const std::string& key) const {
    if (!text) return;
    // A machine's own text wins over the shared one: "slots.<handle>.<key>" is tried first, then
    // "slots.<key>".
    const std::string own = localizable("slots." + m_model->handle() + "." + key);
    text->setText(own.empty() ? localizable("slots." + key) : own);
}

void PayColumns::writePays(Order order, bool shifted) {
    const auto at = [](const Texts& texts, std::int32_t i) {
        // Machines may have more symbols than the page has texts, so an id out of range gives
        // null.
        return i >= 0 && i < std::ssize(texts) ? texts[static_cast<std::size_t>(i)].get() : nullptr;
    };
    for (const auto& [id, symbol] : m_model->symbols()) {
        // When shifted, only the pays move down by one: symbol 3 writes to m_txtPays[2], and
        // symbol 0 has no place and is skipped.
        engine::Text *counts = at(m_txtCounts, id), *pays = at(m_txtPays, shifted ? id - 1 : id);
        std::string left, right;
        const std::int32_t most = symbol->payCount();
        for (std::int32_t i = 1; i <= most; ++i) {
            const std::int32_t count = order == Order::Ascending ? i : most + 1 - i;
            // Counts that pay nothing get no row in either column, so the rows stay level. Pays of
            // 5 for three and 20 for four give "3-\n4-" beside "5\n20" in ascending order.
            if (symbol->pay(count) <= 0) continue;
            const char* next = right.empty() ? "" : "\n";
            left += next + std::to_string(count) + "-";
            right += next + std::to_string(symbol->pay(count));
        }
        // Without the shift a symbol needs both texts; with it, the pays alone are enough.
        if (!pays || (!counts && !shifted)) continue;
        pays->setText(right);
        engine::setText(counts, left);
    }
}

void SymbolImage::engineStart() {
    const auto* slot = object().findAbove<ZQWSlot>();
    auto* image = get<engine::Image>();
    // Outside a machine there is no sprite either, and the object hides itself.
    const auto sprite = slot ? slot->symbol(symbol) : nullptr;
    if (image) image->setSprite(sprite);
    object().setActive(sprite != nullptr);  // not every machine has all symbols
}

}  // namespace ZQ::Slot::Slots
