#include "drawing/Camera.h"
#include "drawing/MeshView.h"
#include "scenes/CharacterStage.h"
#include "testing/Testing.h"
#include "ui/Widgets.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct CharacterStages : SceneTest
{
};
}

TEST_F(CharacterStages, EveryRaceStandsAtItsPlaceAndTheEyeGoesToTheChosenOne)
{
    RegisterWidgets();
    ASSERT_TRUE(Assets::Init());
    const Ref<CharacterStage> stage = Object::Create("Screen")->Add<CharacterStage>();
    const Ref<Object> world = stage->Host()->Get<Backdrop>()->World(), last = world->Find("Place5"), light = world->Find("Light");
    for (uint32_t race = 0; race < MAIN_RACE_MAX_NUM; ++race)
    {
        stage->Show(4, EnumRace(race));
        EXPECT_GT(last->AllInChildren<MeshView>().size(), 4u) << race;
        EXPECT_EQ(last->ChildCount(), 1u);
    }
    stage->Show(7, MAIN_RACE_WARRIOR_M); // no such place, no such race
    stage->Show(1, EnumRace(99));
    Frames(1);
    EXPECT_FALSE(light->Active()); // nobody is at the first place

    stage->Choose(4);
    Frames(60);
    EXPECT_TRUE(light->Active());
    EXPECT_EQ(light->Position(), last->Position());
    const glm::vec3 seen = Camera::Main()->ToView() * glm::vec4(last->Position() + glm::vec3(0, 1, 0), 1);
    EXPECT_LT(std::abs(seen.x), 0.5f);
    EXPECT_LT(seen.z, -3);

    stage->Clear(4);
    Frames(1);
    EXPECT_FALSE(light->Active());
}
