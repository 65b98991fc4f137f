#include "runtime/Clock.h"
#include "server/GameVisitor.h"

namespace DevServer
{
void GameVisitor::OpenCharacters()
{
    On(&GameVisitor::ChooseEmpire);
    On(&GameVisitor::Create);
    On(&GameVisitor::Delete);
    On(&GameVisitor::Select);

    PacketGCLoginSuccess list;
    for (size_t i = 0; i < _account->characters.size(); ++i) list._simplePlayerInformation[i] = Listed(_account->characters[i]);
    Send(list);
    Send(PacketGCEmpire{_account->empire});
}

// With the address of the game server that holds it: this one.
SimplePlayerInformation GameVisitor::Listed(const Character& character) const
{
    SimplePlayerInformation info = character.info;
    if (!info._id) return info;
    info._addr = 0x0100007F;
    info._port = _port;
    return info;
}

void GameVisitor::ChooseEmpire(const PacketCGEmpire& request)
{
    if (request._empire > EMPIRE_NONE && request._empire < EMPIRE_NUM) _account->empire = request._empire;
}

void GameVisitor::Create(const PacketCGPlayerCreate& request)
{
    constexpr uint8_t Taken = 1, Refused = 0;
    if (!_world.NameIsFree(request._name)) return Send(PacketGCCreateFailure{Taken});
    if (request._index >= _account->characters.size() || _account->characters[request._index].info._id || request._name.empty() ||
        request._race >= MAIN_RACE_MAX_NUM)
        return Send(PacketGCCreateFailure{Refused});
    SimplePlayerInformation& info = _account->characters[request._index].info;
    info._id = _world.NewId();
    info._name = request._name;
    info._job = EnumRace(request._race);
    info._level = 1;
    info._statStr = request._statStr;
    info._statVit = request._statVit;
    info._statDex = request._statDex;
    info._statInt = request._statInt;
    info._x = _world.startX;
    info._y = _world.startY;
    Send(PacketGCPlayerCreateSuccess{request._index, Listed(_account->characters[request._index])});
}

void GameVisitor::Delete(const PacketCGDestroyCharacter& request)
{
    if (request._index >= _account->characters.size() || request._code != _world.deleteCode)
        return SendBytes({Opcode::HEADER_GC_PLAYER_DELETE_WRONG_SOCIAL_ID});
    _account->characters[request._index] = {};
    Send(PacketGCDestroyCharacterSuccess{request._index});
}

void GameVisitor::Select(const PacketCGPlayerSelect& request)
{
    if (request._slot >= _account->characters.size() || !_account->characters[request._slot].info._id) return Cut();
    _character = &_account->characters[request._slot];
    On(&GameVisitor::EnterGame);
    Send(PacketGCPhase{PHASE_LOADING});
    const SimplePlayerInformation& info = _character->info;
    Send(PacketGCMainCharacter2_EMPIRE{info._id, uint16_t(info._job), info._name, info._x, info._y, 0, _account->empire, info._skillGroup});
}

void GameVisitor::EnterGame(const PacketCGEnterGame&) { Send(PacketGCPhase{PHASE_GAME}); }
}
