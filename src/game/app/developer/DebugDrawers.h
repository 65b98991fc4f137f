#pragma once
#include "actors/Actor.h"
#include "animation/AnimationGraph.h"
#include "core/Namespaces.h"
#include "drawing/Camera.h"
#include "world/MapTerrain.h"

// Components that developers add to a scene to inspect its data. The game's own scenes don't use them.
namespace GameMain
{
// The base class of debug drawers. It draws while it is active.
class DebugDrawerBase : public Component
{
public:
    static constexpr int Order = 1100; // after the camera has moved
    virtual bool IsActive() const = 0;
    virtual void DebugDraw(const Camera& camera) = 0;
    virtual void OnAwake() {}
    void DrawShapes(const Camera& camera)
    {
        if (IsActive()) DebugDraw(camera);
    }
    void Created() override;
    void LateUpdate(float) override
    {
        if (const Ref<Camera> camera = Camera::Main()) DrawShapes(*camera);
    }
};

// Belongs to the object of a map's sector. Draws cells with walls and water, and those where players can't fight.
class MapAttributeDrawer final : public DebugDrawerBase
{
public:
    struct DrawPosition // the corners of a cell
    {
        glm::vec3 A, B, C, D;
    };
    bool IsActive() const override; // GameDebug switches it
    void DebugDraw(const Camera& camera) override;
    void OnAwake() override; // finds the cells
    const std::vector<DrawPosition>& Walls() const { return _positionBlock; }
    const std::vector<DrawPosition>& Peace() const { return _positionBanPk; }
    const std::vector<DrawPosition>& Water() const { return _positionWater; }

private:
    std::vector<DrawPosition> _positionBanPk, _positionBlock, _positionWater;
};

// Belongs to the object of an actor. Draws its body (green), the parts that can be hit (blue), the path of its weapon
// (red), the points that it has hit (bright green), and the last area that it has damaged.
class EntityCollisionDrawer final : public DebugDrawerBase
{
public:
    bool IsActive() const override; // GameDebug switches it
    void DebugDraw(const Camera& camera) override;
    void OnAwake() override { _actor = Host()->Get<Actor>(); }

private:
    Ref<Actor> _actor;
};

// Draws every bone below its object, with its three axes.
class BoneDebug final : public DebugDrawerBase
{
public:
    bool IsActive() const override { return true; }
    void DebugDraw(const Camera&) override { DrawChildren(*Host()); }

private:
    static void DrawChildren(const Object& bone);
};

// Plays the first 0.9 seconds of a clip on the body below its object, again and again.
class TestAnimation final : public Component
{
public:
    void Started() override;
    void Update(float) override;
    static void Fields(auto& self, auto&& field) { field("Clip", self._clip); }

private:
    Asset<AnimationClip> _clip;
    std::optional<AnimationGraph> _graph;
};

// Keeps the server time, by which entities move, equal to the client's time. It moves nothing itself.
class TestMovement final : public Component
{
public:
    void Update(float) override;
};
}
