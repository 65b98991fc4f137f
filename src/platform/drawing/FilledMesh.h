#pragma once
#include "drawing/Mesh.h"
#include <cstring>

namespace Platform
{
// A mesh that jobs write anew again and again, while its last state is drawn. V is the type of a corner. It begins with
// the position and describes its bytes:
//
//     struct Vert
//     {
//         glm::vec3 pos;
//         Colour color;
//         static constexpr VertexLayout Layout{sizeof(Vert), {...}}; // ready ones: RibbonVertex, PathVertex
//     };
//
// On the main thread, call Begin, hand the two spans to a job, and call Finish when the job is complete. Allocates
// nothing once its buffers are large enough.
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
    void Finish() // draws the new state from now on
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

struct RibbonVertex // for trails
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

struct PathVertex // for ribbons with a texture, and with values for their shader
{
    glm::vec3 pos;
    glm::vec4 uv;
    glm::vec4 piece{0}; // the piece it belongs to: x and z of its centre, and the slope along both
    static constexpr VertexLayout Layout()
    {
        using enum VertexLayout::Input;
        using enum VertexLayout::Number;
        return {sizeof(PathVertex), {{Position, Float, 3, 0}, {Place, Float, 4, 12}, {Normal, Float, 4, 28}}};
    }
};
}
