#include "ItemScreenTest.h"
#include "model/GameSafeBox.h"
#include "screens/items/PopupSafeBox.h"
#include "testing/Fingers.h"
#include "ui/popup/PopupMain.h"
#include "ui/slots/MouseController.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001;
constexpr int32_t PotionCell = 0;

const MainMenu Both{
    EnumMainMenu::SafeBox,
    {"SAFE_TITLE"},
    "Both",
    {{EnumMenu::SafeBox, EnumSubMenu::SafeBox, {"SAFE_TITLE"}, {"UserInterface/GUI/PopupSafeBox/SafeBox"}},
     {EnumMenu::Mall, EnumSubMenu::Mall, {"MALL_TITLE"}, {"UserInterface/GUI/PopupSafeBox/SafeBoxMall"}, false, 2}}};

// The window with the storages of a player on the server.
struct Storages : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        shell = OpenScreen<PopupMain>(canvas);
        game.SendChatPacket("/safebox_password 000000", CHAT_TYPE_TALKING);
        WaitForReplies();
    }

    Ref<Object> Window(const char* path)
    {
        Ref<Object> found;
        FramesUntil([&] { return bool(found = shell->Host()->Find(std::string("Layers/Content/") + path)); });
        EXPECT_TRUE(found) << path;
        return found;
    }
    Ref<Object> Part(const char* path) const { return shell->Host()->Find(std::string("Layers/") + path); }

    Ref<PopupMain> shell;
};
}

TEST_F(Storages, ItemsGoInAndOut)
{
    shell->DisplayMenu(*GameMenus::GetMainMenu(EnumMainMenu::SafeBox), EnumSubMenu::Default);
    const Ref<Object> window = Window("SubMenu1/SafeBox");
    EXPECT_FALSE(Part("ToggleList")->Active());
    EXPECT_TRUE(window->Find("OtherInventory/Pages/ButtonPage3")->Active());
    EXPECT_FALSE(window->Find("OtherInventory/Pages/ButtonPage4")->Active());
    UIGridSlotList& grid = *window->Find("OtherInventory/Slots")->Get<UIGridSlotList>();
    const auto stored = [](uint8_t cell) { return GameSafeBox::Instance().GetSlotItemId(cell).value_or(0); };

    UIInventory& bag = *window->Find("Bag")->Get<UIInventory>();
    window->Find("OtherInventory/Pages/ButtonPage2")->Get<Button>()->Click();
    bag.UseSlotEvent(PotionCell);
    WaitForReplies();
    EXPECT_EQ(stored(0), RedPotion);
    EXPECT_EQ(grid.GetSlot(0)->GetItemIndex(), RedPotion) << "the safebox turns to the page of the item";
    bag.SetInventoryPage(2, true);
    grid.UnselectItemSlotEvent(0); // both events of one double tap
    grid.UseSlotEvent(0);
    WaitForReplies();
    EXPECT_EQ(stored(0), 0u);
    EXPECT_EQ(bag.GetInventoryPage(), 0);
    EXPECT_EQ(player.GetItemCountById(RedPotion), 50u);

    MouseController& mouse = MouseController::Instance();
    window->Find("OtherInventory/Pages/ButtonPage2")->Get<Button>()->Click();
    mouse.AttachObject(SLOT_TYPE_SKILL, 1, 1, 0);
    grid.SelectEmptySlotEvent(4);
    EXPECT_TRUE(mouse.IsAttached());
    mouse.AttachObject(SLOT_TYPE_INVENTORY, PotionCell, RedPotion, 50);
    grid.SelectEmptySlotEvent(4);
    EXPECT_FALSE(mouse.IsAttached());
    WaitForReplies();
    EXPECT_EQ(stored(40), RedPotion);
    EXPECT_EQ(grid.GetSlot(4)->GetItemIndex(), RedPotion);
    grid.UseSlotEvent(-1); // outside the cells
    WaitForReplies();
    EXPECT_EQ(stored(40), RedPotion);

    constexpr uint32_t BluePotion = 27004;
    connection->Put({SAFEBOX, 41}, DevServer::MakeItem(BluePotion, 1));
    WaitForReplies();
    mouse.AttachObject(SLOT_TYPE_SAFEBOX, 41, BluePotion, 1);
    grid.SelectItemSlotEvent(4); // they swap places
    EXPECT_FALSE(mouse.IsAttached());
    WaitForReplies();
    EXPECT_EQ(stored(40), BluePotion);
    EXPECT_EQ(stored(41), RedPotion);

    shell->OnClickClosePopup();
    Frames(1, 0.01);
    WaitForReplies();
    game.SendSafeboxCheckoutPacket(PotionCell, 40); // refused: the server knows that the safebox is closed
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(RedPotion), 0u);
}

// The second request must not ask for the cell of the first, even on a slow connection.
TEST_F(Storages, TwoItemsGoInAndOutAtOnce)
{
    constexpr uint32_t BluePotion = 27004;
    shell->DisplayMenu(*GameMenus::GetMainMenu(EnumMainMenu::SafeBox), EnumSubMenu::Default);
    const Ref<Object> window = Window("SubMenu1/SafeBox");
    for (const uint32_t potion : {RedPotion, BluePotion})
        window->Find("Bag")->Get<UIInventory>()->UseSlotEvent(player.GetItemById(potion).first);
    WaitForReplies();
    EXPECT_EQ(GameSafeBox::Instance().GetSlotItemId(0), RedPotion);
    EXPECT_EQ(GameSafeBox::Instance().GetSlotItemId(1), BluePotion);
    for (const int32_t cell : {0, 1})
        window->Find("OtherInventory/Slots")->Get<UIGridSlotList>()->UseSlotEvent(cell);
    WaitForReplies();
    EXPECT_TRUE(player.IsAnyItemById(RedPotion) && player.IsAnyItemById(BluePotion));
}

TEST_F(Storages, MallItemMergesWithEqualStack)
{
    game.SendChatPacket("/mall_password 000000", CHAT_TYPE_TALKING);
    WaitForReplies();
    connection->Put({MALL, 0}, DevServer::MakeItem(RedPotion, 5));
    shell->DisplayMenu(*GameMenus::GetMainMenu(EnumMainMenu::Mall), EnumSubMenu::Default);
    const Ref<Object> window = Window("SubMenu1/SafeBoxMall");
    MouseController::Instance().AttachObject(SLOT_TYPE_MALL, 0, RedPotion, 0);
    window->Find("Bag")->Get<UIInventory>()->GetGridSlot()->SelectItemSlotEvent(PotionCell);
    EXPECT_FALSE(MouseController::Instance().IsAttached());
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(PotionCell), 55u);
}

TEST_F(Storages, TallItemIsPutWhereMarked)
{
    constexpr uint32_t Scroll = 25040, TwoHanded = 3010;
    connection->Put(ItemPos(PotionCell), DevServer::MakeItem(Scroll, 1));
    connection->Put({SAFEBOX, 0}, DevServer::MakeItem(TwoHanded, 1));
    WaitForReplies();
    shell->DisplayMenu(*GameMenus::GetMainMenu(EnumMainMenu::SafeBox), EnumSubMenu::Default);
    const Ref<Object> window = Window("SubMenu1/SafeBox");
    UISlotList &bag = *window->Find("Bag")->Get<UIInventory>()->GetGridSlot(),
               &stored = *window->Find("OtherInventory/Slots")->Get<UISlotList>();
    Frames(5);
    Finger finger;
    finger.Down(bag.GetSlot(PotionCell)->Host()); // to see what the scroll can be used on
    Frames(3);
    finger.Up();
    Frames(5);
    finger.Down(stored.GetSlot(0)->Host());
    Frames(3);
    finger.Move(MiddleOf(bag.GetSlot(22)->Host()));
    finger.Up();
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(16), TwoHanded) << "the finger holds the item by its middle";
}

TEST_F(Storages, PagesTurnBelowDraggedItem)
{
    constexpr uint32_t BluePotion = 27004;
    connection->Put({SAFEBOX, 0}, DevServer::MakeItem(BluePotion, 1));
    WaitForReplies();
    shell->DisplayMenu(*GameMenus::GetMainMenu(EnumMainMenu::SafeBox), EnumSubMenu::Default);
    const Ref<Object> window = Window("SubMenu1/SafeBox");
    UISlotList &bag = *window->Find("Bag")->Get<UIInventory>()->GetGridSlot(),
               &stored = *window->Find("OtherInventory/Slots")->Get<UISlotList>();
    Frames(5);
    const auto lay = [&](const Ref<UISlot>& from, const char* button, const Ref<UISlot>& to) {
        Finger finger;
        finger.Down(from->Host());
        Frames(3);
        finger.Move(MiddleOf(window->Find(button)));
        Frames(4);
        finger.Move(MiddleOf(to->Host()));
        finger.Up();
        WaitForReplies();
    };
    lay(stored.GetSlot(0), "OtherInventory/Pages/ButtonPage3", stored.GetSlot(2));
    EXPECT_EQ(GameSafeBox::Instance().GetSlotItemId(2 * UIInventory::PageSize + 2), BluePotion);
    lay(stored.GetSlot(2), "Bag/Pages/ButtonPage2", bag.GetSlot(8));
    EXPECT_EQ(player.GetItemIndex(UIInventory::PageSize + 8), BluePotion);
}

TEST_F(Storages, ReturnedPotionsRegainQuickSlot)
{
    connection->Put({SAFEBOX, 0}, DevServer::MakeItem(RedPotion, 1));
    game.SendQuickSlotAddPacket(3, SLOT_TYPE_INVENTORY, PotionCell);
    GameRequests::Instance().SendSafeboxCheckInPacket(INVENTORY, PotionCell, 0); // the stacks merge
    WaitForReplies();
    EXPECT_EQ(player.GetGlobalQuickSlotData(3), QuickSlot());
    GameRequests::Instance().SendSafeboxCheckoutPacket(INVENTORY, 20, 0);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(20), 51u);
    EXPECT_EQ(player.GetGlobalQuickSlotData(3), (QuickSlot{SLOT_TYPE_INVENTORY, 20}));
}

TEST_F(Storages, TabsKeepTheirWindows)
{
    shell->DisplayMenu(Both, EnumSubMenu::Mall);
    shell->SubMenuClear(); // while the tab loads
    shell->DisplayMenu(Both, EnumSubMenu::Default);
    const Ref<Object> first = Window("SubMenu1/SafeBox");
    EXPECT_EQ(Part("Content/SubMenu2")->ChildCount(), 0u);
    EXPECT_TRUE(Part("ToggleList")->Active());
    EXPECT_FALSE(Part("ToggleList/Toggle2")->Active());

    shell->AddMenuButton("Open", "", EnumPopupMenuButtonType::Highlight, {});
    EXPECT_EQ(Part("Header/Menu")->ChildCount(), 1u);
    Part("ToggleList/Toggle1")->Get<Toggle>()->Set(true);
    EXPECT_EQ(Part("Header/Menu")->ChildCount(), 0u);
    EXPECT_EQ(shell->GetCurrentSubMenu()->SubMenuId, EnumSubMenu::Mall);
    Part("ToggleList/Toggle0")->Get<Toggle>()->PointerClick({}); // while the other tab loads
    Window("SubMenu2/SafeBoxMall");
    EXPECT_EQ(Part("Content/SubMenu1/SafeBox"), first);
    EXPECT_TRUE(first->ActiveInTree());
    EXPECT_FALSE(Part("Content/SubMenu2")->Active());
    shell->SubMenuClear();
    EXPECT_FALSE(first);
}

TEST_F(Storages, FittingItemCanBeWorn)
{
    shell->DisplayMenu(*GameMenus::GetMainMenu(EnumMainMenu::Equipment), EnumSubMenu::Default);
    const Ref<Object> window = Window("SubMenu1/Equipment");
    const auto worn = window->Find("Slots")->Get<UISlotList>();
    const auto wear = window->Find("ButtonEquip")->Get<Button>(),
               takeOff = window->Find("ButtonUnequip")->Get<Button>();
    EXPECT_FALSE(window->Find("List")->Active());
    const int32_t weapon = window->Find("Slots/Weapon")->Get<UISlot>()->GetSlotNumber();
    worn->SelectEmptySlotEvent(weapon);
    const auto list = window->Find("List/Bag")->Get<UIInventory>();
    const auto item = uint32_t(list->GetGridSlot()->GetSlot(0)->GetItemIndex());
    ASSERT_NE(item, 0u);
    EXPECT_FALSE(wear->Interactable || takeOff->Interactable);
    list->SelectItemSlotEvent(0, 0);
    wear->Click();
    WaitForReplies();
    Frames(1, 0.01);
    EXPECT_EQ(player.GetItemIndex(220), item);
    EXPECT_FALSE(wear->Interactable); // the item isn't in the list any more
    EXPECT_TRUE(takeOff->Interactable);
    EXPECT_TRUE(worn->GetSlot(weapon)->Has(SlotSelected));
    takeOff->Click();
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(220), 0u);

    constexpr uint32_t Ring = 71001, Book = 71002, Token = 71114;
    for (const auto& [cell, thing] : {std::pair(Equipment_Unique1, Ring), {Equipment_Unique2, Book}, {30, Token}})
        connection->Put(ItemPos(cell), DevServer::MakeItem(thing, 1));
    WaitForReplies();
    worn->SelectItemSlotEvent(window->Find("Slots/Unique2")->Get<UISlot>()->GetSlotNumber());
    list->SelectItemSlotEvent(0, 0);
    wear->Click();
    WaitForReplies();
    EXPECT_EQ(std::pair(player.GetItemIndex(Equipment_Unique1), player.GetItemIndex(Equipment_Unique2)),
              std::pair(Ring, Token))
        << "the second cell changes";
    takeOff->Click();
    WaitForReplies();
    worn->SelectItemSlotEvent(window->Find("Slots/Unique1")->Get<UISlot>()->GetSlotNumber());
    list->SelectItemSlotEvent(0, 0);
    wear->Click();
    WaitForReplies();
    EXPECT_NE(player.GetItemIndex(Equipment_Unique1), Ring)
        << "the item must go into the selected cell, even if the other one is free";
}
