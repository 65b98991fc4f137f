#pragma once
#include "drawing/Mesh.h"
#include <cstring>

namespace Platform
{
// A mesh whose next state is written, also by other threads, while the last one is drawn. `Vertex` is the type of a
// vertex, such as RibbonVertex or PathVertex below. It begins with the position, and Layout() describes its bytes.
//
// On the main thread, call Begin, hand the two spans to a job, and call Finish when the job is complete. Allocates
// nothing once its buffers are large enough.
template<class Vertex> class FilledMesh final : public Mesh
{
public:
    explicit FilledMesh(std::string name) : Mesh(std::move(name), Vertex::Layout()) {}

    void Begin(size_t vertices, size_t indices)
    {
        _newBytes.resize(vertices * sizeof(Vertex));
        _newIndices.resize(indices);
    }
    std::span<Vertex> NewVertices()
    {
        return {reinterpret_cast<Vertex*>(_newBytes.data()), _newBytes.size() / sizeof(Vertex)};
    }
    std::span<uint32_t> NewIndices() { return _newIndices; }
    void Finish() // draws the new state from now on
    {
        _bytes.swap(_newBytes);
        _indices.swap(_newIndices);
        UpdateBounds(_bytes);
        ++_version;
    }
    std::span<const Vertex> Shown() const
    {
        return {reinterpret_cast<const Vertex*>(_bytes.data()), _bytes.size() / sizeof(Vertex)};
    }

private:
    std::vector<std::byte> _newBytes;
    std::vector<uint32_t> _newIndices;
};

struct RibbonVertex // for trails
{
    glm::vec3 position;
    Colour colour;
    static constexpr VertexLayout Layout()
    {
        using enum VertexLayout::Input;
        using enum VertexLayout::Number;
        return {sizeof(RibbonVertex), {{Position, Float, 3, 0}, {VertexLayout::Input::Colour, Byte, 4, 12}}};
    }
};

struct PathVertex // for the arrows of a path on the ground, see PATH in EffectShaders.h
{
    glm::vec3 position;
    glm::vec4 uv;       // x, y: position on the arrow, 0 to 1; z: steps from the arrow to the goal; w is unused
    glm::vec4 arrow{0}; // the arrow it belongs to: x and z of its centre, and the slope along both
    static constexpr VertexLayout Layout()
    {
        using enum VertexLayout::Input;
        using enum VertexLayout::Number;
        // The shader reads `arrow` at the location that other meshes use for normals.
        return {sizeof(PathVertex),
                {{Position, Float, 3, 0}, {TextureCoordinates, Float, 4, 12}, {Normal, Float, 4, 28}}};
    }
};
}
