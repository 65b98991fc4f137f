#include "entities/CharacterManager.h"
#include "net/packets/GCLogin.h"
#include "session/GameNetworkStream.h"
#include <benchmark/benchmark.h>

using namespace GameMain;

// A frame with 100,000 waiting packets.
static void HandleQueuedPackets(benchmark::State& state)
{
    CharacterManager characters;
    CharacterManager::Create(characters); // makes it the instance, which the stream needs for positions
    GameNetworkStream stream;
    stream.SetPhase(Phase_Login);
    for (auto _ : state)
    {
        state.PauseTiming();
        for (int i = 0; i < 100'000; ++i)
            stream.ProcessPacket(std::make_unique<TypedIncomingPacket<PacketGCLoginKey>>(PacketGCLoginKey::Header));
        state.ResumeTiming();
        stream.Update();
    }
    state.SetItemsProcessed(state.iterations() * 100'000);
}
BENCHMARK(HandleQueuedPackets)->Unit(benchmark::kMillisecond);
