#pragma once
#include "screens/items/CharacterPreview.h"
#include "screens/items/UIInventory.h"
#include "screens/items/UITooltip.h"
#include "ui/PopupDialogs.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
// A stall that is being set up. The player drops items into its cells and sets a price for each; the items stay in the
// bag.
class PopupPrivateShopBuilder final : public PopupSub
{
public:
    void Created() override;
    void LateUpdate(float) override;
    void Widgets(auto&& bind)
    {
        bind("Stand", _stand);
        bind("Header/Owner", _textOwner);
        bind("Header/Money/Amount", _textMoney);
        bind("OtherInventory/Slots", _stallSlots);
        bind("Empty", _hint);
        bind("Bag", _bag);
        bind(UITooltip::PathBelow("TooltipPanel"), _tooltip);
        bind("Buttons/ButtonPrice", _buttonPrice);
        bind("Buttons/ButtonRemove", _buttonRemove);
        bind("Buttons/ButtonCancel", _buttonCancel);
        bind("Buttons/ButtonOk", _buttonOk);
        bind("PopupDialogMoney", _dialogMoney);
        static constexpr const char* buttons[] = {
            "OtherInventory/Pages/ButtonPage1", "OtherInventory/Pages/ButtonPage2", "OtherInventory/Pages/ButtonPage3",
            "OtherInventory/Pages/ButtonPage4", "OtherInventory/Pages/ButtonPage5", "OtherInventory/Pages/ButtonPage6"};
        for (size_t page = 0; page < std::size(buttons); ++page)
            bind(buttons[page], _inventoryPages[page]);
    }

private:
    // An item of the stall.
    struct ItemStock
    {
        EnumWindow InventoryType = INVENTORY;
        int32_t InventoryPos = 0;
        GameItemData Item; // as it was when its price was set
        ItemPos Position() const { return {InventoryType, InventoryPos}; }
        bool IsStillThere() const;
    };

    void ShowPages();
    void RefreshStall();
    void RemoveChangedStock();
    std::optional<ItemStock> FindMoved(const ItemStock& stock) const;
    void RemoveStock(int32_t cell);
    bool HasRoom(int32_t cell, const ItemStock& item) const;
    void DropOnStall(int32_t cell);
    void SetStock(int32_t cell, const ItemStock& item, uint64_t price);
    void OpenPriceDialog(std::function<void(uint64_t)> setPrice, uint64_t currentPrice);
    void AskForNewPrice();
    void ChangePrice(int32_t cell, uint64_t price);
    void RemoveItem();
    void Select(int32_t cell);
    void ClearSelection();
    void OpenStall();

    std::map<int32_t, ItemStock> _itemStock; // by cell of the stall
    int32_t _selectedItemIndex = -1;         // cell of the stall; -1 = none
    bool _needsRefresh = true;
    Ref<CharacterPreview> _stand;
    Ref<Object> _hint; // shown while the stall is empty
    Ref<Label> _textOwner;
    Ref<Label> _textMoney; // gold in the safebox
    Ref<UIGridSlotList> _stallSlots;
    Ref<UIInventory> _bag;
    Ref<UITooltip> _tooltip;
    Ref<Button> _buttonPrice, _buttonRemove, _buttonCancel, _buttonOk, _inventoryPages[UIInventory::PageCount];
    Ref<UI::Dialogs::PopupDialogMoney> _dialogMoney;
};
}
