#pragma once
#include "assets/Asset.h"
#include "physics/HitSurface.h"
#include "physics/RoundedBox.h"
#include "runtime/Object.h"

namespace Platform
{
struct Model;
struct PlacedShape;
struct ScaledTransform;

// Lets searches find its object, see physics/Queries.h. A collider moves only with its object.
//
// When two colliders begin or stop touching, the components on both objects get `TriggerEnter` or `TriggerExit`, after
// all `FixedUpdate`; `Triggers::Own` is then their own collider. One of the two must be a trigger, and only these
// layers pair: Entity_Body with itself and with Object_Collider, Entity_Defending with itself, Entity_ItemPicker with
// Ground_Item. Colliders of one object never pair, nor do those with the same owner, such as the spheres of one actor.
// Deactivating or destroying a collider causes no `TriggerExit`.
//
// Colliders that move together belong on one object, such as all spheres of a body.
class Collider : public Component
{
public:
    void SetTrigger(bool trigger) { Set(_trigger, trigger); }
    uint32_t Owner() const { return _owner; } // colliders with the same owner never pair; 0 = none
    void SetOwner(uint32_t owner) { Set(_owner, owner); }

    void Activated() final;
    void Deactivated() final;
    static void Fields(auto& self, auto&& field)
    {
        field("Trigger", self._trigger);
        field("Owner", self._owner);
    }

protected:
    Collider() { SetTypeFlags(ColliderFlag); }
    template<class T> void Set(T& field, const T& value)
    {
        if (field == value) return;
        field = value;
        if (_entry != NoEntry) MarkChanged();
    }

private:
    friend class ColliderMap;
    static constexpr uint8_t ColliderFlag = 64; // see Component::TypeFlags
    static constexpr uint32_t NoEntry = ~0u;
    virtual void UpdateShape(const ScaledTransform& object, PlacedShape& shape) = 0; // computes its shape in the world
    void MarkChanged();

    bool _trigger = false;
    uint32_t _owner = 0;
    uint32_t _entry = NoEntry; // index in ColliderMap while active
};

class SphereCollider final : public Collider
{
public:
    glm::vec3 Centre() const { return _centre; }
    float Radius() const { return _radius; }
    void SetCentre(glm::vec3 centre) { Set(_centre, centre); }
    void SetRadius(float radius) { Set(_radius, radius); }
    static void Fields(auto& self, auto&& field)
    {
        Collider::Fields(self, field);
        field("Centre", self._centre);
        field("Radius", self._radius);
    }

private:
    void UpdateShape(const ScaledTransform& object, PlacedShape& shape) override;
    glm::vec3 _centre{0};
    float _radius = 0.5f;
};

// A capsule along its object's y axis.
class CapsuleCollider final : public Collider
{
public:
    glm::vec3 Centre() const { return _centre; }
    float Radius() const { return _radius; }
    float Height() const { return _height; } // including both round ends
    void SetCentre(glm::vec3 centre) { Set(_centre, centre); }
    void SetRadius(float radius) { Set(_radius, radius); }
    void SetHeight(float height) { Set(_height, height); }
    static void Fields(auto& self, auto&& field)
    {
        Collider::Fields(self, field);
        field("Centre", self._centre);
        field("Radius", self._radius);
        field("Height", self._height);
    }

private:
    void UpdateShape(const ScaledTransform& object, PlacedShape& shape) override;
    glm::vec3 _centre{0};
    float _radius = 0.5f, _height = 2;
};

class BoxCollider final : public Collider
{
public:
    glm::vec3 Centre() const { return _centre; }
    glm::vec3 Size() const { return _size; } // full lengths of the edges
    void SetCentre(glm::vec3 centre) { Set(_centre, centre); }
    void SetSize(glm::vec3 size) { Set(_size, size); }
    static void Fields(auto& self, auto&& field)
    {
        Collider::Fields(self, field);
        field("Centre", self._centre);
        field("Size", self._size);
    }

private:
    void UpdateShape(const ScaledTransform& object, PlacedShape& shape) override;
    glm::vec3 _centre{0}, _size{1};
};

// A surface at the position, angle and scale of an object.
struct PlacedSurface
{
    std::shared_ptr<const HitSurface> surface;
    glm::mat4 toWorld{1}, toSurface{1};
    // Fills `found` with the triangles that the bounds may touch. Both are in world space.
    void FindTriangles(const SweptBounds& bounds, std::vector<Triangle>& found) const;
};

// Triangles: a mesh, a model that needn't be visible, or the heights of a part of the land.
class SurfaceCollider : public Collider
{
public:
    void SetSurface(const std::shared_ptr<const HitSurface>& surface) { Set(_placed.surface, surface); }

private:
    void UpdateShape(const ScaledTransform& object, PlacedShape& shape) final;
    PlacedSurface _placed;
};

class MeshCollider final : public SurfaceCollider
{
public:
    void SetModel(const Asset<Platform::Model>& model);
    void Created() override
    {
        if (_model) SetModel(_model);
    }
    static void Fields(auto& self, auto&& field)
    {
        Collider::Fields(self, field);
        field("Model", self._model);
    }

private:
    Asset<Platform::Model> _model;
};

class HeightCollider final : public SurfaceCollider
{
public:
    void SetSamples(HeightSamples samples) { SetSurface(std::make_shared<HeightSurface>(std::move(samples))); }
};
}
