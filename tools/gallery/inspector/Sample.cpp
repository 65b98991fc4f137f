#include "inspector/Sample.h"
#include "model/MainMenu.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCCommunity.h"
#include "net/packets/GCGuild.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCQuest.h"
#include "server/connections/GameConnection.h"
#include "session/GameNetworkStream.h"

using namespace VuriZaz;
using GameMain::GameNetworkStream;

// The "Type" of an item's attribute is one of EnumApplyTypes.
const char* const SampleWorld = R"({
    "start": {"gold": 12480350, "items": [
        {"Vnum": 3010}, {"Vnum": 11210}, {"Vnum": 12202}, {"Vnum": 13002}, {"Vnum": 15002}, {"Vnum": 16225}, {"Vnum": 14100}, {"Vnum": 18000}, {"Vnum": 70201},
        {"Vnum": 27001, "Count": 248}, {"Vnum": 27004, "Count": 120}, {"Vnum": 19}, {"Vnum": 11209}, {"Vnum": 50803, "Count": 5}, {"Vnum": 21010},
        {"Vnum": 28030}, {"Vnum": 28500}, {"Vnum": 25040, "Count": 12}, {"Vnum": 50300}, {"Vnum": 50014, "Count": 3}, {"Vnum": 50010}, {"Vnum": 55002},
        {"Vnum": 27803, "Count": 9}, {"Vnum": 50602, "Count": 6}, {"Vnum": 10}, {"Vnum": 25100, "Count": 5}, {"Vnum": 71085, "Count": 5},
        {"Vnum": 22000, "Count": 30}]},
    "refinings": [{"Set": 1, "Cost": 60, "Percent": 100}, {"Set": 11, "Cost": 500, "Percent": 100}], "scrolls": [{"Vnum": 25040, "Type": 2}],
    "web": {"digestSuffix": "corvane", "passPhrase": "abcdefghijklmnopqrstuvwxyz12",
        "chests": {"50010": [{"itemId": 27002, "quantity": 20}, {"itemId": 22000, "quantity": 5}, {"itemId": 19, "quantity": 1}]}},
    "offlineShops": [{"Info": {"OwnerId": 71, "Name": "Odrin@Steel from the North", "Duration": 1440}, "X": 1510, "Y": 1550, "Items": [
        {"PriceInfo": {"Gold": 2400000}, "Item": {"Vnum": 3010, "Count": 1, "Attributes": [{"Type": 17, "Value": 5}]}},
        {"PriceInfo": {"Gold": 3200000}, "Item": {"Vnum": 11210, "Count": 1, "Attributes": [{"Type": 1, "Value": 80}, {"Type": 29, "Value": 8}, {"Type": 27, "Value": 5}]}},
        {"PriceInfo": {"Gold": 480000}, "Item": {"Vnum": 19, "Count": 1}},
        {"PriceInfo": {"Gold": 120000}, "Item": {"Vnum": 2003, "Count": 1}},
        {"PriceInfo": {"Gold": 36000}, "Item": {"Vnum": 13002, "Count": 1}},
        {"PriceInfo": {"Gold": 52000}, "Item": {"Vnum": 14100, "Count": 1}},
        {"PriceInfo": {"Gold": 2000}, "Item": {"Vnum": 27001, "Count": 200}},
        {"PriceInfo": {"Gold": 900}, "Item": {"Vnum": 27001, "Count": 50}},
        {"PriceInfo": {"Gold": 250000}, "Item": {"Vnum": 19, "Count": 1, "Attributes": [{"Type": 5, "Value": 12}, {"Type": 15, "Value": 3}, {"Type": 18, "Value": 20}]}},
        {"PriceInfo": {"Gold": 650000}, "Item": {"Vnum": 41001, "Count": 1}},
        {"PriceInfo": {"Gold": 16000}, "Item": {"Vnum": 27201, "Count": 2}},
        {"PriceInfo": {"Gold": 14000}, "Item": {"Vnum": 50803, "Count": 20}},
        {"PriceInfo": {"Gold": 14000}, "Item": {"Vnum": 50816, "Count": 20}},
        {"PriceInfo": {"Gold": 90000}, "Item": {"Vnum": 25040, "Count": 5}},
        {"PriceInfo": {"Gold": 30000}, "Item": {"Vnum": 90021, "Count": 30}},
        {"PriceInfo": {"Gold": 45000}, "Item": {"Vnum": 27993, "Count": 3}},
        {"PriceInfo": {"Gold": 1850000}, "Item": {"Vnum": 20, "Count": 1, "Attributes": [{"Type": 15, "Value": 3}, {"Type": 5, "Value": 12}, {"Type": 18, "Value": 20}]}}]}],
    "accounts": [{"name": "corvane", "password": "corvane", "empire": "EMPIRE_A", "storedGold": 260000,
        "mall": [{"Vnum": 70024, "Count": 2}, {"Vnum": 40101}, {"Vnum": 72723}], "characters": [
        {"name": "Ilveth", "job": "MAIN_RACE_WARRIOR_M", "level": 62, "playMinutes": 5230, "str": 90, "vit": 60, "dex": 40, "int": 5, "skillGroup": 1}]}]
})";

namespace
{
constexpr uint32_t Odrin = 71, Maroun = 72, Quickthorn = 73, Selka = 74, Tamsin = 75; // PIDs of other players

void SendChatAndQuest(DevServer::GameConnection& server)
{
    const std::tuple<EnumChatType, EnumEmpire, const char*> lines[] = {
        {CHAT_TYPE_TALKING, EMPIRE_A, "Odrin : Anyone selling a chain mail?"},
        {CHAT_TYPE_SHOUT, EMPIRE_B, "Quickthorn : The alpha is back at the pass. Who has frost potions left?"},
        {CHAT_TYPE_PARTY, EMPIRE_C, "Maroun : Two stacks. Meet me at the bridge."},
        {CHAT_TYPE_PARTY, EMPIRE_A, "Ilveth : On my way!"},
        {CHAT_TYPE_GUILD, EMPIRE_A, "Odrin : Guild hunt at nine? Bring <b>everything</b>."},
        {CHAT_TYPE_GUILD, EMPIRE_A, "Selka : I have wolf hides for whoever needs some."},
        {CHAT_TYPE_DICE_INFO, EMPIRE_NONE, "Maroun rolls 84 (1 - 100)."},
        {CHAT_TYPE_SHOUT, EMPIRE_C, "Tamsin : Selling a Gatewarden, barely used!"},
        {CHAT_TYPE_TALKING, EMPIRE_B, "Odrin : How much?"},
        {CHAT_TYPE_TALKING, EMPIRE_A,
         "Ilveth : More than you have on you, I'd say. Ask Maroun to lend you some, he sold three pelts at the market "
         "today."},
        {CHAT_TYPE_PARTY, EMPIRE_C, "Maroun : I heard that."}};
    for (const auto& [type, empire, text] : lines)
        server.Send(PacketGCChat{type, 0, empire, MAIN_RACE_WARRIOR_M, 0, text, {}});
    // "You receive Red Potion.": text 266 (10 + 256) with one argument, the item 27001 (0x6979).
    constexpr uint8_t TextLow = 10, TextHigh = 1, ItemArgument = 14;
    server.Send(PacketGCChat{.Type = CHAT_TYPE_QMLOCALIZATON,
                             .Message = {},
                             .Buffer = {CHAT_TYPE_INFO, TextLow, TextHigh, ItemArgument, 0x79, 0x69, 0, 0, 0}});
    server.Send(PacketGCScript{QUEST_SKIN_NORMAL, 0,
                               "[DELAY value;0]You came through the pass alone? Then you have seen them.[ENTER]The "
                               "pack has a new leader, and my carts stay where they are "
                               "until it is gone.[LETTER value;Bring me the mane of the Alpha, and the road is "
                               "yours.][COLOR r;0.7|g;0.8|b;0.9]You will receive[/COLOR]"
                               "[INSERT_IMAGE idx;16225][INSERT_IMAGE idx;27001|total;50][QUESTION 1;I will hunt the "
                               "Alpha.|2;What do you know about the pack?|3;Not today.]"});
}

void SendPartyAndGuild(DevServer::GameConnection& server)
{
    const uint32_t self = server.CurrentCharacter()->info.Id;
    const std::tuple<uint32_t, const char*, EnumPartyRole, uint8_t> party[] = {
        {self, "Ilveth", PARTY_ROLE_LEADER, 92},
        {Odrin, "Odrin", PARTY_ROLE_TANKER, 64},
        {Maroun, "Maroun", PARTY_ROLE_BUFFER, 100},
        {Quickthorn, "Quickthorn", PARTY_ROLE_NORMAL, 38}};
    for (const auto& [pid, name, role, healthPercent] : party)
    {
        server.Send(PacketGCPartyAdd{pid, name});
        server.Send(PacketGCPartyUpdate{pid, role, healthPercent});
        if (pid == Quickthorn) continue; // is out of view
        // The others have no characters here, so any VID will do.
        const uint32_t vid = pid == self ? server.CurrentCharacter()->Vid() : 2000 + pid;
        server.Send(PacketGCPartyLink{pid, vid});
    }

    server.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_INFO,
                              .GuildInfo = {{.MemberCount = 6,
                                             .MaxMemberCount = 32,
                                             .GuildID = 12,
                                             .MasterPID = Odrin,
                                             .Exp = 21500,
                                             .Level = 4,
                                             .Name = "Ravens",
                                             .Gold = 380000,
                                             .HasLand = true}}});
    // Number, name, and permissions as bits of EnumGuildAuth.
    server.Send(
        PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GRADE,
                      .GuildGrade = {{1, "Master", 15}, {2, "Captain", 7}, {5, "Watch", 0}, {15, "Recruit", 0}}});
    // PID, grade, general, job, level, experience given to the guild, whether a name follows, and the name.
    server.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LIST,
                              .GuildList = {{Odrin, 1, 1, 0, 70, 182000, true, "Odrin"},
                                            {self, 2, 1, 0, 62, 96000, true, "Ilveth"},
                                            {Maroun, 2, 0, 3, 58, 71500, true, "Maroun"},
                                            {Quickthorn, 5, 0, 1, 49, 12000, true, "Quickthorn"},
                                            {Selka, 5, 0, 2, 44, 8200, true, "Selka"},
                                            {Tamsin, 15, 0, 1, 21, 0, true, "Tamsin"}}});
    for (const uint32_t online : {Odrin, Maroun})
        server.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LOGIN, .GuildLogin = {{online}}});
    server.Send(PacketGCGuild{
        .Subheader = GUILD_SUBHEADER_GC_COMMENTS,
        .GuildComment = {{1, "Odrin", "Hunt at nine, at the bridge."}, {2, "Selka", "Who has wolf hides to spare?"}}});
}

void SendTrade(DevServer::GameConnection& server)
{
    const auto offer = [&](bool isSelf, int32_t cell, uint32_t itemId, uint32_t count) {
        server.Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ITEM_ADD, isSelf, itemId, ItemPos(cell), count});
    };
    server.Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_START, false, SamplePartner});
    offer(true, 0, 27001, 50);
    offer(true, 1, 28030, 1);
    offer(false, 0, 12202, 1);
    offer(false, 1, 90021, 14);
    offer(false, 2, 50602, 6);
    server.Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ELK_ADD, true, 250000});
    server.Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ACCEPT, false, 1});
}
}

void UseSampleItems(GameNetworkStream& game, DevServer::GameConnection& server)
{
    const auto cellOf = [&](uint32_t itemId) {
        for (const auto& [cell, item] : server.inventory.ContainerOf(INVENTORY)->Items)
            if (item.Vnum == itemId) return cell;
        return 0;
    };
    for (const uint32_t equipment : {3010, 11210, 12202, 13002, 15002, 16225, 14100, 18000, 70201})
        game.SendItemUsePacket(cellOf(equipment));
    game.SendItemMovePacket(cellOf(27004), Belt_Inventory_Slot_Start, 60);
    game.SendItemMovePacket(cellOf(22000), Belt_Inventory_Slot_Start + 1, 10);
    game.SendQuickSlotAddPacket(0, SLOT_TYPE_INVENTORY, uint16_t(cellOf(27001)));
    game.SendQuickSlotAddPacket(1, SLOT_TYPE_INVENTORY, uint16_t(cellOf(27004)));
    for (uint8_t skill = 1; skill <= 5; ++skill)
        game.SendQuickSlotAddPacket(skill + 2, SLOT_TYPE_SKILL, skill);
    game.SendQuickSlotAddPacket(LastQuickSlot, SLOT_TYPE_EMOTION, 1);
}

std::vector<EquipmentItemSet> SampleEquipment()
{
    std::vector<EquipmentItemSet> equipment(WEAR_MAX_NUM);
    constexpr std::pair<EnumWearPositions, uint32_t> items[] = {
        {WEAR_BODY, 11210}, {WEAR_HEAD, 12202},   {WEAR_FOOTS, 15002}, {WEAR_WEAPON, 3010},
        {WEAR_NECK, 16225}, {WEAR_SHIELD, 13002}, {WEAR_BELT, 18000}};
    for (const auto& [position, itemId] : items)
    {
        const int32_t firstSocket = position == WEAR_WEAPON ? RUVEK_SOCKET_TYPE_SILVER : RUVEK_SOCKET_TYPE_NONE;
        equipment[size_t(position)] = {.Vnum = itemId, .Count = 1, .Sockets = {firstSocket, 0, 0}, .Attributes = {}};
    }
    return equipment;
}

void OpenStorage(GameMain::EnumMainMenu menu)
{
    const bool isMall = menu == GameMain::EnumMainMenu::Mall;
    GameNetworkStream::Instance().SendChatPacket(isMall ? "/mall_password 000000" : "/safebox_password 000000",
                                                 CHAT_TYPE_TALKING);
}

void SendSampleData(DevServer::GameConnection& server)
{
    server.SetPoint(POINT_EXP, 741'200);
    SendChatAndQuest(server);
    SendPartyAndGuild(server);
    SendTrade(server);
}
