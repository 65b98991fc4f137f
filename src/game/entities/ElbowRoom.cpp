#include "entities/ElbowRoom.h"
#include "actors/PointInstance.h"
#include "entities/GameEntity.h"

namespace GameMain
{
namespace
{
struct Body
{
    Platform::Transform* drawn;
    std::span<const DynamicSphereInstance> spheres;
    bool stays;        // the player, and who sits on a horse
    glm::vec2 push{0}; // by all whom it touches
    int touched = 0;
    float room = 1e9f; // to the nearest other one
};

glm::vec2 Flat(glm::vec3 place) { return {place.x, place.z}; }

void Part(Body& a, Body& b)
{
    constexpr float Far = 4, Gap = 0.08f, Shoulders = 1.35f; // of the spheres, which are slim
    if (glm::distance(Flat(a.spheres[0].Position), Flat(b.spheres[0].Position)) > Far) return;
    float least = 1e9f;
    glm::vec2 way(0);
    for (const DynamicSphereInstance& one : a.spheres)
        for (const DynamicSphereInstance& other : b.spheres)
        {
            const glm::vec2 apart = Flat(other.Position - one.Position);
            const float far = glm::length(apart), room = far - Shoulders * (one.Radius + other.Radius);
            if (room < least) least = room, way = far > 0.01f ? apart / far : glm::vec2(1, 0);
        }
    a.room = std::min(a.room, least), b.room = std::min(b.room, least);
    if ((least -= Gap) >= 0) return;
    const float share = a.stays || b.stays ? 1 : 0.5f;
    ++a.touched, ++b.touched;
    a.push += way * (least * share), b.push -= way * (least * share);
}
}

void LeaveElbowRoom(std::span<const std::unique_ptr<GameEntity>> all, const IGameEntity& main, float dt)
{
    constexpr float Near = 14, Farthest = 1.2f, Enough = 0.15f, Speed = 25, SpeedBack = 2; // units; shares a second
    static std::vector<Body> bodies;                                                       // a quiet frame allocates nothing
    bodies.clear();
    for (const auto& entity : all)
    {
        const Ref<IActor> actor = entity->GetActor();
        if (!actor || actor->IsDead() || !(actor->IsPC() || actor->IsEnemy() || actor->IsNPC()) || actor->GetBodyPointInstance().GetSpheres().empty()) continue;
        if (glm::distance(actor->GetInternalPosition(), main.GetPixelPosition()) > Near) continue;
        bodies.push_back({&actor->GetLocalTransform(), actor->GetBodyPointInstance().GetSpheres(), entity.get() == &main || actor->IsMountingHorse()});
    }
    for (size_t i = 0; i < bodies.size(); ++i)
        for (size_t k = i + 1; k < bodies.size(); ++k) Part(bodies[i], bodies[k]);
    for (Body& body : bodies)
    {
        if (body.stays)
        {
            body.drawn->SetLocalPosition(glm::vec3(0));
            continue;
        }
        glm::vec2 aside = Flat(body.drawn->LocalPosition()) + body.push * (std::min(Speed * dt, 1.0f) / float(std::max(body.touched, 1)));
        if (body.room > Enough) aside *= 1 - std::min(SpeedBack * dt, 1.0f);
        if (const float far = glm::length(aside); far > Farthest) aside *= Farthest / far;
        body.drawn->SetLocalPosition({aside.x, 0, aside.y});
    }
}
}
