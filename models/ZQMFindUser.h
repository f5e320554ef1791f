#pragma once
#include <vector>

#include "engine/WeakRef.h"
#include "models/Stored.h"

namespace ZQ::Models {

/// A search for players and what it found. Its key is made of the criteria: the encoded nick, gender, whether online,
/// country and the country they are in, joined by "+".
class ZQMFindUser : public Stored {
public:
    explicit ZQMFindUser(const std::string& key);
    ZQMFindUser(const std::string& nick, std::int32_t gender, bool online, std::int32_t country,
                std::int32_t countryGeo);
    static std::string makeKey(const std::string& nick, std::int32_t gender, bool online, std::int32_t country,
                               std::int32_t countryGeo);
    /// The shared search of a key.
    static std::shared_ptr<ZQMFindUser> zqFind(const std::string& key);
    static std::shared_ptr<ZQMFindUser> zqFind(const std::string& nick, std::int32_t gender, bool online,
                                               std::int32_t country, std::int32_t countryGeo) {
        return zqFind(makeKey(nick, gender, online, country, countryGeo));
    }

    std::string eventFindUser() const { return "/event/find/user/" + m_key(); }
    bool isValid() const;

    using Users = std::vector<std::shared_ptr<ZQMUser>>;
    const Users& m_users() const { return users_; }
    void m_users(Users users);

    std::int64_t m_update = -1, m_life = 100'000;
    /// URL-encoded, as in the key and in requests.
    std::string m_nick;
    /// Below 1: any.
    std::int32_t m_gender = 0, m_country = 0, m_countryGeo = 0;
    bool m_online = false;

private:
    Users users_;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMFindUser;
