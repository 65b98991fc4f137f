#include "world/Fireflies.h"
#include "drawing/Camera.h"
#include "drawing/World.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"
#include <bit>
#include <glm/common.hpp>

namespace GameMain
{
namespace
{
// The fireflies fill a square in front of the camera. One that leaves it enters on the other side, dark at first.
constexpr float AreaSize = 26, DarkEdge = 4; // units
constexpr int Count = 56;

// Returns a number from 0 to 1 that is always the same for a firefly, but looks random. The constants are those that
// shaders usually take for this.
float GetFraction(int firefly, int property)
{
    return float(glm::fract(std::sin(firefly * 12.9898 + property * 78.233) * 43758.5453));
}

struct Firefly
{
    glm::vec2 position; // x and z in the scene
    float height;       // above the ground
    float brightness;   // 0 to 1
};

Firefly GetFirefly(int index, glm::vec2 areaCorner, double time)
{
    constexpr float FlightRadius = 2.2f, MinHeight = 0.45f, HeightChange = 0.5f; // units
    const double speed = 0.35 + 0.2 * double(GetFraction(index, 1));             // radians per second
    // The factors of `index` below only keep the fireflies from moving and blinking together.
    const double angle = time * speed + index * 2.4;
    const glm::vec2 home = glm::vec2(GetFraction(index, 2), GetFraction(index, 3)) * AreaSize;
    const glm::vec2 flight(std::sin(angle), std::sin(angle * 1.7 + index));
    const glm::vec2 inArea = glm::fract((home + flight * FlightRadius - areaCorner) / AreaSize) * AreaSize;

    const float toEdge = std::min({inArea.x, inArea.y, AreaSize - inArea.x, AreaSize - inArea.y, DarkEdge});
    const float blinking = 0.5f + 0.5f * float(std::sin(time * 1.9 + index * 2.7));
    return {.position = areaCorner + inArea,
            .height = MinHeight + HeightChange * float(1 + std::sin(time * 1.3 + index * 1.9)),
            .brightness = toEdge / DarkEdge * blinking};
}
}

void Fireflies::LateUpdate(float)
{
    constexpr float Size = 0.13f;            // units
    constexpr uint32_t FacesCamera = 1 << 1; // a flag of the particle shader
    constexpr glm::vec3 Tint(0.85f, 1, 0.4f);
    static const auto material = std::make_shared<const Material>(
        Material{.name = "Firefly", .blend = Material::Blend::Additive, .shader = MaterialShader::Particle});
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !World::Light.IsDark() || !MapManager::Instantiated() || !MapManager::Instance().IsMapReady())
        return;
    const MapManager& map = MapManager::Instance();
    const glm::vec3 center = camera->Host()->Position() + camera->Host()->Forward() * (AreaSize * 0.45f);
    const glm::vec2 areaCorner = glm::vec2(center.x, center.z) - AreaSize / 2;
    _instances.clear();
    for (int i = 0; i < Count; ++i)
    {
        const Firefly firefly = GetFirefly(i, areaCorner, Clock::Time());
        const glm::vec2 position = firefly.position;
        const float ground = map.GetTerrainHeight(position.x, position.y);
        const bool isOverWater = map.GetWaterHeight(position.x, position.y).value_or(ground) > ground;
        if (isOverWater) continue;
        InstancedDraw::Instance& instance = _instances.emplace_back();
        instance.rows[0].w = position.x;
        instance.rows[1].w = ground + firefly.height;
        instance.rows[2].w = position.y;
        instance.values[0] = {Tint, firefly.brightness};
        instance.values[1] = {Size, Size, std::bit_cast<float>(FacesCamera), 0};
    }
    InstancedDraw{.mesh = InstancedDraw::Quad(), .material = material, .instances = _instances, .onlyFor = camera.Get()}
        .Draw();
}
}
