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
    std::vector<std::string> Received() const
    {
        std::vector<std::string> names;
        for (const auto& row : windows->Get<PanelReceivedItem>().Host()->Find("Rows/Content")->Children())
            if (row->Active()) names.push_back(row->Find("Body/Texts/Name")->Get<Label>()->Text());
        return names;
    }
};
}

TEST_F(SmallWindows, AutoPotionSettingsBelongToCharacter)
{
    const PanelAutoPotion& panel = windows->Get<PanelAutoPotion>();
    const auto open = [] { ItemEvents::Instance().ShowAutoPotionUI(); };
    const auto wait = panel.Host()->Find("Window/Healing/HP/Wait/Slider")->Get<Slider>();
    open();
    EXPECT_EQ(Text(panel, "Window/Potions/HP/Value") + Text(panel, "Window/Healing/HP/Wait/Value"), "50%0.5");
    wait->Set(12);
    EXPECT_EQ(Text(panel, "Window/Healing/HP/Wait/Value"), "1.2");
    Press(panel, "Window/ButtonClose");
    open();
    EXPECT_EQ(wait->Value(), 5) << "closing the window drops the changes";
    wait->Set(12);
    for (const char* toggle : {"Window/Potions/HP/Toggle", "Window/Healing/MP/Water2/Toggle"})
        panel.Host()->Find(toggle)->Get<Toggle>()->Set(true);
    Press(panel, "Window/ButtonSave");
    EXPECT_EQ(GameAutoPotion::Setting.AutoPotionWaterHPTimePercent, 12);
    EXPECT_TRUE(GameAutoPotion::Setting.IsAutoPotionEnable && GameAutoPotion::Setting.IsAutoPotionWaterMPEnable)
        << "an option turns on what it needs";
    player.SetName("Selka");
    open();
    EXPECT_EQ(wait->Value(), 5);
    Press(panel, "Window/ButtonClose");
}

TEST_F(SmallWindows, PetSettingsAreSaved)
{
    const PanelPetSetting& panel = windows->Get<PanelPetSetting>();
    const auto toggle = [&](const char* path) { return panel.Host()->Find(path)->Get<Toggle>(); };
    panel.Host()->SetActive(true);
    EXPECT_TRUE(toggle("Window/Work/On")->On() && toggle("Window/Access/All")->On() &&
                toggle("Window/Kinds/Fish/Toggle")->On());
    toggle("Window/Access/My")->PointerClick({});
    toggle("Window/Access/My")->PointerClick({}); // can't be switched off
    toggle("Window/Kinds/Fish/Toggle")->Set(false);
    Press(panel, "Window/Buttons/ButtonSave");
    EXPECT_EQ(GamePet::Setting.AccessType, 2);
    EXPECT_FALSE(GamePet::Setting.IsFish);
    panel.Host()->SetActive(true);
    EXPECT_TRUE(toggle("Window/Access/My")->On());
    EXPECT_FALSE(toggle("Window/Access/All")->On());
}

TEST_F(SmallWindows, ReceivedItemsShowForFiveSeconds)
{
    RecordedSpeakers speakers;
    RewardEvents& rewards = RewardEvents::Instance();
    PanelReceivedItem& panel = windows->Get<PanelReceivedItem>();
    rewards.OnServerInfo_ReceivedItem(0u, 100u, 0u);
    panel.OnUpdate(0.3f);
    rewards.OnReceiveGold(250);
    panel.OnUpdate(0.4f);
    EXPECT_EQ(Received(), (std::vector<std::string>{}));
    panel.OnUpdate(0.2f);
    EXPECT_EQ(Received(), (std::vector<std::string>{"350 gold"}));
    ASSERT_TRUE(speakers.last.sound);
    EXPECT_EQ(speakers.last.sound, Assets::LoadNow<Sound>("sound/coins.ogg"));
    rewards.OnServerInfo_ReceivedItem(50300u, 1u, 3u);
    EXPECT_EQ(speakers.last.sound, Assets::LoadNow<Sound>("sounds/take.ogg"));
    rewards.OnServerInfo_ReceivedItem(50026u, 1u, 1'000'000u);
    rewards.OnServerInfo_ReceivedItem(99'999'999u, 1u, 0u);
    EXPECT_EQ(Received(), (std::vector<std::string>{"350 gold", TR::LocalizeSkill("3_NAME1") + "<br>Skill Book",
                                                    TR::LocalizeItem("50026", false) + " 1.000.000", ""}));
    for (int i = 0; i < 5; ++i)
        panel.OnUpdate(1);
    EXPECT_EQ(Received().size(), 4u);
    panel.OnUpdate(1);
    EXPECT_EQ(Received().size(), 3u) << "one row disappears per frame";
    for (int i = 0; i < 2; ++i)
        rewards.OnReceiveGold(2'000'000'000);
    panel.OnUpdate(1);
    EXPECT_EQ(Received().back(), "4.000.000.000 gold");
    panel.IsPlaceTaken = [] { return true; };
    panel.OnUpdate(0.1f);
    EXPECT_FALSE(panel.Host()->Find("Rows/Content")->Active());
    TakeEvents();
}

TEST_F(SmallWindows, RewardsShowDetailsOnLongPress)
{
    const GameItemData sword{.Vnum = 14, .Count = 1, .Attr = {{{APPLY_STR, 7}}}};
    RewardEvents::Instance().ShowRewardView(std::string("Gift"), std::vector{sword, sword, sword}, false,
                                            std::string());
    const auto view = canvas->InChildren<PopupRewardView>();
    Frames(1, 0.01);
    EXPECT_EQ(Text(*view, "Window/Body/Count"), "Items received: 3");
    EXPECT_FALSE(view->Host()->Find("RewardEffect")->Active() || view->Host()->Find("Window/Body/Message")->Active());
    view->Host()->InChildren<UISlotTouchHandler>()->OnHoldEvent();
    const auto item = canvas->InChildren<PopupItemView>();
    ASSERT_TRUE(item);
    EXPECT_GT(item->Host()->Index(), view->Host()->Index());
    EXPECT_THAT(item->Host()->InChildren<UITooltip>()->GetText(),
                testing::HasSubstr(UITooltip::GetAffectString(APPLY_STR, 7)));
    Press(*item, "TooltipPanel/Close");
    Press(*view, "Window/ButtonOk");
    EXPECT_FALSE(view || item);
}

TEST_F(SmallWindows, AtlasLeadsToPeople)
{
    PanelAtlas& atlas = windows->Get<PanelAtlas>();
    map.Name = "map_a1";
    SceneEvents::Instance().OnMapEnter();
    const glm::vec2 corner = atlas.MapToAtlas(0, 0);
    EXPECT_LT(corner.x, 0);
    EXPECT_GT(corner.y, 0) << "the map's y runs downwards";
    const auto list = atlas.Host()->Find("Canvas/People/List")->Get<AtlasList>();
    const auto path = [&] { return atlas.Host()->Find("PanelPath")->Active(); };
    CharacterManager::Instance().ClearNPCPositions();
    for (const PacketNpcPosition& one : {PacketNpcPosition{1, 9002, 100, 200}, PacketNpcPosition{1, 9001, 300, 200},
                                         PacketNpcPosition{1, 9002, 500, 200}})
        CharacterManager::Instance().AddNPCPosition(one);
    MapEvents::Instance().OnNPCListReceived();
    EXPECT_EQ(list->DataSource()->Items().at(0).Value, 1) << "the list is sorted by name";
    atlas.ShowCanvas();
    hero.AnswerGetPixelPosition = {-100, 0, 205.1f};
    list->Select(1); // the first of two with the same name
    for (int i = 0; i < 11; ++i)
    {
        Frames(1, 0.01);
        atlas.OnUpdate(0.01f);
    }
    EXPECT_FALSE(path()) << "the panel would cover the map";
    atlas.HideCanvas();
    for (int i = 0; i < 11; ++i)
    {
        Frames(1, 0.01);
        atlas.OnUpdate(0.01f);
    }
    EXPECT_TRUE(path());
    EXPECT_EQ(Text(atlas, "PanelPath/Distance"), "5.1 m");
    hero.AnswerGetPixelPosition.z = 205;
    for (int i = 0; i < 11; ++i)
    {
        Frames(1, 0.01);
        atlas.OnUpdate(0.01f);
    }
    EXPECT_FALSE(path());
    list->Select(2);
    EXPECT_TRUE(path());
    SceneEvents::Instance().OnMapLeave();
    EXPECT_FALSE(path() || atlas.Host()->Find("Canvas/People")->Active());
    SceneEvents::Instance().OnMapEnter();
    EXPECT_FALSE(atlas.IsCanvasEnabled()) << "the map is closed on arrival";
    MapEvents::Instance().OnAtlasMarkRegister(uint8_t(2), 1u, NAN, 5.0f);
    MapEvents::Instance().OnMinimapTargetCreate(7u, std::string("Star"), 0u);
    MapEvents::Instance().OnAtlasMarkClear();
    MapEvents::Instance().OnMinimapTargetUpdate(7u, glm::vec2(5, 5));
    Frames(2, 0.01);
    EXPECT_EQ(atlas.Host()->Find("Canvas/View/Atlas/Marks")->ChildCount(), 0u);
    MapEvents::Instance().OnMinimapTargetCreate(7u, std::string("Star"), 0u); // the same ID in the next land
    MapEvents::Instance().OnMinimapTargetUpdate(7u, glm::vec2(5, 5));
    EXPECT_EQ(Rectangle::GetOrAdd(*atlas.Host()->Find("Canvas/View/Atlas/Marks")->Child(0)).Position(),
              atlas.MapToAtlas(5, 5));
    MapEvents::Instance().OnMinimapTargetDelete(7u);
}
