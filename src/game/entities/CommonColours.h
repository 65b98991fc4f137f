#pragma once
#include "drawing/Shapes.h"
#include <glm/vec4.hpp>
#include <string_view>

namespace GameMain
{
using Platform::Colour;

// Names above characters. GameEntity::GetNameColor() finds them by EnumNameColor. A colour without numbers is white.
constexpr Colour Color_Level{0x98, 0xFF, 0x33};
constexpr Colour CHR_NAME_MOB{235, 22, 9}, CHR_NAME_NPC{122, 231, 93}, CHR_NAME_PC{255, 215, 76};
constexpr Colour CHR_NAME_PK{180, 100, 0}, CHR_NAME_PVP{238, 54, 223}, CHR_NAME_PARTY{128, 192, 255};
constexpr Colour CHR_NAME_WARP{136, 218, 241}, CHR_NAME_WAYPOINT{};
constexpr Colour CHR_NAME_EMPIRE_MOB = CHR_NAME_MOB, CHR_NAME_EMPIRE_NPC = CHR_NAME_NPC;
constexpr Colour CHR_NAME_EMPIRE_PC_A{157, 0, 0}, CHR_NAME_EMPIRE_PC_B{222, 160, 47}, CHR_NAME_EMPIRE_PC_C{23, 30, 138};

// Other texts above characters.
constexpr Colour TextTail_Player_Color{}, TextTail_Monster_Color{255, 0, 0}, TextTail_Item_Color{};
constexpr Colour TextTail_Chat_Color{}, TextTail_Guild_Name_Color{255, 239, 211};
constexpr glm::vec4 TextTail_Info_Color{1, 0.785f, 0.785f, 1}; // a Colour can't hold this value exactly

// Speech. The chat window has colours of its own, see GameChat::GetColor().
constexpr Colour CHAT_TALK{}, CHAT_INFO{255, 200, 200}, CHAT_NOTICE{255, 230, 186}, CHAT_DICE_INFO{204, 0, 204};
constexpr Colour CHAT_PARTY{0, 255, 228}, CHAT_GUILD{253, 255, 124}, CHAT_WHISPER{74, 225, 74},
    CHAT_SHOUT{167, 255, 212};
constexpr Colour CHAT_COMMAND = CHAT_SHOUT, CHAT_BIG_NOTICE = CHAT_SHOUT, CHAT_MONARCH_NOTICE = CHAT_SHOUT;

// The title of a character, such as "Friendly".
struct AlignmentTitle
{
    std::string_view Key; // text key
    Colour Tint;
};
inline AlignmentTitle AlignmentTitles[] = {
    // by the grade of the alignment; GameEntity::StaticRegisterTitleColor() can change the colours
    {"PVP_LEVEL0", {0, 204, 255}},
    {"PVP_LEVEL1", {0, 144, 255}},
    {"PVP_LEVEL2", {92, 110, 255}},
    {"PVP_LEVEL3", {155, 155, 255}},
    {"PVP_LEVEL4", {}},
    {"PVP_LEVEL5", {207, 117, 0}},
    {"PVP_LEVEL6", {235, 83, 0}},
    {"PVP_LEVEL7", {227, 0, 0}},
    {"PVP_LEVEL8", {255, 0, 0}},
};
}
