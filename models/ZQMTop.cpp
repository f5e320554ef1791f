/*
 * Keeps the rows of top lists and decides how long they may be shown. Lists come from the store by
 * name, so those who ask for the same name share one. Each half is set by itself, which ends its
 * waiting and renews the time that both halves share.
 */
#include "models/ZQMTop.h"

#include "core/ZQCommon.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"

namespace ZQ::Models {

std::shared_ptr<ZQMTopUser> ZQMTopUser::zqTopUser(const std::shared_ptr<ZQMUser>& user,
                                                  const std::shared_ptr<ZQMTop>& top, std::int32_t place,
                                                  std::int32_t move, double rate) {
    auto row = std::make_shared<ZQMTopUser>(user->m_id());
    row->m_user = user;
    row->m_top = top;
    row->m_place = place;
    row->m_move = move;
    row->m_rate = rate;
    return row;
}

std::shared_ptr<ZQMTop> ZQMTop::zqTop(const std::string& name) {
    if (name.empty()) return nullptr;
    // Looks first, so that a known list keeps its rows.
    if (auto known = m_storage()->topFind(name)) return known;
    return m_storage()->topAdd(std::make_shared<ZQMTop>(name));
}

void ZQMTop::queryInfo() {
    m_storage()->topInfo(name());
}

void ZQMTop::usersSet(Users users) {
    m_last = ZQCommon::now();
    m_usersAwaited = false;
    m_users = std::move(users);
}

void ZQMTop::usersWinSet(Users users) {
    m_last = ZQCommon::now();
    m_users2Awaited = false;
    m_users2 = std::move(users);
}

bool ZQMTop::isValid() const {
    return isValid(ZQCommon::now());
}

bool ZQMTop::isValid(std::int64_t now) const {
    // A negative life never ends. With 300000, a list filled at 1000000 is valid up to 1299999.
    return m_last > 0 && !m_usersAwaited && !m_users2Awaited && (m_life < 0 || now < m_last + m_life);
}

bool ZQMTop::isExpire() const {
    return isExpire(ZQCommon::now());
}

}  // namespace ZQ::Models
