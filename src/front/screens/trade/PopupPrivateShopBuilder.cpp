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
#include "screens/items/ItemSlots.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
namespace
{
constexpr uint32_t StandRace = 30007; // the body of an offline shop in the world
constexpr int64_t MaxPrice = INT32_MAX;
constexpr int32_t Columns = Inventory_Page_Column, Rows = Inventory_Page_Row; // of the stall

int32_t HeightOf(const GameItemData& item) { return std::max<int32_t>(ItemManager::Get(item.Vnum)->Size, 1); } // cells
}

bool PopupPrivateShopBuilder::ItemStock::IsStillThere() const
{
    const GameItemData* current = GamePlayer::Instance().GetItemData(Position());
    if (!current || !EqualsExceptCount(*current, Item)) return false;
    return current->Count == Item.Count; // the price is that of the whole stack
}

void PopupPrivateShopBuilder::Created()
{
    GameShop::Instance().ClearPrivateShopStock(); // may still hold items of an abandoned stall
    _bag->SetInventoryFlag(EnumInventoryFlag::INVENTORY_FLAG_OFFLINESHOP);
    _bag->SetRestrictUse(true);
    _bag->OverInItemEvent.Add(*this, [this](int32_t cell) {
        ClearSelection();
        _tooltip->SetPanelActive(true);
        _tooltip->SetInventoryItem(cell, INVENTORY);
    });
    _bag->OverOutItemEvent.Add(*this, [this] { ClearSelection(); });
    _stallSlots->SetSelectEmptySlotEvent(*this, [this](int32_t cell) { DropOnStall(cell); });
    const auto cancelDrag = [](int32_t) { MouseController::Instance().DetachObject(); };
    _stallSlots->SetSelectItemSlotEvent(*this, cancelDrag);
    _stallSlots->SetUnselectItemSlotEvent(*this, cancelDrag);
    _stallSlots->SetUseSlotEvent(*this, cancelDrag);
    _stallSlots->SetOverInItemEvent(*this, [this](int32_t cell) { Select(cell); });
    _stallSlots->SetOverOutItemEvent(*this, [this] { ClearSelection(); });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] { _needsRefresh = true; });
    // Not on updates: the server sends one every half a minute while the player wears an item with a time limit.
    ItemEvents::Instance().EventReceiveItem.Add(*this, [this](ItemPos) { ClearSelection(); });

    SetClickActions(*_buttonPrice, *this, {[this] { AskForNewPrice(); }});
    SetClickActions(*_buttonRemove, *this, {[this] { RemoveItem(); }});
    const auto close = [this] {
        if (m_iPopupMain) m_iPopupMain->OnClickClosePopup();
    };
    SetClickActions(*_buttonCancel, *this, {close});
    GameEventToUI::Instance().EventWarp.Add(*this, [close](int32_t, int32_t) { close(); }); // the player is travelling
    SetClickActions(*_buttonOk, *this, {[this] { OpenStall(); }});
    _tooltip->OnClose = [this] { _tooltip->SetPanelActive(false); };
    _textOwner->SetText(GamePlayer::Instance().GetName());
    _textMoney->SetText(ToMoneyStr(GameSafeBox::Instance().GetMoney()));
    _stand->Show({.Type = TYPE_SHOP, .VID = INT32_MAX, .Race = StandRace}); // no real shop has this VID
    ShowPages();
    ClearSelection();
}

void PopupPrivateShopBuilder::LateUpdate(float)
{
    if (!std::exchange(_needsRefresh, false)) return;
    _bag->RefreshBagSlotWindow();
    RefreshStall();
}

// Shows only the first page button, as a stall has a single page.
void PopupPrivateShopBuilder::ShowPages()
{
    for (int32_t page = 0; page < UIInventory::PageCount; ++page)
        _inventoryPages[page]->Host()->SetActive(page == 0);
    _inventoryPages[0]->Interactable = false;
    _inventoryPages[0]->Style = "page.chosen";
}

// ---- items of the stall

void PopupPrivateShopBuilder::RefreshStall()
{
    RemoveChangedStock();
    for (int32_t cell = Columns * Rows - 1; cell >= 0; --cell) // upwards, so that a tall item covers the cells below it
    {
        const auto stock = _itemStock.find(cell);
        if (stock == _itemStock.end())
            _stallSlots->Clear(cell);
        else
            ShowItem(*_stallSlots, cell, stock->second.Item);
    }
    _stallSlots->RefreshSlot();
    _hint->SetActive(_itemStock.empty());
}

// Removes offers whose bag cell holds another item by now, which isn't for sale at that price. An item that was only
// moved within the bag stays on offer.
void PopupPrivateShopBuilder::RemoveChangedStock()
{
    struct Offer
    {
        int32_t cell; // of the stall
        ItemStock stock;
        uint32_t price;
    };
    GameShop& shop = GameShop::Instance();
    std::vector<Offer> changed;
    for (const auto& [cell, stock] : _itemStock)
        if (!stock.IsStillThere())
            changed.push_back({cell, stock, shop.GetPrivateShopItemPrice(stock.InventoryType, stock.InventoryPos)});
    for (const Offer& offer : changed) // all of them first, as two items may have changed places
        RemoveStock(offer.cell);
    for (const Offer& offer : changed)
    {
        const std::optional<ItemStock> moved = FindMoved(offer.stock);
        if (!moved) continue;
        shop.AddPrivateShopItemStock(moved->InventoryType, moved->InventoryPos, offer.cell, offer.price);
        _itemStock[offer.cell] = *moved;
    }
}

// Finds the item of an offer elsewhere in the bag.
std::optional<PopupPrivateShopBuilder::ItemStock> PopupPrivateShopBuilder::FindMoved(const ItemStock& stock) const
{
    ItemStock moved = stock;
    const auto isOffered = [&](const auto& entry) { return entry.second.InventoryPos == moved.InventoryPos; };
    for (int32_t bagCell = 0; bagCell < ItemSlot_Count; ++bagCell)
    {
        moved.InventoryPos = bagCell;
        if (moved.IsStillThere() && std::ranges::none_of(_itemStock, isOffered)) return moved;
    }
    return {};
}

void PopupPrivateShopBuilder::RemoveStock(int32_t cell)
{
    const auto entry = _itemStock.find(cell);
    if (entry == _itemStock.end()) return;
    GameShop::Instance().DelPrivateShopItemStock(entry->second.InventoryType, entry->second.InventoryPos);
    _itemStock.erase(entry);
    if (cell == _selectedItemIndex) ClearSelection();
}

// Checks all cells that the item would cover, as tall items take several.
bool PopupPrivateShopBuilder::HasRoom(int32_t cell, const ItemStock& item) const
{
    const int32_t column = cell % Columns, firstRow = cell / Columns, endRow = firstRow + HeightOf(item.Item);
    if (endRow > Rows) return false;
    const auto isInTheWay = [&](const auto& entry) {
        const auto& [otherCell, other] = entry;
        if (other.Position() == item.Position()) return false; // the item itself, which is only moved
        const int32_t otherFirstRow = otherCell / Columns, otherEndRow = otherFirstRow + HeightOf(other.Item);
        return otherCell % Columns == column && otherFirstRow < endRow && firstRow < otherEndRow;
    };
    return std::ranges::none_of(_itemStock, isInTheWay);
}

void PopupPrivateShopBuilder::DropOnStall(int32_t cell)
{
    ClearSelection();
    MouseController& mouse = MouseController::Instance();
    if (!mouse.IsAttached()) return;
    ItemStock dropped{.InventoryType = SlotTypeToInventoryType(mouse.GetAttachedSlotType()),
                      .InventoryPos = mouse.GetAttachedSlotNumber(),
                      .Item = {}};
    mouse.DetachObject();
    if (dropped.InventoryType == RESERVED_WINDOW) return; // no item
    const GameItemData* item = GamePlayer::Instance().GetItemData(dropped.Position());
    const MetaData::ItemData* kind = item ? ItemManager::Get(item->Vnum) : nullptr;
    if (!kind || !kind->CanBeSoldInPlayerShop()) return;
    dropped.Item = *item;
    if (!HasRoom(cell, dropped)) return UIInventory::ShowDoesntFitError();
    OpenPriceDialog([this, cell, dropped](uint64_t price) { SetStock(cell, dropped, price); }, 0);
}

void PopupPrivateShopBuilder::SetStock(int32_t cell, const ItemStock& item, uint64_t price)
{
    if (!price) return PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("ITEM_WRONG_PRICE"));
    if (!item.IsStillThere()) return;
    // An item that is offered already moves to the new cell.
    const auto isSameItem = [&](const auto& entry) { return entry.second.Position() == item.Position(); };
    const auto previous = std::ranges::find_if(_itemStock, isSameItem);
    if (previous != _itemStock.end()) RemoveStock(previous->first);
    GameShop::Instance().AddPrivateShopItemStock(item.InventoryType, item.InventoryPos, cell, uint32_t(price));
    _itemStock[cell] = item;
    RefreshStall();
}

void PopupPrivateShopBuilder::OpenPriceDialog(std::function<void(uint64_t)> setPrice, uint64_t currentPrice)
{
    _dialogMoney->Host()->SetActive(true); // must come first: activation creates the widgets
    _dialogMoney->Initialize(std::move(setPrice), {}, currentPrice, MaxPrice);
    _dialogMoney->ReplaceAmountOnInput();
}

void PopupPrivateShopBuilder::AskForNewPrice()
{
    const int32_t cell = _selectedItemIndex;
    const auto entry = _itemStock.find(cell);
    if (entry != _itemStock.end())
    {
        const ItemStock& item = entry->second;
        OpenPriceDialog([this, cell](uint64_t price) { ChangePrice(cell, price); },
                        GameShop::Instance().GetPrivateShopItemPrice(item.InventoryType, item.InventoryPos));
    }
    ClearSelection();
}

void PopupPrivateShopBuilder::ChangePrice(int32_t cell, uint64_t price)
{
    RemoveChangedStock(); // the item may have moved within the bag, or be gone
    const auto entry = _itemStock.find(cell);
    if (entry == _itemStock.end()) return;
    const ItemStock& item = entry->second;
    const bool isStillOffered =
        GameShop::Instance().UpdatePrivateShopItemStockPrice(item.InventoryType, item.InventoryPos, uint32_t(price));
    if (!isStillOffered) RemoveStock(cell); // a price of 0 takes the item off the stall
    RefreshStall();
}

void PopupPrivateShopBuilder::RemoveItem()
{
    RemoveStock(_selectedItemIndex);
    RefreshStall();
}

void PopupPrivateShopBuilder::OpenStall()
{
    RefreshStall();
    // Without items, the server only shows the shop that the player has open already.
    GameShop::Instance().BuildPrivateShop(GamePlayer::Instance().GetName());
}

// ---- selection

void PopupPrivateShopBuilder::Select(int32_t cell)
{
    ClearSelection();
    const auto entry = _itemStock.find(cell);
    if (entry == _itemStock.end() || MouseController::Instance().IsAttached()) return;
    _selectedItemIndex = cell;
    _stallSlots->SelectSlotEffect(cell);
    _tooltip->SetPanelActive(true);
    _tooltip->SetPrivateShopBuilderItem(entry->second.InventoryType, entry->second.InventoryPos);
    _buttonPrice->Interactable = _buttonRemove->Interactable = true;
}

void PopupPrivateShopBuilder::ClearSelection()
{
    if (_selectedItemIndex >= 0) _stallSlots->DeselectSlotEffect(_selectedItemIndex);
    _selectedItemIndex = -1;
    _tooltip->HidePanel();
    _buttonPrice->Interactable = _buttonRemove->Interactable = false;
}
}
