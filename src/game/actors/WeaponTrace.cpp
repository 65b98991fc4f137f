#include "actors/WeaponTrace.h"
#include "drawing/MeshView.h"
#include <glm/geometric.hpp>

namespace GameMain
{
static glm::vec3 FindTip(const Object& weapon) // the vertex that is farthest from the grip
{
    glm::vec3 tip(0);
    for (const Ref<MeshView>& view : weapon.AllInChildren<MeshView>(true))
        for (const MeshVertex& vertex : view->Mesh->Vertices())
        {
            const glm::vec3 position = weapon.PointToLocal(view->Host()->PointToWorld(vertex.position));
            if (glm::length(position) > glm::length(tip)) tip = position;
        }
    return tip;
}

void WeaponTraceComponent::Created()
{
    constexpr float TrailStart = 0.7f; // share of the weapon's length; the trail reaches from there to the tip
    const glm::vec3 tip = FindTip(*Host());
    _trail = Host()->Add<Trail>();
    _trail->Tint = Colour(240, 246, 255, 160); // steel
    _shimmer = Host()->Add<Trail>();
    _shimmer->Shimmers = true;
    _shimmer->Tint = Colour(191, 216, 255, 60);
    for (const Ref<Trail>& trail : {_trail, _shimmer})
    {
        trail->From = tip * TrailStart;
        trail->To = tip;
        trail->Seconds = LifeTime;
        trail->IsDrawn = false;
    }
}

void WeaponTraceComponent::SetDrawn(bool isDrawn)
{
    for (const Ref<Trail>& trail : {_trail, _shimmer})
        if (trail) trail->IsDrawn = isDrawn;
}

void WeaponTraceComponent::Destroyed()
{
    for (const Ref<Trail>& trail : {_trail, _shimmer})
        if (trail) Destroy(trail);
}

void WeaponTrace::Process(const glm::mat4& /*bone*/, const glm::mat4& weapon, glm::vec3 position, float /*rotation*/,
                          float length)
{
    constexpr float MinHeight = 0.0001f; // weapons that haven't appeared yet aren't above the ground
    const auto elapsed = float(Clock::Time() - _lastUpdate);
    _lastUpdate = Clock::Time();
    for (std::vector<TimePosition>* path : {&_gripPath, &_tipPath})
    {
        for (TimePosition& point : *path)
            point.time += elapsed;
        std::erase_if(*path, [](const TimePosition& point) { return point.time > WeaponTraceComponent::LifeTime; });
    }
    if (!_isPlaying || position.y < MinHeight) return;
    _gripPath.push_back({0, position});
    _tipPath.push_back({0, position + glm::normalize(glm::vec3(weapon[1])) * length});
}

void WeaponTrace::Update()
{
    static const auto plainMaterial = std::make_shared<const Material>(
        Material{.name = "WeaponTrace", .blend = Material::Blend::Additive, .shader = MaterialShader::Ribbon});
    _edges.clear();
    constexpr float MaxOpacity = 176; // of 255
    for (size_t i = 0; i < _tipPath.size(); ++i)
    {
        const float remainingLife = 1 - _tipPath[i].time / WeaponTraceComponent::LifeTime;
        const Colour faded(255, 233, 196, uint8_t(MaxOpacity * remainingLife));
        _edges.push_back({_gripPath[i].position, _tipPath[i].position, faded, faded});
    }
    _ribbon.Draw(_edges, _material ? _material : plainMaterial);
}
}
