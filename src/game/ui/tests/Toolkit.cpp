#include "locale/TR.h"
#include "testing/Testing.h"
#include "ui/toolkit/CloseableScreen.h"
#include "ui/toolkit/SmallWidgets.h"

using namespace GameMain;
using namespace GameMain::UI;
using namespace Platform::Testing;
using enum EnumScreenState;

namespace
{
struct Toolkit : SceneTest
{
};

struct RowView final : UIElement
{
};
CleanUp Record(const std::string& name)
{
    return [name] { RecordEvent(name); };
}
struct Health final : IBindable<int32_t>
{
    CleanUp Bind(Handler handler) override
    {
        handler(now);
        return Subscribe(std::move(handler));
    }
    CleanUp Subscribe(Handler) override { return Record("unbound"); }
    CleanUp BindWithoutValue(ICheckAction&) override { return {}; }
    const int32_t& Value() const override { return now; }
    int32_t now = 90;
};

struct Page;
struct PageView final : BaseScreen<Page, PageView>
{
    void Show(Page& page) override;
    InputSystem::ETranslateResult TranslateCommand(InputSystem::EnumCommand) override
    {
        return InputSystem::ETranslateResult::BlockAll;
    }
};
struct Page final : CloseableScreen<Page, PageView>
{
    Page(std::string name_, EnumScreenType type)
        : CloseableScreen(type), name(std::move(name_)), view(Object::Create(name)->Add<PageView>())
    {
        UIManager::RegisterScreen(type, view);
        OnClose.Add(Life, [this] { RecordEvent("-" + name); }); // "+A" = shown, "-A" = closed
    }
    Task<bool> CloseScreenInterruption(bool) override { return question ? question->Task() : Completed(true); }
    std::string name;
    Ref<PageView> view;
    std::optional<TaskSource<bool>> question; // whether the page may close; without one, it may
    Lifetime Life;
};
void PageView::Show(Page& page) { RecordEvent("+" + page.name); }

struct Node final : InputSystem::InputNode
{
    InputSystem::ETranslateResult TranslateCommand(InputSystem::EnumCommand command) override
    {
        RecordEvent(Host()->Name);
        return GetDefaultBlockResult(command);
    }
    void TranslateAxes(Axes&) override {}
    InputSystem::EnumCursorResult ShouldLockCursor() override { return InputSystem::EnumCursorResult::Ignore; }
};

struct Screens : Toolkit
{
    void TearDown() override
    {
        UIManager::SetScreen({});
        Toolkit::TearDown();
    }
    static std::string ScreenChain() // "CBA": C is the current screen, B the previous one of C, and A that of B
    {
        std::string names;
        for (Ref<IScreen> screen = UIManager::Screen(); screen && names.size() < 10; screen = screen->PreviousScreen())
            names += static_cast<Page&>(*screen).name;
        return names;
    }
    Page a{"A", EnumScreenType::Login}, b{"B", EnumScreenType::Select}, c{"C", EnumScreenType::Create};
};
}

TEST_F(Toolkit, ViewCleansUpInOrder)
{
    UIView view;
    UIEvent<int32_t> event;
    view.AddDisposable(Record("a"));
    view.BindEvent(event, [](int32_t value) { RecordEvent(std::to_string(value)); }, 1);
    const auto token = view.CancellationToken();
    token->Cancelled.Add(*Object::Create("Worker"), [] { RecordEvent("cancelled"); });
    auto inner = view.AddDisposable(std::make_shared<UIView>());
    inner->AddDisposable(Record("inner"));
    event.Invoke(2);
    EXPECT_EQ(TakeEvents(), "1 2");
    view.DisposeReference(inner);
    EXPECT_FALSE(inner);
    view.AddDisposable(Record("b"));
    view.Dispose();
    event.Invoke(3);
    view.Dispose();
    EXPECT_EQ(TakeEvents(), "inner a cancelled b");
    EXPECT_NE(view.CancellationToken(), token);

    {
        Delegate<> clicked;
        view.SubscribeEvent(clicked, Record("click"));
        clicked();
    }
    view.Dispose(); // the event is gone
    Health health;
    view.AddDisposable(Record("first"));
    view.SubscribeState(health, nullptr);
    view.InitActions(2); // starts a new list; 2 = its capacity
    view.BindState(health, [](int32_t value) { RecordEvent(std::to_string(value)); });
    view.Dispose();
    EXPECT_EQ(TakeEvents(), "click 90 unbound") << "a replaced list should not run";
    view.AddDisposable([&] { view.AddDisposable(Record("late")); });
    EXPECT_THROW(view.Dispose(), std::logic_error);
}

TEST_F(Toolkit, ListsKeepTheirViewsInOrder)
{
    const auto parent = Object::Create("List");
    Object::Create("Header", parent);
    const Ref<RowView> row = Object::Create("RowView")->Add<RowView>();
    const auto order = [&] {
        std::string names;
        for (const auto& child : parent->Children())
            names += child->Name + " ";
        return names;
    };
    UIView view;
    const auto name = [](const int32_t& item, Ref<RowView> shown) { shown->Host()->Name = std::to_string(item); };
    const auto list = view.AddViewList<int32_t, RowView>({3, 1, 2}, row, parent, name);
    EXPECT_EQ(order(), "Header 3 1 2 ");
    list->OrderByDescending(std::identity());
    EXPECT_EQ(order(), "Header 3 2 1 ");
    list->Event.Add(*parent, [] { RecordEvent("changed"); });
    list->Remove(2);
    list->Add(5);
    EXPECT_EQ(order(), "Header 3 1 5 ");
    EXPECT_EQ(list->Entries()[0].first, 3);
    EXPECT_EQ(list->IndexOf(list->ViewAt(1)), 1);
    EXPECT_EQ(list->IndexOf(row), -1);
    row->HideSceneObject(true); // only sets a lock
    EXPECT_TRUE(row->Host()->Active());
    EXPECT_FALSE(list->Add(5));
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr("5 already exists in the collection")));
    EXPECT_EQ(TakeEvents(), "changed changed");
    list->SoftDispose();
    EXPECT_TRUE(list->Add(8));
    view.Dispose();
    EXPECT_EQ(order(), "Header ");
    EXPECT_FALSE(list->Add(7));

    // After the change, the load starts over, creates the missing view and puts it between its neighbours.
    bool isReady = false;
    UIContainerAsync<int32_t, RowView> late;
    const auto load = late.InitAsync(
        {1, 2, 3}, [&](const int32_t& item) { return item == 2 && !isReady ? Ref<RowView>() : row; },
        [&](const int32_t&) { return parent; },
        [&](const int32_t& item, Ref<RowView> shown) {
            name(item, shown);
            if (item == 3)
            {
                isReady = true;
                late.Event();
            }
        });
    EXPECT_EQ(load.Status(), TaskStatus::Done);
    EXPECT_EQ(order(), "Header 1 2 3 ");
}

TEST_F(Screens, ClosedScreensReturnToPreviousOnes)
{
    const auto shown = UIManager::ShowScreenSequence(/*rootFirstScreen=*/true, /*queueLastScreen=*/false, {a, b, c});
    EXPECT_TRUE(shown.Result());
    EXPECT_EQ(ScreenChain(), "CBA");
    EXPECT_EQ(UIManager::RootScreenType(), EnumScreenType::None) << "no controller should be set";
    EXPECT_EQ(TakeEvents(), "+C");
    EXPECT_TRUE(c.TryCloseScreen().Result());
    EXPECT_EQ(ScreenChain(), "BA");
    EXPECT_EQ(TakeEvents(), "-C +B");
    c.ShowScreen(Queued);
    EXPECT_TRUE(c.ReturnToRootScreen().Result());
    EXPECT_EQ(ScreenChain(), "A");
    EXPECT_TRUE(UIManager::TryCloseAllScreens().Result());
    EXPECT_FALSE(UIManager::Screen());
    EXPECT_THROW(UIManager::ShowScreenSequence(true, true, {a}).Result(), std::invalid_argument); // needs two
}

TEST_F(Screens, ReopenedScreensFormNoRing)
{
    a.ShowScreen(Queued);
    b.ShowScreen(Queued);
    a.ShowScreen(Queued);
    EXPECT_EQ(ScreenChain(), "AB");
    a.QueueScreen(Queued);
    EXPECT_EQ(ScreenChain(), "AB");
    a.CloseScreen();
    EXPECT_EQ(ScreenChain(), "B");

    Page newer("N", EnumScreenType::Login); // of the same type as A
    a.ShowScreen(Queued);
    newer.ShowScreen(Queued);
    newer.CloseScreen();
    EXPECT_EQ(ScreenChain(), "B");
}

TEST_F(Screens, ScreensMayRefuseToClose)
{
    a.ShowScreen(Root);
    b.ShowScreen(Queued);
    b.question.emplace();
    const auto first = a.ShowScreenAsync(Queued, false), second = a.ShowScreenAsync(Queued, false);
    EXPECT_FALSE(second.Result());
    b.question->Set(false);
    EXPECT_FALSE(first.Result());
    EXPECT_EQ(ScreenChain(), "BA"); // as it was

    b.question.emplace();
    const auto waiting = b.TryCloseScreen();
    b.CloseScreenForced();
    EXPECT_FALSE(waiting.Result());
    EXPECT_EQ(ScreenChain(), "A");
    EXPECT_EQ(TakeEvents(), "+A -A +B -B +A");
    b.question->Set(true);
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Toolkit, InputStopsAtScreen)
{
    using namespace InputSystem;
    const auto root = Object::Create("Root");
    const Ref<PageView> parentView = root->Add<PageView>(), childView = Object::Create("Child", root)->Add<PageView>();
    parentView->RecacheChildren();
    std::vector<EnumCommand> commands{EnumCommand::None, EnumCommand::None};
    InputNode::Axes axes{{1, 0}};
    auto cursor = EnumCursorResult::Ignore;
    DestroyNow(childView->Host()); // the parent still has it in its list, and must skip it
    parentView->TranslateInput(commands, axes, cursor);
    EXPECT_TRUE(commands.empty());
    EXPECT_FALSE(axes);
    EXPECT_EQ(cursor, EnumCursorResult::ShowCursor);
}

TEST_F(Toolkit, LastChildGetsInputFirst)
{
    const auto root = Object::Create("Root")->Add<Node>();
    for (const char* name : {"A", "B", "C"})
        Object::Create(name, root->Host())->Add<Node>();
    root->RecacheChildren();
    root->CheckDuplicateChildren();
    std::vector commands{InputSystem::EnumCommand::None};
    InputSystem::InputNode::Axes axes;
    auto cursor = InputSystem::EnumCursorResult::Ignore;
    root->TranslateInput(commands, axes, cursor);
    EXPECT_EQ(TakeEvents(), "C") << "the last child should block the command";
}

TEST_F(Toolkit, CanvasScaleFitsAspectRatio)
{
    const Ref<Canvas> canvas = Object::Create("Canvas")->Add<Canvas>();
    canvas->Host()->Add<UIScaleAspectSwitcher>();
    for (const auto& [width, height, scale] : {std::tuple(1920, 1080, 1.5f), {720, 1280, 0.5625f}, {2400, 1080, 1.5f}})
    {
        Canvas::SetScreen({width, height});
        EXPECT_EQ(canvas->Scale(), scale);
    }
    Canvas::SetScreen(Canvas::Reference);
}

TEST_F(Toolkit, ButtonTogglesPanel)
{
    const Ref<Object> menu = Object::Create("Menu"), list = Object::Create("List", menu);
    list->Add<OnGameobjectDisabled>()->OnDisabledEvent.Add(*menu, [] { RecordEvent("hidden"); });
    const Ref<Button> button = menu->Add<Button>();
    button->Clicked.Add(*menu, [] { RecordEvent("replaced"); });
    menu->Add<TogglePanel>()->DropDownPanelObj = list;
    button->Click();
    EXPECT_FALSE(list->Active());
    button->Click();
    EXPECT_TRUE(list->Active());
    EXPECT_EQ(TakeEvents(), "hidden");
}
