#include "ui/Calendar.h"
#include "runtime/Clock.h"
#include "runtime/Instantiate.h"
#include "ui/Group.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include <algorithm>
#include <fmt/format.h>

namespace Platform
{
namespace
{
constexpr int DaysPerWeek = 7, MaxWeeks = 6;

using std::chrono::sys_days;

Date Today() { return Date(std::chrono::floor<std::chrono::days>(Clock::LocalNow())); }
Date FirstOf(Date date) { return {date.year(), date.month(), std::chrono::day(1)}; }

template<class Cell> Ref<Cell> Copy(Ref<Object> original, Ref<Object> parent)
{
    const Ref<Object> copy = Instantiate(original, parent);
    copy->SetActive(true);
    return copy->Get<Cell>();
}
}

bool CalendarCell::IsInMonth() const { return _owner && FirstOf(_day) == _owner->ShownMonth(); }
bool CalendarCell::IsAllowed() const { return _owner && _day >= _owner->Earliest() && _day <= _owner->Latest(); }

void CalendarCell::Redraw()
{
    if (!_owner) return;
    const bool isChosen = _day == _owner->SelectedDate();
    const bool isAllowed = IsAllowed();
    const char* colour = "bone";
    const char* state = "";
    if (isChosen)
    {
        colour = "brass.light";
        state = "chosen";
    }
    else
    {
        if (!IsInMonth() || !isAllowed)
            colour = "ash";
        else if (_owner->IsWeekend(_day))
            colour = "warn";
        if (!isAllowed) state = "disabled";
    }
    if (const auto label = Host()->FindInChildren<Label>(true))
    {
        label->SetText(fmt::format("{}", unsigned(_day.day())));
        label->SetColour(Theme::Colour(colour));
    }
    if (const auto panel = Host()->Get<Panel>()) panel->State = state;
}

void CalendarCell::PointerClick(const PointerEvent&)
{
    if (IsAllowed() && GroupState::TakesInput(*Host())) _owner->SetDate(_day);
}

void CalendarHeaderCell::Redraw()
{
    static constexpr const char* Names[] = {"Mo", "Tu", "We", "Th", "Fr", "Sa", "Su"};
    if (const auto label = Host()->FindInChildren<Label>(true)) label->SetText(Names[Weekday - 1]);
}

void Calendar::FieldsSet()
{
    for (const auto& original : {CellTemplate, HeaderTemplate})
        if (original) original->SetActive(false);
}

void Calendar::Activated()
{
    if (_cells.empty()) SetDate(_selected.ok() ? _selected : Today());
}

bool Calendar::IsWeekend(Date day) const { return std::chrono::weekday(sys_days(day)).iso_encoding() >= 6; }

void Calendar::SetLimits(Date earliest, Date latest)
{
    _earliest = earliest;
    _latest = latest;
    Redraw();
}

void Calendar::SetDate(Date date)
{
    if (!date.ok()) return;
    const bool hasChanged = std::exchange(_selected, date) != date;
    ShowMonth(date);
    if (hasChanged) Selected(date);
}

void Calendar::Build()
{
    if (!_cells.empty() || !CellTemplate) return;
    for (int i = 0; HeaderTemplate && i < DaysPerWeek; ++i)
        if (const auto cell = Copy<CalendarHeaderCell>(HeaderTemplate, Host()))
            _headers.emplace_back(cell)->Weekday = i + 1;
    for (int i = 0; i < MaxWeeks * DaysPerWeek; ++i)
        if (const auto cell = Copy<CalendarCell>(CellTemplate, Host())) _cells.emplace_back(cell)->_owner = *this;
}

void Calendar::ShowMonth(Date month)
{
    if (!month.ok()) return;
    Build();
    _shown = FirstOf(month);
    const sys_days first(_shown), last = sys_days(_shown + std::chrono::months(1)) - std::chrono::days(1);
    const sys_days monday = first - std::chrono::days(std::chrono::weekday(first).iso_encoding() - 1);
    const auto weeks = (last - monday).count() / DaysPerWeek + 1;
    _count = std::min(_cells.size(), size_t(weeks * DaysPerWeek));
    for (size_t i = 0; i < _cells.size(); ++i)
        _cells[i]->_day = Date(monday + std::chrono::days(i));
    ArrangeCells();
    Redraw();
}

void Calendar::ArrangeCells()
{
    constexpr float Margin = 1; // units around each cell
    const float headerHeight = _headers.empty() ? 0 : Rectangle::GetOrAdd(*HeaderTemplate).Size().y;
    const float weekHeight =
        (Rectangle::GetOrAdd(*Host()).Size().y - headerHeight) / float(_count / size_t(DaysPerWeek));
    const auto arrange = [](Object& cell, size_t column, float top, float height) {
        Rectangle& rectangle = Rectangle::GetOrAdd(cell);
        rectangle.SetAnchors({float(column) / DaysPerWeek, 1}, {float(column + 1) / DaysPerWeek, 1});
        rectangle.SetOffsets({Margin, Margin - top - height}, {-Margin, -Margin - top});
    };
    for (size_t i = 0; i < _headers.size(); ++i)
        arrange(*_headers[i]->Host(), i, 0, headerHeight);
    for (size_t i = 0; i < _cells.size(); ++i)
    {
        const bool isShown = i < _count;
        _cells[i]->Host()->SetActive(isShown);
        const size_t week = i / DaysPerWeek, weekday = i % DaysPerWeek;
        if (isShown) arrange(*_cells[i]->Host(), weekday, headerHeight + weekHeight * float(week), weekHeight);
    }
}

void Calendar::Redraw()
{
    for (const auto& header : _headers)
        header->Redraw();
    for (const auto& cell : Cells())
        cell->Redraw();
}

std::vector<Ref<CalendarCell>> Calendar::Cells() const { return {_cells.begin(), _cells.begin() + ptrdiff_t(_count)}; }
}
