#include "effects/FlyManager.h"
#include "actors/IActor.h"
#include "assets/Assets.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"
#include <glm/trigonometric.hpp>
#include <random>

namespace GameMain
{
Ref<FlyingInstance> FlyManager::CreateFlyingInstanceFlyTarget(const FlyEffect& fly, glm::vec3 startPosition,
                                                              std::shared_ptr<FlyTarget> target, bool canAttack)
{
    return _flyInstances.emplace_back(++_lastId, fly, startPosition, std::move(target), canAttack);
}

void FlyManager::CreateIndexedFly(EnumFlyIndex index, IActor& startActor, IActor& endActor)
{
    constexpr float Height = 1; // above the ground
    auto* object = dynamic_cast<IFlyTargetableObject*>(&endActor);
    auto target =
        object ? std::make_shared<FlyTarget>(*object) : std::make_shared<FlyTarget>(endActor.GetTransform().Position());
    Launch(index, startActor, Height, std::move(target));
}

void FlyManager::CreateIndexedFly(EnumFlyIndex index, IActor& startActor, glm::vec3 end)
{
    constexpr float Height = 0;
    Launch(index, startActor, Height, std::make_shared<FlyTarget>(end));
}

// Returns a point above and beside the actor. Its direction varies with the actor's rotation, and at random.
static glm::vec3 FireworkGoal(glm::vec3 start, float actorRotation)
{
    constexpr float Distance = 5, MaxSideAngle = 30; // units, degrees
    static std::minstd_rand random;
    const float sideAngle = std::uniform_real_distribution(-MaxSideAngle, MaxSideAngle)(random);
    const float angle = glm::radians(sideAngle + std::fmod(actorRotation - 90 + 360, 360.0f));
    return start + glm::vec3(Distance * std::cos(angle), Distance, Distance * std::sin(angle));
}

void FlyManager::Launch(EnumFlyIndex index, IActor& startActor, float height, std::shared_ptr<FlyTarget> target)
{
    constexpr bool CanAttack = false; // they only show what the server has done
    const auto registered = _indexedFlyData.find(index);
    if (registered == _indexedFlyData.end()) return;
    const auto& [type, asset] = registered->second;
    glm::vec3 start = startActor.GetTransform().Position() + glm::vec3(0, height, 0);
    if (type == INDEX_FLY_TYPE_FIRE_CRACKER)
    {
        const glm::vec3 goal = FireworkGoal(start, startActor.GetRotation());
        start.y += 0.2f;
        CreateFlyingInstanceFlyTarget(asset->FlyData, start, std::make_shared<FlyTarget>(goal), CanAttack);
        return;
    }
    if (type == INDEX_FLY_TYPE_AUTO_FIRE) start.y += 1;
    const Ref<FlyingInstance> projectile =
        CreateFlyingInstanceFlyTarget(asset->FlyData, start, std::move(target), CanAttack);
    if (projectile) projectile->SetOwner(startActor.GetVID()); // so that players always hear their own
}

void FlyManager::RegisterIndexedFlyData(EnumFlyIndex index, EnumIndexFlyType flyType, const std::string& fileName)
{
    if (auto asset = Assets::LoadNow<FlyAsset>(fileName))
        _indexedFlyData.try_emplace(index, IndexedFlyData{flyType, std::move(asset)});
}

Task<> FlyManager::RegisterIndexedFlyDataAsync(EnumFlyIndex index, EnumIndexFlyType flyType, std::string fileName)
{
    if (auto asset = co_await Assets::Load<FlyAsset>(fileName))
        _indexedFlyData.try_emplace(index, IndexedFlyData{flyType, std::move(asset)});
}

void FlyManager::FixedUpdate()
{
    if (!MapManager::Instantiated() || !MapManager::Instance().IsMapReady()) return;
    const double time = Clock::Time();
    const float halfStep = Clock::FixedDelta() / 2; // each step detects hits once, so short steps are more exact
    for (auto projectile = _flyInstances.begin(); projectile != _flyInstances.end();)
    {
        const bool isAlive =
            projectile->OnUpdate(time, halfStep) && projectile->OnUpdate(time + double(halfStep), halfStep);
        projectile = isAlive ? std::next(projectile) : _flyInstances.erase(projectile);
    }
}

void FlyManager::LateUpdate(float)
{
    if (!_flyInstances.empty() && !_trailMaterial)
        _trailMaterial = Assets::LoadNow<Material>("GamePlay/Fly/Trail.material");
    for (const FlyingInstance& projectile : _flyInstances)
        projectile.DrawTrails(_trailMaterial.Share());
}

void FlyManager::Clear() { _flyInstances.clear(); }
}
