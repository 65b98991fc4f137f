#include "OtherPlayer.h"
#include "WorldTest.h"
#include "actors/IActor.h"
#include "core/Angles.h"
#include "drawing/Camera.h"
#include "model/EventManager.h"
#include "model/GameQuest.h"
#include "model/events/ConnectionEvents.h"
#include "net/packets/GCCharacters.h"
#include "server/Console.h"
#include "testing/FakeSpeakers.h"
#include "testing/FaultyProxy.h"
#include "testing/Memory.h"

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::Testing::FaultyProxy;

// The surroundings of the player on a map, and map changes.
namespace
{
struct MapTravel : WorldTest
{
    void SetUp() override
    {
        WorldTest::SetUp();
        GameNetworkStream::Instance().SetCharacterSlot(0); // the character that enters the next map
    }
    void TravelTo(const std::string& map)
    {
        DevServer::RunCommand(server, "warp " + map + "/square");
        EXPECT_TRUE(FramesUntil([&] { return CurrentMap() == map && IsInGame(); })) << map;
    }
};
}

TEST_F(MapTravel, MapShowsPlayerAndNpcs)
{
    const CharacterManager& characters = CharacterManager::Instance();
    const auto hero = characters.GetMainEntity();
    EXPECT_EQ(CurrentMap(), "map_a1");
    EXPECT_EQ(hero->GetName(), GamePlayer::Instance().GetName());
    const glm::vec3 position = hero->GetPixelPosition();
    EXPECT_NEAR(position.y, MapManager::Instance().GetHeight(position.x, position.z), 0.1f);
    EXPECT_TRUE(FramesUntil([&] { return bool(characters.GetEntity("Bram the Smith")); }));

    constexpr int32_t MapSize = 1024;
    EXPECT_FALSE(characters.GetNPCPositions().empty());
    for (const PacketNpcPosition& npc : characters.GetNPCPositions())
        EXPECT_TRUE(npc.X >= 0 && npc.Y >= 0 && npc.X < MapSize && npc.Y < MapSize)
            << npc.NpcId << " is outside of the map, at " << npc.X << " " << npc.Y;
}

TEST_F(MapTravel, FishingLineLandsInWater)
{
    const MapManager& map = MapManager::Instance();
    const auto hero = CharacterManager::Instance().GetMainEntity();
    for (float z = 70; z < 120; ++z) // along the bank of a lake
    {
        glm::vec3 position(-380, 0, z);
        while (!map.IsAttrOn(position.x - 4, z, AttrFlags::Water))
            --position.x;
        hero->SetPixelPosition(position, false);
        hero->GetActor()->SetAdvancingRotation(std::fmod(z * 50, 360.0f)); // also facing away from the water

        constexpr int32_t DegreesPerStep = 5; // the server receives only multiples of it
        const auto rotation = int32_t(ClampDegree(float(hero->GetFishingRot().value())));
        const auto sentRotation = float(rotation / DegreesPerStep * DegreesPerStep);
        const glm::vec3 lineEnd = position + FromAngles({0, sentRotation, 0}) * glm::vec3(0, 0, 6);
        EXPECT_TRUE(map.IsAttrOn(lineEnd.x, lineEnd.z, AttrFlags::Water)) << "z " << z << ", angle " << sentRotation;
    }
}

TEST_F(MapTravel, ArrivingPlayersSeeOthersFish)
{
    OtherPlayer selka(server);
    constexpr uint32_t Rod = 27400;
    selka.connection->inventory.Put(ItemPos(Equipment_Weapon), DevServer::MakeItem(Rod, 1));
    const Tick now = Clock::Ticks();
    SteppedClock clock; // on a slow machine, the fish would have bitten and gone before the client shows the angler
    clock.now = now;
    const auto playUntil = [&](auto condition) {
        return FramesUntil([&] {
            clock.Step(0.001);
            return condition();
        });
    };
    const auto angler = [&] { return CharacterManager::Instance().GetEntity(selka.vid); };
    const auto isFishing = [&] { return angler() && angler()->IsFishing(); };
    selka.Send(PacketCGFishing{18}); // to one side, so that a mirrored direction would be a wrong one
    ASSERT_TRUE(playUntil(isFishing));
    const float rotation = angler()->GetRotation();
    const Ref<IGameEntity> old = angler();
    selka.connection->Body().Reappear(); // as for a client that has just arrived
    ASSERT_TRUE(playUntil([&] { return !old && angler(); }));
    EXPECT_NEAR(std::remainder(angler()->GetRotation() - rotation, 360), 0, 1);
    EXPECT_TRUE(playUntil(isFishing));
}

TEST_F(MapTravel, UsedItemsPlayTheirSounds)
{
    VoiceRecorder voices;
    Object::Create("Camera")->Add<Camera>();
    constexpr uint32_t Mask = 70103, Campfire = 27600;
    for (const auto& [item, sound] : {std::pair(Mask, "sound/cast.ogg"), std::pair(Campfire, "sound/fire.ogg")})
    {
        ASSERT_NO_FATAL_FAILURE(GiveItem(item));
        UseItem(item);
        EXPECT_TRUE(FramesUntil([&] { return voices.Count(sound) == 1; })) << sound;
    }
    Frames(30, 0.1);
    EXPECT_TRUE(voices.IsPlaying(voices.Of("sound/fire.ogg")[0])) << "the fire should sound as long as it burns";
}

TEST_F(MapTravel, MapChangeShowsNoLogin)
{
    LoginEvents& login = LoginEvents::Instance();
    for (Delegate<>* event :
         {&login.EventOnHandShake, &login.EventOnLoginStart, &login.EventOnCharacterSelect, &login.EventOnEmpireSelect})
        event->Add(*this, [] { RecordEvent("login"); });
    TravelTo("map_b1");
    TravelTo("map_a1");
    EXPECT_EQ(TakeEvents(), "");
}

// The old server's last packet is the move to another server; what it sends afterwards never arrives.
TEST_F(MapTravel, UsedTravelScrollIsGoneAfterMapChange)
{
    constexpr uint32_t Scroll = 22010;
    constexpr int QuestId = 77; // this quest ends with the map change
    const GamePlayer& player = GamePlayer::Instance();
    const GameQuest& quests = GameQuest::Instance();
    const glm::uvec2 destination(server.GameWorld.atlas.Find("map_b1/square")->position *
                                 100.0f); // hundredths, as in the scroll's sockets
    DevServer::RunCommand(server, fmt::format("give {} 1 {} {} 0", Scroll, destination.x, destination.y));
    // Flag=3: the packet contains QuestType and Title.
    DevServer::RunCommand(
        server,
        fmt::format("send PacketGCQuestInfo Index={} Flag=3 QuestType=QUEST_PACKET_TYPE_BEGIN Title=Away", QuestId));
    ASSERT_TRUE(FramesUntil([&] { return player.IsAnyItemById(Scroll) && quests.IsQuest(QuestId); }));

    UseItem(Scroll);
    ASSERT_TRUE(FramesUntil([&] { return CurrentMap() == "map_b1" && IsInGame() && quests.GetQuestCount(); }));
    EXPECT_FALSE(player.IsAnyItemById(Scroll));
    EXPECT_FALSE(quests.IsQuest(QuestId));
    EXPECT_TRUE(player.GetItemIndex(0)) << "the other items should stay";
}

TEST_F(MapTravel, PetFollowsToOtherMap)
{
    constexpr uint32_t Egg = 55001;
    const auto isPetBesidePlayer = [] {
        const auto pet = GamePlayer::Instance().FindPickPetActor();
        const auto hero = CharacterManager::Instance().GetMainEntity();
        return pet && hero && glm::distance(pet->GetPixelPosition(), hero->GetPixelPosition()) < 4;
    };
    ASSERT_NO_FATAL_FAILURE(GiveItem(Egg));
    UseItem(Egg);
    ASSERT_TRUE(FramesUntil(isPetBesidePlayer));
    TravelTo("map_b1");
    EXPECT_TRUE(FramesUntil(isPetBesidePlayer));
    UseItem(Egg);
    EXPECT_TRUE(FramesUntil([&] { return !isPetBesidePlayer(); })) << "the egg should also send the pet away";
}

// The connection is cut after some bytes of a map change. The player is notified and can log in again.
TEST_F(MapTravel, PlayerCanLogInAgainAfterCutMapChange)
{
    constexpr size_t Unlimited = SIZE_MAX;
    constexpr uint32_t Localhost = 127 | 1 << 24; // 127.0.0.1
    const struct
    {
        size_t bytesToServer, bytesToClient;
    } rows[] = {{0, Unlimited},   {150, Unlimited},  {Unlimited, 50},
                {Unlimited, 700}, {Unlimited, 2000}, {Unlimited, 4000}};
    int losses = 0;
    ConnectionEvents::Instance().EventDisconnect.Add(*this, [&](bool isRemote, bool) { losses += isRemote; });
    for (const auto& row : rows)
    {
        SCOPED_TRACE(
            fmt::format("cut after {} bytes to the server, {} to the client", row.bytesToServer, row.bytesToClient));
        const FaultyProxy relay(server.GamePort(), row.bytesToServer, row.bytesToClient);
        losses = 0;
        ServerPlayer().Send(PacketGCWarp{.Addr = Localhost, .Port = relay.Port()});
        EXPECT_TRUE(FramesUntil([&] { return losses > 0; }));
        GameNetworkStream& game = GameNetworkStream::Instance();
        game.SetPhaseOffline(); // the phase and the direct enter mode outlast the connection
        game.ClearNetworkActorManager();
        CharacterManager::Instance().DestroyAll();
        ASSERT_NO_FATAL_FAILURE(EnterGame("corvane"));
    }
}

namespace
{
// Travels to another map and back, again and again. All characters there stand still.
struct Journeys : MapTravel
{
    Journeys() { server.GameWorld.monsters.spawns.clear(); }
    void SetUp() override
    {
        MapTravel::SetUp();
        for (const DevServer::Companion& companion : server.GameWorld.companions)
            server.GameWorld.FindEntity(companion.Id)->ai->range = 0;
    }

    struct Usage
    {
        double bytes;
        ptrdiff_t objects; // and components, routines and other owners of event handlers
    };
    Usage UsageAfter(int journeys)
    {
        for (int i = 0; i < journeys; ++i)
        {
            TravelTo("map_b1");
            TravelTo("map_a1");
        }
        WaitForAllCharacters();
        log.Take();
        EventManager::Instance().Clear(); // quest scripts, which no window here plays to their end
        return {BytesInUse(), CountReferables()};
    }
    static void WaitForAllCharacters() // until no new one has appeared for 30 frames
    {
        size_t count = 0;
        for (int unchangedFrames = 0; unchangedFrames < 30; ++unchangedFrames)
        {
            Frames(1, 0.1);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            const size_t newCount = CharacterManager::Instance().GetEntities().size();
            if (newCount != count) unchangedFrames = 0;
            count = newCount;
        }
    }
    void ExpectNoLeaks(int journeys)
    {
        const Usage before = UsageAfter(3); // the first journeys fill caches
        const Usage after = UsageAfter(journeys);
        fmt::print("{} journeys: {:.2f} MB, then {:.2f}; {} objects, then {}\n", journeys * 2, before.bytes / 1e6,
                   after.bytes / 1e6, before.objects, after.objects);
        EXPECT_EQ(after.objects, before.objects);
        if (before.bytes > 0) EXPECT_LT(std::abs(after.bytes / before.bytes - 1), 0.01); // 0 = can't be measured
    }
};
}

TEST_F(Journeys, JourneysLeaveNothingBehind) { ExpectNoLeaks(3); }
TEST_F(Journeys, DISABLED_TwoHundredJourneysLeaveNothingBehind) { ExpectNoLeaks(100); }
