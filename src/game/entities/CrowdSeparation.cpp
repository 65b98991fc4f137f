#include "entities/CrowdSeparation.h"
#include "actors/PointInstance.h"
#include "drawing/Camera.h"
#include "entities/GameEntity.h"
#include "world/MapManager.h"

namespace GameMain
{
namespace
{
glm::vec2 Flat(glm::vec3 place) { return {place.x, place.z}; }

constexpr float Enough = 0.15f; // units; a body with this much space around it returns to its own place
// Factors for the slim spheres of bodies. Enemies are wider, but must stay in reach of attacks.
constexpr float People = 1.35f, Foes = 2.6f;

struct Body
{
    glm::vec3 place; // as the server knows it
    Platform::Transform* drawn;
    std::span<const DynamicSphereInstance> spheres;
    bool stays; // the player and riders aren't moved
    bool fights, isFoe;
    glm::vec2 middle = Flat(spheres[0].Position);
    float reach = FindReach(); // from the middle
    glm::vec2 push{0};         // sum for all bodies that it touches
    int touched = 0;
    float room = 1e9f; // units to the nearest other body

    float FindReach() const
    {
        float most = 0;
        for (const DynamicSphereInstance& one : spheres)
            most = std::max(most, glm::distance(Flat(one.Position), middle) + (isFoe ? Foes : People) * one.Radius);
        return most;
    }
};

constexpr float Far = 4; // units; bodies farther apart never touch

void Part(Body& a, Body& b)
{
    constexpr float Gap = 0.08f;
    if (glm::distance(a.middle, b.middle) > std::min(Far, a.reach + b.reach + Enough)) return;
    const float shoulders = a.isFoe && b.isFoe ? Foes : People;
    float least = 1e9f;
    glm::vec2 way(0);
    for (const DynamicSphereInstance& one : a.spheres)
        for (const DynamicSphereInstance& other : b.spheres)
        {
            const glm::vec2 apart = Flat(other.Position - one.Position);
            const float far = glm::length(apart), room = far - shoulders * (one.Radius + other.Radius);
            if (room < least)
            {
                least = room;
                way = far > 0.01f ? apart / far : glm::vec2(1, 0);
            }
        }
    a.room = std::min(a.room, least);
    b.room = std::min(b.room, least);
    if ((least -= Gap) >= 0) return;
    ++a.touched;
    ++b.touched;
    a.push += way * (least / 2);
    b.push -= way * (least / 2);
}

// Moves fighters aside who stand between the camera and the player, because two bodies in line look like one.
struct View
{
    glm::vec3 hero;
    glm::vec2 toEye, side;
    float far, rise; // distance to the camera; rise of that line per unit
    View(glm::vec3 hero_, glm::vec3 eye)
        : hero(hero_), toEye(glm::normalize(Flat(eye - hero) + glm::vec2(1e-4f, 0))), side(-toEye.y, toEye.x),
          far(std::max(glm::distance(Flat(eye), Flat(hero)), 1.0f)), rise((eye.y - hero.y - Feet) / far)
    {
    }

    void Clear(Body& body) const
    {
        constexpr float HalfHero = 0.35f, Deepest = 3.2f, Little = 0.5f; // units
        const float ahead = glm::dot(Flat(body.spheres[0].Position - hero), toEye);
        if (body.stays || !body.fights || ahead < 0.1f || ahead > std::min(Deepest, far)) return;
        float left = 1e9f, right = -1e9f, top = -1e9f;
        for (const DynamicSphereInstance& sphere : body.spheres)
        {
            const float at = glm::dot(Flat(sphere.Position - hero), side);
            left = std::min(left, at - sphere.Radius);
            right = std::max(right, at + sphere.Radius);
            top = std::max(top, sphere.Position.y + sphere.Radius - hero.y);
        }
        const float hidden = top - Feet - ahead * rise; // height of the player's hidden part, from the feet up
        if (hidden <= 0) return;
        const float toRight = HalfHero - left, toLeft = HalfHero + right;
        const float needed = std::min(toRight, toLeft) * std::min(hidden / Little, 1.0f);
        body.room = std::min(body.room, -needed);
        if (needed <= 0) return;
        ++body.touched;
        body.push += side * (toRight < toLeft ? needed : -needed);
    }

private:
    static constexpr float Feet = 0.2f;
};

// Returns the offset with the height of the ground there. Avoids blocked cells.
glm::vec3 OnGround(glm::vec3 place, glm::vec2 aside, glm::vec2 before)
{
    if (aside == glm::vec2(0) || !MapManager::Instantiated() || !MapManager::Instance().IsMapReady())
        return {aside.x, 0, aside.y};
    constexpr float Back = 0.9f;
    const MapManager& map = MapManager::Instance();
    if (map.IsAttrOn(place.x + aside.x, place.z + aside.y, AttrFlags::Block)) aside = before * Back;
    return {aside.x, map.GetHeight(place.x + aside.x, place.z + aside.y) - place.y, aside.y};
}
}

void SeparateCrowd(std::span<const std::unique_ptr<GameEntity>> all, const IGameEntity& main, float dt)
{
    constexpr float Near = 14, Farthest = 1.5f, Speed = 25, SpeedBack = 2; // units; fractions per second
    static std::vector<Body> bodies; // static, to avoid an allocation in each frame
    bodies.clear();
    for (const auto& entity : all)
    {
        const Ref<IActor> actor = entity->GetActor();
        if (!actor || actor->IsDead() || !(actor->IsPC() || actor->IsEnemy() || actor->IsNPC()) ||
            actor->GetBodyPointInstance().GetSpheres().empty())
            continue;
        if (glm::distance(actor->GetInternalPosition(), main.GetPixelPosition()) > Near) continue;
        bodies.push_back({actor->GetInternalPosition(), &actor->GetLocalTransform(),
                          actor->GetBodyPointInstance().GetSpheres(), entity.get() == &main || actor->IsMountingHorse(),
                          actor->IsEnemy() || entity->IsAttacking() || entity->IsUsingSkill(), actor->IsEnemy()});
    }
    std::ranges::sort(bodies, {}, [](const Body& body) { return body.middle.x; });
    for (size_t i = 0; i < bodies.size(); ++i)
        for (size_t k = i + 1; k < bodies.size() && bodies[k].middle.x - bodies[i].middle.x <= Far; ++k)
            Part(bodies[i], bodies[k]);
    if (const Ref<Camera> camera = Camera::Main())
    {
        const View view(main.GetPixelPosition(), camera->Host()->Position());
        for (Body& body : bodies)
            view.Clear(body);
    }
    for (Body& body : bodies)
    {
        if (body.stays)
        {
            body.drawn->SetLocalPosition(glm::vec3(0));
            continue;
        }
        const glm::vec2 before = Flat(body.drawn->LocalPosition());
        glm::vec2 aside = before + body.push * (std::min(Speed * dt, 1.0f) / float(std::max(body.touched, 1)));
        if (body.room > Enough) aside *= 1 - std::min(SpeedBack * dt, 1.0f);
        if (const float far = glm::length(aside); far > Farthest) aside *= Farthest / far;
        constexpr float Fastest = 2.5f; // units per second
        if (const float step = glm::distance(aside, before); step > Fastest * dt)
            aside = before + (aside - before) * (Fastest * dt / step);
        body.drawn->SetLocalPosition(OnGround(body.place, aside, before));
    }
}
}
