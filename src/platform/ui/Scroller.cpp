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
    _area->Changed.Add(*this, [this](glm::vec2) { UpdateCells(); });
    _area->GetRectangle().Resized.Add(*this, [this] { UpdateCells(); });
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
    SetPosition(fraction * std::max(0.0f, _contentSize - ViewportSize()));
}

void Scroller::Refresh()
{
    if (!_area || !_area->Content()) return;
    _jump.Kill();
    // TakeCell takes the last unused cell first.
    std::ranges::sort(_cells, std::greater(), [](const auto& cell) { return cell ? cell->DataIndex : -1; });
    for (const auto& cell : std::exchange(_cells, {}))
        if (cell) MoveToCache(*cell);
    _firstCell = _endCell = 0;
    _rows.clear();
    MeasureNewRows();
    _area->Scroll({0, 0}); // there may be fewer rows now
    UpdateCells();
}

void Scroller::Extend()
{
    if (!_area || !_area->Content()) return;
    MeasureNewRows();
    UpdateCells();
}

void Scroller::MeasureNewRows()
{
    _cellCount = _delegate ? std::max(0, _delegate->NumberOfCells(*this)) : 0;
    const int columns = std::max(1, Columns);
    float top = _rows.empty() ? Padding.x : _rows.back().bottom + Spacing;
    for (int i = int(_rows.size()) * columns; i < _cellCount; i += columns)
    {
        const float height = std::max(0.0f, _delegate->CellSize(*this, i));
        _rows.push_back({top, top + height});
        top += height + Spacing;
    }
    _contentSize = (_rows.empty() ? top : top - Spacing) + Padding.y;
    _area->Content()->SetSize(1, _contentSize);
}

Ref<ScrollerCell> Scroller::TakeCell(Ref<Object> original)
{
    for (size_t i = _unusedCells.size(); i--;)
    {
        const auto cell = _unusedCells[i];
        if (cell && cell->_template != original.Id()) continue;
        _unusedCells.erase(_unusedCells.begin() + ptrdiff_t(i)); // also if it was destroyed
        if (cell) return cell;
    }
    const Ref<Object> copy = Instantiate(original, _area->Content()->Host());
    const auto cell = copy ? copy->Get<ScrollerCell>() : Ref<ScrollerCell>();
    if (cell) cell->_template = original.Id();
    return cell;
}

float Scroller::Position() const
{
    const Rectangle* content = _area->Content();
    return content ? content->Host()->LocalPosition().y + content->Local().max.y - _area->Area().max.y : 0;
}

void Scroller::SetPosition(float units) { _area->Scroll({0, units - Position()}); }

float Scroller::FindPosition(int index, float scrollerOffset, float cellOffset, bool withSpacing) const
{
    if (_rows.empty()) return 0;
    const int row = std::clamp(index, 0, _cellCount - 1) / std::max(1, Columns);
    const auto [top, bottom] = _rows[size_t(row)];
    const float gap = withSpacing ? Spacing : 0; // half of the gap on each side belongs to the cell
    const float cellPoint = std::lerp(top - gap / 2, bottom + gap / 2, cellOffset);
    return std::clamp(cellPoint - scrollerOffset * ViewportSize(), 0.0f, std::max(0.0f, _contentSize - ViewportSize()));
}

Tween Scroller::StartJump(float position, Ease ease, float seconds)
{
    _jump.Kill();
    if (seconds <= 0) SetPosition(position); // at once; the tween, which ends in the next frame, calls `done`
    const auto get = [this] { return Position(); };
    const auto set = [this](float current) { SetPosition(current); };
    _jump = Tween::Run(*this, get, position, seconds, set).With(ease).OnRealTime();
    return _jump;
}

int Scroller::RowAt(float offset) const
{
    return int(std::ranges::lower_bound(_rows, offset, std::less_equal(), &Row::bottom) - _rows.begin());
}

void Scroller::UpdateCells()
{
    if (!_delegate || _isUpdating || !_area->Content()) return;
    struct Busy // a delegate may throw
    {
        bool& flag;
        explicit Busy(bool& f) : flag(f) { flag = true; }
        ~Busy() { flag = false; }
    } busy(_isUpdating);
    const float top = Position(), bottom = top + ViewportSize();
    const int columns = std::max(1, Columns);
    // Includes another row on each side of the view.
    const int firstRow = std::max(0, RowAt(top) - 1);
    const auto rowBelowView = std::ranges::lower_bound(_rows, bottom, {}, &Row::top);
    const int endRow = std::min(int(_rows.size()), int(rowBelowView - _rows.begin()) + 1);
    const int first = firstRow * columns, end = std::min(_cellCount, endRow * columns);
    if (first == _firstCell && end == _endCell) return;
    std::erase_if(_cells, [&](const auto& cell) {
        const bool stays = cell && cell->DataIndex >= first && cell->DataIndex < end;
        if (!stays && cell) MoveToCache(*cell);
        return !stays;
    });
    const int previousFirst = std::exchange(_firstCell, first), previousEnd = std::exchange(_endCell, end);
    for (int i = first; i < end; ++i)
        if (i < previousFirst || i >= previousEnd) ShowCell(i);
}

void Scroller::ShowCell(int index)
{
    const auto cell = _delegate->CellView(*this, index);
    if (!cell) return;
    cell->DataIndex = index;
    _cells.push_back(cell);
    const int columns = std::max(1, Columns), column = index % columns;
    const auto [top, bottom] = _rows[size_t(index / columns)];
    const float width = 1 / float(columns); // as a share of the content
    const float leftGap = column > 0 ? Spacing / 2 : 0, rightGap = column + 1 < columns ? Spacing / 2 : 0;
    Rectangle& rectangle = Rectangle::GetOrAdd(*cell->Host());
    rectangle.SetAnchors({float(column) * width, 1}, {float(column + 1) * width, 1});
    rectangle.SetOffsets({leftGap, -bottom}, {-rightGap, -top});
    cell->Host()->SetActive(true);
}

void Scroller::MoveToCache(ScrollerCell& cell)
{
    cell.DataIndex = -1;
    cell.Host()->SetActive(false);
    cell.MovedToCache();
    _unusedCells.push_back(cell);
}
}
