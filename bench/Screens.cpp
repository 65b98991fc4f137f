#include "drawing/ScreenPass.h"
#include "runtime/Frame.h"
#include "runtime/Scene.h"
#include "ui/Autocomplete.h"
#include "ui/Canvas.h"
#include "ui/Label.h"
#include "ui/StringList.h"
#include <benchmark/benchmark.h>
#include <fmt/format.h>

namespace Platform
{
namespace
{
struct ScreenFixture
{
    Ref<Object> canvas = Object::Create("Canvas")->Add<Canvas>()->Host();
    Painter painter;
    ~ScreenFixture()
    {
        DestroyNow(canvas);
        Frame::Run(0);
    }
    Ref<Object> AddObject(std::string_view rectangle)
    {
        const Ref<Object> object = Object::Create("Object", canvas);
        Rectangle::GetOrAdd(*object).Read(rectangle);
        return object;
    }
    void Paint()
    {
        painter.Begin(Canvas::Screen());
        PaintScreens(painter);
    }
};

std::vector<std::string> MakeNames(int count)
{
    std::vector<std::string> names;
    for (int i = 0; i < count; ++i)
        names.push_back(fmt::format("Amber Blade {}", i));
    return names;
}

// Moves 2,000 name plates with their characters. Argument 1 also paints them.
void MovePlates(benchmark::State& state)
{
    ScreenFixture screen;
    std::vector<Rectangle*> plates;
    for (int i = 0; i < 2000; ++i)
    {
        const Ref<Label> label = screen.AddObject("160x22")->Add<Label>();
        label->SetStyle("plate");
        label->SetText(fmt::format("Lv. {} Odrin", i));
        plates.push_back(&label->GetRectangle());
    }
    screen.Paint();
    float step = 0;
    for (auto _ : state)
    {
        step = step > 40 ? 0 : step + 0.37f;
        for (size_t i = 0; i < plates.size(); ++i)
            plates[i]->SetWorldPosition({100 + float(i % 40) * 28 + step, 30 + float(i) / 40 * 13 + step});
        if (state.range(0)) screen.Paint();
    }
}
BENCHMARK(MovePlates)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// Scrolls a list of 10,000 rows by one step, which brings a new row into view.
void ScrollList(benchmark::State& state)
{
    ScreenFixture screen;
    const Ref<StringList> list = screen.AddObject("400x600")->Add<StringList>();
    list->SetTexts(MakeNames(10000));
    constexpr float RowHeight = 56;
    float position = 0;
    for (auto _ : state)
    {
        position = position > 500000 ? 0 : position + RowHeight;
        list->Rows().SetPosition(position);
        screen.Paint();
    }
}
BENCHMARK(ScrollList)->Unit(benchmark::kMicrosecond);

void IndexNames(benchmark::State& state)
{
    ScreenFixture screen;
    const Ref<Autocomplete> box = screen.AddObject("400x56")->Add<Autocomplete>();
    const auto names = MakeNames(20000);
    for (auto _ : state)
        box->SetSource(names);
}
BENCHMARK(IndexNames)->Unit(benchmark::kMillisecond);

// A search without a result, which has to compare all 20,000 names.
void MatchNames(benchmark::State& state)
{
    ScreenFixture screen;
    const Ref<Autocomplete> box = screen.AddObject("400x56")->Add<Autocomplete>();
    box->Match = Matching::Contains;
    box->SetSource(MakeNames(20000));
    for (auto _ : state)
        benchmark::DoNotOptimize(box->Matches("blade x"));
}
BENCHMARK(MatchNames)->Unit(benchmark::kMillisecond);
}
}
