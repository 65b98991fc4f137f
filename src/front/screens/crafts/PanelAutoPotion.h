#pragma once
#include "model/GameAutoPotion.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/Slider.h"
#include "ui/Tabs.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
// A water or a dew, and whether the character drinks it regularly.
struct ListViewAutoWatersItemDescription
{
    uint32_t ItemId = 0;
    bool IsEnabled = false;
    Ref<Toggle> ListSwitch; // enables the whole list; turned on with any of its rows
};
using AutoWatersRow = std::shared_ptr<ListViewAutoWatersItemDescription>;

class ListViewAutoWatersItemComponent final : public ListRow<AutoWatersRow>
{
public:
    void SetData(const AutoWatersRow& item) override;
    void Widgets(auto&& bind)
    {
        bind("Icon", Icon);
        bind("Text", TextAdapter);
        bind("Toggle", Toggle);
    }
    Ref<UISlot> Icon;
    Ref<Label> TextAdapter;
    Ref<Platform::Toggle> Toggle;
};

class ListViewAutoWaters final : public ListView<AutoWatersRow>
{
};

// Settings for drinking potions and waters automatically. Changes take effect when the player saves them.
class PanelAutoPotion final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/PanelAutoPotion";

    void Created() override;
    void Activated() override;
    void Widgets(auto&& bind)
    {
        static constexpr const char* tabs[] = {"Window/Tabs/Potions", "Window/Tabs/Healing", "Window/Tabs/Waters",
                                               "Window/Tabs/Dews"};
        static constexpr const char* pages[] = {"Window/Potions", "Window/Healing", "Window/Waters", "Window/Dews"};
        for (size_t i = 0; i < std::size(tabs); ++i)
        {
            bind(tabs[i], _tabToggles[i]);
            bind(pages[i], _pages[i]);
        }
        bind("Window/Tabs", _tabs);
        bind("Window/Potions/Toggle", _toggleAutoPotion);
        bind("Window/Potions/HP/Toggle", _toggleAutoPotionHP);
        bind("Window/Potions/HP/Slider", _sliderAutoPotionHP);
        bind("Window/Potions/HP/Value", _textAutoPotionHP);
        bind("Window/Potions/MP/Toggle", _toggleAutoPotionMP);
        bind("Window/Potions/MP/Slider", _sliderAutoPotionMP);
        bind("Window/Potions/MP/Value", _textAutoPotionMP);
        bind("Window/Healing/HP/Toggle", _toggleAutoPotionWaterHP);
        bind("Window/Healing/HP/Below/Slider", _sliderAutoPotionWaterHP);
        bind("Window/Healing/HP/Below/Value", _textAutoPotionWaterHP);
        bind("Window/Healing/HP/Wait/Slider", _sliderAutoPotionWaterHPTime);
        bind("Window/Healing/HP/Wait/Value", _textAutoPotionWaterHPTime);
        bind("Window/Healing/MP/Toggle", _toggleAutoPotionWaterMP);
        bind("Window/Healing/MP/Below/Slider", _sliderAutoPotionWaterMP);
        bind("Window/Healing/MP/Below/Value", _textAutoPotionWaterMP);
        bind("Window/Healing/MP/Wait/Slider", _sliderAutoPotionWaterMPTime);
        bind("Window/Healing/MP/Wait/Value", _textAutoPotionWaterMPTime);
        BindWater(bind, "Window/Healing/HP/Water1", 0, _toggleAutoPotionWaterSlot1);
        BindWater(bind, "Window/Healing/HP/Water2", 1, _toggleAutoPotionWaterSlot2);
        BindWater(bind, "Window/Healing/MP/Water1", 2, _toggleAutoPotionWaterSlot3);
        BindWater(bind, "Window/Healing/MP/Water2", 3, _toggleAutoPotionWaterSlot4);
        bind("Window/Waters/Toggle", _toggleAutoWater);
        bind("Window/Waters/List", _listViewAutoWaters);
        bind("Window/Dews/Toggle", _toggleAutoDew);
        bind("Window/Dews/List", _listViewAutoDews);
        bind("Window/ButtonSave", _buttonSave);
        bind("Window/ButtonClose", _buttonClose);
        bind("Window/Close", _close);
    }

private:
    struct Switch // a toggle and its setting
    {
        Ref<Toggle> PanelAutoPotion::* toggle;
        bool GameAutoPotionSetting::* value;
    };
    enum class Unit : uint8_t { Percent, TenthsOfSecond };
    struct Amount // a slider with its label and setting
    {
        Ref<Slider> PanelAutoPotion::* slider;
        Ref<Label> PanelAutoPotion::* label;
        int32_t GameAutoPotionSetting::* value;
        Unit unit;
    };
    static std::span<const Switch> Switches();
    static std::span<const Amount> Amounts();

    void BindWater(auto&& bind, const std::string& row, size_t index, Ref<Toggle>& waterToggle)
    {
        bind(row + "/Icon", _uiSlotAutoPotionWaterSlots[index]);
        bind(row + "/Toggle", waterToggle);
        bind(row + "/Text", _textAutoPotionWaterSlots[index]);
    }
    void ConnectToggles();
    void ShowValue(const Amount& amount);
    void Save();
    void Close() { Host()->SetActive(false); }

    Ref<Tabs> _tabs;
    Ref<Toggle> _tabToggles[4];
    Ref<Object> _pages[4];
    Ref<Toggle> _toggleAutoPotion, _toggleAutoPotionHP, _toggleAutoPotionMP, _toggleAutoWater, _toggleAutoDew,
        _toggleAutoPotionWaterHP, _toggleAutoPotionWaterMP, _toggleAutoPotionWaterSlot1, _toggleAutoPotionWaterSlot2,
        _toggleAutoPotionWaterSlot3, _toggleAutoPotionWaterSlot4;
    Ref<Slider> _sliderAutoPotionHP, _sliderAutoPotionMP, _sliderAutoPotionWaterHP, _sliderAutoPotionWaterMP,
        _sliderAutoPotionWaterHPTime, _sliderAutoPotionWaterMPTime;
    Ref<Label> _textAutoPotionHP, _textAutoPotionMP, _textAutoPotionWaterHP, _textAutoPotionWaterMP,
        _textAutoPotionWaterHPTime, _textAutoPotionWaterMPTime;
    Ref<UISlot> _uiSlotAutoPotionWaterSlots[4];
    Ref<Label> _textAutoPotionWaterSlots[4];
    Ref<ListViewAutoWaters> _listViewAutoWaters, _listViewAutoDews;
    Ref<Button> _buttonSave, _buttonClose, _close;
};
}
