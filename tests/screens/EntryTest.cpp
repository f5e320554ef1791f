/*
 * Drives the running client along the ways in and out of the game: guest, registration, login,
 * reminder, social network, restart and leaving. Most tests pass a script of taps, typed text and
 * server commands to House::steps and take an empty result as success; what a script can't show is
 * then read from the session, the navigator or the modal manager. Entry brings the client up to
 * ZQSEnter before each of its tests. The Guest tests build their own House instead, because the
 * logon option has to be set before the Canvas template is cloned and the client starts.
 */
#include "app/StartOptions.h"
#include "app/ZQApplication.h"
#include "core/ZQData.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/ScrollView.h"
#include "engine/Steps.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "localserver/Server.h"
#include "screens/ZQSDownloading.h"
#include "screens/ZQSEnter.h"
#include "screens/ZQSHelp.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQVPrefabStorage.h"
#include "session/ZQSession.h"
#include "tests/support/Finger.h"
#include "tests/support/House.h"
#include "tests/support/Services.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"

namespace {

/// Stands for a room of a game.
class RouletteRoom : public ZQVSceneBase {
    // The help test opens this room and then expects a text about 37 pockets, the number on a
    // European wheel.
    std::string gameHandle() const override { return "roulette_europe"; }
};
// Registers the class under the name that the markup in the help test uses for its element,
// together with its base. The two names have to stay equal.
const engine::Class<RouletteRoom> room = engine::Class<RouletteRoom>("RouletteRoom").base<ZQVSceneBase>();

// Leaves the client at the entrance, as a phone, with nobody logged on by this set-up. GoogleTest
// builds a new Entry, and so a new House, for each test.
struct Entry : testing::Test {
    void SetUp() override {
        house.server();
        // Set before the Canvas is cloned, so the client starts as a phone. The typing test
        // changes it later, before it opens a form.
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
        engine::templates::find("Canvas")->clone();
        // A fatal failure in SetUp keeps GoogleTest from running the test body, so no test goes on
        // from a client that never reached the entrance.
        ASSERT_EQ(house.steps("wait ZQSEnter 20\ngone ZQSAppLoad"), "");
    }
    // Goes straight to a scene without the animation, then lets the client run for a moment before
    // it reads the scene from its layout. The result is borrowed: it must not be used once the
    // navigator has left that scene.
    ZQVSceneBase* open(const char* scene, const engine::Value& context = {}) {
        auto* layout = navigator().gotoSceneNoAnim(scene, context);
        house.run(0.1);
        return layout->m_scene;
    }
    // The object and its text are used unchecked, so the name has to exist in the scene.
    static std::string textOf(const ZQVSceneBase& scene, const char* name) {
        return scene.object().find(name)->find<engine::Text>()->text();
    }
    // These three ask for the application at each call instead of keeping a reference, since the
    // application goes away with its Canvas. They need a running client.
    static ZQVNavigator& navigator() { return *ZQApplication::app()->navigator(); }
    static ZQVModalManager& modals() { return *ZQApplication::app()->modalmanager(); }
    static ZQSession& session() { return *ZQApplication::app()->session(); }

    House house;
};

// The server ends the session while the guest is in the lobby. ZQSFatal then takes the lobby's
// place, and closing it has to lead to the entrance and not leave the guest on a dead scene.
TEST(Guest, FindsTheEntranceWhenHisSessionEnds) {
    House house;
    house.server();
    startOptions().logon = "guest";
    engine::templates::find("Canvas")->clone();
    EXPECT_EQ(house.steps("wait ZQSLobby 20\nserver kill\nwait ZQSFatal\ngone ZQSLobby\ntap closeButton\n"
                          "wait ZQSEnter\ngone ZQSFatal"),
              "");
}

// The news is held back, so the lobby opens without a NewsCell. The script checks that there is
// none before it taps the one that comes later.
TEST(Guest, ReadsTheNewsThatComeAfterHim) {
    House house;
    EXPECT_EQ(house.server().control("late 2000 path=/xml/news"), "ok\n");
    // The path that ends in /en.xml gets a list of two news items. Any other path under the prefix
    // gets itself back as the body, so finding 2.xml in ZQVModalNews proves that the tapped cell
    // asked for item 2.
    house.server().onHttp("/xml/news/", [](const localserver::HttpRequest& request) -> localserver::HttpAnswer {
        const bool isList = request.path.ends_with("/en.xml");
        return {200, "text/xml", isList ? R"(<news id="1"/><news id="2" time="2026-11-30"/>)" : request.path, {}};
    });
    startOptions().logon = "guest";
    engine::templates::find("Canvas")->clone();
    EXPECT_EQ(house.steps("wait ZQSLobby 20\ngone ZQSEnter\ngone NewsCell\ntap NewsCell\n"
                          "wait ZQVModalNews\nexpect ZQVModalNews 2.xml"),
              "");
}

// With a session open, yes in the exit modal doesn't quit the client but leads to ZQSLogonLast,
// which still knows the nickname. A tap on the avatar leaves that scene again.
TEST_F(Entry, SayingYesToLeavingEndsAtTheLastPlayer) {
    ASSERT_TRUE(session().registrationVelmaro("anna@example.org", "secret", "Anna"));
    // A true result from the registration doesn't mean that the session is valid yet, so the test
    // waits for that separately.
    ASSERT_TRUE(house.until([] { return session().isValid(); }));
    house.run(1);
    modals().modalShow("ZQVModalExit", {}, true);
    EXPECT_EQ(house.steps("tap yesButton\nwait ZQSLogonLast\ngone ZQVModalExit\nexpect nickText Anna\ntap AvatarPlace\n"
                          "gone ZQSLogonLast"),
              "");
    EXPECT_TRUE(session().isValid());
}

TEST_F(Entry, ADeviceThatKnowsItsPlayerGreetsThemFirst) {
    ASSERT_TRUE(session().registrationVelmaro("anna@example.org", "secret", "Anna"));
    ASSERT_TRUE(house.until([] { return session().isValid(); }));
    // The client ends and is started again.
    engine::world().find("Canvas")->destroy();
    // The application is gone only after the client has run on, which the next line makes sure of
    // before a second Canvas is cloned.
    house.run(0.1);
    ASSERT_FALSE(ZQApplication::app());
    // This flag is static and outlives the Canvas within one process. Without the reset, the
    // second client would find the value that the first one left.
    ZQSEnter::m_started = false;
    engine::templates::find("Canvas")->clone();
    // ZQSLogonLast has to come first, in place of the entrance. LeaveButton then leads to
    // ZQSEnter, and LogonLastButton from there back to the same player.
    EXPECT_EQ(
        house.steps("wait ZQSLogonLast 20\ngone ZQSAppLoad\nexpect nickText Anna\ntap LeaveButton\nwait ZQSEnter\n"
                    "gone ZQSLogonLast\ntap LogonLastButton\nwait ZQSLogonLast"),
        "");
}

// Each modal has to be gone once its successor is up, and the back key returns from the login to
// ZQVModalEnter. The first address lacks a dot after the at sign, and the reminder stays open for
// another try; the second shows the usual text although the server answers with an error. In the
// registration, the login survives a look at the rules, and a space at its end doesn't stop it
// from counting as an address.
TEST_F(Entry, ModalsOfAGuestLeadToAnAccountOneAtATime) {
    modals().modalShow("ZQVModalEnter", {}, true);
    EXPECT_EQ(house.steps(R"(tap loginButton
wait ZQVModalLogin
gone ZQVModalEnter
tap RemindButton
wait ZQVModalRemind
type emailText "anna@example"
tap remindButton
type emailText "anna@example.org"
server "error 1 path=/passremind times=1"
tap remindButton
expect resultText "If this address has an account"
wait ZQVModalLogin
gone ZQVModalRemind
key back
wait ZQVModalEnter
tap registerButton
wait ZQVModalRegister
type Login "a"
expect privateLabel "If you forget your password"
type Password "b"
expect privateLabel "isn't an email address"
tap agreeToggle/Knob
tap RulesButton
wait ZQVModalRules
tap BackButton
wait ZQVModalRegister
expect Login "a"
type Login "anna@example.org "
expect privateLabel "If you forget your password"
type Login "anna"
expect privateLabel "isn't an email address"
tap registerButton
gone ZQVModalRegister)"),
              "");
    // The login sent last was no email address. The label only warns about that, and the
    // registration still ends in a valid session.
    EXPECT_TRUE(house.until([] { return session().isValid(); }));
    EXPECT_EQ(modals().modalCount(), 0);
}

// Both logins go with the same password, so the login alone decides: three letters leave the
// button dark, five light it. Four letters are not covered.
TEST_F(Entry, ALoginTooShortToBeOneLightsNoButton) {
    const auto* form = open("ZQSLogon");
    for (const char* login : {"zip", "zippo"}) {
        EXPECT_EQ(house.steps(fmt::format("type login \"{}\"\ntype password \"secret\"", login)), "");
        EXPECT_EQ(form->object().find("logonButton")->get<engine::Button>()->interactable(),
                  std::string(login) == "zippo");
    }
}

TEST_F(Entry, ReturnGoesOnFromTheLoginToThePassword) {
    // Types the address into the login field, presses Return and gives the name of the field that
    // has the focus then. Some field must have it, as the result is used unchecked. The form's
    // name is part of the path because several forms have a field of the same name.
    const auto after = [&](const char* form, const char* login) {
        EXPECT_EQ(house.steps(fmt::format("type {}/{} \"anna@example.org\"\nsubmit", form, login)), "");
        return engine::input().focused()->name();
    };
    open("ZQSLogon");
    EXPECT_EQ(after("ZQSLogon", "login"), "password");
    EXPECT_EQ(house.steps("type ZQSLogon/password \"wrong\""), "");
    EXPECT_EQ(after("ZQSLogon", "login"), "password") << "also after a mistake in both";
    open("ZQSRegister");
    EXPECT_EQ(after("ZQSRegister", "Login"), "Password");
    modals().modalShow("ZQVModalLogin", {}, true);
    EXPECT_EQ(after("ZQVModalLogin", "login"), "password");
    // Here the password is filled in before the login, so Return has no field left to move on to
    // and closes the modal instead.
    EXPECT_EQ(house.steps("type ZQVModalLogin/password \"secret\"\ntype ZQVModalLogin/login \"anna\"\nsubmit"), "");
    EXPECT_EQ(modals().modalCount(), 0) << "nothing is missing";
}

/// A slow machine gets all of these keys in one frame.
TEST_F(Entry, TypingFillsTheFirstFieldAndTabTheNext) {
    // Gives the texts of both fields joined by a space, so one comparison shows whether each text
    // landed in its own field. Nothing runs between the keys: a form that moves the focus only in
    // the next frame would put both texts into one field.
    const auto typed = [&](const std::string& form, const std::string& login, const std::string& password,
                           bool tabFirst) {
        const auto press = [](engine::Key key) {
            for (const bool down : {true, false}) engine::input().key(key, down);
        };
        // The form gets time to open before the first key; only the keys themselves have to share
        // a frame.
        house.run(1);
        if (tabFirst) press(engine::Key::Tab);
        engine::input().text("anna@example.org");
        press(engine::Key::Tab);
        engine::input().text("secret");
        house.run(0.1);
        engine::input().focus(nullptr);  // as the press does that leads to another form
        const auto text = [&](const std::string& line) {
            return engine::Steps::find(form + "/" + line).at(0)->get<engine::TextInput>()->text();
        };
        return text(login) + " " + text(password);
    };
    using Kind = engine::DeviceInfo::Kind;
    // A desktop form has to take text at once, and a Tab pressed first must not skip its first
    // field. On the phone only the way with a Tab is tried.
    for (const auto& [kind, tabFirst] : {std::pair(Kind::Phone, true), {Kind::Desktop, true}, {Kind::Desktop, false}}) {
        SCOPED_TRACE(fmt::format("{} {}", kind == Kind::Phone ? "phone" : "desktop", tabFirst));
        engine::deviceInfo().kind = kind;
        open("ZQSLogon");
        EXPECT_EQ(typed("ZQSLogon", "login", "password", tabFirst), "anna@example.org secret");
        open("ZQSRegister");
        EXPECT_EQ(typed("ZQSRegister", "Login", "Password", tabFirst), "anna@example.org secret");
        open("ZQSHelp");
        modals().modalShow("ZQVModalLogin", {}, true);
        EXPECT_EQ(typed("ZQVModalLogin", "login", "password", tabFirst), "anna@example.org secret");
        // Without this, the next form would open while the last one is still up.
        modals().modalHideAll();
        modals().modalShow("ZQVModalRegister", {}, true);
        EXPECT_EQ(typed("ZQVModalRegister", "Login", "Password", tabFirst), "anna@example.org secret");
        modals().modalHideAll();
    }
}

// The server holds the logon answer back, and the back key comes before it. A single press must
// neither leave the scene nor stop the logon.
TEST_F(Entry, TheBackKeyWaitsForALogon) {
    EXPECT_EQ(house.steps(R"(tap QuickButton/Play
wait ZQSLogonQuick
gone ZQSEnter
tap AgreeToggle/Slider
server "late 2000 path=/session/user/logon times=1"
tap logonButton
key back)"),
              "");
    // Time enough for a change of scene to show, had the key caused one.
    house.run(1);
    EXPECT_EQ(navigator().LastSceneInStack()->object().name(), "ZQSLogonQuick scene");
    EXPECT_TRUE(house.until([] { return session().isValid(); }));
}

// The slow line leaves room for two presses of the back key before the answer comes. The second
// brings up the exit modal, and the failed logon then has to replace it with ZQSError instead of
// being lost behind it. Closing the error leads back to a scene whose back button works.
TEST_F(Entry, AFailedLogonIsReportedWhileLeaving) {
    EXPECT_EQ(house.steps(R"(tap QuickButton/Play
wait ZQSLogonQuick
gone ZQSEnter
tap AgreeToggle/Slider
server "line 1000"
server "error 1 path=/session/user/logon times=1"
tap logonButton
key back
key back
wait ZQVModalExit
wait ZQSError 20
gone ZQVModalExit
tap closeButton
gone ZQSError
tap backButton
wait ZQSEnter)"),
              "");
}

// Starts like the test above, but says yes before the logon is answered. With no session open yet,
// yes quits the client, whereas a player who is logged on gets ZQSLogonLast. A second later
// ZQSLogonQuick is still the last scene, so no error was put on top.
TEST_F(Entry, LeavingDuringALogonShowsNoError) {
    ASSERT_EQ(house.steps("tap QuickButton/Play\nwait ZQSLogonQuick\ngone ZQSEnter\ntap AgreeToggle/Slider\n"
                          "server \"line 1000\"\ntap logonButton\nkey back\nkey back\nwait ZQVModalExit\n"
                          "tap yesButton\ngone ZQVModalExit"),
              "");
    house.run(1);
    ASSERT_EQ(navigator().LastSceneInStack()->object().name(), "ZQSLogonQuick scene");
    engine::loop().run([] {});  // returns, since the client has quit
}

TEST_F(Entry, ARejectionWhileTheLobbyOpensAllowsARetry) {
    ASSERT_EQ(house.steps("tap QuickButton/Play\nwait ZQSLogonQuick\ngone ZQSEnter\ntap AgreeToggle/Slider"), "");
    // The toggle is tapped once, before the loop: the second round has to work from the scene as
    // the first one left it, with the consent still given.
    for (const char* end : {"ban", "kill"}) {
        ASSERT_EQ(house.steps("tap logonButton"), "") << end;
        // Waits only until the lobby is in view, not until the change of scene is over, so that
        // the command reaches the client while the lobby still opens.
        ASSERT_TRUE(house.until([] { return navigator().inView() == "ZQSLobby"; })) << end;
        house.server().control(end);
        EXPECT_EQ(house.steps("wait ZQSFatal\ngone ZQSLobby\ntap closeButton\ngone ZQSFatal\nready backButton"), "")
            << end;
        EXPECT_FALSE(session().isOpen()) << end;
    }
}

TEST_F(Entry, ANetworkThatAnswersAfterAnotherLetsNobodyIn) {
    using Token = engine::SocialNetwork::Token;
    // Keeps silent when asked to log in, until the test calls answer(), which runs the scripted
    // login of the base class.
    struct Slow : ScriptedNetwork<engine::Facebook> {
        using ScriptedNetwork::ScriptedNetwork;
        void login(const std::vector<std::string>&, bool) override {}
        void answer() { ScriptedNetwork::login({}, false); }
    };
    const std::int64_t later = 100'000'000'000;
    auto facebook = std::make_unique<Slow>(Token{"f", "1", later});
    // The reference is taken before the pointer is moved away. From then on the installed network
    // owns the object, and the reference is good only as long as it stays installed.
    auto& slow = *facebook;
    engine::Facebook::install(std::move(facebook));
    engine::Vk::install(std::make_unique<ScriptedNetwork<engine::Vk>>(Token{"v", "2", later}));
    // Facebook is asked first and doesn't answer, then VK lets the player in.
    ASSERT_EQ(house.steps("tap SocialButton\nwait ZQSLogonSocial\ngone ZQSEnter\ntap AgreeToggle/Slider\n"
                          "tap logonButtonFB\ntap logonButtonVK\nwait ZQSLobby\ngone ZQSLogonSocial"),
              "");
    house.server().control("kill");
    ASSERT_EQ(house.steps("wait ZQSFatal\ngone ZQSLobby\ntap closeButton\nwait ZQSLogonSocial\ngone ZQSFatal"), "");
    // The answer to the first tap comes when the session that VK opened is already dead. It must
    // not open a new one, as nobody is asking any more.
    slow.answer();
    house.run(5);
    EXPECT_FALSE(session().isOpen());
    // Slow still ignores a login, so this entry can only rest on the answer given above: it came
    // too late to let anyone in, but it isn't lost.
    EXPECT_EQ(house.steps("tap AgreeToggle/Slider\ntap logonButtonFB\nwait ZQSLobby"), "");
}

// A failure of the server, 503, asks the player to try again, and the way through the help and
// back must leave the reminder usable.
TEST_F(Entry, TheReminderCanBeAskedAgainAfterALookAtTheHelp) {
    EXPECT_EQ(house.steps(R"(tap LoginButton
wait ZQSLogon
gone ZQSEnter
tap RemindButton
wait ZQSRemind
gone ZQSLogon
type emailText "anna@example.online"
server "http 503 path=/passremind times=1"
tap remindButton
expect resultText "try again"
tap InfoButton
wait ZQSHelp
gone ZQSRemind
tap backButton
wait ZQSRemind
gone ZQSHelp)"),
              "");
    // Checked right after the return from the help, with no time run in between.
    const engine::Vec2 back = finger::middle(*engine::Steps::find("backButton").at(0));
    EXPECT_TRUE(engine::input().acceptsPress(back)) << "who goes back through many scenes needn't wait";
    // Nobody learns which addresses have an account, whatever the server answers.
    house.server().control("error 1 path=/passremind times=1");
    // The error holds for one request only, so the first round meets it and the second gets a
    // normal answer. Both have to show the same text and then return to ZQSLogon by themselves.
    EXPECT_EQ(house.steps("tap remindButton\nexpect resultText \"If this address has an account\"\n"
                          "wait ZQSLogon\ngone ZQSRemind\ntap RemindButton\nwait ZQSRemind\ngone ZQSLogon\n"
                          "type emailText \"anna@example.online\"\ntap remindButton\n"
                          "expect resultText \"If this address has an account\"\nwait ZQSLogon"),
              "");
}

// The reminder closes by itself after its answer, so a press at that moment could go back twice,
// past ZQSLogon to the entrance. Opening ZQSLogon from ZQSEnter puts a scene below it where such a
// second step would show.
TEST_F(Entry, LeavingTheClosingReminderGoesBackOnce) {
    ASSERT_EQ(house.steps("tap LoginButton\nwait ZQSLogon\ngone ZQSEnter"), "");
    for (const char* press : {"tap backButton", "key back"}) {
        ASSERT_EQ(house.steps("tap RemindButton\nwait ZQSRemind\ngone ZQSLogon\n"
                              "type emailText \"anna@example.online\"\ntap remindButton\n"
                              "expect resultText \"If this address\""),
                  "");
        // Places the press close to the moment when the reminder closes. If that delay changes,
        // this time has to change with it, or the test passes without meeting the case.
        house.run(2.35);
        ASSERT_EQ(house.steps(press), "");
        house.run(1);
        EXPECT_EQ(navigator().inView(), "ZQSLogon") << press;
    }
}

// The guest has a session already when he asks for points and is led to an account. The lobby goes
// away while he registers, and a lobby has to come back with the new player's nickname, not the
// entrance.
TEST_F(Entry, AGuestInTheLobbyBecomesAPlayer) {
    ASSERT_TRUE(session().logonGuest());
    EXPECT_EQ(house.steps(R"(wait ZQSLobby
gone ZQSEnter
tap pointsget
wait ZQVModalEnter
tap registerButton
wait ZQVModalRegister
gone ZQSLobby
type Login "anna@example.org"
type Password "secret"
tap agreeToggle/Knob
tap registerButton
wait ZQSLobby
gone ZQSEnter
expect nickText "player")"),
              "");
    EXPECT_FALSE(session().isGuest());
}

TEST_F(Entry, StatusScenesSayWhatTheirContextMeans) {
    // A context can be empty, the name of a message or a number. A number without a text of its
    // own, such as 123456, has to appear in the message itself. The field shown names an object
    // that must be visible too, or is null where there is none.
    const struct {
        const char* scene;
        engine::Value context;
        const char *text, *shown;
    } cases[] = {
        {"ZQSFatal", {}, "log in again", nullptr},
        {"ZQSFatal", "errors.errorDrop", "another device", "Drop"},
        {"ZQSFatal", std::int64_t{13001}, "update the game", nullptr},
        {"ZQSFatal", std::int64_t{123456}, "123456", nullptr},
        {"ZQSError", std::int64_t{10005}, "login and password", nullptr},
        {"ZQSError", std::int64_t{123456}, "try again. (123456)", nullptr},
        {"ZQSEmergency", {}, "maintenance", nullptr},
        {"ZQSBlock", {}, "blocked", nullptr},
    };
    for (const auto& one : cases) {
        const auto* scene = open(one.scene, one.context);
        EXPECT_THAT(textOf(*scene, "errorText"), testing::HasSubstr(one.text)) << one.scene;
        EXPECT_TRUE(scene->object().find("closeButton")->activeInTree()) << one.scene;
        // The null test comes first, so find is never called without a name.
        EXPECT_TRUE(!one.shown || scene->object().find(one.shown)->activeInTree()) << one.scene;
        // Leaves the scene again, so that each case opens over the entrance and not over the case
        // before it.
        navigator().sceneBack(true);
    }
}

// The same two scenes are opened with and without a room below them. With no game around, the
// label asks for a choice; over the room it shows the roulette text at once.
TEST_F(Entry, HelpIsAboutTheChosenTopicElseAboutTheGameAround) {
    engine::templates::read(
        R"(<object name="RoomScene"><RouletteRoom/><ZQVSceneLayout layout="template:Layout"/></object>)", "RoomScene");
    // The key is in lower case although the scene is opened as RoomScene.
    ZQVPrefabStorage::getInstance()->m_scenes["roomscene"] = ZQVPrefabStorage::View("RoomScene");
    auto* topics = static_cast<ZQSHelpTopic*>(open("ZQSHelpTopic"));
    EXPECT_FALSE(topics->Game->active());
    EXPECT_THAT(textOf(*topics, "WebViewLabel"), testing::HasSubstr("Choose a game"));
    navigator().sceneBack(true);
    open("RoomScene");
    EXPECT_THAT(textOf(*open("ZQSHelp"), "WebViewLabel"), testing::HasSubstr("37 pockets"));
    // Leaves the help but keeps the room, which has to be below the topics when they open next.
    navigator().sceneBack(true);
    // Taken anew, since the earlier pointer belongs to the scene that was left.
    topics = static_cast<ZQSHelpTopic*>(open("ZQSHelpTopic"));
    EXPECT_THAT(textOf(*topics, "WebViewLabel"), testing::HasSubstr("37 pockets"));
    auto* page = topics->find<engine::ScrollView>();
    // Moves the page to the other end first, so that the 1 checked below has to come from
    // showHelp2.
    page->setNormalizedPosition({0, 0});
    topics->showHelp2(4);
    EXPECT_EQ(page->normalizedPosition().y, 1);
    // Exactly one mark may be lit, that of topic 4. There must be a mark for each help, or at()
    // throws.
    for (std::size_t i = 0; i < topics->m_helps.size(); ++i) EXPECT_EQ(topics->marks.at(i)->active(), i == 4) << i;
    // While showHelp2 changes the page in place, showHelp puts its text in a scene of its own, so
    // the label is read from the last scene in the stack.
    topics->showHelp(4);
    house.run(1);
    EXPECT_THAT(textOf(*navigator().LastSceneInStack(), "WebViewLabel"), testing::HasSubstr("Fair play"));
}

// The progress is written into the scene by hand, with no real download: "37" has to become "37%",
// and an empty text has to end in ZQSFatal with the advice to update.
TEST_F(Entry, ADownloadShowsHowFarItIsAndAnEmptyOneEnds) {
    auto* scene = static_cast<ZQSDownloadingWeb*>(open("ZQSDownloadingWeb"));
    scene->m_progress = "37";
    house.run(1);
    EXPECT_EQ(scene->percentText->text(), "37%");
    scene->m_progress = "";
    house.run(2);
    EXPECT_EQ(house.steps("wait ZQSFatal\nexpect errorText \"update the game\""), "");
}

}  // namespace
