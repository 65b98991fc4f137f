#include "LandShapeBody.h"
#include "models/LandShapes.h"

using namespace Platform;

namespace
{
void AddTriangles(SkinnedMesh& target, const Mesh& source, glm::vec3 offset, float scale)
{
    const auto corner = [&](uint32_t i) {
        const MeshVertex& vertex = source.Vertices()[i];
        return SkinnedMesh::Corner{(offset + vertex.position) * scale, vertex.colour, {}};
    };
    const auto& indices = source.Indices();
    for (size_t i = 0; i + 2 < indices.size(); i += 3)
    {
        const SkinnedMesh::Corner a = corner(indices[i]), b = corner(indices[i + 1]), c = corner(indices[i + 2]);
        // Corners are in anticlockwise order, and the axes left-handed, so this cross product points inwards.
        const glm::vec3 inside = a.position + glm::cross(b.position - a.position, c.position - a.position);
        target.Triangle(a, b, c, inside);
    }
}
}

SkinnedMesh MakeLandShapeBody(const std::string& description)
{
    const ShapeDescription line(description);
    const auto shape = LandShapes.find(line.shape);
    if (shape == LandShapes.end()) throw std::runtime_error("no shape of the maps is called " + line.shape);
    ModelBuilder sketch;
    shape->second(sketch, line);
    const Model model = sketch.Take();
    const float scale = line.Number("scale", 1);
    SkinnedMesh mesh;
    std::vector<glm::vec3> pivots; // of all parts up to the current one, relative to the model
    for (const Model::Part& part : model.parts)
    {
        pivots.push_back(part.position + (part.parent < 0 ? glm::vec3(0) : pivots[size_t(part.parent)]));
        mesh.AtDusk = part.name.starts_with("Lights"); // no body has other parts for the night, such as LightOfGlass
        for (const Model::Primitive& primitive : part.primitives)
        {
            const bool isTransparent = primitive.material->blend != Material::Blend::Opaque;
            if (isTransparent && !mesh.AtDusk) continue; // no material of FigureFile.cpp is transparent by day
            mesh.Glows = primitive.material->glows;
            AddTriangles(mesh, *primitive.mesh, pivots.back(), scale);
        }
    }
    return mesh;
}
