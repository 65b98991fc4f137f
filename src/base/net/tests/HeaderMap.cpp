#include "core/Items.h"
#include "net/packets/GCLogin.h"
#include "net/testing/ExpectWire.h"
#include "testing/Testing.h"

using namespace Platform::Testing;

namespace VuriZaz
{
namespace
{
struct Chat
{
    static constexpr auto Header = Opcode::HEADER_GC_CHAT;
    static constexpr auto Framing = PacketFraming::Dynamic;
    uint8_t _type = 0;
    std::vector<ItemPos> _places;
    static void Fields(auto& self, auto&& wire) { wire(self._type, rest(self._places)); }
};
struct Mail // its length is ignored
{
    static constexpr auto Header = Opcode::HEADER_GC_MAIL;
    static constexpr auto Framing = PacketFraming::IgnoredLength;
    std::vector<uint16_t> _mails;
    static void Fields(auto& self, auto&& wire) { wire(counted<uint32_t>(self._mails)); }
};

struct HeaderMap : testing::Test
{
    HeaderMap() { map.Add<Chat, Mail, PacketGCPhase, PacketGCBlank>(); }
    // Parses all packets of a stream that arrives in two pieces. Returns them as text, then the number of bytes left.
    std::string ParseAll(std::span<const uint8_t> stream, size_t cut)
    {
        std::string all;
        size_t done = 0;
        for (const size_t arrived : {cut, stream.size()})
            while (true)
            {
                const auto parsed = map.ParseResponse(stream.first(arrived).subspan(done));
                if (!parsed.size) break;
                done += parsed.size;
                if (parsed.packet) all += parsed.packet->Print();
            }
        return all + std::to_string(stream.size() - done);
    }
    std::string Failure(std::string_view hex)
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
    for (size_t cut = 0; cut <= stream.size(); ++cut)
        ASSERT_EQ(ParseAll(stream, cut), "{Type: PHASE_GAME}{_type: 2, _places: [{WindowType: SAFEBOX, Cell: "
                                         "1}]}{}{_mails: [7 8]}{Type: PHASE_HANDSHAKE}3")
            << cut;
}

TEST_F(HeaderMap, BrokenPacketsEndTheConnection)
{
    EXPECT_EQ(Failure("04 02 00"), "A packet of 2 bytes");
    EXPECT_EQ(Failure("04 03 00 01"), "The packet ends too early") << "must not read the next packet";
    EXPECT_EQ(Failure("04 06 00 01 03 01 00"), "The packet ends too early");
    EXPECT_EQ(Failure("AA 07 00 00 00 01 00"), "7") << "waits for more, without reserving memory";
    EXPECT_EQ(Failure("AA 07 00 01 00 01 00"), "A list of 65537 is longer than any packet");
    EXPECT_TRUE(log.Take().empty()) << "the channel logs these, as it knows the connection";

    EXPECT_EQ(Failure("0C"), "Unhandled packet: 12");
    EXPECT_EQ(Failure("24"), "Unhandled packet: HEADER_GC_MOTION");
    EXPECT_EQ(log.Take().size(), 2u);
    EXPECT_THROW(map.Add<Chat>(), std::logic_error);
}

TEST_F(HeaderMap, SizesAreKnown)
{
    const auto size = [](Opcode::Response header) { return PacketHeaderMap::All().GetSize(header).value_or(-1); };
    EXPECT_EQ(size(Opcode::HEADER_GC_CHARACTER_ADD), 34);
    EXPECT_EQ(size(Opcode::HEADER_GC_LOGIN_FAILURE), 9) << "the record has grown since";
    EXPECT_EQ(size(Opcode::HEADER_GC_CHAT), 0);
    EXPECT_TRUE(log.Take().empty());
    EXPECT_EQ(size(Opcode::HEADER_GC_MOTION), -1);
    EXPECT_EQ(log.Take().size(), 1u);
}
}
