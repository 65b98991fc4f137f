#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
enum class EnumMessengerGroup : uint8_t;

// Friends and their online state.
struct MessengerEvents : Singleton<MessengerEvents>
{
    BUS_EVENT(EventMessengerAdd, MessengerAdd, EnumMessengerGroup /*type*/, std::string /*name*/)
    BUS_EVENT(EventMessengerRemove, MessengerRemove, EnumMessengerGroup /*type*/, std::string /*name*/)
    BUS_EVENT(EventMessengerLogin, MessengerLogin, EnumMessengerGroup /*type*/, std::string /*name*/)
    BUS_EVENT(EventMessengerLogout, MessengerLogout, EnumMessengerGroup /*type*/, std::string /*name*/)
    BUS_EVENT(EventMessengerRefresh, MessengerRefresh, EnumMessengerGroup /*type*/)
    BUS_EVENT(EventMessengerAddFriendQuestion, MessengerAddFriendQuestion, std::string /*characterName*/)
};
}
