#include "ItemScreenTest.h"
#include "core/RefineCommands.h"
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
constexpr uint32_t RedPotion = 27001, Sword = 14, Stone = 28030, GoldenStone = 28500, BlessingScroll = 25040;
constexpr uint32_t ReinforceItem = 71085;  // adds a bonus
constexpr uint32_t BlessingMarble = 70024; // adds the fifth bonus
constexpr int32_t SwordCell = 2, FreeCell = 150;

// The windows for improving an item. The bag has only what is in its first cells, and what the test adds.
struct ItemUpgrades : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        API::RemoteConfig::Create(config);
        for (int32_t cell = SwordCell + 1; cell < Equipment_Start; ++cell)
            player.SetItemData(ItemPos(cell), {});
    }

    void SetSwordWithBonuses(size_t bonusCount)
    {
        GameItemData sword{.Vnum = Sword, .Count = 1, .Sockets = {}, .Attr = {}};
        for (size_t i = 0; i < bonusCount; ++i)
            sword.Attr[i] = {APPLY_STR, 5};
        player.SetItemData(ItemPos(SwordCell), sword);
    }
    static RefineTable MakeOffer(int32_t successPercent)
    {
        return {.SrcVnum = Sword,
                .ResultVnum = Sword + 1,
                .MaterialCount = 0,
                .Cost = 0,
                .Prob = successPercent,
                .Materials = {}};
    }
    Ref<PanelUpgrade> OpenUpgradePanel() const
    {
        const auto panel = OpenScreen<PanelUpgrade>(canvas);
        panel->Host()->SetActive(true);
        return panel;
    }

    API::RemoteConfig config;
};
}

TEST_F(ItemUpgrades, StoneTakesFirstFittingSocket)
{
    using Sockets = std::array<int32_t, 3>;
    constexpr int32_t None = RUVEK_SOCKET_TYPE_NONE, Silver = RUVEK_SOCKET_TYPE_SILVER, Gold = RUVEK_SOCKET_TYPE_GOLD;
    const MetaData::ItemData &stone = *ItemManager::Get(Stone), &goldenStone = *ItemManager::Get(GoldenStone);
    EXPECT_EQ(AddStone({Silver, Gold, None}, goldenStone), (Sockets{Silver, int32_t(GoldenStone), None}));
    EXPECT_EQ(AddStone({Silver, Gold, None}, stone), (Sockets{int32_t(Stone), Gold, None}));
    EXPECT_EQ(AddStone({Silver, None, None}, goldenStone), (Sockets{Silver, None, None}));
}

TEST_F(ItemUpgrades, RefineAsksUnlessCertain)
{
    const auto panel = OpenScreen<PanelRefineInformation>(canvas);
    const auto question = panel->Host()->Find("QuestionDialog");
    RefineTable offer = MakeOffer(70);
    offer.MaterialCount = 200; // invalid: a table has five materials
    offer.Materials.fill({.Vnum = RedPotion, .Count = 1});
    panel->SetRefineInformation(0, SwordCell, offer);
    Frames(1, 0.1);
    Tap(panel->Host()->Find("Window/Buttons/ButtonOk"));
    EXPECT_FALSE(question->Active()) << "a second tap on \"Upgrade\" should be ignored";
    Frames(1, 0.3);
    Tap(panel->Host()->Find("Window/Buttons/ButtonOk"));
    EXPECT_TRUE(question->Active());
    EXPECT_TRUE(panel->Host()->Active());

    offer.Materials[4].Count = 250; // more than the player has
    panel->SetRefineInformation(0, SwordCell, offer);
    EXPECT_FALSE(question->Active()) << "the question was about the previous offer";
    EXPECT_TRUE(panel->Host()->Find("Window/Requirements/Materials/Material5/Missing")->Active());
    offer.Prob = 100;
    panel->SetRefineInformation(0, SwordCell, offer);
    Press(*panel, "Window/Buttons/ButtonOk");
    EXPECT_FALSE(panel->Host()->Active());
}

TEST_F(ItemUpgrades, ResultWaitsForServer)
{
    const auto panel = OpenScreen<PanelRefineInformation>(canvas);
    const RefineTable offer = MakeOffer(70);
    panel->SetRefineInformation(0, SwordCell, offer);
    panel->StartRefine();
    Frames(20, 0.3);
    EXPECT_TRUE(panel->Host()->Find("Window/Result")->ActiveInTree()) << "the server hasn't replied yet";
    MessageEvents::Instance().ServerCommand(RefineFailedCommand);
    EXPECT_TRUE(panel->Host()->Find("Window/Result/Fail")->ActiveInTree());

    panel->SetRefineInformation(0, SwordCell, offer);
    Frames(8, 0.3);
    EXPECT_TRUE(panel->Host()->Active()) << "the next offer should stay open";
    panel->StartRefine();
    MessageEvents::Instance().ServerCommand(RefineSucceededCommand);
    Frames(8, 0.3);
    EXPECT_FALSE(panel->Host()->Active());
}

TEST_F(ItemUpgrades, QuestStoneMustStillBeInBag)
{
    Put(FreeCell, Stone);
    const auto popup = OpenScreen<PopupSelectRuvekStone>(canvas);
    popup->Host()->SetActive(true);
    UIGridSlotList& list = *popup->Host()->Find("Window/Bag")->Get<UIInventory>()->GetGridSlot();
    const auto selectButton = popup->Host()->Find("Window/ButtonSelect")->Get<Button>();
    EXPECT_EQ(list.GetSlot(0)->GetItemIndex(), Stone);
    EXPECT_FALSE(popup->Host()->Find("Window/Bag/Pages/ButtonPage2")->Active());
    EXPECT_FALSE(selectButton->Interactable);
    list.SelectItemSlotEvent(0);
    EXPECT_TRUE(selectButton->Interactable);
    player.SetItemData(ItemPos(FreeCell), {});
    selectButton->Click();
    EXPECT_TRUE(popup->Host()->Active()) << "the stone is gone, so the player has to select another one";
    EXPECT_FALSE(selectButton->Interactable);
}

TEST_F(ItemUpgrades, KnownMaterialCanBeUsedAtOnce)
{
    Put(FreeCell, BlessingScroll);
    const auto main = MainWindows::OpenOnly(canvas, {&AddItemWindows});
    UpgradeEvents::Instance().OnShowUpgradeRefine(FreeCell, SwordCell);
    EXPECT_TRUE(main->Get<PanelUpgrade>().Host()->Find("Window/Buttons/ButtonOk")->Get<Button>()->Interactable);
}

TEST_F(ItemUpgrades, TabSelectsFirstMaterial)
{
    const auto panel = OpenUpgradePanel();
    const auto ok = panel->Host()->Find("Window/Buttons/ButtonOk")->Get<Button>();
    panel->SetUpgradeType(EnumUpgradeType::Refine, EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add);
    Put(FreeCell, BlessingScroll, 12);
    Put(FreeCell + 1, BlessingScroll, 3);
    panel->SetDstPos(SwordCell);
    EXPECT_EQ(Text(*panel, "Window/Material/Choice/Name"), "Choose a material");
    EXPECT_FALSE(ok->Interactable);
    Press(*panel, "Window/Tabs/Stone");
    Press(*panel, "Window/Tabs/Refine");
    EXPECT_EQ(Text(*panel, "Window/Material/Choice/Count"), "12");
    EXPECT_TRUE(ok->Interactable);
    EXPECT_THROW(panel->SetUpgradeType(EnumUpgradeType(3), EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add),
                 std::out_of_range);
}

TEST_F(ItemUpgrades, FifthBonusNeedsItsOwnMaterial)
{
    Put(FreeCell, ReinforceItem);
    Put(FreeCell + 1, BlessingMarble);
    const auto panel = OpenUpgradePanel();
    const auto ok = panel->Host()->Find("Window/Buttons/ButtonOk")->Get<Button>();
    panel->SetDstPos(SwordCell);
    struct Row
    {
        size_t bonusCount;
        uint32_t material;
    };
    for (const Row& row : {Row{0, ReinforceItem}, Row{3, ReinforceItem}, Row{4, BlessingMarble}})
    {
        SetSwordWithBonuses(row.bonusCount);
        Press(*panel, "Window/Tabs/Refine");
        Press(*panel, "Window/Tabs/Enchantment");
        EXPECT_EQ(Text(*panel, "Window/Material/Choice/Name"), TR::LocalizeItem(row.material)) << row.bonusCount;
        EXPECT_TRUE(ok->Interactable);
    }
    SetSwordWithBonuses(5);
    Press(*panel, "Window/Tabs/Refine");
    Press(*panel, "Window/Tabs/Enchantment");
    EXPECT_EQ(Text(*panel, "Window/Material/Choice/Error"), "This item already has all its bonuses.");
    EXPECT_FALSE(ok->Interactable);
}

TEST_F(ItemUpgrades, PanelTellsWhyNoStoneFits)
{
    constexpr uint32_t ArmourWithoutSocket = 11200, Helmet = 12200;
    const auto panel = OpenUpgradePanel();
    panel->SetDstPos(SwordCell);
    for (const auto& [item, error] :
         {std::pair(ArmourWithoutSocket, "There is no free socket."), std::pair(Helmet, "No stone fits this item.")})
    {
        Put(SwordCell, item);
        Press(*panel, "Window/Tabs/Refine");
        Press(*panel, "Window/Tabs/Stone");
        EXPECT_EQ(Text(*panel, "Window/Material/Choice/Error"), error);
    }
}

TEST_F(ItemUpgrades, PanelClosesWhenTargetIsDestroyed)
{
    const auto main = MainWindows::OpenOnly(canvas, {&AddItemWindows});
    UpgradeEvents::Instance().OnShowUpgrade(SwordCell);
    const Ref<Object> panel = main->Get<PanelUpgrade>().Host();
    const auto replaceSword = [&](uint32_t itemId) { // the server removes the old item first
        Put(SwordCell, 0, 0);
        RunFor(0.5);
        Put(SwordCell, itemId);
        RunFor(1.5);
    };
    replaceSword(Sword + 1);
    EXPECT_TRUE(panel->Active());
    replaceSword(0);
    EXPECT_FALSE(panel->Active());
}

// The reply to the first tap is still pending, or has only just arrived.
TEST_F(ItemUpgrades, SecondTapDoesntChangeBonuses)
{
    constexpr uint32_t EnchantItem = 71084; // changes the bonuses
    connection->inventory.Put(ItemPos(SwordCell),
                              {.Vnum = Sword, .Count = 1, .Sockets = {}, .Attr = {{{APPLY_STR, 5}}}});
    ASSERT_TRUE(connection->inventory.Put(EnchantItem, 9));
    WaitForReplies();
    const auto panel = OpenUpgradePanel();
    panel->SetDstPos(SwordCell);
    panel->SetUpgradeType(EnumUpgradeType::Enchantment, EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Change);
    struct Row
    {
        double secondsAfterReply;
        uint32_t itemsLeft;
    };
    // 0.33 s is a single slow frame, so the player can't have seen the reply before the third tap.
    for (const Row& row : {Row{0.01, 8}, Row{0.33, 7}})
    {
        Press(*panel, "Window/Buttons/ButtonOk");
        Press(*panel, "Window/Buttons/ButtonOk");
        WaitForReplies();
        Frames(1, row.secondsAfterReply);
        Press(*panel, "Window/Buttons/ButtonOk");
        WaitForReplies();
        EXPECT_EQ(connection->inventory.CountOwned(EnchantItem), row.itemsLeft);
        Frames(4);
    }
}

TEST_F(ItemUpgrades, RefineOnlyAffectsOfferedItem)
{
    constexpr uint32_t OfferedItem = 10, OtherItem = 24;
    RefineTable offer = MakeOffer(100);
    offer.SrcVnum = OfferedItem;
    offer.ResultVnum = OfferedItem + 1;
    const auto panel = OpenScreen<PanelRefineInformation>(canvas);
    ASSERT_TRUE(connection->inventory.Put(BlessingScroll, 9));
    connection->SetPoint(POINT_GOLD, 100'000);
    for (const bool isReplaced : {true, false}) // such as by a trade
    {
        PutItem(ItemPos(SwordCell), OfferedItem);
        const uint32_t scrolls = connection->inventory.CountOwned(BlessingScroll);
        game.SendItemUseToItemPacket(player.GetItemById(BlessingScroll).first, SwordCell);
        WaitForReplies();
        panel->SetRefineInformation(0, SwordCell, offer);
        if (isReplaced) PutItem(ItemPos(SwordCell), OtherItem);
        Press(*panel, "Window/Buttons/ButtonOk");
        WaitForReplies();
        EXPECT_EQ(connection->inventory.CountOwned(BlessingScroll), isReplaced ? scrolls : scrolls - 1);
        EXPECT_EQ(connection->inventory.ItemAt(ItemPos(SwordCell))->Vnum == OtherItem, isReplaced);
    }
}

TEST_F(ItemUpgrades, RefineOfferEndsWhenPlayerLeavesLand)
{
    const Ref<MainWindows> main = MainWindows::OpenOnly(canvas, {&AddItemWindows});
    ItemEvents::Instance().OnRefineInformation(0, SwordCell, MakeOffer(70));
    ASSERT_TRUE(main->IsOpen<PanelRefineInformation>());
    main->NotifyMapLoading();
    EXPECT_FALSE(main->IsOpen<PanelRefineInformation>()) << "the next server doesn't know the offer";
}

TEST_F(ItemUpgrades, ListHasRowForEachMaterial)
{
    Put(FreeCell, BlessingScroll, 12);
    Put(FreeCell + 1, BlessingScroll, 3);
    const auto panel = OpenUpgradePanel();
    panel->SetDstPos(SwordCell);
    panel->SetUpgradeType(EnumUpgradeType::Refine, EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add);
    Press(*panel, "Window/Material/ButtonChange");
    std::vector<std::string> selectableCounts;
    size_t missingMaterials = 0;
    for (const auto& row : panel->Host()->Find("Picker/Dialog/List/Items")->Children())
    {
        if (!row->Active()) continue;
        if (row->Get<Button>()->Interactable)
            selectableCounts.push_back(row->Find("Grade/TextGrade")->Get<Label>()->Text());
        else
            ++missingMaterials;
    }
    EXPECT_THAT(selectableCounts, testing::ElementsAre("12")) << "the second stack of scrolls needs no row";
    EXPECT_GT(missingMaterials, 0u);
}

TEST_F(ItemUpgrades, ListCanShowQuestion)
{
    const auto panel = OpenUpgradePanel();
    panel->SetUpgradeType(EnumUpgradeType::Refine, EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add);
    const Ref<Object> list = panel->Host()->Find("Picker");
    list->SetActive(true);
    list->Get<UISelectItemDialog>()->SetQuestionDialog("Which?", "One\\nof them", "Yes", " ");
    EXPECT_EQ(Text(*panel, "Picker/Dialog/Content"), "One<br>of them");
    EXPECT_TRUE(list->Find("Dialog/Buttons/ButtonOk")->Active());
    EXPECT_FALSE(list->Find("Dialog/Buttons/ButtonCancel")->Active()) << "a blank text should hide the button";

    panel->Host()->SetActive(false);
    panel->Host()->SetActive(true);
    Press(*panel, "Window/Material/ButtonChange");
    Press(*panel, "Picker/Dialog/Buttons/ButtonCancel");
    EXPECT_FALSE(list->Active());
}
