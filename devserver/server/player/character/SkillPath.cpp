#include "server/player/character/SkillPath.h"
#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Numbers.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"

namespace DevServer
{
using GameMain::MetaData::SkillData;

// Opens the dialog for choosing a skill path. Waits until a fight is over: a tap meant for the attack button could pick
// an answer.
void SkillPath::Offer()
{
    constexpr int32_t Grown = 5;
    constexpr Milliseconds Calm = 3000;
    const bool isBusy = _player.dialogs.IsOpen() ||
                        (!_player.guide.IsAutoHunting() &&
                         (_world.monsters.IsHunted(_world, *_body) || _player.combat.HasAttackedWithin(Calm)));
    _due = isBusy ? Now() : 0;
    if (isBusy) return;
    if (Point(POINT_LEVEL) < Grown || _character->info.SkillGroup || _world.skillPathDialog.empty()) return;
    _choosesSince = Now();
    _player.dialogs.OpenPages(_world.skillPathDialog, 0, nullptr, RaceToJob(_character->info.Job));
}

void SkillPath::Remind(Milliseconds now)
{
    constexpr Milliseconds Stands = 8000;
    if (_due && now > _due + Stands) Offer();
}

// Sets the skill path. The client forgets all skills then, so they are sent again.
void SkillPath::Join(uint8_t group)
{
    if (!_character->info.SkillGroup) SetPoint(POINT_SKILL, FirstPoints + Point(POINT_LEVEL) - 1);
    _choosesSince = 0;
    // This job has a single path.
    _character->info.SkillGroup = RaceToJob(_character->info.Job) == JOB_WOLFMAN ? 1 : group;
    AddPathSkills(*_character);
    Send(PacketGCChangeSkillGroup{_character->info.SkillGroup});
    _player.training.SendSkills();
}

void SkillPath::OfferLater() { _due = Now(); }

void SkillPath::OnMove(bool isAttack, Milliseconds now)
{
    constexpr Milliseconds LastSteps = 3000;
    if (_due && !isAttack) Offer();
    if (now > _choosesSince + LastSteps) _choosesSince = 0; // the player walks on and ignores the dialog
}
}
