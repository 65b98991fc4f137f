#pragma once
#include "core/ItemPos.h"
#include "model/events/UpgradeEvents.h"
#include "screens/items/BagItem.h"
#include "screens/items/RequestGuard.h"
#include "screens/items/UISelectItemDialog.h"
#include "screens/items/UITooltip.h"
#include "screens/items/UpgradeMaterials.h"
#include "ui/Image.h"

namespace GameMain
{
// Improves an item of the bag, the target, with a material from the bag. The server decides the result.
//
// To open it without a material, set the mode first and then the cells, so that none is picked automatically:
//     panel.Clear(); panel.SetUpgradeType(Refine, Add, Add); panel.SetSrcPos(Refine, -1, Add, Add);
//     panel.SetDstPos(cell);
class PanelUpgrade final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/PanelUpgrade";

    // Unknown modes throw std::out_of_range.
    void Clear() { _target = {}; }
    // Also picks a material if there is a target.
    void SetUpgradeType(EnumUpgradeType type, EnumUpgradeStoneType stoneType, EnumUpgradeEnchantType enchantType);
    // -1: none
    void SetSrcPos(EnumUpgradeType type, int32_t srcPos, EnumUpgradeStoneType stoneType,
                   EnumUpgradeEnchantType enchantType);
    void SetDstPos(uint32_t dstPos);

    void Created() override;
    void Activated() override;
    void Update(float seconds) override;
    void Deactivated() override;
    void Widgets(auto&& bind)
    {
        static constexpr const char* tabs[] = {"Window/Tabs/Refine",
                                               "Window/Tabs/Stone",
                                               "Window/Tabs/Enchantment",
                                               "Window/Material/Stone/Add",
                                               "Window/Material/Stone/Remove",
                                               "Window/Material/Stone/Clear",
                                               "Window/Material/Enchantment/Add",
                                               "Window/Material/Enchantment/Change"};
        for (size_t i = 0; i < std::size(tabs); ++i)
            bind(tabs[i], _tabs[i]);
        bind("Window/Material/Stone", _stoneTabs);
        bind("Window/Material/Enchantment", _enchantTabs);
        bind("Window/Tooltip/Item", _imgItem);
        bind(UITooltip::PathBelow("Window/Tooltip"), _tooltip);
        bind("Window/Material/Choice", _choice);
        bind("Window/Material/Choice/Icon", _imgMaterial);
        bind("Window/Material/Choice/Name", _textName);
        bind("Window/Material/Choice/Count", _textCount);
        bind("Window/Material/Choice/Message", _textMessage);
        bind("Window/Material/Choice/Error", _textError);
        bind("Window/Material/ButtonChange", _btnChange);
        bind("Window/Buttons/ButtonOk", _btnOk);
        bind("Window/Buttons/ButtonCancel", _btnCancel);
        bind("Window/Close", _btnClose);
        bind("Picker", _selectItemDialog);
    }

private:
    UpgradeWork Work() const;
    void SetMode(EnumUpgradeType type, EnumUpgradeStoneType stoneType, EnumUpgradeEnchantType enchantType);

    // The obstacles are text keys of what prevents the current work; empty if nothing does.
    int32_t UsedBonuses() const;
    std::string_view StoneObstacle() const;
    std::string_view TargetObstacle() const;
    std::string_view MaterialObstacle() const;

    bool Fits(const GameItemData& item) const;
    void PickMaterial();
    void RefreshUpgradeItem();
    void RefreshMaterial();
    void ShowMessage(std::string_view message, std::string_view errorKey);
    void OnEventUpdateItem(ItemPos pos);
    void OpenPicker();
    void Choose(uint32_t item, uint32_t count);
    void Close() { Host()->SetActive(false); }

    EnumUpgradeType _type = EnumUpgradeType::Refine;
    EnumUpgradeStoneType _stoneType = EnumUpgradeStoneType::Add;
    EnumUpgradeEnchantType _enchantType = EnumUpgradeEnchantType::Add;
    BagItem _target;
    RequestGuard _upgrade;
    bool _isPossible = false;
    float _goneFor = 0;               // seconds since the target disappeared
    int32_t _material = -1;           // bag cell of the material; -1 = none
    std::array<Ref<Button>, 8> _tabs; // three modes, three works with stones, two with bonuses
    Ref<Object> _stoneTabs, _enchantTabs, _choice;
    Ref<UISlot> _imgItem, _imgMaterial;
    Ref<UITooltip> _tooltip;
    Ref<Label> _textName, _textCount, _textMessage, _textError;
    Ref<Button> _btnChange, _btnOk, _btnCancel, _btnClose;
    Ref<UISelectItemDialog> _selectItemDialog;
};
}
