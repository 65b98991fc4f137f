#include "core/Constants.h"
#include "net/packets/GCChat.h"
#include "runtime/Find.h"
#include "server/Fights.h"
#include "server/GameConnection.h"

// Travel between lands, horses, duels and mining.
namespace DevServer
{
// Sends the player to any map. The client opens a new connection and enters the world there.
void GameConnection::Warp(glm::vec2 place)
{
    constexpr uint32_t ThisMachine = 0x0100007F; // 127.0.0.1
    _body->Stand(place);
    _isLeaving = true;
    _world.EndDuels(_body->Vid()); // while the client can still receive it
    Send(PacketGCWarp{int32_t(place.x) * 100, int32_t(place.y) * 100, ThisMachine, _port});
}

// Sends the player through a gate within reach. Auto-hunt only uses the gate that is its goal.
void GameConnection::TouchGates(Moment now, float arm)
{
    if (_isLeaving || Fights::IsDead(*_body)) return;
    const glm::vec2 place = _body->PlaceAt(now);
    if (!_world.wars.Admits(_world, Id(), place)) return GoHome(); // the war ended while the player was loading
    for (const Gate& gate : _world.gates)
    {
        const auto from = _world.atlas.Find(gate.Place), to = _world.atlas.Find(gate.To);
        if (from && _huntsAlone && (!_goal || _goal->place.at != from->at)) continue;
        if (!from || !to || glm::distance(from->at, place) > std::max(from->radius, arm)) continue;
        _character->passesGate = true;
        return Warp(to->at);
    }
}

// Turns a player who has just arrived away from a gate that is near or straight ahead, to prevent running right into
// it.
void GameConnection::TurnFromGate()
{
    constexpr float Near = 20, Ahead = 50, Beside = 6;
    const glm::vec2 place = _body->Goal();
    for (const Gate& gate : _world.gates)
        if (const auto next = _world.atlas.Find(gate.Place))
        {
            const glm::vec2 way = next->at - place; // players arrive facing +y
            if (glm::length(way) < Near || (way.y > 0 && way.y < Ahead && std::abs(way.x) < Beside))
                _body->LookAt(place - way);
        }
}

static uint32_t HorseOf(const GameItemData* costume, uint32_t plain)
{
    for (const auto* bonus : GameMain::MetaData::ItemApply::FindEntitiesByIndexIndex_ItemId(
             Platform::IndexRange::Equal, costume ? int32_t(costume->Vnum) : 0))
        if (bonus->Type == APPLY_MOUNT) return uint32_t(bonus->Value);
    return plain;
}

// Mounts or dismounts. With the riding skill, the horse is a charger or that of the mount costume, else a mare, on
// which no skill works.
void GameConnection::Ride(bool isRiding)
{
    constexpr uint32_t Mare = 20106, Charger = 20109, Spur = 138;
    const bool ridesWell = _character->skills[SkillIndex_Riding].Level;
    const uint32_t horse = !isRiding   ? 0
                           : ridesWell ? HorseOf(ItemAt(ItemPos(Equipment_Start + WEAR_COSTUME_MOUNT)), Charger)
                                       : Mare;
    if (Fights::IsDead(*_body) || horse == _character->mount) return;
    _body->Stand(_body->PlaceAt(Now()));
    _character->mount = horse;
    // a polymorphed player can't ride.
    if (isRiding)
    {
        Achieve(QuestObjective::RIDE);
        Fights::End(_world, *_body, NEW_AFFECT_POLYMORPH);
    }
    _body->looks.MountVnum = _character->mount;
    if (!isRiding) Fights::EndSkill(_world, *_body, Spur); // this effect belongs to the horse
    ShowLooks();                                           // also updates the speed
    Reappear();
}

void GameConnection::SetPkMode(uint32_t mode)
{
    if (mode >= PK_MODE_MAX_NUM) return;
    _character->pkMode = uint8_t(mode);
    ShowLooks();
}

// The first request is a challenge. The duel starts when the other player requests it too; companions accept at once.
void GameConnection::Duel(uint32_t vid)
{
    const WorldEntity* other = _world.FindEntity(vid);
    if (!other || other == _body || other->type != TYPE_PC) return Inform("SAY_NOBODY_HERE");
    const auto isInVillage = [&](const WorldEntity& one) {
        return _world.atlas.IsOn(one.PlaceAt(Now()), GameMain::AttrFlags::BanPK);
    };
    if (isInVillage(*_body) || isInVillage(*other)) return Inform("SAY_NO_DUEL");
    const uint32_t own = _body->Vid();
    const auto tell = [&](uint32_t challenger, uint32_t asked, EnumPVPMode mode) {
        _world.SendToViewers(*_body, PacketGCPVP{challenger, asked, mode});
        if (other->player && !other->player->Sees(*_body)) other->player->Send(PacketGCPVP{challenger, asked, mode});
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

// Starts to mine. EndDigging() drops the ore, if any, after the last blow.
void GameConnection::Dig(const WorldEntity& vein)
{
    constexpr uint8_t Blows = 4;
    constexpr Moment BlowTime = 1300;
    if (!Holds(ITEM_TYPE_PICK)) return Inform("SAY_PICKAXE");
    const Moment now = Now();
    if (_digsUntil || glm::distance(vein.Goal(), _body->PlaceAt(now)) > 8) return;
    _world.SendToViewers(*_body, PacketGCDigMotion{_body->Vid(), vein.Vid(), Blows});
    _digsFrom = vein.race;
    _digsUntil = now + Blows * BlowTime;
    _digsAt = _body->PlaceAt(now);
}

bool GameConnection::Finds(const DropItem& item, uint32_t skill)
{
    return _world.monsters.Happens(item.Percent * uint32_t(100 + GainFrom(skill)) / 100);
}

void GameConnection::EndDigging(Moment now)
{
    if (!_digsUntil || now < _digsUntil) return;
    _digsUntil = 0;
    if (glm::distance(_digsAt, _body->PlaceAt(now)) > 2) return; // the player has walked away
    const struct Drop* ores = FindBy(_world.monsters.drops, _digsFrom, &Drop::Race);
    bool hasFound = false;
    for (const DropItem& ore : ores ? ores->Items : std::vector<DropItem>())
        if (Finds(ore, SkillIndex_Mining))
        {
            _world.LayDown(MakeItem(ore.Vnum, uint8_t(ore.Count)), _digsAt, *_body);
            hasFound = true;
        }
    if (hasFound)
        _world.RefreshViews();
    else
        Inform("SAY_FOUND_NOTHING");
}
}
