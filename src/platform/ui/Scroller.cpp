#include "ui/Scroller.h"
#include "runtime/Instantiate.h"
#include <algorithm>
#include <utility>

namespace Platform
{
void Scroller::Attached()
{
    const Ref<Object> host = Host();
    _area = host->Get<ScrollArea>();
    if (!_area) _area = host->Add<ScrollArea>();
    Ref<Object> content = host->Find("Content");
    if (!content) content = Object::Create("Content", host);
    Rectangle::GetOrAdd(*content).Read("top *x0 pivot 0.5 1");
    _area->SetContent(content);
    _area->Changed.Add(*this, [this](glm::vec2) { Show(); });
    _area->GetRectangle().Resized.Add(*this, [this] { Show(); });
}

void Scroller::SetDelegate(Ref<ScrollerDelegate> delegate)
{
    _delegate = delegate;
    Reload();
}

void Scroller::Reload(float fraction)
{
    if (!_area || !_area->Content()) return; // the content was removed
    Refresh();
    SetPosition(fraction * std::max(0.0f, _content - ViewportSize()));
}

void Scroller::Refresh()
{
    if (!_area || !_area->Content()) return;
    _jump.Kill();
    // TakeCell takes the last unused cell first.
    std::ranges::sort(_cells, std::greater(), [](const auto& cell) { return cell ? cell->DataIndex : -1; });
    for (const auto& cell : std::exchange(_cells, {}))
        if (cell) Cache(*cell);
    _first = _end = 0;
    _rows.clear();
    Measure();
    _area->Scroll({0, 0}); // there may be fewer rows now
    Show();
}

void Scroller::Extend()
{
    if (!_area || !_area->Content()) return;
    Measure();
    Show();
}

void Scroller::Measure()
{
    _count = _delegate ? std::max(0, _delegate->NumberOfCells(*this)) : 0;
    const int columns = std::max(1, Columns);
    float at = _rows.empty() ? Padding.x : _rows.back().bottom + Spacing;
    for (int i = int(_rows.size()) * columns; i < _count; i += columns)
    {
        const float size = std::max(0.0f, _delegate->CellSize(*this, i));
        _rows.push_back({at, at + size});
        at += size + Spacing;
    }
    _content = (_rows.empty() ? at : at - Spacing) + Padding.y;
    _area->Content()->SetSize(1, _content);
}

Ref<ScrollerCell> Scroller::TakeCell(Ref<Object> original)
{
    for (size_t i = _waiting.size(); i--;)
        if (const auto cell = _waiting[i]; !cell || cell->_template == original.Id())
        {
            _waiting.erase(_waiting.begin() + ptrdiff_t(i));
            if (cell) return cell;
        }
    const Ref<Object> made = Instantiate(original, _area->Content()->Host());
    const auto cell = made ? made->Get<ScrollerCell>() : Ref<ScrollerCell>();
    if (cell) cell->_template = original.Id();
    return cell;
}

float Scroller::Position() const
{
    const Rectangle* content = _area->Content();
    return content ? content->Host()->LocalPosition().y + content->Local().max.y - _area->Area().max.y : 0;
}

void Scroller::SetPosition(float units) { _area->Scroll({0, units - Position()}); }

float Scroller::Goal(int index, float scrollerOffset, float cellOffset, bool withSpacing) const
{
    if (_rows.empty()) return 0;
    const int row = std::clamp(index, 0, _count - 1) / std::max(1, Columns);
    const Place& place = _rows[size_t(row)];
    const float gap = withSpacing ? Spacing : 0; // half of the gap on each side belongs to the cell
    const float point = std::lerp(place.top - gap / 2, place.bottom + gap / 2, cellOffset);
    return std::clamp(point - scrollerOffset * ViewportSize(), 0.0f, std::max(0.0f, _content - ViewportSize()));
}

Tween Scroller::Jump(float goal, Ease ease, float seconds)
{
    _jump.Kill();
    if (seconds <= 0) SetPosition(goal); // the tween then only calls `done`
    return _jump = Tween::Run(
                       *this, [this] { return Position(); }, goal, seconds, [this](float at) { SetPosition(at); })
                       .With(ease)
                       .OnRealTime();
}

int Scroller::RowAt(float from) const
{
    return int(std::ranges::lower_bound(_rows, from, std::less_equal(), &Place::bottom) - _rows.begin());
}

void Scroller::Show()
{
    if (!_delegate || _showing || !_area->Content()) return;
    struct Busy // a delegate may throw
    {
        bool& flag;
        explicit Busy(bool& f) : flag(f) { flag = true; }
        ~Busy() { flag = false; }
    } busy(_showing);
    const float top = Position();
    const int columns = std::max(1, Columns), rows = int(_rows.size());
    const int firstRow = std::max(0, RowAt(top) - 1);
    const int endRow =
        std::min(rows, int(std::ranges::lower_bound(_rows, top + ViewportSize(), {}, &Place::top) - _rows.begin()) + 1);
    const int first = firstRow * columns, end = std::min(_count, endRow * columns);
    if (first == _first && end == _end) return;
    std::erase_if(_cells, [&](const auto& cell) {
        const bool stays = cell && cell->DataIndex >= first && cell->DataIndex < end;
        if (!stays && cell) Cache(*cell);
        return !stays;
    });
    const int shownFirst = std::exchange(_first, first), shownEnd = std::exchange(_end, end);
    for (int i = first; i < end; ++i)
        if (i < shownFirst || i >= shownEnd) ShowCell(i);
}

void Scroller::ShowCell(int index)
{
    const auto cell = _delegate->CellView(*this, index);
    if (!cell) return;
    cell->DataIndex = index;
    _cells.push_back(cell);
    const int columns = std::max(1, Columns);
    const Place& row = _rows[size_t(index / columns)];
    Rectangle& place = Rectangle::GetOrAdd(*cell->Host());
    const float column = float(index % columns), share = 1 / float(columns);
    place.SetAnchors({column * share, 1}, {(column + 1) * share, 1});
    place.SetOffsets({columns > 1 && index % columns ? Spacing / 2 : 0, -row.bottom},
                     {columns > 1 && index % columns + 1 < columns ? -Spacing / 2 : 0, -row.top});
    cell->Host()->SetActive(true);
}

void Scroller::Cache(ScrollerCell& cell)
{
    cell.DataIndex = -1;
    cell.Host()->SetActive(false);
    cell.MovedToCache();
    _waiting.push_back(cell);
}
}
