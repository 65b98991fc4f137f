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
constexpr int MinSize = 32; // units along a side; each next size is twice as large
// Units per cell from which every other corner is enough. Water is flat, so it needs fewer.
constexpr int SparseStep = 32, SparseWaterStep = 16;
constexpr int MaxRiverStep = 4; // units per cell; in squares with larger cells, rivers are only painted on the ground
constexpr float SeaDepth = 4;   // units; deeper water isn't painted
// Units per cell in the squares of each region.
constexpr int MinSteps[] = {2, 4, 32}, MaxSteps[] = {16, 32, 64};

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

// Puts the regions side by side into one picture. `sizeOf(region)` is in pixels, `colourOf(region, i)` returns pixel i.
Asset<Texture> JoinRegions(const Landscape& land, auto sizeOf, auto colourOf)
{
    glm::ivec2 size(0);
    for (const Landscape::Region& region : land.regions)
        size = {size.x + sizeOf(region).x, std::max(size.y, sizeOf(region).y)};
    std::vector<Colour> pixels(size_t(size.x * size.y));
    int firstColumn = 0;
    for (const Landscape::Region& region : land.regions)
    {
        const glm::ivec2 regionSize = sizeOf(region);
        for (int y = 0; y < regionSize.y; ++y)
            for (int x = 0; x < regionSize.x; ++x)
                pixels[size_t(y * size.x + firstColumn + x)] = colourOf(region, size_t(y * regionSize.x + x));
        firstColumn += regionSize.x;
    }
    return Asset<Texture>::Make(size.x, size.y, std::move(pixels));
}

// Returns how much the water hides the ground, 0 to 255, as in the water's shader.
uint8_t GetWaterOpacity(const Landscape::Region& region, glm::ivec2 pixel)
{
    constexpr float OpaqueDepth = 2.2f;                                         // units
    const glm::vec2 position = (glm::vec2(pixel) + 0.5f) * float(region.pixel); // from the region's corner
    const glm::ivec2 sample(position / float(region.step) + 0.5f);
    const uint16_t water = region.water[region.IndexOf(sample.x, sample.y)];
    if (!water) return 0;
    const float depth = float(water) / 100 - region.Height(position + glm::vec2(region.low));
    return uint8_t(std::clamp(depth / OpaqueDepth, 0.0f, 1.0f) * 255);
}
}

ViewFrustum::ViewFrustum(const Landscape& land, const Camera& camera, glm::vec2 pictureSize)
{
    constexpr float MaxPlayerCamera = 12; // units above the ground
    eye = camera.Host()->Position();
    eyeOnMap = {-eye.x, eye.z};
    elevation = std::max(0.0f, eye.y - land.Height(eyeOnMap) - MaxPlayerCamera);
    // Left, right, bottom, top and near.
    const glm::mat4 rows = glm::transpose(camera.ToClip(pictureSize));
    for (int i = 0; i < 5; ++i)
        planes[i] = i & 1 ? rows[3] - rows[i / 2] : rows[3] + rows[i / 2];
}

bool ViewFrustum::Sees(glm::vec3 low, glm::vec3 high) const
{
    return std::ranges::all_of(planes, [&](const glm::vec4& plane) {
        const glm::vec3 innermostCorner(plane.x > 0 ? high.x : low.x, plane.y > 0 ? high.y : low.y,
                                        plane.z > 0 ? high.z : low.z);
        return glm::dot(glm::vec3(plane), innermostCorner) + plane.w > 0;
    });
}

GroundSquares::GroundSquares(const Landscape& land) : _land(land)
{
    const Landscape::Region &map = land.regions[Landscape::Map], &around = land.regions[Landscape::Around];
    // Rows of heights have one more than steps, and rows of colours repeat their last pixel: see MakeColours().
    _heightColumns = {map.count.x + 1, map.count.x + around.count.x + 2};
    _colourColumns = {map.Pixels().x + 1, map.Pixels().x + around.Pixels().x + 2};
    for (int i = 0; i < Landscape::RegionCount; ++i)
        for (int step = MinSteps[i]; step <= MaxSteps[i]; step *= 2)
        {
            const Landscape::Region& region = land.regions[size_t(i)];
            const int samples = step / region.step * CellsPerSide; // of the region, along a square
            Level level{.count = region.count / samples, .contents = {}};
            for (int y = 0; y < level.count.y; ++y)
                for (int x = 0; x < level.count.x; ++x)
                    level.contents.push_back(ReadContent(region, glm::ivec2(x, y) * samples, samples));
            _levels[i].push_back(std::move(level));
        }
    const Landscape::Region& far = land.regions[Landscape::Far];
    const glm::ivec2 smallestSquares = far.count * far.step / MinSize;
    _steps.resize(size_t(smallestSquares.x * smallestSquares.y));
}

GroundSquares::Content GroundSquares::ReadContent(const Landscape::Region& region, glm::ivec2 first, int samples)
{
    Content content;
    for (int y = first.y; y <= first.y + samples; ++y)
        for (int x = first.x; x <= first.x + samples; ++x)
        {
            const float ground = region.Height(x, y), water = float(region.water[region.IndexOf(x, y)]) / 100;
            content.minHeight = std::min(content.minHeight, ground);
            content.maxHeight = std::max(content.maxHeight, ground);
            content.hasWater |= water > 0;
            content.isAllWater &= water > 0;
            content.hasSea |= water - ground > SeaDepth;
        }
    return content;
}

std::shared_ptr<Mesh> GroundSquares::MakeMesh(bool isFar)
{
    const int cells = isFar ? CellsPerSide / 2 : CellsPerSide, cellSize = CellsPerSide / cells;
    std::vector<MeshVertex> vertices;
    std::vector<uint32_t> indices;
    for (int y = 0; y <= cells; ++y)
        for (int x = 0; x <= cells; ++x)
            vertices.push_back({{x * cellSize, 0, y * cellSize}, {0, 127, 0, 0}});
    const uint32_t row = uint32_t(cells + 1); // vertices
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
    return JoinRegions(
        _land, [](const Landscape::Region& region) { return region.count + 1; },
        [](const Landscape::Region& region, size_t i) {
            const uint16_t ground = region.heights[i], water = region.water[i];
            return Colour(uint8_t(ground >> 8), uint8_t(ground), uint8_t(water >> 8), uint8_t(water));
        });
}

Asset<Texture> GroundSquares::MakeColours() const
{
    return JoinRegions(
        // The last column is there twice, so that the next region doesn't bleed in.
        _land, [](const Landscape::Region& region) { return region.Pixels() + glm::ivec2(1, 0); },
        [](const Landscape::Region& region, size_t i) {
            const size_t row = size_t(region.Pixels().x), x = std::min(i % (row + 1), row - 1), y = i / (row + 1);
            Colour colour = UnpackColour(region.colours[y * row + x]);
            colour.a = GetWaterOpacity(region, {x, y});
            return colour;
        });
}

void GroundSquares::Update(const ViewFrustum& frustum)
{
    _squares.clear();
    _ground.clear();
    _farGround.clear();
    _water.clear();
    _farWater.clear();
    const Landscape::Region& far = _land.regions[Landscape::Far];
    Divide(frustum, far.low, int(std::bit_ceil(unsigned(std::max(far.count.x, far.count.y) * far.step))));
    // Near ones first: what they hide needn't be drawn.
    std::ranges::sort(_squares, {}, [&](const Square& square) {
        const glm::vec2 offset = glm::vec2(square.low + square.step * CellsPerSide / 2) - frustum.eyeOnMap;
        return glm::dot(offset, offset);
    });
    for (const Square& square : _squares)
        AddInstance(frustum, square);
}

void GroundSquares::AddInstance(const ViewFrustum& frustum, const Square& square)
{
    constexpr float WaveHeight = 0.2f;
    const Content& content = ContentOf(square);
    const int size = square.step * CellsPerSide;
    if (!frustum.Sees(square.low, square.low + size, content.minHeight, content.maxHeight + WaveHeight)) return;
    Instance instance = MakeInstance(square);
    const bool isFineEnough = content.hasSea || square.step <= MaxRiverStep; // rivers need small steps, the sea doesn't
    const bool showsWater = content.isAllWater || (content.hasWater && isFineEnough);
    instance.rows[0].w = content.hasWater && !showsWater; // paints the river on the ground
    (square.isSparse ? _farGround : _ground).push_back(instance);
    if (showsWater) (square.hasSparseWater ? _farWater : _water).push_back(instance);
}

int GroundSquares::FindRegion(glm::ivec2 low, int size) const
{
    const auto& [map, around, far] = _land.regions;
    if (IsWithin(low, size, map)) return Landscape::Map;
    if (!IsOutside(low, size, map)) return -1;
    if (IsWithin(low, size, around)) return Landscape::Around;
    return IsOutside(low, size, around) && IsWithin(low, size, far) ? Landscape::Far : -1;
}

// Adds the square, or its four quarters if it is too coarse for its distance or lies in several regions. isForRiver: it
// is a quarter of a square that was divided only because of its river.
void GroundSquares::Divide(const ViewFrustum& frustum, glm::ivec2 low, int size, bool isForRiver)
{
    if (IsOutside(low, size, _land.regions[Landscape::Far])) return;
    const int region = FindRegion(low, size), step = size / CellsPerSide;
    const glm::vec2 toSquare =
        glm::max(glm::max(glm::vec2(low) - frustum.eyeOnMap, frustum.eyeOnMap - glm::vec2(low + size)), 0.0f);
    const float distance = std::hypot(glm::length(toSquare), frustum.elevation);

    // Squares that are nearer than this share of their size are divided.
    const float detail = region == Landscape::Far ? 0.26f : size > 64 ? 0.3f : 0.36f;
    constexpr float RiverDetail = 0.45f; // for squares with a river
    const bool canBeDrawn = region >= 0 && step <= MaxSteps[region];
    const bool isTooCoarse = !canBeDrawn || (step > MinSteps[region] && distance < float(size) * detail);
    const bool hasCoarseRiver = !isTooCoarse && step > MaxRiverStep && distance < float(size) * RiverDetail &&
                                ContentOf({low, step, region}).hasWater;
    if (isTooCoarse || hasCoarseRiver)
    {
        for (int i = 0; i < 4; ++i)
            Divide(frustum, low + glm::ivec2(i & 1, i >> 1) * (size / 2), size / 2, hasCoarseRiver);
        return;
    }
    // Beside a river, the ground stays as coarse as without it.
    const bool isSparse = step >= SparseStep || (isForRiver && !ContentOf({low, step, region}).hasWater);
    Add({low, step, region, isSparse, isForRiver || step >= SparseWaterStep});
}

void GroundSquares::Add(const Square& square)
{
    _squares.push_back(square);
    const Landscape::Region& far = _land.regions[Landscape::Far];
    const int row = far.count.x * far.step / MinSize, count = square.step * CellsPerSide / MinSize;
    const glm::ivec2 first = (square.low - far.low) / MinSize;
    const uint8_t logOfStep = uint8_t(std::countr_zero(unsigned(square.step)) + square.isSparse);
    for (int y = first.y; y < first.y + count; ++y)
        std::fill_n(&_steps[size_t(y * row + first.x)], count, logOfStep);
}

int GroundSquares::StepAt(glm::ivec2 position) const
{
    const Landscape::Region& far = _land.regions[Landscape::Far];
    if (position.x < far.low.x || position.y < far.low.y || position.x >= far.High().x || position.y >= far.High().y)
        return 1;
    const glm::ivec2 square = (position - far.low) / MinSize;
    return 1 << _steps[size_t(square.y * (far.count.x * far.step / MinSize) + square.x)];
}

const GroundSquares::Content& GroundSquares::ContentOf(const Square& square) const
{
    const int doublings = std::countr_zero(unsigned(square.step / MinSteps[square.region]));
    const Level& level = _levels[square.region][size_t(doublings)];
    const glm::ivec2 index = (square.low - _land.regions[size_t(square.region)].low) / (square.step * CellsPerSide);
    return level.contents[size_t(index.y * level.count.x + index.x)];
}

// drawing/LandShaders.h explains the numbers.
GroundSquares::Instance GroundSquares::MakeInstance(const Square& square) const
{
    const Landscape::Region& region = _land.regions[size_t(square.region)];
    const int half = square.step * CellsPerSide / 2;
    // Returns how many cells a neighbour joins into one of its own.
    const auto joinedCells = [&](int x, int y) {
        const glm::ivec2 inNeighbour = square.low + half + glm::ivec2(x, y) * (half + 1);
        return float(std::max(1, StepAt(inNeighbour) / square.step));
    };
    const float left = joinedCells(-1, 0), right = joinedCells(1, 0);
    const float upper = joinedCells(0, -1), lower = joinedCells(0, 1);
    const glm::ivec2 firstSample = (square.low - region.low) / region.step;
    const int heightColumn = square.region ? _heightColumns[square.region - 1] : 0;
    const int colourColumn = square.region ? _colourColumns[square.region - 1] : 0;
    const glm::vec2 originPixel = -glm::vec2(region.low) / float(region.pixel);

    Instance instance{};
    instance.rows[0] = {square.low.x, square.low.y, square.step, 0};
    instance.rows[1] = {heightColumn + firstSample.x, firstSample.y, square.step / region.step, region.pixel};
    instance.rows[2] = {originPixel.x + float(colourColumn), originPixel.y, left + 256 * right, upper + 256 * lower};
    instance.extra = glm::vec4(heightColumn, 0, heightColumn + region.count.x, region.count.y);
    return instance;
}
}
