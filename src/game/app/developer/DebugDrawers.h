#pragma once
#include "actors/Actor.h"
#include "animation/AnimationGraph.h"
#include "core/Names.h"
#include "drawing/Camera.h"
#include "world/MapTerrain.h"

// What developers put into a scene to look at its data. No scene of the game has any of it.
namespace GameMain
{
// Draws something for who wants to see it.
class DebugDrawerBase : public Component
{
public:
    static constexpr int Order = 1100; // the camera stands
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

// On the object of a map's sector: its cells with walls, water and peace.
class MapAttributeDrawer final : public DebugDrawerBase
{
public:
    struct DrawPosition // around a cell
    {
        glm::vec3 A, B, C, D;
    };
    bool IsActive() const override; // GameDebug says so
    void DebugDraw(const Camera& camera) override;
    void OnAwake() override;
    const std::vector<DrawPosition>& Walls() const { return _positionBlock; }
    const std::vector<DrawPosition>& Peace() const { return _positionBanPk; }
    const std::vector<DrawPosition>& Water() const { return _positionWater; }

private:
    std::vector<DrawPosition> _positionBanPk, _positionBlock, _positionWater;
};

// On the object of an actor: what of it touches others (green) and can be hit (blue), where its weapon goes (red), whom it met (bright
// green), and the last area that it struck.
class EntityCollisionDrawer final : public DebugDrawerBase
{
public:
    bool IsActive() const override; // GameDebug says so
    void DebugDraw(const Camera& camera) override;
    void OnAwake() override { _actor = Host()->Get<Actor>(); }

private:
    Ref<Actor> _actor;
};

// Every bone below its object, with its three axes.
class BoneDebug final : public DebugDrawerBase
{
public:
    bool IsActive() const override { return true; }
    void DebugDraw(const Camera&) override { DrawBelow(*Host()); }

private:
    static void DrawBelow(const Object& bone);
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

// Keeps the server's clock on ours.
class TestMovement final : public Component
{
public:
    void Update(float) override;
};
}
