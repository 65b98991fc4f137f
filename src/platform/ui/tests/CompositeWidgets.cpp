#include "testing/Fingers.h"
#include "ui/Accordion.h"
#include "ui/Autocomplete.h"
#include "ui/Calendar.h"
#include "ui/Canvas.h"
#include "ui/Tabs.h"
#include "ui/Tooltip.h"
#include <fmt/format.h>

namespace Platform::Testing
{
using namespace std::chrono_literals;

struct DayCell final : CalendarCell
{
    void Redraw() override
    {
        datesWhenDrawn = fmt::format("{}-{}", unsigned(FirstDate().day()), unsigned(Day().day()));
    }
    Date FirstDate() const { return Owner() ? Owner()->Cells().front()->Day() : Date(2000y / 1 / 1); }
    std::string datesWhenDrawn; // the days of the first cell and of this one
};

struct CompositeWidgets : SceneTest
{
    void SetUp() override { Canvas::SetScreen({1280, 720}); }
    void TearDown() override
    {
        Input::Clear();
        SceneTest::TearDown();
    }
    Ref<Object> Make(const char* rectangle, Ref<Object> parent = {})
    {
        const auto object = Object::Create("Thing", parent ? parent : top);
        Rectangle::GetOrAdd(*object).Read(rectangle);
        return object;
    }
    Ref<Object> top = Object::Create("Canvas")->Add<Canvas>()->Host();
};

TEST_F(CompositeWidgets, CalendarShowsWholeWeeks)
{
    const auto object = Make("700x420");
    const auto cell = Make("10x10", object);
    cell->Add<DayCell>();
    const auto calendar = object->Add<Calendar>();
    calendar->CellTemplate = cell;
    calendar->Selected.Add(*calendar, [](Date date) {
        RecordEvent(fmt::format("{}-{}-{}", int(date.year()), unsigned(date.month()), unsigned(date.day())));
    });
    const struct
    {
        Date date, first, last;
    } rows[] = {{2026y / 12 / 23, 2026y / 11 / 30, 2027y / 1 / 3}, // five weeks
                {2027y / 2 / 28, 2027y / 2 / 1, 2027y / 2 / 28},   // four
                {2027y / 5 / 1, 2027y / 4 / 26, 2027y / 6 / 6}};   // six
    for (const auto& row : rows)
    {
        calendar->SetDate(row.date);
        EXPECT_EQ(calendar->Cells().front()->Day(), row.first);
        EXPECT_EQ(calendar->Cells().back()->Day(), row.last);
    }
    // All cells have their dates before the first one is redrawn.
    const auto second = calendar->Cells()[1];
    EXPECT_EQ(static_cast<DayCell&>(*second).datesWhenDrawn, "26-27");
    EXPECT_TRUE(calendar->IsWeekend(2027y / 5 / 1));
    EXPECT_FALSE(calendar->IsWeekend(2027y / 5 / 3));
    TakeEvents();

    calendar->SetLimits(2027y / 5 / 1, 2027y / 5 / 30);
    second->PointerClick({});
    EXPECT_EQ(TakeEvents(), "");
    calendar->Cells()[6]->PointerClick({});
    EXPECT_EQ(TakeEvents(), "2027-5-2");
    calendar->SetDate(2027y / 2 / 30); // no such day
    EXPECT_EQ(calendar->SelectedDate(), Date(2027y / 5 / 2));
}

TEST_F(CompositeWidgets, AutocompleteSuggestsMatches)
{
    const auto field = Make("300x56")->Add<Autocomplete>();
    field->SetSource({"Ashen Blade", "Blade of Dawn", "Amber Ring", "Élan"});
    const auto getMatches = [&] { return fmt::format("{}", fmt::join(field->Matches(field->Field().Value()), ", ")); };
    const struct
    {
        const char* typed;
        Matching match;
        bool caseSensitive;
        const char* matches;
    } rows[] = {{"a", Matching::StartsWith, false, "Ashen Blade, Amber Ring"},
                {"a", Matching::StartsWith, true, ""},
                {"blade", Matching::Contains, false, "Ashen Blade, Blade of Dawn"},
                {"é", Matching::StartsWith, false, "Élan"}};
    for (const auto& row : rows)
    {
        field->Match = row.match;
        field->CaseSensitive = row.caseSensitive;
        field->Field().SetQuiet(row.typed);
        EXPECT_EQ(getMatches(), row.matches) << row.typed;
    }
    field->CaseSensitive = false;
    field->Combobox = true;
    field->Chosen.Add(*field, [](const std::string& text) { RecordEvent(text); });
    field->Field().SetQuiet("");
    field->Field().Focus();
    Type("am");
    ASSERT_TRUE(field->List());
    field->List()->List()->Select(0);
    EXPECT_EQ(TakeEvents(), "Amber Ring");
    EXPECT_FALSE(field->List());
    Type("x");
    PressKey(Key::Enter);
    EXPECT_EQ(field->Field().Value(), "Amber Ring"); // InvalidMode::BringBack, the default
    const struct
    {
        InvalidMode mode;
        const char* text; // in the field, after "x" was added to "Amber Ring"
        bool hasFocus;
    } modes[] = {{InvalidMode::Ignore, "Amber Ringx", false},
                 {InvalidMode::FocusInputField, "Amber Ringx", true},
                 {InvalidMode::ResetInputField, "", false}};
    for (const auto& [mode, text, hasFocus] : modes)
    {
        field->IfInvalid = mode;
        field->Field().SetQuiet("Amber Ring");
        field->Field().Focus();
        Type("x");
        field->Field().Leave();
        Frames(2);
        EXPECT_EQ(field->Field().Value(), text) << EnumName(mode);
        EXPECT_EQ(field->Field().HasFocus(), hasFocus) << EnumName(mode);
    }
    field->Field().SetQuiet("élan");
    field->Field().Focus();
    field->Field().Leave();
    EXPECT_EQ(TakeEvents(), "Élan") << "a text that is typed in full counts as chosen";
}

TEST_F(CompositeWidgets, AccordionsAndTabsShowOneOfMany)
{
    const auto accordion = Make("300x400")->Add<Accordion>();
    accordion->OneAtATime = true;
    for (int i = 0; i < 2; ++i)
    {
        const auto header = Make("10x40", accordion->Host()), content = Make("10x100", accordion->Host());
        header->Add<Toggle>()->Interactable = false; // only the accordion reacts to taps
        accordion->Add(header, content, i == 0);
    }
    Frames(1);
    const auto child = [&](size_t i) { return accordion->Host()->Child(i); };
    Tap(child(2));
    EXPECT_TRUE(accordion->IsOpen(1));
    EXPECT_FALSE(child(1)->Active());
    EXPECT_EQ(Rectangle::Of(*child(2))->Corners()[2].y, 560 - 40); // right below the first one, whose top is at 560

    const auto tabs = Make("1x1")->Add<Tabs>();
    tabs->Changed.Add(*tabs, [](int i) { RecordEvent(std::to_string(i)); });
    for (int i = 0; i < 3; ++i)
        tabs->Add(Make("top left 0 0 50x50")->Add<Toggle>(), Make("1x1", tabs->Host()));
    tabs->Set(2);
    EXPECT_EQ(TakeEvents(), "0 2");
    EXPECT_FALSE(tabs->Host()->Child(0)->Active());
    EXPECT_TRUE(tabs->Host()->Child(2)->Active());
}

TEST_F(CompositeWidgets, TooltipsStayOnTheScreen)
{
    const auto slot = Make("top right 0 0 64x64");
    slot->Add<Toggle>();
    slot->Add<Tooltip>()->Text =
        "Raises your attack by a fifth while the moon is full, and by a tenth on every other night.";
    Finger finger;
    finger.Down(slot);
    Frames(6); // longer than EventSystem::LongPressTime
    ASSERT_TRUE(slot->Get<Tooltip>()->IsShown());
    const auto corners = Rectangle::Of(*top->Find("Tooltip"))->Corners();
    EXPECT_LE(corners[2].x, 1280);
    EXPECT_LT(corners[2].y, 720 - 64);              // no room above: below it
    EXPECT_GE(corners[2].y - corners[0].y, 3 * 24); // the text has three lines
    finger.Up();
    EXPECT_FALSE(slot->Get<Tooltip>()->IsShown());
}

TEST_F(CompositeWidgets, TooltipIsAboveItsObjectInNestedCanvas)
{
    Canvas::SetScreen({2560, 1440});
    const auto panel = Make("fill");
    panel->Add<Canvas>();
    const auto slot = Make("64x64", panel);
    slot->Add<Toggle>();
    slot->Add<Tooltip>()->Text = "Heals.";
    Finger finger;
    finger.Down(slot);
    Frames(6);
    const auto corners = Rectangle::Of(*top->Find("Tooltip"))->Corners();
    EXPECT_EQ(corners[0].y, 1440 / 2 + 64 + 2 * 8) << "8 units, 16 pixels, above the slot";
    finger.Up();
}
}
