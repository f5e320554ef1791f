#include "game/table/TableTip.h"

#include "engine/Class.h"
#include "engine/Text.h"
#include "game/table/ZQVGame.h"
#include "social/chat/ContactNews.h"

static const auto declaration = engine::Class<TableTip>("TableTip")
                                    .base<ZQVGameModal>()
                                    .field("m_body", &TableTip::m_body)
                                    .field("m_message", &TableTip::m_message);

void TableTip::say(ZQ::Game::Common::ZQVGame& table, const std::string& text) {
    static const engine::Template<ZQVModal> sheet("TableTip");
    auto* tip = dynamic_cast<TableTip*>(table.modalCreate(sheet, &table, true));
    if (!tip) return;
    tip->showModal(0.01f, 3);
    tip->m_message->setText(text);
    tip->m_there = table.object().find("TipPlace");
}

void TableTip::onShowModal() {
    ZQVGameModal::onShowModal();
    if (!m_there) return;
    engine::Vec3 at = m_body->place().worldPosition();
    at.y = m_there->place().worldPosition().y;
    m_body->place().setWorldPosition(at);
    ContactNews::giveWay(*m_body);  // in a wide window it stands in the bar
    m_body->place().setSize({m_body->place().width(), m_there->place().height()});
}
