#pragma once
#include "net/packets/GCGuild.h"
#include "server/world/People.h"
#include "server/world/WorldRecords.h"
#include <glm/vec2.hpp>

namespace GameMain::MetaData
{
struct GuildBuilding;
}

namespace DevServer
{
class World;

struct Guild // without members it has ended
{
    PacketGCGuildSubInfo Info;
    std::vector<PacketGCGuildSubGrade> Grades; // the first is the master's
    std::vector<PacketGCGuildSubMember> Members;
    std::vector<GuildSubComment> Comments;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Info, counted<uint8_t>(self.Grades), counted<uint8_t>(self.Members), counted<uint8_t>(self.Comments));
    }

    void AddMissingGrades(); // clients want fifteen
    bool IsFull() const { return Members.size() >= Info.MaxMemberCount; }
    PacketGCGuildSubMember* Member(uint32_t pid) // null if the character isn't a member
    {
        const auto found = std::ranges::find(Members, pid, &PacketGCGuildSubMember::PID);
        return found == Members.end() ? nullptr : &*found;
    }
};

// All guilds and their lands.
class Guilds
{
public:
    Guild* Of(uint32_t pid);            // null if the character has none
    Guild* Find(std::string_view name); // null if there is none, or it has ended
    Guild* Find(uint32_t id);           // also one that has ended; null if there was none

    static void Send(const World& world, const Guild& guild, const PacketGCGuild& packet); // to its members
    static void AddMember(World& world, Guild& guild, const OnlineCharacter& newcomer, uint8_t grade);
    static void RemoveMember(World& world, Guild& guild, uint32_t pid);
    static void SetMaster(const World& world, Guild& guild, uint32_t pid);
    void Disband(World& world, Guild& guild);

    static void SendLands(const World& world); // to all players, when an owner has changed
    std::vector<GuildLand> LandsOn(const World& world, const std::string& map); // relative to the map's corner
    bool OwnsLandAt(const World& world, const Guild& guild, glm::vec2 position);

    std::vector<Guild> all; // also those that have ended, so that their IDs aren't used again
    std::vector<Land> lands;
};

std::vector<GivenItem> MaterialsOf(const GameMain::MetaData::GuildBuilding& building);
}
