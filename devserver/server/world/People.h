#pragma once
#include "net/packets/GCCommunity.h"
#include "net/packets/GCGuild.h"
#include <map>
#include <set>

// Companions, and the groups that players form.
namespace DevServer
{
using namespace VuriZaz;
class GameConnection;
struct Character;

// A simulated player who agrees to everything: party, friendship, exchange. There may be nobody else to play with.
struct Companion
{
    uint32_t Id = 0; // PID and VID
    std::string Name;
    uint8_t Level = 1;
    uint32_t Offer = 0; // the item that it gives in an exchange
    EnumRace Job = MAIN_RACE_WARRIOR_M;
    EnumEmpire Empire = EMPIRE_A;
    std::string Place;          // where it walks about: "map_a1/square"
    std::vector<uint32_t> Worn; // armour and weapon
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Id, text<25>(self.Name), self.Level, self.Offer, self.Job, self.Empire,
             countedText<uint8_t>(self.Place), counted<uint8_t>(self.Worn));
    }
};

struct Person
{
    uint32_t pid = 0, vid = 0; // pid 0 = nobody
    std::string name;
    uint8_t level = 0, job = 0;
    GameConnection* player = nullptr; // null for a companion
};

struct Party
{
    struct Member
    {
        std::string name;
        EnumPartyRole role = PARTY_ROLE_NORMAL;
    };
    static constexpr size_t MostMembers = 8;
    uint32_t leader = 0; // a PID, like the keys of the members
    EnumPartyExpDistributionType mode = PARTY_EXP_DISTRIBUTION_NON_PARITY;
    std::map<uint32_t, Member> members; // by PID; also those who have left the game for a while
    std::set<uint32_t> left{};          // PIDs of former members, for clients that were changing maps when they left

    static bool MayGive(const Character& leader, EnumPartyRole role); // depends on the leader's skill
};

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

    void CompleteGrades(); // to fifteen
    bool IsFull() const { return Members.size() >= Info.MaxMemberCount; }
    PacketGCGuildSubMember* Member(uint32_t pid)
    {
        const auto found = std::ranges::find(Members, pid, &PacketGCGuildSubMember::PID);
        return found == Members.end() ? nullptr : &*found;
    }
};
}
