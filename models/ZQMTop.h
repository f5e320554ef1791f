#pragma once
#include <vector>

#include "engine/WeakRef.h"
#include "models/Stored.h"

namespace ZQ::Models {

class ZQMTop;

/// A row of a top list.
class ZQMTopUser : public ZQMObject {
public:
    using ZQMObject::ZQMObject;
    static std::shared_ptr<ZQMTopUser> zqTopUser(const std::shared_ptr<ZQMUser>& user,
                                                 const std::shared_ptr<ZQMTop>& top, std::int32_t place,
                                                 std::int32_t move, double rate);

    engine::WeakRef<ZQMUser> m_user;
    engine::WeakRef<ZQMTop> m_top;
    std::int32_t m_place = 0, m_move = 0;
    double m_rate = 0;
};

/// A list of the best players: "top_100", "top_rich", or one named by a game's handle. It has rows by rating and rows
/// by wins. The first two lists use only one of these halves.
class ZQMTop : public Stored {
public:
    using Stored::Stored;
    using Users = std::vector<std::shared_ptr<ZQMTopUser>>;
    /// The shared list of a name; null for an empty name.
    static std::shared_ptr<ZQMTop> zqTop(const std::string& name);

    std::string eventInfoName() const { return "/event/top/info/" + name(); }
    std::string eventInfoWinName() const { return "/event/top/win/" + name(); }
    void queryInfo();

    const std::string& name() const { return m_key(); }
    bool isName(std::string_view name) const { return m_key() == name; }
    const Users& usersGet() const { return m_users; }
    void usersSet(Users users);
    const Users& usersWinGet() const { return m_users2; }
    void usersWinSet(Users users);

    /// Whether it was never filled.
    bool isFirst() const { return m_last < 0; }
    bool isValid() const;
    bool isValid(std::int64_t now) const;
    bool isExpire() const;
    bool isExpire(std::int64_t now) const { return !isValid(now) && m_last > 0; }

    Users m_users, m_users2;
    std::int64_t m_life = 300'000, m_last = -1;
    /// Whether a half was requested and hasn't arrived since. Until then the list isn't valid.
    bool m_usersAwaited = false, m_users2Awaited = false;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMTop;
using ZQ::Models::ZQMTopUser;
