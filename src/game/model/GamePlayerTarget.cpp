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

namespace GameMain
{
void GamePlayer::SetTarget(uint32_t vid, bool forceChange)
{
    const auto actor = GetMainActor(), chosen = FindActor(vid);
    const bool isMate = actor && chosen && chosen->IsPC() && !chosen->IsMain() && !actor->IsAttackable(*chosen);
    if (!actor || !(isMate || actor->CanChangeTarget())) return;
    const double now = ElapsedTimer::GetTime();
    if (vid == _targetVID && vid != actor->GetVID())
    {
        _targetEndTime = now + 1;
        return;
    }
    if (vid != _targetVID)
    {
        if (!forceChange && now < _targetEndTime) return;
        _targetEndTime = now + (forceChange ? 2 : 1);
    }
    if (const auto old = FindActor(_targetVID)) old->OnUntargeted();

    const auto target = vid == _targetVID ? Ref<IGameEntity>() : chosen;
    if (!target) return ReleaseTarget(*actor);
    if (!actor->IsTargetableInstance(*target)) return;
    _targetVID = vid;
    if (actor->CanChangeTarget())
        AimAt(*actor, *target);
    else
        target->OnTargeted(); // the arrow in flight keeps its target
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
    if (const auto old = FindActor(_targetVID)) old->OnUntargeted();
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
        _isSmtMov = true; // not SetTouchState(), which would use the character that was picked before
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
        constexpr double Patience = 0.7;               // seconds
        _awaitsWeaponUntil = Clock::Time() + Patience; // the player may just be equipping a weapon
        return actor ? actor->ChatMessage(TR::LocalizeGame("HUNT_WITH_PICKAXE")) : void();
    }
    const uint32_t vid = mine->GetVID();
    _isSmtMov = true;
    OnDoubleClickActor(*actor, vid, isAuto);
    SetTarget(vid, true);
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
    NotifyCharacterUpdate(vid);
}

void GamePlayer::NotifyCharacterUpdate(uint32_t vid)
{
    const auto actor = GetMainActor(), target = FindActor(vid);
    if (vid != _targetVID || !actor || !target) return;
    if (actor->IsTargetableInstance(*target)) return TargetEvents::Instance().RefreshTargetBoardByVID(vid);
    target->OnUntargeted();
    ReleaseTarget(*actor); // even during a shot
    if (_autoAttackTargetVID == vid) ClearAutoAttackTargetActorID();
    if (_reserved.VID == vid) ClearReservedAction();
    TargetEvents::Instance().CloseTargetBoard();
}

void GamePlayer::NotifyCharacterDead(uint32_t vid)
{
    if (vid == _targetVID) SetTarget(0, true);
}

void GamePlayer::NotifyChangePKMode() { CharacterEvents::Instance().OnChangePkMode(); }
}
