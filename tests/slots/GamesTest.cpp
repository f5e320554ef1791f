// The machines as they ship: their templates must show what their descriptions say.
#include "engine/Image.h"
#include "engine/Sound.h"
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQWSlot.h"
#include "slots/bonus/ZQVSlotBonusFreespinAndMulti.h"
#include "slots/bonus/ZQVSlotBonusFreespinAndMultiOnRoulette.h"
#include "slots/bonus/ZQVSlotBonusRacegame.h"
#include "slots/bonus/ZQVSlotBonusTreasure.h"
#include "slots/bonus/ZQVSlotBonusTreasuryfind.h"
#include "slots/bonus/ZQVSlotCard.h"
#include "tests/support/Online.h"

namespace {

using namespace ZQ::Slot::Slots;
using namespace ZQ::Slot::Bonus;

/// How many parts and how many attempts a game's board has, as `info` in its description begins; empty for other games.
std::vector<std::size_t> sizes(SideGame& game) {
    // A race keeps its number of parts in a field; the two games below are measured by the boxes
    // or scores they hold. The order is parts, then attempts, as the caller joins them into text.
    if (auto* race = dynamic_cast<ZQVSlotBonusRacegame*>(&game))
        return {static_cast<std::size_t>(race->m_count), static_cast<std::size_t>(race->m_attempts)};
    if (auto* chests = dynamic_cast<ZQVSlotBonusTreasure*>(&game))
        return {chests->m_boxes.size(), static_cast<std::size_t>(chests->m_attempts)};
    if (auto* dig = dynamic_cast<ZQVSlotBonusTreasuryfind*>(&game))
        return {dig->m_scores.size(), static_cast<std::size_t>(dig->m_attempts)};
    // The caller takes an empty list as nothing to compare and skips the check.
    return {};
}

// The first of the pair is the handle, which leads to the description, sprites and sounds; the
// second names the template and the test case.
struct Shipped : Client, testing::WithParamInterface<std::pair<const char*, const char*>> {};

TEST_P(Shipped, ShowsWhatItsDescriptionHas) {
    const auto& [handle, name] = GetParam();
    const auto description = zqDataFromResource(fmt::format("xml/slots/{}_model", handle));
    ZQMSlotModel model(handle);
    ASSERT_TRUE(model.init(description));
    for (const auto& [id, symbol] : model.symbols())
        EXPECT_TRUE(engine::sprites::find(fmt::format("{}/symbol_{}", handle, id))) << id;

    // Views are keyed by game id, so two views with the same id would count as one.
    auto* machine = engine::templates::find(name)->clone();
    std::map<std::int32_t, SideGame*> views;
    for (auto* view : machine->findAll<SideGame>()) views[view->m_id] = view;
    const auto games = description->node("games");
    for (std::int32_t i = 0; i < games->nodeCount(); ++i) {
        const auto game = games->node(i);
        const std::int32_t id = game->attrInt("id");
        // These games must have no view of type SideGame in the machine, so for them a view that
        // is found is the failure. The handle is a C string; without std::string, the comparison
        // would be of pointers, not of text.
        const bool byOthers = id == ZQMSlotModel::BONUS_TYPE_MATCH3 || id == ZQMSlotModel::GAMBLE_TYPE_MATCH3 ||
                              (id == ZQMSlotModel::BONUS_TYPE_EXPANDING && handle == std::string("slots_snowqueen"));
        EXPECT_EQ(views.count(id), byOthers ? 0u : 1u) << "game " << id;
        // Indexing the map with a missing id would insert a null view, and the lines below
        // dereference it.
        if (!views.count(id)) continue;
        const std::string prizes = game->attrStr("info").value_or("");
        if (const auto board = sizes(*views[id]); !board.empty()) {
            // An info of "9,3;..." must match a board of 9 parts and 3 attempts. Without a
            // semicolon, the whole text is compared.
            EXPECT_EQ(prizes.substr(0, prizes.find(';')), fmt::format("{}", fmt::join(board, ","))) << "game " << id;
        }
        if (auto* boxes = dynamic_cast<ZQVSlotBonusFreespinAndMulti*>(views[id])) {
            // Two lists of n and m values have n - 1 and m - 1 commas, hence the 2. For
            // "1,2,3;2,4" that is 3 commas + 2 = 3 boxes + 2 multipliers.
            EXPECT_EQ(static_cast<std::size_t>(std::count(prizes.begin(), prizes.end(), ',')) + 2,
                      boxes->m_boxes.size() + boxes->m_multipliers.size());
        }
        if (dynamic_cast<ZQVSlotBonusFreespinAndMultiOnRoulette*>(views[id])) {
            const auto click = engine::soundClip(fmt::format("{}/roulette", handle));
            ASSERT_TRUE(click);
            EXPECT_LT(engine::lengthOf(click), 0.1f);  // it is played thirty times a second
        }
    }
}

INSTANTIATE_TEST_SUITE_P(
    Machines, Shipped,
    testing::Values(std::pair{"slots_gusar", "SlotsGusar"}, std::pair{"slots_pirates", "SlotsPirates"},
                    std::pair{"slots_piracyattack", "SlotsPiracyAttack"},
                    std::pair{"slots_snowqueen", "SlotsSnowQueen"}, std::pair{"slots_paradise", "SlotsParadise"},
                    std::pair{"slots_treasuryfind", "SlotsTreasuryFind"}, std::pair{"slots_mystery", "SlotsMystery"}),
    [](const auto& machine) { return std::string(machine.param.second); });

// Ids run through each suit from the two to the ace: 14 is the two of clubs, so 24 is the queen,
// ten further on.
TEST_F(Client, ADoubleUpShowsTheServersCard) {
    auto* card = engine::templates::find("SlotCard")->clone()->get<ZQVSlotCard>();
    const struct {
        std::int32_t id;
        const char *rank, *suit, *figure = "";
    } cases[] = {{13, "black_a", "spades"}, {14, "black_2", "clubs"},  {24, "black_q", "clubs", "clubs_q"},
                 {27, "red_2", "diamonds"}, {39, "red_a", "diamonds"}, {49, "red_j", "hearts", "hearts_j"}};
    // One card shows all cases in turn, so each call must also undo the last: after the queen
    // (24), the two of diamonds (27) has to hide the figure again.
    for (const auto& [id, rank, suit, figure] : cases) {
        card->showCard(id);
        EXPECT_THAT(card->m_digitalImage->sprite()->name, testing::EndsWith(rank)) << id;
        EXPECT_THAT(card->m_suitImage->sprite()->name, testing::EndsWith(suit)) << id;
        EXPECT_EQ(card->m_figureImage->object().active(), *figure != 0) << id;
        // Figure and suit images take turns. The suit's sprite is still set on a hidden image, so
        // it is checked for every card.
        EXPECT_NE(card->m_suitImage->object().active(), *figure != 0) << id;
        // An empty ending would match any name, so there is nothing to check here for a plain
        // card.
        if (*figure) {
            EXPECT_THAT(card->m_figureImage->sprite()->name, testing::EndsWith(figure)) << id;
        }
    }
}

}  // namespace
