#include "server/player/character/SkillPath.h"
#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "net/packets/GCPlayer.h"
#include "server/connections/GameConnection.h"
#include "server/world/Leveling.h"

namespace DevServer
{
using GameMain::MetaData::SkillData;

// Opens the dialog for choosing a skill path. Waits until a fight is over: a tap meant for the attack button could pick
// an answer. Auto-hunt needs no such taps.
void SkillPath::Offer()
{
    constexpr int32_t MinLevel = 5;
    constexpr Milliseconds PauseAfterFight = 3000;
    const bool isFighting =
        _world.monsters.IsHunted(_world, *_body) || _player.combat.HasAttackedWithin(PauseAfterFight);
    if (_player.dialogs.IsNpcWaiting() || (isFighting && !_player.guide.IsAutoHunting())) return OfferLater();
    _pendingSince = 0;
    if (Point(POINT_LEVEL) < MinLevel || _character->info.SkillGroup || _world.skillPathDialog.empty()) return;
    _choosesSince = Now();
    // The dialog begins with one page for each job.
    _player.dialogs.OpenPages(_world.skillPathDialog, /*speaker=*/0, /*quest=*/nullptr,
                              RaceToJob(_character->info.Job));
}

void SkillPath::Update(Milliseconds now)
{
    constexpr Milliseconds MaxDelay = 8000;
    if (_pendingSince && now > _pendingSince + MaxDelay) Offer();
}

// Sets the skill path. The client forgets all skills then, so they are sent again.
void SkillPath::Join(uint8_t group)
{
    // Levels without a path gave no skill points. Now each gives one, besides the skill levels from AddPathSkills().
    if (!_character->info.SkillGroup) SetPoint(POINT_SKILL, FirstPoints + Point(POINT_LEVEL) - 1);
    _choosesSince = 0;
    const bool hasSinglePath = RaceToJob(_character->info.Job) == JOB_WOLFMAN;
    _character->info.SkillGroup = hasSinglePath ? 1 : group;
    AddPathSkills(*_character);
    Send(PacketGCChangeSkillGroup{_character->info.SkillGroup});
    _player.training.SendSkills();
}

void SkillPath::OfferLater() { _pendingSince = Now(); }

void SkillPath::OnMove(uint8_t function, Milliseconds now)
{
    if (function == FUNC_WAIT) return;       // the player stands, and may be reading another dialog
    constexpr Milliseconds LastSteps = 3000; // the player may still be running when the dialog opens
    if (_pendingSince && function == FUNC_MOVE) Offer();
    if (now > _choosesSince + LastSteps) _choosesSince = 0; // the player walks on and ignores the dialog
}
}
