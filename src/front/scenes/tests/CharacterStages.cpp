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
        const Ref<Object> camera = Object::Create("MainCamera");
        camera->Add<Camera>();
        camera->Add<ShotBlender>();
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
    // Position in pixels of a point that is `height` above the character's feet; z is the distance from the camera.
    static glm::vec3 OnScreen(int slot, float height = 1)
    {
        return Camera::Main()->ToSurface(Body(slot)->Position() + glm::vec3(0, height, 0));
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
        EXPECT_GE(Body(4)->AllInChildren<MeshView>().size(), 2u) << "race " << race << " should have a body and hair";
    }
    stage->Show(7, Body(4)->Get<Actor>()); // no such slot
    Frames(1);
    EXPECT_FALSE(light->Active()) << "nobody stands in front";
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
                const std::string who = fmt::format("character {} while {} is chosen", slot, chosen);
                const float x = OnScreen(slot).x / float(width) * 1280;
                EXPECT_TRUE(x > 440 && x < 905) << who << " stands at " << x;
                EXPECT_TRUE(slot == chosen || OnScreen(slot).z > OnScreen(chosen).z + 2) << who << " is too near";
            }
            EXPECT_GT(OnScreen(chosen, 0).y, 0) << "the feet should be visible";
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
    EXPECT_EQ(TakeEvents(), "") << "a drag is no tap";
    EXPECT_GT(std::abs(before - Rotation(0)), 5);
    EXPECT_NEAR(neighbour, Rotation(1), 0.1f) << "only the chosen character should turn";
}
