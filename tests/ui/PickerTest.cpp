/*
 * Checks wheels of rows and pagers of pages, moved by simulated input and by code. The fixtures
 * build a view from markup with a given number of rows or pages and bind its notices to a
 * recorder, which the tests read after letting time run. Where a wheel or pager has come to rest
 * is read from the anchored position of its content, at 136 units a row or one pager's width a
 * page. The text and date pickers are connected to the same recorder through their signal.
 */
#include "ui/Picker.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Text.h"
#include "tests/support/Stage.h"
#include "ui/ZQVDatePicker.h"
#include "ui/ZQVFlag.h"
#include "ui/ZQVPager.h"
#include "ui/ZQVSinglePicker.h"

namespace {

using engine::Object;

// Records what it is told. The list of changes holds rows or pages, but days when a date picker
// reports.
class Rows : public engine::Component {
public:
    void onChanged(int row) { changed.push_back(row); }
    void onStop(int row) { stopped.push_back(row); }
    void onItem(const std::string& text, const std::string& key) { item = text + "=" + key; }
    void onDate(const std::string& text, const std::string&, const std::string& day, const std::string&) {
        item = text;
        // The day has to be a number, or std::stoi throws.
        changed.push_back(std::stoi(day));
    }
    std::vector<int> changed, stopped;
    std::string item;
};
const auto declaration =
    engine::Class<Rows>("Rows").operation("onChanged", &Rows::onChanged).operation("onStop", &Rows::onStop);

struct Wheels : Stage {
    Picker* wheel(int count) {
        std::string rows;
        for (int i = 0; i < count; ++i) rows += R"(<object name="row"><LayoutElement preferred="-1 136"/></object>)";
        Object* view = put(R"(<Rows/><use template="Picker" name="wheel"><set Picker.onItemChanged="onChanged"
            Picker.onItemStop="onStop"/><set at="Content">)" +
                           rows + "</set></use>");
        // Points at the recorder of the wheel built last, so a second call in the same test starts
        // with empty lists.
        told = view->get<Rows>();
        return view->find<Picker>();
    }
    // How far the content has moved up: row 3 is in the middle at 3 * 136 = 408.
    static float place(const Picker* wheel) { return wheel->content->transform().anchoredPosition().y; }
    Rows* told = nullptr;
};

TEST_F(Wheels, AFlickSettlesOnARowAndReportsItOnce) {
    Picker* picker = wheel(30);
    // The drag itself covers 300 / 136, about 2.2 rows. A row beyond 2 shows that the wheel ran on
    // after the release.
    swipe({500, 450}, {0, 300}, 6);
    EXPECT_TRUE(told->stopped.empty());
    house.run(6);
    ASSERT_EQ(told->stopped.size(), 1u);
    const int row = told->stopped[0];
    EXPECT_GT(row, 2);
    EXPECT_NEAR(place(picker), static_cast<float>(row) * 136, 1);
    EXPECT_EQ(told->changed.back(), row);
    // The wheel may not turn back on its way to the row.
    EXPECT_TRUE(std::is_sorted(told->changed.begin(), told->changed.end()));
}

TEST_F(Wheels, TapsAndCodeMoveItWithinItsRows) {
    Picker* picker = wheel(5);
    tap({500, 650});  // no row is above the first
    house.run(1);
    EXPECT_NEAR(place(picker), 0, 1);
    // This is 150 below the middle of the wheel. The next row lies from 68 to 204 below it, so the
    // tap is for that row.
    tap({500, 350});
    house.run(3);
    EXPECT_NEAR(place(picker), 136, 1);
    EXPECT_EQ(told->stopped, std::vector{1});
    // The second tap comes while the wheel is still on its way from row 1, and must count as well:
    // 1 + 2 = 3.
    for (int quick = 0; quick < 2; ++quick) tap({500, 350});
    house.run(3);
    EXPECT_NEAR(place(picker), 3 * 136, 1);
    // Five rows end at row 4, so 7 is cut to 4.
    picker->SetElementImmediate(7);
    EXPECT_FLOAT_EQ(place(picker), 4 * 136);
    house.run(1);
    EXPECT_EQ(told->stopped.back(), 4);

    // Without rows, neither the call nor the tap may report a change.
    Picker* empty = wheel(0);
    empty->SetElementImmediate(3);
    tap({500, 350});
    house.run(0.5);
    EXPECT_TRUE(told->changed.empty());
}

TEST_F(Wheels, ATextPickerTellsTextAndKeyFromTheOneItWasSetTo) {
    auto* picker = engine::templates::find("ZQVPickerString")->clone(canvas)->get<ZQVSinglePicker>();
    Rows* told = picker->object().add<Rows>();
    picker->onSelectItem.connect(told, &Rows::onItem);
    picker->setItems({{"7", "seven"}, {"8", "eight"}, {"9", "nine"}});
    // This second list has no effect: the picker keeps its three rows, as the count below shows.
    picker->setItems({{"1", "one"}});
    picker->selectedItem("8");
    house.run(0.5);
    EXPECT_EQ(told->item, "eight=8");
    EXPECT_EQ(picker->place_->children().size(), 3u);
    // An unknown key selects the first item.
    picker->selectedItem("none");
    house.run(0.5);
    EXPECT_EQ(told->item, "seven=7");
    // The capital letter doesn't matter: these two letters find nine.
    engine::input().text("Ni");
    house.run(0.5);
    EXPECT_EQ(told->item, "nine=9") << "letters lead there";
    EXPECT_EQ(engine::input().focused(), picker->object().find("Done")) << "Return takes it";

    picker = engine::templates::find("ZQVPickerCountry")->clone(canvas)->get<ZQVSinglePicker>();
    // The flag follows from the number before the dot, so 7.9 shows c7, while a key without a
    // number shows c0.
    picker->setItems({{"7.9", "seven"}, {"none", "nowhere"}});
    house.run(0.5);
    std::vector<std::string> flags;
    for (const auto* row : picker->object().findAll<ZQVPickerItemCountry>())
        flags.push_back(row->caption->text() + " " + row->m_flag->m_mainFlag->shownSprite()->name);
    EXPECT_THAT(flags, testing::ElementsAre("seven flag/c7", "nowhere flag/c0"));
}

TEST_F(Wheels, ADayStaysWithinItsMonth) {
    // A year divisible by 100 is a leap year only if 400 divides it too: 2000 has 29 days in
    // February, 1900 and 2100 have 28.
    for (const auto& [month, year, days] :
         {std::tuple{2, 1900, 28}, {2, 2000, 29}, {2, 2024, 29}, {2, 2100, 28}, {4, 2023, 30}, {12, 2023, 31}})
        EXPECT_EQ(ZQVDatePicker::daysInMonth(month, year), days) << month << " " << year;

    auto* picker = engine::templates::find("ZQVDatePicker")->clone(canvas)->get<ZQVDatePicker>();
    Rows* told = picker->object().add<Rows>();
    picker->onSelectItem.connect(told, &Rows::onDate);
    picker->selectedYear("2023");
    picker->selectedMonth("1");
    picker->selectedDay("31");
    house.run(1);
    EXPECT_EQ(picker->pickerDay->curSelected, 30);
    // The setters take months and days counted from 1, the wheels count rows from 0. So this turns
    // January to February, and the 31st, row 30, falls back to the 28th, row 27. Row 28, which is
    // the 29th, is hidden.
    picker->pickerMonth->SetElement(1);
    house.run(5);
    EXPECT_EQ(told->changed.back(), 28);
    EXPECT_EQ(picker->pickerDay->curSelected, 27);
    EXPECT_FALSE(picker->placeDay->children()[28]->active());
    // The year is cut to 2100, and the day to the 30 days of April. Both hold at once, without a
    // frame in between.
    picker->selectedYear("2500");
    picker->selectedMonth("4");
    picker->selectedDay("31");
    EXPECT_EQ(picker->m_selectedYearInt, 2100);
    EXPECT_EQ(picker->m_selectedDayInt, 30);

    picker = engine::templates::find("ZQVDatePicker")->clone(canvas)->get<ZQVDatePicker>();
    // The year comes last here, and the 29th must still be selected once 2000 makes it a valid
    // day.
    picker->selectedMonth("2");
    picker->selectedDay("29");
    picker->selectedYear("2000");
    house.run(1);
    EXPECT_EQ(picker->m_selectedDayInt, 29);
    EXPECT_EQ(picker->pickerDay->curSelected, 28);
    // The February of this row's year has 28 days, so the 29th gives way.
    picker->pickerYear->SetElement(101);
    house.run(5);
    EXPECT_EQ(picker->m_selectedDayInt, 28);
}

struct Pages : Stage {
    ZQVPager* pager(int count) {
        std::string pages;
        for (int i = 0; i < count; ++i) pages += R"(<object name="page"><Image/></object>)";
        Object* view = put(
            R"(<Rows/><use template="Pager" name="pager" place="0 0 800 400"><set ZQVPager.onPageChanged="onChanged"/>
            <set at="Content">)" +
            pages + "</set></use>");
        told = view->get<Rows>();
        return view->find<ZQVPager>();
    }
    Rows* told = nullptr;
};

TEST_F(Pages, ASwipeTurnsOnePageAndASlowDragTheNearest) {
    ZQVPager* book = pager(3);
    const auto transform = [&] { return book->content->transform().anchoredPosition().x; };
    // Fast and only 300 of the page's 800 units, less than half, yet it turns the page.
    swipe({700, 500}, {-300, 0}, 4);
    house.run(2);
    EXPECT_EQ(told->changed, std::vector{1});
    EXPECT_NEAR(transform(), -800, 1);
    swipe({700, 500}, {-200, 0}, 120);  // slow, and not half a page
    house.run(2);
    EXPECT_EQ(told->changed, std::vector{1});
    EXPECT_NEAR(transform(), -800, 1);
    book->next();
    house.run(2);
    // The pager is already on the last of its three pages, so this call moves and reports nothing.
    book->next();
    house.run(2);
    EXPECT_EQ(told->changed, (std::vector{1, 2}));
    EXPECT_NEAR(transform(), -1600, 1);

    // A pager without pages accepts the call and reports nothing.
    pager(0)->next();
    house.run(0.5);
    EXPECT_TRUE(told->changed.empty());
}

TEST_F(Pages, ResizingThePagerKeepsThePage) {
    ZQVPager* book = pager(4);
    book->next();
    house.run(2);
    // Page 1 lies one width to the left, at -300 and then at -1300. A new size is no turn of the
    // page, so the single report from before stays the only one.
    for (const float width : {300, 1300}) {
        engine::input().press(0, {700, 500});
        engine::input().move(0, {650, 500});  // also in the middle of a drag
        house.run(1);
        book->transform().setSize({width, 400});
        house.run(0.1);
        engine::input().release(0, {650, 500});
        house.run(2);
        EXPECT_EQ(told->changed, std::vector{1});
        EXPECT_NEAR(book->content->transform().anchoredPosition().x, -width, 1);
    }
}

TEST_F(Pages, OfTwoPagesTheNearerOneShowsAfterADrag) {
    Object* view = put(R"(<object name="v" place="0 0 400 400"><ScrollView horizontal="true" vertical="false"/><Pager/>
        <object name="content" anchor="leftEdge" pivot="0 0.5" place="0 0 800 0"/></object>)");
    auto* scroll = view->find<engine::ScrollView>();
    auto* pager = view->find<Pager>();
    // What counts is the way dragged, not the end that is nearer: from 0.1 to 0.35 is 0.25 and
    // goes on to 1, while 0.19 falls back to 0. The same holds from the other side. A drag that
    // begins at exactly 0.5 stays where it was left.
    for (const auto& [from, to, settled] : {std::tuple{0.1f, 0.35f, 1.f},
                                            {0.1f, 0.29f, 0.f},
                                            {0.9f, 0.71f, 1.f},
                                            {0.9f, 0.6f, 0.f},
                                            {0.5f, 0.9f, 0.9f}}) {
        scroll->setNormalizedPosition({from, 0});
        // The handlers are called directly and the result is read without running a frame, so the
        // pager has to settle at once.
        pager->onBeginDrag();
        scroll->setNormalizedPosition({to, 0});
        pager->onEndDrag();
        EXPECT_NEAR(scroll->normalizedPosition().x, settled, 0.001f) << from << " " << to;
    }
}

}  // namespace
