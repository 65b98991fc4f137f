#include "CraftTest.h"
#include "model/events/CubeEvents.h"
#include "model/events/ItemEvents.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Smith = 20016, Other = 9003, RedPotion = 27001, StrongPotion = 27002, Root = 90023;

struct Cube : NotedTest
{
    void SetUp() override
    {
        CubeRecipes::Clear();
        NotedTest::SetUp();
        for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
            Put(cell, 0);
        cube = Ref<PopupCube>(windows->Get<PopupCube>());
    }
    void Open(uint32_t npc) const { CubeEvents::Instance().CubeOpen(npc); }
    void List(uint32_t npc, std::string recipes) const { CubeEvents::Instance().CubeResult(npc, recipes); }
    void Materials(uint32_t start, std::string materials) const
    {
        CubeEvents::Instance().CubeMaterialInfo(start, 0u, materials);
    }
    void Choose(int index) const { cube->Host()->Find("Frame/GridH/Recipes/List")->Get<CubeRowList>()->Select(index); }
    bool CanMake() const { return ButtonAt(*cube, "Frame/GridH/ButtonMake")->Interactable; }
    void Make() const { Press(*cube, "Frame/GridH/ButtonMake"); }
    void Wait(double seconds) { Frames(int(seconds * 10), 0.1); }
    static std::string Recipes(int count)
    {
        std::string all;
        for (int i = 0; i < count; ++i)
            all += (i ? "/" : "") + std::string("27002,1");
        return all;
    }
    Ref<PopupCube> cube;
};
}

TEST_F(Cube, RecipesAreRequestedOnceAndInBlocks)
{
    Open(Smith);
    EXPECT_EQ(TakeRequests(), "/cube r_info;");
    List(Smith, Recipes(8));
    EXPECT_EQ(TakeRequests(), "/cube r_info 0 7;/cube r_info 7 1;");
    Materials(0, "27001,1@27001,1@27001,1@27001,1@27001,1@27001,1@27001,1");
    CubeEvents::Instance().CubeClose();
    EXPECT_EQ(TakeRequests(), "/cube close;");
    Open(Smith);
    EXPECT_EQ(TakeRequests(), "/cube r_info 7 1;") << "only unanswered requests are repeated";
    Materials(7, "27001,1");
    Materials(7, "27001,1");
    CubeEvents::Instance().CubeClose();
    TakeRequests();
    Open(Smith);
    EXPECT_EQ(TakeRequests(), "");
}

TEST_F(Cube, WindowClosesWhenPlayerLeavesLand)
{
    Open(Smith);
    windows->NotifyMapLoading();
    EXPECT_FALSE(cube->Host()->Active());
}

TEST_F(Cube, AnswersGoToRightNpc)
{
    Open(Smith);
    List(Smith, Recipes(1));
    CubeEvents::Instance().CubeClose();
    Open(Other);
    List(Other, "27002,1/x,1/27100,1");
    Materials(0, "27001,9"); // answers the request for the smith
    EXPECT_EQ(CubeRecipes::Of(Smith)->front().Requirement.Materials.at(0).ItemCount, 9u);
    EXPECT_FALSE(CubeRecipes::Of(Other)->front().HasMaterials);
    Materials(0, "27001,2&90023,1|90024,1/500@27001,a@27002,1@27002,1"); // one entry too many
    const auto& recipes = *CubeRecipes::Of(Other);
    EXPECT_EQ(recipes.size(), 3u);
    EXPECT_EQ(recipes[0].Requirement.Gold, 500u);
    EXPECT_EQ(recipes[0].Requirement.ComplicatedMaterials.size(), 2u);
    EXPECT_FALSE(recipes[1].IsMakeable);
    EXPECT_EQ(recipes[2].Requirement.Materials.at(0).ItemId, 27002u) << "a malformed recipe keeps its position";
    EXPECT_TRUE(recipes[2].IsMakeable);
}

TEST_F(Cube, MaterialsArePutInBeforeWork)
{
    Put(5, RedPotion, 2);
    Put(9, RedPotion, 2);
    Open(Smith);
    List(Smith, "27002,1/27002,1");
    Materials(0, "27001,3@27001,5");
    Choose(1);
    EXPECT_FALSE(CanMake());
    Choose(0);
    EXPECT_TRUE(CanMake());
    EXPECT_EQ(Text(*cube, "Frame/GridH/Requirements/Content/Cost/Amount"), "No gold needed");
    TakeRequests();
    Make();
    Make(); // ignored within the same second
    EXPECT_EQ(TakeRequests(), "/cube add 0 5;/cube add 1 9;");
    Wait(1.2);
    EXPECT_EQ(TakeRequests(), "/cube make;");
    CubeEvents::Instance().CubeSuccess(StrongPotion, 1u);
    CubeEvents::Instance().CubeClose();
    Open(Smith);
    TakeRequests();
    Choose(0);
    Make();
    EXPECT_EQ(TakeRequests(), "/cube del 0;/cube del 1;/cube add 0 5;/cube add 1 9;");
    CubeEvents::Instance().CubeClose(); // within the first second
    Wait(1.5);
    EXPECT_EQ(TakeRequests(), "/cube close;");
    Open(Smith);
    CubeEvents::Instance().CubeSuccess(StrongPotion, 1u); // arrives late
    EXPECT_FALSE(CanMake()) << "no recipe is selected";
    Choose(0);
    Make();
    EXPECT_NE(TakeRequests(), "") << "the window works again";
}

TEST_F(Cube, AlternativeMaterialMaySpanTwoStacks)
{
    Put(5, RedPotion);
    Put(6, Root, 2);
    Put(7, Root, 3);
    Open(Smith);
    List(Smith, "27002,1");
    Materials(0, "27001,1&90023,5|90024,1");
    Choose(0);
    TakeRequests();
    Make();
    EXPECT_EQ(TakeRequests(), "/cube add 0 5;/cube add 1 6;/cube add 2 7;");
}

TEST_F(Cube, ButtonNeedsGoldAndMaterials)
{
    Open(Smith);
    List(Smith, "27002,1");
    Materials(0, "27001,1&90023,1|90024,1/500");
    const struct
    {
        uint32_t potions, roots;
        int32_t gold;
    } rows[] = {{0, 1, 500}, {1, 0, 500}, {1, 1, 499}, {1, 1, 500}};
    for (const auto& row : rows)
    {
        Put(5, row.potions ? RedPotion : 0);
        Put(6, row.roots ? Root : 0);
        GamePlayer::Instance().SetStatus(POINT_GOLD, row.gold);
        Choose(0);
        EXPECT_EQ(CanMake(), row.potions && row.roots && row.gold >= 500) << row.potions << row.roots << row.gold;
    }
    for (const bool isThere : {false, true})
    {
        Put(6, isThere ? Root : 0);
        ItemEvents::Instance().OnRefreshInventory();
        EXPECT_EQ(CanMake(), isThere) << "the button follows changes of the bag";
    }
}

TEST_F(Cube, RandomAnswersDoNoHarm)
{
    std::mt19937 random(5);
    const std::string_view letters = "0123456789,/|&@x-";
    const auto word = [&] {
        std::string text(random() % 40, ' ');
        for (char& letter : text)
            letter = letters[random() % letters.size()];
        return text;
    };
    for (int i = 0; i < 100'000; ++i)
    {
        const uint32_t npc = random() % 3;
        if (random() % 4 == 0) CubeRecipes::StoreList(npc, word());
        CubeRecipes::MakeRequests(npc);
        CubeRecipes::StoreMaterials(random() % 2 * 7, word());
        if (random() % 20 == 0) CubeRecipes::DropPendingRequests();
    }
}

struct CraftedOnServer : CraftTest
{
};

TEST_F(CraftedOnServer, SmithMakesPotionsTwice)
{
    CubeRecipes::Clear();
    Give({{Root, 2}});
    game.SendOnClickPacket(NpcVid(Smith));
    WaitForReplies();
    game.SendScriptAnswerPacket(0);
    for (int i = 0; i < 4; ++i)
        WaitForReplies(); // list, materials
    ASSERT_TRUE(windows->Get<PopupCube>().Host()->Active());
    const uint32_t potions = player.GetItemCountById(RedPotion);
    const int64_t gold = player.GetGoldAmount();
    windows->Get<PopupCube>().Host()->Find("Frame/GridH/Recipes/List")->Get<CubeRowList>()->Select(0);
    for (uint32_t made = 1; made <= 2; ++made)
    {
        Press(windows->Get<PopupCube>(), "Frame/GridH/ButtonMake");
        Frames(13, 0.1);
        WaitForReplies();
        EXPECT_EQ(player.GetItemCountById(StrongPotion), 5 * made);
        EXPECT_EQ(player.GetItemCountById(RedPotion), potions - 5 * made);
        EXPECT_EQ(player.GetItemCountById(Root), 2 - made);
        EXPECT_EQ(player.GetGoldAmount(), gold - 200 * made);
        Frames(13, 0.1);
    }
    EXPECT_FALSE(windows->Get<PopupCube>().Host()->Find("Frame/GridH/ButtonMake")->Get<Button>()->Interactable)
        << "no root is left";
}
