#pragma once
#include <map>
#include <vector>

#include "core/ZQObject.h"
#include "engine/Services.h"

namespace ZQ::Common {

/// How a purchase in the platform's store ended.
class StoreResult : public ZQObject {
public:
    std::string m_product, m_receipt;
    int m_reason = 0;
    /// Bought in an earlier run, or approved since.
    bool m_handedBack = false;
    /// Neither bought nor failed yet: somebody has to approve it, which may take days.
    bool m_deferred = false;
};

/// The platform's store as the bank sees it: what it sells, and how purchases end. A purchase stays open there until it
/// is completed.
class ZQStoreObserver : public ZQObject {
public:
    /// eventReceiveProductData carries the observer, eventErrorProductData a reason, and eventPurchaseFinished a
    /// StoreResult, with error 1 when nothing was bought.
    static constexpr const char *eventReceiveProductData = "/event/bank/list",
                                *eventErrorProductData = "/event/bank/error",
                                *eventPurchaseFinished = "/event/bank/purchase";

    void start(const std::vector<std::string>& ids);
    /// A product that cannot be bought is reported as a failed purchase.
    void buyFeature(const std::string& id);
    void completeTransaction(const std::string& id);
    bool isInitialized() const { return m_initialized; }

    bool m_initialized = false;
    std::vector<std::string> m_products;
    std::map<std::string, std::string> m_productTitles, m_descriptions, m_currencies;
    std::map<std::string, double> m_prices;

private:
    void OnInitialized();
    void OnInitializeFailed(engine::Store::Trouble reason);
    void ProcessPurchase(const std::string& id, const std::string& receipt);
    void OnPurchaseFailed(const std::string& id, int reason);
    void OnPurchaseDeferred(const std::string& id);
};

}  // namespace ZQ::Common

using ZQ::Common::StoreResult;
using ZQ::Common::ZQStoreObserver;
