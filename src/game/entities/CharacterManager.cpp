#include "entities/CharacterManager.h"
#include "core/Log.h"
#include "drawing/Camera.h"
#include "entities/ActorItemPicker.h"
#include "entities/CrowdSeparation.h"
#include "entities/EntityManager.h"
#include "entities/GameEntity.h"
#include "model/GameEventToInGame.h"
#include "model/GamePlayer.h"
#include "model/events/TargetEvents.h"
#include "physics/Queries.h"

namespace GameMain
{
CharacterManager::CharacterManager() = default;
CharacterManager::~CharacterManager() = default;

// ---- look-up

GameEntity* CharacterManager::Find(const EntitiesByVid& entities, uint32_t vid)
{
    GameEntity* const* found = FindIn(entities, vid);
    return found ? *found : nullptr;
}

static Ref<IGameEntity> RefTo(GameEntity* entity) { return entity ? Ref<IGameEntity>(*entity) : Ref<IGameEntity>(); }

Ref<IGameEntity> CharacterManager::GetEntity(uint32_t vid) const
{
    GameEntity* entity = Find(_aliveByVid, vid);
    return RefTo(entity ? entity : Find(_shopsByVid, vid));
}

Ref<IGameEntity> CharacterManager::GetEntity(std::string_view name) const
{
    for (const auto& entity : _aliveEntities)
        if (entity->GetName() == name) return *entity;
    return {};
}

Ref<IGameEntity> CharacterManager::GetShopEntity(uint32_t vid) const { return RefTo(Find(_shopsByVid, vid)); }
bool CharacterManager::HasEntity(uint32_t vid) const { return _aliveByVid.contains(vid); }
Ref<IGameEntity> CharacterManager::GetMainEntity() const
{
    if (_mainEntity || _mainVID == 0) return _mainEntity;
    return GetEntity(_mainVID); // created again with the same VID
}

void CharacterManager::SetMainEntity(uint32_t vid, Ref<IGameEntity> entity)
{
    _mainVID = vid;
    _mainEntity = entity;
}

std::vector<Ref<IGameEntity>> CharacterManager::GetEntities() const
{
    std::vector<Ref<IGameEntity>> all;
    all.reserve(_aliveEntities.size());
    for (const auto& entity : _aliveEntities)
        all.emplace_back(*entity);
    return all;
}

uint32_t CharacterManager::GetGuildId(uint32_t vid) const
{
    const auto entity = GetEntity(vid);
    return entity ? entity->GetGuildID() : 0;
}

bool CharacterManager::IsPartyMember(uint32_t vid) const
{
    const auto entity = GetEntity(vid);
    return entity && entity->IsPartyMember();
}

bool CharacterManager::IsPartyLeader(uint32_t vid) const
{
    const GamePlayer& player = GamePlayer::Instance();
    const auto pid = player.PartyMemberVIDToPID(vid);
    const PartyMemberInfo* member = pid ? player.GetPartyMember(*pid) : nullptr;
    return member && member->State == PARTY_ROLE_LEADER;
}

// ---- creation

Ref<IGameEntity> CharacterManager::CreateEntity(const EntityCreateData& data)
{
    if (HasEntity(data.VID)) return {};
    auto created = std::make_unique<GameEntity>(EntityManager::Root(), data.VID);
    GameEntity& entity = *created;
    const Ref<IGameEntity> reference = entity; // becomes null if a listener removes the entity
    Add(std::move(created), data.IsMain);
    entity.OnCreated(data);
    if (data.IsMain) ActorItemPicker::AddTo(entity.GetActorBody()->Host());
    TargetEvents::Instance().OnEntityCreate(reference);
    if (data.IsMain && reference)
        GameEventToInGame::Instance().OnMyCharacterDataReceived(entity.GetActorBody()->Host());
    return reference;
}

void CharacterManager::Add(std::unique_ptr<GameEntity> entity, bool isFirst)
{
    _aliveByVid[entity->GetVID()] = entity.get();
    if (isFirst)
        for (Loop* loop = _innermostLoop; loop; loop = loop->outer)
            ++loop->next;
    _aliveEntities.insert(isFirst ? _aliveEntities.begin() : _aliveEntities.end(), std::move(entity));
}

Ref<IGameEntity> CharacterManager::CreateEntityIntro(const EntityCreateData& data)
{
    if (auto old = Remove(data.VID)) Release(std::move(old));
    auto created = std::make_unique<GameEntity>(EntityManager::Root(), data.VID);
    created->OnCreatedIntro(data);
    const Ref<IGameEntity> reference = *created;
    Add(std::move(created), /*isFirst=*/false);
    return reference;
}

std::unique_ptr<IGameEntity> CharacterManager::CreateEntityTarget(const EntityCreateData& data)
{
    auto created = std::make_unique<GameEntity>(EntityManager::Root(), data.VID);
    created->OnCreatedTarget(data);
    return created;
}

void CharacterManager::CreateShop(const EntityCreateData& data)
{
    if (_shopsByVid.contains(data.VID)) return;
    GameEntity& shop = *_shopEntities.emplace_back(std::make_unique<GameEntity>(EntityManager::Root(), data.VID));
    _shopsByVid[data.VID] = &shop;
    shop.SetRaceType(TYPE_SHOP);
    shop.OnCreated(data);
    TargetEvents::Instance().OnEntityCreate(RefTo(&shop));
    shop.AttachTextTail();
    shop.RefreshTextTail();
    constexpr float BlendTime = 0.1f; // seconds
    shop.GetActor()->InterceptLoopMotion(NAME_WAIT, BlendTime);
    shop.OnUpdate(); // once more, with its motion; shops aren't updated later
    shop.OnLateUpdate();
    shop.GetActor()->UpdateShopCollisions();
}

// ---- removal

std::unique_ptr<GameEntity> CharacterManager::Remove(uint32_t vid)
{
    const GameEntity* entity = Find(_aliveByVid, vid);
    if (!entity) return {};
    _aliveByVid.erase(vid);
    const auto position = std::ranges::find(_aliveEntities, entity, &std::unique_ptr<GameEntity>::get);
    for (Loop* loop = _innermostLoop; loop; loop = loop->outer)
        if (size_t(position - _aliveEntities.begin()) < loop->next) --loop->next;
    auto removed = std::move(*position);
    _aliveEntities.erase(position);
    return removed;
}

void CharacterManager::Release(std::unique_ptr<GameEntity> entity)
{
    entity->Dispose();
    _released.push_back(std::move(entity)); // until the end of the next update
}

void CharacterManager::DestroyEntity(uint32_t vid)
{
    const GameEntity* entity = Find(_aliveByVid, vid);
    if (!entity) return Log::Info(" DestroyEntity: no vid {0} ", vid);
    TargetEvents::Instance().OnEntityDestroy(GetEntity(vid));
    if (auto removed = Remove(vid)) Release(std::move(removed));
}

void CharacterManager::DestroyShop(uint32_t vid)
{
    GameEntity* shop = Find(_shopsByVid, vid);
    if (!shop) return Log::Info("DestroyShop: no vid {0} ", vid);
    TargetEvents::Instance().OnEntityDestroy(RefTo(shop));
    shop->DetachTextTail();
    _shopsByVid.erase(vid);
    const auto position = std::ranges::find(_shopEntities, shop, &std::unique_ptr<GameEntity>::get);
    auto removed = std::move(*position);
    _shopEntities.erase(position);
    Release(std::move(removed));
}

void CharacterManager::DestroyEntityFade(uint32_t vid)
{
    auto removed = Remove(vid);
    if (!removed) return;
    removed->FadeDestroy();
    _fadingEntities.push_back(std::move(removed));
    GamePlayer::Instance().NotifyCharacterDead(vid); // the player no longer targets it
}

void CharacterManager::DestroyDeadEntities() { ReleaseAll(_fadingEntities); }

void CharacterManager::ReleaseAll(Entities& entities)
{
    for (auto& entity : std::exchange(entities, {}))
        Release(std::move(entity));
}

void CharacterManager::Destroy()
{
    _aliveByVid.clear();
    for (Loop* loop = _innermostLoop; loop; loop = loop->outer)
        loop->next = 0;
    ReleaseAll(_aliveEntities);
    ReleaseAll(_fadingEntities);
    _shopsByVid.clear();
    ReleaseAll(_shopEntities);
    ClearNPCPositions();
    _mainEntity = _pickedEntity = {};
}

void CharacterManager::DestroyAll()
{
    // Copies, because the functions below change the lists.
    const auto copyVids = [](const Entities& entities) {
        std::vector<uint32_t> vids;
        for (const auto& entity : entities)
            vids.push_back(entity->GetVID());
        return vids;
    };
    for (const uint32_t vid : copyVids(_aliveEntities))
        DestroyEntity(vid);
    for (const uint32_t vid : copyVids(_shopEntities))
        DestroyShop(vid);
    DestroyDeadEntities();
    _mainEntity = _pickedEntity = {};
    _mainVID = 0;
}

// ---- updates

// Calls `action` for each character until it returns false. Characters removed meanwhile are skipped, new ones come
// last.
void CharacterManager::ForEachAlive(auto action)
{
    Loop loop(*this);
    bool goesOn = true;
    while (goesOn && loop.next < _aliveEntities.size())
        Guard("CharacterManager", [&] { goesOn = action(*_aliveEntities[loop.next++]); });
}

void CharacterManager::Update()
{
    constexpr float ViewRange = 210; // units; a little more than that of new characters, see NetworkActorManager
    ForEachAlive([this](GameEntity& entity) {
        entity.OnUpdate();
        if (!_mainEntity || entity.IsForceVisible() || entity.GetDistance(*_mainEntity) <= ViewRange) return true;
        DestroyEntityFade(entity.GetVID());
        return false; // one per frame, as they are created; those after it are updated in the next frame
    });
    UpdateDeleting();
    if (!_innermostLoop) _released.clear();
}

void CharacterManager::UpdateDeleting()
{
    for (size_t i = 0; i < _fadingEntities.size();)
    {
        const Ref<GameEntity> entity = *_fadingEntities[i];
        bool isStillFading = false;
        Guard("CharacterManager", [&] { isStillFading = entity->UpdateDeleting(); });
        if (isStillFading)
            ++i;
        else if (entity)
            EndFading(entity);
    }
}

void CharacterManager::EndFading(Ref<GameEntity> entity)
{
    TargetEvents::Instance().OnEntityDestroy(Ref<IGameEntity>(entity));
    const auto position = std::ranges::find(_fadingEntities, entity.Get(), &std::unique_ptr<GameEntity>::get);
    if (!entity || position == _fadingEntities.end()) return; // a listener has removed it
    auto removed = std::move(*position);
    _fadingEntities.erase(position);
    Release(std::move(removed));
}

void CharacterManager::LateUpdate()
{
    if (_mainEntity) SeparateCrowd(_aliveEntities, *_mainEntity, Clock::Delta());
    ForEachAlive([](GameEntity& entity) {
        entity.OnLateUpdate();
        return true;
    });
}

// ---- picking

uint32_t CharacterManager::GetPickedEntityVID() const { return _pickedEntity ? _pickedEntity->GetVID() : 0; }
uint32_t CharacterManager::GetPickedInstanceVID() const
{
    return _pickedEntity && !_pickedEntity->IsShop() ? _pickedEntity->GetVID() : 0;
}
uint32_t CharacterManager::GetPickedShopVID() const
{
    return _pickedEntity && _pickedEntity->IsShop() ? _pickedEntity->GetVID() : 0;
}

void CharacterManager::Pick(glm::vec3 screenPosition, Ref<IGameEntity> target)
{
    if (!Camera::Main()) return;
    const Ref<IGameEntity> previous = _pickedEntity, picked = target ? target : PickFromPosition(screenPosition);
    _pickedEntity = picked;
    if (picked == previous || (!picked && !previous)) return;
    if (previous) previous->OnUnselected();
    if (picked) picked->OnSelected();
}

void CharacterManager::ClearPicked()
{
    if (const Ref<IGameEntity> previous = std::exchange(_pickedEntity, {})) previous->OnUnselected();
}

// Returns the entity that is picked with an actor. That of a horse is its rider; the player's own horse and pets can't
// be picked.
static Ref<IGameEntity> FindPickable(const Actor& actor, std::span<const std::unique_ptr<GameEntity>> entities)
{
    for (const auto& entity : entities)
    {
        const bool isMount = entity->GetActorBody()->GetHorse().Get() == &actor;
        if (isMount && !entity->IsMain()) return Ref<IGameEntity>(*entity);
    }
    const bool isPet = std::ranges::any_of(
        entities, [&](const auto& entity) { return entity->IsPet() && entity->GetActorBody().Get() == &actor; });
    return isPet ? Ref<IGameEntity>() : actor.GetEntity();
}

Ref<IGameEntity> CharacterManager::PickFromPosition(glm::vec3 screenPosition) const
{
    constexpr float Reach = 200; // units
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return {};
    const Ray ray = camera->FromSurface({screenPosition.x, screenPosition.y});
    std::array<RayHit, 16> hits; // nearest first; an actor may be hit several times
    const size_t count = RayCast(ray.from, ray.direction, Reach, {1u << Actor::Layer_Entity_Defending}, hits);

    // A touch on the player goes through to enemies behind, and one on a building to anything behind, because buildings
    // near the camera fade out.
    Ref<IGameEntity> player, building;
    for (const RayHit& hit : std::span(hits).first(count))
    {
        const Ref<Actor> actor = hit.object->FindInParents<Actor>();
        const Ref<IGameEntity> entity = actor ? FindPickable(*actor, _aliveEntities) : Ref<IGameEntity>();
        // The dead count, too: a tap on them isn't one on the ground, which would clear the target.
        if (!entity || !(entity->IsDead() || entity->CanPickInstance())) continue;
        if (entity != GetEntity(entity->GetVID())) continue; // fading out
        if (entity->IsMain())
            player = entity;
        else if (entity->IsBuilding())
            building = building ? building : entity;
        else if (!player || player->IsAttackable(*entity))
            return entity;
    }
    return player ? player : building;
}

// ---- messages from the server

static void RefreshName(Ref<IGameEntity> entity)
{
    if (entity) entity->RefreshTextTail();
}

void CharacterManager::InsertPVPKey(uint32_t srcVid, uint32_t dstVid)
{
    GameEntity::_keyPvp.insert(GameEntity::GetPVPKey(srcVid, dstVid));
    RefreshName(GetEntity(srcVid));
    RefreshName(GetEntity(dstVid));
}

void CharacterManager::RemovePVPKey(uint32_t srcVid, uint32_t dstVid)
{
    GameEntity::_keyPvp.erase(GameEntity::GetPVPKey(srcVid, dstVid));
    RefreshName(GetEntity(srcVid));
    RefreshName(GetEntity(dstVid));
}

void CharacterManager::ClearPVPKeySystem()
{
    for (auto* keys : {&GameEntity::_keyPvp, &GameEntity::_keyPvpReady, &GameEntity::_keyGvg, &GameEntity::_keyDuel})
        keys->clear();
}

void CharacterManager::InsertGVGKey(uint32_t srcGuildId, uint32_t dstGuildId)
{
    GameEntity::_keyGvg.insert(GameEntity::GetPVPKey(srcGuildId, dstGuildId));
}
void CharacterManager::RemoveGVGKey(uint32_t srcGuildId, uint32_t dstGuildId)
{
    GameEntity::_keyGvg.erase(GameEntity::GetPVPKey(srcGuildId, dstGuildId));
}

void CharacterManager::ChangeGVG(uint32_t srcGuildId, uint32_t dstGuildId)
{
    ForEachAlive([=](GameEntity& entity) {
        if (entity.GetGuildID() == srcGuildId || entity.GetGuildID() == dstGuildId) entity.RefreshTextTail();
        return true;
    });
}

void CharacterManager::RefreshAllPCTextTail()
{
    ForEachAlive([](GameEntity& entity) {
        entity.RefreshTextTail();
        return true;
    });
}

void CharacterManager::ShowPointEffect(EnumPointTypes type, uint32_t vid)
{
    constexpr uint32_t MainEntity = 0xFFFFFFFF;
    const Ref<IGameEntity> entity = vid == MainEntity ? GetMainEntity() : GetEntity(vid);
    if (!entity) return;
    if (type == POINT_LEVEL)
        entity->LevelUp();
    else if (type == POINT_LEVEL_STEP)
        entity->SkillUp(); // for a part of a level; no skill has risen
}
}
