#include "ItemScreenTest.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/PopupEvents.h"
#include "screens/items/PanelInventory.h"
#include "screens/items/UIInventoryX.h"
#include "screens/items/UITooltip.h"
#include "testing/FakeSpeakers.h"
#include "testing/Fingers.h"
#include "ui/Clicks.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001, Sword = 14;
constexpr int32_t PotionCell = 0, SwordCell = 2;

// The bag of a player on the server.
struct Bags : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        screen = OpenScreen<PanelInventory>(canvas)->Host();
        screen->SetActive(true);
        view = screen->Find("Window/Bag")->Get<UIInventory>();
        Frames(2, 0.01);
        PopupEvents::Instance().EventShowDialog.Add(
            *canvas, [this](const std::string&, const ClickAction& ok, const ClickAction&) { answer = ok; });
        ExchangeEvents::Instance().EventDialogMoneyOpen.Add(
            *canvas, [this](const auto& ok, const ClickAction&, uint64_t now, int64_t most) {
                RecordEvent(fmt::format("{}-{}", now, most));
                amount = ok;
            });
    }

    UIGridSlotList& Grid() const { return *view->GetGridSlot(); }
    void Drop(int32_t from, int32_t to, int32_t count)
    {
        MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, from, int32_t(player.GetItemIndex(from)), count);
        player.GetItemIndex(to) ? Grid().SelectItemSlotEvent(to) : Grid().SelectEmptySlotEvent(to);
        EXPECT_FALSE(MouseController::Instance().IsAttached());
        WaitForReplies();
    }
    void Choose(int32_t cell) const { Grid().OverInItemEvent(cell); }
    void Press(const char* button) const { screen->Find(std::string("Actions/") + button)->Get<Button>()->Click(); }

    Ref<Object> screen;
    Ref<UIInventory> view;
    ClickAction answer;
    std::function<void(uint64_t)> amount;
};
}

TEST_F(Bags, DropsSendRequests)
{
    Drop(PotionCell, PotionCell, 50);
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u);
    Drop(PotionCell, 20, 3);
    EXPECT_EQ(player.GetItemCount(PotionCell), 47u);
    EXPECT_EQ(player.GetItemCount(20), 3u);
    EXPECT_EQ(Grid().GetSlot(20)->GetItemIndex(), RedPotion);
    Drop(20, PotionCell, 3); // onto an equal stack: all of it
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u);
    EXPECT_FALSE(Grid().GetSlot(20)->IsItem());
    Grid().UseSlotEvent(-1); // outside the cells
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u);
}

TEST_F(Bags, DoubleTapTakesWornItemOffOnce)
{
    Grid().UseSlotEvent(SwordCell);
    WaitForReplies();
    ASSERT_EQ(player.GetItemIndex(220), Sword);
    const Ref<Object> page = screen->Find("PanelEquipment");
    page->SetActive(true);
    const auto worn = page->Find("Slots")->Get<UISlotList>();
    const int32_t weapon = page->Find("Slots/Weapon")->Get<UISlot>()->GetSlotNumber();
    EXPECT_EQ(worn->GetSlot(weapon)->GetItemIndex(), Sword);
    worn->OverInItemEvent(weapon); // activates the tooltip, too
    EXPECT_TRUE(screen->Find(UITooltip::PathBelow("TooltipPanel") + "/Text")->Active());
    worn->OverOutItemEvent();

    std::string refusal;
    PopupEvents::Instance().EventErrorMessage.Add(*canvas, [&refusal](const std::string& text) { refusal = text; });
    constexpr int32_t Scroll = 25040;
    MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, PotionCell, Scroll, 1);
    worn->SelectItemSlotEvent(weapon);
    EXPECT_EQ(refusal, "Take the item off first.");
    for (int32_t cell = 0; cell < UIInventory::PageSize; ++cell)
        EXPECT_FALSE(Grid().GetSlot(cell)->Has(SlotSelected)) << cell;

    worn->UnselectItemSlotEvent(weapon); // both events of one double tap
    worn->UseSlotEvent(weapon);
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(220), 0u);
    EXPECT_EQ(player.GetItemCountById(Sword), 1u);
    for (int32_t cell = 0; cell < UIInventory::PageSize; ++cell)
        if (Grid().GetSlot(cell)->GetItemIndex() == Sword)
            EXPECT_TRUE(Grid().GetSlot(cell)->Has(SlotNew)) << "the item is marked in its new cell";
}

TEST_F(Bags, WornItemSwapsWithDroppedItem)
{
    constexpr int32_t Free = 24;
    for (const auto& [slot, cell, worn, other] : {std::tuple("PanelCostume/Slots/Body", 235, 41001u, 41002u),
                                                  {"PanelEquipment/Slots/Unique2", 224, 71001u, 71002u}})
    {
        connection->Put(ItemPos(cell), DevServer::MakeItem(worn, 1));
        connection->Put(ItemPos(Free), DevServer::MakeItem(other, 1));
        WaitForReplies();
        const Ref<Object> place = screen->Find(slot);
        place->Ancestor(2)->SetActive(true);
        MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, Free, int32_t(other), 1);
        place->InParents<UISlotList>()->SelectItemSlotEvent(place->Get<UISlot>()->GetSlotNumber());
        WaitForReplies();
        EXPECT_EQ(player.GetItemIndex(cell), other);
        EXPECT_EQ(player.GetItemIndex(Free), worn);
    }
}

TEST_F(Bags, NewItemsAreMarkedOnTheirPage)
{
    ItemEvents& events = ItemEvents::Instance();
    GameItemData potion;
    potion.Vnum = RedPotion;
    potion.Count = 1;
    player.SetItemData(ItemPos(100), potion);
    events.OnHighlightItem(INVENTORY, uint16_t(100));
    EXPECT_EQ(view->GetInventoryPage(), 2);
    EXPECT_TRUE(Grid().GetSlot(28)->Has(SlotNew));
    events.OnHighlightItem(INVENTORY, uint16_t(216));
    EXPECT_EQ(view->GetInventoryPage(), 2);
    Frames(1, 1); // the bag ignores taps just after it has turned the page
    Tap(screen->Find("Window/Bag/Pages/ButtonPage2"));
    EXPECT_EQ(view->GetInventoryPage(), 1);
    events.OnHighlightItem(INVENTORY, uint16_t(100));
    EXPECT_EQ(view->GetInventoryPage(), 1) << "the player's next tap would hit another item";
    Frames(60);
    MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, PotionCell, RedPotion, 50);
    events.OnHighlightItem(INVENTORY, uint16_t(100));
    EXPECT_EQ(view->GetInventoryPage(), 1) << "the dragged item would be dropped on another page";
    MouseController::Instance().DetachObject();
    events.OnHighlightItem(INVENTORY, uint16_t(100));
    EXPECT_EQ(view->GetInventoryPage(), 2);
    Choose(28);
    events.OnHighlightItem(INVENTORY, uint16_t(PotionCell));
    EXPECT_EQ(view->GetInventoryPage(), 2) << "the player still reads about the selected item";
    screen->SetActive(false);
    events.OnHighlightItem(INVENTORY, uint16_t(PotionCell));
    EXPECT_EQ(view->GetInventoryPage(), 0) << "the bag opens at the page of the new item";
    screen->SetActive(true);
    view->SetInventoryPage(2, true);

    GameItemData automatic; // an automatic potion, with 650 of 5000 used up
    automatic.Vnum = 72723;
    automatic.Count = 1;
    automatic.Sockets = {1, 650, 5000};
    player.SetItemData(ItemPos(101), automatic);
    view->RefreshBagSlotWindow();
    EXPECT_TRUE(Grid().GetSlot(29)->Has(SlotActive));
    EXPECT_THAT(Grid().GetSlot(29)->Host()->Find("Count")->Get<Label>()->Text(), testing::HasSubstr("%87"));
}

TEST_F(Bags, SplitStackGoesToFirstFreeCell)
{
    Choose(PotionCell);
    TakeEvents();
    Press("ButtonUnstack");
    EXPECT_EQ(TakeEvents(), "1-49");
    amount(0);
    amount(50);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u);
    amount(5);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(PotionCell), 45u);
    EXPECT_EQ(player.GetItemCountById(RedPotion), 50u);

    for (int32_t cell = 0; cell < UIInventory::PageCount * UIInventory::PageSize; ++cell)
        if (!player.GetItemIndex(cell)) UIInventory::AddItem(uint8_t(cell), RedPotion, 1);
    std::string refusal;
    PopupEvents::Instance().EventErrorMessage.Add(*canvas, [&refusal](const std::string& text) { refusal = text; });
    amount(5);
    EXPECT_EQ(refusal, "Your bag is full.");

    const auto canSplit = [this] { return screen->Find("Actions/ButtonUnstack")->ActiveInTree(); };
    connection->Put(ItemPos(PotionCell), DevServer::MakeItem(RedPotion, 2));
    WaitForReplies();
    Choose(PotionCell);
    EXPECT_TRUE(canSplit());
    game.SendItemUsePacket(PotionCell); // such as by the quick bar
    WaitForReplies();
    Frames(1, 0.01);
    EXPECT_FALSE(canSplit());
}

TEST_F(Bags, OnlyStrongerWeaponIsMarkedAsBetter)
{
    const auto put = [this](ItemPos place, uint32_t vnum) {
        player.SetItemData(place, {.Vnum = vnum, .Count = 1, .Sockets = {}, .Attr = {}});
    };
    constexpr uint32_t Lance = 8200; // also attacks faster
    for (const auto& [worn, sword, isBetter] :
         {std::tuple(53u, 52u, false), {53u, 54u, true}, {53u, 19u, false}, {Lance, 14u, false}, {14u, Lance, true}})
    {
        put(ItemPos(EQUIPMENT, 220), worn);
        put(ItemPos(SwordCell), sword);
        view->RefreshBagSlotWindow();
        EXPECT_EQ(Grid().GetSlot(SwordCell)->Has(SlotBetter), isBetter) << sword;
    }
}

TEST_F(Bags, OnlyConfirmedItemIsDropped)
{
    Choose(PotionCell);
    Press("ButtonDrop");
    game.SendItemMovePacket(PotionCell, 20, 50);
    WaitForReplies();
    answer();
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(RedPotion), 50u);
    Choose(SwordCell);
    Press("ButtonDrop");
    // a better sword of the same kind.
    player.SetItemData(ItemPos(SwordCell), {.Vnum = Sword, .Count = 1, .Sockets = {28030, 1, 0}, .Attr = {}});
    answer();
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(Sword), 1u);
    Choose(20);
    Press("ButtonDrop");
    answer();
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(RedPotion), 0u);
}

TEST_F(Bags, MouseMovesItemsInLogicWindows)
{
    screen->SetActive(false);
    const Ref<UIInventoryX> window = OpenScreen<UIInventoryX>(canvas);
    window->RefreshItemSlot();
    window->RefreshStatus();
    Frames(1, 0.01);
    const Ref<Object> slots = window->Host()->Find("Slots");
    const auto list = slots->Get<UILogicGridSlotList>();
    const auto at = [&](int32_t cell) {
        const auto corners = list->GetSlot(cell)->GetRectTransform().Corners();
        return (corners[0] + corners[2]) / 2.0f;
    };
    WindowManager& windows = WindowManager::Instance();
    list->PointerEnter({});
    windows.RunMouseMove(at(PotionCell));
    EXPECT_TRUE(UITooltip::Shared().GetPanel()->Active());
    windows.RunMouseLeftButtonDown(at(PotionCell));
    windows.RunMouseMove(at(20));
    EXPECT_FALSE(UITooltip::Shared().GetPanel()->Active());
    windows.RunMouseLeftButtonUp(at(20));
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(20), RedPotion);
    window->RefreshItemSlot();
    windows.RunMouseMove(at(20));
    EXPECT_TRUE(UITooltip::Shared().GetPanel()->Active());
    window->Host()->SetActive(false);
    EXPECT_FALSE(UITooltip::Shared().GetPanel()->Active());
    window->Host()->SetActive(true);
    window->UseItemSlot(SwordCell);
    WaitForReplies();
    window->RefreshItemSlot();
    EXPECT_EQ(window->Host()->Find("Equipment/Slots/Weapon")->Get<UILogicSlot>()->GetItemIndex(), Sword);
}

TEST_F(Bags, SecondFingerTurnsPageWhileDragging)
{
    Finger holds{.id = 1}, turns{.id = 2};
    holds.Down(Grid().GetSlot(PotionCell)->Host());
    Frames(20, 0.02);
    ASSERT_TRUE(MouseController::Instance().IsAttached());
    turns.Down(screen->Find("Window/Bag/Pages/ButtonPage2"));
    turns.Up();
    EXPECT_EQ(view->GetInventoryPage(), 1);
    holds.Move(MiddleOf(Grid().GetSlot(8)->Host()));
    holds.Up();
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(UIInventory::PageSize + 8), RedPotion);
}

TEST_F(Bags, SelectingItemPlaysSound)
{
    Ears ears;
    const auto heard = [&] {
        return ears.Count("sounds/choose.ogg") + ears.Count("sounds/choose2.ogg") + ears.Count("sounds/choose3.ogg");
    };
    Tap(Grid().GetSlot(20)->Host());
    EXPECT_EQ(heard(), 0) << "the cell is empty";
    Tap(Grid().GetSlot(SwordCell)->Host());
    EXPECT_EQ(heard(), 1);
}

TEST_F(Bags, TestItemsFillBag)
{
    Start(*view, view->CreateTestItems());
    Frames(5, 0.3);
    const std::pair<int32_t, uint32_t> items[] = {{0, 299},    {2, 5015},   {3, 1349},   {16, 11299},
                                                  {17, 12404}, {20, 27002}, {24, 20258}, {35, 71084}};
    for (const auto& [cell, item] : items)
        EXPECT_EQ(Grid().GetSlot(cell)->GetItemIndex(), item);
}
