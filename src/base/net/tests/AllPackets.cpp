#include "net/PacketHeaderMap.h"
#include "testing/Testing.h"
#include <random>
#include <sstream>

using namespace VuriZaz;

namespace
{
using Bytes = std::vector<uint8_t>;
using Parse = PacketHeaderMap::ParseResult (PacketHeaderMap::*)(std::span<const uint8_t>) const;

// Returns null for an invalid or incomplete packet, and throws for an unknown header.
std::unique_ptr<IncomingPacket> ParseFrom(Parse parse, const Bytes& bytes)
{
    try
    {
        return (PacketHeaderMap::All().*parse)(bytes).packet;
    }
    catch (const UnknownPacket&)
    {
        throw;
    }
    catch (const PacketError&)
    {
        return nullptr;
    }
}

// Returns random bytes that are a valid packet quite often.
Bytes RandomPacket(uint8_t header, std::mt19937& random)
{
    constexpr size_t LongSize = 9000; // enough for a ping, the longest packet
    const bool isLong = random() % 8 == 0;
    Bytes bytes(isLong ? LongSize : 4 + random() % 1800);
    for (uint8_t& byte : bytes)
        byte = random() % 8 == 0; // few bits, so that positions stay small enough for exact floats
    bytes[0] = header;
    // Many packets have a subheader in their first byte or after their length, so both bytes get small numbers.
    constexpr uint32_t Subheaders = 28;
    bytes[1] = bytes[3] = random() % Subheaders;
    const bool hasLength = random() % 4 != 0;
    if (hasLength)
    {
        bytes[1] = uint8_t(bytes.size());
        bytes[2] = uint8_t(bytes.size() >> 8);
    }
    return bytes;
}

// Reads random packets, writes them and reads them again. Returns how many could be read; -1 for an unknown header.
int CountRoundTrips(Parse parse, uint8_t header)
try
{
    std::mt19937 random(header);
    int count = 0;
    for (int attempt = 0; attempt < 200; ++attempt)
    {
        const auto first = ParseFrom(parse, RandomPacket(header, random));
        if (!first) continue;
        const auto second = ParseFrom(parse, first->Pack());
        EXPECT_EQ(second ? second->Print() : "nothing", first->Print()) << int(header);
        ++count;
    }
    return count;
}
catch (const UnknownPacket&)
{
    return -1;
}
}

// The sizes that the servers send, as HEADER:BYTES without the header byte; "any" = with a length. The client may know
// further packets.
TEST(AllPackets, ResponseSizesMatchServers)
{
    const auto& map = PacketHeaderMap::All();
    std::istringstream known("0:0 1:34 2:4 3:23 4:any 5:any 6:418 7:270 8:66 9:1 10:1 11:0 13:4 14:4 15:44 16:1036 "
                             "17:14 18:6 19:36 20:41 21:50 25:37 26:20 27:4 "
                             "28:3 29:1 30:2 31:33 32:418 34:any 38:any 39:37 40:any 41:9 42:46 44:8196 45:any 46:73 "
                             "47:any 62:8 63:5 65:14 69:16 70:9 71:16 72:255 "
                             "74:any 75:any 76:1530 77:4 78:29 79:20 80:4 81:any 82:0 83:1 84:4 85:50 86:1 87:0 88:1 "
                             "89:6 90:1 91:8 92:8 98:8 99:1220 101:0 106:4 "
                             "107:29 111:5 112:1 113:45 114:5 115:any 117:36 118:4 119:59 121:1 122:1 123:12 124:4 "
                             "125:78 126:21 127:5 128:50 129:1 130:any 131:26 "
                             "132:1 134:9 135:9 136:55 137:70 138:74 150:5 170:any 171:37 172:5 208:132 215:22 246:any "
                             "250:3 251:68 252:0 253:1 255:12 ");
    for (std::string response; known >> response;)
    {
        const int header = std::stoi(response);
        Bytes zeros(10'000);
        zeros[0] = uint8_t(header);
        const bool hasLength = map.IsDynamicPacket(Opcode::Response(header));
        const std::string size = hasLength ? "any" : fmt::to_string(map.ParseResponse(zeros).size - 1);
        EXPECT_EQ(fmt::format("{}:{}", header, size), response);
    }
}

TEST(AllPackets, PacketsRoundTrip)
{
    const Platform::Testing::CapturedLog log;
    for (int header = 1; header < 256; ++header)
    {
        EXPECT_NE(CountRoundTrips(&PacketHeaderMap::ParseResponse, uint8_t(header)), 0) << header;
        EXPECT_NE(CountRoundTrips(&PacketHeaderMap::ParseRequest, uint8_t(header)), 0) << header;
    }
}
