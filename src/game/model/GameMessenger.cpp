#include "model/GameMessenger.h"
#include "model/GameEventToUI.h"

namespace GameMain
{
void GameMessenger::Add(EnumMessengerGroup group, const std::string& name)
{
    if (Members(group).try_emplace(name, EnumMessengerMemberState::Offline).second) GameEventToUI::Instance().MessengerAdd(group, name);
}

void GameMessenger::Remove(EnumMessengerGroup group, const std::string& name)
{
    if (Members(group).erase(name)) GameEventToUI::Instance().MessengerRemove(group, name);
}

void GameMessenger::Login(EnumMessengerGroup group, const std::string& name)
{
    Members(group)[name] = EnumMessengerMemberState::Online;
    GameEventToUI::Instance().MessengerLogin(group, name);
}

void GameMessenger::Logout(EnumMessengerGroup group, const std::string& name)
{
    Members(group)[name] = EnumMessengerMemberState::Offline;
    GameEventToUI::Instance().MessengerLogout(group, name);
}
}
