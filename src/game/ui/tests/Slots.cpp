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

    // Creates a list that items can be picked up from and dropped into. Its events are recorded with the slot's number:
    // "bag.select(0)", "bag.drop(3)", "bag.use(0)"; "bag.in(0)" shows the tooltip.
    Ref<UIGridSlotList> AddList(const std::string& name, int32_t left, EnumSlotStyle style)
    {
        const Ref<Object> host = Object::Create(name, canvas, false);
        Rectangle::GetOrAdd(*host).Read(fmt::format("top left {} 0 384x384", left));
        host->Add<Blank>();
        const Ref<UIGridSlotList> list = host->Add<UIGridSlotList>();
        list->SetStyle(style);
        list->SetType(SLOT_TYPE_INVENTORY);
        const auto recordAs = [name](const char* event) {
            return [=](int32_t slot) { RecordEvent(fmt::format("{}.{}({})", name, event, slot)); };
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
        list->SetUnselectItemSlotEvent(*canvas, recordAs("unselect"));
        list->SetUseSlotEvent(*canvas, [recordAs](int32_t slot) {
            recordAs("use")(slot);
            MouseController::Instance().DetachObject();
        });
        list->SetOverInItemEvent(*canvas, [recordAs](int32_t slot) {
            if (!MouseController::Instance().IsAttached()) recordAs("in")(slot);
        });
        host->SetActive(true);
        return list;
    }

    static void PassTime(int32_t hundredths) { Frames(hundredths, 0.01); } // hundredths of a second
    static void WaitForTaps() { PassTime(40); } // longer than the list waits for a second tap
    static glm::vec2 MiddleOfCell(const Ref<UIGridSlotList>& list, int32_t slot) // of the first one of a tall item
    {
        return list->GetSlot(slot)->Host()->PointToWorld({32, -32, 0});
    }
    void Send(InputEvent::Kind kind, glm::vec2 position)
    {
        Input::Post({.kind = kind, .position = finger = position});
        PassTime(1);
    }
    void Down(glm::vec2 position) { Send(InputEvent::FingerDown, position); }
    void Move(glm::vec2 position) { Send(InputEvent::FingerMove, position); }
    void Up() { Send(InputEvent::FingerUp, finger); }
    void TapOn(glm::vec2 position)
    {
        Down(position);
        PassTime(5);
        Up();
    }
    std::string Markers() const // state and cell of each marker: "free 3 free 9 "
    {
        std::string all;
        for (const auto& child : bag->Host()->Children())
            if (child->Name.starts_with("TempSlot") && child->Active())
            {
                const glm::vec2 cell = Rectangle::Of(*child)->Position() / 64.0f;
                all += fmt::format("{} {} ", child->Get<Panel>()->State, int32_t(cell.x) - int32_t(cell.y) * 6);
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
    Input::Post({.kind = InputEvent::MouseMove, .position = MiddleOfCell(bag, 0)});
    PassTime(50);
    EXPECT_EQ(TakeEvents(), "");

    TapOn(MiddleOfCell(bag, 0));
    PassTime(20);
    EXPECT_EQ(TakeEvents(), "");
    PassTime(10);
    EXPECT_EQ(TakeEvents(), "bag.in(0)");

    TapOn(MiddleOfCell(bag, 0));
    TapOn(MiddleOfCell(bag, 0));
    EXPECT_EQ(TakeEvents(), "bag.unselect(0)");
    WaitForTaps();
    EXPECT_EQ(TakeEvents(), "bag.select(0) bag.use(0)");

    TapOn(MiddleOfCell(bag, 0)); // two items, each tapped once, aren't a double tap
    TapOn(MiddleOfCell(bag, 1));
    WaitForTaps();
    EXPECT_EQ(TakeEvents(), "bag.in(1)");

    for (int32_t i = 0; i < 3; ++i)
        TapOn(MiddleOfCell(bag, 0)); // the third tap decides
    EXPECT_EQ(TakeEvents(), "bag.unselect(0) bag.select(0) bag.use(0)");
    WaitForTaps();
    TakeEvents();
    for (const int32_t slot : {0, 0, 1, 1, 0})
        TapOn(MiddleOfCell(bag, slot));
    EXPECT_EQ(TakeEvents(), "bag.unselect(0) bag.select(0) bag.use(0) bag.unselect(1) bag.select(1) bag.use(1)")
        << "each double tap should use the tapped slot";
    WaitForTaps();
    TakeEvents();
    const glm::vec2 beside = MiddleOfCell(bag, 0);
    bag->SetCellCount(0);
    TapOn(beside);
    TapOn(beside);
    WaitForTaps();
    EXPECT_EQ(TakeEvents(), "bag.use(-1)"); // -1 = beside all slots
}

TEST_F(Slots, SlowFrameDoesNotCountAsHold)
{
    bag->SetItem(0, Sword, 0, false);
    Input::Post({.kind = InputEvent::FingerDown, .position = finger = MiddleOfCell(bag, 0)});
    Frames(1, 0.33); // this time passed before the press
    Up();
    WaitForTaps();
    EXPECT_EQ(TakeEvents(), "bag.in(0)");
}

TEST_F(Slots, HeldItemCanBeDroppedInAnyList)
{
    const auto storage = AddList("storage", 400, SLOT_STYLE_PICK_UP);
    bag->SetItem(2, Sword, 0, true);
    Down(MiddleOfCell(bag, 2));
    Move(MiddleOfCell(bag, 3)); // the finger moves on before the hold time is over
    PassTime(26);
    EXPECT_EQ(TakeEvents(), "bag.select(2)");
    EXPECT_EQ(MouseController::Instance().GetSizeDelta(), glm::vec2(64, 128));
    PassTime(10);
    Move(MiddleOfCell(storage, 8));
    PassTime(3);
    Up();
    EXPECT_EQ(TakeEvents(), "storage.drop(8)");
    EXPECT_FALSE(MouseController::Instance().IsAttached());

    Down(MiddleOfCell(bag, 2));
    PassTime(4);
    Move(MiddleOfCell(storage, 8));
    Up();
    EXPECT_EQ(TakeEvents(), "bag.select(2) storage.drop(8)") << "a quick drag should not wait for the hold time";
    EXPECT_FALSE(MouseController::Instance().IsAttached());

    Down(MiddleOfCell(bag, 2));
    PassTime(30);
    Move({1270, 10});
    Up();
    EXPECT_EQ(TakeEvents(), "bag.select(2)"); // released beside all lists
    EXPECT_FALSE(MouseController::Instance().IsAttached());
}

TEST_F(Slots, SelectStyleSelectsOnceForRepeatedTaps)
{
    const auto shelf = AddList("shelf", 400, SLOT_STYLE_SELECT);
    shelf->SetItem(0, Potion, 0, false);
    TapOn(MiddleOfCell(shelf, 0));
    WaitForTaps();
    EXPECT_EQ(TakeEvents(), "shelf.select(0) shelf.in(0)");
    TapOn(MiddleOfCell(shelf, 0));
    TapOn(MiddleOfCell(shelf, 0));
    WaitForTaps();
    EXPECT_EQ(TakeEvents(), "shelf.unselect(0) shelf.select(0)");
    shelf->SetItem(1, Potion, 0, false);
    for (const int32_t slot : {0, 1, 0})
        TapOn(MiddleOfCell(shelf, slot));
    EXPECT_EQ(TakeEvents(), "shelf.select(0) shelf.select(1)") << "quick taps should select one slot after the other";
    WaitForTaps();
    EXPECT_EQ(TakeEvents(), "shelf.select(0) shelf.in(0)");
    Down(MiddleOfCell(shelf, 0));
    PassTime(60);
    Up();
    PassTime(1);
    EXPECT_EQ(TakeEvents(), "shelf.select(0) shelf.in(0)");
    for (const int32_t held : {5, 60})
    {
        Down(MiddleOfCell(shelf, 0));
        Move(MiddleOfCell(shelf, 1));
        PassTime(held);
        Up();
        WaitForTaps();
        EXPECT_EQ(TakeEvents(), "shelf.in(0)") << "sliding off should show only the pressed slot";
    }
}

TEST_F(Slots, MarkersShowWhereItemWouldBePlaced)
{
    bag->SetItem(0, TwoHanded, 0, false);
    bag->SetItem(10, Potion, 3, false);
    Down(MiddleOfCell(bag, 0));
    PassTime(30);
    // The finger's cell, and the markers for the item of three cells: the finger holds it in the middle.
    const std::tuple<int32_t, const char*> rows[] = {{3, "free 3 free 9 free 15 "},
                                                     {33, "free 21 free 27 free 33 "},
                                                     {16, "taken 10 taken 16 taken 22 "},
                                                     {12, "free 6 free 12 free 18 "}};
    for (const auto& [cell, markers] : rows)
    {
        const Rect area = bag->Host()->Get<Blank>()->Area();
        const float x = area.min.x + 32 + float(cell % 6) * 64, y = area.max.y - 32 - float(cell / 6) * 64;
        Move(bag->Host()->PointToWorld({x, y, 0}));
        PassTime(1);
        EXPECT_EQ(Markers(), markers) << cell;
    }
    Move(MiddleOfCell(bag, 33));
    TakeEvents();
    Up();
    EXPECT_EQ(TakeEvents(), "bag.drop(21)");

    bag->SetUseMode(true);
    MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, 10, Potion, 1);
    Down(MiddleOfCell(bag, 0));
    PassTime(1);
    EXPECT_EQ(Markers(), "taken 0 ");
    bag->SetUsableItem(true);
    PassTime(1);
    EXPECT_EQ(Markers(), "usable 0 ");
}

TEST_F(Slots, TwoFingersTapTwoSlots)
{
    for (const auto& [list, expected] :
         {std::pair(bag, "bag.in(2)"),
          {AddList("shelf", 400, SLOT_STYLE_SELECT), "shelf.select(0) shelf.select(2) shelf.in(2)"}})
    {
        for (const int32_t slot : {0, 2})
            list->SetItem(slot, Potion, 0, false);
        for (const InputEvent::Kind kind : {InputEvent::FingerDown, InputEvent::FingerUp})
            for (const int32_t slot : {0, 2})
            {
                Input::Post({.kind = kind, .id = slot, .position = MiddleOfCell(list, slot)});
                PassTime(3);
            }
        WaitForTaps();
        EXPECT_EQ(TakeEvents(), expected);
        EXPECT_FALSE(list->GetSlot(0)->Host()->Get<SlotFace>()->IsPressed);
    }
}

TEST_F(Slots, TwoFingersTapInTwoWindows)
{
    const auto storage = AddList("storage", 400, SLOT_STYLE_PICK_UP);
    for (const auto& list : {bag, storage})
        list->SetItem(0, Potion, 0, false);
    const auto send = [&](const Ref<UIGridSlotList>& list, InputEvent::Kind kind, int32_t hundredths) {
        Input::Post({.kind = kind, .id = list == storage, .position = MiddleOfCell(list, 0)});
        PassTime(hundredths);
    };
    using enum InputEvent::Kind;
    send(bag, FingerDown, 3);
    send(storage, FingerDown, 3);
    send(bag, FingerUp, 3);
    send(storage, FingerUp, 40);
    EXPECT_EQ(TakeEvents(), "bag.in(0) storage.in(0)");
    EXPECT_FALSE(MouseController::Instance().IsAttached()) << "nothing should stay attached";
    // The second finger completes the first one's tap: the tooltip. The first then picks its item up, and puts it back
    // when it is released. During that drag, "storage" shows no tooltip.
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
    PassTime(1);
    for (const auto& [slot, row] : {std::pair(6, 0), {6, 1}, {8, 0}, {8, 1}, {8, 2}})
    {
        Down(MiddleOfCell(bag, slot) - glm::vec2(0, 64 * row));
        PassTime(40);
        Up();
        EXPECT_EQ(TakeEvents(), fmt::format("bag.select({0}) bag.select({0}) bag.in({0})", slot)) << row;
    }
    Down(MiddleOfCell(bag, 6));
    PassTime(40);
    Move(MiddleOfCell(bag, 12));
    Up();
    EXPECT_EQ(TakeEvents(), "bag.select(6) bag.drop(12)");
}

TEST_F(Slots, SlotsShowCountsAndGrades)
{
    const Ref<UISlot> slot = bag->GetSlot(0);
    // A weapon's grade is the last digit of its ID. The second row is a socket stone of grade 4, the third a broken one
    // without a grade, the last are arrows.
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
    bag->SetItem(0, TwoHanded, 0, false); // the same item again, as after each refresh of the bag
    const auto visibleSlots = [this] {    // in the first column: x = visible, . = covered
        PassTime(1);
        std::string shown;
        for (const int32_t cell : {0, 6, 12, 18})
            shown += bag->GetSlot(cell)->Host()->Get<SlotFace>()->IsCovered() ? '.' : 'x';
        return shown;
    };
    EXPECT_EQ(visibleSlots(), "x..x");
    bag->SetItem(6, TwoHanded, 0, false); // it has been moved a cell down
    bag->Clear(0);
    EXPECT_EQ(visibleSlots(), "xx..");
    bag->Clear(6);
    EXPECT_EQ(visibleSlots(), "xxxx");

    slot->SetAnimation(true);
    slot->SetItem(TwoHanded, 0, false);
    EXPECT_EQ(slot->GetCellSize(), glm::vec2(64, 192));
    EXPECT_EQ(slot->GetRectSize(), glm::vec2(64, 64));
    float highest = 0;
    for (int32_t i = 0; i < 600; ++i)
    {
        PassTime(1);
        highest = std::max(highest, slot->GetAnimationOffset());
    }
    EXPECT_EQ(highest, 128);

    MouseController& mouse = MouseController::Instance();
    mouse.AttachObject(SLOT_TYPE_EMOTION, 1, 1, 1); // emotions can only be dragged from a quick slot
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
    TapOn(CentreOf(held));
    EXPECT_EQ(TakeEvents(), "tap");
    Down(CentreOf(held));
    PassTime(50);
    EXPECT_TRUE(held->Find("Hold")->Active());
    PassTime(60);
    Up();
    EXPECT_EQ(TakeEvents(), "hold");
    Down(CentreOf(held)); // slips off and back
    Move({10, 10});
    Move(CentreOf(held));
    Up();
    EXPECT_EQ(TakeEvents(), "");
    canvas->Add<ScrollArea>();
    Down(CentreOf(held)); // scrolls the list around it
    Move(CentreOf(held) + glm::vec2(0, 20));
    Up();
    EXPECT_EQ(TakeEvents(), "");
    TapOn(CentreOf(held));
    EXPECT_EQ(TakeEvents(), "tap");
}

TEST_F(Slots, DragThresholdIsPhysicalDistance)
{
    Device::Dpi = 320;
    Object::Create("Threshold")->Add<DragThreshold>();
    EXPECT_EQ(std::exchange(EventSystem::Current()->DragThreshold, 0), 62); // pixels: 0.5 cm
    Device::Dpi = 0;
}
