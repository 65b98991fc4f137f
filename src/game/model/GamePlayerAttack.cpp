#include "core/Angles.h"
#include "data/SkillData.h"
#include "drawing/Camera.h"
#include "entities/IGameEntity.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/QuickBarEvents.h"
#include "session/GameNetworkStream.h"

// The attack button.
namespace GameMain
{
void GamePlayer::SetAttackKeyPressed(bool isPress)
{
    if (GameNetworkStream::Instantiated()) GameNetworkStream::Instance().SetAttackKeyPressed(isPress);
}

void GamePlayer::SetAttackKeyState(bool isPress)
{
    if (isPress && !_isAtkKey) _hasPendingAttack = true;
    _isAtkKey = isPress;
}

// Attacks while the button is held, and once after a short press. The attack waits until the character has mounted, has
// finished a skill or the pause after a combo, or has replaced the pickaxe by a weapon.
void GamePlayer::ProcessAttackInput()
{
    const auto actor = GetMainActor();
    const bool isBusy = actor && (actor->IsPausingAfterCombo() || (actor->IsUsingSkill() && !CanAttack()));
    if (IsWaitingForMount() || isBusy) return;
    if (actor && !actor->IsHoldingPickAxe())
    {
        if (Clock::Time() < _weaponChangeDeadline) _hasPendingAttack = true;
        _weaponChangeDeadline = 0;
    }

    const bool isHeld = _isAtkKey;
    if (std::exchange(_hasPendingAttack, false)) _isAtkKey = true; // Attack() reads it
    if (_isAtkKey) Attack();
    _isAtkKey = isHeld;
}

void GamePlayer::Attack()
{
    const auto actor = GetMainActor();
    if (!actor) return;
    const auto showReason = [this](const char* reason) {
        QuickBarEvents::Instance().OnCannotAttack(int32_t(_mainCharacterIndex), reason);
    };
    if (!CanAttack())
    {
        const bool isBusy = _isProcessingEmotion || !actor->CanAct() || actor->IsUsingSkill();
        if (actor->IsMountingHorse() && !isBusy)
            showReason(actor->IsHoldingPickAxe() ? "HUNT_WITH_PICKAXE" : "CANNOT_ATTACK_ON_HORSE");
        return;
    }
    if (actor->IsBowMode()) return AttackWithBow(*actor);
    if (IsUnarmedRider(*actor)) return showReason("HUNT_WITH_PICKAXE");
    if (actor->IsInSafe()) showReason("CANNOT_ATTACK_SELF_IN_SAFE"); // the character still strikes, but hits nothing
    if (IsSteeredByKeys())
        return actor->Attack(GetRotationInScene(*actor, GetMultiKeyDirRotation(_isLeft, _isRight, _isUp, _isDown)));
    if (_isAtkKey) return JoyStickAttack(*actor);
    // A mouse button, which has no direction: the character strikes away from the camera. A rider always strikes the
    // same way.
    actor->Attack(actor->IsMountingHorse() ? 0 : GetRotationInScene(*actor, 0));
}

Ref<IGameEntity> GamePlayer::GetIfAttackable(const IGameEntity& mainEntity, const Ref<IGameEntity>& entity)
{
    return entity && mainEntity.IsAttackable(*entity) ? entity : nullptr;
}

// Shoots at the target, or else at the character under the last tap, or else at the nearest enemy.
void GamePlayer::AttackWithBow(IGameEntity& mainEntity)
{
    const auto getVictim = [&] { return GetIfAttackable(mainEntity, GetAliveTargetEntity()); };
    if (!getVictim()) ChangeTargetToPickedInstance();
    if (!getVictim()) PickCloseEnemy(true, mainEntity.GetBowRange(), false);
    const auto victim = getVictim();
    if (!victim && !mainEntity.CanChangeTarget()) // still shooting at an enemy that has just died: try again afterwards
    {
        _hasPendingAttack = true;
        return;
    }
    if (!victim)
        return QuickBarEvents::Instance().OnCannotUseSkill(int32_t(_mainCharacterIndex), "CANNOT_SKILL_NEED_TARGET");
    if (!CanShot(mainEntity, *victim)) return;
    if (!mainEntity.IsClickableDistanceDestEntity(*victim)) return RunToVictim(*victim);
    mainEntity.LookAtDestEntity(*victim);
    mainEntity.AttackToDestEntityDirection(*victim, nullptr);
}

void GamePlayer::RunToVictim(const IGameEntity& victim)
{
    if (GetReservedMode() == TM_USE_SKILL) return; // a reserved skill has priority
    _isSmtMov = true;
    ReserveClickActor(victim.GetVID());
}

float GamePlayer::GetStickRotation() const { return 90 - glm::degrees(JoystickAngle); } // 0 = away from the camera

void GamePlayer::JoyStickAttack(IGameEntity& mainEntity)
{
    const auto camera = Camera::Main();
    if (!JoystickDown || !camera) return AttackWithoutDirection(mainEntity);
    const glm::quat turn = glm::angleAxis(glm::radians(GetStickRotation()), glm::vec3(0, 1, 0));
    const glm::vec3 direction = turn * camera->Host()->Forward();
    // A character's rotation is the opposite of the direction in which it looks.
    mainEntity.Attack(ClampDegree(glm::degrees(std::atan2(-direction.x, -direction.z))));
}

// Attacks the target if it is near, or else the nearest enemy, or else a distant target. Without any of them, the
// character strikes straight ahead.
void GamePlayer::AttackWithoutDirection(IGameEntity& mainEntity)
{
    const Ref<IGameEntity> target = GetAliveTargetEntity();
    Ref<IGameEntity> victim = GetIfAttackable(mainEntity, target ? target : FindActor(_autoAttackTargetVID));
    if (!victim || mainEntity.GetDistance(*victim) > NearbyEnemyRange)
        if (const auto nearest = mainEntity.GetClosestEntity(NearbyEnemyRange, false)) victim = nearest;
    if (!victim)
        mainEntity.Attack(mainEntity.GetAdvancingRotation());
    else if (mainEntity.IsClickableDistanceDestEntity(*victim))
        mainEntity.AttackToDestEntityDirection(*victim, nullptr);
    else
        RunToVictim(*victim);
}

bool GamePlayer::HasRidingLevel(int32_t level) const
{
    const SkillInstance& riding = GetSkill(SkillIndex_Riding);
    return riding.Grade > SKILL_NORMAL || riding.Level >= level;
}

bool GamePlayer::CanAttack() const
{
    constexpr int32_t RequiredRidingLevel = 11;
    const auto actor = GetMainActor();
    if (_isProcessingEmotion || !actor) return false;
    // Newer mounts, and others from level 2 on, can fight. On a weaker one, the rider needs this skill level.
    const bool canAttackMounted =
        actor->IsNewMount() || actor->CanAttackHorseLevel() || HasRidingLevel(RequiredRidingLevel);
    return (!actor->IsMountingHorse() || canAttackMounted) && actor->CanAttack();
}

bool GamePlayer::IsUnarmedRider(const IGameEntity& mainEntity)
{
    const bool isMasked = mainEntity.GetActorType() != TYPE_PC; // masked players bite
    return mainEntity.IsMountingHorse() && mainEntity.IsHandMode() && !isMasked;
}

bool GamePlayer::CanShot(const IGameEntity& mainEntity, const IGameEntity& target) const
{
    const auto refuse = [this](const char* reason) {
        QuickBarEvents::Instance().OnCannotShot(int32_t(_mainCharacterIndex), reason);
        return false;
    };
    if (!HasEnoughArrow()) return refuse("CANNOT_SHOOT_EMPTY_ARROW");
    if (mainEntity.IsInSafe()) return refuse("CANNOT_ATTACK_SELF_IN_SAFE");
    if (target.IsInSafe()) return refuse("CANNOT_ATTACK_DEST_IN_SAFE");
    return true;
}

bool GamePlayer::HasEnoughArrow() const
{
    const auto* row = ItemManager::Get(GetItemIndex(Equipment_Arrow));
    if (row && row->Type == ITEM_TYPE_WEAPON && row->GetWeaponType() == WEAPON_ARROW) return true;
    if (const auto actor = GetMainActor()) actor->ChatMessage(TR::LocalizeGame("CANNOT_SHOOT_EMPTY_ARROW"));
    return false;
}

bool GamePlayer::CheckShortArrow(const MetaData::SkillData& skill) const
{
    return skill.IsNeedBow() && !HasEnoughArrow();
}
}
