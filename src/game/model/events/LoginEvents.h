#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Steps from the login form to the loading screen.
struct LoginEvents : Singleton<LoginEvents>
{
    EVENT_RAISED_BY(EventOnConnectFailure, OnConnectFailure) // to the account server
    // `blockedUntil`: Unix seconds.
    EVENT_RAISED_BY(EventOnLoginFailure, OnLoginFailure, std::string /*errorCode*/, bool /*isBlocked*/,
                    std::string /*reason*/, uint32_t /*blockedUntil*/)
    EVENT_RAISED_BY(EventOnLoginSuccess, OnLoginSuccess)
    EVENT_RAISED_BY(EventOnLoginStart, OnLoginStart)
    EVENT_RAISED_BY(EventOnCreateFailure, OnCreateFailure, int32_t /*errorCode*/)
    EVENT_RAISED_BY(EventOnChangeName, OnChangeName, uint32_t /*pid*/, std::string /*name*/)
    EVENT_RAISED_BY(EventOnDeleteSuccess, OnDeleteSuccess, uint8_t /*accountSlot*/, uint32_t /*pid*/)
    EVENT_RAISED_BY(EventOnDeleteFailure, OnDeleteFailure)
    EVENT_RAISED_BY(EventOnCreateSuccess, OnCreateSuccess)
    EVENT_RAISED_BY(EventOnCharacterSelect, OnCharacterSelect)
    EVENT_RAISED_BY(EventOnEmpireSelect, OnEmpireSelect) // the account has no empire yet
    EVENT_RAISED_BY(EventOnLoading, OnLoading)           // a game server awaits the character that was chosen before
    EVENT_RAISED_BY(EventOnHandShake, OnHandShake)
};
}
