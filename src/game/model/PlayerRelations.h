#pragma once
#include "model/PlayerCharacter.h"
#include "runtime/Find.h"
#include <map>
#include <optional>
#include <set>

namespace GameMain
{
// The part of GamePlayer for the party, the pets and the relations with other characters.
class PlayerRelations : public PlayerCharacter
{
public:
    // ---- party, kept through a disconnect (GamePlayerParty.cpp)
    void AppendPartyMember(uint32_t pid, std::string name);
    void LinkPartyMember(uint32_t pid, uint32_t vid); // the member has come near
    void UnlinkPartyMember(uint32_t pid);             // the member has gone away
    void UpdatePartyMemberInfo(uint32_t pid, EnumPartyRole state, uint8_t hpPercentage);
    void UpdatePartyMemberAffect(uint32_t pid, uint8_t affectSlotIndex, int16_t affectNumber);
    void RemovePartyMember(uint32_t pid);
    void ExitParty(); // removes all members
    const std::map<uint32_t, PartyMemberInfo>& GetPartyMembers() const { return _partyMemberMap; } // by PID
    const PartyMemberInfo* GetPartyMember(uint32_t pid) const { return FindIn(_partyMemberMap, pid); }
    bool IsPartyMemberByVID(uint32_t vid) const { return PartyMemberVIDToPID(vid).has_value(); }
    bool IsPartyMemberByName(std::string_view name) const;
    bool IsSamePartyMember(uint32_t vid1, uint32_t vid2) const // both are in the player's party
    {
        return IsPartyMemberByVID(vid1) && IsPartyMemberByVID(vid2);
    }
    std::optional<uint32_t> PartyMemberPIDToVID(uint32_t pid) const; // none = no member
    std::optional<uint32_t> PartyMemberVIDToPID(uint32_t vid) const; // 0 finds a member who isn't near

    // ---- relations with others (GamePlayerRelations.cpp), as the server has announced them
    void RememberChallengeEntity(uint32_t vid); // has challenged the player to a duel
    void RememberRevengeEntity(uint32_t vid);   // may be attacked by the player in revenge
    // Can't be challenged: hasn't answered the player's last challenge yet, or may take revenge on the player.
    void RememberCantFightEntity(uint32_t vid) { _listCantFightEntity.insert(vid); }
    void ForgetEntity(uint32_t vid);
    void ForgetEntities(); // called when the player leaves the game: other servers reuse VIDs
    bool IsChallengeEntity(uint32_t vid) const { return _listChallengeEntity.contains(vid); }
    bool IsRevengeEntity(uint32_t vid) const { return _listRevengeEntity.contains(vid); }
    bool IsCantFightEntity(uint32_t vid) const { return _listCantFightEntity.contains(vid); }

    // ---- pets
    void AddPet(PetInfo pet) { _pets.push_back(std::move(pet)); }
    void RemovePet(uint32_t vid);
    void ClearPet() { _pets.clear(); }
    bool HasPet() const { return !_pets.empty(); }
    bool HasPickPet() const { return FindPickPet(); }
    const PetInfo* FindPickPet() const; // the pet that can pick up items; null without one
    Ref<IGameEntity> FindPickPetActor() const;

    // ---- the main character, compared to another one or alone
    bool IsPVPEntity(uint32_t vid) const; // the two may fight
    bool IsSameEmpire(uint32_t vid) const;
    float GetCharacterDistance(uint32_t vid) const; // -1 if one of the two isn't in view
    EnumPkMode GetPkMode() const;
    std::pair<uint8_t, int16_t> GetAlignmentData() const; // grade and value
    uint32_t GetGuildId() const;                          // 0xFFFFFFFF without a main character
    std::string GetGuildName() const;                     // empty while unknown

private:
    std::map<uint32_t, PartyMemberInfo> _partyMemberMap;
    std::set<uint32_t> _listChallengeEntity, _listRevengeEntity, _listCantFightEntity;
    std::vector<PetInfo> _pets;
};
}
