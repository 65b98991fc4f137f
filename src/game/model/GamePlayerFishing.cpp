#include "actors/IActor.h"
#include "core/Angles.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "model/GamePlayer.h"
#include "model/events/FishingEvents.h"
#include "runtime/Numbers.h"
#include "session/GameRequests.h"

namespace GameMain
{
void GamePlayer::Fishing()
{
    const auto actor = GetMainActor();
    if (!actor) return;
    if (actor->IsFishing()) return void(GameRequests::Instance().SendFishingPacket(0));
    if (!actor->CanFishing()) return;
    const auto rotation = actor->GetFishingRot();
    if (!rotation) return FishingEvents::Instance().OnFishingWrongPlace();
    // a second request would pull the line in.
    if (MayClick()) GameRequests::Instance().SendFishingPacket(Truncate<int32_t>(ClampDegree(float(*rotation))));
}

bool GamePlayer::CancelFishing()
{
    const auto actor = GetMainActor();
    const double now = ElapsedTimer::GetTime();
    if (!actor || !actor->IsFishing() || now - _lastCancelTime < 0.5) return false;
    _lastCancelTime = now;
    GameRequests::Instance().SendFishingPacket(0);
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

void GamePlayer::AutoFish(const IGameEntity& mainEntity)
{
    const double now = Clock::Time();
    if (now < _nextFishingTime) return;
    _nextFishingTime = now + 1;
    if (mainEntity.CanFishing())
    {
        if (!UseFishBait()) SetAutoPlay(false);
        Fishing();
        if (!mainEntity.GetFishingRot()) SetAutoPlay(false);
        _nextFishingTime = now + 3;
        return;
    }
    const Ref<IActor> actor = mainEntity.GetActor();
    const EnumAnimationName motion = actor ? actor->GetMotionName() : NAME_NONE;
    if (motion != NAME_FISHING_REACT && motion != NAME_FISHING_FAIL) return;
    if (motion == NAME_FISHING_REACT && mainEntity.IsFishing())
        GameRequests::Instance().SendFishingPacket(0); // a fish bites
    _nextFishingTime = now + 3;
}
}
