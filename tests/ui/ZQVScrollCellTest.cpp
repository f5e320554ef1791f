/*
 * Checks that long lists stay cheap and that clipping hides only what is really out of view. In
 * the first test light holders stand for 10000 items, and a holder gets a real row only when it
 * comes into view; Row counts how many are made and how often they are told an item. The second
 * test moves a marked image about and asks after each frame whether it was culled. Positions are
 * changed first and read after a frame, because visibility is worked out there.
 */
#include "ui/ZQVScrollCell.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/ScrollView.h"
#include "engine/World.h"
#include "tests/support/Stage.h"

namespace {

using engine::Object;

class Row : public ZQVScrollCell {
public:
    Row() { ++made; }
    void setItem(engine::Value item) override {
        ZQVScrollCell::setItem(std::move(item));
        ++told;
    }
    // Shared by all rows, so a test compares it with an earlier count instead of with 0.
    static inline int made = 0;
    int told = 0;
};
const auto declaration = engine::Class<Row>("Row").base<ZQVScrollCell>();

struct LongList : Stage {};

TEST_F(LongList, MakesRowsWhenSeenAndDeactivatesHiddenOnes) {
    Object* view = put(R"(<use template="ScrollView" name="list"/><object name="row" active="false"><Row/></object>)");
    auto* scroll = view->find<engine::ScrollView>();
    auto* look = view->find<Row>();
    auto* holder = engine::templates::find("Holder")->get<ZQVScrollCellHolder>();
    // A row is 136 high, so 1000 / 136 gives 7 whole rows, and 2 more may show in part at the
    // ends: 9 in all.
    constexpr int count = 10000, seen = 1000 / 136 + 2;
    for (int i = 0; i < count; ++i)
        ZQVScrollCellHolder::add(*holder, look, *scroll->content, i)->setScroll(&scroll->object());
    // Taken after the holders are added, so that only rows made by looking at the list are
    // counted.
    const int before = Row::made;
    house.frame();
    EXPECT_LE(Row::made - before, seen);
    EXPECT_GT(Row::made - before, 5);

    const auto& holders = scroll->content->children();
    const auto active = [&] {
        std::vector<int> rows;
        // Holders without a row and rows that are switched off are left out; the rest give their
        // items from top to bottom.
        for (const Object* place : holders)
            if (const auto* cell = place->get<ZQVScrollCellHolder>()->getCell(); cell && cell->object().active())
                rows.push_back(static_cast<int>(cell->getItem().as<std::int64_t>(-1)));
        return rows;
    };
    EXPECT_EQ(active().front(), 0);
    scroll->setNormalizedPosition({0, 0.5f});
    house.frame();
    EXPECT_LE(active().size(), static_cast<std::size_t>(seen));
    EXPECT_NEAR(active().front(), count / 2, 10);
    // The jump makes rows for the new place only, not for the thousands passed on the way: 9 and 9
    // are at most 18.
    EXPECT_LE(Row::made - before, 2 * seen);

    // Back at the top, the first holder still has its row, which is now told about the new item.
    auto* first = holders[0]->get<ZQVScrollCellHolder>();
    auto* cell = dynamic_cast<Row*>(first->getCell());
    const int told = cell->told;
    // While the holder is out of view the new item is only kept. The row hears of it once, on
    // coming back.
    first->doSetItem(77);
    EXPECT_FALSE(first->isVisible());
    scroll->setNormalizedPosition({0, 1});
    house.frame();
    EXPECT_EQ(first->getCell(), cell);
    EXPECT_EQ(cell->told, told + 1);
    EXPECT_EQ(active().front(), 77);
    EXPECT_TRUE(first->isVisible());

    // The same if the list is scrolled while it is hidden.
    scroll->object().setActive(false);
    house.frame();
    scroll->setNormalizedPosition({0, 0.5f});
    scroll->object().setActive(true);
    house.frame();
    EXPECT_NEAR(active().front(), count / 2, 10);

    // A row is also visible through a view that is lower than the row.
    Object* slit = put(R"(<object name="slit" place="0 0 400 20"/>)")->child("slit");
    EXPECT_TRUE(std::any_of(holders.begin(), holders.end(), [&](const Object* place) {
        auto* row = place->get<ZQVScrollCellHolder>();
        row->setScroll(slit);
        return row->isVisible();
    }));
}

TEST_F(LongList, FindsWhatComesIntoViewFromARowThatIsNot) {
    std::string rows;
    for (int i = 0; i < 100; ++i)
        rows +=
            R"(<object name="row"><LayoutElement preferred="-1 136"/><object name="mark" place="0 0 50 50"><Image/></object></object>)";
    Object* view = put(R"(<use template="ScrollView" name="list"><set at="Content">)" + rows + "</set></use>");
    const auto* scroll = view->find<engine::ScrollView>();
    Object* mark = scroll->content->children().back()->child("mark");
    const auto seen = [&] {
        house.frame();
        return !mark->get<engine::Image>()->culled();
    };
    EXPECT_FALSE(seen());
    // The last row is far below the view, but its child now lies inside. Culling must therefore
    // not skip the children of a row that is out of view.
    mark->transform().setWorldPosition({500, 500, 0});
    EXPECT_TRUE(seen());
    scroll->content->transform().setAnchoredPosition({0, 700});  // the mark moves on with its row, out of view
    EXPECT_FALSE(seen());
    mark->transform().setAnchoredPosition({0, 0});
    EXPECT_FALSE(seen());
    // A hundred rows of 136 make 13600, so a mark 40000 high reaches from the last row into the
    // view.
    mark->transform().setSize({100, 40000});
    EXPECT_TRUE(seen());
    view->find("list")->get<engine::ClipRect>()->setEnabled(false);
    mark->transform().setSize({50, 50});
    EXPECT_TRUE(seen());  // nothing clips it
}

}  // namespace
