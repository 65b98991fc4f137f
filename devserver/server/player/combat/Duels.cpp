#include "server/player/combat/Duels.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void Duels::Start()
{
    OnCommand("pvp", [this](const CommandWords& words) { Challenge(NumberAt(words, 1)); });
    OnCommand("PKMode", [this](const CommandWords& words) { SetPkMode(NumberAt(words, 1)); });
}

// Sends the state of a duel to all players near this one, and to the other one in any case.
void Duels::SendState(const WorldEntity& other, uint32_t challenger, uint32_t challenged, EnumPVPMode mode) const
{
    const PacketGCPVP packet{challenger, challenged, mode};
    _world.SendToViewers(*_body, packet);
    if (other.player && !other.player->view.Sees(*_body)) other.player->Send(packet);
}

// The first request is a challenge. The duel starts when the other player requests it too; companions accept at once.
void Duels::Challenge(uint32_t vid)
{
    const WorldEntity* other = _world.FindEntity(vid);
    if (!other || other == _body || other->type != TYPE_PC) return Inform("SAY_NOBODY_HERE");
    const auto isInVillage = [&](const WorldEntity& one) {
        return _world.atlas.HasAttribute(one.PositionAt(Now()), GameMain::AttrFlags::BanPK);
    };
    if (isInVillage(*_body) || isInVillage(*other)) return Inform("SAY_NO_DUEL");

    const uint32_t ownVid = _body->Vid();
    if (_world.duels.Has(ownVid, vid)) return;
    const bool isAccepting = _world.duels.HasChallenged(vid, ownVid);
    if (other->player && !isAccepting)
    {
        if (!_world.duels.Challenge(ownVid, vid)) return; // the player has asked already
        other->player->Inform("SAY_DUEL", {Name()});
        return SendState(*other, ownVid, vid, PVP_MODE_AGREE);
    }
    _world.duels.Start(ownVid, vid);
    const uint32_t challenger = isAccepting ? vid : ownVid, challenged = isAccepting ? ownVid : vid;
    SendState(*other, challenger, challenged, PVP_MODE_FIGHT);
}

void Duels::SetPkMode(uint32_t mode)
{
    if (mode >= PK_MODE_MAX_NUM) return;
    _character->pkMode = uint8_t(mode);
    _player.appearance.Update(); // also sends the mode to others
}
}
