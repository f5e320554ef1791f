/*
 * Builds awards from their id and shares one object for each id through the user store.
 */
#include "models/ZQMAward.h"

#include "core/ZQCommon.h"
#include "models/ZQStorage.h"
#include "session/ZQSession.h"

namespace ZQ::Models {

ZQMAward::ZQMAward(std::int32_t id) : Keepsake(id) {
    // The default id 0 has no texts or icon to look up. Id 7 reads "awards.a7title" and
    // "awards.a7desc".
    if (id > 0) {
        m_name = localizable(fmt::format("awards.a{}title", id), "Title");
        m_desc = localizable(fmt::format("awards.a{}desc", id), "Desc");
        m_icon = ZQSession::urlAward(id);
    }
    m_lastUpdate = ZQCommon::now();
}

std::shared_ptr<ZQMAward> ZQMAward::zqAward(std::int32_t aid) {
    if (auto known = m_storage()->awardFind(aid)) return known;
    return m_storage()->awardAdd(std::make_shared<ZQMAward>(aid));
}

std::string ZQMAward::eventInfoName() const {
    return fmt::format("/award/info/{}", m_id());
}

}  // namespace ZQ::Models
