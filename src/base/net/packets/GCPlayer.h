#pragma once
#include "core/Items.h"
#include "net/Packet.h"

// Packets from the server (GC) about the player's own character: points, items, quick slots, affects, marriage and
// fishing. `Fields` lists what is sent: see net/Fields.h.
namespace VuriZaz
{
struct PacketGCPoints
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PLAYER_POINTS;
    std::array<int32_t, POINT_MAX_NUM> Points{}; // by EnumPointTypes
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Points);
        // These four are sent twice, and the second values count.
        wire(self.Points[POINT_REAL_ST], self.Points[POINT_REAL_HT], self.Points[POINT_REAL_DX],
             self.Points[POINT_REAL_IQ]);
    }
};

struct PacketGCPointChange // of any character in view
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PLAYER_POINT_CHANGE;
    uint32_t VID = 0;
    bool IsBaseStat = false; // the value doesn't include bonuses: it belongs to POINT_REAL_ST and so on
    EnumPointTypes Type = POINT_NONE;
    int32_t Amount = 0; // the change, for display
    int32_t Value = 0;  // the new value
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, boolIs1(self.IsBaseStat), as<uint8_t>(self.Type), self.Amount, self.Value);
    }
};

// Items

struct PacketGCItemSet // puts an item into a cell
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

struct PacketGCItemSet2 // the same with more fields
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_ITEM_SET2;
    ItemPos Cell{};
    uint32_t Vnum = 0;
    uint8_t Count = 0;
    uint32_t Flags = 0, AntiFlags = 0; // bits of EnumItemFlag and EnumItemAntiFlag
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
    uint8_t Pos = 0, ChangePos = 0; // the two slots that change places
    static void Fields(auto& self, auto&& wire) { wire(self.Pos, self.ChangePos); }
};

// Affects

struct PacketAffectElement
{
    uint32_t Type = 0;           // EnumAffect
    uint8_t PointIdxApplyOn = 0; // the point that it changes: EnumPointTypes
    int32_t ApplyValue = 0;      // by how much
    uint32_t Flag = 0;           // not used, like SpCost
    int32_t Duration = 0;        // seconds
    int32_t SpCost = 0;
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
    uint32_t Type = 0;   // EnumAffect
    uint8_t ApplyOn = 0; // as PointIdxApplyOn above
    static void Fields(auto& self, auto&& wire) { wire(self.Type, self.ApplyOn); }
};

// Others

struct PacketGCTime
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_TIME;
    int32_t Time = 0; // the server's time, in seconds; durations of affects count from here
    static void Fields(auto& self, auto&& wire) { wire(self.Time); }
};

struct PacketGCChangeSkillGroup
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHANGE_SKILL_GROUP;
    uint8_t SkillGroup = 0; // 1 or 2; 0 = not chosen yet
    static void Fields(auto& self, auto&& wire) { wire(self.SkillGroup); }
};

struct PacketGCLoverInfo // the player's husband or wife
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_LOVER_INFO;
    std::string Name{};
    uint8_t LovePoint = 0; // percent
    static void Fields(auto& self, auto&& wire) { wire(text<CharacterNameSize>(self.Name), self.LovePoint); }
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
    uint32_t Info = 0;     // VID of the fisher; for FISHING_SUBHEADER_GC_FISH the vnum of the catch, 0 = no item
    uint8_t Direction = 0; // the angle in degrees is Direction * 5 - 180
    static void Fields(auto& self, auto&& wire) { wire(self.Subheader, self.Info, self.Direction); }
};
}
