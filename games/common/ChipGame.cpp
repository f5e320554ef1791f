#include "games/common/ChipGame.h"

#include "app/ZQApplication.h"
#include "game/table/LastStake.h"
#include "game/table/ZQMGameConvention.h"
#include "session/ZQSession.h"

void ChipGame::coinIdSet(std::int32_t id) {
    m_isDelPosition = id == 0;
    if (coinUnits(id) <= 0) return;
    // The coin that is lit when the table opens isn't the player's choice, and a high coin is only for this visit.
    if (id != coinId() && id <= middleCoin) keepStake(kind(), id);
    m_coinIdCurrent = id;
}

std::string ChipGame::kind() const {
    return fmt::format("{}_{}", m_convention ? m_convention->m_name : "", money(1));
}

std::int32_t ChipGame::coinId() const {
    if (m_coinIdCurrent) return m_coinIdCurrent;
    const std::int32_t kept = keptStake(kind());
    std::int32_t id = kept ? std::min(kept, middleCoin) : middleCoin;
    while (id > 1 && coinUnits(id) > purse() / 20) --id;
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

/// If the chips have changed since the player was done betting, nothing is sent: these may not be the chips they meant.
void ChipGame::doneSettled() {
    if (!doneAt_ || !isSettled()) return;
    if (std::exchange(doneAt_, std::nullopt) == chips()) {
        sendDone();
        offerDue_ = true;
    }
    tellButtons();
}
