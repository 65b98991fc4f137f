#include "WindowFixture.h"
#include "model/events/CharacterEvents.h"
#include "screens/character/PanelMyCharacterInfo.h"
#include "screens/character/PanelQuickBar.h"
#include "screens/character/PopupCharacterInfo.h"

using namespace GameMain;

namespace
{
// A frame with both quick bars, with four skills in cooldown, and the quick items: at most 20 µs more than EmptyFrame.
void FrameWithQuickBars(benchmark::State& state)
{
    const SessionFixture fixture;
    constexpr uint8_t skills[] = {1, 2, 3, 4};
    constexpr int32_t SlotsPerPage = 8; // the first has a skill, the others items
    for (int32_t slot = 0; slot < 32; ++slot)
    {
        const bool isSkill = slot % SlotsPerPage == 0;
        GamePlayer::Instance().AddQuickSlot(slot, isSkill ? SLOT_TYPE_SKILL : SLOT_TYPE_INVENTORY,
                                            isSkill ? skills[slot / SlotsPerPage] : uint8_t(slot));
    }
    for (const char* name : {"QuickBar", "QuickBarRide", "QuickItems"})
        Instantiate(Assets::LoadNow<Template>(fmt::format("UserInterface/GUI/Character/{}.xml", name)), fixture.canvas);
    Frame::Run(0.016);
    for (const uint8_t skill : skills)
    {
        GamePlayer::Instance().SetSkill(skill, skill);
        GamePlayer::Instance().RunCoolTime(skill);
    }
    for (auto _ : state)
        Frame::Run(0.016);
}
BENCHMARK(FrameWithQuickBars)->Unit(benchmark::kMicrosecond);

void EmptyFrame(benchmark::State& state) // for comparison
{
    const SessionFixture fixture;
    for (auto _ : state)
        Frame::Run(0.016);
}
BENCHMARK(EmptyFrame)->Unit(benchmark::kMicrosecond);

void UpdateStaminaBar(benchmark::State& state) // while the character runs: at most 10 µs
{
    const SessionFixture fixture;
    const Ref<PanelMyCharacterInfo> panel = OpenScreen<PanelMyCharacterInfo>(fixture.canvas);
    GamePlayer::Instance().SetStatus(POINT_MAX_STAMINA, 800);
    int32_t stamina = 0;
    for (auto _ : state)
    {
        GamePlayer::Instance().SetStatus(POINT_STAMINA, ++stamina % 800);
        CharacterEvents::Instance().RefreshStamina();
        panel->Update(0.016f);
    }
}
BENCHMARK(UpdateStaminaBar)->Unit(benchmark::kMicrosecond);

void RefreshCharacterWindow(benchmark::State& state) // at most 0.1 ms
{
    const SessionFixture fixture;
    const Ref<PopupCharacterInfo> window = OpenScreen<PopupCharacterInfo>(fixture.canvas);
    for (auto _ : state)
        window->Refresh();
}
BENCHMARK(RefreshCharacterWindow)->Unit(benchmark::kMicrosecond);

void OpenCharacterWindow(benchmark::State& state) // the first time at most 50 ms, then 5
{
    const SessionFixture fixture;
    OpenMenuRepeatedly(state, fixture.canvas, EnumMainMenu::Character, "Details");
}
BENCHMARK(OpenCharacterWindow)->Name("OpenCharacterWindowFirst")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenCharacterWindow)->Name("OpenCharacterWindowAgain")->Unit(benchmark::kMillisecond);
}
