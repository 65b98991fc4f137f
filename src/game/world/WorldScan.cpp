#include "world/WorldScan.h"
#include "assets/Assets.h"
#include "world/MapManager.h"
#include <glm/gtc/constants.hpp>

namespace GameMain
{
namespace
{
constexpr float Seconds = 2.5f, Reach = 80; // units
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
    const float left = 1 - _age / Seconds;
    return Reach * (1 - left * left);
}

void WorldScan::LateUpdate(float dt)
{
    constexpr int Sides = 96;
    constexpr float Width = 3, Above = 0.4f;
    _age += dt;
    if (_age >= Seconds) return Destroy(Host());
    if (!_material) _material = Assets::LoadNow<Material>("GamePlay/Fly/Trail.material");

    const glm::vec3 origin = Host()->Position();
    const float outer = Radius(), inner = std::max(0.0f, outer - Width);
    const uint8_t light = uint8_t(220 * (1 - _age / Seconds));
    _edges.clear();
    for (int i = 0; i <= Sides; ++i)
    {
        const float angle = glm::two_pi<float>() * float(i) / Sides;
        const auto at = [&](float radius) {
            const float x = origin.x + std::cos(angle) * radius, z = origin.z + std::sin(angle) * radius;
            return glm::vec3(x, MapManager::Instance().GetHeight(x, z) + Above, z);
        };
        _edges.push_back({at(inner), at(outer), {Gold.r, Gold.g, Gold.b, 0}, {Gold.r, Gold.g, Gold.b, light}});
    }
    _ribbon.Draw(_edges, _material.Share());
}
}
