#pragma once
#include "core/Enumerations.h"

namespace VuriZaz
{
// State of a player that decides about fights between players.
struct PvpState
{
    EnumPkMode mode = PK_MODE_PEACE;
    uint32_t guild = 0;
    int16_t alignment = 0;
    bool isKiller = false;

    bool IsAgainst(const PvpState& other) const
    {
        return other.mode != PK_MODE_PROTECT && (other.alignment < 0) == (alignment >= 0);
    }
};

// Tells whether `attacker` may attack `victim`. `areEnemies`: because of their empires, a duel or a war.
inline bool CanAttackPlayer(const PvpState& attacker, const PvpState& victim, bool areInParty, bool areEnemies)
{
    if (attacker.mode == PK_MODE_GUILD && attacker.guild == victim.guild) return false;
    if (areInParty) return areEnemies;
    const bool isAny =
        (attacker.mode == PK_MODE_FREE || attacker.mode == PK_MODE_GUILD) && victim.mode != PK_MODE_PROTECT;
    return areEnemies || victim.isKiller || isAny || (attacker.mode == PK_MODE_REVENGE && attacker.IsAgainst(victim));
}
}
