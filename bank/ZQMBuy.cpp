/*
 * Names an offer by its product id, or else by which of its two amounts are below 1, and tells
 * store offers by m_defaultSystem.
 */
#include "bank/ZQMBuy.h"

namespace ZQ::Models {

std::string ZQMBuy::purchase() const {
    if (!m_productId.empty()) return m_productId;
    if (m_amountAI < 1) return "free.points";
    return m_amount < 1 ? "free.aigames" : "free.points.aigames";
}

bool ZQMBuy::isStore() const {
    return m_defaultSystem != "create" && m_defaultSystem != "multiple";
}

}  // namespace ZQ::Models
