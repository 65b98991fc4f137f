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
        const Ref<Object> eye = Object::Create("Eye");
        eye->Add<Camera>();
        eye->SetPosition({0, 2, -8});
        people = &crowd.emplace();
        panel = OpenScreen<PanelHUD>(canvas);
    }
    void TearDown() override
    {
        GameSetting::Instance().SetSetting(EnumSetting::Game_ViewRangeShop, 16, true);
        ItemScreenTest::TearDown();
    }
    static NamePlate& PlateOf(FakeEntity& one)
    {
        return static_cast<NamePlate&>(*TargetEvents::Instance().CreateEntityHUD(one));
    }
    bool IsSeen(FakeEntity& one)
    {
        NamePlate& plate = PlateOf(one);
        Frames(1, 0.01);
        return plate.Host()->Get<Canvas>()->Enabled();
    }
    bool IsThere(FakeEntity& one, const char* part) { return IsSeen(one) && PlateOf(one).Host()->Find(part)->Active(); }
    static std::string TextOf(FakeEntity& one, const char* part)
    {
        return PlateOf(one).Host()->Find(part)->Get<Label>()->Text();
    }

    std::optional<FakeCrowd> crowd;
    FakeCrowd* people = nullptr;
    Ref<PanelHUD> panel;
};
}

TEST_F(Names, NearAndSelectedCharactersHaveNames)
{
    const auto isSeen = [this](EnumActorType type, glm::vec3 place, bool isSelected = false, bool isTargeted = false) {
        FakeEntity& one = people->Add(type, "Odrin", place);
        one.AnswerIsSelected = isSelected;
        one.AnswerIsTargeted = isTargeted;
        return IsSeen(one);
    };
    EXPECT_TRUE(isSeen(TYPE_PC, {0, 0, 44.79f}));
    EXPECT_FALSE(isSeen(TYPE_PC, {0, 0, 44.81f}));
    EXPECT_TRUE(isSeen(TYPE_ENEMY, {0, 0, 60}, true) && isSeen(TYPE_ENEMY, {0, 0, 60}, false, true));
    EXPECT_FALSE(isSeen(TYPE_PC, {0, 0, -20}, true)) << "no names for characters behind the camera";
    EXPECT_FALSE(isSeen(TYPE_PC, {30, 0, 0}, true)) << "no names for characters beside the screen";
    EXPECT_TRUE(isSeen(TYPE_PC, {0, -0.9f, -4}));
    EXPECT_FALSE(isSeen(TYPE_PC, {0, -1.3f, -4})) << "only the top of the head is on the screen";
    EXPECT_TRUE(isSeen(TYPE_SHOP, {0, 0, 4.47f}));
    EXPECT_FALSE(isSeen(TYPE_SHOP, {0, 0, 4.49f}));

    map.Name = "map_deviltower1";
    SceneEvents::Instance().OnMapEnter();
    EXPECT_TRUE(isSeen(TYPE_PC, {0, 0, 22.39f}));
    EXPECT_FALSE(isSeen(TYPE_PC, {0, 0, 22.41f}));
}

TEST_F(Names, HousesHideNames)
{
    const Ref<Object> house = Object::Create("House");
    house->Layer = *Layers::Find("Object_Collider");
    house->SetPosition({0, 0, 10});
    const Ref<BoxCollider> wall = house->Add<BoxCollider>();
    const auto isSeen = [this](float z, bool isChosen = false) {
        FakeEntity& one = people->Add(TYPE_NPC, "Odrin", {0, 0, z});
        one.AnswerIsSelected = isChosen;
        return IsSeen(one);
    };
    wall->SetSize({8, 12, 2});
    EXPECT_TRUE(isSeen(7) && isSeen(15, true));
    EXPECT_FALSE(isSeen(15));
    wall->SetSize({0.4f, 12, 0.4f});
    EXPECT_TRUE(isSeen(15)) << "a post hides no name";
    house->SetPosition({0, 0, -4});
    wall->SetSize({8, 12, 2});
    EXPECT_TRUE(isSeen(15)) << "a house that hides the player has faded";
    house->SetPosition({-4.2f, 0, 0});
    wall->SetSize({7.6f, 12, 10});
    EXPECT_FALSE(IsSeen(people->Add(TYPE_NPC, "Odrin", {-3, 0, 20})))
        << "the house hides the NPC from the camera and from the player";
}

TEST_F(Names, NearerAndSelectedNamesHideOthers)
{
    FakeEntity &near = people->Add(TYPE_PC, "Odrin", {0, 0, 2}), &far = people->Add(TYPE_PC, "Maroun", {0, 0, 2.3f});
    const auto alpha = [](FakeEntity& one) { return PlateOf(one).Host()->Find("Name")->Get<Group>()->Alpha; };
    for (const bool isFarChosen : {false, true})
    {
        far.AnswerIsSelected = isFarChosen;
        PlateOf(near).SetVisibleName("Odrin");
        PlateOf(far).SetVisibleName("Maroun");
        Frames(30, 0.02);
        EXPECT_FLOAT_EQ(alpha(isFarChosen ? far : near), 1);
        EXPECT_FLOAT_EQ(alpha(isFarChosen ? near : far), 0) << "the covered name must fade";
    }

    PlateOf(people->Add(TYPE_PC, "Ilveth", {0, 0, 2.6f})).SetVisibleName("Ilveth");
    people->All.back()->AnswerIsSelected = true;
    OcclusionFader::Target = {0, 1.8f, 2.6f};
    Frames(30, 0.02);
    OcclusionFader::Target.reset();
    EXPECT_FLOAT_EQ(alpha(*people->All.back()), 0) << "no name covers the player";

    far.AnswerIsSelected = false;
    Frames(60, 0.02);
    EXPECT_FLOAT_EQ(alpha(*people->All.back()), 1);
    const Ref<Object> button = Object::Create("Button", canvas);
    button->Add<Button>();
    Rectangle::GetOrAdd(*button).Read("fill");
    Frames(30, 0.02);
    EXPECT_FLOAT_EQ(alpha(*people->All.back()), 0) << "no name shows below a button";
}

TEST_F(Names, SpeechHidesOtherNames)
{
    const std::tuple<const char*, glm::vec3, float> rows[] = {{"Odrin", {0, 0, 2}, 1.8f},
                                                              {"Maroun", {0, 0, 2.3f}, 1.8f},
                                                              {"Brakka", {0.95f, 0, 2}, 1.8f},
                                                              {"Ilveth", {0, 0, 2.6f}, 2.5f}};
    for (const auto& [name, place, height] : rows)
        PlateOf(people->Add(TYPE_PC, name, place, height)).SetVisibleName(name);
    const auto read = [this] {
        Frames(60, 0.02);
        std::string names;
        for (const auto& one : people->All)
            if (PlateOf(*one).Host()->Find("Name")->Get<Group>()->Alpha == 1) names += TextOf(*one, "Name") + " ";
        return names;
    };
    EXPECT_EQ(read(), "Odrin Ilveth ") << "names that nearly touch can't be read";
    PlateOf(*people->All[1]).SetMessageBubbleText("Hail");
    PlateOf(*people->All[1]).SetMessageBubbleActive(true);
    EXPECT_EQ(read(), "Maroun ") << "no name covers the speech";
}

TEST_F(Names, SettingsHideNames)
{
    GameSetting& settings = GameSetting::Instance();
    FakeEntity &shop = people->Add(TYPE_SHOP, "Brakka@Furs", {0, 0, 2}),
               &wolf = people->Add(TYPE_ENEMY, "Wolf", {0, 0, 2});
    shop.AnswerIsSelected = wolf.AnswerIsSelected = true;
    settings.SetSetting(EnumSetting::Interface_ShowMonsterName, false, true);
    EXPECT_TRUE(IsSeen(shop));
    EXPECT_FALSE(IsSeen(wolf));
    settings.SetSetting(EnumSetting::Interface_ShowMonsterName, true, true);
    EXPECT_TRUE(IsSeen(wolf));
    settings.SetSetting(EnumSetting::Game_ViewRangeShop, 0, true);
    EXPECT_FALSE(IsSeen(shop));
    settings.SetSetting(EnumSetting::Interface_ShowShopName, true, true); // the later change wins
    EXPECT_TRUE(IsSeen(shop));
}

TEST_F(Names, PlateBelongsToOneCharacter)
{
    FakeEntity &odrin = people->Add(TYPE_PC, "Odrin"), &maroun = people->Add(TYPE_PC, "Maroun");
    NamePlate& plate = PlateOf(odrin);
    EXPECT_EQ(&PlateOf(odrin), &plate);
    PlateOf(maroun);
    EXPECT_EQ(panel->Count(), 2u);
    for (int i = 0; i < 2; ++i)
    {
        TargetEvents::Instance().DeleteEntityHUD(odrin.Actor.Id());
        TargetEvents::Instance().DeleteEntityHUD(int32_t(odrin.VID));
        EXPECT_EQ(panel->Count(), 1u);
    }
    ConnectionEvents::Instance().OnPhaseChanged(Phase_Loading);
    EXPECT_EQ(panel->Count(), 0u);
}

TEST_F(Names, SpeechShowsForSevenToEightSeconds)
{
    FakeEntity& odrin = people->Add(TYPE_PC, "Odrin", {0, 0, 2});
    const Ref<Canvas> bubble = PlateOf(odrin).Host()->Find("Bubble")->Get<Canvas>();
    const auto say = [&](const char* words) {
        PlateOf(odrin).SetMessageBubbleActive(false);
        PlateOf(odrin).SetMessageBubbleText(words);
        PlateOf(odrin).SetMessageBubbleActive(true);
    };
    const auto ticks = [](int count) { Frames(count * 5, 0.21); };
    ticks(1);
    say("Grr");
    ticks(5);
    say("Grrr");
    ticks(7);
    EXPECT_TRUE(bubble->Enabled());
    ticks(1);
    EXPECT_FALSE(bubble->Enabled());
}

TEST_F(Names, PlateOffersInteraction)
{
    FakeEntity &smith = people->Add(TYPE_NPC, "Smith", {0, 0, 2.99f}),
               &trader = people->Add(TYPE_NPC, "Trader", {0, 0, 3});
    GameSetting::Instance().SetSetting(EnumSetting::Interface_ShowNpcName, false, true);
    EXPECT_TRUE(IsThere(smith, "ButtonInteraction")) << "the button shows even if names are switched off";
    EXPECT_FALSE(IsThere(trader, "ButtonInteraction"));
    GameSetting::Instance().SetSetting(EnumSetting::Interface_ShowNpcName, true, true);
    OcclusionFader::Target = {0, 1.9f, 0};
    Frames(30, 0.02);
    OcclusionFader::Target.reset();
    EXPECT_GE(Rectangle::GetOrAdd(*PlateOf(smith).Host()->Find("ButtonInteraction")).Corners()[0].y,
              Camera::Main()->ToSurface({0, 2.35f, 0}).y)
        << "the button doesn't cover the player";
    const Ref<Object> window = Object::Create("Window", canvas);
    window->Add<Button>();
    const float foot = Rectangle::GetOrAdd(*PlateOf(smith).Host()->Find("ButtonInteraction")).Corners()[0].y;
    Rectangle::GetOrAdd(*window).Read(fmt::format("bottom 1280x{}", foot - 4));
    PlateOf(smith).SetVisibleName("Smith");
    Frames(30, 0.02);
    DestroyNow(window);
    Frames(60, 0.02);
    EXPECT_EQ(PlateOf(smith).Host()->Find("Name")->Get<Group>()->Alpha, 1)
        << "the name returns when nothing covers it any more";
    connection->Leave<PacketCGOnClick>();
    PlateOf(smith).Host()->Find("ButtonInteraction")->Get<Button>()->Click();
    EXPECT_EQ(DevServer::Testing::NextRequest<PacketCGOnClick>(*connection)._vid, smith.VID);

    ClickAction ok;
    PopupEvents::Instance().EventShowDialog.Add(
        *canvas, [&ok](const std::string&, const ClickAction& action, const ClickAction&) { ok = action; });
    connection->Leave<PacketCGChat>();
    for (int i = 0; i < 2; ++i) // the plate serves a second building as well
    {
        FakeEntity& smithy = people->Add(TYPE_BUILDING, "", {0, 0, 5});
        NamePlate& plate = PlateOf(smithy);
        const Ref<Button> destroy = plate.Host()->Find("ButtonBuildingDestroy")->Get<Button>();
        destroy->Click();
        ok();
        EXPECT_EQ(DevServer::Testing::NextRequest<PacketCGChat>(*connection).Message,
                  fmt::format("/build d {}", smithy.VID));
        EXPECT_FALSE(destroy->Interactable);
        TargetEvents::Instance().DeleteEntityHUD(smithy.Actor.Id());
    }
}

TEST_F(Names, ShopPlateShowsOwnerAndTitle)
{
    const std::pair<const char*, std::pair<const char*, const char*>> rows[] = {{"Brakka@Furs", {"Brakka", "Furs"}},
                                                                                {"Brakka@a@b", {"Brakka", "a@b"}},
                                                                                {"Furs", {"", "Furs"}},
                                                                                {"@", {"", ""}}};
    for (const auto& [name, parts] : rows)
    {
        FakeEntity& shop = people->Add(TYPE_SHOP, name, {0, 0, 2});
        EXPECT_EQ(IsThere(shop, "Name"), *parts.first != 0) << name;
        EXPECT_THAT(TextOf(shop, "Name"), testing::HasSubstr(parts.first));
        EXPECT_EQ(TextOf(shop, "Shop/Title"), parts.second);
    }
    EXPECT_EQ(TextOf(people->Add(TYPE_SHOP, "x@<size=90>Furs"), "Shop/Title"),
              GameChat::RemoveRichText("<size=90>Furs"));
}
