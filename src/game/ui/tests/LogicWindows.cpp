#include "assets/Assets.h"
#include "data/Tables.h"
#include "tables/TableDatabase.h"
#include "testing/Testing.h"
#include "ui/Canvas.h"
#include "ui/Components.h"
#include "ui/logic/UILogicHelper.h"
#include "ui/logic/UILogicProgressBar.h"
#include "ui/logic/UILogicSlotList.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct Window final : UILogicWindow
{
    EnumUILayer layer = EnumUILayer::Ui;
    EnumUILayer Layer() const override { return layer; }
    bool OnMouseLeftButtonUp() override { return true; }
    void OnMouseOverIn() override { RecordEvent("in " + Host()->Name); }
    void OnMouseOverOut() override { RecordEvent("out " + Host()->Name); }
    static void Fields(auto& self, auto&& field) { UILogic::Fields(self, field); }
};

struct LogicWindows : SceneTest
{
    void SetUp() override
    {
        OpenWindowSystems();
        Canvas::SetScreen(Canvas::Reference);
        canvas = Object::Create("Canvas");
        canvas->Add<Canvas>();
    }
    Ref<Window> Open(const char* name, EnumUILayer layer, uint32_t flags = 0) const
    {
        const Ref<Window> window = Object::Create(name, canvas)->Add<Window>();
        Rectangle::GetOrAdd(*window->Host()).Read("bottom left 100 100 200x100");
        window->layer = layer;
        window->SetFlags(flags);
        return window;
    }
    static WindowManager& Mouse() { return WindowManager::Instance(); }
    Ref<Object> canvas;
};
}

TEST_F(LogicWindows, HighestLayerGetsMouse)
{
    const auto top = Open("top", EnumUILayer::TopMost), low = Open("low", EnumUILayer::Ui); // at the same position
    top->PointerEnter({});
    low->PointerEnter({});
    Mouse().RunMouseMove({150, 150});
    top->PointerExit({});
    Mouse().RunMouseMove({150, 150});
    Destroy(low->Host());
    Mouse().RunMouseMove({150, 150});
    EXPECT_EQ(TakeEvents(), "in top out top in low");
    EXPECT_FALSE(Mouse().GetPointWindow());
}

TEST_F(LogicWindows, DraggedWindowStaysWithinScreen)
{
    const auto window = Open("window", EnumUILayer::Ui, FLAG_MOVABLE | FLAG_LIMIT);
    const glm::vec2 start = window->GetPosition();
    window->PointerEnter({});
    Mouse().RunMouseMove({150, 150});
    Mouse().RunMouseLeftButtonDown({150, 150});
    Mouse().RunMouseMove({155, 154}); // 5 + 4 pixels from the press; a drag begins at 10
    EXPECT_FALSE(Mouse().IsDragging());
    Mouse().RunMouseMove({156, 154});
    EXPECT_TRUE(Mouse().IsDragging());
    EXPECT_EQ(window->GetPosition(), start + glm::vec2(6, 4));
    Mouse().RunMouseMove({-500, 5000});
    const glm::vec2 upperLeft(0, 720); // of the screen
    EXPECT_EQ(window->GetRectTransform().Corners()[1], upperLeft);
    Mouse().RunMouseLeftButtonUp({150, 150});
    Mouse().RunMouseMove({150, 150});
    EXPECT_EQ(window->GetRectTransform().Corners()[1], upperLeft) << "after the release, the window should stay";
}

TEST_F(LogicWindows, BarsSnapToTheirSteps)
{
    const Ref<Object> object = Object::Create("Bar", canvas);
    const Ref<Image> image = object->Add<Image>();
    const Ref<UILogicProgressBar> bar = object->Add<UILogicProgressBar>();
    bar->OnChange.Add(*object, [](float amount) { RecordEvent(fmt::format("{}", amount)); });
    bar->TargetImage = image;
    bar->Steps = 5;
    // Steps are quarters. 0.375 and 0.625 lie in the middle of two, and are rounded to the even one.
    for (const auto& [fill, shown] : {std::pair(0.3f, 0.25f), {0.375f, 0.5f}, {0.625f, 0.5f}, {1.5f, 1.0f}})
    {
        bar->SetFillAmount(fill);
        EXPECT_EQ(image->Fill(), shown);
    }
    bar->SetFillAmount(7);
    EXPECT_EQ(TakeEvents(), "0.3 0.375 0.625 1");
    bar->SetPercentage(0, 0);
    EXPECT_EQ(image->Fill(), 0);

    SetField(*bar, "Sizing", "Fixed");
    bar->Kind = EnumProgressBarType::Resize;
    bar->TargetTransform = Rectangle::GetOrAdd(*object);
    bar->Steps = 0;
    bar->SetFillAmount(0.5f);
    bar->SetMinWidth(10);
    bar->SetMaxWidth(110);
    EXPECT_EQ(bar->GetWidth(), 60);
}

TEST_F(LogicWindows, InputKeepsPlaceholderOfItsLayout)
{
    const Ref<Object> object = Object::Create("Line", canvas, false);
    const Ref<InputField> field = object->Add<InputField>();
    field->PlaceholderLabel()->SetText("Name");
    const Ref<UILogicInput> line = object->Add<UILogicInput>();
    object->SetActive(true);
    line->SetText("Arven");
    line->SetPlaceholderText("Guild"); // does nothing
    EXPECT_EQ(line->GetText() + field->PlaceholderLabel()->Text(), "ArvenName");
}

TEST_F(LogicWindows, SlotListRaisesMouseEvents)
{
    ASSERT_TRUE(Assets::Init());
    MetaData::RegisterTables();
    TableDatabase::Load(*Assets::LoadNow<std::string>(MetaData::DatabaseAddress));
    const Ref<Object> host = Object::Create("Grid", canvas, false), cell = Object::Create("Cell", host);
    Rectangle::GetOrAdd(*host).Read("bottom left 0 0 128x192");
    host->Add<GridLayout>();
    Object::Create("Count", cell)->Add<Label>();
    cell->Add<SlotFace>();
    cell->Add<UILogicSlot>();
    const Ref<UILogicGridSlotList> list = host->Add<UILogicGridSlotList>();
    list->SetTemplate(cell, {2, 3});
    host->SetActive(true);
    list->Init();
    Layout::UpdateNow(*Rectangle::Of(*host));
    for (int32_t i = 0; i < 6; ++i)
        list->GetSlot(i)->SetSlotNumber(10 + i);
    EXPECT_FALSE(list->GetSlot(6));
    EXPECT_EQ(list->Item(13), list->GetSlot(3));

    const auto recordAs = [](const char* name) {
        return [name](int32_t slot) { RecordEvent(fmt::format("{} {}", name, slot)); };
    };
    list->SetSelectItemSlotEvent(recordAs("item"));
    list->SetSelectEmptySlotEvent(recordAs("empty"));
    list->SetOverInItemEvent(recordAs("in"));
    list->SetOverOutItemEvent([] { RecordEvent("out"); });
    constexpr int32_t Sword = 19;
    list->SetItem(0, Sword, 1); // covers the cell below, too
    const glm::vec2 upperLeft(32, 160), middleLeft(32, 96), middleRight(96, 96), lowerRight(96, 32); // cells
    list->PointerEnter({});
    Mouse().RunMouseMove(upperLeft);
    Mouse().RunMouseMove(middleLeft);
    EXPECT_EQ(TakeEvents(), "in 10");
    Mouse().RunMouseMove(middleRight);
    Mouse().RunMouseMove(middleRight - glm::vec2(0, 6));
    EXPECT_EQ(TakeEvents(), "out");
    Mouse().RunMouseLeftButtonDown(middleLeft);
    Mouse().AttachIcon(SLOT_TYPE_INVENTORY, Sword, /*slotNumber=*/10, /*width=*/1, /*height=*/2);
    Mouse().RunMouseMove(lowerRight);
    Mouse().RunMouseLeftButtonUp(lowerRight);
    EXPECT_EQ(TakeEvents(), "item 10 empty 15");

    UILogicSlot& slot = *list->GetSlot(5);
    const PointerEvent pressed{
        .finger = 0, .position = {}, .start = {}, .delta = {}, .pressed = slot.Host(), .over = {}};
    slot.PointerDown(pressed);
    EXPECT_TRUE(slot.IsHighlighted(pressed) && !slot.IsPressed(pressed))
        << "a press that began here should highlight the slot";
    slot.PointerEnter(pressed);
    EXPECT_TRUE(!slot.IsHighlighted(pressed) && slot.IsPressed(pressed));
    slot.PointerUp(pressed);
    EXPECT_TRUE(slot.IsHighlighted(pressed));
    slot.Host()->SetActive(false);
    EXPECT_FALSE(slot.IsHighlighted(pressed));
    list->SetUnselectEmptySlotEvent(recordAs("left"));
    list->OnUnselectEmptySlot(15);
    list->OnUnselectItemSlot(15);
    EXPECT_EQ(TakeEvents(), "left 15");
    TableDatabase::Unload();
}
