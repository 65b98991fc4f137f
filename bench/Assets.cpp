#include "assets/Manifest.h"
#include "assets/Template.h"
#include "runtime/Frame.h"
#include "text/Crypto.h"
#include <benchmark/benchmark.h>

namespace Platform
{
namespace
{
struct Texts final : AssetSource
{
    std::map<std::string, std::string> all;
    void Add(const std::string& address, std::string_view kind, std::string text)
    {
        all[std::string(Manifest::FileName)] +=
            ManifestLine({address, kind, address, text.size(), Hex(Sha256(BytesOf(text))), "default", {}});
        all[address] = std::move(text);
    }
    std::optional<std::string> Read(const std::string& file) override
    {
        return all.contains(file) ? std::optional(all[file]) : std::nullopt;
    }
};

// Looks up icons by names from the server, among 100,000 known ones.
void LookUp(benchmark::State& state)
{
    auto files = std::make_unique<Texts>();
    for (int i = 0; i < 100'000; ++i)
        files->Add(fmt::format("icon/item/{}.tga", i), "image", "");
    Assets::Init(std::move(files));
    std::vector<std::string> asked;
    for (int i = 0; i < 1024; ++i)
        asked.push_back(fmt::format("icon/item/{}.tga", i * 7919 % 110'000));
    size_t i = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(Assets::Exists(asked[i++ % asked.size()]));
}
BENCHMARK(LookUp);

struct Tile : Component
{
    static void Fields(auto& self, auto&& field)
    {
        field("text", self.text);
        field("size", self.size);
        field("next", self.next);
        field("Clicked", self.Clicked);
    }
    std::string text;
    glm::vec2 size{0};
    Ref<Tile> next;
    Signal<void()> Clicked;
};

// A window of 200 objects with two components each.
void CopyWindow(benchmark::State& state)
{
    RegisterComponent<Tile>("Tile");
    std::string text = "<object name='Window'>";
    for (int i = 0; i < 200; ++i)
        text += fmt::format("<object name='{}'><Tile text='Tile' size='64,64' next='{}'/><Tile/></object>", i,
                            (i + 1) % 200);
    auto files = std::make_unique<Texts>();
    files->Add("Window.xml", "template", text + "</object>");
    Assets::Init(std::move(files));
    const auto window = Assets::LoadNow<Template>("Window.xml");
    for (auto _ : state)
    {
        DestroyNow(Instantiate(window));
        state.PauseTiming();
        Frame::Run(0);
        state.ResumeTiming();
    }
}
BENCHMARK(CopyWindow)->Unit(benchmark::kMicrosecond);
}
}
