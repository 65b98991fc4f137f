#include "actors/WeaponTrace.h"
#include "actors/Actor.h"
#include <glm/geometric.hpp>

namespace GameMain
{
void WeaponTraceComponent::SetInstance(Ref<Actor> actor, EnumPart part)
{
    _actor = actor;
    _part = part;
    glm::vec3 tip(0); // the corner that is farthest from the grip
    for (const Ref<MeshView>& view : Host()->AllInChildren<MeshView>(true))
        for (const MeshVertex& corner : view->Mesh->Vertices())
            if (const glm::vec3 at = Host()->PointToLocal(view->Host()->PointToWorld(corner.position));
                glm::length(at) > glm::length(tip))
                tip = at;

    _trail = Host()->Add<Trail>();
    _trail->Tint = Colour(240, 246, 255, 160); // steel
    _trail2 = Host()->Add<Trail>();
    _trail2->Shimmers = true;
    _trail2->Tint = Colour(191, 216, 255, 60);
    for (const Ref<Trail>& trail : {_trail, _trail2})
    {
        trail->From = tip * 0.7f;
        trail->To = tip;
        trail->Seconds = LifeTime;
        trail->IsDrawn = false;
    }
}

void WeaponTraceComponent::SetDrawn(bool isDrawn)
{
    for (const Ref<Trail>& trail : {_trail, _trail2})
        if (trail) trail->IsDrawn = isDrawn;
}

void WeaponTraceComponent::Destroyed()
{
    for (const Ref<Trail>& trail : {_trail, _trail2})
        if (trail) Destroy(trail);
}

void WeaponTrace::Process(const glm::mat4& /*bone*/, const glm::mat4& weapon, glm::vec3 position, float /*rotation*/,
                          float length)
{
    constexpr float Ground = 0.0001f; // units; a weapon that hasn't appeared yet lies below
    const auto elapsed = float(Clock::Time() - std::exchange(_lastUpdate, Clock::Time()));
    for (auto* points : {&_shortTimePointList, &_longTimePointList})
    {
        for (TimePosition& point : *points)
            point.time += elapsed;
        std::erase_if(*points, [](const TimePosition& point) { return point.time > WeaponTraceComponent::LifeTime; });
    }
    if (!_isPlaying || position.y < Ground) return;
    _shortTimePointList.push_back({0, position});
    _longTimePointList.push_back({0, position + glm::normalize(glm::vec3(weapon[1])) * length});
}

void WeaponTrace::Update()
{
    static const auto plain = std::make_shared<const Material>(
        Material{.name = "WeaponTrace", .blend = Material::Blend::Light, .shader = MaterialShader::Ribbon});
    _edges.clear();
    for (size_t i = 0; i < _longTimePointList.size(); ++i)
    {
        const Colour faded(255, 233, 196,
                           uint8_t(176 * (1 - _longTimePointList[i].time / WeaponTraceComponent::LifeTime)));
        _edges.push_back({_shortTimePointList[i].position, _longTimePointList[i].position, faded, faded});
    }
    _ribbon.Draw(_edges, _material ? _material : plain);
}
}
