#pragma once
#include "screens/market/FilterLists.h"
#include "screens/market/NumberRange.h"
#include "ui/Dropdown.h"
#include "ui/Toggle.h"
#include "webapi/ShopService.h"

namespace GameMain
{
struct ItemNames;

// The search form of the market. Each property has a toggle that enables its filter, and a value. The extended search
// filters by item name and bonus.
class MarketFilter final : public Component
{
public:
    API::ShopInput MakeInput() const;
    void ShowExtendedSearch(bool isShown);
    void ShowSearch(bool isShown) { _trSearch->SetActive(isShown); } // hidden while a tooltip takes its place
    Button& SearchButton() const { return *_buttonSearch; }

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Search", _trSearch);
        bind("Search/ButtonSearch", _buttonSearch);
        bind("Search/ButtonExtend", _buttonExtend);
        bind("Search/ButtonExtend/Up", _iconUp);
        bind("Search/ButtonExtend/Down", _iconDown);
        bind("SearchExtend", _trSearchExtend);
        bind("Result/Seen", _searchResults);
        bind("SearchExtend/Name", _autocompleteName);
        bind("SearchExtend/ListViewFilterName", _listName);
        bind("SearchExtend/Attribute", _autocompleteAttribute);
        bind("SearchExtend/ListViewFilterAttribute", _listAttribute);
        const auto choice = [&](const std::string& row, Ref<Toggle>& toggle, Ref<Dropdown>& list) {
            bind("Search/Rows/" + row + "/Toggle", toggle);
            bind("Search/Rows/" + row + "/Choice", list);
        };
        choice("Type", _toggleType, _dropdownType);
        choice("SubType", _toggleSubType, _dropdownSubType);
        choice("Job", _toggleRace, _dropdownRace);
        choice("Skill", _toggleSkill, _dropdownSkill);
        bind("Search/Rows/Type/Choice/Caption", _textType);
        bind("Search/Rows/SubType/Choice/Caption", _textSubType);
        const auto range = [&](const std::string& row, Ref<Toggle>& toggle, Ref<InputField>* fields) {
            bind("Search/Rows/" + row + "/Toggle", toggle);
            bind("Search/Rows/" + row + "/Min", fields[0]);
            bind("Search/Rows/" + row + "/Max", fields[1]);
        };
        range("Level", _toggleLevel, _fieldsLevel);
        range("Refine", _toggleRefine, _fieldsRefine);
        range("Quantity", _toggleQuantity, _fieldsQuantity);
    }

private:
    void ConnectToggles();
    void FillItemNames();
    void FillAttributes();
    void SelectType(int32_t entry);
    void SelectSubType(int32_t entry);
    void FillSkills();
    void SelectSkill(int32_t entry);
    bool IsSkillBookSelected() const;

    uint8_t _selectedType = 0;
    uint8_t _selectedRace = 0; // entry in the list of jobs; 0 = all jobs
    int32_t _selectedSubType = 0;
    int32_t _selectedSkillType = 0;                     // skill ID
    std::vector<std::pair<uint8_t, int32_t>> _subTypes; // type and subtype of each entry in the second list
    std::vector<int32_t> _skillTypes;                   // skill ID of each entry in the list of skills
    NumberRange _level, _refine, _quantity;
    std::shared_ptr<const ItemNames> _names;

    Ref<Object> _trSearch, _trSearchExtend, _searchResults, _iconUp, _iconDown;
    Ref<Button> _buttonSearch, _buttonExtend;
    Ref<Toggle> _toggleType, _toggleSubType, _toggleRace, _toggleSkill, _toggleLevel, _toggleRefine, _toggleQuantity;
    Ref<Dropdown> _dropdownType, _dropdownSubType, _dropdownRace, _dropdownSkill;
    Ref<Label> _textType, _textSubType;
    Ref<InputField> _fieldsLevel[2], _fieldsRefine[2], _fieldsQuantity[2];
    Ref<Autocomplete> _autocompleteName;
    Ref<AutocompleteFilterAttribute> _autocompleteAttribute;
    Ref<ListViewFilterName> _listName;
    Ref<ListViewFilterAttribute> _listAttribute;
};
}
