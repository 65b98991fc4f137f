#include "entities/CharacterManager.h"
#include "model/GameEventToInGame.h"
#include "model/GamePlayer.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/PopupEvents.h"
#include "session/GameNetworkStream.h"
#include "world/MapManager.h"

// Loading the map and entering the game with the main character.
namespace GameMain
{
template<> void GameNetworkStream::Recv(const PacketGCMainCharacter2_EMPIRE& packet)
{
    _mainActorVID = packet.VID;
    _mainActorRace = packet.Race;
    _mainActorEmpire = packet.Empire;
    _mainActorSkillGroup = packet.SkillGroup;
    _networkActorManager.SetMainActorVID(packet.VID);
    GamePlayer::Instance().SetName(packet.Name);
    GamePlayer::Instance().SetMainCharacterIndex(packet.VID);
    GameEventToInGame::Instance().OnMyCharacterLogin(packet.X, packet.Y);
    static_cast<void>(LoadMap(packet.X, packet.Y));
    Send(OurVersion());
}

template<> void GameNetworkStream::Recv(const PacketGCMainCharacter& packet)
{
    Recv(PacketGCMainCharacter2_EMPIRE{packet.VID, packet.Race, packet.Name, packet.X, packet.Y, packet.Z, EMPIRE_NONE,
                                       packet.SkillGroup});
}

template<> void GameNetworkStream::Recv(const PacketGCMainCharacter4_BGM_VOL& packet)
{
    PlayMusic("bgm/" + packet.BgmName, std::min(std::max(0.0f, packet.BgmVolume / 5), 1.0f));
    Recv(PacketGCMainCharacter2_EMPIRE{packet.VID, packet.Race, packet.UserName, packet.X, packet.Y, packet.Z,
                                       packet.Empire, packet.SkillGroup});
}

template<> void GameNetworkStream::Recv(const PacketGCMainCharacter3_BGM& packet)
{
    constexpr float Volume = 0.1f;
    Recv(PacketGCMainCharacter4_BGM_VOL{packet.VID, packet.Race, packet.UserName, packet.BgmName, Volume, packet.X,
                                        packet.Y, packet.Z, packet.Empire, packet.SkillGroup});
}

Task<> GameNetworkStream::Warp(int32_t x, int32_t y)
{
    MapManager& maps = MapManager::Instance();
    maps.Destroy();
    maps.Create();
    co_await maps.Warp(x, y);
    const glm::vec2 place = maps.GlobalToLocalPosition({x, y});
    PopupEvents::Instance().OnEventShowMapName(maps.GetMapName(), place.x, place.y);
}

// Stops if the connection is lost or another map load starts meanwhile. Otherwise the next server would get an
// unexpected request to enter the game.
Task<> GameNetworkStream::LoadMap(int32_t x, int32_t y)
{
    const int32_t self = Life.Id();
    const uint32_t load = ++_mapLoads;
    co_await Warp(x, y);
    if (!IsAlive(self) || load != _mapLoads) co_return;
    if (MapManager::Instance().IsMapReady())
        StartGame();
    else
        ConnectionEvents::Instance().OnMapFailure();
}

bool GameNetworkStream::IsPlayerAttacking()
{
    const auto main = CharacterManager::Instance().GetMainEntity();
    return main && main->IsAttacking();
}

void GameNetworkStream::HandleMainCharacter()
{
    On<PacketGCMainCharacter>({Phase_Loading});
    On<PacketGCMainCharacter2_EMPIRE>({Phase_Loading});
    On<PacketGCMainCharacter3_BGM>({Phase_Loading});
    On<PacketGCMainCharacter4_BGM_VOL>({Phase_Loading});
}
}
