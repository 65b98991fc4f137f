#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
enum class EnumMessengerGroup : uint8_t;

// The online state of friends and guild members.
struct MessengerEvents : Singleton<MessengerEvents>
{
    EVENT_RAISED_BY(EventMessengerAdd, MessengerAdd, EnumMessengerGroup /*type*/, std::string /*name*/)
    EVENT_RAISED_BY(EventMessengerRemove, MessengerRemove, EnumMessengerGroup /*type*/, std::string /*name*/)
    EVENT_RAISED_BY(EventMessengerLogin, MessengerLogin, EnumMessengerGroup /*type*/, std::string /*name*/)
    EVENT_RAISED_BY(EventMessengerLogout, MessengerLogout, EnumMessengerGroup /*type*/, std::string /*name*/)
    EVENT_RAISED_BY(EventMessengerRefresh, MessengerRefresh, EnumMessengerGroup /*type*/) // never raised
    // Another player wants to be a friend.
    EVENT_RAISED_BY(EventMessengerAddFriendQuestion, MessengerAddFriendQuestion, std::string /*characterName*/)
};
}
