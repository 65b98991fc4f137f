#pragma once
#include "core/Items.h"
#include "ui/slots/UIGridSlotList.h"

namespace GameMain
{
class CustomInventory;
namespace MetaData
{
struct ItemData;
}
// The window that a view belongs to. The view disables the items that can't be used there.
ENUMERATION(EnumInventoryFlag, uint8_t, INVENTORY_FLAG_NONE, INVENTORY_FLAG_SHOP, INVENTORY_FLAG_SAFEBOX,
            INVENTORY_FLAG_SAFEBOX_MALL, INVENTORY_FLAG_OFFLINESHOP, INVENTORY_FLAG_EXCHANGE)

// Turns pages while an item is dragged: opens the page on whose button the item is held for a moment.
class DragPageTurner
{
public:
    int32_t FindPageToOpen(std::span<const Ref<Button>> pageButtons); // call it each frame; -1 = none

private:
    int32_t _hoveredPage = -1; // -1 = none
    double _hoveredSince = 0;  // seconds
};

// The view of the player's bag: a page of 36 cells, six page buttons and, in some windows, the money. Taps, drags and
// drops send requests. It shows what the player's model holds when it is told to refresh.
//
// A local cell is counted on the page, a bag cell through all pages.
//
// A view that shows anything but the bag is select-only and draws nothing by itself: in its layout
// IsOnlySelectable="true" IsAutoLoad="false", and its grid has the type SLOT_TYPE_CUSTOM_INVENTORY. See BagList.h.
class UIInventory : public Component
{
public:
    static constexpr int32_t PageCount = 6, PageSize = 36;
    static constexpr auto Template = "UserInterface/GUI/Item/Bag";

    Delegate<int32_t /*page*/> SelectInventoryPageEvent;
    // Local and bag cell of the selected item. After a drop on an item: the bag cells of the dropped and the other one.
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

    void Initialize(); // connects the events; may be called again
    void Created() override;
    void Started() override { RefreshGoldAmount(); }
    void Update(float) override;

    // ---- pages, 0 to 5; others change nothing
    void SetInventoryPage(uint8_t page, bool autoLoad); // as if its button was pressed; `autoLoad` also draws the bag
    void SetInventoryPageIndex(uint8_t page);           // only stores the number
    uint8_t GetInventoryPage() const { return _inventoryPageIndex; }
    // The button of the current page isn't interactable.
    void SetInventoryPageInteractable(uint8_t page, bool isInteractable);
    void SetInventoryPageVisible(uint8_t page, bool isVisible);
    void SetPageCount(int32_t lastPage); // despite its name: disables the buttons of the pages after this one (from 0)
    int32_t InventoryLocalSlotPosToGlobalSlotPos(int32_t local) const;
    static int32_t InventoryGlobalSlotPosToLocalSlotPos(int32_t global) { return global % PageSize; }
    static bool IsSameOnEveryPage(int32_t cell); // true for worn items and the belt's inventory

    // ---- display
    void RefreshBagSlotWindow();
    void RefreshGoldAmount();
    // Opens the page of a new item and marks the item, unless the player is busy on another page.
    void HighlightNewItem(int32_t bagCell);
    // Mark and unmark an item as new, or as selected. `cell` is a bag cell if `isGlobal`, otherwise a local one.
    void ActivateSlot(int32_t cell, bool isGlobal) { _slotItem->ActivateSlot(ToLocal(cell, isGlobal)); }
    void DeactivateSlot(int32_t cell, bool isGlobal) { _slotItem->DeactivateSlot(ToLocal(cell, isGlobal)); }
    void SelectEffectSlot(int32_t cell, bool isGlobal) { _slotItem->SelectSlotEffect(ToLocal(cell, isGlobal)); }
    void DeselectEffectSlot(int32_t cell, bool isGlobal) { _slotItem->DeselectSlotEffect(ToLocal(cell, isGlobal)); }
    void DeselectAllEffectSlot();
    Ref<UIGridSlotList> GetGridSlot() const { return _slotItem; }
    // Marks items that the player can't wear, and those that are better than the worn item.
    static void ShowEquipmentMarks(UISlot& slot, const MetaData::ItemData& item);
    // While restricted, a double tap doesn't use the item and only raises UseSlotEvent.
    void SetRestrictUse(bool isRestricted) { _isRestrictUse = isRestricted; }
    void SetInventoryFlag(EnumInventoryFlag flag) { _flag = flag; }

    // ---- requests, with bag cells
    void UseItem(int32_t cell);
    void DropSrcItemToDestItemInInventory(int32_t srcItemId, int32_t srcItemSlotPos, int32_t dstItemSlotPos);
    void SendMoveItemPacket(int32_t srcSlotPos, int32_t dstSlotPos, int32_t srcItemCount);

    // ---- shared by all views of the bag, with bag cells
    // Handles a tap on an item while nothing is dragged. Depending on the cursor and the keys held down, it drags the
    // item, sells it or adds it to the quick bar. Returns true if the item is dragged now.
    static bool HandleItemTap(int32_t cell);
    static void DropIntoCell(int32_t cell); // requests to put the dragged object there, and ends the drag
    // Requests to use an item on the one in `dstCell`. Returns false if the item can only be worn there.
    static bool UseOnOtherItem(const MetaData::ItemData& item, int32_t srcCell, int32_t dstCell);
    static bool IsUsableItemToItem(int32_t itemId);
    static bool IsDraggingUsableItem();   // true while an item of the bag is dragged that can be used on other items
    static void ShowDoesntFitError();     // for an item that is dropped where it can neither stay nor be used
    static CustomInventory CopyBagGrid(); // to find free cells of the bag

    // ---- for trials: changes the player's model without asking the server
    static void AddItem(uint8_t cell, uint32_t itemId, uint8_t count);
    Routine CreateTestItems(); // after a second

    // ---- whether something can be used on the item in a bag cell. Only for its marker: the server decides.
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
    // Events of the grid, with local cells.
    void SelectItemSlot(int32_t local);
    void SelectEmptySlot(int32_t local);
    void UseItemSlot(int32_t local);
    void OverInItem(int32_t local);

    void DrawCell(int32_t local);
    static bool IsBetterThanWornItem(const MetaData::ItemData& item);
    static void SellItem(int32_t cell);
    static void AttachRuvekToItem(int32_t stoneCell, int32_t itemCell);
    static void DetachRuvekFromItem(int32_t scrollCell, int32_t itemCell);
    static int32_t ToLocal(int32_t cell, bool isGlobal)
    {
        return isGlobal ? InventoryGlobalSlotPosToLocalSlotPos(cell) : cell;
    }

    Ref<UIGridSlotList> _slotItem;
    Ref<Label> _textGoldAmount; // may be null
    Ref<Button> _inventoryPages[PageCount];
    bool _isOnlySelectable = false;
    bool _isAutoLoad = true;           // a page button also draws the bag
    bool _isCustomPageHandler = false; // a page button only raises SelectInventoryPageEvent
    bool _isRestrictUse = false;
    EnumInventoryFlag _flag = EnumInventoryFlag::INVENTORY_FLAG_NONE;
    uint8_t _inventoryPageIndex = 0;
    DragPageTurner _pageTurner;
    double _lastTouchTime = -1e9; // seconds; long ago until the first touch
};
}
