#include "CraftTest.h"
#include "core/UpdateManager.h"
#include "machine/Preferences.h"
#include "model/events/ItemEvents.h"
#include "model/events/MapEvents.h"
#include "model/events/RewardEvents.h"
#include "model/events/SceneEvents.h"
#include "net/packets/GCWorld.h"
#include "testing/FakeSpeakers.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct SmallWindows : CraftTest
{
    std::vector<std::string> GetReceivedItems() const // as PanelReceivedItem shows them
    {
        std::vector<std::string> names;
        for (const auto& row : Part(windows->Get<PanelReceivedItem>(), "Rows/Content")->Children())
            if (row->Active()) names.push_back(row->Find("Body/Texts/Name")->Get<Label>()->Text());
        return names;
    }
};
}

TEST_F(SmallWindows, AutoPotionSettingsBelongToCharacter)
{
    const PanelAutoPotion& panel = windows->Get<PanelAutoPotion>();
    const auto open = [] { ItemEvents::Instance().ShowAutoPotionUI(); };
    const auto delay = Part(panel, "Window/Healing/HP/Wait/Slider")->Get<Slider>(); // tenths of a second
    open();
    EXPECT_EQ(Text(panel, "Window/Potions/HP/Value"), "50%");
    EXPECT_EQ(Text(panel, "Window/Healing/HP/Wait/Value"), "0.5");
    delay->Set(12);
    EXPECT_EQ(Text(panel, "Window/Healing/HP/Wait/Value"), "1.2");
    Press(panel, "Window/ButtonClose");
    open();
    EXPECT_EQ(delay->Value(), 5) << "closing the window drops the changes";
    delay->Set(12);
    for (const char* toggle : {"Window/Potions/HP/Toggle", "Window/Healing/MP/Water2/Toggle"})
        Part(panel, toggle)->Get<Toggle>()->Set(true);
    Press(panel, "Window/ButtonSave");
    EXPECT_EQ(GameAutoPotion::Setting.AutoPotionWaterHPTimePercent, 12);
    EXPECT_TRUE(GameAutoPotion::Setting.IsAutoPotionEnable && GameAutoPotion::Setting.IsAutoPotionWaterMPEnable)
        << "an option also switches on those that it needs";
    player.SetName("Selka");
    open();
    EXPECT_EQ(delay->Value(), 5); // the default, as this character has saved nothing
    Press(panel, "Window/ButtonClose");
}

TEST_F(SmallWindows, PetSettingsAreSaved)
{
    const PanelPetSetting& panel = windows->Get<PanelPetSetting>();
    const auto getToggle = [window = Part(panel, "Window")](const char* path) {
        return window->Find(path)->Get<Toggle>();
    };
    panel.Host()->SetActive(true);
    EXPECT_TRUE(getToggle("Work/On")->On() && getToggle("Access/All")->On() && getToggle("Kinds/Fish/Toggle")->On());
    getToggle("Access/My")->PointerClick({});
    getToggle("Access/My")->PointerClick({}); // can't be switched off
    getToggle("Kinds/Fish/Toggle")->Set(false);
    Press(panel, "Window/Buttons/ButtonSave");
    EXPECT_EQ(GamePet::Setting.AccessType, GamePetSetting::OnlyOwnItems);
    EXPECT_FALSE(GamePet::Setting.IsFish);
    panel.Host()->SetActive(true);
    EXPECT_TRUE(getToggle("Access/My")->On());
    EXPECT_FALSE(getToggle("Access/All")->On());
}

TEST_F(SmallWindows, ReceivedItemsShowForFiveSeconds)
{
    RecordedSpeakers speakers;
    RewardEvents& rewards = RewardEvents::Instance();
    PanelReceivedItem& panel = windows->Get<PanelReceivedItem>();
    constexpr uint32_t Gold = 0, SkillBook = 50300, Purse = 50026, UnknownItem = 99'999'999;
    // The arguments are the item, its count and its first socket: the skill of a book, or the gold in a purse.
    rewards.OnServerInfo_ReceivedItem(Gold, 100u, 0u);
    panel.OnUpdate(0.3f);
    rewards.OnReceiveGold(250);
    panel.OnUpdate(0.4f); // gold is added up until none has come for 0.5 s
    EXPECT_EQ(GetReceivedItems(), (std::vector<std::string>{}));
    panel.OnUpdate(0.2f);
    EXPECT_EQ(GetReceivedItems(), (std::vector<std::string>{"350 gold"}));
    ASSERT_TRUE(speakers.last.sound);
    EXPECT_EQ(speakers.last.sound, Assets::LoadNow<Sound>("sound/coins.ogg"));
    rewards.OnServerInfo_ReceivedItem(SkillBook, 1u, 3u);
    EXPECT_EQ(speakers.last.sound, Assets::LoadNow<Sound>("sounds/take.ogg")); // "sounds": those of the interface
    rewards.OnServerInfo_ReceivedItem(Purse, 1u, 1'000'000u);
    rewards.OnServerInfo_ReceivedItem(UnknownItem, 1u, 0u);
    EXPECT_EQ(GetReceivedItems(), (std::vector<std::string>{"350 gold", TR::LocalizeSkill("3_NAME1") + "<br>Skill Book",
                                                            TR::LocalizeItem("50026", false) + " 1.000.000", ""}));
    for (int i = 0; i < 5; ++i)
        panel.OnUpdate(1);
    EXPECT_EQ(GetReceivedItems().size(), 4u);
    panel.OnUpdate(1);
    EXPECT_EQ(GetReceivedItems().size(), 3u) << "one row disappears per frame";
    rewards.OnReceiveGold(2'000'000'000);
    rewards.OnReceiveGold(2'000'000'000);
    panel.OnUpdate(1);
    EXPECT_EQ(GetReceivedItems().back(), "4.000.000.000 gold");
    panel.IsAreaOccupied = [] { return true; };
    panel.OnUpdate(0.1f);
    EXPECT_FALSE(Part(panel, "Rows/Content")->Active());
    TakeEvents();
}

TEST_F(SmallWindows, RewardsShowDetailsOnLongPress)
{
    const GameItemData sword{.Vnum = 14, .Count = 1, .Attr = {{{APPLY_STR, 7}}}};
    RewardEvents::Instance().ShowRewardView(std::string("Gift"), std::vector{sword, sword, sword}, false,
                                            std::string());
    const auto view = canvas->FindInChildren<PopupRewardView>();
    Frames(1, 0.01);
    EXPECT_EQ(Text(*view, "Window/Body/Count"), "Items received: 3");
    EXPECT_FALSE(Part(*view, "RewardEffect")->Active() || Part(*view, "Window/Body/Message")->Active());
    view->Host()->FindInChildren<UISlotTouchHandler>()->OnHoldEvent();
    const auto item = canvas->FindInChildren<PopupItemView>();
    ASSERT_TRUE(item);
    EXPECT_GT(item->Host()->Index(), view->Host()->Index()) << "the details cover the list";
    EXPECT_THAT(item->Host()->FindInChildren<UITooltip>()->GetText(),
                testing::HasSubstr(UITooltip::GetAffectString(APPLY_STR, 7)));
    Press(*item, "TooltipPanel/Close");
    Press(*view, "Window/ButtonOk");
    EXPECT_FALSE(view || item);
}

TEST_F(SmallWindows, AtlasShowsPathToNpc)
{
    PanelAtlas& atlas = windows->Get<PanelAtlas>();
    map.Name = "map_a1";
    SceneEvents::Instance().OnMapEnter();
    const glm::vec2 corner = atlas.MapToAtlas(0, 0);
    EXPECT_LT(corner.x, 0);
    EXPECT_GT(corner.y, 0) << "the map's y runs downwards";
    const auto list = Part(atlas, "Canvas/People/List")->Get<AtlasList>();
    const auto isPathShown = [&] { return Part(atlas, "PanelPath")->Active(); };
    CharacterManager::Instance().ClearNPCPositions();
    constexpr auto Npc = uint8_t(EnumAtlasMarkType::Npc), Gate = uint8_t(EnumAtlasMarkType::Warp);
    for (const PacketNpcPosition& npc : {PacketNpcPosition{.Type = Npc, .NpcId = 9002, .X = 100, .Y = 200},
                                         PacketNpcPosition{.Type = Npc, .NpcId = 9001, .X = 300, .Y = 200},
                                         PacketNpcPosition{.Type = Npc, .NpcId = 9002, .X = 500, .Y = 200}})
        CharacterManager::Instance().AddNPCPosition(npc);
    MapEvents::Instance().OnNPCListReceived();
    EXPECT_EQ(list->DataSource()->Items().at(0).Value, 1) << "the list is sorted by name";
    atlas.ShowCanvas();
    hero.AnswerGetPixelPosition = {-100, 0, 205.1f}; // X is negative in the scene, but positive on maps
    list->Select(1);                                 // the first of two with the same name
    const auto runFrames = [&atlas] {                // enough for the distance to be updated
        for (int i = 0; i < 11; ++i)
        {
            Frames(1, 0.01);
            atlas.OnUpdate(0.01f);
        }
    };
    runFrames();
    EXPECT_FALSE(isPathShown()) << "the panel would cover the map";
    atlas.HideCanvas();
    runFrames();
    EXPECT_TRUE(isPathShown());
    EXPECT_EQ(Text(atlas, "PanelPath/Distance"), "5.1 m");
    hero.AnswerGetPixelPosition.z = 205;
    runFrames();
    EXPECT_FALSE(isPathShown()) << "the player has arrived";
    list->Select(2);
    EXPECT_TRUE(isPathShown());
    SceneEvents::Instance().OnMapLeave();
    EXPECT_FALSE(isPathShown() || Part(atlas, "Canvas/People")->Active());
    SceneEvents::Instance().OnMapEnter();
    EXPECT_FALSE(atlas.IsCanvasEnabled()) << "the map is closed on arrival";
    MapEvents::Instance().OnAtlasMarkRegister(Gate, 1u, NAN, 5.0f); // the mark has no position
    MapEvents::Instance().OnMinimapTargetCreate(7u, std::string("Star"), 0u);
    MapEvents::Instance().OnAtlasMarkClear();
    MapEvents::Instance().OnMinimapTargetUpdate(7u, glm::vec2(5, 5));
    Frames(2, 0.01);
    EXPECT_EQ(Part(atlas, "Canvas/View/Atlas/Marks")->ChildCount(), 0u);
    MapEvents::Instance().OnMinimapTargetCreate(7u, std::string("Star"), 0u); // the same ID on the next map
    MapEvents::Instance().OnMinimapTargetUpdate(7u, glm::vec2(5, 5));
    EXPECT_EQ(Rectangle::GetOrAdd(*Part(atlas, "Canvas/View/Atlas/Marks")->Child(0)).Position(),
              atlas.MapToAtlas(5, 5));
    MapEvents::Instance().OnMinimapTargetDelete(7u);
}
