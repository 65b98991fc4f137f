#include "core/EnumHelper.h"
#include "entities/IGameEntity.h"
#include "model/GameGuild.h"
#include "model/PlayerCompany.h"

namespace GameMain
{
void PlayerCompany::RememberChallengeEntity(uint32_t vid)
{
    _listRevengeEntity.erase(vid);
    _listChallengeEntity.insert(vid);
}

void PlayerCompany::RememberRevengeEntity(uint32_t vid)
{
    _listChallengeEntity.erase(vid);
    _listRevengeEntity.insert(vid);
}

void PlayerCompany::ForgetEntity(uint32_t vid)
{
    for (auto* list : {&_listChallengeEntity, &_listRevengeEntity, &_listCantFightEntity})
        list->erase(vid);
}

void PlayerCompany::ForgetEntities()
{
    for (auto* list : {&_listChallengeEntity, &_listRevengeEntity, &_listCantFightEntity})
        list->clear();
}

void PlayerCompany::RemovePet(uint32_t vid)
{
    const auto found = std::ranges::find(_pets, vid, &PetInfo::VID);
    if (found != _pets.end()) _pets.erase(found);
}

namespace
{
bool CanPick(const PetInfo& pet) { return HasFlagUnsafe(pet.Options, EPetOption::Picking); }
}

const PetInfo* PlayerCompany::FindPickPet() const
{
    const auto found = std::ranges::find_if(_pets, CanPick);
    return found == _pets.end() ? nullptr : &*found;
}

Ref<IGameEntity> PlayerCompany::FindPickPetActor() const
{
    for (const PetInfo& pet : _pets)
        if (const auto actor = FindActor(pet.VID); actor && CanPick(pet)) return actor;
    return {};
}

bool PlayerCompany::IsPVPEntity(uint32_t vid) const
{
    const auto actor = GetMainActor(), other = FindActor(vid);
    return actor && other && actor->IsPVPEntity(*other);
}

bool PlayerCompany::IsSameEmpire(uint32_t vid) const
{
    const auto actor = GetMainActor(), other = FindActor(vid);
    return actor && other && actor->IsSameEmpire(*other);
}

float PlayerCompany::GetCharacterDistance(uint32_t vid) const
{
    const auto actor = GetMainActor(), other = FindActor(vid);
    return actor && other ? actor->GetDistance(*other) : -1;
}

EnumPkMode PlayerCompany::GetPkMode() const
{
    const auto actor = GetMainActor();
    return actor ? actor->GetPKMode() : PK_MODE_PEACE;
}

std::pair<uint8_t, int16_t> PlayerCompany::GetAlignmentData() const
{
    const auto actor = GetMainActor();
    return actor ? std::pair(actor->GetAlignmentGrade(), actor->GetAlignment())
                 : std::pair(uint8_t(TITLE_NONE), int16_t(0));
}

uint32_t PlayerCompany::GetGuildId() const
{
    const auto actor = GetMainActor();
    return actor ? actor->GetGuildID() : UINT32_MAX;
}

std::string PlayerCompany::GetGuildName() const
{
    const std::string* name = GetMainActor() ? GameGuild::Instance().GetGuildName(GetGuildId()) : nullptr;
    return name ? *name : "";
}
}
