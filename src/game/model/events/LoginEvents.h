#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Steps from the login form to the loading screen.
struct LoginEvents : Singleton<LoginEvents>
{
    BUS_EVENT(EventOnConnectFailure, OnConnectFailure)
    BUS_EVENT(EventOnLoginFailure, OnLoginFailure, std::string /*errorCode*/, bool /*isBlocked*/,
              std::string /*reason*/, uint32_t /*time*/)
    BUS_EVENT(EventOnLoginSuccess, OnLoginSuccess)
    BUS_EVENT(EventOnLoginStart, OnLoginStart)
    BUS_EVENT(EventOnCreateFailure, OnCreateFailure, int32_t /*errorCode*/)
    BUS_EVENT(EventOnChangeName, OnChangeName, uint32_t /*pid*/, std::string /*name*/)
    BUS_EVENT(EventOnDeleteSuccess, OnDeleteSuccess, uint8_t /*index*/, uint32_t /*vid*/)
    BUS_EVENT(EventOnDeleteFailure, OnDeleteFailure)
    BUS_EVENT(EventOnCreateSuccess, OnCreateSuccess)
    BUS_EVENT(EventOnCharacterSelect, OnCharacterSelect)
    BUS_EVENT(EventOnEmpireSelect, OnEmpireSelect)
    BUS_EVENT(EventOnLoading, OnLoading)
    BUS_EVENT(EventOnHandShake, OnHandShake)
};
}
