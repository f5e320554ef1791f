/*
 * Checks the texts that describe a table's rules: rows of captions and values for the options, and
 * short texts for the custom fields. A test makes a ZQMTable for a game, fills its m_convention
 * from a string or from XML, and reads the rows back by caption. The convention also takes from
 * its table, such as the handle, the chip price and the status, so these are set before the texts
 * are asked for. With an empty handle passed to toDictionary the table's own game counts.
 */
#include "models/ZQMConvention.h"

#include "core/ZQData.h"
#include "core/ZQLocalizator.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "tests/support/Online.h"

namespace {

struct Rules : Client {
    // The key is translated first, as rows go by their captions in the current language. "no row"
    // stands for a missing one, so that a test can also expect a row to be absent.
    static std::string at(const ZQMConvention::Rows& rows, const char* key) {
        const auto* found = rows.find(ZQLocalizator::text(key));
        return found ? *found : "no row";
    }
};

// Rows are kept by their captions. If two captions are equal, or one is empty, a row is lost.
TEST_F(Rules, EveryGameHasItsRowsInBothLanguages) {
    // One string with the options of many games; the counts below show that a game takes only its
    // own.
    const char* every =
        "maxscore=31,2:facedown=2:dobor=1:max_score=101:gredy=1:multi_hang=0:responsibility=1:replace=1:"
        "score_party=500:kharkov=1:deck=2:teamplay=1:gametype=2:priority=2:addnearonly=2:type_game=7:"
        "color=1:swapsides=1:mars=1:upstake=1:typebet=2:maxbullet=10:typegame=1:progress=0:exitpass=1:"
        "vist10=1:stalingrad=1:exitnot3=1:novistexitpass=1:bonuswidow=1:slidepass=1:passpassvist=1:"
        "firstlucid=1:oneplay=0:hidebet=1:timebet=90:roundtime=30:ace_marriage=1:raspisat=1:"
        "raspisat_forfeit=1:redeal=1:sotnya_public_talon=1:golden_kon=1:bochka_bidding=1:"
        "bidding_minus=-5:triple_five_nullify=0:config=1:house=0:safety=1";
    const std::pair<const char*, std::size_t> games[] = {
        {"bura", 6},        {"domino_kozel", 2},    {"debertz", 6},
        {"devatka", 5},     {"durak2_offline", 12}, {"joker", 5},
        {"nardid", 7},      {"nardik", 8},          {"pokers_texas", 4},
        {"preference", 14}, {"roulette_europe", 5}, {"blackjack_sixdeck", 5},
        {"thousand", 9},    {"shahmati", 5},        {"shashki", 5},
        {"poddavki", 5},    {"ugolki", 7},          {"pool_8", 4},
        {"snooker", 7},     {"slots_gusar", 0}};
    for (const char* language : {"en", "ru"}) {
        ZQLocalizator::localizator()->m_language = language;
        for (const auto& [handle, count] : games) {
            ZQMTable table(handle, 1, 1);
            table.m_expandCustom = "20,80";
            table.m_convention()->fromString(every);
            const auto rows = table.m_convention()->toDictionary(handle);
            // The list of games leaves out one row that comes on top: bura has 6 + 1 = 7, and
            // slots_gusar, with no options of its own, still has 1.
            EXPECT_EQ(rows->size(), count + 1) << language << handle;
            for (const auto& [caption, value] : *rows)
                EXPECT_FALSE(caption.empty() || value.empty()) << language << handle << ": " << caption;
        }
    }
    // Without a table there is nothing to describe, and the result is null.
    EXPECT_FALSE(ZQMConvention().toDictionary("bura"));
}

TEST_F(Rules, OptionsThatAreMissingOrStrange) {
    ZQMTable table("preference", 1, 1);
    table.m_chipPrice = 49;
    auto& rules = *table.m_convention();
    rules.fromString("a=1:b:c=2=3:typegame=0");
    EXPECT_EQ(rules.m_data.size(), 3u);
    EXPECT_EQ(rules.toDictionary("")->size(), 4u);
    EXPECT_EQ(at(*rules.toDictionary(""), "pref.info.whist_price"), "0.49");
    rules.clean();
    EXPECT_TRUE(rules.isCleaned());
    // After clean the rows are again the full set for preference, 14 + 1 = 15; before it,
    // typegame=0 had left 4.
    EXPECT_EQ(rules.toDictionary("")->size(), 15u);
    table.m_handle("bura");
    // clean has taken the options away, so the new game's row is there but its value is unknown.
    EXPECT_EQ(at(*rules.toDictionary(""), "bura.bura_full_info_maxscore"), "?");
    table.m_handle("pool_8");
    EXPECT_EQ(rules.toDictionary("")->size(), 4u);
    table.m_handle("blackjack_sixdeck");
    rules.m_xml(zqDataFromString(R"(<convention timebet="45" roundtime="60"/>)"));
    EXPECT_EQ(at(*rules.toDictionary(""), "blackjack.convention.time_bet"), "30");
    EXPECT_EQ(at(*rules.toDictionary(""), "blackjack.convention.time_round"), "Normal, 1 min");
    EXPECT_EQ(at(*rules.toDictionary(""), "blackjack.convention.hidebet"), "no row");
}

TEST_F(Rules, TheTierNamesTheBonusOfTheOwnStatus) {
    session().m_user = 7;
    // Before the semicolon stands the tier, after it the bonuses by the status they need. For
    // "5:x;3:10,5:20" and the own status 5, x is no known name and the number 5 gives club, and
    // the bonus is the 20 of status 5, not the 10 of 3. In "1;5:10" the own status 3 is too low,
    // so no percentage follows.
    const std::tuple<const char*, int, const char*, const char*> cases[] = {{"3", 1, "vip", ""},
                                                                            {"1:ordinary;3:10", 1, "ordinary", ""},
                                                                            {"1;3:10", 3, "ordinary", ", +10%"},
                                                                            {"1;5:10", 3, "ordinary", ", "},
                                                                            {"5:x;3:10,5:20", 5, "club", ", +20%"},
                                                                            {"9:gold;10:1", 1, "gold", ", "},
                                                                            {"9:gold;10:1", 10, "gold", ", +1%"}};
    for (const auto& [status, own, tier, bonus] : cases) {
        zqMe()->m_status(own);
        ZQMTable table("slots_gusar", 1, 1);
        table.m_status = status;
        EXPECT_EQ(at(*table.m_convention()->toDictionary(""), "user.status.status"),
                  ZQLocalizator::text(fmt::format("user.status.{}", tier)) + bonus)
            << status;
    }
}

TEST_F(Rules, CustomFieldsInWords) {
    // A game, its custom fields, their text in lists of tables, and their lines in the large view.
    const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
        {"bura", "31,2", "31", "Up to 31|-"},
        {"bura", "31,2,0", "31 face down", "Up to 31|-"},
        {"debertz", "500,0", "500", "Up to 500|Trumps: Moscow style"},
        {"domino_kozel", "5", "", "Up to "},
        {"domino_kozel", "5,101", "101", "Up to 101"},
        {"durak2_teams", "36,x", "36,x", "Cards in the deck: 36"},
        {"durak2_offline", "36,x", "36,x", ""},
        {"joker", "M", "short", "Game: Classic"},
        {"joker", "7", "short", "Game: Short"},
        {"nardid", "0", "-", "Mars: no"},
        {"nardid", "1,1", "M", "Colour: white|Mars: yes"},
        {"nardid", "1,1,5", "M", "Mars: yes"},
        {"nardid", "", "-", "Mars: no"},
        {"nardik", "5,2", "5", "Colour: white|Up to 5"},
        {"pokers_texas", "2", "PL", "Blinds: 10/20|Betting: pot limit"},
        {"preference", "", "-", "Kind: "},
        {"preference", "9,20", "-", "Kind: 9|Pool: 20"},
        {"thousand", "5", "-", "Giving up a hand: no"},
        {"thousand", "1,1,1", "PRA", "Giving up a hand: with a penalty|Golden round: yes"},
        {"shashki", "2,1", "white, by turns", "Colour: white|Swap colours: yes"},
        {"ugolki", "2,0", "4x3", "Camp: 4 × 3|Leaving the camp: at any time"},
        {"blackjack_sixdeck", "5", "5", ""}};
    for (const auto& [handle, custom, list, lines] : cases) {
        ZQMTable table(handle, 1, 1);
        // Shown in hundredths, 1000 is 10, which gives the blinds 10/20 for pokers_texas.
        table.m_chipPrice = 1000;
        const auto& rules = *table.m_convention();
        EXPECT_EQ(rules.expandCustomFieldTableList(custom), list) << handle << custom;
        // The lines are joined with a bar, so a case can give them as one string and a missing
        // line shows.
        EXPECT_EQ(fmt::format("{}", fmt::join(rules.expandCustomFieldBigTable(custom), "|")), lines)
            << handle << custom;
    }
}

TEST_F(Rules, TextsFollowTheOptionsKnownSoFar) {
    ZQMTable table("bura", 1, 1);
    const auto node = zqDataFromString(R"(<table custom2="31,1,2" info="maxscore=61,1:facedown=2"/>)");
    table.updateTableModelByXmlData(node);
    EXPECT_EQ(table.m_expandCustom, "31 open");
    // The same message gives another text the second time. At first the text is made before info
    // is read, so it shows the 31 of custom2; now maxscore=61 is known and goes before it.
    table.updateTableModelByXmlData(node);
    EXPECT_EQ(table.m_expandCustom, "61 open");
    EXPECT_EQ(table.m_expandCustoms2, (std::vector<std::string>{"Up to 61", "Discards face down"}));
    EXPECT_EQ(table.m_customs2.size(), 3u);

    // If its last field is empty, the older short form keeps the text. The newer one replaces it.
    const std::string desc = "0;2;0;;;;1;1;1;0;0;0;0;;;";
    table.updateTableModelByStringData(desc + ";", "");
    EXPECT_EQ(table.m_expandCustom, "61 open");
    table.updateTableModelByStringData2(desc + ";", "");
    EXPECT_EQ(table.m_expandCustom, "61");
    EXPECT_EQ(table.m_customs2.size(), 3u);
}

}  // namespace
