// Draws a map from above, for the atlas and the minimap.
#include "Plan.h"
#include "Seasons.h"
#include "drawing/PictureFile.h"
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
glm::vec3 Lit(Colour colour, float light) { return glm::min(glm::vec3(colour.r, colour.g, colour.b) * light, 255.0f); }
Colour ToColour(glm::vec3 colour) { return {uint8_t(colour.r), uint8_t(colour.g), uint8_t(colour.b)}; }

// The trees and props that hide the ground from above: a height and a colour for each pixel.
class HighLayer
{
public:
    HighLayer(const Land& land, const Season& season, float pixelSize)
        // Two fine pixels for each pixel, also for a partial last one.
        : _land(land), _pixelSize(pixelSize), _size(glm::vec2(land.size) / pixelSize + 2.0f)
    {
        _heights.resize(size_t(_size.x) * size_t(_size.y));
        _colours.resize(_heights.size());
        AddTrees(season);
    }
    void AddProps()
    {
        for (const Landscape::Prop& prop : _land.drawn.props)
            for (const Landscape::ShapePart& part : _land.drawn.shapes[prop.shape])
            {
                if (part.flags || part.material > Landscape::Glowing) continue; // only opaque parts, as by day
                const Mesh& mesh = *_land.drawn.meshes[part.mesh];
                AddMesh(mesh, part.motion < 0 ? prop.transform
                                              : prop.transform * _land.drawn.motions[size_t(part.motion)].pivot);
            }
    }

    const Colour* At(int x, int y) const // null where the ground is visible
    {
        const size_t index = IndexOf(x, y);
        return _heights[index] > 0 ? &_colours[index] : nullptr;
    }
    bool IsEdge(int x, int y) const // is a pixel beside it much lower?
    {
        constexpr int Distance = 2;     // pixels
        constexpr float MinDrop = 1.2f; // units
        const float maxLower = _heights[IndexOf(x, y)] - MinDrop;
        if (maxLower <= 0 || x < Distance || y < Distance || x >= _size.x - Distance || y >= _size.y - Distance)
            return false;
        return maxLower > std::min({_heights[IndexOf(x - Distance, y)], _heights[IndexOf(x + Distance, y)],
                                    _heights[IndexOf(x, y - Distance)], _heights[IndexOf(x, y + Distance)]});
    }

private:
    size_t IndexOf(int x, int y) const { return size_t(y) * size_t(_size.x) + size_t(x); }
    glm::vec2 CentreOf(int x, int y) const { return (glm::vec2(x, y) + 0.5f) * _pixelSize; } // on the map
    void Put(int x, int y, float aboveGround, Colour colour) // does nothing below a higher one
    {
        if (x < 0 || y < 0 || x >= _size.x || y >= _size.y || aboveGround <= _heights[IndexOf(x, y)]) return;
        _heights[IndexOf(x, y)] = aboveGround;
        _colours[IndexOf(x, y)] = colour;
    }

    void AddTrees(const Season& season)
    {
        constexpr float MinRadius = 0.5f; // units
        const glm::ivec2 squares = _land.drawn.PlantSquares();
        for (int i = 0; i < squares.x * squares.y; ++i)
            for (const Landscape::Plant& plant : _land.drawn.plants[size_t(i)])
            {
                const PlantKind& kind = PlantKinds[plant.kind];
                const glm::ivec2 corner =
                    glm::ivec2(i % squares.x, i / squares.x) * Landscape::Plant::SquareSize - Landscape::PlantMargin;
                const glm::vec2 position = glm::vec2(corner) + plant.PositionInSquare();
                const float radius = kind.crownRadius * float(plant.size) / Landscape::Plant::NormalSize * 0.95f;
                if (radius >= MinRadius && _land.Contains(position)) AddCrown(kind, season, position, radius);
            }
    }
    struct CrownColours
    {
        uint32_t dark, light;
    };
    static CrownColours GetCrownColours(bool isPine, const Season& season, glm::vec2 position)
    {
        if (isPine) return {0x1F4238, 0x5E8650};
        if (season.name != "autumn") return {0x3E6636, 0x9CB85A};
        const bool isRed = Hash(position.x, position.y) < 0.4f;
        return isRed ? CrownColours{0x7E3A2C, 0xD07040} : CrownColours{0x9A6428, 0xEBBE50};
    }
    void AddCrown(const PlantKind& kind, const Season& season, glm::vec2 position, float radius)
    {
        const bool isPine = kind.name == "pine";
        const auto [dark, light] = GetCrownColours(isPine, season, position);
        for (int y = int((position.y - radius) / _pixelSize); y <= int((position.y + radius) / _pixelSize); ++y)
            for (int x = int((position.x - radius) / _pixelSize); x <= int((position.x + radius) / _pixelSize); ++x)
            {
                const glm::vec2 offset = CentreOf(x, y) - position;
                if (glm::length(offset) > radius) continue;
                const float height = (1 - glm::length(offset) / radius) * radius * (isPine ? 2.4f : 1.5f) + 2;
                const float lightness = 0.5f - 0.5f * (offset.x + offset.y) / radius; // lit from the upper left
                Put(x, y, height, Mix(Colour::Hex(dark), Colour::Hex(light), std::clamp(lightness, 0.0f, 1.0f)));
            }
    }
    void AddMesh(const Mesh& mesh, const glm::mat4& transform)
    {
        const std::vector<uint32_t>& indices = mesh.Indices();
        for (size_t i = 0; i + 2 < indices.size(); i += 3)
        {
            const auto corner = [&](size_t k) {
                return glm::vec3(transform * glm::vec4(mesh.Vertices()[indices[i + k]].position, 1));
            };
            const glm::vec3 a = corner(0);
            AddTriangle(a, corner(1) - a, corner(2) - a, mesh.Vertices()[indices[i]].colour);
        }
    }
    // Adds a triangle with the corners a, a + ab and a + ac in the scene.
    void AddTriangle(glm::vec3 a, glm::vec3 ab, glm::vec3 ac, Colour colour)
    {
        const glm::vec3 toSun = glm::normalize(glm::vec3(0.5f, 0.8f, -0.5f));
        const glm::vec3 normal = glm::cross(ab, ac);
        if (std::abs(normal.y) < 1e-3f) return; // upright
        const float towardsSun = glm::dot(normal, toSun) / glm::length(normal) * (normal.y > 0 ? 1.0f : -1.0f);
        const Colour lit = ToColour(Lit(colour, 0.5f + 0.6f * std::max(0.0f, towardsSun)));
        const glm::vec2 aOnMap(-a.x, a.z), abOnMap(-ab.x, ab.z), acOnMap(-ac.x, ac.z);
        const glm::vec2 low = aOnMap + glm::min(glm::vec2(0), glm::min(abOnMap, acOnMap));
        const glm::vec2 high = aOnMap + glm::max(glm::vec2(0), glm::max(abOnMap, acOnMap));
        for (int y = int(low.y / _pixelSize); y <= int(high.y / _pixelSize); ++y)
            for (int x = int(low.x / _pixelSize); x <= int(high.x / _pixelSize); ++x)
            {
                const glm::vec2 position = CentreOf(x, y);
                const float dx = -position.x - a.x, dz = position.y - a.z;
                const float u = (dz * ac.x - dx * ac.z) / normal.y, v = (dx * ab.z - dz * ab.x) / normal.y;
                if (u < 0 || v < 0 || u + v > 1 || !_land.Contains(position)) continue;
                Put(x, y, a.y + ab.y * u + ac.y * v - _land.Height(position), lit);
            }
    }

    const Land& _land;
    const float _pixelSize;      // units
    const glm::ivec2 _size;      // pixels
    std::vector<float> _heights; // above the ground; 0 = nothing there
    std::vector<Colour> _colours;
};

// Returns how bright the ground is: slopes towards the upper left are brighter.
float GetLight(const Land& land, glm::vec2 position)
{
    const float rise = land.Height(position + glm::vec2(1.5f)) - land.Height(position - glm::vec2(1.5f));
    return std::clamp(1.02f + rise * 0.16f, 0.55f, 1.35f);
}

// high: null shows the ground even below trees and props.
glm::vec3 GetCellColour(const Land& land, const HighLayer* high, int x, int y)
{
    const glm::vec2 centre(float(x) + 0.5f, float(y) + 0.5f);
    const size_t cell = land.CellAt(x, y);
    if (const float depth = land.WaterDepth(centre); depth > 0)
        return Lit(Mix(Colour::Hex(0x7FB4BC), Colour::Hex(0x3F7F98), std::min(depth / 2, 1.0f)), 1);
    Colour colour = UnpackColour(land.drawn.regions[Landscape::Map].colours[cell]);
    if (const Colour* cover = high ? high->At(x, y) : nullptr)
        colour = *cover;
    else if (high && land.occupied[cell])
        colour = Colour::Hex(0x6E5A50);
    return Lit(colour, GetLight(land, centre));
}

// The colours of a map's cells.
class CellColours
{
public:
    CellColours(const Land& land, const HighLayer* high) : _land(land), _colours(land.cells.size())
    {
        ForEachRow(land.size.y, [&](int y) {
            for (int x = 0; x < land.size.x; ++x)
                _colours[land.CellAt(x, y)] = GetCellColour(land, high, x, y);
        });
    }
    // Interpolates between the centres of four cells.
    glm::vec3 Interpolate(glm::vec2 position) const
    {
        const glm::vec2 fromCentre = position - 0.5f, low = glm::floor(fromCentre), share = fromCentre - low;
        const auto colour = [&](int x, int y) {
            const glm::ivec2 cell = glm::clamp(glm::ivec2(low) + glm::ivec2(x, y), glm::ivec2(0), _land.size - 1);
            return _colours[_land.CellAt(cell.x, cell.y)];
        };
        const glm::vec3 upper = glm::mix(colour(0, 0), colour(1, 0), share.x);
        const glm::vec3 lower = glm::mix(colour(0, 1), colour(1, 1), share.x);
        return glm::mix(upper, lower, share.y);
    }
    glm::vec3 GetMean(glm::ivec2 low, glm::ivec2 high) const // without `high` itself
    {
        glm::vec3 sum(0);
        for (int y = low.y; y < high.y; ++y)
            for (int x = low.x; x < high.x; ++x)
                sum += _colours[_land.CellAt(x, y)];
        return sum / float((high.x - low.x) * (high.y - low.y));
    }

private:
    const Land& _land;
    std::vector<glm::vec3> _colours;
};
}

std::string DrawPlan(const Land& land, const Season& season, int pixels)
{
    const float pixelSize = float(std::max(land.size.x, land.size.y)) / float(pixels); // units
    const glm::ivec2 size(glm::vec2(land.size) / pixelSize + 0.5f);
    // If pixels are smaller than cells, trees and props are sharper than the ground, and have a dark edge.
    const bool isFine = pixelSize < 1;
    constexpr int Samples = 2; // of trees and props along each side of a fine pixel
    HighLayer high(land, season, isFine ? pixelSize / Samples : 1);
    if (isFine) high.AddProps();
    const CellColours cells(land, isFine ? nullptr : &high);
    const auto getFineColour = [&](int x, int y) {
        const glm::vec2 centre = (glm::vec2(x, y) + 0.5f) * pixelSize;
        const glm::vec3 ground = cells.Interpolate(centre);
        const float light = GetLight(land, centre);
        glm::vec3 sum(0);
        for (int i = 0; i < Samples * Samples; ++i)
        {
            const int sampleX = x * Samples + i % Samples, sampleY = y * Samples + i / Samples;
            const Colour* colour = high.At(sampleX, sampleY);
            sum += colour ? Lit(*colour, high.IsEdge(sampleX, sampleY) ? light * 0.55f : light) : ground;
        }
        return sum / float(Samples * Samples);
    };
    const auto getCoarseColour = [&](int x, int y) {
        const glm::ivec2 first(glm::vec2(x, y) * pixelSize), next(glm::vec2(x + 1, y + 1) * pixelSize);
        return cells.GetMean(first, glm::min(glm::max(next, first + 1), land.size));
    };
    std::vector<Colour> picture(size_t(size.x * size.y));
    ForEachRow(size.y, [&](int y) {
        for (int x = 0; x < size.x; ++x)
        {
            constexpr float ColourStep = 8; // few colours make a small file
            const glm::vec3 colour = isFine ? getFineColour(x, y) : getCoarseColour(x, y);
            picture[size_t(y * size.x + x)] = ToColour(glm::min(glm::round(colour / ColourStep) * ColourStep, 255.0f));
        }
    });
    return EncodePicture(Texture(size.x, size.y, std::move(picture)));
}
