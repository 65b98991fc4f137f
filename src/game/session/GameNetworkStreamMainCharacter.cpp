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
    static_cast<void>(LoadMap(packet.X, packet.Y)); // runs by itself, nothing waits for its end
    Send(ClientVersionPacket());                    // game servers get it now, the account server before the login
}

template<> void GameNetworkStream::Recv(const PacketGCMainCharacter& packet)
{
    Recv(PacketGCMainCharacter2_EMPIRE{.VID = packet.VID,
                                       .Race = packet.Race,
                                       .Name = packet.Name,
                                       .X = packet.X,
                                       .Y = packet.Y,
                                       .Z = packet.Z,
                                       .Empire = EMPIRE_NONE,
                                       .SkillGroup = packet.SkillGroup});
}

template<> void GameNetworkStream::Recv(const PacketGCMainCharacter4_BGM_VOL& packet)
{
    constexpr float FullVolume = 5; // as the server sends it
    PlayMusic("bgm/" + packet.BgmName, std::min(std::max(0.0f, packet.BgmVolume / FullVolume), 1.0f));
    Recv(PacketGCMainCharacter2_EMPIRE{.VID = packet.VID,
                                       .Race = packet.Race,
                                       .Name = packet.UserName,
                                       .X = packet.X,
                                       .Y = packet.Y,
                                       .Z = packet.Z,
                                       .Empire = packet.Empire,
                                       .SkillGroup = packet.SkillGroup});
}

template<> void GameNetworkStream::Recv(const PacketGCMainCharacter3_BGM& packet)
{
    constexpr float DefaultVolume = 0.1f; // of 5: music without a volume stays in the background
    Recv(PacketGCMainCharacter4_BGM_VOL{.VID = packet.VID,
                                        .Race = packet.Race,
                                        .UserName = packet.UserName,
                                        .BgmName = packet.BgmName,
                                        .BgmVolume = DefaultVolume,
                                        .X = packet.X,
                                        .Y = packet.Y,
                                        .Z = packet.Z,
                                        .Empire = packet.Empire,
                                        .SkillGroup = packet.SkillGroup});
}

Task<> GameNetworkStream::Warp(int32_t x, int32_t y)
{
    MapManager& maps = MapManager::Instance();
    maps.Destroy();
    maps.Create();
    co_await maps.Warp(x, y);
    const glm::vec2 position = maps.GlobalToLocalPosition({x, y});
    PopupEvents::Instance().OnEventShowMapName(maps.GetMapName(), position.x, position.y);
}

// Stops if the connection is lost or another map load starts meanwhile. Otherwise the next server would get an
// unexpected request to enter the game.
Task<> GameNetworkStream::LoadMap(int32_t x, int32_t y)
{
    const int32_t self = Life.Id(); // `this` may be destroyed while the map loads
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

void GameNetworkStream::RegisterMainCharacterHandlers()
{
    On<PacketGCMainCharacter>({Phase_Loading});
    On<PacketGCMainCharacter2_EMPIRE>({Phase_Loading});
    On<PacketGCMainCharacter3_BGM>({Phase_Loading});
    On<PacketGCMainCharacter4_BGM_VOL>({Phase_Loading});
}
}
