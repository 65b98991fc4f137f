#include "land/Landscape.h"
#include <cstring>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <stdexcept>

namespace Platform
{
namespace
{
constexpr char Signature[4] = {'L', 'A', 'N', '4'}; // 4 = version of the format

// Reader and Writer have the same functions, so one list of fields serves both: see TransferFields().
class Reader
{
public:
    explicit Reader(std::string_view bytes) : _rest(bytes) {}
    void TransferBytes(void* target, size_t size)
    {
        if (size > _rest.size()) throw std::runtime_error("the landscape is cut off");
        if (size) std::memcpy(target, _rest.data(), size);
        _rest.remove_prefix(size);
    }
    // Reads the length of a list and resizes it. minElementSize: bytes in the file, to refuse absurd lengths.
    template<class T> void TransferLength(std::vector<T>& list, size_t minElementSize)
    {
        uint32_t count = 0;
        TransferBytes(&count, sizeof count);
        if (count > _rest.size() / minElementSize) throw std::runtime_error("the landscape is cut off");
        list.resize(count);
    }

private:
    std::string_view _rest;
};
class Writer
{
public:
    std::string bytes{};
    void TransferBytes(const void* source, size_t size) { bytes.append(static_cast<const char*>(source), size); }
    template<class T> void TransferLength(const std::vector<T>& list, size_t)
    {
        const uint32_t count = uint32_t(list.size());
        TransferBytes(&count, sizeof count);
    }
};

void TransferValue(auto& file, auto& value) { file.TransferBytes(&value, sizeof value); }
void TransferList(auto& file, auto& list) // of elements without pointers, which are stored as in memory
{
    file.TransferLength(list, sizeof list[0]);
    file.TransferBytes(list.data(), list.size() * sizeof list[0]);
}

struct Corner // of a mesh as it is stored, whose triangles share no corners
{
    glm::vec3 position;
    int8_t normal[4];
    Colour colour;
};
void TransferMesh(Writer& file, const std::shared_ptr<Mesh>& mesh)
{
    std::vector<Corner> corners;
    for (const uint32_t index : mesh->Indices())
    {
        const MeshVertex& vertex = mesh->Vertices()[index];
        corners.push_back({vertex.position, {vertex.normal[0], vertex.normal[1], vertex.normal[2], 0}, vertex.colour});
    }
    TransferList(file, corners);
}
void TransferMesh(Reader& file, std::shared_ptr<Mesh>& mesh)
{
    std::vector<Corner> corners;
    TransferList(file, corners);
    std::vector<MeshVertex> vertices;
    std::vector<uint32_t> indices;
    for (const Corner& corner : corners)
    {
        indices.push_back(uint32_t(indices.size()));
        vertices.push_back({corner.position, {corner.normal[0], corner.normal[1], corner.normal[2], 0}, corner.colour});
    }
    mesh = std::make_shared<Mesh>("Land", std::move(vertices), std::move(indices));
}

void TransferFields(auto& land, auto& file)
{
    constexpr size_t LengthSize = 4; // of a list in a list, which may be empty
    TransferValue(file, land.size);
    for (auto& region : land.regions)
    {
        TransferValue(file, region.low);
        TransferValue(file, region.count);
        TransferValue(file, region.step);
        TransferValue(file, region.pixel);
        TransferList(file, region.heights);
        TransferList(file, region.water);
        TransferList(file, region.colours);
    }
    TransferList(file, land.kinds);
    file.TransferLength(land.plants, LengthSize);
    for (auto& square : land.plants)
        TransferList(file, square);
    file.TransferLength(land.shapes, LengthSize);
    for (auto& shape : land.shapes)
        TransferList(file, shape);
    TransferList(file, land.motions);
    TransferList(file, land.props);
    file.TransferLength(land.decks, LengthSize);
    for (auto& deck : land.decks)
        TransferList(file, deck);
    file.TransferLength(land.meshes, LengthSize);
    for (auto& mesh : land.meshes)
        TransferMesh(file, mesh);
    TransferValue(file, land.clouds);
}

// Throws unless all sizes and indices are valid, as drawing relies on them.
void Validate(const Landscape& land)
{
    const auto require = [](bool isValid) {
        if (!isValid) throw std::runtime_error("the landscape is damaged");
    };
    constexpr int MaxSize = 1 << 14; // units, or steps of a region
    require(land.size.x > 0 && land.size.y > 0 && land.size.x <= MaxSize && land.size.y <= MaxSize);
    for (const Landscape::Region& region : land.regions)
    {
        require(region.step > 0 && region.pixel > 0 && region.count.x > 0 && region.count.y > 0 &&
                region.count.x <= MaxSize && region.count.y <= MaxSize);
        const size_t samples = size_t(region.count.x + 1) * size_t(region.count.y + 1);
        require(region.heights.size() == samples && region.water.size() == samples);
        require(region.colours.size() == size_t(region.Pixels().x) * size_t(region.Pixels().y));
    }
    require(land.plants.size() == size_t(land.PlantSquares().x) * size_t(land.PlantSquares().y));
    require(land.clouds < int(land.meshes.size()));
    for (const Landscape::PlantKind& kind : land.kinds)
        for (const int32_t mesh : kind.meshes)
            require(mesh < int(land.meshes.size()));
    for (const auto& square : land.plants)
        for (const Landscape::Plant& plant : square)
            require(plant.kind < land.kinds.size());
    for (const auto& shape : land.shapes)
        for (const Landscape::ShapePart& part : shape)
            require(part.mesh < land.meshes.size() && part.material < Landscape::MaterialCount &&
                    part.motion < int(land.motions.size()));
    for (const Landscape::Prop& prop : land.props)
        require(prop.shape < land.shapes.size() &&
                // IDs of walls count from 1, and each wall has at least one prop.
                std::max({prop.wall, prop.carriers[0], prop.carriers[1]}) <= land.props.size());
}
}

uint16_t PackColour(Colour colour) { return uint16_t(colour.r >> 3 << 11 | colour.g >> 2 << 5 | colour.b >> 3); }
Colour UnpackColour(uint16_t colour)
{
    const int r = colour >> 11, g = colour >> 5 & 63, b = colour & 31;
    return {uint8_t(r << 3 | r >> 2), uint8_t(g << 2 | g >> 4), uint8_t(b << 3 | b >> 2)};
}

MeshVertex TransformVertex(MeshVertex vertex, const glm::mat4& transform)
{
    vertex.position = transform * glm::vec4(vertex.position, 1);
    // The small offset keeps a zero normal from becoming NaN.
    const glm::vec3 normal = glm::vec3(vertex.normal[0], vertex.normal[1], vertex.normal[2]) + 1e-4f;
    const glm::vec3 rotated = glm::normalize(glm::mat3(transform) * normal) * 127.0f;
    for (int i = 0; i < 3; ++i)
        vertex.normal[i] = int8_t(std::lround(rotated[i]));
    return vertex;
}

float Landscape::Region::Height(glm::vec2 position, int stride) const
{
    const glm::vec2 square = glm::clamp((position - glm::vec2(low)) / float(step * stride), glm::vec2(0),
                                        glm::vec2(count / stride) - 0.001f);
    const int column = int(square.x), row = int(square.y), x = column * stride, y = row * stride;
    const float fx = square.x - float(column), fy = square.y - float(row);
    const float a = Height(x, y), b = Height(x + stride, y);
    const float c = Height(x, y + stride), d = Height(x + stride, y + stride);
    const bool isInLowerTriangle = fx < fy;
    return isInLowerTriangle ? a + (d - c) * fx + (c - a) * fy : a + (b - a) * fx + (d - b) * fy;
}

float Landscape::Height(glm::vec2 position, int spacing) const
{
    const bool isOnMap =
        position.x >= 0 && position.y >= 0 && position.x <= float(size.x) && position.y <= float(size.y);
    const Region& region = regions[isOnMap ? Map : Around];
    return region.Height(position, std::max(1, spacing / region.step));
}

std::string Landscape::Write() const
{
    Writer file;
    file.TransferBytes(Signature, sizeof Signature);
    TransferFields(*this, file);
    return std::move(file.bytes);
}

std::unique_ptr<Landscape> AssetReader<Landscape>::Read(AssetFile file)
{
    Reader reader(file.bytes);
    char signature[4];
    reader.TransferBytes(signature, sizeof signature);
    if (std::memcmp(signature, Signature, sizeof Signature) != 0) throw std::runtime_error("this is no landscape");
    auto land = std::make_unique<Landscape>();
    TransferFields(*land, reader);
    Validate(*land);
    return land;
}
}
