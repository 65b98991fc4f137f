#include "core/Timer.h"
#include "entities/IGameEntity.h"
#include "model/GamePlayer.h"
#include "model/events/CharacterEvents.h"
#include "model/events/TargetEvents.h"
#include "session/GameRequests.h"

namespace GameMain
{
void GamePlayer::SetTarget(uint32_t vid, bool forceChange)
{
    const auto actor = GetMainActor();
    if (!actor || !actor->CanChangeTarget()) return;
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

    const auto target = vid == _targetVID ? Ref<IGameEntity>() : FindActor(vid);
    if (!target) return ReleaseTarget(*actor);
    if (!actor->IsTargetableInstance(*target)) return;
    _targetVID = vid;
    target->OnTargeted();
    actor->SetFlyTargetInstance(*target);
    GameRequests::Instance().SendTargetPacket(vid);
}

void GamePlayer::ClearTarget()
{
    const auto actor = GetMainActor();
    if (!IsTarget() || !actor) return;
    if (const auto old = FindActor(_targetVID)) old->OnUntargeted();
    ReleaseTarget(*actor);
}

void GamePlayer::ReleaseTarget(IGameEntity& mainActor)
{
    _targetVID = 0;
    mainActor.ClearFlyTargetInstance();
    GameRequests::Instance().SendTargetPacket(0);
}

void GamePlayer::NotifyCharacterUpdate(uint32_t vid)
{
    const auto actor = GetMainActor(), target = FindActor(vid);
    if (vid != _targetVID || !actor || !target) return;
    if (actor->IsTargetableInstance(*target)) return TargetEvents::Instance().RefreshTargetBoardByVID(vid);
    SetTarget(0, true);
    TargetEvents::Instance().CloseTargetBoard();
}

void GamePlayer::NotifyCharacterDead(uint32_t vid)
{
    if (vid == _targetVID) SetTarget(0, true);
}

void GamePlayer::NotifyChangePKMode() { CharacterEvents::Instance().OnChangePkMode(); }
}
