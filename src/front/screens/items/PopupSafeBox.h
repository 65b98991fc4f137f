#pragma once
#include "screens/items/CharacterPreview.h"
#include "screens/items/ReservedCells.h"
#include "screens/items/UIInventory.h"
#include "screens/items/UITooltip.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
// A storage on the server, page by page, beside the player's bag. It shows what the model holds; taps and drops only
// send requests.
class StorageWindow : public PopupSub
{
public:
    void Created() override;
    void Update(float) override;
    void LateUpdate(float) override;
    void Widgets(auto&& bind)
    {
        bind("OtherInventory/Slots", _inventorySafeBox);
        bind("OtherInventory/Money/Amount", _textSafeBoxMoney);
        bind("Bag", _inventorySelf);
        bind("Keeper", _keeper);
        bind("TooltipPanel/TooltipScroller/Content/Tooltip", _uiTooltip);
        static constexpr const char* buttons[] = {
            "OtherInventory/Pages/ButtonPage1", "OtherInventory/Pages/ButtonPage2", "OtherInventory/Pages/ButtonPage3",
            "OtherInventory/Pages/ButtonPage4", "OtherInventory/Pages/ButtonPage5", "OtherInventory/Pages/ButtonPage6"};
        for (size_t page = 0; page < std::size(buttons); ++page)
            bind(buttons[page], _inventoryPages[page]);
    }

protected:
    virtual int32_t CellCount() const = 0;
    virtual const GameItemData* ItemAt(uint8_t cell) const = 0; // null for an empty cell
    virtual void ShowTooltip(int32_t cell) = 0;
    virtual void RequestItem(int32_t cell, int32_t bagCell) = 0; // asks the server to move it into the bag

    // A local cell is counted on the shown page, a cell through all pages.
    int32_t LocalPosToGlobalPos(int32_t local) const { return local + _inventoryIndex * UIInventory::PageSize; }
    const GameItemData* FindItem(int32_t cell) const
    {
        return cell >= 0 && cell < CellCount() ? ItemAt(uint8_t(cell)) : nullptr;
    }
    void SetInventoryPage(int32_t page);
    void RefreshSafebox();
    void OnCellChanged(int32_t cell);
    void OnSelectItemSlot(int32_t local);
    void TakeOut(int32_t local); // into the first cell of the bag where it fits; -1 = only ends a drag

    Ref<UIGridSlotList> _inventorySafeBox; // slots of the storage
    Ref<UIInventory> _inventorySelf;       // the player's bag
    Ref<UITooltip> _uiTooltip;
    Ref<Label> _textSafeBoxMoney;

private:
    void RefreshPages();
    void RefreshSafeboxSlot(int32_t local, int32_t cell);

    Ref<Button> _inventoryPages[UIInventory::PageCount];
    Ref<CharacterPreview> _keeper;
    ReservedCells _reservedBagCells;
    DragPageTurner _pageTurner;
    int32_t _inventoryIndex = 0; // shown page of the storage
    bool _needsBagRefresh = true;
};

// The safebox, with items and money. Items can be put in and taken out.
class PopupSafeBox final : public StorageWindow
{
public:
    void Created() override;
    void Destroyed() override;

private:
    int32_t CellCount() const override;
    const GameItemData* ItemAt(uint8_t cell) const override;
    void ShowTooltip(int32_t cell) override { _uiTooltip->SetSafeboxItem(cell); }
    void RequestItem(int32_t cell, int32_t bagCell) override;
    void OnSelectEmptySlot(int32_t local);
    void PutIn(int32_t bagCell);
    void OnSafeBoxMoneyUpdate();

    ReservedCells _reservedCells;     // of the safebox
    bool _isDoubleTapHandled = false; // the release of a double tap has taken the item out already
};

// The storage of items bought in the mall. They can only be taken out.
class PopupSafeBoxMall final : public StorageWindow
{
public:
    void Created() override;
    void Destroyed() override;

private:
    int32_t CellCount() const override;
    const GameItemData* ItemAt(uint8_t cell) const override;
    void ShowTooltip(int32_t cell) override { _uiTooltip->SetSafeboxMallItem(cell); }
    void RequestItem(int32_t cell, int32_t bagCell) override;
};
}
