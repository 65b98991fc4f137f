#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"
#include "model/Phases.h"

namespace GameMain
{
// Server connections and the phase of the session.
struct ConnectionEvents : Singleton<ConnectionEvents>
{
    BUS_EVENT(EventPhaseChanged, OnPhaseChanged, EnumPhaseNetwork /*phase*/)
    BUS_EVENT(EventEmpireChanged, OnEmpireChange, EnumEmpire /*empireId*/)
    BUS_EVENT(EventConnectFailure, OnConnectFailure)
    BUS_EVENT(EventDisconnect, OnDisconnect, bool /*isRemote*/, bool /*force*/)
    BUS_EVENT(EventMapFailure, OnMapFailure) // the land can't be loaded
    BUS_EVENT(EventAccountPhaseChanged, OnAccountPhaseChanged, uint8_t /*phase*/)
};
}
