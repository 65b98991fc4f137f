#include "model/GameItem.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"

namespace GameMain
{
bool GameItem::CreateItem(uint32_t vid, uint32_t itemId, glm::vec3 position)
{ return ItemManager::Get(itemId) && _groundItemList.try_emplace(vid, GroundItem{itemId, position, 0, {}}).second; }

void GameItem::DeleteItem(uint32_t vid)
{
    _groundItemList.erase(vid);
    ItemEvents::Instance().OnRemoveGroundItem(vid);
}

void GameItem::SetOwnership(uint32_t vid, uint32_t ownerVid, std::string name)
{
    GroundItem* item = FindIn(_groundItemList, vid);
    if (!item) return;
    item->ownerVid = ownerVid;
    item->owner = std::move(name);
}

std::optional<std::string> GameItem::GetOwnership(uint32_t vid) const
{
    const GroundItem* item = Find(vid);
    if (!item) return {};
    ItemEvents::Instance().OnChangeOwnershipGroundItem(vid, item->owner);
    return item->owner;
}

std::optional<glm::vec3> GameItem::GetGroundItemPosition(uint32_t vid) const
{
    const GroundItem* item = Find(vid);
    return item ? std::optional(item->position) : std::nullopt;
}

uint32_t GameItem::GetVirtualNumberOfGroundItem(uint32_t vid) const
{
    const GroundItem* item = Find(vid);
    return item ? item->itemId : 0;
}
}
