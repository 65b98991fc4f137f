#pragma once
#include "screens/items/BagItemSnapshot.h"
#include "screens/items/BagList.h"
#include "screens/items/UITooltip.h"

namespace GameMain
{
// A dialog that shows the matching stacks of the bag, page by page, and lets the player select one.
class BagPicker : public Component
{
public:
    void RefreshInventory(const BagList::Filter& filter); // reads the bag again; shows stacks for which it returns true

    void Created() override;
    void Activated() override { ResetSelectedItem(); }

protected:
    virtual void ShowSelected(bool isSelected) = 0; // shows `_selected`; false: nothing is selected
    void ResetSelectedItem();

    Ref<UIInventory> _inventory;
    BagItemSnapshot _selected; // the stack as it was when the player selected it

private:
    void RefreshShopInventory(); // only the page buttons
    void OnSelectItem(int32_t localPos, int32_t listCell);
    BagList _stacks;
};
}
