#include "land/Landscape.h"
#include <cstring>
#include <glm/common.hpp>
#include <stdexcept>

namespace Platform
{
namespace
{
constexpr char Sign[4] = {'L', 'A', 'N', '4'};

// Reads fields from a file. Writer adds them to one: both use the same list of fields.
class Reader
{
public:
    explicit Reader(std::string_view bytes) : _rest(bytes) {}
    void Bytes(void* to, size_t size)
    {
        if (size > _rest.size()) throw std::runtime_error("the landscape is cut off");
        if (size) std::memcpy(to, _rest.data(), size);
        _rest.remove_prefix(size);
    }
    template<class T> void List(std::vector<T>& list, size_t sizeOfOne)
    {
        uint32_t count = 0;
        Bytes(&count, sizeof count);
        if (count > _rest.size() / sizeOfOne) throw std::runtime_error("the landscape is cut off");
        list.resize(count);
    }

private:
    std::string_view _rest;
};
class Writer
{
public:
    std::string bytes{};
    void Bytes(const void* from, size_t size) { bytes.append(static_cast<const char*>(from), size); }
    template<class T> void List(const std::vector<T>& list, size_t)
    {
        const uint32_t count = uint32_t(list.size());
        Bytes(&count, sizeof count);
    }
};

void One(auto& file, auto& value) { file.Bytes(&value, sizeof value); }
void Plain(auto& file, auto& list)
{
    file.List(list, sizeof list[0]);
    file.Bytes(list.data(), list.size() * sizeof list[0]);
}

struct Corner // of a mesh, whose triangles share no corners
{
    glm::vec3 position;
    int8_t normal[4];
    Colour colour;
};
void MeshOf(Writer& file, const std::shared_ptr<Mesh>& mesh)
{
    std::vector<Corner> corners;
    for (const uint32_t index : mesh->Indices())
        if (const MeshVertex& vertex = mesh->Vertices()[index]; true)
            corners.push_back(
                {vertex.position, {vertex.normal[0], vertex.normal[1], vertex.normal[2], 0}, vertex.colour});
    Plain(file, corners);
}
void MeshOf(Reader& file, std::shared_ptr<Mesh>& mesh)
{
    std::vector<Corner> corners;
    Plain(file, corners);
    std::vector<MeshVertex> vertices;
    std::vector<uint32_t> indices;
    for (const Corner& corner : corners)
    {
        indices.push_back(uint32_t(indices.size()));
        vertices.push_back({corner.position, {corner.normal[0], corner.normal[1], corner.normal[2], 0}, corner.colour});
    }
    mesh = std::make_shared<Mesh>("Land", std::move(vertices), std::move(indices));
}

void Fields(auto& land, auto& file)
{
    One(file, land.size);
    for (auto& region : land.regions)
    {
        One(file, region.low);
        One(file, region.count);
        One(file, region.step);
        One(file, region.pixel);
        Plain(file, region.heights);
        Plain(file, region.water);
        Plain(file, region.colours);
    }
    Plain(file, land.kinds);
    file.List(land.plants, 4);
    for (auto& square : land.plants)
        Plain(file, square);
    file.List(land.shapes, 4);
    for (auto& shape : land.shapes)
        Plain(file, shape);
    Plain(file, land.sways);
    Plain(file, land.things);
    file.List(land.decks, 4);
    for (auto& deck : land.decks)
        Plain(file, deck);
    file.List(land.meshes, 4);
    for (auto& mesh : land.meshes)
        MeshOf(file, mesh);
    One(file, land.clouds);
}

// Throws unless the data has all that drawing relies on.
void Check(const Landscape& land)
{
    const auto demand = [](bool is) {
        if (!is) throw std::runtime_error("the landscape is damaged");
    };
    constexpr int Most = 1 << 14;
    demand(land.size.x > 0 && land.size.y > 0 && land.size.x <= Most && land.size.y <= Most);
    for (const Landscape::Region& region : land.regions)
    {
        demand(region.step > 0 && region.pixel > 0 && region.count.x > 0 && region.count.y > 0 &&
               region.count.x <= Most && region.count.y <= Most);
        const size_t corners = size_t(region.count.x + 1) * size_t(region.count.y + 1);
        demand(region.heights.size() == corners && region.water.size() == corners);
        demand(region.colours.size() == size_t(region.Pixels().x) * size_t(region.Pixels().y));
    }
    demand(land.plants.size() == size_t(land.Squares().x) * size_t(land.Squares().y));
    demand(land.clouds < int(land.meshes.size()));
    for (const Landscape::PlantKind& kind : land.kinds)
        for (const int32_t mesh : kind.mesh)
            demand(mesh < int(land.meshes.size()));
    for (const auto& square : land.plants)
        for (const Landscape::Plant& plant : square)
            demand(plant.kind < land.kinds.size());
    for (const auto& shape : land.shapes)
        for (const Landscape::Look& look : shape)
            demand(look.mesh < land.meshes.size() && look.matter < Landscape::Matters &&
                   look.sway < int(land.sways.size()));
    for (const Landscape::Thing& thing : land.things)
        demand(thing.shape < land.shapes.size() &&
               std::max({thing.wall, thing.on[0], thing.on[1]}) <= land.things.size());
}
}

uint16_t PackColour(Colour colour) { return uint16_t(colour.r >> 3 << 11 | colour.g >> 2 << 5 | colour.b >> 3); }
Colour UnpackColour(uint16_t colour)
{
    const int r = colour >> 11, g = colour >> 5 & 63, b = colour & 31;
    return {uint8_t(r << 3 | r >> 2), uint8_t(g << 2 | g >> 4), uint8_t(b << 3 | b >> 2)};
}

float Landscape::Region::Height(glm::vec2 at, int every) const
{
    const glm::vec2 place =
        glm::clamp((at - glm::vec2(low)) / float(step * every), glm::vec2(0), glm::vec2(count / every) - 0.001f);
    const int left = int(place.x), upper = int(place.y), x = left * every, y = upper * every;
    const float fx = place.x - float(left), fy = place.y - float(upper);
    const float a = Height(x, y), b = Height(x + every, y), c = Height(x, y + every), d = Height(x + every, y + every);
    return fx < fy ? a + (d - c) * fx + (c - a) * fy : a + (b - a) * fx + (d - b) * fy;
}

float Landscape::Height(glm::vec2 at, int apart) const
{
    const bool isInside = at.x >= 0 && at.y >= 0 && at.x <= float(size.x) && at.y <= float(size.y);
    const Region& region = regions[isInside ? Map : Around];
    return region.Height(at, std::max(1, apart / region.step));
}

std::string Landscape::Write() const
{
    Writer file;
    file.Bytes(Sign, sizeof Sign);
    Fields(*this, file);
    return std::move(file.bytes);
}

std::unique_ptr<Landscape> AssetReader<Landscape>::Read(AssetFile file)
{
    Reader reader(file.bytes);
    char sign[4];
    reader.Bytes(sign, sizeof sign);
    if (std::memcmp(sign, Sign, sizeof Sign) != 0) throw std::runtime_error("this is no landscape");
    auto land = std::make_unique<Landscape>();
    Fields(*land, reader);
    Check(*land);
    return land;
}
}
