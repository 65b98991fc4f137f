#include "model/GameShop.h"
#include "runtime/Find.h"
#include "session/GameRequests.h"

namespace GameMain
{
void GameShop::Clear()
{
    Close();
    _tabs = {};
    _tabCount = 1;
    _stock.clear();
}

PacketShopTab* GameShop::FindTab(int32_t tab)
{
    if (tab >= 0 && tab < std::min<int32_t>(_tabCount, TabMax)) return &_tabs[size_t(tab)];
    Log::Error("Out of Index. tabIndex({}) must be less than {}.", tab, _tabCount);
    return nullptr;
}

void GameShop::SetTabCoinType(int32_t tab, EnumShopCoinType type)
{
    if (PacketShopTab* found = FindTab(tab)) found->CoinType = type;
}

void GameShop::SetTabName(int32_t tab, const std::string& name)
{
    if (PacketShopTab* found = FindTab(tab)) found->Name = name;
}

const GameShopItemData* GameShop::GetItemData(int32_t tab, int32_t slot) const
{
    if (tab >= 0 && tab < TabMax && slot >= 0 && slot < TabSize) return &_tabs[size_t(tab)].Items[size_t(slot)];
    Log::Error("Out of Index. tabIndex({}) must be less than {}. slotPos({}) must be less than {}", tab, TabMax, slot,
               TabSize);
    return nullptr;
}

void GameShop::SetItemData(int32_t tab, int32_t slot, const GameShopItemData& item)
{
    if (auto* offer = const_cast<GameShopItemData*>(GetItemData(tab, slot))) *offer = item;
}

GameShopItemData GameShop::Item(int32_t index) const
{
    const GameShopItemData* item = GetItemData(index);
    return item ? *item : GameShopItemData{};
}

void GameShop::Open(bool isPrivateShop, bool isMainPrivateShop)
{
    _isShopping = true;
    _isPrivateShop = isPrivateShop;
    _isMainPrivateShop = isMainPrivateShop;
}

void GameShop::Close()
{
    _isShopping = _isPrivateShop = _isMainPrivateShop = false;
    _shopNpcVID = 0;
}

void GameShop::AddPrivateShopItemStock(EnumWindow window, int32_t cell, int32_t displaySlot, uint32_t price)
{
    DelPrivateShopItemStock(window, cell);
    // The server identifies the item by its position.
    _stock.push_back({.Pos{window, cell}, .Price = price, .DisplayPos = uint8_t(displaySlot)});
}

bool GameShop::UpdatePrivateShopItemStockPrice(EnumWindow window, int32_t cell, uint32_t price)
{
    if (price == 0) DelPrivateShopItemStock(window, cell);
    ShopItemTable* entry = FindBy(_stock, ItemPos(window, cell), &ShopItemTable::Pos);
    if (!entry) return false;
    entry->Price = price;
    return true;
}

void GameShop::DelPrivateShopItemStock(EnumWindow window, int32_t cell)
{
    std::erase_if(_stock, [pos = ItemPos(window, cell)](const ShopItemTable& entry) { return entry.Pos == pos; });
}

uint32_t GameShop::GetPrivateShopItemPrice(EnumWindow window, int32_t cell) const
{
    const ShopItemTable* entry = FindBy(_stock, ItemPos(window, cell), &ShopItemTable::Pos);
    return entry ? entry->Price : 0;
}

void GameShop::BuildPrivateShop(const std::string& title) const
{
    std::vector<ShopItemTable> items = _stock;
    std::ranges::stable_sort(items, {}, &ShopItemTable::DisplayPos);
    GameRequests::Instance().SendBuildPrivateShopPacket(title, items);
}
}
