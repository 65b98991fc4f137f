#include "WindowFixture.h"
#include "screens/items/PanelInventory.h"

using namespace GameMain;

namespace
{
void OpenStorage(benchmark::State& state) // the first time at most 50 ms, then 5
{
    const WindowFixture fixture;
    OpenMenuRepeatedly(state, fixture.canvas, EnumMainMenu::SafeBox, "OtherInventory");
}
BENCHMARK(OpenStorage)->Name("OpenStorageFirst")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenStorage)->Name("OpenStorageAgain")->Unit(benchmark::kMillisecond);

void RefreshBagPage(benchmark::State& state) // at most 0.3 ms
{
    const WindowFixture fixture;
    const Ref<PanelInventory> bag = OpenScreen<PanelInventory>(fixture.canvas);
    bag->Host()->SetActive(true);
    const Ref<UIInventory> view = bag->Host()->FindInChildren<UIInventory>();
    for (auto _ : state)
    {
        for (int32_t cell = 0; cell < UIInventory::PageSize; ++cell)
            view->GetGridSlot()->Clear(cell);
        view->RefreshBagSlotWindow();
    }
}
BENCHMARK(RefreshBagPage)->Unit(benchmark::kMicrosecond);

void UpdateIdleSlotLists(benchmark::State& state) // at most 50 µs
{
    const WindowFixture fixture;
    std::vector<Ref<UISlotList>> lists;
    for (int i = 0; i < 4; ++i) // of 36 cells each
    {
        const Ref<Object> bag =
            Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/Bag.xml"), fixture.canvas);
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
BENCHMARK(UpdateIdleSlotLists)->Unit(benchmark::kMicrosecond);

void FillTooltip(benchmark::State& state) // at most 0.1 ms
{
    const WindowFixture fixture;
    const Ref<Object> panel =
        Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/TooltipPanel.xml"), fixture.canvas);
    panel->SetActive(true);
    const Ref<UITooltip> tooltip = panel->FindInChildren<UITooltip>();
    constexpr int32_t Sword = 3010;
    const int32_t sockets[] = {28430, 28430, 28500}; // with ruveks
    const ItemAttributes bonuses = GamePlayer::Instance().GetItems()[0].Attr;
    for (auto _ : state)
    {
        tooltip->Clear();
        tooltip->AddItemData(Sword, sockets, bonuses);
        benchmark::DoNotOptimize(tooltip->GetText().size());
    }
}
BENCHMARK(FillTooltip)->Unit(benchmark::kMicrosecond);
}
