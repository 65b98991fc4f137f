#include "CraftTest.h"
#include "model/events/ItemEvents.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Hide = 90021, Book = 50300, Cloak = 41001, OtherCloak = 41002, Plume = 45001, Mirror = 70065;
constexpr ItemAttributes StrengthBonus{{{APPLY_STR, 5}}};

struct Collections : RecordedCraftTest
{
    void SetUp() override
    {
        RecordedCraftTest::SetUp();
        EmptyBag();
    }
    void OpenBook()
    {
        const auto bookTemplate =
            Assets::LoadNow<Platform::Template>("UserInterface/GUI/PopupCollection/Collection.xml");
        book = Instantiate(bookTemplate, canvas)->Get<PopupCollection>();
        Frames(2, 0.01);
    }
    static const CollectionItemData& GetItem(int32_t id)
    {
        return *GameCollection::Instance().GetCollectionItemById(id);
    }
    std::string GetPageText() const { return Text(*book, "Pages/TextPage"); }
    bool IsOpen(const char* dialog) const { return Part(*book, dialog)->Active(); }
    Ref<Button> FindAddButton(int32_t collectionId) const // null while the collection isn't on the page
    {
        const std::string title =
            TR::LocalizeGame(GameCollection::Instance().GetCollectionById(collectionId)->CollectionName);
        Ref<Button> found;
        Part(*book, "List")->Get<ListViewCollection>()->ForEachVisibleRow([&](ListRow<CollectionRow>& row) {
            if (Text(row, "Texts/Title") == title) found = ButtonAt(row, "Incomplete/ButtonAdd");
        });
        return found;
    }
    Ref<PopupCollection> book;
};
}

TEST_F(Collections, BookHasPagesAndFilters)
{
    Put(100, Hide);
    OpenBook();
    EXPECT_EQ(GetPageText(), "1 / 2"); // eight collections
    Press(*book, "Pages/ButtonNext");
    EXPECT_EQ(GetPageText(), "2 / 2");
    EXPECT_FALSE(ButtonAt(*book, "Pages/ButtonNext")->Interactable);
    Part(*book, "Filters/Completed")->Get<Toggle>()->Set(true);
    EXPECT_EQ(GetPageText(), "1 / 1");
    EXPECT_FALSE(ButtonAt(*book, "Pages/ButtonPrev")->Interactable);
    EXPECT_THROW(book->OnFilterToggleChanged(EnumFilterType(7)), std::out_of_range);
}

TEST_F(Collections, OnlyUnchangedStackIsHandedIn)
{
    Put(100, Hide);
    OpenBook();
    PopupCollection::SetSelectedCollectionItem(&GetItem(1));
    Press(*book, "Pages/ButtonNext");
    Press(*book, "Pages/ButtonPrev"); // redraws the row
    ASSERT_TRUE(FindAddButton(1));
    FindAddButton(1)->Click();
    ASSERT_TRUE(IsOpen("Dialogs/Add"));
    Press(*book, "Dialogs/Add/Background/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "collect 1 100;");
    FindAddButton(1)->Click();
    Put(100, Cloak); // the cell holds another item now
    Press(*book, "Dialogs/Add/Background/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "");
    Put(100, Hide);
    GameCollection::Instance().OnAdded(1, 1);
    PopupCollection::SetSelectedCollectionItem(&GetItem(1));
    EXPECT_FALSE(FindAddButton(1)->Interactable) << "the item is in the book already";
}

TEST_F(Collections, PlayerChoosesFromSeveralStacks)
{
    for (int32_t cell = 40; cell < 80; ++cell)
        Put(cell, Book, 1, 31);
    Put(90, Book, 1, 1);
    OpenBook();
    book->OnAddCollectionItemClicked(GetItem(19)); // asks for socket 1
    EXPECT_TRUE(IsOpen("Dialogs/Add"));
    book->OnAddCollectionItemClicked(GetItem(20)); // asks for socket 31
    ASSERT_TRUE(IsOpen("Dialogs/SelectItem"));
    const auto bag = Part(*book, "Dialogs/SelectItem/BackgroundSelectedItem/Bag")->Get<UIInventory>();
    bag->SetInventoryPage(1, false);
    bag->GetGridSlot()->SelectItemSlotEvent(2);
    Press(*book, "Dialogs/SelectItem/BackgroundSelectedItem/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "collect 6 78;"); // the third stack of the second page: each page has 36
}

TEST_F(Collections, CompleteCollectionGivesBonuses)
{
    OpenBook();
    const auto getBonuses = [&] { return Part(*book, "Bonuses/List")->Get<StringList>()->DataSource()->Items(); };
    EXPECT_EQ(getBonuses().at(0), "No bonuses yet. Complete a collection!");
    GameCollection::Instance().OnCompleted(1);
    EXPECT_TRUE(IsOpen("Dialogs/InfoDialog"));
    const auto& bonus = GameCollection::Instance().GetCollectionById(1)->ListApply.at(0);
    EXPECT_EQ(getBonuses().at(0), UITooltip::GetAffectString(bonus.ApplyType, bonus.ApplyValue));
    EXPECT_EQ(Part(*book, "Bonuses/Progress")->Get<ProgressBar>()->Value(), 1);
    Part(*book, "Filters/Completed")->Get<Toggle>()->Set(true);
    Frames(1, 0.01);
    EXPECT_TRUE(FindAddButton(1)) << "the collection is listed as complete at once";
}

TEST_F(Collections, CostumeBonusesMoveToSameKind)
{
    Put(10, Cloak, 1, 0, StrengthBonus);
    Put(12, OtherCloak);
    Put(14, Plume);
    Put(16, OtherCloak, 1, 0, StrengthBonus);
    ItemEvents::Instance().ShowCostumeTransfer();
    const PopupCostumeTransfer& transfer = windows->Get<PopupCostumeTransfer>();
    // Opens the list with a button, selects the costume at `index`, and returns the IDs of all listed ones.
    const auto select = [&](const char* button, int32_t index) {
        Press(transfer, button);
        const auto grid = Part(transfer, "Select/Window/Bag")->Get<UIInventory>()->GetGridSlot();
        std::string listed;
        for (int32_t i = 0; i < 6; ++i)
            if (grid->GetSlot(i)->IsItem()) listed += fmt::format("{} ", grid->GetSlot(i)->GetItemIndex());
        grid->SelectItemSlotEvent(index);
        Press(transfer, "Select/Window/ButtonSelect");
        return listed;
    };
    EXPECT_FALSE(ButtonAt(transfer, "Window/ButtonSelectTarget")->Interactable);
    EXPECT_EQ(select("Window/ButtonSelectSource", 0), "41001 41002 "); // only those with bonuses
    EXPECT_EQ(select("Window/ButtonSelectTarget", 0), "41002 41002 ");
    Press(transfer, "Window/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "use 10 12;");

    ItemEvents::Instance().ShowCostumeTransfer();
    select("Window/ButtonSelectSource", 0);
    select("Window/ButtonSelectTarget", 0);
    select("Window/ButtonSelectSource", 1);
    EXPECT_FALSE(ButtonAt(transfer, "Window/Buttons/ButtonOk")->Interactable) << "a new source clears the target";
    select("Window/ButtonSelectTarget", 0);
    Put(16, OtherCloak, 1, 0, {{{APPLY_STR, 9}}}); // the cell holds another costume now
    Press(transfer, "Window/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "");
}

struct CostumesOnServer : CraftTest
{
};

TEST_F(CostumesOnServer, MirrorMovesBonuses)
{
    GameItemData cloak = DevServer::MakeItem(Cloak, 1);
    cloak.Attr = StrengthBonus;
    ASSERT_TRUE(connection->inventory.Put({cloak}));
    Give({{OtherCloak, 1}});
    const auto findCell = [&](uint32_t itemId) { return player.GetItemById(itemId).first; };
    game.SendItemUseToItemPacket(findCell(Cloak), findCell(OtherCloak));
    WaitForReplies();
    EXPECT_TRUE(player.IsAnyItemById(Cloak)) << "the transfer needs a mirror";
    Give({{Mirror, 2}});
    game.SendItemUseToItemPacket(findCell(Cloak), findCell(OtherCloak));
    WaitForReplies();
    EXPECT_FALSE(player.IsAnyItemById(Cloak));
    EXPECT_EQ(player.GetItemById(OtherCloak).second->Attr, StrengthBonus);
    EXPECT_EQ(player.GetItemCountById(Mirror), 1u);
}
