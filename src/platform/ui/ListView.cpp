#include "ui/ListView.h"
#include "log/Log.h"
#include "sound/SoundSource.h"
#include "ui/Panel.h"
#include "ui/Toggle.h"

namespace Platform
{
void ListRowBase::ShowState(RowState state)
{
    if (const auto toggle = Host()->Get<Toggle>()) toggle->SetQuiet(state == RowState::Selected);
    const auto panel = Host()->Get<Panel>();
    if (!panel) return;
    if (panel->State != _shownState) _defaultState = panel->State; // the row has set it for its new item
    _shownState = _defaultState;
    if (state == RowState::Selected)
        _shownState = "chosen";
    else if (state == RowState::Highlighted && _defaultState.empty())
        _shownState = "highlighted";
    panel->State = _shownState;
}

void ListRowBase::PointerEnter(const PointerEvent&)
{
    if (_list) _list->UpdateState(*this, true);
}

void ListRowBase::PointerExit(const PointerEvent&)
{
    if (_list) _list->UpdateState(*this, false);
}

void ListRowBase::PointerClick(const PointerEvent&)
{
    if (!_list || !_list->Selectable || DataIndex < 0 || !GroupState::TakesInput(*Host())) return;
    PlayTouchSound("choose");
    _list->Select(DataIndex);
}

void ListViewBase::Attached()
{
    _scroller = Host()->Get<Scroller>();
    if (!_scroller) _scroller = Host()->Add<Scroller>();
    _scroller->SetDelegate(Ref<ListViewBase>(*this));
}

void ListViewBase::FieldsSet()
{
    if (Template && Template->Parent()) Template->SetActive(false);
    _scroller->Reload();
}

float ListViewBase::HeightOf(int index) const
{
    if (RowHeight > 0) return RowHeight;
    const Ref<Object> original = TemplateOf(index);
    const Rectangle* rectangle = original ? Rectangle::Of(*original) : nullptr;
    return rectangle ? rectangle->Size().y : 0;
}

Ref<ScrollerCell> ListViewBase::CellView(Scroller& scroller, int index)
{
    const Ref<Object> original = TemplateOf(index);
    const auto cell = original ? scroller.TakeCell(original) : Ref<ScrollerCell>();
    auto* row = dynamic_cast<ListRowBase*>(cell.Get());
    if (!row)
    {
        Log::Write(LogLevel::Error, "CellView - the template is missing or no row", Host()->Name);
        return {};
    }
    row->_list = *this;
    row->DataIndex = index;
    Fill(*row, index);
    UpdateState(*row, false);
    return cell;
}

void ListViewBase::UpdateState(ListRowBase& row, bool isHovered) const
{
    row._state = isHovered ? RowState::Highlighted : RowState::Default;
    if (row.DataIndex == _selected) row._state = RowState::Selected;
    row.ShowState(row._state);
}

void ListViewBase::Select(int index)
{
    ShowSelected(index);
    if (_selected >= 0) ItemSelected(_selected);
}

void ListViewBase::ShowSelected(int index)
{
    _selected = index >= 0 && index < Count() ? index : -1;
    _scroller->ForEachCell([&](ScrollerCell& cell) { UpdateState(static_cast<ListRowBase&>(cell), false); });
}

void ListViewBase::RedrawRows()
{
    _scroller->ForEachCell([&](ScrollerCell& cell) {
        if (cell.DataIndex < Count()) Fill(static_cast<ListRowBase&>(cell), cell.DataIndex);
    });
}

void ListViewBase::SourceChanged()
{
    if (_selected >= Count()) _selected = -1;
    _scroller->Refresh();
}
}
