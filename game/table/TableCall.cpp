#include "game/table/TableCall.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQVGame.h"
#include "session/ZQSession.h"
#include "social/chat/ContactNews.h"
#include "ui/Arrival.h"

static const auto declaration = engine::Class<TableCall>("TableCall")
                                    .base<ZQVObject>()
                                    .field("m_body", &TableCall::m_body)
                                    .field("m_text", &TableCall::m_text);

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
    const std::string key = model && table_->isCovered() ? model->waitsFor() : "";
    m_body->setActive(!key.empty());
    const double now = engine::world().realTime();
    if (key.empty()) {
        next_ = 0;
    } else if (now >= next_) {
        next_ = now + 5;
        m_text->setText(localizable(key));
        Arrival::land(*m_body, 1.4f);
    }
}
