#pragma once
#include "core/ItemPos.h"
#include "screens/items/BagItemSnapshot.h"
#include "screens/items/PanelInventoryPages.h"
#include "screens/items/UIInventory.h"
#include "screens/items/UITooltip.h"

namespace GameMain
{
// The player's bag: its grid, the tooltip beside it, the actions on the selected item, and pages with the worn items.
class PanelInventory final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/PanelInventory";

    void Created() override;
    void Activated() override;
    void LateUpdate(float) override;
    void Widgets(auto&& bind)
    {
        bind("Window/Bag", _inventory);
        bind("Window/Buttons/ButtonEquipment", _buttonEquipment);
        bind("Window/Buttons/ButtonCostume", _buttonCostume);
        bind("Window/Close", _buttonClose);
        bind("TooltipPanel/TooltipScroller/Content/Tooltip", _tooltip);
        bind("Actions", _trActions);
        bind("Actions/ButtonUse", _buttonUse);
        bind("Actions/ButtonUpgrade", _buttonUpgrade);
        bind("Actions/ButtonUnstack", _buttonUnstack);
        bind("Actions/ButtonDrop", _buttonDrop);
        bind("PanelEquipment", _panelEquipment);
        bind("PanelEquipment/Close", _buttonEquipmentClose);
        bind("PanelCostume", _panelCostume);
        bind("PanelCostume/Close", _buttonCostumeClose);
    }

private:
    BagItemSnapshot GetSelectedItem() const { return BagItemSnapshot::At(_selectedCell); }

    void TogglePage(const Ref<WornItemsPage>& page, const Ref<WornItemsPage>& otherPage); // closes the other one
    void ShowItem(int32_t cell); // marks it and shows its tooltip
    void ResetSelectedItem();
    void OnSelectInventoryItem(int32_t cell); // the item is picked up, or another one was dropped on it
    void OnOverInItem(int32_t cell);          // a tap, which also shows the actions
    void OnOverOutItem();                     // only hides what is shown about the selected item
    void OnHighlightItem(uint16_t cell);
    void OnUpdateItem(ItemPos pos);
    void RefreshButtons();
    void PlaceActions();

    // Actions on the selected item.
    void OnUse();
    void OnUpgrade();
    void OnUnstack();
    void OnDrop();
    void OnTouchUp(); // may give the dragged item to an NPC

    Ref<UIInventory> _inventory;
    Ref<UITooltip> _tooltip;
    Ref<Object> _trActions;
    Ref<Button> _buttonUse, _buttonUpgrade, _buttonUnstack, _buttonDrop, _buttonEquipment, _buttonCostume, _buttonClose,
        _buttonEquipmentClose, _buttonCostumeClose;
    Ref<WornItemsPage> _panelEquipment, _panelCostume;
    int32_t _selectedCell = -1; // bag cell; -1 = none
    bool _needsRefresh = true;
};
}
