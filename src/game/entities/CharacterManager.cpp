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

GameEntity* CharacterManager::Find(const Table& table, uint32_t vid)
{
    GameEntity* const* found = FindIn(table, vid);
    return found ? *found : nullptr;
}

static Ref<IGameEntity> RefTo(GameEntity* entity) { return entity ? Ref<IGameEntity>(*entity) : Ref<IGameEntity>(); }

Ref<IGameEntity> CharacterManager::GetEntity(uint32_t vid) const
{
    GameEntity* entity = Find(_alive, vid);
    return RefTo(entity ? entity : Find(_shops, vid));
}

Ref<IGameEntity> CharacterManager::GetEntity(std::string_view name) const
{
    for (const auto& entity : _aliveEntities)
        if (entity->GetName() == name) return *entity;
    return {};
}

Ref<IGameEntity> CharacterManager::GetShopEntity(uint32_t vid) const { return RefTo(Find(_shops, vid)); }
bool CharacterManager::HasEntity(uint32_t vid) const { return _alive.contains(vid); }
Ref<IGameEntity> CharacterManager::GetMainEntity() const
{
    return _mainEntity || !_mainVID ? _mainEntity : GetEntity(_mainVID);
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
    auto made = std::make_unique<GameEntity>(EntityManager::Root(), data.VID);
    GameEntity& body = *made;
    const Ref<IGameEntity> entity = body;
    Add(std::move(made), data.IsMain);
    body.OnCreated(data);
    if (data.IsMain) ActorItemPicker::AddTo(body.GetActorBody()->Host());
    TargetEvents::Instance().OnEntityCreate(entity);
    if (data.IsMain && entity) GameEventToInGame::Instance().OnMyCharacterDataReceived(body.GetActorBody()->Host());
    return entity;
}

void CharacterManager::Add(std::unique_ptr<GameEntity> entity, bool isFirst)
{
    _alive[entity->GetVID()] = entity.get();
    if (isFirst)
        for (Walker* walker = _walkers; walker; walker = walker->outer)
            ++walker->next;
    _aliveEntities.insert(isFirst ? _aliveEntities.begin() : _aliveEntities.end(), std::move(entity));
}

Ref<IGameEntity> CharacterManager::CreateEntityIntro(const EntityCreateData& data)
{
    if (auto old = Remove(data.VID)) Release(std::move(old));
    auto made = std::make_unique<GameEntity>(EntityManager::Root(), data.VID);
    made->OnCreatedIntro(data);
    const Ref<IGameEntity> entity = *made;
    Add(std::move(made), false);
    return entity;
}

std::unique_ptr<IGameEntity> CharacterManager::CreateEntityTarget(const EntityCreateData& data)
{
    auto made = std::make_unique<GameEntity>(EntityManager::Root(), data.VID);
    made->OnCreatedTarget(data);
    return made;
}

void CharacterManager::CreateShop(const EntityCreateData& data)
{
    if (_shops.contains(data.VID)) return;
    GameEntity& shop = *_shopEntities.emplace_back(std::make_unique<GameEntity>(EntityManager::Root(), data.VID));
    _shops[data.VID] = &shop;
    shop.SetRaceType(TYPE_SHOP);
    shop.OnCreated(data);
    TargetEvents::Instance().OnEntityCreate(RefTo(&shop));
    shop.AttachTextTail();
    shop.RefreshTextTail();
    shop.GetActor()->InterceptLoopMotion(NAME_WAIT, 0.1f);
    shop.OnUpdate(); // once, because shops aren't updated later
    shop.OnLateUpdate();
    shop.GetActor()->UpdateShopCollisions();
}

// ---- removal

std::unique_ptr<GameEntity> CharacterManager::Remove(uint32_t vid)
{
    const GameEntity* entity = Find(_alive, vid);
    if (!entity) return {};
    _alive.erase(vid);
    const auto place = std::ranges::find(_aliveEntities, entity, &std::unique_ptr<GameEntity>::get);
    for (Walker* walker = _walkers; walker; walker = walker->outer)
        if (size_t(place - _aliveEntities.begin()) < walker->next) --walker->next;
    auto removed = std::move(*place);
    _aliveEntities.erase(place);
    return removed;
}

void CharacterManager::Release(std::unique_ptr<GameEntity> entity)
{
    entity->Dispose();
    _released.push_back(std::move(entity)); // until the end of the next update
}

void CharacterManager::DestroyEntity(uint32_t vid)
{
    const GameEntity* entity = Find(_alive, vid);
    if (!entity) return Log::Info(" DestroyEntity: no vid {0} ", vid);
    TargetEvents::Instance().OnEntityDestroy(GetEntity(vid));
    if (auto removed = Remove(vid)) Release(std::move(removed));
}

void CharacterManager::DestroyShop(uint32_t vid)
{
    GameEntity* shop = Find(_shops, vid);
    if (!shop) return Log::Info("DestroyShop: no vid {0} ", vid);
    TargetEvents::Instance().OnEntityDestroy(RefTo(shop));
    shop->DetachTextTail();
    _shops.erase(vid);
    const auto place = std::ranges::find(_shopEntities, shop, &std::unique_ptr<GameEntity>::get);
    auto removed = std::move(*place);
    _shopEntities.erase(place);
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
    _alive.clear();
    for (Walker* walker = _walkers; walker; walker = walker->outer)
        walker->next = 0;
    ReleaseAll(_aliveEntities);
    ReleaseAll(_fadingEntities);
    _shops.clear();
    ReleaseAll(_shopEntities);
    ClearNPCPositions();
    _mainEntity = _pickedEntity = {};
}

void CharacterManager::DestroyAll()
{
    const auto vids = [](const Entities& entities) {
        std::vector<uint32_t> all;
        for (const auto& entity : entities)
            all.push_back(entity->GetVID());
        return all;
    };
    for (const uint32_t vid : vids(_aliveEntities))
        DestroyEntity(vid);
    for (const uint32_t vid : vids(_shopEntities))
        DestroyShop(vid);
    DestroyDeadEntities();
    _mainEntity = _pickedEntity = {};
    _mainVID = 0;
}

// ---- updates

// Calls `step` for each character until it returns false. Characters removed meanwhile are skipped, new ones come last.
void CharacterManager::Walk(auto step)
{
    Walker walker(*this);
    for (bool goesOn = true; goesOn && walker.next < _aliveEntities.size();)
        Guard("CharacterManager", [&] { goesOn = step(*_aliveEntities[walker.next++]); });
}

void CharacterManager::Update()
{
    constexpr float Sight = 210;
    Walk([this](GameEntity& entity) {
        entity.OnUpdate();
        if (!_mainEntity || entity.IsForceVisible() ||
            entity.GetDistanceFromDestPixelPosition(_mainEntity->GetPixelPosition()) <= Sight)
            return true;
        DestroyEntityFade(entity.GetVID());
        return false; // one per frame; the rest is updated in the next frame
    });
    UpdateDeleting();
    if (!_walkers) _released.clear();
}

void CharacterManager::UpdateDeleting()
{
    for (size_t i = 0; i < _fadingEntities.size();)
    {
        const Ref<GameEntity> entity = *_fadingEntities[i];
        bool isThere = false;
        Guard("CharacterManager", [&] { isThere = entity->UpdateDeleting(); });
        if (isThere)
            ++i;
        else if (entity)
            EndFading(entity);
    }
}

void CharacterManager::EndFading(Ref<GameEntity> entity)
{
    TargetEvents::Instance().OnEntityDestroy(Ref<IGameEntity>(entity));
    const auto place = std::ranges::find(_fadingEntities, entity.Get(), &std::unique_ptr<GameEntity>::get);
    if (!entity || place == _fadingEntities.end()) return;
    auto removed = std::move(*place);
    _fadingEntities.erase(place);
    Release(std::move(removed));
}

void CharacterManager::LateUpdate()
{
    if (_mainEntity) SeparateCrowd(_aliveEntities, *_mainEntity, Clock::Delta());
    Walk([](GameEntity& entity) {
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
    const Ref<IGameEntity> before = _pickedEntity;
    _pickedEntity = target ? target : PickFromPosition(screenPosition);
    if (_pickedEntity == before || (!_pickedEntity && !before)) return;
    const Ref<IGameEntity> picked = _pickedEntity;
    if (before) before->OnUnselected();
    if (picked) picked->OnSelected();
}

void CharacterManager::ForgetPicked()
{
    if (const Ref<IGameEntity> before = std::exchange(_pickedEntity, {})) before->OnUnselected();
}

// Returns the entity that a touched body stands for. A horse stands for its rider; the player's own horse and pets
// don't count.
static Ref<IGameEntity> WhoseBody(const Actor& body, std::span<const std::unique_ptr<GameEntity>> all)
{
    const auto rider = std::ranges::find_if(
        all, [&](const auto& one) { return !one->IsMain() && one->GetActorBody()->GetHorse().Get() == &body; });
    if (rider != all.end()) return Ref<IGameEntity>(**rider);
    const bool isPet =
        std::ranges::any_of(all, [&](const auto& one) { return one->IsPet() && one->GetActorBody().Get() == &body; });
    return isPet ? Ref<IGameEntity>() : body.GetEntity();
}

Ref<IGameEntity> CharacterManager::PickFromPosition(glm::vec3 screenPosition) const
{
    constexpr float Reach = 200;
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return {};
    const Ray ray = camera->FromSurface({screenPosition.x, screenPosition.y});
    std::array<RayHit, 16> hits; // nearest first; a body may have several
    const size_t count = RayCast(ray.from, ray.way, Reach, {1u << Actor::Layer_Entity_Defending}, hits);
    Ref<IGameEntity> self, hall; // only picked without an enemy behind: buildings near the camera fade out
    for (const RayHit& hit : std::span(hits).first(count))
        if (const Ref<Actor> actor = hit.object->InParents<Actor>())
            if (const Ref<IGameEntity> entity = WhoseBody(*actor, _aliveEntities);
                entity && (entity->IsDead() || entity->CanPickInstance()))
            {
                if (entity != GetEntity(entity->GetVID())) continue; // fading out
                if (entity->IsMain())
                    self = entity;
                else if (entity->IsBuilding())
                    hall = hall ? hall : entity;
                else if (!self || self->IsAttackable(*entity))
                    return entity;
            }
    return self ? self : hall;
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
    Walk([=](GameEntity& entity) {
        if (entity.GetGuildID() == srcGuildId || entity.GetGuildID() == dstGuildId) entity.RefreshTextTail();
        return true;
    });
}

void CharacterManager::RefreshAllPCTextTail()
{
    Walk([](GameEntity& entity) {
        entity.RefreshTextTail();
        return true;
    });
}

void CharacterManager::ShowPointEffect(EnumPointTypes type, uint32_t vid)
{
    const Ref<IGameEntity> entity = vid == 0xFFFFFFFF ? GetMainEntity() : GetEntity(vid);
    if (!entity) return;
    if (type == POINT_LEVEL)
        entity->LevelUp();
    else if (type == POINT_LEVEL_STEP)
        entity->SkillUp();
}
}
