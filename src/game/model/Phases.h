#pragma once
#include "core/Names.h"
#include "runtime/Enumeration.h"

namespace GameMain
{
// What the client is doing on the line. The server counts its own phases, see EnumNetworkPhase.
OPEN_ENUMERATION(EnumPhaseNetwork, int32_t, Phase_Login, Phase_Handshake, Phase_Offline, Phase_Select, Phase_Loading, Phase_Game, Phase_Max)
}
