#include "localserver/Names.h"

using namespace localserver::names;

TEST(NamesTest, TheClubsNameIsTaken) {
    for (const char* name : {"The club",
                             "THE CLUB",
                             "the_club!",
                             "★ The-Club ★",
                             "TheClub",
                             "Club",
                             "Клуб",
                             "«КЛУБ»",
                             "The club: news",
                             "Клуб: новости",
                             "The club support",
                             "The cIub",
                             "The c1ub",
                             "The c|ub",
                             "|The club|",
                             "Клу6",
                             "Thе сlub",
                             "Тне Сlυb",
                             "KлYб",
                             "Thé çlüb",
                             "Ｔｈｅ　ｃｌｕｂ",
                             "𝐓𝐡𝐞 𝒄𝒍𝒖𝒃",
                             "ᴛʜᴇ ᴄʟᴜʙ",
                             "ꓔꓧꓰ ᑕᒪᑌᗷ",
                             "The cl\u200Bub",
                             "The c\x7Flub",
                             "Кл\u00ADуб",
                             "The cl\U0001F3FBub",
                             "\u202EThe\u2009cl\u200Aub",
                             "К\u0301л\uFE0Fуб"})
        EXPECT_TRUE(isClubs(name)) << name;
    for (const char* name :
         {"", "Влад Минаев", "Eric Lubin", "Fight club", "C. Lub", "Club Mate", "Club 27", "Club1", "The clubber",
          "Theo Club", "Клубника", "Клуб весёлых", "Бойцовский клуб", "I club", "Колобок", "Люба", "Klub", "|"})
        EXPECT_FALSE(isClubs(name)) << name;
}

TEST(NamesTest, ANameHasOneLine) {
    EXPECT_EQ(inOneLine("Anna\n\rИ Борис"), "Anna  И Борис");
    EXPECT_EQ(inOneLine("Ночная сова и ещё двадцать слов"), "Ночная сова и ещё двадца");
}
