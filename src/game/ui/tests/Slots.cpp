#include "assets/Template.h"
#include "data/Tables.h"
#include "machine/Device.h"
#include "tables/TableDatabase.h"
#include "testing/Fingers.h"
#include "ui/Blank.h"
#include "ui/Canvas.h"
#include "ui/Components.h"
#include "ui/ScrollArea.h"
#include "ui/Widgets.h"
#include "ui/slots/DragThreshold.h"
#include "ui/slots/MouseController.h"
#include "ui/slots/UIGridSlotList.h"

using namespace GameMain;
using namespace Platform::Testing;
using enum EnumSlotStyle;

namespace
{
constexpr int32_t Sword = 19, TwoHanded = 3010, Potion = 27001; // 2, 3 and 1 cells high

struct Slots : SceneTest
{
    void SetUp() override
    {
        RegisterWidgets();
        RegisterSlots();
        ASSERT_TRUE(Assets::Init());
        MetaData::RegisterTables();
        TableDatabase::Load(*Assets::LoadNow<std::string>(MetaData::DatabaseAddress));
        Canvas::SetScreen(Canvas::Reference);
        OpenWindowSystems();
        canvas = Object::Create("Canvas");
        canvas->Add<Canvas>();
        bag = AddList("bag", 0, SLOT_STYLE_PICK_UP);
    }
    void TearDown() override
    {
        Input::Clear();
        SceneTest::TearDown();
        TableDatabase::Unload();
    }

    // Creates a list that items can be picked up from and dropped into. All its events are recorded.
    Ref<UIGridSlotList> AddList(const std::string& name, int32_t left, EnumSlotStyle style)
    {
        const Ref<Object> host = Object::Create(name, canvas, false);
        Rectangle::GetOrAdd(*host).Read(fmt::format("top left {} 0 384x384", left));
        host->Add<Blank>();
        const Ref<UIGridSlotList> list = host->Add<UIGridSlotList>();
        list->SetStyle(style);
        list->SetType(SLOT_TYPE_INVENTORY);
        const auto say = [name](const char* what) {
            return [=](int32_t slot) { RecordEvent(fmt::format("{}.{}({})", name, what, slot)); };
        };
        list->SetSelectEmptySlotEvent(*canvas, [name](int32_t slot) {
            const bool isDrop = MouseController::Instance().IsAttached();
            MouseController::Instance().DetachObject();
            RecordEvent(fmt::format("{}.{}({})", name, isDrop ? "drop" : "empty", slot));
        });
        list->SetSelectItemSlotEvent(*canvas, [name, style, raw = list.Get()](int32_t slot) {
            RecordEvent(fmt::format("{}.select({})", name, slot));
            MouseController& mouse = MouseController::Instance();
            if (mouse.IsAttached())
                mouse.DetachObject();
            else if (style == SLOT_STYLE_PICK_UP)
                mouse.AttachObject(SLOT_TYPE_INVENTORY, slot, int32_t(raw->GetSlot(slot)->GetItemIndex()), 1);
        });
        list->SetUnselectItemSlotEvent(*canvas, say("unselect"));
        list->SetUseSlotEvent(*canvas, [say](int32_t slot) {
            say("use")(slot);
            MouseController::Instance().DetachObject();
        });
        list->SetOverInItemEvent(*canvas, [say](int32_t slot) {
            if (!MouseController::Instance().IsAttached()) say("in")(slot);
        });
        host->SetActive(true);
        return list;
    }

    static void Pass(int32_t hundredths) { Frames(hundredths, 0.01); }
    static glm::vec2 At(const Ref<UIGridSlotList>& list, int32_t slot)
    // The middle of its first cell.
    {
        return list->GetSlot(slot)->Host()->PointToWorld({32, -32, 0});
    }
    void Send(InputEvent::Kind kind, glm::vec2 place)
    {
        Input::Post({.kind = kind, .position = finger = place});
        Pass(1);
    }
    void Down(glm::vec2 place) { Send(InputEvent::FingerDown, place); }
    void Move(glm::vec2 place) { Send(InputEvent::FingerMove, place); }
    void Up() { Send(InputEvent::FingerUp, finger); }
    void TapOn(glm::vec2 place)
    {
        Down(place);
        Pass(5);
        Up();
    }
    std::string Markers() const // "free:3,9" as cells
    {
        std::string all;
        for (const auto& child : bag->Host()->Children())
            if (child->Name.starts_with("TempSlot") && child->Active())
            {
                const glm::vec2 at = Rectangle::Of(*child)->Position() / 64.0f;
                all += fmt::format("{} {} ", child->Get<Panel>()->State, int32_t(at.x) - int32_t(at.y) * 6);
            }
        return all;
    }

    Ref<Object> canvas;
    Ref<UIGridSlotList> bag;
    glm::vec2 finger{0};
};
}

TEST_F(Slots, TapShowsTooltipAndDoubleTapUses)
{
    bag->SetItem(0, Potion, 5, false);
    bag->SetItem(1, Potion, 7, false);
    Input::Post({.kind = InputEvent::MouseMove, .position = At(bag, 0)});
    Pass(50);
    EXPECT_EQ(TakeEvents(), "");

    TapOn(At(bag, 0));
    Pass(20);
    EXPECT_EQ(TakeEvents(), "");
    Pass(10);
    EXPECT_EQ(TakeEvents(), "bag.in(0)");

    TapOn(At(bag, 0));
    TapOn(At(bag, 0));
    EXPECT_EQ(TakeEvents(), "bag.unselect(0)");
    Pass(40);
    EXPECT_EQ(TakeEvents(), "bag.select(0) bag.use(0)");

    TapOn(At(bag, 0)); // two items, each tapped once
    TapOn(At(bag, 1));
    Pass(40);
    EXPECT_EQ(TakeEvents(), "bag.in(1)");

    for (int32_t i = 0; i < 3; ++i)
        TapOn(At(bag, 0)); // the third tap decides
    EXPECT_EQ(TakeEvents(), "bag.unselect(0) bag.select(0) bag.use(0)");
    Pass(40);
    TakeEvents();
    for (const int32_t slot : {0, 0, 1, 1, 0})
        TapOn(At(bag, slot));
    EXPECT_EQ(TakeEvents(), "bag.unselect(0) bag.select(0) bag.use(0) bag.unselect(1) bag.select(1) bag.use(1)")
        << "each double tap should use the tapped slot";
    Pass(40);
    TakeEvents();
    const glm::vec2 beside = At(bag, 0);
    bag->SetCellCount(0);
    TapOn(beside);
    TapOn(beside);
    Pass(40);
    EXPECT_EQ(TakeEvents(), "bag.use(-1)");
}

TEST_F(Slots, SlowFrameDoesNotCountAsHold)
{
    bag->SetItem(0, Sword, 0, false);
    Input::Post({.kind = InputEvent::FingerDown, .position = finger = At(bag, 0)});
    Frames(1, 0.33); // passed before the press
    Up();
    Pass(40);
    EXPECT_EQ(TakeEvents(), "bag.in(0)");
}

TEST_F(Slots, HeldItemCanBeDroppedInAnyList)
{
    const auto storage = AddList("storage", 400, SLOT_STYLE_PICK_UP);
    bag->SetItem(2, Sword, 0, true);
    Down(At(bag, 2));
    Move(At(bag, 3)); // already on its way
    Pass(26);
    EXPECT_EQ(TakeEvents(), "bag.select(2)");
    EXPECT_EQ(MouseController::Instance().GetSizeDelta(), glm::vec2(64, 128));
    Pass(10);
    Move(At(storage, 8));
    Pass(3);
    Up();
    EXPECT_EQ(TakeEvents(), "storage.drop(8)");
    EXPECT_FALSE(MouseController::Instance().IsAttached());

    Down(At(bag, 2));
    Pass(4);
    Move(At(storage, 8));
    Up();
    EXPECT_EQ(TakeEvents(), "bag.select(2) storage.drop(8)") << "a quick drag should not wait for the hold time";
    EXPECT_FALSE(MouseController::Instance().IsAttached());

    Down(At(bag, 2));
    Pass(30);
    Move({1270, 10});
    Up();
    EXPECT_EQ(TakeEvents(), "bag.select(2)"); // released beside all lists
    EXPECT_FALSE(MouseController::Instance().IsAttached());
}

TEST_F(Slots, SelectStyleSelectsOnceForRepeatedTaps)
{
    const auto shelf = AddList("shelf", 400, SLOT_STYLE_SELECT);
    shelf->SetItem(0, Potion, 0, false);
    TapOn(At(shelf, 0));
    Pass(40);
    EXPECT_EQ(TakeEvents(), "shelf.select(0) shelf.in(0)");
    TapOn(At(shelf, 0));
    TapOn(At(shelf, 0));
    Pass(40);
    EXPECT_EQ(TakeEvents(), "shelf.unselect(0) shelf.select(0)");
    shelf->SetItem(1, Potion, 0, false);
    for (const int32_t slot : {0, 1, 0})
        TapOn(At(shelf, slot));
    EXPECT_EQ(TakeEvents(), "shelf.select(0) shelf.select(1)") << "quick taps should select one slot after the other";
    Pass(40);
    EXPECT_EQ(TakeEvents(), "shelf.select(0) shelf.in(0)");
    Down(At(shelf, 0));
    Pass(60);
    Up();
    Pass(1);
    EXPECT_EQ(TakeEvents(), "shelf.select(0) shelf.in(0)");
    for (const int32_t held : {5, 60})
    {
        Down(At(shelf, 0));
        Move(At(shelf, 1));
        Pass(held);
        Up();
        Pass(40);
        EXPECT_EQ(TakeEvents(), "shelf.in(0)") << "sliding off should show only the pressed slot";
    }
}

TEST_F(Slots, MarkersShowWhereItemWouldBePlaced)
{
    bag->SetItem(0, TwoHanded, 0, false);
    bag->SetItem(10, Potion, 3, false);
    Down(At(bag, 0));
    Pass(30);
    const std::tuple<int32_t, const char*> rows[] = {{3, "free 3 free 9 free 15 "},
                                                     {33, "free 21 free 27 free 33 "},
                                                     {16, "taken 10 taken 16 taken 22 "},
                                                     {12, "free 6 free 12 free 18 "}};
    for (const auto& [cell, markers] : rows)
    {
        Move(bag->Host()->PointToWorld(glm::vec3(bag->Host()->Get<Blank>()->Area().min.x + 32 + float(cell % 6) * 64,
                                                 bag->Host()->Get<Blank>()->Area().max.y - 32 - float(cell / 6) * 64,
                                                 0)));
        Pass(1);
        EXPECT_EQ(Markers(), markers) << cell;
    }
    Move(At(bag, 33));
    TakeEvents();
    Up();
    EXPECT_EQ(TakeEvents(), "bag.drop(21)");

    bag->SetUseMode(true);
    MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, 10, Potion, 1);
    Down(At(bag, 0));
    Pass(1);
    EXPECT_EQ(Markers(), "taken 0 ");
    bag->SetUsableItem(true);
    Pass(1);
    EXPECT_EQ(Markers(), "usable 0 ");
}

TEST_F(Slots, TwoFingersTapTwoSlots)
{
    for (const auto& [list, told] :
         {std::pair(bag, "bag.in(2)"),
          {AddList("shelf", 400, SLOT_STYLE_SELECT), "shelf.select(0) shelf.select(2) shelf.in(2)"}})
    {
        for (const int32_t slot : {0, 2})
            list->SetItem(slot, Potion, 0, false);
        for (const InputEvent::Kind kind : {InputEvent::FingerDown, InputEvent::FingerUp})
            for (const int32_t slot : {0, 2})
            {
                Input::Post({.kind = kind, .id = slot, .position = At(list, slot)});
                Pass(3);
            }
        Pass(40);
        EXPECT_EQ(TakeEvents(), told);
        EXPECT_FALSE(list->GetSlot(0)->Host()->Get<SlotFace>()->IsPressed);
    }
}

TEST_F(Slots, TwoFingersTapInTwoWindows)
{
    const auto storage = AddList("storage", 400, SLOT_STYLE_PICK_UP);
    for (const auto& list : {bag, storage})
        list->SetItem(0, Potion, 0, false);
    const auto send = [&](const Ref<UIGridSlotList>& list, InputEvent::Kind kind, int32_t hundredths) {
        Input::Post({.kind = kind, .id = list == storage, .position = At(list, 0)});
        Pass(hundredths);
    };
    using enum InputEvent::Kind;
    send(bag, FingerDown, 3);
    send(storage, FingerDown, 3);
    send(bag, FingerUp, 3);
    send(storage, FingerUp, 40);
    EXPECT_EQ(TakeEvents(), "bag.in(0) storage.in(0)");
    EXPECT_FALSE(MouseController::Instance().IsAttached()) << "nothing should stay attached";
    send(bag, FingerDown, 3);
    send(storage, FingerDown, 3);
    send(storage, FingerUp, 40);
    send(bag, FingerUp, 1);
    EXPECT_EQ(TakeEvents(), "bag.in(0) bag.select(0) bag.select(0) bag.in(0)")
        << "a slow tap should show the tooltip, too";
}

TEST_F(Slots, SlowTapShowsItemFromAnyOfItsCells)
{
    bag->SetItem(6, Sword, 0, false);
    bag->SetItem(8, TwoHanded, 0, false);
    Pass(1);
    for (const auto& [slot, row] : {std::pair(6, 0), {6, 1}, {8, 0}, {8, 1}, {8, 2}})
    {
        Down(At(bag, slot) - glm::vec2(0, 64 * row));
        Pass(40);
        Up();
        EXPECT_EQ(TakeEvents(), fmt::format("bag.select({0}) bag.select({0}) bag.in({0})", slot)) << row;
    }
    Down(At(bag, 6));
    Pass(40);
    Move(At(bag, 12));
    Up();
    EXPECT_EQ(TakeEvents(), "bag.select(6) bag.drop(12)");
}

TEST_F(Slots, SlotsShowCountsAndGrades)
{
    const Ref<UISlot> slot = bag->GetSlot(0);
    const std::tuple<int32_t, int32_t, bool, const char*> rows[] = {{Sword, 0, true, "<color=yellow>+9</color>"},
                                                                    {28430, 1, false, "+4"},
                                                                    {28960, 3, false, "3"},
                                                                    {Potion, 48, true, "48"},
                                                                    {8001, 12, false, "12"}};
    for (const auto& [item, count, hasAttribute, text] : rows)
    {
        slot->SetItem(item, count, hasAttribute);
        EXPECT_EQ(slot->Host()->Find("Count")->Get<Label>()->Text(), text);
    }
    slot->SetItem(TwoHanded, 0, false);
    bag->SetItem(0, TwoHanded, 0, false);
    const auto grounds = [this] {
        Pass(1);
        std::string shown;
        for (const int32_t cell : {0, 6, 12, 18})
            shown += bag->GetSlot(cell)->Host()->Get<SlotFace>()->IsCovered() ? '.' : 'x';
        return shown;
    };
    EXPECT_EQ(grounds(), "x..x");
    bag->SetItem(6, TwoHanded, 0, false); // it has been moved a cell down
    bag->Clear(0);
    EXPECT_EQ(grounds(), "xx..");
    bag->Clear(6);
    EXPECT_EQ(grounds(), "xxxx");

    slot->SetAnimation(true);
    slot->SetItem(TwoHanded, 0, false);
    EXPECT_EQ(slot->GetCellSize(), glm::vec2(64, 192));
    EXPECT_EQ(slot->GetRectSize(), glm::vec2(64, 64));
    float highest = 0;
    for (int32_t i = 0; i < 600; ++i)
    {
        Pass(1);
        highest = std::max(highest, slot->GetAnimationOffset());
    }
    EXPECT_EQ(highest, 128);

    MouseController& mouse = MouseController::Instance();
    mouse.AttachObject(SLOT_TYPE_EMOTION, 1, 1, 1);
    EXPECT_FALSE(mouse.IsAttached());
    EXPECT_EQ(mouse.GetAttachedSlotType(), SLOT_TYPE_NONE);
}

TEST_F(Slots, TouchHandlerDistinguishesTapAndHold)
{
    const auto held = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/HoldSlot.xml"), canvas);
    Rectangle::Of(*held)->Read("top left 600 100 64x64");
    const Ref<UISlot> slot = held->Get<UISlot>();
    slot->SetTouchHandlerClickEvent(*canvas, [] { RecordEvent("tap"); });
    slot->SetTouchHandlerHoldEvent(*canvas, [] { RecordEvent("hold"); });
    TapOn(MiddleOf(held));
    EXPECT_EQ(TakeEvents(), "tap");
    Down(MiddleOf(held));
    Pass(50);
    EXPECT_TRUE(held->Find("Hold")->Active());
    Pass(60);
    Up();
    EXPECT_EQ(TakeEvents(), "hold");
    Down(MiddleOf(held)); // slips off and back
    Move({10, 10});
    Move(MiddleOf(held));
    Up();
    EXPECT_EQ(TakeEvents(), "");
    canvas->Add<ScrollArea>();
    Down(MiddleOf(held)); // scrolls the list around it
    Move(MiddleOf(held) + glm::vec2(0, 20));
    Up();
    EXPECT_EQ(TakeEvents(), "");
    TapOn(MiddleOf(held));
    EXPECT_EQ(TakeEvents(), "tap");
}

TEST_F(Slots, DragThresholdIsPhysicalDistance)
{
    Device::Dpi = 320;
    Object::Create("Threshold")->Add<DragThreshold>();
    EXPECT_EQ(std::exchange(EventSystem::Current()->DragThreshold, 0), 62);
    Device::Dpi = 0;
}
