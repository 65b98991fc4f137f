#pragma once
#include "core/Enumerations.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/Tooltip.h"
#include <span>

namespace GameMain
{
using namespace VuriZaz;

// A bonus that a character may have. Its text has the key "DETAILS_1", what explains it "DETAILS_TOOLTIP_1".
struct CharacterDetail
{
    int32_t Number;
    EnumApplyTypes Value;
};
struct CharacterDetailCategory
{
    const char* Icon; // below ui/Main
    const char* Name; // the key of its text
    std::span<const CharacterDetail> Values;
};
std::span<const CharacterDetailCategory> GetCharacterDetails();

struct ListViewCharacterPointsItemDescription final : ObservableItem
{
    Observed<std::string> Name{*this, "Name"}, Tooltip{*this, "Tooltip"}, Value{*this, "Value"};
};
using CharacterPoint = std::shared_ptr<ListViewCharacterPointsItemDescription>;
std::vector<CharacterPoint> GetPointsOf(const CharacterDetailCategory& category); // as the player has them now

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
    void SetSort(bool sort);            // off: they stay as they are
    void SetDataSource(Source source);

private:
    bool _sort = false;
};
}
