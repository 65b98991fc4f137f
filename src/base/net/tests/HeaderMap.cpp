#include "core/Items.h"
#include "net/packets/GCLogin.h"
#include "net/testing/ExpectWire.h"
#include "testing/Testing.h"

using namespace Platform::Testing;

namespace VuriZaz
{
namespace
{
struct ChatPacket
{
    static constexpr auto Header = Opcode::HEADER_GC_CHAT;
    static constexpr auto Framing = PacketFraming::Dynamic;
    uint8_t _type = 0;
    std::vector<ItemPos> _positions;
    static void Fields(auto& self, auto&& wire) { wire(self._type, rest(self._positions)); }
};
struct MailPacket
{
    static constexpr auto Header = Opcode::HEADER_GC_MAIL;
    static constexpr auto Framing = PacketFraming::IgnoredLength;
    std::vector<uint16_t> _mails;
    static void Fields(auto& self, auto&& wire) { wire(counted<uint32_t>(self._mails)); }
};

struct HeaderMap : testing::Test
{
    HeaderMap() { map.Add<ChatPacket, MailPacket, PacketGCPhase, PacketGCBlank>(); }
    // Parses all packets of a stream that arrives in two pieces, the first with `firstSize` bytes. Returns the packets
    // as text, then the number of bytes that are left.
    std::string ParseAll(std::span<const uint8_t> stream, size_t firstSize)
    {
        std::string packets;
        size_t parsedSize = 0;
        for (const size_t receivedSize : {firstSize, stream.size()})
            while (true)
            {
                const auto result = map.ParseResponse(stream.first(receivedSize).subspan(parsedSize));
                if (!result.size) break;
                parsedSize += result.size;
                if (result.packet) packets += result.packet->Print();
            }
        return packets + std::to_string(stream.size() - parsedSize);
    }
    // Returns the error, or what has been parsed without one.
    std::string ParseOrFail(std::string_view hex)
    {
        try
        {
            const auto bytes = Testing::FromHex(hex);
            return ParseAll(bytes, bytes.size());
        }
        catch (const PacketError& e)
        {
            return e.what();
        }
    }
    PacketHeaderMap map;
    CapturedLog log;
};
}

TEST_F(HeaderMap, PacketsAreParsedOnceComplete)
{
    const auto stream =
        Testing::FromHex("00 00 FD 05 04 07 00 02 03 01 00 FC AA 03 00 02 00 00 00 07 00 08 00 FD 01 04 04 00");
    // The last packet isn't complete: 3 bytes are left.
    const std::string expected = "{Type: PHASE_GAME}{_type: 2, _positions: [{WindowType: SAFEBOX, Cell: 1}]}{}"
                                 "{_mails: [7 8]}{Type: PHASE_HANDSHAKE}3";
    for (size_t firstSize = 0; firstSize <= stream.size(); ++firstSize)
        ASSERT_EQ(ParseAll(stream, firstSize), expected) << firstSize;
}

TEST_F(HeaderMap, BrokenPacketsEndTheConnection)
{
    EXPECT_EQ(ParseOrFail("04 02 00"), "A packet of 2 bytes");
    EXPECT_EQ(ParseOrFail("04 03 00 01"), "The packet ends too early") << "must not read the next packet";
    EXPECT_EQ(ParseOrFail("04 06 00 01 03 01 00"), "The packet ends too early");
    // 65536 numbers of two bytes are as long as the largest packet.
    EXPECT_EQ(ParseOrFail("AA 07 00 00 00 01 00"), "7") << "waits for more, without reserving memory";
    EXPECT_EQ(ParseOrFail("AA 07 00 01 00 01 00"), "A list of 65537 is longer than any packet");
    EXPECT_TRUE(log.Take().empty()) << "the channel logs these, as it knows the connection";

    EXPECT_EQ(ParseOrFail("0C"), "Unhandled packet: 12");
    EXPECT_EQ(ParseOrFail("24"), "Unhandled packet: HEADER_GC_MOTION");
    EXPECT_EQ(log.Take().size(), 2u);
    EXPECT_THROW(map.Add<ChatPacket>(), std::logic_error);
}

TEST_F(HeaderMap, GetSizeReturnsBytesBehindHeader)
{
    const auto size = [](Opcode::Response header) { return PacketHeaderMap::All().GetSize(header).value_or(-1); };
    EXPECT_EQ(size(Opcode::HEADER_GC_CHARACTER_ADD), 34);
    EXPECT_EQ(size(Opcode::HEADER_GC_LOGIN_FAILURE), 9) << "the older size, as the packet has got more fields since";
    EXPECT_EQ(size(Opcode::HEADER_GC_CHAT), 0) << "its size varies";
    EXPECT_TRUE(log.Take().empty());
    EXPECT_EQ(size(Opcode::HEADER_GC_MOTION), -1) << "this header has no packet type";
    EXPECT_EQ(log.Take().size(), 1u);
}
}
