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
    const bool chosen = _day == _owner->SelectedDate();
    if (const auto label = Host()->InChildren<Label>(true))
    {
        label->SetText(fmt::format("{}", unsigned(_day.day())));
        label->SetColour(Theme::Colour(chosen                         ? "brass.light"
                                       : !IsInMonth() || !IsAllowed() ? "ash"
                                       : _owner->IsWeekend(_day)      ? "warn"
                                                                      : "bone"));
    }
    if (const auto panel = Host()->Get<Panel>()) panel->State = chosen ? "chosen" : IsAllowed() ? "" : "disabled";
}

void CalendarCell::PointerClick(const PointerEvent&)
{
    if (IsAllowed() && GroupState::TakesInput(*Host())) _owner->SetDate(_day);
}

void CalendarHeaderCell::Redraw()
{
    static constexpr const char* Names[] = {"Mo", "Tu", "We", "Th", "Fr", "Sa", "Su"};
    if (const auto label = Host()->InChildren<Label>(true)) label->SetText(Names[Weekday - 1]);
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
    const bool isOther = std::exchange(_selected, date) != date;
    ShowMonth(date);
    if (isOther) Selected(date);
}

void Calendar::Build()
{
    if (!_cells.empty() || !CellTemplate) return;
    for (int i = 0; HeaderTemplate && i < 7; ++i)
        if (const auto cell = Copy<CalendarHeaderCell>(HeaderTemplate, Host()))
            _headers.emplace_back(cell)->Weekday = i + 1;
    for (int i = 0; i < 42; ++i)
        if (const auto cell = Copy<CalendarCell>(CellTemplate, Host())) _cells.emplace_back(cell)->_owner = *this;
}

void Calendar::ShowMonth(Date month)
{
    if (!month.ok()) return;
    Build();
    _shown = FirstOf(month);
    const sys_days first(_shown), last = sys_days(_shown + std::chrono::months(1)) - std::chrono::days(1);
    const sys_days from = first - std::chrono::days(std::chrono::weekday(first).iso_encoding() - 1);
    _count = std::min(_cells.size(), size_t((last - from).count() / 7 + 1) * 7);
    for (size_t i = 0; i < _cells.size(); ++i)
        _cells[i]->_day = Date(from + std::chrono::days(i));
    ArrangeCells();
    Redraw();
}

void Calendar::ArrangeCells()
{
    const float head = _headers.empty() ? 0 : Rectangle::GetOrAdd(*HeaderTemplate).Size().y;
    const float height = (Rectangle::GetOrAdd(*Host()).Size().y - head) / float(_count / 7);
    const auto place = [](Object& cell, size_t column, float top, float size) {
        Rectangle& r = Rectangle::GetOrAdd(cell);
        r.SetAnchors({float(column) / 7, 1}, {float(column + 1) / 7, 1});
        r.SetOffsets({1, 1 - top - size}, {-1, -1 - top});
    };
    for (size_t i = 0; i < _headers.size(); ++i)
        place(*_headers[i]->Host(), i, 0, head);
    for (size_t i = 0; i < _cells.size(); ++i)
    {
        _cells[i]->Host()->SetActive(i < _count);
        if (i < _count) place(*_cells[i]->Host(), i % 7, head + height * float(i / 7), height);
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
