#pragma once
#include "core/ItemPos.h"
#include "model/events/UpgradeEvents.h"
#include "screens/items/RequestGuard.h"
#include "screens/items/UISelectItemDialog.h"
#include "screens/items/UITooltip.h"
#include "screens/items/UpgradeMaterials.h"
#include "ui/Image.h"

namespace GameMain
{
// Improves an item of the bag, the target, with a material from the bag. The server decides the result.
//
// To open it, set the target before the material, which is checked against it:
//     panel.Clear(); panel.SetDstPos(cell); panel.SetSrcPos(Refine, materialCell, Add, Add);
class PanelUpgrade final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/PanelUpgrade";

    void Clear() { _targetCell = -1; }
    // Sets the mode, and selects a material if there is a target. Like SetSrcPos(), throws std::out_of_range for an
    // unknown `type`.
    void SetUpgradeType(EnumUpgradeType type, EnumUpgradeStoneType stoneType, EnumUpgradeEnchantType enchantType);
    // Sets the mode and the bag cell of the material; -1 = none.
    void SetSrcPos(EnumUpgradeType type, int32_t srcPos, EnumUpgradeStoneType stoneType,
                   EnumUpgradeEnchantType enchantType);
    void SetDstPos(uint32_t dstPos); // bag cell of the target

    void Created() override;
    void Activated() override;
    void Update(float seconds) override;
    void Deactivated() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Tabs/Refine", _modeTabs[0]);
        bind("Window/Tabs/Stone", _modeTabs[1]);
        bind("Window/Tabs/Enchantment", _modeTabs[2]);
        bind("Window/Material/Stone", _stoneTabArea);
        bind("Window/Material/Stone/Add", _stoneTabs[0]);
        bind("Window/Material/Stone/Remove", _stoneTabs[1]);
        bind("Window/Material/Stone/Clear", _stoneTabs[2]);
        bind("Window/Material/Enchantment", _enchantTabArea);
        bind("Window/Material/Enchantment/Add", _enchantTabs[0]);
        bind("Window/Material/Enchantment/Change", _enchantTabs[1]);
        bind("Window/Tooltip/Item", _imgItem);
        bind(UITooltip::PathBelow("Window/Tooltip"), _tooltip);
        bind("Window/Material/Choice", _materialArea);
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
    void SetMode(EnumUpgradeType type, EnumUpgradeStoneType stoneType, EnumUpgradeEnchantType enchantType);
    UpgradeAction GetAction() const; // what the current mode does to the target

    // These return the text key of the reason why the action is impossible, or an empty text if it is possible.
    std::string_view GetTargetError() const;
    std::string_view GetMaterialError() const;
    std::string_view GetStoneError() const;

    GameItemData GetTarget() const; // empty without a target
    int32_t CountTargetBonuses() const;
    bool IsSuitableMaterial(const GameItemData& item) const;
    void SelectFirstMaterial();
    void RefreshUpgradeItem();
    void RefreshMaterial();
    void ShowMessage(std::string_view message, std::string_view errorKey);
    void OnEventUpdateItem(ItemPos pos);
    void OpenMaterialList();
    void SelectMaterial(uint32_t itemId, uint32_t count);
    void Close() { Host()->SetActive(false); }

    EnumUpgradeType _type = EnumUpgradeType::Refine;
    EnumUpgradeStoneType _stoneType = EnumUpgradeStoneType::Add;
    EnumUpgradeEnchantType _enchantType = EnumUpgradeEnchantType::Add;
    int32_t _targetCell = -1, _materialCell = -1; // cells of the bag; -1 = none
    float _secondsWithoutTarget = 0;              // since the item in the target's cell has disappeared
    bool _canUpgrade = false;                     // target and material fit
    RequestGuard _request;

    std::array<Ref<Button>, 3> _modeTabs;    // by EnumUpgradeType
    std::array<Ref<Button>, 3> _stoneTabs;   // by EnumUpgradeStoneType
    std::array<Ref<Button>, 2> _enchantTabs; // by EnumUpgradeEnchantType
    Ref<Object> _stoneTabArea, _enchantTabArea, _materialArea;
    Ref<UISlot> _imgItem, _imgMaterial;
    Ref<UITooltip> _tooltip;
    Ref<Label> _textName, _textCount, _textMessage, _textError;
    Ref<Button> _btnChange, _btnOk, _btnCancel, _btnClose;
    Ref<UISelectItemDialog> _selectItemDialog;
};
}
