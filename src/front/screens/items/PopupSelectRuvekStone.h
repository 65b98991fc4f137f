#pragma once
#include "screens/items/BagItemSnapshot.h"
#include "screens/items/BagList.h"
#include "screens/items/UITooltip.h"

namespace GameMain
{
// Lets the player choose a stone of the bag for a quest. The quest gets the stone's cell, or 0 if the player closes the
// window.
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
    void OnSelectItem(int32_t localPos, int32_t globalPos);
    void OnSelect();
    void Answer(int32_t cell);

    BagList _stones;
    BagItemSnapshot _selected;
    Ref<UIInventory> _inventory;
    Ref<UITooltip> _tooltip;
    Ref<UISlot> _itemIcon;
    Ref<Button> _buttonClose, _buttonSelect;
};
}
