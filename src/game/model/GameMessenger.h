#pragma once
#include "core/Singleton.h"
#include "runtime/Enumeration.h"
#include <map>
#include <string>

namespace GameMain
{
ENUMERATION(EnumMessengerMemberState, uint8_t, Offline, Online)
ENUMERATION(EnumMessengerGroup, uint8_t, Friend, Guild)

// Who of the player's friends and guild is in the game. The panel hears of every change.
class GameMessenger : public Singleton<GameMessenger>
{
public:
    using enum EnumMessengerGroup;
    using List = std::map<std::string, EnumMessengerMemberState, std::less<>>; // by character name

    const List& GetFriendList() const { return _friends; }
    const List& GetGuildList() const { return _guildMembers; } // without the player
    void Clear() { _friends.clear(), _guildMembers.clear(); }  // tells nobody

    void AddFriend(const std::string& name) { Add(Friend, name); }
    void RemoveFriend(const std::string& name) { Remove(Friend, name); }
    void FriendLogin(const std::string& name) { Login(Friend, name); }
    void FriendLogout(const std::string& name) { Logout(Friend, name); }
    bool IsFriendByName(std::string_view name) const { return GetFriendList().contains(name); }

    void AppendGuildMember(const std::string& name) { Add(Guild, name); }
    void RemoveGuildMember(const std::string& name) { Remove(Guild, name); }
    void GuildMemberLogin(const std::string& name) { Login(Guild, name); }
    void GuildMemberLogout(const std::string& name) { Logout(Guild, name); }
    void ClearGuildMember() { _guildMembers.clear(); } // tells nobody

private:
    void Add(EnumMessengerGroup group, const std::string& name); // offline, unless it is there
    void Remove(EnumMessengerGroup group, const std::string& name);
    void Login(EnumMessengerGroup group, const std::string& name); // also whoever isn't there yet, likewise below
    void Logout(EnumMessengerGroup group, const std::string& name);

    List& Members(EnumMessengerGroup group) { return group == Guild ? _guildMembers : _friends; }

    List _friends, _guildMembers;
};
}
