#include "ContentIds.h"
#include "GameContent.h"
#include "HeapMeter.h"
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
struct ManualClock final : ClockSource
{
    ManualClock() { Clock::Use(*this); }
    ~ManualClock() override { Clock::UseMachine(); }
    Tick SinceStart() const override { return now; }
    Tick now{0};
};

// Players and wolves that walk and attack as a server tells them.
struct CrowdFixture
{
    explicit CrowdFixture(int64_t count, float spacing = 3)
    {
        LoadGameContent();
        GameData::Create(data);
        GameEventToUI::Create(screens);
        GameEventToInGame::Create(events);
        Timer::Create(timer);
        GamePlayer::Create(player);
        CharacterManager::Create(characters);
        Object::Create("Effects")->Add<EffectManager>();
        for (int64_t i = 0; i < count; ++i)
            Add(uint32_t(i + 1), glm::vec2(i % 50, i / 50) * spacing);
    }
    ~CrowdFixture()
    {
        characters.Destroy();
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
        Frame::Run(0);
    }

    void Add(uint32_t vid, glm::vec2 position)
    {
        EntityCreateData entity;
        entity.VID = vid;
        entity.MovSpd = entity.AtkSpd = 100;
        entity.PosX = position.x;
        entity.PosZ = position.y;
        entity.IsMain = vid == 1;
        const bool isPlayer = vid % 2;
        entity.Race = isPlayer ? uint32_t(MAIN_RACE_WARRIOR_M) : ContentIds::Wolf;
        entity.Type = isPlayer ? TYPE_PC : TYPE_ENEMY;
        entity.Armor = ContentIds::RecruitPlate;
        entity.Weapon = ContentIds::RecruitSword;
        entity.Hair = 1;
        entity.Name = "Somebody";
        if (entity.IsMain) player.SetMainCharacterIndex(vid);
        characters.CreateEntity(entity);
        homes.push_back(position);
    }

    // Gives each character a command once a second: a walk of 2 units, then an attack. Half of the players use a skill.
    void SendCommands()
    {
        constexpr uint32_t FramesPerCommand = 60;
        for (uint32_t vid = 2; vid <= homes.size(); ++vid)
        {
            if ((frame + vid) % FramesPerCommand) continue;
            const bool movesAway = (frame + vid) / FramesPerCommand % 2; // from its home; otherwise back
            const glm::vec2 home = homes[vid - 1];
            const glm::vec3 destination(home.x, 0, home.y + (movesAway ? 2.0f : 0.0f));
            const float rotation = movesAway ? 180 : 0;
            const uint64_t now = uint64_t(ElapsedTimer::GetServerFrameTime()); // milliseconds
            const Ref<IGameEntity> entity = characters.GetEntity(vid);
            entity->PushTCPState(now, destination, rotation, FUNC_WAIT, 0); // walks there, then waits
            const bool isPlayer = vid % 2, usesSkill = vid % 4 == 1;
            if (usesSkill) // one of ten skill motions, played once
                entity->PushTCPState(now + 700, destination, rotation, EnumFunc(FUNC_SKILL | (1 + vid / 4 % 10)), 1);
            else
                entity->PushTCPState(now + 700, destination, rotation, isPlayer ? FUNC_COMBO : FUNC_ATTACK,
                                     NAME_COMBO_ATTACK_1);
        }
        ++frame;
    }
    void Update()
    {
        clock.now += std::chrono::duration_cast<Tick>(std::chrono::duration<double>(1 / 60.0));
        ElapsedTimer::SetFrameTime();
        SendCommands();
        characters.Update();
    }
    void FinishFrame()
    {
        Frame::Run(1 / 60.0);
        characters.LateUpdate();
    }

    ManualClock clock;
    Timer timer;
    GameData data;
    GameEventToUI screens;
    GameEventToInGame events;
    GamePlayer player;
    FlatMap map;
    CharacterManager characters;
    std::vector<glm::vec2> homes; // first position of each character, by VID - 1
    uint32_t frame = 0;
};

// A whole frame, without drawing.
void FightingCrowd(benchmark::State& state)
{
    CrowdFixture crowd(state.range(0));
    for (int i = 0; i < 300; ++i) // the first 5 seconds, in which everybody gets a command
    {
        crowd.Update();
        crowd.FinishFrame();
    }
    const HeapMeter heap;
    for (auto _ : state)
    {
        crowd.Update();
        crowd.FinishFrame();
    }
    heap.ReportAllocations(state);
}
BENCHMARK(FightingCrowd)->Arg(300)->Arg(2000)->Unit(benchmark::kMillisecond)->UseRealTime();

// The part of such a frame that updates entities, with their commands and attacks.
void UpdateEntities(benchmark::State& state)
{
    CrowdFixture crowd(state.range(0));
    for (int i = 0; i < 300; ++i) // the first 5 seconds, in which everybody gets a command
    {
        crowd.Update();
        crowd.FinishFrame();
    }
    for (auto _ : state)
    {
        crowd.Update();
        state.PauseTiming();
        crowd.FinishFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(UpdateEntities)->Arg(300)->Arg(2000)->Unit(benchmark::kMillisecond)->UseRealTime();

// Draws the characters of a dense crowd a little aside, so that they don't overlap.
void SeparateCharacters(benchmark::State& state)
{
    CrowdFixture crowd(state.range(0), 0.5f);
    for (int i = 0; i < 300; ++i) // the first 5 seconds, in which everybody gets a command
    {
        crowd.Update();
        crowd.FinishFrame();
    }
    for (auto _ : state)
        crowd.characters.LateUpdate();
}
BENCHMARK(SeparateCharacters)->Arg(300)->Unit(benchmark::kMicrosecond);
}
}
