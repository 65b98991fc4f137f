#pragma once
#include "core/Enumerations.h"
#include "net/Packet.h"

// Packets from the server (GC) about quests and their dialogs. `Fields` lists what is sent: see net/Fields.h.
namespace VuriZaz
{
// Bits that tell which fields a PacketGCQuestInfo contains, in this order.
OPEN_ENUMERATION(EnumQuestPacketSend, uint8_t, QUEST_SEND_IS_BEGIN = 1, QUEST_SEND_TITLE = 2, QUEST_SEND_CLOCK_NAME = 4,
                 QUEST_SEND_CLOCK_VALUE = 8, QUEST_SEND_COUNTER_NAME = 16, QUEST_SEND_COUNTER_VALUE = 32,
                 QUEST_SEND_ICON_FILE = 64)
OPEN_ENUMERATION(EnumQuestPacketType, uint8_t, QUEST_PACKET_TYPE_NONE, QUEST_PACKET_TYPE_BEGIN,
                 QUEST_PACKET_TYPE_UPDATE, QUEST_PACKET_TYPE_END)

struct PacketGCQuestInfo
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_QUEST_INFO;
    static constexpr auto Framing = PacketFraming::Dynamic;
    uint16_t Index = 0;                                       // the quest's ID
    uint8_t Flag = 0;                                         // bits of EnumQuestPacketSend
    EnumQuestPacketType QuestType = QUEST_PACKET_TYPE_UPDATE; // sent as a flag: 1 = begin, 0 = end, missing = update
    std::string Title{}, ClockName{};
    int32_t ClockValue = 0;
    std::string CounterName{};
    int32_t CounterValue = 0;
    std::string IconFileName{};
    static void Fields(auto& self, auto&& wire)
    {
        const auto fromWire = [](uint8_t raw) { return raw ? QUEST_PACKET_TYPE_BEGIN : QUEST_PACKET_TYPE_END; };
        const auto toWire = [](EnumQuestPacketType type) { return uint8_t(type == QUEST_PACKET_TYPE_BEGIN); };
        wire(self.Index, self.Flag);
        if (self.Flag & QUEST_SEND_IS_BEGIN) wire(mapped<uint8_t>(self.QuestType, fromWire, toWire));
        if (self.Flag & QUEST_SEND_TITLE) wire(text<65>(self.Title));
        if (self.Flag & QUEST_SEND_CLOCK_NAME) wire(text<65>(self.ClockName));
        if (self.Flag & QUEST_SEND_CLOCK_VALUE) wire(self.ClockValue);
        if (self.Flag & QUEST_SEND_COUNTER_NAME) wire(text<65>(self.CounterName));
        if (self.Flag & QUEST_SEND_COUNTER_VALUE) wire(self.CounterValue);
        if (self.Flag & QUEST_SEND_ICON_FILE) wire(text<25>(self.IconFileName));
    }
};

struct PacketGCScript
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SCRIPT;
    static constexpr auto Framing = PacketFraming::Dynamic;
    EnumQuestSkin Skin = QUEST_SKIN_NOWINDOW;
    uint32_t TargetVID = 0; // the character whose dialog it is
    std::string Message{};  // in the dialogs' own script language
    bool IsValid = true;    // false: too short, nothing was read
    static void Fields(auto& self, auto&& wire)
    {
        constexpr size_t SizeWithoutMessage = 7;
        constexpr bool isReading = !std::is_const_v<std::remove_reference_t<decltype(self)>>;
        if constexpr (isReading)
        {
            self.IsValid = wire.Left() >= SizeWithoutMessage;
            if (!self.IsValid) return;
        }
        auto size = uint16_t(self.Message.size());
        wire(self.Skin, size, self.TargetVID);
        wire(text(self.Message, size));
    }
};

OPEN_ENUMERATION(EnumScriptBinaryType, uint8_t, BinaryType_None, BinaryType_RewardItem)
OPEN_ENUMERATION(EnumEventTradeLimitType, uint8_t, REWARD_LIMIT_TYPE_NONE, REWARD_LIMIT_TYPE_COUNT,
                 REWARD_LIMIT_TYPE_TIME)

struct QuestRewardItem
{
    uint32_t ItemId = 0;
    uint8_t Count = 0;
    uint32_t RequiredItemId = 0; // the price: items and gold
    uint16_t RequiredCount = 0;
    uint32_t RequiredGold = 0;
    uint32_t Time = 0;                                          // seconds that the item lasts; 0 = no limit
    EnumEventTradeLimitType LimitType = REWARD_LIMIT_TYPE_NONE; // the first of its four bytes
    int32_t Limit = 0; // TIME: seconds until it can be bought; COUNT: how many are left
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.ItemId, self.Count, self.RequiredItemId, self.RequiredCount, self.RequiredGold, self.Time,
             self.LimitType, pad(3), self.Limit);
    }
};
struct PacketGCScriptBinary
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SCRIPT_BINARY;
    static constexpr auto Framing = PacketFraming::Dynamic;
    EnumScriptBinaryType Type = BinaryType_None;
    std::vector<QuestRewardItem> QuestRewardItems{}; // only for BinaryType_RewardItem
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Type);
        if (self.Type == BinaryType_RewardItem)
            wire(counted<uint8_t>(self.QuestRewardItems));
        else
            wire(pad(1)); // the count, which is sent all the same
    }
};

struct PacketGCQuestConfirm
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_QUEST_CONFIRM;
    std::string Message{};
    int32_t Timeout = 0;     // seconds
    uint32_t RequestPID = 0; // the player who asks
    static void Fields(auto& self, auto&& wire) { wire(text<65>(self.Message), self.Timeout, self.RequestPID); }
};
}
