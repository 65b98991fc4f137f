#include "Ground.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

namespace
{
constexpr glm::vec2 Margin(560); // units outside the border in which ridges, rivers and roads go on
constexpr float RoadSampleSpacing = 2;
constexpr float MaxRoadDistance = 30; // units from a road up to which it changes the ground

// Rises smoothly from 0 to 1 as t does.
float SmoothStep(float t) { return t <= 0 ? 0 : t >= 1 ? 1 : t * t * (3 - 2 * t); }

// Returns noise from 0 to 1 with sharp crests.
float Crests(float x, float y)
{
    float sum = 0, weight = 0.6f;
    for (int octave = 0; octave < 3; ++octave)
    {
        const float crest = 1 - std::abs(2 * Noise(x, y) - 1);
        sum += crest * crest * weight;
        x = x * 2.1f + 3.7f;
        y = y * 2.1f + 1.3f;
        weight *= 0.45f;
    }
    return sum;
}

// Replaces each height by the mean of its neighbours, several times.
void Smooth(std::vector<float>& heights)
{
    constexpr int Passes = 6;
    constexpr size_t MaxNeighbours = 3; // at each side
    for (int pass = 0; pass < Passes; ++pass)
    {
        const std::vector<float> previous = heights;
        for (size_t i = 1; i + 1 < heights.size(); ++i)
        {
            const size_t neighbours = std::min({MaxNeighbours, i, heights.size() - 1 - i});
            float sum = 0;
            for (size_t k = i - neighbours; k <= i + neighbours; ++k)
                sum += previous[k];
            heights[i] = sum / float(2 * neighbours + 1);
        }
    }
}
}

Ground::Ground(const MapText& text)
    : _text(text), _ridges(-Margin, glm::vec2(text.size) + Margin), _rivers(-Margin, glm::vec2(text.size) + Margin),
      _roads(-Margin, glm::vec2(text.size) + Margin)
{
    // Each step uses the ones before: flats are as high as the hills, and roads as the ground with its water.
    for (const MapText::Ridge& ridge : text.ridges)
        _ridges.Add(ridge.path, ridge.width);
    for (const MapText::Flat& flat : text.flats)
        _flatHeights.push_back(flat.hasHeight ? flat.height : HillHeight(flat.position));
    for (const MapText::River& river : text.rivers)
        _rivers.Add(river.path, river.width / 2 + river.valley);
    for (const MapText::Road& road : text.roads)
    {
        _roadHeights.push_back(MakeRoadHeights(road));
        _roads.Add(road.path, road.width / 2 + MaxRoadDistance);
    }
}

std::vector<float> Ground::MakeRoadHeights(const MapText::Road& road) const
{
    constexpr float BridgeHeight = 1.9f; // above the water
    std::vector<float> heights;
    for (float along = 0; along < road.path.Length() + RoadSampleSpacing; along += RoadSampleSpacing)
    {
        const glm::vec2 position = road.path.PositionAt(along);
        const Shore shore = NearestShore(position);
        const float height = HeightWithoutRoads(position);
        heights.push_back(shore.distance < 2.5f ? std::max(height, shore.level + BridgeHeight) : height);
    }
    Smooth(heights);
    return heights;
}

float Ground::HillHeight(glm::vec2 position) const
{
    const float x = position.x, y = position.y;
    const float seed = _text.seed * 17.3f;
    float height = _text.height + (Hills(x * 0.009f + seed, y * 0.009f) - 0.5f) * 2 * _text.rolling +
                   (Noise(x * 0.07f, y * 0.07f + seed) - 0.5f) * 1.1f +
                   (Noise(x * 0.034f + seed, y * 0.034f) - 0.5f) * _text.rolling * 0.5f;
    for (const MapText::Hill& hill : _text.hills)
    {
        const float distance = glm::distance(position, hill.position);
        if (distance > hill.radius * 1.25f) continue;
        const float wobble = 1 + 0.36f * (Noise(x * 0.025f + hill.position.x, y * 0.025f) - 0.5f);
        const float share = SmoothStep((hill.radius * wobble - distance) / (hill.radius * wobble - hill.topRadius));
        height += hill.height * share +
                  hill.roughness * 4 * share * (1 - share) * (Crests(x * 0.03f + seed, y * 0.03f) - 0.4f);
    }
    _ridges.ForEachNear(position, [&](const CurveFinder::Match& match) {
        const MapText::Ridge& ridge = _text.ridges[match.curve];
        const float toEnd = std::min(match.along, ridge.path.Length() - match.along);
        const float share = SmoothStep(1 - match.distance / ridge.width) * SmoothStep(toEnd / ridge.width + 0.15f);
        height += share * (ridge.height * (0.7f + 0.6f * Noise(x * 0.014f + seed, y * 0.014f)) +
                           ridge.roughness * (Crests(x * 0.014f, y * 0.014f + seed) - 0.35f) * 2);
    });
    const glm::vec2 outside = glm::max(glm::max(-position, position - glm::vec2(_text.size)), 0.0f);
    if (const float distance = glm::length(outside); distance > 0) // the mountains around the map
    {
        const float share = SmoothStep(distance / _text.borderWidth);
        const float peaks = Crests(x * 0.0042f + seed, y * 0.0042f);
        height += share * _text.borderHeight * (0.25f + 1.5f * peaks) +
                  SmoothStep(distance / 60) * 14 * (Crests(x * 0.016f, y * 0.016f) - 0.25f);
    }
    return height;
}

Ground::Shore Ground::RiverShore(const CurveFinder::Match& match) const
{
    const MapText::River& river = _text.rivers[match.curve];
    const float variation = 0.86f + 0.4f * Noise(match.along * 0.045f, float(match.curve) + 3);
    const float halfWidth = river.width / 2 * variation;
    return {.level = std::lerp(river.startLevel, river.endLevel, match.along / river.path.Length()),
            .distance = match.distance - halfWidth};
}

float Ground::DistanceToLake(const MapText::Lake& lake, glm::vec2 position)
{
    return -lake.area.DistanceInside(position) + (Noise(position.x * 0.09f, position.y * 0.09f) - 0.5f) * 9;
}

Ground::Shore Ground::NearestShore(glm::vec2 position) const
{
    Shore nearest;
    _rivers.ForEachNear(position, [&](const CurveFinder::Match& match) {
        const Shore shore = RiverShore(match);
        if (shore.distance < nearest.distance) nearest = shore;
    });
    for (const MapText::Lake& lake : _text.lakes)
    {
        const float fromCircle = glm::distance(position, lake.area.centre) - lake.area.radius;
        if (fromCircle > lake.valley + 8) continue; // 8: DistanceToLake() moves the shore by up to 4.5
        const float distance = DistanceToLake(lake, position);
        if (distance < nearest.distance) nearest = {lake.level, distance};
    }
    return nearest;
}

float Ground::HeightWithoutRoads(glm::vec2 position) const
{
    float height = HillHeight(position);
    for (size_t i = 0; i < _text.flats.size(); ++i)
    {
        const MapText::Flat& flat = _text.flats[i];
        const glm::vec2 offset = position - flat.position;
        const float fromCentre = glm::length(offset);
        if (fromCentre > glm::length(flat.halfSize) + flat.edge) continue;
        const float c = std::cos(flat.turn), s = std::sin(flat.turn);
        const glm::vec2 local(offset.x * c + offset.y * s, offset.y * c - offset.x * s);
        const float outside =
            flat.isRound ? fromCentre - flat.halfSize.x : glm::length(glm::max(glm::abs(local) - flat.halfSize, 0.0f));
        height = std::lerp(_flatHeights[i], height, SmoothStep(outside / flat.edge));
    }
    // Digs a bed below the water, with banks that rise to the land around. At the edge, they are a little above the
    // water.
    const auto dig = [&](Shore shore, float depth, float valley) {
        const float bank = shore.level + 0.25f + std::min(std::max(shore.distance, 0.0f) * 0.3f, 1.1f);
        const float bed = shore.level + 0.25f - std::min(-shore.distance * 0.6f, depth);
        height = shore.distance < 0 ? bed : std::lerp(bank, height, SmoothStep(shore.distance / valley));
    };
    _rivers.ForEachNear(position, [&](const CurveFinder::Match& match) {
        const MapText::River& river = _text.rivers[match.curve];
        dig(RiverShore(match), river.depth, river.valley);
    });
    for (const MapText::Lake& lake : _text.lakes)
        if (glm::distance(position, lake.area.centre) < lake.area.radius + lake.valley + 8)
            dig({lake.level, DistanceToLake(lake, position)}, lake.depth, lake.valley);
    return height;
}

float Ground::RoadHeight(size_t road, float along) const
{
    const std::vector<float>& heights = _roadHeights[road];
    const float sample = std::clamp(along / RoadSampleSpacing, 0.0f, float(heights.size()) - 1.001f);
    return std::lerp(heights[size_t(sample)], heights[size_t(sample) + 1], sample - std::floor(sample));
}

float Ground::Height(glm::vec2 position) const
{
    const float height = HeightWithoutRoads(position);
    float maxShare = 0, sum = 0, weights = 0; // of the roads nearby
    _roads.ForEachNear(position, [&](const CurveFinder::Match& match) {
        const float roadHeight = RoadHeight(match.curve, match.along);
        const float shoulder = 5 + std::abs(roadHeight - height) * 1.9f; // width of the slope beside the road
        const float fromEdge = match.distance - _text.roads[match.curve].width / 2 - 0.5f;
        // The slope ends before the road is too far away to be found, or the ground would have a step there.
        const float share = 1 - SmoothStep(fromEdge / std::min(shoulder, MaxRoadDistance - 1));
        maxShare = std::max(maxShare, share);
        sum += roadHeight * share * share;
        weights += share * share;
    });
    if (maxShare <= 0) return height;
    const float onLand = std::clamp(NearestShore(position).distance / 2.5f, 0.0f, 1.0f); // rivers are left to bridges
    return std::lerp(height, sum / weights, maxShare * onLand);
}

Ground::RoadMatch Ground::NearestRoad(glm::vec2 position) const
{
    RoadMatch nearest;
    _roads.ForEachNear(position, [&](const CurveFinder::Match& match) {
        const MapText::Road& road = _text.roads[match.curve];
        const float distance = match.distance - road.width / 2;
        if (distance < nearest.distance) nearest = {&road, distance, match.along};
    });
    return nearest;
}
