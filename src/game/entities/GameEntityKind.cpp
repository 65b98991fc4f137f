#include "data/MobTables.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "model/GamePlayer.h"
#include "session/GameNetworkStream.h"

// The kind of an entity.
namespace GameMain
{
// Races of the game database.
static bool IsWoodenDoorRace(uint32_t race) { return race == 13000 || (race >= 30111 && race <= 30119); }
static bool IsStoneDoorRace(uint32_t race) { return race == 13001; }
static bool IsResourceRace(uint32_t race)
{
    return (race >= 20047 && race <= 20059) || (race >= 30301 && race <= 30306);
}

Ref<IGameEntity> GameEntity::GetMainEntity()
{
    // Despite its name, GetMainActor() returns the entity.
    return GamePlayer::Instantiated() ? GamePlayer::Instance().GetMainActor() : nullptr;
}

Ref<IGameEntity> GameEntity::GetMainBody()
{
    const Ref<IGameEntity> main = GetMainEntity();
    if (!main || !main->IsSoul()) return main;
    return CharacterManager::Instance().GetEntity(GameNetworkStream::Instance().GetMainActorVID());
}

bool GameEntity::IsMain() const { return _actor && _actor->IsMain(); }
bool GameEntity::IsPC() const { return _actor->IsPC(); }
bool GameEntity::IsNPC() const { return _actor->IsNPC(); }
bool GameEntity::IsEnemy() const { return _actor->IsEnemy(); }
bool GameEntity::IsStone() const { return _actor->IsStone(); }
bool GameEntity::IsWarp() const { return _actor->GetType() == TYPE_WARP; }
bool GameEntity::IsDoor() const { return _actor->IsDoor(); }
bool GameEntity::IsBuilding() const { return _actor->GetType() == TYPE_BUILDING; }
bool GameEntity::IsShop() const { return _actor->IsShop(); }
bool GameEntity::IsObject() const { return _actor->GetType() == TYPE_OBJECT; }
bool GameEntity::IsPoly() const { return _actor->IsPoly(); }
bool GameEntity::IsStoneDoor() const { return IsDoor() && IsStoneDoorRace(_race); }
bool GameEntity::IsWoodenDoor() const { return IsDoor() && IsWoodenDoorRace(_race); }
bool GameEntity::IsResource() const { return IsResourceRace(_virtualNumber); }
bool GameEntity::IsSleep() const { return _actor->IsSleep(); }
bool GameEntity::IsForceVisible() const
{
    return IsAffect(AFFECT_SHOW_ALWAYS) || IsObject() || IsBuilding() || IsDoor();
}

bool GameEntity::FindRaceType(uint32_t race, EnumActorType& type)
{
    const MobData* mob = MobData::GetEntityByKeyKey_Id(int32_t(race));
    type = mob ? EnumActorType(mob->Type) : TYPE_ENEMY;
    _isBoss = mob && mob->GetRank() >= MetaData::EnumMobRank::KNIGHT;
    return mob;
}

void GameEntity::SetIsSoul(bool isSoul)
{
    _isSoul = isSoul;
    _actor->SetIsSoul(isSoul);
}

void GameEntity::SetIsMain(bool isMain) { _actor->SetIsMain(isMain); }
void GameEntity::SetOwner(uint32_t vid) { _actor->SetOwner(vid); }
void GameEntity::SetEventHandler(IActorEvent* handler) { _actor->SetEventHandler(handler); }

// Makes it the local player's entity. SetIsMain() above only marks its actor.
void GameEntity::SetMainInstance()
{
    if (CharacterManager::Instantiated()) CharacterManager::Instance().SetMainEntity(_vid, *this);
    _actor->SetEventHandler(GamePlayer::MainActorEvents);
    _actor->SetMainInstance();
}

static uint32_t DropInvalidSpeed(uint32_t percent)
{
    constexpr uint32_t MaxSpeed = 1100; // percent, far above any real one; more is an error of the server
    return percent > MaxSpeed ? 0 : percent;
}

void GameEntity::SetMoveSpeed(uint32_t percent)
{
    percent = DropInvalidSpeed(percent);
    _actor->SetMoveSpeed(float(percent) / 100);
    _horse.SetMoveSpeed(percent);
}

void GameEntity::SetAttackSpeed(uint32_t percent)
{
    percent = DropInvalidSpeed(percent);
    _actor->SetAttackSpeed(float(percent) / 100);
    _horse.SetAttackSpeed(percent);
}
}
