#include "server/player/pastimes/Fishing.h"
#include "net/packets/GCPlayer.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
void Fishing::Start() { On(&Fishing::CastOrPullIn); }

// The first request casts the line, the next one pulls it in. The player catches something only if a fish has bitten.
void Fishing::CastOrPullIn(const PacketCGFishing& request)
{
    if (!_player.equipment.HoldsTool(ITEM_TYPE_ROD)) return Inform("SAY_ROD");
    if (!_biteTime) return Cast(request._rotation);
    if (!_hasBitten)
    {
        End(FISHING_SUBHEADER_GC_STOP);
        return Inform("SAY_FOUND_NOTHING");
    }
    End(FISHING_SUBHEADER_GC_SUCCESS);
    Catch();
}

void Fishing::Cast(uint8_t rotation)
{
    const uint32_t minTime = std::exchange(_hasBait, false) ? 3000 : 5000; // ms; at most twice as long
    _biteTime = Now() + minTime + _world.random.Below(minTime);
    _hasBitten = false;
    _lineDirection = rotation;
    // Fishing packets count from the same axis as moves, but the other way round.
    constexpr int StepsPerTurn = 72;
    _body->direction = uint8_t((StepsPerTurn - rotation % StepsPerTurn) % StepsPerTurn);
    _world.SendToViewers(*_body, PacketGCFishing{FISHING_SUBHEADER_GC_START, _body->Vid(), rotation});
}

void Fishing::ShowTo(GameConnection& viewer) const
{
    const bool isFishing = _biteTime && !Fights::IsDead(*_body);
    if (isFishing) viewer.Send(PacketGCFishing{FISHING_SUBHEADER_GC_START, _body->Vid(), _lineDirection});
}

void Fishing::Catch()
{
    const auto fish = std::ranges::find_if(
        _world.fishes, [this](const DropItem& item) { return _player.skillUse.RollDrop(item, SkillIndex_Fishing); });
    if (fish == _world.fishes.end()) return Inform("SAY_FOUND_NOTHING");
    Send(PacketGCFishing{FISHING_SUBHEADER_GC_FISH, fish->Vnum});
    _player.inventory.Put({MakeItem(fish->Vnum, 1)}, {.dropsRest = true});
}

void Fishing::End(EnumFishingSubheader result)
{
    if (std::exchange(_biteTime, 0)) _world.SendToViewers(*_body, PacketGCFishing{result, _body->Vid()});
}

void Fishing::Update(Milliseconds now)
{
    constexpr Milliseconds ReactionTime = 6000; // then the fish is gone
    if (!_biteTime || now < _biteTime) return;
    if (!std::exchange(_hasBitten, true))
        _world.SendToViewers(*_body, PacketGCFishing{FISHING_SUBHEADER_GC_REACT, _body->Vid()});
    else if (now > _biteTime + ReactionTime)
        End(FISHING_SUBHEADER_GC_FAIL);
}

void Fishing::AttachBait(ItemPos bait)
{
    if (!_player.equipment.HoldsTool(ITEM_TYPE_ROD)) return Inform("SAY_ROD");
    if (!std::exchange(_hasBait, true)) _player.inventory.Take(bait, 1);
}
}
