#include "WindowFixture.h"
#include "entities/CharacterManager.h"
#include "model/events/MapEvents.h"
#include "net/packets/GCWorld.h"
#include "screens/crafts/PanelAtlas.h"
#include "screens/crafts/PanelPetSetting.h"
#include "screens/crafts/PopupCollection.h"
#include "screens/crafts/PopupCostumeTransfer.h"
#include "screens/crafts/PopupCube.h"
#include "screens/crafts/PopupRewardView.h"

using namespace GameMain;

namespace
{
// 300 collections of 10 items, and a full bag: at most 3 ms.
void SortCollectionList(benchmark::State& state)
{
    GamePlayer player;
    GamePlayer::Create(player);
    for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
        player.GetItemData(ItemPos(cell))->Vnum = ContentIds::IronCap;
    std::deque<CollectionItemData> items(3000);
    std::vector<CollectionRow> rows;
    for (size_t i = 0; i < items.size(); ++i)
        items[i].ItemId = int32_t(90000 + i);
    constexpr size_t ItemsPerCollection = 10;
    for (size_t i = 0; i < items.size(); i += ItemsPerCollection)
    {
        rows.push_back(std::make_shared<ListViewCollectionItemDescription>());
        std::vector<const CollectionItemData*> needed;
        for (size_t k = 0; k < ItemsPerCollection; ++k)
            needed.push_back(&items[i + k]);
        rows.back()->RequiredItems = std::move(needed);
    }
    for (auto _ : state)
        SortCollections(rows);
}
BENCHMARK(SortCollectionList)->Unit(benchmark::kMillisecond);

// ---- opening windows: at most 50 ms the first time, then 5

void OpenCollections(benchmark::State& state)
{
    const SessionFixture fixture;
    OpenMenuRepeatedly(state, fixture.canvas, EnumMainMenu::Collection, "TextPage");
}
BENCHMARK(OpenCollections)->Name("OpenCollectionsFirst")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenCollections)->Name("OpenCollectionsAgain")->Unit(benchmark::kMillisecond);

// Each Fill() shows a window with typical content.
void Fill(PopupCube& cube) // 14 recipes of an NPC
{
    std::string products, materials;
    for (int i = 0; i < 14; ++i)
    {
        products += fmt::format("{}{},5", i ? "/" : "", i % 2 ? ContentIds::BrassPlate : ContentIds::StrongRedPotion);
        // "item,count" with & for several and | for alternatives, then the price.
        materials += fmt::format("{}27001,5&90021,3&90023,1|90024,1/500", i ? "@" : "");
    }
    cube.SetNpcId(ContentIds::CraftingSmith);
    cube.Host()->SetActive(true);
    cube.OnCubeResult(ContentIds::CraftingSmith, products);
    cube.OnCubeMaterialInfo(0, 7, materials); // from the first recipe on; the window ignores the count
}
void Fill(PopupRewardView& view)
{
    view.SetItems(std::vector<GameItemData>(12, {.Vnum = ContentIds::BrassPlate, .Count = 3, .Attr = {}}));
}
void Fill(PanelAtlas& atlas)
{
    CharacterManager::Instance().ClearNPCPositions();
    for (int32_t i = 0; i < 40; ++i)
    {
        // 1 = TYPE_NPC
        MapEvents::Instance().OnAtlasMarkRegister(uint8_t(1), ContentIds::ShopSmith, float(20 * i), 300.0f);
        CharacterManager::Instance().AddNPCPosition({1, ContentIds::ShopSmith, 20 * i, 300});
    }
    MapEvents::Instance().OnNPCListReceived();
    atlas.Host()->SetActive(true);
    atlas.Host()->Find("Canvas")->SetActive(true); // hidden by the window itself, as there is no map
}
void Fill(const Component& otherWindow) { otherWindow.Host()->SetActive(true); }

template<class T> void Open(benchmark::State& state)
{
    const SessionFixture fixture;
    for (auto _ : state)
    {
        const Ref<T> window = OpenScreen<T>(fixture.canvas);
        Fill(*window);
        Frame::Run(0.016);
        state.PauseTiming();
        DestroyNow(window->Host());
        Frame::Run(0);
        state.ResumeTiming();
    }
}
#define BENCHMARK_OPENING(Screen)                                                                                      \
    BENCHMARK(Open<Screen>)->Name("Open" #Screen "First")->Iterations(1)->Unit(benchmark::kMillisecond);               \
    BENCHMARK(Open<Screen>)->Name("Open" #Screen "Again")->Unit(benchmark::kMillisecond)
BENCHMARK_OPENING(PopupCube);
BENCHMARK_OPENING(PopupRewardView);
BENCHMARK_OPENING(PopupCostumeTransfer);
BENCHMARK_OPENING(PanelPetSetting);
BENCHMARK_OPENING(PanelAtlas);

void FrameWithAtlas(benchmark::State& state) // open, with 40 NPCs: at most 20 µs more than an empty frame
{
    const SessionFixture fixture;
    const Ref<PanelAtlas> atlas = OpenScreen<PanelAtlas>(fixture.canvas);
    Fill(*atlas);
    for (auto _ : state)
        Frame::Run(0.016);
}
BENCHMARK(FrameWithAtlas)->Unit(benchmark::kMicrosecond);

void FrameWithCube(benchmark::State& state) // open, with 14 recipes: at most 20 µs more than an empty frame
{
    const SessionFixture fixture;
    Fill(*OpenScreen<PopupCube>(fixture.canvas));
    for (auto _ : state)
        Frame::Run(0.016);
}
BENCHMARK(FrameWithCube)->Unit(benchmark::kMicrosecond);
}
