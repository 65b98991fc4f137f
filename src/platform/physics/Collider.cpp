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
void Collider::MarkChanged() { ColliderMap::MarkChanged(_entry); }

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

void SphereCollider::UpdateShape(const ScaledTransform& object, PlacedShape& shape)
{
    shape.box.centre = object.world * glm::vec4(_centre, 1);
    shape.box.radius = std::abs(_radius) * std::max({object.scale.x, object.scale.y, object.scale.z});
}

void CapsuleCollider::UpdateShape(const ScaledTransform& object, PlacedShape& shape)
{
    const float radius = std::abs(_radius) * std::max(object.scale.x, object.scale.z);
    shape.box = {object.world * glm::vec4(_centre, 1),
                 radius,
                 {0, std::max(_height * object.scale.y / 2 - radius, 0.0f), 0},
                 object.axes};
}

void BoxCollider::UpdateShape(const ScaledTransform& object, PlacedShape& shape)
{
    shape.box = {object.world * glm::vec4(_centre, 1), 0, glm::abs(_size) * object.scale * 0.5f, object.axes};
}

void SurfaceCollider::UpdateShape(const ScaledTransform& object, PlacedShape& shape)
{
    _placed.toWorld = object.world;
    _placed.toSurface = glm::inverse(object.world);
    if (!_placed.surface) return;
    shape.surface = &_placed;
    const glm::vec3 halfSize = (_placed.surface->High - _placed.surface->Low) * 0.5f;
    const glm::vec3 centre = object.world * glm::vec4(_placed.surface->Low + halfSize, 1);
    const RoundedBox rotatedBox{centre, 0, halfSize * object.scale, object.axes};
    shape.box = {centre, 0, rotatedBox.BoundsHalfSize()};
}

void PlacedSurface::FindTriangles(const SweptBounds& bounds, std::vector<Triangle>& found) const
{
    const glm::mat3 toSurfaceAxes(toSurface);
    const glm::vec3 halfSize = glm::abs(toSurfaceAxes[0]) * bounds.halfSize.x +
                               glm::abs(toSurfaceAxes[1]) * bounds.halfSize.y +
                               glm::abs(toSurfaceAxes[2]) * bounds.halfSize.z;
    found.clear();
    surface->FindTriangles({toSurface * glm::vec4(bounds.start, 1), toSurfaceAxes * bounds.displacement, halfSize},
                           found);
    for (Triangle& triangle : found)
        for (glm::vec3& corner : triangle)
            corner = toWorld * glm::vec4(corner, 1);
}

void MeshCollider::SetModel(const Asset<Platform::Model>& model)
{
    _model = model;
    std::vector<glm::vec3> vertices;
    std::vector<uint32_t> indices;
    std::vector<glm::mat4> toModel; // of each part
    for (const Model::Part& part : model ? model->parts : std::vector<Model::Part>())
    {
        const glm::mat4 toParent =
            glm::scale(glm::translate(glm::mat4(1), part.position) * glm::mat4_cast(part.rotation), part.scale);
        toModel.push_back(part.parent < 0 ? toParent : toModel[size_t(part.parent)] * toParent);
        for (const Model::Primitive& primitive : part.primitives)
        {
            for (const uint32_t index : primitive.mesh->Indices())
                indices.push_back(uint32_t(vertices.size()) + index);
            for (const MeshVertex& vertex : primitive.mesh->Vertices())
                vertices.emplace_back(toModel.back() * glm::vec4(vertex.position, 1));
        }
    }
    SetSurface(std::make_shared<TriangleMesh>(vertices, indices));
}
}
