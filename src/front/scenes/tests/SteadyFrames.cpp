#if !__has_feature(thread_sanitizer) // its own operator new replaces the counting one
#include "PlayedScene.h"
#include "controls/TouchInputController.h"
#include "controls/WorldTouch.h"
#include "drawing/ScreenPass.h"
#include "model/GameAutoPotion.h"
#include "model/GamePlayer.h"
#include "scenes/SceneMainUI.h"
#include "screens/hud/tests/TargetTest.h"
#include "ui/controls/StatusBoards.h"
#include "ui/slots/UISlotList.h"
#include "webapi/RemoteConfig.h"
#include <cstdlib>
#include <new>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
thread_local size_t allocations = 0;
}

void* operator new(size_t size)
{
    ++allocations;
    if (void* const memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept
{
    ++allocations;
    return std::malloc(size);
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

TEST_F(IntroTest, SteadyLoginFrameAllocatesNothing)
{
    OpenLogin();
    Painter painter;
    const auto runAndDraw = [&](int frames) {
        for (; frames; --frames)
        {
            Frames(1, 0.016);
            painter.Begin({1280, 720});
            PaintScreens(painter);
        }
    };
    runAndDraw(300); // until all animations have ended
    const size_t before = allocations;
    ASSERT_GT(before, 0u);
    runAndDraw(100);
    EXPECT_EQ(allocations - before, 0u);
}

TEST_F(ItemScreenTest, IdleSlotsAllocateNothing)
{
    std::vector<Ref<UISlotList>> lists;
    for (int i = 0; i < 4; ++i)
        lists.push_back(Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/Bag.xml"), canvas)
                            ->Find("Slots")
                            ->Get<UISlotList>());
    Frames(3, 0.016);
    const size_t before = allocations;
    for (const Ref<UISlotList>& list : lists)
    {
        list->OnUpdate(0.016f);
        for (const Ref<UISlot>& slot : list->GetSlots())
            slot->OnUpdate(0.016f);
    }
    EXPECT_EQ(allocations - before, 0u);
}

// Shows a player as the target, the name of a land, and all affects.
TEST_F(TargetTest, TargetAndAffectsAllocateNothing)
{
    FakeEntity odrin(4000, "Odrin");
    API::RemoteConfig config;
    API::RemoteConfig::Create(config);
    world.Add(odrin);
    odrin.AnswerIsPC = true;
    TargetEvents::Instance().SetPCTargetBoard(odrin.VID, odrin.Name);
    PopupEvents::Instance().OnEventShowMapName(std::string("map_a1"), 0.0f, 0.0f);
    for (const AffectRow& row : AffectRows())
        CharacterEvents::Instance().SetAffect(EnumAffect(row.Key));
    Frames(3, 0.016);
    const Ref<Announcement> land = canvas->FindInChildren<Announcement>();
    const size_t before = allocations;
    for (int i = 0; i < 100; ++i)
    {
        windows->Get<PanelTargetGUI>().LateUpdate(0.016f);
        windows->Get<PanelToast>().LateUpdate(0.016f);
        windows->Get<UIAffectShower>().OnUpdate(0.016f);
        land->Update(0.016f);
    }
    EXPECT_EQ(allocations - before, 0u);
}

// The bag is full of useless items and all automatic potions are on, so that each check searches the whole bag.
TEST_F(IntroTest, HudUpdatesAllocateNothing)
{
    WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Additive));
    const Ref<Object> main = Scene::Find("MainUI");
    GamePlayer& player = GamePlayer::Instance();
    for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
        player.SetItemData(ItemPos(cell), {.Vnum = 11, .Count = 1});
    for (const EnumPointTypes point : {POINT_HP, POINT_SP})
        player.SetStatus(point, 1);
    for (const EnumPointTypes point : {POINT_MAX_HP, POINT_MAX_SP})
        player.SetStatus(point, 100);
    GameAutoPotionSetting& setting = GameAutoPotion::Setting;
    setting.IsAutoPotionEnable = setting.IsAutoPotionHP = setting.IsAutoPotionMP = setting.IsAutoPotionWaterEnable =
        setting.IsAutoPotionDewEnable = true;
    setting.IsAutoPotionWaterHPEnable = setting.IsAutoPotionWaterMPEnable = setting.IsAutoPotionWaterHPEnable50804 =
        setting.IsAutoPotionWaterMPEnable50803 = true;
    Frames(3, 0.016);

    AutoPotions potions;
    double now = 0;
    const auto updateHud = [&](int count) {
        for (; count; --count)
        {
            potions.Drink(now += 0.016);
            main->Get<SceneMainUI>()->Update(0.016f);
            main->Find("CanvasTouch/Controls")->Get<TouchInputController>()->Update(0.016f);
            main->Find("CanvasTouch/Controls")->Get<PlayerKeys>()->Update(0.016f);
            main->Find("CanvasTouch/Controls/Joystick")->Get<UIJoyStick>()->Update(0.016f);
            main->Find("Canvas/ExperienceBar")->Get<UICharacterXPBar>()->Update(0.016f);
        }
    };
    updateHud(10);
    const size_t before = allocations;
    updateHud(200);
    EXPECT_EQ(allocations - before, 0u);
    setting = {};
}

// The player stands in the village. News about other players may allocate in some frames; allocations of the test
// server don't count.
TEST_F(PlayedScene, QuietFrameInVillageAllocatesNothing)
{
    EnterWorld();
    // The test server runs in this phase: the allocations between the two callbacks are undone.
    size_t beforeServer = 0;
    Frame::OnPhase(Phase::Initialization, -1, Life, [&] { beforeServer = allocations; });
    Frame::OnPhase(Phase::Initialization, 1, Life, [&] { allocations = beforeServer; });
    Painter painter;
    const auto countQuietFrames = [&](int frames) {
        int quiet = 0;
        for (; frames; --frames)
        {
            const size_t before = allocations;
            Frames(1, 0.016);
            painter.Begin({1280, 720});
            PaintScreens(painter);
            if (allocations == before) ++quiet;
        }
        return quiet;
    };
    countQuietFrames(600); // until caches are filled
    EXPECT_GT(countQuietFrames(200), 100);
}
#endif
