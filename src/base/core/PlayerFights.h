#pragma once
#include "core/Enumerations.h"

namespace VuriZaz
{
// State of a player that decides about fights between players.
struct PlayerStance
{
    EnumPkMode mode = PK_MODE_PEACE;
    uint32_t guild = 0;
    int16_t alignment = 0;
    bool isKiller = false;

    bool IsAgainst(const PlayerStance& other) const
    {
        return other.mode != PK_MODE_PROTECT && (other.alignment < 0) == (alignment >= 0);
    }
};

// Tells whether `by` may attack `victim`. `areEnemies`: because of their empires, a duel or a war.
inline bool MayStrike(const PlayerStance& by, const PlayerStance& victim, bool areInParty, bool areEnemies)
{
    if (by.mode == PK_MODE_GUILD && by.guild == victim.guild) return false;
    if (areInParty) return areEnemies;
    const bool isAny = (by.mode == PK_MODE_FREE || by.mode == PK_MODE_GUILD) && victim.mode != PK_MODE_PROTECT;
    return areEnemies || victim.isKiller || isAny || (by.mode == PK_MODE_REVENGE && by.IsAgainst(victim));
}
}
