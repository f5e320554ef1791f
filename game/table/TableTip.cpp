/*
 * Shows short messages over a table and fits them to the table's window. The static showText()
 * methods create the modal, start it and hand it the text and the layout's "TipPlace".
 * onShowModal() then takes over the window's anchors and scale and moves the body. TableWin goes
 * through the same steps and afterwards narrows the body to its text.
 */
#include "game/table/TableTip.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "game/adapters/ZQVGameWindow.h"
#include "game/table/ZQVGame.h"
#include "screens/ZQSGame.h"
#include "social/chat/MessageToast.h"
#include "ui/EntranceAnimation.h"

static const auto declaration = engine::Class<TableTip>("TableTip")
                                    .base<ZQVGameModal>()
                                    .field("m_body", &TableTip::m_body)
                                    .field("m_message", &TableTip::m_message);

static const auto win = engine::Class<TableWin>("TableWin").base<TableTip>();

void TableTip::showText(ZQ::Game::Common::ZQVGame& table, const engine::Template<ZQVModal>& sheet,
                        const std::string& text, float seconds) {
    auto* tip = dynamic_cast<TableTip*>(table.modalCreate(sheet, &table, true));
    if (!tip) return;
    tip->showModal(0.01f, seconds);
    // onShowModal() uses m_there, and in a TableWin also the width of the text, so both must be
    // set by the time it runs.
    tip->m_message->setText(text);
    tip->m_there = table.object().find("TipPlace");
}

void TableTip::showText(ZQ::Game::Common::ZQVGame& table, const std::string& text) {
    static const engine::Template<ZQVModal> sheet("TableTip");
    showText(table, sheet, text, 3);
}

void TableTip::onShowModal() {
    ZQVGameModal::onShowModal();
    // The chat may stand beside the table, whose window is narrower then.
    if (const auto* window = m_owner ? m_owner->object().findAbove<ZQVGameWindow>() : nullptr) {
        // The tip covers the same part of the screen as the window, so that its body is placed
        // relative to the window and not to the whole screen.
        transform().setAnchors(window->transform().anchorMin(), window->transform().anchorMax());
        transform().setScale(window->transform().scale());
    }
    // Without a "TipPlace" the body keeps the position and height of its own layout.
    if (!m_there) return;
    engine::Vec3 at = m_body->transform().worldPosition();
    // Only the height on the screen comes from the "TipPlace"; the body stays where it is from
    // left to right.
    at.y = m_there->transform().worldPosition().y;
    m_body->transform().setWorldPosition(at);
    MessageToast::giveWay(object());  // the tip may lie lower, but the player reads one message at a time
    m_body->transform().setSize({m_body->transform().width(), m_there->transform().height()});
}

void TableWin::showText(ZQ::Game::Common::ZQVGame& table, std::int64_t money) {
    static const engine::Template<ZQVModal> sheet("TableWin");
    // A win that comes while the table is covered is dropped, not shown later.
    if (!table.isCovered()) TableTip::showText(table, sheet, "+" + ZQCommon::moneyFormatted3(money), 2);
}

void TableWin::onShowModal() {
    // This has to come first, because it sets the body's height, which is kept below.
    TableTip::onShowModal();
    constexpr float beside = 48;
    // The text's natural width with 48 on either side: a text of 200 gives 296. The body never
    // grows beyond its present width, so a body of 250 would stay at 250.
    const float width = m_message->measure({}).x + 2 * beside;
    m_body->transform().setSize({std::min(m_body->transform().width(), width), m_body->transform().height()});
    EntranceAnimation::popIn(*m_body, 0.4f, 3);
}
