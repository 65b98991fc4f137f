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
    return _flyInstances.emplace_back(++_counter, fly, startPosition, std::move(target), canAttack);
}

void FlyManager::CreateIndexedFly(EnumFlyIndex index, IActor& startActor, IActor& endActor)
{
    auto* object = dynamic_cast<IFlyTargetableObject*>(&endActor);
    Launch(index, startActor, 1,
           object ? std::make_shared<FlyTarget>(*object)
                  : std::make_shared<FlyTarget>(endActor.GetTransform().Position()));
}

void FlyManager::CreateIndexedFly(EnumFlyIndex index, IActor& startActor, glm::vec3 end)
{
    Launch(index, startActor, 0, std::make_shared<FlyTarget>(end));
}

void FlyManager::Launch(EnumFlyIndex index, IActor& startActor, float height, std::shared_ptr<FlyTarget> target)
{
    const auto known = _indexedFlyData.find(index);
    if (known == _indexedFlyData.end()) return;
    const glm::vec3 from = startActor.GetTransform().Position() + glm::vec3(0, height, 0);
    const FlyEffect& fly = known->second.asset->FlyData;
    if (known->second.type == INDEX_FLY_TYPE_FIRE_CRACKER)
    {
        constexpr float Away = 5, Spread = 30; // units, degrees to each side
        static std::minstd_rand random;
        const float angle = glm::radians(std::uniform_real_distribution(-Spread, Spread)(random) +
                                         std::fmod(startActor.GetRotation() - 90 + 360, 360.0f));
        const glm::vec3 goal = from + glm::vec3(Away * std::cos(angle), Away, Away * std::sin(angle));
        CreateFlyingInstanceFlyTarget(fly, from + glm::vec3(0, 0.2f, 0), std::make_shared<FlyTarget>(goal), false);
        return;
    }
    const float higher = known->second.type == INDEX_FLY_TYPE_AUTO_FIRE ? 1 : 0;
    const Ref<FlyingInstance> flying =
        CreateFlyingInstanceFlyTarget(fly, from + glm::vec3(0, higher, 0), std::move(target), false);
    if (flying) flying->SetOwner(startActor.GetVID()); // so that players always hear their own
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
    const float half = Clock::FixedDelta() / 2;
    for (auto fly = _flyInstances.begin(); fly != _flyInstances.end();)
        fly = fly->OnUpdate(time, half) && fly->OnUpdate(time + double(half), half) ? std::next(fly)
                                                                                    : _flyInstances.erase(fly);
}

void FlyManager::LateUpdate(float)
{
    if (!_flyInstances.empty() && !_trailMaterial)
        _trailMaterial = Assets::LoadNow<Material>("GamePlay/Fly/Trail.material");
    for (const FlyingInstance& fly : _flyInstances)
        fly.DrawTrails(_trailMaterial.Share());
}

void FlyManager::Clear() { _flyInstances.clear(); }
}
