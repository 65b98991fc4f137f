#include "Pages.h"
#include "assets/Template.h"
#include "entities/CharacterManager.h"
#include "machine/Preferences.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/events/MessageEvents.h"
#include "runtime/Clock.h"
#include "scenes/SceneMainUI.h"
#include "server/Console.h"
#include "server/Server.h"
#include "session/GameNetworkStream.h"
#include "webapi/RemoteConfig.h"
#include "world/MapManager.h"

using namespace GameMain;

namespace
{
void CreateManagers()
{
    OpenGameData();
    CreateShared<GameEventToUI, GameEventUIToUI, CharacterManager, MapManager, API::RemoteConfig>();
    CharacterManager::Instance().SetMainEntity(0, {}); // removes the character of an earlier page
}
}

void BuildRevive(Ref<Object> page)
{
    CreateManagers();
    OpenScreen<PopupRevive>(page);
    MessageEvents::Instance().OnReceiveInfoMessage("You can restart here in 7 seconds.");
}

void BuildSoulWay(Ref<Object> page)
{
    CreateManagers();
    Preferences::Set("Help_Revive", 0); // the player hasn't seen the help yet, so it opens
    Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/MainUI/PopupReviveNew.xml"), page);
}

void BuildScreenEffects(Ref<Object>) { CreateManagers(); } // its layout has the effects

// ---- in the world

static Ref<IGameEntity> PlayerCharacter() { return CharacterManager::Instance().GetMainEntity(); }

static Routine Die(DevServer::Server& server) // outside of the village, among dogs
{
    DevServer::RunCommand(server, "warp map_a1/guild-2"); // nobody fights in the village
    co_await Until{[] { return GameNetworkStream::Instance().GetPhase() != Phase_Game; }};
    co_await Until{[] { return GameNetworkStream::Instance().GetPhase() == Phase_Game && PlayerCharacter(); }};
    Clock::TimeScale = 20; // so that pictures needn't wait for long
    DevServer::RunCommand(server, "spawn 101 3");
    DevServer::RunCommand(server, fmt::format("kill {}", PlayerCharacter()->GetVID()));
    co_await Until{[] { return PlayerCharacter() && PlayerCharacter()->IsDead(); }};
}

Routine ShowDeath(DevServer::Server& server)
{
    co_await Die(server);
    Scene::Find("MainUI")->Get<SceneMainUI>()->OpenPopupRevive();
    MessageEvents::Instance().OnReceiveInfoMessage("You can restart here in 7 seconds.");
    co_await Seconds{2};
    Clock::TimeScale = 1;
}

Routine ShowSoul(DevServer::Server& server)
{
    Preferences::Set("Help_Revive", 1);
    co_await Die(server);
    co_await Until{[] { return PlayerCharacter() && PlayerCharacter()->IsSoul(); }};
    co_await Seconds{3};
    Clock::TimeScale = 1;
}

Routine ShowSoulWithHelp(DevServer::Server& server)
{
    co_await ShowSoul(server);
    Scene::Find("MainUI")->Find("CanvasDeath/Layout/PopupRevive/ButtonHelp")->Get<Button>()->Click();
}
