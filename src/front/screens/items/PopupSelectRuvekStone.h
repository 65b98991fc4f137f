#pragma once
#include "screens/items/BagItemSnapshot.h"
#include "screens/items/BagList.h"
#include "screens/items/UITooltip.h"

namespace GameMain
{
// Lets the player select a stone of the bag for a quest. The reply to the quest is the stone's cell.
class PopupSelectRuvekStone final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/PopupSelectRuvekStone";

    void Refresh();

    void Created() override;
    void Activated() override { Refresh(); }
    void Widgets(auto&& bind)
    {
        bind("Window/Bag", _inventory);
        bind("Window/Tooltip/Item", _itemIcon);
        bind(UITooltip::PathBelow("Window/Tooltip"), _tooltip);
        bind("Window/ButtonSelect", _buttonSelect);
        bind("Window/Close", _buttonClose);
    }

private:
    void RefreshInventory();
    void ResetSelectedItem();
    void OnSelectItem(int32_t local, int32_t listCell);
    void OnSelect();
    void Reply(int32_t cell);

    // The reply if the player closes the window. It is also the number of the first bag cell.
    static constexpr int32_t NoStone = 0;

    BagList _stones;
    BagItemSnapshot _selected;
    Ref<UIInventory> _inventory;
    Ref<UITooltip> _tooltip;
    Ref<UISlot> _itemIcon;
    Ref<Button> _buttonClose, _buttonSelect;
};
}
