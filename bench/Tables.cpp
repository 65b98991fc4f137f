#include "data/Tables.h"
#include "data/ItemData.h"
#include "data/ItemTables.h"
#include "data/TextTables.h"
#include "tables/TableText.h"
#include <benchmark/benchmark.h>
#include <fmt/format.h>

using namespace GameMain::MetaData;
using Platform::TableDatabase;

namespace
{
// Tables of a large game: 30,000 items with 100,000 rows that belong to them, and 60,000 texts.
const Platform::CompiledTables& GetLargeTables()
{
    static const Platform::CompiledTables tables = [] {
        RegisterTables();
        std::string items = "name,Id,Type,Size,BuyItemPrice,ModelReference\n", limits = "ItemId,Type,Value\n",
                    values = "ItemId,Value1,Value4\n", texts = "name,en,de\n";
        for (int i = 0; i < 30000; ++i)
        {
            items += fmt::format("Item {0},{0},ITEM_TYPE_WEAPON,2,{0},item/weapon/{0}.glb\n", i * 7);
            const int limitCount = i < 10000 ? 3 : 2;
            for (int limit = 0; limit < limitCount; ++limit)
                limits += fmt::format("{},LIMIT_LEVEL,{}\n", i * 7, limit);
            values += fmt::format("{},1,{}\n", i * 7, i);
            texts += fmt::format(
                "{0},The name of item {0},Der Name des Gegenstands {0}\n{0}_DESC,What item {0} is good for,\n", i * 7);
        }
        return Platform::CompileTables(
            {{"ItemData", items}, {"ItemLimit", limits}, {"ItemValue", values}, {"LocaleItem", texts}});
    }();
    return tables;
}

void LoadTables()
{
    TableDatabase::SetLocaleLoader(
        [](std::string_view, std::string_view code) { return GetLargeTables().languages.find(code)->second; });
    if (TableDatabase::CurrentLocale().empty()) TableDatabase::SetLocale("en");
    if (ItemData::CountEntities() == 0) TableDatabase::Load(GetLargeTables().database);
}

// Visits all items in a mixed order, so that the next one isn't in the processor's cache yet.
int GetNextItem(int& last) { return last = (last * 7921 + 13) % 30000; }
}

static void LoadGameDatabase(benchmark::State& state) // with the texts of one language
{
    LoadTables();
    for (auto _ : state)
        TableDatabase::Load(GetLargeTables().database);
}
BENCHMARK(LoadGameDatabase)->Unit(benchmark::kMillisecond);

static void SwitchLanguage(benchmark::State& state)
{
    LoadTables();
    for (auto _ : state)
        TableDatabase::SetLocale(TableDatabase::CurrentLocale() == "en" ? "de" : "en");
}
BENCHMARK(SwitchLanguage)->Unit(benchmark::kMillisecond);

static void FindItem(benchmark::State& state)
{
    LoadTables();
    int last = 1;
    for (auto _ : state)
        benchmark::DoNotOptimize(ItemData::GetEntityByKeyKey_Id(GetNextItem(last) * 7)->Size);
}
BENCHMARK(FindItem);

static void FindLimitsOfItem(benchmark::State& state)
{
    LoadTables();
    int last = 1;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            ItemLimit::FindEntitiesByIndexIndex_ItemId(Platform::IndexRange::Equal, GetNextItem(last) * 7)[0]->Value);
}
BENCHMARK(FindLimitsOfItem);

static void ReadColumnOfAllItems(benchmark::State& state)
{
    LoadTables();
    for (auto _ : state)
        for (const ItemData& item : ItemData::All())
            benchmark::DoNotOptimize(item.BuyItemPrice);
    state.SetItemsProcessed(state.iterations() * ItemData::CountEntities());
}
BENCHMARK(ReadColumnOfAllItems);

static void FindText(benchmark::State& state)
{
    LoadTables();
    std::vector<std::string> keys;
    for (int i = 0, last = 1; i < 4096; ++i)
        keys.push_back(fmt::to_string(GetNextItem(last) * 7));
    size_t next = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(LocaleItem::GetEntityByKeyNameKey(keys[++next % keys.size()])->LocalizedValue);
}
BENCHMARK(FindText);
