/*
 * Drives purchases against a scripted store and a local test server, breaks them at chosen
 * moments, and then compares four places: the client's balance, the server's accounts and
 * receipts, the store's open purchases and the file userData/purchases. The tests on BankTest call
 * a bank of their own directly and make it anew to play a restart. The tests on BankOverATable
 * press their way through the application's own bank with step scripts. In both, a fault is
 * usually set on the server just before the purchase or the list that it shall hit, because
 * loading the offers earlier would use it up. Balances are in hundredths of a chip throughout.
 */
#include "bank/ZQBank.h"

#include "app/ZQVRoot.h"
#include "bank/BankShelf.h"
#include "bank/ZQVBankCell.h"
#include "bank/ZQVModalBank.h"
#include "engine/Input.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Text.h"
#include "localserver/People.h"
#include "tests/support/Finger.h"
#include "tests/support/Online.h"
#include "tests/support/Services.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVModalError.h"
#include "ui/ZQVModalManager.h"

namespace {

constexpr const char* product = "chips_10k";
constexpr std::int64_t price = 1'000'000;  // what the product brings, in hundredths of a chip

/// A player with a store that sells, and a bank. restart() makes the bank anew over the same data folder, as a new
/// start of the client does.
struct BankTest : Player {
    void SetUp() override {
        // The raw pointer stays usable after the move, since only the ownership passes on. It ends
        // when TearDown() installs nullptr.
        auto installed = std::make_unique<ScriptedStore>(
            std::vector<engine::Store::Product>{{product, "Chips\u00A0(Velmaro)", "", "EUR", 0.99}});
        store = installed.get();
        // The store stands before Player::SetUp() runs, so whatever is started there finds this
        // one already.
        engine::Store::install(std::move(installed));
        // A fatal failure in the base only leaves the base's function. The macro ends this one as
        // well, or the lines below would go on with a session that was never set up.
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        control("store on");
        begin = session().balance();
        // The application has a bank of its own. It must go, or two banks would answer the same
        // store and write the same file.
        ZQApplication::app()->bank()->destroy();
        ZQFileString damaged;
        // A file that breaks off in its first tag, as after a crash while writing. Each test of
        // this fixture thereby starts with a list of purchases that can't be parsed, and the bank
        // has to come up all the same.
        damaged.contentStringSet("<Purch");
        damaged.save("userData/purchases");
        restart();
        load();
    }
    void TearDown() override {
        bank->destroy();
        engine::Store::install(nullptr);
    }
    std::string control(const std::string& command) { return house.server().control(command); }
    void restart() {
        // The old bank goes first, so that two are never alive over one file. At the first call,
        // from SetUp(), there is none yet.
        if (bank) bank->destroy();
        bank = std::make_shared<ZQBank>();
        bank->create();
        // The session told these two events before this bank existed, so they are sent once more
        // by hand.
        recorder.eventSend("/event/session/locator");  // where the scripts are
        recorder.eventSend("/event/session/open");
    }
    // Asks for the offers and waits until the list is there. take() empties the recorder first;
    // otherwise an event from before would end the wait at once. The last event recorded then
    // carries the offers, which ShowsAStatusThatTheStoreDoesNotKnow reads.
    void load() {
        recorder.listen(ZQBank::eventLoaded);
        recorder.take();
        bank->getStore();
        ASSERT_TRUE(house.until([&] { return !recorder.heard.empty(); }));
    }
    // What the client believes it has gained since SetUp(). It goes by whoever is logged on, so
    // after a change of player use balance() with an id instead.
    std::int64_t earned() { return session().balance() - begin; }
    // The account as the server keeps it, which can also be read for a player who is logged out.
    std::int64_t balance(int id) { return house.server().service<localserver::People>().find(id)->balance; }
    /// Logs out, and logs the next player on at this device.
    void logOn(const std::function<bool()>& as) {
        // The old session has to be closed completely before the next logon. The three seconds at
        // the end give the bank time to settle what it kept for this player; callers check
        // balances right afterwards.
        session().shutdown();
        ASSERT_TRUE(house.until([] { return !session().isOpen(); }, 30));
        house.run(1);
        ASSERT_TRUE(as());
        ASSERT_TRUE(house.until([] { return session().isValid(); }, 30));
        house.run(3);
    }
    // Anna has an account already, while Bella is registered by the call, so a test uses asBella
    // for her first logon.
    static bool asAnna() { return session().logonVelmaro("anna", "secret"); }
    static bool asBella() { return session().registrationVelmaro("bella", "secret", "Bella"); }
    // Reads the file from the disk instead of asking the bank, because only what is on the disk
    // outlives a killed client. A file without content gives an empty string.
    std::string remembered() const {
        ZQFileString file;
        file.load("userData/purchases");
        return file.contentString().value_or("");
    }

    ScriptedStore* store = nullptr;
    std::shared_ptr<ZQBank> bank;
    std::int64_t begin = 0;
};

/// The traces of a purchase that are left when the client is killed.
enum Left { All, FileAndStore, File };

/// When the client was killed, and how many purchases have been credited after the next start.
struct Killed {
    const char* when;
    // How the store ends the purchase: paid, paid later, or left in its dialog.
    ScriptedStore::Outcome outcome;
    // The command that makes the server fail, or "clear" if it works as usual.
    const char* server;
    // Counts purchases, and serves twice: times the price it is the expected gain, and as text it
    // is the expected number of receipts on the server.
    int paid;
    // All puts nothing back after the run. FileAndStore puts back the file and the store's open
    // purchases, as if the client had died before confirming. File puts back the file alone, as if
    // it had died just after confirming.
    Left left = All;
    bool stillRemembered = false;
};

struct BankKilled : BankTest, testing::WithParamInterface<Killed> {};

// The client can't be stopped in the middle of a step. So the purchase runs for three seconds, and
// then the traces that an earlier death would have left are put back over the result.
TEST_P(BankKilled, LosesNoPaidPurchaseAndCreditsNoneTwice) {
    const Killed& killed = GetParam();
    store->outcomes[product] = killed.outcome;
    control(killed.server);
    bank->buyFeature(product);
    // Read before any time has passed: the purchase must be on the disk by the time buyFeature()
    // returns, since the client may die while the store's dialog is open.
    const std::string file = remembered();
    // A copy, because the list in the store changes while the purchase goes on.
    const auto open = store->open;
    EXPECT_THAT(file, testing::HasSubstr(product));
    house.run(3);
    EXPECT_EQ(remembered(), killed.left == All ? file : "<Purchases/>") << "as it stands when all went well";
    control("clear; store off");  // the product is no longer offered
    bank->destroy();
    if (killed.left != All) {
        ZQFileString back;
        back.contentStringSet(file);
        back.save("userData/purchases");
    }
    if (killed.left == FileAndStore) store->open = open;
    // The second start shows that the first one has cleaned up. If a receipt were credited at each
    // start, the gain would be 2'000'000 instead of 1'000'000 in the second round.
    for (int start = 0; start < 2; ++start) {
        restart();
        house.run(5);
        EXPECT_EQ(earned(), killed.paid * price);
        // The balance could be right by chance or out of date in the client, so the server's own
        // count of receipts is compared, too.
        EXPECT_EQ(control("receipts"), std::to_string(killed.paid));
        EXPECT_THAT(store->open, testing::IsEmpty());
        EXPECT_EQ(remembered().find(product) != std::string::npos, killed.stillRemembered)
            << "it may still be approved";
    }
}

// Take "ToldButNotConfirmed": the three seconds credit it once, then the old file and the open
// purchase return. The next start finds the same receipt again, and both the gain and the count of
// receipts must stay at one. In "ConfirmedButRemembered" the store has nothing open any more, so
// the bank can't tell the entry from one that still waits for approval, and keeps it.
INSTANTIATE_TEST_SUITE_P(
    Rows, BankKilled,
    testing::Values(Killed{"WhileThePlayerThoughtAboutIt", ScriptedStore::Left, "clear", 0, All, true},
                    Killed{"PaidWhileTheClientWasAway", ScriptedStore::Late, "clear", 1},
                    Killed{"BeforeTheCheckArrived", ScriptedStore::Sold, "silent path=/cgi-bin/payment.cgi", 1},
                    Killed{"CreditedButNotTold", ScriptedStore::Sold, "http 500 path=/cgi-bin/payment.cgi", 1},
                    Killed{"ToldButNotConfirmed", ScriptedStore::Sold, "clear", 1, FileAndStore},
                    Killed{"ConfirmedButRemembered", ScriptedStore::Sold, "clear", 1, File, true}),
    [](const auto& row) { return std::string(row.param.when); });

/// A fault of the connection during a purchase, while the client goes on running.
struct Cut {
    // `before` is sent to the server ahead of the purchase, and `after` 0.2 seconds into it.
    const char *when, *before, *after;
};

struct BankCut : BankTest, testing::WithParamInterface<Cut> {};

TEST_P(BankCut, TheChipsComeOnce) {
    control(GetParam().before);
    bank->buyFeature(product);
    // Long enough for the check to be on its way, and short enough to come before a delayed
    // answer. With "late 1000", the answer is due after a second, so the "drop" at 0.2 seconds
    // cuts the line in between.
    house.run(0.2);
    control(GetParam().after);
    // Leaves time to notice the break, to connect again and to repeat the check. A second
    // crediting would show up in this time, too.
    house.run(90);
    EXPECT_EQ(earned(), price);
    EXPECT_EQ(control("receipts"), "1");
    EXPECT_THAT(store->open, testing::IsEmpty());
    EXPECT_THAT(remembered(), testing::Not(testing::HasSubstr(product)));
}

// With times=1 only the first request on the path fails, so the repeated one gets through. In some
// rows the server has credited the purchase before its answer is lost, and the repetition must not
// count again.
INSTANTIATE_TEST_SUITE_P(
    Rows, BankCut,
    testing::Values(Cut{"LineBeforeTheCheck", "drop", "clear"},
                    Cut{"LineBeforeTheAnswer", "late 1000 path=/cgi-bin/payment.cgi", "drop; clear"},
                    Cut{"BothAndTheCheckIsLost", "silent path=/cgi-bin/payment.cgi times=1", "drop"},
                    Cut{"TheAnswerAtItsBeginning", "cut 0 path=/cgi-bin/payment.cgi times=1", "still on"},
                    Cut{"TheAnswerInItsMiddle", "cut 20 path=/cgi-bin/payment.cgi times=1", "still on"},
                    Cut{"TheBalance", "cut 0 path=/bankerfun/balance_get times=1", "still on"}),
    [](const auto& row) { return std::string(row.param.when); });

/// A product was bought on two devices, or twice before the connection came back. The store confirms all its purchases
/// at once.
TEST_F(BankTest, CreditsBothReceiptsOfOneProductBeforeItConfirms) {
    store->outcomes[product] = ScriptedStore::Late;
    // Bought past the bank, which therefore has no entry for these two. With the one below there
    // are three receipts of one product.
    store->buy(product);
    store->buy(product);
    bank->buyFeature(product);  // remembered, and so asked for at the next start
    // Four failures for three receipts, so at least one of them fails twice. Confirming the
    // product after the first success would also close the purchases whose receipts aren't
    // credited yet, and those would be lost.
    control("http 500 path=/cgi-bin/payment.cgi times=4");
    restart();
    house.run(5);
    EXPECT_THAT(store->open, testing::SizeIs(3)) << "one is still to be answered";
    house.run(60);
    EXPECT_EQ(earned(), 3 * price);
    EXPECT_EQ(control("receipts"), "3");
    EXPECT_THAT(store->open, testing::IsEmpty());
}

// The scripted store sells chips only. The status from the server's list must still be shown, but
// marked as not available.
TEST_F(BankTest, ShowsAStatusThatTheStoreDoesNotKnow) {
    // The payload of the eventLoaded that load() waited for in SetUp().
    const auto* offers = recorder.last.as<Offers>();
    const auto status = std::find_if(offers->m_buys.begin(), offers->m_buys.end(),
                                     [](const auto& offer) { return offer->m_type == ZQMBuy::Status; });
    ASSERT_NE(status, offers->m_buys.end());
    EXPECT_FALSE((*status)->m_available);
}

TEST_F(BankTest, ChecksAnOpenPurchaseAgainInsteadOfSellingItTwice) {
    // Two failed checks keep the purchase open beyond the first three seconds, which gives the
    // test a time to press again in.
    control("http 500 path=/cgi-bin/payment.cgi times=2");
    recorder.listen(ZQBank::eventBought);
    bank->buyFeature(product);
    house.run(3);
    ASSERT_THAT(store->open, testing::SizeIs(1));
    recorder.take();
    // The same receipt as before, not a new purchase. The bank has to recognise it, so `sold`
    // stays at 1 and one result is reported, although there were two presses and a repetition.
    store->purchased(product, store->open[0].second);  // stores repeat what isn't confirmed
    bank->buyFeature(product);
    house.run(3);
    EXPECT_THAT(recorder.take(), testing::ElementsAre(std::string(ZQBank::eventBought) + "=0"));
    EXPECT_EQ(store->sold, 1);
    // One price for the two presses. After the third press below, it is 2'000'000 with two
    // receipts.
    EXPECT_EQ(earned(), price);
    EXPECT_THAT(remembered(), testing::Not(testing::HasSubstr(product)));
    // The next one is a new purchase.
    bank->buyFeature(product);
    house.run(3);
    EXPECT_EQ(earned(), 2 * price);
    EXPECT_EQ(control("receipts"), "2");
}

/// Some payment servers refuse a receipt that they have credited already.
TEST_F(BankTest, ARefusedSecondCheckIsNoFailedPurchase) {
    control("http 200 path=/cgi-bin/payment.cgi times=1");  // credited, but a proxy answers with a page of its own
    // Both faults count for one request each and are used in turn: the first check gets the
    // strange page, the second the refusal. Taken literally, the refusal would report a failure
    // for chips that the player already has.
    control("error 3 path=/cgi-bin/payment.cgi times=1");
    recorder.listen(ZQBank::eventBought);
    recorder.take();
    bank->buyFeature(product);
    house.run(3);
    EXPECT_THAT(recorder.take(), testing::ElementsAre(std::string(ZQBank::eventBought) + "=0"));
    EXPECT_EQ(earned(), price);
}

TEST_F(BankTest, AFailedListOnlyDelaysWhatWasPaidBefore) {
    store->outcomes[product] = ScriptedStore::Late;
    bank->buyFeature(product);
    // Only the first request after the restart fails. The purchase is settled once a list has
    // come, so there are no chips after three seconds, and there must be some within the next
    // minute.
    control("http 500 path=/v3_payment.php times=1");
    restart();
    house.run(3);
    EXPECT_EQ(earned(), 0);
    ASSERT_TRUE(house.until([&] { return earned() == price; }, 60));
    EXPECT_THAT(store->open, testing::IsEmpty());
}

/// The store tells what was bought, not by whom.
TEST_F(BankTest, APurchaseBelongsToItsBuyerOnly) {
    // Kept now, since session().id() is Bella's or a guest's later on.
    const int anna = session().id();
    // The check is never answered, so the purchase stays open while Anna leaves.
    control("silent path=/cgi-bin/payment.cgi");
    bank->buyFeature(product);
    house.run(3);
    control("clear");
    logOn(asBella);
    const auto before = balance(session().id());
    restart();
    load();
    // Over a minute, so that checks which are repeated at longer intervals would also have their
    // chance to credit the wrong player.
    house.run(70);
    recorder.listen(ZQBank::eventBought);
    recorder.take();
    bank->buyFeature(product);
    // No time runs between the press and this line: the bank refuses at once with othersOpen and
    // doesn't ask the store, which is why `sold` is still 1. If it did ask, the store could hand
    // it Anna's receipt as if it were Bella's.
    EXPECT_THAT(recorder.take(), testing::ElementsAre(fmt::format("{}={}", ZQBank::eventBought, ZQBank::othersOpen)));
    EXPECT_EQ(balance(session().id()), before);
    EXPECT_EQ(store->sold, 1);
    logOn(asAnna);
    EXPECT_EQ(balance(anna), begin + price);
    EXPECT_THAT(store->open, testing::IsEmpty());
    // A guest may never come back: what they have paid for goes to the player who logs on next.
    logOn([] { return session().logonGuest(); });
    // The same open purchase as before, now with a guest as its buyer.
    control("silent path=/cgi-bin/payment.cgi");
    bank->buyFeature(product);
    house.run(3);
    control("clear");
    logOn(asAnna);
    // One price for Anna's own purchase and one for the guest's.
    EXPECT_EQ(balance(anna), begin + 2 * price);
    EXPECT_THAT(store->open, testing::IsEmpty());
}

/// Anna's steps while a purchase of hers waits for its approval, and how many purchases she is credited meanwhile.
struct Meanwhile {
    const char* what;
    // The parameter type declares BankApproval in the enclosing namespace, so that the rows can
    // name the fixture before it is defined.
    std::function<void(struct BankApproval&)> does;
    // Only what is credited before she logs out. What is in `asked` by then comes on top of it at
    // the end.
    int paid;
};

struct BankApproval : BankTest, testing::WithParamInterface<Meanwhile> {
    // Starts a purchase that the store will approve later, and keeps its receipt. The newest open
    // purchase is the last one, so this has to be read right after the press.
    void ask() {
        store->outcomes[product] = ScriptedStore::Late;
        bank->buyFeature(product);
        asked.push_back(store->open.back().second);
    }
    std::vector<std::string> asked;  // receipts
};

// Each row does something to Anna's waiting purchase. Then Bella logs on, the approvals arrive
// during her session, and the chips must still wait for Anna.
TEST_P(BankApproval, BelongsToItsBuyer) {
    const int anna = session().id();
    ask();
    GetParam().does(*this);
    house.run(3);
    const auto paid = GetParam().paid * price;
    EXPECT_EQ(balance(anna), begin + paid);
    // The store names no open purchase any more, so the bank has only its own file to tell that
    // one is still waiting, and whose it is.
    store->open.clear();
    logOn(asBella);
    const auto before = balance(session().id());
    recorder.listen(ZQBank::eventBought);
    recorder.take();
    bank->buyFeature(product);
    EXPECT_THAT(recorder.take(), testing::ElementsAre(fmt::format("{}={}", ZQBank::eventBought, ZQBank::othersOpen)));
    // The approvals arrive while the wrong player is logged on. Her balance must not move, and the
    // receipts must not be lost either.
    for (const auto& receipt : asked) store->purchased(product, receipt);
    house.run(3);
    EXPECT_EQ(balance(session().id()), before);
    logOn(asAnna);
    // In "GetsTheFirstOfTwo" two were asked for, one was credited and taken out of `asked`, so 1 +
    // 1 = 2 prices. In "AsksForAnother" it is 0 + 2, in "CancelsASecond" 0 + 1.
    EXPECT_EQ(balance(anna), begin + paid + static_cast<std::int64_t>(asked.size()) * price);
    EXPECT_EQ(remembered(), "<Purchases/>");
}

// Unlike ask(), this leaves the receipt out of `asked`, because the row counts the purchase in
// `paid` if it succeeds.
static void buy(BankApproval& t, ScriptedStore::Outcome outcome) {
    t.store->outcomes[product] = outcome;
    t.bank->buyFeature(product);
}

// After a new start, the store reports a failure for the product without saying which purchase it
// means. The waiting one must not be forgotten over it.
static void hearOfAnEarlierFailure(BankApproval& t) {
    t.store->open.clear();
    t.restart();
    t.load();
    t.store->purchaseFailed(product, 4);
}

static void getTheFirstOfTwo(BankApproval& t) {
    t.ask();
    t.store->purchased(product, t.asked.front());
    // Taken out, so that the test neither delivers this receipt again nor counts it twice at the
    // end.
    t.asked.erase(t.asked.begin());
}

INSTANTIATE_TEST_SUITE_P(Rows, BankApproval,
                         testing::Values(Meanwhile{"BuysItAgain", [](auto& t) { buy(t, ScriptedStore::Sold); }, 1},
                                         Meanwhile{"CancelsASecond", [](auto& t) { buy(t, ScriptedStore::Cancelled); },
                                                   0},
                                         Meanwhile{"HearsOfAnEarlierFailure", hearOfAnEarlierFailure, 0},
                                         Meanwhile{"AsksForAnother", [](auto& t) { t.ask(); }, 0},
                                         Meanwhile{"GetsTheFirstOfTwo", getTheFirstOfTwo, 1}),
                         [](const auto& row) { return std::string(row.param.what); });

TEST_F(BankTest, SomethingElseCanBeBoughtWhileAPurchaseIsOpen) {
    constexpr const char* other = "chips_60k";
    store->shelf.push_back({other, "Chips", "", "EUR", 4.99});
    store->outcomes[product] = ScriptedStore::Late;
    bank->buyFeature(product);
    bank->buyFeature(other);
    house.run(3);
    // The first product still waits for approval, so all of this gain comes from the other one. It
    // is measured here to compare with the second purchase below.
    const auto paid = earned();
    EXPECT_GT(paid, 0);
    EXPECT_THAT(remembered(), testing::Not(testing::HasSubstr(other)));
    // Now the first product has two traces: one purchase that waits for approval and one left in
    // the dialog. Neither may block a different product, not even after a restart.
    store->outcomes[product] = ScriptedStore::Left;
    bank->buyFeature(product);
    store->open.clear();
    restart();
    load();
    bank->buyFeature(other);
    house.run(3);
    EXPECT_EQ(earned(), 2 * paid);
}

/// A player leaves the store's dialog open. The next player can buy at once, and gets the chips of that purchase.
TEST_F(BankTest, APurchaseLeftInTheStoresDialogIsNobodys) {
    // Left means that the store never answers. The bank keeps such an entry over a restart, but it
    // has no receipt and nothing was paid, so it must not lock out the next player with
    // othersOpen.
    store->outcomes[product] = ScriptedStore::Left;
    bank->buyFeature(product);
    restart();
    logOn(asBella);
    load();
    const auto before = session().balance();
    store->outcomes[product] = ScriptedStore::Sold;
    bank->buyFeature(product);
    house.run(3);
    EXPECT_EQ(session().balance(), before + price);
    EXPECT_EQ(remembered(), "<Purchases/>");
}

TEST_F(BankTest, AsksTheStoreForOneAtATime) {
    store->outcomes[product] = ScriptedStore::Left;  // its dialog is open
    bank->buyFeature(product);
    // News about another product while the dialog is open. If the bank took it as the answer to
    // its own question, it would think the dialog closed and pass the next press on to the store.
    store->purchaseDeferred("chips_60k");  // an earlier purchase
    store->outcomes[product] = ScriptedStore::Sold;
    bank->buyFeature(product);
    EXPECT_EQ(store->sold, 0);
}

/// Buys offers from the server's older list, m_pathGetItemsList.
TEST_F(BankTest, ALateAnswerNeverCountsForTheNextOrder) {
    struct Bought : ZQObject {
        // The recorder notes the name of an event, but here it matters which product a result
        // belongs to. So this listener keeps the product together with the error.
        Bought() { eventSign(ZQBank::eventBought, &Bought::on); }
        void on(ZQEvent& e) { heard.push_back(fmt::format("{}={}", e.m_info.as<std::string>(""), e.m_error)); }
        std::vector<std::string> heard;
    } bought;
    control("store off; balance 100");
    // The callback is the bank's own, so the answer fills its offers just as if it had asked by
    // itself.
    session().httpSend(bank->m_pathGetItemsList, zqCallback(bank.get(), &ZQBank::onGetItemIds));
    house.run(2);
    // The two orders go to different scripts: one answer comes after 15 seconds, the other never
    // does.
    control("late 15000 times=1 path=/cgi-bin/payment.cgi; silent times=1 path=/tools/pay_in.php");
    bank->getFeature("free_aid");
    // The player goes on without the answer, so a second order is under way while the first is
    // still unanswered.
    EXPECT_TRUE(bank->goOn());
    bank->offerFeature(product);
    EXPECT_TRUE(bank->goOn());
    house.run(16);
    // After 16 seconds the first answer has come. It must be reported for free_aid, although the
    // product was ordered last.
    EXPECT_THAT(bought.heard, testing::ElementsAre("free_aid=0"));
    bank->getFeature("free_aid");  // too early, which isn't reported
    house.run(25);
    EXPECT_THAT(bought.heard, testing::ElementsAre("free_aid=0", fmt::format("{}={}", product, ZQBank::noAnswer)));
    // The 100 from the start and 100'000 for the free offer, once: the second request for it
    // brought nothing, and the product was never answered.
    EXPECT_EQ(session().balance(), 100'100);
}

TEST_F(BankTest, SaysWhatWasNotBought) {
    recorder.listen(ZQBank::eventBought);
    recorder.listen(ZQBank::eventFinished);
    recorder.take();
    store->outcomes[product] = ScriptedStore::Cancelled;
    bank->buyFeature(product);
    // Closing the store's dialog is no failure: it ends the purchase without any eventBought. A
    // refusal, further down, does send one, with error 1.
    EXPECT_THAT(recorder.take(), testing::ElementsAre(std::string(ZQBank::eventFinished) + "=0"));
    store->outcomes[product] = ScriptedStore::Refused;
    bank->buyFeature(product);
    house.run(3);
    EXPECT_THAT(recorder.take(), testing::Contains(std::string(ZQBank::eventBought) + "=1"));
    EXPECT_EQ(earned(), 0);
    EXPECT_THAT(remembered(), testing::Not(testing::HasSubstr(product)));
    // A purchase of an earlier run may be refused because it was credited then: that is no failure.
    store->open.emplace_back(product, "1:nothing");
    restart();
    load();
    house.run(3);
    EXPECT_THAT(recorder.take(), testing::Contains(std::string(ZQBank::eventBought) + "=0"));
}

TEST_F(BankTest, AResultWaitsForTheConnection) {
    control("drop");
    // Waits until the client has noticed the break, so that the purchase really starts without a
    // connection.
    ASSERT_TRUE(house.until([] { return !session().isActive(); }));
    bank->buyFeature(product);
    ASSERT_TRUE(house.until([&] { return earned() == price; }, 30));
    EXPECT_THAT(store->open, testing::IsEmpty());
}

TEST_F(BankTest, APaymentMayOutlastTheSession) {
    // The client stands still for three minutes while the store's own dialog lies over it. The
    // session is over when the loop goes on, but the purchase has been paid for by then.
    engine::loop().pause(true);
    house.run(180);
    store->buy(product);
    engine::loop().pause(false);
    ASSERT_TRUE(house.until([] { return !session().isOpen(); }, 30));
    ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
    ASSERT_TRUE(house.until([&] { return earned() == price; }, 30));
    EXPECT_THAT(store->open, testing::IsEmpty());
    // A server that has forgotten the session refuses the receipt, and then the question about the balance.
    control("forget");
    // The server now knows nothing of the session, although the client believes it is open. The
    // receipt has to survive the refusal and be sent again after the logon.
    store->buy(product);
    ASSERT_TRUE(house.until([] { return !session().isOpen(); }, 60));
    ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
    EXPECT_TRUE(house.until([&] { return earned() == 2 * price; }, 30));
    // Nor does anybody have to be logged on when the store answers.
    session().shutdown();
    ASSERT_TRUE(house.until([] { return !session().isOpen(); }, 30));
    store->buy(product);
    // The store's answer comes while there is no session to send the receipt in, so the bank has
    // to hold it until somebody logs on.
    house.run(1);
    ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
    EXPECT_TRUE(house.until([&] { return earned() == 3 * price; }, 30));
}

// Here the application's own bank is at work, shown over a table, and the tests that need a store
// install one. house.steps() gives an empty string if all steps went well and otherwise what
// failed, hence the comparisons with "".
struct BankOverATable : Player {};

TEST_F(BankOverATable, ShowsTheSameOffers) {
    auto* modal = ZQVModalManager::manager()->modalShow<ZQVModalBank>();
    ASSERT_TRUE(modal);
    modal->bankStart();
    ASSERT_TRUE(house.until([&] { return modal->find<ZQVBankFreeDailyCell>(); }));
    EXPECT_THAT(modal->finds<ZQVBankExternalCell>(), testing::SizeIs(4));
    // The amount and the extra are shown apart: 50 000 + 10 000 make the 60 000 chips that the
    // question before the purchase names in the next test.
    EXPECT_EQ(house.steps("expect BankChips[2]/amount \"50 000\"\nexpect BankChips[2]/profit \"10 000\""), "");
    modal->find<BankShelf>()->externalPrefab = {};  // a template may leave out a kind of offers
    ZQApplication::app()->bank()->getStore();
    EXPECT_TRUE(house.until([&] { return modal->finds<ZQVBankExternalCell>().empty(); }));
    EXPECT_TRUE(modal->find<ZQVBankFreeDailyCell>());
    EXPECT_EQ(house.steps("tap ZQVModalBank/Close\ngone ZQVModalBank"), "");
}

/// One press spends nothing. The player pays the price that they have read, whatever the shelf says by then.
TEST_F(BankOverATable, AsksBeforeItTakesAnything) {
    ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
    const auto begin = session().balance();
    const struct {
        const char *offer, *asks, *price;
    } cases[] = {{"BankChips[2]", "Stack of chips: 60 000 chips", "4.99 EUR"},
                 {"BankStatus", "VIP: 30 days, 500 chips a day", "0.99 EUR"},
                 {"BankExchange", "VIP for chips: 7 days, 500 chips a day", "3 000 chips"}};
    // Inside this loop `price` is the text of the row and hides the constant. After the loop the
    // name means the constant again.
    for (const auto& [offer, asks, price] : cases) {
        // Both ways to say no have to leave the bank ready for the next press, with no wait left
        // on the screen.
        for (const char* no : {"tap noButton", "key back"}) {
            EXPECT_EQ(
                house.steps(fmt::format("tap {}/Buy\nexpect ZQVModalYesNo \"{}\"\nexpect ZQVModalYesNo \"{}\"\n{}\n"
                                        "gone ZQVModalYesNo\ngone ZQVWait",
                                        offer, asks, price, no)),
                "");
        }
        // Brings the next offer into view; the drag back by 2000 after the loop goes beyond the
        // start of the shelf.
        ASSERT_EQ(house.steps("drag shelf 0 500"), "");
    }
    house.run(2);
    EXPECT_EQ(session().balance(), begin);

    ASSERT_EQ(house.steps("drag shelf 0 -2000\ntap BankChips/Buy\nwait ZQVModalYesNo"), "");
    auto& offer = ZQApplication::app()->bank()->m_storeItems["points"][product];
    // A new object takes the place of the old one, as when a fresh list arrives. Changing the old
    // one would also change the offer that the open question may still hold, and the test would
    // prove nothing.
    offer = std::make_shared<ZQMBuy>(*offer);
    offer->m_price = 99;
    EXPECT_EQ(house.steps("tap yesButton\ngone ZQVModalYesNo\nexpect ZQVModalYesNo \"Done\""), "");
    EXPECT_TRUE(house.until([&] { return session().balance() == begin + price; }));
}

TEST_F(BankOverATable, AWideWindowShowsAllPrices) {
    ZQNavigatorBase::navigator()->gotoScene("ZQSBank");
    ASSERT_EQ(house.steps("wait ZQSBank/BankDaily"), "");
    auto* modal = ZQVModalManager::manager()->modalShow<ZQVModalBank>();
    modal->bankStart();
    ASSERT_EQ(house.steps("wait ZQVModalBank/BankDaily"), "");
    // The first element spells out std::pair so that the type of the list can be deduced; the
    // others may then be plain braces.
    for (const auto& [width, height] : {std::pair(1920, 1080), {1366, 688}, {1280, 800}}) {
        engine::deviceInfo().width = width;
        engine::deviceInfo().height = height;
        // Two frames, so that the layout has followed the new size before anything is measured.
        house.frame();
        house.frame();
        for (const std::string where : {"ZQSBank", "ZQVModalBank"}) {
            // A price whose bounds begin before those of the shelf would stick out of it and be
            // cut off.
            const float end = engine::Steps::find(where + "/shelf").at(0)->transform().bounds().y;
            const auto prices = engine::Steps::find(where + "/BankExchange/Buy");
            ASSERT_FALSE(prices.empty());
            for (const auto* price : prices) EXPECT_GE(price->transform().bounds().y, end) << where << ' ' << width;
        }
    }
}

/// A player who has to ask somebody for the money can play on meanwhile.
TEST_F(BankOverATable, APaymentThatIsYetToBeApprovedLocksNothing) {
    auto installed =
        std::make_unique<ScriptedStore>(std::vector<engine::Store::Product>{{product, "Chips", "", "EUR", 0.99}});
    // Refers to the store that has just been given away. It is valid up to install(nullptr) at the
    // end of the test.
    auto& store = *installed;
    store.outcomes[product] = ScriptedStore::Late;
    engine::Store::install(std::move(installed));
    house.server().control("store on");
    const auto begin = session().balance();
    ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
    EXPECT_EQ(house.steps("tap BankStoreChips/Buy\nwait ZQVModalYesNo\nexpect ZQVModalYesNo \"approval\"\n"
                          "tap noButton\ngone ZQVModalYesNo\ntap ZQVModalBank/Close\ngone ZQVModalBank"),
              "");
    // The approval comes after the bank has been closed, and has to be credited without it.
    store.purchased(product, store.open.front().second);
    EXPECT_TRUE(house.until([&] { return session().balance() == begin + price; }));
    engine::Store::install(nullptr);
}

/// A payment goes wrong at each of its messages in turn: the connection breaks, or the server also forgets who is
/// logged on.
enum Fault { Broken, Forgotten };

struct BankFault : BankOverATable, testing::WithParamInterface<Fault> {
    void SetUp() override {
        auto installed =
            std::make_unique<ScriptedStore>(std::vector<engine::Store::Product>{{product, "Chips", "", "EUR", 0.99}});
        store = installed.get();
        engine::Store::install(std::move(installed));
        // Notes the address instead of opening a browser. The lambda captures nothing, and reaches
        // `page` because that is static.
        engine::setAddressOpener([](const std::string& url) {
            page = url;
            return true;
        });
        ASSERT_NO_FATAL_FAILURE(BankOverATable::SetUp());
        control("balance 100000000");
        // Counts the messages about payments down and strikes at the chosen one. With messages =
        // 2, the first passes (2 to 1), the second passes (1 to 0), and the third finds 0 and is
        // hit. The count is -1 from then on, which lets everything after it pass, so there is one
        // fault for each purchase.
        house.server().watch([this](const std::string& path) {
            const auto has = [&](const char* word) { return path.find(word) != std::string::npos; };
            if (!(has("payment") || has("balance") || has("status")) || messages < 0 || messages-- > 0) return true;
            at = path;
            // Put off until the server has finished with this message, as the line must not be cut
            // from inside its own handler.
            house.server().after(0, [this] { control(GetParam() == Broken ? "drop" : "drop; forget"); });
            // With Broken the message itself is lost, too. With Forgotten it still gets through,
            // and only what follows meets a server without a session.
            return GetParam() == Forgotten;
        });
    }
    void TearDown() override {
        engine::Store::install(nullptr);
        engine::setAddressOpener(nullptr);
    }
    std::string control(const std::string& command) { return house.server().control(command); }
    // Needs `id`, which atEachMessage() sets before its first use.
    std::int64_t money() { return house.server().service<localserver::People>().find(id)->balance; }
    static std::string told() {
        const auto* notice = ZQVModalManager::manager()->modalGet<ZQVModalYesNo>();
        return notice ? notice->descrLabel->text() : "";
    }

    /// Expects a notice that says `sure`, or that there was no answer. There is none if the session ended first.
    static void expectTold(const char* sure) {
        EXPECT_THAT(told(), testing::AnyOf("", testing::HasSubstr(sure), testing::HasSubstr("There was no answer")));
    }
    /// Waits until the client is online. Logs on again if the session has ended.
    bool online() {
        // The client needs a moment to notice the break. Asked at once, isActive() could still be
        // true from before the fault.
        house.run(2);
        const auto logOn = [] { return session().logonVelmaro("anna", "secret"); };
        // The `&& false` is on purpose: a logon that was accepted doesn't count as being online
        // yet. The wait goes on until isActive() holds, and tries the logon again if the session
        // is closed once more.
        return house.until([&] { return session().isActive() || (!session().isOpen() && logOn() && false); }, 60);
    }

    /// Buys again and again, each time with one more message that passes before the fault. `check` gets what the server
    /// has given, or taken if negative.
    void atEachMessage(const std::string& find, const std::string& buy,
                       const std::function<void(std::int64_t)>& check) {
        id = session().id();
        // The number of messages in a purchase isn't known beforehand. The loop therefore lets 0,
        // 1, 2 and so on pass, until a purchase ends without being hit, which shows in an empty
        // `at`. The 50 only keeps it from running forever.
        for (int passed = 0; passed < 50; ++passed) {
            house.run(2);
            ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
            ASSERT_EQ(house.steps("wait BankDaily\n" + find), "");
            const auto before = money();
            at.clear();
            page.clear();
            // Armed after the offers have been loaded, so that the count begins with the purchase.
            messages = passed;
            const std::string failure = house.steps(buy);
            // The steps may fail if the fault ended the session and took the screen away with it.
            // Any other failure is a real one.
            ASSERT_TRUE(failure.empty() || !session().isOpen()) << at << failure;
            ASSERT_TRUE(house.until([] { return !told().empty() || !session().isOpen(); }, 90)) << passed << at;
            house.run(5);
            // Disarmed, in case the purchase had fewer messages than expected: the recovery and
            // the next loading must not be hit.
            messages = -1;
            SCOPED_TRACE(fmt::format("message {}, {}: {}", passed, at, told()));
            ASSERT_TRUE(online());
            house.run(3);
            check(money() - before);
            house.run(1);
            // Whatever happened, client and server have to agree in the end.
            EXPECT_EQ(session().balance(), money());
            ZQVModalManager::manager()->modalHideAll();
            if (at.empty()) return;
        }
        FAIL() << "there is no end of messages";
    }

    ScriptedStore* store = nullptr;
    static inline std::string page;
    int messages = -1, id = 0;  // `messages`: how many still pass; -1: all
    std::string at;
};

TEST_P(BankFault, AnExchangeIsNotRepeatedUnwarned) {
    atEachMessage("drag shelf 0 900\ntap BankExchange[2]/Buy", "tap yesButton", [](std::int64_t earned) {
        // Either the order never arrived (0), or it cost 100'000. The first status pays its first
        // day at once, which gives -100'000 + 20'000 = -80'000.
        EXPECT_THAT(earned, testing::AnyOf(0, -100'000, -80'000)) << "the first time a day's chips come back";
        // The notice has to match the account: "Done" only if something was taken, and a failure
        // only if nothing was.
        expectTold(earned ? "Done" : "didn't go through");
    });
}

TEST_P(BankFault, AStorePurchaseIsCreditedOnce) {
    control("store on");
    atEachMessage("ready BankStoreChips/Buy", "tap BankStoreChips/Buy", [this](std::int64_t earned) {
        // Stricter than for the exchange: the player has paid the store already, so the chips must
        // come at whichever message the fault strikes. A notice that there was no answer isn't
        // accepted here either.
        EXPECT_EQ(earned, price);
        EXPECT_THAT(store->open, testing::IsEmpty());
        EXPECT_THAT(told(), testing::AnyOf("", testing::HasSubstr("Done")));
    });
}

TEST_P(BankFault, APageTakesTheMoneyOnce) {
    control("page on");
    atEachMessage("tap BankChips/Buy\nready yesButton", "tap yesButton", [this](std::int64_t earned) {
        // The order alone moves no money; that happens on the page. If no address was received,
        // the client has to call it a failure.
        EXPECT_EQ(earned, 0);
        expectTold(page.empty() ? "didn't go through" : "The page opens there");
        if (page.empty()) return;
        const auto before = money();
        // Plays the browser: it requests the noted address, which must still be good for one
        // payment after the fault.
        session().httpSend(page, zqCallback(&recorder, &EventRecorder::hear));
        EXPECT_TRUE(house.until([&] { return money() == before + price; }));
    });
}

INSTANTIATE_TEST_SUITE_P(Rows, BankFault, testing::Values(Broken, Forgotten),
                         [](const auto& row) { return row.param == Broken ? "Line" : "Memory"; });

TEST_F(BankOverATable, SaysWhatCountsTowardsTheBonus) {
    for (const auto& [shop, cell, badge] :
         {std::tuple{"store off", "BankChips", "3000"}, {"store on", "BankStoreChips", "+1 step"}}) {
        // Each round installs a store anew, which takes the place of the one before.
        engine::Store::install(std::make_unique<ScriptedStore>(
            std::vector<engine::Store::Product>{{"chips_60k", "Chips", "", "EUR", 4.99}}));
        house.server().control(std::string("rare on; ") + shop);
        ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
        // The shop without a store has several chip offers, and the third is the one with a bonus.
        // The scripted store has a single product, so no index is needed.
        const std::string offer = std::string(cell) + (std::string_view(cell) == "BankChips" ? "[2]" : "");
        EXPECT_EQ(house.steps(fmt::format("expect {0}/progress \"{1}\"\nwait {0}/progressSticker2\ngone {0}/profitImg\n"
                                          "tap ZQVModalBank/Close\ngone ZQVModalBank",
                                          offer, badge)),
                  "");
    }
    engine::Store::install(nullptr);
    // Answers with one group that the client doesn't know, followed by one that it does. The
    // unknown one has to be passed over without losing the rest.
    house.server().onScript("/v3_payment.php", [](localserver::Call& call) {
        for (const char* group : {"raffle", "points"})  // this client knows no raffles
            localserver::put(call.answer.append_child("item"), "group", group, "product_id", group);
    });
    ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
    EXPECT_EQ(house.steps("wait BankChips"), "");
}

TEST_F(BankOverATable, APresentCanBeTakenWhetherOrNotItHasChips) {
    for (const auto& [kind, amount, said] :
         {std::tuple{"BankBonus", 250'000, "2500 chips"}, {"BankRate", 250'000, "2 500 chips"}, {"BankRate", 0, ""}}) {
        const auto offer = std::make_shared<ZQMBuy>();
        offer->m_amount = amount;
        offer->m_available = true;
        // The cell is made from its template directly, with no shelf or list around it, so that
        // the model decides alone what it shows.
        auto* cell = engine::templates::find(kind)->clone(&ZQApplication::app()->root()->object())->get<ZQVBankCell>();
        int taken = 0;
        cell->onCellPressDelegate = [&](const auto&) { ++taken; };
        cell->setModel(offer);
        // The label of an offer without chips is hidden rather than set to "0 chips", so a hidden
        // one counts as empty text. With 250'000 hundredths it shows 2500 chips.
        EXPECT_EQ(cell->m_amount->object().activeInTree() ? cell->m_amount->text() : "", said);
        EXPECT_EQ(house.steps(fmt::format("tap {}/Take", kind)), "");
        house.run(0.1);
        EXPECT_EQ(taken, 1) << kind << amount;
        // Removed at once, because BankRate comes twice and the next tap has to meet the new cell.
        cell->object().destroyNow();
    }
}

TEST_F(BankOverATable, AListThatFailsLeavesTheOffers) {
    // Without any offers the bank closes, too, and another press asks again.
    house.server().control("http 503 times=1 path=/v3_payment.php");
    ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
    ASSERT_EQ(house.steps("wait ZQVModalError\ngone ZQVModalBank\ntap closeButton\ngone ZQVModalError"), "");
    ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
    ASSERT_EQ(house.steps("wait BankDaily"), "");
    // Without a "times", all further lists fail, not just the next.
    house.server().control("http 503 path=/v3_payment.php");
    recorder.listen(ZQBank::eventLoaded);
    ZQApplication::app()->bank()->getStore();
    // The event also comes for a list that failed, so this wait ends in either case. The refresh
    // was not asked for by the player, hence no error may appear.
    ASSERT_TRUE(house.until([&] { return !recorder.heard.empty(); }));
    EXPECT_EQ(house.steps("gone ZQVModalError\nwait BankDaily"), "");
    // But a player who has pressed something is told that it failed.
    EXPECT_EQ(
        house.steps("tap BankDaily/Take\nwait ZQVModalError\ntap closeButton\ngone ZQVModalError\nwait BankDaily"), "");
    // In the lobby, the error leads past the bank's own screen, which would fail again.
    ZQVModalManager::manager()->modalHideAll();
    ZQNavigatorBase::navigator()->gotoScene("ZQSBank");
    EXPECT_EQ(house.steps("wait ZQSError\ntap closeButton\nready ZQSLobby/profileButton\ngone ZQSBank"), "");
}

/// At a table, the player's hand goes on.
TEST_F(BankOverATable, NobodyWaitsForAStoreThatDoesNotAnswer) {
    struct Late : ScriptedStore {
        using ScriptedStore::ScriptedStore;
        // Never reports that the store is ready. The test does so itself, much later, by calling
        // ready().
        void start(const std::vector<std::string>&) override {}
    };
    auto installed = std::make_unique<Late>(std::vector<engine::Store::Product>{{product, "Chips", "", "EUR", 0.99}});
    auto& store = *installed;
    engine::Store::install(std::move(installed));
    house.server().control("store on");
    ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
    EXPECT_EQ(house.steps("wait BankDaily 12\ngone BankStoreChips\ngone ZQVWait\n"
                          "tap BankDaily/Take\nwait BankDaily/wait 12"),
              "");
    house.run(60);
    store.ready();
    // The present was taken a little over a minute ago, so 24 hours have come down to 23:58. Had
    // the late arrival of the store started the time anew, it would read 23:59.
    EXPECT_EQ(house.steps("wait BankStoreChips\nexpect BankDaily \"23:58:\""), "") << "the present is due as before";
    engine::Store::install(nullptr);
}

TEST_F(BankOverATable, ASilentHostCostsNobodyTheirHand) {
    for (const char* then : {"", "server \"drop\"\n"}) {
        // The list takes 20 seconds, but the wait must leave the screen within 11. The shelf then
        // says "One moment" and fills when the answer comes, about nine seconds later. In the
        // second round the line breaks as well, and the list has to be asked for again.
        house.server().control("late 20000 times=1 path=/v3_payment.php");
        ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
        EXPECT_EQ(house.steps(fmt::format("wait ZQVWait\ngone ZQVWait 11\nexpect shelf \"One moment\"\n{}"
                                          "wait BankChips 15\ngone shelf/Later 0\n"
                                          "tap ZQVModalBank/Close\ngone ZQVModalBank",
                                          then)),
                  "");
    }
}

TEST_F(BankOverATable, AnOlderListDoesNotTakeThePlaceOfANewerOne) {
    ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
    ASSERT_EQ(house.steps("ready BankDaily/Take"), "");
    // This request is the older one and is answered after five seconds. Taking the present changes
    // the offer in the meantime.
    house.server().control("late 5000 times=1 path=/v3_payment.php");
    ZQApplication::app()->bank()->getStore();
    EXPECT_EQ(house.steps("tap BankDaily/Take\nwait BankDaily/wait 3"), "");
    // By now the old list has arrived, in which the present could still be taken. It must not
    // bring the button back.
    house.run(6);
    EXPECT_EQ(house.steps("wait BankDaily/wait 0"), "");
}

TEST_F(BankOverATable, APresentIsOfferedOnce) {
    ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
    ASSERT_EQ(house.steps("ready BankDaily/Take\nserver \"line 700\""), "");
    recorder.listen(ZQBank::eventBought);
    ASSERT_EQ(house.steps("tap BankDaily/Take"), "");
    ASSERT_TRUE(house.until([&] { return !recorder.heard.empty(); }));
    // The 0 allows no waiting: the button has to be gone at the moment the purchase is reported,
    // not only after a new list. Otherwise a quick second press would ask for the present again.
    EXPECT_EQ(house.steps("gone BankDaily/bonus 0\nexpect BankDaily/wait \"Taken\"\nexpect BankDaily/wait \"In 23:5\""),
              "");
}

/// A player at a table plays on, pays once however often they press, and is told how it ended.
TEST_F(BankOverATable, ALateAnswerPaysOnce) {
    const struct {
        const char *host, *meanwhile, *told;
        std::int64_t paid;
    } cases[] = {{"late 25000", "", "Done", 80'000},  // a new status pays its first day
                 {"late 60000", "", "There was no answer", 100'000},
                 {"silent", "", "There was no answer", 0},
                 {"late 25000", "drop", "There was no answer", 100'000}};
    constexpr std::int64_t begin = 100'000'000;
    auto& server = house.server();
    // A reference into the server's account, so it follows each change and needn't be looked up
    // again.
    const auto& balance = server.service<localserver::People>().find(session().id())->balance;
    for (const auto& [host, meanwhile, told, paid] : cases) {
        SCOPED_TRACE(fmt::format("{} {}", host, meanwhile));
        server.control(fmt::format("balance {}", begin));
        ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
        ASSERT_EQ(house.steps("wait BankDaily\ndrag shelf 0 900\nready BankExchange[2]/Buy"), "");
        server.control(fmt::format("{} times=1 path=/v3_payment.php", host));
        // The first press waits for up to 11 seconds before it says that there is no answer yet.
        // The second press finds the order still open and says so at once, without sending
        // another.
        for (const char* wait : {"wait ZQVWait\ngone ZQVWait 11\n", "gone ZQVWait\n"})
            ASSERT_EQ(house.steps(fmt::format("tap BankExchange[2]/Buy\ntap yesButton\n{}expect ZQVModalYesNo \"No "
                                              "answer yet\"\ntap noButton\ngone ZQVModalYesNo",
                                              wait)),
                      "");
        server.control(meanwhile);
        EXPECT_EQ(house.steps(fmt::format("wait ZQVModalYesNo 40\nexpect ZQVModalYesNo \"{}\"\n"
                                          "expect ZQVModalYesNo \"Club for chips\"\ntap noButton\ngone "
                                          "ZQVModalYesNo\ntap ZQVModalBank/Close\ngone ZQVModalBank",
                                          told)),
                  "");
        house.run(30);
        // The first row costs 100'000 less the 20'000 of the first day. Later rows pay in full,
        // since that day has been given already. Two presses at full price would have cost
        // 200'000.
        EXPECT_EQ(balance, begin - paid);
        EXPECT_EQ(session().balance(), balance);
    }
}

/// The player has closed the bank meanwhile, and may have logged out.
TEST_F(BankOverATable, ALateFailureIsReportedOnceToItsBuyer) {
    // A null `told` means that no error may appear: either the purchase went through in the end,
    // or its buyer has left.
    const struct {
        const char *host, *told;
        bool leaves = false;
    } cases[] = {{"page on; late 15000", "Your purchase in the bank didn't go through"},
                 {"page off; late 60000", "no answer about your purchase"},
                 {"page off; late 15000", nullptr},
                 {"page on; late 15000", nullptr, true}};
    for (const auto& [host, told, leaves] : cases) {
        SCOPED_TRACE(fmt::format("{} {}", host, leaves));
        house.server().control("balance 100000000");
        ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
        // The orders that lead to a page are for chips, the others exchange chips for a status, so
        // each host needs its own way to the button.
        const std::string buy = std::string_view(host).starts_with("page on")
                                    ? "tap BankChips/Buy\ntap yesButton\n"
                                    : "drag shelf 0 900\ntap BankExchange[2]/Buy\ntap yesButton\n";
        ASSERT_EQ(house.steps("wait BankDaily"), "");
        house.server().control(fmt::format("{} times=1 path=/v3_payment.php", host));
        ASSERT_EQ(house.steps(buy + "wait ZQVModalYesNo 12\nexpect ZQVModalYesNo \"No answer yet\"\ntap noButton\n"
                                    "gone ZQVModalYesNo\ntap ZQVModalBank/Close\ngone ZQVModalBank"),
                  "");
        if (leaves) {  // while typing, so that no error was shown yet
            ZQNavigatorBase::navigator()->gotoScene("ZQSCommunication");
            ASSERT_EQ(house.steps("gone ZQSLobby\ntap input"), "");
            house.run(10);
            session().shutdown();
            ASSERT_TRUE(house.until([] { return !session().isOpen(); }, 30));
            // Another player is logged on when the outcome of Anna's order is known, and must not
            // read about it.
            ASSERT_TRUE(session().registrationVelmaro("bella", "secret", "Bella"));
            ASSERT_TRUE(house.until([] { return session().isValid(); }, 30));
        }
        if (told) {
            EXPECT_EQ(house.steps(fmt::format("wait ZQVModalError 40\nexpect ZQVModalError \"{}\"\ntap closeButton\n"
                                              "gone ZQVModalError",
                                              told)),
                      "");
        }
        const auto isTold = [] { return ZQVModalManager::manager()->modalGet<ZQVModalError>() != nullptr; };
        // Listens for another 15 seconds, so that a second report of the same failure would be
        // caught.
        EXPECT_FALSE(house.until(isTold, 15));
    }
}

TEST_F(BankOverATable, NoPageOpensOverAHandThatGoesOn) {
    // Static, so that the lambda needs no capture. It is set back to 0 by hand because it would
    // keep its value if the test were run again.
    static int opened;
    opened = 0;
    engine::setAddressOpener([](const std::string&) { return ++opened > 0; });
    house.server().control("page on");
    ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
    ASSERT_EQ(house.steps("ready BankChips/Buy"), "");
    house.server().control("late 15000 times=1 path=/v3_payment.php");
    // The address arrives after 15 seconds, when the player has already been told to go on. It is
    // then dropped, and the order ends as one that didn't go through.
    EXPECT_EQ(house.steps("tap BankChips/Buy\ntap yesButton\ngone ZQVModalYesNo\nwait ZQVModalYesNo 12\nexpect "
                          "ZQVModalYesNo \"No answer yet\"\n"
                          "tap noButton\ngone ZQVModalYesNo\nexpect ZQVModalYesNo \"didn't go through\"\n"
                          "tap noButton\ngone ZQVModalYesNo"),
              "");
    EXPECT_EQ(opened, 0);
    EXPECT_EQ(house.steps("tap BankChips/Buy\ntap yesButton\nexpect ZQVModalYesNo \"The page opens there\""), "");
    EXPECT_EQ(opened, 1);
    // Neither does a page that others could change on its way, nor one for a refused order.
    for (const bool refuses : {false, true}) {
        // The first round sends a plain http address in an accepted order, the second the same in
        // a refused one. `opened` has to stay at 1 in both.
        house.server().onScript("/v3_payment.php", [refuses](localserver::Call& call) {
            call.error = refuses;
            localserver::put(call.answer.append_child("url"), "link", "http://127.0.0.1/pay");
        });
        EXPECT_EQ(house.steps("tap noButton\ngone ZQVModalYesNo\ntap BankChips/Buy\ntap yesButton\n"
                              "expect ZQVModalYesNo \"didn't go through\""),
                  "");
    }
    EXPECT_EQ(opened, 1);
    engine::setAddressOpener(nullptr);
}

TEST_F(BankOverATable, AMissingBrowserIsReported) {
    house.server().control("page on");
    ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
    // The order is accepted here and only the opening fails, so the notice has to name the browser
    // as the cause.
    engine::setAddressOpener([](const std::string&) { return false; });
    EXPECT_EQ(house.steps("tap BankChips/Buy\ntap yesButton\nexpect ZQVModalYesNo \"open a browser\"\ntap "
                          "noButton\ngone ZQVModalYesNo"),
              "");
    engine::setAddressOpener(nullptr);
}

/// In the lobby, the client doesn't say that there was no answer while one may still come: the player would pay again.
TEST_F(BankOverATable, APaymentInTheLobbyWaitsForTheAnswer) {
    house.server().control("balance 100000000");
    ZQNavigatorBase::navigator()->gotoScene("ZQSBank");
    ASSERT_EQ(house.steps("wait BankDaily\ndrag shelf 0 900\nready BankExchange[2]/Buy"), "");
    house.server().control("late 25000 times=1 path=/v3_payment.php");
    ASSERT_EQ(house.steps("tap BankExchange[2]/Buy\ntap yesButton\ngone ZQVModalYesNo\nwait ZQVWait"), "");
    // The answer is due after 25 seconds. At 20, the wait must still be there and no notice may
    // have come; at a table it would have given way by now.
    house.run(20);
    EXPECT_EQ(house.steps("wait ZQVWait 0\ngone ZQVModalYesNo 0"), "");
    // All further lists take five seconds. The bank has to close within two, so leaving it can't
    // depend on one of them.
    house.server().control("late 5000 path=/v3_payment.php");
    EXPECT_EQ(house.steps("wait ZQVModalYesNo\nexpect ZQVModalYesNo \"Done\"\ntap noButton\ngone ZQVModalYesNo\n"
                          "tap backButton\ngone ZQSBank 2"),
              "");
}

/// Once the notice is closed, a price lies where its "OK" was. Further presses there in the same rhythm don't count.
TEST_F(BankOverATable, PressingOkRepeatedlyBuysNothing) {
    house.server().control("balance 100000000");
    ZQNavigatorBase::navigator()->gotoScene("ZQSBank");
    ASSERT_EQ(house.steps("wait BankDaily\ndrag shelf 0 900\ntap BankExchange[2]/Buy\ntap yesButton\n"
                          "wait ZQVModalYesNo\nexpect ZQVModalYesNo \"Done\"\nready noButton"),
              "");
    house.run(2);
    // Taken while the button still exists, since the presses go on at this spot after it has gone.
    const auto at = finger::middle(*engine::Steps::find("noButton").front());
    // The first press closes the notice. The next two follow after 0.8 and 1.6 seconds and are
    // ignored, while 1.3 seconds after the last of them the spot works again.
    for (const bool heard : {true, false, false}) {
        EXPECT_EQ(engine::input().acceptsPress(at), heard);
        engine::input().press(0, at);
        engine::input().release(0, at);
        house.run(0.8);
    }
    house.run(0.5);
    EXPECT_TRUE(engine::input().acceptsPress(at));
}

/// While servers are out, the client never says that a purchase has failed.
TEST_F(BankOverATable, AFinishedPaymentIsConfirmed) {
    auto installed =
        std::make_unique<ScriptedStore>(std::vector<engine::Store::Product>{{product, "Chips", "", "EUR", 0.99}});
    engine::Store::install(std::move(installed));
    const struct {
        const char *out, *told;
    } cases[] = {{"http 503 times=1 path=/cgi-bin/payment.cgi", "Done"},
                 {"http 503 path=/v3_payment.php", "Done"},
                 {"http 503 path=/cgi-bin/payment.cgi", "approval"},
                 {"late 20000 times=1 path=/cgi-bin/payment.cgi", "approval"}};
    // A check that fails once is repeated within the 12 seconds and ends with "Done". If it keeps
    // failing, or takes 20 seconds, the client speaks of an approval instead, because the player
    // has paid and the chips are still to come.
    for (const auto& [out, told] : cases) {
        SCOPED_TRACE(out);
        house.server().control("clear; store on");
        const auto before = session().balance();
        ZQVModalManager::manager()->modalShow<ZQVModalBank>()->bankStart();
        ASSERT_EQ(house.steps("ready BankStoreChips/Buy"), "");
        // Sent only when the offers are on the shelf; otherwise the failing list would keep the
        // bank from opening.
        house.server().control(out);
        ASSERT_EQ(house.steps(fmt::format("tap BankStoreChips/Buy\nwait ZQVModalYesNo 12\nexpect ZQVModalYesNo \"{}\"\n"
                                          "gone ZQVWait\ntap noButton\ngone ZQVModalError",
                                          told)),
                  "");
        house.server().control("clear");
        // These two got a preliminary notice. Once the server is well again, the real one has to
        // follow by itself.
        if (std::string_view(told) != "Done") {
            EXPECT_EQ(house.steps("wait ZQVModalYesNo 120\nexpect ZQVModalYesNo \"Done\"\ntap noButton"), "");
        }
        house.run(2);
        EXPECT_EQ(session().balance(), before + price);
        ZQVModalManager::manager()->modalHideAll();
    }
    engine::Store::install(nullptr);
}

/// Also when the balance comes after the list of offers. A player who has taken the present reads when the next one
/// comes.
TEST_F(BankOverATable, ANewBalanceChoosesAmongTheFreeOffers) {
    ZQNavigatorBase::navigator()->gotoScene("ZQSBank");
    // The free offer is for balances under 250 chips. 10000 hundredths are 100 chips, so BankFree
    // takes the place of the daily present; 60000 are 600 chips, so the present returns and still
    // shows the time left from before.
    EXPECT_EQ(house.steps("tap BankDaily/Take\nexpect BankDaily \"In 23:5\"\n"
                          "server \"balance 10000\"\nexpect BankFree \"Take\"\ngone BankDaily\n"
                          "server \"balance 60000\"\nexpect BankDaily \"In 23:5\"\ngone BankFree"),
              "");
}

TEST_F(BankOverATable, SellsAndGivesWhatStandsInTheOlderList) {
    auto* modal = ZQVModalManager::manager()->modalShow<ZQVModalBank>();
    modal->bankStart();
    ASSERT_TRUE(house.until([&] { return modal->find<ZQVBankFreeDailyCell>(); }));
    auto* bank = ZQApplication::app()->bank();
    // Changes the server first and lets the client hear of it, and only then requests the older
    // list, so that the list is built and shown under the new conditions.
    const auto load = [&](const std::string& command) {
        house.server().control(command);
        house.run(1);
        session().httpSend(bank->m_pathGetItemsList, zqCallback(bank, &ZQBank::onGetItemIds));
        house.run(2);
    };
    const auto begin = session().balance();
    load("store off");
    EXPECT_EQ(house.steps("expect BankFree \"Balance under 250\"\ntap BankChips/Buy\ntap yesButton"), "");
    EXPECT_TRUE(house.until([&] { return session().balance() == begin + price; }));
    // Calls the handler directly instead of tapping, and the same offer is bought a second time.
    modal->find<BankShelf>()->onBuyPress();
    EXPECT_TRUE(house.until([&] { return session().balance() == begin + 2 * price; }));

    load("balance 100");
    EXPECT_EQ(house.steps("tap BankFree/Take/bonus/Take"), "");
    // 100 from the command and 100'000 from the free offer.
    EXPECT_TRUE(house.until([&] { return session().balance() == 100'100; }));

    load("store on");  // which has nothing to sell here
    // A single cell is left on the shelf; those of the list before must have been removed.
    EXPECT_THAT(modal->finds<ZQVBankCell>(), testing::SizeIs(1));
}

}  // namespace
