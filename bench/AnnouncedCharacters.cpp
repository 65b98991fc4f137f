#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "entities/NetworkActorManager.h"
#include "model/GamePlayer.h"
#include <benchmark/benchmark.h>

namespace GameMain
{
namespace
{
struct ExistingCharacters final : CharacterManager // never has to create one
{
    ExistingCharacters() { Create(*this); }
    Ref<IGameEntity> GetEntity(uint32_t vid) const override
    {
        const auto found = all.find(vid);
        return found == all.end() ? Ref<IGameEntity>() : found->second;
    }
    std::unordered_map<uint32_t, Ref<IGameEntity>> all; // by VID
};

// A frame with the given number of announced characters that walk, all in view.
void UpdateAnnouncedCharacters(benchmark::State& state)
{
    const Timer timer; // starts ElapsedTimer
    GamePlayer player;
    GamePlayer::Create(player);
    ExistingCharacters characters;
    GameEntity body({}, 1);
    NetworkActorManager actors;
    for (uint32_t vid = 1; vid <= uint32_t(state.range(0)); ++vid)
    {
        NetworkActorData actor;
        actor.VID = vid;
        actor.SetPosition({9999, 0}); // out of view, so that no character is created
        actors.AppendActor(actor);
        characters.all[vid] = body;
        actors.MoveActor({.VID = vid, .Pos = {float(vid % 190), 0}, .Func = FUNC_MOVE, .Duration = 1}); // into view
    }
    for (auto _ : state)
        actors.Update();
}
BENCHMARK(UpdateAnnouncedCharacters)->Arg(2000);
}
}
