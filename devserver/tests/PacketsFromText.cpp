#include "server/PacketFromText.h"
#include "testing/Testing.h"

using namespace DevServer;

namespace
{
std::string Parsed(std::string_view record, std::string_view fields)
{
    try
    {
        return ReadPacket(record, fields)->Print();
    }
    catch (const PacketError& failure)
    {
        return failure.what();
    }
}
}

TEST(PacketsFromText, ReadsTypedText)
{
    const std::string item =
        Parsed("PacketGCItemSet",
               "Cell={WindowType=INVENTORY Cell=5} Vnum=27001, Count: 3 Sockets=[1 2] Attributes=[{Type=1 Value=-20}]");
    EXPECT_THAT(item, testing::StartsWith("{Cell: {WindowType: INVENTORY, Cell: 5}, Vnum: 27001, Count: 3, Sockets: [1 "
                                          "2 0], Attributes: [{Type: 1, Value: -20} {"));
    const std::string quickSlot = "Pos: 3, Slot: {Type: SLOT_TYPE_SKILL, Position: 5}";
    EXPECT_EQ(Parsed("PacketGCQuickSlotAdd", quickSlot), "{" + quickSlot + "}");
    const std::string others[][2] = {
        {"PacketGCScript", R"(Skin=QUEST_SKIN_SCROLL Message="Hi \"you\"[DONE]")"},
        {"PacketGCGuild",
         R"(Subheader=GUILD_SUBHEADER_GC_COMMENTS GuildComment=[{CommentId=1 Name=Ilveth Comment="All, at 8: {x}"}])"},
        {"PacketGCShop", "Subheader=SHOP_SUBHEADER_GC_UPDATE_PRICE ShopUpdatePrice={Amount=5}"},
        {"PacketGCCharacterAdd", "VID=7 Angle=12.5 X=100"},
        {"PacketGCBlank", ""},
        {"PacketGCPartyUnlink", "PID=7 VID=1"},
        {"PacketGCQuestConfirm", "Timeout=-1"}};
    for (const auto& [record, fields] : others)
    {
        const std::string printed = Parsed(record, fields);
        EXPECT_EQ(printed.front(), '{') << record << ": " << printed;
        EXPECT_EQ(Parsed(record, printed.substr(1, printed.size() - 2)), printed)
            << "what is printed can be sent again";
    }
}

TEST(PacketsFromText, ExplainsWhatIsWrong)
{
    const std::string rows[][3] = {
        {"PacketGCNothing", "", "No packet PacketGCNothing goes to clients"},
        {"PacketGCItemSet", "Vnum", "a value for Vnum is missing before \"\""},
        {"PacketGCItemSet", "Count=300", "300 is not a number that fits"},
        {"PacketGCItemSet", "Count=many", "\"many\" is not a whole number"},
        {"PacketGCItemSet", "Cell={WindowType=POCKET}", "\"POCKET\" is not one of RESERVED_WINDOW, ..."},
        {"PacketGCItemSet", "Sockets=[1 2 3 4]", "[1,2,3,4] is not a list of 3 at the most"},
        {"PacketGCItemSet", "Cell=5", "5 has no fields"},
        {"PacketGCItemSet", "Size=1", "Not all of {\"Size\":1} belongs to it"},
        {"PacketGCChat", "Message=\"open", "a closed text is missing before \"\"open\""}};
    for (const auto& [record, fields, failure] : rows)
        EXPECT_EQ(Parsed(record, fields), failure);
}
