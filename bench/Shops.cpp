#include "Windows.h"
#include "model/GameShop.h"
#include "model/events/ShopEvents.h"
#include "screens/trade/PopupShop.h"

using namespace GameMain;

namespace
{
// Redraws 40 offers: at most 0.3 ms.
void ShopRedrawn(benchmark::State& state)
{
    const Windows windows;
    GameShop::Instance().Clear();
    for (int32_t place = 0; place < GameShop::TabSize; ++place)
        GameShop::Instance().SetItemData(0, place, {.Vnum = place % 2 ? 27001u : 12200u, .Price = 5, .Count = 7});
    const Ref<PopupMain> shell = OpenScreen<PopupMain>(windows.canvas);
    shell->DisplayMenu(*GameMenus::GetMainMenu(EnumMainMenu::Shop), EnumSubMenu::Default);
    while (!shell->Host()->InChildren<PopupShop>(true))
        Frame::Run(0.001);
    for (auto _ : state)
        ShopEvents::Instance().OnShopRefresh();
}
BENCHMARK(ShopRedrawn)->Unit(benchmark::kMicrosecond);

// At most 50 ms the first time, then 5 ms.
void ShopOpened(benchmark::State& state)
{
    const Windows windows;
    OpenMenu(state, windows.canvas, EnumMainMenu::Shop, "ShopInventory");
}
BENCHMARK(ShopOpened)->Unit(benchmark::kMillisecond);
}
