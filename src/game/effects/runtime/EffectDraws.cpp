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
    static EffectView view; // static: without a camera, the edges of the last one remain
    IFarClip& farClip = CullingHelpers::GetFarClip();
    view.eye = farClip.GetPosition();
    view.farClipSqr = farClip.GetFarClip() * farClip.GetFarClip();
    if (const Ref<Camera> camera = Camera::Main())
    {
        view.planes = camera->Edges();
        view.toWorld = glm::inverse(camera->ToView());
    }
    return view;
}

bool EffectView::Sees(const EffectAsset& effect, const EmitterPlace& place) const
{
    if (effect.BoundingSphereRadius <= 0) return true;
    const glm::vec3 centre = place.position + place.rotation * effect.BoundingSpherePosition, way = centre - eye;
    return glm::dot(way, way) <= farClipSqr && std::ranges::none_of(planes, [&](const glm::vec4& plane) {
               return glm::dot(glm::vec3(plane), centre) + plane.w < -effect.BoundingSphereRadius;
           });
}

namespace
{
void SetRows(DrawnElement& to, const glm::mat3& turn, glm::vec3 at)
{
    for (int i = 0; i < 3; ++i)
        to.rows[i] = {turn[0][i], turn[1][i], turn[2][i], at[i]};
}

// Returns the stretch along the movement of the last frame. It grows with the logarithm of the speed.
glm::vec4 StretchOf(glm::vec3 way)
{
    const float length = glm::length(way);
    return length < NoTime ? glm::vec4(0, 1, 0, 0) : glm::vec4(way * ((std::log(length + 1) + 1) / length), 0);
}

// Returns the rotation from (0, -1, 0) to a direction of length 1.
glm::quat TurnDownTo(glm::vec3 to)
{
    constexpr glm::vec3 Down(0, -1, 0);
    const float alike = 1 + glm::dot(Down, to);
    if (alike < 0.000001f) return {0, 1, 0, 0}; // straight up: half a turn about x
    const float h = std::sqrt(alike * 2);
    return glm::normalize(glm::quat(h / 2, glm::cross(Down, to) / h));
}

glm::mat3 TurnOf(const MeshStatus& mesh, glm::vec3 at, float dt, const glm::mat4& toWorld)
{
    switch (mesh.asset->billboardType)
    {
    case MeshBillboardType::Billboard: return glm::mat3({1, 0, 0}, {0, 0, 1}, {0, -1, 0}) * glm::mat3(toWorld);
    case MeshBillboardType::Vertical:
        return {{toWorld[0][0], 0, toWorld[0][2]}, {toWorld[1][0], 1, toWorld[1][2]}, {0, 0, 1}};
    case MeshBillboardType::Move:
    {
        const glm::vec3 way = at - TimeEventHelpers::EvaluatePosition(mesh.asset->positionOverTime, mesh.time - dt);
        if (glm::dot(way, way) > 0.001f) return glm::mat3_cast(TurnDownTo(glm::normalize(way)));
        break;
    }
    default: break;
    }
    return glm::mat3(1);
}
}

void PackParticles(const EmitterStatus& emitter, const EmitterPlace& place, float scale, float dt, size_t count,
                   DrawnElement* to)
{
    const ParticleData& data = emitter.asset->particleData;
    const Particles& all = emitter.particles;
    const glm::quat rotation = data.attachFlag ? place.rotation : glm::quat(1, 0, 0, 0);
    const glm::mat3 rows = glm::transpose(glm::mat3_cast(rotation) * scale);
    const uint32_t flags =
        uint32_t(data.stretchFlag) | uint32_t(data.billboardType) << 1 | (uint32_t(data.colorOperation) & 0xFF) << 16;
    const float stretch = dt > 0 ? 100 * (TimeEventHelpers::Fps60DeltaT / dt) : 0;
    const float *x = all[P::PositionX], *y = all[P::PositionY], *z = all[P::PositionZ], *turns = all[P::Rotation];
    const float *width = all[P::HalfSizeX], *height = all[P::HalfSizeY], *scaleX = all[P::ScaleX],
                *scaleY = all[P::ScaleY];
    const uint32_t *colors = all[P::Color], *frames = all[P::Frame];
    for (size_t i = 0; i < count; ++i, ++to)
    {
        const glm::vec3 at(x[i], y[i], z[i]);
        const glm::vec3 seen = data.attachFlag ? place.position + rotation * at : at;
        to->rows[0] = {rows[0], seen.x};
        to->rows[1] = {rows[1], seen.y};
        to->rows[2] = {rows[2], seen.z};
        to->values[ColorValue] = TimeEventHelpers::DWToColorFloat4(colors[i]);
        to->values[SizeValue] = {width[i] * scaleX[i], height[i] * scaleY[i],
                                 std::bit_cast<float>(flags | (frames[i] & 0xFF) << 24), turns[i] * 0.017453292f};
        if (!data.stretchFlag) continue;
        const glm::vec3 way = dt > 0 ? (at - all.Get(P::PreviousX, i)) * stretch
                                     : all.Get(P::VelocityX, i) * (100 * TimeEventHelpers::Fps60DeltaT);
        to->values[StretchValue] = StretchOf(rotation * way);
        if (emitter.stretch) to->values[StretchValue] *= *emitter.stretch / glm::length(to->values[StretchValue]);
    }
}

DrawnElement PackMesh(const MeshStatus& mesh, const EmitterPlace& place, float scale, float dt,
                      const glm::mat4& toWorld)
{
    const glm::vec3 at = TimeEventHelpers::EvaluatePosition(mesh.asset->positionOverTime, mesh.time);
    const Colour color = mesh.asset->color;
    DrawnElement made{};
    SetRows(made, glm::mat3_cast(place.rotation) * TurnOf(mesh, at, dt, toWorld) * scale,
            place.position + place.rotation * at);
    made.values[ColorValue] = {glm::vec3(color.r, color.g, color.b) / 255.0f,
                               TimeEventHelpers::Evaluate(mesh.asset->alphaOverTime, mesh.time)};
    return made;
}
}
