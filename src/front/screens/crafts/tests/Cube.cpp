#include "CraftTest.h"
#include "model/events/CubeEvents.h"
#include "model/events/ItemEvents.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Smith = 20016, OtherNpc = 9003; // IDs of NPCs: the smith's apprentice, the armourer
constexpr uint32_t RedPotion = 27001, StrongPotion = 27002, Root = 90023;

struct Cube : RecordedCraftTest
{
    void SetUp() override
    {
        CubeRecipes::Clear();
        RecordedCraftTest::SetUp();
        EmptyBag();
        cube = Ref<PopupCube>(windows->Get<PopupCube>());
    }
    // Events of the server. Recipes are "PRODUCT,COUNT/...", materials "ITEM,COUNT&.../GOLD@...".
    static void Open(uint32_t npcId) { CubeEvents::Instance().CubeOpen(npcId); }
    static void Close() { CubeEvents::Instance().CubeClose(); }
    static void ReceiveRecipes(uint32_t npcId, std::string recipes)
    {
        CubeEvents::Instance().CubeResult(npcId, recipes);
    }
    static void ReceiveMaterials(uint32_t firstRecipe, std::string materials)
    {
        CubeEvents::Instance().CubeMaterialInfo(firstRecipe, /*resultCount, ignored:*/ 0u, materials);
    }
    void SelectRecipe(int index) const { Part(*cube, "Frame/GridH/Recipes/List")->Get<CubeRowList>()->Select(index); }
    bool CanMake() const { return ButtonAt(*cube, "Frame/GridH/ButtonMake")->Interactable; }
    void Make() const { Press(*cube, "Frame/GridH/ButtonMake"); }
    Ref<PopupCube> cube;
};
}

TEST_F(Cube, RecipesAreRequestedOnceAndInBlocks)
{
    const std::string eightRecipes = "27002,1/27002,1/27002,1/27002,1/27002,1/27002,1/27002,1/27002,1";
    Open(Smith);
    EXPECT_EQ(TakeRequests(), "/cube r_info;");
    ReceiveRecipes(Smith, eightRecipes);
    EXPECT_EQ(TakeRequests(), "/cube r_info 0 7;/cube r_info 7 1;");
    ReceiveMaterials(0, "27001,1@27001,1@27001,1@27001,1@27001,1@27001,1@27001,1");
    Close();
    EXPECT_EQ(TakeRequests(), "/cube close;");
    Open(Smith);
    EXPECT_EQ(TakeRequests(), "/cube r_info 7 1;") << "only unanswered requests are repeated";
    ReceiveMaterials(7, "27001,1"); // replies to both requests
    ReceiveMaterials(7, "27001,1");
    Close();
    TakeRequests();
    Open(Smith);
    EXPECT_EQ(TakeRequests(), "");
}

TEST_F(Cube, WindowClosesWhenPlayerLeavesMap)
{
    Open(Smith);
    windows->NotifyMapLoading();
    EXPECT_FALSE(cube->Host()->Active());
}

TEST_F(Cube, RepliesBelongToNpcOfRequest)
{
    Open(Smith);
    ReceiveRecipes(Smith, "27002,1");
    Close();
    Open(OtherNpc);
    ReceiveRecipes(OtherNpc, "27002,1/x,1/27100,1");
    ReceiveMaterials(0, "27001,9"); // the reply to the request for the smith
    EXPECT_EQ(CubeRecipes::Of(Smith)->front().Requirement.Materials.at(0).ItemCount, 9u);
    EXPECT_FALSE(CubeRecipes::Of(OtherNpc)->front().HasMaterials);
    ReceiveMaterials(0, "27001,2&90023,1|90024,1/500@27001,a@27002,1@27002,1"); // one entry too many
    const auto& recipes = *CubeRecipes::Of(OtherNpc);
    EXPECT_EQ(recipes.size(), 3u);
    EXPECT_EQ(recipes[0].Requirement.Gold, 500u);
    EXPECT_EQ(recipes[0].Requirement.ComplicatedMaterials.size(), 2u);
    EXPECT_FALSE(recipes[1].IsMakeable);
    EXPECT_EQ(recipes[2].Requirement.Materials.at(0).ItemId, 27002u) << "a malformed recipe keeps its position";
    EXPECT_TRUE(recipes[2].IsMakeable);
}

TEST_F(Cube, MaterialsArePutIntoGridBeforeCrafting)
{
    Put(5, RedPotion, 2);
    Put(9, RedPotion, 2);
    Open(Smith);
    ReceiveRecipes(Smith, "27002,1/27002,1");
    ReceiveMaterials(0, "27001,3@27001,5"); // the player has 4 red potions
    SelectRecipe(1);
    EXPECT_FALSE(CanMake());
    SelectRecipe(0);
    EXPECT_TRUE(CanMake());
    EXPECT_EQ(Text(*cube, "Frame/GridH/Requirements/Content/Cost/Amount"), "No gold needed");
    TakeRequests();
    Make();
    Make(); // does nothing within the same second
    EXPECT_EQ(TakeRequests(), "/cube add 0 5;/cube add 1 9;");
    RunFor(1.2);
    EXPECT_EQ(TakeRequests(), "/cube make;");
    CubeEvents::Instance().CubeSuccess(StrongPotion, 1u);
    Close();
    Open(Smith);
    TakeRequests();
    SelectRecipe(0);
    Make();
    EXPECT_EQ(TakeRequests(), "/cube del 0;/cube del 1;/cube add 0 5;/cube add 1 9;");
    Close(); // within the first second
    RunFor(1.5);
    EXPECT_EQ(TakeRequests(), "/cube close;");
    Open(Smith);
    CubeEvents::Instance().CubeSuccess(StrongPotion, 1u); // arrives late
    EXPECT_FALSE(CanMake()) << "no recipe is selected";
    SelectRecipe(0);
    Make();
    EXPECT_NE(TakeRequests(), "") << "the window works again";
}

TEST_F(Cube, AlternativeMaterialMaySpanTwoStacks)
{
    Put(5, RedPotion);
    Put(6, Root, 2);
    Put(7, Root, 3);
    Open(Smith);
    ReceiveRecipes(Smith, "27002,1");
    ReceiveMaterials(0, "27001,1&90023,5|90024,1");
    SelectRecipe(0);
    TakeRequests();
    Make();
    EXPECT_EQ(TakeRequests(), "/cube add 0 5;/cube add 1 6;/cube add 2 7;");
}

TEST_F(Cube, ButtonNeedsGoldAndMaterials)
{
    Open(Smith);
    ReceiveRecipes(Smith, "27002,1");
    ReceiveMaterials(0, "27001,1&90023,1|90024,1/500");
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
        SelectRecipe(0);
        EXPECT_EQ(CanMake(), row.potions && row.roots && row.gold >= 500)
            << row.potions << " potions, " << row.roots << " roots, " << row.gold << " gold";
    }
    for (const bool hasRoot : {false, true})
    {
        Put(6, hasRoot ? Root : 0);
        ItemEvents::Instance().OnRefreshInventory();
        EXPECT_EQ(CanMake(), hasRoot) << "the button follows changes of the bag";
    }
}

TEST_F(Cube, RandomRepliesDoNoHarm)
{
    std::mt19937 random(5);
    const std::string_view letters = "0123456789,/|&@x-";
    const auto makeText = [&] {
        std::string text(random() % 40, ' ');
        for (char& letter : text)
            letter = letters[random() % letters.size()];
        return text;
    };
    for (int i = 0; i < 100'000; ++i)
    {
        const uint32_t npcId = random() % 3;
        if (random() % 4 == 0) CubeRecipes::StoreList(npcId, makeText());
        CubeRecipes::MakeRequests(npcId);
        CubeRecipes::StoreMaterials(random() % 2 * 7, makeText()); // the first or the second block
        if (random() % 20 == 0) CubeRecipes::DropPendingRequests();
    }
}

struct CubeOnServer : CraftTest
{
};

TEST_F(CubeOnServer, SmithMakesPotionsTwice)
{
    CubeRecipes::Clear();
    Give({{Root, 2}});
    game.SendOnClickPacket(NpcVid(Smith));
    WaitForReplies();
    game.SendScriptAnswerPacket(0);
    // The window opens, requests the list, and then the materials: each after the reply to the step before.
    for (int i = 0; i < 4; ++i)
        WaitForReplies();
    ASSERT_TRUE(windows->Get<PopupCube>().Host()->Active());
    const PopupCube& cube = windows->Get<PopupCube>();
    const uint32_t potions = player.GetItemCountById(RedPotion);
    const int64_t gold = player.GetGoldAmount();
    Part(cube, "Frame/GridH/Recipes/List")->Get<CubeRowList>()->Select(0);
    for (uint32_t made = 1; made <= 2; ++made) // the recipe makes 5 strong potions of 5 red ones, a root and 200 gold
    {
        Press(cube, "Frame/GridH/ButtonMake");
        RunFor(1.3);
        WaitForReplies();
        EXPECT_EQ(player.GetItemCountById(StrongPotion), 5 * made);
        EXPECT_EQ(player.GetItemCountById(RedPotion), potions - 5 * made);
        EXPECT_EQ(player.GetItemCountById(Root), 2 - made);
        EXPECT_EQ(player.GetGoldAmount(), gold - 200 * made);
        RunFor(1.3);
    }
    EXPECT_FALSE(ButtonAt(cube, "Frame/GridH/ButtonMake")->Interactable) << "no root is left";
}
