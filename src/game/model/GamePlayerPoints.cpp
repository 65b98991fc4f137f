#include "core/Log.h"
#include "entities/IGameEntity.h"
#include "model/PlayerCharacter.h"

namespace GameMain
{
int32_t PlayerCharacter::GetStatus(int32_t type) const
{
    if (type >= 0 && type < POINT_MAX_NUM) return _points[size_t(type)];
    Log::Error("GamePlayer.GetStatus - Get Status Type Error");
    return 0;
}

void PlayerCharacter::SetStatus(int32_t type, int32_t value)
{
    if (type < 0 || type >= POINT_MAX_NUM) return Log::Error("GamePlayer.SetStatus - Set Status Type Error");
    _points[size_t(type)] = value;
    if (type == POINT_LEVEL)
        if (const auto actor = GetMainActor())
        {
            actor->SetLevel(value);
            actor->UpdateTextTailLevel(value); // the level beside the name
        }
    switch (type) // the attack and defence values depend on these
    {
    case POINT_LEVEL:
    case POINT_ST:
    case POINT_HT:
    case POINT_DX:
    case POINT_IQ:
    case POINT_EVADE_RATE:
    case POINT_MIN_ATK:
    case POINT_MAX_ATK:
    case POINT_MIN_WEP:
    case POINT_MAX_WEP:
    case POINT_HIT_RATE: UpdateBattleStatus(); break;
    default: break;
    }
}
}
