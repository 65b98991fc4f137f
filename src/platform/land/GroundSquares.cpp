#include "land/GroundSquares.h"
#include "drawing/Camera.h"
#include <bit>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace Platform
{
namespace
{
constexpr int Smallest = 32;                 // side in units; each next size is twice as large
constexpr int Sparse = 32, SparseWater = 16; // steps from which every other corner is enough; water is flat
constexpr int Painted = 4;                   // in squares with larger steps, rivers are only painted
constexpr float River = 0.45f;               // of a square's size: a nearer one with a river is divided
constexpr float Sea = 4;                     // units of depth
constexpr int Finest[] = {2, 4, 32}, Coarsest[] = {16, 32, 64}; // steps of the regions

bool IsWithin(glm::ivec2 low, int size, const Landscape::Region& region)
{
    return low.x >= region.low.x && low.y >= region.low.y && low.x + size <= region.High().x &&
           low.y + size <= region.High().y;
}
bool IsOutside(glm::ivec2 low, int size, const Landscape::Region& region)
{
    return low.x + size <= region.low.x || low.y + size <= region.low.y || low.x >= region.High().x ||
           low.y >= region.High().y;
}

// Puts the regions side by side into one picture.
Asset<Texture> SideBySide(const Landscape& land, auto sizeOf, auto colourOf)
{
    glm::ivec2 size(0);
    for (const Landscape::Region& region : land.regions)
        size = {size.x + sizeOf(region).x, std::max(size.y, sizeOf(region).y)};
    std::vector<Colour> pixels(size_t(size.x * size.y));
    for (int first = 0; const Landscape::Region& region : land.regions)
    {
        const glm::ivec2 own = sizeOf(region);
        for (int y = 0; y < own.y; ++y)
            for (int x = 0; x < own.x; ++x)
                pixels[size_t(y * size.x + first + x)] = colourOf(region, size_t(y * own.x + x));
        first += own.x;
    }
    return Asset<Texture>::Make(size.x, size.y, std::move(pixels));
}

// Returns how much the water hides the ground, 0 to 255, as in the water's shader.
uint8_t DepthAt(const Landscape::Region& region, glm::ivec2 pixel)
{
    constexpr float Hidden = 2.2f; // units of depth that hide the ground
    const glm::vec2 at = (glm::vec2(pixel) + 0.5f) * float(region.pixel);
    const glm::ivec2 corner(at / float(region.step) + 0.5f);
    const uint16_t water = region.water[region.At(corner.x, corner.y)];
    return water ? uint8_t(std::clamp((float(water) / 100 - region.Height(at + glm::vec2(region.low))) / Hidden, 0.0f,
                                      1.0f) *
                           255)
                 : 0;
}
}

ViewFrustum::ViewFrustum(const Landscape& land, const Camera& camera, glm::vec2 size)
{
    from = camera.Host()->Position();
    eye = {-from.x, from.z};
    up = std::max(0.0f, from.y - land.Height(eye) - 12);
    const glm::mat4 rows = glm::transpose(camera.ToClip(size));
    for (int i = 0; i < 5; ++i)
        planes[i] = i & 1 ? rows[3] - rows[i / 2] : rows[3] + rows[i / 2];
}

bool ViewFrustum::Sees(glm::vec3 low, glm::vec3 high) const
{
    return std::ranges::all_of(planes, [&](const glm::vec4& plane) {
        const glm::vec3 most(plane.x > 0 ? high.x : low.x, plane.y > 0 ? high.y : low.y, plane.z > 0 ? high.z : low.z);
        return glm::dot(glm::vec3(plane), most) + plane.w > 0;
    });
}

GroundSquares::GroundSquares(const Landscape& land) : _land(land)
{
    _heightColumns = {land.regions[0].count.x + 1, land.regions[0].count.x + land.regions[1].count.x + 2};
    _colourColumns = {land.regions[0].Pixels().x + 1, land.regions[0].Pixels().x + land.regions[1].Pixels().x + 2};
    for (int part = 0; part < Landscape::Parts; ++part)
        for (int step = Finest[part]; step <= Coarsest[part]; step *= 2)
        {
            const Landscape::Region& region = land.regions[size_t(part)];
            const int parts = step / region.step * Side; // corners along a square
            Level level{.count = region.count / parts, .spans = {}};
            for (int i = 0; i < level.count.x * level.count.y; ++i)
            {
                Span span;
                for (int y = i / level.count.x * parts; y <= (i / level.count.x + 1) * parts; ++y)
                    for (int x = i % level.count.x * parts; x <= (i % level.count.x + 1) * parts; ++x)
                    {
                        span.least = std::min(span.least, region.Height(x, y));
                        span.most = std::max(span.most, region.Height(x, y));
                        const float water = float(region.water[region.At(x, y)]) / 100;
                        span.hasWater |= water > 0;
                        span.isWater &= water > 0;
                        span.isSea |= water - region.Height(x, y) > Sea;
                    }
                level.spans.push_back(span);
            }
            _levels[part].push_back(std::move(level));
        }
    const glm::ivec2 smallest = land.regions[Landscape::Far].count * land.regions[Landscape::Far].step / Smallest;
    _steps.resize(size_t(smallest.x * smallest.y));
}

std::shared_ptr<Mesh> GroundSquares::MakeMesh(bool isFar)
{
    const int parts = isFar ? Side / 2 : Side, part = Side / parts;
    std::vector<MeshVertex> vertices;
    std::vector<uint32_t> indices;
    const uint32_t row = uint32_t(parts + 1);
    for (int i = 0; i < int(row * row); ++i)
        vertices.push_back({{i % int(row) * part, 0, i / int(row) * part}, {0, 127, 0, 0}});
    for (uint32_t y = 0; y + 1 < row; ++y)
        for (uint32_t x = 0; x + 1 < row; ++x)
        {
            const uint32_t a = y * row + x, b = a + 1, c = a + row, d = c + 1;
            indices.insert(indices.end(), {a, c, d, a, d, b});
        }
    return std::make_shared<Mesh>("Ground", std::move(vertices), std::move(indices));
}

Asset<Texture> GroundSquares::MakeHeights() const
{
    return SideBySide(
        _land, [](const Landscape::Region& region) { return region.count + 1; },
        [](const Landscape::Region& region, size_t i) {
            const uint16_t ground = region.heights[i], water = region.water[i];
            return Colour(uint8_t(ground >> 8), uint8_t(ground), uint8_t(water >> 8), uint8_t(water));
        });
}

Asset<Texture> GroundSquares::MakeColours() const
{
    return SideBySide(
        // Last column twice: the next region must not bleed in.
        _land, [](const Landscape::Region& region) { return region.Pixels() + glm::ivec2(1, 0); },
        [](const Landscape::Region& region, size_t i) {
            const size_t row = size_t(region.Pixels().x), x = std::min(i % (row + 1), row - 1), y = i / (row + 1);
            Colour colour = UnpackColour(region.colours[y * row + x]);
            colour.a = DepthAt(region, {x, y});
            return colour;
        });
}

void GroundSquares::Choose(const ViewFrustum& frustum)
{
    _squares.clear();
    _ground.clear();
    _farGround.clear();
    _water.clear();
    _farWater.clear();
    const Landscape::Region& far = _land.regions[Landscape::Far];
    Divide(frustum, far.low, int(std::bit_ceil(unsigned(std::max(far.count.x, far.count.y) * far.step))));
    std::ranges::sort(_squares, {}, [&](const Square& square) { // near ones hide far ones
        const glm::vec2 away = glm::vec2(square.low + square.step * Side / 2) - frustum.eye;
        return glm::dot(away, away);
    });
    for (const Square& square : _squares)
    {
        const Span& span = SpanOf(square);
        const int size = square.step * Side;
        if (!frustum.Sees(square.low, square.low + size, {span.least, span.most + 0.2f})) continue;
        Instance instance = InstanceOf(square);
        // Rivers far off are painted.
        const bool showsWater = span.isWater || (span.hasWater && (span.isSea || square.step <= Painted));
        instance.rows[0].w = span.hasWater && !showsWater;
        (square.isSparse ? _farGround : _ground).push_back(instance);
        if (showsWater) (square.hasSparseWater ? _farWater : _water).push_back(instance);
    }
}

void GroundSquares::Divide(const ViewFrustum& frustum, glm::ivec2 low, int size, bool isForRiver)
{
    int region = -1;
    if (IsOutside(low, size, _land.regions[Landscape::Far])) return;
    if (IsWithin(low, size, _land.regions[Landscape::Map]))
        region = Landscape::Map;
    else if (!IsOutside(low, size, _land.regions[Landscape::Map]))
        region = -1;
    else if (IsWithin(low, size, _land.regions[Landscape::Around]))
        region = Landscape::Around;
    else if (IsOutside(low, size, _land.regions[Landscape::Around]) &&
             IsWithin(low, size, _land.regions[Landscape::Far]))
        region = Landscape::Far;

    const int step = size / Side;
    const glm::vec2 rest = glm::max(glm::max(glm::vec2(low) - frustum.eye, frustum.eye - glm::vec2(low + size)), 0.0f);
    const bool isKnown = region >= 0 && step <= Coarsest[region];
    const float away = std::hypot(glm::length(rest), frustum.up), fineness = region == Landscape::Far ? 0.26f
                                                                             : size > 64              ? 0.3f
                                                                                                      : 0.36f;
    const bool isNear = !isKnown || (step > Finest[region] && away < float(size) * fineness);
    const bool hasRiver =
        !isNear && step > Painted && away < float(size) * River && SpanOf({low, step, region}).hasWater;
    if (isNear || hasRiver)
    {
        for (int i = 0; i < 4; ++i)
            Divide(frustum, low + glm::ivec2(i & 1, i >> 1) * (size / 2), size / 2, hasRiver);
        return;
    }
    const bool isSparse = step >= Sparse || (isForRiver && !SpanOf({low, step, region}).hasWater);
    _squares.push_back({low, step, region, isSparse, isForRiver || step >= SparseWater});
    const Landscape::Region& far = _land.regions[Landscape::Far];
    const int row = far.count.x * far.step / Smallest;
    const glm::ivec2 first = (low - far.low) / Smallest;
    for (int y = first.y; y < first.y + size / Smallest; ++y)
        std::fill_n(&_steps[size_t(y * row + first.x)], size / Smallest,
                    uint8_t(std::countr_zero(unsigned(step)) + isSparse));
}

int GroundSquares::StepAt(glm::ivec2 at) const
{
    const Landscape::Region& far = _land.regions[Landscape::Far];
    if (at.x < far.low.x || at.y < far.low.y || at.x >= far.High().x || at.y >= far.High().y) return 1;
    const glm::ivec2 place = (at - far.low) / Smallest;
    return 1 << _steps[size_t(place.y * (far.count.x * far.step / Smallest) + place.x)];
}

const GroundSquares::Span& GroundSquares::SpanOf(const Square& square) const
{
    const Level& level =
        _levels[square.region][size_t(std::countr_zero(unsigned(square.step / Finest[square.region])))];
    const glm::ivec2 place = (square.low - _land.regions[size_t(square.region)].low) / (square.step * Side);
    return level.spans[size_t(place.y * level.count.x + place.x)];
}

GroundSquares::Instance GroundSquares::InstanceOf(const Square& square) const
{
    const Landscape::Region& region = _land.regions[size_t(square.region)];
    const int half = square.step * Side / 2, beyond = half + 1;
    const auto joined = [&](int x, int y) {
        return float(std::max(1, StepAt(square.low + half + glm::ivec2(x, y) * beyond) / square.step));
    };
    const glm::ivec2 first = (square.low - region.low) / region.step;
    const int heights = square.region ? _heightColumns[square.region - 1] : 0,
              colours = square.region ? _colourColumns[square.region - 1] : 0;
    const glm::vec2 pixel = -glm::vec2(region.low) / float(region.pixel);
    const glm::vec4 reach(heights, 0, heights + region.count.x, region.count.y);
    return {
        {{square.low.x, square.low.y, square.step, 0},
         {heights + first.x, first.y, square.step / region.step, region.pixel},
         {pixel.x + float(colours), pixel.y, joined(-1, 0) + 256 * joined(1, 0), joined(0, -1) + 256 * joined(0, 1)}},
        {},
        0,
        reach};
}
}
