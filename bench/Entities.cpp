#include "Content.h"
#include "Heap.h"
#include "core/Timer.h"
#include "effects/EffectManager.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "model/GameData.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GamePlayer.h"
#include "runtime/Frame.h"
#include "runtime/Scene.h"

namespace GameMain
{
namespace
{
struct FrameClock final : ClockSource
{
    FrameClock() { Clock::Use(*this); }
    ~FrameClock() override { Clock::UseMachine(); }
    Tick SinceStart() const override { return now; }
    Tick now{0};
};

// People and wolves that walk and attack by commands from a server.
struct World
{
    explicit World(int64_t count, float apart = 3)
    {
        OpenContent();
        GameData::Create(data);
        GameEventToUI::Create(screens);
        GameEventToInGame::Create(events);
        Timer::Create(timer);
        GamePlayer::Create(player);
        CharacterManager::Create(characters);
        Object::Create("Effects")->Add<EffectManager>();
        for (int64_t i = 0; i < count; ++i)
            Add(uint32_t(i + 1), glm::vec2(i % 50, i / 50) * apart);
    }
    ~World()
    {
        characters.Destroy();
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
        Frame::Run(0);
    }

    void Add(uint32_t vid, glm::vec2 place)
    {
        EntityCreateData made;
        made.VID = vid;
        made.MovSpd = made.AtkSpd = 100;
        made.PosX = place.x;
        made.PosZ = place.y;
        made.IsMain = vid == 1;
        made.Race = vid % 2 ? 0 : 102;
        made.Type = vid % 2 ? TYPE_PC : TYPE_ENEMY;
        made.Armor = 11200;
        made.Weapon = 10;
        made.Hair = 1;
        made.Name = "Somebody";
        if (made.IsMain) player.SetMainCharacterIndex(vid);
        characters.CreateEntity(made);
        homes.push_back(place);
    }

    // Gives everybody a command each second: a walk of 2 units, then an attack, or for every second person a skill.
    void Command()
    {
        for (uint32_t vid = 2; vid <= homes.size(); ++vid)
        {
            if ((step + vid) % 60) continue;
            const bool isFar = (step + vid) / 60 % 2;
            const glm::vec3 place(homes[vid - 1].x, 0, homes[vid - 1].y + (isFar ? 2.0f : 0.0f));
            const Ref<IGameEntity> entity = characters.GetEntity(vid);
            entity->PushTCPState(uint64_t(ElapsedTimer::GetServerFrameTime()), place, isFar ? 180.0f : 0.0f, FUNC_WAIT,
                                 0);
            const bool isSkill = vid % 4 == 1; // with all its effects
            const auto blow = isSkill ? EnumFunc(FUNC_SKILL | (1 + vid / 4 % 10)) : vid % 2 ? FUNC_COMBO : FUNC_ATTACK;
            entity->PushTCPState(uint64_t(ElapsedTimer::GetServerFrameTime()) + 700, place, isFar ? 180.0f : 0.0f, blow,
                                 isSkill ? 1 : NAME_COMBO_ATTACK_1);
        }
        ++step;
    }
    void Step()
    {
        clock.now += std::chrono::duration_cast<Tick>(std::chrono::duration<double>(1 / 60.0));
        ElapsedTimer::SetFrameTime();
        Command();
        characters.Update();
    }
    void Finish()
    {
        Frame::Run(1 / 60.0);
        characters.LateUpdate();
    }

    FrameClock clock;
    Timer timer;
    GameData data;
    GameEventToUI screens;
    GameEventToInGame events;
    GamePlayer player;
    EvenMap map;
    CharacterManager characters;
    std::vector<glm::vec2> homes;
    uint32_t step = 0;
};

// A whole frame, without drawing.
void FightingCrowd(benchmark::State& state)
{
    World world(state.range(0));
    for (int i = 0; i < 300; ++i)
    {
        world.Step();
        world.Finish();
    }
    const Heap before;
    for (auto _ : state)
    {
        world.Step();
        world.Finish();
    }
    before.Tell(state);
}
BENCHMARK(FightingCrowd)->Arg(300)->Arg(2000)->Unit(benchmark::kMillisecond)->UseRealTime();

// The part of such a frame for entities, their commands and attacks.
void StepEntities(benchmark::State& state)
{
    World world(state.range(0));
    for (int i = 0; i < 300; ++i)
    {
        world.Step();
        world.Finish();
    }
    for (auto _ : state)
    {
        world.Step();
        state.PauseTiming();
        world.Finish();
        state.ResumeTiming();
    }
}
BENCHMARK(StepEntities)->Arg(300)->Arg(2000)->Unit(benchmark::kMillisecond)->UseRealTime();

// Draws characters a little aside so that they don't overlap, in a dense crowd.
void MakeRoom(benchmark::State& state)
{
    World world(state.range(0), 0.5f);
    for (int i = 0; i < 300; ++i)
    {
        world.Step();
        world.Finish();
    }
    for (auto _ : state)
        world.characters.LateUpdate();
}
BENCHMARK(MakeRoom)->Arg(300)->Unit(benchmark::kMicrosecond);
}
}
