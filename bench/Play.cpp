#include "Heap.h"
#include "drawing/ScreenPass.h"
#include "entities/CharacterManager.h"
#include "model/GameEventUIToUI.h"
#include "scenes/tests/IntroTest.h"
#include "server/Console.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "world/MapConfig.h"

namespace GameMain
{
namespace
{
// Arven in the game's own scene, on a server of this process.
struct Played : Testing::IntroTest
{
    void TestBody() override {}
    Played()
    {
        Object::Create("Map")->Add<MapConfig>()->Name = "Intro"; // the first character comes when a map is ready
        GameNetworkStream& game = GameNetworkStream::Instance();
        game.SetLoginInfo("corvane", "corvane");
        AccountConnector::Instance().SetLoginInfo("corvane", "corvane");
        AccountConnector::Instance().Connect("127.0.0.1", server.GamePort(), "127.0.0.1", server.AccountPort());
        Reach([&game] { return game.GetPhase() == Phase_Select; });
        GameEventUIToUI::Instance().ActionMainSceneLoaded = [] { GameNetworkStream::Instance().SendSelectCharacterPacket(0); };
        Testing::WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Additive));
        Reach([&game] { return game.GetPhase() == Phase_Game && CharacterManager::Instance().GetMainEntity(); }, 20000);
        Frame::OnPhase(Phase::Initialization, -1, Life, [this] { began = Clock::RealTime(); });
        Frame::OnPhase(Phase::Initialization, 1, Life, [this] { ofServer += Clock::RealTime() - began; });
    }
    Lifetime Life;
    double began = 0, ofServer = 0; // seconds
};

// At rest in the village. 0: the game's frame; 1: with its screens painted.
void FrameInTheVillage(benchmark::State& state)
{
    Played play;
    Painter painter;
    const auto frame = [&] {
        Frame::Run(0.016);
        if (!state.range(0)) return;
        painter.Begin(Canvas::Screen());
        PaintScreens(painter);
    };
    for (int i = 0; i < 500; ++i) frame();
    play.ofServer = 0;
    const Heap before;
    for (auto _ : state) frame();
    before.Tell(state);
    state.counters["server us"] = benchmark::Counter(play.ofServer * 1e6, benchmark::Counter::kAvgIterations);
}
BENCHMARK(FrameInTheVillage)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
}
}
