#include "data/ItemData.h"
#include "effects/DamageEffectManager.h"
#include "entities/GameEntity.h"
#include "model/GamePlayer.h"
#include "world/MapManager.h"

// Whether an entity may attack or use a skill, and how it shows hits and death. Actor carries out the attacks.
namespace GameMain
{
static constexpr float StopBlend = 0.15f;

bool GameEntity::CanAct() const { return _actor->CanAct(); }
bool GameEntity::CanAttack() const
{
    return _horse.CanAttack() && !IsWearingDress() && !IsHoldingPickAxe() && _actor->CanAttack();
}
bool GameEntity::CanUseSkill() const
{
    return !IsPoly() && !IsWearingDress() && !IsHoldingPickAxe() && _horse.CanUseSkill() && _actor->CanUseSkill();
}
bool GameEntity::IsHoldingPickAxe() const { return _parts[PART_WEAPON] >= 29101 && _parts[PART_WEAPON] <= 29110; }
bool GameEntity::IsAttackableArea() const
{
    const glm::vec3 here = GetPixelPosition();
    return MapManager::Instantiated() && MapManager::Instance().IsMapReady() &&
           !MapManager::Instance().IsAttrOn(here.x, here.z, AttrFlags::Block);
}

bool GameEntity::IsDead() const { return _actor->IsDead(); }
bool GameEntity::IsInSafe() const { return _actor->IsInSafe(); }
bool GameEntity::IsAttacking() const { return _actor->IsAttacking(); }
bool GameEntity::IsUsingSkill() const { return _actor->IsUsingSkill(); }
bool GameEntity::IsUsingMovingSkill() const { return _actor->IsUsingMovingSkill(); }
bool GameEntity::IsHandMode() const { return _actor->IsHandMode(); }
bool GameEntity::IsBowMode() const
{
    return _actor->GetMotionMode() == MODE_BOW || _actor->GetMotionMode() == MODE_HORSE_BOW;
}
int32_t GameEntity::GetComboIndex() const { return _actor->GetComboIndex(); }
bool GameEntity::RestsAfterCombo() const { return _actor->RestsAfterCombo(); }
float GameEntity::GetAttackingElapsedTime() const { return _actor->GetAttackingElapsedTime(); }
void GameEntity::SetComboType(int32_t type) { _actor->SetComboType(type); }

EnumWeaponSubTypes GameEntity::GetWeaponType() const
{
    const ItemData* weapon = ItemData::GetEntityByKeyKey_Id(int32_t(_parts[PART_WEAPON]));
    return weapon ? weapon->GetWeaponType() : WEAPON_NONE;
}

float GameEntity::GetBowRange() const
{
    constexpr float Range = 24;
    return IsMain() && GamePlayer::Instantiated() ? Range + float(GamePlayer::Instance().GetStatus(POINT_BOW_DISTANCE))
                                                  : Range;
}

// ---- attacks and skills

void GameEntity::Attack(float rotation)
{
    if (IsDead() || _actor->IsStun() || _actor->IsKnockDown() || IsUsingSkill() || !IsAttackableArea()) return;
    if (IsMoving())
    {
        _chargeTime = Clock::Time();
        EndMoving(StopBlend);
    }
    _isGoing = false;
    if (IsPoly())
        _actor->InputNormalAttackCommand(rotation);
    else
        _actor->InputComboAttackCommand(rotation);
}

// Returns the part of the victim's body that is nearest, because the reach of an attack is measured there. For
// players it is their position: they are short, and their parts swing with their own attacks.
static glm::vec3 NearestPart(const IGameEntity& victim, glm::vec3 from)
{
    glm::vec3 nearest = victim.GetPixelPosition();
    float least = std::numeric_limits<float>::max();
    if (const Ref<IActor> body = victim.GetActor(); body && !victim.IsPC())
        for (const DynamicSphereInstance& part : std::as_const(*body).GetDefendingPointInstance().GetSpheres())
            if (const float far =
                    glm::distance(glm::vec2(part.Position.x, part.Position.z), glm::vec2(from.x, from.z)) - part.Radius;
                far < least)
            {
                least = far;
                nearest = part.Position;
            }
    return nearest;
}

void GameEntity::AttackToDestEntityDirection(IGameEntity& victim, IFlyEventHandler*)
{
    if (CanAttack())
        Attack(GetAdvancingRotationFromDirPixelPosition(NearestPart(victim, GetPixelPosition()) - GetPixelPosition()));
}

void GameEntity::AttackToDestPixelPositionDirection(glm::vec3 position)
{
    if (CanAttack()) Attack(GetRotationFromDestPixelPosition(position));
}

void GameEntity::RunNormalAttack(float rotation)
{
    EndGoing();
    _actor->NormalAttack(rotation, StopBlend);
}

void GameEntity::RunComboAttack(float rotation, uint32_t motionIndex)
{
    EndGoing();
    _actor->ComboAttack(EnumAnimationName(motionIndex), rotation, 0.1f);
}

bool GameEntity::UseSkill(uint32_t skill, uint32_t motion, uint32_t loopCount, bool isMovingSkill)
{
    if (IsDead() || _actor->IsStun() || _actor->IsKnockDown()) return false;
    if (isMovingSkill && !IsMoving()) StartMoving();
    if (!isMovingSkill && IsMoving()) EndMoving(StopBlend);
    _isGoing = isMovingSkill;
    SetAdvancingRotation(_actor->GetTargetRotation());
    _actor->InterceptOnceMotion(EnumAnimationName(NAME_SKILL + motion), 0.1f, skill, 1);
    _actor->OnUseSkill(motion, loopCount);
    if (loopCount) _actor->SetMotionLoopCount(int32_t(loopCount));
    return true;
}

void GameEntity::AttackProcess()
{
    if (IsAttacking() && !IsInSafe()) _actor->AttackingProcess();
}

// ---- damage and death

void GameEntity::AddDamageEffect(int32_t damage, EnumDamageFlag flag, bool isSelf, bool isTarget)
{
    constexpr size_t Most = 128; // older numbers are dropped if there are more at once
    if (_damageQueue.Size() >= Most) _damageQueue.Clear();
    _damageQueue.Add({isSelf, isTarget, damage, flag});
}

void GameEntity::ProcessDamage() // one per frame, so that each number is readable
{
    if (_damageQueue.Empty()) return;
    const EffectDamage next = _damageQueue.Take();
    const bool isMiss = next.Flag & (DAMAGE_DODGE | DAMAGE_BLOCK), isCritical = !isMiss && next.Flag & DAMAGE_CRITICAL;
    if (next.Flag & DAMAGE_BLOCK) _actor->PlayHitSound("metal");
    if (next.Damage < 0 || (next.Damage == 0 && !isMiss && !isCritical) || !DamageEffectManager::Instantiated()) return;
    DamageEffectManager::Instance().Create(_actor->Host(), next.Damage, isMiss, isCritical, next.Self);
}

void GameEntity::Stun()
{
    Stop();
    _actor->Stun();
    AttachEffect(EFFECT_STUN);
}

void GameEntity::Die()
{
    if (IsAffect(AFFECT_SPAWN)) AttachEffect(EFFECT_SPAWN_DISAPPEAR);
    ClearAffects();
    OnUnselected();
    OnUntargeted();
    _actor->DieEnd();
}

void GameEntity::Revive()
{
    const bool isMain = IsMain();
    _isGoing = false;
    _actor->Revive();
    _actor->SetIsMain(isMain);
    AttachHorseSaddle();
}

// ---- targets of projectiles

bool GameEntity::IsFlyTargetObject() const { return _actor->IsFlyTargetObject(); }
void GameEntity::ClearFlyTargetInstance() { _actor->ClearFlyTarget(); }
void GameEntity::AddFlyTargetPosition(glm::vec3 position) { _actor->AddFlyTarget(FlyTarget(position)); }
void GameEntity::LookAtFlyTarget() { _actor->LookAtFlyTarget(); }

void GameEntity::SetFlyTargetInstance(IGameEntity& other)
{
    if (auto* target = dynamic_cast<IFlyTargetableObject*>(other.GetActor().Get()))
        _actor->SetFlyTarget(FlyTarget(*target));
}

void GameEntity::AddFlyTarget(IActor& victim)
{
    if (auto* target = dynamic_cast<IFlyTargetableObject*>(&victim)) _actor->AddFlyTarget(FlyTarget(*target));
}
}
