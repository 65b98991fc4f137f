#include "GearFile.h"
#include "Gear.h"
#include "Rig.h"
#include "drawing/Model.h"
#include "runtime/Transform.h"
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
// Returns a part of a model, without bones and with the axes of the game.
Model::Part MakePart(const std::string& name, const SkinnedMesh& mesh)
{
    Model::Part part{.name = name};
    for (const bool glows : {false, true}) // a mesh for each material; "Alive" has light around its edges, as on people
    {
        std::vector<MeshVertex> vertices;
        for (const SkinnedVertex& corner : mesh.Corners())
            if (corner.glows == glows)
            {
                const glm::vec3 normal = Rig::ToGameAxes(corner.normal) * 127.0f;
                vertices.push_back({Rig::ToGameAxes(corner.position),
                                    {int8_t(normal.x), int8_t(normal.y), int8_t(normal.z), 0},
                                    corner.colour});
            }
        std::vector<uint32_t> indices;
        for (uint32_t i = 0; i < vertices.size(); ++i)
            indices.push_back(i);
        if (!vertices.empty())
            part.primitives.push_back(
                {std::make_shared<Mesh>("Gear", std::move(vertices), std::move(indices)),
                 std::make_shared<Material>(
                     Material{.name = glows ? "Glow" : "Alive", .glows = glows, .rim = glows ? 0.0f : 1.0f})});
    }
    return part;
}

// Adds a bowstring of two halves, each 1 unit long, and an arrow. The game stretches the string: actors/BowString.h.
void AddBowString(Model& model, const SkinnedMesh& bow)
{
    const auto [lower, upper] = BowTips(bow);
    const glm::vec3 middle = Rig::ToGameAxes((lower + upper) * 0.5f);
    SkinnedMesh thread;
    thread.Glows = true; // too thin for a shaded side
    thread.Tube({0, 0, 0}, {0, 0, -1}, 0.005f, 0.005f, BowStringColour, BowStringColour, {}, 4);
    for (const auto& [name, tip] :
         {std::pair("StringUpper", Rig::ToGameAxes(upper)), std::pair("StringLower", Rig::ToGameAxes(lower))})
    {
        Model::Part part = MakePart(name, thread);
        part.position = tip;
        part.rotation = LookRotation(middle - tip);
        part.scale.z = glm::distance(middle, tip);
        model.parts.push_back(part);
    }
    Model::Part arrow = MakePart("Arrow", MakeWeapon(WordReader("arrow")));
    arrow.position = middle;
    arrow.rotation = LookRotation({0, 1, 0}); // its head is at -z, so it points along -y, where arrows fly
    model.parts.push_back(arrow);
}

}

std::string WriteGear(const std::string& description)
{
    Model model;
    const std::string kind = WordReader(description).ReadWord();
    const SkinnedMesh mesh = MakeWeapon(WordReader(description));
    model.parts.push_back(MakePart("Gear", mesh));
    if (kind == "rod") // the game looks for a part with this name; the fishing line begins at its y = 2.8
        model.parts.push_back({.name = "Cylinder01 1",
                               .position = {0, 0, 0.3f},
                               .rotation = glm::angleAxis(-glm::half_pi<float>(), glm::vec3(1, 0, 0))});
    if (kind == "bow") AddBowString(model, mesh);
    return WriteModel(model);
}

std::string WriteObject(const std::string& description)
{
    Model model;
    model.parts.push_back(MakePart("Gear", MakeObject(WordReader(description))));
    return WriteModel(model);
}
