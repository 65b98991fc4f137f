#pragma once
#include "core/Enumerations.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/Tooltip.h"
#include <span>

namespace GameMain
{
using namespace VuriZaz;

// A bonus in the character's details.
struct CharacterDetail
{
    int32_t Number;       // of its texts: the name has the key "DETAILS_1", the tooltip "DETAILS_TOOLTIP_1"
    EnumApplyTypes Value; // the kind of bonus
};
struct CharacterDetailCategory
{
    const char* Icon; // file in ui/Main, without ".png"
    const char* Name; // text key
    std::span<const CharacterDetail> Values;
};
std::span<const CharacterDetailCategory> GetCharacterDetails();

// A row of the details. Changes of its values update the list.
struct ListViewCharacterPointsItemDescription final : ObservableItem
{
    Observed<std::string> Name{*this, "Name"}, Tooltip{*this, "Tooltip"}, Value{*this, "Value"};
};
using CharacterPoint = std::shared_ptr<ListViewCharacterPointsItemDescription>;
std::vector<CharacterPoint> GetPointsOf(const CharacterDetailCategory& category); // with the player's current values

class ListViewCharacterPointsItemComponent final : public ListRow<CharacterPoint>
{
public:
    void SetData(const CharacterPoint& item) override
    {
        _name->SetText(item->Name());
        _value->SetText(item->Value());
        _tooltip->Text = item->Tooltip();
    }
    void Widgets(auto&& bind)
    {
        bind("Name", _name);
        bind("Value", _value);
        bind(".", _tooltip);
    }

private:
    Ref<Label> _name, _value;
    Ref<Tooltip> _tooltip;
};
class ListViewCharacterPoints final : public ListView<CharacterPoint>
{
public:
    bool LocalizationSupport = true;    // unused: the rows are in the player's language in any case
    bool Sort() const { return _sort; } // by name
    void SetSort(bool sort);            // false keeps the rows in the order of the data source
    void SetDataSource(Source source);

private:
    bool _sort = false;
};
}
