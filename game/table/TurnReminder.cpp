/*
 * Reminds the player of a covered table that waits for them, and leads back to it when pressed.
 * begin() hangs the reminder under the root's CallPlace; engineUpdate() follows the table's model
 * in each frame and repeats the entrance every five seconds. press() is reached through the
 * operation registered below and uncovers the table. The reminder only watches the table and
 * retires when the table or the active session is gone.
 */
#include "game/table/TurnReminder.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQVGame.h"
#include "session/ZQSession.h"
#include "social/chat/MessageToast.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQVModalManager.h"

static const auto declaration = engine::Class<TurnReminder>("TurnReminder")
                                    .base<ZQVObject>()
                                    .field("m_body", &TurnReminder::m_body)
                                    .field("m_plate", &TurnReminder::m_plate)
                                    .field("m_text", &TurnReminder::m_text)
                                    .operation("press", &TurnReminder::press);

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
    // After a lost connection the model is out of date. The table begins anew once the connection is back.
    if (!table_ || !ZQApplication::app()->session()->isActive()) return retire(true);
    const auto& model = table_->m_model();
    // Empty if the table is in view or its model waits for nothing; the reminder is then hidden
    // but stays ready for the next wait.
    const std::string key = model && table_->isCovered() ? model->waitsFor() : "";
    m_body->setActive(!key.empty());
    const double now = engine::world().realTime();
    if (key.empty()) {
        // Clearing the time lets the next reminder pop in at once.
        next_ = 0;
    } else if (now >= next_) {
        // Real time is used, and the text is read anew only at each repeat, so a changed key may
        // take up to five seconds to show.
        next_ = now + 5;
        m_text->setText(localizable(key));
        EntranceAnimation::popIn(*m_plate, 1.4f);
    }
}

void TurnReminder::press() {
    const auto* modals = ZQVModalManager::manager();
    // While another modal is still waiting to be shown, the press is ignored and the reminder
    // stays.
    if (!table_ || !modals || modals->isModalWaitShow()) return;
    engine::input().blockAfterClose();
    table_->uncover();
}
