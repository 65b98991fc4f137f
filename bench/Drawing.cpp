#include "drawing/Backdrop.h"
#include "drawing/Camera.h"
#include "drawing/LowPoly.h"
#include "drawing/Painter.h"
#include "drawing/Surface.h"
#include "drawing/Theme.h"
#include "drawing/World.h"
#include "runtime/Frame.h"
#include "scenes/Components.h"
#include "text/TextLayout.h"
#include "ui/Widgets.h"
#include <benchmark/benchmark.h>

namespace Platform
{
namespace
{
glm::mat4 MoveTo(float x, float y)
{
    glm::mat4 transform(1);
    transform[3] = {x, y, 0, 1};
    return transform;
}

// 2,000 name plates that all moved since the last frame. Argument: 1 = outlined.
void MoveLabels(benchmark::State& state)
{
    std::vector<TextLayout> labels(2000);
    TextStyle style = Theme::TextStyle("text");
    style.outlined = state.range(0) != 0;
    for (size_t i = 0; i < labels.size(); ++i)
        labels[i].Set("Lv. " + std::to_string(i) + " Odrin", style);
    Painter painter;
    float step = 0;
    for (auto _ : state)
    {
        painter.Begin({1280, 720});
        step += 0.37f;
        for (size_t i = 0; i < labels.size(); ++i)
        {
            painter.SetTransform(MoveTo(float(i % 40) * 30 + step, float(i) / 40 * 14 + step), 1);
            painter.Text(labels[i], {0, 0});
        }
        benchmark::DoNotOptimize(painter.Vertices().data());
        if (step > 40) step = 0;
    }
    state.counters["quads"] = double(painter.Vertices().size()) / 4;
}
BENCHMARK(MoveLabels)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// Texts that are designed to be slow. Arguments: index of the repeated piece; repetitions. Four times the length may
// take at most four times the time.
void LayOutHostileText(benchmark::State& state)
{
    constexpr std::string_view Pieces[] = {
        "<size=", "<b>", "a", "a ", "\u0628", "\u202E\u2066(", "\u0301", "<link=x>a</link>", "\u0628a", "<size=9>a"};
    std::string text;
    for (int i = 0; i < state.range(1); ++i)
        text += Pieces[state.range(0)];
    TextLayout layout;
    for (auto _ : state)
        layout.Set(text, {}, {.width = 300});
    state.SetLabel(std::string(Pieces[state.range(0)]));
}
BENCHMARK(LayOutHostileText)
    ->ArgsProduct({benchmark::CreateDenseRange(0, 9, 1), {5000, 20000}})
    ->Unit(benchmark::kMillisecond);

// Windows, buttons and text over the whole surface, drawn without a display.
void DrawScreen(benchmark::State& state)
{
    Surface::Open({});
    TextLayout label;
    label.Set("Accept", Theme::TextStyle("strong"));
    Painter painter;
    for (auto _ : state)
    {
        painter.Begin(Surface::Size());
        painter.Frame(Theme::Frame("window"), {{12, 20}, {1268, 700}});
        for (int i = 0; i < 60; ++i)
        {
            const glm::vec2 at(40 + i % 10 * 120, 60 + i / 10 * 90);
            painter.Frame(Theme::Frame("button"), {at, at + glm::vec2(110, 56)});
            painter.Text(label, at + glm::vec2(20, 40));
        }
        Surface::Begin();
        Surface::Draw(painter);
        Surface::End();
        benchmark::DoNotOptimize(Surface::Pixels().data());
    }
    Surface::Close();
}
BENCHMARK(DrawScreen)->Unit(benchmark::kMillisecond)->UseRealTime();

// Collects the visible ones of equal bodies with 30 bones, each in a pose of its own, for the graphics card.
void CollectSkinnedMeshes(benchmark::State& state)
{
    const Ref<Object> crowd = Object::Create("Wolves");
    const Ref<Camera> camera = crowd->Add<Camera>();
    LowPoly shape;
    shape.Ball({0, 0, 0}, glm::vec3(1), {});
    const auto ball = shape.Take("Wolf");
    const auto wolf = Asset<Mesh>::Make("Wolf", ball->Vertices(), ball->Indices(),
                                        std::vector<BoneInfluence>(ball->Vertices().size()));
    const auto fur = Asset<Material>::Make();
    for (int i = 0; i < state.range(0); ++i)
    {
        const Ref<Object> object = Object::Create("Wolf", crowd);
        object->SetPosition({i % 20 - 10, 0, 30 + i / 20});
        const Ref<SkinView> view = object->Add<SkinView>();
        view->Mesh = wolf;
        view->Material = fur;
        view->Pose = std::make_shared<SkinPose>(SkinPose{std::vector<BoneMatrix>(30)});
    }
    RenderQueue queue;
    for (auto _ : state)
    {
        queue.Collect(*camera, camera->ToClip({1280, 720}), false);
        benchmark::DoNotOptimize(queue.Instances().data());
    }
    state.counters["visible"] = double(queue.Instances().size());
    state.counters["draws"] = double(queue.Batches().size());
    DestroyNow(crowd);
}
BENCHMARK(CollectSkinnedMeshes)->Arg(300)->Arg(2000)->Unit(benchmark::kMicrosecond);

// Draws the backdrop of the login (0) or of the character selection (1), without characters. At most 40 ms without a
// graphics card.
void DrawBackdrop(benchmark::State& state)
{
    GameMain::RegisterGameComponents();
    Assets::Init();
    Surface::Open({});
    World::SmoothEdges = state.range(1);
    const Asset<Template> backdrop =
        Assets::LoadNow<Template>(state.range(0) ? "Backdrop/Characters.xml" : "Backdrop/Login.xml");
    if (!backdrop) return state.SkipWithError("there is no backdrop");
    const Ref<Object> screen = Object::Create("Screen");
    screen->Add<Backdrop>()->Show(backdrop);
    if (!Camera::Main()) // Characters.xml only has shots for the game's own camera; this is the first one
    {
        const Ref<Object> eye = Object::Create("Eye", screen);
        eye->SetPosition({0.176f, 2.04f, -5.1f});
        eye->SetAngles({8.5f, 356, 0});
        eye->Add<Camera>();
    }
    Frame::Run(0);
    Surface::Pixels(); // the first picture builds its shaders
    for (auto _ : state)
    {
        Frame::Run(0.02);
        benchmark::DoNotOptimize(Surface::Pixels().data());
    }
    DestroyNow(screen);
    World::SmoothEdges = false;
    Surface::Close();
}
BENCHMARK(DrawBackdrop)
    ->ArgsProduct({{0, 1}, {0, 1}})
    ->ArgNames({"characters", "smooth"})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
}
}
