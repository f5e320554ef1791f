/*
 * Exercises a lobby room's chat from both ends: the client through its chat object, and a second
 * player, boris, whose raw requests go to the local server. Room events reach a witness that
 * records them, and the tests run the house until the expected record is there. The fixture brings
 * both players into the room first. Later tests drop the connection or delay, swallow or refuse
 * single answers, and check that messages are neither lost nor repeated.
 */
#include "social/chat/ZQChat.h"

#include "core/ZQCommon.h"
#include "localserver/Server.h"
#include "models/ZQMUser.h"
#include "social/chat/ZQChatMessage.h"
#include "tests/localserver/Visitor.h"
#include "tests/support/Online.h"

namespace {

using Message = ZQChatMessage;
using testing::ElementsAre;

/// The lobby's chat room, with another player in it.
struct ChatRoom : Player {
    // Boris enters first, so the client learns of him from the room's list and no arrival is
    // recorded. The witness signs up before the client enters, which is why the first entry in its
    // other events is the entering itself.
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        boris.openSocket();
        boris.enroll("boris");
        boris.ask("cmd_cts", "/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", boris.user));
        ASSERT_TRUE(chat->open("1", ""));
        witness.eventSign(chat->eventName(), &Witness::hear);
        ASSERT_TRUE(chat->enter());
        ASSERT_TRUE(house.until([this] { return chat->isEnter(); }));
    }
    // The text is encoded because it stands inside an XML attribute, where the quotes and angle
    // brackets of an invitation would otherwise break the request.
    void says(const std::string& text) {
        boris.ask("cmd_cts", "/chat/room_message",
                  fmt::format(R"(<message room_id="1" user_from_id="{}" text="{}"/>)", boris.user,
                              ZQCommon::urlEncode(text)));
    }
    // Compares the latest text alone, so it suits a message that nothing else follows.
    bool hears(const std::string& text) {
        return house.until([&] { return !witness.texts.empty() && witness.texts.back() == text; });
    }

    struct Witness : ZQObject {
        // Room messages are kept by their text and other events by their code, so a test can check
        // the two orders separately. The last message is held as a shared pointer and stays
        // readable after the event.
        void hear(ZQEvent& e) {
            last = e.m_data.share<Message>();
            (last->m_type == Message::typeRoomMessage ? texts : others)
                .push_back(last->m_type == Message::typeRoomMessage ? last->m_text : Message::typeToCode(last->m_type));
        }
        std::vector<std::string> texts, others;
        std::shared_ptr<Message> last;
    };

    Visitor boris{house.server()};
    std::shared_ptr<ZQChat> chat = ZQChat::zqChat();
    Witness witness;
};

TEST_F(ChatRoom, CarriesWhatIsSaid) {
    EXPECT_TRUE(chat->user(boris.user));
    EXPECT_TRUE(chat->user(session().id()));
    EXPECT_FALSE(chat->info()) << "known already";
    EXPECT_FALSE(chat->open("2", ""));
    // The language mark in front is taken off before the text is shown: "_lang=en_hello" is heard
    // as "hello".
    says("_lang=en_hello");
    EXPECT_TRUE(hears("hello"));
    EXPECT_EQ(witness.last->m_sender->m_id(), boris.user);
    // The prefix has 8 characters and the filler 760, which makes 768. The x added when sending is
    // the 769th and gets cut off. The percent and plus signs must come through the encoding
    // unchanged.
    const std::string longest = "20%20 + " + std::string(760, 'x');
    ASSERT_TRUE(chat->send(Message::zqMessage("1", Message::typeRoomMessage, "", longest + "x")));
    EXPECT_TRUE(hears(longest));
    EXPECT_FALSE(chat->send(Message::zqMessage("1", Message::typeUserMessage, "", "no screen sends one")));

    // An invitation is turned into a path made of handle, room and id, here
    // "/roulette_europe/1/1007". The same markup behind a language mark stays plain text and gives
    // no such link.
    const std::string invitation =
        R"(<data><invite handle="roulette_europe" room="1" id="1007" count="3" bet="250000"/></data>)";
    says(invitation);
    ASSERT_TRUE(house.until([this] { return witness.last->m_path.has_value(); }));
    EXPECT_EQ(witness.last->m_path, "/roulette_europe/1/1007");
    EXPECT_THAT(witness.last->m_text, testing::HasSubstr("2500"));
    says("_lang=en_" + invitation);
    EXPECT_TRUE(hears(invitation)) << "typed by a player";

    // Neither an ignored player nor an unknown sender may be heard. Boris's leaving is sent after
    // both messages, so once it has arrived, the last text still being the invitation shows that
    // they were passed over.
    ZQMUser::zqUser(boris.user)->m_ignore(true);
    says("psst");
    house.server().control(R"(push /chat/room_message <message room_id="1" user_from_id="77" text="from nobody"/>)");
    boris.ask("cmd_cts", "/chat/user_del", fmt::format(R"(<room id="1" user_id="{}"/>)", boris.user));
    ASSERT_TRUE(house.until([this] { return !chat->user(boris.user); }));
    EXPECT_EQ(witness.texts.back(), invitation);
    EXPECT_THAT(witness.others, ElementsAre("chat.enter", "chat.user.del"));
}

TEST_F(ChatRoom, GoesOnAfterABreak) {
    house.server().control(fmt::format("drop user={}", session().id()));
    // Settles the drop before the late player enters, so the client misses that arrival and has to
    // find the player in the list it gets after reconnecting.
    house.server().poll();
    Visitor late(house.server());
    late.openSocket();
    late.enroll("late");
    late.ask("cmd_cts", "/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", late.user));
    ASSERT_TRUE(house.until([&] { return chat->user(late.user) != nullptr; }, 30));
    says("again");
    EXPECT_TRUE(hears("again"));

    // A list that can't be read leaves the known one alone.
    house.server().control("error 7 path=/chat/room_info times=1");
    ZQApplication::app()->eventSend("/event/session/reconnect");
    // The event alone isn't enough: the flag must be down too, so that the refused request is over
    // when the user is checked.
    ASSERT_TRUE(house.until([this] { return witness.others.back() == "chat.info" && !chat->m_infoRun; }));
    EXPECT_TRUE(chat->user(boris.user));

    // A request to enter that was never answered is made again after a lost connection.
    const auto second = ZQChat::chat("1", "");
    house.server().control("silent path=/chat/user_add times=1");
    ASSERT_TRUE(second->enter());
    house.run(1);
    house.server().control(fmt::format("drop user={}", session().id()));
    EXPECT_TRUE(house.until([&] { return second->isEnter(); }, 30));
    EXPECT_FALSE(second->m_history.empty()) << "what the room has said before";

    // A player who enters again also gets the messages from before the answer, even their own.
    ASSERT_TRUE(chat->send(Message::zqMessage("1", Message::typeRoomMessage, "", "on its way")));
    chat->close();
    ASSERT_TRUE(chat->open("1", "") && chat->enter());
    house.server().control("late 2000 path=/chat/user_add times=1");
    house.run(1);
    says("early");
    Visitor newcomer(house.server());
    newcomer.openSocket();
    newcomer.enroll("newcomer");
    newcomer.ask("cmd_cts", "/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", newcomer.user));
    house.run(0.5);
    // About 1.5 of the 2 seconds of delay have passed, so the player isn't in the room yet. The
    // wait for "early" then lasts until the answer comes.
    ASSERT_FALSE(chat->isEnter());
    ASSERT_TRUE(hears("early"));
    EXPECT_EQ(witness.texts[witness.texts.size() - 2], "on its way");
    EXPECT_TRUE(chat->user(newcomer.user)) << "who came meanwhile is heard from then on";

    // If the chat closes before the answer, as a table's chat does with each of its views, the room's next chat gets
    // them.
    chat->close();
    ASSERT_TRUE(chat->open("1", "") && chat->enter());
    house.server().control("late 2000 path=/chat/user_add times=1");
    house.run(1);
    says("unheard");
    // With the second before it, this makes about 1.6 seconds, still short of the 2 second delay.
    // The chat therefore closes with "unheard" not yet delivered.
    house.run(0.6);
    ASSERT_FALSE(chat->isEnter());
    chat->close();
    ASSERT_TRUE(chat->open("1", "") && chat->enter());
    EXPECT_TRUE(hears("unheard"));

    // When the server closes the room, the player is no longer in it, but the chat object stays
    // open.
    house.server().control("room_close 1");
    ASSERT_TRUE(house.until([this] { return !chat->isEnter(); }));
    EXPECT_TRUE(chat->isOpen());
}

TEST_F(ChatRoom, ANewcomerGetsTheLastMessagesOnce) {
    says("heard");
    ASSERT_TRUE(hears("heard"));
    house.server().control(fmt::format("drop user={}", session().id()));
    house.server().poll();
    // Said while the client is cut off, and boris leaves right after. The message must still
    // arrive with its sender, though he is no longer in the room's list.
    says("meanwhile");
    boris.ask("cmd_cts", "/chat/user_del", fmt::format(R"(<room id="1" user_id="{}"/>)", boris.user));
    ASSERT_TRUE(house.until([this] { return witness.texts.size() > 1; }, 30));
    EXPECT_FALSE(witness.last->m_old) << "his line was lost";
    EXPECT_EQ(witness.last->m_sender->m_id(), boris.user) << "who has left since";
    // Leaves time for a repeat to show up before the exact list is compared.
    house.run(1);
    EXPECT_THAT(witness.texts, ElementsAre("heard", "meanwhile"));

    // The next player on this device gets all the messages, marked as old.
    chat->close();
    ZQChat::historyClear();
    ASSERT_TRUE(chat->open("1", "") && chat->enter());
    // Two texts are recorded from before. Clearing the history forgets that they were heard, so
    // both come again and make four.
    ASSERT_TRUE(house.until([this] { return witness.texts.size() == 4; }));
    EXPECT_TRUE(witness.last->m_old);
    EXPECT_NE(witness.last->m_date, "");
}

TEST(ChatMessage, IsWrittenForSupport) {
    Message message;
    message.m_room = "1";
    message.m_type = Message::typeRoomGift;
    message.m_gift = 5;
    message.m_path = "";
    EXPECT_EQ(message.toXmlHistory(),
              "<chat_history_message room=\"1\" code=\"chat.user.room.gift\" guid=\"\" tick=\"0\" time=\"\" "
              "sender=\"0\" receiver=\"0\" text=\"\" gift=\"5\" path=\"\" />");
    // Numbers outside the known types share one fallback code; joining the two results checks both
    // at once.
    EXPECT_EQ(Message::typeToCode(13) + Message::typeToCode(-1), "chat.unknownchat.unknown");
}

}  // namespace
