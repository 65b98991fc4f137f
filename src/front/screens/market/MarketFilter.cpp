#include "screens/market/MarketFilter.h"
#include "data/SkillData.h"
#include "locale/TR.h"
#include "screens/items/UITooltip.h"
#include "screens/market/ItemNames.h"
#include "screens/market/MarketCategories.h"
#include "text/Encoding.h"

namespace GameMain
{
namespace
{
constexpr int32_t Any = -1;   // no restriction
constexpr int32_t NoItem = 0; // item ID that no item has

template<class List, class Key> std::vector<std::string> TextsOf(const List& list, Key key)
{
    std::vector<std::string> texts;
    for (const auto& entry : list)
        texts.push_back(TR::LocalizeGame(std::invoke(key, entry)));
    return texts;
}

// Bonus names are tooltip lines such as "Strength +" and "% Angriff": removes the signs that belong to the missing
// number.
std::string WithoutSigns(std::string_view line)
{
    constexpr std::string_view signs = " +-%:";
    const size_t first = line.find_first_not_of(signs);
    if (first == line.npos) return std::string(line);
    const size_t end = line.find_last_not_of(signs) + 1;
    return std::string(line.substr(first, end - first));
}

// The search identifies a job by the flag of items that this job can't use. 0 = all jobs.
int32_t JobFlag(uint8_t jobEntry) { return jobEntry ? ANTI_WARRIOR << (jobEntry - 1) : 0; }
}

void MarketFilter::Created()
{
    ConnectToggles();
    SetClickActions(*_buttonExtend, *this, {[this] { ShowExtendedSearch(!_trSearchExtend->Active()); }});
    // "JOB_WARRIOR0" is the text for all classes.
    constexpr std::string_view jobs[] = {"JOB_WARRIOR0", "JOB_WARRIOR", "JOB_ASSASSIN", "JOB_SURA", "JOB_SHAMAN"};
    _dropdownRace->SetOptions(TextsOf(jobs, std::identity()));
    for (const Ref<Label>& caption : {_textType, _textSubType})
        caption->SetText(TR::LocalizeInterface("PRIVATESHOPSEARCH_ITEMTYPE"));
    _dropdownType->SetOptions(TextsOf(ListMarketCategories(), &MarketCategory::Key));
    ShowExtendedSearch(false);
    SelectType(0);
    FillItemNames();
    FillAttributes();
}

// Each toggle enables the fields beside it. All are off at first.
void MarketFilter::ConnectToggles()
{
    const auto connect = [this](Toggle& toggle, std::vector<Ref<Widget>> widgets) {
        const Ref<Object> name = toggle.Host()->Parent()->Find("Name");
        const auto enableWidgets = [widgets = std::move(widgets), name](bool isOn) {
            for (const Ref<Widget>& widget : widgets)
                widget->Interactable = isOn;
            if (name) name->Get<Label>()->SetColour(Theme::Colour(isOn ? "bone" : "ash"));
        };
        toggle.Changed.Add(*this, enableWidgets);
        enableWidgets(toggle.On());
    };
    connect(*_toggleType, {_dropdownType});
    connect(*_toggleSubType, {_dropdownSubType});
    connect(*_toggleRace, {_dropdownRace});
    connect(*_toggleSkill, {_dropdownSkill});
    connect(*_toggleLevel, {_fieldsLevel[0], _fieldsLevel[1]});
    connect(*_toggleRefine, {_fieldsRefine[0], _fieldsRefine[1]});
    connect(*_toggleQuantity, {_fieldsQuantity[0], _fieldsQuantity[1]});
    _dropdownType->Changed.Add(*this, [this](int entry) { SelectType(entry); });
    _dropdownSubType->Changed.Add(*this, [this](int entry) { SelectSubType(entry); });
    _dropdownRace->Changed.Add(*this, [this](int entry) { _selectedRace = uint8_t(entry); });
    _dropdownSkill->Changed.Add(*this, [this](int entry) { SelectSkill(entry); });
    _level.Connect(*this, _fieldsLevel[0], _fieldsLevel[1]);
    _refine.Connect(*this, _fieldsRefine[0], _fieldsRefine[1]);
    _quantity.Connect(*this, _fieldsQuantity[0], _fieldsQuantity[1]);
}

void MarketFilter::ShowExtendedSearch(bool isShown)
{
    _trSearchExtend->SetActive(isShown);
    _searchResults->SetActive(!isShown); // the extended search takes their place
    _iconUp->SetActive(isShown);
    _iconDown->SetActive(!isShown);
}

// ---- categories

void MarketFilter::SelectType(int32_t entry)
{
    const auto categories = ListMarketCategories();
    const MarketCategory& category = categories[size_t(entry) < categories.size() ? size_t(entry) : 0];
    _subTypes.clear();
    for (const MarketKind& kind : category.Kinds)
        _subTypes.emplace_back(kind.Type, kind.SubType);
    _dropdownSubType->SetOptions(TextsOf(category.Kinds, &MarketKind::Key));
    _dropdownSubType->SetQuiet(0);
    SelectSubType(0);
}

bool MarketFilter::IsSkillBookSelected() const
{
    return _selectedSubType == 0 && (_selectedType == ITEM_TYPE_SKILLBOOK || _selectedType == ITEM_TYPE_SKILLFORGET);
}

void MarketFilter::SelectSubType(int32_t entry)
{
    if (size_t(entry) >= _subTypes.size()) return;
    std::tie(_selectedType, _selectedSubType) = _subTypes[size_t(entry)];
    _dropdownSkill->Host()->Parent()->SetActive(IsSkillBookSelected());
    if (IsSkillBookSelected()) FillSkills();
}

void MarketFilter::FillSkills()
{
    constexpr int32_t First = 1, Last = 111; // skills that books can teach
    std::vector<const MetaData::SkillData*> skills;
    MetaData::SkillData::FindEntities([](const auto& skill) { return skill.Id >= First && skill.Id <= Last; }, skills,
                                      [](const auto& a, const auto& b) { return a.Id - b.Id; });
    _skillTypes.clear();
    std::vector<std::string> names;
    for (const MetaData::SkillData* skill : skills)
    {
        _skillTypes.push_back(skill->Id);
        constexpr int32_t AnyGrade = -1; // gives the name of the first grade
        names.push_back(TR::LocalizeSkill(skill->GetNameLocalizedKey(AnyGrade)));
    }
    _dropdownSkill->SetOptions(std::move(names));
    _dropdownSkill->SetQuiet(0);
    SelectSkill(0);
}

void MarketFilter::SelectSkill(int32_t entry)
{
    _selectedSkillType = size_t(entry) < _skillTypes.size() ? _skillTypes[size_t(entry)] : 0;
}

// ---- names and bonuses

void MarketFilter::FillItemNames()
{
    _names = ItemNames::Current();
    _autocompleteName->SetSource(std::shared_ptr<const ChoiceOfTexts>(_names, &_names->choice));
    _autocompleteName->Chosen.Add(*this, [this](const std::string& name) {
        const auto found = _names->ids.find(name);
        if (found != _names->ids.end()) _listName->Add({found->first, found->second});
        _autocompleteName->Clear();
    });
    _autocompleteName->Field().Submitted.Add(*this, [this](const std::string&) {
        if (const auto list = _autocompleteName->List()) list->Close();
        _buttonSearch->Click();
    });
}

void MarketFilter::FillAttributes()
{
    std::vector<FilterAttribute> attributes;
    for (const auto& [type, key] : UITooltip::GetApplyNames())
    {
        const auto attribute = std::make_shared<ListViewFilterAttributeItem>();
        attribute->Name = WithoutSigns(TR::LocalizeGame(key, "", "", "", "", ""));
        // "Max. HP +5" and "Max. HP +5%" are different bonuses. The second one always comes later.
        const auto hasSameName = [&](const FilterAttribute& other) { return other->Name == attribute->Name; };
        if (std::ranges::any_of(attributes, hasSameName)) attribute->Name += " %";
        attribute->TypeId = type;
        attributes.push_back(attribute);
    }
    _autocompleteAttribute->SetSource(std::move(attributes));
    _autocompleteAttribute->Chosen.Add(*this, [this](const FilterAttribute& attribute) {
        _listAttribute->Add(attribute);
        _autocompleteAttribute->Clear();
    });
}

// ---- search request

API::ShopInput MarketFilter::MakeInput() const
{
    API::ShopInput input;
    const auto ifOn = [](const Ref<Toggle>& toggle, int32_t value) { return toggle->On() ? value : Any; };
    const auto addItem = [&input](int32_t itemId) { input.ItemIds.push_back(itemId); };
    input.Type = ifOn(_toggleType, _selectedType);
    input.SubType = ifOn(_toggleSubType, _selectedSubType);
    input.Job = ifOn(_toggleRace, JobFlag(_selectedRace));
    // Empty level fields count as 0, unlike those of the ranges below: if both are empty, only items that need no level
    // are found. After a minimum alone, NumberRange fills in the maximum.
    input.LevelStart = ifOn(_toggleLevel, _level.Min());
    input.LevelEnd = ifOn(_toggleLevel, _level.Max());
    input.ItemId = Any;
    input.RefineStart = ifOn(_toggleRefine, _refine.MinOr(Any));
    input.RefineEnd = ifOn(_toggleRefine, _refine.MaxOr(Any));
    input.QuantityStart = ifOn(_toggleQuantity, _quantity.MinOr(Any));
    input.QuantityEnd = ifOn(_toggleQuantity, _quantity.MaxOr(Any));
    // The search expects a book's skill as the value of a bonus without a type.
    if (IsSkillBookSelected() && _toggleSkill->On())
        input.Attributes = {{.Type = APPLY_NONE, .Value = int16_t(_selectedSkillType)}};
    if (const auto& names = _listName->DataSource())
        for (const ListViewFilterNameItem& item : *names)
            addItem(item.ItemId);
    // If the player has typed a name without choosing a suggestion, all items that match it are searched.
    if (const std::string typed = Trim(_autocompleteName->Field().Value()); !typed.empty())
    {
        for (const std::string& name : _autocompleteName->Matches(typed))
            addItem(_names->ids.at(name));
        if (input.ItemIds.empty()) addItem(NoItem); // an empty list would find all items
    }
    constexpr int32_t None = ListViewFilterAttributeItem::None;
    if (const auto& bonuses = _listAttribute->DataSource())
        for (const FilterAttribute& bonus : *bonuses)
            input.FilterAttributes.push_back({.Type = bonus->TypeId,
                                              .MinValue = bonus->MinValue == None ? INT16_MIN : bonus->MinValue,
                                              .MaxValue = bonus->MaxValue == None ? INT16_MAX : bonus->MaxValue});
    return input;
}
}
