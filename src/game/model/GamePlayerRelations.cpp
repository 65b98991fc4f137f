#include "core/EnumHelper.h"
#include "entities/IGameEntity.h"
#include "model/GameGuild.h"
#include "model/PlayerRelations.h"

namespace GameMain
{
void PlayerRelations::RememberChallengeEntity(uint32_t vid)
{
    _listRevengeEntity.erase(vid);
    _listChallengeEntity.insert(vid);
}

void PlayerRelations::RememberRevengeEntity(uint32_t vid)
{
    _listChallengeEntity.erase(vid);
    _listRevengeEntity.insert(vid);
}

void PlayerRelations::ForgetEntity(uint32_t vid)
{
    for (auto* vids : {&_listChallengeEntity, &_listRevengeEntity, &_listCantFightEntity})
        vids->erase(vid);
}

void PlayerRelations::ForgetEntities()
{
    for (auto* vids : {&_listChallengeEntity, &_listRevengeEntity, &_listCantFightEntity})
        vids->clear();
}

void PlayerRelations::RemovePet(uint32_t vid)
{
    const auto found = std::ranges::find(_pets, vid, &PetInfo::VID);
    if (found != _pets.end()) _pets.erase(found);
}

namespace
{
bool CanPick(const PetInfo& pet) { return HasFlagUnsafe(pet.Options, EPetOption::Picking); }
}

const PetInfo* PlayerRelations::FindPickPet() const
{
    const auto found = std::ranges::find_if(_pets, CanPick);
    return found == _pets.end() ? nullptr : &*found;
}

Ref<IGameEntity> PlayerRelations::FindPickPetActor() const
{
    for (const PetInfo& pet : _pets)
        if (const auto actor = FindActor(pet.VID); actor && CanPick(pet)) return actor;
    return {};
}

bool PlayerRelations::IsPVPEntity(uint32_t vid) const
{
    const auto actor = GetMainActor(), other = FindActor(vid);
    return actor && other && actor->IsPVPEntity(*other);
}

bool PlayerRelations::IsSameEmpire(uint32_t vid) const
{
    const auto actor = GetMainActor(), other = FindActor(vid);
    return actor && other && actor->IsSameEmpire(*other);
}

float PlayerRelations::GetCharacterDistance(uint32_t vid) const
{
    const auto actor = GetMainActor(), other = FindActor(vid);
    return actor && other ? actor->GetDistance(*other) : -1;
}

EnumPkMode PlayerRelations::GetPkMode() const
{
    const auto actor = GetMainActor();
    return actor ? actor->GetPKMode() : PK_MODE_PEACE;
}

std::pair<uint8_t, int16_t> PlayerRelations::GetAlignmentData() const
{
    const auto actor = GetMainActor();
    return actor ? std::pair(actor->GetAlignmentGrade(), actor->GetAlignment())
                 : std::pair(uint8_t(TITLE_NONE), int16_t(0));
}

uint32_t PlayerRelations::GetGuildId() const
{
    const auto actor = GetMainActor();
    return actor ? actor->GetGuildID() : UINT32_MAX;
}

std::string PlayerRelations::GetGuildName() const
{
    const std::string* name = GetMainActor() ? GameGuild::Instance().GetGuildName(GetGuildId()) : nullptr;
    return name ? *name : "";
}
}
