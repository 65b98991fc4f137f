#pragma once
#include "screens/items/BagItemSnapshot.h"
#include "screens/items/BagList.h"
#include "screens/items/UITooltip.h"

namespace GameMain
{
// A dialog that shows the stacks which pass a test, page by page, and lets the player choose one of them.
class BagPicker : public Component
{
public:
    void RefreshInventory(const BagList::Filter& filter); // rereads the bag
    void RefreshShopInventory();                          // updates the page buttons

    void Created() override;
    void Activated() override { ResetSelectedItem(); }

protected:
    virtual void ShowSelected(bool isChosen) = 0; // shows `_selected`, or that nothing is selected
    void ResetSelectedItem();

    Ref<UIInventory> _inventory;
    BagItemSnapshot _selected;

private:
    void OnSelectItem(int32_t localPos, int32_t listCell);
    BagList _stacks;
};
}
