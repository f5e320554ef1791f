/*
 * Runs the client's contacts against the local server, with boris as a second player who sends raw
 * requests. The client's changes go out through the contact object; answers and pushes come back
 * as events for the witness and also alter the shared user object of boris. Tests act, run the
 * house until a record or that object shows the result, and then check relations, histories or
 * marks. Several get in the way on purpose by delaying or refusing answers, dropping the
 * connection, or reopening the contacts for nobody and then for the player again.
 */
#include "social/chat/ZQContact.h"

#include "core/ZQCommon.h"
#include "localserver/People.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserGift.h"
#include "models/ZQMUserStat.h"
#include "social/chat/ZQContactMessage.h"
#include "tests/localserver/Visitor.h"
#include "tests/support/Online.h"

namespace {

using Message = ZQContactMessage;

/// The player's contacts, and another player on the server.
struct Contacts : Player {
    // The first list of contacts must be in before boris appears, or it could mix with what a test
    // does. His user object can be fetched once enrolling has given him an id. The witness signs
    // up last, so its records start empty of the events of setting up.
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Player::SetUp());
        ASSERT_TRUE(house.until([this] { return contact().m_info; }));
        boris.openSocket();
        boris.enroll("boris");
        obtain();
        other = ZQMUser::zqUser(boris.user);
        Witness::sign(witness);
    }
    static ZQContact& contact() { return *ZQApplication::app()->contact(); }
    pugi::xml_node obtain() { return ask("/contact/obtain"); }
    // The extra text is pasted into the contact element as further attributes, so values in it
    // must already be fit for XML.
    pugi::xml_node ask(const std::string& path, const std::string& more = {}) {
        return boris.ask("cmd_cts", path, fmt::format(R"(<contact id="{}" {}/>)", boris.user, more));
    }
    void writes(const std::string& text) {
        ask("/contact/send",
            fmt::format(R"(user="{}" message="{}" context="")", session().id(), ZQCommon::urlEncode(text)));
    }
    // The result tells whether the client took the message, not whether the server agreed: a
    // request that the server is set to refuse still returns true here. Tests therefore wait for
    // the relation to change. The relation is set afterwards because the factory call doesn't take
    // one.
    bool send(std::int32_t type, std::int32_t relation = 0, const std::string& text = {}) {
        const auto message = Message::message("", type, "", other, text, "");
        message->m_relation = relation;
        return contact().send(message);
    }

    /// Records the types of all events, and the texts of messages.
    struct Witness : ZQObject {
        static void sign(Witness& witness) { witness.eventSign(ZQContact::eventName(), &Witness::hear); }
        // Gifts, awards and changes of relation leave a type but no text, so waiting on the texts
        // isn't disturbed by them.
        void hear(ZQEvent& e) {
            const auto* message = e.m_data.as<Message>();
            types.push_back(message->m_type);
            if (message->m_type == Message::typeUserMessage) texts.push_back(message->m_text);
        }
        std::vector<std::int32_t> types;
        std::vector<std::string> texts;
    };

    Visitor boris{house.server()};
    std::shared_ptr<ZQMUser> other;
    Witness witness;
};

using testing::ElementsAre;

TEST_F(Contacts, AreMadeChangedAndDeleted) {
    ASSERT_TRUE(send(Message::typeUserContactAdd, ZQContact::relationFriend));
    ASSERT_TRUE(house.until([this] { return other->isFriend(); }));
    EXPECT_TRUE(other->m_online());
    ASSERT_TRUE(send(Message::typeUserContactChange, ZQContact::relationEnemy));
    ASSERT_TRUE(house.until([this] { return other->isEnemy(); }));
    ASSERT_TRUE(send(Message::typeUserContactDel, ZQContact::relationEnemy));
    ASSERT_TRUE(house.until([this] { return other->isNobody(); }));
    EXPECT_FALSE(contact().user(boris.user));
    // Announces the same removal a second time, when the contact is already gone. The client has
    // to cope with that, and the steps below start from there.
    house.server().push(house.server().sessions(), "/contact/del", [this](pugi::xml_node again) {
        again.append_child("contact").append_attribute("user") = boris.user;
    });

    // A list of contacts that was made before Boris was added or removed may arrive after that.
    const auto asksSlowly = [this] {
        house.server().control("late 2000 path=/contact/obtain times=1");
        ZQApplication::app()->eventSend("/event/session/reconnect");
        house.run(1);
    };
    asksSlowly();
    // The delayed list doesn't have boris in it, while his letter makes him a neutral contact. The
    // info flag being down proves that the list is still to come; once it has come, he must still
    // be known.
    writes("hello");
    ASSERT_TRUE(house.until([this] { return other->isNeutral(); }));
    EXPECT_FALSE(contact().m_info);
    ASSERT_TRUE(house.until([] { return contact().m_info; }));
    EXPECT_TRUE(contact().user(boris.user));
    // The opposite case: the list still names boris, who is removed before it arrives. It must not
    // bring him back.
    asksSlowly();
    ASSERT_TRUE(send(Message::typeUserContactDel, ZQContact::relationNeutral));
    ASSERT_TRUE(house.until([] { return contact().m_info; }));
    EXPECT_FALSE(contact().user(boris.user));
    EXPECT_TRUE(other->isNobody());
}

TEST_F(Contacts, RemovingAndAddingAtOnceKeepsTheMessages) {
    ASSERT_TRUE(send(Message::typeUserContactAdd, ZQContact::relationNeutral));
    ASSERT_TRUE(house.until([this] { return other->isNeutral(); }));
    // The removal isn't waited for, so the change to friend is sent while it is still open. The
    // later request has to win, and his letters must still be heard.
    ASSERT_TRUE(send(Message::typeUserContactDel, ZQContact::relationNeutral));
    ASSERT_TRUE(send(Message::typeUserContactChange, ZQContact::relationFriend));
    EXPECT_TRUE(house.until([this] { return other->isFriend(); }));
    writes("hello");
    EXPECT_TRUE(house.until([this] { return !witness.texts.empty(); }));
}

TEST_F(Contacts, AFriendWhoIsWrittenToAtOnceStaysOne) {
    // Refuses just the first addition, the one as enemy. If the client went on counting it, the
    // neutral addition after it would not take effect.
    house.server().control("error 2 path=/contact/add times=1");
    ASSERT_TRUE(send(Message::typeUserContactAdd, ZQContact::relationEnemy));
    house.run(1);
    ASSERT_TRUE(send(Message::typeUserContactAdd, ZQContact::relationNeutral));
    house.run(1);
    EXPECT_TRUE(other->isNeutral()) << "the refused request counts no more";
    ASSERT_TRUE(send(Message::typeUserContactDel, ZQContact::relationNeutral));
    house.run(1);
    // Writing to somebody adds them as neutral. Sent right behind an addition as friend, that must
    // not lower the relation, although the first request is still unanswered.
    ASSERT_TRUE(send(Message::typeUserContactAdd, ZQContact::relationFriend));
    ASSERT_TRUE(send(Message::typeUserContactAdd, ZQContact::relationNeutral));
    house.run(1);
    EXPECT_TRUE(other->isFriend());
    ASSERT_TRUE(send(Message::typeUserContactDel, ZQContact::relationFriend));
    house.run(1);
    // After a removal the earlier wish for a friend is spent, so the same neutral addition now
    // does make him neutral.
    ASSERT_TRUE(send(Message::typeUserContactAdd, ZQContact::relationNeutral));
    house.run(1);
    EXPECT_TRUE(other->isNeutral());
}

TEST_F(Contacts, AFriendRemovedElsewhereIsGoneAfterABreak) {
    ASSERT_TRUE(send(Message::typeUserContactAdd, ZQContact::relationFriend));
    ASSERT_TRUE(house.until([this] { return other->isFriend(); }));
    // Replaces the server's answer with a list that holds the player's own id and nobody else.
    // After the drop the client asks again and has to remove boris, whom the new list lacks.
    house.server().on("/contact/obtain", [](localserver::Call& call) {
        localserver::put(call.answer.append_child("contact"), "id", call.session->user);
    });
    house.server().control("drop");
    EXPECT_TRUE(house.until([this] { return other->isNobody(); }));
}

TEST_F(Contacts, WriteToEachOther) {
    writes("_lang=en_hello");
    ASSERT_TRUE(house.until([] { return contact().hasMessages(); }));
    EXPECT_TRUE(other->m_notify());
    EXPECT_TRUE(other->isNeutral()) << "a stranger who writes is known from then on";
    EXPECT_EQ(contact().m_lastMessageFrom, other);
    // One character over the limit: 769 are sent and 768 reach boris.
    ASSERT_TRUE(send(Message::typeUserMessage, 0, std::string(769, 'x')));
    ASSERT_TRUE(house.until([this] { return witness.texts.size() == 2; }));
    boris.pushed("/contact/message");  // Boris's own message
    const auto came = boris.pushed("/contact/message").child("contact");
    EXPECT_EQ(std::string(came.attribute("message").value()).size(), 768u);
    EXPECT_EQ(witness.texts[0], "hello");
    // The player's own answer doesn't change who wrote last.
    EXPECT_EQ(contact().m_lastMessageFrom, other);

    // Texts that start with one of these marks and go on after it are signals and are not shown.
    // The bare mark is an ordinary text, and its being the third one recorded proves that the two
    // signals left nothing.
    for (const char* signal : {"camera_detect::x", "video_session::x"}) writes(signal);
    writes("camera_detect::");
    ASSERT_TRUE(house.until([this] { return witness.texts.size() == 3; }));
    EXPECT_EQ(witness.texts[2], "camera_detect::");

    for (int i = 0; i < 60; ++i) send(Message::typeUserMessage, 0, fmt::format("{} + 20%20", i));
    ASSERT_TRUE(house.until([this] { return witness.texts.back() == "59 + 20%20"; }));
    writes("59 again");
    ASSERT_TRUE(house.until([this] { return witness.texts.back() == "59 again"; }));
    // The talk keeps the latest 50 texts. "59 again" is one of them, and the 49 before it are the
    // numbers 11 to 59, so the oldest left is 11.
    const auto& talk = contact().m_historyUser[boris.user];
    EXPECT_EQ(talk.size(), 50u);
    EXPECT_EQ(talk.front()->m_text, "11 + 20%20") << "answers, comings and goings take no room";
    // Boris has written several times, yet the count is 1. Receiving hands out his latest letter
    // and clears the mark.
    EXPECT_EQ(contact().hasMessagesCt(), 1);
    EXPECT_EQ(contact().receive(other)->m_text, "59 again");
    EXPECT_FALSE(contact().hasMessages());
}

TEST_F(Contacts, LettersArriveAfterALostConnection) {
    ASSERT_TRUE(send(Message::typeUserContactAdd, ZQContact::relationFriend));
    ASSERT_TRUE(house.until([this] { return other->isFriend(); }));
    // The letter is written while the client is cut off, so it can come only after the reconnect,
    // hence the long limit. The 3 seconds after it give a second copy time to show up.
    house.server().control(fmt::format("drop user={}", session().id()));
    house.server().poll();
    writes("are you there?");
    EXPECT_TRUE(house.until([this] { return !witness.texts.empty(); }, 30));
    house.run(3);
    EXPECT_THAT(witness.texts, ElementsAre("are you there?"));
    EXPECT_TRUE(other->isFriend());

    // A message that was on its way when the client fell asleep is sent again. One that the client has received isn't.
    writes("heard");
    ASSERT_TRUE(house.until([this] { return witness.texts.size() == 2; }));
    writes("unheard");
    // Lets the server send the letter before the client sleeps, so that it is under way and not
    // merely waiting on the server.
    house.server().poll();
    ZQApplication::app()->sleep();
    house.run(1);
    ZQApplication::app()->wake();
    house.until([this] { return witness.texts.back() == "unheard"; }, 30);
    house.run(3);
    EXPECT_THAT(witness.texts, ElementsAre("are you there?", "heard", "unheard"));

    // A list that can't be read leaves the known one alone.
    house.server().control("error 7 path=/contact/obtain times=1");
    ZQApplication::app()->eventSend("/event/session/reconnect");
    // Clears older records so that the next event stands alone. A refused list still ends in an
    // info event, which tells the test that the attempt is over.
    witness.types.clear();
    ASSERT_TRUE(house.until([this] { return !witness.types.empty(); }));
    EXPECT_THAT(witness.types, ElementsAre(Message::typeInfo));
    EXPECT_TRUE(contact().user(boris.user));
}

TEST_F(Contacts, LettersComeAfterARefusedLogon) {
    for (const char* path : {"/contact/online", "/contact/obtain"}) {
        SCOPED_TRACE(path);
        contact().reopen(0, false);
        // Without this, the letter from the first round would satisfy the wait in the second.
        witness.texts.clear();
        // Each of the two requests is refused once while the contacts open. The info flag rising
        // afterwards shows that the client didn't stop at the refusal.
        house.server().control(fmt::format("error 7 path={} times=1", path));
        contact().reopen(session().id(), true);
        EXPECT_TRUE(house.until([] { return contact().m_info; }));
        writes("hello");
        EXPECT_TRUE(house.until([this] { return !witness.texts.empty(); }));
    }
}

TEST_F(Contacts, HidesLettersOfIgnoredPlayers) {
    // Players can't ignore themselves.
    EXPECT_FALSE(contact().send(Message::message("", Message::typeUserIgnoreAdd, "", ZQMUser::zqMe(), "", "")));
    ASSERT_TRUE(send(Message::typeUserIgnoreAdd));
    ASSERT_TRUE(send(Message::typeUserIgnoreDel));
    // No frame runs between the two sends and this check, so the events are raised at once,
    // without waiting for the server. Ignoring a stranger first makes him a contact, and forgiving
    // takes that contact away first.
    EXPECT_THAT(witness.types, ElementsAre(Message::typeUserContactAdd, Message::typeUserIgnoreAdd,
                                           Message::typeUserContactDel, Message::typeUserIgnoreDel));
    ASSERT_TRUE(send(Message::typeUserIgnoreAdd));
    writes("psst");
    house.run(2);
    EXPECT_THAT(witness.texts, testing::IsEmpty());
    // A second ignored player shows below that forgiving one leaves the other on the list.
    const auto third = ZQMUser::zqUser(1003);
    ASSERT_TRUE(contact().send(Message::message("", Message::typeUserIgnoreAdd, "", third, "", "")));

    // The device keeps a list of ignored players for each account. The next account doesn't see who wrote last, either.
    contact().m_lastMessageFrom = other;
    contact().reopen(0, false);
    EXPECT_FALSE(other->m_ignore());
    EXPECT_EQ(ZQMUser::zqMe()->m_relation(), ZQMUser::relationNobody);
    EXPECT_FALSE(contact().m_lastMessageFrom);
    contact().reopen(session().id(), true);
    ASSERT_TRUE(house.until([] { return contact().m_info; }));
    EXPECT_TRUE(other->m_ignore() && third->m_ignore());
    ASSERT_TRUE(send(Message::typeUserIgnoreDel));
    EXPECT_EQ(witness.types.back(), Message::typeUserIgnoreDel);
    writes("psst");
    EXPECT_TRUE(house.until([this] { return !witness.texts.empty(); }));
    // Opening once more reads the list back after the change, which proves that the forgiving was
    // stored and not just applied in memory.
    contact().reopen(0, false);
    contact().reopen(session().id(), true);
    ASSERT_TRUE(house.until([] { return contact().m_info; }));
    EXPECT_TRUE(!other->m_ignore() && third->m_ignore()) << "who was forgiven stays so";
}

TEST_F(Contacts, GiftsAreAnnouncedUntilTheyAreSeen) {
    house.server().control("give 1004 gift 3 note=hello");
    ASSERT_TRUE(house.until([] { return contact().hasGifts(); }));
    const auto message = contact().m_receiveGift.begin()->second;
    EXPECT_EQ(message->m_text, "hello");
    EXPECT_EQ(message->m_sender->m_id(), 1004);
    // Hands in the gift that was already announced; the count of gift events must stay at 1.
    contact().userGift(message->m_gift);
    EXPECT_EQ(std::ranges::count(witness.types, Message::typeUserGift), 1) << "the same gift again is no news";

    // A gift that comes while the first one is being confirmed keeps its mark. The first one's mark goes even if that
    // fails.
    house.server().control("late 3000 path=/promotion.php");
    contact().receiveGifts();
    // Stands for a second gift that arrives during the delayed confirmation. It is filed under key
    // 1, so when the first gift's id is erased, exactly this entry has to remain.
    contact().m_receiveGift[1] = message;
    house.server().control("clear");
    ASSERT_TRUE(house.until([&] { return !contact().m_receiveGift.contains(message->m_gift->m_id()); }));
    EXPECT_EQ(contact().m_receiveGift.size(), 1u);
}

TEST_F(Contacts, AStrangersMarkGoesWithThePlayerItWasFor) {
    const auto stranger = ZQMUser::zqUser(1003);
    house.server().control("give 1003 gift 3");
    // The mark sits on the shared user object, which outlives the session. Closing has to clear it
    // even for somebody who isn't a contact, or the next player on the device would see it.
    ASSERT_TRUE(house.until([&] { return stranger->m_notify(); }));
    session().shutdown();
    ASSERT_TRUE(house.until([] { return !session().isOpen(); }));
    EXPECT_FALSE(stranger->m_notify());
}

TEST_F(Contacts, MissedGiftsAreAnnouncedOnce) {
    const auto id = session().id();
    contact().send(Message::message("", Message::typeUserIgnoreAdd, "", ZQMUser::zqUser(1005), "", ""));
    contact().reopen(0, false);
    house.server().control("give 1004 gift 3");
    // Takes the sender off the first gift. Of the four things given while the contacts are closed,
    // this gift and the one from the ignored 1005 are passed over, which leaves 1004's gift and
    // 1003's award: two announcements.
    house.server().service<localserver::People>().find(id)->gifts.back().from = 0;
    house.server().control("give 1004 gift 3; give 1005 gift 3; give 1003 award 5");
    house.run(1);
    contact().reopen(id, true);
    ASSERT_TRUE(house.until([] { return contact().hasGifts() && contact().hasAwards(); }));
    const auto told = [this] {
        return std::count_if(witness.types.begin(), witness.types.end(), [](std::int32_t type) {
            return type == Message::typeUserGift || type == Message::typeUserAward;
        });
    };
    EXPECT_EQ(told(), 2);
    // Waking makes the client look for missed things again, and what was announced before must not
    // be announced twice.
    ZQApplication::app()->eventSend("/event/session/wake");
    house.run(3);
    EXPECT_EQ(told(), 2);

    // The latest gift stands below the earlier letters.
    contact().offline();
    ASSERT_TRUE(house.until([] { return !contact().m_online; }));
    writes("for you");
    house.server().control(fmt::format("give {} gift 3", boris.user));
    contact().online();
    const auto talk = [this] { return contact().m_historyUser[boris.user]; };
    ASSERT_TRUE(house.until([&] { return talk().size() == 2; }));
    EXPECT_EQ(talk().back()->m_type, Message::typeUserGift);
}

TEST_F(Contacts, WonGamesBringAwards) {
    const auto me = ZQMUser::zqMe();
    const auto stat = me->stat(54);
    // Sets the result of won games by hand: the flag marks the record as changed, and the event
    // makes the client look at which awards it has earned.
    stat->m_win = 10;
    stat->m_change = true;
    me->eventSend(me->eventStat(), me);
    EXPECT_TRUE(house.until([] { return contact().m_awards.contains("89") && contact().m_awards.contains("92"); }));
    EXPECT_FALSE(contact().m_awards.contains("90"));
    EXPECT_TRUE(house.until([&] { return me->m_awardCount() == 2; }));
    // Offering awards that are already held returns false, so nothing is claimed a second time.
    EXPECT_FALSE(contact().notifyAddAwards({"89", "92"})) << "claimed already";
}

TEST(ContactMessage, IsWrittenForSupport) {
    Message message;
    // Quotes and angle brackets would break the attribute, so the text is written percent-encoded,
    // with the quote as %22 and the brackets as %3C and %3E.
    message.m_text = "\"<a>\"";
    message.m_type = Message::typeUserMessage;
    EXPECT_EQ(message.toXmlHistory(),
              "<contact_history_message room=\"\" code=\"contact.message\" guid=\"\" tick=\"0\" time=\"\" "
              "relation=\"relation.nobody\" sender=\"0\" receiver=\"0\" text=\"%22%3Ca%3E%22\" />");
    EXPECT_EQ(Message::typeToCode(0) + Message::typeToCode(16), "contact.unknowncontact.unknown");
    EXPECT_EQ(Message::relationToCode(-1), "relation.unknown");
    EXPECT_STREQ(ZQContact::relationStr(1), "nobody");
    // A name that isn't recognised, here because of its capital letter, falls back to nobody
    // instead of failing.
    EXPECT_EQ(ZQContact::relationInt("Friend"), ZQContact::relationNobody);
}

}  // namespace
