#include "ItemScreenTest.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/PopupEvents.h"
#include "net/packets/CGPlay.h"
#include "screens/items/PanelInventory.h"
#include "screens/items/PopupSelectRuvekStone.h"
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
// The bag at the start of a test: 50 potions, a sword and an empty cell, among others.
constexpr int32_t PotionCell = 0, SwordCell = 2, FreeCell = 20;

// The window of the bag, for a player on the server.
struct Bags : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        window = OpenScreen<PanelInventory>(canvas)->Host();
        window->SetActive(true);
        bag = window->Find("Window/Bag")->Get<UIInventory>();
        Frames(2, 0.01);
        PopupEvents::Instance().EventShowDialog.Add(
            *canvas, [this](const std::string&, const ClickAction& ok, const ClickAction&) { confirm = ok; });
        ExchangeEvents::Instance().EventDialogMoneyOpen.Add(
            *canvas, [this](const auto& ok, const ClickAction&, uint64_t current, int64_t max) {
                RecordEvent(fmt::format("count {} of {}", current, max));
                enterCount = ok;
            });
        PopupEvents::Instance().EventErrorMessage.Add(*canvas, [this](const std::string& text) { lastError = text; });
    }

    UIGridSlotList& Slots() const { return *bag->GetGridSlot(); }
    void Drag(int32_t itemCell, uint32_t itemId, int32_t count) const
    {
        MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, itemCell, int32_t(itemId), count);
    }
    void DragAndDrop(int32_t from, int32_t to, int32_t count)
    {
        Drag(from, player.GetItemIndex(from), count);
        player.GetItemIndex(to) ? Slots().SelectItemSlotEvent(to) : Slots().SelectEmptySlotEvent(to);
        EXPECT_FALSE(MouseController::Instance().IsAttached()) << "a drop should end the drag";
        WaitForReplies();
    }
    void SelectItem(int32_t cell) const { Slots().OverInItemEvent(cell); }
    void ClickButton(const char* button) const
    {
        window->Find(std::string("Actions/") + button)->Get<Button>()->Click();
    }

    Ref<Object> window;
    Ref<UIInventory> bag;
    std::function<void()> confirm;            // the OK button of the last question
    std::function<void(uint64_t)> enterCount; // the OK button of the last dialog for a count
    std::string lastError;
};
}

TEST_F(Bags, DropsSendRequests)
{
    DragAndDrop(PotionCell, PotionCell, 50);
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u);
    DragAndDrop(PotionCell, FreeCell, 3);
    EXPECT_EQ(player.GetItemCount(PotionCell), 47u);
    EXPECT_EQ(player.GetItemCount(FreeCell), 3u);
    EXPECT_EQ(Slots().GetSlot(FreeCell)->GetItemIndex(), RedPotion);
    DragAndDrop(FreeCell, PotionCell, 3);
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u) << "equal stacks should merge";
    EXPECT_FALSE(Slots().GetSlot(FreeCell)->IsItem());

    constexpr int32_t OutsideSlots = -1;
    Slots().UseSlotEvent(OutsideSlots);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u);
}

TEST_F(Bags, DoubleTapTakesWornItemOffOnce)
{
    Slots().UseSlotEvent(SwordCell);
    WaitForReplies();
    ASSERT_EQ(player.GetItemIndex(Equipment_Weapon), Sword);
    const Ref<Object> page = window->Find("PanelEquipment");
    page->SetActive(true);
    const auto wornItems = page->Find("Slots")->Get<UISlotList>();
    const int32_t weaponSlot = page->Find("Slots/Weapon")->Get<UISlot>()->GetSlotNumber();
    EXPECT_EQ(wornItems->GetSlot(weaponSlot)->GetItemIndex(), Sword);
    wornItems->OverInItemEvent(weaponSlot);
    EXPECT_TRUE(window->Find(UITooltip::PathBelow("TooltipPanel") + "/Text")->Active())
        << "the tooltip of the sword should be shown";
    wornItems->OverOutItemEvent();

    constexpr uint32_t RefineScroll = 25040;
    Drag(PotionCell, RefineScroll, 1);
    wornItems->SelectItemSlotEvent(weaponSlot);
    EXPECT_EQ(lastError, "Take the item off first.");
    // The cell number of the worn item must not select a cell of the bag.
    for (int32_t cell = 0; cell < UIInventory::PageSize; ++cell)
        EXPECT_FALSE(Slots().GetSlot(cell)->Has(SlotSelected)) << cell;

    // Both events of one double tap.
    wornItems->UnselectItemSlotEvent(weaponSlot);
    wornItems->UseSlotEvent(weaponSlot);
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(Equipment_Weapon), 0u);
    EXPECT_EQ(player.GetItemCountById(Sword), 1u);
    for (int32_t cell = 0; cell < UIInventory::PageSize; ++cell)
        if (Slots().GetSlot(cell)->GetItemIndex() == Sword)
            EXPECT_TRUE(Slots().GetSlot(cell)->Has(SlotNew)) << "the item should be marked in its new cell";
}

TEST_F(Bags, WornItemSwapsWithDroppedItem)
{
    constexpr int32_t BagCell = 24;
    struct Row
    {
        const char* slot;
        int32_t wornCell;
        uint32_t wornItem, droppedItem;
    };
    for (const Row& row : {Row{"PanelCostume/Slots/Body", Costume_Slot_Body, 41001, 41002},
                           Row{"PanelEquipment/Slots/Unique2", Equipment_Unique2, 71001, 71002}})
    {
        PutItem(ItemPos(row.wornCell), row.wornItem);
        PutItem(ItemPos(BagCell), row.droppedItem);
        const Ref<Object> slot = window->Find(row.slot);
        const Ref<Object> page = slot->Ancestor(2);
        page->SetActive(true);
        Drag(BagCell, row.droppedItem, 1);
        slot->FindInParents<UISlotList>()->SelectItemSlotEvent(slot->Get<UISlot>()->GetSlotNumber());
        WaitForReplies();
        EXPECT_EQ(player.GetItemIndex(row.wornCell), row.droppedItem);
        EXPECT_EQ(player.GetItemIndex(BagCell), row.wornItem);
    }
}

TEST_F(Bags, NewItemsAreMarkedOnTheirPage)
{
    // The new item is on the third page, which has the index 2.
    constexpr int32_t NewItemPage = 2, NewItemSlot = 28,
                      NewItemCell = NewItemPage * UIInventory::PageSize + NewItemSlot;
    const auto receive = [](int32_t cell) { ItemEvents::Instance().OnHighlightItem(INVENTORY, uint16_t(cell)); };
    player.SetItemData(ItemPos(NewItemCell), {.Vnum = RedPotion, .Count = 1, .Sockets = {}, .Attr = {}});
    receive(NewItemCell);
    EXPECT_EQ(bag->GetInventoryPage(), NewItemPage);
    EXPECT_TRUE(Slots().GetSlot(NewItemSlot)->Has(SlotNew));
    receive(Equipment_Body);
    EXPECT_EQ(bag->GetInventoryPage(), NewItemPage) << "a worn item is on no page";

    Frames(1, 1); // the bag ignores taps just after it has turned the page
    Tap(window->Find("Window/Bag/Pages/ButtonPage2"));
    EXPECT_EQ(bag->GetInventoryPage(), 1);
    receive(NewItemCell);
    EXPECT_EQ(bag->GetInventoryPage(), 1) << "the player's next tap would hit another item";
    RunFor(6); // the player counts as busy for 5 s after a touch
    Drag(PotionCell, RedPotion, 50);
    receive(NewItemCell);
    EXPECT_EQ(bag->GetInventoryPage(), 1) << "the dragged item would be dropped on another page";
    MouseController::Instance().DetachObject();
    receive(NewItemCell);
    EXPECT_EQ(bag->GetInventoryPage(), NewItemPage);

    SelectItem(NewItemSlot);
    receive(PotionCell);
    EXPECT_EQ(bag->GetInventoryPage(), NewItemPage) << "the player still reads about the selected item";
    window->SetActive(false);
    receive(PotionCell);
    EXPECT_EQ(bag->GetInventoryPage(), 0) << "the bag should open at the page of the new item";
}

TEST_F(Bags, AutomaticPotionShowsWhatIsLeft)
{
    constexpr uint32_t AutomaticPotion = 72723, IsActive = 1, Used = 650, Capacity = 5000;
    player.SetItemData(ItemPos(FreeCell),
                       {.Vnum = AutomaticPotion, .Count = 1, .Sockets = {IsActive, Used, Capacity}, .Attr = {}});
    bag->RefreshBagSlotWindow();
    EXPECT_TRUE(Slots().GetSlot(FreeCell)->Has(SlotActive));
    // 87 % of the potion is left. The game puts the sign first.
    EXPECT_THAT(Slots().GetSlot(FreeCell)->Host()->Find("Count")->Get<Label>()->Text(), testing::HasSubstr("%87"));
}

TEST_F(Bags, SplitStackGoesToFirstFreeCell)
{
    SelectItem(PotionCell);
    TakeEvents();
    ClickButton("ButtonUnstack");
    EXPECT_EQ(TakeEvents(), "count 1 of 49");
    enterCount(0);
    enterCount(50);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u) << "neither none nor all pieces can be split off";
    enterCount(5);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(PotionCell), 45u);
    EXPECT_EQ(player.GetItemCountById(RedPotion), 50u);

    for (int32_t cell = 0; cell < UIInventory::PageCount * UIInventory::PageSize; ++cell)
        if (!player.GetItemIndex(cell)) UIInventory::AddItem(uint8_t(cell), RedPotion, 1);
    enterCount(5);
    EXPECT_EQ(lastError, "Your bag is full.");
}

TEST_F(Bags, SingleItemCantBeSplit)
{
    const auto canSplit = [this] { return window->Find("Actions/ButtonUnstack")->ActiveInTree(); };
    PutItem(ItemPos(PotionCell), RedPotion, 2);
    SelectItem(PotionCell);
    EXPECT_TRUE(canSplit());
    game.SendItemUsePacket(PotionCell); // such as by the quick bar
    WaitForReplies();
    Frames(1, 0.01);
    EXPECT_FALSE(canSplit());
}

TEST_F(Bags, OnlyStrongerWeaponIsMarkedAsBetter)
{
    // The last digit of an ID is the refine grade.
    constexpr uint32_t Blade2 = 52, Blade3 = 53, Blade4 = 54, WeakSword9 = 19, FastLance = 8200;
    struct Row
    {
        uint32_t worn, inBag;
        bool isBetter;
    };
    for (const Row& row : {Row{Blade3, Blade2, false}, Row{Blade3, Blade4, true}, Row{Blade3, WeakSword9, false},
                           Row{FastLance, Sword, false}, Row{Sword, FastLance, true}})
    {
        player.SetItemData({EQUIPMENT, Equipment_Weapon}, {.Vnum = row.worn, .Count = 1, .Sockets = {}, .Attr = {}});
        player.SetItemData(ItemPos(SwordCell), {.Vnum = row.inBag, .Count = 1, .Sockets = {}, .Attr = {}});
        bag->RefreshBagSlotWindow();
        EXPECT_EQ(Slots().GetSlot(SwordCell)->Has(SlotBetter), row.isBetter) << row.inBag;
    }
}

TEST_F(Bags, OnlyConfirmedItemIsDropped)
{
    SelectItem(PotionCell);
    ClickButton("ButtonDrop");
    game.SendItemMovePacket(PotionCell, FreeCell, 50);
    WaitForReplies();
    confirm();
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(RedPotion), 50u) << "the potions have moved since the question";

    SelectItem(SwordCell);
    ClickButton("ButtonDrop");
    constexpr uint32_t Stone = 28030;
    player.SetItemData(ItemPos(SwordCell), {.Vnum = Sword, .Count = 1, .Sockets = {Stone, 1, 0}, .Attr = {}});
    confirm();
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(Sword), 1u) << "a better sword of the same kind is there now";

    SelectItem(FreeCell);
    ClickButton("ButtonDrop");
    confirm();
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(RedPotion), 0u);
}

// The window moves a stone out of cell 0 before it names its cell to the server.
TEST_F(Bags, QuestGetsStoneFromFirstCell)
{
    constexpr uint32_t Stone = 28030;
    PutItem(ItemPos(0), Stone);
    Record<PacketCGScriptSelectItem>();
    const auto popup = OpenScreen<PopupSelectRuvekStone>(canvas);
    popup->Host()->SetActive(true);
    Part(*popup, "Window/Bag")->Get<UIInventory>()->GetGridSlot()->SelectItemSlotEvent(0);
    hero.AnswerCanAct = false;
    Press(*popup, "Window/ButtonSelect");
    EXPECT_TRUE(popup->Host()->Active()) << "a stunned player can't move the stone yet";
    hero.AnswerCanAct = true;
    Press(*popup, "Window/ButtonSelect");
    uint32_t cell = 0;
    for (const auto& request : TakePackets())
        if (request->OpCode == PacketCGScriptSelectItem::Header) cell = request->As<PacketCGScriptSelectItem>()._pos;
    ASSERT_NE(cell, 0u) << "0 means that the player gives no stone";
    const GameItemData* item = connection->inventory.ItemAt(ItemPos(int32_t(cell)));
    EXPECT_EQ(item ? item->Vnum : 0, Stone);
}

TEST_F(Bags, MouseMovesItemsInLogicWindows)
{
    window->SetActive(false);
    const Ref<UIInventoryX> mouseBag = OpenScreen<UIInventoryX>(canvas);
    mouseBag->RefreshItemSlot();
    mouseBag->RefreshStatus();
    Frames(1, 0.01);
    const auto slots = mouseBag->Host()->Find("Slots")->Get<UILogicGridSlotList>();
    const auto middleOf = [&](int32_t cell) {
        const auto corners = slots->GetSlot(cell)->GetRectTransform().Corners();
        return (corners[0] + corners[2]) / 2.0f;
    };
    const auto isTooltipShown = [] { return UITooltip::Shared().GetPanel()->Active(); };
    WindowManager& mouse = WindowManager::Instance();
    slots->PointerEnter({});
    mouse.RunMouseMove(middleOf(PotionCell));
    EXPECT_TRUE(isTooltipShown());
    mouse.RunMouseLeftButtonDown(middleOf(PotionCell));
    mouse.RunMouseMove(middleOf(FreeCell));
    EXPECT_FALSE(isTooltipShown());
    mouse.RunMouseLeftButtonUp(middleOf(FreeCell));
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(FreeCell), RedPotion);

    mouseBag->RefreshItemSlot();
    mouse.RunMouseMove(middleOf(FreeCell));
    EXPECT_TRUE(isTooltipShown());
    mouseBag->Host()->SetActive(false);
    EXPECT_FALSE(isTooltipShown()) << "the tooltip should close with the window";

    mouseBag->Host()->SetActive(true);
    mouseBag->UseItemSlot(SwordCell);
    WaitForReplies();
    mouseBag->RefreshItemSlot();
    EXPECT_EQ(mouseBag->Host()->Find("Equipment/Slots/Weapon")->Get<UILogicSlot>()->GetItemIndex(), Sword);
}

TEST_F(Bags, SecondFingerTurnsPageWhileDragging)
{
    constexpr int32_t TargetSlot = 8;
    Finger draggingFinger{.id = 1}, otherFinger{.id = 2};
    draggingFinger.Down(Slots().GetSlot(PotionCell)->Host());
    Frames(20, 0.02);
    ASSERT_TRUE(MouseController::Instance().IsAttached()) << "holding an item should pick it up";
    otherFinger.Down(window->Find("Window/Bag/Pages/ButtonPage2"));
    otherFinger.Up();
    EXPECT_EQ(bag->GetInventoryPage(), 1);
    draggingFinger.Move(CentreOf(Slots().GetSlot(TargetSlot)->Host()));
    draggingFinger.Up();
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(UIInventory::PageSize + TargetSlot), RedPotion);
}

TEST_F(Bags, SelectingItemPlaysSound)
{
    VoiceRecorder voices;
    const auto countSounds = [&] {
        return voices.Count("sounds/choose.ogg") + voices.Count("sounds/choose2.ogg") +
               voices.Count("sounds/choose3.ogg");
    };
    Tap(Slots().GetSlot(FreeCell)->Host());
    EXPECT_EQ(countSounds(), 0);
    Tap(Slots().GetSlot(SwordCell)->Host());
    EXPECT_EQ(countSounds(), 1);
}

TEST_F(Bags, TestItemsFillBag)
{
    Start(*bag, bag->CreateTestItems());
    Frames(5, 0.3);
    struct Row
    {
        int32_t cell;
        uint32_t itemId;
    };
    // Some of the items in UIInventory::CreateTestItems().
    constexpr Row rows[] = {{0, 299},    {2, 5015},   {3, 1349},   {16, 11299},
                            {17, 12404}, {20, 27002}, {24, 20258}, {35, 71084}};
    for (const Row& row : rows)
        EXPECT_EQ(Slots().GetSlot(row.cell)->GetItemIndex(), row.itemId);
}
