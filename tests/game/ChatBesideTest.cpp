// In a computer's wide window the player can chat and play at the same time.
#include "engine/Input.h"
#include "engine/TextInput.h"
#include "game/table/TableTip.h"
#include "game/table/ZQVGameChatModal.h"
#include "social/chat/ZQContact.h"
#include "social/profiles/ZQVUser.h"
#include "tests/support/TableHouse.h"

namespace {

// Seats the player at a table on a desktop in a window with room for both, and opens the chat. The
// kind of device and the window's size are set first, so the chat opens beside the table at once.
struct ChatBeside : BlackjackHouse {
    void SetUp() override {
        // A fatal failure in the base's SetUp ends only that function. This check ends the one
        // here too, so nothing goes on without a table.
        ASSERT_NO_FATAL_FAILURE(BlackjackHouse::SetUp());
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Desktop;
        resize(1280, 800);
        ASSERT_EQ(house.steps(std::string(sit) + "\nwait Buttons/deal 30\ntap GameChatButton\nwait ZQVGameChatModal"),
                  "");
    }
    void resize(int width, int height) {
        engine::deviceInfo().width = width;
        engine::deviceInfo().height = height;
        // Gives the scenes a few frames to take up the new size before a test measures them.
        house.run(0.2);
    }
    // Sends text without naming a receiver. Where it ends up depends on which input has the focus,
    // which is what the tests below look at.
    void type(const char* text) {
        engine::input().text(text);
        house.frame();
    }
    static engine::Rect bounds(const char* name) { return engine::Steps::find(name).at(0)->transform().bounds(); }
    static std::string line(const char* page) {
        return engine::Steps::find(std::string(page) + "/input").at(0)->get<engine::TextInput>()->text();
    }
};

TEST_F(ChatBeside, TheTableMakesRoomWhereThereIsSome) {
    struct {
        int width, height;
        bool beside;
    } windows[] = {{1280, 800, true},  {1280, 639, false}, {1259, 800, false},  {1920, 1080, true},
                   {1366, 970, false}, {1270, 714, true},  {1152, 2048, false}, {1280, 640, true}};
    for (const auto& [width, height, beside] : windows) {
        resize(width, height);
        // With room, the table takes the left 71 percent and the chat starts where it ends: at
        // 908.8 in a window of 1280. Without room both begin at 0, and the chat covers the table.
        const float w = static_cast<float>(width), edge = beside ? 0.71f * w : w;
        const engine::Rect table = bounds("GameWindow"), chat = bounds("ZQVGameChatModal");
        EXPECT_NEAR(table.right(), edge, 1) << width << "x" << height;
        EXPECT_NEAR(chat.x, beside ? edge : 0, 1) << width << "x" << height;
        for (const engine::Rect& part : {table, chat}) EXPECT_NEAR(part.height, height, 1) << width;
    }
    TableTip::showText(*engine::Steps::find("GameWindow").at(0)->find<ZQ::Game::Common::ZQVGame>(), "No chips left");
    house.run(0.3);
    // The tip belongs to the middle of the table, which isn't the middle of the window while the
    // chat stands beside it.
    EXPECT_NEAR(bounds("TableTip/Body").center().x, bounds("GameWindow").center().x, 1);
    // The window still has the last size of the list, which has room. So it is the kind of device
    // alone that makes the chat cover the table here.
    engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
    house.frame();
    EXPECT_NEAR(bounds("ZQVGameChatModal").x, 0, 1) << "a pad has no keyboard";
    engine::deviceInfo().kind = engine::DeviceInfo::Kind::Desktop;
    ASSERT_EQ(house.steps("tap closeButton\ngone ZQVGameChatModal"), "");
    EXPECT_NEAR(bounds("GameWindow").width, 1280, 1);
}

TEST_F(ChatBeside, KeysGoToTheChatBesideTheTable) {
    type("Shall I");
    ASSERT_EQ(house.steps("tap Box1/Felt\nwait Box1/Bet/Coin3\nready Buttons/deal"), "");
    // The key is pressed and released without its text; the space itself comes with the text in
    // the next line. The half second afterwards gives a wrongly started deal time to show, which
    // would take the button away.
    engine::input().key(engine::Key::Space, true);
    engine::input().key(engine::Key::Space, false);
    type(" bet?");
    EXPECT_EQ(line("chatPage"), "Shall I bet?");
    house.run(0.5);
    EXPECT_EQ(house.steps("ready Buttons/deal"), "") << "the space bar deals only while nobody types";
    ASSERT_EQ(house.steps("tap Box1/Felt\nsubmit\nexpect chatPage/ChatMyMessage \"Shall I bet?\""), "")
        << "one Return sends it";
    // The bet is read after the message has gone out. The second Return finds an empty line, and
    // must not act on the table instead.
    const int bet = model()->box(1)->chips();
    ASSERT_EQ(house.steps("submit"), "");
    EXPECT_EQ(model()->box(1)->chips(), bet);

    // The two ways run one after the other, and nothing is closed between them. Whatever is typed
    // while one of these lies over the table must not end up in the line of the chat.
    for (const char* way : {"tap infoButton\nwait TableMenu", "tap ProfileButton\nwait ZQVModalProfile"}) {
        ASSERT_EQ(house.steps(way), "");
        type("secret");
        EXPECT_EQ(line("chatPage"), "") << way;
    }
    ASSERT_EQ(house.steps("tap ZQVModalProfile/Close\ngone ZQVModalProfile\ntap ZQVGameChatModal/Tabs/Contacts"), "");
    type("Dear friend");
    ASSERT_EQ(house.steps("tap ZQVGameChatModal/Tabs/Chat\nwait chatPage/input"), "");
    EXPECT_EQ(line("chatPage"), "") << "it was for nobody here";
    type("Hello");
    EXPECT_EQ(line("chatPage"), "Hello");
    // Escape leaves the input and then closes the chat, also while the table shows a message.
    TableTip::showText(*engine::Steps::find("GameWindow").at(0)->find<ZQ::Game::Common::ZQVGame>(), "No chips left");
    house.run(0.3);
    // The zero after the first wait asks for the chat at once, so the first key may leave only the
    // input. The second one has a second to close the chat.
    EXPECT_EQ(house.steps("key back\nwait ZQVGameChatModal 0\nkey back\ngone ZQVGameChatModal 1"), "");
}

TEST_F(ChatBeside, AVisibleTableAndChatSendNoReminder) {
    const auto say = [this](const char* text) {
        house.server().control(fmt::format("say 41 1001 _lang=en_{}", text));
        house.run(1);
    };
    // The speaker gets a seat at the table first, so that the words come from somebody who is
    // there.
    auto* speaker = house.server().service<localserver::People>().find(1001);
    house.server().service<localserver::Lobby>().sit(table(), *speaker, 2);
    say("First");
    EXPECT_FALSE(isSeen("NewMessage"));
    ASSERT_EQ(house.steps("tap Box1/Felt\nready Buttons/deal\nserver \"cards 7,20,5,6,12,4,2,9,22\"\n"
                          "tap Buttons/deal\nwait Buttons/stand 60\nready Buttons/stand"),
              "");
    house.run(1);
    EXPECT_FALSE(isSeen("TurnReminder/Body"));
    // On the Info tab the page with the words is out of sight, although the chat is still open.
    // That is enough to make the second message count as unread, unlike the first.
    ASSERT_EQ(house.steps("tap ZQVGameChatModal/Tabs/Info"), "");
    say("Second");
    EXPECT_TRUE(ZQApplication::app()->contact()->m_gameMessages);
    EXPECT_EQ(house.steps("tap GameChatButton\nexpect chatPage/ChatMessage[2] \"Second\""), "") << "it leads there";
    // The menu covers the table during the player's turn. The same turn that needed no reminder
    // while the table was in view now brings one within 2 s.
    ASSERT_EQ(house.steps("tap infoButton\nwait TableMenu"), "");
    EXPECT_TRUE(house.until([] { return isSeen("TurnReminder/Body"); }, 2));
}

TEST_F(ChatBeside, ALetterBelowAProfileStaysUnreadBehindAComplaint) {
    const auto user = ZQMUser::zqUser(1001);
    house.server().control("write 1001 one");
    ASSERT_EQ(house.steps("tap ZQVGameChatModal/Tabs/Contacts\nexpect ZQVGameChatModal \"one\""), "");
    // The profile lies over the contacts, where the first letter was read, so the second one
    // arrives unseen. Opening the complaint leads to the scene for letters, but to another
    // conversation, and so must not mark this one as read.
    ZQVUser::showProfile(user);
    ASSERT_EQ(house.steps("wait ZQVModalUserInfo"), "");
    house.server().control("write 1001 two");
    house.run(1);
    ASSERT_TRUE(user->m_notify());
    EXPECT_EQ(house.steps("tap ZQVModalUserInfo/complaintButton\nwait ZQSCommunication\ngone ZQSGame"), "");
    EXPECT_TRUE(user->m_notify());
}

TEST_F(ChatBeside, IsBackWithTheTableFromALetterToSomebodyThere) {
    // The chat is left on its contacts. When it returns with the table, the page of the table's
    // words has to be absent, which shows that the chat came back on the tab it had.
    ASSERT_EQ(house.steps("tap ZQVGameChatModal/Tabs/Contacts\nwait contactsPage\ngone chatPage"), "");
    ZQVUser::showProfile(ZQMUser::zqUser(1001));
    EXPECT_EQ(house.steps("tap ZQVModalUserInfo/messageButton\nwait ZQSCommunication\ngone ZQSGame\n"
                          "gone ZQVGameChatModal\nkey back\ngone ZQSCommunication\n"
                          "wait ZQVGameChatModal\ngone chatPage"),
              "")
        << "nor does a letter turn into words to the whole table";
}

}  // namespace
