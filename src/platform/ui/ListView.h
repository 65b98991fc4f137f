#pragma once
#include "ui/EventSystem.h"
#include "ui/ObservableList.h"
#include "ui/Scroller.h"
#include "ui/Widget.h"
#include <concepts>
#include <optional>
#include <utility>

namespace Platform
{
ENUMERATION(RowState, uint8_t, Default, Highlighted, Selected)
class ListViewBase;

// A row of a list. Pressing it selects it. A Panel or Toggle on the same object shows the state; override ShowState for
// anything else.
class ListRowBase : public ScrollerCell, public HoverHandler, public ClickHandler
{
public:
    RowState State() const { return _state; }
    virtual void ShowState(RowState state);

    void PointerEnter(const PointerEvent&) override;
    void PointerExit(const PointerEvent&) override;
    void PointerClick(const PointerEvent&) override;

private:
    friend class ListViewBase;
    Ref<ListViewBase> _list;
    RowState _state = RowState::Default;
    // States of its panel: the one that the row has set for its item, and the one that shows `_state`.
    std::string _defaultState, _shownState;
};

// Returns what tells an item from others while its values change: its Key(), or the whole item if it has none.
template<class T> auto KeyOf(const T& item)
{
    if constexpr (requires { item.Key(); })
        return item.Key();
    else if constexpr (requires { item->Key(); })
        return item->Key();
    else
        return item;
}

template<class T> class ListRow : public ListRowBase
{
public:
    virtual void SetData(const T& item) = 0;

private:
    template<class> friend class ListView;
    void Show(const T& item)
    {
        if constexpr (std::equality_comparable<ItemKey>)
            if (const ItemKey key = KeyOf(item); std::exchange(_key, key) != key)
                EventSystem::Current()->CancelPress(*Host()); // the finger has pressed the old item
        SetData(item);
    }
    using ItemKey = decltype(KeyOf(std::declval<T>()));
    std::optional<ItemKey> _key; // of the item that the row has shown last
};

class ListViewBase : public Component, public ScrollerDelegate
{
public:
    Ref<Object> Template; // of a row; hidden if it is part of the scene
    float RowHeight = 0;  // 0 = that of the template
    bool Selectable = true;
    Signal<void(int index)> ItemSelected; // also if the selected row is pressed again

    int SelectedIndex() const { return _selected; } // -1 for none
    void Select(int index);                         // -1 for none
    void ShowSelected(int index);                   // the same without raising ItemSelected
    void ScrollTo(int index, bool animated = false)
    {
        _scroller->JumpTo(index, /*scrollerOffset=*/0, /*cellOffset=*/0, /*withSpacing=*/false, Ease::Out,
                          animated ? 0.25f : 0);
    }
    void RedrawRows();
    Scroller& Rows() const { return *_scroller; }

    void Attached() override;
    void FieldsSet() override;
    int NumberOfCells(Scroller&) override { return Count(); }
    float CellSize(Scroller&, int index) override { return HeightOf(index); }
    Ref<ScrollerCell> CellView(Scroller&, int index) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Template", self.Template);
        field("RowHeight", self.RowHeight);
        field("Selectable", self.Selectable);
        field("ItemSelected", self.ItemSelected);
    }

protected:
    virtual int Count() const = 0;
    virtual void Fill(ListRowBase& row, int index) = 0;
    virtual Ref<Object> TemplateOf(int /*index*/) const { return Template; } // override it if rows differ
    virtual float HeightOf(int index) const;
    void SourceChanged();

private:
    friend class ListRowBase;
    void UpdateState(ListRowBase& row, bool isHovered) const;
    Ref<Scroller> _scroller;
    int _selected = -1;
};

// Shows an observable list of any length. Derive from it to register it for layout files.
template<class T> class ListView : public ListViewBase
{
public:
    using Source = std::shared_ptr<ObservableList<T>>;
    Signal<void()> DataSourceChanged;

    const Source& DataSource() const { return _source; }
    void SetDataSource(Source source)
    {
        if (_source) _source->Changed.Remove(*this);
        _source = std::move(source);
        if (_source) _source->Changed.Add(*this, [this] { _source->HasGrown() ? Extend() : Refresh(); });
        Refresh();
    }
    const T* SelectedItem() const
    {
        return _source && SelectedIndex() >= 0 ? &(*_source)[size_t(SelectedIndex())] : nullptr;
    }
    template<class Visit> void ForEachVisibleRow(Visit visit) const
    {
        Rows().ForEachCell([&](ScrollerCell& cell) { visit(static_cast<ListRow<T>&>(cell)); });
    }

protected:
    int Count() const override { return _source ? int(_source->Count()) : 0; }
    void Fill(ListRowBase& row, int index) override
    {
        if (auto* typed = dynamic_cast<ListRow<T>*>(&row)) typed->Show((*_source)[size_t(index)]);
    }

private:
    void Refresh()
    {
        SourceChanged();
        DataSourceChanged();
    }
    void Extend()
    {
        this->Rows().Extend();
        DataSourceChanged();
    }
    Source _source;
};

// A list with several items in each row, all of one size.
template<class T> class TileView : public ListView<T>
{
public:
    int Columns = 4;
    void FieldsSet() override
    {
        this->Rows().Columns = Columns;
        ListView<T>::FieldsSet();
    }
    static void Fields(auto& self, auto&& field)
    {
        ListView<T>::Fields(self, field);
        field("Columns", self.Columns);
    }
};
}
