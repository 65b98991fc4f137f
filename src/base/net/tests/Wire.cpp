#include "core/Items.h"
#include "net/GamePacket.h"
#include "net/testing/ExpectWire.h"
#include "testing/Testing.h"

using namespace Platform::Testing;

namespace VuriZaz
{
using Testing::ExpectWire;

// Has a field of each wire format.
struct Everything
{
    static constexpr auto Header = Opcode::HEADER_GC_CHAT;
    static constexpr auto Framing = PacketFraming::Dynamic;
    ItemPos _pos;
    bool _one = false, _any = false;
    EnumRace _race = MAIN_RACE_WARRIOR_M;
    float _x = 0;
    int32_t _y = 0;
    std::string _name, _friend;
    std::optional<int16_t> _maybe;
    std::vector<PlayerItemAttribute> _attributes;
    std::vector<uint8_t> _bytes;
    std::string _rest;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self._pos, boolIs1(self._one), boolNonZero(self._any), as<uint8_t>(self._race), hundredths(self._x),
             hundredths(self._y), secret(text<4>(self._name)), countedText<uint8_t>(self._friend), pad(2), self._maybe,
             counted<uint16_t>(self._attributes), times(self._bytes, 2), restText(self._rest));
    }
};

TEST(Wire, FieldsAreWrittenAsDeclared)
{
    const Everything full{._pos = {SAFEBOX, 258},
                          ._one = true,
                          ._any = true,
                          ._race = MAIN_RACE_SURA_W,
                          ._x = -2.5f,
                          ._y = 7,
                          ._name = "ab",
                          ._friend = "\u0080ñ",
                          ._maybe = -2,
                          ._attributes = {{1, -20}},
                          ._bytes = {5, 6},
                          ._rest = "hi"};
    ExpectWire(full, "04 26 00 03 02 01 01 01 06 06 FF FF FF BC 02 00 00 61 62 00 00 02 80 F1 00 00 FE FF 01 00 01 EC "
                     "FF 05 06 68 69 00");
    EXPECT_EQ(Print(full),
              "{_pos: {WindowType: SAFEBOX, Cell: 258}, _one: true, _any: true, _race: MAIN_RACE_SURA_W, _x: -2.5, _y: "
              "7, _name: ***, "
              "_friend: \"\\x80ñ\", _maybe: -2, _attributes: [{Type: 1, Value: -20}], _bytes: [5 6], _rest: \"hi\"}");
}

struct Flags
{
    bool _one = false, _any = false;
    int32_t _cut = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(boolIs1(self._one), boolNonZero(self._any), hundredths(self._cut));
    }
};

// Servers may send other values for true than 1, and positions between whole units.
TEST(Wire, ReadingAcceptsValuesThatAreNeverWritten)
{
    Flags flags;
    const auto bytes = Testing::FromHex("02 02 6A FF FF FF"); // -150
    PacketReader reader(bytes);
    reader(flags);
    EXPECT_EQ(Print(flags), "{_one: false, _any: true, _cut: -1}");
}

TEST(Wire, TextsHaveFixedWidth)
{
    // Returns the text, followed by the number of bytes that are left.
    const auto read = [](std::string_view hex) {
        const auto bytes = Testing::FromHex(hex);
        std::string value;
        PacketReader reader(bytes);
        reader(text<5>(value));
        return value + std::to_string(reader.Left());
    };
    EXPECT_EQ(read("61 62 00 63 64 65"), "ab1") << "what follows the first NUL is dropped";
    EXPECT_EQ(read("61 62 63 64 80"), "abcd\u00800") << "no NUL is needed, and 80 is no euro sign";
    EXPECT_EQ(read("00*5"), "0");
    EXPECT_THROW(read("61 62 00 63"), EndOfData);

    const auto written = [](std::string value) {
        PacketWriter writer;
        writer(text<5>(value));
        return Testing::ToHex(writer.Bytes());
    };
    EXPECT_EQ(written(""), "00 00 00 00 00");
    // Latin-1 has no "ł", which becomes "l", and no emoji, which becomes "??".
    EXPECT_EQ(written("łé😀"), "6C E9 3F 3F 00") << "one byte for each UTF-16 unit";
    EXPECT_THROW(written("abcde"), PacketError);
}

TEST(Wire, ShopItemHas43Bytes)
{
    auto bytes = Testing::FromHex("0B 00 00 00 FA 00 00 00 C8 03 FF FF FF FF 00 00 00 00 05 00 00 00 01 EC FF 00*18");
    GameShopItemData item;
    PacketReader reader(bytes);
    reader(item);
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_TRUE(Print(item).starts_with(
        "{Vnum: 11, Price: 250, Count: 200, DisplayPos: 3, Sockets: [-1 0 5], Attr: [{Type: 1, Value: -20} {Type: 0"))
        << Print(item);
    PacketReader shorter(std::span(bytes).first(42));
    EXPECT_THROW(shorter(item), EndOfData);
}

struct OneByte
{
    static constexpr auto Header = Opcode::HEADER_CG_REFINE;
    int _cell = 0;
    static void Fields(auto& self, auto&& wire) { wire(as<uint8_t>(self._cell)); }
};
struct LongText
{
    static constexpr auto Header = Opcode::HEADER_CG_CHAT;
    static constexpr auto Framing = PacketFraming::Dynamic;
    std::string _text;
    static void Fields(auto& self, auto&& wire) { wire(restText(self._text)); }
};

TEST(Wire, OversizedValuesAreRejected)
{
    const CapturedLog log;
    ExpectWire(OneByte{255}, "60 FF");
    EXPECT_TRUE(Pack(OneByte{284}).empty());
    EXPECT_TRUE(Pack(OneByte{-1}).empty());
    constexpr size_t MaxText = 65535 - 4; // without the header, the length and the final NUL
    EXPECT_EQ(Pack(LongText{std::string(MaxText, 'x')}).size(), 65535u);
    EXPECT_TRUE(Pack(LongText{std::string(MaxText + 1, 'x')}).empty());
    EXPECT_THAT(log.lines, testing::ElementsAre(testing::HasSubstr("VuriZaz.OneByte.Pack - 284 doesn't fit its field"),
                                                testing::HasSubstr("-1"),
                                                testing::HasSubstr("VuriZaz.LongText.Pack - 65536 bytes")));
}

TEST(GamePackets, ValuesAreWrittenThenRead)
{
    GamePacket packet(Opcode::HEADER_CG_CHAT);
    packet.WriteUInt16(70'000); // only the low bytes: 4464
    packet.WriteInt8(-2);
    packet.WriteUInt32Array(std::array{1, 2, 3, 4}, 1, 2);
    packet.WriteSingle(1);
    packet.WriteUInt8(EQUIPMENT);
    packet.WriteString("ab", 3);
    const auto bytes = packet.GetBytes();
    EXPECT_EQ(Testing::ToHex(bytes), "70 11 FE 02 00 00 00 03 00 00 00 00 00 80 3F 02 61 62 00 00");

    EXPECT_THROW(packet.WriteUInt32(-1), PacketError);
    EXPECT_THROW(packet.WriteString("abcd", 3), PacketError);
    EXPECT_THROW(packet.WriteInt16Array(std::array{1}, 0, 2), PacketError);
    EXPECT_THROW(packet.ReadInt8(), PacketError);
    EXPECT_THROW(packet.RemainingRead(), PacketError);
    EXPECT_THROW(packet.SeekWrite(-1, GamePacket::SeekOrigin::Begin), PacketError);
    EXPECT_EQ(packet.GetBytes(), bytes) << "failed calls write nothing";
    packet.SeekWrite(2, GamePacket::SeekOrigin::Begin);
    GamePacket copy(packet);
    copy.WriteUInt8(7);
    EXPECT_EQ(copy.GetBytes().size(), bytes.size() + 1) << "a copy is written at its end";
    packet.WriteInt8(-3);

    packet.Lock();
    EXPECT_THROW(packet.WriteInt8(1), PacketError);
    EXPECT_EQ(packet.ReadUInt16(), 4464);
    EXPECT_EQ(packet.ReadInt8(), -3);
    EXPECT_THAT(packet.ReadInt32Array(2), testing::ElementsAre(2, 3));
    EXPECT_THROW(packet.ReadInt32Array(3), EndOfData);
    EXPECT_EQ(packet.RemainingRead(), 9u) << "a failed read takes nothing";
    EXPECT_EQ(GamePacket(packet).ReadUInt16(), 4464) << "a copy is read from the beginning";
    packet.SeekRead(-5, GamePacket::SeekOrigin::End);
    EXPECT_EQ(packet.ReadUInt8(), EQUIPMENT);
}

TEST(GamePackets, TextsHaveLengthAndCodePage)
{
    const struct
    {
        const char* codePage; // null = UTF-16
        const char* text;     // written
        const char* wire;     // its bytes
        const char* back;     // the text that is read from them
    } rows[] = {
        {"UTF-8", "ñ😀", "06 00 C3 B1 F0 9F 98 80", "ñ😀"},
        {nullptr, "ñ😀", "03 00 F1 00 3D D8 00 DE", "ñ😀"},
        {"CP1250", "Łódź", "04 00 A3 F3 64 9F", "Łódź"},
        {"CP1252", "5 €, ża", "07 00 35 20 80 2C 20 3F 61", "5 €, ?a"},
        {"SHIFT_JIS", "日", "02 00 93 FA", "日"},
    };
    for (const auto& [codePage, text, wire, back] : rows)
    {
        GamePacket packet;
        codePage ? packet.WriteAscii(text, codePage) : packet.WriteUnicode(text);
        EXPECT_EQ(Testing::ToHex(packet.GetBytes()), wire);
        packet.Lock();
        EXPECT_EQ(codePage ? packet.ReadAscii(codePage) : packet.ReadUnicode(), back);
    }
    GamePacket packet;
    EXPECT_THROW(packet.WriteAscii(std::string(65536, 'a')), PacketError);
    EXPECT_THROW(packet.WriteAscii("a", "no page"), std::invalid_argument);
    packet.WriteAsciiArray(std::vector{"a", "ż", "b"}, 1, 2, "CP1250");
    packet.WriteUnicodeArray(std::array{7, -1});
    packet.WriteUInt8Array(Testing::FromHex("03 00 61 93 62")); // half a character
    packet.Lock();
    EXPECT_THAT(packet.ReadAsciiArray(2, "CP1250"), testing::ElementsAre("ż", "b"));
    EXPECT_THAT(packet.ReadUnicodeArray(2), testing::ElementsAre("7", "-1"));
    EXPECT_EQ(packet.ReadAscii(), "a\uFFFDb");
    EXPECT_THROW(packet.ReadUnicode(), EndOfData);
}
}
