#include "screens/crafts/PanelAutoPotion.h"
#include "locale/TR.h"
#include "runtime/Numbers.h"
#include "text/Encoding.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
constexpr int32_t HealingWaters[] = {50804, 50816, 50803, 50815}; // two for HP, two for SP

// Returns the description of an item; empty if it has none.
std::string GetDescription(uint32_t itemId)
{
    for (const char* ending : {"_DESC", "_SUM"})
    {
        const std::string key = fmt::to_string(itemId) + ending, text = TR::LocalizeItem(key, false);
        const bool isMissing = text == key;
        if (!isMissing && !IsBlank(text)) return text;
    }
    return {};
}

ListViewAutoWaters::Source CreateRows(std::span<const int32_t> itemIds, const std::map<int32_t, bool>& enabledItems,
                                      Ref<Toggle> listSwitch)
{
    std::vector<AutoWatersRow> rows;
    for (const int32_t itemId : itemIds)
    {
        const auto found = enabledItems.find(itemId);
        const bool isEnabled = found != enabledItems.end() && found->second;
        rows.push_back(std::make_shared<ListViewAutoWatersItemDescription>(uint32_t(itemId), isEnabled, listSwitch));
    }
    return std::make_shared<ObservableList<AutoWatersRow>>(std::move(rows));
}

std::map<int32_t, bool> GetEnabledItems(const ListViewAutoWaters& list)
{
    std::map<int32_t, bool> enabledItems;
    for (const AutoWatersRow& row : *list.DataSource())
        enabledItems[int32_t(row->ItemId)] = row->IsEnabled;
    return enabledItems;
}
}

void ListViewAutoWatersItemComponent::SetData(const AutoWatersRow& item)
{
    Icon->SetItem(int32_t(item->ItemId), 0, false);
    std::string text = TR::LocalizeItem(item->ItemId);
    const std::string description = GetDescription(item->ItemId);
    if (!description.empty()) text += fmt::format("<br><color=#D3AF67><i>({})</i></color>", description);
    TextAdapter->SetText(text);
    Toggle->Changed.RemoveAll();
    Toggle->SetQuiet(item->IsEnabled);
    Toggle->Changed.Add(*this, [item](bool isOn) {
        item->IsEnabled = isOn;
        if (isOn) item->ListSwitch->Set(true);
    });
}

std::span<const PanelAutoPotion::Switch> PanelAutoPotion::Switches()
{
    using My = PanelAutoPotion;
    using Setting = GameAutoPotionSetting;
    static constexpr Switch all[] = {
        {&My::_toggleAutoPotion, &Setting::IsAutoPotionEnable},
        {&My::_toggleAutoPotionHP, &Setting::IsAutoPotionHP},
        {&My::_toggleAutoPotionMP, &Setting::IsAutoPotionMP},
        {&My::_toggleAutoWater, &Setting::IsAutoPotionWaterEnable},
        {&My::_toggleAutoDew, &Setting::IsAutoPotionDewEnable},
        {&My::_toggleAutoPotionWaterHP, &Setting::IsAutoPotionWaterHPEnable},
        {&My::_toggleAutoPotionWaterMP, &Setting::IsAutoPotionWaterMPEnable},
        {&My::_toggleAutoPotionWaterSlot1, &Setting::IsAutoPotionWaterHPEnable50804},
        {&My::_toggleAutoPotionWaterSlot2, &Setting::IsAutoPotionWaterHPEnable50816},
        {&My::_toggleAutoPotionWaterSlot3, &Setting::IsAutoPotionWaterMPEnable50803},
        {&My::_toggleAutoPotionWaterSlot4, &Setting::IsAutoPotionWaterMPEnable50815},
    };
    return all;
}

std::span<const PanelAutoPotion::Amount> PanelAutoPotion::Amounts()
{
    using My = PanelAutoPotion;
    using Setting = GameAutoPotionSetting;
    static constexpr Amount all[] = {
        {&My::_sliderAutoPotionHP, &My::_textAutoPotionHP, &Setting::AutoPotionHPPercent, Unit::Percent},
        {&My::_sliderAutoPotionMP, &My::_textAutoPotionMP, &Setting::AutoPotionMPPercent, Unit::Percent},
        {&My::_sliderAutoPotionWaterHP, &My::_textAutoPotionWaterHP, &Setting::AutoPotionWaterHPPercent, Unit::Percent},
        {&My::_sliderAutoPotionWaterMP, &My::_textAutoPotionWaterMP, &Setting::AutoPotionWaterMPPercent, Unit::Percent},
        {&My::_sliderAutoPotionWaterHPTime, &My::_textAutoPotionWaterHPTime, &Setting::AutoPotionWaterHPTimePercent,
         Unit::TenthsOfSecond}, // despite the setting's name
        {&My::_sliderAutoPotionWaterMPTime, &My::_textAutoPotionWaterMPTime, &Setting::AutoPotionWaterMPTimePercent,
         Unit::TenthsOfSecond},
    };
    return all;
}

void PanelAutoPotion::Created()
{
    for (size_t i = 0; i < std::size(_pages); ++i)
        _tabs->Add(_tabToggles[i], _pages[i]);
    for (const Amount& amount : Amounts())
        (this->*amount.slider)->Changed.Add(*this, [this, &amount](float) { ShowValue(amount); });
    for (size_t i = 0; i < std::size(HealingWaters); ++i)
        _uiSlotAutoPotionWaterSlots[i]->SetItem(HealingWaters[i], 0, false);
    ConnectToggles();
    SetClickActions(*_buttonSave, *this, {[this] { Save(); }});
    SetClickActions(*_buttonClose, *this, {[this] { Close(); }});
    SetClickActions(*_close, *this, {[this] { Close(); }});
}

// An option has no effect while the one that contains it is off, so switching it on also switches on those above it.
void PanelAutoPotion::ConnectToggles()
{
    const auto connect = [this](const Ref<Toggle>& parent, std::initializer_list<Ref<Toggle>> options) {
        for (const Ref<Toggle>& option : options)
            option->Changed.Add(*this, [this, parent](bool isOn) {
                if (!isOn) return;
                parent->Set(true);
                _toggleAutoPotion->Set(true);
            });
    };
    connect(_toggleAutoPotion,
            {_toggleAutoPotionHP, _toggleAutoPotionMP, _toggleAutoPotionWaterHP, _toggleAutoPotionWaterMP});
    connect(_toggleAutoPotionWaterHP, {_toggleAutoPotionWaterSlot1, _toggleAutoPotionWaterSlot2});
    connect(_toggleAutoPotionWaterMP, {_toggleAutoPotionWaterSlot3, _toggleAutoPotionWaterSlot4});
}

void PanelAutoPotion::Activated()
{
    GameAutoPotion::LoadSetting();
    const GameAutoPotionSetting& setting = GameAutoPotion::Setting;
    for (const Switch& option : Switches())
        (this->*option.toggle)->SetQuiet(setting.*option.value);
    for (const Amount& amount : Amounts())
    {
        (this->*amount.slider)->SetQuiet(float(setting.*amount.value));
        ShowValue(amount);
    }
    for (size_t i = 0; i < std::size(HealingWaters); ++i)
        _textAutoPotionWaterSlots[i]->SetText(TR::LocalizeItem(HealingWaters[i]));
    _listViewAutoWaters->SetDataSource(
        CreateRows(GameAutoPotion::ArrWaters, setting.AutoPotionItemWaterDict, _toggleAutoWater));
    _listViewAutoDews->SetDataSource(
        CreateRows(GameAutoPotion::ArrDews, setting.AutoPotionItemDewDict, _toggleAutoDew));
}

void PanelAutoPotion::ShowValue(const Amount& amount)
{
    const auto value = Truncate<int32_t>((this->*amount.slider)->Value());
    const std::string text =
        amount.unit == Unit::TenthsOfSecond ? fmt::format("{}", float(value) / 10) : fmt::format("{}%", value);
    (this->*amount.label)->SetText(text);
}

void PanelAutoPotion::Save()
{
    GameAutoPotionSetting setting;
    for (const Switch& option : Switches())
        setting.*option.value = (this->*option.toggle)->On();
    for (const Amount& amount : Amounts())
        setting.*amount.value = Truncate<int32_t>((this->*amount.slider)->Value());
    setting.AutoPotionItemWaterDict = GetEnabledItems(*_listViewAutoWaters);
    setting.AutoPotionItemDewDict = GetEnabledItems(*_listViewAutoDews);
    GameAutoPotion::SaveSetting(setting);
    GameAutoPotion::LoadSetting();
    Close();
}
}
