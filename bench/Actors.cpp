#include "ContentIds.h"
#include "GameContent.h"
#include "HeapMeter.h"
#include "actors/ActorStepper.h"
#include "actors/Outfit.h"
#include "drawing/Camera.h"
#include "drawing/Model.h"
#include "drawing/World.h"
#include "model/GameData.h"
#include "runtime/Frame.h"
#include "runtime/Scene.h"
#include "testing/FakeEntity.h"
#include <benchmark/benchmark.h>

namespace GameMain
{
namespace
{
constexpr Outfit Warrior{
    .Race = MAIN_RACE_WARRIOR_M, .Armor = ContentIds::BrassPlate, .Hair = 1, .Weapon = ContentIds::RecruitSword};

struct ActorFixture // for characters of the game's own races
{
    ActorFixture()
    {
        LoadGameContent();
        GameData::Create(data);
    }
    ~ActorFixture()
    {
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
        Frame::Run(0);
    }
    GameData data;
};

// Returns the number of draw calls for a camera at `eye` that looks along +z.
size_t CountDraws(glm::vec3 eye)
{
    const Ref<Camera> camera = Object::Create("Camera")->Add<Camera>();
    camera->Host()->SetPosition(eye);
    RenderQueue queue;
    queue.Collect(*camera, camera->ToClip({1280, 720}), false);
    return queue.Batches().size();
}

// A frame with the given number of wolves that walk and change their motions.
void StepActors(benchmark::State& state)
{
    ActorFixture fixture;
    std::vector<Ref<Actor>> actors;
    for (int64_t i = 0; i < state.range(0); ++i)
    {
        actors.push_back(CreateDisplayActor("Wolf", {}, {.Race = ContentIds::Wolf}));
        actors.back()->SetPixelPosition({float(i % 20) * 2, 0, float(i / 20) * 2});
    }
    size_t next = 0; // actor that changes its motion
    const auto runFrame = [&] {
        // Blends last 12 frames, so half of the wolves are in one.
        for (size_t i = 0; i < actors.size() / 24; ++i, ++next)
            actors[next % actors.size()]->SetLoopMotion(next / actors.size() % 2 ? NAME_RUN : NAME_WAIT, 0.2f, 1);
        Frame::Run(1 / 60.0);
    };
    for (int i = 0; i < 120; ++i)
        runFrame();
    const HeapMeter heap;
    for (auto _ : state)
        runFrame();
    heap.ReportAllocations(state);
    state.counters["draws"] = double(CountDraws({20, 2, -60}));
}
BENCHMARK(StepActors)->Arg(300)->Arg(2000)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

// A dense crowd in which everybody attacks all the time. Measures moves and hits, without poses and triggers.
void FightInCrowd(benchmark::State& state)
{
    ActorFixture fixture;
    Actor::InitializeLayers();
    std::vector<Ref<Actor>> actors;
    std::vector<std::unique_ptr<Testing::FakeEntity>> entities;
    for (uint32_t i = 0; i < uint32_t(state.range(0)); ++i)
    {
        const Ref<Actor> actor = actors.emplace_back(CreateDisplayActor("Fighter", {}, Warrior));
        Destroy(actor->Host()->Get<ActorStepper>()); // the benchmark calls Step() itself, to measure it
        auto& entity = *entities.emplace_back(std::make_unique<Testing::FakeEntity>(i + 1));
        entity.AnswerIsAttackable = true;
        actor->SetEntity(entity);
        actor->SetVID(i + 1);
        actor->RefreshActor(); // creates the spheres that hit and are hit
        actor->SetMotionMode(MODE_ONEHAND_SWORD);
        actor->SetPixelPosition({float(i % 20) * 1.2f, 0, float(i / 20) * 1.2f});
    }
    size_t contacts = 0;
    for (auto _ : state)
    {
        const auto start = std::chrono::steady_clock::now();
        for (size_t i = 0; i < actors.size(); ++i)
        {
            actors[i]->InputComboAttackCommand(float(i * 97 % 360));
            ActorStepper::Step(*actors[i]);
            contacts += actors[i]->TestActorCollision();
        }
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        Frame::Run(1 / 60.0);
    }
    state.counters["contacts"] = double(contacts) / double(state.iterations());
}
BENCHMARK(FightInCrowd)->Arg(300)->Arg(2000)->Unit(benchmark::kMillisecond)->UseManualTime();

// Changes the whole outfit of a character; the files are in memory.
void ChangeOutfit(benchmark::State& state)
{
    ActorFixture fixture;
    const Ref<Actor> actor = CreateDisplayActor("Warrior", {}, Warrior);
    bool hasFirstArmour = false;
    for (auto _ : state)
    {
        hasFirstArmour = !hasFirstArmour;
        Outfit outfit = Warrior;
        outfit.Armor = hasFirstArmour ? ContentIds::RecruitPlate : ContentIds::BrassPlate;
        outfit.Acce = 1;
        outfit.ApplyTo(*actor);
        state.PauseTiming();
        Frame::Run(0);
        state.ResumeTiming();
    }
    Frame::Run(0);
    state.counters["draws"] = double(CountDraws({0, 1, -4}));
    state.counters["renderers"] = double(actor->Host()->AllInChildren<MeshView>(true).size());
}
BENCHMARK(ChangeOutfit)->Unit(benchmark::kMicrosecond);

// An attack whose clip has to be read from its file.
void LoadAndPlayMotion(benchmark::State& state)
{
    ActorFixture fixture;
    const Ref<Actor> actor = CreateDisplayActor("Warrior", {}, Warrior);
    actor->SetMotionMode(MODE_ONEHAND_SWORD);
    for (auto _ : state)
    {
        state.PauseTiming();
        for (int i = 0; i < 3; ++i) // until the clip isn't used any more
        {
            actor->Stop(0);
            Frame::Run(0.1);
        }
        fixture.data.raceAnimationManager.Clear();
        Assets::UnloadUnused();
        state.ResumeTiming();
        actor->InterceptOnceMotion(NAME_COMBO_ATTACK_1, 0.1f, 0, 1);
    }
}
BENCHMARK(LoadAndPlayMotion)->Unit(benchmark::kMicrosecond);
}
}
