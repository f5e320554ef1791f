#include "ui/BackgroundTask.h"

#include "core/ZQEvent.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/TextInput.h"
#include "ui/Errors.h"
#include "ui/ZQVModalError.h"
#include "ui/ZQVModalManager.h"

void BackgroundTask::reportError(engine::Value why) {
    callbackDelay(&BackgroundTask::onTell, zqEvent("", 0, {}, std::move(why)));
}

void BackgroundTask::onTell(ZQEvent& e) {
    // A message would interrupt a player who is typing: so it waits.
    const auto* focused = engine::input().focused();
    const auto* line = focused ? focused->get<engine::TextInput>() : nullptr;
    if (line && line->editing()) return reportError(e.m_data);
    // Elsewhere a modal, since the error scene would take the player away from a table.
    if (isAwaited())
        showError(e.m_data);
    else
        ZQVModalManager::manager()->modalShow<ZQVModalError>(e.m_data);
}
