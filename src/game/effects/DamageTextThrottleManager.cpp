#include "effects/DamageTextThrottleManager.h"
#include "actors/IActor.h"
#include "drawing/Camera.h"
#include "effects/DamageEffectManager.h"
#include "entities/IGameEntity.h"
#include "model/GamePlayer.h"
#include "runtime/Clock.h"
#include <glm/geometric.hpp>

namespace GameMain
{
static const Transform* MainActor()
{
    const Ref<IGameEntity> main =
        GamePlayer::Instantiated() ? GamePlayer::Instance().GetMainActor() : Ref<IGameEntity>();
    const Ref<IActor> actor = main ? main->GetActor() : Ref<IActor>();
    return actor ? &actor->GetTransform() : nullptr;
}

static float DistanceToCamera(glm::vec3 position)
{
    const Ref<Camera> camera = Camera::Main();
    return camera ? glm::length(position - camera->Host()->Position()) : 0;
}

void DamageTextThrottleManager::RequestDamageText(Ref<Object> target, int32_t damage, bool miss, bool critical,
                                                  bool self)
{
    constexpr size_t MostWaiting = 200;
    if (!target) return;
    if (!Settings.enableThrottling)
    {
        if (DamageEffectManager::Instantiated())
            DamageEffectManager::Instance().Create(target, damage, miss, critical, self);
        return;
    }
    if (_pendingRequests.size() >= MostWaiting) return;
    const Transform* main = MainActor();
    const bool isMainActor = main && (self || main == target.Get());
    float priority = isMainActor && Settings.prioritizeMainActor ? 11 : 1;
    if (critical && Settings.prioritizeCriticalHits) priority += 5;
    if (damage >= Settings.largeDamageThreshold && Settings.prioritizeLargeDamage) priority += 3;
    if (Camera::Main())
    {
        const float distance = DistanceToCamera(target->Position());
        priority += distance <= Settings.priorityDistance ? 2 : -distance / Settings.maxDisplayDistance;
    }
    const auto place = std::ranges::upper_bound(_pendingRequests, priority, std::greater(), &DamageRequest::priority);
    _pendingRequests.insert(place, {target, damage, miss, critical, self, isMainActor, target->Position(), priority});
}

void DamageTextThrottleManager::OnDamageTextDestroyed(Ref<Object> target)
{
    if (const auto found = _shown.find(target.Id()); found != _shown.end() && --found->second.count < 1)
        _shown.erase(found);
}

// Pending requests may use up the frame's limit before merged ones are shown.
void DamageTextThrottleManager::Update(float)
{
    constexpr double Forgotten = 2; // seconds
    _damageTextsThisFrame = 0;
    for (const DamageRequest& request : _pendingRequests)
    {
        if (IsFull()) break;
        if (!request.isMainActor && IsDropped(request)) continue;
        if (Settings.enableBatching && !request.isMiss)
            Merge(request);
        else
            Show(request.target, request.damage, request.isMiss, request.isCritical, request.isSelf);
    }
    _pendingRequests.clear();
    CloseBatches();
    std::erase_if(_shown, [](const auto& one) { return Clock::Time() - one.second.time > Forgotten; });
}

bool DamageTextThrottleManager::IsDropped(const DamageRequest& request) const
{
    if (Settings.enableDistanceCulling && DistanceToCamera(request.position) > Settings.maxDisplayDistance) return true;
    const auto before = _shown.find(request.target.Id());
    return before != _shown.end() && (Clock::Time() - before->second.time < double(Settings.minTimeBetweenTexts) ||
                                      before->second.count >= Settings.maxDamageTextsPerTarget);
}

void DamageTextThrottleManager::Merge(const DamageRequest& request)
{
    const auto fits = [&](const BatchData& batch) {
        return Clock::Time() - batch.firstHitTime <= double(Settings.batchingTimeWindow) &&
               batch.isSelf == request.isSelf && batch.hitCount < Settings.maxBatchSize &&
               glm::length(batch.sum / float(batch.hitCount) - request.position) <= Settings.batchingRadius;
    };
    auto batch = std::ranges::find_if(_activeBatches, fits);
    if (batch == _activeBatches.end())
    {
        _activeBatches.push_back(
            {.primaryTarget = request.target, .isSelf = request.isSelf, .firstHitTime = Clock::Time()});
        batch = _activeBatches.end() - 1;
    }
    batch->sum += request.position;
    batch->totalDamage += request.damage;
    ++batch->hitCount;
    batch->hasCritical |= request.isCritical;
}

void DamageTextThrottleManager::CloseBatches()
{
    for (size_t i = _activeBatches.size(); i-- > 0;)
    {
        const BatchData batch = _activeBatches[i];
        if (Clock::Time() - batch.firstHitTime < double(Settings.batchingTimeWindow)) continue;
        _activeBatches.erase(_activeBatches.begin() + ptrdiff_t(i));
        if (!IsFull() && batch.primaryTarget)
            Show(batch.primaryTarget, batch.totalDamage, false, batch.hasCritical, batch.isSelf);
    }
}

void DamageTextThrottleManager::Show(Ref<Object> target, int32_t damage, bool miss, bool critical, bool self)
{
    if (!DamageEffectManager::Instantiated()) return;
    DamageEffectManager::Instance().Create(target, damage, miss, critical, self);
    ++_damageTextsThisFrame;
    Shown& shown = _shown[target.Id()];
    shown.time = Clock::Time();
    ++shown.count;
}
}
