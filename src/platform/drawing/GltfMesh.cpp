#include "drawing/GltfMesh.h"
#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/type_ptr.hpp>
#include <limits>
#include <numeric>
#include <stdexcept>

namespace Platform
{
namespace
{
// Reads a number of that component type. `isNormalised`: integers stand for a share of their maximum.
float NumberAt(const unsigned char* bytes, int type, bool isNormalised)
{
    const auto readInteger = [&]<class T>(T number) {
        std::memcpy(&number, bytes, sizeof number);
        return isNormalised ? float(number) / float(std::numeric_limits<T>::max()) : float(number);
    };
    float number = 0;
    switch (type)
    {
    case TINYGLTF_COMPONENT_TYPE_BYTE: return readInteger(int8_t());
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return readInteger(uint8_t());
    case TINYGLTF_COMPONENT_TYPE_SHORT: return readInteger(int16_t());
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return readInteger(uint16_t());
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: return readInteger(uint32_t());
    case TINYGLTF_COMPONENT_TYPE_FLOAT: std::memcpy(&number, bytes, sizeof number); return number;
    default: throw std::runtime_error("it has numbers of an unknown type");
    }
}

void SetNormal(MeshVertex& vertex, glm::vec3 normal)
{
    for (int i = 0; i < 3; ++i)
        vertex.normal[i] = int8_t(std::lround(std::clamp(normal[i], -1.0f, 1.0f) * 127));
}

// `bones` and `weights`: four numbers each.
BoneInfluence InfluenceOf(const float* bones, const float* weights)
{
    const float sum = weights[0] + weights[1] + weights[2] + weights[3];
    if (!(sum > 0 && sum < 1e6f)) throw std::runtime_error("it has corners that hang on nothing");
    BoneInfluence influence;
    int missing = 255; // the weights have to add up to 255
    size_t strongest = 0;
    for (size_t i = 0; i < 4; ++i)
    {
        if (!(weights[i] >= 0) || !(bones[i] >= 0 && bones[i] < 256))
            throw std::runtime_error("it has corners that hang on no bone");
        influence.bones[i] = uint8_t(bones[i]);
        influence.weights[i] = uint8_t(std::lround(weights[i] / sum * 255));
        missing -= influence.weights[i];
        if (weights[i] > weights[strongest]) strongest = i;
    }
    influence.weights[strongest] = uint8_t(influence.weights[strongest] + missing);
    return influence;
}

std::vector<uint32_t> ReadIndices(const tinygltf::Model& file, int accessor, size_t vertexCount,
                                  const std::string& partName)
{
    std::vector<uint32_t> indices;
    for (const float index : ReadNumbers(file, accessor, 1)) // exact up to 16 million
        if (index >= 0 && index < float(vertexCount))
            indices.push_back(uint32_t(index));
        else
            throw std::runtime_error(partName + " names corners that it doesn't have");
    return indices;
}

// Gives each triangle its own vertices, with the triangle's normal.
void MakeFlat(std::vector<MeshVertex>& vertices, std::vector<BoneInfluence>& influences, std::vector<uint32_t>& indices)
{
    const auto takeByIndex = [&](auto& values) {
        std::remove_reference_t<decltype(values)> taken;
        for (const uint32_t i : indices)
            taken.push_back(values[i]);
        values = std::move(taken);
    };
    takeByIndex(vertices);
    if (!influences.empty()) takeByIndex(influences);
    std::iota(indices.begin(), indices.end(), 0u);
    for (size_t i = 0; i < vertices.size(); i += 3)
    {
        const glm::vec3 a = vertices[i].position, b = vertices[i + 1].position, c = vertices[i + 2].position;
        const glm::vec3 normal = glm::cross(c - a, b - a);
        for (size_t corner = i; corner < i + 3; ++corner)
            SetNormal(vertices[corner], normal / std::max(glm::length(normal), 1e-9f));
    }
}
}

std::vector<float> ReadNumbers(const tinygltf::Model& file, int accessorIndex, size_t width)
{
    const tinygltf::Accessor& accessor = file.accessors.at(size_t(accessorIndex));
    const tinygltf::BufferView& view = file.bufferViews.at(size_t(accessor.bufferView));
    const std::vector<unsigned char>& bytes = file.buffers.at(size_t(view.buffer)).data;
    const int stride = accessor.ByteStride(view),
              numberSize = tinygltf::GetComponentSizeInBytes(uint32_t(accessor.componentType));
    const int available = tinygltf::GetNumComponentsInType(uint32_t(accessor.type)); // numbers of an entry
    const size_t first = view.byteOffset + accessor.byteOffset;
    const int entrySize = available * numberSize;
    if (numberSize <= 0 || available <= 0 || stride < entrySize || first > bytes.size() ||
        accessor.count > (bytes.size() - first + size_t(stride - entrySize)) / size_t(stride))
        throw std::runtime_error("it ends too early");
    std::vector<float> numbers(accessor.count * width, 1);
    for (size_t entry = 0; entry < accessor.count; ++entry)
        for (size_t i = 0; i < std::min(width, size_t(available)); ++i)
            numbers[entry * width + i] = NumberAt(&bytes[first + entry * size_t(stride) + i * size_t(numberSize)],
                                                  accessor.componentType, accessor.normalized);
    return numbers;
}

std::shared_ptr<Mesh> ReadMesh(const tinygltf::Model& file, const tinygltf::Primitive& primitive,
                               const std::string& partName)
{
    if (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1) // -1 = not set, which means triangles
        throw std::runtime_error(partName + " has something else than triangles");
    const auto read = [&](const char* attribute, size_t width) { // empty without this attribute
        const auto found = primitive.attributes.find(attribute);
        return found == primitive.attributes.end() ? std::vector<float>() : ReadNumbers(file, found->second, width);
    };
    const auto positions = read("POSITION", 3), normals = read("NORMAL", 3), colours = read("COLOR_0", 4),
               uvs = read("TEXCOORD_0", 2), bones = read("JOINTS_0", 4), weights = read("WEIGHTS_0", 4);
    const size_t count = positions.size() / 3;
    std::vector<uint32_t> indices(count);
    std::iota(indices.begin(), indices.end(), 0u);
    if (primitive.indices >= 0) indices = ReadIndices(file, primitive.indices, count, partName);
    indices.resize(indices.size() / 3 * 3);
    if (!std::ranges::all_of(positions, [](float x) { return std::isfinite(x); }))
        throw std::runtime_error(partName + " has corners that are nowhere");

    std::vector<MeshVertex> vertices(count);
    for (size_t i = 0; i < count; ++i)
    {
        vertices[i].position = Mirrored(glm::make_vec3(&positions[i * 3]));
        if (normals.size() == count * 3) SetNormal(vertices[i], Mirrored(glm::make_vec3(&normals[i * 3])));
        if (colours.size() == count * 4) vertices[i].colour = FromLinear(glm::make_vec4(&colours[i * 4]));
        if (uvs.size() == count * 2) vertices[i].uv = {uvs[i * 2], uvs[i * 2 + 1]};
    }
    const bool isSkinned = bones.size() == count * 4 && weights.size() == count * 4;
    std::vector<BoneInfluence> influences(isSkinned ? count : 0);
    for (size_t i = 0; i < influences.size(); ++i)
        influences[i] = InfluenceOf(&bones[i * 4], &weights[i * 4]);
    if (normals.size() != count * 3) MakeFlat(vertices, influences, indices);
    return std::make_shared<Mesh>(partName, std::move(vertices), std::move(indices), std::move(influences));
}

Colour FromLinear(glm::dvec4 linear)
{
    const auto byte = [](double share) { return uint8_t(std::lround(std::clamp(share, 0.0, 1.0) * 255)); };
    const auto withGamma = [&](double share) { return byte(std::pow(std::clamp(share, 0.0, 1.0), 1 / 2.2)); };
    return {withGamma(linear.r), withGamma(linear.g), withGamma(linear.b), byte(linear.a)};
}
}
