#include "ItemScreenTest.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"
#include "model/events/MessageEvents.h"
#include "net/packets/GCItems.h"
#include "scenes/MainWindows.h"
#include "screens/items/PanelAttachRuvek.h"
#include "screens/items/PanelRefineInformation.h"
#include "screens/items/PanelUpgrade.h"
#include "screens/items/PopupSelectRuvekStone.h"
#include "testing/Fingers.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Sword = 14, Stone = 28030, GoldStone = 28500, BlessingScroll = 25040;
constexpr int32_t SwordCell = 2, FreeCell = 150;

struct Workshops : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        API::RemoteConfig::Create(config);
        for (int32_t cell = SwordCell + 1; cell < Equipment_Start; ++cell)
            player.SetItemData(ItemPos(cell), {});
    }
    void Put(int32_t cell, uint32_t id, uint8_t count = 1, std::array<uint32_t, 3> sockets = {}, int bonuses = 0)
    {
        GameItemData item;
        item.Vnum = id;
        item.Count = count;
        item.Sockets = sockets;
        for (int i = 0; i < bonuses; ++i)
            item.Attr[size_t(i)] = {APPLY_STR, 5};
        player.SetItemData(ItemPos(cell), item);
    }
    static void Press(const Component& screen, const char* button)
    {
        screen.Host()->Find(button)->Get<Button>()->Click();
    }
    static std::string Text(const Component& screen, const char* label)
    {
        return screen.Host()->Find(label)->Get<Label>()->Text();
    }

    API::RemoteConfig config;
};
}

TEST_F(Workshops, StoneTakesFirstFittingSocket)
{
    using Sockets = std::array<int32_t, 3>;
    const auto stone = ItemManager::Get(Stone), gold = ItemManager::Get(GoldStone);
    EXPECT_EQ(AddStone({1, 2, 0}, *gold), (Sockets{1, int32_t(GoldStone), 0}));
    EXPECT_EQ(AddStone({1, 2, 0}, *stone), (Sockets{int32_t(Stone), 2, 0}));
    EXPECT_EQ(AddStone({1, 0, 0}, *gold), (Sockets{1, 0, 0}));
}

TEST_F(Workshops, RefineAsksUnlessCertain)
{
    const auto panel = OpenScreen<PanelRefineInformation>(canvas);
    RefineTable offer{
        .SrcVnum = Sword, .ResultVnum = Sword + 1, .MaterialCount = 200, .Cost = 0, .Prob = 70, .Materials = {}};
    const auto question = panel->Host()->Find("QuestionDialog");
    for (auto& material : offer.Materials)
        material = {27001, 1};
    panel->SetRefineInformation(0, SwordCell, offer); // with an invalid number of materials
    for (const bool hasSeen : {false, true})          // a second tap on "Upgrade" comes too soon
    {
        Frames(1, hasSeen ? 0.3 : 0.1);
        Tap(panel->Host()->Find("Window/Buttons/ButtonOk"));
        EXPECT_EQ(question->Active(), hasSeen);
    }
    EXPECT_TRUE(question->Active());
    EXPECT_TRUE(panel->Host()->Active());
    offer.Materials[4].Count = 250; // more than the player has
    panel->SetRefineInformation(0, SwordCell, offer);
    EXPECT_FALSE(question->Active());
    EXPECT_TRUE(panel->Host()->Find("Window/Requirements/Materials/Material5/Missing")->Active());
    offer.Prob = 100;
    panel->SetRefineInformation(0, SwordCell, offer);
    Press(*panel, "Window/Buttons/ButtonOk");
    EXPECT_FALSE(panel->Host()->Active());
}

TEST_F(Workshops, ResultWaitsForServer)
{
    const auto panel = OpenScreen<PanelRefineInformation>(canvas);
    const RefineTable offer{
        .SrcVnum = Sword, .ResultVnum = Sword + 1, .MaterialCount = 0, .Cost = 0, .Prob = 70, .Materials = {}};
    const auto result = [&] { return panel->Host()->Find("Window/Result")->ActiveInTree(); };
    panel->SetRefineInformation(0, SwordCell, offer);
    panel->StartRefine();
    Frames(20, 0.3);
    EXPECT_TRUE(result()) << "the server hasn't answered yet";
    MessageEvents::Instance().ServerCommand("RefineFailed");
    EXPECT_TRUE(panel->Host()->Find("Window/Result/Fail")->ActiveInTree());
    panel->SetRefineInformation(0, SwordCell, offer); // the next one is offered meanwhile
    Frames(8, 0.3);
    EXPECT_TRUE(panel->Host()->Active());
    panel->StartRefine();
    MessageEvents::Instance().ServerCommand("RefineSuceeded");
    Frames(8, 0.3);
    EXPECT_FALSE(panel->Host()->Active());
}

TEST_F(Workshops, QuestStoneMustStillBeInBag)
{
    Put(FreeCell, Stone);
    const auto popup = OpenScreen<PopupSelectRuvekStone>(canvas);
    popup->Host()->SetActive(true);
    const auto bag = popup->Host()->Find("Window/Bag")->Get<UIInventory>();
    const auto choose = popup->Host()->Find("Window/ButtonSelect")->Get<Button>();
    EXPECT_EQ(bag->GetGridSlot()->GetSlot(0)->GetItemIndex(), Stone);
    EXPECT_FALSE(popup->Host()->Find("Window/Bag/Pages/ButtonPage2")->Active());
    EXPECT_FALSE(choose->Interactable);
    bag->GetGridSlot()->SelectItemSlotEvent(0);
    EXPECT_TRUE(choose->Interactable);
    player.SetItemData(ItemPos(FreeCell), {}); // the stone is gone: the player has to choose again
    choose->Click();
    EXPECT_TRUE(popup->Host()->Active());
    EXPECT_FALSE(choose->Interactable);
}

TEST_F(Workshops, KnownMaterialCanBeUsedAtOnce)
{
    Put(FreeCell, BlessingScroll);
    const auto main = MainWindows::OpenOnly(canvas, {&AddItemWindows});
    UpgradeEvents::Instance().OnShowUpgradeRefine(FreeCell, SwordCell);
    EXPECT_TRUE(main->Get<PanelUpgrade>().Host()->Find("Window/Buttons/ButtonOk")->Get<Button>()->Interactable);
}

TEST_F(Workshops, TabsPickFittingMaterial)
{
    const auto panel = OpenScreen<PanelUpgrade>(canvas);
    panel->Host()->SetActive(true);
    panel->SetUpgradeType(EnumUpgradeType::Refine, EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add);
    Put(FreeCell, BlessingScroll, 12);
    Put(FreeCell + 1, BlessingScroll, 3);
    panel->SetDstPos(SwordCell);
    const auto ok = panel->Host()->Find("Window/Buttons/ButtonOk")->Get<Button>();
    EXPECT_EQ(Text(*panel, "Window/Material/Choice/Name"), "Choose a material");
    EXPECT_FALSE(ok->Interactable);
    Press(*panel, "Window/Tabs/Stone");
    Press(*panel, "Window/Tabs/Refine");
    EXPECT_EQ(Text(*panel, "Window/Material/Choice/Count"), "12");
    EXPECT_TRUE(ok->Interactable);

    Put(FreeCell + 2, 71085);
    Put(FreeCell + 3, 70024);
    const std::pair<int, const char*> picked[] = {{0, "71085"}, {3, "71085"}, {4, "70024"}};
    for (const auto& [bonuses, material] : picked)
    {
        Put(SwordCell, Sword, 1, {}, bonuses);
        Press(*panel, "Window/Tabs/Refine");
        Press(*panel, "Window/Tabs/Enchantment");
        EXPECT_EQ(Text(*panel, "Window/Material/Choice/Name"), TR::LocalizeItem(material, false)) << bonuses;
        EXPECT_TRUE(ok->Interactable);
    }
    Put(SwordCell, Sword, 1, {}, 5);
    Press(*panel, "Window/Tabs/Refine");
    Press(*panel, "Window/Tabs/Enchantment");
    EXPECT_EQ(Text(*panel, "Window/Material/Choice/Error"), "This item already has all its bonuses.");
    EXPECT_FALSE(ok->Interactable);
    for (const auto& [armour, error] :
         {std::pair(11200, "There is no free socket."), std::pair(12200, "No stone fits this item.")})
    {
        Put(SwordCell, uint32_t(armour));
        Press(*panel, "Window/Tabs/Refine");
        Press(*panel, "Window/Tabs/Stone");
        EXPECT_EQ(Text(*panel, "Window/Material/Choice/Error"), error);
    }
    EXPECT_THROW(panel->SetUpgradeType(EnumUpgradeType(3), EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add),
                 std::out_of_range);
}

TEST_F(Workshops, PanelClosesWhenTargetIsDestroyed)
{
    const auto main = MainWindows::OpenOnly(canvas, {&AddItemWindows});
    UpgradeEvents::Instance().OnShowUpgrade(SwordCell);
    const Ref<Object> panel = main->Get<PanelUpgrade>().Host();
    for (const uint32_t left : {Sword + 1, 0u}) // a better one, after a moment without any
    {
        Put(SwordCell, 0, 0);
        Frames(5);
        Put(SwordCell, left);
        Frames(15);
        EXPECT_EQ(panel->Active(), left != 0);
    }
}

// The answer to the first tap is still pending, or has only just arrived.
TEST_F(Workshops, SecondTapDoesntChangeBonuses)
{
    constexpr uint32_t Changing = 71084;
    connection->Put(ItemPos(SwordCell), {.Vnum = Sword, .Count = 1, .Sockets = {}, .Attr = {{{APPLY_STR, 5}}}});
    ASSERT_TRUE(connection->Give(Changing, 9));
    WaitForReplies();
    const auto panel = OpenScreen<PanelUpgrade>(canvas);
    panel->Host()->SetActive(true);
    panel->SetDstPos(SwordCell);
    panel->SetUpgradeType(EnumUpgradeType::Enchantment, EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Change);
    for (const auto& [left, frame] : {std::pair{8u, 0.01}, {7u, 0.33}})
    {
        Press(*panel, "Window/Buttons/ButtonOk");
        Press(*panel, "Window/Buttons/ButtonOk");
        WaitForReplies();
        Frames(1, frame);
        Press(*panel, "Window/Buttons/ButtonOk");
        WaitForReplies();
        EXPECT_EQ(connection->CountOwned(Changing), left);
        Frames(4);
    }
}

TEST_F(Workshops, RefineOnlyAffectsOfferedItem)
{
    constexpr uint32_t Own = 10, Other = 24;
    const RefineTable sure{
        .SrcVnum = Own, .ResultVnum = Own + 1, .MaterialCount = 0, .Cost = 0, .Prob = 100, .Materials = {}};
    const auto panel = OpenScreen<PanelRefineInformation>(canvas);
    ASSERT_TRUE(connection->Give(BlessingScroll, 9));
    connection->SetPoint(POINT_GOLD, 100'000);
    for (const bool isTraded : {true, false})
    {
        connection->Put(ItemPos(SwordCell), {.Vnum = Own, .Count = 1, .Sockets = {}, .Attr = {}});
        WaitForReplies();
        const uint32_t scrolls = connection->CountOwned(BlessingScroll);
        game.SendItemUseToItemPacket(player.GetItemById(BlessingScroll).first, SwordCell);
        WaitForReplies();
        panel->SetRefineInformation(0, SwordCell, sure);
        if (isTraded) connection->Put(ItemPos(SwordCell), {.Vnum = Other, .Count = 1, .Sockets = {}, .Attr = {}});
        WaitForReplies();
        Press(*panel, "Window/Buttons/ButtonOk");
        WaitForReplies();
        EXPECT_EQ(connection->CountOwned(BlessingScroll), scrolls - !isTraded);
        EXPECT_EQ(connection->ItemAt(ItemPos(SwordCell))->Vnum == Other, isTraded);
    }
}

TEST_F(Workshops, OfferEndsWhenPlayerLeavesLand)
{
    const Ref<MainWindows> main = MainWindows::OpenOnly(canvas, {&AddItemWindows});
    ItemEvents::Instance().OnRefineInformation(0, SwordCell, RefineTable{.SrcVnum = Sword, .ResultVnum = Sword + 1});
    ASSERT_TRUE(main->IsOpen<PanelRefineInformation>());
    main->NotifyMapLoading();
    EXPECT_FALSE(main->IsOpen<PanelRefineInformation>()) << "the next server doesn't know the offer";
}

TEST_F(Workshops, ListHasRowForEachMaterial)
{
    const auto panel = OpenScreen<PanelUpgrade>(canvas);
    panel->Host()->SetActive(true);
    Put(FreeCell, BlessingScroll, 12);
    Put(FreeCell + 1, BlessingScroll, 3);
    panel->SetDstPos(SwordCell);
    panel->SetUpgradeType(EnumUpgradeType::Refine, EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add);
    Press(*panel, "Window/Material/ButtonChange");
    const auto rows = panel->Host()->Find("Picker/Dialog/List/Items");
    std::string seen;
    for (const auto& row : rows->Children())
        if (row->Active())
            seen += row->Find("Grade/TextGrade")->Get<Label>()->Text() + (row->Get<Button>()->Interactable ? "!" : "-");
    EXPECT_THAT(seen, testing::StartsWith("12!-"));
    EXPECT_THAT(seen, testing::Not(testing::HasSubstr("3!")));
    const Ref<Object> picker = panel->Host()->Find("Picker");
    picker->Get<UISelectItemDialog>()->SetQuestionDialog("Which?", "One\\nof them", "Yes", " ");
    EXPECT_EQ(Text(*panel, "Picker/Dialog/Content"), "One<br>of them");
    EXPECT_TRUE(picker->Find("Dialog/Buttons/ButtonOk")->Active() &&
                !picker->Find("Dialog/Buttons/ButtonCancel")->Active());
    panel->Host()->SetActive(false);
    panel->Host()->SetActive(true);
    Press(*panel, "Window/Material/ButtonChange");
    Press(*panel, "Picker/Dialog/Buttons/ButtonCancel");
    EXPECT_FALSE(picker->Active());
}
