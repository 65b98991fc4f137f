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
    _owesBlow |= isPress && !_isAtkKey;
    _isAtkKey = isPress;
}

// Attacks while the button is held, and once after a short press. A press waits until the player has mounted,
// has finished a skill or the pause after a combo, or has replaced the pickaxe by a weapon.
void GamePlayer::AttackAsAsked()
{
    const auto actor = GetMainActor();
    if (IsWaitingForMount() || (actor && (actor->RestsAfterCombo() || (actor->IsUsingSkill() && !CanAttack())))) return;
    if (actor && !actor->IsHoldingPickAxe() && Clock::Time() < std::exchange(_awaitsWeaponUntil, 0)) _owesBlow = true;
    const bool isHeld = std::exchange(_isAtkKey, std::exchange(_owesBlow, false) || _isAtkKey);
    if (_isAtkKey) Attack();
    _isAtkKey = isHeld;
}

void GamePlayer::Attack()
{
    const auto actor = GetMainActor();
    if (!actor) return;
    const auto tell = [this](const char* reason) {
        QuickBarEvents::Instance().OnCannotAttack(int32_t(_mainCharacterIndex), reason);
    };
    if (!CanAttack())
    {
        const bool isBusy = _isProcessingEmotion || !actor->CanAct() || actor->IsUsingSkill();
        return actor->IsMountingHorse() && !isBusy
                   ? tell(actor->IsHoldingPickAxe() ? "HUNT_WITH_PICKAXE" : "CANNOT_ATTACK_ON_HORSE")
                   : void();
    }
    if (actor->IsBowMode()) return AttackWithBow(*actor);
    if (actor->IsInSafe()) tell("CANNOT_ATTACK_SELF_IN_SAFE"); // the attack hits nothing
    if (_isUp || _isDown || _isLeft || _isRight)
        return actor->Attack(GetRotationInScene(*actor, GetMultiKeyDirRotation(_isLeft, _isRight, _isUp, _isDown)));
    if (_isAtkKey) return JoyStickAttack(*actor);
    if (!actor->IsMountingHorse())
        actor->Attack(GetRotationInScene(*actor, 0));
    else if (!actor->IsHandMode())
        actor->Attack(0);
}

Ref<IGameEntity> GamePlayer::VictimOf(const IGameEntity& mainEntity, const Ref<IGameEntity>& chosen)
{
    return chosen && mainEntity.IsAttackable(*chosen) ? chosen : nullptr;
}

void GamePlayer::AttackWithBow(IGameEntity& mainEntity)
{
    const auto victim = [&] { return VictimOf(mainEntity, GetTargetEntity(false)); };
    if (!victim()) ChangeTargetToPickedInstance();
    if (!victim()) PickCloseEnemy(true, mainEntity.GetBowRange(), false);
    const auto target = victim();
    if (!target && !mainEntity.CanChangeTarget())
        return void(_owesBlow = true); // still shooting at an enemy that has just died
    if (!target)
        return QuickBarEvents::Instance().OnCannotUseSkill(int32_t(_mainCharacterIndex), "CANNOT_SKILL_NEED_TARGET");
    if (!CanShot(mainEntity, *target)) return;
    if (!mainEntity.IsClickableDistanceDestEntity(*target))
    {
        // a pending skill has priority.
        if (GetReservedMode() != TM_USE_SKILL)
        {
            _isSmtMov = true;
            ReserveClickActor(target->GetVID());
        }
        return;
    }
    mainEntity.LookAtDestEntity(*target);
    mainEntity.AttackToDestEntityDirection(*target, nullptr);
}

float GamePlayer::GetStickRotation() const { return 90 - glm::degrees(JoystickAngle); } // 0 = away from the camera

// Attacks where the stick points. Without the stick, attacks the target if it is near, otherwise the nearest
// enemy, then a distant target, or straight ahead.
void GamePlayer::JoyStickAttack(IGameEntity& mainEntity)
{
    const auto camera = Camera::Main();
    if (!JoystickDown || !camera)
    {
        const Ref<IGameEntity> target = GetTargetEntity(false);
        Ref<IGameEntity> enemy = VictimOf(mainEntity, target ? target : FindActor(_autoAttackTargetVID));
        if (!enemy || mainEntity.GetDistance(*enemy) > NearbyEnemyRange)
            if (const auto near = mainEntity.GetClosestEntity(NearbyEnemyRange, false)) enemy = near;
        if (!enemy) return mainEntity.Attack(mainEntity.GetAdvancingRotation());
        if (mainEntity.IsClickableDistanceDestEntity(*enemy))
            return mainEntity.AttackToDestEntityDirection(*enemy, nullptr);
        if (GetReservedMode() == TM_USE_SKILL) return; // a pending skill has priority
        _isSmtMov = true;                              // run there first
        return ReserveClickActor(enemy->GetVID());
    }
    const glm::vec3 back =
        -(glm::angleAxis(glm::radians(GetStickRotation()), glm::vec3(0, 1, 0)) * camera->Host()->Forward());
    mainEntity.Attack(ClampDegree(glm::degrees(std::atan2(back.x, back.z))));
}

bool GamePlayer::CanAttack() const
{
    const auto actor = GetMainActor();
    if (_isProcessingEmotion || !actor) return false;
    const SkillInstance& riding = GetSkill(SkillIndex_Riding);
    const bool ridesWell = riding.Grade > 0 || riding.Level > 10;
    return (!actor->IsMountingHorse() || actor->IsNewMount() || actor->CanAttackHorseLevel() || ridesWell) &&
           actor->CanAttack();
}

bool GamePlayer::CanShot(const IGameEntity& mainEntity, const IGameEntity& target) const
{
    const char* reason = !HasEnoughArrow()       ? "CANNOT_SHOOT_EMPTY_ARROW"
                         : mainEntity.IsInSafe() ? "CANNOT_ATTACK_SELF_IN_SAFE"
                         : target.IsInSafe()     ? "CANNOT_ATTACK_DEST_IN_SAFE"
                                                 : nullptr;
    if (reason) QuickBarEvents::Instance().OnCannotShot(int32_t(_mainCharacterIndex), reason);
    return !reason;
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
