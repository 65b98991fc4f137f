#include "assets/Assets.h"
#include "assets/Template.h"
#include "drawing/Camera.h"
#include "drawing/Surface.h"
#include "land/LandView.h"
#include "ui/Widgets.h"
#include <benchmark/benchmark.h>

namespace Platform
{
namespace
{
constexpr glm::vec3 Views[] = {{482, 590, -17}, {484, 545, -26}, {450, 500, -42}, {690, 490, -87},
                               {170, 440, -8},  {764, 742, -20}, {530, 700, -10}, {900, 540, 60}};

// One frame's choice of what is seen, from places on the roads of Ravenmoor. Triangles and draws are those of the dearest view.
void ChooseLand(benchmark::State& state)
{
    static const bool isReady = [] {
        RegisterWidgets();
        return Assets::Init() && Surface::Open({.width = 1280, .height = 720});
    }();
    const Asset<DrawnLand> land = isReady ? Assets::LoadNow<DrawnLand>("map_a1/map_a1.land") : nullptr;
    if (!land) return state.SkipWithError("there is no land");
    const Ref<Object> host = Object::Create("Land"), eye = Object::Create("Eye");
    const Ref<Camera> camera = eye->Add<Camera>();
    camera->Near = 0.4f, camera->Far = 3000;
    const Ref<LandView> view = host->Add<LandView>();
    view->Show(land);
    size_t place = 0;
    for (auto _ : state)
    {
        const glm::vec3 at = Views[place++ % std::size(Views)];
        eye->SetPosition(ToScene({at.x, at.y}, land->land.Height({at.x, at.y}) + 5));
        eye->SetRotation(glm::quat(glm::vec3(0, glm::radians(180 + at.z), 0)) * glm::quat(glm::vec3(glm::radians(6.0f), 0, 0)));
        view->LateUpdate(0);
    }
    size_t most = 0, draws = 0;
    for (const glm::vec3 at : Views)
    {
        eye->SetPosition(ToScene({at.x, at.y}, land->land.Height({at.x, at.y}) + 5));
        eye->SetRotation(glm::quat(glm::vec3(0, glm::radians(180 + at.z), 0)) * glm::quat(glm::vec3(glm::radians(6.0f), 0, 0)));
        view->LateUpdate(0);
        WorldList list;
        list.Collect(*camera, camera->ToClip(Surface::Size()), false);
        size_t triangles = 0;
        for (const WorldList::Batch& batch : list.Batches()) triangles += batch.mesh->Indices().size() / 3 * batch.count;
        most = std::max(most, triangles), draws = std::max(draws, list.Batches().size());
    }
    state.counters["triangles"] = double(most), state.counters["draws"] = double(draws);
    DestroyNow(host), DestroyNow(eye);
}
BENCHMARK(ChooseLand)->Unit(benchmark::kMicrosecond);
}
}
