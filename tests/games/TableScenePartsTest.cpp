// Optional parts of a table's scene besides its game.
#include "core/ZQData.h"
#include "engine/Text.h"
#include "games/blackjack/BalanceManager.h"
#include "games/blackjack/CameraManager.h"
#include "games/blackjack/ZQMBlackjack.h"
#include "games/blackjack/ZQMBlackjackDeck.h"
#include "games/roulette/CameraManager.h"
#include "localserver/Server.h"
#include "tests/support/Online.h"

namespace {

using namespace ZQ::Game::Blackjack;

// Reads a scene from text, clones it and lets one frame pass; the managers are then reached
// through static calls, without the scene. Two DebugManager classes share a name in different
// namespaces, so the flag set for blackjack must not show up in roulette.
TEST_F(Player, ATablesSceneHasItsPartsOnce) {
    engine::templates::read(R"(
        <object name="Scene">
          <ZQ::Game::Blackjack::Content::CameraManager desktopCameras="Desktop" mobileCameras="Mobile"/>
          <ZQ::Game::Blackjack::Content::DebugManager forceMobile="true"/>
          <ZQ::Game::Roulette::Content::DebugManager/>
          <ZQ::Game::Blackjack::BalanceManager balanceText="balance"/>
          <object name="Desktop"><object name="Bets"/><object name="Spins"/></object>
          <object name="Mobile"><object name="Bets"/><object name="Spins"/></object>
          <object name="balance"><Text/></object>
        </object>)",
                            "Scene");
    const engine::Object* scene = engine::templates::find("Scene")->clone();
    house.frame();
    ASSERT_THAT(engine::templates::problems(), testing::IsEmpty());
    EXPECT_TRUE(Content::DebugManager::getInstance()->forceMobile);
    EXPECT_FALSE(ZQ::Game::Roulette::Content::DebugManager::getInstance()->forceMobile);

    const auto shown = [&](const char* view) { return scene->find(view)->activeInTree(); };
    EXPECT_FALSE(shown("Mobile"));
    // The second call finds the spin view already open and has to leave it so; a toggle would
    // bring the bets back.
    Content::CameraManager::Spin();
    Content::CameraManager::Spin();
    EXPECT_TRUE(shown("Spins") && !shown("Bets"));
    Content::CameraManager::Bet();
    EXPECT_TRUE(shown("Bets") && !shown("Spins"));

    const auto* balance = scene->find("balance")->get<engine::Text>();
    // The amount is in hundredths: 123400 becomes 1,234.00. The text may need several frames to
    // follow, hence until().
    house.server().control("balance 123400");
    EXPECT_TRUE(house.until([&] { return balance->text() == "1,234.00"; })) << balance->text();
}

TEST(BlackjackDeck, MayBeAShoeOfSixDecks) {
    House house;
    // 312 is six times 52, and the numbering starts again with each pack: index 52 is the first
    // card of the second one, so its id is 1, not 53.
    const auto shoe = ZQMBlackjackDeck::deckBlackjack(312);
    ASSERT_EQ(shoe->m_deck.size(), 312);
    EXPECT_EQ(shoe->m_deck[52]->m_id(), 1);
    EXPECT_TRUE(shoe->shuffleMake());
    EXPECT_EQ(shoe->cardCount(), 312);
    EXPECT_EQ(ZQMBlackjackDeck::deckBlackjack(36)->m_deck.size(), 36);

    const auto data = zqData("position");
    // The cells come as a list in one attribute and have to arrive as separate whole numbers.
    data->fromString(R"(<position code="pair" id="2" cells="1,5" pay="11" min="100" max="5000"/>)");
    const ZQMBlackjackPosition position(data);
    EXPECT_EQ(position.m_cells, (std::vector{1, 5}));
    EXPECT_EQ(position.m_max, 5000);
}

}  // namespace
