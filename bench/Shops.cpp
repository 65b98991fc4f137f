#include "WindowFixture.h"
#include "model/GameShop.h"
#include "model/events/ShopEvents.h"
#include "screens/trade/PopupShop.h"

using namespace GameMain;

namespace
{
// Redraws 40 offers: at most 0.3 ms.
void RefreshShop(benchmark::State& state)
{
    const WindowFixture fixture;
    GameShop::Instance().Clear();
    for (int32_t cell = 0; cell < GameShop::TabSize; ++cell)
        GameShop::Instance().SetItemData(
            0, cell, {.Vnum = cell % 2 ? ContentIds::RedPotion : ContentIds::IronCap, .Price = 5, .Count = 7});
    const Ref<PopupMain> window = OpenScreen<PopupMain>(fixture.canvas);
    window->DisplayMenu(*GameMenus::GetMainMenu(EnumMainMenu::Shop), EnumSubMenu::Default);
    while (!window->Host()->FindInChildren<PopupShop>(true))
        Frame::Run(0.001);
    for (auto _ : state)
        ShopEvents::Instance().OnShopRefresh();
}
BENCHMARK(RefreshShop)->Unit(benchmark::kMicrosecond);

// At most 50 ms the first time, then 5 ms.
void OpenShop(benchmark::State& state)
{
    const WindowFixture fixture;
    OpenMenuRepeatedly(state, fixture.canvas, EnumMainMenu::Shop, "ShopInventory");
}
BENCHMARK(OpenShop)->Unit(benchmark::kMillisecond);
}
