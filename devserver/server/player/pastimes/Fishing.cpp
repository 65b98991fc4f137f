#include "server/player/pastimes/Fishing.h"
#include "core/GameTypes.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCWorld.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
void Fishing::Start() { On(&Fishing::Answer); }

// The first request casts the line, the next one pulls it in. The player catches something only if a fish has bitten.
void Fishing::Answer(const PacketCGFishing& request)
{
    if (!_player.equipment.HoldsTool(ITEM_TYPE_ROD)) return Inform("SAY_ROD");
    if (!_bites)
    {
        const uint32_t wait = std::exchange(_isBaited, false) ? 3000 : 5000;
        _bites = Now() + wait + _world.random.Below(wait);
        _hasBitten = false;
        _body->direction = request._rotation;
        return _world.SendToViewers(*_body,
                                    PacketGCFishing{FISHING_SUBHEADER_GC_START, _body->Vid(), request._rotation});
    }
    if (!_hasBitten) return End(FISHING_SUBHEADER_GC_STOP);
    End(FISHING_SUBHEADER_GC_SUCCESS);
    const auto caught = std::ranges::find_if(
        _world.fishes, [&](const DropItem& one) { return _player.skillUse.Finds(one, SkillIndex_Fishing); });
    if (caught == _world.fishes.end()) return Inform("SAY_FOUND_NOTHING");
    Send(PacketGCFishing{FISHING_SUBHEADER_GC_FISH, caught->Vnum});
    _player.inventory.Receive({MakeItem(caught->Vnum, 1)});
}

void Fishing::End(EnumFishingSubheader how)
{
    if (std::exchange(_bites, 0)) _world.SendToViewers(*_body, PacketGCFishing{how, _body->Vid()});
}

void Fishing::Update(Milliseconds now)
{
    constexpr Milliseconds Patience = 6000;
    if (!_bites || now < _bites) return;
    if (!std::exchange(_hasBitten, true))
        _world.SendToViewers(*_body, PacketGCFishing{FISHING_SUBHEADER_GC_REACT, _body->Vid()});
    else if (now > _bites + Patience)
        End(FISHING_SUBHEADER_GC_FAIL);
}

void Fishing::PutOnBait(ItemPos bait)
{
    if (!_player.equipment.HoldsTool(ITEM_TYPE_ROD)) return Inform("SAY_ROD");
    if (!std::exchange(_isBaited, true)) _player.inventory.Take(bait, 1);
}
}
