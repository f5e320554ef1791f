// ZQBank's purchases in the platform's store, from the press to the check of the receipt.
#include <algorithm>
#include <nlohmann/json.hpp>

#include "app/ZQApplication.h"
#include "bank/ZQBank.h"
#include "bank/ZQStoreObserver.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "services/ZQGameCenter.h"
#include "services/ZQHttpData.h"
#include "session/ZQSession.h"

namespace ZQ::Modules::Bank {

static constexpr const char* purchasesFile = "userData/purchases";

void ZQBank::buyFeature(const std::string& productId) {
    if (waiting_.isWait()) return;
    logMsg("Buy Feature " + productId);
    if (isOthers(productId) && (holds(productId) || isToBeApproved(productId))) return bought(productId, othersOpen);
    buying_ = productId;
    waiting_.begin(nullptr);
    if (holds(productId)) {
        hurry();
        return checkAll();
    }
    if (auto* service = ZQApplication::app()->gameCenter()) service->skip();
    remember(productId);
    m_storeObserver->buyFeature(productId);
}

bool ZQBank::isReady() const {
    const auto* session = ZQApplication::app()->session();
    return session->isActive() && session->isValid();
}

void ZQBank::onPurchaseFinished(ZQEvent& e) {
    const auto result = e.m_data.share<StoreResult>();
    if (!result) return;
    if (isReady())
        handle(result, e.isError());
    else
        results_.emplace_back(result, e.isError());
}

void ZQBank::handle(const std::shared_ptr<StoreResult>& result, bool failed) {
    if (result->m_deferred) {
        if (const auto known = nextToEnd(result->m_product)) {
            constexpr std::int64_t week = 7 * 24 * 3'600'000;
            known->attrAdd("approval", ZQCommon::now() + week);
            m_lastPurchases.save(purchasesFile);
        }
        return postpone(result->m_product);
    }
    if (failed) {
        logMsg("Product purchase Failed");
        waited(result->m_product);
        // A failure from an earlier run says nothing about what is open now.
        if (buying_ == result->m_product) {
            forget(result->m_product, 1);
            buying_.clear();
        }
        eventSend(eventFinished, this);
        return;
    }
    const bool known = std::any_of(purchases_.begin(), purchases_.end(),
                                   [&](const Purchase& p) { return p.receipt == result->m_receipt; });
    if (known) return;
    logMsg(fmt::format("Product {} purchase Success", result->m_product));
    purchases_.push_back({result->m_product, result->m_receipt});
    purchases_.back().handedBack = result->m_handedBack;
    hurry();
    check(purchases_.back());
    eventSend(eventFinished, this);
}

void ZQBank::checkAll() {
    if (!isReady()) return;
    for (Purchase& purchase : purchases_) check(purchase);
}

void ZQBank::check(Purchase& purchase) {
    if (purchase.check || purchase.answered || purchase.refused || isOthers(purchase.product)) return;
    const auto* app = ZQApplication::app();
    const auto data = zqData("data");
    const auto info = data->nodeAdd("info");
    info->attrAdd("key", app->session()->key());
    info->attrAdd("project", app->projectId());
    info->attrAdd("cm", "check_receipt");
    info->attrAdd("p_system", m_platform);
    if (m_isSandbox) info->attrAdd("test", "1");
    data->nodeAdd(item(purchase.receipt));
    purchase.check = data;
    ++purchase.checks;
    if (app->session()->httpSend(m_pathCheckReceipt, data, zqCallback(this, &ZQBank::onCheckReceiptCVS))) return;
    purchase.check = nullptr;
    checkLater(purchase);
}

void ZQBank::waited(const std::string& product) {
    if (buying_ == product) waiting_.end();
}

void ZQBank::postpone(const std::string& product) {
    if (buying_ != product || !waiting_.isWait()) return;
    waiting_.end();
    ZQApplication::app()->manager()->eventSend(zqEvent(eventFinished, 0, this, this, product));
}

/// Checks again at once, since most servers only stumble, and then every minute. The player reads that it comes later:
/// "failed" would make them pay twice.
void ZQBank::checkLater(Purchase& purchase) {
    checkInAMinute();
    if (!std::exchange(purchase.repeated, true)) return check(purchase);
    postpone(std::string(purchase.product));
}

void ZQBank::checkInAMinute() {
    eventUnschedule(uniqueEvent("check"));
    eventSchedule(uniqueEvent("check"), 1, 60'000, 60'000);
}

/// Makes the wait end soon, even if the store or the server doesn't answer: at a table the hand goes on.
void ZQBank::hurry() {
    eventUnschedule(uniqueEvent("slow"));
    eventSchedule(uniqueEvent("slow"), 1, 10'000, 10'000);
}

void ZQBank::onSlow(ZQEvent&) {
    if (listRequest_) eventSend(eventSlow, this);
    if (listWaits_) raiseList(Shelf::StoreFailed);  // what the store sells follows when it answers
    if (holds(buying_)) postpone(std::string(buying_));
}

/// Sends the receipt exactly as it came: its signature covers every letter.
ZQDataPtr ZQBank::item(const std::string& receipt) const {
    auto item = zqData("item");
    if (m_platform != "google_u") {
        item->attrAdd("receipt", ZQCommon::urlEncode(receipt));
        return item;
    }
    using nlohmann::json;
    const auto read = [](const std::string& text) { return json::parse(text, nullptr, false); };
    const auto member = [](const json& object, const char* name) {
        const auto found = object.is_object() ? object.find(name) : object.end();
        return object.is_object() && found != object.end() && found->is_string() ? found->get<std::string>()
                                                                                 : std::string();
    };
    const json payload = read(member(read(receipt), "Payload"));
    const std::string purchase = member(payload, "json");
    item->attrAdd("jsonData", ZQCommon::urlEncode(purchase));
    item->attrAdd("purchaseToken", ZQCommon::urlEncode(member(read(purchase), "purchaseToken")));
    item->attrAdd("signature", ZQCommon::urlEncode(member(payload, "signature")));
    return item;
}

void ZQBank::onCheckReceiptCVS(ZQEvent& e) {
    auto* http = e.m_data.as<ZQHttpData>();
    const auto found =
        !http ? purchases_.end() : std::find_if(purchases_.begin(), purchases_.end(), [&](const Purchase& p) {
            return p.check && p.check == http->requestData();
        });
    if (found == purchases_.end()) return;
    found->check = nullptr;
    const std::string product = found->product;
    const auto answer = answerOf(e);
    if (!answer) return checkLater(*found);
    if (answer->isName("ok")) {
        logMsg("Purchase Successful");
        track("buy_cash", answer->attr("transaction_id").value_or(""), find(product).get());
        finish(*found, 0);
    } else {
        logMsg("Purchase Failed");
        found->refused = true;
    }
    ZQApplication::app()->session()->balance(true);
}

void ZQBank::onBalance(ZQEvent& e) {
    if (e.isError()) return;
    const auto refused = [](const Purchase& p) { return p.refused; };
    for (auto found = purchases_.begin();
         (found = std::find_if(purchases_.begin(), purchases_.end(), refused)) != purchases_.end();) {
        found->refused = false;
        // For a receipt that was credited already, the server may send its transaction again, or refuse it like a bad
        // one. A player who has paid must not read that they haven't: from the second check on, a refusal counts as
        // credited.
        finish(*found, found->checks > 1 || found->handedBack ? 0 : 1);
    }
}

void ZQBank::finish(Purchase& purchase, std::int64_t error) {
    const std::string product = purchase.product;
    purchase.answered = true;
    waited(product);
    const bool all = std::all_of(purchases_.begin(), purchases_.end(),
                                 [&](const Purchase& p) { return p.product != product || p.answered; });
    if (all) {
        // The store confirms a product, not a receipt.
        m_storeObserver->completeTransaction(product);
        forget(product, std::erase_if(purchases_, [&](const Purchase& p) { return p.product == product; }));
    }
    raiseBought(product, error, {});
}

/// A server that has forgotten the session refuses its receipts: they are checked again, as if for the first time.
void ZQBank::onSessionClose(ZQEvent&) {
    listRequest_ = nullptr;
    orders_.clear();
    m_pressed.clear();
    failure_ = nullptr;
    for (Purchase& purchase : purchases_)
        if (std::exchange(purchase.refused, false)) --purchase.checks;
}

/// Goes on with what was paid and is not credited yet. The store hands back purchases from an earlier run once it has
/// started.
void ZQBank::resume() {
    checkAll();
    if (!m_storeObserver->isInitialized() && !remembered().empty()) getStore();
}

void ZQBank::onCheckAgain(ZQEvent&) {
    if (isReady()) resume();
}

bool ZQBank::holds(const std::string& product) const {
    return std::any_of(purchases_.begin(), purchases_.end(), [&](const Purchase& p) { return p.product == product; });
}

std::vector<ZQDataPtr> ZQBank::notes(const std::string& product) const {
    auto notes = m_lastPurchases.contentData()->m_nodes;
    std::erase_if(notes, [&](const ZQDataPtr& note) { return note->attr("product_id") != product; });
    return notes;
}

/// The note of the purchase that ends next; null when there is none. The store doesn't tell which of several it means.
/// Those that wait for no approval end first, then the one whose wait would be over first.
ZQDataPtr ZQBank::nextToEnd(const std::string& product) const {
    const auto open = notes(product);
    const auto next = std::ranges::min_element(open, {}, [](const auto& note) { return note->attrLong("approval"); });
    return next == open.end() ? nullptr : *next;
}

/// Whether another player has bought it. What guests buy belongs to whoever is logged on.
bool ZQBank::isOthers(const std::string& product) const {
    return std::ranges::any_of(notes(product), [](const ZQDataPtr& note) {
        const std::int32_t buyer = note->attrInt("user");
        return buyer > 0 && buyer != ZQApplication::app()->session()->id();
    });
}

/// The store doesn't tell when an approval is refused: after a week there will be none.
static bool waitsForApproval(const ZQDataPtr& note) {
    return note->attrLong("approval") > ZQCommon::now();
}

bool ZQBank::isToBeApproved(const std::string& product) const {
    return std::ranges::any_of(notes(product), waitsForApproval);
}

/// Notes that a purchase begins. An earlier one that never ended, as when the client was closed in the store's dialog,
/// goes now.
void ZQBank::remember(const std::string& product) {
    auto& notes = m_lastPurchases.contentData()->m_nodes;
    std::erase_if(
        notes, [&](const ZQDataPtr& note) { return note->attr("product_id") == product && !waitsForApproval(note); });
    const auto* session = ZQApplication::app()->session();
    const auto& begun = notes.emplace_back(zqData("purchase"));
    begun->attrAdd("product_id", product);
    begun->attrAdd("user", session->isGuest() ? 0 : session->id());
    m_lastPurchases.save(purchasesFile);
}

/// Removes the notes of `count` purchases that have ended.
void ZQBank::forget(const std::string& product, std::size_t count) {
    for (; count > 0; --count)
        if (const auto ended = nextToEnd(product)) std::erase(m_lastPurchases.contentData()->m_nodes, ended);
    m_lastPurchases.save(purchasesFile);
}

std::vector<std::string> ZQBank::remembered() const {
    std::vector<std::string> ids;
    for (const auto& node : m_lastPurchases.contentData()->m_nodes)
        if (auto id = node->attr("product_id"); id && !id->empty()) ids.push_back(*id);
    return ids;
}

}  // namespace ZQ::Modules::Bank
