#include "CraftTest.h"
#include "model/events/ItemEvents.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Hide = 90021, Book = 50300, Cloak = 41001, OtherCloak = 41002, Plume = 45001;
constexpr ItemAttributes Strong{{{APPLY_STR, 5}}};

struct Collections : NotedTest
{
    void SetUp() override
    {
        NotedTest::SetUp();
        for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
            Put(cell, 0);
    }
    void OpenBook()
    {
        book =
            Instantiate(Assets::LoadNow<Platform::Template>("UserInterface/GUI/PopupCollection/Collection.xml"), canvas)
                ->Get<PopupCollection>();
        Frames(2, 0.01);
    }
    static const CollectionItemData& Item(int32_t id) { return *GameCollection::Instance().GetCollectionItemById(id); }
    std::string Page() const { return Text(*book, "Pages/TextPage"); }
    bool IsShown(const char* dialog) const { return book->Host()->Find(dialog)->Active(); }
    Ref<Button> AddButtonOf(int32_t collection) const // null while the collection isn't on the page
    {
        Ref<Button> found;
        book->Host()->Find("List")->Get<ListViewCollection>()->ForEachVisibleRow([&](ListRow<CollectionRow>& row) {
            const auto title = row.Host()->Find("Texts/Title")->Get<Label>()->Text();
            if (title == TR::LocalizeGame(GameCollection::Instance().GetCollectionById(collection)->CollectionName))
                found = row.Host()->Find("Incomplete/ButtonAdd")->Get<Button>();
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
    EXPECT_EQ(Page(), "1 / 2"); // eight collections
    Press(*book, "Pages/ButtonNext");
    EXPECT_EQ(Page(), "2 / 2");
    EXPECT_FALSE(ButtonAt(*book, "Pages/ButtonNext")->Interactable);
    book->Host()->Find("Filters/Completed")->Get<Toggle>()->Set(true);
    EXPECT_EQ(Page(), "1 / 1");
    EXPECT_FALSE(ButtonAt(*book, "Pages/ButtonPrev")->Interactable);
    EXPECT_THROW(book->OnFilterToggleChanged(EnumFilterType(7)), std::out_of_range);
}

TEST_F(Collections, OnlyUnchangedStackIsHandedIn)
{
    Put(100, Hide);
    OpenBook();
    PopupCollection::SetSelectedCollectionItem(&Item(1));
    Press(*book, "Pages/ButtonNext");
    Press(*book, "Pages/ButtonPrev"); // redraws the row
    ASSERT_TRUE(AddButtonOf(1));
    AddButtonOf(1)->Click();
    ASSERT_TRUE(IsShown("Dialogs/Add"));
    Press(*book, "Dialogs/Add/Background/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "collect 1 100;");
    AddButtonOf(1)->Click();
    Put(100, Cloak); // another item lies there now
    Press(*book, "Dialogs/Add/Background/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "");
    Put(100, Hide);
    GameCollection::Instance().OnAdded(1, 1);
    PopupCollection::SetSelectedCollectionItem(&Item(1));
    EXPECT_FALSE(AddButtonOf(1)->Interactable) << "the item is in the book already";
}

TEST_F(Collections, PlayerChoosesFromSeveralStacks)
{
    for (int32_t cell = 40; cell < 80; ++cell)
        Put(cell, Book, 1, 31);
    Put(90, Book, 1, 1);
    OpenBook();
    book->OnAddCollectionItemClicked(Item(19)); // asks for socket 1
    EXPECT_TRUE(IsShown("Dialogs/Add"));
    book->OnAddCollectionItemClicked(Item(20));
    ASSERT_TRUE(IsShown("Dialogs/SelectItem"));
    const auto bag = book->Host()->Find("Dialogs/SelectItem/BackgroundSelectedItem/Bag")->Get<UIInventory>();
    bag->SetInventoryPage(1, false);
    bag->GetGridSlot()->SelectItemSlotEvent(2);
    Press(*book, "Dialogs/SelectItem/BackgroundSelectedItem/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "collect 6 78;"); // the 39th of them
}

TEST_F(Collections, CompleteCollectionGivesBonuses)
{
    OpenBook();
    const auto lines = [&] { return book->Host()->Find("Bonuses/List")->Get<StringList>()->DataSource()->Items(); };
    EXPECT_EQ(lines().at(0), "No bonuses yet. Complete a collection!");
    GameCollection::Instance().OnCompleted(1);
    EXPECT_TRUE(IsShown("Dialogs/InfoDialog"));
    const auto& bonus = GameCollection::Instance().GetCollectionById(1)->ListApply.at(0);
    EXPECT_EQ(lines().at(0), UITooltip::GetAffectString(bonus.ApplyType, bonus.ApplyValue));
    EXPECT_EQ(book->Host()->Find("Bonuses/Progress")->Get<ProgressBar>()->Value(), 1);
    book->Host()->Find("Filters/Completed")->Get<Toggle>()->Set(true);
    Frames(1, 0.01);
    EXPECT_TRUE(AddButtonOf(1)) << "the collection is listed as complete at once";
}

TEST_F(Collections, CostumeBonusesMoveToSameKind)
{
    Put(10, Cloak, 1, 0, Strong);
    Put(12, OtherCloak);
    Put(14, Plume);
    Put(16, OtherCloak, 1, 0, Strong);
    ItemEvents::Instance().ShowCostumeTransfer();
    const PopupCostumeTransfer& transfer = windows->Get<PopupCostumeTransfer>();
    const auto pick = [&](const char* button, int32_t place) {
        Press(transfer, button);
        const auto grid = transfer.Host()->Find("Select/Window/Bag")->Get<UIInventory>()->GetGridSlot();
        std::string offered;
        for (int32_t i = 0; i < 6; ++i)
            offered += grid->GetSlot(i)->IsItem() ? fmt::format("{} ", grid->GetSlot(i)->GetItemIndex()) : "";
        grid->SelectItemSlotEvent(place);
        Press(transfer, "Select/Window/ButtonSelect");
        return offered;
    };
    EXPECT_FALSE(ButtonAt(transfer, "Window/ButtonSelectTarget")->Interactable);
    EXPECT_EQ(pick("Window/ButtonSelectSource", 0), "41001 41002 "); // only those with bonuses
    EXPECT_EQ(pick("Window/ButtonSelectTarget", 0), "41002 41002 ");
    Press(transfer, "Window/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "use 10 12;");

    ItemEvents::Instance().ShowCostumeTransfer();
    pick("Window/ButtonSelectSource", 0);
    pick("Window/ButtonSelectTarget", 0);
    pick("Window/ButtonSelectSource", 1);
    EXPECT_FALSE(ButtonAt(transfer, "Window/Buttons/ButtonOk")->Interactable) << "a new source clears the target";
    pick("Window/ButtonSelectTarget", 0);
    Put(16, OtherCloak, 1, 0, {{{APPLY_STR, 9}}}); // another costume lies there now
    Press(transfer, "Window/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "");
}

struct CostumesOnServer : CraftTest
{
};

TEST_F(CostumesOnServer, MirrorMovesBonuses)
{
    GameItemData cloak = DevServer::MakeItem(Cloak, 1);
    cloak.Attr = Strong;
    ASSERT_TRUE(connection->inventory.Give({cloak}));
    Give({{OtherCloak, 1}});
    const auto cellOf = [&](uint32_t item) { return player.GetItemById(item).first; };
    game.SendItemUseToItemPacket(cellOf(Cloak), cellOf(OtherCloak));
    WaitForReplies();
    EXPECT_TRUE(player.IsAnyItemById(Cloak)) << "the transfer needs a mirror";
    Give({{70065, 2}});
    game.SendItemUseToItemPacket(cellOf(Cloak), cellOf(OtherCloak));
    WaitForReplies();
    EXPECT_FALSE(player.IsAnyItemById(Cloak));
    EXPECT_EQ(player.GetItemById(OtherCloak).second->Attr, Strong);
    EXPECT_EQ(player.GetItemCountById(70065), 1u);
}
