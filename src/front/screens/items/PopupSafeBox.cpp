#include "screens/items/PopupSafeBox.h"
#include "core/GameTypes.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/GameSafeBox.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/StorageEvents.h"
#include "screens/items/ItemSlots.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
namespace
{
constexpr uint32_t KeeperRace = 9005;
}

// ---- both storages

void StorageWindow::Created()
{
    _inventorySelf->SetRestrictUse(true);
    _inventorySelf->OverInItemEvent.Add(*this, [this](int32_t cell) {
        _uiTooltip->SetPanelActive(true);
        _uiTooltip->SetInventoryItem(cell, INVENTORY);
    });
    _inventorySelf->OverOutItemEvent.Add(*this, [this] { _uiTooltip->HidePanel(); });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] { _needsBagRefresh = true; });
    // Not on updates: the server sends one every half a minute while the player wears an item with a time limit.
    ItemEvents::Instance().EventReceiveItem.Add(*this, [this](ItemPos) { _uiTooltip->HidePanel(); });

    _inventorySafeBox->SetSelectItemSlotEvent(*this, [this](int32_t local) { OnSelectItemSlot(local); });
    _inventorySafeBox->SetOverInItemEvent(*this, [this](int32_t local) {
        const int32_t cell = LocalPosToGlobalPos(local);
        if (!FindItem(cell)) return _uiTooltip->HidePanel();
        _uiTooltip->SetPanelActive(true);
        ShowTooltip(cell);
    });
    _inventorySafeBox->SetOverOutItemEvent(*this, [this] { _uiTooltip->HidePanel(); });
    for (int32_t page = 0; page < UIInventory::PageCount; ++page)
        SetClickActions(*_inventoryPages[page], *this, {[this, page] { SetInventoryPage(page); }});
    SetInventoryPage(0);
    _keeper->Show({.Type = TYPE_NPC, .VID = INT32_MAX, .Race = KeeperRace}); // no real NPC has this VID
    Host()->Find("Frame/Chest")->SetActive(!_keeper->Entity());              // a picture in place of the keeper
}

void StorageWindow::Update(float)
{
    if (const int32_t page = _pageTurner.FindPageToOpen(_inventoryPages); page >= 0) SetInventoryPage(page);
}

void StorageWindow::LateUpdate(float)
{
    if (std::exchange(_needsBagRefresh, false)) _inventorySelf->RefreshBagSlotWindow();
}

void StorageWindow::SetInventoryPage(int32_t page)
{
    _inventoryIndex = page;
    _needsBagRefresh = true;
    RefreshPages();
    RefreshSafebox();
}

void StorageWindow::RefreshPages()
{
    for (int32_t page = 0; page < UIInventory::PageCount; ++page)
    {
        Button& button = *_inventoryPages[page];
        button.Host()->SetActive(page < CellCount() / UIInventory::PageSize);
        button.Interactable = page != _inventoryIndex;
        button.Style = page == _inventoryIndex ? "page.chosen" : "page";
    }
}

void StorageWindow::RefreshSafebox()
{
    _inventorySafeBox->SetFirstCell(LocalPosToGlobalPos(0));
    _inventorySafeBox->SetCellCount(CellCount() - LocalPosToGlobalPos(0));
    // Upwards, so that a tall item covers the cells below it.
    for (int32_t local = UIInventory::PageSize - 1; local >= 0; --local)
        RefreshSafeboxSlot(local, LocalPosToGlobalPos(local));
    _inventorySafeBox->RefreshSlot();
    _uiTooltip->HidePanel();
}

void StorageWindow::RefreshSafeboxSlot(int32_t local, int32_t cell)
{
    const GameItemData* item = FindItem(cell);
    if (!item) return _inventorySafeBox->Clear(local);
    // The mall's items are new, so only the safebox marks bonuses.
    const bool showsBonus = _inventorySafeBox->GetType() == SLOT_TYPE_SAFEBOX && item->Attr[0].Type != APPLY_NONE;
    _inventorySafeBox->SetItem(local, int32_t(item->Vnum), ShownCount(item->Count), showsBonus);
}

void StorageWindow::OnCellChanged(int32_t cell)
{
    if (cell / UIInventory::PageSize != _inventoryIndex) return;
    RefreshSafeboxSlot(cell % UIInventory::PageSize, cell);
    _uiTooltip->HidePanel();
}

void StorageWindow::OnSelectItemSlot(int32_t local)
{
    MouseController& mouse = MouseController::Instance();
    if (mouse.IsAttached()) return mouse.DetachObject();
    const int32_t cell = LocalPosToGlobalPos(local);
    if (const GameItemData* item = FindItem(cell))
        mouse.AttachObject(_inventorySafeBox->GetType(), cell, int32_t(item->Vnum), 0);
}

void StorageWindow::TakeOut(int32_t local)
{
    MouseController::Instance().DetachObject();
    if (local < 0) return;
    const int32_t cell = LocalPosToGlobalPos(local);
    const GameItemData* item = FindItem(cell);
    const MetaData::ItemData* kind = item ? ItemManager::Get(item->Vnum) : nullptr;
    if (!kind) return;
    const int32_t bagCell = _reservedBagCells.Reserve(UIInventory::CopyBagGrid(), kind->Size);
    if (bagCell < 0) return PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("CANNOT_PICK_ITEM_INVENTORY_FULL"));
    RequestItem(cell, bagCell);
    _inventorySelf->SetInventoryPage(uint8_t(bagCell / UIInventory::PageSize), true); // shows where the item goes
}

// ---- safebox

void PopupSafeBox::Created()
{
    StorageWindow::Created();
    _inventorySelf->SetInventoryFlag(EnumInventoryFlag::INVENTORY_FLAG_SAFEBOX);
    _inventorySelf->UseSlotEvent.Add(*this, [this](int32_t cell) { PutIn(cell); });
    _inventorySafeBox->SetSelectEmptySlotEvent(*this, [this](int32_t local) { OnSelectEmptySlot(local); });
    _inventorySafeBox->SetSelectItemSlotEvent(*this, [this](int32_t local) {
        if (!MouseController::Instance().IsAttached()) return OnSelectItemSlot(local);
        OnSelectEmptySlot(local);                   // the server merges or swaps the items, or reports why it can't
        MouseController::Instance().DetachObject(); // also something that can't be stored, unlike on an empty slot
    });
    // A double tap can raise both events. Only the first one takes the item out.
    _inventorySafeBox->SetUnselectItemSlotEvent(*this, [this](int32_t local) {
        _isDoubleTapHandled = true;
        TakeOut(local);
    });
    _inventorySafeBox->SetUseSlotEvent(*this, [this](int32_t local) {
        const bool isHandled = std::exchange(_isDoubleTapHandled, false);
        TakeOut(isHandled ? -1 : local);
    });
    GameSafeBox::Instance().EventSafeboxItemReceived.Add(*this, [this](uint8_t cell) { OnCellChanged(cell); });
    GameSafeBox::Instance().EventSafeboxItemRemoved.Add(*this, [this](uint8_t cell) { OnCellChanged(cell); });
    StorageEvents::Instance().EventSafeBoxMoneyUpdate.Add(*this, [this] { OnSafeBoxMoneyUpdate(); });
    OnSafeBoxMoneyUpdate();
}

void PopupSafeBox::Destroyed() { GameRequests::SendCommand("/safebox_close"); }
int32_t PopupSafeBox::CellCount() const { return GameSafeBox::Instance().GetCurrentSafeBoxSize(); }
const GameItemData* PopupSafeBox::ItemAt(uint8_t cell) const { return GameSafeBox::Instance().GetItemData(cell); }
void PopupSafeBox::RequestItem(int32_t cell, int32_t bagCell)
{
    GameRequests::Instance().SendSafeboxCheckoutPacket(INVENTORY, bagCell, cell);
}
void PopupSafeBox::OnSafeBoxMoneyUpdate()
{
    _textSafeBoxMoney->SetText(ToMoneyStr(GameSafeBox::Instance().GetMoney()));
}

void PopupSafeBox::OnSelectEmptySlot(int32_t local)
{
    MouseController& mouse = MouseController::Instance();
    GameRequests& requests = GameRequests::Instance();
    const int32_t srcCell = mouse.GetAttachedSlotNumber();
    const int32_t cell = LocalPosToGlobalPos(local);
    constexpr uint8_t WholeStack = 0;
    switch (mouse.GetAttachedSlotType())
    {
    case SLOT_TYPE_SAFEBOX: requests.SendSafeboxItemMovePacket(srcCell, cell, WholeStack); break;
    case SLOT_TYPE_INVENTORY: requests.SendSafeboxCheckInPacket(INVENTORY, srcCell, cell); break;
    case SLOT_TYPE_DRAGON_SOUL_INVENTORY:
        requests.SendSafeboxCheckInPacket(DRAGON_SOUL_INVENTORY, srcCell, cell);
        break;
    default: return; // the drag goes on
    }
    mouse.DetachObject();
}

void PopupSafeBox::PutIn(int32_t bagCell)
{
    const MetaData::ItemData* kind = ItemManager::Get(GamePlayer::Instance().GetItemIndex(bagCell));
    if (!kind) return;
    const int32_t cell = _reservedCells.Reserve(GameSafeBox::Instance().GetGrid(), kind->Size);
    if (cell < 0) return UIInventory::ShowDoesntFitError();
    GameRequests::Instance().SendSafeboxCheckInPacket(INVENTORY, bagCell, cell);
    SetInventoryPage(cell / UIInventory::PageSize); // shows where the item goes
}

// ---- mall

void PopupSafeBoxMall::Created()
{
    StorageWindow::Created();
    const auto cancelDrag = [](int32_t) { MouseController::Instance().DetachObject(); };
    _inventorySafeBox->SetSelectEmptySlotEvent(*this, cancelDrag);
    _inventorySafeBox->SetUnselectItemSlotEvent(*this, cancelDrag);
    _inventorySafeBox->SetUseSlotEvent(*this, [this](int32_t local) { TakeOut(local); });
    GameSafeBox::Instance().EventSafeboxMallItemReceived.Add(*this, [this](uint8_t cell) { OnCellChanged(cell); });
    GameSafeBox::Instance().EventSafeboxMallItemRemoved.Add(*this, [this](uint8_t cell) { OnCellChanged(cell); });
}

void PopupSafeBoxMall::Destroyed() { GameRequests::SendCommand("/mall_close"); }
int32_t PopupSafeBoxMall::CellCount() const { return GameSafeBox::Instance().GetMallSize(); }
const GameItemData* PopupSafeBoxMall::ItemAt(uint8_t cell) const
{
    return GameSafeBox::Instance().GetMallItemData(cell);
}
void PopupSafeBoxMall::RequestItem(int32_t cell, int32_t bagCell)
{
    GameRequests::Instance().SendMallCheckoutPacket(uint16_t(cell), bagCell);
}
}
