#pragma once
#include "core/Items.h"
#include "ui/slots/UIGridSlotList.h"

namespace GameMain
{
namespace MetaData
{
struct ItemData;
}
ENUMERATION(EnumInventoryFlag, uint8_t, INVENTORY_FLAG_NONE, INVENTORY_FLAG_SHOP, INVENTORY_FLAG_SAFEBOX,
            INVENTORY_FLAG_SAFEBOX_MALL, INVENTORY_FLAG_OFFLINESHOP,
            INVENTORY_FLAG_EXCHANGE) // which items a view disables

// Turns the pages while an item is dragged: to the page on whose button the item rests.
class PageBelowItem
{
public:
    int32_t TurnTo(std::span<const Ref<Button>> pages); // call it each frame; -1 = don't turn

private:
    int32_t _page = -1;
    double _restsSince = 0;
};

// The view of the player's bag: a page of 36 cells, six page buttons and, in some windows, the money. Taps, drags and
// drops send requests. It shows what the player's model holds when it is told to refresh. Local cells are counted on
// the page, bag cells through all pages.
//
// A view that shows anything but the bag is select-only and draws nothing by itself: in its layout
// IsOnlySelectable="true" IsAutoLoad="false", and its grid has the type SLOT_TYPE_CUSTOM_INVENTORY. See BagList.h.
class UIInventory : public Component
{
public:
    static constexpr int32_t PageCount = 6, PageSize = 36;
    static constexpr auto Template = "UserInterface/GUI/Item/Bag";

    Delegate<int32_t /*page*/> SelectInventoryPageEvent;
    // Local and bag cell; after a drop on an item source and target, both of the bag.
    Delegate<int32_t, int32_t> SelectItemSlotEvent;
    Delegate<int32_t> SelectEmptySlotEvent;                          // bag cell; local cell in a select-only view
    Delegate<int32_t> UnselectItemSlotEvent, UnselectEmptySlotEvent; // never raised
    Delegate<int32_t> OverInItemEvent, UseSlotEvent;                 // bag cell
    Delegate<> OverOutItemEvent, EventBagRefreshed;

    SLOT_EVENT_SETTER(SelectInventoryPageEvent)
    SLOT_EVENT_SETTER(SelectItemSlotEvent)
    SLOT_EVENT_SETTER(SelectEmptySlotEvent)
    SLOT_EVENT_SETTER(UnselectItemSlotEvent)
    SLOT_EVENT_SETTER(UnselectEmptySlotEvent)
    SLOT_EVENT_SETTER(OverInItemEvent)
    SLOT_EVENT_SETTER(OverOutItemEvent)
    SLOT_EVENT_SETTER(UseSlotEvent)

    void Initialize();
    void Created() override;
    void Started() override { RefreshGoldAmount(); }
    void Update(float) override;

    // ---- pages, 0 to 5; others change nothing
    void SetInventoryPage(uint8_t page, bool autoLoad); // as if its button was pressed
    void SetInventoryPageIndex(uint8_t page);           // only stores the number
    uint8_t GetInventoryPage() const { return _inventoryPageIndex; }
    // The button of the current page isn't interactable.
    void SetInventoryPageInteractable(uint8_t page, bool isInteractable);
    void SetInventoryPageVisible(uint8_t page, bool isVisible);
    void SetPageCount(int32_t count); // disables the buttons of later pages
    int32_t InventoryLocalSlotPosToGlobalSlotPos(int32_t local) const;
    static bool IsFixedCell(int32_t cell); // worn items and the belt's inventory: the same on every page
    static int32_t InventoryGlobalSlotPosToLocalSlotPos(int32_t global) { return global % PageSize; }

    // ---- display
    void RefreshBagSlotWindow();
    void RefreshGoldAmount();
    // Turns to the page of a new item and marks it, unless the player is busy on another page.
    void ShowNew(int32_t cell);
    // Marks it as new.
    void ActivateSlot(int32_t cell, bool isGlobal) { _slotItem->ActivateSlot(Local(cell, isGlobal)); }
    void DeactivateSlot(int32_t cell, bool isGlobal) { _slotItem->DeactivateSlot(Local(cell, isGlobal)); }
    void SelectEffectSlot(int32_t cell, bool isGlobal) { _slotItem->SelectSlotEffect(Local(cell, isGlobal)); }
    void DeselectEffectSlot(int32_t cell, bool isGlobal) { _slotItem->DeselectSlotEffect(Local(cell, isGlobal)); }
    void DeselectAllEffectSlot();
    Ref<UIGridSlotList> GetGridSlot() const { return _slotItem; }
    // Marks what the player can wear, and what is better than the worn item.
    static void ShowWorth(UISlot& slot, const MetaData::ItemData& item);
    // True: a double tap only raises UseSlotEvent.
    void SetRestrictUse(bool isRestricted) { _isRestrictUse = isRestricted; }
    void SetInventoryFlag(EnumInventoryFlag flag) { _flag = flag; }

    // ---- requests, bag cells
    void UseItem(int32_t cell);
    void DropSrcItemToDestItemInInventory(int32_t srcItemId, int32_t srcItemSlotPos, int32_t dstItemSlotPos);
    void SendMoveItemPacket(int32_t srcSlotPos, int32_t dstSlotPos, int32_t srcItemCount);

    // ---- shared by all views of the bag, bag cells
    static bool PickUp(int32_t cell);          // handles a tap while nothing is dragged; true: the item is dragged now
    static void PutDownAttached(int32_t cell); // puts what is dragged into an empty cell
    // Uses an item on the one in cell `dst`. Returns false if the item can only be worn there.
    static bool UseOnAnother(const MetaData::ItemData& item, int32_t src, int32_t dst);
    static bool IsUsableItemToItem(int32_t itemId);
    static bool HoldsTool();       // true while such an item of the bag is dragged
    static void TellItDoesntFit(); // for an item that is dropped where it can neither stay nor be used

    // ---- for trials: changes the player's model without asking the server
    static void AddItem(uint8_t cell, uint32_t itemId, uint8_t count);
    Routine CreateTestItems(); // after a second

    // ---- whether something can be used on the item in a bag cell
    static bool CanAddAccessorySocket(int32_t cell);
    static bool CanPutAccessorySocket(int32_t cell, uint32_t materialId);
    static bool CanCleanBrokenRuvekStone(int32_t cell);
    bool CanUseSrcItemToDstItem(int32_t itemId, int32_t srcSlotPos, int32_t dstSlotPos) const;

    void Widgets(auto&& bind)
    {
        bind("Slots", _slotItem);
        static constexpr const char* buttons[] = {"Pages/ButtonPage1", "Pages/ButtonPage2", "Pages/ButtonPage3",
                                                  "Pages/ButtonPage4", "Pages/ButtonPage5", "Pages/ButtonPage6"};
        for (size_t page = 0; page < std::size(buttons); ++page)
            bind(buttons[page], _inventoryPages[page]);
    }
    static void Fields(auto& self, auto&& field)
    {
        field("Gold", self._textGoldAmount);
        field("IsOnlySelectable", self._isOnlySelectable);
        field("IsAutoLoad", self._isAutoLoad);
        field("IsCustomPageHandler", self._isCustomPageHandler);
    }

private:
    // Events of the grid, local cells.
    void SelectItemSlot(int32_t local);
    void SelectEmptySlot(int32_t local);
    void UseItemSlot(int32_t local);
    void OverInItem(int32_t local);

    void DrawCell(int32_t local);
    static bool IsBetterItem(const MetaData::ItemData& item);
    static void SellItem(int32_t cell);
    static void AttachRuvekToItem(int32_t src, int32_t dst);
    static void DetachRuvekFromItem(int32_t src, int32_t dst);
    static int32_t Local(int32_t cell, bool isGlobal)
    {
        return isGlobal ? InventoryGlobalSlotPosToLocalSlotPos(cell) : cell;
    }

    Ref<UIGridSlotList> _slotItem;
    Ref<Label> _textGoldAmount; // may be null
    Ref<Button> _inventoryPages[PageCount];
    bool _isOnlySelectable = false, _isAutoLoad = true, _isCustomPageHandler = false, _isRestrictUse = false,
         _initialized = false;
    EnumInventoryFlag _flag = EnumInventoryFlag::INVENTORY_FLAG_NONE;
    uint8_t _inventoryPageIndex = 0;
    PageBelowItem _pageBelowItem;
    double _touchedLast = -1e9;
};
}
