// Tests the words of made-up people to players, and whether they are true.
#include <unistd.h>

#include <filesystem>

#include "Guest.h"
#include "localserver/SmallTalk.h"

using namespace localserver;

namespace {

struct BotChatTest : testing::Test {
    BotChatTest() {
        options.greets = true;
        options.state = (folder / "players.xml").string();
        start();
    }
    ~BotChatTest() override {
        server.reset();
        std::filesystem::remove_all(folder);
    }
    void start() {
        server.reset();
        server = std::make_unique<Server>(options);
    }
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
        pass(18);
        return letters(to);
    }
    static std::unique_ptr<Guest> enter(Server& server, const std::string& name) {
        auto guest = std::make_unique<Guest>(server, name);
        guest->ask("/contact/obtain", fmt::format(R"(<contact id="{}"/>)", guest->user));
        return guest;
    }
    /// The letters that others have written to the guest since the last call.
    static std::vector<std::string> letters(Guest& guest) {
        std::vector<std::string> texts;
        while (const auto letter = guest.pushed("/contact/message").child("contact"))
            if (letter.attribute("userFrom").as_int() != guest.user)
                texts.push_back(wire::unescape(letter.attribute("message").value()));
        return texts;
    }
    Table* tableOf(const Person& person) {
        return server->service<Lobby>().table(static_cast<int>(wire::number(person.table)));
    }
    /// Goes to the host's table, as "Play together" does, and sits down.
    bool joins(Guest& guest, const Person& host) {
        return guest.join(host.handle, static_cast<int>(wire::number(host.table)), false, host.room) && guest.enter();
    }

    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / fmt::format("talk-{}", getpid());
    Options options = Visit::options();
    std::unique_ptr<Server> server;
};

}  // namespace

TEST_F(BotChatTest, AHostKeepsASeatFreeForTenMinutes) {
    auto anna = enter(*server, "anna");
    Person* host = hosts()[3];
    write(*anna, host->id);
    pass(2);
    EXPECT_TRUE(letters(*anna).empty()) << "he has to type";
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

    const int id = host->id;
    others.clear();
    anna.reset();
    start();
    host = server->service<People>().find(id);
    anna = enter(*server, "anna");
    auto known = anna->pushed("/contact/message").child("contact");
    while (known && known.attribute("userFrom").as_int() != id)
        known = anna->pushed("/contact/message").child("contact");
    EXPECT_STREQ(known.attribute("message_new").value(), "1") << "she may not have read it";
    pass(5 * 60);
    EXPECT_EQ(host->handle, game);
    EXPECT_TRUE(joins(*anna, *host));
    pass(6);
    EXPECT_EQ(anna->pushed("/chat/room_message").child("message").attribute("user_from_id").as_int(), id)
        << "he is glad that she came";

    // An invitation to an old table is no longer delivered.
    pass(10 * 60);
    anna = enter(*server, "anna");
    EXPECT_THAT(letters(*anna), testing::IsEmpty());
}

TEST_F(BotChatTest, ALetterIsAnsweredByItsTopic) {
    // All letters of a row are about the same topic, and no two rows share one.
    const std::vector<std::string> rows[] = {
        {"Hello!", "Hiiii", "good evening all", "Всем привет", "_lang=ru_Здравствуйте"},
        {"Hello, how are you?", "Fine, thanks. And you?", "Как дела?", "Хорошо, а у вас?"},
        {"Thank you!", "Thanks for the invitation", "Спасибо большое"},
        {"No thanks, maybe later", "Нет, спасибо", "Не хочу играть"},
        {"Bye, thanks for everything", "Good night!", "Пока", "Спокойной ночи"},
        {"Hi! My dog died today.", "I’m so sad", "Мне грустно", "Плохой день", "My dad had a stroke", ":-(", "(((",
         "😭"},
        {"I want to hurt myself", "Не хочу больше жить"},
        {"I lost everything :(", "Опять не повезло"},
        {"I won!", "Я выиграла!"},
        {"Are you a bot?", "r u real??", "Is anybody real here?", "Вы настоящий человек?"},
        {"How do you like it here?", "Вам здесь нравится?"},
        {"Hello, how do I play?", "Как играть в блэкджек?"},
        {"Where are you from?", "Ты откуда?"},
        {"Let's play!", "Where are you?", "Поиграем вместе?"},
        {"Shut up, idiot", "kill yourself", "Заткнись", "Пошёл нафиг"},
        {"Talk to me", "Поболтаем?"},
        {"lol", ":-P", ":D", "~br", "❤️"},
        {"What?", "?", "Чего?"},
        {"What's the weather like?", "Какая у вас погода?"},
        {"[Max]: \"Hello\"\nIt's raining", "Пока не знаю", "У нас снег"},
    };
    std::set<const Topic*> topics;
    for (const auto& row : rows) {
        const Topic& topic = topicOf(row[0]);
        EXPECT_TRUE(topics.insert(&topic).second) << row[0];
        for (const std::string& letter : row) EXPECT_EQ(&topicOf(letter), &topic) << letter;
    }
}

TEST_F(BotChatTest, InvitesNobodyTwiceOrAfterBadNews) {
    auto anna = enter(*server, "anna");
    const int first = hosts()[3]->id, second = hosts()[4]->id;
    EXPECT_EQ(answers(*anna, first, "Hello!").size(), 2u) << "and an invitation";
    EXPECT_EQ(answers(*anna, first, "Hello!").size(), 1u);
    EXPECT_EQ(answers(*anna, first, "You idiot").size(), 0u);
    pass(31 * 60);
    EXPECT_EQ(answers(*anna, second, "My dog died").size(), 1u);
    EXPECT_EQ(answers(*anna, second, "Hello!").size(), 1u);
}

TEST_F(BotChatTest, ABotSaysSoHoweverOftenItIsAsked) {
    auto anna = enter(*server, "anna");
    const std::string question = "Are you a bot?";
    std::set<std::string> truth;
    for (const Saying& one : topicOf(question).answers) truth.insert(one.english);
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
    pass(10);
    hear();
    std::set<int> counts;
    for (int i = 0; i < 8; ++i) {
        anna->ask("/chat/room_message",
                  fmt::format(R"(<message room_id="1" user_from_id="{}" text="Thanks"/>)", anna->user));
        pass(2);
        EXPECT_EQ(hear(), 0) << "they have to type";
        pass(8);
        counts.insert(hear());
    }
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
    anna->ask("/chat/user_del", R"(<room id="1"/>)");
    comes();
    pass(1);
    says("Anybody here?");
    pass(20);
    int answers = 0;
    std::set<std::string> truth;
    for (const Saying& one : topicOf("Are you a bot?").answers) truth.insert(one.english);
    while (const auto line = anna->pushed("/chat/room_message").child("message"))
        if (line.attribute("user_from_id").as_int() != anna->user) {
            ++answers;
            EXPECT_TRUE(truth.contains(wire::unescape(line.attribute("text").value())));
        }
    EXPECT_EQ(answers, 1);
}

TEST_F(BotChatTest, ANeighbourStaysAndInvitesNowhereElse) {
    server->control("table_set 900 free=1 bet=500 timebet=5 room=roulette_europe.1");
    auto anna = enter(*server, "anna");
    ASSERT_TRUE(anna->join("roulette_europe", 900) && anna->enter());
    // The person who would be the first to give up their seat, if one had to become free.
    Person& person = *server->service<People>().find(anna->place().owner(1));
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
    for (int i = 0; i < 12; ++i) {
        const int to = hosts()[static_cast<std::size_t>(i)]->id;
        write(*anna, to, "Спасибо");
        anna->line().ask(
            "cmd_ctp", "/user/gift/buy",
            fmt::format(R"(<gift gift="1" period="86400" user_from="{}" user_to="{}" info=""/>)", anna->user, to));
        pass(11);
        for (const std::string& text : letters(*anna)) {
            ++count;
            said.insert(text);
            EXPECT_TRUE(static_cast<unsigned char>(text[0]) >= 0xC0) << text;
        }
    }
    EXPECT_EQ(count, 24u);
    EXPECT_EQ(said.size(), count);
    EXPECT_FALSE(anna->person().gifts.empty()) << "now and then somebody gives a rose";
}

TEST_F(BotChatTest, KeepsNoSeatWithoutADeliveredInvitation) {
    auto anna = enter(*server, "anna");
    anna->ask("/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", anna->user));
    pass(80 * 60);  // by then everything has been said
    const auto waiting = hosts();
    EXPECT_LE(std::ranges::count_if(
                  waiting, [this](Person* one) { return tableOf(*one) && tableOf(*one)->hosts.contains(one->id); }),
              1);
}
