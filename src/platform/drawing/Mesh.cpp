#include "drawing/Mesh.h"
#include "assets/Assets.h"
#include "drawing/Model.h"
#include <algorithm>
#include <cstring>
#include <glm/geometric.hpp>

namespace Platform
{
namespace
{
constexpr VertexLayout Usual()
{
    using enum VertexLayout::Input;
    using enum VertexLayout::Number;
    return {sizeof(MeshVertex),
            {{Position, Float, 3, offsetof(MeshVertex, position)},
             {Normal, SignedShare, 3, offsetof(MeshVertex, normal)},
             {VertexLayout::Input::Colour, Share, 4, offsetof(MeshVertex, colour)},
             {Place, Float, 2, offsetof(MeshVertex, at)}}};
}
}

Mesh::Mesh(std::string name, std::vector<MeshVertex> vertices, std::vector<uint32_t> indices,
           std::vector<BoneInfluence> influences)
    : _name(std::move(name)), _layout(Usual()), _vertices(std::move(vertices)), _indices(std::move(indices)),
      _influences(std::move(influences))
{
    if (!_influences.empty() && _influences.size() != _vertices.size())
        throw std::runtime_error(_name + " has corners without bones");
    Measure(std::as_bytes(std::span(_vertices)));
}
Mesh::~Mesh() = default;

void Mesh::Measure(std::span<const std::byte> vertices) // each begins with its position
{
    const auto place = [&](size_t at) {
        glm::vec3 found;
        std::memcpy(&found, &vertices[at], sizeof found);
        return found;
    };
    _centre = glm::vec3(0);
    _radius = 0;
    if (vertices.empty()) return;
    glm::vec3 low = place(0), high = low;
    for (size_t at = 0; at < vertices.size(); at += _layout.size)
    {
        low = glm::min(low, place(at));
        high = glm::max(high, place(at));
    }
    _centre = (low + high) * 0.5f;
    for (size_t at = 0; at < vertices.size(); at += _layout.size)
        _radius = std::max(_radius, glm::distance(_centre, place(at)));
}

std::unique_ptr<Mesh> AssetReader<Mesh>::Make(const std::string& address)
{
    const Asset<Model> model = Assets::LoadNow<Model>(address);
    const Mesh* found = nullptr;
    for (const Model::Part& part : model ? model->parts : std::vector<Model::Part>())
        for (const Model::Primitive& look : part.primitives)
        {
            if (found) throw std::runtime_error("it has more than one part");
            found = look.mesh.get();
        }
    if (!found) throw std::runtime_error("it has no part");
    return std::make_unique<Mesh>(found->Name(), found->Vertices(), found->Indices(), found->Influences());
}
}
