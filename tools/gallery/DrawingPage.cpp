#include "Pages.h"
#include "actors/ActorView.h"
#include "assets/Assets.h"
#include "drawing/Backdrop.h"
#include "drawing/Camera.h"
#include "drawing/InstancedMesh.h"
#include "drawing/LowPoly.h"
#include "drawing/Model.h"
#include "drawing/Outline.h"
#include "drawing/Ribbon.h"
#include "drawing/Snowfall.h"
#include "runtime/Clock.h"
#include <bit>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

using namespace Platform;

namespace
{
Ref<Object> AddObject(const Ref<Object>& world, const char* name, glm::vec3 position)
{
    const Ref<Object> object = Object::Create(name, world);
    object->SetPosition(position);
    return object;
}

Ref<MeshView> AddMesh(const Ref<Object>& object, std::shared_ptr<Mesh> mesh, Material material)
{
    const Ref<MeshView> view = object->Add<MeshView>();
    view->Mesh = Asset(std::move(mesh));
    view->Material = Asset<Material>::Make(std::move(material));
    return view;
}

// ---- skinned meshes: upright eels, which sway

constexpr size_t BoneCount = 4;
constexpr float BoneLength = 0.6f;

// An eel of striped rings. Each vertex follows the two bones next to it.
std::shared_ptr<Mesh> MakeEel()
{
    LowPoly shape;
    for (int i = 0; i < 12; ++i)
    {
        const float low = float(i) * 0.15f, high = low + 0.15f;
        const auto radius = [](float y) { return 0.2f * std::sin(0.5f + y * 1.35f); };
        shape.Tube({0, low, 0}, {0, high, 0}, radius(low), radius(high),
                   i & 1 ? Colour::Hex(0xC9824B) : Colour::Hex(0xE0B070), 8);
    }
    const std::shared_ptr<Mesh> rigid = shape.Take("Eel");
    std::vector<BoneInfluence> influences;
    for (const MeshVertex& vertex : rigid->Vertices())
    {
        const float bone = std::clamp(vertex.position.y / BoneLength, 0.0f, float(BoneCount) - 1.001f);
        const auto lower = uint8_t(bone), upperWeight = uint8_t((bone - float(lower)) * 255);
        influences.push_back({{lower, uint8_t(lower + 1), 0, 0}, {uint8_t(255 - upperWeight), upperWeight, 0, 0}});
    }
    return std::make_shared<Mesh>("Eel", rigid->Vertices(), rigid->Indices(), std::move(influences));
}

struct Sway final : Component
{
    std::shared_ptr<SkinPose> pose = std::make_shared<SkinPose>();
    MeshAppearance appearance;

    void Update(float) override
    {
        const Ref<SkinView> view = Host()->Get<SkinView>();
        glm::mat4 transform(1); // of the bone; each one also follows those below it
        pose->joints.resize(BoneCount);
        for (size_t i = 0; i < BoneCount; ++i)
        {
            const glm::vec3 joint(0, BoneLength * float(i), 0);
            const float angle = 0.35f * float(std::sin(Clock::Time() * 1.8 + double(i) + Host()->Position().x));
            transform = transform * glm::translate(glm::mat4(1), joint) * glm::rotate(glm::mat4(1), angle, {0, 0, 1}) *
                        glm::translate(glm::mat4(1), -joint);
            const glm::mat4 rows = glm::transpose(transform);
            pose->joints[i] = {{rows[0], rows[1], rows[2]}};
        }
        view->Pose = pose;
        view->Appearance = appearance;
        view->Appearance.changeTime = float(Clock::Time()) - 0.45f; // keeps fading in and dissolving half-way
    }
};

void AddEels(const Ref<Object>& world) // one for each appearance
{
    const Asset<Mesh> eel(MakeEel());
    const auto skin = Asset<Material>::Make(Material{.name = "Eel", .rim = 1});
    const MeshAppearance appearances[] = {{},
                                          {.shine = 1.8f},
                                          {.isDissolving = true},
                                          {.visibility = MeshAppearance::FadingIn},
                                          {.visibility = MeshAppearance::HiddenFromOthers}};
    for (size_t i = 0; i < std::size(appearances); ++i)
    {
        const Ref<Object> object = AddObject(world, "Eel", {-4.4f + float(i) * 1.1f, 0, 0.4f});
        object->Add<Sway>()->appearance = appearances[i];
        const Ref<SkinView> view = object->Add<SkinView>();
        view->Mesh = eel;
        view->Material = skin;
    }
}

// ---- particles and paths

// Particles can face the camera in six ways. Shows a column of six particles for each of them.
struct Sparks final : Component
{
    static constexpr int Order = 1100; // after the cameras
    static constexpr size_t PerColumn = 6;
    std::vector<InstancedDraw::Instance> instances{6 * PerColumn};

    void LateUpdate(float) override
    {
        static const auto material = std::make_shared<const Material>(
            Material{.name = "Spark", .blend = Material::Blend::Additive, .shader = MaterialShader::Particle});
        for (size_t i = 0; i < instances.size(); ++i)
        {
            const uint32_t alignment = uint32_t(i / PerColumn), row = uint32_t(i % PerColumn);
            const uint32_t isStretched = row == PerColumn - 1;
            InstancedDraw::Instance& spark = instances[i];
            const glm::vec3 position = Host()->Position() + glm::vec3(float(alignment) * 0.8f, float(row) * 0.42f, 0);
            for (int axis = 0; axis < 3; ++axis)
                spark.rows[axis].w = position[axis];
            // drawing/EffectShaders.h explains these values.
            spark.values[0] = {1, 0.45f + float(row) * 0.08f, 0.2f, 1};
            spark.values[1] = {0.3f, 0.3f, std::bit_cast<float>(isStretched | alignment << 1), float(i) * 0.2f};
            spark.values[2] = {0.8f, 1.1f, 0, 0};
        }
        InstancedDraw{.mesh = InstancedDraw::Quad(), .material = material, .instances = instances}.Draw();
    }
};

// Arrows on the ground that show a path.
struct PathArrows final : Component
{
    static constexpr int Order = 1100; // after the cameras
    std::shared_ptr<FilledMesh<PathVertex>> mesh = std::make_shared<FilledMesh<PathVertex>>("Path");
    std::shared_ptr<Material> material =
        std::make_shared<Material>(*Assets::LoadNow<Material>("GamePlay/Path.material"));

    void Created() override
    {
        constexpr size_t Steps = 12;
        mesh->Begin(Steps * 4, Steps * 6);
        const auto pointAt = [&](size_t i) {
            return Host()->Position() + glm::vec3(float(i), 0.06f, std::sin(float(i) * 0.5f) * 0.8f);
        };
        for (size_t i = 0; i < Steps; ++i)
        {
            const glm::vec3 start = pointAt(i), end = pointAt(i + 1), direction = glm::normalize(end - start);
            const glm::vec3 side = glm::vec3(-direction.z, 0, direction.x) * 0.5f;
            const float remaining = float(Steps - i); // steps to the goal
            const PathVertex corners[] = {{start + side, {0, 0, remaining, 0}},
                                          {start - side, {1, 0, remaining, 0}},
                                          {end + side, {0, 1, remaining, 0}},
                                          {end - side, {1, 1, remaining, 0}}};
            std::ranges::copy(corners, &mesh->NewVertices()[i * 4]);
            for (size_t k = 0; const uint32_t corner : {0, 2, 1, 1, 2, 3})
                mesh->NewIndices()[i * 6 + k++] = uint32_t(i * 4) + corner;
        }
        mesh->Finish();
        material->values.Set("_ActorCost", 11.0f); // steps from the character to the goal; hides the arrows behind it
    }
    void LateUpdate(float) override { InstancedDraw{.mesh = mesh, .material = material}.Draw(); }
};

struct Spin final : Component
{
    void Update(float) override
    {
        Host()->SetLocalRotation(glm::angleAxis(float(Clock::Time()) * 9, glm::vec3(0, 0, 1)));
    }
};

// ---- ground, water and grass

// The ground has a square hole from (3, 3) to (10, 10) for the pond.
void AddGround(const Ref<Object>& world)
{
    LowPoly ground;
    for (int x = -24; x < 24; ++x)
        for (int z = -6; z < 40; ++z)
            if (x < 3 || x > 9 || z < 3 || z > 9)
                ground.Quad({x, 0, z}, {x + 1, 0, z}, {x + 1, 0, z + 1}, {x, 0, z + 1},
                            Mix(Colour::Hex(0x6C8A4A), Colour::Hex(0x8FA05A), float((x * 7 + z * 13) & 7) / 7),
                            {x, -9, z});
    ground.Quad({2, -1.5f, 2}, {11, -1.5f, 2}, {11, -1.5f, 11}, {2, -1.5f, 11}, Colour::Hex(0x8A8060), {6, -9, 6});
    AddMesh(AddObject(world, "Ground", {0, 0, 0}), ground.Take("Ground"), {.name = "Earth"})->CastsShadow = false;
}

void AddPond(const Ref<Object>& world)
{
    constexpr float Surface = -0.15f;
    const auto depthColour = [](int x, int z) { // the alpha value is the depth, which grows from the shore
        const int shoreDistance = std::min({x - 3, 10 - x, z - 3, 10 - z, 2});
        return Colour(255, 255, 255, uint8_t(shoreDistance * 110 + 20));
    };
    LowPoly water;
    for (int x = 3; x < 10; ++x)
        for (int z = 3; z < 10; ++z)
        {
            const glm::vec3 a(x, Surface, z), b(x + 1, Surface, z), c(x + 1, Surface, z + 1), d(x, Surface, z + 1);
            const Colour colourA = depthColour(x, z), colourB = depthColour(x + 1, z),
                         colourC = depthColour(x + 1, z + 1), colourD = depthColour(x, z + 1);
            water.Triangle({a, b, c}, {colourA, colourB, colourC}, {x, -9, z});
            water.Triangle({a, c, d}, {colourA, colourC, colourD}, {x, -9, z});
        }
    AddMesh(AddObject(world, "Pond", {0, 0, 0}), water.Take("Water"),
            {.name = "Water", .blend = Material::Blend::Transparent, .shader = MaterialShader::Water})
        ->CastsShadow = false;
}

void AddGrass(const Ref<Object>& world)
{
    LowPoly tuft; // of five blades
    tuft.NormalOffset = {0, 2, 0};
    for (int i = 0; i < 5; ++i)
    {
        const float angle = float(i) * 1.3f, x = std::cos(angle), z = std::sin(angle);
        tuft.Triangle({x * 0.1f - z * 0.04f, 0, z * 0.1f + x * 0.04f}, {x * 0.1f + z * 0.04f, 0, z * 0.1f - x * 0.04f},
                      {x * 0.3f, 0.55f, z * 0.3f}, Mix(Colour::Hex(0x5E8A3E), Colour::Hex(0xB9B25C), float(i) / 5),
                      {0, 0, 0});
    }
    static std::vector<RenderQueue::Instance> instances; // must exist as long as the grass
    instances.clear();
    for (int i = 0; i < 900; ++i)
    {
        const float x = std::fmod(float(i) * 7.31f, 44.0f) - 22, z = 1.8f + std::fmod(float(i) * 3.77f, 30.0f);
        if (x > 2 && x < 11 && z > 2 && z < 11) continue; // at the pond
        const float size = 0.7f + std::fmod(float(i) * 0.37f, 0.6f);
        instances.push_back({{{size, 0, 0, x}, {0, size, 0, 0}, {0, 0, size, z}}});
    }
    const Ref<InstancedMesh> grass = AddObject(world, "Grass", {0, 0, 0})->Add<InstancedMesh>();
    grass->Mesh = tuft.Take("Grass");
    grass->Material =
        std::make_shared<Material>(Material{.name = "Grass", .bothSides = true, .shader = MaterialShader::Plant});
    grass->Instances = {instances};
}
}

void BuildDrawing(Ref<Object> page)
{
    const Ref<Object> world = page->Get<Backdrop>()->World();
    World::SmoothEdges = true;
    AddGround(world);
    AddPond(world);
    AddGrass(world);
    AddEels(world);
    AddObject(world, "Sparks", {1.4f, 0.4f, 1.2f})->Add<Sparks>();
    AddObject(world, "Way", {-6, 0, -3.2f})->Add<PathArrows>();

    const Ref<Object> character = AddObject(world, "Hero", {-6, 0, 0.6f});
    OpenGameData();
    character->Add<GameMain::ActorView>()->SetOutfit({.Armor = 11210, .Hair = 1});
    const Ref<Outline> outline = character->Add<Outline>();
    outline->Edge = Colour::Hex(0xFFB347);
    outline->Glow = Colour::Hex(0xFF7A2A);
    outline->IsShown = true;

    const Ref<Object> spinner = AddObject(world, "Blade", {7.2f, 2.2f, 0.6f}); // leaves trails, as a weapon does
    spinner->Add<Spin>();
    for (const bool shimmers : {false, true})
    {
        const Ref<Trail> trail = spinner->Add<Trail>();
        trail->From = {0, shimmers ? -0.5f : 0.5f, 0};
        trail->To = {0, shimmers ? -1.3f : 1.3f, 0};
        trail->Shimmers = shimmers;
    }
    const Ref<LineView> line = AddObject(world, "Line", {7.2f, 1.2f, 0.6f})->Add<LineView>();
    line->To = AddObject(world, "End", {3.2f, 0.2f, -2.4f});
    line->Sag = 0.4f;
    AddObject(world, "Snow", {0, 0, 0})->Add<Snowfall>();
}
