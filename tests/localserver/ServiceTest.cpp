// Shows by a small game all that a service in a file of its own can do in the server.
#include <fmt/format.h>

#include "Visitor.h"
#include "localserver/Lobby.h"

using namespace localserver;

namespace {

/// A table game with one move. Whoever rings the bell pays a chip, everybody at the table is notified, and a moment
/// later the bell rests.
class Bell final : public Service {
public:
    // Hooks the game into the server in three places: a command at a table, a script fetched over
    // HTTP, and a word for the server's control text. The overrides below are called by the server
    // without being registered here.
    explicit Bell(Server& server) : Service(server) {
        Lobby& lobby = server.service<Lobby>();
        lobby.onTable("ring", [this, &lobby](Call& call, Table& table, Person& person) {
            lobby.pushTable(table, "rang", [&](pugi::xml_node command) { put(command, "user", person.id); });
            // The task runs after this handler has returned, so it keeps the table's number and
            // looks the table up again. Even with no delay it waits its turn: two rings sent
            // together are both answered before the first rest is announced.
            this->server.after(0, [this, &lobby, id = table.id] { lobby.pushTable(*lobby.table(id), "rests", {}); });
            // The balance counts hundredths of a chip, so one chip is 100.
            this->server.service<People>().pay(person, -100);
            put(call.answer, "loud", "yes");
        });
        server.onScript("/bell.php", [](Call& call) {
            // A script call has a session only if the request carried the key of one, so this must
            // be asked before the user is read.
            if (call.session)
                put(call.answer, "rung", call.session->user);
            else
                call.error = 7;
        });
        server.onCommand("bell", "rings", [this](Session& session, const Command&) { note("rung for", session.user); });
    }
    void began(Session& session) override { note("began", session.user); }
    void lost(Session& session) override { note("lost", session.user); }
    void back(Session& session) override { note("back", session.user); }
    void sessionEnded(Session& session) override { note("ended", session.user); }
    void came(Table& table, Person& person) override {
        // Bots come and go at tables too, and their notes would mix with those that a test expects
        // of its visitor.
        if (!person.isBot) note("came", table.id);
    }
    void left(Table& table, Person& person) override {
        if (!person.isBot) note("left", table.id);
    }
    void note(const char* what, int id) { notes.push_back(fmt::format("{} {}", what, id)); }
    // Hands over the notes and leaves an empty list, so each check sees only what happened since
    // the one before.
    std::vector<std::string> take() { return std::exchange(notes, {}); }

    std::vector<std::string> notes;
};

struct ServiceTest : Visit {
    // Asking for the service creates it. As a member it exists before the test's body opens a
    // socket, so it hears of the first session too.
    Bell& bell = server.service<Bell>();
    // Gives the new table's number, or 0 if the server refused, since pugixml reads a missing node
    // or attribute as 0.
    int create(Visitor& who, const char* handle) {
        return who.ask("cmd_cts", "/lobby/table_create", fmt::format(R"(<table room="1" handle="{}"/>)", handle))
            .child("table")
            .attribute("id")
            .as_int();
    }
};

}  // namespace

TEST_F(ServiceTest, SpeaksInTheOrderThatPlayersRelyOn) {
    visitor.openSocket();
    visitor.enroll("anna");
    const int table = create(visitor, "slots_gusar");
    const std::string path = fmt::format("/slots_gusar/1/{}/", table);
    // Reads away what enrolling and creating the table have sent, so the next message belongs to
    // the first ring.
    while (!visitor.message().empty()) {
    }
    // The doubled braces survive this formatting as a single pair, which takes the command's id in
    // the next line.
    const std::string ring = fmt::format(R"(<cmd_cts id="{{}}" path="{}ring"/>)", path);
    // Both commands go out in one send. For each, the new balance comes first, then the answer,
    // then the notice to the table, although the handler pushes the notice before it pays or fills
    // in the answer.
    visitor.send(fmt::format(fmt::runtime(ring), 71) + fmt::format(fmt::runtime(ring), 72));
    for (const std::string& expected :
         {std::string("balance_update"), std::string(R"(<msg_stc id="71" loud="yes")"), path + "rang",
          std::string("balance_update"), std::string(R"(<msg_stc id="72" loud="yes")"), path + "rang", path + "rests",
          path + "rests", std::string()})
        EXPECT_THAT(visitor.message(), testing::HasSubstr(expected));

    Visitor stranger(server);
    stranger.openSocket();
    stranger.enroll("boris");
    // Three commands that reach no table: from a player who does not sit there, with a room number
    // that isn't the table's, and without the path that names game, room and table.
    EXPECT_TRUE(stranger.ask("cmd_cts", path + "ring", "").attribute("error"));
    EXPECT_TRUE(visitor.ask("cmd_cts", fmt::format("/slots_gusar/2/{}/ring", table), "").attribute("error"));
    EXPECT_TRUE(visitor.ask("cmd_cts", "ring", "").attribute("error"));
}

TEST_F(ServiceTest, HearsOfEveryVisitAndOfLinesThatBreak) {
    visitor.openSocket();
    visitor.enroll("anna");
    const int table = create(visitor, "blackjack_sixdeck");
    const auto notes = [&](std::initializer_list<const char*> words) {
        std::vector<std::string> list;
        // The word is made a std::string so that the comparison goes by content. Visits are noted
        // with the table's number, the other events with the user's.
        for (const std::string word : words)
            list.push_back(fmt::format("{} {}", word, word == "came" || word == "left" ? table : visitor.user));
        return list;
    };
    EXPECT_EQ(bell.take(), notes({"began", "came"}));
    server.control("bell; drop");
    while (!visitor.message().empty()) {
    }
    EXPECT_EQ(bell.take(), notes({"rung for", "lost"}));

    // The visitor lives only as long as this call, so the connection breaks again as soon as the
    // session has been found.
    const auto comeBack = [&] {
        Visitor again(server);
        again.openSocket();
        again.keys = visitor.keys;
        return again
            .ask("cmd_ctr", "/session/user/wake",
                 fmt::format(R"(<session hsh="{}" sid="{}" key="{}"/><user id="{}"/>)", visitor.keys.hsh,
                             visitor.keys.sid, visitor.keys.key, visitor.user))
            .child("ok");
    };
    time += 120000;
    EXPECT_TRUE(comeBack());
    for (int turn = 0; turn < 100; ++turn) server.poll();  // it notices that the connection has broken again
    // After the second break the session outlasts 120 seconds, and only a further 120 end it. The
    // player leaves the table first, so a service still knows the session when it hears of the
    // empty place.
    time += 120000;
    server.poll();
    EXPECT_EQ(bell.take(), notes({"back", "lost"}));
    time += 120000;
    server.poll();
    EXPECT_EQ(bell.take(), notes({"left", "ended"}));
    EXPECT_FALSE(comeBack());
}

TEST_F(ServiceTest, ComingsAndGoingsChangeNoGame) {
    Server lively(options());
    time += 10000;
    // The clock and these draws would shift the next number if they used the generator of the
    // games. Both servers have the same options, so equal numbers show that it was left alone.
    for (int turn = 0; turn < 20; ++turn) lively.draw(0, 9);
    lively.poll();
    EXPECT_EQ(lively.rng()(), server.rng()());
}

TEST_F(ServiceTest, KnowsWhoAsksAScript) {
    visitor.openSocket();
    visitor.enroll("anna");
    Visitor web(server);
    const std::string rung = fmt::format(R"(<ok rung="{}"/>)", visitor.user);
    // This visitor never enrolled: the key in the request alone tells whose session it is, in the
    // body of a POST or in the query of a GET.
    EXPECT_THAT(web.http("POST", "/bell.php", fmt::format(R"(<data><user key="{}"/></data>)", visitor.keys.key)),
                testing::EndsWith(rung));
    EXPECT_THAT(web.http("GET", "/bell.php?a=1&key=" + visitor.keys.key), testing::EndsWith(rung));
    // An empty key must belong to nobody, and the script then answers with its own error, 7.
    EXPECT_THAT(web.http("GET", "/bell.php?key="), testing::EndsWith(R"(<error id="7" code="7"/>)"));
}

TEST_F(ServiceTest, TablesHaveNumbersOfTheirOwnAndThoseForOneAnOwner) {
    std::set<int> seen;
    for (const char* handle : {"blackjack_sixdeck", "roulette_europe"})
        for (int room = 1; room <= 3; ++room)
            for (const auto& [id, table] : server.service<Lobby>().room(handle, room)->tables)
                EXPECT_TRUE(id > 1000 && seen.insert(id).second) << id;

    visitor.openSocket();
    visitor.enroll("anna");
    Visitor other(server);
    other.openSocket();
    other.enroll("boris");
    const int own = create(visitor, "slots_gusar");
    EXPECT_GT(own, *seen.rbegin());
    EXPECT_NE(create(other, "slots_gusar"), own);
    // The owner leaves, but the table stays reserved: another player can't join it, and creating
    // one again leads back to the same number.
    visitor.ask("cmd_cts", "/lobby/lobby_return", "");
    EXPECT_TRUE(
        other.ask("cmd_cts", "/lobby/table_join", fmt::format(R"(<table id="{}" room="1" handle="slots_gusar"/>)", own))
            .child("error"));
    EXPECT_EQ(create(visitor, "slots_gusar"), own);
}
