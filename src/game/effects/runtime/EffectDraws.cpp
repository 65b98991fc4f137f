#include "effects/runtime/EffectDraws.h"
#include "effects/runtime/CullingHelpers.h"
#include "effects/runtime/TimeEventHelpers.h"
#include <algorithm>
#include <bit>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace GameMain
{
using P = Particles;

EffectView EffectView::OfMainCamera()
{
    static EffectView view; // static: without a camera, the frustum of the last one remains
    IFarClip& farClip = CullingHelpers::GetFarClip();
    view.eye = farClip.GetPosition();
    view.squaredFarClip = farClip.GetFarClip() * farClip.GetFarClip();
    if (const Ref<Camera> camera = Camera::Main())
    {
        view.planes = camera->FrustumPlanes();
        view.toWorld = glm::inverse(camera->ToView());
    }
    return view;
}

bool EffectView::IsVisible(const EffectAsset& effect, const EmitterTransform& transform) const
{
    const float radius = effect.BoundingSphereRadius;
    if (radius <= 0) return true;
    const glm::vec3 centre = transform.position + transform.rotation * effect.BoundingSpherePosition;
    const glm::vec3 offset = centre - eye;
    if (!(glm::dot(offset, offset) <= squaredFarClip)) return false; // also if it isn't a number
    return std::ranges::none_of(
        planes, [&](const glm::vec4& plane) { return glm::dot(glm::vec3(plane), centre) + plane.w < -radius; });
}

namespace
{
constexpr float RadiansPerDegree = 0.017453292f;
constexpr float StretchPerMovement = 100; // for each unit that a particle moves in 1/60 second

// Returns the stretch along a movement. It grows with the logarithm of the length.
glm::vec4 StretchAlong(glm::vec3 movement)
{
    const float length = glm::length(movement);
    if (length < TimeEpsilon) return {0, 1, 0, 0};
    return {movement * ((std::log(length + 1) + 1) / length), 0};
}

// Returns the rotation from (0, -1, 0) to a direction of length 1.
glm::quat RotationFromDown(glm::vec3 direction)
{
    constexpr glm::vec3 Down(0, -1, 0);
    constexpr glm::quat HalfTurnAroundX(0, 1, 0, 0);
    const float similarity = 1 + glm::dot(Down, direction); // 0 to 2
    if (similarity < 0.000001f) return HalfTurnAroundX;     // straight up
    const float s = std::sqrt(similarity * 2);
    return glm::normalize(glm::quat(s / 2, glm::cross(Down, direction) / s));
}

// The effect format defines these rotations, so don't "correct" them: Billboard adds its quarter turn after the
// camera's rotation, and Vertical keeps the z axis.
glm::mat3 BillboardRotation(const MeshStatus& mesh, glm::vec3 position, float dt, const glm::mat4& toWorld)
{
    switch (mesh.asset->billboardType)
    {
    case MeshBillboardType::Billboard: return glm::mat3({1, 0, 0}, {0, 0, 1}, {0, -1, 0}) * glm::mat3(toWorld);
    case MeshBillboardType::Vertical:
        return {{toWorld[0][0], 0, toWorld[0][2]}, {toWorld[1][0], 1, toWorld[1][2]}, {0, 0, 1}};
    case MeshBillboardType::Move: // looks along its movement
    {
        const glm::vec3 movement =
            position - TimeEventHelpers::EvaluatePosition(mesh.asset->positionOverTime, mesh.time - dt);
        if (glm::dot(movement, movement) <= 0.001f) break;
        return glm::mat3_cast(RotationFromDown(glm::normalize(movement)));
    }
    default: break;
    }
    return glm::mat3(1);
}
}

void PackParticles(const EmitterStatus& emitter, const EmitterTransform& transform, float scale, float dt, size_t count,
                   DrawnElement* target)
{
    const ParticleData& data = emitter.asset->particleData;
    const Particles& particles = emitter.particles;
    const glm::quat rotation = data.attachFlag ? transform.rotation : glm::quat(1, 0, 0, 0);
    const glm::mat3 rows = glm::transpose(glm::mat3_cast(rotation) * scale);
    const uint32_t flags =
        uint32_t(data.stretchFlag) | uint32_t(data.billboardType) << 1 | (uint32_t(data.colorOperation) & 0xFF) << 16;
    const float stretch = dt > 0 ? StretchPerMovement * (TimeEventHelpers::Fps60DeltaT / dt) : 0;

    // Looked up once, because this loop runs for thousands of particles.
    const float *x = particles[P::PositionX], *y = particles[P::PositionY], *z = particles[P::PositionZ];
    const float *halfWidth = particles[P::HalfSizeX], *halfHeight = particles[P::HalfSizeY];
    const float *scaleX = particles[P::ScaleX], *scaleY = particles[P::ScaleY], *degrees = particles[P::Rotation];
    const uint32_t *colors = particles[P::Color], *frames = particles[P::Frame];
    for (size_t i = 0; i < count; ++i, ++target)
    {
        const glm::vec3 position(x[i], y[i], z[i]);
        const glm::vec3 worldPosition = data.attachFlag ? transform.position + rotation * position : position;
        target->rows[0] = {rows[0], worldPosition.x};
        target->rows[1] = {rows[1], worldPosition.y};
        target->rows[2] = {rows[2], worldPosition.z};
        target->values[ColorValue] = TimeEventHelpers::DWToColorFloat4(colors[i]);
        target->values[SizeValue] = {halfWidth[i] * scaleX[i], halfHeight[i] * scaleY[i],
                                     std::bit_cast<float>(flags | (frames[i] & 0xFF) << 24),
                                     degrees[i] * RadiansPerDegree};
        if (!data.stretchFlag) continue;
        const glm::vec3 movement =
            dt > 0 ? (position - particles.Get(P::PreviousX, i)) * stretch
                   : particles.Get(P::VelocityX, i) * (StretchPerMovement * TimeEventHelpers::Fps60DeltaT);
        glm::vec4& stretchValue = target->values[StretchValue];
        stretchValue = StretchAlong(rotation * movement);
        if (emitter.stretch) stretchValue *= *emitter.stretch / glm::length(stretchValue);
    }
}

DrawnElement PackMesh(const MeshStatus& mesh, const EmitterTransform& transform, float scale, float dt,
                      const glm::mat4& toWorld)
{
    const glm::vec3 position = TimeEventHelpers::EvaluatePosition(mesh.asset->positionOverTime, mesh.time);
    const glm::vec3 worldPosition = transform.position + transform.rotation * position;
    const glm::mat3 rotation =
        glm::mat3_cast(transform.rotation) * BillboardRotation(mesh, position, dt, toWorld) * scale;
    const Colour color = mesh.asset->color;
    DrawnElement element{};
    for (int i = 0; i < 3; ++i)
        element.rows[i] = {rotation[0][i], rotation[1][i], rotation[2][i], worldPosition[i]};
    element.values[ColorValue] = {glm::vec3(color.r, color.g, color.b) / 255.0f,
                                  TimeEventHelpers::Evaluate(mesh.asset->alphaOverTime, mesh.time)};
    return element;
}
}
