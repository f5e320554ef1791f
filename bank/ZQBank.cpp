/*
 * Fetches the bank's offers from the server, sends orders for them and reports how they ended.
 * createFeature(), getFeature() and offerFeature() build an order and hand it to order(), which
 * sends it and starts the wait. The answer reaches Order::on(), which ends the wait and calls the
 * handler kept in the order; results to tell go on through bought() and raiseBought(). orders_
 * holds what is unanswered, ordered_ and creating_ what the player waits for, and m_pressed what
 * they pressed and weren't told about yet. onLocator() builds the addresses, so it must run before
 * requests are sent.
 */
#include "bank/ZQBank.h"

#include <algorithm>
#include <cmath>

#include "app/ZQApplication.h"
#include "bank/ZQStoreObserver.h"
#include "core/Secrets.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "core/ZQLocalizator.h"
#include "engine/Platform.h"
#include "engine/Utf8.h"
#include "services/ZQHttpData.h"
#include "services/ZQTracker.h"
#include "session/ZQSession.h"
#include "ui/BackgroundTask.h"
#include "ui/Notice.h"

namespace ZQ::Modules::Bank {

/// A request for something from the server. Each receives its own answer, so that a late one never counts for the next.
struct ZQBank::Order : engine::Tracked, std::enable_shared_from_this<Order> {
    using Answer = void (ZQBank::*)(ZQEvent&, const Order&);
    Order(ZQBank& bank, std::string product, std::shared_ptr<ZQMBuy> offer, Answer answer)
        : bank(&bank), product(std::move(product)), offer(std::move(offer)), answer(answer) {}
    void on(ZQEvent& e) {
        // ended() erases this order from orders_, perhaps its last owner, and is passed a
        // reference to the order's own product. This pointer keeps both alive until the handler
        // returns.
        const auto self = shared_from_this();
        // Set before the handler runs, because the handler decides by it whether it may still open
        // a page in front of the player.
        isAwaited = bank->ended(product);
        (bank->*answer)(e, *this);
    }

    ZQBank* bank;
    std::string product;
    // Null if getFeature() didn't find the product in the list; track() then reports nothing.
    std::shared_ptr<ZQMBuy> offer;
    Answer answer;
    bool review = false, isAwaited = true;
};

/// Reports failures. When it is destroyed, failures that were not shown yet are dropped.
struct ZQBank::Failure : BackgroundTask {
    using BackgroundTask::reportError;
};

ZQBank::ZQBank() = default;
ZQBank::~ZQBank() = default;

bool ZQBank::onCreate() {
    if (!ZQObject::onCreate()) return false;
    const auto* app = ZQApplication::app();
    m_storeObserver = std::make_shared<ZQStoreObserver>();
    m_storeObserver->create();
    // Becomes the p_system parameter of the addresses that onLocator() builds, so it has to be set
    // before that event comes.
    m_platform = app->platformIsAndroid()                       ? "google_u"
                 : app->platformIsIos() || app->platformIsMac() ? "itunes_u"
                                                                : "yandex_html5";
    eventSign(ZQSession::eventLocator, &ZQBank::onLocator);
    eventSign(ZQSession::eventOpen, &ZQBank::onSessionOpen);
    eventSign(ZQSession::eventClose, &ZQBank::onSessionClose);
    eventSign(ZQSession::eventBalanceLoad, &ZQBank::onBalance);
    eventSign(ZQSession::eventBalanceUpdate, &ZQBank::onBalanceUpdate);
    eventSign(ZQStoreObserver::eventReceiveProductData, &ZQBank::onReceiveProductDataCvs);
    eventSign(ZQStoreObserver::eventErrorProductData, &ZQBank::onErrorProductDataCvs);
    eventSign(ZQStoreObserver::eventPurchaseFinished, &ZQBank::onPurchaseFinished);
    eventSign(uniqueEvent("check"), &ZQBank::onCheckAgain);
    eventSign(uniqueEvent("slow"), &ZQBank::onSlow);
    const bool loaded = m_lastPurchases.load("userData/purchases");
    // A file that can't be read, is empty or has another root is replaced by an empty list in
    // memory, so later code can rely on a "Purchases" root. contentData() is tested for null
    // before its name is read.
    if (!loaded || !m_lastPurchases.contentData() || !m_lastPurchases.contentData()->isName("Purchases"))
        m_lastPurchases.contentDataSet(zqData("Purchases"));
    return true;
}

void ZQBank::onLocator(ZQEvent&) {
    m_pathCvs = fmt::format("https://{}/v3_payment.php", ZQSession::getUrlCgi());
    // The next two addresses extend this one, so it comes first. They already contain a "?", which
    // is why parameters() starts with "&".
    m_pathCheckReceipt = fmt::format("https://{}/cgi-bin/payment.cgi", ZQSession::getUrlPs());
    m_pathGetItemsList = fmt::format("{}?cm=get_list&p_system={}", m_pathCheckReceipt, m_platform);
    m_pathAddFreePoints = fmt::format("{}?cm=add_free_points&p_system={}", m_pathCheckReceipt, m_platform);
    m_pathOfferFreePoints = fmt::format("https://{}/tools/pay_in.php?System=yandex", ZQSession::getUrlPs());
}

/// Called after every logon, wake and reconnection. Earlier requests are never answered.
void ZQBank::onSessionOpen(ZQEvent& e) {
    if (e.isError()) return;
    // Cleared at once, or the getStore() at the end would take the lost request for one still
    // under way and return without asking.
    const bool listAsked = std::exchange(listRequest_, nullptr) != nullptr;
    for (Purchase& purchase : purchases_) purchase.check = nullptr;
    // The results are moved out before the loop, so one that handle() might put back waits for the
    // next logon and doesn't disturb the iteration.
    for (const auto& [result, failed] : std::exchange(results_, {})) handle(result, failed);
    resume();
    // Emptied first, because bought() erases from orders_ through ended(), which would invalidate
    // a loop over it. The orders aren't sent again: they end as noAnswer, since the server may
    // have carried them out.
    const auto lost = std::exchange(orders_, {});
    for (const auto& order : lost) bought(order->product, noAnswer);
    if (listAsked) getStore();
}

// The part that requests to the payment script share. Callers add their own attributes under
// "user.", which lands in the node created here.
ZQDataPtr ZQBank::request(const char* command) const {
    const auto* app = ZQApplication::app();
    auto data = zqData("data");
    const auto user = data->nodeAdd("user");
    user->attrAdd("cm", command);
    user->attrAdd("project_id", app->projectId());
    user->attrAdd("mobile_id", app->code());
    user->attrAdd("key", app->session()->key());
    user->attrAdd("interface", app->language());
    return data;
}

// Null means that no usable answer came: the request failed, the data is of another type, or the
// root has no name or is an HTML page. A refusal by the server isn't null, so callers can tell
// "no" from "unknown".
ZQDataPtr ZQBank::answerOf(ZQEvent& e) {
    auto* http = e.m_data.as<ZQHttpData>();
    const auto answer = http && e.isOk() ? http->responseData() : nullptr;
    return answer && !answer->name().empty() && !engine::sameName(answer->name(), "html") ? answer : nullptr;
}

static void describeDevice(const ZQDataPtr& data) {
    const auto* app = ZQApplication::app();
    data->attrAdd("user.device", app->system(true));
    data->attrAdd("user.version", app->version());
}

void ZQBank::getStore() {
    // Comes before the test below, so purchases are checked even while a list is already on its
    // way.
    checkAll();
    // One list request at a time: whoever asks meanwhile is served by the same eventLoaded.
    if (listRequest_) return;
    logMsg("ZQBank get list");
    const auto data = request("list");
    data->attrAdd("user.url", "");
    describeDevice(data);
    listRequest_ = data;
    if (ZQApplication::app()->session()->httpSend(m_pathCvs, data, zqCallback(this, &ZQBank::onGetItemIdsCvs)))
        return hurry();
    listRequest_ = nullptr;
    // Nothing was sent, so no answer will raise this event. Without it, a BankShelf would go on
    // waiting.
    eventSend(eventLoaded, {}, 1);
}

void ZQBank::createFeature(const std::string& productId, const std::string& group, bool openReview) {
    const auto* items = m_storeItems.find(group);
    const auto* listed = items ? items->find(productId) : nullptr;
    // A new list may have come while the player was asked: the server gets the price that they have read.
    const auto pressed = std::find_if(m_pressed.rbegin(), m_pressed.rend(),
                                      [&](const auto& offer) { return offer->m_productId == productId; });
    // The last press of this product wins, then the current list. If neither has it, nothing is
    // sent and no wait begins.
    const auto offer = pressed != m_pressed.rend() ? *pressed : listed ? *listed : nullptr;
    if (!offer) return;
    const auto data = request("create");
    describeDevice(data);
    data->attrAdd("user.product_id", productId);
    // In hundredths: 4.99 becomes 499. Rounding matters, as a binary product of 498.9999 would
    // otherwise be cut to 498.
    data->attrAdd("user.price", std::llround(offer->m_price * 100));
    data->attrAdd("user.currency", offer->m_currency);
    data->attrAdd("user.system", offer->m_systems.empty() ? "" : offer->m_systems.back().first);
    const auto created = std::make_shared<Order>(*this, productId, offer, &ZQBank::onCreateFeature);
    // Set before sending, since onCreateFeature() reads it to choose between the review page and a
    // payment page.
    created->review = openReview;
    order(created, [&](const auto& cb) { return ZQApplication::app()->session()->httpSend(m_pathCvs, data, cb); });
}

/// Sends an order only once: its price may have been taken, even when no answer came. A player who presses again before
/// that only waits again.
void ZQBank::order(const std::shared_ptr<Order>& order, const std::function<bool(const ZQCallbackPtr&)>& send) {
    // While the player waits for one order, another press is dropped without an event.
    if (creating_.isWait()) return;
    ordered_ = order->product;
    creating_.begin(nullptr);
    // For example, A was slow at a table, the wait ended, and A is pressed again. A is still in
    // orders_, so it isn't sent twice, and the event makes the shelf say at once that it takes
    // long.
    if (std::any_of(orders_.begin(), orders_.end(), [&](const auto& o) { return o->product == order->product; }))
        return void(eventSend(eventOrderSlow, this));
    orders_.push_back(order);
    eventSchedule(eventOrderSlow, 1, 10'000, 10'000);
    // The order is stored before it is sent, so a failed send can take the usual way: bought()
    // removes it, ends the wait and reports error 1.
    if (!send(zqCallback(order.get(), &Order::on))) bought(order->product, 1);
}

/// Forgets the orders of this product. Returns whether the player still waited for it.
bool ZQBank::ended(const std::string& product) {
    std::erase_if(orders_, [&](const auto& order) { return order->product == product; });
    // If A was slow and the player now waits for B, A's late answer removes A but returns false,
    // and the wait for B goes on. goOn() is called only when the product matches.
    return ordered_ == product && goOn();
}

// Ends the wait but leaves the order in orders_, so its answer still counts. The result tells
// BankShelf whether anyone was waiting, and so whether to show its notice.
bool ZQBank::goOn() {
    const bool waited = creating_.isWait();
    creating_.end();
    return waited;
}

void ZQBank::onCreateFeature(ZQEvent& e, const Order& order) {
    logMsg("ZQBank onCreateFeature");
    const auto answer = answerOf(e);
    // Asked for even after a failure or without an answer, because the server may have changed the
    // balance all the same.
    ZQApplication::app()->session()->balance(true);
    if (!answer || !answer->isName("ok")) {
        logMsg(answer ? "Free item was not purchased" : "ZQBank onGetPoints error");
        // A refusal is 1 and silence is noAnswer: the player reads a different text for each.
        return bought(order.product, answer ? 1 : noAnswer);
    }
    logMsg(answer->toString());
    track("buy_" + order.offer->m_group, "", order.offer.get());
    // A player who has gone on playing isn't taken away from the table.
    if (order.review) {
        if (order.isAwaited) openReview();
    } else if (answer->isNode("url") || answer->isNode("js")) {
        // Here no page stands around the client that could run a script.
        const std::string link = answer->attr("url.link").value_or("");
        // Support reports contain this log, so the link passes through hideAddress() first.
        logMsg("Payin successful!!! " + secrets::hideAddress(link));
        // An answer with only "js" leaves the link empty, so it ends here as error 1, like a link
        // without https or one that comes when the player no longer waits.
        if (!order.isAwaited || !link.starts_with("https://")) return bought(order.product, 1);
        // No success is reported yet, since the payment has only begun. The wait is already over,
        // ended by Order::on().
        return openPage(link, order.product);
    }
    bought(order.product, 0);
}

/// Opens the page where the payment goes on. The chips come by themselves.
void ZQBank::openPage(const std::string& address, const std::string& product) {
    if (!engine::openAddress(address)) return bought(product, noBrowser);
    showNotice("lobby.modalExternalTitle", "lobby.modalExternalDescr", ZQLocalizator::text("lobby.modalExternalNo"));
}

void ZQBank::openReview() {
    engine::openAddress(m_urlReview);
    ZQFileString mark;
    // The mark says that the review page was asked for, not that a review was written.
    mark.contentStringSet("1");
    mark.save(reviewFile());
}

/// Parameters to add to an address that has some already: "&name=value" for each.
static std::string parameters(std::initializer_list<std::pair<const char*, std::string>> values, bool isTest) {
    std::string text;
    // Only values are encoded; names are used as they stand. For example, lang "en" and code "x"
    // in a sandbox give "&lang=en&code=x&test=1".
    for (const auto& [name, value] : values) text += fmt::format("&{}={}", name, ZQCommon::urlEncodeStd(value));
    return text + (isTest ? "&test=1" : "");
}

void ZQBank::getFeature(const std::string& productId) {
    const auto* app = ZQApplication::app();
    const std::string address = m_pathAddFreePoints + parameters({{"free_product_id", productId},
                                                                  {"key", app->session()->key()},
                                                                  {"lang", app->language()},
                                                                  {"project", app->projectId()},
                                                                  {"code", app->code()}},
                                                                 m_isSandbox);
    order(std::make_shared<Order>(*this, productId, find(productId), &ZQBank::onGetPoints),
          [&](const auto& cb) { return app->session()->httpSend(address, cb); });
}

void ZQBank::onGetPoints(ZQEvent& e, const Order& order) {
    logMsg("ZQBank onGetPoints");
    const auto answer = answerOf(e);
    if (answer && answer->isName("ok")) {
        logMsg("Free item purchase successful!!!");
        track("buy_free", "", order.offer.get());
        // Only a success changes the balance here, unlike in onCreateFeature(), where money may be
        // involved.
        ZQApplication::app()->session()->balance(true);
        return bought(order.product, 0);
    }
    logMsg(answer ? "Free item was not purchased" : "ZQBank onGetPoints error");
    // Too early: the screen's countdown says so already.
    constexpr std::int32_t notYet = 4;
    // Code 4 raises no event; Order::on() has already ended the wait. Any other refusal is
    // reported as 1, and a missing answer as noAnswer.
    if (!answer || answer->attrInt("code") != notYet) bought(order.product, answer ? 1 : noAnswer);
}

void ZQBank::offerFeature(const std::string& productId) {
    const auto offer = find(productId);
    // The address needs the offer's price and currency, so a product that isn't in the list can't
    // be ordered.
    if (!offer) return;
    const auto* app = ZQApplication::app();
    const std::string word = ZQCommon::getRndWord(14);
    // Amount is the plain price, such as 4.99, not hundredths as in createFeature(). The random
    // word goes into both the address and the body, so it is made once.
    const std::string address = m_pathOfferFreePoints + parameters({{"key", app->session()->key()},
                                                                    {"project_id", app->projectId()},
                                                                    {"session_key", app->session()->sid()},
                                                                    {"Amount", fmt::format("{}", offer->m_price)},
                                                                    {"window_id", app->projectId()},
                                                                    {"Currency", offer->m_currency},
                                                                    {"lang", app->language()},
                                                                    {"uid", std::to_string(app->session()->id())},
                                                                    {"phone", ""},
                                                                    {"service", productId},
                                                                    {"forsearch", word}},
                                                                   m_isSandbox);
    order(std::make_shared<Order>(*this, productId, offer, &ZQBank::onOfferPoints),
          [&](const auto& cb) { return app->session()->httpSend(address, std::optional("forsearch=" + word), cb); });
}

/// Reports only that no answer came: the payment goes on elsewhere, and the chips come by themselves.
void ZQBank::onOfferPoints(ZQEvent& e, const Order& order) {
    logMsg("ZQBank onGetPoints");
    const auto* http = e.m_data.as<ZQHttpString>();
    if (!http || e.isError()) {
        logMsg("ZQBank onGetPoints error");
        return bought(order.product, noAnswer);
    }
    // Only the first two characters count, in either case: "OK 17" is a success. A missing text
    // becomes empty and is logged as a refusal.
    std::string answer = http->responseString().value_or("").substr(0, 2);
    std::transform(answer.begin(), answer.end(), answer.begin(), [](unsigned char c) { return std::tolower(c); });
    if (answer == "ok")
        track("buy_free", "", order.offer.get());
    else
        logMsg("Free item was not purchased");
}

void ZQBank::bought(const std::string& product, std::int64_t error) {
    // Repeats what Order::on() did, without effect then. It is needed for callers that had no
    // answer: a failed send and the orders lost at a new logon.
    ended(product);
    const auto offer = error ? nullptr : find(product);
    if (offer && (offer->m_type == ZQMBuy::FreeDaily || offer->m_type == ZQMBuy::FreeTimer)) {
        // Until a new list comes, the offer is marked as used up, and BankShelf ignores presses on
        // offers that aren't available.
        offer->m_isTaken = true;
        offer->m_available = false;
    }
    // Cleared before the call, because getStore() returns at once while a request is noted. A
    // load() by the shelf after the event then joins this new request.
    if (std::exchange(listRequest_, nullptr)) getStore();  // its answer wouldn't know of this
    raiseBought(product, error, this);
}

/// A screen that shows the bank tells the player how it ended. After it was closed, the player still hears of a
/// failure, wherever they are.
void ZQBank::raiseBought(const std::string& product, std::int64_t error, engine::Value data) {
    // Goes first, so that an open BankShelf can take the offer from m_pressed and tell the player
    // itself. What takePressed() still finds below was told by nobody.
    ZQApplication::app()->manager()->eventSend(zqEvent(eventBought, error, this, std::move(data), product));
    const auto untold = takePressed(product);
    // Success and offers without a price stay silent here; only a failed paid order is worth
    // interrupting the player.
    if (!untold || !error || untold->m_price <= 0) return;
    if (!failure_) failure_ = std::make_shared<Failure>();
    failure_->reportError(std::string(error == noAnswer    ? "bank.lateNoAnswer"
                                      : error == noBrowser ? "bank.modalDescrNoBrowser"
                                                           : "bank.lateFail"));
}

std::shared_ptr<ZQMBuy> ZQBank::takePressed(const std::string& product) {
    std::shared_ptr<ZQMBuy> last;
    for (const auto& offer : m_pressed)
        if (offer->m_productId == product) last = offer;
    // One result settles all presses of the product. With A, B, A pressed, taking A returns the
    // later A, with the price read last, and leaves B.
    std::erase_if(m_pressed, [&](const auto& offer) { return offer->m_productId == product; });
    return last;
}

void ZQBank::track(const std::string& action, const std::string& transaction, const ZQMBuy* offer) const {
    if (!offer) return;
    ZQApplication::app()->tracker()->trackBuy("bank", action, transaction, offer->m_title, offer->purchase(),
                                              offer->m_currency, fmt::format("{}", offer->m_price),
                                              std::to_string(offer->m_amount), 0);
}

std::shared_ptr<ZQMBuy> ZQBank::find(const std::string& product) const {
    // Searches every group, since callers know only the product. The first match counts, and null
    // means that the current list doesn't have it.
    for (const auto& [name, group] : m_storeItems)
        for (const auto& [key, offer] : group)
            if (offer->m_productId == product) return offer;
    return nullptr;
}

}  // namespace ZQ::Modules::Bank
