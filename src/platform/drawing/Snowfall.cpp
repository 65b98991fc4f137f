#include "drawing/Snowfall.h"
#include "drawing/Camera.h"
#include "runtime/Clock.h"
#include <bit>
#include <cmath>
#include <glm/geometric.hpp>
#include <random>

namespace Platform
{
namespace
{
constexpr glm::vec3 Room(26, 14, 26); // units around the camera; a flake that leaves it comes in on the other side
constexpr float Near = 4;             // units; a flake nearer than that doesn't look larger
constexpr uint32_t FacesUs = 1 << 1;
}

void Snowfall::Activated()
{
    std::mt19937 dice(5);
    const auto roll = [&](float low, float high) { return low + (high - low) * float(dice()) / 4294967296.0f; };
    _flakes.resize(Flakes);
    for (Flake& flake : _flakes)
        flake = {Room * glm::vec3(roll(0, 1), roll(0, 1), roll(0, 1)), roll(0.9f, 1.7f), roll(0.03f, 0.08f)};
}

void Snowfall::LateUpdate(float)
{
    static const auto soft = std::make_shared<const Material>(
        Material{.name = "Snow", .blend = Material::Blend::Transparent, .shader = MaterialShader::Particle});
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    const double time = Clock::Time();
    const glm::vec3 eye = camera->Host()->Position(),
                    corner = eye + camera->Host()->Forward() * (Room.x * 0.4f) - Room / 2.0f;
    _instances.resize(_flakes.size());
    for (size_t i = 0; i < _flakes.size(); ++i)
    {
        const Flake& flake = _flakes[i];
        const float sway = float(i) * 1.7f;
        glm::vec3 at =
            flake.start + glm::vec3(std::sin(time * 0.7 + sway) * 0.5, -std::fmod(time * flake.speed, double(Room.y)),
                                    std::cos(time * 0.5 + sway) * 0.5);
        at -= corner;
        at = corner + at - glm::floor(at / Room) * Room;
        const float size = flake.size * std::min(1.0f, glm::distance(at, eye) / Near);
        InstancedDraw::Instance& one = _instances[i];
        for (int axis = 0; axis < 3; ++axis)
            one.rows[axis].w = at[axis];
        one.values[0] = {1, 1, 1, 0.85f};
        one.values[1] = {size, size, std::bit_cast<float>(FacesUs), 0};
    }
    InstancedDraw{.mesh = InstancedDraw::Quad(), .material = soft, .instances = _instances, .onlyFor = camera.Get()}
        .Draw();
}
}
