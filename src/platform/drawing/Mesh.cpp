#include "drawing/Mesh.h"
#include "drawing/MeshView.h"
#include <algorithm>
#include <glm/geometric.hpp>

namespace Platform
{
Mesh::Mesh(std::string name, std::vector<MeshVertex> vertices, std::vector<uint32_t> indices)
    : _name(std::move(name)), _vertices(std::move(vertices)), _indices(std::move(indices))
{
    if (_vertices.empty()) return;
    glm::vec3 low = _vertices[0].position, high = low;
    for (const MeshVertex& v : _vertices) low = glm::min(low, v.position), high = glm::max(high, v.position);
    _centre = (low + high) * 0.5f;
    for (const MeshVertex& v : _vertices) _radius = std::max(_radius, glm::distance(_centre, v.position));
}
Mesh::~Mesh() = default;

void MeshView::Activated()
{
    _place = _all.size();
    _all.push_back(this);
}

void MeshView::Deactivated()
{
    _all[_place] = _all.back();
    _all[_place]->_place = _place;
    _all.pop_back();
}
}
