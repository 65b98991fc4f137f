#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"

namespace GameMain
{
// The phase of the client's session. The server has phases of its own, see EnumNetworkPhase.
OPEN_ENUMERATION(EnumPhaseNetwork, int32_t, Phase_Login, Phase_Handshake, Phase_Offline, Phase_Select, Phase_Loading,
                 Phase_Game, Phase_Max)
}
