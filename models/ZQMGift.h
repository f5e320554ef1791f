#pragma once
#include "models/Keepsake.h"

namespace ZQ::Models {

/// A gift of the catalogue: sold by units of time.
class ZQMGift : public Keepsake {
public:
    explicit ZQMGift(std::int32_t id = 0);
    /// A new object that the store doesn't know.
    static std::shared_ptr<ZQMGift> gift() { return std::make_shared<ZQMGift>(); }
    /// The shared entry of an id.
    static std::shared_ptr<ZQMGift> zqGift(std::int32_t gid);

    std::string eventInfoName() const;
    /// Whether prices and units are fresh, so that no request is needed.
    bool skipQuery() const { return isYoung(300'000); }
    void setUpdate();

    /// Its position in the latest list of presents.
    std::int32_t m_order = 0;
    // The server's values "avl_user", "avl_from" and so on, unchanged.
    std::int32_t m_avlUser = 0, m_avlFrom = 0, m_avlTill = 0, m_exsFrom = 0, m_exsTill = 0;
    /// m_unit is the length of a unit in seconds, m_unitPrice its price in hundredths of a chip.
    std::int32_t m_unit = 0, m_unitPrice = 0;
    std::int32_t m_unitMin = 0, m_unitMax = 0, m_unitDef = 1;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMGift;
