/*
 * Checks what the tracker reports to a local server and to the analytics, and how senders of
 * reports to support learn the outcome. The fixture opens the application, whose tracker is
 * tested, and answers /script with a text and a status that a test can change between two calls.
 * Request bodies gather in one list and analytics lines in another. The tracker is first
 * configured with an address and then installed, and the id from the server's answer makes it
 * valid.
 */
#include "services/ZQTracker.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Services.h"
#include "engine/Template.h"
#include "localserver/Server.h"
#include "session/ZQSession.h"
#include "tests/support/House.h"

namespace {

struct Counted : engine::Analytics {
    explicit Counted(std::vector<std::string>& lines) : lines(lines) {}
    void log(const std::string& event, const std::string& parameter, int) override {
        lines.push_back(event + ": " + parameter);
    }
    std::vector<std::string>& lines;
};

/// Sends reports, and writes down how they ended.
struct Sender : ZQObject {
    // Error and text go into one string: "0 log 5" is a success with the text "log 5", and "1 " an
    // error with an empty text.
    void onSent(ZQEvent& e) { answers.push_back(fmt::format("{} {}", e.m_error, e.m_data.as<std::string>("none"))); }
    std::vector<std::string> answers;
};

struct Tracker : testing::Test {
    Tracker() {
        house.server().onHttp("/script", [this](const localserver::HttpRequest& request) {
            asked.push_back(request.body);
            // status and answer are read when a request comes, so a test can change them after the
            // handler is set.
            return localserver::HttpAnswer{status, "text/xml", answer, {}};
        });
        engine::templates::find("Canvas")->clone();
        EXPECT_TRUE(house.until([] { return ZQApplication::app() && ZQApplication::app()->isOpen(); }, 30));
        engine::Analytics::install(std::make_unique<Counted>(lines));
        // The analytics name an event after this version, with underscores for the dots, as in
        // "enter_1_2_3".
        ZQApplication::app()->m_version = "1.2.3";
    }
    // Counted holds a reference to lines, so it has to go before the fixture's members do.
    ~Tracker() override { engine::Analytics::install(nullptr); }
    ZQTracker& tracker() { return *ZQApplication::app()->tracker(); }
    // The argument goes into the tag as it stands: enable="yes" becomes an attribute, and an empty
    // text leaves it out, which turns the tracker off.
    void configure(const char* enable) {
        tracker().trackConfigure(zqDataFromString(
            fmt::format(R"(<tracker><zq {} url="{}/script"/></tracker>)", enable, house.server().address())));
    }
    // Takes the first report and drops any others that have come with it. If none comes in time,
    // the test is marked as failed and the result is nullptr.
    ZQDataPtr next() {
        EXPECT_TRUE(house.until([this] { return !asked.empty(); }));
        auto data = asked.empty() ? nullptr : zqDataFromString(asked.front());
        asked.clear();
        // A report that follows within this half second stays in the list, where a check that it
        // is empty will find it.
        house.run(0.5);
        return data;
    }

    House house;
    std::vector<std::string> asked, lines;
    std::string answer = R"(<data><track id="device 7"/></data>)";
    int status = 200;
};

TEST_F(Tracker, RegistersOnceAndThenReportsUntilAReportFails) {
    // Nothing is configured yet, so only the analytics hear of this event. The first request that
    // the server gets is the install below.
    tracker().trackEvent("app", "enter", "", 0);
    EXPECT_THAT(lines, testing::ElementsAre("enter_1_2_3: error=0"));
    configure(R"(enable="yes")");
    tracker().trackInstall();
    EXPECT_EQ(next()->attr("track.cm"), "install");
    EXPECT_TRUE(tracker().isValid());
    EXPECT_EQ(ZQApplication::app()->readString("device.tracker.id"), "device 7");

    house.run(1);
    tracker().trackLaunch();
    // The second launch adds no report: the list is still empty half a second after the first one
    // was taken.
    tracker().trackLaunch();
    EXPECT_EQ(next()->attr("track.cm"), "app.launch.");
    EXPECT_TRUE(asked.empty());
    tracker().trackBuy("bank", "buy_cash", "t", "chips", "p", "EUR", "1.5", "100", 0);
    const auto buy = next();
    EXPECT_EQ(buy->attr("track.cm"), "bank.buy_cash");
    EXPECT_EQ(buy->attr("buy.cash"), "1.5");
    EXPECT_EQ(lines.back(), "buy_cash: name:chips; purchase:p; currency:EUR; cash:1.5; amount:100; error:0");

    // This answer has no track node. The tracker takes the report as failed and no longer counts
    // as installed.
    answer = "<data/>";
    tracker().trackEvent("game", "game_end", "info", 5);
    EXPECT_EQ(next()->attr("track.error"), "5");
    EXPECT_FALSE(tracker().isInstalled());
    tracker().trackInstall();
    EXPECT_TRUE(tracker().isValid()) << "the kept id needs no request";
    configure("");
    EXPECT_FALSE(tracker().isValid());
}

TEST_F(Tracker, ReceivesEachStepOfASession) {
    house.server().onHttp("/tracker.php", [this](const localserver::HttpRequest& request) {
        asked.push_back(request.body);
        return localserver::HttpAnswer{200, "text/xml", answer, {}};
    });
    auto* app = ZQApplication::app();
    auto& session = *app->session();
    const auto opens = [&] { return house.until([&] { return session.isActive(); }); };
    ASSERT_TRUE(session.registrationVelmaro("anna", "secret", "Anna") && opens());
    // Lets the reports about the registration arrive, so that they are cleared away and don't mix
    // with those checked below.
    house.run(2);
    asked.clear();
    app->sleep();
    house.run(1);
    app->wake();
    ASSERT_TRUE(opens());
    house.run(1);
    house.server().control("drop");
    ASSERT_TRUE(house.until([&] { return !session.isActive(); }) && opens());
    session.shutdown();
    house.run(2);
    std::string reports;
    // Joined into one text, the reports can be searched without depending on their order or
    // number.
    for (const auto& report : asked) reports += zqDataFromString(report)->attr("track.cm").value_or("") + " ";
    for (const char* report : {"app.shutdown.", "connection.connect.", "connection.reconnect.", "app.leave."})
        EXPECT_THAT(reports, testing::HasSubstr(report));
}

TEST_F(Tracker, ReportsToSupportAlwaysTellHowTheyEnded) {
    // These addresses are static and would otherwise keep what was set before, so the first report
    // below surely has no address.
    ZQTracker::supportProblemUrl = ZQTracker::supportLogUrl = "";
    Sender sender;
    const auto told = [&] {
        EXPECT_TRUE(house.until([&] { return !sender.answers.empty(); }));
        // Emptying the list makes the next call wait for a new answer.
        return std::exchange(sender.answers, {}).front();
    };
    tracker().sendLogToSupport("all", zqCallback(&sender, &Sender::onSent));
    // Even a failure that is known at once is told later and not within the call.
    EXPECT_TRUE(sender.answers.empty());
    EXPECT_EQ(told(), "1 ") << "no address yet";

    const std::string url = house.server().address() + "/script?";
    tracker().supportConfigure(zqDataFromString(
        fmt::format(R"(<support><path send_problem="{0}" send_log="{0}" send_email="{0}"/></support>)", url)));
    answer = R"(<ok guid="log 5"/>)";
    tracker().sendLogToSupport("all", zqCallback(&sender, &Sender::onSent));
    EXPECT_EQ(told(), "0 log 5");
    // This test opens no session, so the log is sent for user 0.
    EXPECT_THAT(asked.front(), testing::HasSubstr("[userID=0]"));
    asked.clear();
    tracker().sendComplaintToSupport("a@b.example", "log 5", "rude & loud", 7, zqCallback(&sender, &Sender::onSent));
    // The message is URL-encoded inside the tree, so the "&" arrives as part of the text.
    EXPECT_EQ(next()->attr("complaint.message"), ZQCommon::urlEncodeStd("rude & loud"));
    EXPECT_EQ(told(), "0 log 5");

    // The sender hears 1 and not the 3 from the answer. A status of 500 below looks the same to
    // it.
    answer = "<error code='3'/>";
    tracker().sendProblemToSupport("", "", "", zqCallback(&sender, &Sender::onSent));
    EXPECT_EQ(told(), "1 ");
    status = 500;
    tracker().sendProblemToSupport("", "", "", zqCallback(&sender, &Sender::onSent));
    EXPECT_EQ(told(), "1 ");

    status = 200;
    asked.clear();
    tracker().sendMailToSupport("n", "почта", "c@d.example", "s", "", "log", zqCallback(&sender, &Sender::onSent));
    // The answer is still the error from above. The call only waits until the mail has been sent.
    told();
    // The second argument has no "@", and email_from stays empty, while the real address follows a
    // comma in another field. The empty argument is sent as "no description", after the "log"
    // text.
    EXPECT_THAT(asked.front(),
                testing::AllOf(testing::HasSubstr("<email_from><![CDATA[]]>"), testing::HasSubstr(",c@d.example]]>"),
                               testing::HasSubstr(ZQCommon::urlEncodeStd("log\n\nno description"))));
}

}  // namespace
