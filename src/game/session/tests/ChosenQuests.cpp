#include "TwoPlayersTest.h"
#include "entities/Rotation.h"
#include "model/EventManager.h"
#include "model/StuckRecovery.h"
#include "model/events/ConnectionEvents.h"
#include "session/GameRequests.h"
#include "world/Pathfinding.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
// A player with several quests chooses one of them and follows the arrows on the ground until it is done. Fights, and
// what else a quest asks for at its goals, end at once.
struct ChosenQuests : WorldTest
{
    void SetUp() override
    {
        WorldTest::SetUp();
        GameNetworkStream::Instance().SetCharacterSlot(0); // the character that enters the next map
        Object::Create("Pathfinding", MainApplication::Instance().Host())->Add<Pathfinding>();
        ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [](EnumPhaseNetwork phase) {
            if (phase == Phase_Loading) Pathfinding::Instance().OnDeletePath(); // as the main screen does
        });
        const Tick now = Clock::Ticks();
        clock.emplace();
        clock->now = now;
    }

    // Each journey has a seed of its own, so that it can be repeated alone.
    void Travel(uint32_t firstSeed, uint32_t count)
    {
        size_t areaCount = 0;
        for (uint32_t seed = firstSeed; seed < firstSeed + count; ++seed)
        {
            random.seed(seed);
            ASSERT_NO_FATAL_FAILURE(Prepare());
            SCOPED_TRACE(fmt::format("CORVANE_SEED={}: level {}, quests {}, chosen {}", seed,
                                     Character().points[POINT_LEVEL], fmt::join(Character().takenQuests, " "),
                                     chosen->Index));
            areas.clear();
            for (int goals = 0; IsUnderWay() && !HasFailure(); ++goals)
            {
                constexpr int MaxGoals = 10;
                ASSERT_LT(goals, MaxGoals) << "the quest should be done by now";
                FollowArrows();
                if (!HasFailure()) DoWhatIsAskedHere();
            }
            ASSERT_FALSE(HasFailure()) << "the arrows led through " << fmt::format("{}", fmt::join(areas, ", "));
            areaCount += areas.size();
        }
        fmt::print("{} quests done, on ways through {} areas\n", count, areaCount);
    }

private:
    uint32_t Random(size_t end) { return uint32_t(random() % end); } // 0 to end - 1
    DevServer::World& World() { return server.GameWorld; }
    // Unlike ServerPlayer(), these are always in the game, also during a change of maps.
    DevServer::GameConnection& Player() const { return *server.GameWorld.players.front(); }
    DevServer::Character& Character() const { return *Player().CurrentCharacter(); }
    bool IsUnderWay() const { return Player().quests.IsUnderWay(*chosen); }
    bool IsPlaying() { return IsInGame() && World().players.size() == 1 && !Player().travel.IsLeaving(); }

    template<class Condition> bool PlayUntil(double seconds, Condition isDone)
    {
        constexpr double FrameTime = 0.05; // seconds
        for (double passed = 0; passed < seconds && !isDone(); passed += FrameTime)
        {
            clock->Step(FrameTime);
            if (IsInGame()) GamePlayer::Instance().Update();
            Frames(1, FrameTime);
            do
                std::this_thread::sleep_for(std::chrono::microseconds(200));
            while (!Pool::IsIdle()); // a busy machine must not delay the search for a path
        }
        return isDone();
    }

    // ---- before the journey

    void Prepare()
    {
        const auto level = int32_t(1 + Random(60));
        const std::vector<const DevServer::Quest*> quests = DrawQuests(level);
        chosen = quests[Random(quests.size())];
        Player().SetPoint(POINT_LEVEL, level);
        Player().inventory.ContainerOf(INVENTORY)->Items.clear();
        DevServer::Character& character = Character();
        character.takenQuests.clear();
        for (const DevServer::Quest* quest : quests)
            character.takenQuests.insert(quest->Index);
        character.doneQuests.clear();
        character.objectives.clear();
        character.kills.clear();

        const std::string& start = World().gates[Random(World().gates.size())].To;
        Player().travel.Warp(World().atlas.Find(start)->position);
        ASSERT_TRUE(PlayUntil(30, [&] { return IsPlaying() && GameQuest::Instance().IsQuest(chosen->Index); }));
        constexpr uint32_t ActiveQuestFlag = 0x80000000; // as the list of quests sends it
        GameRequests::Instance().SendScriptButtonPacket(int32_t(chosen->Index ^ ActiveQuestFlag));
    }
    // Returns up to five quests, each of another NPC: an NPC gives one after the other.
    std::vector<const DevServer::Quest*> DrawQuests(int32_t level)
    {
        constexpr int32_t MaxLevelsAbove = 6; // players take quests for later, too
        constexpr size_t MaxQuests = 5;
        std::map<uint32_t, std::vector<const DevServer::Quest*>> questsOfNpcs;
        for (const DevServer::Quest& quest : World().quests)
            if (quest.IsMain() && quest.Level <= level + MaxLevelsAbove) questsOfNpcs[quest.Race].push_back(&quest);
        std::vector<const DevServer::Quest*> quests;
        for (const auto& [npc, questsOfNpc] : questsOfNpcs)
            quests.push_back(questsOfNpc[Random(questsOfNpc.size())]);
        std::ranges::shuffle(quests, random);
        quests.resize(std::min(quests.size(), MaxQuests));
        return quests;
    }

    // ---- on the way

    void FollowArrows() // until there are none
    {
        constexpr double MaxSeconds = 900, SecondsWithoutArrows = 3;
        std::set<std::string> visited;
        StuckRecovery recovery;
        double lastArrowTime = Clock::Time();
        const auto hasArrived = [&] {
            if (!IsPlaying() || Pathfinding::Instance().CurrentTargetId()) lastArrowTime = Clock::Time();
            if (!IsPlaying()) return false;
            const std::string area = World().atlas.AreaAt(Player().Body().PositionAt(DevServer::Now()));
            if (visited.empty() || areas.back() != area) EnterArea(area, visited);
            Refresh();
            Steer(recovery);
            return HasFailure() || Clock::Time() - lastArrowTime > SecondsWithoutArrows;
        };
        ASSERT_TRUE(PlayUntil(MaxSeconds, hasArrived)) << "the arrows should end";
    }
    void EnterArea(const std::string& area, std::set<std::string>& visited)
    {
        areas.push_back(area);
        EXPECT_TRUE(visited.insert(area).second) << "the arrows lead back to " << area;
        if (Random(4) == 0) FinishOtherQuest();
    }
    static void Steer(StuckRecovery& recovery)
    {
        const Ref<IGameEntity> hero = CharacterManager::Instance().GetMainEntity();
        const glm::vec3 position = hero->GetPixelPosition();
        if (const auto next = Pathfinding::Instance().NextStep(position))
            hero->MoveToDirection(recovery.FindDetour(*hero, *next, 0).value_or(RotationTowards(position, *next)));
        else if (hero->IsMoving())
            hero->Stop();
    }
    void Refresh() // a fast player whom no monster kills
    {
        constexpr int32_t Health = 30'000, Speed = 200; // percent
        if (Character().points[POINT_HP] < Health / 2)
            for (const EnumPointTypes point : {POINT_MAX_HP, POINT_HP})
                Player().SetPoint(point, Health);
        if (Character().points[POINT_MOV_SPEED] < Speed)
        {
            Player().SetPoint(POINT_MOV_SPEED, Speed);
            Player().appearance.Update();
        }
        EventManager::Instance().Clear(); // quest scripts, which no window here plays to their end
    }
    void FinishOtherQuest() // its NPC then gives the next one
    {
        const auto isOther = [&](const DevServer::Quest& quest) {
            return &quest != chosen && quest.IsMain() && Player().quests.IsUnderWay(quest);
        };
        const auto other = std::ranges::find_if(World().quests, isOther);
        if (other == World().quests.end()) return;
        while (Player().quests.CountMissing(*other))
            DoNextPart(*other);
        Player().dialogs.OpenPages(other->Pages, 0, &*other);
        GameNetworkStream::Instance().SendScriptAnswerPacket(0);
    }

    // ---- at the goal

    void DoWhatIsAskedHere()
    {
        if (!Player().quests.CountMissing(*chosen)) return TakeReward();
        if (Character().points[POINT_LEVEL] < chosen->Level) // the player trains here first
            return Player().SetPoint(POINT_LEVEL, chosen->Level);
        constexpr double RespawnTime = 150; // seconds; stars and bosses may be dead
        constexpr float FieldSize = 60;     // units
        const auto isLeft = [&](const DevServer::Kills& kills) {
            return Player().quests.KillsLeft(*chosen, kills) > 0;
        };
        const std::vector<DevServer::Kills>& wanted = chosen->Pages.back().Kills;
        if (const auto kills = std::ranges::find_if(wanted, isLeft); kills != wanted.end())
            EXPECT_TRUE(PlayUntil(RespawnTime, [&] { return bool(FindNearby(kills->Race, FieldSize)); }))
                << "no enemy of the race " << kills->Race << " is near";
        DoNextPart(*chosen);
    }
    void DoNextPart(const DevServer::Quest& quest)
    {
        const DevServer::DialogPage& request = quest.Pages.back();
        for (const DevServer::Kills& wanted : request.Kills)
            if (const uint32_t left = Player().quests.KillsLeft(quest, wanted))
            {
                for (uint32_t i = 0; i < left; ++i)
                    Player().quests.CountKill(wanted.Race);
                return;
            }
        for (const DevServer::GivenItem& item : request.Needs)
            if (Player().inventory.CountOwned(item.Vnum) < item.Count)
            {
                Player().inventory.Put(item.Vnum, item.Count);
                return;
            }
        Player().quests.Achieve(request.Did);
    }
    void TakeReward()
    {
        constexpr float TalkDistance = 8; // units
        const Ref<IGameEntity> npc = FindNearby(chosen->Race, TalkDistance);
        ASSERT_TRUE(npc) << "the NPC who gives the reward isn't here";
        GameNetworkStream::Instance().SendOnClickPacket(npc->GetVID());
        GameNetworkStream::Instance().SendScriptAnswerPacket(0);
        EXPECT_TRUE(PlayUntil(5, [&] { return !IsUnderWay(); })) << "the NPC should give the reward";
    }
    static Ref<IGameEntity> FindNearby(uint32_t race, float maxDistance)
    {
        const Ref<IGameEntity> hero = CharacterManager::Instance().GetMainEntity();
        for (const Ref<IGameEntity>& entity : CharacterManager::Instance().GetEntities())
            if (entity->GetRace() == race && !entity->IsDead() && entity->GetDistance(*hero) < maxDistance)
                return entity;
        return {};
    }

    std::optional<SteppedClock> clock;
    std::mt19937 random;
    const DevServer::Quest* chosen = nullptr;
    std::vector<std::string> areas; // on the way so far, see Atlas::AreaAt()
};
}

TEST_F(ChosenQuests, ArrowsLeadThereThroughAllGates) { Travel(9, 3); }

// Takes long, so only scripts/soak runs it. CORVANE_SEED=7 begins with the journey that has this seed.
TEST_F(ChosenQuests, DISABLED_ArrowsLeadThereOnHundredJourneys) { Travel(GetSeed(), 100); }
