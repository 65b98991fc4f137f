#include "server/player/movement/Horse.h"
#include "core/Constants.h"
#include "net/packets/GCChat.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
namespace
{
uint32_t HorseOf(const GameItemData* costume, uint32_t plain)
{
    for (const auto* bonus : GameMain::MetaData::ItemApply::FindEntitiesByIndexIndex_ItemId(
             Platform::IndexRange::Equal, costume ? int32_t(costume->Vnum) : 0))
        if (bonus->Type == APPLY_MOUNT) return uint32_t(bonus->Value);
    return plain;
}
}

void Horse::Start()
{
    for (const char* command : {"ride", "dismount"})
        OnCommand(command, [this](const CommandWords&) { Ride(false); });
    OnCommand("user_horse_ride", [this](const CommandWords&) { Ride(true); });
}

// Mounts or dismounts. With the riding skill, the horse is a charger or that of the mount costume, else a mare, on
// which no skill works.
void Horse::Ride(bool isRiding)
{
    constexpr uint32_t Mare = 20106, Charger = 20109, Spur = 138;
    const bool ridesWell = _character->skills[SkillIndex_Riding].Level;
    const uint32_t horse =
        !isRiding   ? 0
        : ridesWell ? HorseOf(_player.inventory.ItemAt(ItemPos(Equipment_Start + WEAR_COSTUME_MOUNT)), Charger)
                    : Mare;
    if (Fights::IsDead(*_body) || horse == _character->mount) return;
    _body->SetPosition(_body->PositionAt(Now()));
    _character->mount = horse;
    if (isRiding) // a polymorphed player can't ride
    {
        _player.quests.Achieve(QuestObjective::RIDE);
        StatusEffects::EndType(_world, *_body, NEW_AFFECT_POLYMORPH);
    }
    _body->visibleState.MountVnum = _character->mount;
    if (!isRiding) StatusEffects::EndSkill(_world, *_body, Spur); // this effect belongs to the horse
    _player.appearance.Update();                                  // also updates the speed
    _player.view.AnnounceAgain();
}
}
