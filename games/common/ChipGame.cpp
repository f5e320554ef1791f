#include "games/common/ChipGame.h"

#include "app/ZQApplication.h"
#include "session/ZQSession.h"

void ChipGame::coinIdSet(std::int32_t id) {
    m_isDelPosition = id == 0;
    if (coinUnits(id) > 0) m_coinIdCurrent = id;
}

std::int32_t ChipGame::coinId() const {
    if (m_coinIdCurrent) return m_coinIdCurrent;
    const std::int64_t most = purse();
    std::int32_t id = 3;
    while (id > 1 && most > 0 && coinUnits(id) > most) --id;
    return id;
}

std::int64_t ChipGame::purse() const {
    const auto* session = ZQApplication::app()->session();
    const std::int64_t unit = money(1);
    return session && unit > 0 ? std::max<std::int64_t>(0, session->m_balance) / unit : 0;
}

void ChipGame::done() {
    doneAt_ = chips();
    isSettled() ? doneSettled() : tellButtons();
}

/// The chips that lie there now may not be those that he meant.
void ChipGame::doneSettled() {
    if (!doneAt_ || !isSettled()) return;
    if (std::exchange(doneAt_, std::nullopt) == chips()) {
        sendDone();
        offerDue_ = true;
    }
    tellButtons();
}
