#include "app/GameSetting.h"
#include "drawing/Camera.h"
#include "drawing/OcclusionFader.h"
#include "model/GameChat.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/SceneEvents.h"
#include "model/events/TargetEvents.h"
#include "net/packets/CGPlay.h"
#include "physics/Collider.h"
#include "runtime/Layers.h"
#include "screens/hud/PanelHUD.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "server/connections/GameConnection.h"
#include "testing/FakeCrowd.h"
#include "ui/Clicks.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Names : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterHudScreens();
        const Ref<Object> camera = Object::Create("Camera"); // the player stands at the origin
        camera->Add<Camera>();
        camera->SetPosition({0, 2, -8});
        characters = &crowd.emplace();
        panel = OpenScreen<PanelHUD>(canvas);
    }
    void TearDown() override
    {
        GameSetting::Instance().SetSetting(EnumSetting::Game_ViewRangeShop, 16, true); // the default, for other tests
        ItemScreenTest::TearDown();
    }
    static NamePlate& GetPlate(FakeEntity& character) // creates it if necessary
    {
        return static_cast<NamePlate&>(*TargetEvents::Instance().CreateEntityHUD(character));
    }
    static bool IsPlateVisible(FakeEntity& character)
    {
        const NamePlate& plate = GetPlate(character);
        Frames(1, 0.01);
        return plate.IsShown();
    }
    static bool IsPartVisible(FakeEntity& character, const char* part)
    {
        return IsPlateVisible(character) && Part(GetPlate(character), part)->Active();
    }
    static std::string GetText(FakeEntity& character, const char* part) { return Text(GetPlate(character), part); }
    static float GetNameAlpha(FakeEntity& character) { return Part(GetPlate(character), "Name")->Get<Group>()->Alpha; }

    std::optional<FakeCrowd> crowd;
    FakeCrowd* characters = nullptr; // the same; set once the screens exist
    Ref<PanelHUD> panel;
};
}

TEST_F(Names, NearAndSelectedCharactersHaveNames)
{
    struct State
    {
        bool isSelected = false, isTargeted = false;
    };
    constexpr State Selected{.isSelected = true}, Targeted{.isTargeted = true};
    const auto hasName = [this](EnumActorType type, glm::vec3 position, State state = {}) {
        FakeEntity& character = characters->Add(type, "Odrin", position);
        character.AnswerIsSelected = state.isSelected;
        character.AnswerIsTargeted = state.isTargeted;
        return IsPlateVisible(character);
    };
    // Names of characters end at a distance of 44.8 units (35% of the default view range), those of shops at 4.48
    // (28%).
    EXPECT_TRUE(hasName(TYPE_PC, {0, 0, 44.79f}));
    EXPECT_FALSE(hasName(TYPE_PC, {0, 0, 44.81f}));
    EXPECT_TRUE(hasName(TYPE_ENEMY, {0, 0, 60}, Selected));
    EXPECT_TRUE(hasName(TYPE_ENEMY, {0, 0, 60}, Targeted));
    EXPECT_FALSE(hasName(TYPE_PC, {0, 0, -20}, Selected)) << "no names for characters behind the camera";
    EXPECT_FALSE(hasName(TYPE_PC, {30, 0, 0}, Selected)) << "no names for characters beside the screen";
    EXPECT_TRUE(hasName(TYPE_PC, {0, -0.9f, -4}));
    EXPECT_FALSE(hasName(TYPE_PC, {0, -1.3f, -4})) << "only the top of the head is on the screen";
    EXPECT_TRUE(hasName(TYPE_SHOP, {0, 0, 4.47f}));
    EXPECT_FALSE(hasName(TYPE_SHOP, {0, 0, 4.49f}));

    map.Name = "map_deviltower1"; // half the distance
    SceneEvents::Instance().OnMapEnter();
    EXPECT_TRUE(hasName(TYPE_PC, {0, 0, 22.39f}));
    EXPECT_FALSE(hasName(TYPE_PC, {0, 0, 22.41f}));
}

TEST_F(Names, HousesHideNames)
{
    const Ref<Object> house = Object::Create("House");
    house->Layer = *Layers::Find("Object_Collider");
    house->SetPosition({0, 0, 10});
    const Ref<BoxCollider> wall = house->Add<BoxCollider>();
    const auto hasNameAt = [this](float z, bool isSelected = false) {
        FakeEntity& npc = characters->Add(TYPE_NPC, "Odrin", {0, 0, z});
        npc.AnswerIsSelected = isSelected;
        return IsPlateVisible(npc);
    };
    wall->SetSize({8, 12, 2});
    EXPECT_TRUE(hasNameAt(7)) << "the NPC stands in front of the house";
    EXPECT_FALSE(hasNameAt(15)) << "the NPC stands behind the house";
    EXPECT_TRUE(hasNameAt(15, true)) << "a selected NPC keeps its name";
    wall->SetSize({0.4f, 12, 0.4f});
    EXPECT_TRUE(hasNameAt(15)) << "a post hides no name";
    house->SetPosition({0, 0, -4});
    wall->SetSize({8, 12, 2});
    EXPECT_TRUE(hasNameAt(15)) << "a house that hides the player has faded";
    house->SetPosition({-4.2f, 0, 0});
    wall->SetSize({7.6f, 12, 10});
    EXPECT_FALSE(IsPlateVisible(characters->Add(TYPE_NPC, "Odrin", {-3, 0, 20})))
        << "the house hides the NPC from the camera and from the player";
}

TEST_F(Names, NearerAndSelectedNamesHideOthers)
{
    FakeEntity &near = characters->Add(TYPE_PC, "Odrin", {0, 0, 2}),
               &far = characters->Add(TYPE_PC, "Maroun", {0, 0, 2.3f});
    for (const bool isFarSelected : {false, true})
    {
        far.AnswerIsSelected = isFarSelected;
        GetPlate(near).SetVisibleName("Odrin");
        GetPlate(far).SetVisibleName("Maroun");
        Frames(30, 0.02);
        EXPECT_FLOAT_EQ(GetNameAlpha(isFarSelected ? far : near), 1);
        EXPECT_FLOAT_EQ(GetNameAlpha(isFarSelected ? near : far), 0) << "the covered name must fade";
    }

    FakeEntity& selected = characters->Add(TYPE_PC, "Ilveth", {0, 0, 2.6f});
    GetPlate(selected).SetVisibleName("Ilveth");
    selected.AnswerIsSelected = true;
    OcclusionFader::Target = {0, 1.8f, 2.6f}; // as if the player's chest were behind Ilveth's name
    Frames(30, 0.02);
    OcclusionFader::Target.reset();
    EXPECT_FLOAT_EQ(GetNameAlpha(selected), 0) << "no name covers the player";

    far.AnswerIsSelected = false;
    Frames(60, 0.02);
    EXPECT_FLOAT_EQ(GetNameAlpha(selected), 1);
    const Ref<Object> button = Object::Create("Button", canvas);
    button->Add<Button>();
    Rectangle::GetOrAdd(*button).Read("fill");
    Frames(30, 0.02);
    EXPECT_FLOAT_EQ(GetNameAlpha(selected), 0) << "no name shows below a button";
}

TEST_F(Names, SpeechHidesOtherNames)
{
    const auto add = [this](const char* name, glm::vec3 position, float height) -> FakeEntity& {
        FakeEntity& character = characters->Add(TYPE_PC, name, position, height);
        GetPlate(character).SetVisibleName(name);
        return character;
    };
    add("Odrin", {0, 0, 2}, 1.8f);
    FakeEntity& speaker = add("Maroun", {0, 0, 2.3f}, 1.8f);
    add("Brakka", {0.95f, 0, 2}, 1.8f);
    add("Ilveth", {0, 0, 2.6f}, 2.5f);
    const auto getVisibleNames = [this] {
        Frames(60, 0.02);
        std::string names;
        for (const auto& character : characters->All)
            if (GetNameAlpha(*character) == 1) names += GetText(*character, "Name") + " ";
        return names;
    };
    EXPECT_EQ(getVisibleNames(), "Odrin Ilveth ") << "names that nearly touch can't be read";
    GetPlate(speaker).SetMessageBubbleText("Hail");
    GetPlate(speaker).SetMessageBubbleActive(true);
    EXPECT_EQ(getVisibleNames(), "Maroun ") << "no name covers the speech";
}

TEST_F(Names, SettingsHideNames)
{
    GameSetting& settings = GameSetting::Instance();
    FakeEntity &shop = characters->Add(TYPE_SHOP, "Brakka@Furs", {0, 0, 2}),
               &wolf = characters->Add(TYPE_ENEMY, "Wolf", {0, 0, 2});
    shop.AnswerIsSelected = wolf.AnswerIsSelected = true;
    settings.SetSetting(EnumSetting::Interface_ShowMonsterName, false, true);
    EXPECT_TRUE(IsPlateVisible(shop));
    EXPECT_FALSE(IsPlateVisible(wolf));
    settings.SetSetting(EnumSetting::Interface_ShowMonsterName, true, true);
    EXPECT_TRUE(IsPlateVisible(wolf));
    settings.SetSetting(EnumSetting::Game_ViewRangeShop, 0, true);
    EXPECT_FALSE(IsPlateVisible(shop));
    settings.SetSetting(EnumSetting::Interface_ShowShopName, true, true); // the later change wins
    EXPECT_TRUE(IsPlateVisible(shop));
}

TEST_F(Names, PlateBelongsToOneCharacter)
{
    FakeEntity &odrin = characters->Add(TYPE_PC, "Odrin"), &maroun = characters->Add(TYPE_PC, "Maroun");
    NamePlate& plate = GetPlate(odrin);
    EXPECT_EQ(&GetPlate(odrin), &plate);
    GetPlate(maroun);
    EXPECT_EQ(panel->Count(), 2u);
    TargetEvents::Instance().DeleteEntityHUD(odrin.Actor.Id());
    EXPECT_EQ(panel->Count(), 1u);
    TargetEvents::Instance().DeleteEntityHUD(odrin.Actor.Id());
    TargetEvents::Instance().DeleteEntityHUD(int32_t(odrin.VID));
    EXPECT_EQ(panel->Count(), 1u) << "unknown IDs are ignored";
    ConnectionEvents::Instance().OnPhaseChanged(Phase_Loading);
    EXPECT_EQ(panel->Count(), 0u);
}

TEST_F(Names, SpeechShowsForSevenToEightSeconds)
{
    FakeEntity& odrin = characters->Add(TYPE_PC, "Odrin", {0, 0, 2});
    const Ref<Canvas> bubble = Part(GetPlate(odrin), "Bubble")->Get<Canvas>();
    const auto say = [&](const char* text) {
        GetPlate(odrin).SetMessageBubbleActive(false);
        GetPlate(odrin).SetMessageBubbleText(text);
        GetPlate(odrin).SetMessageBubbleActive(true);
    };
    const auto passSeconds = [](int count) { Frames(count * 5, 0.21); }; // slightly more, because of rounding
    passSeconds(1);
    say("Grr");
    passSeconds(5);
    say("Grrr"); // starts the time again
    passSeconds(7);
    EXPECT_TRUE(bubble->Enabled());
    passSeconds(1);
    EXPECT_FALSE(bubble->Enabled());
}

TEST_F(Names, PlateOffersInteraction)
{
    FakeEntity &smith = characters->Add(TYPE_NPC, "Smith", {0, 0, 2.99f}),
               &trader = characters->Add(TYPE_NPC, "Trader", {0, 0, 3});
    GameSetting::Instance().SetSetting(EnumSetting::Interface_ShowNpcName, false, true);
    EXPECT_TRUE(IsPartVisible(smith, "ButtonInteraction")) << "the button shows even if names are switched off";
    EXPECT_FALSE(IsPartVisible(trader, "ButtonInteraction"));
    GameSetting::Instance().SetSetting(EnumSetting::Interface_ShowNpcName, true, true);
    OcclusionFader::Target = {0, 1.9f, 0}; // the player's chest
    Frames(30, 0.02);
    OcclusionFader::Target.reset();
    EXPECT_GE(Rectangle::GetOrAdd(*Part(GetPlate(smith), "ButtonInteraction")).Corners()[0].y,
              Camera::Main()->ToSurface({0, 2.35f, 0}).y) // the top of the head, 0.45 units above the chest
        << "the button doesn't cover the player";
    const Ref<Object> window = Object::Create("Window", canvas);
    window->Add<Button>();
    const float buttonBottom = Rectangle::GetOrAdd(*Part(GetPlate(smith), "ButtonInteraction")).Corners()[0].y;
    Rectangle::GetOrAdd(*window).Read(fmt::format("bottom 1280x{}", buttonBottom - 4)); // covers the name below it
    GetPlate(smith).SetVisibleName("Smith");
    Frames(30, 0.02);
    DestroyNow(window);
    Frames(60, 0.02);
    EXPECT_EQ(GetNameAlpha(smith), 1) << "the name returns when nothing covers it any more";
    Record<PacketCGOnClick>();
    Part(GetPlate(smith), "ButtonInteraction")->Get<Button>()->Click();
    EXPECT_EQ(DevServer::Testing::NextRequest<PacketCGOnClick>(requests)._vid, smith.VID);

    ClickAction ok;
    PopupEvents::Instance().EventShowDialog.Add(
        *canvas, [&ok](const std::string&, const ClickAction& action, const ClickAction&) { ok = action; });
    Record<PacketCGChat>();
    for (int i = 0; i < 2; ++i) // the second building reuses the plate of the first
    {
        FakeEntity& smithy = characters->Add(TYPE_BUILDING, "", {0, 0, 5});
        NamePlate& plate = GetPlate(smithy);
        const Ref<Button> destroy = plate.Host()->Find("ButtonBuildingDestroy")->Get<Button>();
        destroy->Click();
        ok();
        EXPECT_EQ(DevServer::Testing::NextRequest<PacketCGChat>(requests).Message,
                  fmt::format("/build d {}", smithy.VID));
        EXPECT_FALSE(destroy->Interactable);
        TargetEvents::Instance().DeleteEntityHUD(smithy.Actor.Id());
    }
}

TEST_F(Names, ShopPlateShowsOwnerAndTitle)
{
    const struct
    {
        const char* name;
        std::string_view owner, title;
    } rows[] = {
        {"Brakka@Furs", "Brakka", "Furs"}, {"Brakka@a@b", "Brakka", "a@b"}, {"Furs", "", "Furs"}, {"@", "", ""}};
    for (const auto& row : rows)
    {
        FakeEntity& shop = characters->Add(TYPE_SHOP, row.name, {0, 0, 2});
        EXPECT_EQ(IsPartVisible(shop, "Name"), !row.owner.empty()) << row.name;
        EXPECT_THAT(GetText(shop, "Name"), testing::HasSubstr(std::string(row.owner)));
        EXPECT_EQ(GetText(shop, "Shop/Title"), row.title);
    }
    EXPECT_EQ(GetText(characters->Add(TYPE_SHOP, "x@<size=90>Furs"), "Shop/Title"),
              GameChat::RemoveRichText("<size=90>Furs"));
}
