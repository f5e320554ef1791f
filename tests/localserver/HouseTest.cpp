/*
 * Plays clients against a server inside the test process, and compares what they are told with
 * each other and with the people that the server keeps. A test brings in Visitors or Guests, sets
 * the scene through control(), and moves time on by hand, in milliseconds, so that minutes of
 * waiting cost nothing. Order matters: pushed() uses messages up, so a helper that drains them
 * changes what later checks see. HouseTest works on the fixture's server and visitor, HelpingHand
 * adds a player and the bank, and tests that need talkative people start a server with other
 * options.
 */
#include "Visitor.h"

#include <fmt/format.h>
#include <set>

#include "Guest.h"

using namespace localserver;

using HouseTest = Visit;

TEST_F(HouseTest, KeepsARoomCurrentAndAPlayerAtTheTable) {
    visitor.openSocket();
    visitor.enroll("anna");
    server.control("still on; table_set 900 free=3 bet=1000 observe=yes room=blackjack_sixdeck.1");
    const std::string room = R"(<room id="1" handle="blackjack_sixdeck"/>)";
    EXPECT_TRUE(visitor.ask("cmd_cts", "/lobby/room_enter", room).child("tables").find_child_by_attribute("id", "900"));
    EXPECT_TRUE(visitor.ask("cmd_cts", "/lobby/room_info2", room).child("room").child("tables").child("table"));

    server.control("table_set 900 free=1");
    // Reads the pushes until none is left and cuts the description in the last one at its
    // semicolons. This uses up the room's updates, so a second call without a change in between
    // has nothing to read.
    const auto fields = [this] {
        // The last push tells the table as it is now.
        std::string last;
        while (const pugi::xml_node push = visitor.pushed("/blackjack_sixdeck/1/room_update"))
            last = push.child("table_set").child("table").attribute("desc2").value();
        // Begins with one empty part for the text before the first semicolon. N semicolons give N
        // + 1 parts, also where fields are empty: the 17 expected below stand for 16 semicolons.
        std::vector<std::string> parts(1);
        for (const char c : last)
            if (c == ';')
                parts.emplace_back();
            else
                parts.back() += c;
        return parts;
    };
    const auto told = fields();
    ASSERT_EQ(told.size(), 17u);
    // The table was set up with 3 free seats and now has 1, so 3 - 1 = 2 are taken. The next line
    // expects one equals sign for each of these two.
    EXPECT_EQ(told[1] + told[2], "32");  // seats, and how many are taken
    EXPECT_EQ(std::count(told[3].begin(), told[3].end(), '='), 2);

    const std::string table = R"(<table id="900" room="1" handle="blackjack_sixdeck" watch="{}" key="{}"/>)";
    const auto join = [&](const char* watch, const char* key) {
        // The pattern is a string made at run time, which fmt takes only through fmt::runtime,
        // because it checks other patterns while compiling.
        return visitor.ask("cmd_cts", "/lobby/table_join", fmt::format(fmt::runtime(table), watch, key));
    };
    server.control("table_set 900 password=sesame");
    EXPECT_TRUE(join("yes", "wrong").child("error").attribute("code"));
    EXPECT_TRUE(join("yes", "sesame").child("table"));
    visitor.ask("cmd_cts", "/lobby/room_leave", room);
    // The visitor has left the room by now but still watches the table, so leaving the one must
    // not end the other.
    const pugi::xml_node full =
        visitor.ask("cmd_cts", "/lobby/table_info2", fmt::format(fmt::runtime(table), "", "")).child("table");
    EXPECT_EQ(full.child("watchers").child("user").attribute("id").as_int(), visitor.user);
    const pugi::xml_node found =
        visitor.ask("cmd_cts", "/lobby/user_find", fmt::format(R"(<user id="{}"/>)", visitor.user));
    EXPECT_STREQ(found.child("user").child("location").attribute("table").value(), "900");

    // Going from 1 free seat to 2 means that somebody has to get up, and a watcher is told who.
    server.control("table_set 900 free=2");
    EXPECT_TRUE(visitor.pushed("/blackjack_sixdeck/1/900/table_update").child("player_del").child("user"));
    server.control("table_del 900");
    EXPECT_TRUE(visitor.pushed("/lobby/table_drop"));
}

// The numbers are invented by the server, so two clients side by side would notice if each got its
// own. Both must see the same at the logon and after a change.
TEST_F(HouseTest, CountsPlayersTheSameForEverybody) {
    Visitor other(server);
    std::string told;
    for (Visitor* one : {&visitor, &other}) {
        one->openSocket();
        one->enroll(one == &visitor ? "anna" : "boris");
        const std::string first =
            one->ask("cmd_cts", "/lobby/point_info", R"(<point path="blackjack_sixdeck.1;slots_gusar.1"/>)")
                .child("point")
                .attribute("info")
                .value();
        // The blackjack room is described by two numbers, the slot machine hall by one. The
        // counting further down relies on that one number after the colon.
        EXPECT_THAT(first, testing::MatchesRegex("blackjack_sixdeck\\.1:[0-9]+,[0-9]+;slots_gusar\\.1:[0-9]+"));
        // For the first visitor there is nothing to compare with yet, so the text is held against
        // itself. The second must get what the first was told.
        EXPECT_EQ(told.empty() ? first : told, first);
        told = first;
    }
    time += 5000;
    const auto next = [](Visitor& one) {
        const auto point = one.pushed("/lobby/lobby_update").child("handle_set").child("point");
        return std::string(point.attribute("info").value());
    };
    const std::string changed = next(visitor);
    // Without a push the text would be empty and would also differ from the earlier one, so that
    // case is ruled out separately.
    EXPECT_THAT(changed, testing::AllOf(testing::Ne(""), testing::Ne(told)));
    EXPECT_EQ(next(other), changed);

    // The numbers of people in the halls change by a few, each by itself.
    std::string halls;
    // Collects the games with a single seat as one path, in the form "a.1;b.1". Asking for them
    // replaces the two points that the visitor asked about before.
    for (const auto& [handle, rules] : Hosted::games())
        if (rules.seats == 1) halls += (halls.empty() ? "" : ";") + handle + ".1";
    // Turns "a.1:57;b.1:60" into 57 and 60: the text is split at the semicolons, and what follows
    // the colon is read as a number.
    const auto counts = [](const std::string& info) {
        std::vector<int> numbers;
        for (const std::string& hall : wire::split(info, ';'))
            numbers.push_back(static_cast<int>(wire::number(hall.substr(hall.find(':') + 1))));
        return numbers;
    };
    std::vector<int> before =
        counts(visitor.ask("cmd_cts", "/lobby/point_info", fmt::format(R"(<point path="{}"/>)", halls))
                   .child("point")
                   .attribute("info")
                   .value());
    for (int beat = 0; beat < 20; ++beat) {
        time += 5000;
        const std::vector<int> now = counts(next(visitor));
        std::set<int> steps;
        // Halls are matched by their position, not by name, so both answers must list them in the
        // same order. Were the new answer longer than the old one, at() would throw.
        for (std::size_t hall = 0; hall < now.size(); ++hall) steps.insert(now.at(hall) - before.at(hall));
        EXPECT_THAT(steps, testing::Each(testing::AllOf(testing::Ge(-3), testing::Le(3)))) << beat;
        // A set keeps equal steps once. If all halls moved by the same amount, say +2, it would
        // hold a single value, and players would see the halls breathe together.
        EXPECT_GT(steps.size(), 1u) << beat;
        before = now;
    }
}

// The same login comes in from a second and a third device. The older one has to be sent away, but
// not before the newer one has settled in.
TEST_F(HouseTest, AnotherDeviceIsReportedAfterTheLogon) {
    Visitor second(server), third(server);
    const auto comesIn = [](Visitor& device) {
        device.openSocket();
        device.enroll("anna");
    };
    // Enters the chat room and fetches the contacts. The second device does this while the first
    // is still connected, and must go on getting messages after the first has been dropped.
    const auto talks = [](Visitor& device) {
        device.ask("cmd_cts", "/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", device.user));
        device.ask("cmd_cts", "/contact/obtain", fmt::format(R"(<contact id="{}"/>)", device.user));
    };
    comesIn(visitor);
    talks(visitor);
    comesIn(second);
    talks(second);
    // An empty node counts as false, so this says that nothing has come yet. Three seconds later
    // the message must be there.
    EXPECT_FALSE(visitor.pushed("/lobby/lobby_drop"));
    time += 3000;
    EXPECT_TRUE(visitor.pushed("/lobby/lobby_drop"));
    // Sends one message to the room and one to the player. Both must reach the device that came in
    // last, so dropping the first must not have taken the second out of the chat or the contacts.
    server.control("say 1 1003 hello; write 1003 hello");
    EXPECT_TRUE(second.pushed("/chat/room_message"));
    EXPECT_TRUE(second.pushed("/contact/message"));
    comesIn(third);
    // Here the test doesn't move the clock first, unlike before the first drop.
    EXPECT_TRUE(second.pushed("/lobby/lobby_drop"));
}

TEST_F(HouseTest, OneOfTheMadeUpPeopleAnswersForAll) {
    localserver::Options answering = options();
    // Changed on a copy of the fixture's options, which go to a server of its own, so the other
    // tests keep a house that they didn't make talkative.
    answering.greets = true;
    localserver::Server house(answering);
    std::set<int> speakers;
    // Says hello in a room and counts the lines that come back from others. The speaker's own line
    // comes back as well and is skipped by its sender. The ids of those who answered are gathered
    // over all calls.
    const auto repliesTo = [&speakers](Guest& one, const char* room) {
        one.ask("/chat/room_message",
                fmt::format(R"(<message room_id="{}" user_from_id="{}" text="hello"/>)", room, one.user));
        int count = 0;
        while (const auto line = one.pushed("/chat/room_message").child("message"))
            if (const int from = line.attribute("user_from_id").as_int(); from != one.user) {
                speakers.insert(from);
                ++count;
            }
        return count;
    };
    for (int i = 0; i < 12; ++i) {
        const std::string name = fmt::format("guest{}", i);
        Guest guest(house, name);
        guest.ask("/chat/user_add", fmt::format(R"(<room id="1" user_id="{}"/>)", guest.user));
        while (guest.pushed("/chat/room_message")) continue;  // what was said before
        // One greeting gets exactly one answer, however many are in the room, and a greeting said
        // again gets none.
        EXPECT_EQ(repliesTo(guest, "1"), 1) << name;
        EXPECT_EQ(repliesTo(guest, "1"), 0) << name;
        // The guest goes before the next one comes, so that each of the twelve greets a room
        // without the earlier ones.
        guest.ask("/chat/user_del", R"(<room id="1"/>)");
    }
    EXPECT_GT(speakers.size(), 1u) << "a player may ignore one of them";

    house.control("still on; table_set 900 free=2 bet=2000 room=blackjack_sixdeck.1");
    Guest emil(house, "emil"), fiona(house, "fiona");
    ASSERT_TRUE(emil.join("blackjack_sixdeck", 900) && emil.enter());
    // At the table Emil is at first the only real player, so one of the others answers him. Once
    // Fiona sits there too, her greeting is left to Emil.
    EXPECT_EQ(repliesTo(emil, "900"), 1);
    ASSERT_TRUE(fiona.join("blackjack_sixdeck", 900) && fiona.enter());
    EXPECT_EQ(repliesTo(fiona, "900"), 0) << "Emil may answer";
}

TEST_F(HouseTest, PlayingEntersTheCompetitions) {
    visitor.openSocket();
    visitor.enroll("anna");
    People& people = server.service<People>();
    const int game = playedGames().at("roulette_europe");
    const auto asked = [&](const std::string& word, const char* name = "win") {
        return visitor
            .ask("cmd_cts", "/gamer/competition_" + word,
                 fmt::format(R"(<competition game="{}" name="{}" chart_size="20"/>)", game, name))
            .child("competition");
    };
    // Plays rounds with a stake of 100 and a return of 1,000,100, in hundredths of a chip, which
    // is a gain of 10,000 chips a round. The slot machine gets as many rounds, which must not
    // count: after four calls the progress is 4, not 8.
    const auto wins = [&](int games) {
        for (; games; --games)
            for (const char* handle : {"roulette_europe", "slots_gusar"})  // slot machines have no competitions
                people.played(handle, {{visitor.user, {100, 1000'100}}});
    };
    // Players who have played often enough see `chart`, all others `list`. Both must be the same.
    const auto gathered = [&] {
        const auto info = asked("info");
        const std::string list = info.attribute("list").value();
        EXPECT_EQ(info.attribute("chart").value(), list);
        return info.attribute("progress").value() ==
                   fmt::format("{}:10", list.empty() ? 0 : 1 + std::count(list.begin(), list.end(), ';')) &&
               info.attribute("status").value() == std::string("wait");
    };
    EXPECT_TRUE(gathered());
    time += 2 * 60'000;
    EXPECT_TRUE(gathered());
    wins(4);
    // Four rounds of the five that are needed, which is 80 percent. The fifth round, below, is
    // what puts the player on the chart.
    EXPECT_STREQ(asked("info").attribute("user_progress").value(), "4:5:80");
    EXPECT_STREQ(asked("info").attribute("user_place").value(), "0")
        << "he may have won the most, but not yet the prize";
    time += 4 * 60'000;
    const std::string list = asked("info").attribute("list").value();
    // 19 semicolons separate 20 entries, as many as the chart_size that was asked for. The player
    // isn't needed to fill the list.
    EXPECT_EQ(std::count(list.begin(), list.end(), ';'), 19) << "who has played often enough, too";
    wins(1);
    const auto running = asked("info");
    EXPECT_STREQ(running.attribute("status").value(), "run");
    // In whole chips: 5 rounds with a gain of 1,000,000 hundredths each make 5,000,000, and a
    // hundredth of that is 50,000.
    EXPECT_STREQ(running.attribute("user_value").value(), "50000");
    EXPECT_EQ(running.attribute("user_place_chart").as_int(), 1);
    const int id = running.attribute("id").as_int();
    const int prize = running.attribute("prize").as_int(),
              ratePrize = asked("info", "rate").attribute("prize").as_int();
    // Prizes are in hundredths of a chip, so they lie between 4,000 and 9,000 chips. Either of the
    // two may be the larger one.
    EXPECT_TRUE(std::min(prize, ratePrize) >= 4000'00 && std::max(prize, ratePrize) <= 9000'00);
    // Taken after the last round and before the end, so that nothing but prizes can lie between
    // this balance and the later one.
    const std::int64_t before = people.find(visitor.user)->balance;

    time += 11 * 60'000;
    // The game has two competitions, for the most won and for the best rate, and both end in this
    // time. A set leaves open which is announced first.
    std::set<int> ended;
    for (int i = 0; i < 2; ++i)
        ended.insert(visitor.pushed("/gamer/competition_end").child("competition").attribute("id").as_int());
    EXPECT_TRUE(ended.contains(id));
    // The player won every round, but somebody else may have done so, too.
    const bool hasBestRate = asked("result", "rate").attribute("user_place").as_int() == 1;
    // The prize for the most won is certain here, the other depends on the others' luck. So the
    // test first asks for the place and adds the second prize only for a first place.
    EXPECT_EQ(people.find(visitor.user)->balance, before + prize + (hasBestRate ? ratePrize : 0));
    const auto result = asked("result");
    EXPECT_EQ(result.attribute("id").as_int(), id);
    EXPECT_EQ(result.attribute("user_place").as_int(), 1);
    // Place, player, value, rounds played, rounds needed and percent: the same three numbers at
    // the end as in the progress above, now 5 of 5.
    EXPECT_THAT(result.attribute("chart").value(),
                testing::StartsWith(fmt::format("1:{}:50000:5:5:100", visitor.user)));
    EXPECT_EQ(asked("info").attribute("user_value").as_int(), 0) << "the next one";
    people.played("roulette_europe", {{visitor.user, {34'00, 36'00}}});
    EXPECT_EQ(asked("info", "rate").attribute("user_value").as_int(), 529) << "chips on 34 numbers hardly win";
}

TEST_F(HouseTest, TheFirstThreeOfATournamentGetMedals) {
    const int game = playedGames().at("roulette_europe");
    const auto tournament = [&](const char* what) { server.control(fmt::format("competition {} win {}", game, what)); };
    tournament("run");
    std::vector<std::unique_ptr<Guest>> guests;
    for (const char* name : {"anna", "boris", "clara", "dora", "emil"}) {
        Guest& guest = *guests.emplace_back(std::make_unique<Guest>(server, name));
        guest.person().guest = true;
        // Each wins less than the one before, and the first plays too few games.
        const std::int64_t win = 1'000'000 * (10 - std::ssize(guests));
        for (int round = guests.size() == 1 ? 4 : 5; round; --round)
            server.service<People>().played("roulette_europe", {{guest.user, {0, win}}});
    }
    Guest& winner = *guests[1];
    // Has to be set before the tournament ends: his medal is expected with a Russian note, the
    // others' with English ones.
    winner.person().interface = "ru";
    winner.ask("/contact/obtain", fmt::format(R"(<contact id="{}"/>)", winner.user));
    tournament("end");
    tournament("end");  // the next one, which they don't play in
    const auto medal = winner.pushed("/contact/message_award").child("contact");
    // The second end must not have added a medal, neither for this player nor, as the full list
    // below shows, for the others.
    ASSERT_EQ(winner.person().awards.size(), 1u);
    EXPECT_EQ(medal.attribute("message").as_int(), winner.person().awards[0].id);
    EXPECT_EQ(medal.attribute("userFrom").as_int(), People::house);
    std::vector<std::string> told;
    for (const auto& guest : guests)
        for (const Keepsake& award : guest->person().awards)
            told.push_back(fmt::format("{} {} {}", guest->person().nick, award.kind, award.note));
    // stoll reads the number that the answer begins with. 100,000 hundredths are 1,000 chips, so
    // 500,000 would give "5", which the expected text completes with a no-break space and "000".
    const std::string prize = std::to_string(std::stoll(server.control("prizes")) / 100'000);
    // The order is that of the guests, not of the places. Anna and emil are absent because they
    // have no award at all.
    EXPECT_THAT(told, testing::ElementsAre(
                          "boris 23 Первое место и " + prize + "\u00A0000 фишек. Рулетка, «Кто больше выиграет»",
                          "clara 22 Second place. Roulette, “Most chips won”",
                          "dora 21 Third place. Roulette, “Most chips won”"));
}

TEST_F(HouseTest, TheHouseTellsWhoIsInATournament) {
    localserver::Options talkative = options();
    talkative.greets = true;
    localserver::Server house(talkative);
    // Held by a pointer so that the test can later replace her with a new connection under the
    // same name.
    auto anna = std::make_unique<Guest>(house, "anna");
    anna->person().interface = "en";
    const int game = playedGames().at("roulette_europe");
    const auto about = [&] { return fmt::format(R"(<competition game="{}" name="win"/>)", game); };
    // Fetches the contacts and then reads letters until none is left. Within one connection a
    // letter comes once, so each call gives what is new since the last one. The text arrives
    // escaped and is turned back before it is compared.
    const auto letters = [&] {
        anna->ask("/contact/obtain", fmt::format(R"(<contact id="{}"/>)", anna->user));
        std::vector<std::string> read;
        while (const auto push = anna->pushed("/contact/message").child("contact"))
            read.push_back(wire::unescape(push.attribute("message").value()));
        return read;
    };
    const auto loses = [&](int games) {
        for (; games; --games) house.service<People>().played("roulette_europe", {{anna->user, {1'000'000, 0}}});
    };
    // Two rounds are too few to take part but enough to be invited. With the three further down
    // she reaches the five that the letter asks for.
    loses(2);
    const auto info = anna->ask("/gamer/competition_info", about()).child("competition");
    const std::string prize = std::to_string(info.attribute("prize").as_int() / 100'000) + "\u00A0000";
    EXPECT_THAT(letters(),
                testing::ElementsAre("Roulette tournament! Play 5 rounds in 13 min: the winner gets " + prize));
    house.control(fmt::format("competition {} win run", game));  // from now on nobody joins
    std::set<std::string> charts;
    // Half a minute's worth of polls, 30 in number, spread over 60 seconds of game time. The
    // server must get its turn after each step, or the others' play would not show as separate
    // updates.
    for (int seconds = 0; seconds < 60; seconds += 2) {
        time += 2000;
        house.poll();
    }
    while (const auto push = anna->pushed("/gamer/competition_update").child("competition"))
        charts.insert(push.attribute("list").value());
    EXPECT_GT(charts.size(), 2u) << "the others play, too";
    loses(3);
    house.control(fmt::format("competition {} win end", game));
    // She has lost every round, so she is last of all. The letter names her place and the three
    // leaders, each on a line of its own.
    const auto result = testing::ElementsAre(testing::MatchesRegex(
        "Place 24 of 24\\. Roulette, “Most chips won”:\n1. [^\n]+: [^\n]+\n2. [^\n]+\n3. [^\n]+"));
    EXPECT_THAT(letters(), result);
    // One round short of five, so this tournament brings no letter about a place, and no new
    // invitation either.
    loses(4);
    EXPECT_THAT(letters(), testing::IsEmpty()) << "once an evening";
    house.control(fmt::format("competition {} win end", game));
    EXPECT_THAT(letters(), testing::IsEmpty()) << "they played too few rounds";
    time += 13 * 60'000;
    // A new connection gets the earlier letters again: the invitation, the result for the most
    // chips won, and, after the 13 minutes, the one for the best rate.
    anna = std::make_unique<Guest>(house, "anna");
    const auto all = letters();
    ASSERT_EQ(all.size(), 3u) << "the invitation stays, too";
    EXPECT_THAT(all[2], testing::HasSubstr(" of 24. Roulette, “Best rate”:\n1. "));

    // Both tournaments of a game end together, with one letter.
    for (int games = 5; games; --games)
        house.service<People>().played("blackjack_sixdeck", {{anna->user, {1'000'000, 0}}});
    // Two steps with a poll after each, at 4 and at 15 minutes, so that the server can act in
    // between and not just at the end.
    for (const int minutes : {4, 11}) {
        time += minutes * 60'000;
        house.poll();
    }
    // One letter for two tournaments. The text stops before the name of the tournament because
    // either may be the one that is reported.
    EXPECT_THAT(letters(), testing::ElementsAre(testing::HasSubstr("Blackjack, “")));

    // Winners get the same letter beside their medal, which they may see much later.
    house.control(fmt::format("competition {} win run", game));
    for (int games = 5; games; --games)
        house.service<People>().played("roulette_europe", {{anna->user, {0, 100'000'000}}});
    house.control(fmt::format("competition {} win end", game));
    // Five rounds with 1,000,000 chips each make 5,000,000. Only the last three digits are set
    // apart, which gives "5000 000" with a no-break space.
    EXPECT_THAT(letters(), testing::ElementsAre(testing::StartsWith(
                               "Place 1 of 25. Roulette, “Most chips won”:\n1. anna: 5000\u00A0000\n2. ")));
}

TEST_F(HouseTest, AFlagFollowsTheCountryOrTheClientsLanguage) {
    // The Guest lasts until the end of this line, but the person belongs to the server and stays
    // there, so the reference remains usable.
    Person& person = *server.service<People>().find(Guest(server, "anna").user);
    // The first entry names the type, and the others are built to match. With 0 for the country
    // the language decides, 142 for "ru" and 184 for "en"; a country that is given wins over the
    // language.
    for (const auto& [interface, given, country] :
         {std::tuple("ru", 0, 142), {"en", 0, 184}, {"en", 65, 65}, {"ru", 7, 7}}) {
        person.interface = interface;
        person.country = given;
        People::chooseCity(person);
        EXPECT_EQ(person.city->country, country) << interface << given;
    }
}

TEST_F(HouseTest, ShowsWhateverClientsHaveANameFor) {
    pugi::xml_document texts;
    texts.load_file((server.options().resources + "/xml/localizator/languages.xml").c_str());
    // The house writes to players as well, so it needs a face. Its path ends in .jpg, yet a PNG is
    // expected like for the rest.
    std::vector<std::string> pictures{fmt::format("/avatar_big/00/{}.jpg", People::house)};
    for (const std::string kind : {"gift", "award"})
        for (const auto& text : texts.child("languages").child("en").child((kind + "s").c_str()).attributes())
            if (const int id = std::atoi(text.name() + 1); id && std::string_view(text.name()).ends_with("title"))
                pictures.push_back(fmt::format("/apple/{0}/iphone/{0}_{1}_120.png?", kind, id));
    // If the texts could not be loaded, the list would hold just the one picture from above and
    // the loop would prove next to nothing.
    ASSERT_GT(pictures.size(), 24u);
    for (const std::string& picture : pictures)
        EXPECT_THAT(Visitor(server).http("GET", picture), testing::HasSubstr("\x89PNG")) << picture;
}

namespace {

/// A player and the bank, as clients ask it.
struct HelpingHand : Visit {
    // Asks over a connection of its own. The session key in the request is what ties it to anna.
    std::string bank(const char* command, const char* product = "") {
        return Visitor(server).http("POST", "/v3_payment.php",
                                    fmt::format(R"(<data><user key="{}" cm="{}" product_id="{}"/></data>)",
                                                anna.line().keys.key, command, product));
    }
    // The command takes hundredths, so two zeros are put behind the chips: 20 becomes 2000.
    void has(int chips) { server.control(fmt::format("balance {}00 user={}", chips, anna.user)); }
    /// Whether somebody with so many chips gets help.
    bool helps(int chips) {
        // Not a mere question: it replaces the balance, and if help is granted, it is used up and
        // the next wait begins. Help is exactly 1,000 chips, so from 20 she must come to 1,020, or
        // 102,000 hundredths.
        has(chips);
        bank("create", "free_aid");
        return anna.person().balance == (chips + 1000) * 100;
    }
    Guest anna{server, "anna"};
};

}  // namespace

TEST_F(HelpingHand, TheBankListsWhatAPlayerWithoutChipsGetsNext) {
    // Sets the chips, then tells whether the list has the daily bonus and whether it has the help,
    // in this order.
    const auto offered = [&](int chips) {
        has(chips);
        const std::string list = bank("list");
        return std::pair(list.find("free_day") != std::string::npos, list.find("free_aid") != std::string::npos);
    };
    using Offered = std::pair<bool, bool>;
    bank("create", "free_day");
    const std::int64_t had = anna.person().balance;
    // The bonus has just been taken, so asking again must not change the balance.
    bank("create", "free_day");
    EXPECT_EQ(anna.person().balance, had);
    EXPECT_EQ(offered(20), Offered(true, true)) << "help is there now";
    EXPECT_TRUE(helps(20));
    // After help was given, its next time is nearer than that of the bonus, so just the help is
    // listed. With 250 chips she isn't in need, and the list has both.
    EXPECT_EQ(offered(20), Offered(false, true));
    EXPECT_EQ(offered(250), Offered(true, true));
    // One minute short of a day after the bonus. Help taken now comes again after two minutes at
    // the earliest, so this time the bonus is nearer.
    time += 24 * 60 * 60'000 - 60'000;
    EXPECT_TRUE(helps(20));
    EXPECT_EQ(offered(20), Offered(true, false)) << "the daily bonus comes a minute earlier";
}

TEST_F(HelpingHand, ComesAgainAfterALittleLongerEachTime) {
    // 250 chips are too many and 249 few enough, as the loop shows.
    EXPECT_FALSE(helps(250));
    // The wait grows by two minutes with each help and stays at ten.
    for (const int minutes : {2, 4, 6, 8, 10, 10}) {
        EXPECT_TRUE(helps(249));
        // Stops one millisecond before the help is due, where it must be refused. The last
        // millisecond then makes it ready for the next round of the loop, so the refused request
        // must not have started the wait again.
        time += minutes * 60'000 - 1;
        EXPECT_FALSE(helps(0)) << minutes;
        ++time;
    }
    // Taking the daily bonus begins a new day. Without it the next wait would be ten minutes
    // again, and the help after two would be refused.
    bank("create", "free_day");
    EXPECT_TRUE(helps(0));
    time += 2 * 60'000;
    EXPECT_TRUE(helps(0)) << "each day begins with the shortest wait";
}

/// Otherwise players could get help by betting everything and taking it back. A game that the player has left must not
/// count: without chips, a client doesn't let them back to it.
TEST_F(HelpingHand, CountsTheChipsThatAreInPlay) {
    server.control("still on; table_set 900 free=3 bet=50000 observe=yes room=blackjack_sixdeck.1");
    ASSERT_TRUE(anna.join("blackjack_sixdeck", 900) && anna.enter(1));
    anna.pushed("turn_offer");
    ASSERT_EQ(anna.turn(R"(place="1" action="bet_add" coins="20")"), 0);
    // The balance is set to 0 after the bet, so the chips on the table are the only reason left to
    // refuse.
    EXPECT_FALSE(helps(0));
    EXPECT_THAT(bank("list"), testing::Not(testing::HasSubstr("free_aid"))) << "clients would say that it is ready";
    anna.ask("/lobby/lobby_return");

    has(1000);
    server.control(fmt::format("match3_rating 50000 user={}", anna.user));
    ASSERT_TRUE(anna.create("slots_d3avozivo") && anna.enter(1));
    // One chip less than a round costs. With exactly 1,000 the round starts and leaves her purse
    // empty.
    has(999);
    EXPECT_NE(anna.turn(R"(place="1" action="start" coins="3")"), 0) << "it costs 1,000";
    has(1000);
    ASSERT_EQ(anna.turn(R"(place="1" action="start" coins="3")"), 0);
    // The 1,000 chips are in a game that hasn't ended, and still count as hers. After she leaves,
    // they no longer do, and the same request is granted.
    EXPECT_FALSE(helps(0));
    anna.ask("/lobby/lobby_return");
    EXPECT_TRUE(helps(0));

    // Help was just given, so its first wait of two minutes must pass. Otherwise the refusal below
    // would come from the wait and not from the chips in play.
    time += 2 * 60'000;
    has(1000);
    ASSERT_TRUE(anna.create("slots_gusar") && anna.enter(1));
    server.control(fmt::format("combination 1 user={}", anna.user));
    ASSERT_EQ(anna.turn(R"(place="1" action="bet" coins="5,1:20")"), 0);
    ASSERT_EQ(anna.turn(R"(place="1" action="2")"), 0);
    // A purse of 30 would do for help, as the same request shows once she has left the game.
    EXPECT_FALSE(helps(30));
    anna.ask("/lobby/lobby_return");
    EXPECT_TRUE(helps(30));
}

TEST_F(HouseTest, AnswersAboutEverybodyWhoWasAskedFor) {
    visitor.openSocket();
    visitor.enroll("anna");
    // Holds the question in two forms, since some pages read it from "user" and others from
    // "users". So one text serves all the paths.
    const std::string about =
        fmt::format(R"(<user id="{0}" about="1001,7,1002"/><users user="{0}" about="1001,7,1002"/>)", visitor.user);
    for (const char* path :
         {"/user/info/short", "/user/info/list", "/user/info/common", "/user/info/personal", "/user/info/stat",
          "/user/info/game/stat", "/user/info/game/personal", "/user/info/game", "/user/photo/list", "/user/award/list",
          "/user/award/stat", "/user/gift/list", "/user/gift/stat"}) {
        std::string ids;
        for (const pugi::xml_node user : visitor.ask("cmd_ctp", path, about).child("ok").child("users"))
            ids += std::to_string(user.attribute("id").as_int()) + " ";
        // The ids must come back complete and in the order of the question, which is not the order
        // of the numbers.
        EXPECT_EQ(ids, "1001 7 1002 ") << path;
    }
    for (const char* path : {"/top/userrich", "/top/userrate", "/top/userrategame", "/top/userwingame"})
        EXPECT_TRUE(visitor.ask("cmd_ctp", path, R"(<top name="blackjack_sixdeck" type="fun"/>)")
                        .child("ok")
                        .child("users")
                        .child("user")
                        .attribute("top"))
            << path;

    // A game without anybody on its chart would show clients an empty page, so each game has to
    // name at least one.
    for (const auto& [handle, rules] : Hosted::games())
        EXPECT_TRUE(visitor.ask("cmd_ctp", "/top/userwingame", fmt::format(R"(<top name="{}"/>)", handle))
                        .child("ok")
                        .child("users")
                        .child("user"))
            << handle;

    const auto find = [this](const std::string& key, const char* nick) {
        return visitor.ask("cmd_ctp", "/user/find",
                           fmt::format(R"(<user nick="{}" gender="" presence="1" key="{}"/>)", nick, key));
    };
    // Gives the id of the first player found, or 0 if there is none, because a missing node reads
    // as 0.
    const auto found = [&](const char* nick) {
        return find(visitor.keys.key, nick).child("ok").child("users").child("user").attribute("id").as_int();
    };
    EXPECT_EQ(found("ANN"), visitor.user);
    EXPECT_EQ(found("The club"), 0) << "it is no player";
    EXPECT_TRUE(find("stolen", "ANN").child("error"));
    server.control(fmt::format("nick {} Алёна", visitor.user));
    // Capitals make no difference, and neither does writing a plain е for ё.
    for (const char* nick : {"алена", "АЛЁНА"}) EXPECT_EQ(found(nick), visitor.user) << nick;
    EXPECT_TRUE(server.protocolErrors().empty());

    // A second server with the same options must invent the same people, or they would change
    // their names with every start.
    Server twin(options());
    EXPECT_EQ(twin.service<People>().find(1200)->nick, server.service<People>().find(1200)->nick);
    std::set<std::string> names;
    // insert() reports false for a name that is already there, so no two people may share one.
    for (const auto& [id, person] : server.service<People>().all())
        EXPECT_TRUE(names.insert(person.nick).second) << person.nick;
}

// Reads the pages of each made-up player and recomputes the totals from the list of games. A
// player who compares the pages, or those of two opponents, must not find a contradiction.
TEST_F(HouseTest, MadeUpPeoplesPagesAgree) {
    visitor.openSocket();
    visitor.enroll("ann");
    const auto number = [](pugi::xml_node node, const char* name) { return node.attribute(name).as_double(); };
    std::multiset<std::string> visits;
    // The key is the game's log id with its players and their wins. The first page that lists a
    // game sets the number of its players, and each page takes one off: three players, three
    // pages, 0 at the end.
    std::map<std::string, std::ptrdiff_t> missing;  // pages that don't list a game yet, of those who played it
    for (const auto& [id, person] : server.service<People>().all()) {
        if (!person.isBot) continue;
        SCOPED_TRACE(id);
        // Copies the id under its own name, because lambdas can capture a structured binding
        // directly only since C++20.
        const auto page = [&, id = id](const char* path, const char* element = "user") {
            const std::string about = fmt::format(R"(<{} about="{}"/>)", element, id);
            return visitor.ask("cmd_ctp", path, about).child("ok").child("users").child("user");
        };
        std::map<int, double> won, rates;                // by game
        std::map<std::pair<int, int>, double> balances;  // by opponent and game
        for (const pugi::xml_node game : page("/user/info/game").child("games")) {
            const int played = game.attribute("id").as_int();
            const pugi::xml_node own = game.find_child_by_attribute("id", std::to_string(id).c_str());
            // The dates are compared as text, which gives the right order as long as they are
            // written from the year down to the second.
            EXPECT_GT(own.attribute("start_time").value(), person.registered);
            EXPECT_LT(own.attribute("start_time").value(), person.lastSeen);
            // emplace() leaves an existing entry alone, so the rate of the first game in the list
            // stays, which is the newest.
            rates.emplace(played, number(own, "rate_after"));  // the last one stands first
            const double balance = number(own, "win") - number(own, "bet");
            won[played] += balance;
            std::string what = game.attribute("log_id").value();
            for (const pugi::xml_node player : game) {
                // The wins are part of the key on purpose: if two pages told different results of
                // one game, they would make two entries, and neither would come to 0.
                what += fmt::format(" {}:{}", player.attribute("id").value(), player.attribute("win").value());
                // The player's whole gain or loss counts against every opponent at the table and
                // isn't divided among them.
                if (player != own) balances[{player.attribute("id").as_int(), played}] += balance;
            }
            missing.try_emplace(what, std::distance(game.begin(), game.end())).first->second -= 1;
        }

        double rounds = 0, rating = 0;
        std::size_t games = 0;
        for (const pugi::xml_node game : page("/user/info/stat").child("games")) {
            const int played = game.attribute("id").as_int();
            // This page counts in chips and the list of games in hundredths.
            EXPECT_EQ(number(game, "profit") * 100, won[played]);
            EXPECT_EQ(number(game, "rate"), rates[played]);
            const double all = number(game, "win") + number(game, "draw") + number(game, "loss");
            EXPECT_EQ(number(game, "exp"), all);
            rounds += all;
            // A round is worth one point and a win one more: 3 wins, 1 draw and 2 losses are 6
            // rounds and 9 points.
            rating += all + number(game, "win");
            ++games;
        }
        EXPECT_EQ(games, rates.size());
        EXPECT_EQ(number(page("/user/info/common"), "rate_fun"), rating);
        const pugi::xml_node counts = page("/user/info/short");
        EXPECT_EQ(number(counts, "game_count"), rounds);
        EXPECT_EQ(number(counts, "stat_count"), games);

        for (const pugi::xml_node rival : page("/user/info/game/stat").child("opponents")) {
            // extract() takes the entry out and gives an empty handle if there is none. So a rival
            // who is listed twice, or was never met, fails here, and one who is left out remains
            // in the map and fails after the loop.
            const auto with = balances.extract({rival.attribute("id").as_int(), rival.attribute("game_id").as_int()});
            ASSERT_TRUE(with);
            EXPECT_EQ(number(rival, "balance"), with.mapped());
        }
        EXPECT_TRUE(balances.empty());
        std::set<int> medals;
        for (const pugi::xml_node award : page("/user/award/stat", "users").child("awards")) {
            // Nobody may have a medal from a game that his own pages don't show him playing.
            EXPECT_TRUE(rates.contains(award.attribute("game_id").as_int()));
            EXPECT_TRUE(medals.insert(award.attribute("id").as_int()).second && number(award, "count") == 1);
        }
        if (!person.present) visits.insert(person.lastSeen);
        EXPECT_LE(visits.count(person.lastSeen), 2u) << "two may leave in the same second by chance";
    }
    // Makes sure that there were enough games for the last check to mean something.
    EXPECT_GT(missing.size(), 300u);
    for (const auto& [what, pages] : missing) EXPECT_EQ(pages, 0) << what;
}

TEST_F(HouseTest, TakesPicturesAndGivesThemBack) {
    visitor.openSocket();
    visitor.enroll("anna");
    Visitor web(server, true);
    // A form with one part: "--LINE" opens it, an empty line ends its headers, and "--LINE--"
    // closes it. The line break before the closing mark belongs to the mark, so the picture comes
    // back without it.
    const std::string form = "--LINE\r\nContent-Type: image/png\r\n\r\n\x89PNG picture\r\n--LINE--\r\n";
    const std::string type = "Content-Type: multipart/form-data; boundary=LINE\r\n";
    EXPECT_NE(web.http("POST", "/tools/avatarset.php?key=stranger", form, type).find("<error"), std::string::npos);
    EXPECT_NE(web.http("POST", "/tools/avatarset.php?key=" + visitor.keys.key, form, type).find("<ok"),
              std::string::npos);
    EXPECT_STREQ(visitor.pushed("/lobby/avatar_refresh").child("user").attribute("avatar").value(), "0");
    // The folder is the last two digits of the id, and the file its six digits: player 1234 is at
    // /avatar_big/34/001234.jpg.
    EXPECT_TRUE(web.http("GET", fmt::format("/avatar_big/{:02}/{:06}.jpg?", visitor.user % 100, visitor.user))
                    .ends_with("\r\n\r\n\x89PNG picture"));

    const std::string added =
        web.http("POST", "/tools/adduserpic.php?AddUserpic&key=" + visitor.keys.key + "&type=0", form, type);
    // Skips the four characters of id=" and reads the digits up to the closing quote.
    const int id = std::atoi(added.c_str() + added.find("id=\"") + 4);
    const std::string list = fmt::format(R"(<users user="{0}" about="{0}"/>)", visitor.user);
    const auto photos = [&] {
        return visitor.ask("cmd_ctp", "/user/photo/list", list)
            .child("ok")
            .child("users")
            .child("user")
            .child("photos");
    };
    EXPECT_EQ(photos().child("photo").attribute("id").as_int(), id);
    web.http("GET", fmt::format("/tools/adduserpic.php?DelUserpic&images={}&key={}", id, visitor.keys.key));
    EXPECT_FALSE(photos().child("photo"));
}

TEST_F(HouseTest, EverybodyHasAFaceThatFollowsHisProfile) {
    const auto come = [this](Visitor& line, const char* login) {
        line.openSocket();
        line.enroll(login);
        return server.service<People>().avatarOf(*server.service<People>().find(line.user));
    };
    Visitor boris(server);
    // Nobody has chosen a face yet, and still two players must not look alike.
    const int unknown = come(visitor, "anna");
    EXPECT_NE(unknown, come(boris, "boris"));
    // Clients send the avatar's number along, and keep it unless the server names another one.
    const auto save = [&](int gender, int avatar) {
        visitor.ask("cmd_ctp", "/session/user/profile/common/save",
                    fmt::format(R"(<user login="anna" nick="Anna" gender="{}" avatar="{}"/>)", gender, avatar));
        const pugi::xml_node user = visitor.pushed("/lobby/avatar_refresh").child("user");
        return user ? user.attribute("avatar").as_int() : avatar;
    };
    const int woman = save(2, unknown);
    EXPECT_NE(woman, unknown);
    // Saving the same profile again must not change the face.
    EXPECT_EQ(save(2, woman), woman);
    const auto face = [&](int avatar) {
        return Visitor(server).http("GET", fmt::format("/apple/avatar/ipad@2x/a{}@2x~ipad.png?", avatar));
    };
    // A new number alone would not do; the picture behind it has to be another one, too.
    EXPECT_NE(face(woman), face(unknown));
    const std::string form = "--LINE\r\n\r\n\x89PNG picture\r\n--LINE--\r\n";
    Visitor(server).http("POST", "/tools/avatarset.php?key=" + visitor.keys.key, form,
                         "Content-Type: multipart/form-data; boundary=LINE\r\n");
    // Takes the message about the upload away. Otherwise save() would read it in place of an
    // answer to its own request.
    visitor.pushed("/lobby/avatar_refresh");
    // The request names the old face, so the 0 must come from the server: it stands for the
    // player's own picture, and the changed gender doesn't replace it.
    EXPECT_EQ(save(1, woman), 0) << "a picture of her own stays";
}

TEST_F(HouseTest, LetsFriendsOfOtherNetworksIn) {
    Visitor web(server, true);
    const std::string answer =
        web.http("POST", "/auth/index.php", R"(<data><user social="vk" token="t" socid="5" project="44"/></data>)");
    // The name, the equals sign and the quote are 14 characters, so this is where the key begins.
    // It runs up to the next quote.
    const auto begin = answer.find("external_key=\"") + 14;
    visitor.openSocket();
    const std::string logon = fmt::format(R"(<session code="X"/><user secret="{}" action="logon_external"/>)",
                                          answer.substr(begin, answer.find('"', begin) - begin));
    // This visitor never enrolled. The key that the web page gave out is enough to be logged on
    // over the socket as a player with an id.
    EXPECT_TRUE(visitor.ask("cmd_ctr", "/session/user/logon", logon).child("ok").child("user").attribute("id"));
}
