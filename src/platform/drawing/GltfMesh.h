#pragma once
#include "drawing/GltfLibrary.h"
#include "drawing/Mesh.h"

namespace Platform
{
// Returns `width` numbers for each entry of an accessor. Missing ones are 1, surplus ones are left out.
std::vector<float> ReadNumbers(const tinygltf::Model& file, int accessor, size_t width);

// `partName` is for the mesh and for errors, which are thrown.
std::shared_ptr<Mesh> ReadMesh(const tinygltf::Model& file, const tinygltf::Primitive& primitive,
                               const std::string& partName);

Colour FromLinear(glm::dvec4 linear); // glTF has linear colours, 0 to 1
}
