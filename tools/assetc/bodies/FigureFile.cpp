#include "FigureFile.h"
#include <array>
#include <bit>
#include <fmt/format.h>
#include <glm/ext/matrix_transform.hpp>

namespace
{
// Bodies in the game face the other way, which negates x and z. The file's x axis is reversed, so x stays.
glm::vec3 ToFileAxes(glm::vec3 v) { return {v.x, v.y, -v.z}; }
std::string Text(glm::vec3 v) { return fmt::format("[{:.5g},{:.5g},{:.5g}]", v.x, v.y, v.z); }

// Collects the binary data of the file, and the descriptions of its parts (accessors and buffer views).
class BinaryData
{
public:
    // Returns the index of the accessor. `type` and `component` are those of glTF, `more` are further JSON fields.
    template<class T>
    int Add(const std::vector<T>& values, const char* type, int component, const std::string& more = {})
    {
        while (_bytes.size() % 4)
            _bytes.push_back('\0');
        _views += fmt::format("{}{{\"buffer\":0,\"byteOffset\":{},\"byteLength\":{}}}", _count ? "," : "",
                              _bytes.size(), values.size() * sizeof(T));
        _accessors += fmt::format("{}{{\"bufferView\":{},\"componentType\":{},\"count\":{},\"type\":\"{}\"{}}}",
                                  _count ? "," : "", _count, component, values.size(), type, more);
        _bytes.append(reinterpret_cast<const char*>(values.data()), values.size() * sizeof(T));
        return _count++;
    }
    std::string Json() const
    {
        return fmt::format("\"accessors\":[{}],\"bufferViews\":[{}],\"buffers\":[{{\"byteLength\":{}}}]", _accessors,
                           _views, _bytes.size());
    }
    const std::string& Bytes() const { return _bytes; }

private:
    std::string _bytes, _views, _accessors;
    int _count = 0;
};
// Component types of glTF.
constexpr int UnsignedByte = 5121, UnsignedShort = 5123, UnsignedInt = 5125, Float = 5126;
const std::string Normalized = ",\"normalized\":true"; // the whole range of numbers means 0 to 1

struct Vertex
{
    glm::vec3 position, normal;
    std::array<uint16_t, 4> colour;
    std::array<uint8_t, 4> bones, shares;
    bool operator<(const Vertex& other) const { return Bits() < other.Bits(); }

private:
    std::array<uint32_t, 10> Bits() const { return std::bit_cast<std::array<uint32_t, 10>>(*this); }
};

Vertex MakeVertex(const SkinnedVertex& corner)
{
    const auto linear = [](uint8_t c) { return uint16_t(std::lround(std::pow(float(c) / 255, 2.2f) * 65535)); };
    Vertex vertex{ToFileAxes(corner.position),
                  ToFileAxes(corner.normal),
                  {linear(corner.colour.r), linear(corner.colour.g), linear(corner.colour.b),
                   uint16_t(corner.onlyInDark ? corner.colour.a * 257 : 65535)},
                  corner.weights.bones,
                  {}};
    int remaining = 255; // all shares have to add up to 1: the first one gets what the others leave
    for (size_t i = 1; i < 4; ++i)
    {
        vertex.shares[i] = uint8_t(std::lround(corner.weights.shares[i] * 255));
        remaining -= vertex.shares[i];
    }
    vertex.shares[0] = uint8_t(remaining);
    for (size_t i = 0; i < 4; ++i)
        if (vertex.shares[i] == 0) vertex.bones[i] = 0; // equal vertices then have equal bytes
    return vertex;
}

constexpr std::string_view MaterialsJson =
    R"("materials":[{"name":"Alive","pbrMetallicRoughness":{"metallicFactor":0},"extras":{"rim":1}},)"
    R"({"name":"Glow","pbrMetallicRoughness":{"metallicFactor":0},"extensions":{"KHR_materials_unlit":{}}},)"
    R"({"name":"Lamp","extensions":{"KHR_materials_unlit":{}},"extras":{"dusk":1}},)"
    R"({"name":"Halo","extensions":{"KHR_materials_unlit":{}},"extras":{"dusk":1,"light":1}}],)"
    R"("extensionsUsed":["KHR_materials_unlit"],)";
// In the order of MaterialsJson. Alive: with light around its edges.
enum Material { Alive, Glow, Lamp, Halo, MaterialCount };
Material MaterialOf(const SkinnedVertex& corner)
{
    if (corner.onlyInDark) return corner.colour.a == 255 ? Lamp : Halo;
    return corner.glows ? Glow : Alive;
}

// Adds the triangles with this material. Returns their JSON description; empty if there are none.
std::string AddPrimitive(BinaryData& data, const SkinnedMesh& mesh, int material)
{
    std::map<Vertex, uint32_t> known;
    std::vector<glm::vec3> positions, normals;
    std::vector<std::array<uint16_t, 4>> colours;
    std::vector<std::array<uint8_t, 4>> bones, shares;
    std::vector<uint32_t> indices;
    for (const SkinnedVertex& corner : mesh.Corners())
    {
        if (MaterialOf(corner) != material) continue;
        const Vertex vertex = MakeVertex(corner);
        const auto [at, isNew] = known.emplace(vertex, uint32_t(known.size()));
        if (isNew)
        {
            positions.push_back(vertex.position);
            normals.push_back(vertex.normal);
            colours.push_back(vertex.colour);
            bones.push_back(vertex.bones);
            shares.push_back(vertex.shares);
        }
        indices.push_back(at->second);
    }
    if (indices.empty()) return {};
    glm::vec3 low = positions[0], high = low;
    for (const glm::vec3 p : positions)
    {
        low = glm::min(low, p);
        high = glm::max(high, p);
    }
    const int position =
        data.Add(positions, "VEC3", Float, fmt::format(",\"min\":{},\"max\":{}", Text(low), Text(high)));
    const int normal = data.Add(normals, "VEC3", Float), colour = data.Add(colours, "VEC4", UnsignedShort, Normalized);
    const int joints = data.Add(bones, "VEC4", UnsignedByte),
              weights = data.Add(shares, "VEC4", UnsignedByte, Normalized);
    return fmt::format("{{\"attributes\":{{\"POSITION\":{},\"NORMAL\":{},\"COLOR_0\":{},\"JOINTS_0\":{},\"WEIGHTS_0\":{"
                       "}}},\"indices\":{},\"material\":{}}}",
                       position, normal, colour, joints, weights, data.Add(indices, "SCALAR", UnsignedInt), material);
}

// Returns the JSON list of nodes: one for each bone, in the order of the rig, and the body, which is the last one.
std::string NodesJson(const std::string& name, const Rig& rig)
{
    std::string nodes;
    for (size_t i = 0; i < rig.bones.size(); ++i)
    {
        const Rig::Bone& bone = rig.bones[i];
        std::string children;
        for (size_t k = i + 1; k < rig.bones.size(); ++k)
            if (rig.bones[k].parent == int(i)) children += fmt::format("{}{}", children.empty() ? "" : ",", k);
        const glm::vec3 offset =
            bone.parent < 0 ? bone.position : bone.position - rig.bones[size_t(bone.parent)].position;
        nodes += fmt::format("{{\"name\":\"{}\",\"translation\":{}{}}},", bone.gameName, Text(ToFileAxes(offset)),
                             children.empty() ? "" : fmt::format(",\"children\":[{}]", children));
    }
    return fmt::format("[{}{{\"name\":\"{}\",\"mesh\":0,\"skin\":0}}]", nodes, name);
}

// Returns a binary glTF file: a header, and one chunk each for the text and the data.
std::string PackFile(std::string json, std::string data)
{
    constexpr uint32_t Magic = 0x46546C67, Version = 2, JsonChunk = 0x4E4F534A, DataChunk = 0x004E4942;
    constexpr size_t HeaderSizes = 12 + 8 + 8; // of the file and of both chunks
    while (json.size() % 4)
        json.push_back(' ');
    while (data.size() % 4)
        data.push_back('\0');
    std::string file;
    const auto add = [&file](size_t value) {
        const uint32_t number = uint32_t(value);
        file.append(reinterpret_cast<const char*>(&number), sizeof number);
    };
    add(Magic);
    add(Version);
    add(HeaderSizes + json.size() + data.size());
    add(json.size());
    add(JsonChunk);
    file += json;
    add(data.size());
    add(DataChunk);
    file += data;
    return file;
}
}

std::string WriteFigure(const std::string& name, const Rig& rig, const SkinnedMesh& mesh)
{
    BinaryData data;
    std::string primitives, joints;
    for (int material = 0; material < MaterialCount; ++material)
        if (const std::string primitive = AddPrimitive(data, mesh, material); !primitive.empty())
            primitives += (primitives.empty() ? "" : ",") + primitive;
    std::vector<glm::mat4> inverseBindMatrices;
    for (size_t i = 0; i < rig.bones.size(); ++i)
    {
        joints += fmt::format("{}{}", i ? "," : "", i);
        inverseBindMatrices.push_back(glm::translate(glm::mat4(1), -ToFileAxes(rig.bones[i].position)));
    }
    const int bindAccessor = data.Add(inverseBindMatrices, "MAT4", Float);
    std::string json = "{\"asset\":{\"version\":\"2.0\",\"generator\":\"Corvane\"},\"scene\":0,";
    json += fmt::format("\"scenes\":[{{\"nodes\":[0,{}]}}],", rig.bones.size()); // the first bone and the body
    json += fmt::format("\"nodes\":{},", NodesJson(name, rig));
    json += fmt::format("\"meshes\":[{{\"name\":\"{}\",\"primitives\":[{}]}}],", name, primitives);
    json +=
        fmt::format("\"skins\":[{{\"joints\":[{}],\"inverseBindMatrices\":{},\"skeleton\":0}}],", joints, bindAccessor);
    json += MaterialsJson;
    json += data.Json() + "}";
    return PackFile(std::move(json), data.Bytes());
}
