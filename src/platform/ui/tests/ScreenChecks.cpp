#include "assets/Template.h"
#include "testing/Fakes.h"
#include "testing/TestCatalogue.h"
#include "ui/Canvas.h"
#include "ui/ScreenCheck.h"
#include "ui/Widgets.h"
#include <fmt/ranges.h>

namespace Platform::Testing
{
struct ScreenChecks : SceneTest
{
    void SetUp() override { Canvas::SetScreen({1280, 720}); }
};

TEST_F(ScreenChecks, CheckFindsUnusableWidgets)
{
    constexpr struct
    {
        const char *things, *fault;
    } rows[] = {
        {R"(<object name="A" rectangle="top left 0 0 80x40"><Button/></object>)", ""},
        {R"(<object name="A" rectangle="bottom 0 -20 80x40"><Button/></object>)", "Canvas/Window/A leaves Window"},
        // Clipped by the scroll area.
        {R"(<object rectangle="fill"><ScrollArea/><object name="A" rectangle="bottom 0 -20 80x40"><Button/></object></object>)",
         ""},
        {R"(<object name="A" rectangle="left -600 0 80x40"><Button/></object>)", "Canvas/Window/A leaves the screen"},
        {R"(<object name="A" rectangle="80x40"><Button/></object><object name="B" rectangle="60 0 80x40"><Toggle/></object>)",
         "Canvas/Window/A and Canvas/Window/B overlap"},
        // Hidden below the panel.
        {R"(<object name="A" rectangle="80x40"><Button/></object><object rectangle="fill"><Panel/><object rectangle="80x40"><Toggle/></object></object>)",
         ""},
        // Only the rectangles overlap, not the circle.
        {R"(<object name="A" rectangle="80x80"><Button Style="round"/></object><object name="B" rectangle="50 50 40x40"><Button/></object>)",
         ""},
    };
    RegisterWidgets();
    TestCatalogue files;
    for (const auto& row : rows)
        files.Add(
            fmt::format("{}.xml", &row - rows), "template",
            fmt::format(R"(<object name="Window" rectangle="400x200"><Panel Style="window"/>{}</object>)", row.things));
    files.Use();
    const Ref<Object> canvas = Object::Create("Canvas")->Add<Canvas>()->Host();
    for (const auto& row : rows)
    {
        const Ref<Object> window = Instantiate(Assets::LoadNow<Template>(fmt::format("{}.xml", &row - rows)), canvas);
        EXPECT_EQ(fmt::format("{}", fmt::join(FindScreenFaults(), "; ")), row.fault) << row.things;
        DestroyNow(window);
    }
}
}
