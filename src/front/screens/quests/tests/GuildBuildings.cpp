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
constexpr int32_t Smithy = 14043;

// The player is the guild's master and stands on its land, which is from (0, 10) to (40, 50) of the map.
struct GuildBuildings : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterQuestScreens();
        RegisterComponent<RTSCameraTargetController>("RTSCameraTargetController");
        RegisterComponent<RTSCanvasController>("RTSCanvasController");
        const Ref<Object> eye = Object::Create("Eye");
        eye->Add<Camera>();
        eye->Add<ShotBlender>();
        guild.ClearLandList();
        guild.AddLand({1, 0, 10, 40, 40, 7});
        hero.AnswerGetPixelPosition = {-12, 3, 30};
        place = Object::Create("Place", canvas);
        place->SetActive(false);
        popup = OpenScreen<PopupGuildBuilding>(place);
        connection->Leave<PacketCGChat>();
        place->SetActive(true);
        Frames(2);
    }
    void Choose(const char* category) const
    {
        popup->Host()->Find("Controls/Buildings/Categories")->Find(category)->Get<Toggle>()->Set(true);
    }
    void Press(const char* button) const { popup->Host()->Find("Controls")->Find(button)->Get<Button>()->Click(); }
    Ref<Object> Preview() const { return Scene::Find("Preview"); }
    std::string TakeRequests()
    {
        return ItemScreenTest::TakeRequests([](const IncomingPacket& request) -> std::string {
            if (request.OpCode == PacketCGChat::Header) return request.As<PacketCGChat>().Message + ";";
            return {};
        });
    }
    Ref<Object> place;
    Ref<PopupGuildBuilding> popup;
};
}

TEST_F(GuildBuildings, MaterialsAreReadFromTheTable)
{
    const struct
    {
        const char* text;
        uint32_t counts[3];
        bool isTold = false;
    } rows[] = {{"90010,5/90012,2", {5, 0, 2}},
                {"", {}},
                {"90011", {}},
                {"27001,9/90011,1", {0, 1, 0}},
                {"90010,x/90011,3", {0, 3, 0}, true}};
    for (const auto& row : rows)
    {
        BuildingMaterialData building;
        building.ReadMaterials(row.text);
        EXPECT_TRUE(std::ranges::equal(building.MaterialCount, row.counts)) << row.text;
        EXPECT_EQ(log.Take().size(), size_t(row.isTold)) << row.text;
    }
}

TEST_F(GuildBuildings, PositionAndRotationOfPreviewAreSent)
{
    Choose("Facility");
    for (const auto& [yaw, turn] : {std::pair{90.4f, 91}, {270.6f, 270}, {0.0f, 0}, {-90.0f, 270}})
    {
        popup->Host()->SetActive(true);
        Choose("Facility");
        ASSERT_TRUE(Preview());
        Preview()->SetPosition({-12.7f, 3, 30.9f});
        Preview()->SetAngles({0, yaw, 0});
        Press("ButtonOk");
        EXPECT_EQ(TakeRequests(), fmt::format("/build c {} 1200 3000 0 0 {};", Smithy, turn));
        EXPECT_FALSE(popup->IsActive());
    }
    log.Take();
}

TEST_F(GuildBuildings, MissingGoldOrMaterialsAreReported)
{
    const Ref<Object> message = popup->Host()->Find("Controls/QuestionDialog");
    const auto says = [&] { return message->Active() ? message->Find("Dialog/Content")->Get<Label>()->Text() : ""; };
    Choose("Headquarter"); // the player has neither gold nor materials
    Press("ButtonOk");
    EXPECT_EQ(says(), "You don't have enough gold.");
    message->Find("Dialog/Buttons/ButtonOk")->Get<Button>()->Click();
    EXPECT_EQ(says(), "");
    player.SetStatus(POINT_GOLD, 90'000'000);
    Choose("Object");
    Choose("Headquarter");
    Press("ButtonOk");
    EXPECT_EQ(says(), "You don't have enough materials.");
    EXPECT_EQ(TakeRequests(), "");
}

TEST_F(GuildBuildings, ControlsHideWhileLandIsTouched)
{
    Canvas::SetScreen(Canvas::Reference);
    const auto isShown = [&] { return popup->Host()->Find("Controls")->Get<Canvas>()->Enabled(); };
    const struct
    {
        const char* name;
        glm::vec2 from;
        bool isOnLand;
    } rows[] = {{"the land", {640, 300}, true},
                {"a button", MiddleOf(popup->Host()->Find("Controls/Ways/Move")), false}};
    for (const auto& row : rows)
    {
        const glm::vec3 before = Preview()->Position();
        Finger finger;
        finger.Down(row.from);
        finger.Move(row.from + glm::vec2(90, 0));
        Frames(5);
        EXPECT_EQ(isShown(), !row.isOnLand) << row.name;
        EXPECT_EQ(Preview()->Position() != before, row.isOnLand) << row.name;
        finger.Up();
        Frames(1);
        EXPECT_TRUE(isShown()) << row.name;
    }
}

TEST_F(GuildBuildings, ClosingRemovesPreviewAndBorder)
{
    RecordOn(GuildEvents::Instance().EventGuildBuildingClose, "closed");
    for (int i = 0; i < 10; ++i)
    {
        for (const Ref<Object>& shown : {place, popup->Host()})
            shown->SetActive(true);
        EXPECT_TRUE(Preview() && DebugLines::IsShown());
        if (i % 2)
            Press("ButtonCancel");
        else
            place->SetActive(false); // the player has left the land
        EXPECT_FALSE(Preview() || DebugLines::IsShown());
        EXPECT_EQ(TakeEvents(), "closed");
    }
}
