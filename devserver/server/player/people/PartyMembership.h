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
    void Start();
    void RemoveBonusesFrom(std::array<int32_t, POINT_MAX_NUM>& points) const;
    void Update(); // sends what has changed
    void ApplyBonuses(const PartyBonuses& bonuses);
    int32_t ExperienceBonus() const { return _bonuses[PartyBonus_Experience]; } // percent in addition

private:
    struct MemberState // what the client shows of a member
    {
        uint32_t vid = 0; // 0 = not on the player's map
        EnumPartyRole role = PARTY_ROLE_NORMAL;
        uint8_t healthPercent = 0;
        PartyBonuses bonuses{};
        bool operator==(const MemberState&) const = default;
    };
    void Invite(const PacketCGPartyInvite& request);
    void AnswerInvitation(const PacketCGPartyInviteAnswer& request);
    void RequestToJoin(uint32_t vid);
    bool MayAdd(const OnlineCharacter& guest); // if not, the player is told why
    void Add(const OnlineCharacter& guest);
    void SetRole(const PacketCGPartySetState& request);
    void RemoveMember(const PacketCGPartyRemove& request);
    void SetMode(const PacketCGPartyParameter& request);

    MemberState StateOf(const Party& party, uint32_t pid) const;
    void SendRemovedMembers(const Party& party);
    void SendMember(const Party& party, uint32_t pid, const Party::Member& member); // if something has changed

    std::map<uint32_t, MemberState> _sentMembers; // by PID, as the client knows them
    PartyBonuses _bonuses{};                      // included in the points
    EnumPartyExpDistributionType _mode = PARTY_EXP_DISTRIBUTION_NON_PARITY;
};
}
