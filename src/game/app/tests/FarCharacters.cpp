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
    const Ref<Object> eye = Object::Create("Camera"); // looks along z
    eye->Add<Camera>();
    CharacterManager& characters = CharacterManager::Instance();
    const auto make = [&](uint32_t vid, float z, int32_t state = 0) {
        characters.CreateEntity({.Type = TYPE_PC,
                                 .StateFlags = EnumEntityStateFlag(state),
                                 .VID = vid,
                                 .Race = MAIN_RACE_WARRIOR_M,
                                 .PosZ = z});
    };
    make(1, 10);
    make(2, 30);
    make(3, 40, ADD_CHARACTER_STATE_PARTY);
    make(4, 120);
    make(5, 120, ADD_CHARACTER_STATE_PARTY);
    make(6, -10);
    Frames(1, 0.01);
    const Ref<SkinnedMeshOptimizer> optimizer = Object::Create("Optimizer")->Add<SkinnedMeshOptimizer>();
    optimizer->OptimizeAllRenderers();

    const auto state = [&](uint32_t vid) { // bones per vertex, whether it is drawn, whether it is posed
        const auto model = characters.GetEntity(vid)->GetActor()->GetModels()[0]->GetModel();
        const Ref<SkinView> view = model->InChildren<SkinView>(true);
        return fmt::format("{} {} {}", view->Influences, view->Enabled(),
                           model->InChildren<BoneAnimator>(true)->IsPosed);
    };
    EXPECT_EQ(state(1), "4 true true");
    EXPECT_EQ(state(2), "2 true true");
    EXPECT_EQ(state(3), "1 true true");
    EXPECT_EQ(state(4), "1 false true");
    EXPECT_EQ(state(5), "1 true true") << "party members should stay visible";
    EXPECT_EQ(state(6), "4 true false") << "a character behind the camera should not be posed";
    DestroyNow(Ref<Component>(optimizer));
    EXPECT_EQ(state(4), "4 true true");
}
