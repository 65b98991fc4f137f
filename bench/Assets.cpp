#include "assets/Manifest.h"
#include "assets/Template.h"
#include "runtime/Frame.h"
#include "text/Crypto.h"
#include <benchmark/benchmark.h>

namespace Platform
{
namespace
{
struct FilesInMemory final : AssetSource
{
    std::map<std::string, std::string> files; // content by name
    void Add(const std::string& address, std::string_view kind, std::string text)
    {
        files[std::string(Manifest::FileName)] +=
            ManifestLine({address, kind, address, text.size(), Hex(Sha256(BytesOf(text))), "default", {}});
        files[address] = std::move(text);
    }
    std::optional<std::string> Read(const std::string& file) override
    {
        return files.contains(file) ? std::optional(files[file]) : std::nullopt;
    }
};

// Looks up icons by their addresses, among 100,000 known ones. Some are missing.
void FindAssets(benchmark::State& state)
{
    auto files = std::make_unique<FilesInMemory>();
    for (int i = 0; i < 100'000; ++i)
        files->Add(fmt::format("icon/item/{}.tga", i), "image", "");
    Assets::Init(std::move(files));
    std::vector<std::string> addresses;
    for (int i = 0; i < 1024; ++i)
        addresses.push_back(fmt::format("icon/item/{}.tga", i * 7919 % 110'000));
    size_t i = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(Assets::Exists(addresses[i++ % addresses.size()]));
}
BENCHMARK(FindAssets);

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

// Creates a window of 200 objects with two components each, and destroys it.
void InstantiateWindow(benchmark::State& state)
{
    RegisterComponent<Tile>("Tile");
    std::string text = "<object name='Window'>";
    for (int i = 0; i < 200; ++i)
        text += fmt::format("<object name='{}'><Tile text='Tile' size='64,64' next='{}'/><Tile/></object>", i,
                            (i + 1) % 200);
    auto files = std::make_unique<FilesInMemory>();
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
BENCHMARK(InstantiateWindow)->Unit(benchmark::kMicrosecond);
}
}
