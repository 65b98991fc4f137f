#include "actors/WeaponTrace.h"
#include "actors/Actor.h"
#include <algorithm>

namespace GameMain
{
void WeaponTrace::Process(glm::vec3 grip, glm::vec3 tip, float dt, bool isPlaying)
{
    for (TimePosition& point : _points) point.time += dt;
    while (!_points.empty() && _points.front().time > LifeTime) _points.pop_front();
    if (isPlaying) _points.push_back({0, grip, tip});
}

Asset<Mesh> WeaponTrace::Draw() const
{
    if (_points.size() < 2) return {};
    std::vector<MeshVertex> corners;
    for (const TimePosition& point : _points)
    {
        const auto bright = uint8_t(255 * std::clamp(1 - point.time / LifeTime, 0.0f, 1.0f));
        corners.push_back({point.grip, {0, 127, 0, 0}, Colour(255, 255, 255, 0)});
        corners.push_back({point.tip, {0, 127, 0, 0}, Colour(255, 255, 255, bright)});
    }
    std::vector<uint32_t> indices;
    for (uint32_t i = 0; i + 2 < corners.size(); i += 2)
        for (const uint32_t corner : {0, 1, 2, 2, 1, 3}) indices.push_back(i + corner);
    return Asset<Mesh>::Make("WeaponTrace", std::move(corners), std::move(indices));
}

void WeaponTraceComponent::SetInstance(Ref<Actor> actor, EnumPart part)
{
    _actor = actor;
    _part = part;
    static const Asset<Material> looks[] = {
        Asset<Material>::Make(
            Material{.name = "Trail", .colour = Colour(255, 233, 196, 176), .blend = Material::Blend::Light, .glows = true, .bothSides = true}),
        Asset<Material>::Make(
            Material{.name = "Shimmer", .colour = Colour(191, 216, 255, 56), .blend = Material::Blend::Clear, .glows = true, .bothSides = true})};
    for (size_t i = 0; i < std::size(looks); ++i)
    {
        _ribbons[i] = Object::Create("WeaponTrace")->Add<MeshView>(); // in the world
        _ribbons[i]->Material = looks[i];
        _ribbons[i]->CastsShadow = false;
    }
    for (const Ref<MeshView>& view : Host()->AllInChildren<MeshView>(true)) // the corner that is farthest from the grip
        for (const MeshVertex& corner : view->Mesh->Vertices())
            if (const glm::vec3 at = Host()->PointToLocal(view->Host()->PointToWorld(corner.position)); glm::length(at) > glm::length(_tip)) _tip = at;
}

void WeaponTraceComponent::LateUpdate(float dt)
{
    _trace.Process(Host()->Position(), Host()->PointToWorld(_tip), dt, _isShown);
    const Asset<Mesh> way = _trace.Draw();
    for (const Ref<MeshView>& ribbon : _ribbons)
        if (ribbon) ribbon->Mesh = way, ribbon->SetEnabled(bool(way));
}

void WeaponTraceComponent::Destroyed()
{
    for (const Ref<MeshView>& ribbon : _ribbons)
        if (ribbon) Destroy(ribbon->Host());
}
}
