#pragma once
#include "core/Names.h"
#include "runtime/Enumeration.h"

// What server and client tell each other of a character's doings.
namespace VuriZaz
{
// Bits of the state in which the server announces a character.
OPEN_ENUMERATION(EnumEntityStateFlag, int32_t, ADD_CHARACTER_STATE_DEAD = 1 << 0, ADD_CHARACTER_STATE_SPAWN = 1 << 1, ADD_CHARACTER_STATE_GUNGON = 1 << 2,
                 ADD_CHARACTER_STATE_KILLER = 1 << 3, ADD_CHARACTER_STATE_PARTY = 1 << 4)

// What a character does, as its move reports say it. With the bit FUNC_SKILL the others are the number of a skill motion.
OPEN_ENUMERATION(EnumFunc, uint8_t, FUNC_WAIT, FUNC_MOVE, FUNC_ATTACK, FUNC_COMBO, FUNC_MOB_SKILL, FUNC_EMOTION, FUNC_SKILL = 128)
}
