#include "drawing/Camera.h"
#include "testing/FakeSpeakers.h"
#include "testing/FakeWorld.h"
#include "world/MapAmbientSound.h"
#include "world/MapUtil.h"
#include "world/Trees.h"

using namespace GameMain;
using namespace GameMain::Testing;

// MapUtil.cpp lists the borders of the rooms.
TEST(Dungeons, RoomsAreFoundByPosition)
{
    EXPECT_EQ(MapUtil::GetDevilTowerFloor(200, 400), 2);
    EXPECT_EQ(MapUtil::GetDevilTowerFloor(200, 250), 0) << "on the edge";
    EXPECT_EQ(MapUtil::GetDevilTowerFloor(300, 200), 6);
    EXPECT_EQ(MapUtil::GetDevilTowerFloor(200, 200), 3) << "the third room comes before the sixth";
    EXPECT_EQ(MapUtil::GetDevilBase(100, 1100), 7);
    EXPECT_EQ(MapUtil::GetDevilBase(600, 600), 0);
}

TEST(Trees, OneLevelOfDetailIsShown)
{
    const Ref<Object> tree = Object::Create("Tree");
    const Ref<TreeLodGroup> group = tree->Add<TreeLodGroup>();
    Ref<MeshView> leaves[3];
    for (int i = 0; i < 3; ++i)
        group->AddLeafRenderer(1 - 0.4f * float(i), leaves[i] = Object::Create("Leaves", tree)->Add<MeshView>());
    EXPECT_THROW(group->AddLeafRenderer(0.5f, leaves[0]), std::logic_error);
    EXPECT_THROW(group->AddBranchRenderer(1.1f, leaves[0]), std::out_of_range);
    for (const auto& [level, shown] : {std::pair(0.9f, 0), {0.6f, 1}, {0.1f, 2}})
    {
        group->UpdateLod(TreeLodGroup::Leaf, level);
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(leaves[i]->Enabled(), i == shown) << level;
    }
    constexpr float Invisible = 255;
    group->SetLeafAlphaCurve({{0, Invisible}});
    group->ActivateImpostor(0);
    EXPECT_FALSE(leaves[2]->Enabled()) << "only the billboard should be left";
    DestroyNow(tree);
}

TEST(AmbientSounds, SoundsAreHeardOnlyNearby)
{
    RecordedSpeakers speakers;
    const Ref<Object> brook = Object::Create("Brook");
    brook->SetActive(false);
    const Ref<SoundSource> source = brook->Add<SoundSource>();
    source->Sound = Asset<Sound>::Make(Sound{.rate = 10, .samples = std::vector<int16_t>(10)});
    source->PlayWhenShown = true;
    const Ref<MapAmbientSound> sound = brook->Add<MapAmbientSound>();
    brook->SetActive(true);
    EXPECT_EQ(speakers.last.far, 20) << "the range should be set before the sound starts";
    source->Stop();
    Frames(1);
    const auto soundAt = [&](float distance) {
        TakeEvents();
        sound->UpdateSound({distance, 0, 0});
        return fmt::format("{} {}", source->IsPlaying(), source->Blend); // 1 = from the position of the source
    };
    EXPECT_EQ(soundAt(20), "false 1");
    EXPECT_EQ(soundAt(15), "true 0.5");
    EXPECT_TRUE(speakers.last.loops && speakers.last.isPlaced);
    EXPECT_EQ(speakers.last.near, 10); // FullVolumeShare of the range
    EXPECT_EQ(soundAt(9), "true 0");
    EXPECT_EQ(soundAt(20), "false 0"); // out of range: the blend stays as it was
    const Ref<Object> camera = Object::Create("Camera")->Add<Camera>()->Host();
    camera->SetPosition({14, 0, 3});
    sound->Way = {{0, 0, 0}, {10, 0, 0}, {20, 0, 0}};
    Frames(1);
    EXPECT_EQ(brook->Position(), glm::vec3(14, 0, 0)) << "a river should sound from its nearest point";
    sound->Way.clear();
    sound->Places = {{0, 0, 0}, {20, 0, 0}};
    Frames(1);
    EXPECT_EQ(brook->Position(), glm::vec3(20, 0, 0)) << "the nearest fire should sound";
    FakeCharacters characters;
    FakeEntity hero{7};
    characters.Main = hero;
    camera->SetPosition({0, 0, 0});
    hero.AnswerGetPixelPosition = {12, 0, 0};
    Frames(1);
    EXPECT_EQ(brook->Position(), glm::vec3(8, 0, 0))
        << "the volume should depend on the distance to the main character";
    DestroyNow(camera);
    DestroyNow(brook);
    TakeEvents();
}
