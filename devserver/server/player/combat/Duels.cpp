#include "server/player/combat/Duels.h"
#include "core/Constants.h"
#include "net/packets/GCChat.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
void Duels::Open()
{
    OnCommand("pvp", [this](const CommandWords& words) { Challenge(NumberIn(words, 1)); });
    OnCommand("PKMode", [this](const CommandWords& words) { SetPkMode(NumberIn(words, 1)); });
}

// The first request is a challenge. The duel starts when the other player requests it too; companions accept at once.
void Duels::Challenge(uint32_t vid)
{
    const WorldEntity* other = _world.FindEntity(vid);
    if (!other || other == _body || other->type != TYPE_PC) return Inform("SAY_NOBODY_HERE");
    const auto isInVillage = [&](const WorldEntity& one) {
        return _world.atlas.IsOn(one.PositionAt(Now()), GameMain::AttrFlags::BanPK);
    };
    if (isInVillage(*_body) || isInVillage(*other)) return Inform("SAY_NO_DUEL");
    const uint32_t own = _body->Vid();
    const auto tell = [&](uint32_t challenger, uint32_t asked, EnumPVPMode mode) {
        _world.SendToViewers(*_body, PacketGCPVP{challenger, asked, mode});
        if (other->player && !other->player->view.Sees(*_body))
            other->player->Send(PacketGCPVP{challenger, asked, mode});
    };
    if (_world.IsDuel(own, vid)) return;
    const bool isAsked = _world.challenges.contains({vid, own});
    if (other->player && !isAsked)
    {
        constexpr Moment Patience = 30'000;
        if (!_world.challenges.try_emplace({own, vid}, World::Challenge{Now() + Patience}).second) return;
        other->player->Inform("SAY_DUEL", {Name()});
        return tell(own, vid, PVP_MODE_AGREE);
    }
    _world.duels.insert(std::minmax(own, vid));
    isAsked ? tell(vid, own, PVP_MODE_FIGHT) : tell(own, vid, PVP_MODE_FIGHT);
}

void Duels::SetPkMode(uint32_t mode)
{
    if (mode >= PK_MODE_MAX_NUM) return;
    _character->pkMode = uint8_t(mode);
    _player.appearance.Update();
}
}
