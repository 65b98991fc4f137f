#include "drawing/Theme.h"
#include "testing/Testing.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;

struct Themes : testing::Test
{
    CapturedLog log;
};

TEST_F(Themes, LoadChangesExistingReferences)
{
    const FrameStyle& frame = Theme::Frame("test.box"); // not there yet
    const Colour& colour = Theme::Colour("test.colour");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("Theme.Frame(test.box)"), HasSubstr("Theme.Colour(test.colour)")));
    Theme::Frame("test.box");
    EXPECT_THAT(log.Take(), ElementsAre()) << "logged only once";

    ASSERT_TRUE(Theme::Load("<tokens><colour name='test.colour' value='#102030'/></tokens>",
                            "<frames><frame name='test.box' label='test.colour:50'><box inset='2' right='5' "
                            "height='10' fill='test.colour, #FFFFFF:0 70' "
                            "border='edge'/></frame></frames>"));
    EXPECT_EQ(colour, Colour(0x10, 0x20, 0x30));
    EXPECT_EQ(frame.label, Colour(0x10, 0x20, 0x30, 128));
    ASSERT_EQ(frame.layers.size(), 2u); // the fill, and its border
    const FrameLayer& fill = frame.layers[0];
    // With a height but neither top nor bottom, the box is centred vertically.
    EXPECT_EQ(fill.min, glm::vec2(2, -5));
    EXPECT_EQ(fill.max, glm::vec2(-5, 5));
    EXPECT_EQ(fill.anchorMin, glm::vec2(0, 0.5f));
    EXPECT_EQ(fill.fill.positions[1], 0.7f);
    EXPECT_EQ(frame.layers[1].borders[2], 1); // borders are one unit wide
    ASSERT_TRUE(Theme::Load("<tokens/>", "<frames><frame name='test.box'/><frame name='test.box'/></frames>"));
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("test.box is there twice")));
}

TEST_F(Themes, BrokenFileIsReportedAndChangesNothing)
{
    const Colour before = Theme::Colour("brass");
    constexpr const char* Tokens = "<tokens><colour name='brass' value='#010203'/></tokens>";
    const std::pair<const char*, const char*> rows[] = {
        {"<frames><frame name='a'><box fill='nowhere'/></frame></frames>", "frame a: no colour is called \"nowhere\""},
        {"<frames><frame name='a'><box fill='brass' radius='1 2'/></frame></frames>",
         "frame a: \"1 2\" should be one number or four"},
        {"<frames><frame name='a' from='later'/></frames>", "frame a: \"later\" comes later or never"},
        {"<frames><frame", "at character"}}; // invalid XML: the parser's message, and where it stopped
    for (const auto& [frames, reason] : rows)
    {
        EXPECT_FALSE(Theme::Load(Tokens, frames));
        EXPECT_THAT(log.Take(), ElementsAre(HasSubstr(reason)));
    }
    EXPECT_EQ(Theme::Colour("brass"), before);
}
