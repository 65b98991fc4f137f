#pragma once
#include "actors/RaceAnimationManager.h"
#include "actors/RaceManager.h"
#include "core/Singleton.h"
#include "model/GameNotice.h"
#include "model/MainMenu.h"
#include "model/ServerList.h"
#include <map>

namespace GameMain
{
// State shared by all screens: the server that the player has selected, its notices, and the data of all races. It
// exists as long as the program.
class GameData : public Singleton<GameData>, public GameMenus
{
public:
    // Null until the player has selected one.
    std::shared_ptr<GameRegion> GetGameRegion() const { return _gameRegion; }
    std::shared_ptr<GameServer> GetGameServer() const { return _gameServer; }
    std::shared_ptr<GameServerChannel> GetGameServerChannel() const { return _gameServerChannel; }
    void SetGameRegion(std::shared_ptr<GameRegion> region) { _gameRegion = std::move(region); }
    void SetGameServer(std::shared_ptr<GameServer> server) { _gameServer = std::move(server); }
    void SetGameServerChannel(std::shared_ptr<GameServerChannel> channel) { _gameServerChannel = std::move(channel); }

    RaceAnimationManager raceAnimationManager;
    RaceManager raceManager;

    std::vector<GameNotice> Notices; // as last fetched from the web services
    // How often each notice was shown, by its ID. Entries stay, so that a notice that comes back continues its count.
    std::map<int32_t, GameNoticeData> DictNoticeData;

private:
    std::shared_ptr<GameRegion> _gameRegion;
    std::shared_ptr<GameServer> _gameServer;
    std::shared_ptr<GameServerChannel> _gameServerChannel;
};
}
