// What made-up people say to players, and whether it is true.
#include <unistd.h>

#include <filesystem>

#include "Guest.h"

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
    /// The made-up people who are here.
    std::vector<Person*> hosts() {
        std::vector<Person*> list;
        for (auto& [id, person] : server->service<People>().all())
            if (person.isBot && person.present) list.push_back(&person);
        return list;
    }
    static void write(Guest& from, int to) {
        from.ask("/contact/send", fmt::format(R"(<contact id="{}" user="{}" message="a" context=""/>)", from.user, to));
    }
    static std::unique_ptr<Guest> enter(Server& server, const std::string& name) {
        auto guest = std::make_unique<Guest>(server, name);
        guest->ask("/contact/obtain", fmt::format(R"(<contact id="{}"/>)", guest->user));
        return guest;
    }
    /// What others have written to him since.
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
    /// "Play together" leads there.
    bool joins(Guest& guest, const Person& host) {
        return guest.join(host.handle, static_cast<int>(wire::number(host.table)), false, host.room) && guest.enter();
    }

    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / fmt::format("talk-{}", getpid());
    Options options = Visit::options();
    std::unique_ptr<Server> server;
};

}  // namespace

TEST_F(BotChatTest, WhoInvitesWaitsTenMinutesBesideAFreeSeat) {
    auto anna = enter(*server, "anna");
    Person* host = hosts()[3];
    write(*anna, host->id);
    pass(4);
    EXPECT_TRUE(letters(*anna).empty()) << "he has to type";
    write(*anna, host->id);
    pass(8);
    EXPECT_EQ(letters(*anna).size(), 1u);
    ASSERT_TRUE(tableOf(*host));
    const std::string game = host->handle;

    // Another one takes a seat, then others all there is: their round ends before anybody gets up.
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
    const auto known = anna->pushed("/contact/message").child("contact");
    EXPECT_STREQ(known.attribute("message_new").value(), "0") << "nobody is called to a table of yesterday";
    letters(*anna);
    pass(9 * 60);
    EXPECT_EQ(host->handle, game);
    write(*anna, id);
    pass(15);
    EXPECT_TRUE(letters(*anna).empty()) << "once in ten minutes";
    EXPECT_TRUE(joins(*anna, *host));
    pass(6);
    EXPECT_EQ(anna->pushed("/chat/room_message").child("message").attribute("user_from_id").as_int(), id)
        << "he is glad that she came";
}

TEST_F(BotChatTest, WhoSitsBesideAPlayerStaysAndInvitesHimNowhere) {
    server->control("table_set 900 free=1 bet=500 timebet=5 room=roulette_europe.1");
    auto anna = enter(*server, "anna");
    ASSERT_TRUE(anna->join("roulette_europe", 900) && anna->enter());
    Person& person =
        *server->service<People>().find(anna->place().owner(1));  // the first whom a free seat would cost his
    person.balance = 1'000'000'00;
    write(*anna, person.id);
    pass(15);
    const auto said = letters(*anna);
    ASSERT_EQ(said.size(), 1u);
    EXPECT_EQ(said[0].find("seat"), std::string::npos) << said[0];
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

TEST_F(BotChatTest, NobodyReadsTheSameTwice) {
    auto anna = enter(*server, "anna");
    anna->person().interface = "ru";
    std::set<std::string> said;
    std::size_t count = 0;
    for (int i = 0; i < 12; ++i) {
        const int to = hosts()[static_cast<std::size_t>(i)]->id;
        write(*anna, to);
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

TEST_F(BotChatTest, NobodyWaitsForWhoHearsNothingOfIt) {
    auto anna = enter(*server, "anna");
    anna->ask("/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", anna->user));
    pass(80 * 60);  // by then all has been said
    const auto waiting = hosts();
    EXPECT_LE(std::ranges::count_if(
                  waiting, [this](Person* one) { return tableOf(*one) && tableOf(*one)->hosts.contains(one->id); }),
              1);
}
