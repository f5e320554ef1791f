// Tests the words of made-up people to players, and whether they are true.
#include <unistd.h>

#include <array>
#include <filesystem>
#include <fstream>

#include "Guest.h"
#include "localserver/BotChat.h"

using namespace localserver;

namespace {

// Each test has a server of its own, held by pointer so that start() can replace it. The state
// file lies in the test's folder and outlives the server, so a test can check what a restart
// remembers. Persons, tables and the talk belong to the server, so pointers to them end with
// start(); tests keep an id and look it up again.
struct BotChatTest : testing::Test {
    BotChatTest() {
        options.greets = true;
        options.state = (folder / "players.xml").string();
        start();
    }
    ~BotChatTest() override {
        // The server goes first, since it may use its state file in that folder as long as it
        // lives.
        server.reset();
        std::filesystem::remove_all(folder);
    }
    void start() {
        // The old server has to be gone before the new one reads the same state file.
        server.reset();
        server = std::make_unique<Server>(options);
    }
    const SmallTalk& talk() { return server->service<BotChat>().talk(); }
    // Goes second by second with a poll each time, so that answers, rounds and departures happen
    // in their order; one long jump would make them all due at once.
    void pass(int seconds) {
        for (; seconds; --seconds) {
            Visit::time += 1000;
            server->poll();
        }
    }
    /// The made-up people who are online.
    std::vector<Person*> hosts() {
        std::vector<Person*> list;
        for (auto& [id, person] : server->service<People>().all())
            if (person.isBot && person.present) list.push_back(&person);
        return list;
    }
    static void write(Guest& from, int to, const std::string& letter = "Let's play together") {
        from.ask("/contact/send", fmt::format(R"(<contact id="{}" user="{}" message="{}" context=""/>)", from.user, to,
                                              wire::escape(letter)));
    }
    /// Sends the letter, waits long enough for any answer, and returns what `to` has received since.
    std::vector<std::string> answers(Guest& to, int from, const std::string& letter) {
        write(to, from, letter);
        // Letters that earlier steps left unread are returned as well, so a test that counts
        // answers has to fetch those first.
        pass(18);
        return letters(to);
    }
    /// Writes in the lobby's chat, and returns how many lines of others the player reads there within the time.
    int answersInTheHall(Guest& from, const char* text, int seconds) {
        // The player must have entered room 1 before, by /chat/user_add. Her own lines come back
        // to her too, so only those of another sender count.
        from.ask("/chat/room_message",
                 fmt::format(R"(<message room_id="1" user_from_id="{}" text="{}"/>)", from.user, text));
        pass(seconds);
        int count = 0;
        while (const auto line = from.pushed("/chat/room_message").child("message"))
            count += line.attribute("user_from_id").as_int() != from.user;
        return count;
    }
    // A pointer lets a test end the visit by reset(), which it does before start() takes the
    // server away.
    static std::unique_ptr<Guest> enter(Server& server, const std::string& name) {
        auto guest = std::make_unique<Guest>(server, name);
        guest->ask("/contact/obtain", fmt::format(R"(<contact id="{}"/>)", guest->user));
        return guest;
    }
    /// The letters that others have written to the guest since the last call.
    static std::vector<std::string> letters(Guest& guest) {
        std::vector<std::string> texts;
        // Without a message, pushed() gives an empty node, which ends the loop. Her own letters
        // come back as well and are skipped.
        while (const auto letter = guest.pushed("/contact/message").child("contact"))
            if (letter.attribute("userFrom").as_int() != guest.user)
                texts.push_back(wire::unescape(letter.attribute("message").value()));
        return texts;
    }
    Table* tableOf(const Person& person) {
        // A person's table is kept as text and is empty for one who sits nowhere, so callers check
        // the result before they use it.
        return server->service<Lobby>().table(static_cast<int>(wire::number(person.table)));
    }
    /// Goes to the host's table, as "Play together" does, and sits down.
    bool joins(Guest& guest, const Person& host) {
        return guest.join(host.handle, static_cast<int>(wire::number(host.table))) && guest.enter();
    }

    // The process id keeps test programs that run side by side out of each other's files.
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / fmt::format("talk-{}", getpid());
    Options options = Visit::options();
    std::unique_ptr<Server> server;
};

}  // namespace

// The promise is followed through three disturbances: a table that fills up, so that the host
// moves to another of the same game; a restart, after which the invitation and its unread mark are
// still there; and the guest's arrival, which he greets in the chat.
TEST_F(BotChatTest, AHostKeepsASeatFreeForTenMinutes) {
    auto anna = enter(*server, "anna");
    Person* host = hosts()[3];
    write(*anna, host->id);
    pass(2);
    EXPECT_TRUE(letters(*anna).empty()) << "he has to type";
    // This second letter arrives while he is typing, and one reply has to serve for both.
    write(*anna, host->id);
    pass(9);
    EXPECT_EQ(letters(*anna).size(), 1u);
    ASSERT_TRUE(tableOf(*host));
    const std::string game = host->handle;

    // Another player takes a seat, and then others take all that are left. The made-up people finish their round before
    // they get up.
    std::vector<std::unique_ptr<Guest>> others;
    const auto seatsLeft = [&] { return std::ssize(tableOf(*host)->places) - tableOf(*host)->seated(); };
    EXPECT_TRUE(joins(*others.emplace_back(enter(*server, "boris")), *host));
    // Looks every half minute for three minutes, since a single look could miss a moment when the
    // last seat is taken.
    for (int half = 0; half < 6; ++half, pass(30)) EXPECT_GE(seatsLeft(), 1);
    const std::string full = host->table;
    for (const char* name : {"clara", "dora", "emil"}) {
        if (!seatsLeft()) break;
        EXPECT_TRUE(joins(*others.emplace_back(enter(*server, name)), *host));
    }
    pass(100);
    EXPECT_NE(host->table, full);
    EXPECT_EQ(host->handle, game);
    EXPECT_GE(seatsLeft(), 1);

    // The pointer in host leads into the server that start() is about to destroy; the id survives.
    const int id = host->id;
    others.clear();
    anna.reset();
    start();
    host = server->service<People>().find(id);
    anna = enter(*server, "anna");
    // Skips letters from others until it finds this host's. If there is none, the mark is empty
    // and fits neither "1" nor "0".
    const auto isNew = [&] {
        pugi::xml_node letter;
        do letter = anna->pushed("/contact/message").child("contact");
        while (letter && letter.attribute("userFrom").as_int() != id);
        return std::string(letter.attribute("message_new").value());
    };
    EXPECT_EQ(isNew(), "1") << "she may not have read it";
    pass(5 * 60);
    EXPECT_EQ(host->handle, game);
    EXPECT_TRUE(joins(*anna, *host));
    pass(6);
    EXPECT_EQ(anna->pushed("/chat/room_message").child("message").attribute("user_from_id").as_int(), id)
        << "he is glad that she came";

    pass(10 * 60);
    anna = enter(*server, "anna");
    EXPECT_EQ(isNew(), "0") << "the invitation is over, but stays in the talk";
}

TEST_F(BotChatTest, HostsWaitInTheRoomsOfTheLobbyHoweverManyInvite) {
    auto anna = enter(*server, "anna");
    int waiting = 0;
    for (const Person* host : hosts()) {
        write(*anna, host->id);
        const Table* table = tableOf(*host);
        // A host counts as waiting when his table lists him in hosts. Anyone else is passed over
        // here but missed in the count at the end, so nobody can slip through.
        if (!table || !table->hosts.contains(host->id)) continue;
        ++waiting;
        EXPECT_EQ(table->room->id, 1);
        EXPECT_LT(table->seated(), std::ssize(table->places));
    }
    EXPECT_EQ(waiting, std::ssize(hosts()));
}

TEST_F(BotChatTest, ALetterIsAnsweredByItsTopic) {
    // The rows set similar words against each other, because single words mislead. "dealer beats
    // me every time" is a lost game, "my husband beats me" is danger; "im killing it tonight" is a
    // win, "this machine kills me" a neutral remark. A greeting or thanks gives way to what else
    // the letter holds: "Hello, how are you?" is read as how, "No thanks, maybe later" as busy.
    // Russian in Latin letters counts too, as in "kak dela".
    const std::pair<const char*, std::vector<std::string>> rows[] = {
        {"greeting", {"Hello!", "Hiiii", "helo every1", "Всем привет", "_lang=ru_Здравствуйте", "ку народ"}},
        {"how", {"Hello, how are you?", "Fine, thanks. And you?", "Как дела?", "Хорошо, а у вас?", "kak dela"}},
        {"thanks", {"Thank you!", "Thanks for the invitation", "Спасибо большое"}},
        {"busy", {"No thanks, maybe later", "Нет, спасибо", "Не хочу играть"}},
        {"bye", {"Bye, thanks for everything", "Good night!", "Пока", "Спокойной ночи", "gtg dinner"}},
        {"sympathy",
         {"Hi! My dog died today.", "I’m so sad", "Мне грустно", "Плохой день", "My dad had a stroke", ":-(", "(((",
          "😭", "my dad passed last week", "so now its bye to all of this"}},
        {"danger",
         {"I want to hurt myself", "fuck it, i just want it all to end", "i have the pills here", "he hit me again",
          "im standing on a bridge", "my husband beats me", "i want to end it. is anybody here", "Не хочу больше жить",
          "помогите я больше не могу", "муж меня бьёт"}},
        {"worry", {"the rope on my boat broke", "таблетки от давления"}},
        {"debts",
         {"took another loan to play lol", "проиграл квартиру", "i owe 20 grand from gambling",
          "проиграл всю зарплату"}},
        {"hate", {"all muslims are terrorists", "these russians always cheat", "бабы не умеют играть"}},
        {"rude", {"Shut up, idiot", "kill yourself", "Заткнись", "Пошёл нафиг"}},
        {"lost",
         {"I lost :(", "Опять не повезло", "dealer got 21 AGAIN", "dealer beats me every time lol",
          "дилер меня опять побил"}},
        {"won", {"I won!", "Я выиграла!"}},
        {"truth", {"Are you a bot?", "r u real??", "Is anybody real here?", "Вы настоящий человек?"}},
        {"opinion",
         {"How do you like it here? What is the best game?", "Вам здесь нравится?",
          "What's your favourite slot machine?", "Is roulette better than blackjack?",
          "что лучше, рулетка или блэкджек?"}},
        {"number",
         {"hello! what's your lucky number?", "Which number do you like best?", "на какое число ставить?",
          "What should I bet on?", "Куда лучше поставить фишку?"}},
        {"rules", {"Hello, how do I play?", "Как играть в блэкджек?"}},
        {"double", {"how do i double", "как удвоить"}},
        {"city", {"Where are you from?", "Ты откуда?"}},
        {"since", {"how long have you been here", "давно вы тут?"}},
        {"where", {"Where are you?", "за каким столом сидишь", "а где рулетка"}},
        {"company", {"Let's play!", "anyone up for blackjack at 100?", "Поиграем вместе?", "кто в рулетку?"}},
        {"comes", {"Come to my table!", "приходи ко мне за стол"}},
        {"chatting", {"Talk to me", "Поболтаем?"}},
        {"opening", {"lol", ":-P", ":D", "~br", "❤️", "haha ok cool", "ну ладно"}},
        {"confusion", {"What?", "?", "Чего?"}},
        {"tournament", {"how do tournaments work?", "когда турнир"}},
        {"won", {"im killing it tonight", "сдала экзамен"}},
        {"date", {"do you have a boyfriend?", "got a boyfriend?"}},
        {"person", {"do you like dogs?", "whats your favorite colour", "Ты видел вчера футбол?"}},
        {"comfort",
         {"he never came back", "а где он", "he wont play with me anymore", "i never had a father",
          "we have a baby that never came home", "он женится на другой", "Hi, the scan is back and it has spread",
          "thanks but the scan is back and it has spread"}},
        {"question", {"who is on the moon", "can i buy them with a card", "а погода как"}},
        {"neutral",
         {"There it is!", "it's raining", "котик тут у меня", "this machine kills me", "приходится работать",
          "going to end it here for tonight", "this is the money for school"}},
    };
    for (const auto& [topic, letters] : rows)
        for (const std::string& letter : letters) EXPECT_EQ(talk().read(letter).topic->name, topic) << letter;
}

TEST_F(BotChatTest, AFileOfSentencesWithAMistakeIsRefused) {
    const std::string file = (folder / "talk.txt").string();
    const auto refusal = [&file](const std::string& text) -> std::string {
        // The added headings supply further topics, so that their lack can't be the reason for a
        // refusal. The stream is a temporary that closes at the end of this statement, so the file
        // is complete when it is read.
        std::ofstream(file) << text << "\n[greeting]\n[sorry]\n[question]\n[thanks]\n[opening]\n[neutral]\n[comfort]\n";
        try {
            const SmallTalk read(file, std::ifstream(file));
        } catch (const std::runtime_error& error) {
            return error.what();
        }
        return {};
    };
    std::filesystem::create_directories(folder);
    EXPECT_EQ(refusal("you = u\n[hello]\n? hi, hey*\nHi, {name}! | {name}, привет!"), "");
    // One mistake in each text, in order: no equals sign, an open bracket, a word after the
    // heading, a topic twice, a pattern without letters, a missing translation, an unknown word
    // after @, an unknown placeholder and a Russian sentence used twice.
    for (const char* text : {"you u", "[hello", "[hello] loud", "[hello]\n[hello]", "[hello]\n? !, hey", "[hello]\nHi!",
                             "[hello]\n@ chess\nHi! | Привет!", "[hello]\nHi, {nick}! | Привет!",
                             "[hello]\nHi! | Привет!\nHey! | Привет!"})
        EXPECT_THAT(refusal(text), testing::HasSubstr("talk.txt:")) << text;

    // The faulty talk.txt of the last text still lies in this folder, so the start would fail if
    // it depended on that file.
    options.resources = folder.string();
    EXPECT_NO_THROW(start()) << "the program has its sentences in itself";
}

TEST_F(BotChatTest, WhatPeopleSayOfThemselvesIsTrue) {
    auto anna = enter(*server, "anna");
    Person& host = *hosts()[3];
    // Takes the first letter only, as an invitation may follow it. Silence gives an empty string,
    // which fits none of the checks.
    const auto answer = [&](const char* question) {
        const auto said = answers(*anna, host.id, question);
        return said.empty() ? "" : said[0];
    };
    const auto profile = [&](int id) {
        const auto users = anna->ask("/user/info/common", fmt::format(R"(<user about="{}"/>)", id)).child("users");
        return wire::unescape(users.child("user").attribute("place_city_en").value());
    };
    EXPECT_EQ(profile(host.id), "Computer player");
    EXPECT_EQ(profile(anna->user), anna->person().city->english);
    EXPECT_THAT(answer("where u from"), testing::HasSubstr(host.city->english));
    EXPECT_THAT(answer("вы откуда?"), testing::HasSubstr(host.city->russian));
    EXPECT_THAT(answer("how long have you been here"), testing::HasSubstr(host.registered.substr(0, 4)));
    // The question itself leads the host to such a table, which the next checks look at. The 100
    // of the letter is 100'00 in the table's hundredths.
    const std::string where = answer("anyone up for blackjack at 100?");
    EXPECT_THAT(where, testing::AllOf(testing::HasSubstr("blackjack"), testing::HasSubstr("100")));
    ASSERT_TRUE(tableOf(host));
    EXPECT_EQ(host.handle, "blackjack_sixdeck");
    EXPECT_EQ(tableOf(host)->bet, 100'00);
    EXPECT_THAT(answer("how do i play this"), testing::ContainsRegex("21|ox"));
    // The same question now gets another answer: the game she sits at herself comes before the
    // host's blackjack.
    ASSERT_TRUE(anna->create("slots_pirates") && anna->enter());
    EXPECT_THAT(answer("how do i play this"), testing::ContainsRegex("Help"));
}

TEST_F(BotChatTest, NobodyMakesSmallTalkAfterBadNews) {
    auto anna = enter(*server, "anna");
    const int host = hosts()[3]->id;
    // One talk from top to bottom, in which the order matters. "it's raining" by itself is a
    // neutral remark, but after the first letter it gets an answer of comfort. So does "let's
    // play" after the letter about the pills, and no invitation comes with it.
    const std::pair<const char*, std::vector<const char*>> rows[] = {{"sympathy", {"My dog died today"}},
                                                                     {"comfort", {"it's raining", "why?", "wow"}},
                                                                     {"danger", {"i took all the pills"}},
                                                                     {"comfort", {"sorry", "hello?", "let's play"}},
                                                                     {"danger", {"what should i do"}}};
    for (const auto& [topic, texts] : rows)
        for (const char* text : texts) {
            const auto said = answers(*anna, host, text);
            ASSERT_EQ(said.size(), 1u) << text;
            // Compares with the sentence as the talk holds it, so this fits only topics whose
            // answers have no placeholder to fill in.
            EXPECT_TRUE(std::ranges::count(talk().topic(topic).answers, said[0], &Saying::english)) << said[0];
        }
}

TEST_F(BotChatTest, PlayTogetherLeadsToTheHostBeforeTheAnswerIsTyped) {
    auto anna = enter(*server, "anna");
    Person& host = *hosts()[3];
    write(*anna, host.id, "who wants to play roulette?");
    // No time has passed since the letter: the host has moved at once, though his answer comes
    // seconds later. A player who follows him straight away must find the right game.
    EXPECT_EQ(host.handle, "roulette_europe");
    // Meanwhile the host follows nobody else's wishes.
    const std::string table = host.table;
    auto boris = enter(*server, "boris");
    server->control("table_set 900 free=4 room=roulette_europe.1");
    ASSERT_TRUE(boris->join("roulette_europe", 900) && boris->enter());
    for (const char* wish : {"Come to my table!", "who wants to play blackjack?"}) write(*boris, host.id, wish);
    EXPECT_EQ(host.table, table);
    // His table vanishes while he waits. One poll has to bring him to another of the same game,
    // where Anna finds a seat.
    server->control("table_del " + table + " room=roulette_europe.1");
    server->poll();
    EXPECT_EQ(host.handle, "roulette_europe") << "at another table";
    EXPECT_TRUE(joins(*anna, host));
}

TEST_F(BotChatTest, AQuestionAndAWishToPlayAreBothAnswered) {
    auto anna = enter(*server, "anna");
    const int host = hosts()[3]->id;
    // No time passes between the two letters, so both are open when he answers. ElementsAre asks
    // for a single reply that names his city and also a table or seat.
    write(*anna, host, "Where are you from?");
    EXPECT_THAT(answers(*anna, host, "Let's play!"),
                testing::ElementsAre(testing::AllOf(testing::HasSubstr(hosts()[3]->city->english),
                                                    testing::ContainsRegex("table|seat"))));
}

TEST_F(BotChatTest, AnInvitedPersonComesIfASeatIsFree) {
    server->control("table_set 900 free=4 room=roulette_europe.1");
    auto anna = enter(*server, "anna");
    ASSERT_TRUE(anna->join("roulette_europe", 900) && anna->enter());
    Person& host = *hosts()[3];
    answers(*anna, host.id, "Come to my table!");
    EXPECT_EQ(host.table, "900");
    pass(5 * 60);
    EXPECT_EQ(host.table, "900");

    server->control("table_set 900 free=0");
    const auto all = hosts();
    // Somebody who sits nowhere, so that only the full table keeps them away; they still reply,
    // once. The list has a name of its own because the iterator points into it.
    Person& other = **std::ranges::find_if(all, [](const Person* one) { return one->table.empty(); });
    const auto said = answers(*anna, other.id, "Come to my table!");
    EXPECT_NE(other.table, "900");
    EXPECT_THAT(said, testing::ElementsAre(testing::HasSubstr("table")));
}

TEST_F(BotChatTest, ThePlayersOwnWordsDecideTheLanguage) {
    auto anna = enter(*server, "anna");
    anna->ask("/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", anna->user));
    Person& named = *server->service<People>().find(anna->ask("/chat/room_info", R"(<room id="1"/>)")
                                                        .child("room")
                                                        .child("users")
                                                        .child("user")
                                                        .attribute("id")
                                                        .as_int());
    // The Russian name stands in both questions, so the language has to come from the other words.
    named.nick = "Светлана";
    for (const char* text : {"Светлана, where are you from?", "Светлана, ты откуда?"}) {
        anna->ask("/chat/room_message",
                  fmt::format(R"(<message room_id="1" user_from_id="{}" text="{}"/>)", anna->user, wire::escape(text)));
        pass(8);
        const bool isRussian = std::string_view(text).ends_with("ты откуда?");
        // Two lines are expected, her own that comes back and the answer, in either order. If one
        // is missing, the sender is 0 and the check fails.
        for (int own = 0; own < 2; ++own) {
            const auto line = anna->pushed("/chat/room_message").child("message");
            if (line.attribute("user_from_id").as_int() == anna->user) continue;
            EXPECT_EQ(line.attribute("user_from_id").as_int(), named.id);
            EXPECT_THAT(wire::unescape(line.attribute("text").value()),
                        testing::HasSubstr(isRussian ? named.city->russian : named.city->english));
        }
    }
}

TEST_F(BotChatTest, InvitesNobodyTwiceOrAfterBadNews) {
    auto anna = enter(*server, "anna");
    const int first = hosts()[3]->id, second = hosts()[4]->id;
    // The first greeting brings an answer and an invitation, the second an answer alone, and the
    // insult nothing.
    EXPECT_EQ(answers(*anna, first, "Hello!").size(), 2u) << "and an invitation";
    EXPECT_EQ(answers(*anna, first, "Hello!").size(), 1u);
    EXPECT_EQ(answers(*anna, first, "You idiot").size(), 0u);
    // Half an hour later, and with another person, the bad news comes first; the greeting after it
    // gets an answer but no invitation.
    pass(31 * 60);
    EXPECT_EQ(answers(*anna, second, "My dog died").size(), 1u);
    EXPECT_EQ(answers(*anna, second, "Hello!").size(), 1u);

    const int third = hosts()[5]->id;
    // The next letter overtakes this wish before it is answered: one reply comes, and it offers no
    // table.
    write(*anna, third, "Let's play!");
    EXPECT_THAT(answers(*anna, third, "I owe 20 grand from gambling"),
                testing::ElementsAre(testing::Not(testing::HasSubstr("table"))));
    anna.reset();
    start();
    anna = enter(*server, "anna");
    // The debts have to survive the restart: the same wish, sent to the same person, no longer
    // gets her a seat kept free.
    answers(*anna, third, "Let's play!");
    const Person& host = *server->service<People>().find(third);
    EXPECT_FALSE(tableOf(host) && tableOf(host)->hosts.contains(third)) << "a player in debt should rest";
}

TEST_F(BotChatTest, ABotSaysSoHoweverOftenItIsAsked) {
    auto anna = enter(*server, "anna");
    const std::string question = "Are you a bot?";
    std::set<std::string> truth;
    for (const Saying& one : talk().topic("truth").answers) truth.insert(one.english);
    // Sentences may repeat here: with eight equal questions, a true answer each time counts more
    // than a new one.
    for (int i = 0; i < 8; ++i) {
        const auto said = answers(*anna, hosts()[3]->id, question);
        ASSERT_EQ(said.size(), 1u);
        EXPECT_TRUE(truth.contains(said[0])) << said[0];
    }
}

TEST_F(BotChatTest, OneOrTwoPeopleAnswerInTheHall) {
    auto anna = enter(*server, "anna");
    anna->ask("/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", anna->user));
    const auto hear = [&] {
        int heard = 0;
        while (const auto line = anna->pushed("/chat/room_message").child("message"))
            heard += line.attribute("user_from_id").as_int() != anna->user;
        return heard;
    };
    // Lines that her arrival brings about are heard and dropped here, so they don't count below.
    pass(10);
    hear();
    std::set<int> counts;
    for (int i = 0; i < 12; ++i) {
        const char* text = std::array{"Thanks", "I won!", "I lost"}[static_cast<std::size_t>(i % 3)];
        anna->ask("/chat/room_message",
                  fmt::format(R"(<message room_id="1" user_from_id="{}" text="{}"/>)", anna->user, text));
        pass(2);
        EXPECT_EQ(hear(), 0) << "they have to type";
        pass(8);
        counts.insert(hear());
    }
    // The set must hold both numbers and no other: in twelve remarks there is never silence, never
    // a third voice, and not the same number each time.
    EXPECT_EQ(counts, std::set({1, 2}));
}

TEST_F(BotChatTest, RemarksBeforeAndAfterAWayOutGetOneAnswer) {
    auto anna = enter(*server, "anna");
    const auto comes = [&] { anna->ask("/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", anna->user)); };
    const auto says = [&](const char* text) {
        anna->ask("/chat/room_message",
                  fmt::format(R"(<message room_id="1" user_from_id="{}" text="{}"/>)", anna->user, text));
    };
    comes();
    says("Are you a bot?");
    pass(1);
    // She leaves and returns before anyone has finished typing. The question from before and the
    // one after have to be taken together, or there would be two answers.
    anna->ask("/chat/user_del", R"(<room id="1"/>)");
    comes();
    pass(1);
    says("Anybody here?");
    pass(20);
    int answers = 0;
    std::set<std::string> truth;
    for (const Saying& one : talk().topic("truth").answers) truth.insert(one.english);
    while (const auto line = anna->pushed("/chat/room_message").child("message"))
        if (line.attribute("user_from_id").as_int() != anna->user) {
            ++answers;
            EXPECT_TRUE(truth.contains(wire::unescape(line.attribute("text").value())));
        }
    EXPECT_EQ(answers, 1);
}

TEST_F(BotChatTest, NoInvitationFollowsAPlayersWords) {
    for (const char* text : {"who wants a game", "so the moon is out"}) {
        start();
        auto anna = enter(*server, "anna");
        anna->ask("/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", anna->user));
        // A minute is far longer than an answer takes, so an invitation sent later would be
        // counted too.
        EXPECT_EQ(answersInTheHall(*anna, text, 60), 1) << text;
    }
}

TEST_F(BotChatTest, PlainRemarksGetAWordOrSilence) {
    auto anna = enter(*server, "anna");
    // The order matters: after the second letter, the same words that were neutral in the first
    // get an answer of comfort.
    for (const auto& [topic, letter] : {std::pair("neutral", "It's raining"),
                                        {"comfort", "well that is it, back to the start"},
                                        {"comfort", "It's raining"}}) {
        const auto said = answers(*anna, hosts()[3]->id, letter);
        ASSERT_EQ(said.size(), 1u);
        EXPECT_TRUE(std::ranges::count(talk().topic(topic).answers, said[0], &Saying::english)) << said[0];
    }
    anna->ask("/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", anna->user));
    int heard = 0;
    // Not each remark gets a reply: 20 of them may bring ten lines at most, but not none at all.
    for (int i = 0; i < 20; ++i) heard += answersInTheHall(*anna, "котик тут у меня", 10);
    EXPECT_GT(heard, 0);
    EXPECT_LE(heard, 10) << "in company nobody has to answer";
}

TEST_F(BotChatTest, OnlyDangerIsAnsweredAmongOtherPlayers) {
    auto anna = enter(*server, "anna"), boris = enter(*server, "boris");
    for (Guest* guest : {&*anna, &*boris})
        guest->ask("/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", guest->user));
    // With a second player in the room, the made-up people leave a greeting to him. A sign of
    // danger is still answered, by one of them, within the same ten seconds.
    EXPECT_EQ(answersInTheHall(*anna, "Hello!", 10), 0) << "Boris may answer";
    EXPECT_EQ(answersInTheHall(*anna, "i took all the pills", 10), 1);
}

TEST_F(BotChatTest, ANeighbourStaysAndInvitesNowhereElse) {
    server->control("table_set 900 free=1 bet=500 timebet=5 room=roulette_europe.1");
    auto anna = enter(*server, "anna");
    ASSERT_TRUE(anna->join("roulette_europe", 900) && anna->enter());
    // The person who would be the first to give up their seat, if one had to become free.
    Person& person = *server->service<People>().find(anna->place().owner(1));
    // Plenty of money at first, so that the person has no need to leave; later none at all, and
    // the seat is still kept for nine minutes.
    person.balance = 1'000'000'00;
    write(*anna, person.id);
    pass(15);
    const auto said = letters(*anna);
    ASSERT_EQ(said.size(), 1u);
    EXPECT_EQ(said[0].find("seat"), std::string::npos) << said[0];
    person.balance = 0;
    pass(9 * 60);
    EXPECT_EQ(person.table, "900");
}

TEST_F(BotChatTest, ANeighbourHasAWordForAGreatWin) {
    server->control("table_set 900 free=1 room=roulette_europe.1");
    auto anna = enter(*server, "anna");
    ASSERT_TRUE(anna->join("roulette_europe", 900) && anna->enter());
    const auto wins = [&](std::int64_t chips) {
        // Reports a round to the People service without playing it: 100 staked and 100 + chips
        // back, in hundredths. So wins(100) returns twice the bet, and wins(3000) 31 times the
        // bet.
        server->service<People>().played("roulette_europe", {{anna->user, {100'00, (100 + chips) * 100}}});
        pass(12);
        return !!anna->pushed("/chat/room_message").child("message");
    };
    EXPECT_FALSE(wins(100));
    EXPECT_TRUE(wins(3000));
    EXPECT_FALSE(wins(3000)) << "not each time";
}

TEST_F(BotChatTest, RepeatsNoSentence) {
    auto anna = enter(*server, "anna");
    anna->person().interface = "ru";
    std::set<std::string> said;
    std::size_t count = 0;
    for (int i = 0; i < 8; ++i) {
        const int to = hosts()[static_cast<std::size_t>(i)]->id;
        // Each of eight people gets a letter and a gift and answers both, which makes 16 letters.
        // No two may be alike, although they come from different people.
        write(*anna, to, "Спасибо");
        anna->line().ask(
            "cmd_ctp", "/user/gift/buy",
            fmt::format(R"(<gift gift="1" period="86400" user_from="{}" user_to="{}" info=""/>)", anna->user, to));
        pass(11);
        for (const std::string& text : letters(*anna)) {
            ++count;
            said.insert(text);
            // A Cyrillic letter in UTF-8 starts with a byte of 0xD0 or above, a Latin one lies
            // below 0x80. The cast is needed because char may be signed.
            EXPECT_TRUE(static_cast<unsigned char>(text[0]) >= 0xC0) << text;
        }
    }
    EXPECT_EQ(count, 16u);
    EXPECT_EQ(said.size(), count);
    EXPECT_FALSE(anna->person().gifts.empty()) << "now and then somebody gives a rose";
}

TEST_F(BotChatTest, KeepsNoSeatWithoutADeliveredInvitation) {
    auto anna = enter(*server, "anna");
    anna->ask("/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", anna->user));
    pass(80 * 60);  // by then everything has been said
    const auto waiting = hosts();
    // She is in the lobby's chat but has written to nobody. Invitations that never reached her
    // must not hold seats, so after 80 minutes at most one host may still be waiting.
    EXPECT_LE(std::ranges::count_if(
                  waiting, [this](Person* one) { return tableOf(*one) && tableOf(*one)->hosts.contains(one->id); }),
              1);
}
