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
static const Transform* FindMainActor() // null without one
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
    constexpr size_t MaxPending = 200;
    if (!target) return;
    if (!Settings.enableThrottling)
    {
        if (DamageEffectManager::Instantiated())
            DamageEffectManager::Instance().Create(target, damage, miss, critical, self);
        return;
    }
    if (_pendingRequests.size() >= MaxPending) return;
    const Transform* main = FindMainActor();
    const bool isMainActor = main && (self || main == target.Get());
    const float priority = PriorityOf(*target, damage, critical, isMainActor);
    const auto next = std::ranges::upper_bound(_pendingRequests, priority, std::greater(), &DamageRequest::priority);
    _pendingRequests.insert(next, {.target = target,
                                   .damage = damage,
                                   .isMiss = miss,
                                   .isCritical = critical,
                                   .isSelf = self,
                                   .isMainActor = isMainActor,
                                   .position = target->Position(),
                                   .priority = priority});
}

float DamageTextThrottleManager::PriorityOf(const Object& target, int32_t damage, bool critical, bool isMainActor) const
{
    constexpr float Base = 1, MainActor = 10, Critical = 5, LargeDamage = 3, Near = 2;
    float priority = Base;
    if (isMainActor && Settings.prioritizeMainActor) priority += MainActor;
    if (critical && Settings.prioritizeCriticalHits) priority += Critical;
    if (damage >= Settings.largeDamageThreshold && Settings.prioritizeLargeDamage) priority += LargeDamage;
    if (!Camera::Main()) return priority;
    const float distance = DistanceToCamera(target.Position());
    return priority + (distance <= Settings.priorityDistance ? Near : -distance / Settings.maxDisplayDistance);
}

void DamageTextThrottleManager::OnDamageTextDestroyed(Ref<Object> target)
{
    const auto found = _shown.find(target.Id());
    if (found == _shown.end()) return;
    --found->second.count;
    if (found->second.count < 1) _shown.erase(found);
}

// Pending requests may use up the frame's limit. Merged numbers that are due in such a frame are dropped.
void DamageTextThrottleManager::Update(float)
{
    constexpr double MaxMemory = 2; // seconds
    _damageTextsThisFrame = 0;
    for (const DamageRequest& request : _pendingRequests)
    {
        if (IsFrameFull()) break;
        if (!request.isMainActor && IsDropped(request)) continue;
        if (Settings.enableBatching && !request.isMiss)
            AddToBatch(request);
        else
            Show(request.target, request.damage, request.isMiss, request.isCritical, request.isSelf);
    }
    _pendingRequests.clear();
    ShowFinishedBatches();
    std::erase_if(_shown, [](const auto& entry) { return Clock::Time() - entry.second.lastTime > MaxMemory; });
}

bool DamageTextThrottleManager::IsDropped(const DamageRequest& request) const
{
    if (Settings.enableDistanceCulling && DistanceToCamera(request.position) > Settings.maxDisplayDistance) return true;
    const auto shown = _shown.find(request.target.Id());
    if (shown == _shown.end()) return false;
    const bool isTooSoon = Clock::Time() - shown->second.lastTime < double(Settings.minTimeBetweenTexts);
    return isTooSoon || shown->second.count >= Settings.maxDamageTextsPerTarget;
}

void DamageTextThrottleManager::AddToBatch(const DamageRequest& request)
{
    const auto fits = [&](const BatchData& batch) {
        const bool isOpen = Clock::Time() - batch.firstHitTime <= double(Settings.batchingTimeWindow) &&
                            batch.hitCount < Settings.maxBatchSize;
        const glm::vec3 middle = batch.sum / float(batch.hitCount);
        return isOpen && batch.isSelf == request.isSelf &&
               glm::distance(middle, request.position) <= Settings.batchingRadius;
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

void DamageTextThrottleManager::ShowFinishedBatches()
{
    for (size_t i = _activeBatches.size(); i-- > 0;)
    {
        const BatchData batch = _activeBatches[i];
        if (Clock::Time() - batch.firstHitTime < double(Settings.batchingTimeWindow)) continue;
        _activeBatches.erase(_activeBatches.begin() + ptrdiff_t(i));
        if (!IsFrameFull() && batch.primaryTarget)
            Show(batch.primaryTarget, batch.totalDamage, false, batch.hasCritical, batch.isSelf);
    }
}

void DamageTextThrottleManager::Show(Ref<Object> target, int32_t damage, bool miss, bool critical, bool self)
{
    if (!DamageEffectManager::Instantiated()) return;
    DamageEffectManager::Instance().Create(target, damage, miss, critical, self);
    ++_damageTextsThisFrame;
    ShownTexts& shown = _shown[target.Id()];
    shown.lastTime = Clock::Time();
    ++shown.count;
}
}
