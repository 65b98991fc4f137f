#include "net/packets/CGLogin.h"
#include "net/packets/CGPlay.h"
#include "net/packets/GCLogin.h"
#include "net/testing/ExpectWire.h"

namespace VuriZaz
{
using Testing::ExpectWire;

// The values in these packets only have to differ, so that the bytes show each field in its place.
TEST(LoginPackets, RequestsMatchWireBytes)
{
    ExpectWire(PacketCGHandshake{1, 2, 3}, "FF 01 00 00 00 02 00 00 00 03 00 00 00");
    ExpectWire(PacketCGTimeSync{1, 2, 3}, "FC 01 00 00 00 02 00 00 00 03 00 00 00");
    ExpectWire(PacketCGKeyAgreement{32, 32, {7}}, "FB 20 00 20 00 07 00*255");
    ExpectWire(PacketCGClientVersion{"linux", PacketCGClientVersion::VersionNumber("2.5.1"), "id"},
               "F1 6C 69 6E 75 78 00*28 D5 07 00 00 69 64 00*63");
    ExpectWire(PacketCGLogin3{"me", "pw", {1, 2, 3, 4}},
               "6F 6D 65 00*29 70 77 00*31 01 00 00 00 02 00 00 00 03 00 00 00 04 00 00 00");
    ExpectWire(PacketCGLogin2{"me", 7, {1, 2, 3, 4}, "pw"},
               "6D 6D 65 00*29 07 00 00 00 01 00 00 00 02 00 00 00 03 00 00 00 04 00 00 00");
    // Without a login key, the password takes the place of both keys. Such a packet can't be read back.
    EXPECT_EQ(Testing::ToHex(Pack(PacketCGLogin2{"me", 0, {1}, "pw"})),
              Testing::ToHex(Testing::FromHex("6D 6D 65 00*29 70 77 00*31")));
    ExpectWire(PacketCGPlayerCreate{1, "Eo", 8, 2, 3, 4, 5, 6}, "04 01 45 6F 00*23 08 00 02 03 04 05 06");
    ExpectWire(PacketCGDestroyCharacter{4, "12345678"}, "05 04 31 32 33 34 35 36 37 38 00");
    ExpectWire(PacketCGEmpire{EMPIRE_C}, "5A 03");
    ExpectWire(PacketCGPlayerSelect{4}, "06 04");
    ExpectWire(PacketCGEnterGame{}, "0A");
}

TEST(LoginPackets, PrintHidesSecrets)
{
    EXPECT_EQ(Print(PacketCGLogin3{"me", "pw", {1}}), "{Username: \"me\", Password: ***, SecurityKey: ***}");
    EXPECT_EQ(Print(PacketCGChat{CHAT_TYPE_TALKING, "/mall_password 1234"}),
              "{Type: CHAT_TYPE_TALKING, Message: \"/mall_password ***\"}");
}

TEST(LoginPackets, VersionNumberNeedsTwoParts)
{
    EXPECT_EQ(PacketCGClientVersion::VersionNumber("10.0"), 10000u); // 10 * 1000 + 0
    EXPECT_THROW(PacketCGClientVersion::VersionNumber("10"), PacketError);
}

TEST(LoginPackets, ResponsesMatchWireBytes)
{
    ExpectWire(PacketGCHandshake{1, 2, 3}, "FF 01 00 00 00 02 00 00 00 03 00 00 00");
    ExpectWire(PacketKeyAgreement{32, 33, {7}}, "FB 20 00 21 00 07 00*63");
    ExpectWire(PacketKeyAgreementCompleted{{1, 2, 3}}, "FA 01 02 03");
    ExpectWire(PacketGCPing{10, {1}}, "2C 0A 00 00 00 01 00*8191");
    ExpectWire(PacketGCAuthSuccess{0x01020304, 1}, "96 04 03 02 01 01");
    ExpectWire(PacketGCLoginFailure{"NOID", true, "bad", 5}, "07 4E 4F 49 44 00*5 01 62 61 64 00*253 05 00 00 00");
    ExpectWire(PacketGCChangeName{5, "Eo"}, "6B 05 00 00 00 45 6F 00*23");
    // Positions are sent in hundredths: 123 as 12300, which is 0x300C.
    ExpectWire(
        PacketGCMainCharacter4_BGM_VOL{1, 2, "Eo", "song", 0.5f, 123, -123, 0, EMPIRE_B, 1},
        "8A 01 00 00 00 02 00 45 6F 00*23 73 6F 6E 67 00*21 00 00 00 3F 0C 30 00 00 F4 CF FF FF 00 00 00 00 02 01");

    const SimplePlayerInformation slot{.Id = 1,
                                       .Name = "Eo",
                                       .Job = MAIN_RACE_WOLFMAN_M,
                                       .Level = 2,
                                       .PlayMinutes = 3,
                                       .Stat_STR = 4,
                                       .Stat_VIT = 5,
                                       .Stat_DEX = 6,
                                       .Stat_INT = 7,
                                       .MainPartId = 8,
                                       .ChangeName = true,
                                       .HairPartId = 9,
                                       .AccePartId = -1,
                                       .Dummy = {1, 2, 3, 4},
                                       .X = 10,
                                       .Y = 11,
                                       .Addr = 0x0100007F,
                                       .Port = 13000,
                                       .SkillGroup = 1};
    ExpectWire(PacketGCPlayerCreateSuccess{4, slot},
               "08 04 01 00 00 00 45 6F 00*23 08 02 03 00 00 00 04 05 06 07 08 00 01 09 00 FF FF 01 02 03 04 "
               "0A 00 00 00 0B 00 00 00 7F 00 00 01 C8 32 01");
    // The lists of five slots, guild IDs and guild names follow each other; the last 8 bytes are Handle and RandomKey.
    PacketGCLoginSuccess success;
    success.SimplePlayerInformation[4].SkillGroup = 9;
    success.GuildIds[0] = 2;
    success.GuildNames[4].Value = "G";
    ExpectWire(success, "20 00*324 09 02 00*19 00*52 47 00*12 00*8");
    ExpectWire(success, "06 00*324 09 02 00*19 00*52 47 00*12 00*8", Opcode::HEADER_GC_LOGIN_SUCCESS3);
}

TEST(LoginPackets, PacketsHaveExpectedSizes)
{
    const auto size = [](const auto& packet) { return Pack(packet).size() - 1; };
    EXPECT_EQ(size(PacketGCBindUDP{}), 6u);
    EXPECT_EQ(size(PacketGCLoginKey{}), 4u);
    EXPECT_EQ(size(PacketGCEmpire{}), 1u);
    EXPECT_EQ(size(PacketGCCreateFailure{}), 1u);
    EXPECT_EQ(size(PacketGCDestroyCharacterSuccess{}), 1u);
    EXPECT_EQ(size(PacketGCMainCharacter{}), 44u);
    EXPECT_EQ(size(PacketGCMainCharacter2_EMPIRE{}), 45u);
    EXPECT_EQ(size(PacketGCMainCharacter3_BGM{}), 70u);
}
}
