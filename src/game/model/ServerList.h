#pragma once
#include "core/Namespaces.h"
#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// The servers that a player can choose before the login: regions have groups of servers, and servers have channels.
// `Fields` lists their members in the replies of the list server. Entries are shared, so that a selected server also
// gets channels that are received later.
namespace GameMain
{
// An instance of a server's world, to which the client connects. A server has several.
struct GameServerChannel
{
    std::string Name; // a number, or the name of a special channel
    std::string IpAddress;
    int32_t Port = 0;
    std::string Status; // as sent by the server, such as "NORMAL"
    bool IsPremium = false;

    static void Fields(auto& self, auto&& json)
    {
        json("name", self.Name);
        json("ip_address", self.IpAddress);
        json("port", self.Port);
        json("status", self.Status);
        json("is_premium", self.IsPremium);
    }
};

struct GameServer
{
    int32_t Id = 0;         // for web requests
    int32_t InternalId = 0; // for the remote configuration; 0 = none
    std::string Name;
    bool IsNew = false, IsRecommended = false;
    int32_t CurrentUserCount = 0;
    bool InMaintenance = false;
    std::string AuthIp; // of the account server
    int32_t AuthPort = 0;
    std::vector<std::shared_ptr<GameServerChannel>> Channels; // requested for one server at a time

    static void Fields(auto& self, auto&& json)
    {
        json("id", self.Id);
        json.IfGiven("internal_id", self.InternalId);
        json("name", self.Name);
        json("is_new", self.IsNew);
        json("is_recommended", self.IsRecommended);
        json("current_user_count", self.CurrentUserCount);
        json("in_maintanance", self.InMaintenance); // as the server spells it
        json("auth_ip", self.AuthIp);
        json("auth_port", self.AuthPort);
    }
};

struct GameServerGroup
{
    int32_t Id = 0;
    std::string Name;
    bool IsRecommendedServer = false;
    std::string RecommendedServerConditionType; // not used yet
    std::vector<std::shared_ptr<GameServer>> Servers;

    std::shared_ptr<GameServer> GetGameServer(int32_t id) const // the first with that ID, or null
    {
        const auto found = std::ranges::find(Servers, id, &GameServer::Id);
        return found == Servers.end() ? nullptr : *found;
    }
    bool Recommendable() const { return std::ranges::any_of(Servers, &GameServer::IsRecommended); }

    static void Fields(auto& self, auto&& json)
    {
        json("id", self.Id);
        json("name", self.Name);
        json("is_recommended_server", self.IsRecommendedServer);
        json("recommended_server_condition_type", self.RecommendedServerConditionType);
        json("servers", self.Servers);
    }
};

struct GameRegion
{
    int32_t Id = 0;
    std::string Name;
    std::vector<std::shared_ptr<GameServerGroup>> ServerGroups;

    std::shared_ptr<GameServerGroup> GetGameServerGroup(int32_t id) const // the first with that ID, or null
    {
        const auto found = std::ranges::find(ServerGroups, id, &GameServerGroup::Id);
        return found == ServerGroups.end() ? nullptr : *found;
    }

    static void Fields(auto& self, auto&& json)
    {
        json("id", self.Id);
        json("name", self.Name);
        json("groups", self.ServerGroups);
    }
};
}
