#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
enum class EnumMessengerGroup : uint8_t;

// Friends and their online state.
struct MessengerEvents : Singleton<MessengerEvents>
{
    EVENT_RAISED_BY(EventMessengerAdd, MessengerAdd, EnumMessengerGroup /*type*/, std::string /*name*/)
    EVENT_RAISED_BY(EventMessengerRemove, MessengerRemove, EnumMessengerGroup /*type*/, std::string /*name*/)
    EVENT_RAISED_BY(EventMessengerLogin, MessengerLogin, EnumMessengerGroup /*type*/, std::string /*name*/)
    EVENT_RAISED_BY(EventMessengerLogout, MessengerLogout, EnumMessengerGroup /*type*/, std::string /*name*/)
    EVENT_RAISED_BY(EventMessengerRefresh, MessengerRefresh, EnumMessengerGroup /*type*/)
    EVENT_RAISED_BY(EventMessengerAddFriendQuestion, MessengerAddFriendQuestion, std::string /*characterName*/)
};
}
