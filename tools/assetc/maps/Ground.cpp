#include "Ground.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

namespace
{
constexpr glm::vec2 Beyond(560); // how far rivers and roads go on outside the border
constexpr float Profile = 2;     // between two heights of a road

float Soft(float t) { return t <= 0 ? 0 : t >= 1 ? 1 : t * t * (3 - 2 * t); }

// Returns noise from 0 to 1 with sharp crests.
float Crests(float x, float y)
{
    float sum = 0, size = 0.6f;
    for (int i = 0; i < 3; ++i, x = x * 2.1f + 3.7f, y = y * 2.1f + 1.3f, size *= 0.45f)
    {
        const float crest = 1 - std::abs(2 * Noise(x, y) - 1);
        sum += crest * crest * size;
    }
    return sum;
}
}

Ground::Ground(const MapText& text)
    : _text(text), _ridges(-Beyond, glm::vec2(text.size) + Beyond), _rivers(-Beyond, glm::vec2(text.size) + Beyond),
      _roads(-Beyond, glm::vec2(text.size) + Beyond)
{
    for (const MapText::Ridge& ridge : text.ridges)
        _ridges.Add(ridge.way, ridge.wide);
    for (const MapText::Flat& flat : text.flats)
        _flatHeights.push_back(flat.hasHeight ? flat.height : Hilly(flat.at));
    for (const MapText::River& river : text.rivers)
        _rivers.Add(river.way, river.wide / 2 + river.valley);
    for (const MapText::Road& road : text.roads)
    {
        std::vector<float> heights;
        for (float at = 0; at < road.way.Length() + Profile; at += Profile)
        {
            const glm::vec2 place = road.way.At(at);
            const Shore shore = Water(place);
            // As high as a bridge.
            heights.push_back(shore.away < 2.5f ? std::max(Watered(place), shore.level + 1.9f) : Watered(place));
        }
        for (int pass = 0; pass < 6; ++pass)
        {
            const std::vector<float> before = heights;
            for (size_t i = 1; i + 1 < heights.size(); ++i)
            {
                const size_t reach = std::min({size_t(3), i, heights.size() - 1 - i});
                float sum = 0;
                for (size_t k = i - reach; k <= i + reach; ++k)
                    sum += before[k];
                heights[i] = sum / float(2 * reach + 1);
            }
        }
        _roadHeights.push_back(std::move(heights));
        _roads.Add(road.way, road.wide / 2 + 30);
    }
}

float Ground::Hilly(glm::vec2 at) const
{
    const float seed = _text.seed * 17.3f;
    float height = _text.height + (Hills(at.x * 0.009f + seed, at.y * 0.009f) - 0.5f) * 2 * _text.rolling +
                   (Noise(at.x * 0.07f, at.y * 0.07f + seed) - 0.5f) * 1.1f +
                   (Noise(at.x * 0.034f + seed, at.y * 0.034f) - 0.5f) * _text.rolling * 0.5f;
    for (const MapText::Hill& hill : _text.hills)
    {
        const float away = glm::distance(at, hill.at);
        if (away > hill.radius * 1.25f) continue;
        const float wobble = 1 + 0.36f * (Noise(at.x * 0.025f + hill.at.x, at.y * 0.025f) - 0.5f),
                    share = Soft((hill.radius * wobble - away) / (hill.radius * wobble - hill.top));
        height += hill.height * share +
                  hill.rough * 4 * share * (1 - share) * (Crests(at.x * 0.03f + seed, at.y * 0.03f) - 0.4f);
    }
    _ridges.Near(at, [&](const CurveFinder::Spot& spot) {
        const MapText::Ridge& ridge = _text.ridges[spot.curve];
        const float ends = Soft(std::min(spot.along, ridge.way.Length() - spot.along) / ridge.wide + 0.15f);
        const float share = Soft(1 - spot.away / ridge.wide) * ends;
        height += share * (ridge.height * (0.7f + 0.6f * Noise(at.x * 0.014f + seed, at.y * 0.014f)) +
                           ridge.rough * (Crests(at.x * 0.014f, at.y * 0.014f + seed) - 0.35f) * 2);
    });
    const glm::vec2 out = glm::max(glm::max(-at, at - glm::vec2(_text.size)), 0.0f);
    if (const float away = glm::length(out); away > 0)
    {
        const float share = Soft(away / _text.borderWide), peaks = Crests(at.x * 0.0042f + seed, at.y * 0.0042f);
        height += share * _text.borderHeight * (0.25f + 1.5f * peaks) +
                  Soft(away / 60) * 14 * (Crests(at.x * 0.016f, at.y * 0.016f) - 0.25f);
    }
    return height;
}

Ground::Shore Ground::Water(glm::vec2 at) const
{
    Shore shore;
    _rivers.Near(at, [&](const CurveFinder::Spot& spot) {
        const MapText::River& river = _text.rivers[spot.curve];
        const float half = river.wide / 2 * (0.86f + 0.4f * Noise(spot.along * 0.045f, float(spot.curve) + 3)),
                    away = spot.away - half;
        if (away < shore.away) shore = {std::lerp(river.from, river.to, spot.along / river.way.Length()), away};
    });
    for (const MapText::Lake& lake : _text.lakes)
    {
        const float rough = glm::distance(at, lake.area.middle) - lake.area.radius;
        if (rough > lake.valley + 8) continue;
        const float away = -lake.area.Inside(at) + (Noise(at.x * 0.09f, at.y * 0.09f) - 0.5f) * 9;
        if (away < shore.away) shore = {lake.level, away};
    }
    return shore;
}

float Ground::Watered(glm::vec2 at) const
{
    float height = Hilly(at);
    for (size_t i = 0; i < _text.flats.size(); ++i)
    {
        const MapText::Flat& flat = _text.flats[i];
        glm::vec2 from = at - flat.at;
        float away = glm::length(from);
        if (away > glm::length(flat.half) + flat.edge) continue;
        const float c = std::cos(flat.turn), s = std::sin(flat.turn);
        from = {from.x * c + from.y * s, from.y * c - from.x * s};
        away = flat.isRound ? away - flat.half.x : glm::length(glm::max(glm::abs(from) - flat.half, 0.0f));
        height = std::lerp(_flatHeights[i], height, Soft(away / flat.edge));
    }
    // Digs a bed below the water, with banks that rise to the land around.
    const auto dig = [&](float away, float level, float deep, float valley) {
        const float bank = level + 0.25f + std::min(std::max(away, 0.0f) * 0.3f, 1.1f);
        const float bed = level + 0.25f - std::min(-away * 0.6f, deep);
        height = away < 0 ? bed : std::lerp(bank, height, Soft(away / valley));
    };
    _rivers.Near(at, [&](const CurveFinder::Spot& spot) {
        const MapText::River& river = _text.rivers[spot.curve];
        const float half = river.wide / 2 * (0.86f + 0.4f * Noise(spot.along * 0.045f, float(spot.curve) + 3));
        dig(spot.away - half, std::lerp(river.from, river.to, spot.along / river.way.Length()), river.deep,
            river.valley);
    });
    for (const MapText::Lake& lake : _text.lakes)
        if (glm::distance(at, lake.area.middle) < lake.area.radius + lake.valley + 8)
            dig(-lake.area.Inside(at) + (Noise(at.x * 0.09f, at.y * 0.09f) - 0.5f) * 9, lake.level, lake.deep,
                lake.valley);
    return height;
}

float Ground::RoadHeight(size_t road, float along) const
{
    const std::vector<float>& heights = _roadHeights[road];
    const float at = std::clamp(along / Profile, 0.0f, float(heights.size()) - 1.001f);
    return std::lerp(heights[size_t(at)], heights[size_t(at) + 1], at - std::floor(at));
}

float Ground::Height(glm::vec2 at) const
{
    const float height = Watered(at);
    float most = 0, sum = 0, weights = 0;
    _roads.Near(at, [&](const CurveFinder::Spot& spot) {
        const float own = RoadHeight(spot.curve, spot.along), shoulder = 5 + std::abs(own - height) * 1.9f;
        const float share = 1 - Soft((spot.away - _text.roads[spot.curve].wide / 2 - 0.5f) / std::min(shoulder, 29.0f));
        most = std::max(most, share);
        sum += own * share * share;
        weights += share * share;
    });
    if (most <= 0) return height;
    return std::lerp(height, sum / weights, most * std::clamp(Water(at).away / 2.5f, 0.0f, 1.0f));
}

Ground::OnRoad Ground::Road(glm::vec2 at) const
{
    OnRoad best;
    _roads.Near(at, [&](const CurveFinder::Spot& spot) {
        const MapText::Road& road = _text.roads[spot.curve];
        if (const float beyond = spot.away - road.wide / 2; beyond < best.beyond)
            best = {&road, beyond, spot.along, RoadHeight(spot.curve, spot.along)};
    });
    return best;
}
