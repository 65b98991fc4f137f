#include "app/RTSCanvasController.h"
#include "drawing/Camera.h"
#include "drawing/CameraShots.h"
#include "drawing/DebugLines.h"
#include "model/events/GuildEvents.h"
#include "net/packets/CGPlay.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "screens/quests/PopupGuildBuilding.h"
#include "server/connections/GameConnection.h"
#include "testing/Fingers.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr int32_t Smithy = 14043; // ID of the building

// The player is the guild's master and stands on its land, which is from (0, 10) to (40, 50) of the map.
// The scene's x runs against that of the map, so the player is at -12.
struct GuildBuildings : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterQuestScreens();
        RegisterComponent<RTSCameraTargetController>("RTSCameraTargetController");
        RegisterComponent<RTSCanvasController>("RTSCanvasController");
        const Ref<Object> camera = Object::Create("Camera");
        camera->Add<Camera>();
        camera->Add<ShotBlender>();
        guild.ClearLandList();
        guild.AddLand({.Id = 1, .X = 0, .Y = 10, .Width = 40, .Height = 40, .GuildId = 7});
        hero.AnswerGetPixelPosition = {-12, 3, 30};
        mainCanvas = Object::Create("Place", canvas);
        mainCanvas->SetActive(false);
        popup = OpenScreen<PopupGuildBuilding>(mainCanvas);
        Record<PacketCGChat>();
        mainCanvas->SetActive(true);
        Frames(2);
    }
    void SelectCategory(const char* category) const
    {
        popup->Host()->Find("Controls/Buildings/Categories")->Find(category)->Get<Toggle>()->Set(true);
    }
    void Press(const char* button) const { popup->Host()->Find("Controls")->Find(button)->Get<Button>()->Click(); }
    Ref<Object> Preview() const { return Scene::Find("Preview"); }
    Ref<Object> mainCanvas;
    Ref<PopupGuildBuilding> popup;
};
}

TEST_F(GuildBuildings, MaterialsAreReadFromTheTable)
{
    const struct
    {
        const char* text;
        uint32_t counts[3];
        bool isErrorLogged = false;
    } rows[] = {{"90010,5/90012,2", {5, 0, 2}}, // 90010 to 90012 are the three materials
                {"", {}},
                {"90011", {}},
                {"27001,9/90011,1", {0, 1, 0}},
                {"90010,x/90011,3", {0, 3, 0}, true}};
    for (const auto& row : rows)
    {
        BuildingMaterialData building;
        building.ReadMaterials(row.text);
        EXPECT_TRUE(std::ranges::equal(building.MaterialCount, row.counts)) << row.text;
        EXPECT_EQ(log.Take().size(), row.isErrorLogged ? 1u : 0u) << row.text;
    }
}

TEST_F(GuildBuildings, PositionAndRotationOfPreviewAreSent)
{
    const struct
    {
        float yaw;
        int32_t sentYaw; // rounded towards 180 degrees
    } rows[] = {{90.4f, 91}, {270.6f, 270}, {0, 0}, {-90, 270}};
    SelectCategory("Facility");
    for (const auto& [yaw, sentYaw] : rows)
    {
        popup->Host()->SetActive(true);
        SelectCategory("Facility"); // after the first row, the window opens again, with the first category
        ASSERT_TRUE(Preview());
        Preview()->SetPosition({-12.7f, 3, 30.9f}); // sent as whole units of the map, times 100
        Preview()->SetAngles({0, yaw, 0});
        Press("ButtonOk");
        EXPECT_EQ(TakeRequests(), fmt::format("/build c {} 1200 3000 0 0 {};", Smithy, sentYaw));
        EXPECT_FALSE(popup->IsActive());
    }
}

TEST_F(GuildBuildings, MissingGoldOrMaterialsAreReported)
{
    const Ref<Object> message = popup->Host()->Find("Controls/QuestionDialog");
    const auto shownMessage = [&] {
        return message->Active() ? message->Find("Dialog/Content")->Get<Label>()->Text() : "";
    };
    SelectCategory("Headquarter"); // a hall costs more gold and materials than the player has
    Press("ButtonOk");
    EXPECT_EQ(shownMessage(), "You don't have enough gold.");
    message->Find("Dialog/Buttons/ButtonOk")->Get<Button>()->Click();
    EXPECT_EQ(shownMessage(), "");
    player.SetStatus(POINT_GOLD, 90'000'000);
    SelectCategory("Object");
    SelectCategory("Headquarter"); // a new list compares the prices with the new gold
    Press("ButtonOk");
    EXPECT_EQ(shownMessage(), "You don't have enough materials.");
    EXPECT_EQ(TakeRequests(), "");
}

TEST_F(GuildBuildings, ControlsHideWhileLandIsTouched)
{
    Canvas::SetScreen(Canvas::Reference);
    const auto areControlsShown = [&] { return popup->Host()->Find("Controls")->Get<Canvas>()->Enabled(); };
    const struct
    {
        const char* touched;
        glm::vec2 position; // on the screen
        bool isOnLand;
    } rows[] = {{"the land", {640, 300}, true},
                {"a button", CentreOf(popup->Host()->Find("Controls/Ways/Move")), false}};
    for (const auto& row : rows)
    {
        const glm::vec3 oldPosition = Preview()->Position();
        Finger finger;
        finger.Down(row.position);
        finger.Move(row.position + glm::vec2(90, 0));
        Frames(5);
        EXPECT_EQ(areControlsShown(), !row.isOnLand) << row.touched;
        EXPECT_EQ(Preview()->Position() != oldPosition, row.isOnLand) << row.touched;
        finger.Up();
        Frames(1);
        EXPECT_TRUE(areControlsShown()) << row.touched;
    }
}

TEST_F(GuildBuildings, ClosingRemovesPreviewAndBorder)
{
    RecordOn(GuildEvents::Instance().EventGuildBuildingClose, "closed");
    for (int i = 0; i < 10; ++i)
    {
        for (const Ref<Object>& object : {mainCanvas, popup->Host()})
            object->SetActive(true);
        EXPECT_TRUE(Preview() && DebugLines::IsShown());
        if (i % 2)
            Press("ButtonCancel");
        else
            mainCanvas->SetActive(false); // the player has left the land
        EXPECT_FALSE(Preview() || DebugLines::IsShown());
        EXPECT_EQ(TakeEvents(), "closed");
    }
}
