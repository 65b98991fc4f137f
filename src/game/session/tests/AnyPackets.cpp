#include "model/GamePlayer.h"
#include "model/QuestManager.h"
#include "net/PacketHeaderMap.h"
#include "session/GameNetworkStream.h"
#include "testing/FakeWorld.h"
#include "testing/GameApplication.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
std::vector<uint8_t> AnyBytes(uint8_t header, std::mt19937& random)
{
    std::vector<uint8_t> bytes(random() % 4 ? 9000 : 4 + random() % 300);
    const uint32_t usual = random() % 3; // small numbers, small numbers and zeros, or anything
    for (uint8_t& byte : bytes) byte = uint8_t(usual == 0 ? random() % 8 : usual == 1 ? random() % 8 == 0 : random());
    bytes[0] = header;
    bytes[1] = uint8_t(bytes.size());
    bytes[2] = uint8_t(bytes.size() >> 8);
    bytes[3] = uint8_t(random() % 28); // what kind, for packets of many
    return bytes;
}

std::unique_ptr<IncomingPacket> TakeAny(uint8_t header, std::mt19937& random)
{
    try
    {
        return PacketHeaderMap::All().TakeResponse(AnyBytes(header, random)).packet;
    }
    catch (const PacketError&)
    {
        return nullptr; // closes the connection
    }
}

struct AnyPackets : GameApplication
{
    AnyPackets()
    {
        Start();
        world.emplace().Add(hero);
        map.emplace();
        GamePlayer::Instance().SetMainCharacterIndex(hero.VID);
        Object::Create("Quests")->Add<QuestManager>();
        GameNetworkStream::IsMapReady = [] { return true; };
        GameNetworkStream::Instance().SetPhase(Phase_Game);
    }
    ~AnyPackets() override
    {
        GameNetworkStream::IsMapReady = [] { return false; };
    }
    RecordedCrash crash;
    FakeEntity hero{1};
    std::optional<FakeCharacters> world;
    std::optional<FakeMap> map;
};
}

// Each repetition tries others: `--gtest_repeat=400` are a million of them.
TEST_F(AnyPackets, LeaveAModelThatAnswers)
{
    static uint32_t seed = 0;
    std::mt19937 random(++seed);
    for (int i = 0; i < 2500; ++i)
    {
        const auto header = uint8_t(1 + random() % 255);
        if (!PacketHeaderMap::All().Knows(Opcode::Response(header)) || header == Opcode::HEADER_GC_PHASE) continue;
        auto packet = TakeAny(header, random);
        if (!packet) continue;
        GameNetworkStream::Instance().ProcessPacket(std::move(packet));
        GameNetworkStream::Instance().Update();
        EXPECT_EQ(Seen().find("report:"), std::string::npos) << int(header);
    }
}
