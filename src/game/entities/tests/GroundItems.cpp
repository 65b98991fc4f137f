#include "app/Components.h"
#include "drawing/Camera.h"
#include "entities/CharacterManager.h"
#include "entities/GroundItemManager.h"
#include "model/GameItem.h"
#include "model/GamePet.h"
#include "model/GamePlayer.h"
#include "model/events/ItemEvents.h"
#include "testing/FakeWorld.h"
#include "testing/GameApplication.h"
#include "ui/Canvas.h"
#include "ui/Widgets.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Money = 1, Sword = 10, Perch = 27803;

// Items on a flat map, with their names.
struct GroundItems : GameApplication
{
    void SetUp() override
    {
        RegisterWidgets();
        Start();
        map.emplace();
        const Ref<Object> manager = Object::Create("GroundItems");
        manager->Add<GroundItemManager>();
        const Ref<Object> labels = Object::Create("Labels", manager);
        labels->Add<Canvas>();
        labels->Add<Group>();
        GamePlayer::Instance().SetName("Ilveth");
        ItemEvents::Instance().EventOnAddGroundItem.Add(
            *this, [](Ref<GroundItem> item) { RecordEvent(fmt::format("near:{}", item->GetVID())); });
        ItemEvents::Instance().EventOnRemoveGroundItem.Add(
            *this, [](uint32_t vid) { RecordEvent(fmt::format("gone:{}", vid)); });
        log.Take();
    }
    // Returns the text above an item. Only for items with the VIDs 1, 2 and so on, in this order.
    static std::string GetLabel(uint32_t vid)
    {
        const auto labels = GroundItemManager::Labels()->AllInChildren<Label>(true);
        return vid <= labels.size() ? labels[vid - 1]->Text() : "";
    }
    static GameItem& items() { return GameItem::Instance(); }

    std::optional<FakeMap> map;
    Lifetime Life;
};
}

TEST_F(GroundItems, LabelsShowOwner)
{
    EXPECT_TRUE(items().CreateItem(1, Sword, {0, 5, 0}));
    constexpr uint32_t UnknownItem = 99999999;
    EXPECT_FALSE(items().CreateItem(1, Money, {})) << "the VID is in use";
    EXPECT_FALSE(items().CreateItem(2, UnknownItem, {}));
    const std::string labelWithoutOwner = GetLabel(1);
    EXPECT_THAT(labelWithoutOwner, testing::StartsWith("<color=#ffffff>"));
    items().SetOwnership(1, 8, "A<b>nn");
    EXPECT_THAT(GetLabel(1), testing::StartsWith("<color=#ffff00>A&lt;b&gt;nn</color><br><color=#ff0000>"));
    items().SetOwnership(1, 7, "Ilveth");
    EXPECT_EQ(GetLabel(1), labelWithoutOwner) << "an item of the player needs no owner's name";
    items().DeleteItem(1);
    items().DeleteItem(1);
    EXPECT_EQ(TakeEvents(), "gone:1 gone:1"); // also for an item that is gone already
    Frames(1);
    EXPECT_TRUE(GroundItemManager::Labels()->AllInChildren<Label>(true).empty());
    items().CreateItem(2, Sword, {});
    items().DeleteAllItems();
    EXPECT_EQ(TakeEvents(), "gone:2") << "the loot list needs an event for each item";
}

TEST_F(GroundItems, ItemsFloatExceptMoney)
{
    items().CreateItem(1, Sword, {0, 5, 0});
    items().CreateItem(2, Money, {3, 5, 0});
    const auto getHeight = [](uint32_t vid) { return items().GetItem(vid)->Host()->Find("Model")->Position().y; };
    EXPECT_FLOAT_EQ(getHeight(1), 0.1f); // just above the ground; the given height of 5 has no effect
    Frames(12);
    EXPECT_NEAR(getHeight(1), 0.7f, 0.01f);
    Frames(12);
    EXPECT_NEAR(getHeight(1), 0.3f, 0.2f) << "should move down again";
    EXPECT_FLOAT_EQ(getHeight(2), 0.1f);
}

TEST_F(GroundItems, NamesInHeapStayReadable)
{
    const Ref<Object> camera = Object::Create("Camera");
    camera->Add<Camera>();
    camera->SetPosition({0, 5, -10});
    camera->SetRotation(LookRotation({0, -0.5f, 1}));
    const auto getShownLabels = [] { // their corners on the screen, from the lower left one clockwise
        std::vector<std::array<glm::vec2, 4>> shown;
        for (const Ref<PlaceLabel> label : GroundItemManager::Labels()->AllInChildren<PlaceLabel>())
            if (const Ref<Object> body = label->Host()->Find("Body"); body->Active())
                shown.push_back(Rectangle::GetOrAdd(*body).Corners());
        return shown;
    };
    for (uint32_t vid = 1; vid <= 30; ++vid)
    {
        items().CreateItem(vid, Sword, {0.05f * float(vid % 4), 0, 0});
        if (vid != 3 && vid != 30) continue;
        Frames(2);
        const auto labels = getShownLabels();
        constexpr size_t LowerLeft = 0, UpperLeft = 1;
        constexpr float MaxOverlap = 0.1f;
        ASSERT_EQ(labels.size(), 3u) << "further labels should wait";
        EXPECT_GE(labels[1][LowerLeft].y, labels[0][UpperLeft].y - MaxOverlap);
        EXPECT_GE(labels[2][LowerLeft].y, labels[1][UpperLeft].y - MaxOverlap);
    }
    CharacterManager::Instance().CreateEntity({.Type = TYPE_PC, .VID = 7, .Race = 0, .IsMain = true, .Soul = true});
    Frames(10);
    EXPECT_TRUE(getShownLabels().empty()) << "a soul can't pick up items and should see no names";
}

TEST_F(GroundItems, FindsNearestItems)
{
    items().CreateItem(1, Sword, {1.9f, 0, 0});    // counts as at x = 1: positions are cut to whole units
    items().CreateItem(2, Money, {0.5f, 0, 0.9f}); // counts as at 0, 0
    items().CreateItem(3, Perch, {50, 0, 0});
    EXPECT_EQ(items().GetCloseItem({}, 1), 2u);
    EXPECT_EQ(items().GetCloseMoney({10, 0, 0}, 1), std::nullopt);
    items().SetOwnership(2, 8, "Ann");
    EXPECT_EQ(items().GetCloseItem({}, 1), 1u);
    EXPECT_EQ(items().GetCloseItem({3, 0, 0}, 1), std::nullopt); // 3 - 1 = 2 away

    constexpr glm::vec3 Pet(40, 0, 0);
    constexpr int Range = 100;
    GamePet::Setting = {};
    EXPECT_EQ(items().GetCloseItemForPet(Pet, Range), 3u);
    for (const uint32_t item : {Perch, Sword})
        items().NotifyItemDropped(item);    // in quick succession
    for (int visit = 0; visit < 2; ++visit) // the player leaves and comes back
    {
        for (const uint32_t vid : {4, 5})
            items().DeleteItem(vid);
        items().CreateItem(4, Perch, {41, 0, 0});
        items().CreateItem(5, Sword, {41, 0, 0});
        EXPECT_EQ(items().GetCloseItemForPet(Pet, Range), 3u) << "the pet must ignore what the player has dropped";
    }
    GamePet::Setting.IsFish = false;
    EXPECT_EQ(items().GetCloseItemForPet(Pet, Range), 1u);
    GamePlayer::Instance().SetMainCharacterIndex(7);
    GamePet::Setting.AccessType = GamePetSetting::OnlyOwnItems;
    EXPECT_EQ(items().GetCloseItemForPet(Pet, Range), std::nullopt);
    GamePet::Setting = {};
}

TEST_F(GroundItems, ItemsWithinReachAreReported)
{
    const auto hero = CharacterManager::Instance().CreateEntity({.Type = TYPE_PC, .VID = 7, .Race = 0, .IsMain = true});
    items().CreateItem(1, Sword, {3.3f, 0, 0});
    items().CreateItem(2, Sword, {9, 0, 0});
    Frames(3);
    EXPECT_EQ(TakeEvents(), "near:1");
    hero->SetPixelPosition({9, 0, 0}, false);
    Frames(3);
    EXPECT_THAT(TakeEvents(), testing::AnyOf("gone:1 near:2", "near:2 gone:1"));
}
