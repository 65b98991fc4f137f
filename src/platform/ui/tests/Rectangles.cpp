#include "testing/Fakes.h"
#include "ui/Blank.h"
#include "ui/Button.h"
#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include <fmt/format.h>

namespace Platform::Testing
{
struct Rectangles : SceneTest
{
    void SetUp() override { Canvas::SetScreen({1280, 720}); }
    static Rectangle& Make(const char* name, Ref<Object> parent, const char* text)
    {
        auto& made = *Object::Create(name, parent)->Add<Rectangle>();
        EXPECT_TRUE(made.Read(text)) << text;
        return made;
    }
    Ref<Canvas> canvas = Object::Create("Canvas")->Add<Canvas>();
    Ref<Object> top = canvas->Host();
};

// Returns the lower left and the upper right corner on the screen.
std::string CornersOf(const Rectangle& r)
{
    const auto corners = r.Corners();
    return fmt::format("{:g} {:g} {:g} {:g}", corners[0].x, corners[0].y, corners[2].x, corners[2].y);
}

TEST_F(Rectangles, ShortNotationSetsArea)
{
    const struct
    {
        const char *text, *corners; // lower left, upper right
    } rows[] = {
        {"fill", "0 0 1280 720"},
        {"fill 8", "8 8 1272 712"},
        {"fill 24 68 10 16", "24 16 1270 652"},
        {"top right 24 16 200x56", "1056 648 1256 704"},
        {"left 10 5 20x20", "10 355 30 375"},
        {"bottom 0 12 *x40", "0 12 1280 52"},
        {"top left 12 0 100x* pivot 0 1", "12 0 112 720"},
        {"area 0.5 0 1 1 4", "644 4 1276 716"},
        {"600x300", "340 210 940 510"},
    };
    for (const auto& row : rows)
        EXPECT_EQ(CornersOf(Make("R", top, row.text)), row.corners) << row.text;

    Rectangle& kept = Make("R", top, "left 10 5 20x20");
    for (const char* wrong : {"", "fill 1 2", "fill 20x20", "20", "20x", "axb", "left 1 20x20", "nanx5",
                              "1 2 3 4 5 6x6", "area 0 0 1", "turn"})
        EXPECT_FALSE(kept.Read(wrong)) << wrong;
    EXPECT_EQ(CornersOf(kept), "10 355 30 375");
}

TEST_F(Rectangles, ChildFollowsParentAlsoWhileHidden)
{
    Rectangle& window = Make("Window", top, "600x300");
    Rectangle& close = Make("Close", window.Host(), "top right 8 8 42x42");
    Rectangle& text = Make("Text", window.Host(), "fill 20");
    close.Host()->SetActive(false);
    text.Resized.Add(text, [] { RecordEvent("resized"); });

    window.SetSize({400, 200});
    EXPECT_EQ(CornersOf(close), "790 410 832 452");
    EXPECT_EQ(text.Size(), glm::vec2(360, 160));
    EXPECT_EQ(TakeEvents(), "resized");
    window.SetPosition({100, 0});
    window.SetScale(2);
    EXPECT_EQ(CornersOf(close), "1040 460 1124 544");
    EXPECT_EQ(close.Position(), glm::vec2(-29, -29));
    EXPECT_EQ(TakeEvents(), ""); // moving and scaling cause no layout

    close.SetWorldPosition({100, 100}); // moving the object moves the rectangle
    EXPECT_EQ(CornersOf(close), "58 58 142 142");
    EXPECT_TRUE(close.Contains({58, 58}));
    EXPECT_FALSE(close.Contains({142, 100}));

    text.Host()->SetParent(top); // keeps the visible area
    EXPECT_EQ(text.Size(), glm::vec2(360, 160));
    EXPECT_EQ(CornersOf(text), "380 200 1100 520");
    text.Host()->SetParent(window.Host(), false); // keeps the values of the layout
    EXPECT_EQ(text.Host()->LocalScale(), glm::vec3(2));
}

TEST_F(Rectangles, CanvasFitsEveryScreen)
{
    Rectangle& corner = Make("Corner", top, "top right 24 16 200x56");
    const struct
    {
        glm::vec2 screen;
        float match; // 0 = fits the width, 1 = the height, WholeReference = both
        glm::vec2 units;
        const char* corner;
    } rows[] = {
        {{1920, 1080}, Canvas::WholeReference, {1280, 720}, "1584 972 1884 1056"},
        {{2400, 1080}, Canvas::WholeReference, {1600, 720}, "2064 972 2364 1056"},
        {{2048, 1536}, Canvas::WholeReference, {1280, 960}, "1689.6 1420.8 2009.6 1510.4"},
        {{2560, 720}, 0, {1280, 360}, "2112 576 2512 688"},
        {{2560, 720}, 1, {2560, 720}, "2336 648 2536 704"},
    };
    for (const auto& row : rows)
    {
        Canvas::SetScreen(row.screen);
        canvas->SetMatch(row.match);
        EXPECT_EQ(Rectangle::Of(*top)->Size(), row.units);
        EXPECT_EQ(CornersOf(corner), row.corner);
    }
}

TEST_F(Rectangles, WidgetsAvoidCameraHoleButBackgroundsReachEdges)
{
    const auto dim = Object::Create("Dim", top);
    Rectangle::GetOrAdd(*dim).Read("fill");
    dim->Add<Blank>();
    const auto button = Object::Create("Button", dim);
    Rectangle::GetOrAdd(*button).Read("left 100x100");
    button->Add<Button>();
    Device::Margins = {100, 0, 50, 20};
    Canvas::SetScreen({2400, 1080});
    EXPECT_NEAR(button->PointToWorld({Rectangle::Of(*button)->Local().min, 0}).x, 100, 0.01f);
    EXPECT_EQ(EventSystem::HitTop({50, 560})->Name, "Dim");
    EXPECT_EQ(EventSystem::HitTop({2399, 1})->Name, "Dim");
    EXPECT_EQ(EventSystem::HitTop({110, 560})->Name, "Button");

    Device::Margins = {};
    FakeDevice phone;
    Canvas::SetScreen({2400, 1080});
    EXPECT_EQ(Rectangle::Of(*top)->Size(), glm::vec2(1552, 720)) << "a wide screen has a margin of 24 on each side";
    Device::UseMachine();
    Canvas::SetScreen({1280, 720});
}

struct InvisibleGraphic final : Graphic
{
    void Draw(Painter&) override {}
};

// Returns the name and the alpha of each visible graphic, the topmost last.
std::string DescribeGraphics()
{
    struct Names final : CanvasPass
    {
        void VisitGraphic(Graphic& graphic, const GroupState& state) override
        {
            text += fmt::format("{}:{:g} ", graphic.Host()->Name, state.alpha);
        }
        std::string text;
    } names;
    Canvas::Visit(names);
    return names.text;
}

TEST_F(Rectangles, CanvasesFollowSortingOrder)
{
    const auto graphic = [](const char* name, Ref<Object> parent) {
        return Object::Create(name, parent)->Add<InvisibleGraphic>()->Host();
    };
    const auto second = Object::Create("Second")->Add<Canvas>();
    graphic("a", top);
    graphic("b", second->Host());
    const auto nested = Object::Create("Nested", top);
    nested->Add<Canvas>();
    graphic("c", nested);
    graphic("d", top);
    EXPECT_EQ(DescribeGraphics(), "a:1 c:1 d:1 b:1 "); // equal orders: later in the tree on top

    canvas->SortingOrder = 3;
    EXPECT_EQ(DescribeGraphics(), "b:1 a:1 c:1 d:1 ");
    nested->Get<Canvas>()->OverrideOrder = true;
    nested->Get<Canvas>()->SortingOrder = -7;
    const auto faded = top->Add<Group>();
    faded->Alpha = 0.5f;
    EXPECT_EQ(DescribeGraphics(), "c:0.5 b:1 a:0.5 d:0.5 ");
    nested->Add<Group>()->IgnoreParentGroups = true;
    second->SetEnabled(false);
    EXPECT_EQ(DescribeGraphics(), "c:1 a:0.5 d:0.5 ");
    canvas->SetEnabled(false); // with everything in it
    EXPECT_EQ(DescribeGraphics(), "");
    canvas->SetEnabled(true);
    Destroy(nested);
    top->Find("a")->SetActive(false);
    EXPECT_EQ(DescribeGraphics(), "d:0.5 ");
}
}
