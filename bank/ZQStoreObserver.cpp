/*
 * Turns the signals of engine::Store into the bank's three events. start() connects the signals
 * and requests the products, and OnInitialized fills the lists, keyed by product id, before it
 * reports them. A purchase goes from buyFeature() to the store and comes back as a StoreResult,
 * whose flags and error code tell how it ended.
 */
#include "bank/ZQStoreObserver.h"

#include <algorithm>

namespace ZQ::Common {

namespace {

/// Stores put the application's name behind a title: "100 chips (Velmaro)". Any kind of space may stand before it.
std::string withoutApplication(std::string title) {
    std::size_t end = title.find('(');
    if (end == std::string::npos) return title;
    // Steps back over one whole UTF-8 character, the space before the bracket. Bytes of the form
    // 10xxxxxx are a character's tail, so a no-break space (C2 A0) goes as a unit. In the example
    // above the bracket is at 10 and the title is cut to 9 bytes.
    while (end > 0 && (static_cast<unsigned char>(title[--end]) & 0xC0) == 0x80) {
    }
    title.resize(end);
    return title;
}

}  // namespace

void ZQStoreObserver::start(const std::vector<std::string>& ids) {
    // After a successful start a further call only repeats the event, so a new listener gets the
    // products already held.
    if (m_initialized) {
        logMsg("already loaded");
        eventSend(eventReceiveProductData, this);
        return;
    }
    auto& store = engine::Store::get();
    // The signals are connected before store.start(), so that none raised during the start is
    // lost.
    store.ready.connect(this, &ZQStoreObserver::OnInitialized);
    store.failed.connect(this, &ZQStoreObserver::OnInitializeFailed);
    store.purchased.connect(this, &ZQStoreObserver::ProcessPurchase);
    store.purchaseFailed.connect(this, &ZQStoreObserver::OnPurchaseFailed);
    store.purchaseDeferred.connect(this, &ZQStoreObserver::OnPurchaseDeferred);
    for (const auto& id : ids) logMsg("ZQBank request product " + id);
    logMsg("ProceduralLoadingBehavior IAPs");
    store.start(ids);
}

void ZQStoreObserver::OnInitialized() {
    logMsg("OnInitialized: PASS");
    m_initialized = true;
    m_products.clear();
    for (const auto& product : engine::Store::get().products()) {
        logMsg(
            fmt::format("STORE ITEM LOADED: {},{},{},{}", product.id, product.title, product.price, product.currency));
        // A product without a title is logged but stays out of m_products.
        if (product.title.empty()) continue;
        m_products.push_back(product.id);
        m_productTitles[product.id] = withoutApplication(product.title);
        m_descriptions[product.id] = product.description;
        m_prices[product.id] = product.price;
        m_currencies[product.id] = product.currency;
    }
    eventSend(eventReceiveProductData, this);
}

void ZQStoreObserver::OnInitializeFailed(engine::Store::Trouble reason) {
    using enum engine::Store::Trouble;
    const std::string text = reason == Unavailable          ? "PurchasingUnavailable"
                             : reason == NoProducts         ? "No products available"
                             : reason == UnknownApplication ? "App not known"
                                                            : "";
    logMsg(text);
    eventSend(eventErrorProductData, text);
}

void ZQStoreObserver::buyFeature(const std::string& id) {
    const auto products = engine::Store::get().products();
    const auto product = std::find_if(products.begin(), products.end(), [&](const auto& p) { return p.id == id; });
    if (product != products.end() && product->available) return engine::Store::get().buy(id);
    logMsg(product == products.end() ? "Buy Feature failed - no product" : "Buy Feature failed - product unavailable");
    // Refusals here end in the same event as the store's own failures, so a caller has one place
    // to listen.
    OnPurchaseFailed(id, -1);
}

void ZQStoreObserver::completeTransaction(const std::string& id) {
    engine::Store::get().confirm(id);
}

void ZQStoreObserver::ProcessPurchase(const std::string& id, const std::string& receipt) {
    const auto result = std::make_shared<StoreResult>();
    result->m_product = id;
    result->m_receipt = receipt;
    // A purchase that arrives before OnInitialized counts as one from an earlier run.
    result->m_handedBack = !m_initialized;
    eventSend(eventPurchaseFinished, result);
}

void ZQStoreObserver::OnPurchaseFailed(const std::string& id, int reason) {
    const auto result = std::make_shared<StoreResult>();
    result->m_product = id;
    result->m_reason = reason;
    eventSend(eventPurchaseFinished, result, 1);
}

// Sent without error 1, just like a finished purchase, so a listener must check m_deferred before
// it grants anything.
void ZQStoreObserver::OnPurchaseDeferred(const std::string& id) {
    const auto result = std::make_shared<StoreResult>();
    result->m_product = id;
    result->m_deferred = true;
    eventSend(eventPurchaseFinished, result);
}

}  // namespace ZQ::Common
