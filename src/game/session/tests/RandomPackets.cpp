#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/QuestManager.h"
#include "net/PacketHeaderMap.h"
#include "server/PacketFromText.h"
#include "session/GameNetworkStream.h"
#include "testing/FakeWorld.h"
#include "testing/GameApplication.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr size_t MaxPacketSize = 9000; // longer than any packet

std::vector<uint8_t> MakeRandomPacket(std::mt19937& random)
{
    enum Content { SmallNumbers, MostlyZeros, AnyBytes };
    const auto header = uint8_t(1 + random() % 255);
    std::vector<uint8_t> bytes(random() % 4 ? MaxPacketSize : 4 + random() % 300);
    const auto content = Content(random() % 3);
    for (uint8_t& byte : bytes)
    {
        const auto value = uint32_t(random());
        if (content == SmallNumbers)
            byte = uint8_t(value % 8);
        else if (content == MostlyZeros)
            byte = value % 8 == 0;
        else
            byte = uint8_t(value);
    }
    bytes[0] = header;
    bytes[1] = uint8_t(bytes.size()); // the size, in packets that have one
    bytes[2] = uint8_t(bytes.size() >> 8);
    bytes[3] = uint8_t(random() % 28); // the subtype, in packets that have one; some are unknown
    return bytes;
}

// Typical packets of a server. They share their IDs: the same player joins the party, is updated and leaves it.
constexpr std::pair<const char*, const char*> TypicalPackets[] = {
    {"PacketGCPointChange", "VID=1 Type=POINT_GOLD Amount=100 Value=2500"},
    {"PacketGCPoints", "Points=[0 30 0 500 9000 800 900 300 400]"},
    {"PacketGCItemSet", "Cell={WindowType=INVENTORY Cell=5} Vnum=27001 Count=3"},
    {"PacketGCItemSet2", "Cell={WindowType=INVENTORY Cell=220} Vnum=19 Count=1 Highlight=1 Sockets=[1 2 0] "
                         "Attributes=[{Type=1 Value=500}]"},
    {"PacketGCItemSet2", "Cell={WindowType=DRAGON_SOUL_INVENTORY Cell=32} Vnum=110000 Count=1"},
    {"PacketGCItemUpdate", "Cell={WindowType=INVENTORY Cell=5} Count=2 Sockets=[28030 1 0]"},
    {"PacketGCItemGroundAdd", "X=3200 Y=3100 VID=900 Vnum=11200"},
    {"PacketGCItemOwnership", "VID=900 Name=Ilveth"},
    {"PacketGCItemGroundDel", "VID=900"},
    {"PacketGCQuickSlotAdd", "Pos=3 Slot={Type=SLOT_TYPE_INVENTORY}"},
    {"PacketGCQuickSlotSwap", "Pos=3 ChangePos=4"},
    {"PacketGCQuickSlotDel", "Pos=4"},
    {"PacketGCSkillLevelNew", "Skills=[{} {MasterType=1 Level=20} {Level=7} {Level=1}]"},
    {"PacketGCChangeSkillGroup", "SkillGroup=1"},
    {"PacketGCAffectAdd", "Affect={Type=200 PointIdxApplyOn=19 ApplyValue=10 Duration=60}"},
    {"PacketGCPetInfo", "VID=70 Vnum=55002 Name=Ink Options=16"},
    {"PacketGCPetInfo", "VID=70"},
    {"PacketGCFishing", "Subheader=FISHING_SUBHEADER_GC_FISH Info=27803"},
    {"PacketGCRefineInformationNew", "Type=1 Pos=5 RefineTable={SrcVnum=19 ResultVnum=20 MaterialCount=1 Cost=500 "
                                     "Prob=60 Materials=[{Vnum=50601 Count=2}]}"},
    {"PacketGCChat", "VID=1 Empire=EMPIRE_A Message=\"Hero : Is <b>anybody</b> here?\""},
    {"PacketGCChat", "Type=CHAT_TYPE_PARTY Empire=EMPIRE_B Message=\"Odrin : |cFFFFC700|H|h[Sword]|h|r for sale\""},
    // The text 266, "You receive {0}", with the arguments 50806 and 3.
    {"PacketGCChat", "Type=CHAT_TYPE_QMLOCALIZATON Buffer=[1 10 1 7 118 198 0 0 5 3 0]"},
    {"PacketGCChat", "Type=CHAT_TYPE_COMMAND Message=\"CloseSafebox\""},
    {"PacketGCChat", "Type=CHAT_TYPE_COMMAND Message=\"cube info 1 2 3\""},
    {"PacketGCChat", "Type=CHAT_TYPE_COMMAND Message=\"StoneDetect 1 2 90\""},
    {"PacketGCCharacterAdd", "VID=5 X=3200 Y=3100 Race=101 MovingSpeed=100"},
    {"PacketGCCharacterAdd", "VID=6 X=3200 Y=3100 Type=6 Race=3"},
    {"PacketGCCharacterAdditionalInfo", "VID=6 Name=Odrin Parts=[11200 19 0 0 0] Level=30"},
    {"PacketGCCharacterUpdate", "VID=5 Part=[11200 19 0 0 0] AffectFlag=[4 1]"},
    {"PacketGCMove", "VID=5 Func=1 X=3300 Y=3100 Duration=500"},
    {"PacketGCSyncPosition", "Elements=[{VID=5 X=3200 Y=3100}]"},
    {"PacketGCPVP", "SrcVID=5 DstVID=1 Mode=2"},
    {"PacketGCTarget", "VID=5 HpPercent=50"},
    {"PacketGCDamageInfo", "VID=5 Damage=30 Flag=1"},
    {"PacketGCFlyTargeting", "ShooterVID=1 TargetVID=5"},
    {"PacketGCSpecialEffect", "VID=5 Type=11"},
    {"PacketGCNPCPosition", "NpcPositions=[{Type=1 NpcId=9001 X=3200 Y=3100}]"},
    {"PacketGCTargetCreateNew", "Id=1 Name=Mill Arg1=5 Type=CREATE_TARGET_TYPE_CHARACTER"},
    {"PacketGCCharacterDelete", "VID=5"},
    {"PacketGCWhisper", "From=Odrin Message=\"Meet me at the mill\""},
    {"PacketGCScript", "Skin=QUEST_SKIN_NORMAL Message=\"Hello[ENTER]you[ITEM value;27001][QUESTION 1;Yes|2;No][COLOR "
                       "r;1|g;0|b;0]Red[/COLOR][DONE]\""},
    {"PacketGCScriptBinary",
     "Type=BinaryType_RewardItem QuestRewardItems=[{ItemId=50010 Count=1 RequiredItemId=27001 RequiredCount=5}]"},
    {"PacketGCQuestInfo",
     "QuestType=QUEST_PACKET_TYPE_BEGIN Index=1 Flag=127 Title=Forge ClockValue=60 CounterValue=3"},
    {"PacketGCQuestInfo", "Flag=1 QuestType=QUEST_PACKET_TYPE_END Index=1"},
    {"PacketGCMail", "SubHeader=1 Mails=[{MailId=3 Title=Wages Message=Thanks Rewards=[{Vnum=27001 Count=5}]}]"},
    {"PacketGCMessenger",
     "Subheader=MESSENGER_SUBHEADER_GC_LIST List=[{Connected=MESSENGER_CONNECTED_STATE_ONLINE CharacterName=Odrin}]"},
    {"PacketGCMessenger", "Subheader=MESSENGER_SUBHEADER_GC_LOGOUT CharacterName=Odrin"},
    {"PacketGCPartyInvite", "LeaderPID=1"},
    {"PacketGCPartyAdd", "PID=7 Name=Odrin"},
    {"PacketGCPartyUpdate", "PID=7 State=PARTY_ROLE_TANKER HpPercent=50 Affects=[1 2 3]"},
    {"PacketGCPartyLink", "PID=7 VID=1"},
    {"PacketGCPartyUnlink", "PID=7 VID=1"},
    {"PacketGCPartyRemove", "PID=7"},
    {"PacketGCGuild", "Subheader=GUILD_SUBHEADER_GC_INFO GuildInfo={MemberCount=2 MaxMemberCount=32 GuildID=12 "
                      "MasterPID=7 Exp=900 Level=3 Name=Ravens}"},
    {"PacketGCGuild", "Subheader=GUILD_SUBHEADER_GC_GRADE GuildGrade=[{GradeNumber=1 Name=Master AuthFlag=15} "
                      "{GradeNumber=2 Name=Watch}]"},
    {"PacketGCGuild",
     "Subheader=GUILD_SUBHEADER_GC_LIST GuildList=[{PID=7 Grade=1 Level=40 NameFlag=1 Name=Odrin} {PID=8 Grade=2}]"},
    {"PacketGCGuild", "Subheader=GUILD_SUBHEADER_GC_LOGIN GuildLogin={PlayerId=7}"},
    {"PacketGCGuild", "Subheader=GUILD_SUBHEADER_GC_REMOVE GuildRemove={PlayerId=7}"},
    {"PacketGCGuild", "Subheader=GUILD_SUBHEADER_GC_COMMENTS GuildComment=[{CommentId=1 Name=Odrin Comment=Hello}]"},
    {"PacketGCGuild", "Subheader=GUILD_SUBHEADER_GC_WAR GuildWar={GuildSelf=12 GuildOpp=13 WarState=GUILD_WAR_ON_WAR}"},
    {"PacketGCGuild", "Subheader=GUILD_SUBHEADER_GC_GUILD_WAR_LIST GuildWarList=[{SrcGuildId=12 DstGuildId=13}]"},
    {"PacketGCLandList", "Lands=[{Id=1 X=100 Y=200 Width=50 Height=50 GuildId=12}]"},
    {"PacketGCShop", "Subheader=SHOP_SUBHEADER_GC_START ShopStart={VID=1 Items=[{Vnum=27001 Price=20 Count=10}]}"},
    {"PacketGCShop", "Subheader=SHOP_SUBHEADER_GC_START_EX ShopStartEx={OwnerVID=1 Tabs=[{Name=Goods Items=[{Vnum=19 "
                     "Price=9}]} {Name=Court}]}"},
    {"PacketGCShop", "Subheader=SHOP_SUBHEADER_GC_UPDATE_ITEM ShopUpdateItem={Pos=45 Item={Vnum=19 Price=10}}"},
    {"PacketGCExchange", "Subheader=EXCHANGE_SUBHEADER_GC_START Arg1=1"},
    {"PacketGCExchange", "Subheader=EXCHANGE_SUBHEADER_GC_ITEM_ADD IsMe=1 Arg1=27001 Arg2={Cell=11} Arg3=5"},
    {"PacketGCExchange", "Subheader=EXCHANGE_SUBHEADER_GC_ITEM_DEL IsMe=1 Arg1=11"},
    {"PacketGCSafeboxSize", "Size=18"},
    {"PacketGCSafeboxSet", "Cell={WindowType=SAFEBOX Cell=20} Vnum=11200 Count=1"},
    {"PacketGCItemDel", "Pos=20"},
    {"PacketGCMallOpen", "Size=36"},
    {"PacketGCMallSet", "Cell={WindowType=MALL Cell=2} Vnum=40101 Count=1"},
    {"PacketGCCollection", "Type=COLLECTION_SUBHEADER_PROGRESS Collections=[{CollectionId=1 Items=[27001 0 3]}]"},
    {"PacketGCCollection", "Type=COLLECTION_SUBHEADER_ADDED CollectionId=1 ItemId=27001"},
    {"PacketGCNewOfflineshop", "SubHeader=SUBHEADER_GC_SHOP_OPEN ShopOpen={ShopInfo={OwnerId=7 Name=Bits Count=1} "
                               "Items=[{ItemId=3 Item={Vnum=19 Count=1}}]}"},
    {"PacketGCNewOfflineshop",
     "SubHeader=SUBHEADER_GC_SHOP_SAFEBOX_REFRESH SafeboxRefresh={Items=[{Id=3 Item={Vnum=19 Count=1}}]}"},
    {"PacketGCNewOfflineshop", "SubHeader=SUBHEADER_GC_SHOP_ERROR ShopError={MessageId=3}"},
};

std::vector<std::vector<uint8_t>> PackTypicalPackets()
{
    std::vector<std::vector<uint8_t>> packets;
    for (const auto& [type, fields] : TypicalPackets)
        packets.push_back(DevServer::ReadPacket(type, fields)->Pack());
    return packets;
}

// Returns a typical packet with one to three changed bytes after the header.
std::vector<uint8_t> MakeDamagedPacket(std::mt19937& random)
{
    static const auto packets = PackTypicalPackets();
    std::vector<uint8_t> bytes = packets[random() % packets.size()];
    const size_t size = bytes.size();
    bytes.resize(size + MaxPacketSize); // for lists that have become longer
    for (size_t changes = 1 + random() % 3; size > 1 && changes > 0; --changes)
    {
        const size_t index = 1 + random() % (size - 1);
        bytes[index] = uint8_t(random() % 2 ? random() : random() % 32);
    }
    return bytes;
}

// Null for unknown and invalid packets, and for those that would end the game phase.
std::unique_ptr<IncomingPacket> Parse(const std::vector<uint8_t>& bytes)
{
    if (!PacketHeaderMap::All().Knows(Opcode::Response(bytes[0])) || bytes[0] == Opcode::HEADER_GC_PHASE)
        return nullptr;
    try
    {
        return PacketHeaderMap::All().ParseResponse(bytes).packet;
    }
    catch (const PacketError&)
    {
        return nullptr; // the client would close the connection
    }
}

// Reads the models, as screens do at any time. They must be consistent, and no call may fail.
void CheckModels()
{
    constexpr uint32_t Stone = 28030;
    const GamePlayer& player = GamePlayer::Instance();
    for (int32_t cell = 0; cell < Inventory_Count; ++cell)
    {
        const uint32_t item = player.GetItemIndex(cell);
        EXPECT_TRUE(item == 0 || ItemManager::Get(item)) << item;
        EXPECT_GE(player.GetItemSellPrice(cell), 0);
        player.CanAttachRuvek(Stone, cell);
    }
    // GameChat keeps only the last 50 lines of the chat, and 100 of each conversation.
    EXPECT_LE(GameChat::Instance().GetChatSet(0)->Lines.size(), 50u);
    for (const auto& conversation : GameChat::Instance().GetWhisperList())
        EXPECT_LE(conversation->Chats.size(), 100u);
    EXPECT_LE(GameGuild::Instance().GetGuildAverageLevel(), 255u);
    for (const auto& member : GameGuild::Instance().GetGuildMemberData())
        EXPECT_EQ(GameGuild::Instance().GetMemberData(member.PlayerId), &member);
    for (const auto& [pid, member] : player.GetPartyMembers())
        EXPECT_EQ(pid, member.PID);
}

struct RandomPackets : GameApplication
{
    RandomPackets()
    {
        Start();
        world.emplace().Add(hero);
        map.emplace();
        GamePlayer::Instance().SetMainCharacterIndex(hero.VID);
        Object::Create("Quests")->Add<QuestManager>();
        GameNetworkStream::Instance().SetPhase(Phase_Game);
    }
    static void Handle(std::unique_ptr<IncomingPacket> packet)
    {
        if (!packet) return;
        const int header = packet->OpCode;
        GameNetworkStream::Instance().ProcessPacket(std::move(packet));
        GameNetworkStream::Instance().Update();
        EXPECT_EQ(TakeEvents().find("report:"), std::string::npos) << "an exception was reported; header " << header;
    }
    RecordedCrash crash;
    FakeEntity hero{1};
    std::optional<FakeCharacters> world;
    std::optional<FakeMap> map;
};
}

// Each repetition uses a new seed: `--gtest_repeat=400` tries a million packets of both kinds.
TEST_F(RandomPackets, ModelsStayReadableAfterRandomPackets)
{
    static uint32_t seed = 0;
    std::mt19937 random(++seed);
    for (int i = 0; i < 2500; ++i)
    {
        Handle(Parse(MakeRandomPacket(random)));
        Handle(Parse(MakeDamagedPacket(random)));
    }
    CheckModels();
}
