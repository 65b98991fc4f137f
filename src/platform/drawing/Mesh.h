#pragma once
#include "drawing/Texture.h"
#include <glm/vec3.hpp>
#include <string>

namespace Platform
{
struct MeshVertex
{
    glm::vec3 position;
    int8_t normal[4]; // 127 = 1
    Colour colour{};
    glm::vec2 at{0}; // of the texture
};

// Triangles for the graphics card, anticlockwise where they are seen from the front.
class Mesh
{
public:
    Mesh(std::string name, std::vector<MeshVertex> vertices, std::vector<uint32_t> indices);
    Mesh(const Mesh&) = delete;
    ~Mesh();

    const std::string& Name() const { return _name; }
    uint32_t Id() const { return _id; } // in the order of making
    const std::vector<MeshVertex>& Vertices() const { return _vertices; }
    const std::vector<uint32_t>& Indices() const { return _indices; }
    glm::vec3 Centre() const { return _centre; } // of a ball around all
    float Radius() const { return _radius; }

private:
    friend class Graphics;
    std::string _name;
    std::vector<MeshVertex> _vertices;
    std::vector<uint32_t> _indices;
    glm::vec3 _centre{0};
    float _radius = 0;
    const uint32_t _id = NewId();
    mutable CardObject _buffers[2];
};

struct Material
{
    enum class Blend : uint8_t { Solid, Clear, Light }; // Clear: seen through by its alpha; Light: adds to what is behind

    std::string name;
    std::shared_ptr<const Texture> texture{}; // may be none
    Colour colour{};
    Blend blend = Blend::Solid;
    bool glows = false; // neither light nor fog changes it
    bool bothSides = false;
    float rim = 0; // light around the edges, for people and animals
    uint32_t id = NewId();
};
}
