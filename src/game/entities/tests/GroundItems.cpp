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
    static std::string NameOf(uint32_t vid)
    {
        const auto labels = GroundItemManager::Labels()->AllInChildren<Label>(true);
        return vid <= labels.size() ? labels[vid - 1]->Text() : "";
    }
    std::optional<FakeMap> map;
    GameItem& items() { return GameItem::Instance(); }
    Lifetime Life;
};
}

TEST_F(GroundItems, LabelsShowOwner)
{
    EXPECT_TRUE(items().CreateItem(1, Sword, {0, 5, 0}));
    EXPECT_FALSE(items().CreateItem(1, Money, {}) || items().CreateItem(2, 99999999, {}));
    const std::string name = NameOf(1);
    EXPECT_THAT(name, testing::StartsWith("<color=#ffffff>"));
    items().SetOwnership(1, 8, "A<b>nn");
    EXPECT_THAT(NameOf(1), testing::StartsWith("<color=#ffff00>A&lt;b&gt;nn</color><br><color=#ff0000>"));
    items().SetOwnership(1, 7, "Ilveth");
    EXPECT_EQ(NameOf(1), name);
    items().DeleteItem(1);
    items().DeleteItem(1);
    EXPECT_EQ(TakeEvents(), "gone:1 gone:1");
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
    const auto height = [this](uint32_t vid) { return items().GetItem(vid)->Host()->Find("Model")->Position().y; };
    EXPECT_FLOAT_EQ(height(1), 0.1f);
    Frames(12);
    EXPECT_NEAR(height(1), 0.7f, 0.01f);
    Frames(12);
    EXPECT_NEAR(height(1), 0.3f, 0.2f) << "should move down again";
    EXPECT_FLOAT_EQ(height(2), 0.1f);
}

TEST_F(GroundItems, NamesInHeapStayReadable)
{
    const Ref<Object> eye = Object::Create("Camera");
    eye->Add<Camera>();
    eye->SetPosition({0, 5, -10});
    eye->SetRotation(LookRotation({0, -0.5f, 1}));
    const auto names = [] {
        std::vector<std::array<glm::vec2, 4>> shown;
        for (const Ref<PlaceLabel> label : GroundItemManager::Labels()->AllInChildren<PlaceLabel>())
            if (const Ref<Object> body = label->Host()->Find("Body"); body->Active())
                shown.push_back(Rectangle::On(*body).Corners());
        return shown;
    };
    for (uint32_t vid = 1; vid <= 30; ++vid)
    {
        items().CreateItem(vid, Sword, {0.05f * float(vid % 4), 0, 0});
        if (vid != 3 && vid != 30) continue;
        Frames(2);
        const auto shown = names();
        ASSERT_EQ(shown.size(), 3u) << "further names should wait";
        EXPECT_GE(shown[1][0].y, shown[0][1].y - 0.1f);
        EXPECT_GE(shown[2][0].y, shown[1][1].y - 0.1f);
    }
    CharacterManager::Instance().CreateEntity({.Type = TYPE_PC, .VID = 7, .Race = 0, .IsMain = true, .Soul = true});
    Frames(10);
    EXPECT_TRUE(names().empty()) << "a soul can't pick up items and should see no names";
}

TEST_F(GroundItems, FindsNearestItems)
{
    items().CreateItem(1, Sword, {1.9f, 0, 0});    // counts as 1 away
    items().CreateItem(2, Money, {0.5f, 0, 0.9f}); // counts as 0 away
    items().CreateItem(3, Perch, {50, 0, 0});
    EXPECT_EQ(items().GetCloseItem({}, 1), 2u);
    EXPECT_EQ(items().GetCloseMoney({10, 0, 0}, 1), std::nullopt);
    items().SetOwnership(2, 8, "Ann");
    EXPECT_EQ(items().GetCloseItem({}, 1), 1u);
    EXPECT_EQ(items().GetCloseItem({3, 0, 0}, 1), std::nullopt);

    GamePet::Setting = {};
    EXPECT_EQ(items().GetCloseItemForPet({40, 0, 0}, 100), 3u);
    for (const uint32_t item : {Perch, Sword})
        items().NotifyItemDropped(item);    // in quick succession
    for (int looks = 0; looks < 2; ++looks) // the player leaves and comes back
    {
        for (const uint32_t vid : {4, 5})
            items().DeleteItem(vid);
        items().CreateItem(4, Perch, {41, 0, 0});
        items().CreateItem(5, Sword, {41, 0, 0});
        EXPECT_EQ(items().GetCloseItemForPet({40, 0, 0}, 100), 3u) << "the pet must ignore what the player has dropped";
    }
    GamePet::Setting.IsFish = false;
    EXPECT_EQ(items().GetCloseItemForPet({40, 0, 0}, 100), 1u);
    GamePlayer::Instance().SetMainCharacterIndex(7);
    GamePet::Setting.AccessType = 2;
    EXPECT_EQ(items().GetCloseItemForPet({40, 0, 0}, 100), std::nullopt);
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
