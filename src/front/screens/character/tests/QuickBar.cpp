#include "CharacterScreenTest.h"
#include "core/Timer.h"
#include "drawing/Surface.h"
#include "screens/character/PanelQuickBar.h"
#include "screens/character/PanelQuickBars.h"
#include "screens/character/PanelQuickSlotEdit.h"
#include "screens/character/QuickItemButton.h"
#include "screens/character/UIActionBar.h"
#include "testing/Fingers.h"
#include "ui/Components.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"
#include <glm/trigonometric.hpp>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct QuickBar : CharacterScreenTest
{
    void SetUp() override
    {
        CharacterScreenTest::SetUp();
        panel = OpenScreen<PanelQuickBar>(canvas);
        panel->Host()->SetActive(true);
        bar = panel->Host()->Find("Bar")->Get<RadialQuickbar>();
        Frames(1, 0);
    }
    Ref<QuickBarButton> GetButton(size_t set, size_t index) const
    {
        return bar->QuickbarParents[set].QuickbarButtons[index]->buttonTransform->Host()->Get<QuickBarButton>();
    }
    Ref<PanelQuickBar> panel;
    Ref<RadialQuickbar> bar;
};
}

TEST_F(QuickBar, ButtonsStandOnArc)
{
    constexpr float Radius = 148, Angles[] = {183, 151, 119, 87}; // units; degrees; they follow from QuickBar.xml
    for (size_t i = 0; i < 4; ++i)
    {
        const glm::vec2 position = bar->QuickbarParents[0].QuickbarButtons[i]->buttonTransform->Position();
        const float angle = glm::degrees(std::atan2(position.y, position.x));
        EXPECT_NEAR(glm::length(position), Radius, 0.01f);
        EXPECT_NEAR(std::fmod(angle + 360, 360), Angles[i], 0.01f);
        EXPECT_EQ(GetButton(2, i)->GetSlotIndex(), 8 + i);
    }
}

TEST_F(QuickBar, ButtonsUseOnlyUsableSlots)
{
    RegisterControls();
    const Ref<PanelQuickBars> bars = OpenScreen<PanelQuickBars>(canvas);
    for (const char* name : {"Normal", "Horse", "Mining", "Fishing"})
    {
        const Ref<Object> shown = bars->Host()->Find(name);
        shown->SetActive(true);
        const auto buttons = shown->AllInChildren<QuickBarButton>(true);
        EXPECT_GT(buttons.size(), 4u) << name;
        for (const Ref<QuickBarButton>& button : buttons)
            EXPECT_LT(button->GetSlotIndex(), UsableQuickSlotCount) << name;
    }
}

TEST_F(QuickBar, PagesTurnOneAtATime)
{
    const auto getAlpha = [this](size_t set) { return bar->QuickbarParents[set].canvasGroup->Alpha; };
    panel->CycleQuickBar();
    Frames(1, 0.125);
    panel->CycleQuickBar(); // does nothing during the transition
    EXPECT_EQ(bar->CurrentParentIndex, 1);
    EXPECT_FLOAT_EQ(getAlpha(0), 0.5f);
    EXPECT_FLOAT_EQ(getAlpha(1), 0.5f);
    EXPECT_NEAR(std::abs(bar->QuickbarParents[1].transform->Rotation()), 90, 0.01f);

    panel->Host()->SetActive(false); // the player mounts a horse during the transition
    panel->Host()->SetActive(true);
    EXPECT_EQ(getAlpha(0), 0);
    EXPECT_EQ(getAlpha(1), 1);
    for (const int32_t next : {2, 3, 0})
    {
        panel->CycleQuickBar();
        EXPECT_EQ(bar->CurrentParentIndex, next);
        Frames(2, 0.2);
    }
    panel->CycleQuickBar();
    Frames(1, 0.125);
    Surface::FocusChanged()(true); // the player returns from another program
    EXPECT_EQ(getAlpha(1), 1);
    bar->ChangeToQuickbarSet(7, true); // beyond the end: the last set
    EXPECT_EQ(bar->CurrentParentIndex, 3);
    bar->ClearQuickbar();
    panel->CycleQuickBar();
    EXPECT_EQ(bar->CurrentParentIndex, 0);
}

TEST_F(QuickBar, TapDuringTransitionHitsNewPage)
{
    const glm::vec2 slotPosition = CentreOf(GetButton(0, 1)->Host());
    std::vector<size_t> tappedSets;
    for (const size_t set : {0, 1, 2})
        GetButton(set, 1)->Host()->Get<Button>()->Clicked.Add(*panel,
                                                              [&tappedSets, set] { tappedSets.push_back(set); });
    const glm::vec2 cycleButtonPosition = CentreOf(panel->Host()->Find("ButtonCycle"));
    for (int i = 0; i < 2; ++i)
    {
        for (const auto kind : {InputEvent::FingerDown, InputEvent::FingerUp})
            Input::Post({.kind = kind, .position = cycleButtonPosition});
        Frames(3, 0.016);
        Finger finger;
        finger.Down(slotPosition);
        finger.Up();
    }
    EXPECT_EQ(tappedSets, (std::vector<size_t>{1, 2}));
}

TEST_F(QuickBar, ButtonShowsSlotContent)
{
    const Ref<QuickBarButton> button = GetButton(0, 0);
    Put(5, 27001, 1);
    Put(6, 27001, 2);
    const struct
    {
        QuickSlot slot;
        uint8_t grade, level;
        const char* text; // the item's count or the skill's level
        bool hasPicture;
    } rows[] = {{{SLOT_TYPE_SKILL, 1}, 0, 5, "5", true},
                {{SLOT_TYPE_SKILL, 1}, 1, 24, "M5", true}, // grade M begins at level 20
                {{SLOT_TYPE_SKILL, 1}, 3, 40, "P", true},
                {{SLOT_TYPE_SKILL, 1}, 0, 0, "", true},
                {{SLOT_TYPE_INVENTORY, 5}, 0, 5, "", true},
                {{SLOT_TYPE_INVENTORY, 6}, 0, 5, "2", true},
                {{SLOT_TYPE_EMOTION, EMOTION_SLAP}, 0, 5, "", true},
                {{SLOT_TYPE_INVENTORY, 7}, 0, 5, "", false}, // an empty cell
                {{}, 0, 5, "", false},
                {{SLOT_TYPE_SKILL, 90}, 0, 5, "", false}}; // a skill that the player doesn't have
    for (const auto& row : rows)
    {
        player.SetItemData(ItemPos(7), {});
        player.SetSkillLevel(1, row.grade, row.level);
        player.AddQuickSlot(0, row.slot.Type, row.slot.Position);
        EXPECT_EQ(Text(*button, "Amount"), row.text) << int(row.slot.Type) << " " << int(row.slot.Position);
        EXPECT_EQ(bool(Part(*button, "Icon")->Get<Image>()->Picture()), row.hasPicture);
        EXPECT_EQ(button->IsInteractable(), row.hasPicture);
    }
    player.QuickbarLock = false;
    QuickBarEvents::Instance().QuickbarLock();
    EXPECT_TRUE(Part(*button, "ImageEdit")->Active());
    player.AddQuickSlot(0, SLOT_TYPE_INVENTORY, 6);
    EXPECT_FALSE(Part(*button, "ImageEdit")->Active());
}

TEST_F(QuickBar, SkillCoolsDownAndFlashesOnce)
{
    const Ref<QuickBarButton> button = GetButton(0, 0);
    player.AddQuickSlot(0, SLOT_TYPE_SKILL, 1);
    SteppedClock clock;
    ElapsedTimer::Init();
    clock.Step(100);
    player.RunCoolTime(1);
    const float cooldown = player.GetSkillCoolTime(1); // seconds
    ASSERT_GT(cooldown, 1);
    const auto passTime = [&](float seconds) {
        clock.Step(seconds);
        Frames(1, 0.11);
    };
    passTime(1);
    EXPECT_EQ(Text(*button, "Cooling/Seconds"), fmt::format("{:.1f}", cooldown - 1));
    EXPECT_NEAR(Part(*button, "Cooling/Inner")->Get<Image>()->Fill(), (cooldown - 1) / cooldown, 0.01f);
    EXPECT_FALSE(button->IsInteractable());
    const Ref<Platform::Motion> flash = Part(*button, "Ready")->Get<Platform::Motion>();
    EXPECT_FALSE(flash->IsPlaying());
    passTime(cooldown);
    EXPECT_TRUE(flash->IsPlaying() && button->IsInteractable());
    EXPECT_FALSE(Part(*button, "Cooling")->Active());

    Frames(10, 0.1);
    player.RunCoolTime(1);
    player.AddQuickSlot(0, SLOT_TYPE_EMOTION, EMOTION_CLAP); // the slot holds something else now
    passTime(cooldown + 1);
    EXPECT_FALSE(flash->IsPlaying() || Part(*button, "Cooling")->Active());
}

TEST_F(QuickBar, TapUsesOrEditsSlot)
{
    RecordOn(QuickBarEvents::Instance().EventQuickbarEdit, "edit");
    Put(0, 27001, 9);
    player.AddQuickSlot(0, SLOT_TYPE_INVENTORY, 0);
    const uint8_t potionCount = connection->CurrentCharacter()->items.Items[0].Count;
    const auto tapAndCountUsedPotions = [&] {
        GetButton(0, 0)->HandleClick();
        WaitForReplies();
        return potionCount - connection->CurrentCharacter()->items.Items[0].Count;
    };
    hero.AnswerIsDead = true;
    EXPECT_EQ(tapAndCountUsedPotions(), 0);
    hero.AnswerIsDead = false;
    player.QuickbarLock = false;
    GetButton(0, 0)->HandleClick();
    EXPECT_EQ(TakeEvents(), "edit:0");
    player.QuickbarLock = true;
    EXPECT_EQ(tapAndCountUsedPotions(), 1);

    RecordOn(QuickBarEvents::Instance().EventCannotUseSkill, "refused");
    player.DeleteQuickSlot(0);
    GetButton(0, 0)->HandleClick();
    EXPECT_EQ(TakeEvents(), "refused:SELECT_EMPTY_SLOT");
}

TEST_F(QuickBar, FishingRodReplacesAttackWithFishing)
{
    RegisterControls();
    Record<PacketCGFishing>();
    const Ref<PanelQuickBars> bars = OpenScreen<PanelQuickBars>(canvas);
    hero.AnswerIsHoldingFishingRod = hero.AnswerCanFishing = true;
    hero.AnswerGetFishingRot = 90;
    bars->StartRefreshing();
    Frames(5, 0.3);
    Tap(Part(*bars, "Fish1"));
    std::vector<int> rotations;
    for (const auto& request : TakePackets())
        if (request->OpCode == PacketCGFishing::Header) rotations.push_back(request->As<PacketCGFishing>()._rotation);
    EXPECT_THAT(rotations, testing::ElementsAre(18)) << "the server expects 90 degrees in steps of 5";
    hero.AnswerIsHoldingFishingRod = false;
    hero.AnswerIsHoldingPickAxe = true;
    Frames(5, 0.3);
    EXPECT_FALSE(Part(*bars, "Fish1")->Active());
    EXPECT_TRUE(Part(*bars, "Mining/ButtonMine")->ActiveInTree());
}

TEST_F(QuickBar, CompassesAreCountedAndUsedFromAnyCell)
{
    const Ref<Object> items =
        Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Character/QuickItems.xml"), canvas);
    const Ref<QuickItemButton> compass = items->Find("Compass")->Get<QuickItemButton>();
    constexpr uint32_t Compass = 27989, Potion = 27001; // a compass has 6 uses; socket 0 counts them
    Put(10, Compass, 1, 2);
    Put(40, Compass, 1, 5);
    Frames(1, 0.5);
    EXPECT_FALSE(compass->IsInteractable()) << "the compasses aren't counted before a second has passed";
    Frames(2, 0.5);
    EXPECT_TRUE(compass->IsInteractable());
    EXPECT_EQ(Text(*compass, "Amount"), "5"); // 4 + 1 uses left
    Put(40, Potion);
    compass->Host()->Get<Button>()->Click();
    EXPECT_FALSE(Part(*compass, "Used")->Get<Platform::Motion>()->IsPlaying()) << "the cell holds another item now";
    player.EnableQuickItemCompass = false;
    Frames(3, 0.5);
    EXPECT_FALSE(compass->IsInteractable());
}

TEST_F(QuickBar, EditorFillsAndEmptiesSlot)
{
    const Ref<PanelQuickSlotEdit> editor = OpenScreen<PanelQuickSlotEdit>(canvas);
    const auto open = [&](uint8_t index) {
        editor->SetQuickSlotIndex(index);
        editor->Host()->SetActive(true);
        Frames(1, 0);
    };
    const auto list = Part(*editor, "SkillWindow/List")->Get<QuickSlotList>();
    const auto select = [&](QuickSlot slot) { list->Select(int32_t(list->DataSource()->IndexOf(slot))); };
    open(9);
    Part(*editor, "SkillWindow/Tabs/Toggle2")->Get<Toggle>()->Set(true);
    EXPECT_EQ(list->DataSource()->Count(), 21u); // all emotions
    select({SLOT_TYPE_EMOTION, EMOTION_FRENCH_KISS});
    Press(*editor, "SkillWindow/ButtonCancel");
    open(10);
    Press(*editor, "SkillWindow/ButtonOk");
    WaitForReplies();
    EXPECT_EQ(GetSlotOnServer(10), QuickSlot{}) << "the selection was for another slot";

    open(9);
    Part(*editor, "SkillWindow/Tabs/Toggle2")->Get<Toggle>()->Set(true);
    select({SLOT_TYPE_EMOTION, EMOTION_FRENCH_KISS});
    Press(*editor, "SkillWindow/ButtonOk");
    WaitForReplies();
    EXPECT_EQ(GetSlotOnServer(9), (QuickSlot{SLOT_TYPE_EMOTION, 52})); // EMOTION_FRENCH_KISS
    open(9);
    Part(*editor, "SkillWindow/Tabs/Toggle1")->Get<Toggle>()->Set(true);
    // The support skills that the player can use: the combo, and the call for the horse.
    EXPECT_EQ(list->DataSource()->Items(), (std::vector<QuickSlot>{{SLOT_TYPE_SKILL, 122}, {SLOT_TYPE_SKILL, 131}}));
    Press(*editor, "SkillWindow/ButtonClear");
    WaitForReplies();
    EXPECT_EQ(GetSlotOnServer(9), QuickSlot{});

    constexpr int32_t Cell = 5;
    constexpr uint32_t Potion = 27001, Sword = 14;
    for (const uint32_t itemAtTheEnd : {Sword, Potion})
    {
        Put(Cell, Potion);
        open(9);
        Part(*editor, "SkillWindow/Tabs/Toggle3")->Get<Toggle>()->Set(true);
        select({SLOT_TYPE_INVENTORY, Cell});
        Put(Cell, itemAtTheEnd, 1, 7); // loot has replaced the last potion, or the potion has less left
        Press(*editor, "SkillWindow/ButtonOk");
        WaitForReplies();
        EXPECT_EQ(GetSlotOnServer(9).Type, itemAtTheEnd == Potion ? SLOT_TYPE_INVENTORY : SLOT_TYPE_NONE);
    }

    // Skills that can't be used on horseback also go into the slot on foot, if that is empty.
    const QuickSlot combo{SLOT_TYPE_SKILL, 122}, call{SLOT_TYPE_SKILL, 131}, clap{SLOT_TYPE_EMOTION, EMOTION_CLAP};
    const struct
    {
        uint8_t index;          // on horseback
        QuickSlot slot, onFoot; // what is put there, and what the same slot on foot (16 lower) has afterwards
    } rows[] = {{18, combo, combo}, {18, call, combo}, {19, clap, {}}};
    for (const auto& row : rows)
    {
        open(row.index);
        Part(*editor, row.slot.Type == SLOT_TYPE_SKILL ? "SkillWindow/Tabs/Toggle1" : "SkillWindow/Tabs/Toggle2")
            ->Get<Toggle>()
            ->Set(true);
        select(row.slot);
        Press(*editor, "SkillWindow/ButtonOk");
        WaitForReplies();
        EXPECT_EQ(GetSlotOnServer(row.index), row.slot);
        EXPECT_EQ(GetSlotOnServer(row.index - 16u), row.onFoot);
    }
}

TEST_F(QuickBar, MouseFillsAndUsesActionBar)
{
    const Ref<UIActionBar> actionBar = OpenScreen<UIActionBar>(canvas);
    actionBar->RefreshQuickSlot();
    WindowManager& windows = WindowManager::Instance();
    MouseController& mouse = MouseController::Instance();
    const auto slots = Part(*actionBar, "Slots")->Get<UILogicGridSlotList>();
    const auto getCentre = [&](size_t slot) { return slots->GetSlots()[slot]->Host()->PointToWorld({32, -32, 0}); };
    const auto press = [&](size_t slot) {
        slots->PointerEnter({});
        windows.RunMouseMove(getCentre(slot));
        windows.RunMouseLeftButtonDown(getCentre(slot));
    };
    constexpr uint32_t Potion = 27004, Armour = 11200;
    Put(12, Potion, 3);
    Put(13, Armour);
    mouse.AttachObject(SLOT_TYPE_INVENTORY, 13, Armour, 1);
    press(3);
    WaitForReplies();
    EXPECT_EQ(GetSlotOnServer(3), QuickSlot{}) << "armour can't be put on the bar";
    mouse.AttachObject(SLOT_TYPE_INVENTORY, 12, Potion, 3);
    press(3);
    WaitForReplies();
    EXPECT_EQ(GetSlotOnServer(3), (QuickSlot{SLOT_TYPE_INVENTORY, 12}));

    player.AddQuickSlot(3, SLOT_TYPE_INVENTORY, 12);
    actionBar->RefreshQuickSlot();
    press(3); // picked up and dragged to another slot
    EXPECT_TRUE(mouse.IsAttached());
    windows.RunMouseMove(getCentre(5));
    windows.RunMouseLeftButtonUp(getCentre(5));
    WaitForReplies();
    EXPECT_EQ(GetSlotOnServer(5), (QuickSlot{SLOT_TYPE_INVENTORY, 12}));
    EXPECT_FALSE(mouse.IsAttached());
}
