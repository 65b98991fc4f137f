#include "server/player/pastimes/Mining.h"
#include "core/Constants.h"
#include "net/packets/GCChat.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
void Mining::Start(const WorldEntity& vein)
{
    constexpr uint8_t Blows = 4;
    constexpr Milliseconds BlowTime = 1300;
    if (!_player.equipment.HoldsTool(ITEM_TYPE_PICK)) return Inform("SAY_PICKAXE");
    const Milliseconds now = Now();
    if (_end || glm::distance(vein.Destination(), _body->PositionAt(now)) > 8) return;
    _world.SendToViewers(*_body, PacketGCDigMotion{_body->Vid(), vein.Vid(), Blows});
    _vein = vein.race;
    _end = now + Blows * BlowTime;
    _place = _body->PositionAt(now);
}

void Mining::Update(Milliseconds now)
{
    if (!_end || now < _end) return;
    _end = 0;
    if (glm::distance(_place, _body->PositionAt(now)) > 2) return; // the player has walked away
    const struct Drop* ores = FindBy(_world.monsters.drops, _vein, &Drop::Race);
    bool hasFound = false;
    for (const DropItem& ore : ores ? ores->Items : std::vector<DropItem>())
        if (_player.skillUse.Finds(ore, SkillIndex_Mining))
        {
            _world.DropOnGround(MakeItem(ore.Vnum, uint8_t(ore.Count)), _place, *_body);
            hasFound = true;
        }
    if (hasFound)
        _world.RefreshViews();
    else
        Inform("SAY_FOUND_NOTHING");
}
}
