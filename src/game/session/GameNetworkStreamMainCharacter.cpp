#include "model/GameEventToInGame.h"
#include "model/GamePlayer.h"
#include "session/GameNetworkStream.h"

// The player's character on its way into the world.
namespace GameMain
{
template<> void GameNetworkStream::Recv(const PacketGCMainCharacter2_EMPIRE& packet)
{
    _mainActorVID = packet.VID;
    _mainActorRace = packet.Race;
    _mainActorEmpire = packet.Empire;
    _mainActorSkillGroup = packet.SkillGroup;
    GamePlayer::Instance().SetName(packet.Name);
    GamePlayer::Instance().SetMainCharacterIndex(packet.VID);
    GameEventToInGame::Instance().OnMyCharacterLogin(packet.X, packet.Y);
    LoadMap(packet.X, packet.Y);
    Send(OurVersion());
}

template<> void GameNetworkStream::Recv(const PacketGCMainCharacter& packet)
{ Recv(PacketGCMainCharacter2_EMPIRE{packet.VID, packet.Race, packet.Name, packet.X, packet.Y, packet.Z, EMPIRE_NONE, packet.SkillGroup}); }

void GameNetworkStream::HandleMainCharacter()
{
    On<PacketGCMainCharacter>({Phase_Loading});
    On<PacketGCMainCharacter2_EMPIRE>({Phase_Loading});
}
}
