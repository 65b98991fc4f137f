#include "screens/trade/PopupPrivateShopBuilder.h"
#include "core/GameTypes.h"
#include "core/UIExtensions.h"
#include "locale/TR.h"
#include "model/GameEventToUI.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"
#include "model/events/PopupEvents.h"
#include "screens/items/BagItemSnapshot.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
namespace
{
constexpr uint32_t StandRace = 30007;
constexpr int64_t HighestPrice = INT32_MAX;
constexpr int32_t Columns = 6;
}

bool PopupPrivateShopBuilder::ItemStock::IsStillThere() const
{
    const GameItemData* now = GamePlayer::Instance().GetItemData(InventoryType, uint16_t(InventoryPos));
    return now && EqualsExceptCount(*now, Item) && now->Count == Item.Count; // the price is that of the whole stack
}

void PopupPrivateShopBuilder::Created()
{
    GameShop::Instance().ClearPrivateShopStock(); // may be left from an abandoned stall
    _inventorySelf->SetInventoryFlag(EnumInventoryFlag::INVENTORY_FLAG_OFFLINESHOP);
    _inventorySelf->SetRestrictUse(true);
    _inventorySelf->OverInItemEvent.Add(*this, [this](int32_t cell) {
        ClearSelection();
        _tooltip->SetPanelActive(true);
        _tooltip->SetInventoryItem(cell, INVENTORY);
    });
    _inventorySelf->OverOutItemEvent.Add(*this, [this] { ClearSelection(); });
    _inventorySafeBox->SetSelectEmptySlotEvent(*this, [this](int32_t cell) { Place(cell); });
    const auto letGo = [](int32_t) { MouseController::Instance().DetachObject(); };
    _inventorySafeBox->SetSelectItemSlotEvent(*this, letGo);
    _inventorySafeBox->SetUnselectItemSlotEvent(*this, letGo);
    _inventorySafeBox->SetUseSlotEvent(*this, letGo);
    _inventorySafeBox->SetOverInItemEvent(*this, [this](int32_t cell) { Select(cell); });
    _inventorySafeBox->SetOverOutItemEvent(*this, [this] { ClearSelection(); });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] { _isOld = true; });

    SetClicks(*_buttonPrice, *this, {[this] { UpdatePrice(); }});
    SetClicks(*_buttonRemove, *this, {[this] { RemoveItem(); }});
    const auto close = [this] {
        if (m_iPopupMain) m_iPopupMain->OnClickClosePopup();
    };
    SetClicks(*_buttonCancel, *this, {close});
    GameEventToUI::Instance().EventWarp.Add(*this, [close](int32_t, int32_t) { close(); }); // the player is travelling
    SetClicks(*_buttonOk, *this, {[this] { OpenStall(); }});
    _tooltip->OnClose = [this] { _tooltip->SetPanelActive(false); };
    _textOwner->SetText(GamePlayer::Instance().GetName());
    _textSafeBoxMoney->SetText(ToMoneyStr(GameSafeBox::Instance().GetMoney()));
    _stand->Show({.Type = TYPE_SHOP, .VID = INT32_MAX, .Race = StandRace});
    ShowPages();
}

void PopupPrivateShopBuilder::LateUpdate(float)
{
    if (!std::exchange(_isOld, false)) return;
    _inventorySelf->RefreshBagSlotWindow();
    RefreshStall();
    ClearSelection();
}

void PopupPrivateShopBuilder::ShowPages() // a stall has only one page
{
    for (int32_t page = 0; page < UIInventory::PageCount; ++page)
        _inventoryPages[page]->Host()->SetActive(page == 0);
    _inventoryPages[0]->Interactable = false;
    _inventoryPages[0]->Style = "page.chosen";
}

// ---- items of the stall

void PopupPrivateShopBuilder::RefreshStall()
{
    DropChangedStock();
    for (int32_t cell = UIInventory::PageSize - 1; cell >= 0; --cell) // upwards, so that tall items cover what is below
    {
        const auto stock = _itemStock.find(cell);
        if (stock == _itemStock.end())
            _inventorySafeBox->Clear(cell);
        else
        {
            const GameItemData& item = stock->second.Item;
            _inventorySafeBox->SetItem(cell, int32_t(item.Vnum), item.Count > 1 ? item.Count : 0,
                                       item.Attr[0].Type != APPLY_NONE);
        }
    }
    _inventorySafeBox->RefreshSlot();
    _hint->SetActive(_itemStock.empty());
}

// Drops offers whose bag cell has another item by now, which isn't for sale at that price. Keeps offers that were only
// moved within the bag.
void PopupPrivateShopBuilder::DropChangedStock()
{
    for (auto entry = _itemStock.begin(); entry != _itemStock.end();)
    {
        const auto [cell, stock] = *entry++;
        if (stock.IsStillThere()) continue;
        const uint32_t price = GameShop::Instance().GetPrivateShopItemPrice(stock.InventoryType, stock.InventoryPos);
        const ItemStock moved = FindMoved(stock);
        Forget(cell);
        if (!moved.IsStillThere()) continue;
        GameShop::Instance().AddPrivateShopItemStock(moved.InventoryType, moved.InventoryPos, cell, price);
        _itemStock[cell] = moved;
    }
}

// Unchanged if no longer in the bag.
PopupPrivateShopBuilder::ItemStock PopupPrivateShopBuilder::FindMoved(ItemStock stock) const
{
    const int32_t before = stock.InventoryPos;
    const auto isOffered = [&](const auto& entry) { return entry.second.InventoryPos == stock.InventoryPos; };
    for (stock.InventoryPos = 0; stock.InventoryPos < UIInventory::PageCount * UIInventory::PageSize;
         ++stock.InventoryPos)
        if (stock.IsStillThere() && std::ranges::none_of(_itemStock, isOffered)) return stock;
    stock.InventoryPos = before;
    return stock;
}

void PopupPrivateShopBuilder::Forget(int32_t cell)
{
    const auto entry = _itemStock.find(cell);
    if (entry == _itemStock.end()) return;
    GameShop::Instance().DelPrivateShopItemStock(entry->second.InventoryType, entry->second.InventoryPos);
    _itemStock.erase(entry);
}

// Checks all cells that the item would cover, as tall items take several.
bool PopupPrivateShopBuilder::HasRoom(int32_t cell, const ItemStock& item) const
{
    const auto rows = [](const GameItemData& data) { return std::max<int32_t>(ItemManager::Get(data.Vnum)->Size, 1); };
    const int32_t first = cell / Columns, end = first + rows(item.Item);
    if (end > UIInventory::PageSize / Columns) return false;
    return std::ranges::none_of(_itemStock, [&](const auto& entry) {
        const auto& [other, stock] = entry;
        const bool isItself = stock.InventoryType == item.InventoryType && stock.InventoryPos == item.InventoryPos;
        return !isItself && other % Columns == cell % Columns && other / Columns < end &&
               first < other / Columns + rows(stock.Item);
    });
}

void PopupPrivateShopBuilder::Place(int32_t cell)
{
    ClearSelection();
    MouseController& mouse = MouseController::Instance();
    if (!mouse.IsAttached()) return;
    ItemStock placed{SlotTypeToInventoryType(mouse.GetAttachedSlotType()), mouse.GetAttachedSlotNumber(), {}};
    mouse.DetachObject();
    if (placed.InventoryType == RESERVED_WINDOW) return;
    const GameItemData* item = GamePlayer::Instance().GetItemData(placed.InventoryType, uint16_t(placed.InventoryPos));
    const MetaData::ItemData* kind = item ? ItemManager::Get(item->Vnum) : nullptr;
    if (!kind || !kind->CanBeSoldInPlayerShop()) return;
    placed.Item = *item;
    if (HasRoom(cell, placed))
        AskForPrice([this, cell, placed](uint64_t price) { SetStock(cell, placed, price); }, 0);
    else
        UIInventory::TellItDoesntFit();
}

void PopupPrivateShopBuilder::SetStock(int32_t cell, const ItemStock& item, uint64_t price)
{
    if (!price) return PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("ITEM_WRONG_PRICE"));
    if (!item.IsStillThere()) return;
    const auto isSame = [&](const auto& entry) {
        return entry.second.InventoryType == item.InventoryType && entry.second.InventoryPos == item.InventoryPos;
    };
    if (const auto before = std::ranges::find_if(_itemStock, isSame); before != _itemStock.end()) Forget(before->first);
    GameShop::Instance().AddPrivateShopItemStock(item.InventoryType, item.InventoryPos, cell, uint32_t(price));
    _itemStock[cell] = item;
    RefreshStall();
}

void PopupPrivateShopBuilder::AskForPrice(std::function<void(uint64_t)> set, uint64_t now)
{
    _dialogMoney->Host()->SetActive(true); // must come first: activation creates the widgets
    _dialogMoney->Initialize(std::move(set), {}, now, HighestPrice);
    _dialogMoney->StartAnew();
}

void PopupPrivateShopBuilder::UpdatePrice()
{
    const int32_t cell = _selectedItemIndex;
    if (const auto entry = _itemStock.find(cell); entry != _itemStock.end())
    {
        const ItemStock item = entry->second;
        const auto set = [this, cell, item](uint64_t price) {
            if (!GameShop::Instance().UpdatePrivateShopItemStockPrice(item.InventoryType, item.InventoryPos,
                                                                      uint32_t(price)))
                Forget(cell);
            RefreshStall();
        };
        AskForPrice(set, GameShop::Instance().GetPrivateShopItemPrice(item.InventoryType, item.InventoryPos));
    }
    ClearSelection();
}

void PopupPrivateShopBuilder::RemoveItem()
{
    Forget(_selectedItemIndex);
    RefreshStall();
    ClearSelection();
}

void PopupPrivateShopBuilder::OpenStall()
{
    RefreshStall();
    // Without items, the server only shows the open shop.
    GameShop::Instance().BuildPrivateShop(GamePlayer::Instance().GetName());
}

// ---- selection

void PopupPrivateShopBuilder::Select(int32_t cell)
{
    ClearSelection();
    const auto entry = _itemStock.find(cell);
    if (entry == _itemStock.end() || MouseController::Instance().IsAttached()) return;
    _selectedItemIndex = cell;
    _inventorySafeBox->SelectSlotEffect(cell);
    _tooltip->SetPanelActive(true);
    _tooltip->SetPrivateShopBuilderItem(entry->second.InventoryType, entry->second.InventoryPos);
    _buttonPrice->Interactable = _buttonRemove->Interactable = true;
}

void PopupPrivateShopBuilder::ClearSelection()
{
    if (_selectedItemIndex >= 0) _inventorySafeBox->DeselectSlotEffect(_selectedItemIndex);
    _selectedItemIndex = -1;
    _tooltip->HidePanel();
    _buttonPrice->Interactable = _buttonRemove->Interactable = false;
}
}
