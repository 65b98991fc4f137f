#include "FigureFile.h"
#include <array>
#include <bit>
#include <fmt/format.h>
#include <glm/ext/matrix_transform.hpp>

namespace
{
// Bodies in the game face the other way, and the file's x axis is reversed.
glm::vec3 InFile(glm::vec3 v) { return {v.x, v.y, -v.z}; }
std::string Text(glm::vec3 v) { return fmt::format("[{:.5g},{:.5g},{:.5g}]", v.x, v.y, v.z); }

// The binary numbers of the file, and their descriptions in its text.
class Numbers
{
public:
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
    std::string Text() const
    {
        return fmt::format("\"accessors\":[{}],\"bufferViews\":[{}],\"buffers\":[{{\"byteLength\":{}}}]", _accessors,
                           _views, _bytes.size());
    }
    const std::string& Bytes() const { return _bytes; }

private:
    std::string _bytes, _views, _accessors;
    int _count = 0;
};
constexpr int Byte = 5121, UnsignedShort = 5123, Integer = 5125, Float = 5126;
const std::string Share = ",\"normalized\":true";

struct Vertex
{
    glm::vec3 position, normal;
    std::array<uint16_t, 4> colour;
    std::array<uint8_t, 4> bones, shares;
    bool operator<(const Vertex& other) const { return Bits() < other.Bits(); }

private:
    std::array<uint32_t, 10> Bits() const { return std::bit_cast<std::array<uint32_t, 10>>(*this); }
};

Vertex VertexOf(const SkinnedVertex& corner)
{
    const auto linear = [](uint8_t c) { return uint16_t(std::lround(std::pow(float(c) / 255, 2.2f) * 65535)); };
    Vertex vertex{InFile(corner.position),
                  InFile(corner.normal),
                  {linear(corner.colour.r), linear(corner.colour.g), linear(corner.colour.b),
                   uint16_t(corner.atDusk ? corner.colour.a * 257 : 65535)},
                  corner.weights.bones,
                  {}};
    int left = 255; // the shares have to add up to 1
    for (size_t i = 1; i < 4; ++i)
        left -= vertex.shares[i] = uint8_t(std::lround(corner.weights.shares[i] * 255));
    vertex.shares[0] = uint8_t(left);
    for (size_t i = 0; i < 4; ++i)
        if (!vertex.shares[i]) vertex.bones[i] = 0;
    return vertex;
}

enum Matter { Alive, Glow, Lamp, Halo, Matters }; // as WriteFigure lists them
Matter MatterOf(const SkinnedVertex& corner)
{
    if (corner.atDusk) return corner.colour.a == 255 ? Lamp : Halo;
    return corner.glows ? Glow : Alive;
}

std::string Primitive(Numbers& numbers, const SkinnedMesh& mesh, int matter)
{
    std::map<Vertex, uint32_t> known;
    std::vector<glm::vec3> positions, normals;
    std::vector<std::array<uint16_t, 4>> colours;
    std::vector<std::array<uint8_t, 4>> bones, shares;
    std::vector<uint32_t> indices;
    for (const SkinnedVertex& corner : mesh.Corners())
    {
        if (MatterOf(corner) != matter) continue;
        const Vertex vertex = VertexOf(corner);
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
    const int place =
        numbers.Add(positions, "VEC3", Float, fmt::format(",\"min\":{},\"max\":{}", Text(low), Text(high)));
    const int normal = numbers.Add(normals, "VEC3", Float), colour = numbers.Add(colours, "VEC4", UnsignedShort, Share);
    const int joints = numbers.Add(bones, "VEC4", Byte), weights = numbers.Add(shares, "VEC4", Byte, Share);
    return fmt::format("{{\"attributes\":{{\"POSITION\":{},\"NORMAL\":{},\"COLOR_0\":{},\"JOINTS_0\":{},\"WEIGHTS_0\":{"
                       "}}},\"indices\":{},\"material\":{}}}",
                       place, normal, colour, joints, weights, numbers.Add(indices, "SCALAR", Integer), matter);
}
}

std::string WriteFigure(const std::string& name, const Rig& rig, const SkinnedMesh& mesh)
{
    Numbers numbers;
    std::string nodes, joints, primitives;
    std::vector<glm::mat4> inverse;
    for (size_t i = 0; i < rig.bones.size(); ++i)
    {
        const Rig::Bone& bone = rig.bones[i];
        std::string children;
        for (size_t k = i + 1; k < rig.bones.size(); ++k)
            if (rig.bones[k].above == int(i)) children += fmt::format("{}{}", children.empty() ? "" : ",", k);
        const glm::vec3 offset = bone.above < 0 ? bone.place : bone.place - rig.bones[size_t(bone.above)].place;
        nodes += fmt::format("{{\"name\":\"{}\",\"translation\":{}{}}},", bone.game, Text(InFile(offset)),
                             children.empty() ? "" : fmt::format(",\"children\":[{}]", children));
        joints += fmt::format("{}{}", i ? "," : "", i);
        inverse.push_back(glm::translate(glm::mat4(1), -InFile(bone.place)));
    }
    for (int matter = 0; matter < Matters; ++matter)
        if (const std::string primitive = Primitive(numbers, mesh, matter); !primitive.empty())
            primitives += (primitives.empty() ? "" : ",") + primitive;
    const int bind = numbers.Add(inverse, "MAT4", Float);
    std::string text = fmt::format("{{\"asset\":{{\"version\":\"2.0\",\"generator\":\"Corvane\"}},\"scene\":0,"
                                   "\"scenes\":[{{\"nodes\":[0,{0}]}}],\"nodes\":[{1}{{\"name\":\"{"
                                   "2}\",\"mesh\":0,\"skin\":0}}],"
                                   "\"meshes\":[{{\"name\":\"{2}\",\"primitives\":[{3}]}}],\"skins\":[{{\"joints\":[{4}"
                                   "],\"inverseBindMatrices\":{5},\"skeleton\":0}}],",
                                   rig.bones.size(), nodes, name, primitives, joints, bind);
    text +=
        "\"materials\":[{\"name\":\"Alive\",\"pbrMetallicRoughness\":{\"metallicFactor\":0},\"extras\":{\"rim\":1}},"
        "{\"name\":\"Glow\",\"pbrMetallicRoughness\":{\"metallicFactor\":0},\"extensions\":{\"KHR_materials_unlit\":{}}"
        "},"
        "{\"name\":\"Lamp\",\"extensions\":{\"KHR_materials_unlit\":{}},\"extras\":{\"dusk\":1}},"
        "{\"name\":\"Halo\",\"extensions\":{\"KHR_materials_unlit\":{}},\"extras\":{\"dusk\":1,\"light\":1}}],"
        "\"extensionsUsed\":[\"KHR_materials_unlit\"],";
    text += numbers.Text() + "}";
    std::string bytes = numbers.Bytes();
    while (text.size() % 4)
        text.push_back(' ');
    while (bytes.size() % 4)
        bytes.push_back('\0');
    std::string file;
    const auto add = [&file](uint32_t number) { file.append(reinterpret_cast<const char*>(&number), 4); };
    add(0x46546C67);
    add(2);
    add(uint32_t(28 + text.size() + bytes.size()));
    add(uint32_t(text.size()));
    add(0x4E4F534A);
    file += text;
    add(uint32_t(bytes.size()));
    add(0x004E4942);
    file += bytes;
    return file;
}
