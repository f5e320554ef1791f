/*
 * Shows one entry of the list of tops, with title, icon and highlight, and forwards its press. The
 * holder keeps the delegate and the highlight state itself and hands both to the cell in
 * onSetItem().
 */
#include "tops/ZQVTopCell.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "models/ZQMRoom.h"
#include "tops/TopLook.h"

static const auto topCell = engine::Class<ZQVTopCell>("ZQVTopCell")
                                .base<ZQVScrollCell>()
                                .optional("buttonIcon", &ZQVTopCell::buttonIcon)
                                .optional("CaptionText", &ZQVTopCell::CaptionText)
                                .optional("Panel", &ZQVTopCell::Panel)
                                .optional("HighlightSelection", &ZQVTopCell::HighlightSelection)
                                .operation("onButtonPress", &ZQVTopCell::onButtonPress);
static const auto topHolder = engine::Class<ZQVTopCellHolder>("ZQVTopCellHolder").base<ZQVScrollCellHolder>();

void ZQVTopCell::setItem(engine::Value item) {
    ZQVScrollCell::setItem(std::move(item));
    m_room = m_context.share<ZQMRoom>();
    update();
}

void ZQVTopCell::update() {
    if (!m_room) return;
    engine::setText(CaptionText, TopLook::title(m_room->m_handle, m_room->m_name));
    if (!buttonIcon) return;
    const auto icon = TopLook::icon(m_room->m_handle);
    // Without an icon the image is switched off and its sprite dropped, so that a cell given
    // another item shows nothing of the one before.
    buttonIcon->object().setActive(icon != nullptr);
    buttonIcon->setSprite(icon);
}

void ZQVTopCell::onButtonPress() {
    if (OnButtonPress) OnButtonPress(*this);
}

const std::string& ZQVTopCell::handle() const {
    // Needs a room to be set; update() is the one that copes without.
    return m_room->m_handle;
}

void ZQVTopCell::highlight(bool on) {
    engine::setActive(HighlightSelection, on);
    engine::setActive(Panel, !on);
}

void ZQVTopCellHolder::onSetItem(const engine::Value& item) {
    ZQVScrollCellHolder::onSetItem(item);
    // The delegate is copied, so one assigned to the holder later reaches the cell only when an
    // item is set again.
    if (auto* top = dynamic_cast<ZQVTopCell*>(m_cell.get())) top->OnButtonPress = OnButtonPress;
    highlight(needTurnOnHighlightSelection);
}

void ZQVTopCellHolder::highlight(bool on) {
    // Stored first, because without a cell nothing else happens here; onSetItem() applies the
    // stored state later.
    needTurnOnHighlightSelection = on;
    if (auto* top = dynamic_cast<ZQVTopCell*>(m_cell.get())) on ? top->turnOnHighlight() : top->turnOffHighlight();
}
