#pragma once
#include "ui/PointerEvents.h"
#include "ui/Rectangle.h"
#include <chrono>

namespace Platform
{
using Date = std::chrono::year_month_day;
class Calendar;

// One day. Derive it to draw more; its template has a Label on itself or below, and perhaps a Panel.
class CalendarCell : public Component, public ClickHandler
{
public:
    Date Day() const { return _day; }
    Ref<Platform::Calendar> Owner() const { return _owner; } // none until it stands in one
    bool IsInMonth() const;                                  // the shown one
    bool IsAllowed() const;
    virtual void Redraw();
    void PointerClick(const PointerEvent&) override;

private:
    friend class Calendar;
    Ref<Platform::Calendar> _owner;
    Date _day{};
};

// The name above a column.
class CalendarHeaderCell : public Component
{
public:
    int Weekday = 1; // 1 Monday to 7 Sunday
    virtual void Redraw();
};

// A month in whole weeks from Monday. The cells fill its rectangle.
class Calendar : public Component
{
public:
    Ref<Object> CellTemplate, HeaderTemplate; // children that hide; the second may be missing
    Signal<void(Date)> Selected;              // by the player or SetDate

    Date SelectedDate() const { return _selected; }
    void SetDate(Date date);                   // shows its month; all cells have their dates before the first is drawn
    Date ShownMonth() const { return _shown; } // its first day
    void ShowMonth(Date month);
    void SetLimits(Date earliest, Date latest); // both can be chosen
    Date Earliest() const { return _earliest; }
    Date Latest() const { return _latest; }
    virtual bool IsWeekend(Date day) const; // holidays too, if you know them

    std::vector<Ref<CalendarCell>> Cells() const; // of the shown month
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
    void Place();

    Date _selected{}, _shown{};
    Date _earliest{std::chrono::year(1), std::chrono::January, std::chrono::day(1)};
    Date _latest{std::chrono::year(9999), std::chrono::December, std::chrono::day(31)};
    std::vector<Ref<CalendarCell>> _cells; // six weeks; a month may need fewer
    std::vector<Ref<CalendarHeaderCell>> _headers;
    size_t _count = 0;
};
}
