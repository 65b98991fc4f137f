#include "actors/IActor.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/GamePlayerEventHandler.h"
#include "model/events/CharacterEvents.h"
#include "model/events/TargetEvents.h"
#include "session/GameRequests.h"
#include "webapi/RemoteConfig.h"

// The player's target, and the buttons that act on the nearest enemy, ore vein or item.
namespace GameMain
{
// A new target is locked for a moment, so that hits on other enemies don't change it. Friendly players can be selected
// at any time, all others only while no arrow is in flight.
void GamePlayer::SetTarget(uint32_t vid, bool forceChange)
{
    constexpr double LockAfterChoice = 2, LockAfterHit = 1; // seconds
    const auto actor = GetMainActor();
    const auto newTarget = FindActor(vid);
    if (!actor) return;
    const bool isFriendlyPlayer =
        newTarget && newTarget->IsPC() && !newTarget->IsMain() && !actor->IsAttackable(*newTarget);
    if (!isFriendlyPlayer && !actor->CanChangeTarget()) return;

    const double now = ElapsedTimer::GetTime();
    const bool isSameTarget = vid == _targetVID;
    const bool isSelf = vid == actor->GetVID();
    if (isSameTarget && !isSelf)
    {
        _targetEndTime = now + LockAfterHit;
        return;
    }
    if (!isSameTarget)
    {
        if (!forceChange && now < _targetEndTime) return;
        _targetEndTime = now + (forceChange ? LockAfterChoice : LockAfterHit);
    }
    // Before the check below: a new choice takes the ring away even if it can't be targeted. Then the old target stays,
    // without a ring.
    if (const auto oldTarget = FindActor(_targetVID)) oldTarget->OnUntargeted();

    if (!newTarget || isSameTarget) return ReleaseTarget(*actor); // selecting oneself again releases the target
    if (!actor->IsTargetableInstance(*newTarget)) return;
    _targetVID = vid;
    if (actor->CanChangeTarget())
        AimAt(*actor, *newTarget);
    else
        newTarget->OnTargeted(); // the arrow in flight keeps its target
    GameRequests::Instance().SendTargetPacket(vid);
}

void GamePlayer::AimAt(IGameEntity& mainActor, IGameEntity& target)
{
    target.OnTargeted();
    mainActor.SetFlyTargetInstance(target);
    if (const Ref<IActor> body = mainActor.GetActor()) body->SetFlyEventHandler(GamePlayerEventHandler::ForBow(target));
}

void GamePlayer::ClearTarget()
{
    const auto actor = GetMainActor();
    if (!IsTarget() || !actor) return;
    if (const auto target = FindActor(_targetVID)) target->OnUntargeted();
    ReleaseTarget(*actor);
    ClearReservedAction(); // otherwise the next attack would select it again
    ClearAutoAttackTargetActorID();
}

bool GamePlayer::ChangeTargetToPickedInstance()
{
    const uint32_t vid = CharacterManager::Instance().GetPickedInstanceVID();
    if (vid) SetTarget(vid, true);
    return vid != 0;
}

Ref<IGameEntity> GamePlayer::GetTargetEntity(bool isDead) const
{
    const auto target = GetTargetEntity();
    return target && target->IsDead() == isDead ? target : Ref<IGameEntity>();
}

bool GamePlayer::PickCloseEnemy(bool isAuto, float range, bool isOnlyPC)
{
    const auto actor = GetMainActor();
    const auto enemy = actor ? actor->GetClosestEntity(range, isOnlyPC) : Ref<IGameEntity>();
    if (!enemy) return false;
    const uint32_t vid = enemy->GetVID();
    if (API::RemoteConfig::Instance().GetCurrentServer().AutoTargetAttack)
    {
        _isSmtMov = true; // not SetTouchState(), which would use the character under the last tap
        OnDoubleClickActor(*actor, vid, isAuto);
    }
    SetTarget(vid, true);
    return true;
}

void GamePlayer::PickCloseMine(bool isAuto, float range)
{
    const auto actor = GetMainActor();
    const auto mine = actor ? actor->GetClosestMine(range) : Ref<IGameEntity>();
    if (!mine)
    {
        constexpr double WeaponChangeDuration = 0.7; // seconds; the player may just be replacing the pickaxe
        _weaponChangeDeadline = Clock::Time() + WeaponChangeDuration;
        if (actor) actor->ChatMessage(TR::LocalizeGame("HUNT_WITH_PICKAXE"));
        return;
    }
    const uint32_t vid = mine->GetVID();
    _isSmtMov = true;
    OnDoubleClickActor(*actor, vid, isAuto);
    SetTarget(vid, true); // OnDoubleClickActor() doesn't select it during a dash
}

void GamePlayer::PickCloseItem()
{
    const auto actor = GetMainActor();
    if (!actor) return;
    if (const auto item = GameItem::Instance().GetCloseItem(actor->GetPixelPosition(), GetPickableDistance()))
        SendClickItemPacket(*item);
}

void GamePlayer::PickCloseMoney()
{
    const auto actor = GetMainActor();
    if (!actor) return;
    if (const auto money = GameItem::Instance().GetCloseMoney(actor->GetPixelPosition(), GetPickableDistance()))
        SendClickItemPacket(*money);
}

void GamePlayer::ReleaseTarget(IGameEntity& mainActor)
{
    _targetVID = 0;
    mainActor.ClearFlyTargetInstance();
    GameRequests::Instance().SendTargetPacket(0);
}

void GamePlayer::NotifyCharacterRecreated(uint32_t vid)
{
    const auto actor = GetMainActor(), target = FindActor(vid);
    if (vid == _targetVID && actor && target && actor->IsTargetableInstance(*target)) AimAt(*actor, *target);
    const bool hasOpenChallenge = IsChallengeEntity(vid) && !IsPVPEntity(vid); // the duel hasn't begun
    if (target && hasOpenChallenge) target->AttachEffect(EFFECT_PVP);
    NotifyCharacterUpdate(vid);
}

void GamePlayer::NotifyCharacterUpdate(uint32_t vid)
{
    const auto actor = GetMainActor(), target = FindActor(vid);
    if (vid != _targetVID || !actor || !target) return;
    if (actor->IsTargetableInstance(*target)) return TargetEvents::Instance().RefreshTargetBoardByVID(vid);
    target->OnUntargeted();
    ReleaseTarget(*actor); // not SetTarget(), which does nothing while an arrow is in flight
    if (_autoAttackTargetVID == vid) ClearAutoAttackTargetActorID();
    if (_reserved.VID == vid) ClearReservedAction();
    TargetEvents::Instance().CloseTargetBoard();
}

void GamePlayer::NotifyCharacterDead(uint32_t vid)
{
    const auto actor = GetMainActor();
    if (vid != _targetVID || !actor) return;
    if (actor->CanChangeTarget())
        SetTarget(0, true);
    else
        ReleaseTarget(*actor); // an arrow is still in flight
}

void GamePlayer::NotifyChangePKMode() { CharacterEvents::Instance().OnChangePkMode(); }
}
