#pragma once
#include "core/Enumerations.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/Tooltip.h"
#include <span>

namespace GameMain
{
using namespace VuriZaz;

// A bonus in the character's details. Its text has the key "DETAILS_1", its explanation "DETAILS_TOOLTIP_1".
struct CharacterDetail
{
    int32_t Number;
    EnumApplyTypes Value;
};
struct CharacterDetailCategory
{
    const char* Icon; // below ui/Main
    const char* Name; // text key
    std::span<const CharacterDetail> Values;
};
std::span<const CharacterDetailCategory> GetCharacterDetails();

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
    bool LocalizationSupport = true;    // its rows are in the player's language
    bool Sort() const { return _sort; } // by name
    void SetSort(bool sort);            // off: the rows keep their order
    void SetDataSource(Source source);

private:
    bool _sort = false;
};
}
