#include "net/NetworkStream.h"
#include "net/PacketHeaderMap.h"
#include "net/packets/GCCharacters.h"
#include "net/packets/GCCombat.h"
#include "testing/FakeSocket.h"
#include <benchmark/benchmark.h>

using namespace VuriZaz;

// Returns 1,000 moves, the most frequent packets, as a stream.
static std::vector<uint8_t> MakeMoves()
{
    std::vector<uint8_t> stream;
    for (uint32_t i = 0; i < 1000; ++i)
    {
        const auto bytes = Pack(PacketGCMove{.VID = i});
        stream.insert(stream.end(), bytes.begin(), bytes.end());
    }
    return stream;
}

template<class Record> static void Decode(benchmark::State& state, const Record& original)
{
    constexpr size_t HeaderSize = 1;
    const auto bytes = Pack(original);
    for (auto _ : state)
    {
        PacketReader reader(std::span(bytes).subspan(HeaderSize));
        Record record;
        reader(record);
        benchmark::DoNotOptimize(record);
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK_CAPTURE(Decode, Move, PacketGCMove{.VID = 7});
BENCHMARK_CAPTURE(Decode, Name, PacketGCCharacterAdditionalInfo{.VID = 7, .Name = "Ilveth of Aurel"});

static void SplitStreamOfMoves(benchmark::State& state)
{
    const auto stream = MakeMoves();
    for (auto _ : state)
        for (std::span<const uint8_t> rest = stream; !rest.empty();)
            rest = rest.subspan(PacketHeaderMap::All().ParseResponse(rest).size);
    state.SetItemsProcessed(int64_t(state.iterations() * 1000));
}
BENCHMARK(SplitStreamOfMoves);

static void PackMove(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(Pack(PacketGCMove{.VID = 7}));
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(PackMove);

// All steps from the socket into the game: receives, splits and decodes packets, and hands them to the main thread.
static void ReceiveMoves(benchmark::State& state)
{
    struct Stream final : NetworkStream
    {
        Stream() : NetworkStream("Game") {}
        void ProcessPacket(std::unique_ptr<IncomingPacket>) override { ++count; }
        void OnDisconnect(bool) override {}
        void OnConnectFailure() override {}
        void OnConnectSuccess() override {}
        int64_t count = 0;
    };
    const Platform::Testing::FakeSocket::InPlace fakeSockets;
    const auto moves = MakeMoves();
    Stream stream;
    stream.Connect("127.0.0.1", 1);
    for (auto _ : state)
    {
        Platform::Testing::FakeSocket::last->Arrive(moves);
        MainQueue::Drain();
    }
    state.SetItemsProcessed(stream.count);
}
BENCHMARK(ReceiveMoves);
