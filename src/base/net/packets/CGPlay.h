#pragma once
#include "core/Items.h"
#include "net/Packet.h"

// Requests from the client (CG) for a character in the world: movement, combat, items, quick slots, quests, chat.
// `Fields` lists what is sent: see net/Fields.h. Where a cell is sent as one byte, numbers above 255 are rejected:
// truncated, they would mean another item.
namespace VuriZaz
{
// Movement

struct PacketCGMove
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_CHARACTER_MOVE;
    uint8_t Func = 0, Arg = 0; // EnumFunc and its argument
    uint8_t Rotation = 0;      // in steps of 5 degrees
    int32_t X = 0, Y = 0;      // global position in map units
    uint32_t Time = 0;         // server clock, milliseconds
    uint32_t CastId = 0;       // counts attacks; 0 for anything else
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Func, self.Arg, self.Rotation, hundredths(self.X), hundredths(self.Y), self.Time, self.CastId);
    }
};

struct PacketCGSyncPositionElement
{
    uint32_t VID = 0;
    int32_t X = 0, Y = 0; // global position in hundredths, never negative
    static void Fields(auto& self, auto&& wire) { wire(self.VID, as<uint32_t>(self.X), as<uint32_t>(self.Y)); }
};
struct PacketCGSyncPosition // where the player's hits have pushed their victims
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_SYNC_POSITION;
    static constexpr auto Framing = PacketFraming::Dynamic;
    std::vector<PacketCGSyncPositionElement> _positions{};
    static void Fields(auto& self, auto&& wire) { wire(rest(self._positions)); }
};

struct PacketCGOnClick // on a character, NPC or object
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ON_CLICK;
    uint32_t _vid = 0;
    static void Fields(auto& self, auto&& wire) { wire(self._vid); }
};

struct PacketCGFishing
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_FISHING;
    uint8_t _rotation = 0; // in steps of 5 degrees
    static void Fields(auto& self, auto&& wire) { wire(self._rotation); }
};

// Combat

struct PacketCGAttack
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ATTACK;
    uint8_t _type = 0;    // the skill; 0 = a normal attack
    uint32_t _vid = 0;    // the victim
    uint32_t _castid = 0; // the CastId of the PacketCGMove that began the attack
    static void Fields(auto& self, auto&& wire) { wire(self._type, self._vid, self._castid, pad(2)); }
};

struct PacketCGTarget // selects a target
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_TARGET;
    uint32_t _vid = 0;
    static void Fields(auto& self, auto&& wire) { wire(self._vid); }
};

struct PacketCGShoot
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_SHOOT;
    uint8_t _type = 0; // the skill
    static void Fields(auto& self, auto&& wire) { wire(self._type); }
};

struct PacketCGUseSkill
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_USE_SKILL;
    int32_t _skillIndex = 0;
    uint32_t _targetVid = 0;
    static void Fields(auto& self, auto&& wire) { wire(self._skillIndex, self._targetVid); }
};

struct PacketCGFlyTargeting // target of the current skill's projectile
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_FLY_TARGETING;
    uint32_t _vid = 0;
    int32_t _x = 0, _y = 0; // in map units
    static void Fields(auto& self, auto&& wire) { wire(self._vid, hundredths(self._x), hundredths(self._y)); }
};
struct PacketCGAddFlyTargeting : PacketCGFlyTargeting // a further target; its position is that in the scene
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ADD_FLY_TARGETING;
};

struct PacketCGAttackKey // not used
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ATTACK_KEY;
    uint8_t _press = 0; // 1 = pressed, 0 = released
    static void Fields(auto& self, auto&& wire) { wire(self._press); }
};

// Items

struct PacketCGItemPickUp
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ITEM_PICKUP;
    uint32_t _vid = 0; // the item on the ground
    static void Fields(auto& self, auto&& wire) { wire(self._vid); }
};

struct PacketCGItemUse
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ITEM_USE;
    ItemPos _pos{};
    static void Fields(auto& self, auto&& wire) { wire(self._pos); }
};

struct PacketCGItemUseToItem
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ITEM_USE_TO_ITEM;
    ItemPos _srcPos{}, _dstPos{}; // the item used, and the one that it is used on
    static void Fields(auto& self, auto&& wire) { wire(self._srcPos, self._dstPos); }
};

struct PacketCGItemMove
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ITEM_MOVE;
    ItemPos _srcPos{}, _dstPos{};
    uint8_t _count = 0; // of a stack
    static void Fields(auto& self, auto&& wire) { wire(self._srcPos, self._dstPos, self._count); }
};

struct PacketCGItemDrop
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ITEM_DROP2;
    ItemPos _pos{};
    uint8_t _count = 0; // of a stack
    uint32_t _gold = 0; // always 0
    // Here the order of the fields differs: the gold comes before the count.
    static void Fields(auto& self, auto&& wire) { wire(self._pos, self._gold, self._count); }
};

struct PacketCGGiveItem
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_GIVE_ITEM;
    uint32_t _vid = 0; // receiver
    ItemPos _pos{};
    uint8_t _count = 0; // of a stack
    static void Fields(auto& self, auto&& wire) { wire(self._vid, self._pos, self._count); }
};

struct PacketCGRefineItem
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_REFINE;
    uint16_t _slotIndex = 0; // bag cell; 255 with type 255 cancels the dialog
    uint8_t _type = 0;       // the kind of upgrade, from PacketGCRefineInformationNew
    static void Fields(auto& self, auto&& wire) { wire(as<uint8_t>(self._slotIndex), self._type); }
};

// Quick slots

struct PacketCGQuickSlotAdd
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_QUICKSLOT_ADD;
    uint8_t _pos = 0; // the quick slot
    EnumSlotType _slotType = SLOT_TYPE_NONE;
    uint16_t _slotPos = 0; // its content: a bag cell, skill slot or emotion
    static void Fields(auto& self, auto&& wire)
    {
        wire(self._pos, as<uint8_t>(self._slotType), as<uint8_t>(self._slotPos));
    }
};

struct PacketCGQuickSlotDel
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_QUICKSLOT_DEL;
    uint8_t _pos = 0;
    static void Fields(auto& self, auto&& wire) { wire(self._pos); }
};

struct PacketCGQuickSlotSwap
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_QUICKSLOT_SWAP;
    uint8_t _pos = 0, _changePos = 0;
    static void Fields(auto& self, auto&& wire) { wire(self._pos, self._changePos); }
};

// Quests and their dialogs

struct PacketCGScriptAnswer
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_SCRIPT_ANSWER;
    uint8_t _id = 0; // the chosen answer
    static void Fields(auto& self, auto&& wire) { wire(self._id); }
};

struct PacketCGScriptButton // presses the button of a quest in the list
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_SCRIPT_BUTTON;
    int32_t _id = 0;
    static void Fields(auto& self, auto&& wire) { wire(self._id); }
};

struct PacketCGScriptSelectItem
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_SCRIPT_SELECT_ITEM;
    uint16_t _pos = 0; // bag cell; of its four bytes only one is used
    static void Fields(auto& self, auto&& wire) { wire(as<uint8_t>(self._pos), pad(3)); }
};

struct PacketCGQuestInputString // a text that a quest has asked for
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_QUEST_INPUT_STRING;
    std::string _str{};
    static void Fields(auto& self, auto&& wire) { wire(text<65>(self._str)); }
};

struct PacketCGQuestConfirm
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_QUEST_CONFIRM;
    uint32_t _pid = 0;   // the player who asked
    uint8_t _answer = 0; // 1 = yes, 0 = no
    static void Fields(auto& self, auto&& wire) { wire(self._pid, self._answer); }
};

struct PacketCGQuestRewardSelect
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_QUEST_REWARD_SELECT;
    uint8_t _selectionIndex = 0;
    static void Fields(auto& self, auto&& wire) { wire(self._selectionIndex); }
};

// Chat

struct PacketCGChat // a line that begins with "/" is a command to the server
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_CHAT;
    static constexpr auto Framing = PacketFraming::Dynamic;
    EnumChatType Type = CHAT_TYPE_TALKING;
    std::string Message{};
    static void Fields(auto& self, auto&& wire) { wire(self.Type, restText(self.Message)); }
};

struct PacketCGWhisper
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_WHISPER;
    static constexpr auto Framing = PacketFraming::Dynamic;
    std::string _name{}; // the receiver
    std::string _message{};
    static void Fields(auto& self, auto&& wire) { wire(text<CharacterNameSize>(self._name), restText(self._message)); }
};
}
