#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/events/ShopEvents.h"
#include "runtime/Find.h"

namespace GameMain
{
void GameOfflineShop::Clear()
{
    _shop = _myShop = {};
    _safebox = {};
    _tempItems.clear();
    _isBuilding = _isMyShop = false;
}

void GameOfflineShop::OpenShop(const OfflineshopShopInfo& shop, const std::vector<OfflineshopItemInfo>& items,
                               bool isShown, bool isOwner)
{
    (isOwner ? _myShop : _shop) = {shop, items};
    ShopEvents::Instance().OfflineShopRefresh(_isMyShop); // of the window that is open; listeners don't use it
    if (isShown) ShopEvents::Instance().ShowOfflineShop(/*isOwner*/ false, /*hasNoShop*/ false);
}

// The results of a search are the items of `_shop`: see SetFilterResult().
void GameOfflineShop::RemoveItemFromResult(uint32_t ownerId, uint32_t itemId)
{
    const auto found = std::ranges::find_if(
        _shop.Items, [=](const auto& item) { return item.OwnerId == ownerId && item.ItemId == itemId; });
    if (found != _shop.Items.end()) _shop.Items.erase(found);
}

namespace
{
GameItemData GetBagItem(ItemPos pos)
{
    const GameItemData* item = GamePlayer::Instantiated() ? GamePlayer::Instance().GetItemData(pos) : nullptr;
    return item ? *item : GameItemData();
}

bool IsInCell(const GameItemData& item, ItemPos pos)
{
    const GameItemData current = GetBagItem(pos);
    return current.Vnum == item.Vnum && current.Count == item.Count && current.Sockets == item.Sockets &&
           current.Attr == item.Attr;
}
}

void GameOfflineShop::AddTempItem(const OfflineshopShopItemInfo& item)
{
    const TempItem added{item, GetBagItem(item.Pos)};
    DeleteTempItem(item.Pos);
    _tempItems.push_back(added);
}

void GameOfflineShop::UpdateTempItem(const OfflineshopShopItemInfo& item)
{
    if (auto* old = FindBy(_tempItems, item.Pos, &OfflineshopShopItemInfo::Pos)) old->PriceInfo = item.PriceInfo;
}

void GameOfflineShop::DeleteTempItem(ItemPos pos)
{
    std::erase_if(_tempItems, [pos](const auto& item) { return item.Pos == pos; });
}

void GameOfflineShop::DropChangedTempItems()
{
    const auto isStillThere = [](const TempItem& offer) { return IsInCell(offer.Item, offer.Pos); };
    const auto isOffered = [&](ItemPos pos) {
        return std::ranges::any_of(_tempItems,
                                   [&](const TempItem& offer) { return offer.Pos == pos && isStillThere(offer); });
    };
    const auto findMoved = [&](const TempItem& offer) { // the old cell if the item has left the bag
        for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
            if (IsInCell(offer.Item, ItemPos(cell)) && !isOffered(ItemPos(cell))) return ItemPos(cell);
        return offer.Pos;
    };
    for (TempItem& offer : _tempItems)
        if (!isStillThere(offer)) offer.Pos = findMoved(offer);
    std::erase_if(_tempItems, std::not_fn(isStillThere));
}
}
