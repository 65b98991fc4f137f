#include "model/GamePlayer.h"
#include "screens/crafts/PopupCollection.h"
#include <benchmark/benchmark.h>

using namespace GameMain;

namespace
{
void SortBookOfCollections(benchmark::State& state) // 300 of 10 items, a full bag: at most 3 ms
{
    if (!GamePlayer::Instantiated()) GamePlayer::Create(*new GamePlayer);
    for (int32_t cell = 0; cell < ItemSlot_Count; ++cell) GamePlayer::Instance().GetItemData(ItemPos(cell))->Vnum = 12200;
    std::deque<CollectionItemData> items(3000);
    std::vector<CollectionRow> rows;
    for (size_t i = 0; i < items.size(); ++i) items[i].ItemId = int32_t(90000 + i);
    for (size_t i = 0; i < items.size(); i += 10)
    {
        rows.push_back(std::make_shared<ListViewCollectionItemDescription>());
        std::vector<const CollectionItemData*> needed;
        for (size_t k = 0; k < 10; ++k) needed.push_back(&items[i + k]);
        rows.back()->SetRequiredItems(std::move(needed));
    }
    for (auto _ : state) SortCollections(rows);
}
BENCHMARK(SortBookOfCollections)->Unit(benchmark::kMillisecond);
}
