#include "actors/Outfit.h"
#include "app/Components.h"
#include "assets/Template.h"
#include "data/Tables.h"
#include "drawing/CameraShots.h"
#include "drawing/MeshView.h"
#include "drawing/Surface.h"
#include "model/GameData.h"
#include "scenes/CharacterStage.h"
#include "tables/TableDatabase.h"
#include "testing/Fingers.h"
#include "ui/Blank.h"
#include "ui/Canvas.h"
#include "ui/Widgets.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct CharacterStages : SceneTest
{
    CharacterStages()
    {
        RegisterWidgets();
        RegisterAppComponents();
        EXPECT_TRUE(Assets::Init() && Surface::Open({.width = 1280, .height = 720}));
        MetaData::RegisterTables();
        TableDatabase::Load(*Assets::LoadNow<std::string>(MetaData::DatabaseAddress));
        GameData::Create(data);
        const Ref<Object> eye = Object::Create("Eye");
        eye->Add<Camera>();
        eye->Add<ShotBlender>();
        world = Instantiate(Assets::LoadNow<Template>("Backdrop/Characters.xml"));
        const Ref<Object> canvas = Object::Create("Canvas"), screen = Object::Create("Screen", canvas);
        canvas->Add<Canvas>();
        Rectangle::GetOrAdd(*screen).Read("fill");
        screen->Add<Blank>();
        stage = screen->Add<CharacterStage>();
    }
    ~CharacterStages() override
    {
        TableDatabase::Unload();
        Surface::Close();
    }

    static Ref<Object> Body(int slot) { return Scene::Find(fmt::format("Character{}", slot + 1)); }
    void Show(size_t slot, uint32_t race) const
    {
        if (Body(int(slot))) DestroyNow(Body(int(slot)));
        stage->Show(slot, CreateDisplayActor(fmt::format("Character{}", slot + 1), {}, {.Race = race}));
    }
    float Rotation(int slot) const { return Body(slot)->Get<Actor>()->GetRotation(); }
    glm::vec3 OnScreen(int slot, float up = 1) const
    {
        return Camera::Main()->ToSurface(Body(slot)->Position() + glm::vec3(0, up, 0));
    }
    void ShowAll() const
    {
        for (uint32_t slot = 0; slot < CharacterStage::Places; ++slot)
            Show(slot, slot);
    }

    GameData data;
    Ref<CharacterStage> stage;
    Ref<Object> world;
};
}

TEST_F(CharacterStages, EveryRaceIsShownAndLitWhenChosen)
{
    const Ref<Object> light = world->Find("Light");
    for (uint32_t race = 0; race < MAIN_RACE_MAX_NUM; ++race)
    {
        Show(4, race);
        EXPECT_GE(Body(4)->AllInChildren<MeshView>().size(), 2u) << race; // with hair
    }
    stage->Show(7, Body(4)->Get<Actor>()); // no such slot
    Frames(1);
    EXPECT_FALSE(light->Active()); // the front is empty
    stage->Choose(4);
    Frames(1);
    EXPECT_TRUE(light->Active());
    Destroy(Body(4));
    Frames(1);
    EXPECT_FALSE(light->Active());
}

// The cards end at x = 412 of 1280 and the details begin at 933, on narrow and on wide screens.
TEST_F(CharacterStages, ChosenCharacterIsInFrontAndNoneBehindCards)
{
    ShowAll();
    for (const auto& [width, height] : {std::pair(1280, 720), {1024, 768}})
    {
        Surface::Resize(width, height);
        for (const int chosen : {4, 0, 3, 2, 1, 4})
        {
            stage->Choose(size_t(chosen));
            Frames(20);
            for (int slot = 0; slot < 5; ++slot)
            {
                const glm::vec3 at = OnScreen(slot) / float(width) * 1280.0f;
                EXPECT_TRUE(at.x > 440 && at.x < 905) << chosen << slot << " at " << at.x;
                EXPECT_TRUE(slot == chosen || OnScreen(slot).z > OnScreen(chosen).z + 2) << chosen << slot;
            }
            EXPECT_GT(OnScreen(chosen, 0).y, 0);
        }
    }
}

TEST_F(CharacterStages, TapChoosesAndDragTurnsCharacter)
{
    stage->Tapped.Add(*stage, [](size_t slot) { RecordEvent(fmt::format("tapped {}", slot)); });
    ShowAll();
    stage->Choose(0);
    Frames(1);
    for (const int slot : {3, 0, 1}) // slot 0 is chosen already
    {
        Finger finger;
        finger.Down(OnScreen(slot, 1.5f));
        finger.Up();
    }
    EXPECT_EQ(TakeEvents(), "tapped 3 tapped 1");

    const float before = Rotation(0), neighbour = Rotation(1);
    Finger finger;
    finger.Down(OnScreen(3, 1.5f));
    finger.Move({400, 300});
    finger.Move({900, 300});
    finger.Up();
    Frames(5);
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_GT(std::abs(before - Rotation(0)), 5);
    EXPECT_NEAR(neighbour, Rotation(1), 0.1f);
}
