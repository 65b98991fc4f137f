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
constexpr glm::vec3 BoxSize(26, 14, 26); // units, mostly ahead of the camera; flakes that leave it come back opposite
constexpr float Near = 4;                // units; nearer flakes look smaller, because the shader shrinks them, too
constexpr uint32_t FacesCamera = 1 << 1; // flag of a particle, see EffectShaders.h
}

void Snowfall::Activated()
{
    std::mt19937 generator(5);
    const auto random = [&](float low, float high) { return low + (high - low) * float(generator()) / 4294967296.0f; };
    _flakes.resize(FlakeCount);
    for (Flake& flake : _flakes)
        flake = {.start = BoxSize * glm::vec3(random(0, 1), random(0, 1), random(0, 1)),
                 .speed = random(0.9f, 1.7f),
                 .size = random(0.03f, 0.08f)};
}

void Snowfall::LateUpdate(float)
{
    static const auto material = std::make_shared<const Material>(
        Material{.name = "Snow", .blend = Material::Blend::Transparent, .shader = MaterialShader::Particle});
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    const double time = Clock::Time();
    const glm::vec3 eye = camera->Host()->Position();
    const glm::vec3 low = eye + camera->Host()->Forward() * (BoxSize.x * 0.4f) - BoxSize / 2.0f; // corner of the box
    _instances.resize(_flakes.size());
    for (size_t i = 0; i < _flakes.size(); ++i)
    {
        const Flake& flake = _flakes[i];
        const float phase = float(i) * 1.7f; // flakes don't sway in step
        const double fall = std::fmod(time * flake.speed, double(BoxSize.y));
        const glm::vec3 movement(std::sin(time * 0.7 + phase) * 0.5, -fall, std::cos(time * 0.5 + phase) * 0.5);
        const glm::vec3 inBox = flake.start + movement - low;
        const glm::vec3 position = low + inBox - glm::floor(inBox / BoxSize) * BoxSize;
        const float size = flake.size * std::min(1.0f, glm::distance(position, eye) / Near);
        InstancedDraw::Instance& instance = _instances[i]; // EffectShaders.h explains the values
        for (int axis = 0; axis < 3; ++axis)
            instance.rows[axis].w = position[axis];
        instance.values[0] = {1, 1, 1, 0.85f};
        instance.values[1] = {size, size, std::bit_cast<float>(FacesCamera), 0};
    }
    InstancedDraw{.mesh = InstancedDraw::Quad(), .material = material, .instances = _instances, .onlyFor = camera.Get()}
        .Draw();
}
}
