#include "game/table/TurnReminder.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "game/table/ZQMGame.h"
#include "game/table/ZQVGame.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"
#include "social/chat/MessageToast.h"
#include "ui/EntranceAnimation.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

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

/// Returns the ids of the scene on top and of all modals.
static std::vector<std::int32_t> covers(const ZQVModalManager& modals) {
    std::vector ids{ZQApplication::app()->navigator()->LastSceneInStack()->uniqueId()};
    for (const auto& modal : modals.m_modals)
        if (modal) ids.push_back(modal->uniqueId());
    return ids;
}

void TurnReminder::engineUpdate() {
    // After a lost connection the model is out of date. The table begins anew once the connection is back.
    if (!table_ || !ZQApplication::app()->session()->isActive()) return retire(true);
    const auto& model = table_->m_model();
    const std::string key = model && table_->isCovered() ? model->waitsFor() : "";
    m_body->setActive(!key.empty());
    const auto& modals = *ZQVModalManager::manager();
    if (key.empty() || (!pressedOver_.empty() && covers(modals) != pressedOver_))
        pressedOver_.clear();
    else if (!pressedOver_.empty() && !modals.isModalWaitShow())
        return goBack();
    const double now = engine::world().realTime();
    if (key.empty()) {
        next_ = 0;
    } else if (now >= next_) {
        next_ = now + 5;
        m_text->setText(localizable(key));
        EntranceAnimation::popIn(*m_plate, 1.4f);
    }
}

/// During a wait, the press counts once that is over, unless something new covers the table by then, such as an error
/// that the player hasn't read.
void TurnReminder::press() {
    const auto* modals = ZQVModalManager::manager();
    if (!table_ || !modals) return;
    if (modals->isModalWaitShow())
        pressedOver_ = covers(*modals);
    else
        goBack();
}

void TurnReminder::goBack() {
    pressedOver_.clear();
    engine::input().blockAfterClose();
    table_->uncover();
}
