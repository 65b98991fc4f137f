#include "net/packets/GCLogin.h"
#include "session/GameNetworkStream.h"
#include <benchmark/benchmark.h>

using namespace GameMain;

// A frame that has much to catch up on.
static void HandleQueuedPackets(benchmark::State& state)
{
    GameNetworkStream stream;
    stream.SetPhase(Phase_Login);
    for (auto _ : state)
    {
        state.PauseTiming();
        for (int i = 0; i < 100'000; ++i) stream.ProcessPacket(std::make_unique<ArrivedPacket<PacketGCLoginKey>>(PacketGCLoginKey::Header));
        state.ResumeTiming();
        stream.Update();
    }
    state.SetItemsProcessed(state.iterations() * 100'000);
}
BENCHMARK(HandleQueuedPackets)->Unit(benchmark::kMillisecond);
