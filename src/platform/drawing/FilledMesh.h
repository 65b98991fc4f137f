#pragma once
#include "drawing/Mesh.h"
#include <cstring>

namespace Platform
{
// A mesh that jobs write anew again and again, while its last state is drawn. V is a corner; it begins with its position
// and says what its bytes are:
//
//     struct Vert
//     {
//         glm::vec3 pos;
//         Colour color;
//         static constexpr VertexLayout Layout{sizeof(Vert), {...}}; // ready ones: RibbonVertex, PathVertex
//     };
//
// Main thread: Begin, hand the two spans to a job, and when that is complete: Finish. Nothing is allocated once warm.
template<class V> class FilledMesh final : public Mesh
{
public:
    explicit FilledMesh(std::string name) : Mesh(std::move(name), V::Layout()) {}

    void Begin(size_t vertices, size_t indices)
    {
        _newBytes.resize(vertices * sizeof(V));
        _newIndices.resize(indices);
    }
    std::span<V> NewVertices() { return {reinterpret_cast<V*>(_newBytes.data()), _newBytes.size() / sizeof(V)}; }
    std::span<uint32_t> NewIndices() { return _newIndices; }
    void Finish() // from now on this is drawn
    {
        _bytes.swap(_newBytes);
        _indices.swap(_newIndices);
        Measure(_bytes);
        ++_version;
    }
    std::span<const V> Shown() const { return {reinterpret_cast<const V*>(_bytes.data()), _bytes.size() / sizeof(V)}; }

private:
    std::vector<std::byte> _newBytes;
    std::vector<uint32_t> _newIndices;
};

struct RibbonVertex // of trails
{
    glm::vec3 pos;
    Colour color;
    static constexpr VertexLayout Layout()
    {
        using enum VertexLayout::Input;
        using enum VertexLayout::Number;
        return {sizeof(RibbonVertex), {{Position, Float, 3, 0}, {VertexLayout::Input::Colour, Share, 4, 12}}};
    }
};

struct PathVertex // of ribbons with a texture, and with numbers for their shader
{
    glm::vec3 pos;
    glm::vec4 uv;
    glm::vec4 piece{0}; // that it belongs to: the x and z of its middle, and how it rises along them
    static constexpr VertexLayout Layout()
    {
        using enum VertexLayout::Input;
        using enum VertexLayout::Number;
        return {sizeof(PathVertex), {{Position, Float, 3, 0}, {Place, Float, 4, 12}, {Normal, Float, 4, 28}}};
    }
};
}
