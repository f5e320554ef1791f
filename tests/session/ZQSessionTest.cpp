/*
 * Drives the client's session against a local server: logons, reconnects, sleep, silence and dead
 * addresses. The fixture starts the server and the application. A test then gives the server
 * commands with control(), lets time pass with house.run() or house.until(), and compares the
 * recorded events with a text such as "create=0 open=0 ". Reading the record empties it, so a
 * comparison covers what came since the one before. The last tests need no server: they check how
 * errors are read, packs are cut from a stream and secrets are hidden in the log.
 */
#include "session/ZQSession.h"

#include "app/StartOptions.h"
#include "app/ZQApplication.h"
#include "core/Secrets.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQObject.h"
#include "engine/Clock.h"
#include "engine/Template.h"
#include "localserver/People.h"
#include "localserver/Server.h"
#include "models/ZQMUser.h"
#include "services/ZQHttp.h"
#include "session/PackReader.h"
#include "session/ZQSessionPack.h"
#include "tests/support/House.h"
#include "tests/support/TinyServer.h"

using namespace std::string_literals;

namespace {

/// Writes down the events it listens to, with their errors.
class EventRecorder : public ZQObject {
public:
    void listen(std::initializer_list<const char*> events) {
        for (const char* event : events) eventSign(event, &EventRecorder::hear);
    }
    // The name is cut after the first slash from position 7 on. In "/event/session/open" that is
    // the slash at 14, which leaves "open". In "/lobby/news" there is none: npos + 1 is 0, and the
    // whole name stays.
    void hear(ZQEvent& e) { heard += fmt::format("{}={} ", e.m_name.substr(e.m_name.find('/', 7) + 1), e.m_error); }
    void close(ZQEvent&) { ZQApplication::app()->session()->close(); }
    void answered(ZQEvent& e) { heard += fmt::format("answer={} ", e.m_error); }
    // Here the event carries the exchange itself, and its timeout is written down in place of an
    // error.
    void timed(ZQEvent& e) { heard += std::to_string(e.m_data.as<ZQHttp>()->m_timeout); }
    std::string take() { return std::exchange(heard, {}); }

    std::string heard;
};

/// A client that has started, and its server.
struct Online : testing::Test {
    void SetUp() override {
        // Called only for its effect: the server has to be there before the client starts.
        house.server();
        engine::templates::find("Canvas")->clone();
        ASSERT_TRUE(house.until([] { return ZQApplication::app() && ZQApplication::app()->isOpen(); }));
    }
    static ZQSession& session() { return *ZQApplication::app()->session(); }
    bool opens(double seconds = 10) {
        return house.until([] { return session().isValid(); }, seconds);
    }
    bool closes(double seconds = 10) {
        return house.until([] { return !session().isOpen(); }, seconds);
    }
    // The password has a space, a plus sign and "%20", and the nick isn't Latin, so encoding them
    // wrongly or twice on the way would change them.
    bool enroll() { return session().registrationVelmaro("anna", "secret + 20%20", "Анна") && opens(); }
    void expectNoComplaints() { EXPECT_THAT(house.server().protocolErrors(), testing::IsEmpty()); }

    House house;
    EventRecorder recorder;
};

using ZQSessionTest = Online;

TEST_F(ZQSessionTest, RegistersAndComesBackInEveryWay) {
    recorder.listen({"/event/session/create", "/event/session/open", "/event/session/shutdown", "/event/session/logout",
                     "/event/session/close", "/event/session/location"});
    ASSERT_TRUE(enroll());
    EXPECT_EQ(recorder.take(), "create=0 open=0 location=0 ");
    const std::int32_t anna = session().id();
    const std::string key = session().key();
    EXPECT_GT(session().balance(), 0);
    EXPECT_EQ(ZQMUser::zqMe()->m_nick(), "Анна");
    auto* app = ZQApplication::app();
    EXPECT_TRUE(app->isLast(anna));
    // While a session is open, another logon is refused.
    EXPECT_FALSE(session().logonGuest());

    ASSERT_TRUE(session().shutdown());
    ASSERT_TRUE(closes());
    EXPECT_EQ(recorder.take(), "shutdown=0 close=0 shutdown=0 logout=0 ");
    EXPECT_EQ(session().key(), "");
    // The key stands in the path without a name that would give it away, and the session has
    // already cleared it. It is still hidden, so the value itself must be remembered.
    EXPECT_EQ(secrets::hideAddress("https://host/log/" + key), "https://host/log/***");

    ASSERT_TRUE(session().logonLast(app->lastLogin(), app->lastPassword()) && opens());
    EXPECT_EQ(session().id(), anna);
    session().shutdown();
    ASSERT_TRUE(closes());
    ASSERT_TRUE(session().logonGuest() && opens());
    EXPECT_TRUE(session().isGuest());
    EXPECT_NE(session().id(), anna);
    session().shutdown();
    ASSERT_TRUE(closes());
    // The device's code opens only an account that was created on it without a login, not Anna's.
    ASSERT_TRUE(session().logonQuick(app->code()) && opens());
    const std::int32_t quick = session().id();
    EXPECT_NE(quick, anna);
    // Copied before lost(), while the session still has its key. This text is all that the logon
    // below has to work with.
    const std::string handedOver = *session().infoUrlParam();
    const auto info = zqDataFromString(ZQCommon::urlDecode(handedOver));
    const auto value = [&](const char* name) { return info->attr(name).value_or(""); };

    // Another instance takes the session over.
    session().lost();
    ASSERT_TRUE(closes());
    ASSERT_TRUE(session().logonSession(value("proxy.http"), value("proxy.sock"), value("id"), value("session.key"),
                                       value("session.sid"), value("session.hsh"), info->node("locator")) &&
                opens());
    EXPECT_EQ(session().id(), quick);
    expectNoComplaints();
    // The path shows that the logon was written to the log at all. Without that check, an empty
    // log would pass too. "secret" is the beginning of Anna's password.
    const std::string log = ZQCommon::logHistory();
    EXPECT_THAT(log, testing::HasSubstr("/session/user/logon"));
    for (const std::string& secret : {session().key(), session().sid(), value("session.key"), app->code(), "secret"s})
        EXPECT_THAT(log, testing::Not(testing::HasSubstr(secret)));
}

TEST_F(ZQSessionTest, StaysClosedWhenSomebodyClosesItMeanwhile) {
    recorder.listen({"/event/session/open", "/event/session/close"});
    // The recorder closes the session from within its events: on create, before the logon is over,
    // and again on close, in the middle of closing.
    for (const char* event : {"/event/session/create", "/event/session/close"})
        recorder.eventSign(event, &EventRecorder::close);
    ASSERT_TRUE(session().logonGuest());
    ASSERT_TRUE(house.until([] { return session().isOpen(); }) && closes());
    house.run(1);
    // Whoever waits for the logon still gets an open event, here with the error 1.
    EXPECT_EQ(recorder.take(), "close=0 open=1 ");
    EXPECT_FALSE(session().isLogon());
}

TEST_F(ZQSessionTest, KnowsItsAccount) {
    ASSERT_TRUE(enroll());
    house.run(1);
    recorder.listen({"/event/session/balance/update", "/event/session/status/update", "/event/session/rating/update",
                     "/event/session/avatar/refresh", "/event/session/profile/load", "/event/session/profile/save"});
    const auto me = ZQMUser::zqMe();
    // In "rating 54 1 1600", 54 is what rate() is asked for below, and 1600 is its result.
    house.server().control("balance 4999; status 3; rating 54 1 1600");
    house.run(1);
    EXPECT_EQ(recorder.take(), "balance/update=0 status/update=0 rating/update=0 ");
    EXPECT_TRUE(session().isBalanceLow());
    EXPECT_EQ(me->m_status(), 3);
    EXPECT_EQ(me->rate(54), 1600);
    EXPECT_EQ(std::to_string(me->m_projectAuth()), ZQApplication::app()->projectId());

    // Progress is in percent and rounded: 29 of the 30 points to level 1 are 96.7, so 97. 149999
    // therefore shows 100 although level 10 begins at 150000. 115 is half of level 1, which puts
    // level 2 near 200. At level 30, the last, next stays 30 and the progress 0, and a rating
    // below 0 gives zeros.
    struct {
        std::int32_t rating, level, next, progress;
    } levels[] = {{-5, 0, 0, 0},       {0, 0, 1, 0},         {29, 0, 1, 97},
                  {30, 1, 2, 0},       {115, 1, 2, 50},      {149999, 9, 10, 100},
                  {150000, 10, 11, 0}, {1150000, 30, 30, 0}, {2000000000, 30, 30, 0}};
    for (const auto& one : levels) {
        session().setRating(one.rating);
        EXPECT_EQ(session().m_level, one.level) << one.rating;
        EXPECT_EQ(session().m_levelNext, one.next) << one.rating;
        EXPECT_EQ(session().m_levelNextProgress, one.progress) << one.rating;
    }

    EXPECT_FALSE(session().profileSave("ab"));
    // An empty argument leaves its value as it is: the login is still "anna" afterwards.
    ASSERT_TRUE(session().profileSave({}, {}, "Аня + 20%20", 2));
    house.run(1);
    // Cleared here so that the nick checked below can only have come from the server.
    me->m_nick("");
    ASSERT_TRUE(session().profileLoad());
    house.run(1);
    EXPECT_EQ(recorder.take(), "profile/save=0 avatar/refresh=0 profile/load=0 ");
    EXPECT_EQ(me->m_nick(), "Аня + 20%20");
    EXPECT_EQ(me->m_login(), "anna");
    EXPECT_EQ(me->m_gender(), 2);
    ASSERT_TRUE(session().profileSave({}, "newer + 20%20"));
    house.run(1);
    EXPECT_EQ(ZQApplication::app()->lastPassword(), "newer + 20%20");
    // The new password must be known on both sides: the device keeps it for the next logon, and
    // the server accepts it.
    const auto* anna = house.server().service<localserver::People>().find(session().id());
    EXPECT_TRUE(localserver::People::isPassword(*anna, "newer + 20%20"));

    // Changes while the connection was down are known afterwards.
    house.server().control("drop; balance 123400; status 5");
    house.run(8);
    EXPECT_EQ(session().balance(), 123400);
    EXPECT_EQ(me->m_status(), 5);
    // The first event belongs to the change of password above, which came after the last reading
    // of the record.
    EXPECT_EQ(recorder.take(), "profile/save=0 balance/update=0 status/update=0 ");

    // A refused request for the profile doesn't end the session, and a late answer doesn't undo newer changes.
    house.server().control("error 5 path=/session/user/profile/common/load times=1; drop");
    house.run(8);
    EXPECT_TRUE(session().isValid());
    house.server().control("late 5000 path=/session/user/profile/common/load times=1; drop");
    house.run(6);
    // The status changes while the delayed answer with the profile is still awaited. When that
    // answer comes at last, 9 has to stay.
    house.server().control("status 9");
    house.run(6);
    EXPECT_EQ(me->m_status(), 9);
    house.server().control("late 2000 path=/gamer/top_stars times=1");
    session().sendServer("/gamer/top_stars", nullptr);
    session().balance(true);  // its answer waits for the one before
    house.run(1);
    // The answer to the client's own question still has the older balance and is held up behind
    // the delayed one. The newer amount must win although it was asked for by nobody.
    house.server().control("balance 567800");
    house.run(2);
    EXPECT_EQ(session().balance(), 567800);
}

TEST_F(ZQSessionTest, BeginsWithWhatBelongsToItAlone) {
    // A request from before the logon that is never answered. If it weren't dropped, the answers behind it would wait.
    house.server().control("silent path=/lobby/room_leave; late 2000 path=/gamer/top_stars");
    session().sendServer("/lobby/room_leave", nullptr);
    ASSERT_TRUE(session().logonGuest() && house.until([] { return session().isLogon(); }));
    house.server().control("balance 777700; status 5");  // before the logon is over
    ASSERT_TRUE(opens());
    EXPECT_EQ(session().balance(), 777700);
    EXPECT_EQ(ZQMUser::zqMe()->m_status(), 5);
}

TEST_F(ZQSessionTest, AsksAboutAccountsWithoutOne) {
    recorder.listen({"/event/session/last", "/event/session/remind", "/event/session/secret", "/event/session/close"});
    const auto atRest = [this] { return house.until([this] { return !recorder.heard.empty(); }); };
    ASSERT_TRUE(session().lastQuick(ZQApplication::app()->code()));
    // One question is already under way, so a second is refused.
    EXPECT_FALSE(session().remind("anna@example.com"));
    ASSERT_TRUE(atRest());
    // No account has been made on this device yet, so the question fails.
    EXPECT_EQ(recorder.take(), "last=1 ");
    ASSERT_TRUE(enroll());
    session().shutdown();
    ASSERT_TRUE(closes());
    // The device forgets who was here last, so the nick checked below must come from the server's
    // answer.
    ZQApplication::app()->lastClear();
    recorder.take();
    ASSERT_TRUE(session().lastQuick(ZQApplication::app()->code()) && atRest());
    EXPECT_EQ(recorder.take(), "last=0 ");
    EXPECT_EQ(ZQApplication::app()->lastNick(), "Анна");
    house.server().on("/session/user/last", [](localserver::Call& call) {
        localserver::put(call.answer.append_child("user"), "id", 5, "login", "boris", "password", "secret");
    });
    ASSERT_TRUE(session().lastQuick(ZQApplication::app()->code()) && atRest());
    EXPECT_EQ(recorder.take(), "last=1 ") << "an account without a name";
    EXPECT_EQ(ZQApplication::app()->lastNick(), "Анна");
    std::string address;
    house.server().onHttp("/passremind.php", [&](const localserver::HttpRequest& request) {
        address = localserver::wire::parameter(request.query, "email");
        return localserver::HttpAnswer{.body = "<ok/>"};
    });
    // A plain "+" in a query would be read as a space, so the address arrives whole only if it was
    // encoded.
    ASSERT_TRUE(session().remind("new+anna@example.com") && atRest());
    EXPECT_EQ(recorder.take(), "remind=0 ");
    EXPECT_EQ(address, "new+anna@example.com");
    ASSERT_TRUE(session().secret("vk", "token", "5") && atRest());
    EXPECT_EQ(recorder.take(), "secret=0 ");
    ASSERT_TRUE(session().logonSecret("vk", "token", "5") && opens());
    expectNoComplaints();
    // The address is searched for with "@" and with its encoded form. The login "anna" by itself
    // may stand in the log.
    EXPECT_THAT(ZQCommon::logHistory(), testing::Not(testing::ContainsRegex("anna(@|%40)")));
}

TEST_F(ZQSessionTest, AsksWhoWasHereBeforeTheNewsTakeTheOpenConnection) {
    std::vector<std::string> asked;
    house.server().watch([&](const std::string& path) {
        if (path.starts_with("/xml/news/") || path == "/session/user/last") asked.push_back(path);
        return true;
    });
    // Waiting for four requests makes sure that some for the news are among them. The question
    // about the account must still be the first.
    ASSERT_TRUE(session().lastQuick("DEVICE") && house.until([&] { return asked.size() >= 4; }));
    EXPECT_EQ(asked[0], "/session/user/last");
    EXPECT_THAT(asked.back(), testing::StartsWith("/xml/news/"));
}

TEST_F(ZQSessionTest, NoFileIsNamedAfterTheCodeThatOpensTheAccount) {
    auto* app = ZQApplication::app();
    const std::string code = ZQCommon::urlEncode(app->code());
    app->writeString("user.link.quick." + code, "42");  // as older clients did
    ASSERT_TRUE(enroll());
    house.run(1);
    // Exactly one marker may be left: the file named after the code is gone, and another one has
    // taken over its 42 instead of the id of the account just registered.
    int markers = 0;
    for (const auto& file : std::filesystem::directory_iterator(house.data())) {
        const std::string name = file.path().filename();
        EXPECT_THAT(name, testing::Not(testing::HasSubstr(code)));
        if (!name.starts_with("user.link.quick.")) continue;
        ++markers;
        EXPECT_EQ(app->readString(name), "42") << "the device is linked to who linked it first";
    }
    EXPECT_EQ(markers, 1);
}

TEST_F(ZQSessionTest, IsNotEndedByWhatWasAskedBefore) {
    house.server().control("silent path=/tools/locator.php times=1");
    recorder.listen({"/event/session/last"});
    ASSERT_TRUE(session().lastQuick("DEVICE") && house.until([this] { return !recorder.heard.empty(); }, 20));
    ASSERT_TRUE(session().logonGuest() && opens());
    // A timeout left over from the unanswered request has time to run out here. It must not reach
    // the session that was opened later.
    house.run(60);
    EXPECT_TRUE(session().isValid());
}

TEST_F(ZQSessionTest, ReportsWhyALogonFailed) {
    ASSERT_TRUE(enroll());
    session().shutdown();
    ASSERT_TRUE(closes());
    recorder.listen({"/event/session/logon/last", "/event/session/logon/guest", "/event/session/create",
                     "/event/session/open", "/event/session/lost"});
    // Each command spoils one request of the logon. The logon's own event comes only if the server
    // has answered it, so the "silent" and "cut" rows for that request begin with create. 1001 and
    // 1003 are told as 10016 and 11011, while 77 stays as it is. /gamer/top_stars is asked after
    // the logon has succeeded, so there the logon says 0 and only create and open fail.
    struct {
        const char* command;
        const char* heard;
    } cases[] = {
        {"error 1001 path=/session/user/logon", "logon/last=10016 create=10016 open=10016 "},
        {"error 1003 path=/session/user/logon", "logon/last=11011 create=11011 open=11011 "},
        {"error 77 path=/session/user/logon", "logon/last=77 create=77 open=77 "},
        {"error 0 path=/session/user/logon", "logon/last=1 create=1 open=1 "},  // an answer without keys
        {"silent path=/session/user/logon", "create=30001 open=30001 "},
        {"cut 0 path=/session/user/logon", "create=3 open=3 "},
        {"error 5 path=/gamer/top_stars", "logon/last=0 create=1 open=1 "},
        {"cut 0 path=/gamer/top_stars", "logon/last=0 create=3 open=3 lost=10006 "},
    };
    for (const auto& one : cases) {
        house.server().control(one.command);
        ASSERT_TRUE(session().logonLast("anna", "secret + 20%20"));
        EXPECT_TRUE(closes(40));
        house.run(1);
        EXPECT_EQ(recorder.take(), one.heard) << one.command;
        // Ends the command of this row, which would otherwise spoil the next one as well.
        house.server().control("clear");
    }
    session().logonVelmaro("anna", "wrong");
    EXPECT_TRUE(closes());
    EXPECT_EQ(recorder.take(), "create=10018 open=10018 ");
}

TEST_F(ZQSessionTest, SurvivesShortBreaksOnly) {
    // A break that the session survives ends with open=0, and one that it doesn't with close=0.
    // "close 1000" alone leads to a reconnect, but after "kill" or "lobby_drop" the client knows
    // why the connection goes and doesn't come back. The pack with "oops" has exactly the 25
    // characters that it announces: 21 for its head and 4 for the word. So it is cut out as a pack
    // and fails only as a tree.
    struct {
        const char* command;
        const char* heard;
        bool stays;
    } cases[] = {
        {"drop", "disconnect=0 restore=0 reconnect=0 open=0 ", true},
        {"close 1000", "disconnect=0 restore=0 reconnect=0 open=0 ", true},
        {R"(raw <pack len="00000025">oops)", "disconnect=0 restore=0 reconnect=0 open=0 ", true},
        {"raw These bytes are no pack.", "disconnect=0 restore=0 reconnect=0 open=0 ", true},
        {"split 7; message hello", "message=0 ", true},
        {"split 0; join on; message one; message two", "message=0 message=0 ", true},
        {"join off; ban", "user/ban=0 ", true},
        {"kill; close 1000", "user/kill=0 close=0 ", false},
        {"lobby_drop; drop", "user/drop=0 close=0 ", false},
        {"lobby_timeout; close 1000", "user/timeout=0 close=0 ", false},
        {"cut 0 path=/session/user/wake times=3; drop", "disconnect=0 restore=0 reconnect=0 open=0 ", true},
        {"drop; forget", "disconnect=0 reconnect=10003 lost=10006 close=0 ", false},
        {"unknown path=/lobby/pong times=1", "lost=10006 close=0 ", false},
        {"silent path=/lobby/pong times=1", "lost=10006 close=0 ", false},
        {"clear; block; close 1000", "block=0 close=0 ", false},
    };
    recorder.listen({"/event/session/disconnect", "/event/session/reconnect", "/event/session/restore",
                     "/event/session/open", "/event/session/message", "/event/session/user/ban",
                     "/event/session/user/kill", "/event/session/user/drop", "/event/session/user/timeout",
                     "/event/session/lost", "/event/session/block", "/event/session/close"});
    for (const auto& one : cases) {
        // A row that ended the session leaves it closed. Its commands have to be cleared before a
        // new logon, or they could spoil that too.
        if (!session().isOpen()) {
            house.server().control("clear");
            ASSERT_TRUE(session().logonQuick("DEVICE") && opens()) << one.command;
        }
        house.run(1);
        recorder.take();
        house.server().control(one.command);
        // The wait ends once the record is as long as expected. One second more lets events that
        // shouldn't come show up in the comparison, which also reports those that are missing.
        const std::size_t length = std::string_view(one.heard).size();
        house.until([&] { return recorder.heard.size() >= length; }, 60);
        house.run(1);
        EXPECT_EQ(recorder.take(), one.heard) << one.command;
        EXPECT_EQ(session().isOpen(), one.stays) << one.command;
    }
}

TEST_F(ZQSessionTest, LogsOutOverABreakingConnection) {
    recorder.listen({"/event/session/logout", "/event/session/lost"});
    for (const char* breaks : {"drop", "close 1000", "close 1000; forget"}) {
        ASSERT_TRUE(session().logonQuick("DEVICE") && opens());
        // The server doesn't answer the logout, so the client is still waiting for it when the
        // connection breaks. Since it wanted to leave anyway, it must neither reconnect nor report
        // a loss, but close within two seconds.
        house.server().control("silent path=/session/user/logout times=1");
        ASSERT_TRUE(session().shutdown());
        house.run(1);
        house.server().control(breaks);
        EXPECT_TRUE(closes(2)) << breaks;
        EXPECT_EQ(recorder.take(), "logout=0 ") << breaks;
    }
}

TEST_F(ZQSessionTest, HandsOutAnswersInOrderAndKeepsItsOwnRequests) {
    ASSERT_TRUE(enroll());
    house.run(2);
    recorder.listen({"/lobby/news"});
    house.server().control("late 3000 path=/bankerfun/balance_get");
    session().sendServer("/bankerfun/balance_get", nullptr, &recorder, &EventRecorder::answered);
    house.run(1);
    // This arrives while the delayed answer is still awaited. News don't have to queue behind
    // answers.
    house.server().control("push /lobby/news id=pending");
    session().sendServer("/gamer/top_stars", nullptr, &recorder, &EventRecorder::answered);
    session().sendProxy("/session/user/profile/common/load", nullptr, &recorder, &EventRecorder::answered, false);
    house.run(1.5);
    // The last request goes over HTTP, without waiting for the others.
    EXPECT_EQ(recorder.take(), "/lobby/news=0 answer=0 ");
    // The balance's answer is 3 s late, and only 2.5 s had passed at the last check. The other
    // answer on the connection was held back behind it, so now both come.
    house.run(3);
    EXPECT_EQ(recorder.take(), "answer=0 answer=0 ");
    session().sendServer("/gamer/top_stars", nullptr, &recorder, &EventRecorder::answered);
    EXPECT_TRUE(session().sessionQuery());  // over HTTP
    house.run(1);
    // The answer to sessionQuery doesn't go to the recorder, so only one is written down.
    EXPECT_EQ(recorder.take(), "answer=0 ");
    EXPECT_TRUE(session().isValid());
}

TEST_F(ZQSessionTest, SleepsAndWakesForTwoMinutes) {
    recorder.listen({"/event/session/sleep", "/event/session/wake", "/event/session/open", "/event/session/expire",
                     "/event/session/close"});
    ASSERT_TRUE(enroll());
    auto* app = ZQApplication::app();
    recorder.take();
    bool left = false;
    // The comma sets left and then returns true whatever the path is. Once set, left stays set.
    house.server().watch([&](const std::string& path) { return left = left || path == "/lobby/room_leave", true; });
    session().sendServer("/lobby/room_leave", nullptr);
    app->sleep();
    EXPECT_TRUE(session().isSleep());
    // This is still inside the two minutes, so the same session comes back.
    house.run(100);
    EXPECT_TRUE(left) << "what was pressed just before";
    app->wake();
    ASSERT_TRUE(house.until([this] { return session().isActive(); }));
    EXPECT_EQ(recorder.take(), "sleep=0 wake=0 open=0 ");

    // The network comes back later than the client, and breaks once more.
    app->sleep();
    // The first eight attempts to connect fail, and then the first wake is cut off. All of this
    // must be over within 14 s, and the events must look like those of an undisturbed wake.
    house.server().control("http 503 path=/proxy times=8; cut 0 path=/session/user/wake times=1");
    app->wake();
    ASSERT_TRUE(house.until([this] { return session().isActive(); }, 14));
    EXPECT_EQ(recorder.take(), "sleep=0 wake=0 open=0 ");

    app->sleep();
    house.run(1);
    app->wake();
    app->sleep();  // before the server has answered
    // The interrupted wake is reported with 10010 before the next sleep begins. The session isn't
    // lost by it.
    EXPECT_EQ(recorder.take(), "sleep=0 wake=10010 sleep=0 ");
    // Just over two minutes: now the session has expired, but it is closed only when the client
    // wakes.
    house.run(121);
    EXPECT_TRUE(session().isExpire());
    app->wake();
    ASSERT_TRUE(closes());
    EXPECT_EQ(recorder.take(), "wake=10011 expire=10011 close=0 ");

    ASSERT_TRUE(session().logonVelmaro("anna", "secret + 20%20") && opens());
    house.run(1);
    app->sleep();
    // The account is blocked while the client sleeps. The server refuses the wake, which is told
    // in the same way as an expired session.
    house.server().service<localserver::People>().find(session().id())->blocked = true;
    app->wake();
    ASSERT_TRUE(closes());
    EXPECT_EQ(recorder.take(), "open=0 sleep=0 wake=10011 expire=10011 close=0 ");
}

/// The player leaves the client to turn the network on in the phone's settings.
TEST_F(ZQSessionTest, SleepsDuringAReconnect) {
    ASSERT_TRUE(enroll());
    recorder.listen({"/event/session/sleep", "/event/session/wake", "/event/session/open", "/event/session/lost",
                     "/event/session/close"});
    // Without a number of times, the refusals go on until "clear", so the reconnect can't succeed
    // before that.
    house.server().control("http 503 path=/proxy; drop");
    ASSERT_TRUE(house.until([] { return !session().isActive(); }));
    house.run(3);
    ZQApplication::app()->sleep();
    EXPECT_TRUE(session().isSleep());
    // A client that is awake gives up within 30 s, as TriesAgainWhileTheServerIsAway shows. Time
    // spent asleep must not count towards this.
    house.run(60);
    house.server().control("clear");
    ZQApplication::app()->wake();
    EXPECT_TRUE(house.until([] { return session().isActive(); }));
    EXPECT_EQ(recorder.take(), "sleep=0 wake=0 open=0 ");
}

TEST_F(ZQSessionTest, BlamesTheRightSideForSilence) {
    recorder.listen({"/event/session/user/timeout", "/event/session/lost"});
    for (const bool frozen : {true, false}) {
        ASSERT_TRUE(session().logonGuest() && opens());
        house.server().control("silent path=/lobby/pong times=1");
        house.run(2);
        // The clock jumps 40 s in one step, as if the client had stood still. Then the silence is
        // its own, and the player has timed out. In the other round time passes evenly, and the
        // server is to blame.
        if (frozen) engine::Clock::advance(std::chrono::seconds(40));
        EXPECT_TRUE(closes(40));
        EXPECT_EQ(recorder.take(), frozen ? "user/timeout=0 " : "lost=10006 ");
    }
}

TEST_F(ZQSessionTest, FindsItsServerPastAddressesThatAreDead) {
    recorder.listen({"/event/session/global", "/event/session/locator", "/event/session/open"});
    auto& server = house.server();
    const std::string dead = "http://127.0.0.1:9/dead";
    const auto list = [](const std::string& url) { return fmt::format(R"(u="{}")", ZQCommon::urlEncode(url)); };
    session().globalUrl("");
    // The only global address and the first locator are dead. The second locator is the real one.
    session().globalConfigUpdate(fmt::format("<d><gs><g {0}/></gs><ls><l {0}/><l {1}/></ls></d>", list(dead),
                                             list(server.address(true) + "/tools/locator.php")),
                                 false);
    ASSERT_TRUE(session().logonGuest() && opens());
    EXPECT_EQ(recorder.take(), "global=0 locator=1 locator=0 open=0 ");
    // The dead address was at place 0 and is now at 1, behind the one that answered.
    EXPECT_EQ(session().locatorFind(dead), 1);
    // Kept for the next start.
    EXPECT_THAT(*ZQApplication::app()->readString("app.global.config"),
                testing::HasSubstr(fmt::format("<ls><l {}", list(session().locatorUrl()))));
    EXPECT_TRUE(session().proxyUrlSock().starts_with("wss://"));

    // The locator's answer is used for half a minute. After that the locator may turn the client away, which ends the
    // logon at once.
    server.control("error 10008 path=/tools/locator.php");
    session().shutdown();
    ASSERT_TRUE(closes() && session().logonGuest() && opens());
    EXPECT_EQ(recorder.take(), "global=0 locator=0 open=0 ");
    session().shutdown();
    ASSERT_TRUE(closes());
    // Just over the half minute, so the next logon has to ask the locator again.
    house.run(31);
    ASSERT_TRUE(session().logonGuest() && closes());
    EXPECT_EQ(recorder.take(), "global=0 locator=10008 open=10008 ");
}

TEST_F(ZQSessionTest, KeepsNothingOfTheWayToAHotelsPage) {
    int questions = 0;
    TinyServer hotel([&](TinyServer::Peer& peer) {
        // Every request gets the same page with the status 200, so only its contents show that it
        // comes from neither a locator nor a global address.
        if (peer.request().empty()) return;
        ++questions;
        peer.out += "HTTP/1.1 200 OK\r\nContent-Length: 8\r\n\r\nWelcome!";
    });
    const std::string url = ZQCommon::urlEncode(hotel.url());
    session().globalUrl("");
    session().globalConfigUpdate(fmt::format(R"(<d><gs><g u="{0}"/></gs><ls><l u="{0}"/></ls></d>)", url), false);
    ASSERT_TRUE(session().logonGuest());
    EXPECT_TRUE(house.until([&] {
        // The condition is false when first asked and true the second time, so the hotel's server
        // gets a short turn in each round of the client.
        hotel.until([polled = false]() mutable { return std::exchange(polled, true); });
        return !session().isOpen();
    }));
    EXPECT_GT(questions, 1);
    // There are as many connections as questions, so none was used again after it had brought such
    // a page.
    EXPECT_EQ(hotel.accepted, questions);
}

TEST_F(ZQSessionTest, ForgetsAddressesOnlyOnRequest) {
    std::string list;
    // Each address appears as a "g" and as an "l" entry, so the same text can fill both lists.
    for (int i = 1; i <= 6; ++i) list += fmt::format(R"(<g u="http://host/{0}"/><l u="http://host/{0}"/>)", i);
    session().globalUrl("");
    ASSERT_TRUE(session().globalConfigUpdate(fmt::format("<d><gs>{0}</gs><ls>{0}</ls></d>", list), false));
    // The first round drops host/1, as there are six addresses. The second finds only five and
    // moves host/2 to the end instead of dropping it. The order is then 3, 4, 5, 6, 2, with host/2
    // at place 4 counted from 0.
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(session().globalReconfig() && session().locatorReconfig());
    for (const auto find : {&ZQSession::globalFind, &ZQSession::locatorFind}) {
        EXPECT_EQ((session().*find)("http://host/1"), -1) << "one of six";
        EXPECT_EQ((session().*find)("http://host/2"), 4) << "one of five";
    }
}

TEST_F(ZQSessionTest, TriesAgainWhileTheServerIsAway) {
    recorder.listen({"/event/session/socket/connect", "/event/session/socket/reconnect", "/event/session/open",
                     "/event/session/lost"});
    auto& server = house.server();
    // Two attempts fail with 10001 and the third succeeds, without the logon being given up.
    server.control("http 503 path=/proxy times=2");
    ASSERT_TRUE(session().logonGuest() && opens());
    EXPECT_EQ(recorder.take(), "socket/connect=10001 socket/connect=10001 socket/connect=0 open=0 ");
    server.control("http 503 path=/proxy times=8; drop");
    house.run(24);
    // Only the end of the record is compared, because the attempts before it depend on the time
    // between them.
    EXPECT_THAT(recorder.take(), testing::EndsWith("socket/reconnect=10001 socket/reconnect=0 open=0 "));
    // This time the refusals don't end, and the session must give up by itself within 30 s.
    server.control("http 503 path=/proxy; drop");
    EXPECT_TRUE(closes(30));
    EXPECT_THAT(recorder.take(), testing::EndsWith(" lost=10006 "));
}

TEST_F(ZQSessionTest, LendsAnExchangeAgainWithoutItsPast) {
    house.server().control("late 2000 path=/tools");
    const std::string address = house.server().address();
    ASSERT_TRUE(session().httpSend(address + "/tools/locator.php", zqCallback(&recorder, &EventRecorder::answered)));
    // Drops the first request while its answer is still two seconds away. The next request may get
    // the same exchange, and the old answer must not reach its callback.
    session().clean();
    ASSERT_TRUE(session().httpSend(address + "/locator/locator.xml", zqCallback(&recorder, &EventRecorder::answered)));
    house.run(3);
    EXPECT_EQ(recorder.take(), "answer=0 ");
    // An empty address is refused at once.
    EXPECT_FALSE(session().httpSend("", nullptr));
}

TEST_F(ZQSessionTest, AsksForTextsBesideTrees) {
    // Eight requests go out together, each with a text as its body. All must be answered within a
    // second and count as successes.
    for (int i = 0; i < 8; ++i)
        session().httpSend(house.server().address() + "/control", "help",
                           zqCallback(&recorder, &EventRecorder::answered));
    house.run(1);
    EXPECT_EQ(recorder.take(), "answer=0 answer=0 answer=0 answer=0 answer=0 answer=0 answer=0 answer=0 ");
}

TEST_F(ZQSessionTest, IsNotEndedByASilentHost) {
    ASSERT_TRUE(session().httpSend(house.server().address() + "/locator/locator.xml",
                                   zqCallback(&recorder, &EventRecorder::timed)));
    ASSERT_TRUE(house.until([this] { return !recorder.heard.empty(); }));
    // The HTTP exchange times out first, early enough for the session to notice.
    EXPECT_THAT(ZQCommon::stringToInt(recorder.take()),
                testing::AllOf(testing::Ge(1000), testing::Lt(session().m_requestTimeout - 1000)));
}

TEST_F(ZQSessionTest, SignsWhatItSends) {
    ASSERT_TRUE(enroll());
    // Fixed values make the signature the same in each run.
    session().m_hsh = "HASHHASH";
    session().m_sid = "AAAAAAAA";
    session().m_key = std::string(128, 'A');
    ZQSessionPack pack(&session(), 12);
    for (const char* text : {"x", "Я😀"}) {
        const auto data = zqData("data");
        data->attrAdd("user.nick", text);
        pack.requestAdd(zqRequest("cmd_cts", "/lobby/room_info", data));
    }
    // The numbers are set by hand, because the requests go straight into the pack and aren't sent
    // by the session.
    pack.m_request[0]->m_id(5);
    pack.m_request[1]->m_id(6);
    std::map<std::string, std::string> head;
    std::string bytes;
    ASSERT_TRUE(pack.toSocket(head, bytes));
    // "Я😀" has six bytes, but counts as three UTF-16 units.
    EXPECT_EQ(head["len"], fmt::format("{:08}", bytes.size() - 3));
    EXPECT_EQ(bytes, fmt::format(R"(<pack len="{}" seq="00000012" hsh="HASHHASH" sgn="{}">)"
                                 R"(<cmd_cts id="5" path="/lobby/room_info"><user nick="x"/></cmd_cts>)"
                                 R"(<cmd_cts id="6" path="/lobby/room_info"><user nick="Я😀"/></cmd_cts></pack>)",
                                 head["len"], head["sgn"]));
    EXPECT_EQ(ZQSession::signMake(100, 12, session().m_sid, session().m_key), "7373737373727271");
    // With an id as short as this, the sign is all zeros.
    EXPECT_EQ(ZQSession::signMake(100, 12, "short", session().m_key), "0000000000000000");
    // toHttp refuses the pack that toSocket has just written.
    EXPECT_FALSE(pack.toHttp(head, bytes));
}

TEST(ZQSessionRequest, ReadsWhetherItFailed) {
    // An error counts at the root and one level below it, and without a code it is 1. The error
    // attribute of msg_stc counts as well, but if it is 0, the node inside decides.
    struct {
        const char* answer;
        std::int32_t error;
    } cases[] = {
        {R"(<error code="12"/>)", 12},
        {"<error/>", 1},
        {"<ok/>", 0},
        {"<ok><error/></ok>", 1},
        {R"(<msg_stc error="3"/>)", 3},
        {R"(<msg_stc error="0"><error code="4"/></msg_stc>)", 4},
    };
    for (const auto& one : cases) {
        const auto r = zqRequest("cmd_ctp", "/x");
        r->msgSet(zqDataFromString(one.answer));
        EXPECT_EQ(r->error(), one.error) << one.answer;
        const auto received = zqRequest("cmd_ctp", "/x");
        // The answer first becomes a request of its own, and its message is then handed to another
        // one. The error must survive this way too.
        received->msgSet(zqRequest(zqDataFromString(one.answer))->msg(true));
        EXPECT_EQ(received->error(), one.error) << one.answer;
    }
    const auto atTheHotel = zqRequest("cmd_ctp", "/x");
    // This text is no tree, and what comes of it must not pass for an answer without errors.
    atTheHotel->msgSet(zqDataFromString("Welcome!"));
    EXPECT_TRUE(atTheHotel->isError());
}

TEST(PackReader, CutsPacksHoweverTheyCome) {
    using namespace ZQ::Modules::Session;
    // The 31 counts the 30 characters of one and the X or Y that follows it. The zero bytes, one
    // before the first pack and one after each, don't belong to the length.
    const std::string one = R"(<pack len="00000031"><a b=""/>)", packs = '\0' + one + "X\0"s + one + "Y\0"s;
    // The pieces grow from a single byte to the whole text, so cuts fall within heads, bodies and
    // between packs. The packs found must be the same for each size.
    for (std::size_t piece = 1; piece <= packs.size(); ++piece) {
        std::string held, found;
        for (std::size_t at = 0; at < packs.size(); at += piece) {
            held += packs.substr(at, piece);
            std::string_view rest = held, pack;
            while (cutPack(rest, pack) == PackCut::Pack) found += pack.back();
            // What is left may be the beginning of a pack, so it is kept and the next piece is
            // added to it.
            held = rest;
        }
        EXPECT_EQ(found, "XY") << piece;
    }
    // Each of these texts has 22 characters. They fail by a minus sign, a length that is one too
    // small, a space among the digits and a wrong name. The result is Broken, so the reader
    // doesn't wait for more bytes.
    for (const char* text : {"<pack len=\"-0000010\"/>", "<pack len=\"00000021\"/>", "<pack len=\"0000 022\"/>",
                             "<tack len=\"00000022\"/>"}) {
        std::string_view rest = text, pack;
        EXPECT_EQ(cutPack(rest, pack), PackCut::Broken) << text;
    }
}

TEST(Secrets, StayOutOfTheLog) {
    // Two values below are called "code". The short one is an error number and stays readable,
    // while this one with 20 characters is hidden.
    const std::string code(20, 'C');
    const std::string text =
        fmt::format(R"(<user id="5" password="x y" nick="key" quick=""/><error code="12"/><session code="{}"/>)", code);
    EXPECT_EQ(secrets::hide(text),
              R"(<user id="5" password="***" nick="key" quick=""/><error code="12"/><session code="***"/>)");
    // Names are recognized in encoded text too, with either kind of quote. "external_key" counts
    // as a key because of its underscore, while "monkey" only happens to end in the same letters.
    EXPECT_EQ(secrets::hide(ZQCommon::urlEncode(R"(<session external_key="abc" sid='d' monkey="m"/>)")),
              "%3Csession%20external%5Fkey%3D%22***%22%20sid%3D%27***%27%20monkey%3D%22m%22%2F%3E");
    // In a query, a value goes on to the next "&" or space. The encoded "%26" doesn't end it, so
    // the "b" after it is hidden as well.
    EXPECT_EQ(secrets::hide("a=1&key=a%26b&type=0 token=t"), "a=1&key=***&type=0 token=***");
    // Text that the player has typed may look like the name of a value.
    EXPECT_EQ(secrets::hide(R"(<user nick="my%20key%3D" password="secret" email="a%40b" receipt="r"/>)"),
              R"(<user nick="my%20key%3D" password="***" email="***" receipt="***"/>)");
    // An encoded quote doesn't begin or end a value here, so the whole of each value is hidden and
    // x=1 stays.
    EXPECT_EQ(secrets::hide("email=%22&password=a%22b&x=1"), "email=***&password=***&x=1");
    // The name and password before the host are dropped altogether, and so is the query.
    EXPECT_EQ(secrets::hideAddress("https://me:pw@host/path?key=1"), "https://host/path");
}

}  // namespace
