#pragma once
#include "core/Singleton.h"
#include <map>
#include <vector>

namespace GameMain
{
struct DamageTextSettings
{
    bool enableThrottling = true; // false = each number is shown at once; the other settings don't matter then
    int32_t maxDamageTextsPerFrame = 10;
    bool enableDistanceCulling = true;
    float maxDisplayDistance = 30;                       // from the camera
    float priorityDistance = 15;                         // nearer ones go first
    bool enableBatching = true;                          // hits close to each other become one number, their sum
    float batchingRadius = 2, batchingTimeWindow = 0.1f; // metres, seconds
    int32_t maxBatchSize = 5;
    int32_t maxDamageTextsPerTarget = 3;
    float minTimeBetweenTexts = 0.2f; // seconds, for the same target
    bool prioritizeMainActor = true, prioritizeCriticalHits = true, prioritizeLargeDamage = true;
    int32_t largeDamageThreshold = 100;
};

// Filters the numbers for DamageEffectManager where very many hits come at once: it drops less important ones, and
// merges hits close to each other. The game doesn't use it yet: GameEntity::ProcessDamage() shows one number per frame
// and victim.
class DamageTextThrottleManager final : public SingletonBehaviour<DamageTextThrottleManager>
{
public:
    DamageTextSettings Settings;

    void RequestDamageText(Ref<Object> target, int32_t damage, bool miss, bool critical, bool self);
    void OnDamageTextDestroyed(Ref<Object> target); // one of its numbers has ended, so it may get another
    void Update(float) override;

private:
    struct DamageRequest
    {
        Ref<Object> target;
        int32_t damage;
        bool isMiss, isCritical, isSelf, isMainActor;
        glm::vec3 position;
        float priority;
    };
    struct BatchData
    {
        Ref<Object> primaryTarget;
        glm::vec3 sum{0}; // of the positions
        int32_t totalDamage = 0, hitCount = 0;
        bool hasCritical = false, isSelf = false;
        double firstHitTime = 0;
    };
    struct ShownTexts // of one target
    {
        double lastTime = 0; // when the newest one appeared
        int32_t count = 0;
    };
    float PriorityOf(const Object& target, int32_t damage, bool critical, bool isMainActor) const;
    bool IsFrameFull() const { return _damageTextsThisFrame >= Settings.maxDamageTextsPerFrame; }
    bool IsDropped(const DamageRequest& request) const;
    void AddToBatch(const DamageRequest& request);
    void ShowFinishedBatches();
    void Show(Ref<Object> target, int32_t damage, bool miss, bool critical, bool self);

    std::vector<DamageRequest> _pendingRequests; // the most important first
    std::vector<BatchData> _activeBatches;
    std::map<int32_t, ShownTexts> _shown; // by the target's id
    int32_t _damageTextsThisFrame = 0;
};
}
