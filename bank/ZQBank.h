#pragma once
#include <vector>

#include "bank/ZQMBuy.h"
#include "core/ZQCallback.h"
#include "models/OrderedMap.h"
#include "services/ZQFile.h"
#include "ui/Waiting.h"

namespace ZQ::Common {
class StoreResult;
class ZQStoreObserver;
}  // namespace ZQ::Common
using ZQ::Common::StoreResult;
using ZQ::Common::ZQStoreObserver;

namespace ZQ::Modules::Bank {

/// Sells chips and statuses, and hands out free ones. Its screens receive three events: the offers have come, something
/// was bought or refused, and the store has ended its part without either, so that a fresh list is wanted.
///
/// The payment server credits what the platform's store sold, and knows every receipt. Until it has answered, a
/// purchase is in three places: open in the store, its product and buyer in the file "userData/purchases", its receipt
/// here. So it survives a lost connection, a sleep and the end of the client, no receipt counts twice, and none counts
/// for the player who logs on next. The file has a note for each purchase, since a product can be bought again while
/// one of it waits for its approval.
class ZQBank : public ZQObject {
public:
    static constexpr const char *eventLoaded = "ZQEventBankLoaded", *eventBought = "ZQEventBankGetPointsOk",
                                *eventFinished = "ZQBankPurchaseFinished", *eventSlow = "ZQBankSlow",
                                *eventOrderSlow = "ZQBankOrderSlow";
    /// Errors of eventBought. noAnswer: nobody knows whether the server has done what was asked. othersOpen: another
    /// player has paid for this product here, which is not through yet, and the store couldn't tell the two apart.
    /// noBrowser: there is no browser for the payment page.
    static constexpr std::int64_t noAnswer = 2, othersOpen = 3, noBrowser = 4;

    ZQBank();
    ~ZQBank() override;
    bool onCreate() override;

    /// Ends with eventLoaded: the Offers to show, or an error. eventSlow tells that it takes long.
    void getStore();
    /// Buys from the platform's store. A purchase that is paid and not credited yet is checked again, not bought again.
    void buyFeature(const std::string& productId);
    /// Gets an offer from the server. `openReview`: the player rates the client in return.
    void createFeature(const std::string& productId, const std::string& group, bool openReview);
    /// Ends the wait after eventOrderSlow: the player goes on, and is told how the order ended when the server answers.
    /// Returns false if they weren't waiting.
    bool goOn();
    /// Shows the page where players rate the client, which is done once.
    void openReview();

    /// The offers that the player has pressed, the last one last, until they know how it ended. They may have left the
    /// bank by then.
    std::vector<std::shared_ptr<ZQMBuy>> m_pressed;
    /// Removes this product's offers from m_pressed, and returns the last one for the caller to tell the player. Null
    /// if they know already.
    std::shared_ptr<ZQMBuy> takePressed(const std::string& product);

    // For the server's older list of offers: onGetItemIds() reads it, getFeature() gets free chips from it, and
    // offerFeature() orders what is paid outside of the platform's store. Nobody asks for this list while the server
    // has the newer one.
    void onGetItemIds(ZQEvent& e);
    void getFeature(const std::string& productId);
    void offerFeature(const std::string& productId);

    std::shared_ptr<ZQStoreObserver> m_storeObserver;
    /// The offers by group and product.
    using Group = Models::OrderedMap<std::shared_ptr<ZQMBuy>>;
    Models::OrderedMap<Group> m_storeItems;
    std::string m_platform, m_urlReview, m_urlWallFB, m_urlWallVK;
    std::string m_pathCvs, m_pathCheckReceipt, m_pathGetItemsList, m_pathAddFreePoints, m_pathOfferFreePoints;
    ZQFileData m_lastPurchases;
    bool m_isSandbox = false;

private:
    /// A purchase that the store says is paid.
    struct Purchase {
        std::string product, receipt;
        ZQDataPtr check = nullptr;  // the request under way
        int checks = 0;
        bool handedBack = false, answered = false, repeated = false;
        /// Whether the payment server refused the receipt. If it has forgotten the session, it refuses every receipt.
        /// So this counts only once the game server has answered the player, too.
        bool refused = false;
    };

    void onLocator(ZQEvent& e);
    void onSessionOpen(ZQEvent& e);
    void onSessionClose(ZQEvent& e);

    // The offers.
    ZQDataPtr request(const char* command) const;
    void onGetItemIdsCvs(ZQEvent& e);
    void newList(std::initializer_list<const char*> groups);
    std::shared_ptr<ZQMBuy> readOffer(const ZQDataPtr& node);
    bool isReviewWanted(const ZQMBuy& offer);
    void requestProductData(std::vector<std::string> ids);
    std::string reviewFile() const;
    void onReceiveProductDataCvs(ZQEvent& e);
    void onErrorProductDataCvs(ZQEvent& e);
    enum class Shelf { WithoutStore, WithStore, StoreFailed };
    void raiseList(Shelf shelf);
    void onBalanceUpdate(ZQEvent& e);
    std::shared_ptr<ZQMBuy> find(const std::string& product) const;

    /// The server's answer; null when none came. An HTML page from another host on the way is none either.
    static ZQDataPtr answerOf(ZQEvent& e);

    // Orders that the server creates.
    struct Order;
    void order(const std::shared_ptr<Order>& order, const std::function<bool(const ZQCallbackPtr&)>& send);
    bool ended(const std::string& product);
    void onCreateFeature(ZQEvent& e, const Order& order);
    void openPage(const std::string& address, const std::string& product);
    void onGetPoints(ZQEvent& e, const Order& order);
    void onOfferPoints(ZQEvent& e, const Order& order);
    void bought(const std::string& product, std::int64_t error);
    void raiseBought(const std::string& product, std::int64_t error, engine::Value data);
    void track(const std::string& action, const std::string& transaction, const ZQMBuy* offer) const;

    // Purchases in the platform's store.
    void onPurchaseFinished(ZQEvent& e);
    bool isReady() const;
    void handle(const std::shared_ptr<StoreResult>& result, bool failed);
    void checkAll();
    void check(Purchase& purchase);
    void onCheckReceiptCVS(ZQEvent& e);
    void onBalance(ZQEvent& e);
    void finish(Purchase& purchase, std::int64_t error);
    void resume();
    void onCheckAgain(ZQEvent& e);
    void onSlow(ZQEvent& e);
    void hurry();
    /// Ends the wait for this product.
    void waited(const std::string& product);
    /// Ends the wait, and says that the product comes later.
    void postpone(const std::string& product);
    void checkLater(Purchase& purchase);
    void checkInAMinute();
    ZQDataPtr item(const std::string& receipt) const;
    bool holds(const std::string& product) const;
    std::vector<ZQDataPtr> notes(const std::string& product) const;
    ZQDataPtr nextToEnd(const std::string& product) const;
    bool isOthers(const std::string& product) const;
    bool isToBeApproved(const std::string& product) const;
    void remember(const std::string& product);
    void forget(const std::string& product, std::size_t count);
    std::vector<std::string> remembered() const;

    std::vector<Purchase> purchases_;
    std::vector<std::pair<std::shared_ptr<StoreResult>, bool>> results_;  // kept until isReady(); whether it failed
    /// The product that the player waits for, or has last waited for; empty once the store has said that it wasn't
    /// bought.
    std::string buying_;
    ZQDataPtr listRequest_;
    /// Orders without an answer.
    std::vector<std::shared_ptr<Order>> orders_;
    /// The product ordered last. The player waits for it as long as creating_ is waiting.
    std::string ordered_;
    /// Whether the list waits for the store.
    bool listWaits_ = false;
    /// The kind of the list that was last sent to the screens.
    Shelf shelf_ = Shelf::WithoutStore;
    /// The free offer in that list; null if it has none.
    std::shared_ptr<ZQMBuy> free_;
    Waiting waiting_{*this}, creating_{*this};
    /// Reports failures to this session's player when the bank is closed.
    struct Failure;
    std::shared_ptr<Failure> failure_;
};

}  // namespace ZQ::Modules::Bank

using ZQ::Modules::Bank::ZQBank;
