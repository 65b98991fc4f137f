#include "core/GameTypes.h"
#include "net/packets/CGPlay.h"
#include "net/packets/GCQuest.h"
#include "net/packets/GCWorld.h"
#include "runtime/Find.h"
#include "testing/TableTest.h"

using namespace DevServer;
using namespace DevServer::Testing;

namespace
{
constexpr uint32_t Sword = 14, Potion = 27001;

// Two NPCs who need each other's product, a quest that asks for one of them, and the market, where a companion may sell
// it.
std::string WorldWithCircle(uint32_t soldItem)
{
    return fmt::format(R"({{
  "accounts": [{{"name": "a", "empire": "EMPIRE_A", "characters": [{{"name": "Arven", "level": 5}}]}}],
  "npcs": [
    {{"Race": 9003, "Places": ["map_a1/trader-4"], "Recipes": [{{"Vnum": {0}, "Materials": [{{"Vnum": {1}}}]}}]}},
    {{"Race": 20016, "Places": ["map_a1/trader-5"], "Recipes": [{{"Vnum": {1}, "Materials": [{{"Vnum": {0}}}]}}]}},
    {{"Race": 9011, "Places": ["map_a1/trader-8"], "Command": "ShowOfflineShop"}}],
  "quests": [{{"Index": 10, "Level": 1, "Race": 9003, "Pages": [{{"Needs": [{{"Vnum": {0}}}]}}]}}],
  "offlineShops": [{{"Info": {{"OwnerId": 501, "Name": "Leftovers"}}, "X": 1490, "Y": 1550,
    "Items": [{{"PriceInfo": {{"Gold": 5}}, "Item": {{"Vnum": {2}}}}}]}}]}})",
                       Sword, Potion, soldItem);
}

struct QuestGuides : TableTest
{
    QuestGuides() { server.emplace(World::Load("devserver/world.json")); }
};
}

TEST_F(QuestGuides, RecipesThatNeedEachOtherLeadToMarket)
{
    constexpr uint32_t OtherItem = 27004;
    const struct
    {
        uint32_t soldItem;
        bool hasGoal;
    } rows[] = {{Sword, true}, {Potion, true}, {OtherItem, false}};
    for (const auto& row : rows)
    {
        server.emplace(World::Read(WorldWithCircle(row.soldItem)));
        TestPlayer arven(*server, "a");
        const auto goal = arven.connection->guide.FindGoal(server->GameWorld.quests[0]);
        ASSERT_EQ(goal.has_value(), row.hasGoal) << "the market sells " << row.soldItem;
        if (goal) EXPECT_EQ(goal->place.position, server->GameWorld.atlas.Find("map_a1/trader-8")->position);
    }
}

TEST_F(QuestGuides, MarkLeadsToGoalOfQuest)
{
    const struct
    {
        uint16_t quest;
        int32_t level;
        const char* place;                   // where the mark should be
    } rows[] = {{10, 1, "map_a1/field-1"},   // its enemies
                {13, 6, "map_a1/field-5"},   // its star
                {15, 7, "map_a1/vein"},      // the material for a bracelet
                {16, 7, "map_a1/field-7"},   // enemies of the player's level, as the quest is too hard yet
                {16, 9, "map_a1/field-8"},   // its enemies
                {20, 10, "map_a1/bank-2"},   // fish
                {21, 11, "map_a1/trader-8"}, // an item that only the market has
                {25, 17, "map_a1/field-5"}}; // the nearest star that drops a stone
    for (const auto& [quest, level, placeName] : rows)
    {
        TestPlayer arven(*server, "corvane");
        arven.connection->SetPoint(POINT_LEVEL, level);
        arven.connection->inventory.ContainerOf(INVENTORY)->Items.clear();
        arven.connection->quests.Restart(quest);
        arven.connection->CurrentCharacter()->kills[{25, 8003}] = 1; // the star is dead, but its stone is lost
        arven.packets.clear();
        arven.Send(PacketCGScriptButton{quest});
        const Atlas::Place place = server->GameWorld.atlas.Find(placeName).value();
        const auto isAtPlace = [&](const PacketGCTargetUpdate& mark) {
            return glm::distance(glm::vec2(mark.X, mark.Y), place.position) <= place.radius;
        };
        arven.WaitFor<PacketGCTargetUpdate>(isAtPlace);
        EXPECT_FALSE(HasFailure()) << "quest " << quest << ", level " << level;
    }
}

// The player has no items and starts in the village.
TEST_F(QuestGuides, MarkShowsNextStepOfEachQuest)
{
    // These have no mark: the quest's button says how to reach them.
    constexpr QuestObjective WithoutPlace[] = {QuestObjective::COLLECT, QuestObjective::PET,   QuestObjective::RIDE,
                                               QuestObjective::READ,    QuestObjective::BONUS, QuestObjective::JEWEL};
    TestPlayer(*server, "corvane"); // the first login gives the character its first points and items
    Character& character = server->GameWorld.accounts[0].characters[0];
    const auto expectMark = [&](const Quest& quest, const char* step) {
        character.takenQuests = {quest.Index};
        character.doneQuests.clear();
        character.points[POINT_LEVEL] = quest.Level;
        TestPlayer arven(*server, "corvane");
        arven.WaitFor<PacketGCTargetUpdate>();
        EXPECT_FALSE(HasFailure()) << "quest " << quest.Index << ", " << step;
    };
    for (const Quest& quest : server->GameWorld.quests)
    {
        if (!quest.Level) continue;
        const DialogPage& last = quest.Pages.back();
        character.items.Items.clear();
        character.kills.clear();
        character.objectives.clear();
        if (!last.Kills.empty()) expectMark(quest, "to fight");
        for (const Kills& wanted : last.Kills)
            character.kills[{quest.Index, wanted.Race}] = wanted.Count;
        const auto canBeLost = [](const GivenItem& item) { return !FindItemKind(item.Vnum)->IsAntiFlag(ANTI_DROP); };
        if (std::ranges::any_of(last.Needs, canBeLost) ||
            (last.Did != QuestObjective::NONE && !std::ranges::count(WithoutPlace, last.Did)))
            expectMark(quest, "to get something");
        for (const GivenItem& item : last.Needs)
            character.items.Items[int32_t(&item - last.Needs.data())] = MakeItem(item.Vnum, uint8_t(item.Count));
        character.objectives.insert(last.Did);
        expectMark(quest, "to be paid");
    }
    character.takenQuests.clear();
    character.items.Items.clear();
    character.points[POINT_LEVEL] = 3;
    TestPlayer(*server, "corvane"); // a login takes the next main quest
    EXPECT_EQ(character.takenQuests, std::set<uint16_t>{11})
        << "the next quest needs a letter, which the player doesn't have";
}

TEST_F(QuestGuides, ItemThatPlayerCanRefineNeedsNoMark)
{
    constexpr uint16_t Cap = 11;
    constexpr uint32_t IronCap = 12200, Scroll = 76016;
    TestPlayer(*server, "corvane"); // the first login gives the character its first points and items
    Character& character = server->GameWorld.accounts[0].characters[0];
    const auto hasMark = [&](std::initializer_list<uint32_t> ownItems) {
        character.takenQuests = {Cap};
        character.doneQuests.clear();
        character.points[POINT_LEVEL] = 2;
        character.items.Items.clear();
        for (const uint32_t item : ownItems)
            character.items.Add(MakeItem(item, 1));
        TestPlayer arven(*server, "corvane");
        arven.WaitFor<PacketGCQuestInfo>([](const auto& quest) { return quest.Index == Cap && quest.CounterValue; });
        arven.WaitForServer();
        return std::ranges::any_of(
            arven.packets, [](const auto& packet) { return packet->OpCode == PacketGCTargetCreateNew::Header; });
    };
    EXPECT_TRUE(hasMark({})) << "the market sells a new cap";
    EXPECT_TRUE(hasMark({IronCap})) << "the smith sells scrolls";
    EXPECT_FALSE(hasMark({IronCap, Scroll}));
}

TEST_F(QuestGuides, ArrowsStayWithChosenQuestBehindGate)
{
    constexpr uint16_t Chosen = 16, Later = 20, SideQuest = 1, NewSideQuest = 3; // the first two: for levels 9 and 10
    TestPlayer(*server, "corvane"); // the first login gives the character its first points and items
    Character& character = server->GameWorld.accounts[0].characters[0];
    character.takenQuests = {Chosen, Later};
    character.points[POINT_LEVEL] = 10;
    {
        TestPlayer arven(*server, "corvane");
        arven.Send(PacketCGScriptButton{Chosen});
        arven.Send(PacketCGScriptButton{SideQuest}); // without arrows of its own
        arven.WaitForServer();
        arven.connection->quests.Take(NewSideQuest);
        arven.connection->travel.Warp(server->GameWorld.atlas.Find("map_b1/start-a")->position);
    }
    const TestPlayer arven(*server, "corvane");
    EXPECT_EQ(arven.connection->quests.TrackedQuest()->Index, Chosen);
}

TEST_F(QuestGuides, ArrowsStayWithChosenQuestWhenAnotherEnds)
{
    constexpr uint16_t Chosen = 16, Done = 20, FollowUp = 21;
    TestPlayer arven(*server, "corvane");
    GameConnection& player = *arven.connection;
    player.SetPoint(POINT_LEVEL, 12);
    player.CurrentCharacter()->takenQuests = {Chosen, Done};
    arven.Send(PacketCGScriptButton{Chosen});
    arven.WaitForServer();
    player.quests.Complete(*Platform::FindBy(server->GameWorld.quests, Done, &Quest::Index));
    player.quests.Take(FollowUp, /*isFollowUp=*/true);
    EXPECT_EQ(player.quests.TrackedQuest()->Index, Chosen);
    player.quests.Complete(*player.quests.TrackedQuest());
    EXPECT_EQ(player.quests.TrackedQuest()->Index, FollowUp);
}

// Two quests of an NPC are open if the player has taken the second one first.
TEST_F(QuestGuides, NpcPaysBeforeAskingForMore)
{
    constexpr uint16_t Perch = 20, Barrow = 22; // quests
    constexpr uint32_t Angler = 9013, King = 602;
    TestPlayer arven(*server, "corvane");
    GameConnection& player = *arven.connection;
    player.SetPoint(POINT_LEVEL, 12);
    player.CurrentCharacter()->takenQuests = {Perch, Barrow};
    player.quests.CountKill(King);
    arven.Send(PacketCGOnClick{server->GameWorld.FindNpc(Angler)->Vid()});
    arven.Send(PacketCGScriptAnswer{0});
    arven.WaitForServer();
    EXPECT_TRUE(player.CurrentCharacter()->doneQuests.contains(Barrow));
}

// In Ravenmoor, the way to the wolves passes a gate.
TEST_F(QuestGuides, AutoHuntPassesGatesThatItDoesntNeed)
{
    TestPlayer arven(*server, "corvane");
    constexpr uint16_t Wolves = 14; // a quest
    arven.connection->SetPoint(POINT_LEVEL, 6);
    arven.connection->quests.Restart(Wolves);
    arven.packets.clear();
    arven.Say("/autoplay_on");
    arven.Send(PacketCGScriptButton{Wolves});
    const glm::vec2 gate = server->GameWorld.atlas.Find("map_a1/gate-green")->position;
    // The mark of an earlier quest may come first, at the gate.
    arven.WaitFor<PacketGCTargetUpdate>([&](const auto& mark) { return glm::vec2(mark.X, mark.Y) != gate; });
    arven.connection->Body().SetPosition(gate);
    arven.connection->Update(Now());
    arven.Say("/enable_tutorial 1");
    arven.WaitForLine("enable_tutorial 1"); // the server has handled the step into the gate
    EXPECT_EQ(server->GameWorld.atlas.MapAt(arven.connection->Body().Destination()), "map_a1");
    arven.Say("/autoplay_off"); // the player still stands in the gate, which works again
    arven.WaitFor<PacketGCWarp>();
}

// New players take quests from everybody, and most of them are for higher levels.
TEST_F(QuestGuides, QuestForHigherLevelDoesntMoveMark)
{
    constexpr uint16_t Letter = 46, Wolves = 14; // quests
    constexpr uint32_t NpcOfWolves = 9014, LetterItem = 50013;
    TestPlayer(*server, "corvane"); // the first login gives the character its first points and items
    Character& character = server->GameWorld.accounts[0].characters[0];
    character.takenQuests = {Letter};
    character.points[POINT_LEVEL] = 3;
    const glm::vec2 smith = server->GameWorld.atlas.Find("map_a1/trader-1")->position;
    const auto isAtSmith = [&](const auto& mark) { return glm::distance(glm::vec2(mark.X, mark.Y), smith) < 1; };
    {
        TestPlayer arven(*server, "corvane");
        arven.Send(PacketCGOnClick{server->GameWorld.FindNpc(NpcOfWolves)->Vid()});
        arven.Send(PacketCGScriptAnswer{0});
        arven.WaitFor<PacketGCQuestInfo>([](const auto& quest) { return quest.Index == Wolves; });
        arven.connection->inventory.Put(LetterItem); // for the smith
        arven.WaitFor<PacketGCTargetUpdate>(isAtSmith);
    }
    TestPlayer arven(*server, "corvane"); // after a new login
    EXPECT_TRUE(isAtSmith(arven.WaitFor<PacketGCTargetUpdate>()));
}

// Auto-hunt leaves bosses and stars to the player, who gets a message when a quest needs one.
TEST_F(QuestGuides, AutoHuntTellsWhatItLeavesToPlayer)
{
    const struct
    {
        uint16_t quest;
        int32_t level;
        const char* message;
    } rows[] = {{22, 12, "BOSSES_BY_HAND"}, {25, 17, "STARS_BY_HAND"}};
    for (const auto& row : rows)
    {
        TestPlayer arven(*server, "corvane");
        arven.connection->SetPoint(POINT_LEVEL, row.level);
        arven.connection->quests.Restart(row.quest);
        arven.packets.clear();
        arven.Say("/autoplay_on");
        arven.WaitForLine(row.message);
        EXPECT_FALSE(HasFailure()) << "quest " << row.quest;
    }
}

// Players may refine an item further than a quest asks for.
TEST_F(QuestGuides, QuestsAcceptHigherGradesOfItems)
{
    std::set<uint16_t> done;
    TestPlayer arven(*server, "corvane");
    GameConnection& player = *arven.connection;
    for (const Quest& quest : server->GameWorld.quests)
        for (const GivenItem& item : quest.Pages.back().Needs)
        {
            if (!FindItemKind(item.Vnum)->HasNextGrade()) continue;
            player.quests.Restart(quest.Index);
            player.inventory.ContainerOf(INVENTORY)->Items.clear();
            player.inventory.Put(uint32_t(FindItemKind(item.Vnum)->RefinedId));
            arven.Send(PacketCGOnClick{server->GameWorld.FindNpc(quest.Race)->Vid()});
            arven.Send(PacketCGScriptAnswer{0});
            arven.WaitForServer();
            EXPECT_FALSE(player.quests.IsUnderWay(quest)) << quest.Title;
            done.insert(quest.Index);
        }
    EXPECT_EQ(done, (std::set<uint16_t>{11, 15})) << "a cap and a bracelet";
}

// The client may still show an older dialog.
TEST_F(QuestGuides, AnswerToSilentNpcDoesNothing)
{
    const std::vector<DialogPage> noPages;
    TestPlayer arven(*server, "corvane");
    Platform::Testing::CapturedLog log;
    arven.connection->dialogs.OpenPages(noPages, server->GameWorld.FindNpc(server->GameWorld.npcs.front().Race)->Vid());
    arven.Send(PacketCGScriptAnswer{0});
    arven.Send(PacketCGQuestRewardSelect{1});
    arven.WaitForServer();
    EXPECT_THAT(log.Take(), testing::IsEmpty());
}

// The smith sells until the player has the hides, and also if the player wants to keep them.
TEST_F(QuestGuides, SmithAsksForHidesAndStillSells)
{
    constexpr uint32_t Smith = 9001, Hide = 90021;
    constexpr uint8_t Here = 0, Later = 1; // answers
    const Quest& coldForge = *Platform::FindBy(server->GameWorld.quests, uint16_t(1), &Quest::Index);
    TestPlayer arven(*server, "corvane");
    GameConnection& player = *arven.connection;
    const PacketCGOnClick clickSmith{server->GameWorld.FindNpc(Smith)->Vid()};
    arven.Send(clickSmith);
    arven.WaitFor<PacketGCShop>();
    player.inventory.Put(Hide, 3);
    arven.packets.clear();
    arven.Send(clickSmith);
    arven.Send(PacketCGScriptAnswer{Later});
    arven.WaitFor<PacketGCShop>();
    EXPECT_TRUE(player.quests.IsUnderWay(coldForge));
    arven.Send(clickSmith);
    arven.Send(PacketCGScriptAnswer{Here});
    arven.WaitForServer();
    EXPECT_FALSE(player.quests.IsUnderWay(coldForge));
    EXPECT_EQ(player.inventory.CountOwned(Hide), 0u);
}

TEST_F(QuestGuides, QuestButtonShowsGoalAndNpc)
{
    constexpr struct
    {
        uint16_t quest;
        std::array<std::string_view, 2> parts; // of the text
    } rows[] = {{1, {"QUEST_FOR}{[MOB value;9001]", "[INSERT_IMAGE idx;90021|total;3]"}},
                {14, {"{[MOB value;106]}{12}", "QUEST_FOR}{[MOB value;9014]"}},
                {17, {"QUEST_FOR}{[MOB value;9012]", "QUEST_WAY}{[MOB value;10003]"}}, // a gate
                {18, {"QUEST_HOW_COLLECT", "QUEST_FOR}{[MOB value;9012]"}},
                {20, {"[INSERT_IMAGE idx;27803|total;5]", "[DONE]"}}};
    server->GameWorld.gates.push_back({.Place = "map_a1/nowhere", .To = "map_b1/start-a"}); // nobody finds it
    for (const auto& [quest, parts] : rows)
    {
        TestPlayer arven(*server, "corvane");
        arven.connection->SetPoint(POINT_LEVEL, 9);
        arven.connection->inventory.ContainerOf(INVENTORY)->Items.clear();
        arven.connection->quests.Restart(quest);
        arven.Send(PacketCGScriptButton{quest});
        const auto hint = arven.WaitFor<PacketGCScript>(
            [](const auto& script) { return script.Message.find("QUEST_FOR") != std::string::npos; });
        for (const std::string_view part : parts)
            EXPECT_THAT(hint.Message, testing::HasSubstr(part));
    }
}
