#pragma once
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"

/// Whether a table still shows a round that the server has counted. Results and places would then tell how it ends.
/// The table answers the event with an error.
inline bool isCountedRoundShown() {
    auto* manager = ZQEventManager::manager();
    const auto answer = manager ? manager->eventSend(manager, "ZQ_EVENT_ROUND_ASK", {}) : nullptr;
    return answer && answer->isError();
}
