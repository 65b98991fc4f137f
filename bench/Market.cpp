#include "WindowFixture.h"
#include "screens/market/MarketFilter.h"
#include "tables/TableText.h"

using namespace GameMain;

namespace
{
// A table of 20,000 items with their names, as in a large game.
struct MarketFixture : WindowFixture
{
    MarketFixture()
    {
        static const bool isRegistered = [] {
            RegisterToolkit();
            RegisterMarketScreens();
            return true;
        }();
        benchmark::DoNotOptimize(isRegistered);
        std::string items = "Id\n", names = "name,en\n";
        for (int i = 10; i < 20'010; ++i)
        {
            items += fmt::format("{}\n", i);
            names += fmt::format("{},Amber Blade of the {}th Watch\n", i, i);
        }
        static const CompiledTables tables = CompileTables({{"ItemData", items}, {"LocaleItem", names}});
        TableDatabase::Load(tables.database);
        TableDatabase::SetLocaleLoader([](std::string_view, std::string_view code) -> std::optional<std::string> {
            const auto found = tables.languages.find(std::string(code));
            return found == tables.languages.end() ? std::nullopt : std::optional(found->second);
        });
        TableDatabase::SetLocale("en");
    }
};

void OpenMarket(benchmark::State& state) // at most 100 ms
{
    const MarketFixture fixture;
    OpenMenuRepeatedly(state, fixture.canvas, EnumMainMenu::OfflineShopRemote, "ImageBackground",
                       EnumSubMenu::OfflineShopSearch);
}
BENCHMARK(OpenMarket)->Name("OpenMarketFirst")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenMarket)->Name("OpenMarketAgain")->Unit(benchmark::kMillisecond);

void TypeNameInMarket(benchmark::State& state) // at most 5 ms per letter
{
    const MarketFixture fixture;
    const Ref<PopupMain> window = OpenScreen<PopupMain>(fixture.canvas);
    window->DisplayMenu(*GameMenus::GetMainMenu(EnumMainMenu::OfflineShopRemote), EnumSubMenu::OfflineShopSearch);
    while (!window->Host()->FindInChildren<MarketFilter>(true))
        Frame::Run(0.001);
    const Ref<MarketFilter> filter = window->Host()->FindInChildren<MarketFilter>(true);
    filter->ShowExtendedSearch(true);
    InputField& nameField = *filter->Host()->Find("SearchExtend/Name")->Get<InputField>();
    const char* typed[] = {"1", "19", "199", "1999", "199x"};
    size_t i = 0;
    for (auto _ : state)
    {
        nameField.Set(typed[i++ % std::size(typed)]);
        Frame::Run(0.001);
    }
}
BENCHMARK(TypeNameInMarket)->Unit(benchmark::kMillisecond);
}
