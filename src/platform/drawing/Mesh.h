#pragma once
#include "drawing/Texture.h"
#include <array>
#include <cstddef>
#include <glm/vec3.hpp>
#include <span>

namespace Platform
{
struct MeshVertex
{
    glm::vec3 position;
    int8_t normal[4]; // 127 = 1; the last is unused
    Colour colour{};
    glm::vec2 uv{0}; // position on the texture, upper left (0, 0)
};

// The bones that move a vertex, and their weights in 255ths, which add up to 255.
struct BoneInfluence
{
    std::array<uint8_t, 4> bones{}, weights{255, 0, 0, 0};
};

// Describes the bytes of a vertex: which shader input each part is for.
struct VertexLayout
{
    enum class Input : uint8_t { Position, Normal, Colour, TextureCoordinates }; // their locations in the shaders
    enum class Number : uint8_t {
        Float,
        SignedByte, // for -1 to 1
        Byte        // for 0 to 1
    };
    struct Part
    {
        Input input;
        Number number;
        uint8_t count; // of numbers; 0 = the part isn't used
        size_t offset;
    };
    size_t size = 0; // of a vertex
    Part parts[4]{};
};

// Triangles for the graphics card, anticlockwise where they are seen from the front.
class Mesh
{
public:
    Mesh(std::string name, std::vector<MeshVertex> vertices, std::vector<uint32_t> indices,
         std::vector<BoneInfluence> influences = {});
    Mesh(const Mesh&) = delete;
    ~Mesh();

    const std::string& Name() const { return _name; }
    uint32_t Id() const { return _id; } // rises with each new mesh
    const std::vector<MeshVertex>& Vertices() const { return _vertices; }
    const std::vector<uint32_t>& Indices() const { return _indices; }
    const std::vector<BoneInfluence>& Influences() const { return _influences; } // empty, or one for each vertex
    glm::vec3 Centre() const { return _centre; } // centre of a sphere around all vertices
    float Radius() const { return _radius; }

protected:
    friend class Graphics;
    Mesh(std::string name, const VertexLayout& layout) : _name(std::move(name)), _layout(layout) {}
    void UpdateBounds(std::span<const std::byte> vertices);

    std::string _name;
    VertexLayout _layout;
    std::vector<std::byte> _bytes; // vertices in another layout, instead of _vertices
    std::vector<MeshVertex> _vertices;
    std::vector<uint32_t> _indices;
    std::vector<BoneInfluence> _influences;
    glm::vec3 _centre{0};
    float _radius = 0;
    uint32_t _version = 0; // rises with each change
    const uint32_t _id = NewId();
    mutable uint32_t _sentVersion = 0; // version that the graphics card has
    mutable GpuResource _vertexBuffer, _indexBuffer, _influenceBuffer;
};

// A model with a single part can be loaded as a mesh.
template<> struct AssetReader<Mesh>
{
    static constexpr std::string_view Kind = "model";
    static std::unique_ptr<Mesh> Make(const std::string& address);
};
}
