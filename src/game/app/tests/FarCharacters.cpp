#include "actors/ActorModel.h"
#include "app/SkinnedMeshOptimizer.h"
#include "entities/CharacterManager.h"
#include "testing/FakeWorld.h"
#include "testing/GameApplication.h"
#include "ui/Widgets.h"

using namespace GameMain;
using namespace GameMain::Testing;

TEST_F(GameApplication, DistantCharactersAreSimplified)
{
    RegisterWidgets();
    Start();
    const FakeMap map;
    Object::Create("Camera")->Add<Camera>(); // looks along z
    CharacterManager& characters = CharacterManager::Instance();
    enum Vid : uint32_t { Near = 1, Medium, PartyMember, VeryFar, VeryFarPartyMember, Behind };
    struct
    {
        uint32_t vid;
        float distance;
        int32_t state;
    } const rows[] = {{Near, 10, 0},
                      {Medium, 30, 0},
                      {PartyMember, 40, ADD_CHARACTER_STATE_PARTY},
                      {VeryFar, 120, 0},
                      {VeryFarPartyMember, 120, ADD_CHARACTER_STATE_PARTY},
                      {Behind, -10, 0}};
    for (const auto& row : rows)
        characters.CreateEntity({.Type = TYPE_PC,
                                 .StateFlags = EnumEntityStateFlag(row.state),
                                 .VID = row.vid,
                                 .Race = MAIN_RACE_WARRIOR_M,
                                 .PosZ = row.distance});
    Frames(1, 0.01);
    const Ref<SkinnedMeshOptimizer> optimizer = Object::Create("Optimizer")->Add<SkinnedMeshOptimizer>();
    optimizer->OptimizeAllRenderers();

    const auto detailOf = [&](uint32_t vid) {
        const auto model = characters.GetEntity(vid)->GetActor()->GetModels()[0]->GetModel();
        const Ref<SkinView> view = model->FindInChildren<SkinView>(true);
        const bool isPosed = model->FindInChildren<BoneAnimator>(true)->IsPosed;
        return fmt::format("{} bones{}{}", view->Influences, view->Enabled() ? ", drawn" : "",
                           isPosed ? ", posed" : "");
    };
    EXPECT_EQ(detailOf(Near), "4 bones, drawn, posed");
    EXPECT_EQ(detailOf(Medium), "2 bones, drawn, posed");
    EXPECT_EQ(detailOf(PartyMember), "1 bones, drawn, posed");
    EXPECT_EQ(detailOf(VeryFar), "1 bones, posed");
    EXPECT_EQ(detailOf(VeryFarPartyMember), "1 bones, drawn, posed") << "party members should stay visible";
    EXPECT_EQ(detailOf(Behind), "4 bones, drawn") << "a character behind the camera should not be posed";
    DestroyNow(Ref<Component>(optimizer));
    EXPECT_EQ(detailOf(VeryFar), "4 bones, drawn, posed") << "without the optimizer, all detail should be back";
}
