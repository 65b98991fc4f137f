#include "land/LandView.h"
#include "drawing/Camera.h"
#include "drawing/ShaderValues.h"
#include "land/Instances.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <map>

namespace Platform
{
namespace
{
// Stones don't move, trees bend a little, grass bends more.
std::shared_ptr<Material> MakeMaterial(const Landscape::PlantKind& kind)
{
    const auto material = std::make_shared<Material>(
        Material{.name = "Leaves",
                 .bothSides = kind.sway > 1,
                 .shader = kind.sway > 0 ? MaterialShader::Plant : MaterialShader::Standard});
    if (kind.sway > 0) material->values.Set("_Sway", kind.sway - 1); // how much more than a tree
    return material;
}

std::shared_ptr<Material> MakeHaloMaterial()
{
    const auto material = std::make_shared<Material>(
        Material{.name = "Light", .blend = Material::Blend::Additive, .glows = true, .bothSides = true});
    material->values.Set("_Clears", 8); // units; nearer halos fade, so that none fills the picture
    return material;
}

std::shared_ptr<Material> GetMaterial(Landscape::MaterialKind kind)
{
    // In the order of MaterialKind. The names are those that the models of props have for them.
    static const std::shared_ptr<Material> materials[] = {
        std::make_shared<Material>(Material{.name = "Stone"}),
        std::make_shared<Material>(Material{.name = "Alive", .rim = 1.8f}),
        std::make_shared<Material>(Material{.name = "Glow", .glows = true, .bothSides = true}),
        std::make_shared<Material>(Material{.name = "Air", .blend = Material::Blend::Transparent, .bothSides = true}),
        MakeHaloMaterial(),
    };
    return materials[kind];
}

bool CastsShadow(Landscape::MaterialKind material) { return material <= Landscape::Rimmed; }
}

LandView::Crop LandView::MeasureCrop(const Mesh& mesh)
{
    constexpr float MaxTuftRadius = 2; // units
    Crop crop;
    for (const MeshVertex& vertex : mesh.Vertices())
    {
        crop.radius = std::max(crop.radius, std::hypot(vertex.position.x, vertex.position.z));
        crop.height = std::max(crop.height, vertex.position.y);
    }
    return crop.radius > MaxTuftRadius ? crop : Crop();
}

Ref<InstancedMesh> LandView::AddInstancedMesh(const std::shared_ptr<const Mesh>& mesh,
                                              const std::shared_ptr<const Material>& material, bool isShadow)
{
    const Ref<InstancedMesh> instanced = _host->Add<InstancedMesh>();
    instanced->Mesh = mesh;
    instanced->Material = material;
    instanced->IsSeen = !isShadow;
    instanced->CastsShadow = isShadow;
    return instanced;
}

void LandView::Show(const Asset<DrawnLand>& land)
{
    _land = land;
    Created();
    Activated();
}

void LandView::Created()
{
    if (!_land) return;
    _host = Object::Create("Instances", Host());
    _squares.emplace(_land->squares);
    _pieces.resize(_land->pieces.size());
    _groves = _land->groves;
    _groundSteps.assign(_groves.size(), 1);

    const std::shared_ptr<Mesh> square = GroundSquares::MakeMesh(false), farSquare = GroundSquares::MakeMesh(true);
    const auto water = std::make_shared<Material>(
        Material{.name = "Water", .blend = Material::Blend::Transparent, .shader = MaterialShader::GroundWater});
    _water = AddInstancedMesh(square, water);
    _farWater = AddInstancedMesh(farSquare, water);
    CreatePlants();
    CreateBlocks();
    CreateMovers();
    // The ground is last, because whatever hides it saves drawing it.
    const auto ground = std::make_shared<Material>(Material{.name = "Ground", .shader = MaterialShader::Ground});
    _ground = AddInstancedMesh(square, ground);
    _farGround = AddInstancedMesh(farSquare, ground);
    CreateClouds();
}

void LandView::CreatePlants()
{
    // By mesh and sway: kinds that look the same are drawn together.
    std::map<std::pair<int32_t, float>, Ref<InstancedMesh>> shared;
    for (const Landscape::PlantKind& kind : _land->land.kinds)
    {
        KindView& view = _kinds.emplace_back();
        const auto material = MakeMaterial(kind);
        const auto mesh = [&](size_t level) {
            return kind.meshes[level] < 0 ? nullptr : _land->land.meshes[size_t(kind.meshes[level])];
        };
        for (size_t level = 0; level < DetailFade::Levels; ++level)
        {
            Ref<InstancedMesh>& instanced = shared[{kind.meshes[level], kind.sway}];
            if (!instanced) instanced = AddInstancedMesh(mesh(level), material);
            view.meshes[level] = instanced;
        }
        // Pebbles, shrubs and small scenes have no mesh for level 0. Those that don't even block players are too low to
        // hide one.
        auto nearest = mesh(0);
        if (!nearest && kind.trunkRadius > 0) nearest = mesh(1);
        if (nearest && kind.sway > 1) view.crop = MeasureCrop(*nearest);
        if (view.crop.height == 0) view.occluder = nearest;
        if (kind.shadowDistance > 0) view.shadow = AddInstancedMesh(mesh(mesh(1) ? 1 : 0), material, true);
    }
}

void LandView::CreateBlocks()
{
    for (const DrawnLand::Block& block : _land->blocks)
    {
        BlockView& view = _blocks.emplace_back();
        const auto material = GetMaterial(block.material);
        view.near = AddInstancedMesh(block.near.mesh, material);
        view.simple = AddInstancedMesh(block.simple.mesh, material);
        if (CastsShadow(block.material) && block.near.shadowPartCount)
            view.shadow = AddInstancedMesh(block.near.mesh, material, true);
    }
}

void LandView::CreateMovers()
{
    for (const DrawnLand::Mover& mover : _land->movers)
    {
        MoverView& view = _movers.emplace_back();
        view.mesh = AddInstancedMesh(mover.mesh, GetMaterial(mover.material));
        if (CastsShadow(mover.material)) view.shadow = AddInstancedMesh(mover.mesh, GetMaterial(mover.material), true);
    }
}

void LandView::CreateClouds()
{
    const Landscape& land = _land->land;
    if (land.clouds < 0) return;
    _sky = Object::Create("Sky", Host());
    const Ref<MeshView> clouds = _sky->Add<MeshView>();
    clouds->Mesh = Asset(land.meshes[size_t(land.clouds)]);
    clouds->CastsShadow = false;
    clouds->Material =
        Asset<Material>::Make(Material{.name = "Clouds", .bothSides = true, .shader = MaterialShader::Cloud});
}

void LandView::Activated()
{
    if (!_land) return;
    _shown = this;
    ShaderValues::Set("_LandHeights", _land->heights);
    ShaderValues::Set("_LandColours", _land->colours);
}

void LandView::Deactivated()
{
    if (_shown != this) return; // another land is shown already
    _shown = nullptr;
    ShaderValues::Set("_LandHeights", Asset<Texture>());
    ShaderValues::Set("_LandColours", Asset<Texture>());
}

float LandView::CropAt(glm::vec2 position)
{
    if (!_shown) return 0;
    constexpr float Half = 2; // units; half of a plant of a field, which may belong to the next square
    const int columns = _shown->_land->land.PlantSquares().x;
    for (const glm::vec2 corner :
         {glm::vec2(-Half, -Half), glm::vec2(Half, -Half), glm::vec2(-Half, Half), glm::vec2(Half, Half)})
    {
        const glm::ivec2 square((position + corner + float(Landscape::PlantMargin)) /
                                float(Landscape::Plant::SquareSize));
        const size_t index = size_t(square.y * columns + square.x);
        if (index >= _shown->_groves.size()) continue; // the position may be on the previous map
        const DrawnLand::Grove& grove = _shown->_groves[index];
        for (const auto& [kind, first, count] : grove.ranges)
        {
            const Crop& crop = _shown->_kinds[kind].crop;
            if (crop.height == 0) continue;
            for (const Instance& plant : std::span(&grove.plants[first], count))
                if (glm::distance(Instances::MapPosition(plant), position) < crop.radius) return crop.height;
        }
    }
    return 0;
}

bool LandView::HasJumped() const
{
    constexpr float MaxStep = 3; // units in a frame
    return glm::distance(_eye, _lastEye) > MaxStep;
}

void LandView::LateUpdate(float dt)
{
    constexpr float MinSunForClouds = 0.35f; // intensity; clouds aren't shown at night
    const Ref<Camera> camera = Camera::Main();
    if (!_land || !camera) return;
    const ViewFrustum frustum(_land->land, *camera, camera->Size());
    _lastEye = std::exchange(_eye, {frustum.eyeOnMap, frustum.elevation});
    _frameTime = dt;
    _squares->Update(frustum);
    _ground->Instances.assign({_squares->Ground()});
    _farGround->Instances.assign({_squares->FarGround()});
    _water->Instances.assign({_squares->Water()});
    _farWater->Instances.assign({_squares->FarWater()});
    UpdatePlants(frustum);
    UpdateBlocks(frustum);
    UpdateMovers(frustum);
    if (!_sky) return;
    _sky->SetLocalPosition({-frustum.eyeOnMap.x, 0, frustum.eyeOnMap.y});
    _sky->SetActive(World::Light.intensity > MinSunForClouds);
}
}
