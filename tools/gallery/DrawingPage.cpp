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
Ref<Object> Put(const Ref<Object>& world, const char* name, glm::vec3 at)
{
    const Ref<Object> object = Object::Create(name, world);
    object->SetPosition(at);
    return object;
}

Ref<MeshView> Show(const Ref<Object>& at, std::shared_ptr<Mesh> mesh, Material material)
{
    const Ref<MeshView> view = at->Add<MeshView>();
    view->Mesh = Asset(std::move(mesh));
    view->Material = Asset<Material>::Make(std::move(material));
    return view;
}

// Eels on their tails: one mesh with four bones, each with another look.
std::shared_ptr<Mesh> Eel()
{
    LowPoly shape;
    for (int i = 0; i < 12; ++i)
    {
        const float low = float(i) * 0.15f, high = low + 0.15f;
        const auto radius = [](float y) { return 0.2f * std::sin(0.5f + y * 1.35f); };
        shape.Tube({0, low, 0}, {0, high, 0}, radius(low), radius(high),
                   i & 1 ? Colour::Hex(0xC9824B) : Colour::Hex(0xE0B070), 8);
    }
    const std::shared_ptr<Mesh> rest = shape.Take("Eel");
    std::vector<BoneInfluence> influences;
    for (const MeshVertex& corner : rest->Vertices())
    {
        const float along = std::clamp(corner.position.y / 0.6f, 0.0f, 2.999f);
        const auto first = uint8_t(along), share = uint8_t((along - float(first)) * 255);
        influences.push_back({{first, uint8_t(first + 1), 0, 0}, {uint8_t(255 - share), share, 0, 0}});
    }
    return std::make_shared<Mesh>("Eel", rest->Vertices(), rest->Indices(), std::move(influences));
}

struct Swaying final : Component
{
    std::shared_ptr<SkinPose> pose = std::make_shared<SkinPose>();
    MeshAppearance appearance;

    void Update(float) override
    {
        const Ref<SkinView> view = Host()->Get<SkinView>();
        glm::mat4 place(1);
        pose->joints.resize(4);
        for (size_t i = 0; i < 4; ++i)
        {
            const glm::vec3 joint(0, 0.6f * float(i), 0);
            const float turn = 0.35f * float(std::sin(Clock::Time() * 1.8 + double(i) + Host()->Position().x));
            place = place * glm::translate(glm::mat4(1), joint) * glm::rotate(glm::mat4(1), turn, {0, 0, 1}) *
                    glm::translate(glm::mat4(1), -joint);
            const glm::mat4 rows = glm::transpose(place);
            pose->joints[i] = {{rows[0], rows[1], rows[2]}};
        }
        view->Pose = pose;
        view->Appearance = appearance;
        view->Appearance.changeTime = float(Clock::Time()) - 0.45f; // half-way
    }
};

void PutEels(const Ref<Object>& world)
{
    const Asset<Mesh> eel(Eel());
    const auto skin = Asset<Material>::Make(Material{.name = "Eel", .rim = 1});
    const MeshAppearance appearances[] = {{},
                                          {.shine = 1.8f},
                                          {.isDissolving = true},
                                          {.visibility = MeshAppearance::FadingIn},
                                          {.visibility = MeshAppearance::HiddenFromOthers}};
    for (size_t i = 0; i < std::size(appearances); ++i)
    {
        const Ref<Object> at = Put(world, "Eel", {-4.4f + float(i) * 1.1f, 0, 0.4f});
        at->Add<Swaying>()->appearance = appearances[i];
        const Ref<SkinView> view = at->Add<SkinView>();
        view->Mesh = eel;
        view->Material = skin;
    }
}

// Six sparks for each way in which particles face the camera.
struct Sparks final : Component
{
    static constexpr int Order = 1100;
    std::vector<InstancedDraw::Instance> instances{36};

    void LateUpdate(float) override
    {
        static const auto look = std::make_shared<const Material>(
            Material{.name = "Spark", .blend = Material::Blend::Additive, .shader = MaterialShader::Particle});
        for (size_t i = 0; i < instances.size(); ++i)
        {
            const uint32_t kind = uint32_t(i / 6), isStretched = i % 6 == 5;
            InstancedDraw::Instance& one = instances[i];
            const glm::vec3 at = Host()->Position() + glm::vec3(float(kind) * 0.8f, float(i % 6) * 0.42f, 0);
            for (int axis = 0; axis < 3; ++axis)
                one.rows[axis].w = at[axis];
            one.values[0] = {1, 0.45f + float(i % 6) * 0.08f, 0.2f, 1};
            one.values[1] = {0.3f, 0.3f, std::bit_cast<float>(isStretched | kind << 1), float(i) * 0.2f};
            one.values[2] = {0.8f, 1.1f, 0, 0};
        }
        InstancedDraw{.mesh = InstancedDraw::Quad(), .material = look, .instances = instances}.Draw();
    }
};

// Arrows on the ground that show a way.
struct Way final : Component
{
    static constexpr int Order = 1100;
    std::shared_ptr<FilledMesh<PathVertex>> mesh = std::make_shared<FilledMesh<PathVertex>>("Path");
    std::shared_ptr<Material> look = std::make_shared<Material>(*Assets::LoadNow<Material>("GamePlay/Path.material"));

    void Created() override
    {
        constexpr size_t Steps = 12;
        mesh->Begin(Steps * 4, Steps * 6);
        const auto at = [&](size_t i) {
            return Host()->Position() + glm::vec3(float(i), 0.06f, std::sin(float(i) * 0.5f) * 0.8f);
        };
        for (size_t i = 0; i < Steps; ++i)
        {
            const glm::vec3 a = at(i), b = at(i + 1), way = glm::normalize(b - a),
                            side = glm::vec3(-way.z, 0, way.x) * 0.5f;
            const float left = float(Steps - i);
            const PathVertex corners[] = {{a + side, {0, 0, left, 0}},
                                          {a - side, {1, 0, left, 0}},
                                          {b + side, {0, 1, left, 0}},
                                          {b - side, {1, 1, left, 0}}};
            std::ranges::copy(corners, &mesh->NewVertices()[i * 4]);
            for (size_t k = 0; const uint32_t corner : {0, 2, 1, 1, 2, 3})
                mesh->NewIndices()[i * 6 + k++] = uint32_t(i * 4) + corner;
        }
        mesh->Finish();
        look->values.Set("_ActorCost", 11.0f);
    }
    void LateUpdate(float) override { InstancedDraw{.mesh = mesh, .material = look}.Draw(); }
};

struct Turning final : Component
{
    void Update(float) override
    {
        Host()->SetLocalRotation(glm::angleAxis(float(Clock::Time()) * 9, glm::vec3(0, 0, 1)));
    }
};

void PutGround(const Ref<Object>& world)
{
    LowPoly ground;
    for (int x = -24; x < 24; ++x)
        for (int z = -6; z < 40; ++z)
            if (x < 3 || x > 9 || z < 3 || z > 9) // the pond
                ground.Quad({x, 0, z}, {x + 1, 0, z}, {x + 1, 0, z + 1}, {x, 0, z + 1},
                            Mix(Colour::Hex(0x6C8A4A), Colour::Hex(0x8FA05A), float((x * 7 + z * 13) & 7) / 7),
                            {x, -9, z});
    ground.Quad({2, -1.5f, 2}, {11, -1.5f, 2}, {11, -1.5f, 11}, {2, -1.5f, 11}, Colour::Hex(0x8A8060), {6, -9, 6});
    Show(Put(world, "Ground", {0, 0, 0}), ground.Take("Ground"), {.name = "Earth"})->CastsShadow = false;

    LowPoly water;
    for (int x = 3; x < 10; ++x)
        for (int z = 3; z < 10; ++z)
        {
            const auto deep = [](int i, int k) {
                return Colour(255, 255, 255, uint8_t(std::min({i - 3, 10 - i, k - 3, 10 - k, 2}) * 110 + 20));
            };
            const glm::vec3 a(x, -0.15f, z), b(x + 1, -0.15f, z), c(x + 1, -0.15f, z + 1), d(x, -0.15f, z + 1);
            water.Triangle({a, b, c}, {deep(x, z), deep(x + 1, z), deep(x + 1, z + 1)}, {x, -9, z});
            water.Triangle({a, c, d}, {deep(x, z), deep(x + 1, z + 1), deep(x, z + 1)}, {x, -9, z});
        }
    Show(Put(world, "Pond", {0, 0, 0}), water.Take("Water"),
         {.name = "Water", .blend = Material::Blend::Transparent, .shader = MaterialShader::Water})
        ->CastsShadow = false;
}

void PutGrass(const Ref<Object>& world)
{
    LowPoly blade;
    blade.NormalOffset = {0, 2, 0};
    for (int i = 0; i < 5; ++i)
    {
        const float turn = float(i) * 1.3f, x = std::cos(turn), z = std::sin(turn);
        blade.Triangle({x * 0.1f - z * 0.04f, 0, z * 0.1f + x * 0.04f}, {x * 0.1f + z * 0.04f, 0, z * 0.1f - x * 0.04f},
                       {x * 0.3f, 0.55f, z * 0.3f}, Mix(Colour::Hex(0x5E8A3E), Colour::Hex(0xB9B25C), float(i) / 5),
                       {0, 0, 0});
    }
    static std::vector<RenderQueue::Instance> places;
    places.clear();
    for (int i = 0; i < 900; ++i)
    {
        const float x = std::fmod(float(i) * 7.31f, 44.0f) - 22, z = 1.8f + std::fmod(float(i) * 3.77f, 30.0f);
        if (x > 2 && x < 11 && z > 2 && z < 11) continue;
        const float size = 0.7f + std::fmod(float(i) * 0.37f, 0.6f);
        places.push_back({{{size, 0, 0, x}, {0, size, 0, 0}, {0, 0, size, z}}});
    }
    const Ref<InstancedMesh> grass = Put(world, "Grass", {0, 0, 0})->Add<InstancedMesh>();
    grass->Mesh = blade.Take("Grass");
    grass->Material =
        std::make_shared<Material>(Material{.name = "Grass", .bothSides = true, .shader = MaterialShader::Plant});
    grass->Instances = {places};
}
}

void BuildDrawing(Ref<Object> page)
{
    const Ref<Object> world = page->Get<Backdrop>()->World();
    World::SmoothEdges = true;
    PutGround(world);
    PutGrass(world);
    PutEels(world);
    Put(world, "Sparks", {1.4f, 0.4f, 1.2f})->Add<Sparks>();
    Put(world, "Way", {-6, 0, -3.2f})->Add<Way>();

    const Ref<Object> hero = Put(world, "Hero", {-6, 0, 0.6f});
    OpenGameData();
    hero->Add<GameMain::ActorView>()->SetOutfit({.Armor = 11210, .Hair = 1});
    const Ref<Outline> outline = hero->Add<Outline>();
    outline->Edge = Colour::Hex(0xFFB347);
    outline->Glow = Colour::Hex(0xFF7A2A);
    outline->IsShown = true;

    const Ref<Object> blade = Put(world, "Blade", {7.2f, 2.2f, 0.6f});
    blade->Add<Turning>();
    for (const bool shimmers : {false, true})
    {
        const Ref<Trail> trail = blade->Add<Trail>();
        trail->From = {0, shimmers ? -0.5f : 0.5f, 0};
        trail->To = {0, shimmers ? -1.3f : 1.3f, 0};
        trail->Shimmers = shimmers;
    }
    Put(world, "Line", {7.2f, 1.2f, 0.6f})->Add<LineView>()->To = Put(world, "End", {3.2f, 0.2f, -2.4f});
    world->FindInChildren<LineView>()->Sag = 0.4f;
    Put(world, "Snow", {0, 0, 0})->Add<Snowfall>();
}
