/*
 * Fills three wheels with years, months and days and keeps the chosen date valid. Values come in
 * as texts through selectedMonth(), selectedDay() and selectedYear(), or as row numbers when a
 * wheel turns. Both ways clamp them and let showDays() fit the day wheel to the month; only a
 * turned wheel notifies listeners. Until the picker has started, the setters just store their
 * values, and onStart() brings them to the wheels.
 */
#include "ui/ZQVDatePicker.h"

#include "core/ZQCommon.h"
#include "core/ZQLocalizator.h"
#include "engine/Class.h"
#include "ui/Picker.h"
#include "ui/ZQVSinglePicker.h"

static const auto declaration = engine::Class<ZQVDatePicker>("ZQVDatePicker")
                                    .base<ZQVPickerBase>()
                                    .field("pickerMonth", &ZQVDatePicker::pickerMonth)
                                    .field("pickerDay", &ZQVDatePicker::pickerDay)
                                    .field("pickerYear", &ZQVDatePicker::pickerYear)
                                    .field("placeMonth", &ZQVDatePicker::placeMonth)
                                    .field("placeDay", &ZQVDatePicker::placeDay)
                                    .field("placeYear", &ZQVDatePicker::placeYear)
                                    .field("holder", &ZQVDatePicker::m_holder)
                                    .field("cell", &ZQVDatePicker::m_cell)
                                    .operation("onPickerItemChangedMonth", &ZQVDatePicker::onPickerItemChangedMonth)
                                    .operation("onPickerItemStopMonth", &ZQVDatePicker::onPickerItemStopMonth)
                                    .operation("onPickerItemChangedDay", &ZQVDatePicker::onPickerItemChangedDay)
                                    .operation("onPickerItemStopDay", &ZQVDatePicker::onPickerItemStopDay)
                                    .operation("onPickerItemChangedYear", &ZQVDatePicker::onPickerItemChangedYear)
                                    .operation("onPickerItemStopYear", &ZQVDatePicker::onPickerItemStopYear);

constexpr int months = 12, longestMonth = 31;

int ZQVDatePicker::daysInMonth(int month, int year) {
    // 2000 is divisible by 400 and has 29 days in February; 1900 is divisible by 100 only and has
    // 28.
    if (month == 2) return (year % 4 == 0 && year % 100 != 0) || year % 400 == 0 ? 29 : 28;
    return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : longestMonth;
}

std::string ZQVDatePicker::dayName(const std::string& month, std::string_view day, std::string_view year) {
    // Each month has its own localized pattern, "month.day5" for May, which takes the day as {0}
    // and the year as {1}. So a language can choose their order.
    return fmt::format(fmt::runtime(ZQLocalizator::text("month.day" + month)), day, year);
}

void ZQVDatePicker::onAwake() {
    ZQVPickerBase::onAwake();
    // Rows must be added in ascending order without gaps, because a row's number is turned into a
    // value by arithmetic: year 1990 is row 90, month 5 is row 4.
    for (int year = minYear; year <= maxYear; ++year) addRow(placeYear, std::to_string(year), std::to_string(year));
    for (int month = 1; month <= months; ++month)
        addRow(placeMonth, std::to_string(month), localizable(fmt::format("month.m{}", month)));
    // The wheel gets all 31 days once; showDays() later hides those that the month lacks.
    for (int day = 1; day <= longestMonth; ++day) addRow(placeDay, std::to_string(day), std::to_string(day));
    if (localizable("month.day1").starts_with("{0}")) pickerDay->object().toBack();  // as in "1 января 1990"
    preselectAll();
}

void ZQVDatePicker::onStart() {
    ZQVPickerBase::onStart();
    // Repeated because values set since onAwake() were only stored.
    preselectAll();
}

void ZQVDatePicker::addRow(engine::Object* place, const std::string& key, const std::string& text) {
    if (place && m_holder) ZQVScrollCellHolder::add(*m_holder, m_cell, *place, std::make_shared<PickerItem>(key, text));
}

void ZQVDatePicker::preselectAll() {
    // Year and month go first: the limit for the day depends on both.
    preselectYear();
    preselectMonth();
    preselectDay();
    showDays();
}

void ZQVDatePicker::preselectYear() {
    m_selectedYearInt = std::clamp(m_selectedYearInt, minYear, maxYear);
    if (pickerYear) pickerYear->SetElementImmediate(m_selectedYearInt - minYear);
}

void ZQVDatePicker::preselectMonth() {
    m_selectedMonthInt = std::clamp(m_selectedMonthInt, 1, months);
    if (pickerMonth) pickerMonth->SetElementImmediate(m_selectedMonthInt - 1);
}

void ZQVDatePicker::preselectDay() {
    // Uses the chosen month and year, so these must be in range already.
    m_selectedDayInt = std::clamp(m_selectedDayInt, 1, days());
    if (pickerDay) pickerDay->SetElementImmediate(m_selectedDayInt - 1);
}

void ZQVDatePicker::showDays() {
    const int last = days();
    if (placeDay) {
        int day = 0;
        // Counts the children from 1, so the place must hold just the day rows, in order. In
        // April, row 31 is switched off.
        for (engine::Object* row : placeDay->children()) row->setActive(++day <= last);
    }
    if (m_selectedDayInt <= last) return;
    // Going from 31 January to February 1990 gives last = 28, so the day becomes 28 and the wheel
    // goes to row 27.
    m_selectedDayInt = last;
    if (pickerDay) pickerDay->SetElement(last - 1);
}

void ZQVDatePicker::selectedMonth(const std::string& month) {
    // The number is stored as it is; preselectMonth() clamps it, now or in onStart().
    m_selectedMonthInt = month.empty() ? 1 : ZQCommon::stringToInt(month);
    if (!isStarted()) return;
    preselectMonth();
    showDays();
}

void ZQVDatePicker::selectedDay(const std::string& day) {
    m_selectedDayInt = day.empty() ? 1 : ZQCommon::stringToInt(day);
    if (isStarted()) preselectDay();  // before that, the year may still be set
}

void ZQVDatePicker::selectedYear(const std::string& year) {
    // Unlike month and day, the year is clamped even before the start.
    m_selectedYearInt = std::clamp(year.empty() ? minYear : ZQCommon::stringToInt(year), minYear, maxYear);
    if (!isStarted()) return;
    preselectYear();
    showDays();
}

void ZQVDatePicker::dayTurned(int row, const OnSelectItemDelegate& listeners) {
    // Rows count from 0 and days from 1. The clamp covers a wheel that stops on a row hidden for
    // this month.
    m_selectedDayInt = std::clamp(row + 1, 1, days());
    notify(listeners);
}

void ZQVDatePicker::monthTurned(int row, const OnSelectItemDelegate& listeners) {
    m_selectedMonthInt = std::clamp(row + 1, 1, months);
    // Comes before the notification, so that listeners don't get a day such as 31 April.
    showDays();
    notify(listeners);
}

void ZQVDatePicker::yearTurned(int row, const OnSelectItemDelegate& listeners) {
    m_selectedYearInt = std::clamp(row + minYear, minYear, maxYear);
    // A leap year may have been left: 29 February 2000 becomes 28 February when the year turns to
    // 2001.
    showDays();
    notify(listeners);
}

void ZQVDatePicker::notify(const OnSelectItemDelegate& listeners) const {
    // The numbers have no leading zeros, and dayName() relies on that for its key.
    const std::string month = std::to_string(m_selectedMonthInt), day = std::to_string(m_selectedDayInt),
                      year = std::to_string(m_selectedYearInt);
    listeners(dayName(month, day, year), month, day, year);
}
