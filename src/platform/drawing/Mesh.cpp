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
constexpr VertexLayout LayoutOfMeshVertex()
{
    using enum VertexLayout::Input;
    using enum VertexLayout::Number;
    return {sizeof(MeshVertex),
            {{Position, Float, 3, offsetof(MeshVertex, position)},
             {Normal, SignedByte, 3, offsetof(MeshVertex, normal)},
             {VertexLayout::Input::Colour, Byte, 4, offsetof(MeshVertex, colour)},
             {TextureCoordinates, Float, 2, offsetof(MeshVertex, uv)}}};
}
}

Mesh::Mesh(std::string name, std::vector<MeshVertex> vertices, std::vector<uint32_t> indices,
           std::vector<BoneInfluence> influences)
    : _name(std::move(name)), _layout(LayoutOfMeshVertex()), _vertices(std::move(vertices)),
      _indices(std::move(indices)), _influences(std::move(influences))
{
    if (!_influences.empty() && _influences.size() != _vertices.size())
        throw std::runtime_error(_name + " has corners without bones");
    UpdateBounds(std::as_bytes(std::span(_vertices)));
}
Mesh::~Mesh() = default;

void Mesh::UpdateBounds(std::span<const std::byte> vertices)
{
    const auto positionAt = [&](size_t offset) { // every vertex begins with its position
        glm::vec3 position;
        std::memcpy(&position, &vertices[offset], sizeof position);
        return position;
    };
    _centre = glm::vec3(0);
    _radius = 0;
    if (vertices.empty()) return;
    glm::vec3 low = positionAt(0), high = low;
    for (size_t offset = 0; offset < vertices.size(); offset += _layout.size)
    {
        low = glm::min(low, positionAt(offset));
        high = glm::max(high, positionAt(offset));
    }
    _centre = (low + high) * 0.5f;
    for (size_t offset = 0; offset < vertices.size(); offset += _layout.size)
        _radius = std::max(_radius, glm::distance(_centre, positionAt(offset)));
}

std::unique_ptr<Mesh> AssetReader<Mesh>::Make(const std::string& address)
{
    const Asset<Model> model = Assets::LoadNow<Model>(address);
    const Mesh* found = nullptr;
    for (const Model::Part& part : model ? model->parts : std::vector<Model::Part>())
        for (const Model::Primitive& primitive : part.primitives)
        {
            if (found) throw std::runtime_error("it has more than one part");
            found = primitive.mesh.get();
        }
    if (!found) throw std::runtime_error("it has no part");
    return std::make_unique<Mesh>(found->Name(), found->Vertices(), found->Indices(), found->Influences());
}
}
