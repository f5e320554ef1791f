/*
 * Fills a table's rules from defaults, from a server tree or from the rules stored on the device,
 * and writes them back as a tree with the same attributes. Storing splits that tree: the rules go
 * to a file, the password to the credential storage, and restoring joins them again before
 * loadConvention() reads the result. loadDefault() tries the stored rules first and falls back to
 * useDefault().
 */
#include "game/table/ZQMGameConvention.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQLocalizator.h"
#include "engine/Platform.h"
#include "models/ZQMTable.h"
#include "services/ZQFile.h"
#include "session/ZQSession.h"

namespace ZQ::Game::Common {

ZQMGameConvention::ZQMGameConvention(std::string name)
    : m_name(std::move(name)),
      m_betsList{2500, 5000, 10000, 50000, 100000, 500000, 1000000, 2500000, 10000000, 25000000, 50000000, 100000000},
      m_timesList{ZQLocalizator::text("game.game_speed_superblitz"), ZQLocalizator::text("game.game_speed_blitz"),
                  ZQLocalizator::text("game.game_speed_normal")},
      m_timeTurnList{20, 60, 100},
      m_timeGameList{60, 180, 300} {
    // The qualified call runs this class's version, as virtual calls in a constructor do not reach
    // derived classes. A derived class that replaces the lists must apply its defaults again.
    ZQMGameConvention::useDefault();
}

void ZQMGameConvention::useDefault() {
    const auto first = [](const std::vector<std::int32_t>& list) { return list.empty() ? 0 : list.front(); };
    m_placeCount = first(m_placesList);
    m_bet = first(m_betsList);
    m_timeTurn = first(m_timeTurnList);
    m_timeGame = first(m_timeGameList);
    // Without chips the price is 0, which avoids a division by zero. With the initial single chip
    // and the first bet, 2500, the price is 2500.
    m_chipPrice = m_chipCount < 1 ? 0 : m_bet / m_chipCount;
    m_fee = 11;
    m_teamplay = m_private = false;
    m_watch = true;
    m_password.clear();
}

bool ZQMGameConvention::loadConvention(const ZQDataPtr& data) {
    m_placeCount = data->attrInt("places");
    m_chipCount = data->attrInt("chcn");
    m_chipPrice = data->attrInt("chpr");
    m_bet = data->attrInt("bet");
    m_timeTurn = data->attrInt("turntime");
    m_timeGame = data->attrInt("roundtime");
    m_watch = data->attrBool("observe");
    const auto password = data->attr("key");
    // The attribute's presence alone marks the table private, so an empty key still counts.
    m_private = password.has_value();
    m_password = ZQCommon::urlDecode(password.value_or(""));
    return true;
}

ZQDataPtr ZQMGameConvention::saveConvention() const {
    auto data = std::make_shared<ZQData>("convention");
    data->attrAdd("places", m_placeCount);
    data->attrAdd("chcn", m_chipCount);
    data->attrAdd("chpr", m_chipPrice);
    data->attrAdd("bet", m_bet);
    data->attrAdd("turntime", m_timeTurn);
    data->attrAdd("roundtime", m_timeGame);
    data->attrAddBool("observe", m_watch);
    if (m_private) data->attrAdd("key", ZQCommon::urlEncode(m_password));
    return data;
}

// Each player on this device has rules and a password of their own.
static std::int32_t player() {
    return ZQApplication::app()->session()->id();
}

// The version is part of the path, so rules stored under another version are not found and
// loadDefault() uses the defaults.
std::string ZQMGameConvention::path() const {
    return fmt::format("userData/user{}/app.{}.game.{}.convention", player(), ZQApplication::app()->version(), m_name);
}

std::string ZQMGameConvention::passwordName() const {
    return fmt::format("user.{}.table.{}.password", player(), m_name);
}

// The file only says that there is a password.
constexpr const char* hasPassword = "private";

ZQDataPtr ZQMGameConvention::restoreConvention() const {
    ZQFileData file;
    if (!file.load(path()) || !file.contentData() || !file.contentData()->isName("convention")) return nullptr;
    ZQDataPtr data = file.contentData();
    // A key already in the file wins over the credential storage. The stored password is encoded
    // because loadConvention() decodes it.
    if (data->attrBool(hasPassword) && !data->isAttr("key"))
        data->attrAdd("key", ZQCommon::urlEncode(engine::credentials::load(passwordName()).value));
    data->attrDel(hasPassword);
    return data;
}

void ZQMGameConvention::storeConvention(const ZQDataPtr& data) const {
    // The caller's tree keeps its key, since only the clone loses it.
    const ZQDataPtr kept = data->clone();
    if (const auto password = data->attr("key")) {
        engine::credentials::save(passwordName(), ZQCommon::urlDecode(*password));
        kept->attrDel("key");
        kept->attrAddBool(hasPassword, true);
    }
    ZQFileData file;
    file.contentDataSet(kept);
    file.save(path());
}

bool ZQMGameConvention::useLast() {
    const ZQDataPtr last = restoreConvention();
    return last && loadConvention(last);
}

bool ZQMGameConvention::loadDefault() {
    if (!useLast()) useDefault();
    return true;
}

bool ZQMGameConvention::checkBalance() const {
    const auto* app = ZQApplication::app();
    return app && app->session() && app->session()->balance() >= m_bet;
}

std::string ZQMGameConvention::betToString() const {
    // With a chip price of 5000 the two numbers formatted are 100 and 50; otherwise a bet of 2500
    // is formatted as 25.
    if (m_chipCount == 50)
        return fmt::format(" {}/{}", ZQCommon::moneyFormatted(m_chipPrice / 50),
                           ZQCommon::moneyFormatted(m_chipPrice / 100));
    // the no-break space keeps the number beside the letter
    return "(L)\u00A0" + ZQCommon::moneyFormatted(m_bet / 100);
}

}  // namespace ZQ::Game::Common
