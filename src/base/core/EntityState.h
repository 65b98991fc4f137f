#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"

// States and actions of characters, as the server and the client exchange them.
namespace VuriZaz
{
// Bits in the server's announcement of a character. GUNGON isn't used.
OPEN_ENUMERATION(EnumEntityStateFlag, int32_t, ADD_CHARACTER_STATE_DEAD = 1 << 0, ADD_CHARACTER_STATE_SPAWN = 1 << 1,
                 ADD_CHARACTER_STATE_GUNGON = 1 << 2, ADD_CHARACTER_STATE_KILLER = 1 << 3,
                 ADD_CHARACTER_STATE_PARTY = 1 << 4)

// The action in a character's move report. If FUNC_SKILL is set, the other bits are the number of a skill motion.
OPEN_ENUMERATION(EnumFunc, uint8_t, FUNC_WAIT, FUNC_MOVE, FUNC_ATTACK, FUNC_COMBO, FUNC_MOB_SKILL, FUNC_EMOTION,
                 FUNC_SKILL = 128)
}
