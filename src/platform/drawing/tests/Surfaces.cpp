#include "drawing/Surface.h"
#include "drawing/tests/ThemePage.h"
#include "testing/Testing.h"
#include <cstdlib>

namespace Platform
{
using namespace Testing;

struct Surfaces : testing::Test
{
    static void SetUpTestSuite() { ASSERT_TRUE(Surface::Open({})); }
    static void TearDownTestSuite() { Surface::Close(); }
};

// With CORVANE_PICTURES set to a folder, the page can be looked at there.
TEST_F(Surfaces, TheSamePageTwiceGivesTheSameBytes)
{
    Painter painter;
    const auto draw = [&] {
        painter.Begin(Surface::Size());
        DrawThemePage({Surface::Size(), painter});
        Surface::Begin();
        Surface::Draw(painter);
        Surface::End();
        return Surface::Pixels();
    };
    const std::vector<Colour> first = draw();
    EXPECT_EQ(first, draw());
    EXPECT_EQ(first.size(), 1280u * 720u);
    if (const char* folder = std::getenv("CORVANE_PICTURES")) Surface::SavePicture(std::string(folder) + "/theme.png");
}
}
