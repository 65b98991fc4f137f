#include "screens/market/FilterLists.h"
#include "runtime/Fields.h"

namespace GameMain
{
namespace
{
std::string TextOf(int32_t limit) { return limit == ListViewFilterAttributeItem::None ? "" : fmt::to_string(limit); }
}

// ---- bonus rows

void ListViewFilterAttributeComponent::Created()
{
    ConnectField(*_inputFieldMin, &ListViewFilterAttributeItem::MinValue);
    ConnectField(*_inputFieldMax, &ListViewFilterAttributeItem::MaxValue);
}

// Stores the typed number in the bonus. Clears the field if its text isn't a number.
void ListViewFilterAttributeComponent::ConnectField(InputField& field, int32_t ListViewFilterAttributeItem::* limit)
{
    field.Changed.Add(*this, [this, &field, limit](const std::string& text) {
        if (!_item) return;
        int32_t& value = (*_item).*limit;
        // ToLatin1() accepts digits of other scripts, too.
        if (!ReadField(ToLatin1(text), value)) value = ListViewFilterAttributeItem::None;
        if (const std::string validText = TextOf(value); validText != text) field.SetQuiet(validText);
    });
}

void ListViewFilterAttributeComponent::SetData(const FilterAttribute& item)
{
    _item = item;
    _textName->SetText(item->Name);
    _inputFieldMin->SetQuiet(TextOf(item->MinValue));
    _inputFieldMax->SetQuiet(TextOf(item->MaxValue));
}

// ---- bonus selection

void AutocompleteFilterAttribute::Created()
{
    _autocomplete->Combobox = true;
    _autocomplete->IfInvalid = InvalidMode::ResetInputField;
    _autocomplete->Chosen.Add(*this, [this](const std::string&) {
        if (const int32_t index = Index(); index >= 0) Chosen(FilterAttribute(_items[size_t(index)]));
    });
    SetClickActions(*_buttonAll, *this, {[this] { _autocomplete->ShowAll(); }});
}

void AutocompleteFilterAttribute::SetSource(std::vector<FilterAttribute> items)
{
    _items = std::move(items);
    std::vector<std::string> names;
    for (const FilterAttribute& item : _items)
        names.push_back(item->Name);
    _autocomplete->SetSource(std::move(names));
}

int32_t AutocompleteFilterAttribute::Index() const
{
    const auto found = std::ranges::find(_items, _autocomplete->Field().Value(),
                                         [](const FilterAttribute& item) { return item->Name; });
    return found == _items.end() ? -1 : int32_t(found - _items.begin());
}
}
