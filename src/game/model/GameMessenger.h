#pragma once
#include "core/Singleton.h"
#include "runtime/Enumeration.h"
#include <map>
#include <string>

namespace GameMain
{
ENUMERATION(EnumMessengerMemberState, uint8_t, Offline, Online)
ENUMERATION(EnumMessengerGroup, uint8_t, Friend, Guild)

// Online state of the player's friends and guild members. Raises an event for every change, except where noted.
class GameMessenger : public Singleton<GameMessenger>
{
public:
    using enum EnumMessengerGroup;
    using List = std::map<std::string, EnumMessengerMemberState, std::less<>>; // by character name

    const List& GetFriendList() const { return _friends; }
    const List& GetGuildList() const { return _guildMembers; } // without the player
    // Raises no events.
    void Clear()
    {
        _friends.clear();
        _guildMembers.clear();
    }

    void AddFriend(const std::string& name) { Add(Friend, name); }
    void RemoveFriend(const std::string& name) { Remove(Friend, name); }
    void FriendLogin(const std::string& name) { Login(Friend, name); }
    void FriendLogout(const std::string& name) { Logout(Friend, name); }
    bool IsFriendByName(std::string_view name) const { return GetFriendList().contains(name); }

    void AppendGuildMember(const std::string& name) { Add(Guild, name); }
    void RemoveGuildMember(const std::string& name) { Remove(Guild, name); }
    void GuildMemberLogin(const std::string& name) { Login(Guild, name); }
    void GuildMemberLogout(const std::string& name) { Logout(Guild, name); }
    void ClearGuildMember() { _guildMembers.clear(); } // raises no events

private:
    void Add(EnumMessengerGroup group, const std::string& name); // as offline; a listed name stays as it is
    void Remove(EnumMessengerGroup group, const std::string& name);
    // Also add the name if it isn't listed yet.
    void Login(EnumMessengerGroup group, const std::string& name);
    void Logout(EnumMessengerGroup group, const std::string& name);

    List& Members(EnumMessengerGroup group) { return group == Guild ? _guildMembers : _friends; }

    List _friends, _guildMembers;
};
}
