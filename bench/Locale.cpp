#include "WindowFixture.h"
#include "drawing/ScreenPass.h"
#include "locale/TR.h"

using namespace GameMain;

static void LookUpMissingText(benchmark::State& state)
{
    const WindowFixture fixture;
    std::vector<std::string> keys; // none of them has a text, so the result is the key itself
    for (int i = 0; i < 2000; ++i)
        keys.push_back(fmt::format("CANNOT_DO_WITHOUT_{}", i));
    size_t next = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(TR::LocalizeGame(keys[++next % keys.size()]));
}
BENCHMARK(LookUpMissingText);

// Changes the language and paints the character's window with the new texts: at most 20 ms.
static void ChangeLanguage(benchmark::State& state)
{
    SessionFixture fixture;
    const Ref<PopupMain> window = OpenScreen<PopupMain>(fixture.canvas);
    window->DisplayMenu(*GameMenus::GetMainMenu(EnumMainMenu::Character), EnumSubMenu::Default);
    while (!window->Host()->FindDeep("Details"))
        Frame::Run(0.001);
    Painter painter;
    int32_t language = 0;
    for (auto _ : state)
    {
        LocalizationManager::Instance().SetCurrent(EnumGameLanguage(language++ % int32_t(EnumGameLanguage::MAX)));
        Frame::Run(0);
        painter.Begin(Canvas::Screen());
        PaintScreens(painter);
    }
    LocalizationManager::Instance().SetCurrent(EnumGameLanguage::English);
}
BENCHMARK(ChangeLanguage)->Unit(benchmark::kMillisecond);
