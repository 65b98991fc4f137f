#include "WorldTest.h"
#include "actors/IActor.h"
#include "core/Angles.h"
#include "drawing/Camera.h"
#include "model/EventManager.h"
#include "model/GameQuest.h"
#include "model/events/ConnectionEvents.h"
#include "net/packets/GCCharacters.h"
#include "server/Console.h"
#include "testing/CuttingRelay.h"
#include "testing/FakeSpeakers.h"
#include "testing/Memory.h"

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::Testing::CuttingRelay;

TEST_F(WorldTest, WorldShowsPlayerAndPeople)
{
    const CharacterManager& characters = CharacterManager::Instance();
    const auto hero = characters.GetMainEntity();
    EXPECT_EQ(Map(), "map_a1");
    EXPECT_EQ(hero->GetName(), GamePlayer::Instance().GetName());
    const glm::vec3 place = hero->GetPixelPosition();
    EXPECT_NEAR(place.y, MapManager::Instance().GetHeight(place.x, place.z), 0.1f);
    EXPECT_TRUE(FramesUntil([&] { return bool(characters.GetEntity("Bram the Smith")); }));
    EXPECT_FALSE(characters.GetNPCPositions().empty());
    constexpr int32_t Side = 1024; // of this map
    for (const PacketNpcPosition& one : characters.GetNPCPositions())
        EXPECT_TRUE(one.X >= 0 && one.Y >= 0 && one.X < Side && one.Y < Side)
            << one.NpcId << " " << one.X << " " << one.Y;
}

TEST_F(WorldTest, FishingLineLandsInWater)
{
    const MapManager& map = MapManager::Instance();
    const auto hero = CharacterManager::Instance().GetMainEntity();
    for (float z = 70; z < 120; ++z) // along the bank of a lake
    {
        glm::vec3 place(-380, 0, z);
        while (!map.IsAttrOn(place.x - 4, z, AttrFlags::Water))
            --place.x;
        hero->SetPixelPosition(place, false);
        hero->GetActor()->SetAdvancingRotation(std::fmod(z * 50, 360.0f)); // also facing away from the water
        const float told = float(int32_t(ClampDegree(float(hero->GetFishingRot().value()))) / 5 * 5); // degrees
        const glm::vec3 end = place + FromAngles({0, told, 0}) * glm::vec3(0, 0, 6);
        EXPECT_TRUE(map.IsAttrOn(end.x, end.z, AttrFlags::Water)) << z << " " << told;
    }
}

TEST_F(WorldTest, MapChangeShowsNoLogin)
{
    GameNetworkStream::Instance().SetCharacterSlot(0);
    const auto& login = LoginEvents::Instance();
    for (const Delegate<>* event :
         {&login.EventOnHandShake, &login.EventOnLoginStart, &login.EventOnCharacterSelect, &login.EventOnEmpireSelect})
        const_cast<Delegate<>*>(event)->Add(*this, [] { Say("login"); });
    for (const std::string map : {"map_b1", "map_a1"})
    {
        DevServer::RunCommand(server, "warp " + map + "/square");
        EXPECT_TRUE(FramesUntil([&] { return Map() == map && IsThere(); })) << map;
    }
    EXPECT_EQ(Seen(), "");
}

// The old server's last packet is the move to another server; what it sends afterwards never arrives.
TEST_F(WorldTest, UsedTravelScrollIsGoneAfterMapChange)
{
    constexpr uint32_t Scroll = 22010;
    const GamePlayer& player = GamePlayer::Instance();
    const GameQuest& quests = GameQuest::Instance();
    GameNetworkStream::Instance().SetCharacterSlot(0);
    const glm::uvec2 square(server.Data.atlas.Find("map_b1/square")->at * 100.0f);
    DevServer::RunCommand(server, fmt::format("give {} 1 {} {} 0", Scroll, square.x, square.y));
    // This quest ends with the map change.
    DevServer::RunCommand(server,
                          "send PacketGCQuestInfo Index=77 Flag=3 QuestType=QUEST_PACKET_TYPE_BEGIN Title=Away");
    ASSERT_TRUE(FramesUntil([&] { return player.IsAnyItemById(Scroll) && quests.IsQuest(77); }));
    GameNetworkStream::Instance().SendItemUsePacket(player.GetItemById(Scroll).first);
    ASSERT_TRUE(FramesUntil([&] { return Map() == "map_b1" && IsThere() && quests.GetQuestCount(); }));
    EXPECT_FALSE(player.IsAnyItemById(Scroll) || quests.IsQuest(77));
    EXPECT_TRUE(player.GetItemIndex(0)) << "the other items should stay";
}

TEST_F(WorldTest, PetFollowsToOtherMap)
{
    constexpr uint32_t Egg = 55001;
    GamePlayer& player = GamePlayer::Instance();
    const auto pet = [&] { return player.FindPickPetActor(); };
    const auto isBeside = [&] {
        const auto hero = CharacterManager::Instance().GetMainEntity();
        return pet() && hero && glm::distance(pet()->GetPixelPosition(), hero->GetPixelPosition()) < 4;
    };
    DevServer::RunCommand(server, fmt::format("give {}", Egg));
    ASSERT_TRUE(FramesUntil([&] { return player.IsAnyItemById(Egg); }));
    GameNetworkStream::Instance().SendItemUsePacket(player.GetItemById(Egg).first);
    ASSERT_TRUE(FramesUntil(isBeside));
    DevServer::RunCommand(server, "warp map_b1/square");
    ASSERT_TRUE(FramesUntil([&] { return Map() == "map_b1" && IsThere(); }));
    EXPECT_TRUE(FramesUntil(isBeside));
    GameNetworkStream::Instance().SendItemUsePacket(player.GetItemById(Egg).first);
    EXPECT_TRUE(FramesUntil([&] { return !isBeside(); }));
}

TEST_F(WorldTest, UsedItemsPlayTheirSounds)
{
    Ears ears;
    Object::Create("Camera")->Add<Camera>();
    const auto use = [&](uint32_t item, const char* sound) {
        DevServer::RunCommand(server, fmt::format("give {}", item));
        ASSERT_TRUE(FramesUntil([&] { return GamePlayer::Instance().IsAnyItemById(item); }));
        GameNetworkStream::Instance().SendItemUsePacket(GamePlayer::Instance().GetItemById(item).first);
        EXPECT_TRUE(FramesUntil([&] { return ears.Count(sound) == 1; })) << sound;
    };
    constexpr uint32_t Mask = 70103, Campfire = 27600;
    use(Mask, "sound/cast.ogg");
    use(Campfire, "sound/fire.ogg");
    Frames(30, 0.1);
    EXPECT_TRUE(ears.IsPlaying(ears.Of("sound/fire.ogg")[0])) << "the fire should sound as long as it burns";
}

// The connection is cut after some bytes of a map change. The player is told and can log in again.
TEST_F(WorldTest, PlayerCanLogInAgainAfterCutMapChange)
{
    ConnectionEvents::Instance().EventDisconnect.Add(*this,
                                                     [](bool isRemote, bool) { Say(isRemote ? "lost" : "left"); });
    constexpr size_t All = SIZE_MAX;
    for (const auto& [up, down] :
         {std::pair<size_t, size_t>{0, All}, {150, All}, {All, 50}, {All, 700}, {All, 2000}, {All, 4000}})
    {
        const CuttingRelay relay(server.GamePort(), up, down);
        Seen();
        constexpr uint32_t Here = 127 | 1 << 24;
        Visitor().Send(PacketGCWarp{0, 0, Here, relay.Port()});
        EXPECT_TRUE(FramesUntil([] { return seen.find("lost") != std::string::npos; })) << up << " " << down;
        GameNetworkStream& game = GameNetworkStream::Instance();
        game.SetPhaseOffline(); // as the screen does
        game.ClearNetworkActorManager();
        CharacterManager::Instance().DestroyAll();
        ASSERT_NO_FATAL_FAILURE(Enter("corvane")) << up << " " << down;
    }
}

namespace
{
// Travels to another land and back. All people there stand still.
struct Journeys : WorldTest
{
    Journeys() { server.Data.monsters.spawns.clear(); }
    void SetUp() override
    {
        WorldTest::SetUp();
        GameNetworkStream::Instance().SetCharacterSlot(0);
        for (const DevServer::Companion& one : server.Data.companions)
            server.Data.FindCreature(one.Id)->mind->range = 0;
    }
    std::pair<double, ptrdiff_t> Receive(int journeys) // returns the used memory and the number of living objects
    {
        for (int i = 0; i < journeys; ++i)
            for (const std::string map : {"map_b1", "map_a1"})
            {
                DevServer::RunCommand(server, "warp " + map + "/square");
                EXPECT_TRUE(FramesUntil([&] { return Map() == map && IsThere(); })) << map << " " << i;
            }
        size_t people = 0;
        for (int still = 0; still < 30; ++still) // until all have come
        {
            Frames(1, 0.1);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            if (const size_t now = CharacterManager::Instance().GetEntities().size(); std::exchange(people, now) != now)
                still = 0;
        }
        log.Take();
        EventManager::Instance().Clear(); // quest scripts, which no window here plays to their end
        return {BytesInUse(), LivingThings()};
    }
    void LeaveNothing(int journeys)
    {
        const auto [bytes, living] = Receive(3);
        const auto [bytesAfter, livingAfter] = Receive(journeys);
        fmt::print("{} journeys: {:.2f} MB, then {:.2f}; {} living things, then {}\n", journeys * 2, bytes / 1e6,
                   bytesAfter / 1e6, living, livingAfter);
        EXPECT_EQ(livingAfter, living);
        if (bytes > 0) EXPECT_LT(std::abs(bytesAfter / bytes - 1), 0.01);
    }
};
}

TEST_F(Journeys, JourneysLeaveNothingBehind) { LeaveNothing(3); }
TEST_F(Journeys, DISABLED_TwoHundredJourneysLeaveNothingBehind) { LeaveNothing(100); }
