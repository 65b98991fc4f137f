#include "Windows.h"
#include "screens/items/PanelInventory.h"

using namespace GameMain;

namespace
{
void OpenStorage(benchmark::State& state) // the first time at most 50 ms, then 5
{
    const Windows windows;
    OpenMenu(state, windows.canvas, EnumMainMenu::SafeBox, "OtherInventory");
}
BENCHMARK(OpenStorage)->Name("OpenStorageFirst")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenStorage)->Name("OpenStorageAgain")->Unit(benchmark::kMillisecond);

void DrawPageOfBagAnew(benchmark::State& state) // at most 0.3 ms
{
    const Windows windows;
    const Ref<PanelInventory> bag = OpenScreen<PanelInventory>(windows.canvas);
    bag->Host()->SetActive(true);
    const Ref<UIInventory> view = bag->Host()->InChildren<UIInventory>();
    for (auto _ : state)
    {
        for (int32_t cell = 0; cell < UIInventory::PageSize; ++cell)
            view->GetGridSlot()->Clear(cell);
        view->RefreshBagSlotWindow();
    }
}
BENCHMARK(DrawPageOfBagAnew)->Unit(benchmark::kMicrosecond);

void SlotListsAtRest(benchmark::State& state) // at most 50 µs
{
    const Windows windows;
    std::vector<Ref<UISlotList>> lists;
    for (int i = 0; i < 4; ++i) // 4 x 36 cells
    {
        const Ref<Object> bag =
            Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/Bag.xml"), windows.canvas);
        lists.push_back(bag->Find("Slots")->Get<UISlotList>());
    }
    Frame::Run(0.01);
    for (auto _ : state)
        for (const Ref<UISlotList>& list : lists)
        {
            list->OnUpdate(0.01f);
            for (const Ref<UISlot>& slot : list->GetSlots())
                slot->OnUpdate(0.01f);
        }
}
BENCHMARK(SlotListsAtRest)->Unit(benchmark::kMicrosecond);

void TextOfFullTooltip(benchmark::State& state) // at most 0.1 ms
{
    const Windows windows;
    const Ref<Object> panel =
        Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/TooltipPanel.xml"), windows.canvas);
    panel->SetActive(true);
    const Ref<UITooltip> tooltip = panel->InChildren<UITooltip>();
    const int32_t sockets[] = {28430, 28430, 28500};
    const ItemAttributes bonuses = GamePlayer::Instance().GetItems()[0].Attr;
    for (auto _ : state)
    {
        tooltip->Clear();
        tooltip->AddItemData(3010, sockets, bonuses);
        benchmark::DoNotOptimize(tooltip->GetText().size());
    }
}
BENCHMARK(TextOfFullTooltip)->Unit(benchmark::kMicrosecond);
}
