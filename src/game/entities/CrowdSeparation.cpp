#include "entities/CrowdSeparation.h"
#include "actors/PointInstance.h"
#include "drawing/Camera.h"
#include "entities/GameEntity.h"
#include "entities/GroundPlane.h"
#include "world/MapManager.h"

namespace GameMain
{
namespace
{
constexpr float Infinite = 1e9f;
constexpr float MaxReach = 4;        // units; bodies with a greater distance never touch
constexpr float ReturnSpace = 0.15f; // units; a body with this much space around it returns to its own position
// The spheres of bodies are slimmer than the models. Enemies are wider, but must stay in reach of attacks.
constexpr float PeopleScale = 1.35f, EnemyScale = 2.6f;

// A character in the crowd. The offset between its real and its drawn position is that of `drawn` from its parent.
struct Body
{
    glm::vec3 position; // as the server knows it
    Platform::Transform* drawn;
    std::span<const DynamicSphereInstance> spheres;
    bool isFixed; // the player and riders aren't moved
    bool isFighting, isEnemy;
    bool isPlayer; // the local player

    glm::vec2 center = ToGround(spheres[0].Position);
    float radius = FindRadius();
    glm::vec2 push{0};      // sum for all contacts
    int contactCount = 0;   // with other bodies, and with the line from the camera to the player
    float space = Infinite; // units to the nearest other body; negative if they overlap

    float FindRadius() const
    {
        float farthest = 0;
        for (const DynamicSphereInstance& sphere : spheres)
        {
            const float sphereRadius = sphere.Radius * (isEnemy ? EnemyScale : PeopleScale);
            farthest = std::max(farthest, glm::distance(ToGround(sphere.Position), center) + sphereRadius);
        }
        return farthest;
    }
    void AddContact(glm::vec2 offset)
    {
        ++contactCount;
        push += offset;
    }
};

// Returns how far the player may push this sphere of another character, which must stay in reach of attacks. It only
// matters under the mask of a large animal, whose head is far ahead of its middle.
float MaxPushByPlayer(const Body& player, const DynamicSphereInstance& sphere)
{
    constexpr float Reach = 1.3f; // units; a little less than GameEntity::IsClickableDistanceDestEntity() allows
    return std::max(Reach + sphere.Radius - GroundDistance(player.position, sphere.Position), 0.0f);
}

// Pushes two bodies apart if they are too close.
void PushApart(Body& a, Body& b)
{
    constexpr float MinSpace = 0.08f, MinDistance = 0.01f; // units
    if (glm::distance(a.center, b.center) > std::min(MaxReach, a.radius + b.radius + ReturnSpace)) return;

    const float scale = a.isEnemy && b.isEnemy ? EnemyScale : PeopleScale; // attacks bring others nearer
    float space = Infinite;                                                // between the nearest spheres
    glm::vec2 direction(0);                                                // from a to b
    for (const DynamicSphereInstance& sphereA : a.spheres)
        for (const DynamicSphereInstance& sphereB : b.spheres)
        {
            const glm::vec2 offset = ToGround(sphereB.Position - sphereA.Position);
            const float distance = glm::length(offset);
            float spaceBetween = distance - scale * (sphereA.Radius + sphereB.Radius);
            if (a.isPlayer) spaceBetween = std::max(spaceBetween, MinSpace - MaxPushByPlayer(a, sphereB));
            if (b.isPlayer) spaceBetween = std::max(spaceBetween, MinSpace - MaxPushByPlayer(b, sphereA));
            if (spaceBetween >= space) continue;
            space = spaceBetween;
            direction = distance > MinDistance ? offset / distance : glm::vec2(1, 0);
        }
    a.space = std::min(a.space, space);
    b.space = std::min(b.space, space);
    if (space >= MinSpace) return;
    const glm::vec2 half = direction * ((MinSpace - space) / 2);
    a.AddContact(-half);
    b.AddContact(half);
}

// The line from the player to the camera. Fighters on it are moved aside, because two bodies in line look like one.
class LineOfSight
{
public:
    LineOfSight(glm::vec3 player, glm::vec3 camera)
        : _player(player), _toCamera(glm::normalize(ToGround(camera - player) + NotZero)),
          _side(-_toCamera.y, _toCamera.x), _length(std::max(GroundDistance(player, camera), 1.0f)),
          _slope((camera.y - player.y - FeetHeight) / _length)
    {
    }

    void PushAside(Body& body) const
    {
        constexpr float MinAhead = 0.1f, MaxAhead = 3.2f; // units from the player
        constexpr float HalfPlayerWidth = 0.35f;
        constexpr float FullyHidden = 0.5f; // units of the player's height; with less, the body moves less
        const float ahead = glm::dot(ToGround(body.spheres[0].Position - _player), _toCamera);
        if (body.isFixed || !body.isFighting || ahead < MinAhead || ahead > std::min(MaxAhead, _length)) return;

        // The outline of the body as the camera sees it. Left is negative.
        float left = Infinite, right = -Infinite, top = -Infinite;
        for (const DynamicSphereInstance& sphere : body.spheres)
        {
            const float center = glm::dot(ToGround(sphere.Position - _player), _side);
            left = std::min(left, center - sphere.Radius);
            right = std::max(right, center + sphere.Radius);
            top = std::max(top, sphere.Position.y + sphere.Radius - _player.y);
        }
        const float hiddenHeight = top - FeetHeight - ahead * _slope; // of the player, from the feet up
        if (hiddenHeight <= 0) return;

        const float toRight = HalfPlayerWidth - left, toLeft = HalfPlayerWidth + right; // ways out of the line
        const float needed = std::min(toRight, toLeft) * std::min(hiddenHeight / FullyHidden, 1.0f);
        body.space = std::min(body.space, -needed);
        if (needed > 0) body.AddContact(_side * (toRight < toLeft ? needed : -needed));
    }

private:
    static constexpr float FeetHeight = 0.2f;
    static constexpr glm::vec2 NotZero{1e-4f, 0}; // a vector of length 0 can't be normalized

    glm::vec3 _player;
    glm::vec2 _toCamera, _side; // directions on the ground
    float _length;
    float _slope; // height per unit of length
};

// Returns `offset` with the difference in height of the ground there. Avoids blocked cells.
glm::vec3 PlaceOnGround(glm::vec3 position, glm::vec2 offset, glm::vec2 lastOffset)
{
    if (offset == glm::vec2(0) || !MapManager::Instantiated() || !MapManager::Instance().IsMapReady())
        return {offset.x, 0, offset.y};
    constexpr float Retreat = 0.9f; // back from the wall, towards the real position
    const MapManager& map = MapManager::Instance();
    if (map.IsAttrOn(position.x + offset.x, position.z + offset.y, AttrFlags::Block)) offset = lastOffset * Retreat;
    return {offset.x, map.GetHeight(position.x + offset.x, position.z + offset.y) - position.y, offset.y};
}

void FindBodies(std::span<const std::unique_ptr<GameEntity>> entities, const IGameEntity& player,
                std::vector<Body>& bodies)
{
    constexpr float MaxDistance = 14; // units from the player
    bodies.clear();
    for (const auto& entity : entities)
    {
        const Ref<IActor> actor = entity->GetActor();
        if (!actor || actor->IsDead() || !(actor->IsPC() || actor->IsEnemy() || actor->IsNPC())) continue;
        const std::span<const DynamicSphereInstance> spheres = actor->GetBodyPointInstance().GetSpheres();
        const glm::vec3 position = actor->GetInternalPosition();
        if (spheres.empty() || glm::distance(position, player.GetPixelPosition()) > MaxDistance) continue;
        bodies.push_back({.position = position,
                          .drawn = &actor->GetLocalTransform(),
                          .spheres = spheres,
                          .isFixed = entity.get() == &player || actor->IsMountingHorse(),
                          .isFighting = actor->IsEnemy() || entity->IsAttacking() || entity->IsUsingSkill(),
                          .isEnemy = actor->IsEnemy(),
                          .isPlayer = entity.get() == &player});
    }
}

void MoveBody(const Body& body, float elapsed)
{
    constexpr float PushRate = 25, ReturnRate = 2; // fractions per second
    constexpr float MaxOffset = 1.5f;              // units
    constexpr float MaxSpeed = 2.5f;               // units per second
    if (body.isFixed) return body.drawn->SetLocalPosition(glm::vec3(0));

    const glm::vec2 lastOffset = ToGround(body.drawn->LocalPosition());
    glm::vec2 offset =
        lastOffset + body.push * (std::min(PushRate * elapsed, 1.0f) / float(std::max(body.contactCount, 1)));
    if (body.space > ReturnSpace) offset *= 1 - std::min(ReturnRate * elapsed, 1.0f);
    if (const float length = glm::length(offset); length > MaxOffset) offset *= MaxOffset / length;
    if (const float step = glm::distance(offset, lastOffset); step > MaxSpeed * elapsed)
        offset = lastOffset + (offset - lastOffset) * (MaxSpeed * elapsed / step);
    body.drawn->SetLocalPosition(PlaceOnGround(body.position, offset, lastOffset));
}
}

void SeparateCrowd(std::span<const std::unique_ptr<GameEntity>> entities, const IGameEntity& player, float elapsed)
{
    static std::vector<Body> bodies; // static, to avoid an allocation in each frame
    FindBodies(entities, player, bodies);

    // Sorted by x, so that each body is compared only with those near it.
    std::ranges::sort(bodies, {}, [](const Body& body) { return body.center.x; });
    for (size_t i = 0; i < bodies.size(); ++i)
        for (size_t k = i + 1; k < bodies.size() && bodies[k].center.x - bodies[i].center.x <= MaxReach; ++k)
            PushApart(bodies[i], bodies[k]);

    if (const Ref<Camera> camera = Camera::Main())
    {
        const LineOfSight line(player.GetPixelPosition(), camera->Host()->Position());
        for (Body& body : bodies)
            line.PushAside(body);
    }
    for (const Body& body : bodies)
        MoveBody(body, elapsed);
}
}
