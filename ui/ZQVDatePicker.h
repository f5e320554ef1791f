/*
 * Declares a date picker whose wheels and setters share one stored date. Wheel events enter by row
 * number and setters by text, and the private methods bring both into range. Listeners hear of
 * turned wheels only, not of the setters.
 */
#pragma once
#include "engine/Signal.h"
#include "ui/ZQVPickerBase.h"

class Picker;

/// Three wheels for a date. The day stays within the chosen month.
class ZQVDatePicker : public ZQVPickerBase {
public:
    /// Called with the date as a text, then month, day and year.
    using OnSelectItemDelegate =
        engine::Signal<const std::string&, const std::string&, const std::string&, const std::string&>;
    // Row 0 of the year wheel is minYear, so changing it shifts the rows and the default year
    // together.
    static constexpr int minYear = 1900, maxYear = 2100;

    // An empty text selects the first month, day or year.
    void selectedMonth(const std::string& month);
    // Before the start the day is kept unchecked, as the month and year that limit it may still
    // follow.
    void selectedDay(const std::string& day);
    void selectedYear(const std::string& year);
    // Months count from 1. A number that isn't a month gets 31 days.
    static int daysInMonth(int month, int year);
    /// "May 7 1990"
    static std::string dayName(const std::string& month, std::string_view day, std::string_view year);

    void onAwake() override;
    void onStart() override;
    // The changed and stop events of a wheel do the same work and differ only in whom they notify.
    void onPickerItemChangedMonth(int row) { monthTurned(row, onSelectItem); }
    void onPickerItemStopMonth(int row) { monthTurned(row, onSelectStopItem); }
    void onPickerItemChangedDay(int row) { dayTurned(row, onSelectItem); }
    void onPickerItemStopDay(int row) { dayTurned(row, onSelectStopItem); }
    void onPickerItemChangedYear(int row) { yearTurned(row, onSelectItem); }
    void onPickerItemStopYear(int row) { yearTurned(row, onSelectStopItem); }

    engine::WeakRef<Picker> pickerMonth, pickerDay, pickerYear;
    engine::WeakRef<engine::Object> placeMonth, placeDay, placeYear;
    // Without the holder, no rows are added to the wheels.
    engine::WeakRef<ZQVObject> m_holder, m_cell;
    int m_selectedMonthInt = 1, m_selectedDayInt = 1, m_selectedYearInt = minYear;
    OnSelectItemDelegate onSelectItem, onSelectStopItem;

private:
    void addRow(engine::Object* place, const std::string& key, const std::string& text);
    // Worked out anew at each call, so it follows the stored month and year.
    int days() const { return daysInMonth(m_selectedMonthInt, m_selectedYearInt); }
    void preselectYear();
    void preselectMonth();
    void preselectDay();
    void preselectAll();
    // Call it after each change of month or year.
    void showDays();
    void monthTurned(int row, const OnSelectItemDelegate& listeners);
    void dayTurned(int row, const OnSelectItemDelegate& listeners);
    void yearTurned(int row, const OnSelectItemDelegate& listeners);
    void notify(const OnSelectItemDelegate& listeners) const;
};
