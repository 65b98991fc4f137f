#include "world/WorldScan.h"
#include "assets/Assets.h"
#include "world/MapManager.h"
#include <glm/gtc/constants.hpp>

namespace GameMain
{
namespace
{
constexpr float Duration = 2.5f; // seconds
constexpr float MaxRadius = 80;  // units
constexpr Colour Gold{255, 214, 120};
}

Ref<WorldScan> WorldScan::Start(glm::vec3 origin)
{
    const Ref<Object> host = Object::Create("WorldScan");
    host->SetPosition(origin);
    return host->Add<WorldScan>();
}

float WorldScan::Radius() const // slows down towards its end
{
    const float remaining = 1 - _age / Duration;
    return MaxRadius * (1 - remaining * remaining);
}

void WorldScan::LateUpdate(float elapsed)
{
    constexpr int SegmentCount = 96;
    constexpr float Width = 3, HeightAboveGround = 0.4f; // units
    constexpr float MaxOpacity = 220;                    // of 255
    _age += elapsed;
    if (_age >= Duration) return Destroy(Host());
    if (!_material) _material = Assets::LoadNow<Material>("GamePlay/Fly/Trail.material");

    const glm::vec3 origin = Host()->Position();
    const float outer = Radius(), inner = std::max(0.0f, outer - Width);
    const Colour outerColour(Gold.r, Gold.g, Gold.b, uint8_t(MaxOpacity * (1 - _age / Duration)));
    const Colour innerColour(Gold.r, Gold.g, Gold.b, 0);
    _edges.clear();
    for (int i = 0; i <= SegmentCount; ++i)
    {
        const float angle = glm::two_pi<float>() * float(i) / SegmentCount;
        const auto pointAt = [&](float radius) {
            const float x = origin.x + std::cos(angle) * radius, z = origin.z + std::sin(angle) * radius;
            return glm::vec3(x, MapManager::Instance().GetHeight(x, z) + HeightAboveGround, z);
        };
        _edges.push_back({pointAt(inner), pointAt(outer), innerColour, outerColour});
    }
    _ribbon.Draw(_edges, _material.Share());
}
}
