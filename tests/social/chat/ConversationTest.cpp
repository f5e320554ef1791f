/*
 * Plays through the chat room, private letters, profiles and letters to support as a player would,
 * and checks above all that no text gets lost, doubled or shown to the wrong player. A test
 * scripts the server shortly before or after a send, writes through a view, and lets time pass
 * with house.run() or house.until() until the answer has reached the views. Views come and go, but
 * the drafts, the room history, the contacts and the letter to support outlive them, which is why
 * many tests leave a screen and then look at the next one.
 */
#include "engine/Button.h"
#include "engine/Input.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/ScrollView.h"
#include "engine/Steps.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "localserver/People.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavigator.h"
#include "social/chat/ChatTabs.h"
#include "social/chat/Drafts.h"
#include "social/chat/MessageCell.h"
#include "social/chat/SmilePanel.h"
#include "social/chat/ZQChat.h"
#include "social/chat/ZQChatMessage.h"
#include "social/chat/ZQContact.h"
#include "social/chat/ZQContactMessage.h"
#include "social/chat/ZQSCommunication.h"
#include "social/chat/ZQVBugReport.h"
#include "social/chat/ZQVChat.h"
#include "social/chat/ZQVContacts.h"
#include "social/chat/ZQVProfileRightPanel.h"
#include "social/chat/ZQVSmileText.h"
#include "social/profiles/ProfilePages.h"
#include "social/profiles/ZQVUserFind.h"
#include "tests/support/Online.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSelectable.h"
#include "ui/ZQVTweens.h"

namespace {

/// The screens in which players chat and write to each other.
struct Talk : Player {
    // Runs on for a while after gotoScene(), so that the new scene is on top of the stack and has
    // settled before a test reads it. The cast gives null if a scene of another type lies on top,
    // and most tests use the result at once, so `Scene` has to fit `name`. `context` chooses what
    // the scene begins with: a player for their conversation, or a word such as "find" for a tab.
    template <class Scene>
    Scene* open(const std::string& name, engine::Value context = {}) {
        auto& navigator = *ZQApplication::app()->navigator();
        EXPECT_TRUE(navigator.gotoScene(name, std::move(context)));
        house.run(2);
        return dynamic_cast<Scene*>(navigator.LastSceneInStack());
    }
    // One string may hold several commands, separated by semicolons. A command tells the server
    // something to do, such as "write 1003 hello", or how to treat requests to come, such as
    // "error 7 path=/contact/send times=1", which refuses one letter. The views notice nothing
    // before the house runs again.
    void notify(const std::string& command) { house.server().control(command); }
    /// Another player logs on at this device: one who was here before, or the new player Boris if `login` is null.
    void change(const char* login) {
        // The old session has to be closed before the next logon starts, hence the wait between
        // them. A failed ASSERT leaves only this helper, not the test that called it, so what
        // follows in the test then runs with whichever session there is.
        session().shutdown();
        ASSERT_TRUE(house.until([] { return !session().isOpen(); }));
        ASSERT_TRUE(login ? session().logonVelmaro(login, "secret")
                          : session().registrationVelmaro("boris", "secret", "Boris"));
        ASSERT_TRUE(house.until([] { return session().isValid(); }));
        house.run(3);
    }
    // Comes back right after wake(), when the session need not be active yet. A test that needs
    // the connection waits for isActive() itself, and one that wants to send during the reconnect
    // does so at once.
    void nap() {
        ZQApplication::app()->sleep();
        house.run(5);
        ZQApplication::app()->wake();
    }
    static ZQContact& contact() { return *ZQApplication::app()->contact(); }
    // Writes the text and ends the edit as the player would, then returns what is left in the
    // input. An empty result means that the text was taken to be sent; the same text means that it
    // has to wait, as "three" does while the room has not been entered. No time passes in here, so
    // an answer can't have changed the input yet.
    static std::string types(Conversation& view, const std::string& text) {
        view.m_input->setText(text);
        view.onTextEditEnd();
        return view.m_input->text();
    }
};

TEST_F(Talk, ViewsOfARoomShareIt) {
    auto* lower = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    ASSERT_TRUE(house.until([&] { return lower->m_chat->isEnter(); }));
    auto* upper = open<ZQVSceneBase>("ZQSChat")->find<ZQVChat>();
    // The two views hold the very same room object, not two equal ones, so a message that arrives
    // once shows in both.
    EXPECT_EQ(upper->m_chat, lower->m_chat);
    EXPECT_FALSE(upper->m_users.empty());
    notify("say 1 1003 hello");
    ASSERT_TRUE(house.until([&] { return upper->m_messages.size() == 1 && lower->m_messages.size() == 1; }));
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);
    notify("say 1 1003 again");
    EXPECT_TRUE(house.until([&] { return lower->m_messages.size() == 2; }));
    // The history of the room grows beyond 1000 while the view keeps to its newest 30. The rows on
    // the screen are counted after another run, and there must be 30 of them too, or a long
    // evening in a busy room would fill the place with cells.
    for (int i = 0; i < 1000; ++i) notify("say 1 1003 " + std::string(768, 'x'));
    EXPECT_TRUE(house.until([&] { return ZQChat::s_chatHistory["1"].size() > 1000; }));
    EXPECT_EQ(lower->m_messages.size(), 30u);
    house.run(1);
    EXPECT_EQ(lower->m_historyPlace->children().size(), 30u);

    lower->m_input->setText(std::string(500, 'x'));  // the input grows, and the newest message stays in view
    house.run(0.2);
    EXPECT_LT(lower->m_historyScroll->normalizedPosition().y, 0.01f);
    lower->m_input->setText("");
    house.run(0.2);

    // When the oldest message makes room for the newest, the others stay in view in every frame.
    notify("say 1 1003 short");
    // The gap is the space between the lower edge of the last row and that of the visible part,
    // and the largest of 60 frames counts. If the oldest row went before the newest had its place,
    // the list would jump for a frame or two, which a look at the end alone would miss. A row that
    // ends at 112 in a view that begins at 100 gives 12, and less than 20 is accepted.
    float gap = 0;
    for (int i = 0; i < 60; ++i) {
        house.frame();
        const float end = lower->m_historyPlace->children().back()->transform().bounds().y;
        gap = std::max(gap, end - lower->m_historyScroll->transform().bounds().y);
    }
    EXPECT_EQ(ZQChat::s_chatHistory["1"].back()->m_text, "short");
    EXPECT_LT(gap, 20);

    bool left = false;
    // The comparison is done first, then the `|=`, and the comma makes the result true whatever
    // the path is. So the watcher notes the request and answers the same for every path.
    house.server().watch([&](const std::string& path) { return left |= path == "/chat/user_del", true; });
    ZQApplication::app()->navigator()->sceneBack(false);
    EXPECT_TRUE(house.until([&] { return left; })) << "else the others still see him listed";
}

/// A second chat screen lies over the first one, as after "Write" in a profile, and begins with the contacts.
TEST_F(Talk, ARoomIsWholeHoweverLateItsFirstLook) {
    const auto* lower = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    notify("say 1 1003 hello");
    ASSERT_TRUE(house.until([&] { return lower->m_messages.size() == 1; }));
    // The new scene begins with the conversation, so its chat tab has not been looked at when the
    // newcomer writes. Only the view below, which had its first look long ago, follows the room in
    // the meantime.
    auto* scene = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1004));
    notify("say 1 1099 again");  // a newcomer
    ASSERT_TRUE(house.until([&] { return lower->m_messages.size() == 2; }));
    scene->chatTabPress();
    house.run(0.5);
    EXPECT_EQ(scene->m_chatView->m_messages.size(), 2u);
    // More than two users prove that the newcomer is among them in the lower view. Without this
    // line, the comparison below would also hold if both views had missed the same player.
    EXPECT_GT(lower->m_users.size(), 2u);
    EXPECT_EQ(scene->m_chatView->m_users.size(), lower->m_users.size());
}

TEST_F(Talk, NoTextIsLostWithoutAWord) {
    auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    // The panel is open on purpose: sending must close it as well as empty the input.
    chat->openPanelSmiles();
    EXPECT_EQ(types(*chat, "one"), "");
    EXPECT_FALSE(chat->m_panelSmiles->active());
    notify("error 7 path=/chat/room_message times=1");
    EXPECT_TRUE(house.until([&] { return chat->m_input->text() == "one"; }));
    // With no answer at all, the chat can't know whether "two" arrived. It stays on its way until
    // the connection breaks, and only then returns to the input, so this wait gets more time than
    // the one for a refusal.
    notify("silent path=/chat/room_message times=1");
    EXPECT_EQ(types(*chat, "two"), "");
    house.run(1);
    notify("drop");
    EXPECT_TRUE(house.until([&] { return chat->m_input->text() == "two"; }, 30));
    // The flag is reset by hand to get a room that is not entered, and the delayed answer to
    // /chat/user_add keeps it so for a while. The text therefore stays in the input, and leaving
    // the screen has to turn it into a draft.
    chat->m_chat->m_enter = false;
    notify("late 3000 path=/chat/user_add times=1");
    EXPECT_EQ(types(*chat, "three"), "three") << "not sent at all";
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);
    chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    EXPECT_EQ(chat->m_input->text(), "three") << "what one was writing waits for his return";

    ASSERT_TRUE(house.until([&] { return chat->m_chat->isEnter(); }));
    notify("error 7 path=/chat/room_message times=1");
    EXPECT_EQ(types(*chat, "four"), "");
    // The player has already begun something new when the refusal comes. What returns goes in
    // front of it with a space between, so that "four" and "five" become "four five" and neither
    // replaces the other.
    chat->m_input->setText("five");
    EXPECT_TRUE(house.until([&] { return chat->m_input->text() == "four five"; }));

    // Two come back, the second in front, also if it is lost with the connection.
    for (const char* second : {"error 7", "silent"}) {
        // Each of the two rules is good for one message: the first refuses "five", the second
        // meets "six". As "five" is back in the input when "six" returns, and whatever returns
        // goes in front, the result is "six five". In the silent case "six" returns only with the
        // drop that follows.
        notify(fmt::format("error 7 path=/chat/room_message times=1; {} path=/chat/room_message times=1", second));
        EXPECT_EQ(types(*chat, "five"), "");
        EXPECT_EQ(types(*chat, "six"), "");
        house.run(1);
        if (second[0] == 's') notify("drop");
        EXPECT_TRUE(house.until([&] { return chat->m_input->text() == "six five"; }, 30)) << chat->m_input->text();
    }

    // A connection that is being restored drops what is sent meanwhile, and the next answer belongs to another text.
    chat->m_input->setText("");
    // The drafts are told of "six" as if it had been sent, though the server has not heard of it.
    // The answer that comes next belongs to "seven" and must settle only that one. So the drop
    // brings back "six" alone.
    Drafts::all().sent(Drafts::conversation(session().id(), Drafts::room("1")), "six");
    EXPECT_EQ(types(*chat, "seven"), "");
    house.run(1);
    notify("drop");
    EXPECT_TRUE(house.until([&] { return chat->m_input->text() == "six"; }, 30));

    chat->m_input->setText("");
    // Neither text gets an answer, and the view is gone when the connection breaks. Both are then
    // kept as one draft in the order in which they were written, unlike above, where they returned
    // to an open input one after the other.
    notify("silent path=/chat/room_message times=2");
    for (const char* text : {"one", "two"}) EXPECT_EQ(types(*chat, text), "");
    house.run(1);
    ZQApplication::app()->navigator()->sceneBack(false);
    notify("drop");
    house.run(5);
    chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    EXPECT_EQ(chat->m_input->text(), "one two") << "both came back while the chat was closed";

    chat->m_input->setText("");
    // The player with this number has no name yet. A press on him and a quote of his words both
    // begin with the name, so neither may write anything, or the input would hold an empty pair of
    // brackets.
    const auto nameless = ZQMUser::zqUser(99999);
    chat->onUserShortPress(nameless);
    chat->onUserShortPress1(nameless, "eight");
    EXPECT_EQ(chat->m_input->text(), "") << "his name has not come yet";
    // The focus is taken away first, so that the last check shows that it is the quote that starts
    // the edit.
    engine::input().focus(nullptr);
    // One character more than a quote holds: 41 are given, 40 stay, and three dots tell that
    // something is missing.
    chat->onUserShortPress1(ZQMUser::zqMe(), std::string(41, 'x'));
    EXPECT_EQ(chat->m_input->text(), "[Anna]: \"" + std::string(40, 'x') + "...\"\n");
    EXPECT_TRUE(chat->m_input->editing()) << "who quotes is about to answer";
}

TEST_F(Talk, TheBackKeyClosesTheSmileysFirst) {
    for (const char* place : {"ZQSChat", "ZQSCommunication", "ZQVGameChatModal", "ZQVGameChat"}) {
        SCOPED_TRACE(place);
        // Names that begin with "ZQS" are scenes and go through the navigator, while the other two
        // are modals. The same three presses of "Back" must work in all four places: the smileys
        // close first, then the edit ends, and only then the view closes.
        if (std::string_view(place).starts_with("ZQS"))
            open<ZQVSceneBase>(place);
        else
            ZQVModalManager::manager()->modalShow(place, {}, true);
        ASSERT_EQ(house.steps("tap smilesButton\nwait panelSmiles\nkey back\ngone panelSmiles"), "");
        // The next press leaves the input, and one more closes the view.
        EXPECT_EQ(house.steps(fmt::format("key back\nwait {0} 0\nkey back\ngone {0}", place)), "");
    }
}

TEST_F(Talk, TheLastMessageStaysInViewInALowWindow) {
    auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    // Enough lines to fill more than the window, since without anything to scroll the position
    // would tell nothing.
    for (int i = 0; i < 30; ++i) types(*chat, fmt::format("line {}", i));
    // Changes the height, gives the layout time to follow and returns how far the list is
    // scrolled: 0 is the end with the newest message.
    const auto resize = [&](int height) {
        engine::deviceInfo().width = 1280;
        engine::deviceInfo().height = height;
        house.run(1);
        return chat->m_historyScroll->normalizedPosition().y;
    };
    resize(800);
    chat->m_historyScroll->setNormalizedPosition({0, 0});
    EXPECT_NEAR(resize(560), 0, 0.001);
    EXPECT_NEAR(resize(800), 0, 0.001);
    // From the middle the position may shift somewhat, as the visible part gets smaller, but it
    // must stay well above 0. A view that went to the end after every change of size would take
    // the reader away from what he is reading.
    chat->m_historyScroll->setNormalizedPosition({0, 0.5f});
    EXPECT_GT(resize(560), 0.3f) << "who reads what was said before goes on there";
}

TEST_F(Talk, AllSmileysCanBeReachedOnALowScreen) {
    engine::deviceInfo().dpi = 400;
    engine::deviceInfo().width = 2400;
    engine::deviceInfo().height = 1080;
    house.run(0.1);
    auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    chat->openPanelSmiles();
    house.run(0.1);
    const engine::Transform& panel = chat->m_panelSmiles->transform();
    EXPECT_LE(panel.bounds().top(), chat->m_historyScroll->transform().bounds().top()) << "the heading stays in view";
    const auto& smileys = chat->m_panelSmiles->get<SmilePanel>()->m_place->children();
    // The last smiley lies below the lower edge of the panel, so on this screen the smileys don't
    // all fit. This makes sure that the next check looks at a list that really scrolls.
    EXPECT_LT(smileys.back()->transform().bounds().y, panel.bounds().y) << "the rest scrolls";
    // A row whose middle lies within 20 of the lower edge is cut about in half there. If the edge
    // fell between two rows, the list would look complete.
    const float end = chat->m_panelSmiles->get<SmilePanel>()->m_rows->transform().bounds().y;
    EXPECT_TRUE(std::any_of(smileys.begin(), smileys.end(), [end](const engine::Object* smiley) {
        return std::abs(smiley->transform().bounds().center().y - end) < 20;
    })) << "about half a row tells that there are more";
    // The place is noted while the panel is open, because it closes with the choice. A second
    // press in haste lands on the same spot, where the messages have come into view by then, and
    // it must find nothing to press.
    const auto first = smileys.front()->transform().bounds().center();
    EXPECT_EQ(house.steps("tap SmileButton"), "");
    EXPECT_TRUE(house.until([&] { return !chat->m_input->text().empty(); }));
    EXPECT_FALSE(engine::input().acceptsPress(first)) << "a second press quotes nothing";
}

TEST_F(Talk, PressingSmileysTwiceShowsThem) {
    auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    ASSERT_EQ(house.steps("ready smilesButton"), "");
    house.run(2);
    // The place is measured once, so that all presses hit the same spot, even if the button moves
    // with the panel.
    const auto at = engine::Steps::find("smilesButton").front()->transform().bounds().center();
    const auto press = [&] {
        engine::input().press(0, at);
        engine::input().release(0, at);
        house.frame();
    };
    // Only one frame lies between these two presses, so the second counts as a part of the first
    // and leaves the panel open. After a pause, a single press closes it as usual.
    press();
    press();
    EXPECT_TRUE(chat->m_panelSmiles->active());
    house.run(1);
    press();
    EXPECT_FALSE(chat->m_panelSmiles->active());
}

TEST_F(Talk, TextBeyondTheLimitWaits) {
    auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    ASSERT_TRUE(house.until([&] { return chat->m_chat->isEnter(); }));
    // Both texts have 500 characters: 266 + 3 + 231 for the second. The smiley is placed so that
    // the limit falls right into it when the two are joined.
    const std::string lost(500, 'a'), written = std::string(266, 'b') + "(h)" + std::string(231, 'b');
    notify("error 7 path=/chat/room_message times=1");
    EXPECT_EQ(types(*chat, lost), "");
    chat->m_input->setText(written);
    // The refusal has come by now, but both texts together would need 500 + 1 + 500 = 1001
    // characters. So the returned one waits outside, and what the player is writing stays as it
    // is. Once that is sent and the input is empty, the waiting text takes its place.
    house.run(2);
    EXPECT_EQ(chat->m_input->text(), written);
    chat->onTextEditEnd();
    EXPECT_EQ(chat->m_input->text(), lost);
    house.run(1);

    // Both texts together are also too long when the player opens the chat again.
    notify("error 7 path=/chat/room_message times=1");
    EXPECT_EQ(types(*chat, lost), "");
    chat->m_input->setText(written);
    house.run(2);
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);
    chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    const std::string first = chat->m_input->text();
    // The joined draft is cut at 500 for the first text, 1 for the space and 266 for the letters
    // before the smiley, which makes 767. The sign "(h)" needs three more and is not split, so it
    // goes to the rest as a whole.
    EXPECT_EQ(first.size(), 767u) << "the smiley is the first that has no room";
    // Clearing the input makes room for the rest. Both parts put together must give exactly the
    // two texts with a space between them, so nothing was lost or doubled at the cut.
    chat->onTextClear();
    EXPECT_EQ(first + chat->m_input->text(), lost + " " + written);
}

TEST_F(Talk, ADraftFollowsThePlayerToAnotherView) {
    // Opens one more screen with the same conversation on top of those that are there, and returns
    // its input. The two calls below thus give two inputs for one draft, which the ASSERT_NE makes
    // sure of.
    const auto line = [this] {
        auto* view = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1004))->m_contactView.get();
        house.run(2);
        return view->m_input.get();
    };
    auto* below = line();
    below->setText("half");
    auto* above = line();
    ASSERT_NE(above, below);
    EXPECT_EQ(above->text(), "half");
    above->setText("half written");
    ZQApplication::app()->navigator()->sceneBack(false);
    // The way back must carry the newer text down. The lower view still holds "half", and if it
    // kept that, the words written above would be gone.
    house.run(2);
    EXPECT_EQ(below->text(), "half written");
}

TEST_F(Talk, APasteOfLineBreaksHidesNobodyElse) {
    // A cell may have a plain text besides the one with smileys. This template adds one to the
    // contact's cell, so that the loop meets at least one cell whose m_text is set.
    engine::templates::read(
        R"(<use template="ContactMessage" name="PlainMessage"><object name="text"><Text/></object></use>)",
        "PlainMessage");
    for (const char* name : {"ChatMessage", "ContactMessage", "PlainMessage"}) {
        auto* cell = engine::templates::find(name)->clone()->get<MessageCell>();
        // Of the 700 line breaks 11 are left, so the message takes twelve lines at most by its
        // breaks and can't push all the others out of view. The letters on both sides keep the
        // breaks from being mere blank space at an end.
        cell->fill(ZQMUser::zqMe(), "a" + std::string(700, '\n') + "b", "");
        const std::string shown = cell->m_smileText->text();
        EXPECT_EQ(std::count(shown.begin(), shown.end(), '\n'), 11);
        // Where a cell has both texts they must be shortened alike. A cell without m_text compares
        // the shown text with itself, which holds anyway.
        EXPECT_EQ(cell->m_text ? cell->m_text->text() : shown, shown);
    }
}

TEST_F(Talk, AFailedMessageReturnsToItsWriter) {
    auto* scene = open<ZQSCommunication>("ZQSCommunication");
    ASSERT_TRUE(house.until([&] { return scene->m_chatView->m_chat->isEnter(); }));
    const auto back = [] { ZQApplication::app()->navigator()->sceneBack(false); };

    // The refusal comes while another tab is open.
    notify("error 7 path=/chat/room_message times=1");
    EXPECT_EQ(types(*scene->m_chatView, "one"), "");
    scene->contactTabPress();
    house.run(2);
    scene->chatTabPress();
    EXPECT_EQ(scene->m_chatView->m_input->text(), "one");

    // The player leaves the screen: the first message is refused, the second arrives.
    notify("error 7 path=/chat/room_message times=1");
    EXPECT_EQ(types(*scene->m_chatView, "two"), "");
    EXPECT_EQ(types(*scene->m_chatView, "three"), "");
    back();
    house.run(2);
    scene = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1004));
    scene->chatTabPress();
    EXPECT_EQ(scene->m_chatView->m_input->text(), "two");

    // The connection breaks after the player has left.
    notify("silent path=/contact/send times=1");
    scene->contactTabPress();
    EXPECT_EQ(types(*scene->m_contactView, "four"), "");
    back();
    house.run(1);
    notify("drop");
    // First the break has to be noticed, then the reconnect can be waited for. Right after the
    // drop the session may still call itself active, and a wait for that alone would end too
    // early.
    ASSERT_TRUE(house.until([] { return !session().isActive(); }));
    ASSERT_TRUE(house.until([] { return session().isActive(); }, 40));
    house.run(1);
    EXPECT_TRUE(contact().hasMessages()) << "it is marked like news from the one whom it was for";
    // The screen is opened without naming anyone. The mark of the failed letter leads to player
    // 1004, and as the text is then in view, the mark goes.
    scene = open<ZQSCommunication>("ZQSCommunication");
    ASSERT_TRUE(scene->m_contactView->m_userCurrent);
    EXPECT_EQ(scene->m_contactView->m_userCurrent->m_id(), 1004);
    EXPECT_EQ(scene->m_contactView->m_input->text(), "four");
    EXPECT_FALSE(contact().hasMessages());

    // The refusal comes while the screen slides out.
    scene->m_contactView->m_input->setText("");
    // The refusal has to fall into the short time in which the screen slides out. So no server is
    // involved: the drafts are told of a sent text, and the contacts get the failed send, with
    // error 7, as an event right after back().
    Drafts::all().sent(Drafts::conversation(session().id(), Drafts::player(1004)), "five");
    back();
    contact().eventSend(ZQContact::eventName(),
                        ZQContactMessage::message("1004", ZQContactMessage::typeSend, "", contact().m_user,
                                                  ZQMUser::zqUser(1004), "five", ""),
                        7);
    // A view that is switched on again normally takes up its draft and counts it as seen. This one
    // is about to go, so it must not, or the text and its mark would vanish along with the screen.
    scene->m_contactView->object().setActive(false);
    scene->m_contactView->object().setActive(true);  // as when a wait over it ends
    house.run(1);
    EXPECT_TRUE(contact().hasMessages());
    scene = open<ZQSCommunication>("ZQSCommunication");
    EXPECT_EQ(scene->m_contactView->m_input->text(), "five");

    // A message sent just before the phone sleeps has arrived, and its writer sees it. It may come back, too.
    const auto said = [](const char* text) {
        // Counts in the history of the room and not in the view, so a message that was stored
        // twice is found even if the view shows it once.
        const auto& all = ZQChat::s_chatHistory["1"];
        return std::count_if(all.begin(), all.end(), [&](const auto& message) { return message->m_text == text; });
    };
    scene->chatTabPress();
    // The house doesn't run between the send and the sleep, so the answer can't have come. What
    // the server was told before is cleared before waking, since a server that stays silent would
    // not let the session return.
    const auto sendAndSleep = [&](const char* text) {
        EXPECT_EQ(types(*scene->m_chatView, text), "");
        ZQApplication::app()->sleep();
        house.run(5);
        notify("clear");
        ZQApplication::app()->wake();
        ASSERT_TRUE(house.until([] { return session().isActive(); }));
        house.run(1);
    };
    // The same word is sent twice, one sleep apart. After the second time the room has to show two
    // of them: if messages were matched by their words alone, the second would pass for the first
    // one told again.
    sendAndSleep("late");
    EXPECT_EQ(said("late"), 1);
    sendAndSleep("late");
    EXPECT_EQ(said("late"), 2) << "the room tells both again";

    // The message is shown once, also if the room has already sent it to everybody and only the answer is missing.
    notify("late 1000 path=/chat/room_message times=1");
    EXPECT_EQ(types(*scene->m_chatView, "twice"), "");
    house.run(0.8);
    ZQApplication::app()->sleep();
    house.run(0.5);
    ZQApplication::app()->wake();
    house.run(3);
    EXPECT_EQ(said("twice"), 1);

    // If the connection was dead, the text comes back.
    notify("silent");
    house.run(5);
    sendAndSleep("lost");
    EXPECT_EQ(scene->m_chatView->m_input->text(), "lost");
    EXPECT_EQ(said("lost"), 0);
}

TEST_F(Talk, TheLastMessageIsSentWhenTheWindowCloses) {
    auto* view = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1004))->m_contactView.get();
    // No frame runs between the send and the quit, so the letter has to go out while the loop is
    // ending.
    EXPECT_EQ(types(*view, "bye"), "");
    bool arrived = false;
    house.server().watch([&](const std::string& path) { return arrived |= path == "/contact/send", true; });
    engine::loop().quit();
    engine::loop().run([] {});
    EXPECT_TRUE(house.until([&] { return arrived; }));
    // The watcher refers to the local variable, so it is taken away before that ends.
    house.server().watch({});
}

TEST_F(Talk, ClosingDuringABreakKeepsTheDraft) {
    auto* view = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1004))->m_contactView.get();
    // The letter stays without an answer until the connection breaks, and the server then goes on
    // answering with errors. The window thus closes while the text is being kept as a draft and
    // the session is not active, and the application must still come to its end.
    notify("silent path=/contact/send; http 500");
    EXPECT_EQ(types(*view, "bye"), "");
    house.run(1);
    notify("drop");
    ASSERT_TRUE(house.until([] { return !session().isActive(); }));
    house.run(1);
    engine::loop().quit();
    engine::loop().run([] {});
    EXPECT_FALSE(ZQApplication::app());
}

TEST_F(Talk, OnlyTheReturnKeySends) {
    auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    ASSERT_TRUE(house.until([&] { return chat->m_chat->isEnter(); }));
    chat->m_input->beginEditing();
    // Line breaks within the entered text are text like any other, so nothing is sent. The submit
    // step then sends it all as one message, without the break at its end.
    engine::input().text("one\ntwo\n");
    house.run(1);
    EXPECT_EQ(chat->m_input->text(), "one\ntwo\n");
    EXPECT_EQ(house.steps("submit"), "");
    ASSERT_TRUE(house.until([&] { return chat->m_messages.size() == 1; }));
    EXPECT_EQ(chat->m_messages[0].first->m_text, "one\ntwo");
    // The input is empty by now, so this press has nothing to send. It also must not take the
    // focus away, because the next words are typed without touching the input again.
    EXPECT_EQ(house.steps("tap sendButton"), "");  // one press too many
    engine::input().text("three");                 // without another press on the input
    house.run(1);
    EXPECT_EQ(chat->m_input->text(), "three");
    EXPECT_EQ(house.steps("tap smilesButton"), "");
    engine::input().text(" four");  // before a smiley is chosen
    house.run(1);
    EXPECT_EQ(chat->m_input->text(), "three four");
}

TEST_F(Talk, SmileysAreWrittenAsPicturesAndSentAsSigns) {
    auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    ASSERT_TRUE(house.until([&] { return chat->m_chat->isEnter(); }));
    chat->m_input->beginEditing();
    engine::input().text("hi (h)");
    house.frame();
    // The label shows one wide space in place of the three signs of the smiley, while text() keeps
    // the signs. That is why the message that arrives below still reads "hi (h)".
    EXPECT_EQ(chat->m_input->label->text(), "hi \u2003");
    EXPECT_EQ(house.steps("submit"), "");
    ASSERT_TRUE(house.until([&] { return chat->m_messages.size() == 1; }));
    EXPECT_EQ(chat->m_messages[0].first->m_text, "hi (h)");
    // Four characters of room are left, and that is too little for what a press on the smiley
    // adds. So it adds nothing at all, and the player can still go on writing.
    const std::string full(static_cast<std::size_t>(chat->m_input->limit - 4), 'x');
    chat->m_input->setText(full);
    engine::input().focus(nullptr);  // as a press on the smiley does
    chat->onTextAddSmile("(h)");
    EXPECT_EQ(chat->m_input->text(), full) << "no half of a smiley";
    EXPECT_TRUE(chat->m_input->editing());
    chat->m_input->setText("");
    // The 38 letters and the sign make 41 characters. A plain cut after 40 would leave "(h", so
    // the quote ends before the smiley and keeps 38.
    chat->onUserShortPress1(ZQMUser::zqMe(), std::string(38, 'x') + "(h)");
    EXPECT_EQ(chat->m_input->text(), "[Anna]: \"" + std::string(38, 'x') + "...\"\n");
}

TEST_F(Talk, ADraftComesBackWhole) {
    engine::deviceInfo().width = 540;
    engine::deviceInfo().height = 1170;
    const auto height = [this](const std::string& text) {
        auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
        // An empty text means that the input is left as it was found. So the first call writes and
        // measures, and the second measures the draft that comes back on a new screen.
        if (!text.empty()) chat->m_input->setText(text);
        house.run(1);
        const float height = chat->m_input->transform().height();
        ZQApplication::app()->navigator()->sceneBack(false);
        house.run(2);
        return height;
    };
    // The window is narrow, so that a text of this length needs more than one line. A draft that
    // was filled in without a new layout would have the height of a single line.
    const float written = height("one two three four five six seven eight nine ten eleven twelve");
    EXPECT_EQ(height(""), written);
}

TEST_F(Talk, PressingWordsWithoutANameKeepsTheFocus) {
    auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    ASSERT_TRUE(house.until([&] { return chat->m_chat->isEnter(); }));
    // Holds back the names, so the words of player 1099 are on the screen before anyone knows what
    // he is called. The check after the press makes sure that the name was still missing when the
    // message was pressed.
    notify("late 5000 path=/user/info/list");
    notify("say 1 1099 hello");
    ASSERT_EQ(house.steps("tap Line/input\nwait ChatMessage"), "");
    engine::input().text("one");
    EXPECT_EQ(house.steps("tap ChatMessage/Back"), "");
    ASSERT_EQ(chat->m_messages[0].first->m_sender->m_nick(), "");
    engine::input().text(" two");
    house.run(1);
    EXPECT_EQ(chat->m_input->text(), "one two");
}

TEST_F(Talk, AnIgnoredPlayerStaysIgnoredWithoutAContact) {
    const auto other = ZQMUser::zqUser(1003);
    notify("write 1003 hello");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    auto* view = open<ZQSCommunication>("ZQSCommunication", other)->m_contactView.get();
    // The player is ignored first and then removed as a contact, which leaves no relation but the
    // ignoring. He has to stay in the list, since that is where it can be undone.
    contact().send(ZQContactMessage::message("1003", ZQContactMessage::typeUserIgnoreAdd, "", other, "", ""));
    contact().send(ZQContactMessage::message("1003", ZQContactMessage::typeUserContactDel, "", other, "", ""));
    ASSERT_TRUE(house.until([&] { return other->isNobody(); }));
    house.run(1);
    EXPECT_TRUE(view->m_users.contains(1003));
    EXPECT_FALSE(view->m_nobody->active());

    // Ignoring or removing a contact also removes the marks for what they have sent.
    notify("write 1004 hello; give 1004 gift 3; write 1005 hello; give 1005 award 5");
    ASSERT_TRUE(house.until([] { return contact().hasMessagesCt() == 2 && contact().hasGifts(); }));
    for (const auto& [id, type] :
         {std::pair(1004, ZQContactMessage::typeUserIgnoreAdd), std::pair(1005, ZQContactMessage::typeUserContactDel)})
        contact().send(ZQContactMessage::message(std::to_string(id), type, "", ZQMUser::zqUser(id), "", ""));
    EXPECT_TRUE(
        house.until([] { return !contact().hasMessages() && !contact().hasGifts() && !contact().hasAwards(); }));
}

TEST_F(Talk, RemovingOrIgnoringAPlayerKeepsWhatOneWasWritingToThem) {
    const auto other = ZQMUser::zqUser(1003);
    const auto talk = [&] { return open<ZQSCommunication>("ZQSCommunication", other)->m_contactView.get(); };
    const auto does = [&](std::int32_t type) {
        contact().send(ZQContactMessage::message("1003", type, "", other, "", ""));
        house.run(1);
    };
    auto* view = talk();
    EXPECT_EQ(types(*view, "hello"), "");
    ASSERT_TRUE(house.until([&] { return view->m_messages.size() == 1; }));
    notify("error 7 path=/contact/send times=1");
    EXPECT_EQ(types(*view, "refused"), "");
    ASSERT_TRUE(house.until([&] { return view->m_input->text() == "refused"; }));
    // Removing the player takes the row and the conversation out of the view, and the text out of
    // the input. It must go to the drafts on the way, so that it is there again when the same
    // player is opened.
    does(ZQContactMessage::typeUserContactDel);
    EXPECT_FALSE(view->m_users.contains(1003));
    EXPECT_EQ(view->m_input->text(), "");
    view = talk();
    EXPECT_EQ(view->m_input->text(), "refused");
    open<ZQVSceneBase>("ZQSUserFind");  // covers the text, which becomes a draft
    // Ignoring and no longer ignoring leaves the player without any relation, so the row goes. The
    // text lay in a covered view this time, and was a draft already, which must outlast both
    // steps.
    does(ZQContactMessage::typeUserIgnoreAdd);
    does(ZQContactMessage::typeUserIgnoreDel);
    EXPECT_FALSE(view->m_users.contains(1003));
    view = talk();
    EXPECT_EQ(view->m_input->text(), "refused");

    // A text that is still on its way comes back without bringing the removed player back into the list.
    EXPECT_EQ(types(*view, "hello"), "");
    ASSERT_TRUE(house.until([&] { return !view->m_messages.empty(); }));
    notify("silent path=/contact/send times=1");
    EXPECT_EQ(types(*view, "lost"), "");
    house.run(1);
    // The letter is still without an answer as its receiver is removed. The break then returns the
    // text, which would normally mark the conversation and put it into the list. Here it becomes a
    // draft only, found when the player opens that conversation himself.
    does(ZQContactMessage::typeUserContactDel);
    EXPECT_FALSE(view->m_users.contains(1003));
    notify("drop");
    ASSERT_TRUE(house.until([] { return !session().isActive(); }));
    ASSERT_TRUE(house.until([] { return session().isActive(); }, 40));
    house.run(1);
    EXPECT_FALSE(view->m_users.contains(1003));
    EXPECT_FALSE(contact().hasMessages());
    EXPECT_EQ(talk()->m_input->text(), "lost");
}

TEST_F(Talk, EverybodyWhoGaveSomethingIsListed) {
    notify("give 1003 gift 3; give 1004 gift 4; give 1005 award 5");
    ASSERT_TRUE(house.until([] { return contact().m_receiveGift.size() == 2 && contact().hasAwards(); }));
    auto* view = open<ZQSCommunication>("ZQSCommunication")->m_contactView.get();
    ASSERT_EQ(view->m_users.size(), 3u);
    // Counts the rows with a mark. Of the three givers one is chosen as the view opens and so
    // counts as read, which leaves two.
    const auto marked = [&] {
        return std::count_if(view->m_users.begin(), view->m_users.end(),
                             [](const auto& user) { return user.second->needTurnOnNotification; });
    };
    EXPECT_EQ(marked(), 2) << "one is open";
    const auto first = view->m_userCurrent;
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);
    view = open<ZQSCommunication>("ZQSCommunication")->m_contactView.get();
    EXPECT_NE(view->m_userCurrent, first) << "the next one who is unread";
    // Goes through all three givers in turn, though some were read before, so that every
    // conversation is seen to hold exactly its one gift or award. After that no mark may be left,
    // but the rows stay.
    for (const int giver : {1003, 1004, 1005}) {
        const auto user = ZQMUser::zqUser(giver);
        // A press on the chosen player would open their profile.
        if (view->m_userCurrent != user) view->onUserShortPress(user);
        EXPECT_EQ(view->m_messages.size(), 1u) << giver;
    }
    EXPECT_EQ(marked(), 0);
    house.run(1);
    EXPECT_FALSE(contact().hasGifts());
    EXPECT_EQ(view->m_users.size(), 3u);
    // A giver who is new to the list gets a row and a mark while the view is open. The press on
    // the message button must then lead from the chat to the contacts.
    notify("give 1006 gift 3");
    EXPECT_TRUE(house.until([&] { return marked() == 1; }));
    auto* scene = view->object().findAbove<ZQSCommunication>();
    scene->chatTabPress();
    scene->onNavbarMessageButtonPress();
    EXPECT_TRUE(scene->contactTab->active());
}

TEST_F(Talk, ReportsReadLettersOnce) {
    int told = 0;
    house.server().watch([&](const std::string& path) {
        // Adds 1 for a path that fits and 0 for any other.
        told += path == "/promotion.php";
        return true;
    });
    // Starts the count anew, gives something and returns how many reports were made. Each report
    // passes the watcher twice, so 4 calls mean 2 reports.
    const auto toldAfter = [&](const std::string& gifts) {
        told = 0;
        notify(gifts);
        house.run(2);
        return told / 2;  // the request and its answer
    };
    ASSERT_TRUE(house.until([&] { return told == 2; })) << "asked what was given before";
    EXPECT_EQ(toldAfter("give 1003 gift 3; give 1003 gift 4; give 1003 award 5; give 1003 award 6"), 0);
    auto* view = open<ZQSCommunication>("ZQSCommunication")->m_contactView.get();
    ASSERT_EQ(view->m_messages.size(), 4u);
    // The count still stands at 0 from the call above, so these are the reports that opening the
    // view has caused: 4 calls in all, one report for both gifts and one for both awards.
    EXPECT_EQ(told / 2, 2) << "of the gifts, and of the awards";
    EXPECT_EQ(toldAfter("give 1003 gift 5"), 1) << "she is talked with";
    // Three things arrive but only two reports go out, since what comes together is put together
    // by its kind: the gifts in one, the award in the other.
    EXPECT_EQ(toldAfter("give 1003 gift 3; give 1003 gift 4; give 1003 award 7"), 2) << "they come together";
    EXPECT_EQ(toldAfter("give 1004 award 5"), 0) << "nobody sees it";
    EXPECT_TRUE(contact().hasAwards());
    // The award of player 1004 was kept back because the open conversation is that of 1003. It
    // counts as seen once his own is chosen.
    view->onUserShortPress(ZQMUser::zqUser(1004));
    house.run(1);
    EXPECT_FALSE(contact().hasAwards());
}

TEST_F(Talk, UnseenLettersStayUnread) {
    notify("write 1003 hello");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    // The view is made from its template without a scene around it, so the test itself plays the
    // part of the table that shows and hides it. The two flags say that it belongs to a game and
    // is hidden now. In this state it may list the writer, but must choose nobody, as choosing
    // means reading.
    auto* view = engine::templates::find("ContactsView")->clone()->get<ZQVContacts>();
    view->m_contactGame = true;
    view->m_contactGameIsShow = false;
    view->contactOpen();
    view->contactUpdate(false);
    house.run(1);
    EXPECT_EQ(view->m_users.size(), 1u);
    EXPECT_FALSE(view->m_userCurrent);
    EXPECT_TRUE(contact().hasMessages());
    view->m_contactGameIsShow = true;
    view->contactUpdate(true);
    EXPECT_EQ(view->m_messages.size(), 1u);
    EXPECT_FALSE(contact().hasMessages());

    notify("write 1004 hello");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    // The search gives a pointer to the entry, which is null for an unknown player, and the entry
    // itself is a pointer too. Hence both are checked before the mark is read.
    const auto* other = view->m_users.find(1004);
    ASSERT_TRUE(other && *other);
    EXPECT_TRUE((*other)->needTurnOnNotification);
    // The letter goes to 1003, and the player turns to 1004 before the refusal comes. The text
    // must wait in the conversation it was meant for: it must not appear in the open input, but be
    // there once 1003 is chosen again.
    notify("error 7 path=/contact/send times=1");
    EXPECT_EQ(types(*view, "for 1003 only"), "");
    view->onUserShortPress(ZQMUser::zqUser(1004));
    EXPECT_FALSE((*other)->needTurnOnNotification);
    EXPECT_FALSE(contact().hasMessages());
    house.run(2);
    EXPECT_EQ(view->m_input->text(), "") << "what was refused comes back to nobody else";
    view->m_input->setText("for 1004");
    view->onUserShortPress(ZQMUser::zqUser(1003));
    EXPECT_EQ(view->m_input->text(), "for 1003 only");
    view->onUserShortPress(ZQMUser::zqUser(1004));
    EXPECT_EQ(view->m_input->text(), "for 1004");
    for (int visit = 0; visit < 2; ++visit) {  // to another tab and back
        // An update with the same player chosen must leave the text alone. The second round shows
        // that it is neither added again nor taken away as a draft that was used up.
        view->contactUpdate(true);
        EXPECT_EQ(view->m_input->text(), "for 1004");
    }
}

TEST_F(Talk, EarlyMessagesAreSentOnceTheRoomIsOpen) {
    // The first try to enter the room fails, so the chat opens without a room to send to.
    notify("error 7 path=/chat/user_add times=1");
    auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    ASSERT_FALSE(chat->m_chat->isEnter());
    // The text stays in the input but is remembered as ready to send. When a later try opens the
    // room it goes out by itself, without another press.
    EXPECT_EQ(types(*chat, "hello"), "hello");
    EXPECT_TRUE(house.until([&] { return chat->m_messages.size() == 1; }));
    EXPECT_EQ(chat->m_input->text(), "");

    // If the player goes on typing, no half word is sent.
    chat->m_chat->m_enter = false;
    EXPECT_EQ(types(*chat, "hel"), "hel");
    // The input no longer holds what was to be sent, so the waiting send is given up. Neither
    // "hel" nor the longer text may go out, and the one message is still that from above.
    chat->m_input->setText("hello again");
    ASSERT_TRUE(house.until([&] { return chat->m_chat->isEnter(); }));
    house.run(1);
    EXPECT_EQ(chat->m_input->text(), "hello again");
    EXPECT_EQ(chat->m_messages.size(), 1u);
}

TEST_F(Talk, CoveredLettersAreReadOnReturn) {
    notify("write 1003 hello");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    auto* view = open<ZQSCommunication>("ZQSCommunication")->m_contactView.get();
    ASSERT_EQ(view->m_messages.size(), 1u);
    ASSERT_FALSE(contact().hasMessages());
    // Another screen covers the conversation. Its player is still the chosen one, yet a letter
    // that comes now is unread until the way back shows it.
    open<ZQVSceneBase>("ZQSUserFind");
    notify("write 1003 again");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);
    EXPECT_EQ(view->m_messages.size(), 2u);
    EXPECT_FALSE(contact().hasMessages());
}

TEST_F(Talk, CoveredMessagesKeepTheirOrder) {
    const auto user = ZQMUser::zqUser(1003);
    // Two screens hold the same conversation. The lower one learns of the question and of the
    // answer only when it is uncovered, so it has to take both in the order in which they came,
    // and not its writer's own words first.
    const auto* lower = open<ZQSCommunication>("ZQSCommunication", user)->m_contactView.get();
    auto* upper = open<ZQSCommunication>("ZQSCommunication", user)->m_contactView.get();
    notify("write 1003 question");
    ASSERT_TRUE(house.until([&] { return upper->m_messages.size() == 1; }));
    EXPECT_EQ(types(*upper, "answer"), "");
    ASSERT_TRUE(house.until([&] { return upper->m_messages.size() == 2; }));
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);
    ASSERT_EQ(lower->m_messages.size(), 2u);
    EXPECT_EQ(lower->m_messages.front().first->m_text, "question");

    // The player goes back before the next scene was there: this one never went away.
    ZQApplication::app()->navigator()->gotoScene("ZQSUserInfo", user);
    house.run(0.1);
    notify("write 1003 really?");
    house.run(0.1);
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(1);
    EXPECT_EQ(lower->m_messages.size(), 3u);
    EXPECT_FALSE(user->m_notify());
}

TEST_F(Talk, OnlyWhatNobodyHasSeenIsNewAtTheNextLogon) {
    change(nullptr);
    notify("write 1003 hello");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    auto* view = open<ZQSCommunication>("ZQSCommunication")->m_contactView.get();
    notify("write 1003 again");
    ASSERT_TRUE(house.until([&] { return view->m_messages.size() == 2; }));
    notify("write 1004 unseen");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    // Logs on three times, because a logon must not change what counts as read. If it stored a
    // newer time on its own, the letter of 1004 would be new at the first logon and lost among the
    // old ones at the second.
    for (int logon = 0; logon < 3; ++logon) {
        change("boris");
        EXPECT_EQ(contact().m_historyUser[1003].size(), 2u);
        EXPECT_FALSE(ZQMUser::zqUser(1003)->m_notify());
        EXPECT_TRUE(ZQMUser::zqUser(1004)->m_notify());
        EXPECT_EQ(contact().hasMessagesCt(), 1);
    }

    // Messages that were read get no mark either if they arrive while the list is open.
    notify("line 2500");
    change("boris");
    // Player 1005 is opened, so that neither writer is the chosen one and any mark must come from
    // the letters. The empty history shows that these have not arrived yet and come while the list
    // is in view.
    view = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1005))->m_contactView.get();
    EXPECT_TRUE(contact().m_historyUser[1003].empty());
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    EXPECT_FALSE((*view->m_users.find(1003))->needTurnOnNotification);
    EXPECT_TRUE((*view->m_users.find(1004))->needTurnOnNotification);
}

TEST_F(Talk, UnseenLettersBeforeAReadOneStayNew) {
    change(nullptr);
    const auto user = ZQMUser::zqUser(1003);
    const auto send = [&](std::int32_t type) {
        contact().send(ZQContactMessage::message("1003", type, "", user, "", ""));
    };
    // While the writer is ignored, his first letter is not shown. The second comes after that has
    // ended and is read, so an unread letter lies before a read one.
    send(ZQContactMessage::typeUserIgnoreAdd);
    notify("write 1003 unseen");
    house.run(1);
    send(ZQContactMessage::typeUserIgnoreDel);
    notify("write 1003 seen");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    // Each round opens the conversation and logs on anew. In the first, the player has seen only
    // the later letter, so one conversation is still new, now with both letters in it. The second
    // round shows both, and from then on nothing is new.
    for (const int unseen : {1, 0, 0}) {
        open<ZQSCommunication>("ZQSCommunication", user);
        EXPECT_FALSE(user->m_notify());
        change("boris");
        EXPECT_EQ(contact().m_historyUser[1003].size(), 2u);
        EXPECT_EQ(contact().hasMessagesCt(), unseen);
        EXPECT_EQ(user->m_notify(), unseen);
    }
}

TEST_F(Talk, TheConversationNotChosenStaysUnread) {
    // Player 1004 writes last, with a pause after each letter, so which of the two is newer is
    // beyond doubt.
    const auto write = [&] {
        for (const int id : {1003, 1004}) {
            notify(fmt::format("write {} hello", id));
            house.run(1);
        }
        ASSERT_EQ(contact().hasMessagesCt(), 2);
    };
    const auto first = ZQMUser::zqUser(1003), last = ZQMUser::zqUser(1004);
    const auto isMarked = [&](const ZQVContacts& view, const auto& user) {
        return (*view.m_users.find(user->m_id()))->needTurnOnNotification;
    };
    // The one who wrote last is chosen and read. The other keeps the mark on the user, the mark in
    // the list and the place in the count, since three different parts of the screen show them.
    const auto expectLast = [&](const ZQVContacts& view) {
        house.run(1);
        EXPECT_EQ(view.m_userCurrent, last);
        EXPECT_TRUE(first->m_notify());
        EXPECT_TRUE(isMarked(view, first));
        EXPECT_FALSE(isMarked(view, last));
        EXPECT_EQ(contact().hasMessagesCt(), 1);
    };
    // Player 1003 was chosen before, but the chat tab is open as the letters come. On the way back
    // the choice must move to the last writer and not read the letter of 1003 by passing over it.
    auto* scene = open<ZQSCommunication>("ZQSCommunication", first);
    scene->chatTabPress();
    write();
    scene->contactTabPress();
    expectLast(*scene->m_contactView);

    // A letter that is read in another view has no mark in this one.
    open<ZQSCommunication>("ZQSCommunication", first);
    ASSERT_EQ(contact().hasMessagesCt(), 0);
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);
    EXPECT_FALSE(isMarked(*scene->m_contactView, first));

    // At a table.
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);
    // The chat at a table is made from its template and used without a game. Its tabs can be
    // changed by the player's press or by a call from the program, and the loop tries both, as
    // each has to choose the last writer.
    auto* tabs = engine::templates::find("ZQVGameChatModal")->clone()->get<ChatTabs>();
    tabs->switchToContacts();
    house.run(1);
    for (const bool pressed : {false, true}) {
        SCOPED_TRACE(pressed);
        // A press on the chosen player opens their profile, and nothing is read below that.
        if (tabs->m_contacts->m_userCurrent != first) tabs->m_contacts->onUserShortPress(first);
        ASSERT_EQ(tabs->m_contacts->m_userCurrent, first);
        tabs->switchToChat();
        write();
        pressed ? tabs->tab("2")->m_toggle->setOn(true) : tabs->switchToContacts();
        expectLast(*tabs->m_contacts);
    }
    // This time nobody has written in the meantime, so the way back leaves the choice as it was.
    tabs->switchToChat();
    tabs->tab("2")->m_toggle->setOn(true);
    house.run(1);
    EXPECT_EQ(tabs->m_contacts->m_userCurrent, last);
}

/// Chats cover the bar whose mark shows a new letter, or have no such bar. So their contacts tab has a mark of its own.
TEST_F(Talk, TheHallShowsThatALetterCame) {
    open<ZQSCommunication>("ZQSCommunication");
    // There must be no mark before the letter comes, or the wait for one would prove nothing.
    EXPECT_EQ(house.steps("gone News/Mark\nserver \"write 1003 hello\"\nwait Contacts/News/Mark 2"), "");
    auto* table = ZQVModalManager::manager()->modalShow("ZQVGameChatModal", {}, true);
    EXPECT_EQ(house.steps("wait ZQVGameChatModal/Contacts/News/Mark 2"), "");
    // Choosing the tab shows the letter, so the mark at the table goes, too.
    table->find<ChatTabs>()->switchToContacts();
    EXPECT_EQ(house.steps("gone News/Mark 2"), "");
}

TEST_F(Talk, ALetterGoesToTheChosenStranger) {
    notify("write 1003 hello");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    // The letter of 1003 is unread and would normally be opened first. A player who is named by
    // the caller goes before that, even one who is not in the list yet.
    auto* view = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1004))->m_contactView.get();
    ASSERT_TRUE(view->m_userCurrent);
    EXPECT_EQ(view->m_userCurrent->m_id(), 1004);
    EXPECT_EQ(types(*view, "hello"), "");
    EXPECT_TRUE(house.until([&] { return view->m_messages.size() == 1; }));
    // The answer has arrived, so the text is no longer on its way, and a break must not bring it
    // back.
    notify("drop");
    house.run(5);
    EXPECT_EQ(view->m_input->text(), "") << "it was sent";
}

TEST_F(Talk, EqualMessagesAreToldApart) {
    const auto other = ZQMUser::zqUser(1004);
    const auto talk = [&] { return open<ZQSCommunication>("ZQSCommunication", other)->m_contactView.get(); };
    auto* view = talk();
    EXPECT_EQ(types(*view, "ok"), "");
    ASSERT_TRUE(house.until([&] { return view->m_messages.size() == 1; }));

    // The second message fails, and the next logon brings the first one again.
    notify("silent path=/contact/send times=1");
    EXPECT_EQ(types(*view, "ok"), "");
    house.run(1);
    session().shutdown();
    ASSERT_TRUE(house.until([] { return !session().isOpen(); }));
    notify("late 1000 path=/contact/obtain times=1");  // the messages come before the list of contacts
    ASSERT_TRUE(session().logonVelmaro("anna", "secret"));
    ASSERT_TRUE(house.until([] { return session().isValid(); }));
    EXPECT_TRUE(house.until([&] { return other->m_notify(); })) << "who left before it came back finds it";
    view = talk();
    EXPECT_EQ(view->m_messages.size(), 1u);
    EXPECT_EQ(view->m_input->text(), "ok");

    view->onTextEditEnd();
    ASSERT_TRUE(house.until([&] { return view->m_messages.size() == 2; }));

    // Of two sent at once the second is refused.
    house.server().watch([this, first = true](const std::string& path) mutable {
        if (path == "/contact/send" && std::exchange(first, false)) notify("error 7 path=/contact/send times=1");
        return true;
    });
    EXPECT_EQ(types(*view, "ok"), "");
    EXPECT_EQ(types(*view, "ok"), "");
    EXPECT_TRUE(house.until([&] { return view->m_messages.size() == 3 && view->m_input->text() == "ok"; }));
    house.server().watch({});
    view->m_input->setText("");

    // Both players write the same word as the phone falls asleep.
    EXPECT_EQ(types(*view, "yes"), "");
    notify("write 1004 yes");
    nap();
    EXPECT_TRUE(house.until([&] { return view->m_messages.size() == 5; }));

    // A message sent as the phone wakes is lost, and comes back.
    view->m_input->setText("");
    nap();
    // Sent right after waking, before the connection is back. The text must return to the input,
    // and the "yes" that is already in the conversation must not count as its arrival.
    EXPECT_EQ(types(*view, "yes"), "");
    ASSERT_TRUE(house.until([] { return session().isActive(); }));
    house.run(2);
    EXPECT_EQ(view->m_input->text(), "yes");
    EXPECT_EQ(view->m_messages.size(), 5u);
}

TEST_F(Talk, OfTheSameWordsInARoomTheRefusedOnesComeBack) {
    auto* chat = open<ZQSCommunication>("ZQSCommunication")->m_chatView.get();
    ASSERT_TRUE(house.until([&] { return chat->m_chat->isEnter(); }));
    // As with the letters above, the first message passes and sets up the refusal of the second.
    // One "ok" is then in the room and one in the input, though nothing but their order tells them
    // apart.
    house.server().watch([this, first = true](const std::string& path) mutable {
        if (path == "/chat/room_message" && std::exchange(first, false))
            notify("error 7 path=/chat/room_message times=1");
        return true;
    });
    EXPECT_EQ(types(*chat, "ok"), "");
    EXPECT_EQ(types(*chat, "ok"), "");
    EXPECT_TRUE(house.until([&] { return chat->m_messages.size() == 1 && chat->m_input->text() == "ok"; }));
    house.server().watch({});
    chat->m_input->setText("");

    // A player who leaves and logs out before the answer finds the text at the next logon.
    notify("silent path=/chat/room_message times=1");
    EXPECT_EQ(types(*chat, "lost"), "");
    house.run(1);
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(1);
    // The draft belongs to the account and not to the device. Boris opens the same room and must
    // find an empty input, and the text is still there when Anna is back.
    change(nullptr);
    EXPECT_EQ(open<ZQSCommunication>("ZQSCommunication")->m_chatView->m_input->text(), "");
    change("anna");
    EXPECT_EQ(open<ZQSCommunication>("ZQSCommunication")->m_chatView->m_input->text(), "lost");
}

TEST_F(Talk, AFailedLetterLeadsBackToTheStranger) {
    // Both rules have no number of times, so every try to write to a stranger fails, and neither
    // of them becomes a contact.
    notify("error 7 path=/contact/add; error 7 path=/contact/send");
    for (const int id : {1003, 1004}) {
        auto* view = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(id))->m_contactView.get();
        EXPECT_EQ(types(*view, std::to_string(id)), "");
        EXPECT_TRUE(house.until([&] { return view->m_input->text() == std::to_string(id); }));
        ZQApplication::app()->navigator()->sceneBack(false);
        house.run(2);
    }
    auto* scene = open<ZQSCommunication>("ZQSCommunication");
    scene->contactTabPress();
    house.run(1);
    // Both strangers can be chosen again, and each still has his own text. Without a row for them,
    // the player would have no way to what he wrote.
    for (const int id : {1003, 1004}) {
        scene->m_contactView->onUserShortPress(ZQMUser::zqUser(id));
        EXPECT_EQ(scene->m_contactView->m_input->text(), std::to_string(id));
    }
}

TEST_F(Talk, FailedContactsLoadWhenTheyAreOpened) {
    // The refusal is set before the drop, so it meets the request for the contacts that follows
    // the reconnect. The session is active again, but without contacts.
    notify("error 7 path=/contact/obtain times=1; drop");
    ASSERT_TRUE(house.until([] { return !session().isActive(); }));
    ASSERT_TRUE(house.until([] { return session().isActive(); }, 40));
    house.run(1);
    notify("write 1003 hello");
    house.run(1);
    ASSERT_FALSE(contact().hasMessages());
    // Opening the view asks for the contacts once more, and the letter that could not be marked
    // before comes with them. The short wait makes sure that it is the opening that does this and
    // not a later try.
    auto* view = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1003))->m_contactView.get();
    EXPECT_TRUE(house.until([&] { return view->m_messages.size() == 1; }, 1));

    // They also load when the player writes.
    notify("error 7 path=/contact/obtain times=1; drop");
    ASSERT_TRUE(house.until([] { return !session().isActive(); }));
    ASSERT_TRUE(house.until([] { return session().isActive(); }, 40));
    house.run(1);
    // While this is null, the contacts are not loaded. Sending a letter must first get them and
    // then still deliver the text, which makes the second message here.
    ASSERT_FALSE(contact().m_info);
    EXPECT_EQ(types(*view, "hello"), "");
    EXPECT_TRUE(house.until([&] { return view->m_messages.size() == 2; }, 1));
}

TEST_F(Talk, AStrangerStaysChosenWhilePhoneAndTabSleep) {
    auto* scene = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1004));
    // Nothing has been sent to this player, so the server knows of no relation, and the list that
    // comes after the nap doesn't name him. The view has to keep him and his text by itself, and
    // that while its tab is closed.
    scene->m_contactView->m_input->setText("half a");
    scene->chatTabPress();
    nap();
    ASSERT_TRUE(house.until([] { return session().isActive(); }));
    house.run(1);
    scene->contactTabPress();
    house.run(1);
    ASSERT_TRUE(scene->m_contactView->m_userCurrent);
    EXPECT_EQ(scene->m_contactView->m_userCurrent->m_id(), 1004);
    EXPECT_EQ(scene->m_contactView->m_input->text(), "half a");
}

TEST_F(Talk, PlayersWhoLeftDuringABreakLookOffline) {
    auto& writer = *house.server().service<localserver::People>().find(1003);
    writer.present = true;
    notify("still on; write 1003 hello");
    auto* view = open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1003))->m_contactView.get();
    // Looks the row up anew at every try, since it may be made again when the contacts are loaded.
    const auto looks = [&](float alpha) {
        return house.until(
            [&] { return ZQVRectTransformAlphaExtension::getAlpha((*view->m_users.find(1003))->object()) == alpha; });
    };
    ASSERT_TRUE(looks(1));
    // The presence is changed right after the drop, so no message can tell of it. Only the list
    // that is loaded after the reconnect can, first for a player who has left and then for one who
    // is back.
    for (const bool present : {false, true}) {
        notify("drop");
        writer.present = present;
        EXPECT_TRUE(looks(present ? 1 : view->m_alphaOffline));
    }

    // A contact that was removed on another device, or just before the break, is gone with all letters.
    EXPECT_TRUE(view->m_deleteButton->active());
    // From now on the list of contacts names only the player himself. When it is loaded again
    // after the drop, 1003 is missing from it, so the row goes and the button for removing him,
    // too.
    house.server().on("/contact/obtain", [](localserver::Call& call) {
        localserver::put(call.answer.append_child("contact"), "id", call.session->user);
    });
    notify("drop");
    EXPECT_TRUE(house.until([&] { return !view->m_deleteButton->active(); }));
    EXPECT_FALSE(view->m_users.contains(1003));
}

TEST_F(Talk, AFriendStaysOneWhoIsWrittenToBeforeTheContactsCome) {
    const auto user = ZQMUser::zqUser(1003);
    const auto add = ZQContactMessage::message("1003", ZQContactMessage::typeUserContactAdd, "", user, "", "");
    add->m_relation = ZQContact::relationFriend;
    // Tries again in every round, as send() gives false until the contacts are ready to take the
    // message.
    ASSERT_TRUE(house.until([&] { return contact().send(add); }));
    open<ZQVSceneBase>("ZQSUserInfo", user);  // loads the player, so that the profile needn't wait later
    ASSERT_TRUE(user->isFriend());
    // The list of contacts comes long after the logon, and the ASSERT below makes sure that it is
    // still missing as the button is pressed. The relation is then unknown, and writing to the
    // player must not make him a mere contact when the list says friend.
    notify("late 6000 path=/contact/obtain times=1");
    change("anna");
    open<ZQVSceneBase>("ZQSUserInfo", user);
    ASSERT_FALSE(contact().m_info);
    ASSERT_EQ(house.steps("tap messageButton\nwait ZQSCommunication"), "");
    ASSERT_TRUE(house.until([] { return contact().m_info; }));
    house.run(2);
    EXPECT_TRUE(user->isFriend());
}

TEST_F(Talk, ToWriteToAContactLeadsBackToTheContacts) {
    const auto first = ZQMUser::zqUser(1003), other = ZQMUser::zqUser(1004);
    auto* scene = open<ZQSCommunication>("ZQSCommunication", first);
    auto* contacts = scene->m_contactView.get();
    ASSERT_EQ(contacts->m_userCurrent, first);
    contacts->m_input->setText("half");
    // He is already the chosen one, so the press opens his profile. Its message button has to lead
    // back to the conversation below with the half text in it.
    contacts->onUserShortPress(first);
    ASSERT_EQ(house.steps("tap ZQVModalUserInfo/messageButton\ngone ZQVModalUserInfo"), "");
    EXPECT_EQ(contacts->m_userCurrent, first);
    EXPECT_EQ(contacts->m_input->text(), "half");
    // The contact that the player opens next stays chosen, whoever writes.
    contacts->contactOpen(other);
    contacts->contactUpdate(false);
    notify("write 1003 hello");
    house.run(2);
    EXPECT_EQ(contacts->m_userCurrent, other);
    // The same from a profile that covers the contacts.
    open<ZQVSceneBase>("ZQSUserInfo", first);
    ASSERT_EQ(house.steps("tap profilePlace/messageButton\ngone ZQSUserInfo"), "");
    // The profile lay over the screen with the contacts, and that screen itself is used again. A
    // second one on top would need one more press of "Back", which the last step shows not to be
    // so.
    EXPECT_EQ(ZQApplication::app()->navigator()->LastSceneInStack(), scene);
    EXPECT_EQ(contacts->m_userCurrent, first);
    EXPECT_FALSE(first->m_notify());
    ASSERT_EQ(house.steps("key back\ngone ZQSCommunication"), "");
    // The tab that was open before, such as the search or the lobby's chat, is still open afterwards.
    scene = open<ZQSCommunication>("ZQSCommunication", std::string("find"));
    // Here the screen below has another tab open, so the button opens a new one over the profile.
    // The two presses of "Back" lead first to the profile and then to the search, with its tab as
    // it was.
    open<ZQVSceneBase>("ZQSUserInfo", first);
    ASSERT_EQ(house.steps("tap profilePlace/messageButton\ngone ZQSUserInfo\nkey back\ngone ZQSCommunication"), "");
    house.run(1);  // two presses of "Back" in haste mean something else
    ASSERT_EQ(house.steps("key back\ngone ZQSUserInfo"), "");
    EXPECT_EQ(ZQApplication::app()->navigator()->LastSceneInStack(), scene);
    EXPECT_TRUE(scene->findTab->active());
}

TEST_F(Talk, TypingNeedsNoPressOnTheField) {
    // Types without a press on the field, so the text arrives only if the screen has given it the
    // focus. The focus is taken away at the end, so that the next call doesn't profit from this
    // one. The field must be empty before, as the whole text is compared.
    const auto writes = [this](const engine::TextInput& line, const std::string& text) {
        EXPECT_EQ(line.state(), engine::Selectable::State::Selected) << text;  // the field also looks selected
        engine::input().text(text);
        house.run(1);
        EXPECT_EQ(line.text(), text);
        engine::input().focus(nullptr);  // as the next press does
    };
    std::shared_ptr<ZQMUser> user;
    for (const int whom : {1003, 1004}) {  // the second time, the contacts are open below
        user = ZQMUser::zqUser(whom);
        open<ZQVSceneBase>("ZQSUserInfo", user);
        ASSERT_EQ(house.steps("tap profilePlace/messageButton\ngone ZQSUserInfo"), "");
        house.run(1);
        auto* scene = dynamic_cast<ZQSCommunication*>(ZQApplication::app()->navigator()->LastSceneInStack());
        ASSERT_TRUE(scene);
        writes(*scene->m_contactView->m_input, "hello");
        EXPECT_EQ(scene->m_contactView->m_userCurrent, user);
        // In the first round 1003 is already the open conversation, so choosing him in the list
        // would open his profile instead.
        if (whom == 1003) continue;
        scene->m_contactView->onUserShortPress(ZQMUser::zqUser(1003));  // chosen in the list
        scene->m_contactView->m_input->setText("");
        writes(*scene->m_contactView->m_input, "hello again");
    }
    auto* scene = open<ZQSCommunication>("ZQSCommunication");
    writes(*scene->m_chatView->m_input, "to all");
    scene->contactTabPress();
    house.run(1);
    scene->m_contactView->m_input->setText("");
    writes(*scene->m_contactView->m_input, "to one");
    notify("write 1004 hi");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    scene = open<ZQSCommunication>("ZQSCommunication");  // as the envelope button does
    EXPECT_EQ(scene->m_contactView->m_userCurrent, user);
    scene->m_contactView->m_input->setText("");
    writes(*scene->m_contactView->m_input, "hi back");
    writes(*open<ZQSCommunication>("ZQSCommunication", std::string("find"))->find<ZQVUserFind>()->Nick, "ann");
    // Nothing is being written yet: one press of "Back" is enough.
    const auto* found = open<ZQSCommunication>("ZQSCommunication", std::string("find"));
    ASSERT_EQ(house.steps("key back"), "");
    house.run(1);
    EXPECT_NE(ZQApplication::app()->navigator()->LastSceneInStack(), found);
    // On a phone the keyboard would cover half of the screen, so no input gets the focus.
    engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
    // The three ways in: the plain screen, the search, and the conversation with a player.
    for (const engine::Value& page : {engine::Value(), engine::Value(std::string("find")), engine::Value(user)}) {
        open<ZQSCommunication>("ZQSCommunication", page);
        house.run(1);
        EXPECT_FALSE(engine::input().focused());
    }
}

/// The writer's profile lies over the conversation, so the player sees nothing of it.
TEST_F(Talk, BelowAProfileNothingIsRead) {
    const auto user = ZQMUser::zqUser(1003);
    auto& writer = *house.server().service<localserver::People>().find(1003);
    // Puts the writer at a table, which the button at the end of the test leads to.
    std::tie(writer.present, writer.handle, writer.room, writer.table) =
        std::tuple(true, "roulette_europe", "1", "1001");
    auto* contacts = open<ZQSCommunication>("ZQSCommunication", user)->m_contactView.get();
    // Opens the profile over the conversation with a press on the chosen player, and lets a letter
    // come below it. The letter must be marked and counted although its conversation is the open
    // one.
    const auto comesBelow = [&](const char* text) {
        contacts->onUserShortPress(user);
        ASSERT_EQ(house.steps("wait ZQVModalUserInfo"), "");
        notify(fmt::format("write 1003 {}", text));
        house.run(1);
        EXPECT_TRUE(user->m_notify());
        EXPECT_EQ(contact().hasMessagesCt(), 1);
    };
    comesBelow("one");
    // Closing the profile brings the letter into view, and with that it is read.
    ASSERT_EQ(house.steps("tap ZQVModalUserInfo/Close\ngone ZQVModalUserInfo\nexpect ContactsView \"one\""), "");
    EXPECT_FALSE(user->m_notify());
    EXPECT_FALSE(contact().hasMessages());
    engine::input().text("hello");
    house.run(1);
    EXPECT_EQ(contacts->m_input->text(), "hello") << "who is back answers";
    comesBelow("two");
    // The button closes the profile too, but leads away to the table. The conversation may be
    // uncovered for a moment, in which the player sees nothing of it, so the letter stays unread.
    ASSERT_EQ(house.steps("tap ZQVModalUserInfo/passButton\nwait ZQSTableInfo\ngone ZQSCommunication"), "");
    EXPECT_TRUE(user->m_notify());
    EXPECT_TRUE(contact().hasMessages());
}

TEST_F(Talk, LettersUncoveredWhileLeavingStayUnread) {
    change(nullptr);
    open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1003));
    // The question whether to leave covers the conversation, so the letter that follows is not
    // seen. Saying yes takes the question away and logs out, and the view below must not count the
    // letter as read in between, or it would not be new at the next logon.
    ZQVModalManager::manager()->modalShow("ZQVModalExit", {}, true);
    house.run(1);
    notify("write 1003 unseen");
    house.run(1);
    ASSERT_EQ(house.steps("tap ZQVModalExit/yesButton"), "");
    ASSERT_TRUE(house.until([] { return !session().isOpen(); }));
    ASSERT_TRUE(session().logonVelmaro("boris", "secret"));
    EXPECT_TRUE(house.until([] { return contact().hasMessagesCt() == 1; }));
}

TEST_F(Talk, AGiftThatWasSeenIsNoNewsAgain) {
    change(nullptr);
    // The gift stands between two letters, and all three are seen in the open conversation.
    notify("write 1003 before; give 1003 gift 3");
    house.run(1);
    open<ZQSCommunication>("ZQSCommunication", ZQMUser::zqUser(1003));
    house.run(1);
    notify("write 1003 after");
    house.run(1);
    change("boris");
    const auto& talk = contact().m_historyUser[1003];
    // The history holds the two letters again after the logon. The gift may come later and by
    // another way, so the test goes on for a while before it checks that nothing is marked.
    ASSERT_TRUE(house.until([&] { return talk.size() == 2; }));
    house.run(2);
    EXPECT_FALSE(ZQMUser::zqUser(1003)->m_notify());
    EXPECT_FALSE(contact().hasGifts());
}

TEST_F(Talk, ContactsStandBesideAProfile) {
    notify("write 1003 hello");
    notify("write 1004 hello");
    ASSERT_TRUE(house.until([] { return contact().hasMessagesCt() == 2; }));
    auto* scene = open<ZQSUserInfo>("ZQSUserInfo", ZQMUser::zqUser(1003));
    // Opening the contacts beside the profile shows the conversation with 1003, so of the two
    // unread ones that of 1004 is left.
    scene->m_contacts->open(ZQMUser::zqUser(1003));
    house.run(1);
    EXPECT_EQ(scene->m_contacts->m_contacts->m_userCurrent->m_id(), 1003);
    EXPECT_EQ(contact().hasMessagesCt(), 1);
    // The contacts are closed but still know 1003 as the last one chosen. A new letter from him
    // must count as unread all the same.
    scene->m_contacts->close();
    notify("write 1003 again");
    EXPECT_TRUE(house.until([] { return contact().hasMessagesCt() == 2; })) << "nobody has seen it";
}

TEST_F(Talk, ContactsStandBesideTheOwnProfileOnceThereAreAny) {
    // Wide enough for the contacts to stand beside the profile. What hides them at first is that
    // there are none, and the first letter brings them up.
    engine::deviceInfo().width = 1920;
    engine::deviceInfo().height = 1080;
    house.run(0.1);
    auto* scene = open<ZQSUserInfo>("ZQSProfileMy");
    EXPECT_FALSE(scene->m_contacts->object().active());
    notify("write 1003 hello");
    EXPECT_TRUE(house.until([&] { return scene->m_contacts->object().active(); }));
    house.run(1);
    const auto* writer = scene->m_contacts->m_contacts->m_users.find(1003);
    ASSERT_TRUE(writer && *writer);
    EXPECT_FALSE((*writer)->needTurnOnNotification) << "what he wrote is there to read";
}

TEST_F(Talk, ALetterToSupportGoesOutInTheNameOfItsWriterOnly) {
    std::vector<int> writers;
    // Notes under whose name each letter comes in, with 0 for one that comes without a session,
    // and refuses it. So the test can check both the writer and what a failure does.
    house.server().onScript("/support/problem.php", [&](localserver::Call& call) {
        writers.push_back(call.session ? call.session->user : 0);
        call.error = 1;
    });
    const int anna = session().id();
    // The answer about the log is held back, and the letter waits for it. That gives the time to
    // change the player before the letter itself goes out.
    notify("late 2000 path=/support/log.php times=1");
    SupportLetter::own().m_text = "a letter";
    SupportLetter::own().send(nullptr);
    change(nullptr);
    // Boris is logged on and the letter is still waiting. Sent now, it would have borne his name,
    // so it goes out only after Anna is back.
    EXPECT_TRUE(writers.empty());
    change("anna");
    EXPECT_THAT(writers, testing::ElementsAre(anna));
    EXPECT_EQ(SupportLetter::own().m_text, "a letter");

    // The letter fails. A player who is typing something else by now is told only afterwards, over the screen that is
    // open then.
    auto* modals = ZQVModalManager::manager();
    ASSERT_TRUE(house.until([&] { return modals->isModal("ZQVModalError"); }));
    modals->modalHideAll();
    auto* line = open<ZQSCommunication>("ZQSCommunication")->m_chatView->m_input.get();
    line->beginEditing();
    // The text is still there after the failure, so it can be sent again. The request is refused a
    // second time, but as long as the player is typing no modal appears. The message comes as soon
    // as the focus is gone.
    SupportLetter::own().send(nullptr);
    house.run(3);
    EXPECT_EQ(writers.size(), 2u);
    EXPECT_TRUE(line->editing());
    EXPECT_EQ(modals->modalCount(), 0);
    engine::input().focus(nullptr);
    EXPECT_EQ(house.steps("wait ZQSError"), "");
}

TEST_F(Talk, SupportReadsWhatWasWrittenAndFindsTheLog) {
    std::vector<std::string> letters;
    house.server().onScript("/support/log.php",
                            [](localserver::Call& call) { localserver::put(call.answer, "guid", "log5"); });
    house.server().onScript("/support/problem.php", [&](localserver::Call& call) {
        letters.push_back(localserver::wire::unescape(localserver::textOf(call.data.first_child())));
    });
    auto* form = open<ZQSCommunication>("ZQSCommunication", std::string("bugreport"))->m_reportView.get();
    // The first round has no player and makes a plain problem, the second makes a complaint about
    // 1003. The same form writes both, so the second also shows that the first has left nothing
    // behind.
    for (const auto& about : {std::shared_ptr<ZQMUser>(), ZQMUser::zqUser(1003)}) {
        form->complaint(about);
        form->m_description->setText("100% + 5");
        form->m_email->setText("anna@home");
        form->send();
        // The player goes on writing before the first letter has left. It must go out with the
        // text it had when it was sent, and the new words stay for the next one.
        form->m_description->setText("And");  // the next letter
        form->onEdit();
        house.run(3);
        EXPECT_EQ(SupportLetter::own().m_text, "And");
        form->close();
    }
    // The percent sign and the plus have a meaning of their own in an escaped text. They have to
    // arrive as they were written.
    EXPECT_THAT(letters,
                testing::ElementsAre(R"(<problem email="anna@home" log="log5" message="100% + 5"/>)",
                                     R"(<complaint uid="1003" email="anna@home" log="log5" message="100% + 5"/>)"));
}

TEST_F(Talk, OnAComputerTypingGoesOnWithTheLetterToSupport) {
    engine::deviceInfo().kind = engine::DeviceInfo::Kind::Desktop;
    SupportLetter::own().m_text = "The wheel";
    const auto* form = open<ZQSCommunication>("ZQSCommunication", std::string("bugreport"))->m_reportView.get();
    // The words follow those that are there already, so the edit has begun without a press and
    // with the cursor at the end.
    engine::input().text(" stops");
    house.frame();
    EXPECT_EQ(form->m_description->text(), "The wheel stops");
}

TEST_F(Talk, AComplaintStaysOneUntilItIsSent) {
    engine::deviceInfo().width = 2048;  // where "Done" takes the place of "Send"
    engine::deviceInfo().height = 1152;
    house.run(0.1);
    // The player to complain about is set before the screen opens, and this alone makes it begin
    // with a complaint.
    contact().m_userComplaint = ZQMUser::zqUser(1003);
    auto* form = open<ZQSCommunication>("ZQSCommunication")->m_reportView.get();
    // Five characters are not enough for a letter, six are.
    form->m_description->setText("short");
    EXPECT_FALSE(form->m_send->interactable());
    form->m_description->setText("longer");
    EXPECT_TRUE(form->m_send->interactable());
    form->m_description->select();
    engine::input().key(engine::Key::Tab, true);
    house.run(0.1);
    EXPECT_TRUE(form->m_email->editing());
    notify("error 1 path=/support times=1");
    form->send();
    // The button is off while the letter is on its way, so that it isn't sent twice.
    EXPECT_FALSE(form->m_send->interactable());
    ASSERT_TRUE(house.until([&] { return form->m_after->active(); }));
    // Closing the notice after a failure must keep the text, and the form must still be about the
    // player. Else the second try would go out as a plain report.
    form->close();
    EXPECT_EQ(form->m_description->text(), "longer");
    EXPECT_TRUE(form->m_complaintIcon->active());
    ASSERT_EQ(house.steps("tap ZQSError/closeButton\ngone ZQSError\ntap ReportForm/send"), "");
    house.frame();
    // The place of the button is noted before the notice covers it, as a press in haste hits the
    // same spot.
    const engine::Vec2 send = form->m_send->transform().bounds().center();
    form->m_description->setText("longer, and more");
    ASSERT_TRUE(house.until([&] { return form->m_after->active(); }));
    house.run(0.6);
    engine::input().press(0, send);
    engine::input().release(0, send);
    house.frame();
    EXPECT_TRUE(form->m_after->active()) << "a second press doesn't close what tells that it was sent";
    // Sent was "longer", and meanwhile the text has grown to "longer, and more". Closing takes
    // away the part that was sent and leaves the rest as the beginning of a new letter, which is a
    // plain report again.
    form->close();
    EXPECT_EQ(form->m_description->text(), ", and more") << "which was not sent";
    EXPECT_TRUE(form->m_reportIcon->active());

    // The letter is sent though its form has gone, and the next player doesn't find what this one has written.
    form->m_description->setText("a letter");
    form->m_email->setText("anna@home");
    form->send();
    ZQApplication::app()->navigator()->sceneBack(false);
    house.run(2);
    const std::string report = "bugreport";
    form = open<ZQSCommunication>("ZQSCommunication", report)->m_reportView.get();
    // The text has gone with the letter, but the address stays for the next one by the same
    // player.
    EXPECT_EQ(form->m_description->text(), "");
    EXPECT_EQ(form->m_email->text(), "anna@home") << "whoever reads the next one could not answer";
    form->m_description->setText("a secret");
    // Another player logs on at the same device. Both the unsent text and the address belong to
    // the one before and must not be shown to him.
    session().shutdown();
    ASSERT_TRUE(house.until([] { return !session().isOpen(); }));
    ASSERT_TRUE(session().registrationVelmaro("boris", "secret", "Boris"));
    ASSERT_TRUE(house.until([] { return session().isValid(); }));
    house.run(2);
    form = open<ZQSCommunication>("ZQSCommunication", report)->m_reportView.get();
    EXPECT_EQ(form->m_description->text() + form->m_email->text(), "");
}

}  // namespace
