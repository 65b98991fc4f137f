#pragma once
#include "IntroTest.h"
#include "entities/CharacterManager.h"
#include "model/GameEventUIToUI.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "world/MapConfig.h"

namespace GameMain::Testing
{
// The character Arven in the world of the development server, with the game's main scene.
struct PlayedScene : IntroTest
{
    void EnterWorld()
    {
        Object::Create("Map")->Add<MapConfig>()->Name = "Intro"; // characters appear only once a map is ready
        GameNetworkStream& game = GameNetworkStream::Instance();
        game.SetLoginInfo("corvane", "corvane");
        AccountConnector::Instance().SetLoginInfo("corvane", "corvane");
        AccountConnector::Instance().Connect("127.0.0.1", server.GamePort(), "127.0.0.1", server.AccountPort());
        ASSERT_TRUE(RunUntil([&game] { return game.GetPhase() == Phase_Select; }));
        GameEventUIToUI::Instance().ActionMainSceneLoaded = [] {
            GameNetworkStream::Instance().SendSelectCharacterPacket(0);
        };
        WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Additive));
        main = Scene::Find("MainUI");
        ASSERT_TRUE(RunUntilPlaying());
    }
    static bool RunUntilPlaying() // until the player's character is alive in the world
    {
        return RunUntil(
            [] {
                return GameNetworkStream::Instance().GetPhase() == Phase_Game && LocalPlayer() &&
                       !LocalPlayer()->IsDead();
            },
            20000);
    }
    static Ref<IGameEntity> LocalPlayer() { return CharacterManager::Instance().GetMainEntity(); }

    Ref<Object> main;
    Lifetime Life;
};
}
