#include "land/Snowfall.h"
#include "drawing/Camera.h"
#include <glm/common.hpp>

namespace Platform
{
namespace
{
constexpr glm::vec3 Room{30, 15, 30}; // that always has the same flakes; they wrap around in it

float Share(uint32_t i) // 0 to 1, in no order
{
    i = (i ^ 61) * 0x9E3779B1u, i ^= i >> 15, i *= 0x85EBCA77u, i ^= i >> 13;
    return float(i >> 8) / float(1 << 24);
}
}

void Snowfall::Created()
{
    std::vector<MeshVertex> vertices;
    for (int i = 0; i < 6; ++i)
        vertices.push_back({glm::vec3(std::cos(float(i) * 1.047f), std::sin(float(i) * 1.047f), i & 1 ? 0.5f : -0.5f) * 0.028f, {0, 127, 0, 0}});
    _crowd = Host()->Add<Crowd>();
    _crowd->Mesh = std::make_shared<Mesh>("Flake", std::move(vertices), std::vector<uint32_t>{0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5});
    _crowd->Material = std::make_shared<Material>(Material{.name = "Snow", .colour = Colour::Hex(0xEEF3FA), .glows = true, .bothSides = true});
    _flakes.resize(Flakes);
}

void Snowfall::LateUpdate(float dt)
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    _time += dt;
    const glm::vec3 eye = camera->Host()->Position(), low = eye - Room / 2.0f;
    for (uint32_t i = 0; i < Flakes; ++i)
    {
        const float own = Share(i + 7), size = 0.5f + own;
        const glm::vec3 from(Share(i * 3 + 1) * Room.x + std::sin(float(_time) * 0.7f + own * 40) * 0.6f,
                             Share(i * 3 + 2) * Room.y - float(std::fmod(_time * double(1.1f + own), double(Room.y))), Share(i * 3 + 3) * Room.z);
        const glm::vec3 at = low + glm::mod(from - low, Room);
        _flakes[i] = {{{size, 0, 0, at.x}, {0, size, 0, at.y}, {0, 0, size, at.z}}};
    }
    _crowd->Instances.assign({_flakes});
}
}
