#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"
#include "model/Phases.h"

namespace GameMain
{
// Server connections and the phase of the session.
struct ConnectionEvents : Singleton<ConnectionEvents>
{
    EVENT_RAISED_BY(EventPhaseChanged, OnPhaseChanged, EnumPhaseNetwork /*phase*/)
    EVENT_RAISED_BY(EventEmpireChanged, OnEmpireChange, EnumEmpire /*empireId*/)
    EVENT_RAISED_BY(EventConnectFailure, OnConnectFailure) // to the game server; for the account server see LoginEvents
    // `isRemote` = closed by the server; `isForced` is always false so far.
    EVENT_RAISED_BY(EventDisconnect, OnDisconnect, bool /*isRemote*/, bool /*isForced*/)
    EVENT_RAISED_BY(EventMapFailure, OnMapFailure) // the map can't be loaded
    // The phase as the account server numbers it, not the session's EnumPhaseNetwork.
    EVENT_RAISED_BY(EventAccountPhaseChanged, OnAccountPhaseChanged, uint8_t /*EnumNetworkPhase*/)
};
}
