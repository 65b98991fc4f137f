#include "HeapMeter.h"
#include "WindowFixture.h"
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
struct CrowdWithNames : WindowFixture
{
    CrowdWithNames()
    {
        static bool isReady = false;
        if (!std::exchange(isReady, true)) RegisterHudScreens();
        eye->Add<Camera>();
        eye->SetPosition({0, 2, -8});
        for (int i = 0; i < 2000; ++i)
            people.Add(i % 2 ? TYPE_PC : TYPE_ENEMY, fmt::format("<color=#98FF33>Lv {}</color> Odrin", i % 99),
                       GetPosition(i, 0));
        characters.Main = *people.All.front();
    }
    ~CrowdWithNames()
    {
        for (const auto& character : people.All)
            DestroyNow(static_cast<Object&>(character->Actor->GetTransform()));
        DestroyNow(eye);
    }
    // The first 200 are near the camera; 100 of these go out of sight and come back in each second frame.
    static glm::vec3 GetPosition(int i, int frame)
    {
        constexpr int Near = 200, Moving = 100;
        constexpr float OutOfSight = 60; // units
        const float x = float(i % 20) * 0.4f - 4, row = float(i / 20) * 0.9f;
        if (i >= Near) return {x, 0, OutOfSight + row};
        const bool isAway = i < Moving && (i + frame) % 2;
        return {x, 0, isAway ? OutOfSight : 4 + row};
    }
    void Move()
    {
        ++frame;
        for (int i = 0; i < 200; ++i)
            people.All[size_t(i)]->AnswerGetPixelPosition = GetPosition(i, frame);
        eye->SetPosition({0, 2, -8 + float(frame % 400) * 0.01f}); // changes the size of all names
    }
    struct RestoreManager // for all other benchmarks
    {
        CharacterManager& manager = CharacterManager::Instance();
        ~RestoreManager() { CharacterManager::Create(manager); }
    } restoreManager;
    Ref<Object> eye = Object::Create("Eye");
    Testing::FakeCharacters characters;
    Testing::FakeCrowd people;
    int frame = 0;
};

// Argument 0 moves the name plates, 1 also draws them.
void UpdateNamePlates(benchmark::State& state)
{
    CrowdWithNames crowd;
    const Ref<PanelHUD> panel = OpenScreen<PanelHUD>(crowd.canvas);
    for (const auto& character : crowd.people.All)
        TargetEvents::Instance().CreateEntityHUD(*character)->SetVisibleName(character->Name);
    Painter painter;
    const auto runFrame = [&] {
        crowd.Move();
        panel->LateUpdate(0);
        LabelPlacement::PlaceAll();
        if (!state.range(0)) return;
        painter.Begin(Canvas::Screen());
        PaintScreens(painter);
    };
    for (int i = 0; i < 600; ++i)
        runFrame(); // ten seconds
    const int height = GlyphAtlas::Height();
    const uint32_t version = GlyphAtlas::Version();
    const HeapMeter heap;
    for (auto _ : state)
        runFrame();
    heap.ReportAllocations(state);
    state.counters["atlas grown"] = double(GlyphAtlas::Height() - height) + double(GlyphAtlas::Version() - version);
}
BENCHMARK(UpdateNamePlates)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void UpdateMiniMap(benchmark::State& state)
{
    CrowdWithNames crowd;
    const Ref<PanelMiniMap> map = OpenScreen<PanelMiniMap>(crowd.canvas);
    for (const auto& character : crowd.people.All)
        TargetEvents::Instance().OnEntityCreate(Ref<IGameEntity>(*character));
    map->ShowCanvas();
    const HeapMeter heap;
    for (auto _ : state)
    {
        map->OnUpdate(0.01f);
        map->LateUpdate(0.01f);
    }
    heap.ReportAllocations(state);
}
BENCHMARK(UpdateMiniMap)->Unit(benchmark::kMicrosecond);
}
}
