#include "server/player/movement/Horse.h"
#include "core/Constants.h"
#include "data/ItemTables.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
namespace
{
// Returns the race of the horse that a mount costume gives, or `standard`. `costume`: null = none is worn.
uint32_t HorseFor(const GameItemData* costume, uint32_t standard)
{
    const int32_t itemId = costume ? int32_t(costume->Vnum) : 0;
    for (const auto* bonus :
         GameMain::MetaData::ItemApply::FindEntitiesByIndexIndex_ItemId(Platform::IndexRange::Equal, itemId))
        if (bonus->Type == APPLY_MOUNT) return uint32_t(bonus->Value);
    return standard;
}
}

void Horse::Start()
{
    for (const char* command : {"ride", "dismount"}) // clients send "/ride" to dismount
        OnCommand(command, [this](const CommandWords&) { Ride(false); });
    OnCommand("user_horse_ride", [this](const CommandWords&) { Ride(true); });
}

// Mounts or dismounts.
void Horse::Ride(bool isRiding)
{
    constexpr uint32_t Spur = 138; // a skill whose effect belongs to the horse
    const uint32_t horse = isRiding ? ChooseHorse() : 0;
    if (Fights::IsDead(*_body) || horse == _character->mount) return;
    _body->SetPosition(_body->PositionAt(Now())); // ends a walk, which had another speed
    _character->mount = horse;
    if (isRiding)
    {
        _player.quests.Achieve(QuestObjective::RIDE);
        StatusEffects::EndType(_world, *_body, NEW_AFFECT_POLYMORPH); // a polymorphed player can't ride
    }
    _body->visibleState.MountVnum = _character->mount;
    if (!isRiding) StatusEffects::EndSkill(_world, *_body, Spur);
    _player.appearance.Update(); // also updates the speed
    _player.view.AnnounceAgain();
}

// Without the riding skill, the player gets a mare, on which no skill works.
uint32_t Horse::ChooseHorse() const
{
    constexpr uint32_t Mare = 20106, Charger = 20109;
    if (!_character->skills[SkillIndex_Riding].Level) return Mare;
    return HorseFor(_player.inventory.ItemAt(ItemPos(Equipment_Start + WEAR_COSTUME_MOUNT)), Charger);
}
}
