#include "actors/IActor.h"
#include "core/Angles.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "model/GamePlayer.h"
#include "model/GamePlayerEventHandler.h"
#include "model/events/FishingEvents.h"
#include "runtime/Numbers.h"
#include "session/GameRequests.h"

namespace GameMain
{
static constexpr int32_t NoDirection = 0; // pulling the line in needs none

void GamePlayer::Fishing()
{
    const auto actor = GetMainActor();
    if (!actor) return;
    if (actor->IsFishing())
    {
        GameRequests::Instance().SendFishingPacket(NoDirection);
        return;
    }
    if (!actor->CanFishing()) return;
    const auto rotation = actor->GetFishingRot();
    if (!rotation) return FishingEvents::Instance().OnFishingWrongPlace();
    if (!TryStartClickCooldown()) return; // a second request would pull the line in
    if (GamePlayerEventHandler::Instantiated()) GamePlayerEventHandler::Instance().ReportRest(0);
    GameRequests::Instance().SendFishingPacket(Truncate<int32_t>(ClampDegree(float(*rotation))));
}

bool GamePlayer::CancelFishing()
{
    constexpr double Interval = 0.5; // seconds
    const auto actor = GetMainActor();
    const double now = ElapsedTimer::GetTime();
    if (!actor || !actor->IsFishing() || now - _lastCancelTime < Interval) return false;
    _lastCancelTime = now;
    GameRequests::Instance().SendFishingPacket(NoDirection);
    return true;
}

bool GamePlayer::UseFishBait()
{
    constexpr uint32_t FirstBait = 27800, LastBait = 27802;
    const auto actor = GetMainActor();
    if (!actor || !actor->IsFishingMode()) return false;
    const auto isBait = [](const GameItemData& item) { return item.Vnum >= FirstBait && item.Vnum <= LastBait; };
    const auto found = std::ranges::find_if(_items, isBait);
    if (found == _items.end()) return false;
    GameRequests::Instance().SendItemUsePacket(int32_t(found - _items.begin()));
    return true;
}

// Casts the line with a new bait, and pulls it in when a fish bites. Ends auto-hunt without bait or water.
void GamePlayer::AutoFish(const IGameEntity& mainEntity)
{
    constexpr double CheckInterval = 1, MotionDuration = 3; // seconds; a cast or a catch takes so long
    const double now = Clock::Time();
    if (now < _nextFishingTime) return;
    _nextFishingTime = now + CheckInterval;
    if (mainEntity.CanFishing())
    {
        if (!UseFishBait()) SetAutoPlay(false); // but casts once more, without bait
        Fishing();
        if (!mainEntity.GetFishingRot()) SetAutoPlay(false);
        _nextFishingTime = now + MotionDuration;
        return;
    }
    const Ref<IActor> actor = mainEntity.GetActor();
    const EnumAnimationName motion = actor ? actor->GetMotionName() : NAME_NONE;
    const bool isBiting = motion == NAME_FISHING_REACT;
    if (!isBiting && motion != NAME_FISHING_FAIL) return;
    if (isBiting && mainEntity.IsFishing()) GameRequests::Instance().SendFishingPacket(NoDirection);
    _nextFishingTime = now + MotionDuration;
}
}
