#include "ContentIds.h"
#include "GameContent.h"
#include "app/Managers.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "model/GameEventToUI.h"
#include "model/GamePlayer.h"
#include "net/packets/GCLogin.h"
#include "runtime/Frame.h"
#include "runtime/Scene.h"
#include "session/GameNetworkStream.h"
#include "webapi/RemoteConfig.h"
#include <benchmark/benchmark.h>

namespace GameMain
{
namespace
{
// The session of a warrior, with the game's own races and skills.
struct HuntFixture
{
    HuntFixture()
    {
        LoadGameContent();
        API::RemoteConfig::Create(remoteConfig);
        Managers::Create();
        auto packet = std::make_unique<TypedIncomingPacket<PacketGCMainCharacter>>(PacketGCMainCharacter::Header);
        packet->record = {.VID = 1, .Race = MAIN_RACE_WARRIOR_M, .Name = "Arven", .SkillGroup = 1};
        GameNetworkStream& game = GameNetworkStream::Instance();
        game.SetPhase(Phase_Loading);
        game.ProcessPacket(std::move(packet));
        game.Update();
        game.SetPhase(Phase_Game);
    }
    ~HuntFixture()
    {
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
        Frame::Run(0);
        Managers::Release();
    }
    FlatMap map;
    API::RemoteConfig remoteConfig;
};
}

// The player's controls in a frame of auto-hunt, with the given number of wolves.
static void AutoHunt(benchmark::State& state)
{
    HuntFixture fixture;
    CharacterManager& characters = CharacterManager::Instance();
    characters.CreateEntity(
        {.Type = TYPE_PC, .Level = 30, .VID = 1, .MovSpd = 100, .AtkSpd = 100, .Name = "Arven", .IsMain = true});
    for (uint32_t i = 0; i < state.range(0); ++i)
        characters.CreateEntity({.Type = TYPE_ENEMY,
                                 .VID = i + 2,
                                 .Race = ContentIds::Wolf,
                                 .MovSpd = 100,
                                 .PosX = float(i % 50) * 3 - 75,
                                 .PosZ = float(i / 50) * 3 - 60});
    GamePlayer& player = GamePlayer::Instance();
    player.ClearSkillData(true);
    for (int32_t skill = 1; skill < 6; ++skill)
        player.SetSkillLevel(skill, /*grade=*/0, 10);
    player.SetStatus(POINT_SP, 10'000);
    player.SetAutoPlay(true);
    for (auto _ : state)
    {
        player.Update();
        state.PauseTiming();
        ElapsedTimer::SetFrameTime();
        characters.Update();
        Frame::Run(1 / 60.0);
        state.ResumeTiming();
    }
    if (!player.IsAutoPlay()) state.SkipWithError("auto-hunt has stopped");
}
BENCHMARK(AutoHunt)->Arg(300)->Arg(2000)->Unit(benchmark::kMicrosecond)->Iterations(600); // ten seconds of the game
}
