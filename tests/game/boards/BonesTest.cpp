// Dominoes on a table: the chain that snakes over the field, hands, the boneyard, and what the player does with a bone.
#include <random>

#include "core/ZQData.h"
#include "game/boards/BoneChain.h"
#include "game/boards/ZQMBoneDeck.h"
#include "game/boards/ZQMBoneSet.h"
#include "game/boards/ZQVBoneDeck.h"
#include "game/boards/ZQVBoneField.h"
#include "game/boards/ZQVBoneHandActive.h"
#include "game/table/ZQVGamePlace.h"
#include "tests/support/PieceTable.h"

using ZQ::Game::Common::Bone::BoneChain;

namespace {

/// The whole set as a chain of two branches, or of four from a spinner.
ZQMBones chain(unsigned seed, bool spinner) {
    ZQMBones set = ZQMBoneDeck::deck()->m_deck;
    std::shuffle(set.begin(), set.end(), std::minstd_rand(seed));
    // With a spinner the double six opens the chain, wherever the shuffle put it; otherwise the
    // first bone of the shuffled set does.
    ZQMBones bones = {spinner ? ZQMBone::bone("66") : set[0]};
    bones[0]->m_cross = spinner;
    for (const auto& bone : set) {
        if (bone->m_id() == bones[0]->m_id()) continue;
        bones.push_back(bone);
        // Slots go round the four branches: 1, 5, 9 are one branch and 3, 7, 11 another. A null
        // after each bone leaves the even slots empty, so two branches remain.
        if (!spinner) bones.push_back(nullptr);
    }
    return bones;
}

/// How many bones lie outside of the field, over another one, or away from the one before.
int misplaced(const BoneChain::Spots& spots, int columns, int rows) {
    std::set<std::pair<int, int>> taken;
    int wrong = 0;
    const auto touch = [](const BoneChain::Spot& a, const BoneChain::Spot& b) {
        const auto reach = [](int from, int length, int other, int size) {
            // Edges that just meet count as touching: a side from 0 of length 4 reaches one that
            // starts at 4, but not one at 5. Overlaps are left to the set of taken cells.
            return from <= other + size && other <= from + length;
        };
        return reach(a.at.x, a.lies() ? 4 : 2, b.at.x, b.lies() ? 4 : 2) &&
               reach(a.at.y, a.lies() ? 2 : 4, b.at.y, b.lies() ? 2 : 4);
    };
    for (std::size_t slot = 0; slot < spots.size(); ++slot) {
        const auto& spot = spots[slot];
        if (!spot) continue;
        // Slots 1 to 4 follow the first bone, later ones the slot four before, as 9 follows 5.
        // That slot must be filled, since it is read without a check; the first bone is compared
        // with itself.
        bool fits = touch(*spot, *spots[slot > 4 ? slot - 4 : 0]);
        for (int x = 0; x < (spot->lies() ? 4 : 2); ++x)
            for (int y = 0; y < (spot->lies() ? 2 : 4); ++y) {
                const int column = spot->at.x + x, row = spot->at.y + y;
                fits &= column >= 0 && column < columns && row >= 0 && row < rows;
                // emplace tells whether the cell was still free, so the bone laid later is the one
                // that counts as wrong.
                fits &= taken.emplace(column, row).second;
            }
        wrong += !fits;
    }
    return wrong;
}

TEST(BoneChain, StaysOnItsField) {
    // Four shapes of field, 200 seeds and both kinds of opening make 1600 layouts.
    for (const auto& [columns, rows] : {std::pair(96, 54), {48, 26}, {40, 40}, {30, 60}})
        for (unsigned seed = 0; seed < 200; ++seed)
            for (const bool spinner : {false, true})
                EXPECT_EQ(misplaced(BoneChain(columns, rows).lay(chain(seed, spinner)), columns, rows), 0)
                    << columns << " x " << rows << ", chain " << seed << (spinner ? " with a spinner" : "");
}

using Bones = PiecesAtTable;

TEST_F(Bones, HandsLieInTheMiddleOfTheirRows) {
    auto* seven = ZQVBoneHandLine::hand(ZQMBoneHand::hand("00,11,22,33,44,55,66"), *table, nullptr, "Hand");
    // Neighbours are 85 apart, so seven bones reach from -255 to 255 around the middle.
    EXPECT_EQ(at(*seven, 0), "-255 0");
    EXPECT_EQ(at(*seven, 1), "-170 0") << "a short side and 25";
    auto* narrow = ZQVBoneHandLine::hand(ZQMBoneHand::hand("00,11,22"), *table, nullptr, "Hand", {{"m_maxOffset", 50}});
    EXPECT_EQ(at(*narrow, 0), "-30 0");
    const auto many = ZQMBoneHand::hand();
    const auto set = ZQMBoneDeck::deck();
    for (const auto& bone : set->m_deck)
        if (many->boneCount() < 20) many->boneAdd(bone);
    auto* rows = ZQVBoneHandLine::hand(many, *table, nullptr, "Hand");
    // Eighteen bones about 31 apart begin at -263. The two that are left over, 18 and 19, stand
    // around the middle again, at about -15 and 15.
    EXPECT_EQ(at(*rows, 0), "-263 0");
    EXPECT_EQ(at(*rows, 18), "-15 -35") << "the second row has a middle of its own";
}

TEST_F(Bones, FanAroundAPlayer) {
    auto* seat = engine::Object::make("Seat", &rectangle("Field"))->add<ZQVGamePlace>();
    seat->m_align("DC");
    auto* fan = ZQVBoneHandFan::handFan(ZQMBoneHand::hand("00,11,22,33"), *table, *seat);
    house.run(1);
    std::string angles;
    for (const auto& bone : fan->m_bones) angles += fmt::format("{} ", std::round(bone->rotation()));
    // Angles run from 0 to 360, so 355 and 340 stand for -5 and -20: each bone is turned 15
    // degrees further than the one before.
    EXPECT_EQ(angles, "25 10 355 340 ");
    EXPECT_TRUE(fan->m_bones[0]->disclosed()) << "whose faces nobody sees";
}

TEST_F(Bones, LieAtTheirOwnSeatWhereTwoHaveTheSamePlaces) {
    for (const char* marker : {"Left", "Right"}) {
        // In the second pass the first side is still there with a Row of its own, so the name
        // alone fits two places and the seat must decide.
        engine::Object* side = engine::Object::make(marker, &table->object());
        engine::Object::make("card", engine::Object::make("Row", side))->transform().setSize({60, 90});
        auto* seat = engine::Object::make("Seat", side)->add<ZQVGamePlace>();
        const auto* hand = ZQVBoneHandLine::hand(ZQMBoneHand::hand("00,11"), *table, seat, "Row");
        EXPECT_EQ(hand->object().parent()->parent(), side) << marker;
    }
}

TEST_F(Bones, ComeFromTheBoneyardAndGoBack) {
    const auto yard = ZQMBoneDeck::deck();
    yard->fill(4);
    auto* heap = ZQVBoneDeck::deck(yard, *table, "Field");
    house.frame();
    EXPECT_EQ(heap->stateCurrent(), "widow4");
    const auto mine = ZQMBoneHand::hand();
    auto* hand = ZQVBoneHandLine::hand(mine, *table, nullptr, "Hand");
    for (int i = 0; i < 3; ++i) yard->boneLast()->move(mine);
    EXPECT_EQ(heap->stateCurrent(), "widow1");
    EXPECT_EQ(at(*hand, 0), "-85 0");
    mine->boneAt(1)->move(mine, yard);
    // Two bones 85 apart begin at -42.5, which shows as -42; the three before began at -85.
    EXPECT_EQ(at(*hand, 0), "-42 0") << "the others close up";
    EXPECT_EQ(heap->stateCurrent(), "widow2");
    // The bone is added directly, without a move from anywhere. The move after that names just the
    // target, so the source must be known already.
    mine->boneAdd(ZQMBone::bone("35"));
    mine->boneLast()->move(yard);
    EXPECT_EQ(mine->boneCount(), 2) << "it knew where it lay";
    mine->clean();
    house.run(1);
    EXPECT_TRUE(hand->object().findAll<ZQVBone>().empty());
}

TEST_F(Bones, SeveralMoveAsOneToPlacesOfTheirOwn) {
    // Hands are written by their numbers, while ids and toString count each half from one: 35 is
    // found as 46, 66 as 77, and 12 prints as 23.
    const auto mine = ZQMBoneHand::hand("35,66,12");
    const auto chain = ZQMBoneField::field();
    auto* hand = ZQVBoneHandLine::hand(mine, *table, nullptr, "Hand");
    auto* field = ZQVBoneField::field(chain, *table, "Field");
    const auto set = ZQMBoneSet::set();
    set->boneSet(mine->boneFind(77), 0);
    set->boneSet(mine->boneFind(46), 3);
    set->move(chain, 0.5f);
    EXPECT_EQ(mine->toString(), "23");
    EXPECT_EQ(chain->bonePos(chain->boneFind(46)), 3);
    EXPECT_EQ(at(*hand, 0), "0 0");
    house.run(1);
    EXPECT_GT(field->m_bones[3]->x(), field->m_bones[0]->x()) << "the third branch goes to the right";
    // Taking the first bone out makes nobody move up, so slot 3 stays slot 3.
    chain->boneFind(77)->move(mine);
    EXPECT_EQ(chain->bonePos(chain->boneFind(46)), 3) << "who stays keeps his branch";
}

TEST_F(Bones, ANumberNamedTwiceMeansTwoBones) {
    const auto mine = ZQMBoneHand::hand("35,35,12");
    // The hand has just one 12, so asking for two finds nothing at all, not the one that is there.
    EXPECT_EQ(mine->bonesFind("12,12"), nullptr);
    const auto both = mine->bonesFind("35,35");
    ASSERT_TRUE(both);
    both->move(ZQMBoneField::field());
    EXPECT_EQ(mine->toString(), "23");
}

TEST_F(Bones, ABadSetFromOutsideChangesNothing) {
    const auto yard = ZQMBoneDeck::deck("35,66");
    // Builds a deck's order with c1 to c26 holding their own index, so the cases differ in their
    // first and last entries alone.
    const auto node = [&](const char* first, const char* last) {
        auto data = std::make_shared<ZQData>("deck");
        data->attrAddStr("c0", first);
        for (std::size_t i = 1; i < 27; ++i) data->attrAdd(fmt::format("c{}", i), static_cast<std::int64_t>(i));
        if (last) data->attrAddStr("c27", last);
        return data;
    };
    EXPECT_FALSE(yard->shuffleMake(node("0", nullptr)));
    EXPECT_FALSE(yard->shuffleMake(node("0", "28")));
    EXPECT_FALSE(yard->shuffleMake(node("-1", "27")));
    EXPECT_FALSE(yard->fillFromNode(node("77", "66")));
    EXPECT_EQ(yard->shuffleTry("3,4"), nullptr);
    EXPECT_EQ(yard->toString(), "46,77");
    // A full order from 0 to 27 is taken. Printed as ids the first four are 11, 12, 22, 13, that
    // is 00, 01, 11, 02.
    EXPECT_TRUE(yard->shuffleMake(node("0", "27")));
    EXPECT_EQ(yard->toString().substr(0, 11), "11,12,22,13");
}

TEST_F(Bones, ABoneIsDraggedOrTappedToAPlaceOfTheChain) {
    const auto chain = ZQMBoneField::field("66");
    auto* field = ZQVBoneField::field(chain, *table, "Field");
    ZQVBoneHandActive* hand = nullptr;
    engine::WeakRef<ZQVBone> place;
    // hand is captured by reference because it is still null here and is replaced halfway; it must
    // be set before a bone is first picked up.
    table->offer = [&](std::int32_t id) {
        const auto model = ZQMBone::bone();
        model->m_id(id);
        chain->boneSet(model, 3);
        place = ZQVBone::bone(field->m_bonePrefab, *table, model);
        model->m_view = place.get();
        place->templated(true);
        field->placeBone(place, 3);
        field->displayBones(0);
        place->m_index = 3;
        place->m_active = true;
        hand->m_availBones = field->m_availBones;
    };
    const auto mine = ZQMBoneHand::hand("12,56,06");
    hand = ZQVBoneHandActive::handActive(mine, *table, nullptr, "Hand", {{"m_dragging", 1}});
    hand->bonesPropertyActive(nullptr, true);
    house.run(1);
    const engine::Vec2 from = middle(*hand->m_bones[1]), right = middle(*field) + engine::Vec2(75, 0) / 2.0f;
    drag(from, right - from);
    EXPECT_EQ(table->told, "places 67; drag 67 to 3; ");
    field->displayBones(0);
    EXPECT_EQ(chain->toString(), "77") << "the place is gone";

    hand->destroy();
    table->told.clear();
    hand = ZQVBoneHandActiveClick::handActive(mine, *table, nullptr, "Hand");
    hand->bonesPropertyActive(nullptr, true);
    house.run(1);
    tap(middle(*hand->m_bones[0]));
    EXPECT_TRUE(hand->m_bones[0]->m_highlightedBlue);
    tap(middle(*hand->m_bones[1]));
    EXPECT_FALSE(hand->m_bones[0]->m_highlightedBlue);
    tap(middle(*place));
    EXPECT_EQ(table->told, "places 23; places 67; drag 67 to 3; ");
}

}  // namespace
