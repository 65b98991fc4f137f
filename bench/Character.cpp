#include "Windows.h"
#include "model/events/CharacterEvents.h"
#include "screens/character/PanelMyCharacterInfo.h"
#include "screens/character/PanelQuickBar.h"
#include "screens/character/PopupCharacterInfo.h"

using namespace GameMain;

namespace
{
// Both bars, with four skills in cooldown, and the quick items: at most 20 µs.
void QuickBarsInAFrame(benchmark::State& state)
{
    const Player player;
    constexpr uint8_t skills[] = {1, 2, 3, 4};
    for (int32_t i = 0; i < 32; ++i)
        GamePlayer::Instance().AddQuickSlot(i, i % 8 ? SLOT_TYPE_INVENTORY : SLOT_TYPE_SKILL,
                                            i % 8 ? uint8_t(i) : skills[i / 8]);
    for (const char* name : {"QuickBar", "QuickBarRide", "QuickItems"})
        Instantiate(Assets::LoadNow<Template>(fmt::format("UserInterface/GUI/Character/{}.xml", name)), player.canvas);
    Frame::Run(0.016);
    for (const uint8_t skill : skills)
    {
        GamePlayer::Instance().SetSkill(skill, skill);
        GamePlayer::Instance().RunCoolTime(skill);
    }
    for (auto _ : state)
        Frame::Run(0.016);
}
BENCHMARK(QuickBarsInAFrame)->Unit(benchmark::kMicrosecond);

void EmptyFrame(benchmark::State& state) // for comparison
{
    const Player player;
    for (auto _ : state)
        Frame::Run(0.016);
}
BENCHMARK(EmptyFrame)->Unit(benchmark::kMicrosecond);

void OwnStateWhileHeRuns(benchmark::State& state) // at most 10 µs
{
    const Player player;
    const Ref<PanelMyCharacterInfo> self = OpenScreen<PanelMyCharacterInfo>(player.canvas);
    GamePlayer::Instance().SetStatus(POINT_MAX_STAMINA, 800);
    int32_t stamina = 0;
    for (auto _ : state)
    {
        GamePlayer::Instance().SetStatus(POINT_STAMINA, ++stamina % 800);
        CharacterEvents::Instance().RefreshStamina();
        self->Update(0.016f);
    }
}
BENCHMARK(OwnStateWhileHeRuns)->Unit(benchmark::kMicrosecond);

void CharacterDrawnAnew(benchmark::State& state) // at most 0.1 ms
{
    const Player player;
    const Ref<PopupCharacterInfo> window = OpenScreen<PopupCharacterInfo>(player.canvas);
    for (auto _ : state)
        window->Refresh();
}
BENCHMARK(CharacterDrawnAnew)->Unit(benchmark::kMicrosecond);

void OpenCharacter(benchmark::State& state) // the first time at most 50 ms, then 5
{
    const Player player;
    OpenMenu(state, player.canvas, EnumMainMenu::Character, "Details");
}
BENCHMARK(OpenCharacter)->Name("OpenCharacterFirst")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenCharacter)->Name("OpenCharacterAgain")->Unit(benchmark::kMillisecond);
}
