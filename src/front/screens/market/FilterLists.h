#pragma once
#include "ui/Autocomplete.h"
#include "ui/Clicks.h"
#include "ui/Label.h"

// Search filters besides the categories: item names, and bonuses with a range each.
namespace GameMain
{
struct ListViewFilterNameItem
{
    std::string Name;
    int32_t ItemId = 0;
};

// The same object is used as long as the window exists, so a bonus that is removed and chosen again keeps its range.
struct ListViewFilterAttributeItem
{
    static constexpr int32_t None = -1; // the range has no such end
    std::string Name;
    int32_t MinValue = None, MaxValue = None;
    int32_t TypeId = 0; // EnumApplyTypes
};
using FilterAttribute = std::shared_ptr<ListViewFilterAttributeItem>;

// A list row with a name and a button that removes it.
template<class T> class FilterRow : public ListRow<T>
{
public:
    void Widgets(auto&& bind)
    {
        bind("Name", _textName);
        bind("ButtonRemove", ButtonRemove);
    }
    Ref<Button> ButtonRemove;

protected:
    Ref<Label> _textName;
};

class ListViewFilterNameComponent final : public FilterRow<ListViewFilterNameItem>
{
public:
    void SetData(const ListViewFilterNameItem& item) override { _textName->SetText(item.Name); }
};

class ListViewFilterAttributeComponent final : public FilterRow<FilterAttribute>
{
public:
    void SetData(const FilterAttribute& item) override;
    void Created() override;
    void Widgets(auto&& bind)
    {
        FilterRow::Widgets(bind);
        bind("InputFieldMin", _inputFieldMin);
        bind("InputFieldMax", _inputFieldMax);
    }

private:
    void ConnectField(InputField& field, int32_t ListViewFilterAttributeItem::* limit);
    FilterAttribute _item; // null until SetData()
    Ref<InputField> _inputFieldMin, _inputFieldMax;
};

// A list without duplicates, sorted by ID.
template<class T, class Row> class FilterList : public ListView<T>
{
public:
    void Add(T item)
    {
        if (!this->DataSource())
        {
            const auto source = std::make_shared<ObservableList<T>>();
            source->KeepSorted([](const T& a, const T& b) { return IdOf(a) < IdOf(b); });
            this->SetDataSource(source);
        }
        const auto hasSameId = [&](const T& other) { return IdOf(other) == IdOf(item); };
        if (std::ranges::none_of(*this->DataSource(), hasSameId)) this->DataSource()->Add(std::move(item));
    }

protected:
    void Fill(ListRowBase& row, int index) override
    {
        ListView<T>::Fill(row, index);
        SetClickActions(*static_cast<Row&>(row).ButtonRemove, *this,
                        {[this, index] { this->DataSource()->RemoveAt(size_t(index)); }});
    }

private:
    static int32_t IdOf(const ListViewFilterNameItem& item) { return item.ItemId; }
    static int32_t IdOf(const FilterAttribute& item) { return item->TypeId; }
};
class ListViewFilterName final : public FilterList<ListViewFilterNameItem, ListViewFilterNameComponent>
{
};
class ListViewFilterAttribute final : public FilterList<FilterAttribute, ListViewFilterAttributeComponent>
{
};

// A text field that completes the names of bonuses; its button lists all of them.
class AutocompleteFilterAttribute final : public Component
{
public:
    Signal<void(const FilterAttribute&)> Chosen;
    void SetSource(std::vector<FilterAttribute> items);
    int32_t Index() const; // index of the bonus whose name is in the field; -1 = none
    void Clear() { _autocomplete->Clear(); }

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind(".", _autocomplete);
        bind("ButtonAll", _buttonAll);
    }

private:
    std::vector<FilterAttribute> _items;
    Ref<Autocomplete> _autocomplete;
    Ref<Button> _buttonAll;
};
}
