#pragma once
#include "Pages.h"
#include "core/Timer.h"
#include "inspector/Sample.h"
#include "model/EventManager.h"
#include "model/GameChat.h"
#include "model/GameCollection.h"
#include "model/GameData.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameExchange.h"
#include "model/GameGuild.h"
#include "model/GameItem.h"
#include "model/GameMail.h"
#include "model/GameMessenger.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/GameQuest.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"
#include "model/GameSkill.h"
#include "server/Server.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "testing/FakeWorld.h"

template<class... T> struct Singletons
{
    Singletons() { (T::Create(std::get<T>(all)), ...); }
    std::tuple<T...> all;
};

// The models, a server, and a world with only the player and a trade partner in it.
struct Surroundings
{
    explicit Surroundings(const char* serverWorld) : server{DevServer::World::Read(serverWorld)} {}
    void Enter(uint32_t vid);

    Singletons<GameMain::Timer, GameMain::GameEventToUI, GameMain::GameEventToInGame, GameMain::GameData> common;
    Singletons<GameMain::AccountConnector, GameMain::GameNetworkStream, GameMain::GamePlayer, GameMain::GameSkill,
               GameMain::GameItem, GameMain::GameChat, GameMain::EventManager, GameMain::GameQuest, GameMain::GameMail,
               GameMain::GameGuild, GameMain::GameMessenger, GameMain::GameShop, GameMain::GameSafeBox,
               GameMain::GameExchange, GameMain::GameCollection, GameMain::GameOfflineShop>
        models;
    GameMain::Testing::FakeMap map;
    GameMain::Testing::FakeCharacters world;
    GameMain::Testing::FakeEntity hero{0}, partner{SamplePartner, "Odrin"};
    DevServer::Server server;
    std::optional<AtWork> work{std::in_place}; // until the session has received everything
};

// Base class of pages on which "corvane" plays on a local server. Derived pages define what happens once the player is
// in the game.
class PlayedSession : public Platform::Component
{
public:
    void Created() override;
    void Update(float) override;

protected:
    virtual Platform::Routine Play() = 0;
    static auto BagIsFull() // with all of the sample
    {
        return Platform::Until{[] { return GameMain::GamePlayer::Instance().GetItemCountById(LastSampleItem) > 0; }};
    }
    void UseWebServices() const; // those of the server
    DevServer::GameConnection& Connection() const;
    std::unique_ptr<Surroundings> _around;
    float MostDelay = 0; // of the server's answers, seconds

private:
    Platform::Routine Enter();
    double _nextAnswer = 0;
};
