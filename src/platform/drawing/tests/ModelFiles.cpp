#include "drawing/Backdrop.h"
#include "drawing/LowPoly.h"
#include "drawing/Model.h"
#include "drawing/Weather.h"
#include "testing/TestCatalogue.h"
#include "ui/Widgets.h"

using namespace Platform;
using namespace Platform::Testing;

namespace
{
std::unique_ptr<Model> Read(std::string bytes) { return AssetReader<Model>::Read({"test.glb", std::move(bytes)}); }

Model MakeFlag()
{
    Model model;
    model.parts.push_back({.name = "Pole", .position = {1, 2, 3}});
    model.parts.push_back({.name = "Cloth",
                           .parent = 0,
                           .rotation = FromAngles({0, 90, 0}),
                           .scale = {2, 2, 2},
                           .swing = {.Turn = {0, 8, 0}, .Period = 3}});
    LowPoly shape;
    shape.Triangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, Colour(200, 30, 3, 128), {0, 0, 1});
    model.parts[1].primitives.push_back(
        {shape.Take("Cloth"),
         std::make_shared<Material>(Material{
             .name = "Silk", .blend = Material::Blend::Additive, .glows = true, .onlyInDark = true, .rim = 0.5f})});
    return model;
}

// A triangle without normals, in the text form of glTF.
constexpr const char* TriangleFile =
    R"({"asset":{"version":"2.0"},"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0,"translation":[5,0,0]}],
"meshes":[{"primitives":[{"attributes":{"POSITION":0},"material":0}]}],"materials":[{"pbrMetallicRoughness":{"baseColorFactor":[1,0.2158,0,1]}}],
"accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3","min":[0,0,0],"max":[1,1,0]}],"bufferViews":[{"buffer":0,"byteLength":36}],
"buffers":[{"byteLength":36,"uri":"data:application/octet-stream;base64,AAAAAAAAAAAAAAAAAACAPwAAAAAAAAAAAAAAAAAAgD8AAAAA"}]})";
}

TEST(ModelFiles, WrittenModelIsReadBackUnchanged)
{
    const auto model = Read(WriteModel(MakeFlag()));
    ASSERT_EQ(model->parts.size(), 2u);
    const Model::Part &pole = model->parts[0], &cloth = model->parts[1];
    EXPECT_EQ(pole.name + " " + cloth.name, "Pole Cloth");
    EXPECT_EQ(pole.position, glm::vec3(1, 2, 3));
    EXPECT_EQ(cloth.parent, 0);
    EXPECT_NEAR(glm::dot(cloth.rotation * glm::vec3(0, 0, 1), glm::vec3(1, 0, 0)), 1, 1e-5f);
    EXPECT_EQ(cloth.scale, glm::vec3(2));
    EXPECT_EQ(cloth.swing.Turn, glm::vec3(0, 8, 0));
    const Material& silk = *cloth.primitives.at(0).material;
    EXPECT_TRUE(silk.name == "Silk" && silk.glows && silk.blend == Material::Blend::Additive && silk.onlyInDark &&
                silk.rim == 0.5f);

    const Mesh before = [] {
        LowPoly shape;
        shape.Triangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, Colour(200, 30, 3, 128), {0, 0, 1});
        return Mesh("Cloth", shape.Take("Cloth")->Vertices(), {0, 1, 2});
    }();
    const Mesh& after = *cloth.primitives[0].mesh;
    ASSERT_EQ(after.Indices(), before.Indices());
    for (size_t i = 0; i < 3; ++i)
    {
        EXPECT_EQ(after.Vertices()[i].position, before.Vertices()[i].position);
        EXPECT_EQ(after.Vertices()[i].normal[2], before.Vertices()[i].normal[2]);
        EXPECT_EQ(after.Vertices()[i].colour, before.Vertices()[i].colour);
    }
}

TEST(ModelFiles, ForeignModelIsConvertedToOurAxes)
{
    const auto model = Read(TriangleFile);
    EXPECT_EQ(model->parts.at(0).position, glm::vec3(-5, 0, 0));
    const auto& [mesh, material, skin] = model->parts[0].primitives.at(0);
    EXPECT_EQ(material->colour, Colour(255, 127, 0)); // the file has linear colours
    const std::vector<MeshVertex>& v = mesh->Vertices();
    EXPECT_EQ(v[0].normal[2], 127); // its direction along z hasn't changed
    // Still anticlockwise from the front: our axes are left-handed.
    EXPECT_GT(glm::cross(v[2].position - v[0].position, v[1].position - v[0].position).z, 0);
}

TEST(ModelFiles, BrokenModelsAreRejected)
{
    const std::string good = WriteModel(MakeFlag()), text = TriangleFile;
    for (const size_t length : {0, 3, 12, 20, 200, int(good.size()) - 40})
        EXPECT_ANY_THROW(Read(good.substr(0, length))) << length;
    for (const auto& [from, to] : std::map<std::string, std::string>{
             {"\"count\":3", "\"count\":4"},
             {"\"bufferView\":0", "\"bufferView\":7"},
             {"\"nodes\":[0]", "\"nodes\":[9]"},
             {"\"byteLength\":36}]", "\"byteLength\":4,\"byteOffset\":32,\"byteStride\":4}]"},
             {"\"mesh\":0", "\"mesh\":0,\"children\":[0]"}})
        EXPECT_ANY_THROW(Read(std::string(text).replace(text.find(from), from.size(), to))) << to;

    std::string deep = R"({"asset":{"version":"2.0"},"scenes":[{"nodes":[0]}],"nodes":[)";
    for (int i = 1; i < 100'000; ++i)
        deep += fmt::format(R"({{"children":[{}]}},)", i);
    EXPECT_ANY_THROW(Read(deep + "{}]}")) << "a chain that is too deep for the stack";
    // The escaped quote must not confuse the check that counts brackets.
    const std::string nested = std::string(100'000, '[') + std::string(100'000, ']');
    EXPECT_ANY_THROW(Read(R"({"asset":{"version":"2.0","copyright":"\"["},"extras":)" + nested + "}"));
}

struct Backdrops : SceneTest
{
};
TEST_F(Backdrops, BackdropIsInWorldWhileScreenIsShown)
{
    RegisterWidgets();
    TestCatalogue files;
    files.Add("flag.glb", "model", WriteModel(MakeFlag()));
    files.Add("World.xml", "template",
              R"(<object name="World"><Weather Fog="#010203"/><ModelView Model="flag.glb"/></object>)", {"flag.glb"});
    files.Use();
    const Colour before = World::Light.fog;
    const Ref<Object> screen = Object::Create("Screen");
    screen->SetPosition({100, 0, 0});
    const Ref<Backdrop> backdrop = screen->Add<Backdrop>();
    backdrop->Show(Assets::LoadNow<Template>("World.xml"));
    const Ref<Object> cloth = backdrop->World()->Find("Pole/Cloth");
    ASSERT_TRUE(cloth);
    EXPECT_EQ(cloth->Position(), glm::vec3(1, 2, 3));
    EXPECT_EQ(World::Light.fog, Colour(1, 2, 3));
    const glm::quat firstRotation = cloth->Rotation();
    Frames(3);
    EXPECT_NE(cloth->Rotation(), firstRotation) << "the cloth should swing";

    const Ref<Weather> next = Object::Create("Next", {}, false)->Add<Weather>();
    next->Light.fog = Colour(4, 5, 6);
    next->Host()->SetActive(true);
    screen->SetActive(false);
    EXPECT_FALSE(cloth->ActiveInTree());
    EXPECT_EQ(World::Light.fog, Colour(4, 5, 6)) << "the next screen was shown before this one was hidden";
    next->Host()->SetActive(false);
    EXPECT_EQ(World::Light.fog, before);
    screen->SetActive(true);
    EXPECT_TRUE(cloth->ActiveInTree());
    Destroy(screen);
    Frames(1);
    EXPECT_FALSE(cloth);
    EXPECT_EQ(World::Light.fog, before);
}

namespace
{
// Returns a file with a triangle. The upper of two bones, a metre above the other, moves its last corner. The
// parameters replace parts of the file.
std::string SkinnedFile(const std::string& joints = "[0,1]", const std::string& children = "[1]",
                        const std::string& attribute = "WEIGHTS_0")
{
    return fmt::format(
        R"({{"asset":{{"version":"2.0"}},"scenes":[{{"nodes":[0,2]}}],"nodes":[{{"name":"Foot","translation":[0,0,3],"children":{1}}},
{{"name":"Top","translation":[0,1,0]}},{{"name":"Cloth","mesh":0,"skin":0,"translation":[9,9,9]}}],"skins":[{{"joints":{0}}}],
"meshes":[{{"primitives":[{{"attributes":{{"POSITION":0,"JOINTS_0":1,"{2}":2}}}}]}}],
"accessors":[{{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3","min":[0,0,0],"max":[1,2,0]}},
{{"bufferView":1,"componentType":5121,"count":3,"type":"VEC4"}},{{"bufferView":2,"componentType":5126,"count":3,"type":"VEC4"}}],
"bufferViews":[{{"buffer":0,"byteLength":36}},{{"buffer":0,"byteOffset":36,"byteLength":12}},{{"buffer":0,"byteOffset":48,"byteLength":48}}],
"buffers":[{{"byteLength":96,"uri":"data:application/octet-stream;base64,AAAAAAAAAAAAAAAAAACAPwAAAAAAAAAAAAAAAAAAAEAAAAAAAAAAAAAAAAABAAAAAACAPwAAAAAAAAAAAAAAAAAAgD8AAAAAAAAAAAAAAAAAAABAAAAAAAAAAAAAAAAA"}}]}})",
        joints, children, attribute);
}
}

// A foot moves aside within a second while the bone on top of it turns.
TEST(ModelFiles, AnimationsBecomeClips)
{
    const std::string file =
        R"({"asset":{"version":"2.0"},"scenes":[{"nodes":[0]}],"nodes":[{"name":"Foot","translation":[0,0,3],"children":[1]},
{"name":"Top","translation":[0,1,0]}],"skins":[{"joints":[0,1]}],"animations":[{"name":"turn","channels":[
{"sampler":0,"target":{"node":1,"path":"rotation"}},{"sampler":1,"target":{"node":0,"path":"translation"}}],
"samplers":[{"input":0,"output":1},{"input":0,"output":2,"interpolation":"STEP"}]}],
"accessors":[{"bufferView":0,"componentType":5126,"count":2,"type":"SCALAR","min":[0],"max":[1]},
{"bufferView":1,"componentType":5126,"count":2,"type":"VEC4"},{"bufferView":2,"componentType":5126,"count":2,"type":"VEC3"}],
"bufferViews":[{"buffer":0,"byteLength":8},{"buffer":0,"byteOffset":8,"byteLength":32},{"buffer":0,"byteOffset":40,"byteLength":24}],
"buffers":[{"byteLength":64,"uri":"data:application/octet-stream;base64,AAAAAAAAgD8AAAAAAAAAAAAAAAAAAIA/AAAAAPMENT8AAAAA8wQ1PwAAAAAAAAAAAABAQAAAgD8AAAAAAABAQA=="}]})";
    const auto clips = ReadClips(file);
    ASSERT_EQ(clips.size(), 1u);
    EXPECT_EQ(clips[0].name, "turn");
    const AnimationClip& clip = clips[0].clip;
    EXPECT_TRUE(clip.Length() == 1 && !clip.Loops());
    std::array<int8_t, 2> tracks{};
    clip.Bind(*Read(file)->skeleton, tracks);
    glm::quat turn(1, 0, 0, 0);
    glm::vec3 move(0);
    clip.Read(size_t(tracks[1]), clip.At(0.5), turn, move);
    EXPECT_NEAR(glm::degrees(glm::angle(turn)), 45, 1);
    clip.Read(size_t(tracks[0]), clip.At(0.9), turn, move);
    EXPECT_EQ(move.x, 0) << "the foot moves in one step, at the end";
    clip.Read(size_t(tracks[0]), clip.At(1), turn, move);
    EXPECT_EQ(move, glm::vec3(-1, 0, 0)) << "the x axis of files points the other way";
}

TEST(ModelFiles, BonesMoveSkinnedMesh)
{
    const auto model = Read(SkinnedFile());
    ASSERT_TRUE(model->skeleton && model->parts.size() == 1u);
    EXPECT_EQ(model->skeleton->Find("top"), 1); // Find() ignores case
    EXPECT_EQ(model->parts[0].position, glm::vec3(0)) << "only its bones should move a skinned mesh";
    const Model::Primitive& primitive = model->parts[0].primitives.at(0);
    EXPECT_EQ(primitive.mesh->Influences().at(2).bones[0], 1);
    EXPECT_EQ(primitive.mesh->Influences().at(2).weights[0], 255) << "weights are scaled until they add up to 1";

    const Ref<Object> object = Object::Create("Cloth");
    const Ref<BoneAnimator> bones = object->Add<BoneAnimator>();
    bones->SetSkeleton(model->skeleton);
    const auto pose = bones->AttachSkin(primitive.skin);
    for (const BoneMatrix& joint : pose->joints)
        EXPECT_EQ(joint.rows[1], glm::vec4(0, 1, 0, 0)) << "bones at rest move nothing";
    EXPECT_EQ(bones->AttachSkin(primitive.skin), pose) << "all views share one pose";
    EXPECT_EQ(bones->Bone("Top")->LocalPosition(), glm::vec3(0, 1, 3)); // relative to the animator, not to Foot

    EXPECT_ANY_THROW(Read(SkinnedFile("[0]"))) << "the mesh names a bone that the skin doesn't have";
    EXPECT_ANY_THROW(Read(SkinnedFile("[0,9]"))) << "the skin names a bone that the file doesn't have";
    EXPECT_ANY_THROW(Read(SkinnedFile("[0,1]", "[1,0]"))) << "bones must not form a circle";
    DestroyNow(object);
}
