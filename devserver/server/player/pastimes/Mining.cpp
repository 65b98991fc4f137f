#include "server/player/pastimes/Mining.h"
#include "core/Constants.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void Mining::Mine(const WorldEntity& vein)
{
    constexpr uint8_t StrokeCount = 4;
    constexpr Milliseconds StrokeTime = 1300; // the motion takes 1.4 s, and the next one begins 0.1 s before its end
    constexpr float Range = 8;                // units
    if (!_player.equipment.HoldsTool(ITEM_TYPE_PICK)) return Inform("SAY_PICKAXE");
    const Milliseconds now = Now();
    if (_end || glm::distance(vein.Destination(), _body->PositionAt(now)) > Range) return;
    _world.SendToViewers(*_body, PacketGCDigMotion{_body->Vid(), vein.Vid(), StrokeCount});
    _veinRace = vein.race;
    _end = now + StrokeCount * StrokeTime;
    _position = _body->PositionAt(now);
}

void Mining::Update(Milliseconds now)
{
    constexpr float MaxStep = 2; // units; a player who walks farther away gets nothing
    if (!_end || now < _end) return;
    _end = 0;
    if (glm::distance(_position, _body->PositionAt(now)) > MaxStep) return;
    bool hasFound = false;
    if (const Drop* drop = FindBy(_world.monsters.drops, _veinRace, &Drop::Race))
        for (const DropItem& ore : drop->Items)
        {
            if (!_player.skillUse.RollDrop(ore, SkillIndex_Mining)) continue;
            _world.DropOnGround(MakeItem(ore.Vnum, uint8_t(ore.Count)), _position, *_body);
            hasFound = true;
        }
    if (hasFound)
        _world.RefreshViews();
    else
        Inform("SAY_FOUND_NOTHING");
}
}
