#pragma once
#include <string>
#include <utility>
#include <vector>

#include "core/Names.h"
#include "game/table/Names.h"
#include "game/table/ZQMGameObject.h"

namespace ZQ::Game::Common {

/// The rules of one table, read from the server or chosen by the player who creates it. Each game derives its own
/// class, with its own lists and settings. The rules that a player last used for a game are stored on the device, and a
/// private table's password in the protected storage. Money is in hundredths of a chip.
class ZQMGameConvention : public ZQMGameObject {
public:
    explicit ZQMGameConvention(std::string name);

    virtual bool loadConvention(const ZQDataPtr& data);
    virtual void useDefault();
    virtual ZQDataPtr saveConvention() const;
    /// The rules that the player used last. Null if there are none.
    ZQDataPtr restoreConvention() const;
    void storeConvention(const ZQDataPtr& data) const;
    bool useLast();
    bool loadDefault();
    /// Whether the player can pay the bet.
    bool checkBalance() const;
    virtual std::string betToString() const;
    /// The captions and texts with which views show the rules.
    virtual std::vector<std::pair<std::string, std::string>> displayableFields() const { return {}; }
    virtual std::vector<std::string> displayableFields2() const { return {}; }

    std::shared_ptr<ZQMTable> m_table;
    /// The game's handle.
    std::string m_name;
    std::vector<std::int32_t> m_placesList{1};
    std::int32_t m_placeCount = 0;
    bool m_teamplay = false;
    /// How many chips make the bet, and what one costs.
    std::int32_t m_chipCount = 1, m_chipPrice = 0;
    std::int32_t m_bet = 0;
    std::vector<std::int32_t> m_betsList;
    /// The club's share in percent.
    std::int32_t m_fee = 11;
    std::int32_t m_timeTurn = 0, m_timeGame = 0;
    /// The speeds to choose from: their names, and the seconds of a turn and of a game.
    std::vector<std::string> m_timesList;
    std::vector<std::int32_t> m_timeTurnList, m_timeGameList;
    std::string m_password;
    bool m_private = false, m_watch = true;

private:
    std::string path() const;
    std::string passwordName() const;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQMGameConvention;
