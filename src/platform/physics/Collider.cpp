#include "physics/Collider.h"
#include "drawing/Model.h"
#include "physics/ColliderMap.h"
#include "physics/Triggers.h"
#include "runtime/Frame.h"
#include <glm/gtc/matrix_transform.hpp>

namespace Platform
{
void Collider::Activated()
{
    Frame::AddToStep(FrameStep::Triggers, &Triggers::Step);
    ColliderMap::Add(*this);
}

void Collider::Deactivated() { ColliderMap::Remove(*this); }
void Collider::Changed() { ColliderMap::Change(_place); }

ScaledTransform::ScaledTransform(const glm::mat4& m)
    : world(m), scale(glm::length(glm::vec3(m[0])), glm::length(glm::vec3(m[1])), glm::length(glm::vec3(m[2])))
{
    for (int i = 0; i < 3; ++i)
    {
        axes[i] = glm::vec3(0);
        axes[i][i] = 1;
        if (scale[i] > 0) axes[i] = glm::vec3(m[i]) / scale[i];
    }
}

void SphereCollider::Stand(const ScaledTransform& object, PlacedShape& shape)
{
    shape.box.centre = object.world * glm::vec4(_centre, 1);
    shape.box.radius = std::abs(_radius) * std::max({object.scale.x, object.scale.y, object.scale.z});
}

void CapsuleCollider::Stand(const ScaledTransform& object, PlacedShape& shape)
{
    const float radius = std::abs(_radius) * std::max(object.scale.x, object.scale.z);
    shape.box = {object.world * glm::vec4(_centre, 1),
                 radius,
                 {0, std::max(_height * object.scale.y / 2 - radius, 0.0f), 0},
                 object.axes};
}

void BoxCollider::Stand(const ScaledTransform& object, PlacedShape& shape)
{
    shape.box = {object.world * glm::vec4(_centre, 1), 0, glm::abs(_size) * object.scale * 0.5f, object.axes};
}

void SurfaceCollider::Stand(const ScaledTransform& object, PlacedShape& shape)
{
    _placed.toWorld = object.world;
    _placed.toSurface = glm::inverse(object.world);
    if (!_placed.surface) return;
    shape.surface = &_placed;
    const glm::vec3 half = (_placed.surface->High - _placed.surface->Low) * 0.5f;
    const RoundedBox around{object.world * glm::vec4(_placed.surface->Low + half, 1), 0, half * object.scale,
                            object.axes};
    shape.box = {around.centre, 0, around.Reach()};
}

void PlacedSurface::Find(const SweptBounds& bounds, std::vector<Triangle>& found) const
{
    const glm::mat3 turn(toSurface);
    const glm::vec3 half =
        glm::abs(turn[0]) * bounds.half.x + glm::abs(turn[1]) * bounds.half.y + glm::abs(turn[2]) * bounds.half.z;
    found.clear();
    surface->Find({toSurface * glm::vec4(bounds.from, 1), turn * bounds.way, half}, found);
    for (Triangle& triangle : found)
        for (glm::vec3& corner : triangle)
            corner = toWorld * glm::vec4(corner, 1);
}

void MeshCollider::SetModel(const Asset<Platform::Model>& model)
{
    _model = model;
    std::vector<glm::vec3> places;
    std::vector<uint32_t> indices;
    std::vector<glm::mat4> parts;
    for (const Model::Part& part : model ? model->parts : std::vector<Model::Part>())
    {
        const glm::mat4 own =
            glm::scale(glm::translate(glm::mat4(1), part.position) * glm::mat4_cast(part.rotation), part.scale);
        parts.push_back(part.above < 0 ? own : parts[size_t(part.above)] * own);
        for (const Model::Look& look : part.looks)
        {
            for (const uint32_t index : look.mesh->Indices())
                indices.push_back(uint32_t(places.size()) + index);
            for (const MeshVertex& vertex : look.mesh->Vertices())
                places.emplace_back(parts.back() * glm::vec4(vertex.position, 1));
        }
    }
    SetSurface(std::make_shared<TriangleMesh>(places, indices));
}
}
