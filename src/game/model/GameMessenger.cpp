#include "model/GameMessenger.h"
#include "model/events/MessengerEvents.h"

namespace GameMain
{
void GameMessenger::Add(EnumMessengerGroup group, const std::string& name)
{
    if (Members(group).try_emplace(name, EnumMessengerMemberState::Offline).second)
        MessengerEvents::Instance().MessengerAdd(group, name);
}

void GameMessenger::Remove(EnumMessengerGroup group, const std::string& name)
{
    // extract() keeps the key alive, to which `name` may refer.
    if (const auto removed = Members(group).extract(name))
        MessengerEvents::Instance().MessengerRemove(group, removed.key());
}

void GameMessenger::Login(EnumMessengerGroup group, const std::string& name)
{
    Members(group)[name] = EnumMessengerMemberState::Online;
    MessengerEvents::Instance().MessengerLogin(group, name);
}

void GameMessenger::Logout(EnumMessengerGroup group, const std::string& name)
{
    Members(group)[name] = EnumMessengerMemberState::Offline;
    MessengerEvents::Instance().MessengerLogout(group, name);
}
}
