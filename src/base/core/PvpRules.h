#pragma once
#include "core/Enumerations.h"

namespace VuriZaz
{
// State of a player that decides about fights between players.
struct PvpState
{
    EnumPkMode mode = PK_MODE_PEACE;
    uint32_t guild = 0;    // ID; 0 = none
    int16_t alignment = 0; // negative for evil players
    bool isKiller = false; // marked by the server for killing players

    // In the mode PK_MODE_REVENGE, good players may attack evil ones and the other way round.
    bool IsRevengeTarget(const PvpState& victim) const
    {
        const bool isGood = alignment >= 0, isVictimEvil = victim.alignment < 0;
        return victim.mode != PK_MODE_PROTECT && isGood == isVictimEvil;
    }
};

// Returns whether `attacker` may attack `victim`. `areEnemies`: because of their empires, a duel or a war.
inline bool CanAttackPlayer(const PvpState& attacker, const PvpState& victim, bool areInParty, bool areEnemies)
{
    // Only members of a guild can be in this mode, so the IDs are never both 0.
    if (attacker.mode == PK_MODE_GUILD && attacker.guild == victim.guild) return false;
    if (areInParty) return areEnemies;
    if (areEnemies || victim.isKiller) return true;
    switch (attacker.mode)
    {
    case PK_MODE_FREE:
    case PK_MODE_GUILD: return victim.mode != PK_MODE_PROTECT;
    case PK_MODE_REVENGE: return attacker.IsRevengeTarget(victim);
    default: return false;
    }
}
}
