#include "net/packets/CGPlay.h"
#include "net/packets/GCCharacters.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCCombat.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCQuest.h"
#include "net/packets/GCWorld.h"
#include "net/testing/ExpectWire.h"
#include "testing/Testing.h"

using namespace VuriZaz;
using VuriZaz::Testing::ExpectWire;
using VuriZaz::Testing::ReadWire;
using VuriZaz::Testing::WireSize;

// The values in these packets only have to differ, so that the bytes show each field in its place.
TEST(PlayPackets, RequestsMatchWireBytes)
{
    ExpectWire(PacketCGMove{1, 0, 54, 1234, 567, 1000, 0},
               "07 01 00 36 08 E2 01 00 7C DD 00 00 E8 03 00 00 00 00 00 00");
    ExpectWire(PacketCGSyncPosition{}, "08 03 00");
    const std::vector<PacketCGSyncPositionElement> elements(16); // the most that the client sends at once
    EXPECT_EQ(Pack(PacketCGSyncPosition{elements}).size(), 3 + 16 * 12u);
    ExpectWire(PacketCGAttack{2, 3, 4}, "02 02 03 00 00 00 04 00 00 00 00 00");
    ExpectWire(PacketCGTarget{0x01020304}, "3D 04 03 02 01");
    ExpectWire(PacketCGFlyTargeting{7, 12, -3}, "33 07 00 00 00 B0 04 00 00 D4 FE FF FF");
    ExpectWire(PacketCGItemMove{{INVENTORY, 5}, {EQUIPMENT, 216}, 3}, "0D 01 05 00 02 D8 00 03");
    ExpectWire(PacketCGItemDrop{ItemPos(5), 3, 0}, "14 01 05 00 00 00 00 00 03");
    ExpectWire(PacketCGQuickSlotAdd{2, SLOT_TYPE_SKILL, 9}, "10 02 02 09");
    ExpectWire(PacketCGScriptSelectItem{200}, "72 C8 00 00 00");
    ExpectWire(PacketCGChat{CHAT_TYPE_GUILD, "hi"}, "03 07 00 04 68 69 00");
    ExpectWire(PacketCGWhisper{"Ann", "hi"}, "13 1F 00 41 6E 6E 00*22 68 69 00");
}

TEST(PlayPackets, OversizedValuesAreRejected)
{
    Platform::Testing::CapturedLog log;
    EXPECT_TRUE(Pack(PacketCGRefineItem{284, 0}).empty()) << "truncated, it would refine another item";
    EXPECT_TRUE(Pack(PacketCGQuickSlotAdd{0, SLOT_TYPE_INVENTORY, 284}).empty());
    EXPECT_TRUE(Pack(PacketCGScriptSelectItem{256}).empty());
    EXPECT_TRUE(Pack(PacketCGSyncPosition{{{1, -1, 0}}}).empty());
    EXPECT_TRUE(Pack(PacketCGQuestInputString{std::string(65, 'x')}).empty());
    EXPECT_TRUE(Pack(PacketCGWhisper{std::string(25, 'x'), ""}).empty());
    EXPECT_TRUE(Pack(PacketCGChat{CHAT_TYPE_TALKING, std::string(70000, 'x')}).empty());
    EXPECT_EQ(log.Take().size(), 7u);
}

TEST(PlayPackets, RecordsHaveExpectedSizes)
{
    EXPECT_EQ(WireSize<PacketGCPoints>(), 1036u);
    EXPECT_EQ(WireSize<PacketGCPointChange>(), 14u);
    EXPECT_EQ(WireSize<PacketGCItemSet>(), 41u);
    EXPECT_EQ(WireSize<PacketGCItemSet2>(), 50u);
    EXPECT_EQ(WireSize<PacketGCQuickSlotAdd>(), 3u);
    EXPECT_EQ(WireSize<PacketGCAffectAdd>(), 21u);
    EXPECT_EQ(WireSize<PacketGCAffectRemove>(), 5u);
    EXPECT_EQ(WireSize<PacketGCLoverInfo>(), 26u);
    EXPECT_EQ(WireSize<PacketGCFishing>(), 6u);
    EXPECT_EQ(WireSize<PacketGCCharacterAdd>(), 34u);
    EXPECT_EQ(WireSize<PacketGCCharacterAdd2>(), 81u);
    EXPECT_EQ(WireSize<PacketGCCharacterAdditionalInfo>(), 55u);
    EXPECT_EQ(WireSize<PacketGCCharacterUpdate>(), 36u);
    EXPECT_EQ(WireSize<PacketGCObserverMove>(), 8u);
    EXPECT_EQ(WireSize<PacketGCWarp>(), 14u);
    EXPECT_EQ(WireSize<PacketGCPVP>(), 9u);
    EXPECT_EQ(WireSize<PacketGCMove>(), 23u);
    EXPECT_EQ(WireSize<PacketGCDamageInfo>(), 9u);
    EXPECT_EQ(WireSize<PacketGCChangeSpeed>(), 6u);
    EXPECT_EQ(WireSize<PacketGCCreateFly>(), 9u);
    EXPECT_EQ(WireSize<PacketGCFlyTargeting>(), 16u);
    EXPECT_EQ(WireSize<PacketGCDigMotion>(), 9u);
    EXPECT_EQ(WireSize<PacketGCMotion>(), 10u);
    EXPECT_EQ(WireSize<PacketGCMount>(), 17u);
    EXPECT_EQ(WireSize<PacketGCQuestConfirm>(), 73u);
    EXPECT_EQ(WireSize<PacketGCSpecificEffect>(), 132u);
    EXPECT_EQ(WireSize<PacketGCTargetCreateNew>(), 78u);
    EXPECT_EQ(WireSize<PacketGCTargetUpdate>(), 12u);
}

TEST(PlayPackets, SecondValuesOfRealPointsCount)
{
    PacketWriter writer;
    for (int32_t point = 0; point < POINT_MAX_NUM; ++point)
        writer(point);
    for (const int32_t real : {1000, 1001, 1002, 1003})
        writer(real);
    PacketReader reader(writer.Bytes());
    PacketGCPoints points;
    reader(points);
    EXPECT_EQ(points.Points[250], 250);
    // From POINT_REAL_ST on.
    EXPECT_THAT(std::span(points.Points).subspan(251), testing::ElementsAre(1000, 1001, 1002, 1003));
}

TEST(PlayPackets, AnglesAreMirrored)
{
    const struct
    {
        float sent, read;
    } rows[] = {{0, 180}, {90, 90}, {180, 0}, {270, 270}, {359, 181}, {600, -60}}; // above 540, it's negative
    for (const auto& row : rows)
    {
        PacketWriter writer;
        writer(row.sent);
        PacketReader reader(writer.Bytes());
        float angle = 0;
        reader(mirroredAngle(angle));
        EXPECT_EQ(angle, row.read) << row.sent;
    }
}

TEST(PlayPackets, PositionsAreConvertedFromHundredths)
{
    auto add = ReadWire<PacketGCCharacterAdd>("07 00*3 00*4 39 30 00 00 06 FF FF FF 00*4 06 00*2 64 64 00 01 00*6 80");
    EXPECT_EQ(add.X, 123.45f);
    EXPECT_EQ(add.Y, -2.5f);
    EXPECT_EQ(add.AffectFlag[1], 0x80000000u);
    add.SetPosition(10.9f, -3.7f);
    EXPECT_EQ(add.X, 10);
    EXPECT_EQ(add.Y, -3);
    EXPECT_EQ(ReadWire<PacketGCFlyTargeting>("00*8 39 30 00 00 00*4").X, 12345) << "this one stays in hundredths";
    const auto npcs = ReadWire<PacketGCNPCPosition>("01 00 02 07 00*3 6A FF FF FF C7 00 00 00").NpcPositions;
    EXPECT_EQ(npcs.at(0).X, -1) << "-150 hundredths, rounded towards zero";
    EXPECT_EQ(npcs.at(0).Y, 1);
}

TEST(PlayPackets, FlagsAndTypesDecideWhichFieldsFollow)
{
    EXPECT_EQ(ReadWire<PacketGCQuestInfo>("05 00 00").QuestType, QUEST_PACKET_TYPE_UPDATE);
    EXPECT_EQ(ReadWire<PacketGCQuestInfo>("05 00 01 00").QuestType, QUEST_PACKET_TYPE_END);
    EXPECT_EQ(ReadWire<PacketGCQuestInfo>("05 00 01 02").QuestType, QUEST_PACKET_TYPE_BEGIN);
    const auto timed = ReadWire<PacketGCQuestInfo>("05 00 48 3C 00 00 00 61 00*24");
    EXPECT_EQ(timed.ClockValue, 60);
    EXPECT_EQ(timed.IconFileName, "a");

    EXPECT_FALSE(ReadWire<PacketGCScript>("").IsValid);
    const auto script = ReadWire<PacketGCScript>("01 04 00 07 00 00 00 68 69 00 78");
    EXPECT_TRUE(script.IsValid);
    EXPECT_EQ(script.Message, "hi");
    EXPECT_EQ(script.TargetVID, 7u);
    EXPECT_TRUE(ReadWire<PacketGCScriptBinary>("00 05").QuestRewardItems.empty());
    EXPECT_EQ(ReadWire<PacketGCScriptBinary>("01 01 00*19 02 01 00 00 03 00 00 00").QuestRewardItems.at(0).LimitType,
              REWARD_LIMIT_TYPE_TIME);

    EXPECT_EQ(ReadWire<PacketGCChat>("00 00*13").Message, "");
    EXPECT_EQ(ReadWire<PacketGCChat>("00 00*13 61 00 62").Message, "a");
    EXPECT_THAT(ReadWire<PacketGCChat>("0B 00*13 01 00 62").Buffer, testing::ElementsAre(1, 0, 0x62));
    EXPECT_EQ(ReadWire<PacketGCWhisper>("FF 41 00*24 00*4").Type, WHISPER_TYPE_SYSTEM);
}
