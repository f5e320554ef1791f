/*
 * Turns the criteria of a player search into a key and back, and remembers when its results came
 * in. The constructor that takes criteria builds the key and hands it to the one that parses it,
 * so both ways give the same fields. zqFind asks the store first and adds a new search only if the
 * key isn't known.
 */
#include "models/ZQMFindUser.h"

#include "core/ZQCommon.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"

namespace ZQ::Models {

ZQMFindUser::ZQMFindUser(const std::string& key) : Stored(key) {
    auto parts = ZQCommon::stringToArray(key, "+");
    // A key with fewer parts is filled up with empty ones, so the reads below stay in range.
    parts.resize(5);
    m_nick = parts[0];
    m_gender = ZQCommon::stringToInt(parts[1]);
    m_online = ZQCommon::stringToBool(parts[2]);
    m_country = ZQCommon::stringToInt(parts[3]);
    m_countryGeo = ZQCommon::stringToInt(parts[4]);
}

ZQMFindUser::ZQMFindUser(const std::string& nick, std::int32_t gender, bool online, std::int32_t country,
                         std::int32_t countryGeo)
    : ZQMFindUser(makeKey(nick, gender, online, country, countryGeo)) {}

std::string ZQMFindUser::makeKey(const std::string& nick, std::int32_t gender, bool online, std::int32_t country,
                                 std::int32_t countryGeo) {
    return fmt::format("{}+{}+{}+{}+{}", ZQCommon::urlEncode(nick), gender, online ? 1 : 0, country, countryGeo);
}

std::shared_ptr<ZQMFindUser> ZQMFindUser::zqFind(const std::string& key) {
    if (auto known = m_storage()->findFind(key)) return known;
    return m_storage()->findAdd(std::make_shared<ZQMFindUser>(key));
}

bool ZQMFindUser::isValid() const {
    // m_update is -1 until users are set, so a new search isn't valid.
    return m_update > 0 && ZQCommon::now() < m_update + m_life;
}

void ZQMFindUser::m_users(Users users) {
    m_update = ZQCommon::now();
    users_ = std::move(users);
}

}  // namespace ZQ::Models
