// The props of a LandView: houses, fences, sails and flags.
#include "land/Instances.h"
#include "land/LandView.h"
#include "runtime/Clock.h"
#include <glm/common.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace Platform
{
namespace
{
constexpr float NearDistance = 38;   // units; props further away have fewer triangles
constexpr float ShadowDistance = 35; // units; nearer props cast shadows
const RenderQueue::Instance AtOrigin{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}, {}};
}

void LandView::UpdateBlocks(const ViewFrustum& frustum)
{
    constexpr float ChangeSeconds = 0.5f; // between two levels of detail
    FadePiecesInWay(OcclusionFader::Beam(frustum.eye));
    const bool isDark = World::Light.IsDark();
    for (size_t i = 0; i < _blocks.size(); ++i)
    {
        const DrawnLand::Block& block = _land->blocks[i];
        auto& [near, simple, shadow, fade] = _blocks[i];
        const float radius = block.size * 0.7f; // to its corners
        const float onMap = std::max(glm::distance(block.centre, frustum.eyeOnMap) - radius, 0.0f);
        const float distance = std::hypot(onMap, frustum.elevation);
        const bool isShown = (!block.isOnlyInDark || isDark) && distance <= block.maxDistance;
        const size_t nearestLevel = distance < NearDistance || !block.simple.mesh ? 0 : 1;
        const size_t level = isShown ? nearestLevel : DetailFade::Hidden;
        if (HasJumped())
            fade.Reset(level);
        else
            fade.Advance(level, _frameTime, ChangeSeconds);
        ShowDetail(*near, block.near, fade.opacities[0], frustum);
        ShowDetail(*simple, block.simple, fade.opacities[1], frustum);
        if (!shadow) continue;
        shadow->Instances.clear();
        shadow->Parts.clear();
        shadow->IsWhole = false;
        if (!isShown || distance >= ShadowDistance) continue;
        shadow->Instances.emplace_back(&AtOrigin, 1);
        ShowParts(*shadow, std::span(block.near.parts).first(block.near.shadowPartCount));
    }
}

void LandView::ShowDetail(InstancedMesh& mesh, const DrawnLand::Block::Detail& detail, float opacity,
                          const ViewFrustum& frustum)
{
    mesh.Instances.clear();
    mesh.IsWhole = true;
    if (!detail.mesh || opacity == 0) return;
    const glm::vec3 centre = detail.mesh->Centre();
    const float radius = detail.mesh->Radius();
    if (!frustum.Sees(centre - radius, centre + radius)) return;
    mesh.Instances.emplace_back(&AtOrigin, 1);
    ShowParts(mesh, detail.parts, opacity);
}

// Shows all parts that haven't faded away. Neighbours of equal opacity become one.
void LandView::ShowParts(InstancedMesh& mesh, std::span<const DrawnLand::Block::Part> parts, float opacity)
{
    std::vector<InstancedMesh::Part>& shown = mesh.Parts;
    const bool glows = mesh.Material->glows;
    shown.clear();
    for (const DrawnLand::Block::Part& part : parts)
    {
        // Lit windows fade faster, or they would hang in the air.
        const float ofPiece = UpdateOpacity(part.piece), ofPart = ofPiece * opacity * (glows ? ofPiece : 1);
        mesh.IsWhole = mesh.IsWhole && ofPart == 1;
        const bool continuesLast = !shown.empty() && shown.back().opacity == ofPart &&
                                   shown.back().firstIndex + shown.back().indexCount == part.firstIndex;
        if (continuesLast)
            shown.back().indexCount += part.indexCount;
        else if (ofPart > 0)
            shown.push_back({part.firstIndex, part.indexCount, ofPart});
    }
}

void LandView::FadePiecesInWay(const OcclusionFader::Beam& beam)
{
    for (const DrawnLand::Block& block : _land->blocks)
    {
        if (!block.near.mesh || block.material > Landscape::Rimmed) continue; // glass and light hide nobody
        const Mesh& mesh = *block.near.mesh;
        if (!beam.Overlaps(mesh.Centre() - mesh.Radius(), mesh.Centre() + mesh.Radius())) continue;
        for (const DrawnLand::Block::Part& part : block.near.parts)
            if (beam.Overlaps(part.low, part.high))
                FadeIfInWay(part.piece, beam, mesh, part.firstIndex, part.indexCount);
    }
}

// Fades the piece if this part of it is between the camera and the player.
void LandView::FadeIfInWay(uint32_t piece, const OcclusionFader::Beam& beam, const Mesh& mesh, size_t firstIndex,
                           size_t indexCount, const glm::mat4& transform)
{
    if (_land->pieces[piece].isWalkable) return;
    OcclusionFader::Fading& fading = _pieces[piece];
    if (_land->pieces[piece].isOfHall)
    {
        if (!fading.IsObstructing() && beam.IsBlockedBy(mesh, firstIndex, indexCount, transform))
            fading.MarkObstructing();
        return;
    }
    const OcclusionFader::Obstruction obstruction = beam.FindObstruction(mesh, firstIndex, indexCount, transform);
    if (obstruction != OcclusionFader::Obstruction::None) fading.MarkObstructing(obstruction);
}

// Returns the current opacity of a piece. It isn't higher than that of the walls that carry it.
float LandView::UpdateOpacity(uint32_t piece)
{
    const auto opacityOf = [&](uint32_t index) {
        return _pieces[index].UpdateOpacity(_land->pieces[index].isOfHall ? 0 : OcclusionFader::GhostOpacity);
    };
    const auto [first, second] = _land->pieces[piece].carriers;
    return std::min({opacityOf(piece), opacityOf(first), opacityOf(second)});
}

// Shows sails, wheels and flags.
void LandView::UpdateMovers(const ViewFrustum& frustum)
{
    const OcclusionFader::Beam beam(frustum.eye);
    for (size_t i = 0; i < _movers.size(); ++i)
    {
        const DrawnLand::Mover& mover = _land->movers[i];
        MoverView& view = _movers[i];
        view.instances.clear();
        view.shadowInstances.clear();
        view.mesh->Fading.clear();
        if (!mover.isOnlyInDark || World::Light.IsDark())
            for (size_t prop = 0; prop < mover.props.size(); ++prop)
                UpdateMover(mover, prop, view, frustum, beam);
        view.mesh->Instances.assign({view.instances});
        if (view.shadow) view.shadow->Instances.assign({view.shadowInstances});
    }
}

void LandView::UpdateMover(const DrawnLand::Mover& mover, size_t prop, MoverView& view, const ViewFrustum& frustum,
                           const OcclusionFader::Beam& beam)
{
    constexpr float GrowthDistance = 5;       // units over which it grows to its size at the end of the visible range
    constexpr float MinOccluderRadius = 1.5f; // units; sails are larger, flags aren't
    const glm::mat4 atRest = mover.props[prop] * mover.motion.pivot;
    const glm::vec3 position = atRest[3];
    const float distance =
        std::hypot(glm::distance(glm::vec2(-position.x, position.z), frustum.eyeOnMap), frustum.elevation);
    const bool isSimple = distance > NearDistance;
    if (distance > mover.maxDistance || mover.isSimple != isSimple) return;
    // Perhaps only its shadow is in the picture.
    const float radius = mover.mesh->Radius() + glm::length(mover.mesh->Centre());
    const bool isVisible = frustum.Sees(position - radius, position + radius);
    const bool hasShadow = view.shadow && distance < ShadowDistance;
    if (!isVisible && !hasShadow) return;

    const float phase = position.x * 0.07f + position.z * 0.11f; // so that neighbours don't move alike
    const Swing::Offset offset = mover.motion.swing.At(Clock::Time(), phase);
    const float scale = offset.scale * std::min((mover.maxDistance - distance) / GrowthDistance, 1.0f);
    const glm::mat4 movement =
        glm::translate(glm::mat4(1), offset.position) * glm::scale(glm::mat4_cast(offset.rotation), glm::vec3(scale));
    const glm::mat4 rows = glm::transpose(atRest * movement);
    const Instance instance{{rows[0], rows[1], rows[2]}, {}};

    const bool isOccluder = distance < Instances::MaxOccluderDistance && mover.material <= Landscape::Rimmed &&
                            mover.mesh->Radius() > MinOccluderRadius;
    // Uses its position at rest, as the wind must not make it fade.
    if (isOccluder && beam.Overlaps(position - radius, position + radius))
        FadeIfInWay(mover.pieces[prop], beam, *mover.mesh, 0, mover.mesh->Indices().size(), atRest);
    const float opacity = UpdateOpacity(mover.pieces[prop]);
    if (hasShadow && opacity > 0) view.shadowInstances.push_back(instance);
    if (isVisible && opacity == 1)
        view.instances.push_back(instance);
    else if (isVisible && opacity > 0)
        view.mesh->Fading.push_back(Instances::WithOpacity(instance, opacity));
}
}
