#pragma once
#include "net/packets/GCCommunity.h"
#include <map>
#include <set>

// Companions, players in the game, and parties.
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

// A player's character that is in the game, or a companion.
struct OnlineCharacter
{
    uint32_t pid = 0, vid = 0; // pid 0 = nobody
    std::string name;
    uint8_t level = 0, race = 0;      // race: EnumRace
    GameConnection* player = nullptr; // null for a companion
};

// The bonuses that a party gives a member, in the order of the client's list.
enum PartyBonus : size_t {
    PartyBonus_Attack,
    PartyBonus_Health,
    PartyBonus_Spirit,
    PartyBonus_Defence,
    PartyBonus_AttackSpeed,
    PartyBonus_MoreSpirit, // from another role than the first one
    PartyBonus_Experience, // percent in addition
    PartyBonus_Count
};
using PartyBonuses = std::array<int16_t, PartyBonus_Count>;

struct Party
{
    struct Member
    {
        std::string name;
        EnumPartyRole role = PARTY_ROLE_NORMAL;
    };
    static constexpr size_t MaxMembers = 8;
    uint32_t leader = 0; // PID
    EnumPartyExpDistributionType mode = PARTY_EXP_DISTRIBUTION_NON_PARITY;
    std::map<uint32_t, Member> members;    // by PID; also those who are out of the game for a while
    std::set<uint32_t> formerMembers = {}; // PIDs, for clients that were changing maps when these members left

    static bool CanAssignRole(const Character& leader, EnumPartyRole role); // depends on the leader's skill
};
}
