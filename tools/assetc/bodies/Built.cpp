#include "Built.h"
#include "models/LandShapes.h"

using namespace Platform;

// Makes a body from a shape of the land, for buildings of guilds. Its front faces south, towards the builder.
SkinnedMesh MakeBuilt(const std::string& text)
{
    const ShapeDescription line(text);
    const auto shape = LandShapes.find(line.shape);
    if (shape == LandShapes.end()) throw std::runtime_error("nothing on the land is called " + line.shape);
    Sketch sketch;
    shape->second(sketch, line);
    const Model model = sketch.Take();
    const float scale = line.Number("scale", 1);
    SkinnedMesh mesh;
    std::vector<glm::vec3> pivots;
    for (const Model::Part& part : model.parts)
    {
        pivots.push_back(part.position + (part.parent < 0 ? glm::vec3(0) : pivots[size_t(part.parent)]));
        mesh.AtDusk = part.name.starts_with("Lights");
        for (const Model::Primitive& look : part.primitives)
        {
            if (look.material->blend != Material::Blend::Opaque && !mesh.AtDusk) continue;
            mesh.Glows = look.material->glows;
            const auto corner = [&](uint32_t i) {
                const MeshVertex& vertex = look.mesh->Vertices()[i];
                return SkinnedMesh::Corner{(pivots.back() + vertex.position) * scale, vertex.colour, {}};
            };
            const auto& indices = look.mesh->Indices();
            for (size_t i = 0; i + 2 < indices.size(); i += 3)
            {
                const SkinnedMesh::Corner a = corner(indices[i]), b = corner(indices[i + 1]),
                                          c = corner(indices[i + 2]);
                mesh.Triangle(a, b, c, a.position + glm::cross(b.position - a.position, c.position - a.position));
            }
        }
    }
    return mesh;
}
