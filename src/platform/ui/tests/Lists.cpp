#include "testing/Fingers.h"
#include "ui/Canvas.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/Panel.h"
#include <fmt/format.h>

namespace Platform::Testing
{
struct Person final : ObservableItem
{
    explicit Person(std::string name) { Name = std::move(name); }
    Observed<std::string> Name{*this, "Name"};
};
using People = ObservableList<std::shared_ptr<Person>>;

struct PersonRow final : ListRow<std::shared_ptr<Person>>
{
    void SetData(const std::shared_ptr<Person>& person) override { Host()->Get<Label>()->SetText(person->Name()); }
    void MovedToCache() override { ++cached; }
    static inline int cached = 0;
};
struct PersonList final : ListView<std::shared_ptr<Person>>
{
};

struct Lists : SceneTest
{
    void SetUp() override { Canvas::SetScreen({1280, 720}); }
    void TearDown() override
    {
        Input::Clear();
        SceneTest::TearDown();
    }
    Ref<PersonList> MakeList()
    {
        const auto row = Object::Create("Row", top, false);
        Rectangle::GetOrAdd(*row).Read("top *x50");
        row->Add<Panel>();
        row->Add<Label>();
        row->Add<PersonRow>();
        const auto object = Object::Create("List", top);
        Rectangle::GetOrAdd(*object).Read("300x500");
        const auto list = object->Add<PersonList>();
        list->Template = row;
        return list;
    }
    // Describes the existing rows: their number, the first name and the last name.
    static std::string DescribeRows(const PersonList& list)
    {
        std::vector<std::string> names;
        list.ForEachVisibleRow([&](auto& row) { names.push_back(row.Host()->template Get<Label>()->Text()); });
        std::ranges::sort(names);
        return names.empty() ? "" : fmt::format("{} {}..{}", names.size(), names.front(), names.back());
    }
    Ref<Object> top = Object::Create("Canvas")->Add<Canvas>()->Host();
};

TEST_F(Lists, ObservableListSignalsOnceForEachUpdate)
{
    People people;
    people.Changed.Add(people, [] { RecordEvent("list"); });
    const auto ann = std::make_shared<Person>("Ann"), bob = std::make_shared<Person>("Bob");
    people.Add(bob);
    people.BeginUpdate();
    people.Add(ann);
    people.KeepSorted([](auto& a, auto& b) { return a->Name() < b->Name(); });
    people.EndUpdate();
    EXPECT_EQ(TakeEvents(), "list list");
    EXPECT_EQ(people[0], ann);
    ann->PropertyChanged.Add(people, [](const std::string& name) { RecordEvent(name); });
    ann->Name = "Zoe";
    ann->Name = "Zoe";
    EXPECT_EQ(TakeEvents(), "list Name");
    EXPECT_EQ(people[1], ann);
    EXPECT_TRUE(people.Remove(ann));
    ann->Name = "Eve";
    people.BeginUpdate();
    people.EndUpdate();
    EXPECT_EQ(TakeEvents(), "list Name");
}

TEST_F(Lists, OnlyVisibleRowsExist)
{
    const auto list = MakeList();
    const auto people = std::make_shared<People>();
    people->BeginUpdate();
    for (int i = 0; i < 10000; ++i)
        people->Add(std::make_shared<Person>(fmt::format("{:05}", i)));
    people->EndUpdate();
    list->SetDataSource(people);
    Scroller& rows = list->Rows();
    EXPECT_EQ(rows.ContentSize(), 500000);
    EXPECT_EQ(DescribeRows(*list), "11 00000..00010");

    rows.SetPosition(25025);
    EXPECT_EQ(DescribeRows(*list), "13 00499..00511"); // with a hidden row above and below the view
    list->ScrollTo(9999);
    EXPECT_EQ(DescribeRows(*list), "11 09989..09999");
    EXPECT_LE(rows.Area().Content()->Host()->ChildCount(), 14u);
    list->ItemSelected.Add(*list, [](int i) { RecordEvent(std::to_string(i)); });
    Tap(rows.Area().Host());
    EXPECT_EQ(TakeEvents(), "9994"); // the tap is on a lower edge, which belongs to the row
    EXPECT_EQ((*people)[9994]->Name(), (*list->SelectedItem())->Name());
    top->Add<Group>()->Interactable = false;
    Tap(rows.Area().Host());
    EXPECT_EQ(TakeEvents(), "");

    (*people)[9994]->Name = "00000 changed"; // the row shows it, and the list stays where it is
    EXPECT_EQ(DescribeRows(*list), "11 00000 changed..09999");
    list->ScrollTo(100, true);
    Frames(10);
    EXPECT_EQ(rows.Position(), 5000);
    people->Clear();
    EXPECT_EQ(DescribeRows(*list), "");
    EXPECT_EQ(list->SelectedIndex(), -1);
}

TEST_F(Lists, TapSelectsItemThatWasPressed)
{
    const auto list = MakeList();
    const auto people = std::make_shared<People>();
    for (const char* name : {"Ann", "Bob", "Cid", "Dan", "Eve", "Fay"})
        people->Add(std::make_shared<Person>(name));
    list->SetDataSource(people);
    list->ItemSelected.Add(*list, [&people](int i) {
        RecordEvent((*people)[size_t(i)]->Name());
        people->RemoveAt(size_t(i));
    });
    Frames(1);
    const glm::vec2 second = CentreOf(list->Host()) + glm::vec2(0, 175);
    Finger finger;
    const auto tap = [&](auto meanwhile) { // called while the finger is down
        finger.Down(second);
        meanwhile();
        finger.Up();
        return TakeEvents();
    };
    for (const char* name : {"Bob", "Cid", "Dan"})
        EXPECT_EQ(tap([] {}), name) << "the next item has moved up";
    EXPECT_EQ(tap([&] { people->Insert(0, std::make_shared<Person>("Zoe")); }), "")
        << "another item has moved below the finger";
    EXPECT_EQ(tap([&] { people->Set(0, std::make_shared<Person>("Yan")); }), "Ann") << "only another item has changed";
}

// Provides cells of different heights.
struct UnevenCells final : Component, ScrollerDelegate
{
    int NumberOfCells(Scroller&) override { return 100; }
    float CellSize(Scroller&, int i) override { return i % 2 ? 100 : 50; }
    Ref<ScrollerCell> CellView(Scroller& scroller, int) override { return scroller.TakeCell(original); }
    Ref<Object> original;
};

TEST_F(Lists, JumpToAlignsCellWithView)
{
    const auto object = Object::Create("List", top);
    Rectangle::GetOrAdd(*object).Read("300x500");
    const auto scroller = object->Add<Scroller>();
    scroller->Spacing = 10;
    scroller->Padding = {20, 30};
    const auto rows = object->Add<UnevenCells>();
    rows->original = Object::Create("Row", top, false);
    rows->original->Add<ScrollerCell>();
    scroller->SetDelegate(rows);
    EXPECT_EQ(scroller->ContentSize(), 50 + 50 * 150 + 99 * 10);
    // Cell 10 begins at 20 + 5 * 150 + 10 * 10 = 870. `withSpacing` adds half of the gap on each side to it. The list
    // can't scroll further than 8540 - 500 = 8040.
    const struct
    {
        int index;
        float scrollerOffset, cellOffset;
        bool withSpacing;
        float position;
    } jumps[] = {{10, 0, 0, false, 870},      {10, 0, 0, true, 865}, {10, 1, 1, false, 420},
                 {10, 0.5f, 0.5f, true, 645}, {0, 0, 0, false, 20},  {99, 0, 0, false, 8040}};
    for (const auto& jump : jumps)
    {
        scroller->JumpTo(jump.index, jump.scrollerOffset, jump.cellOffset, jump.withSpacing);
        EXPECT_FLOAT_EQ(scroller->Position(), jump.position) << jump.index;
    }
    scroller->JumpTo(10, 0, 0, false, Ease::InOut, 0.3f, *scroller, [] { RecordEvent("there"); });
    Frames(4);
    EXPECT_EQ(TakeEvents(), "there");
    scroller->Reload(1); // 1 = at the end
    EXPECT_FLOAT_EQ(scroller->Position(), scroller->ContentSize() - scroller->ViewportSize());
}
}
