#pragma once
#include "ui/PointerEvents.h"
#include "ui/Rectangle.h"
#include <chrono>

namespace Platform
{
using Date = std::chrono::year_month_day;
class Calendar;

// The cell of one day. Derive from it to draw more. Its template has a Label on the object or below, and may have a
// Panel.
class CalendarCell : public Component, public ClickHandler
{
public:
    Date Day() const { return _day; }
    Ref<Platform::Calendar> Owner() const { return _owner; } // null until it belongs to a calendar
    bool IsInMonth() const;                                  // in the shown month
    bool IsAllowed() const;
    virtual void Redraw();
    void PointerClick(const PointerEvent&) override;

private:
    friend class Calendar;
    Ref<Platform::Calendar> _owner;
    Date _day{};
};

// The name of a weekday above its column.
class CalendarHeaderCell : public Component
{
public:
    int Weekday = 1; // 1 Monday to 7 Sunday
    virtual void Redraw();
};

// Shows a month in whole weeks from Monday. The cells fill the calendar's rectangle.
class Calendar : public Component
{
public:
    Ref<Object> CellTemplate, HeaderTemplate; // hidden children; HeaderTemplate may be null
    Signal<void(Date)> Selected;              // the player, SetDate or the first showing (today) has changed the date

    Date SelectedDate() const { return _selected; }
    void SetDate(Date date); // also shows its month; sets the dates of all cells before it redraws the first
    Date ShownMonth() const { return _shown; } // the first day of that month
    void ShowMonth(Date month);
    void SetLimits(Date earliest, Date latest); // inclusive
    Date Earliest() const { return _earliest; }
    Date Latest() const { return _latest; }
    virtual bool IsWeekend(Date day) const; // override it to add holidays

    std::vector<Ref<CalendarCell>> Cells() const; // of the shown weeks
    void Redraw();

    void FieldsSet() override;
    void Activated() override;
    static void Fields(auto& self, auto&& field)
    {
        field("CellTemplate", self.CellTemplate);
        field("HeaderTemplate", self.HeaderTemplate);
        field("Selected", self.Selected);
    }

private:
    void Build();
    void ArrangeCells();

    Date _selected{}, _shown{};
    Date _earliest{std::chrono::year(1), std::chrono::January, std::chrono::day(1)};
    Date _latest{std::chrono::year(9999), std::chrono::December, std::chrono::day(31)};
    std::vector<Ref<CalendarCell>> _cells; // six weeks; a month may need fewer
    std::vector<Ref<CalendarHeaderCell>> _headers;
    size_t _count = 0; // of cells in the shown weeks
};
}
