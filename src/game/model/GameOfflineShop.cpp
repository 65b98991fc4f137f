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
    std::erase_if(_tempItems, [](const TempItem& item) {
        const GameItemData current = GetBagItem(item.Pos);
        const GameItemData& offered = item.Item;
        return current.Vnum != offered.Vnum || current.Count != offered.Count || current.Sockets != offered.Sockets ||
               current.Attr != offered.Attr;
    });
}
}
