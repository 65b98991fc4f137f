#include "data/ItemData.h"
#include "effects/DamageEffectManager.h"
#include "entities/GameEntity.h"
#include "entities/GroundPlane.h"
#include "model/GamePlayer.h"
#include "world/MapManager.h"

// Whether an entity may attack or use a skill, and how it shows hits and death. Actor carries out the attacks.
namespace GameMain
{
bool GameEntity::CanAct() const { return _actor->CanAct(); }
bool GameEntity::CanAttack() const
{
    return _horse.CanAttack() && !IsWearingDress() && !IsHoldingPickAxe() && _actor->CanAttack();
}
bool GameEntity::CanUseSkill() const
{
    return !IsPoly() && !IsWearingDress() && !IsHoldingPickAxe() && _horse.CanUseSkill() && _actor->CanUseSkill();
}
bool GameEntity::IsHoldingPickAxe() const
{
    constexpr uint32_t FirstPickAxe = 29101, LastPickAxe = 29110; // item IDs
    return _parts[PART_WEAPON] >= FirstPickAxe && _parts[PART_WEAPON] <= LastPickAxe;
}
bool GameEntity::IsAttackableArea() const // whether the entity may attack from its position
{
    const glm::vec3 position = GetPixelPosition();
    return MapManager::Instantiated() && MapManager::Instance().IsMapReady() &&
           !MapManager::Instance().IsAttrOn(position.x, position.z, AttrFlags::Block);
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
bool GameEntity::IsPausingAfterCombo() const { return _actor->IsPausingAfterCombo(); }
float GameEntity::GetAttackingElapsedTime() const { return _actor->GetAttackingElapsedTime(); }
void GameEntity::SetComboType(int32_t type) { _actor->SetComboType(type); }

EnumWeaponSubTypes GameEntity::GetWeaponType() const
{
    const ItemData* weapon = ItemData::GetEntityByKeyKey_Id(int32_t(_parts[PART_WEAPON]));
    return weapon ? weapon->GetWeaponType() : WEAPON_NONE;
}

float GameEntity::GetBowRange() const
{
    constexpr float Range = 24; // units
    if (!IsMain() || !GamePlayer::Instantiated()) return Range;
    return Range + float(GamePlayer::Instance().GetStatus(POINT_BOW_DISTANCE));
}

// ---- attacks and skills

void GameEntity::Attack(float rotation)
{
    if (IsDead() || _actor->IsStun() || _actor->IsKnockDown() || IsUsingSkill() || !IsAttackableArea()) return;
    if (IsMoving())
    {
        _lastChargeTime = Clock::Time();
        EndMoving(StopBlendTime);
    }
    _isGoing = false;
    if (IsPoly())
        _actor->InputNormalAttackCommand(rotation);
    else
        _actor->InputComboAttackCommand(rotation);
}

// Returns the nearest part of the victim's body, because the reach of an attack is measured there. For players it is
// their position: they are short, and their parts swing with their own attacks.
static glm::vec3 FindNearestPart(const IGameEntity& victim, glm::vec3 from)
{
    glm::vec3 nearest = victim.GetPixelPosition();
    const Ref<IActor> actor = victim.GetActor();
    if (!actor || victim.IsPC()) return nearest;
    float smallestDistance = std::numeric_limits<float>::max();
    for (const DynamicSphereInstance& part : std::as_const(*actor).GetDefendingPointInstance().GetSpheres())
    {
        const float distance = GroundDistance(from, part.Position) - part.Radius;
        if (distance >= smallestDistance) continue;
        smallestDistance = distance;
        nearest = part.Position;
    }
    return nearest;
}

void GameEntity::AttackToDestEntityDirection(IGameEntity& victim, IFlyEventHandler*)
{
    if (!CanAttack()) return;
    // An archer can only aim at another victim between two shots. If the next shot were requested now, it would follow
    // the current one without a pause, and fly to the old victim.
    const auto* target = dynamic_cast<const Actor*>(victim.GetActor().Get());
    const bool isAimingElsewhere = target && !_actor->IsSameFlyTarget(*target);
    if (IsBowMode() && isAimingElsewhere && !CanChangeTarget()) return;
    const glm::vec3 position = GetPixelPosition();
    Attack(GetAdvancingRotationFromDirPixelPosition(FindNearestPart(victim, position) - position));
}

void GameEntity::AttackToDestPixelPositionDirection(glm::vec3 position)
{
    if (CanAttack()) Attack(GetRotationFromDestPixelPosition(position));
}

void GameEntity::RunNormalAttack(float rotation)
{
    EndGoing();
    _actor->NormalAttack(rotation, StopBlendTime);
}

void GameEntity::RunComboAttack(float rotation, uint32_t motionIndex)
{
    EndGoing();
    _actor->ComboAttack(EnumAnimationName(motionIndex), rotation, MotionBlendTime);
}

bool GameEntity::UseSkill(uint32_t skill, uint32_t motion, uint32_t loopCount, bool isMovingSkill)
{
    if (IsDead() || _actor->IsStun() || _actor->IsKnockDown()) return false;
    if (isMovingSkill && !IsMoving()) StartMoving();
    if (!isMovingSkill && IsMoving()) EndMoving(StopBlendTime);
    _isGoing = isMovingSkill; // a skill that moves its user counts as a walk
    SetAdvancingRotation(_actor->GetTargetRotation());
    _actor->InterceptOnceMotion(EnumAnimationName(NAME_SKILL + motion), MotionBlendTime, skill);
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
    constexpr size_t MaxPending = 128; // if there are more, all older ones are dropped
    if (_damageQueue.Size() >= MaxPending) _damageQueue.Clear();
    _damageQueue.Add({.Self = isSelf, .Target = isTarget, .Damage = damage, .Flag = flag});
}

void GameEntity::ProcessDamage() // shows one hit per frame, so that each number is readable
{
    if (_damageQueue.Empty()) return;
    const EffectDamage hit = _damageQueue.Take();
    const bool isMiss = hit.Flag & (DAMAGE_DODGE | DAMAGE_BLOCK);
    const bool isCritical = !isMiss && hit.Flag & DAMAGE_CRITICAL;
    if (hit.Flag & DAMAGE_BLOCK) _actor->PlayHitSound("metal");
    const bool isShown = hit.Damage > 0 || (hit.Damage == 0 && (isMiss || isCritical));
    if (isShown && DamageEffectManager::Instantiated())
        DamageEffectManager::Instance().Create(_actor->Host(), hit.Damage, isMiss, isCritical, hit.Self);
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
    _isGoing = false;
    _actor->Revive();
    if (IsMain()) _actor->SetHighlight(true); // Die() has hidden the outline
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
