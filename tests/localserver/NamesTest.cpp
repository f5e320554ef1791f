/*
 * Checks which names count as the club's own and how a name is made to fit one line.
 */
#include "localserver/Names.h"

using namespace localserver::names;

TEST(NamesTest, TheClubsNameIsTaken) {
    for (const char* name : {"The club", "THE CLUB", "Клуб", "КЛУБ"}) EXPECT_TRUE(isClubs(name)) << name;
    for (const char* name : {"", "Fight club", "The clubber", "Клубника"}) EXPECT_FALSE(isClubs(name)) << name;
}

TEST(NamesTest, ANameHasOneLine) {
    EXPECT_EQ(inOneLine("Anna\n\rИ Борис"), "Anna  И Борис");
    // Cut to 24 characters, not bytes.
    EXPECT_EQ(inOneLine("Ночная сова и ещё двадцать слов"), "Ночная сова и ещё двадца");
}
