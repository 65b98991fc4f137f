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

// Creates singletons that exist as long as this object.
template<class... T> struct Singletons
{
    Singletons() { (T::Create(std::get<T>(all)), ...); }
    std::tuple<T...> all;
};

// Everything that a session needs: the models, a server, and a world that contains only the player's character and a
// trade partner.
struct GameEnvironment
{
    explicit GameEnvironment(const char* serverWorld) : server{DevServer::World::Read(serverWorld)} {}
    void AddCharacters(uint32_t playerVid);

    Singletons<GameMain::Timer, GameMain::GameEventToUI, GameMain::GameEventToInGame, GameMain::GameData> common;
    Singletons<GameMain::AccountConnector, GameMain::GameNetworkStream, GameMain::GamePlayer, GameMain::GameSkill,
               GameMain::GameItem, GameMain::GameChat, GameMain::EventManager, GameMain::GameQuest, GameMain::GameMail,
               GameMain::GameGuild, GameMain::GameMessenger, GameMain::GameShop, GameMain::GameSafeBox,
               GameMain::GameExchange, GameMain::GameCollection, GameMain::GameOfflineShop>
        models;
    GameMain::Testing::FakeMap map;
    GameMain::Testing::FakeCharacters world;
    GameMain::Testing::FakeEntity character{0}, partner{SamplePartner, "Odrin"}; // character: the player's
    DevServer::Server server;
    std::optional<PendingPage> pending{std::in_place}; // until the session has received everything
};

// Base class of pages on which the account "corvane" plays on a local server.
class PlayedSession : public Platform::Component
{
public:
    void Created() override;
    void Update(float) override;

protected:
    virtual Platform::Routine RunPage() = 0; // starts once the player is in the game; the page is ready at its end
    static auto SampleItemsArrived()         // to wait until the bag has all sample items
    {
        return Platform::Until{[] { return GameMain::GamePlayer::Instance().GetItemCountById(LastSampleItem) > 0; }};
    }
    void UseWebServices() const; // sends web requests to the local server
    DevServer::GameConnection& Connection() const;
    std::unique_ptr<GameEnvironment> _environment;
    float MaxReplyDelay = 0; // seconds; above 0, the server's replies arrive after a random time

private:
    Platform::Routine EnterGame();
    double _nextUpdate = 0; // time from which the session handles the next replies
};
