#include "model/GameItem.h"
#include "assets/Assets.h"
#include "core/TextExtensions.h"
#include "drawing/Model.h"
#include "effects/EffectManager.h"
#include "entities/CommonEffects.h"
#include "entities/GroundItemManager.h"
#include "model/GamePet.h"
#include "model/GamePlayer.h"
#include "model/events/ItemEvents.h"
#include "runtime/Clock.h"
#include "runtime/Numbers.h"
#include "world/MapManager.h"

namespace GameMain
{
namespace
{
EnumEffect LootEffectOf(EnumItemType type)
{
    switch (type)
    {
    case ITEM_TYPE_WEAPON:
    case ITEM_TYPE_ARMOR: return EFFECT_LOOT_ORANGE;
    case ITEM_TYPE_MATERIAL:
    case ITEM_TYPE_SPECIAL:
    case ITEM_TYPE_QUEST: return EFFECT_LOOT_GREEN;
    case ITEM_TYPE_RUVEK:
    case ITEM_TYPE_SKILLBOOK:
    case ITEM_TYPE_SKILLFORGET: return EFFECT_LOOT_RED;
    default: return EFFECT_LOOT_PURPLE;
    }
}

Ref<IParticleEffect> ShowLootEffect(EnumItemType type, glm::vec3 position)
{
    const CommonEffect* effect = type == ITEM_TYPE_ELK ? nullptr : CommonEffects::Find(LootEffectOf(type));
    if (!effect || !EffectManager::Instantiated() || !GameItem::ShowsLootEffect()) return {};
    const auto shown = EffectManager::Instance().CreateEffect(effect->file, position, glm::vec3(0), false);
    if (shown) shown->SetIsGroundItem();
    return shown;
}

Ref<Object> ShowModel(const ItemData& item, Ref<Object> host)
{
    constexpr std::string_view Bag = "item/drop/bag.glb";
    std::string address(item.DropModelReference);
    if (!Assets::Exists(address)) address = Bag;
    if (!Assets::Exists(address)) return {};
    const Ref<Object> model = Object::Create("Model", host);
    model->Add<ModelView>()->Show(Assets::LoadNow<Model>(address));
    return model;
}
}

bool GameItem::CreateItem(uint32_t vid, uint32_t itemId, glm::vec3 position)
{
    const ItemData* row = ItemManager::Get(itemId);
    if (!row || GetItem(vid)) return false;
    const Ref<GroundItem> item = GroundItemManager::CreateEntity(vid);
    item->SetItemData(row);
    item->SetModel(ShowModel(*row, item->Host()));
    item->SetPool(ShowLootEffect(row->Type, position));
    item->SetPosition(position);
    item->SetPosY(MapManager::Instance().GetHeight(position.x, position.z));
    item->Animate(); // only lifts it above the ground
    item->Spawn();
    _groundItemList[vid] = item;

    std::erase_if(_expectedDrops, [](const auto& drop) { return drop.second < Clock::Time(); });
    const auto drop = std::ranges::find(_expectedDrops, itemId, &std::pair<uint32_t, double>::first);
    if (drop != _expectedDrops.end())
    {
        _expectedDrops.erase(drop);
        _droppedByPlayer.emplace(vid, itemId);
    }
    return true;
}

void GameItem::NotifyItemDropped(uint32_t itemId)
{
    constexpr double MaxReplyDelay = 10; // seconds until the server shows it on the ground
    _expectedDrops.emplace_back(itemId, Clock::Time() + MaxReplyDelay);
}

void GameItem::DeleteItem(uint32_t vid)
{
    if (const auto item = GetItem(vid)) Destroy(item->Host());
    _groundItemList.erase(vid);
    _pickupAttempts.erase(vid);
    ItemEvents::Instance().OnRemoveGroundItem(vid);
}

void GameItem::DeleteAllItems()
{
    while (!_groundItemList.empty())
        DeleteItem(_groundItemList.begin()->first); // one by one, because the loot window needs an event for each
}

Ref<GroundItem> GameItem::GetItem(uint32_t vid) const
{
    const auto* found = FindIn(_groundItemList, vid);
    return found ? *found : Ref<GroundItem>();
}

Ref<GroundItem> GameItem::GetItem(Ref<Collider> collider) const
{
    const Ref<GroundItem> item = collider ? collider->Host()->Get<GroundItem>() : Ref<GroundItem>();
    return item && GetItem(item->GetVID()) == item ? item : Ref<GroundItem>();
}

void GameItem::SetOwnership(uint32_t vid, uint32_t ownerVid, const std::string& name)
{
    const auto item = GetItem(vid);
    if (!item) return;
    item->SetOwner(name, ownerVid);
    ItemEvents::Instance().OnChangeOwnershipGroundItem(vid, name);
}

std::optional<std::string> GameItem::GetOwnership(uint32_t vid) const
{
    const auto item = GetItem(vid);
    return item ? std::optional(item->GetOwnerName()) : std::nullopt;
}

std::optional<glm::vec3> GameItem::GetGroundItemPosition(uint32_t vid) const
{
    const auto item = GetItem(vid);
    return item ? std::optional(item->GetPosition()) : std::nullopt;
}

uint32_t GameItem::GetVirtualNumberOfGroundItem(uint32_t vid) const
{
    const auto item = GetItem(vid);
    return item ? uint32_t(item->GetItemData()->Id) : 0;
}

// ---- nearest item

template<class Condition>
std::optional<uint32_t> GameItem::FindClosest(glm::vec3 position, float maxDistance, Condition isWanted) const
{
    std::optional<uint32_t> closest;
    double minDistanceSquared = double(maxDistance) * maxDistance;
    for (const auto& [vid, item] : _groundItemList) // the lowest VID wins among equally near ones
    {
        if (!item || !isWanted(*item)) continue;
        const glm::vec3 itemPosition = item->GetPosition();
        const double x = std::trunc(position.x) - std::trunc(itemPosition.x);
        const double z = std::trunc(position.z) - std::trunc(itemPosition.z);
        const double distanceSquared = x * x + z * z;
        // An item exactly at the limit counts.
        if (distanceSquared > minDistanceSquared || (closest && distanceSquared == minDistanceSquared)) continue;
        minDistanceSquared = distanceSquared;
        closest = vid;
    }
    return closest;
}

static bool MayPlayerTake(const GroundItem& item)
{
    return Trim(item.GetOwnerName()).empty() || item.GetOwnerName() == GamePlayer::Instance().GetName();
}

std::optional<uint32_t> GameItem::GetCloseItem(glm::vec3 position, float maxDistance) const
{
    return FindClosest(position, maxDistance, &MayPlayerTake);
}

std::optional<uint32_t> GameItem::GetCloseItemOfOthers(glm::vec3 position, float maxDistance) const
{
    return FindClosest(position, maxDistance, [](const GroundItem& item) { return !MayPlayerTake(item); });
}

std::optional<uint32_t> GameItem::GetCloseItemForAutoPickup(glm::vec3 position, float maxDistance) const
{
    constexpr double MaxReplyDelay = 0.5; // seconds until the server has removed an item that was picked up
    return FindClosest(position, maxDistance, [this](const GroundItem& item) {
        if (!MayPlayerTake(item)) return false;
        const double* firstAttempt = FindIn(_pickupAttempts, item.GetVID());
        if (!firstAttempt) return true;
        const double age = Clock::Time() - *firstAttempt;
        return age < MaxReplyDelay || age > RetryDelay;
    });
}

void GameItem::RecordPickupAttempt(uint32_t vid)
{
    double& firstAttempt = _pickupAttempts.try_emplace(vid, Clock::Time()).first->second;
    if (Clock::Time() - firstAttempt > RetryDelay) firstAttempt = Clock::Time();
}

std::optional<uint32_t> GameItem::GetCloseMoney(glm::vec3 position, float maxDistance) const
{
    return FindClosest(position, maxDistance, [](const GroundItem& item) {
        return item.GetItemData()->Id == int32_t(VNUM_MONEY) && MayPlayerTake(item);
    });
}

std::optional<uint32_t> GameItem::GetCloseItemForPet(glm::vec3 position, float maxDistance, uint8_t maxHeight) const
{
    const uint32_t playerVid = GamePlayer::Instance().GetMainCharacterIndex();
    const float range = std::nextafter(maxDistance, 0.0f); // the pet doesn't reach the limit itself
    return FindClosest(position, range, [=, this](const GroundItem& item) {
        const uint32_t ownerVid = item.GetOwnerVID();
        const uint32_t itemId = uint32_t(item.GetItemData()->Id);
        const bool isUnowned = ownerVid == 0;
        const bool mayTake =
            ownerVid == playerVid || (isUnowned && GamePet::Setting.AccessType != GamePetSetting::OnlyOwnItems);
        const bool isWanted = IsFilteredPetItem(itemId) && !_droppedByPlayer.contains({item.GetVID(), itemId});
        const bool fits = itemId == VNUM_MONEY || std::max<uint8_t>(item.GetItemData()->Size, 1) <= maxHeight;
        return mayTake && isWanted && fits;
    });
}

bool GameItem::IsFilteredPetItem(uint32_t itemId)
{
    const ItemData* row = ItemManager::Get(itemId);
    const GamePetSetting& setting = GamePet::Setting;
    if (!row) return false;
    switch (row->Type)
    {
    case ITEM_TYPE_ELK: return setting.IsGold;
    case ITEM_TYPE_WEAPON: return row->SubType == WEAPON_ARROW ? setting.IsArrow : setting.IsWeapon;
    case ITEM_TYPE_ARMOR: return setting.IsArmor;
    case ITEM_TYPE_MATERIAL: return setting.IsMaterial;
    case ITEM_TYPE_FISH: return setting.IsFish;
    case ITEM_TYPE_SKILLBOOK:
    case ITEM_TYPE_SKILLFORGET: return setting.IsSkillBook;
    default: return setting.IsOther;
    }
}
}
