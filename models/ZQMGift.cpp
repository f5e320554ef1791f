/*
 * Derives a gift's texts and icon address from its id, and looks in the store before it creates
 * and adds an entry.
 */
#include "models/ZQMGift.h"

#include "core/ZQCommon.h"
#include "models/ZQStorage.h"
#include "session/ZQSession.h"

namespace ZQ::Models {

ZQMGift::ZQMGift(std::int32_t id) : Keepsake(id) {
    // The default id 0 ends here, without title, description or icon.
    if (id < 1) return;
    m_name = localizable(fmt::format("gifts.g{}title", id));
    m_desc = localizable(fmt::format("gifts.g{}desc", id));
    m_icon = ZQSession::urlGift(id);
}

std::shared_ptr<ZQMGift> ZQMGift::zqGift(std::int32_t gid) {
    if (auto known = m_storage()->giftFind(gid)) return known;
    return m_storage()->giftAdd(std::make_shared<ZQMGift>(gid));
}

std::string ZQMGift::eventInfoName() const {
    return fmt::format("/gift/info/{}", m_id());
}

void ZQMGift::setUpdate() {
    m_lastUpdate = ZQCommon::now();
}

}  // namespace ZQ::Models
