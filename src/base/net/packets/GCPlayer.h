#pragma once
#include "core/Items.h"
#include "net/Packet.h"

// The player's own character: points, items, quick slots, affects, marriage and fishing.
namespace VuriZaz
{
struct PacketGCPoints
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PLAYER_POINTS;
    std::array<int32_t, POINT_MAX_NUM> Points{}; // by EnumPointTypes
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Points); // four of them are sent again, and these values count
        wire(self.Points[POINT_REAL_ST], self.Points[POINT_REAL_HT], self.Points[POINT_REAL_DX],
             self.Points[POINT_REAL_IQ]);
    }
};

struct PacketGCPointChange // of any character in view
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PLAYER_POINT_CHANGE;
    uint32_t VID = 0;
    bool IsBaseStat = false;
    EnumPointTypes Type = POINT_NONE;
    int32_t Amount = 0, Value = 0; // the change, for display, and the new value
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, boolIs1(self.IsBaseStat), as<uint8_t>(self.Type), self.Amount, self.Value);
    }
};

// Items

struct PacketGCItemSet
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_ITEM_SET;
    ItemPos Cell{};
    uint32_t Vnum = 0;
    uint8_t Count = 0;
    std::array<uint32_t, ITEM_SOCKET_SLOT_MAX_NUM> Sockets{};
    ItemAttributes Attributes{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Cell, self.Vnum, self.Count, self.Sockets, self.Attributes);
    }
};

struct PacketGCItemSet2
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_ITEM_SET2;
    ItemPos Cell{};
    uint32_t Vnum = 0;
    uint8_t Count = 0;
    uint32_t Flags = 0, AntiFlags = 0; // EnumItemFlag, EnumItemAntiFlag
    bool Highlight = false;            // newly received
    std::array<uint32_t, ITEM_SOCKET_SLOT_MAX_NUM> Sockets{};
    ItemAttributes Attributes{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Cell, self.Vnum, self.Count, self.Flags, self.AntiFlags, boolIs1(self.Highlight), self.Sockets,
             self.Attributes);
    }
};
struct PacketGCSafeboxSet : PacketGCItemSet2
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SAFEBOX_SET;
};
struct PacketGCMallSet : PacketGCItemSet2
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MALL_SET;
};

// Quick slots

struct PacketGCQuickSlotAdd
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_QUICKSLOT_ADD;
    uint8_t Pos = 0;
    QuickSlot Slot{};
    static void Fields(auto& self, auto&& wire) { wire(self.Pos, self.Slot); }
};

struct PacketGCQuickSlotDel
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_QUICKSLOT_DEL;
    uint8_t Pos = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Pos); }
};

struct PacketGCQuickSlotSwap
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_QUICKSLOT_SWAP;
    uint8_t Pos = 0, ChangePos = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Pos, self.ChangePos); }
};

// Affects

struct PacketAffectElement
{
    uint32_t Type = 0; // EnumAffect
    uint8_t PointIdxApplyOn = 0;
    int32_t ApplyValue = 0;
    uint32_t Flag = 0;
    int32_t Duration = 0, SpCost = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Type, self.PointIdxApplyOn, self.ApplyValue, self.Flag, self.Duration, self.SpCost);
    }
};
struct PacketGCAffectAdd
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_AFFECT_ADD;
    PacketAffectElement Affect{};
    static void Fields(auto& self, auto&& wire) { wire(self.Affect); }
};

struct PacketGCAffectRemove
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_AFFECT_REMOVE;
    uint32_t Type = 0;
    uint8_t ApplyOn = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Type, self.ApplyOn); }
};

// The rest

struct PacketGCTime
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_TIME;
    int32_t Time = 0; // start of the durations of affects
    static void Fields(auto& self, auto&& wire) { wire(self.Time); }
};

struct PacketGCChangeSkillGroup
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHANGE_SKILL_GROUP;
    uint8_t SkillGroup = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.SkillGroup); }
};

struct PacketGCLoverInfo
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_LOVER_INFO;
    std::string Name{};
    uint8_t LovePoint = 0;
    static void Fields(auto& self, auto&& wire) { wire(text<25>(self.Name), self.LovePoint); }
};

struct PacketGCLovePointUpdate
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_LOVE_POINT_UPDATE;
    uint8_t LovePoint = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.LovePoint); }
};

OPEN_ENUMERATION(EnumFishingSubheader, uint8_t, FISHING_SUBHEADER_GC_START, FISHING_SUBHEADER_GC_STOP,
                 FISHING_SUBHEADER_GC_REACT, FISHING_SUBHEADER_GC_SUCCESS, FISHING_SUBHEADER_GC_FAIL,
                 FISHING_SUBHEADER_GC_FISH)
struct PacketGCFishing
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_FISHING;
    EnumFishingSubheader Subheader = FISHING_SUBHEADER_GC_START;
    uint32_t Info = 0;     // the character who fishes; with FISHING_SUBHEADER_GC_FISH the item caught, or 0
    uint8_t Direction = 0; // the angle is Direction * 5 - 180
    static void Fields(auto& self, auto&& wire) { wire(self.Subheader, self.Info, self.Direction); }
};
}
