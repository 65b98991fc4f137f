#pragma once
#include "net/packets/CGTradeAndCommunity.h"
#include "server/player/Feature.h"

namespace DevServer
{
// The player's party: members, roles, and the bonuses that it gives.
class PartyMembership final : public Feature
{
public:
    using Feature::Feature;
    void Open();
    void RemoveBonusesFrom(std::array<int32_t, POINT_MAX_NUM>& points) const;
    void Update(); // tells the client what has changed
    void ApplyBonuses(const std::array<int16_t, 7>& gains);
    int32_t ExperienceBonus() const { return _gains[World::PartyExperience]; } // percent in addition

private:
    void AskToJoin(uint32_t vid);
    struct Seat // a member of the party, as the client knows them
    {
        uint32_t vid = 0; // 0 = not linked
        EnumPartyRole role = PARTY_ROLE_NORMAL;
        uint8_t health = 0;
        std::array<int16_t, 7> gains{};
        bool operator==(const Seat&) const = default;
    };
    void Invite(const PacketCGPartyInvite& request);
    void AnswerInvitation(const PacketCGPartyInviteAnswer& request);
    bool MayAdd(const Person& guest); // if not, the player is told why
    void Add(const Person& guest);
    void SetRole(const PacketCGPartySetState& request);
    void SendMember(uint32_t pid, const std::string& name, uint32_t vid, const Seat* old, const Seat& now);

    void RemoveMember(const PacketCGPartyRemove& request);
    void SetMode(const PacketCGPartyParameter& request);

    std::map<uint32_t, Seat> _seats; // by PID
    std::array<int16_t, 7> _gains{}; // included in the points
    EnumPartyExpDistributionType _mode = PARTY_EXP_DISTRIBUTION_NON_PARITY;
};
}
