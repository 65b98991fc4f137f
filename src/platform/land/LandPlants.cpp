// The plants of a LandView.
#include "land/Instances.h"
#include "land/LandView.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace Platform
{
namespace
{
using Instances::MapPosition;
using Instances::MaxOccluderDistance;
using Instances::Scaled;
using Instances::ScenePosition;
using Instances::WithOpacity;

constexpr float HalfSquare = Landscape::Plant::SquareSize / 2;
constexpr float NearDistance = 76; // units; plants in nearer groves are chosen one by one

// Returns the level of detail of a plant.
size_t FindLevel(const Landscape::PlantKind& kind, float distance)
{
    const size_t level = distance < kind.maxDistances[0] ? 0 : distance < kind.maxDistances[1] ? 1 : 2;
    return distance < kind.maxDistances[level] ? level : DetailFade::Hidden;
}

// eye: x and y on the map, then the elevation.
float DistanceTo(const RenderQueue::Instance& plant, glm::vec3 eye)
{
    return glm::length(glm::vec3(MapPosition(plant), 0) - eye);
}

struct FarPlants // the plants of one kind in a far grove
{
    size_t level; // of detail
    float count;  // to draw, as some stand for all of them; the fraction is a plant that is still growing
};
// Woods get thinner with the distance, fields stay whole. At the end of the visible range, plants disappear one by one.
FarPlants ChooseFarPlants(const Landscape::PlantKind& kind, size_t count, float distance)
{
    constexpr float DenseDistance = NearDistance - HalfSquare, EdgeOfRange = 15; // units
    const bool castsShadow = kind.shadowDistance > 0; // trees, rocks and bushes, but no crops
    const float density = castsShadow ? std::clamp(std::pow(DenseDistance / distance, 1.5f), 0.1f, 1.0f) : 1;
    const float range = std::max(kind.maxDistances[1], kind.maxDistances[2]);
    return {.level = size_t(distance < kind.maxDistances[1] ? 1 : 2),
            .count = float(count) * density * std::clamp((range - distance) / EdgeOfRange, 0.0f, 1.0f)};
}

// Returns the part of a crop's height to show. Between a low camera and the player's knees, the crop stays below the
// line of sight.
float GetCropScale(const RenderQueue::Instance& plant, float cropHeight, const ViewFrustum& frustum)
{
    constexpr float KneesBelowChest = 0.75f, Margin = 0.15f; // units; the margin is below the line of sight
    constexpr float MinScale = 0.3f;
    // Units beside the line of sight: up to the first the crop is cut, from the second on it has its full height.
    constexpr float CutWidth = 2.5f, FullWidth = 9;
    if (!OcclusionFader::Target) return 1;
    const glm::vec3 target = *OcclusionFader::Target;
    const glm::vec2 toTarget = glm::vec2(-target.x, target.z) - frustum.eyeOnMap;
    const glm::vec2 toPlant = MapPosition(plant) - frustum.eyeOnMap;
    const float squared = std::max(glm::dot(toTarget, toTarget), 1e-6f);
    const float fraction = glm::clamp(glm::dot(toPlant, toTarget) / squared, 0.0f, 1.0f); // of the way to the target
    const float lineOfSight = glm::mix(frustum.eye.y, target.y - KneesBelowChest, fraction);
    const float maxHeight = lineOfSight - Margin - ScenePosition(plant).y;
    const float fromLine = glm::distance(toPlant, toTarget * fraction);
    return glm::mix(std::clamp(maxHeight / cropHeight, MinScale, 1.0f), 1.0f,
                    glm::smoothstep(CutWidth, FullWidth, fromLine));
}
}

void LandView::UpdatePlants(const ViewFrustum& frustum)
{
    ClearPlants();
    std::erase_if(_fadingPlants, [](const FadingPlant& plant) { return plant.fading.IsOver(); });
    if (HasJumped()) _fades.clear();
    for (auto& [plants, fade] : _fades)
        fade.isFinished = true; // unless UpdateFade() is called for it again
    for (size_t i = 0; i < _groves.size(); ++i)
    {
        const DrawnLand::Grove& grove = _groves[i];
        if (grove.plants.empty()) continue;
        const glm::vec2 centre(-(grove.low.x + grove.high.x) / 2, (grove.low.z + grove.high.z) / 2);
        const float distance = std::hypot(glm::distance(centre, frustum.eyeOnMap), frustum.elevation);
        const float lastDistance = glm::distance(glm::vec3(centre, 0), _lastEye) - HalfSquare;
        const bool isVisible = frustum.Sees(grove.low, grove.high);
        if (isVisible) PutOnDrawnGround(i);
        if (distance < NearDistance)
            AddNearPlants(grove, frustum, isVisible, lastDistance);
        else if (isVisible)
            AddFarPlants(grove, distance - HalfSquare, lastDistance);
    }
    std::erase_if(_fades, [](const auto& entry) { return entry.second.isFinished; });
    AddLowPlants(frustum);
    for (KindView& kind : _kinds)
    {
        for (size_t level = 0; level < DetailFade::Levels; ++level)
            kind.meshes[level]->Instances.emplace_back(kind.instances[level]);
        if (kind.shadow) kind.shadow->Instances.assign({kind.shadowInstances});
    }
}

void LandView::ClearPlants()
{
    for (KindView& kind : _kinds)
    {
        for (size_t level = 0; level < DetailFade::Levels; ++level)
        {
            kind.meshes[level]->Instances.clear();
            kind.meshes[level]->Fading.clear();
            kind.instances[level].clear();
        }
        kind.shadowInstances.clear();
    }
}

// Puts plants on the ground as it is drawn. Far ground has fewer corners: without its ridges, trees would hang in the
// sky.
void LandView::PutOnDrawnGround(size_t grove)
{
    const Landscape& land = _land->land;
    const int columns = land.PlantSquares().x, index = int(grove);
    const glm::ivec2 corner =
        glm::ivec2(index % columns, index / columns) * Landscape::Plant::SquareSize - Landscape::PlantMargin;
    const int step = _squares->StepAt(corner);
    if (std::exchange(_groundSteps[grove], step) == step) return;
    const std::vector<Instance>& plants = _land->groves[grove].plants;
    for (size_t i = 0; i < plants.size(); ++i)
    {
        const glm::vec2 position = MapPosition(plants[i]);
        _groves[grove].plants[i].rows[1].w = plants[i].rows[1].w + land.Height(position, step) - land.Height(position);
    }
}

void LandView::AddFarPlants(const DrawnLand::Grove& grove, float distance, float lastDistance)
{
    for (const DrawnLand::Grove::PlantRange& range : grove.ranges)
    {
        const Landscape::PlantKind& kind = _land->land.kinds[range.kind];
        KindView& view = _kinds[range.kind];
        const FarPlants far = ChooseFarPlants(kind, range.count, distance);
        const size_t lastLevel = ChooseFarPlants(kind, range.count, lastDistance).level;
        const size_t grownCount(far.count);
        const std::span<const Instance> grown(&grove.plants[range.first], grownCount);
        const DetailFade* fade = UpdateFade(&range, lastLevel, far.level);
        for (size_t level = 0; level < DetailFade::Levels; ++level)
        {
            const float opacity = fade ? fade->opacities[level] : float(level == far.level);
            if (grownCount && opacity == 1)
                view.meshes[level]->Instances.emplace_back(grown);
            else if (opacity > 0)
                for (const Instance& plant : grown)
                    view.meshes[level]->Fading.push_back(WithOpacity(plant, opacity));
        }
        if (const float scale = far.count - float(grownCount); scale > 0) // the next plant is still growing
            view.instances[far.level].push_back(Scaled(grove.plants[range.first + grownCount], glm::vec3(scale)));
    }
}

void LandView::AddNearPlants(const DrawnLand::Grove& grove, const ViewFrustum& frustum, bool isVisible,
                             float lastDistance)
{
    constexpr glm::vec3 ShadowScale(0.8f, 0.93f, 0.8f); // or the coarser mesh would shade the finer one
    const OcclusionFader::Beam beam(frustum.eye);
    const bool wasNear = lastDistance < NearDistance - HalfSquare;
    for (const auto& [kindIndex, first, count] : grove.ranges)
    {
        const Landscape::PlantKind& kind = _land->land.kinds[kindIndex];
        KindView& view = _kinds[kindIndex];
        const FarPlants lastFar = ChooseFarPlants(kind, count, lastDistance);
        for (uint32_t i = 0; i < count; ++i)
        {
            const Instance& plant = grove.plants[first + i];
            const float distance = DistanceTo(plant, _eye);
            const size_t level = FindLevel(kind, distance);
            // In a far grove, only the first plants were drawn, and the last of them may have been growing.
            const float lastScale = wasNear ? 1 : std::clamp(lastFar.count - float(i), 0.0f, 1.0f);
            size_t lastLevel = lastScale > 0 ? lastFar.level : DetailFade::Hidden;
            if (wasNear) lastLevel = FindLevel(kind, DistanceTo(plant, _lastEye));
            const DetailFade* fade =
                UpdateFade(&plant, lastLevel, level, lastLevel < DetailFade::Hidden ? lastScale : 1);
            if (isVisible && (level < DetailFade::Hidden || fade))
                AddNearPlant(plant, fade, level, view, frustum, beam);
            if (distance < kind.shadowDistance) view.shadowInstances.push_back(Scaled(plant, ShadowScale));
        }
    }
}

void LandView::AddNearPlant(const Instance& plant, const DetailFade* fade, size_t level, KindView& view,
                            const ViewFrustum& frustum, const OcclusionFader::Beam& beam)
{
    const float opacity = DistanceTo(plant, _eye) < MaxOccluderDistance ? UpdateOpacity(plant, view, beam) : 1;
    const float scale = fade ? fade->scale : 1, cropHeight = view.crop.height;
    const float heightScale = cropHeight > 0 ? scale * GetCropScale(plant, cropHeight, frustum) : scale;
    const bool isFullSize = cropHeight == 0 && scale == 1;
    const Instance scaled = isFullSize ? plant : Scaled(plant, {scale, heightScale, scale});
    for (size_t i = 0; i < DetailFade::Levels; ++i)
    {
        const float opacityOfLevel = opacity * (fade ? fade->opacities[i] : float(i == level));
        if (opacityOfLevel == 1)
            view.instances[i].push_back(scaled);
        else if (opacityOfLevel > 0)
            view.meshes[i]->Fading.push_back(WithOpacity(scaled, opacityOfLevel));
    }
}

// Advances the change of a plant, or of one kind in a far grove, between levels of detail. Returns null if there is
// none.
const DetailFade* LandView::UpdateFade(const void* plants, size_t lastLevel, size_t level, float scale)
{
    constexpr float ChangeSeconds = 0.15f;
    auto found = _fades.find(plants);
    if (found == _fades.end())
    {
        const bool isUnchanged = lastLevel == level && scale == 1;
        if (isUnchanged || HasJumped()) return nullptr;
        found = _fades.try_emplace(plants).first;
        found->second.Reset(lastLevel);
        found->second.scale = scale;
    }
    found->second.Advance(level, _frameTime, ChangeSeconds);
    return &found->second;
}

// Shows grass and flowers. They grow out of the ground as the camera approaches. Right before the camera they shrink,
// so that none looks larger than at the player's feet.
void LandView::AddLowPlants(const ViewFrustum& frustum)
{
    constexpr int SquareSize = Landscape::Plant::SquareSize;
    constexpr float MinDistance = 1.2f;                  // units; nearer plants have a size of 0
    constexpr float MinFullSize = 5, MaxFullSize = 12;   // units from the camera to plants of full size
    constexpr float MaxVisible = 36, GrowthDistance = 7; // units
    const float fullSize = OcclusionFader::Target ? std::clamp(glm::distance(*OcclusionFader::Target, frustum.eye),
                                                               MinFullSize, MaxFullSize)
                                                  : MaxFullSize;
    const float visible = MaxVisible * World::PlantRange;
    const glm::vec2 eye = frustum.eyeOnMap;
    const glm::ivec2 squares = _land->land.PlantSquares();
    const glm::ivec2 first((eye - visible + float(Landscape::PlantMargin)) / float(SquareSize));
    const glm::ivec2 last((eye + visible + float(Landscape::PlantMargin)) / float(SquareSize));
    const auto addGrove = [&](const DrawnLand::Grove& grove) {
        for (const auto& [kind, firstPlant, count] : grove.ranges)
            for (uint32_t i = 0; i < count; ++i)
            {
                const Instance& plant = grove.plants[firstPlant + i];
                const float rangeOfPlant = 1 - 0.12f * float(i % 4); // they get sparser with the distance
                const float range = _land->land.kinds[kind].maxDistances[0] * World::PlantRange * rangeOfPlant;
                const float distance = std::hypot(glm::distance(MapPosition(plant), eye), frustum.elevation);
                const float scale = std::min(
                    {1.0f, (range - distance) / GrowthDistance, (distance - MinDistance) / (fullSize - MinDistance)});
                if (scale > 0) _kinds[kind].instances[0].push_back(Scaled(plant, glm::vec3(scale)));
            }
    };
    for (int y = std::max(first.y, 0); y <= std::min(last.y, squares.y - 1); ++y)
        for (int x = std::max(first.x, 0); x <= std::min(last.x, squares.x - 1); ++x)
        {
            const int square = y * squares.x + x;
            LowGrove& cached = _lowGroves[size_t(y % 4 * 4 + x % 4)];
            if (cached.square != square) cached = {square, _land->MakeGrove(square, true)};
            if (frustum.Sees(cached.grove.low, cached.grove.high)) addGrove(cached.grove);
        }
}

// Fades a plant that is in the way, and returns its opacity.
float LandView::UpdateOpacity(const Instance& plant, const KindView& kind, const OcclusionFader::Beam& beam)
{
    if (!kind.occluder) return 1;
    const auto& [x, y, z] = plant.rows;
    const glm::mat4 transform = glm::transpose(glm::mat4(x, y, z, glm::vec4(0, 0, 0, 1)));
    const OcclusionFader::Obstruction obstruction = beam.FindObstruction(*kind.occluder, transform);
    const bool isInWay = obstruction != OcclusionFader::Obstruction::None;
    auto found = std::ranges::find(_fadingPlants, &plant, &FadingPlant::plant);
    if (found == _fadingPlants.end() && !isInWay) return 1;
    if (found == _fadingPlants.end()) found = _fadingPlants.insert(found, {&plant});
    if (isInWay) found->fading.MarkObstructing(obstruction);
    // All trees in the way together hide no more than one.
    return found->fading.UpdateOpacity(OcclusionFader::GhostOpacity / float(_fadingPlants.size()));
}
}
