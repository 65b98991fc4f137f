#include "entities/CharacterManager.h"
#include "model/PlayerRelations.h"

namespace GameMain
{
namespace
{
void RefreshNameLabel(uint32_t vid) // party members have names of another colour
{
    if (const auto entity = PlayerRelations::FindActor(vid)) entity->RefreshTextTail();
}
}

void PlayerRelations::AppendPartyMember(uint32_t pid, std::string name)
{
    _partyMemberMap.try_emplace(pid, PartyMemberInfo{.PID = pid, .Name = std::move(name)});
}

void PlayerRelations::LinkPartyMember(uint32_t pid, uint32_t vid)
{
    PartyMemberInfo* member = FindIn(_partyMemberMap, pid);
    if (!member) return Log::Error("LinkPartyMember(PID={}, VID={}) - Failed to find party member", pid, vid);
    member->VID = vid;
    RefreshNameLabel(vid);
}

void PlayerRelations::UnlinkPartyMember(uint32_t pid)
{
    PartyMemberInfo* member = FindIn(_partyMemberMap, pid);
    if (!member) return Log::Error("UnlinkPartyMember(PID={}) - Failed to find party member", pid);
    member->VID = 0; // the character has left the map, so there is no label to refresh
}

void PlayerRelations::UpdatePartyMemberInfo(uint32_t pid, EnumPartyRole state, uint8_t hpPercentage)
{
    PartyMemberInfo* member = FindIn(_partyMemberMap, pid);
    if (!member)
        return Log::Error("UpdatePartyMemberInfo(PID={}, State={}, HPPercentage={}) - Failed to find character", pid,
                          state, hpPercentage);
    member->State = state;
    member->HPPercentage = hpPercentage;
}

void PlayerRelations::UpdatePartyMemberAffect(uint32_t pid, uint8_t affectSlotIndex, int16_t affectNumber)
{
    PartyMemberInfo* member = FindIn(_partyMemberMap, pid);
    const bool isValidSlot = affectSlotIndex < std::tuple_size_v<decltype(PartyMemberInfo::Affects)>;
    if (member && isValidSlot)
    {
        member->Affects[affectSlotIndex] = affectNumber;
        return;
    }
    Log::Error("UpdatePartyMemberAffect(PID={}, AffectSlotIndex={}, AffectNumber={}) - {}", pid, affectSlotIndex,
               affectNumber, isValidSlot ? "Failed to find character" : "Strange affect slot index");
}

void PlayerRelations::RemovePartyMember(uint32_t pid)
{
    const PartyMemberInfo* member = GetPartyMember(pid);
    if (!member) return;
    const uint32_t vid = member->VID;
    _partyMemberMap.erase(pid);
    if (vid) RefreshNameLabel(vid);
}

void PlayerRelations::ExitParty()
{
    _partyMemberMap.clear();
    CharacterManager::Instance().RefreshAllPCTextTail();
}

bool PlayerRelations::IsPartyMemberByName(std::string_view name) const
{
    return std::ranges::any_of(_partyMemberMap, [=](const auto& member) { return member.second.Name == name; });
}

std::optional<uint32_t> PlayerRelations::PartyMemberPIDToVID(uint32_t pid) const
{
    const PartyMemberInfo* member = GetPartyMember(pid);
    return member ? std::optional(member->VID) : std::nullopt;
}

std::optional<uint32_t> PlayerRelations::PartyMemberVIDToPID(uint32_t vid) const
{
    for (const auto& [pid, member] : _partyMemberMap)
        if (member.VID == vid) return pid;
    return {};
}
}
