#include "world/Fireflies.h"
#include "drawing/Camera.h"
#include "drawing/World.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"
#include <bit>
#include <glm/common.hpp>

namespace GameMain
{
static float Share(int of, int which)
{
    return float(glm::fract(std::sin(of * 12.9898 + which * 78.233) * 43758.5453));
}

void Fireflies::LateUpdate(float)
{
    constexpr int Count = 56;
    constexpr uint32_t FacesUs = 1 << 1;
    // Units; a firefly that leaves the area enters on the other side, dark at first.
    constexpr float Room = 26, Edge = 4;
    constexpr float Stray = 2.2f, Low = 0.45f, High = 0.5f, Size = 0.13f;
    static const auto glowing = std::make_shared<const Material>(
        Material{.name = "Firefly", .blend = Material::Blend::Light, .shader = MaterialShader::Particle});
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !World::Light.IsDusk() || !MapManager::Instantiated() || !MapManager::Instance().IsMapReady())
        return;
    const MapManager& map = MapManager::Instance();
    const double time = Clock::Time();
    const glm::vec3 middle = camera->Host()->Position() + camera->Host()->Forward() * (Room * 0.45f);
    const glm::vec2 corner = glm::vec2(middle.x, middle.z) - Room / 2;
    _instances.clear();
    for (int i = 0; i < Count; ++i)
    {
        const double turn = time * (0.35 + 0.2 * double(Share(i, 1))) + i * 2.4;
        const glm::vec2 home = glm::vec2(Share(i, 2), Share(i, 3)) * Room,
                        away(std::sin(turn), std::sin(turn * 1.7 + i));
        const glm::vec2 inside = glm::fract((home + away * Stray - corner) / Room) * Room, place = corner + inside;
        const float ground = map.GetTerrainHeight(place.x, place.y),
                    high = ground + Low + High * float(1 + std::sin(time * 1.3 + i * 1.9));
        if (map.GetWaterHeight(place.x, place.y).value_or(ground) > ground) continue;
        const float edge = std::min({inside.x, inside.y, Room - inside.x, Room - inside.y, Edge}) / Edge;
        InstancedDraw::Instance& one = _instances.emplace_back();
        one.rows[0].w = place.x;
        one.rows[1].w = high;
        one.rows[2].w = place.y;
        one.values[0] = {0.85f, 1, 0.4f, edge * (0.5f + 0.5f * float(std::sin(time * 1.9 + i * 2.7)))};
        one.values[1] = {Size, Size, std::bit_cast<float>(FacesUs), 0};
    }
    InstancedDraw{.mesh = InstancedDraw::Quad(), .material = glowing, .instances = _instances, .onlyFor = camera.Get()}
        .Draw();
}
}
