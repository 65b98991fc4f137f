#include "Heap.h"
#include "Windows.h"
#include "app/GameSetting.h"
#include "drawing/Camera.h"
#include "drawing/ScreenPass.h"
#include "model/events/SceneEvents.h"
#include "model/events/TargetEvents.h"
#include "screens/hud/PanelHUD.h"
#include "screens/hud/PanelMiniMap.h"
#include "testing/FakeCrowd.h"
#include "text/GlyphAtlas.h"

namespace GameMain
{
namespace
{
// 2,000 characters in the world, a tenth of them near enough to show their names.
struct NamedCrowd : Windows
{
    NamedCrowd()
    {
        static bool isReady = false;
        if (!std::exchange(isReady, true)) RegisterHudScreens();
        eye->Add<Camera>();
        eye->SetPosition({0, 2, -8});
        for (int i = 0; i < 2000; ++i)
            people.Add(i % 2 ? TYPE_PC : TYPE_ENEMY, fmt::format("<color=#98FF33>Lv {}</color> Odrin", i % 99),
                       PlaceOf(i, 0));
        characters.Main = *people.All.front();
    }
    ~NamedCrowd()
    {
        for (const auto& one : people.All)
            DestroyNow(static_cast<Object&>(one->Actor->GetTransform()));
        DestroyNow(eye);
    }
    // 100 of the near ones go in and out of sight.
    static glm::vec3 PlaceOf(int i, int step)
    {
        const float across = float(i % 20) * 0.4f - 4, away = float(i / 20) * 0.9f;
        if (i >= 200) return {across, 0, 60 + away};
        return {across, 0, i < 100 && (i + step) % 2 ? 60 : 4 + away};
    }
    void Step()
    {
        ++step;
        for (int i = 0; i < 200; ++i)
            people.All[size_t(i)]->AnswerGetPixelPosition = PlaceOf(i, step);
        eye->SetPosition({0, 2, -8 + float(step % 400) * 0.01f}); // all sizes change
    }
    struct Others // restores the characters of all other benchmarks
    {
        CharacterManager& characters = CharacterManager::Instance();
        ~Others() { CharacterManager::Create(characters); }
    } others;
    Ref<Object> eye = Object::Create("Eye");
    Testing::FakeCharacters characters;
    Testing::FakeCrowd people;
    int step = 0;
};

// Argument 0 moves the name plates, 1 also draws them.
void NamePlates(benchmark::State& state)
{
    NamedCrowd crowd;
    const Ref<PanelHUD> panel = OpenScreen<PanelHUD>(crowd.canvas);
    for (const auto& one : crowd.people.All)
        TargetEvents::Instance().CreateEntityHUD(*one)->SetVisibleName(one->Name);
    Painter painter;
    const auto frame = [&] {
        crowd.Step();
        panel->LateUpdate(0);
        LabelPlacement::PlaceAll();
        if (!state.range(0)) return;
        painter.Begin(Canvas::Screen());
        PaintScreens(painter);
    };
    for (int i = 0; i < 600; ++i)
        frame(); // ten seconds
    const int height = GlyphAtlas::Height();
    const uint32_t version = GlyphAtlas::Version();
    Heap before;
    for (auto _ : state)
        frame();
    before.Tell(state);
    state.counters["atlas grown"] = double(GlyphAtlas::Height() - height) + double(GlyphAtlas::Version() - version);
}
BENCHMARK(NamePlates)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void MiniMap(benchmark::State& state)
{
    NamedCrowd crowd;
    const Ref<PanelMiniMap> map = OpenScreen<PanelMiniMap>(crowd.canvas);
    for (const auto& one : crowd.people.All)
        TargetEvents::Instance().OnEntityCreate(Ref<IGameEntity>(*one));
    map->ShowCanvas();
    Heap before;
    for (auto _ : state)
    {
        map->OnUpdate(0.01f);
        map->LateUpdate(0.01f);
    }
    before.Tell(state);
}
BENCHMARK(MiniMap)->Unit(benchmark::kMicrosecond);
}
}
