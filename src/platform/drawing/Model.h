#pragma once
#include "animation/AnimationClip.h"
#include "animation/BoneAnimator.h"
#include "drawing/Sway.h"

namespace Platform
{
// Meshes in a tree of parts, as a modelling program saves them.
struct Model
{
    struct Primitive // a mesh with one material
    {
        std::shared_ptr<Mesh> mesh;
        std::shared_ptr<Material> material;
        std::shared_ptr<const MeshSkin> skin{}; // null = no bones move it
    };
    struct Part
    {
        std::string name;
        int parent = -1; // index of the parent part, which comes earlier in the list; -1 = none
        glm::vec3 position{0};
        glm::quat rotation{1, 0, 0, 0};
        glm::vec3 scale{1};
        std::vector<Primitive> primitives{};
        Platform::Swing swing{};
        int bone = -1; // index of the bone that it is attached to, if it has no parent part; -1 = none
    };
    std::vector<Part> parts;
    std::shared_ptr<const Skeleton> skeleton{}; // for all its skins
};

// Reads glTF 2.0 with everything in one file, .glb or .gltf: nodes, triangles, colours of materials and corners, base
// textures, and skins. ReadClips reads the animations. Extras of materials: "rim" (a number), "light" (true:
// blends additively) and "dusk" (true: Material::onlyInDark). Extras of nodes, for Swing: "move", "turn" and "spin"
// (three numbers each), "grow" and "period".
template<> struct AssetReader<Model>
{
    static constexpr std::string_view Kind = "model";
    static std::unique_ptr<Model> Read(AssetFile file);
};
struct ModelClip
{
    std::string name;
    AnimationClip clip;
};
// The animations of such a file; one with "loop" in its extras loops.
std::vector<ModelClip> ReadClips(const std::string& model);
// Returns a .glb file without bones, textures and colours of materials: the colours are those of the vertices.
std::string WriteModel(const Model& model);

// Shows a model. Each of its parts becomes an object with the same name below this one. If the model has bones, a
// BoneAnimator moves them.
class ModelView final : public Component
{
public:
    void Show(const Asset<Platform::Model>& model); // replaces the current one
    void Created() override
    {
        if (_parts.empty()) Show(_model);
    }
    static void Fields(auto& self, auto&& field) { field("Model", self._model); }

private:
    Ref<BoneAnimator> ReplaceBones(); // null if the model has none
    static void AddView(Object& object, const Platform::Model::Primitive& primitive, const Ref<BoneAnimator>& bones);
    void AddSwing(Object& object, const Platform::Swing& swing) const;

    Asset<Platform::Model> _model;
    std::vector<Ref<Object>> _parts; // in the order of the model's parts
};
}
