#pragma once
#include <map>
#include <vector>

#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Models {

/// An offer of the bank: chips or a status, for money, for chips or for nothing. m_amount and m_profit are in
/// hundredths of a chip, m_amountStatusPoints is in whole chips.
class ZQMBuy : public ZQMObject {
public:
    enum Type : std::int32_t {
        FreeTimer = 1,
        FreeRegistration,
        FreePersonal,
        Rate,
        Wall,
        Points,
        Status,
        Progress,
        Exchange,
        FreeDaily,
        FreeVideo
    };
    /// The types in the server's older list, which numbers them differently.
    enum Older : std::int32_t {
        OlderTimer = 1,
        OlderWallFB = 5,
        OlderWallVK = 6,
        OlderBonus = 7,
        OlderConsumable = 12,
        OlderExternal = 22
    };
    static constexpr const char* olderRating = "10003";

    using ZQMObject::ZQMObject;
    /// The name by which statistics count purchases.
    std::string purchase() const;
    /// Whether the platform's store sells it. Otherwise the server does all.
    bool isStore() const;

    std::string m_icon, m_productId, m_title, m_group;
    std::int32_t m_order = 0;
    std::string m_description, m_currency;
    double m_price = 0;
    /// The chips, without m_profit.
    std::int64_t m_amount = 0;
    std::int32_t m_amountAI = 0, m_amountBonus = 0;
    std::string m_amountStatus;
    std::int32_t m_amountStatusPeriod = 0, m_amountStatusPoints = 0;
    std::int64_t m_profit = 0;
    std::int32_t m_progress = 0;
    std::string m_progressLabel;
    bool m_available = false;
    /// Whether it was taken just now: the next list says when there is another one.
    bool m_isTaken = false;
    std::int32_t m_availableCount = 0, m_type = 0, m_begin = 0, m_end = 0;
    ZQDataPtr m_info;
    /// When a free one can be had again, by ZQCommon::now().
    std::int64_t m_due = 0;
    std::shared_ptr<ZQMBuy> m_progressModel;
    std::string m_theme;
    std::int32_t m_total = 0, m_current = 0, m_lifetime = 0;
    std::map<std::int32_t, std::string> m_steps;
    /// Payment systems and their bonuses, as the server listed them.
    std::vector<std::pair<std::string, std::string>> m_systems;
    std::string m_defaultSystem = "create";
};

/// The offers that the bank shows now.
class Offers : public ZQObject {
public:
    /// Whether the offers are from the server's older list.
    bool m_older = false;
    std::vector<std::shared_ptr<ZQMBuy>> m_buys;
};

}  // namespace ZQ::Models

using ZQ::Models::Offers;
using ZQ::Models::ZQMBuy;
