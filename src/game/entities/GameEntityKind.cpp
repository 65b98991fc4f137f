#include "data/MobTables.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "model/GamePlayer.h"

// The kind of an entity.
namespace GameMain
{
Ref<IGameEntity> GameEntity::GetMainEntity()
{
    return GamePlayer::Instantiated() ? GamePlayer::Instance().GetMainActor() : nullptr;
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
bool GameEntity::IsStoneDoor() const { return IsDoor() && _race == 13001; }
bool GameEntity::IsWoodenDoor() const { return IsDoor() && (_race == 13000 || (_race >= 30111 && _race <= 30119)); }
bool GameEntity::IsResource() const
{
    return (_virtualNumber >= 20047 && _virtualNumber <= 20059) || (_virtualNumber >= 30301 && _virtualNumber <= 30306);
}
bool GameEntity::IsSleep() const { return _actor->IsSleep(); }
bool GameEntity::IsForceVisible() const
{
    return IsAffect(AFFECT_SHOW_ALWAYS) || IsObject() || IsBuilding() || IsDoor();
}

bool GameEntity::FindRaceType(uint32_t race, EnumActorType& type)
{
    const MobData* row = MobData::GetEntityByKeyKey_Id(int32_t(race));
    type = row ? EnumActorType(row->Type) : TYPE_ENEMY;
    _isBoss = row && row->GetRank() >= MetaData::EnumMobRank::KNIGHT;
    return row;
}

void GameEntity::SetIsSoul(bool isSoul)
{
    _isSoul = isSoul;
    _actor->SetIsSoul(isSoul);
}

void GameEntity::SetIsMain(bool isMain) { _actor->SetIsMain(isMain); }
void GameEntity::SetOwner(uint32_t vid) { _actor->SetOwner(vid); }
void GameEntity::SetEventHandler(IActorEvent* handler) { _actor->SetEventHandler(handler); }

void GameEntity::SetMainInstance()
{
    if (CharacterManager::Instantiated()) CharacterManager::Instance().SetMainEntity(_vid, *this);
    _actor->SetEventHandler(GamePlayer::MainActorEvents);
    _actor->SetMainInstance();
}

static uint32_t Capped(uint32_t percent) { return percent > 1100 ? 0 : percent; }

void GameEntity::SetMoveSpeed(uint32_t percent)
{
    _actor->SetMoveSpeed(float(Capped(percent)) / 100);
    _horse.SetMoveSpeed(Capped(percent));
}

void GameEntity::SetAttackSpeed(uint32_t percent)
{
    _actor->SetAttackSpeed(float(Capped(percent)) / 100);
    _horse.SetAttackSpeed(Capped(percent));
}
}
