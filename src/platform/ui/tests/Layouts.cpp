#include "drawing/Camera.h"
#include "drawing/OcclusionFader.h"
#include "runtime/Instantiate.h"
#include "testing/Testing.h"
#include "ui/Canvas.h"
#include "ui/Label.h"
#include "ui/LabelPlacement.h"
#include "ui/Layout.h"
#include "ui/Mirror.h"
#include "ui/Panel.h"
#include <fmt/format.h>

namespace Platform::Testing
{
struct Layouts : SceneTest
{
    void SetUp() override { Canvas::SetScreen({1280, 720}); }
    Ref<Object> Make(const char* name, Ref<Object> parent, const char* rectangle)
    {
        const auto object = Object::Create(name, parent);
        EXPECT_TRUE(Rectangle::GetOrAdd(*object).Read(rectangle));
        return object;
    }
    // Returns the left edge, the top edge and the size of each child, within the parent.
    static std::string Children(const Ref<Object>& parent)
    {
        std::string text;
        const Rect room = Rectangle::Of(*parent)->Local();
        for (const auto& child : parent->Children())
        {
            const Rectangle& r = *Rectangle::Of(*child);
            const glm::vec2 at = glm::vec2(child->LocalPosition()) + glm::vec2(r.Local().min.x, r.Local().max.y);
            text += fmt::format("{:g},{:g} {:g}x{:g}  ", at.x - room.min.x, room.max.y - at.y, r.Size().x, r.Size().y);
        }
        return text;
    }
    static constexpr float MaxSteps = 4; // see LabelPlacement::Request
    Ref<Object> top = Object::Create("Canvas")->Add<Canvas>()->Host();
};

TEST_F(Layouts, RowDistributesItsWidth)
{
    const auto row = Make("row", top, "400x100");
    const auto layout = row->Add<RowLayout>();
    layout->Spacing = 10;
    layout->Padding = {20, 5, 10, 5};
    Make("a", row, "50x30");
    const auto b = Make("b", row, "100x40");
    const auto wide = b->Add<LayoutItem>();
    Frames(1);
    EXPECT_EQ(Children(row), "20,35 50x30  80,30 100x40  ");

    wide->Flexible = {1, -1};
    wide->Preferred = {100, -1};
    layout->Changed();
    Frames(1);
    EXPECT_EQ(Children(row), "20,35 50x30  80,30 310x40  ");

    wide->Minimum = {20, -1};
    Rectangle::Of(*row)->SetSize(0, 150); // too narrow for all
    Make("hidden", row, "50x50")->SetActive(false);
    Frames(1);
    EXPECT_THAT(Children(row), testing::StartsWith("20,35 50x30  80,30 60x40  "));

    layout->SetEnabled(false);
    Rectangle::Of(*row)->SetSize(0, 600);
    Frames(1);
    EXPECT_EQ(Rectangle::Of(*b)->Size().x, 60);
}

// As with the tabs and buttons of a window, some of which come and go.
TEST_F(Layouts, ReshownChildGetsItsRoomBack)
{
    const auto row = Make("row", top, "200x50");
    row->Add<RowLayout>();
    for (const char* name : {"a", "b"})
    {
        const auto framed = Make(name, row, "100x50");
        // Panels ask for their current size: while one is hidden, the other grows to 200, and must shrink again.
        framed->Add<Panel>();
        const auto item = framed->Add<LayoutItem>();
        item->Preferred = {80, -1};
        item->Flexible = {1, 0};
    }
    for (const bool isThere : {false, true})
    {
        row->Child(0)->SetActive(isThere);
        Frames(1);
    }
    EXPECT_EQ(Children(row), "0,0 100x50  100,0 100x50  ");
}

TEST_F(Layouts, ContentSizeReachesOuterLayout)
{
    const auto column = Make("column", top, "top left 0 0 300x20");
    column->Add<ColumnLayout>()->Spacing = 4;
    column->Add<FitContent>();
    const auto grid = Make("grid", column, "10x10"); // as large as its content, since no graphic keeps its size
    const auto cells = grid->Add<GridLayout>();
    cells->Cell = {64, 64};
    cells->Spacing = {2, 2};
    for (int i = 0; i < 5; ++i)
        Make("cell", grid, "1x1");
    Make("foot", column, "20x50");
    Layout::UpdateNow(*Rectangle::Of(*column));
    EXPECT_EQ(Children(column), "0,0 300x130  0,134 300x50  ");
    EXPECT_EQ(Children(grid), "0,0 64x64  66,0 64x64  132,0 64x64  198,0 64x64  0,66 64x64  ");
    Frames(1);
    cells->Columns = 2;
    cells->Changed();
    Frames(1);
    EXPECT_EQ(Rectangle::Of(*column)->Size().y, 196 + 54); // three rows of cells; the gap and the foot

    // Between two changes, other code may move the children.
    const auto foot = column->Find("foot");
    Rectangle::Of(*foot)->SetPosition({7, 7});
    Frames(2);
    EXPECT_EQ(Rectangle::Of(*foot)->Position(), glm::vec2(7, 7));
    Destroy(grid->Child(0));
    Frames(1);
    EXPECT_EQ(Rectangle::Of(*column)->Size().y, 130 + 54);
}

// As with a list that adds rows after it has grown.
TEST_F(Layouts, ObjectsAddedDuringLayoutAreArranged)
{
    const auto column = Make("column", top, "200x300");
    column->Add<ColumnLayout>();
    const auto area = Make("area", column, "100x100");
    area->Add<LayoutItem>()->Flexible = {1, 1};
    Ref<Object> row;
    Rectangle::Of(*area)->Resized.Add(*area, [&] {
        if (row || Rectangle::Of(*area)->Size().y < 300) return;
        row = Make("row", area, "fill");
        row->Add<RowLayout>();
        Make("a", row, "50x20");
        Make("b", row, "50x20");
    });
    Frames(1);
    EXPECT_EQ(Children(row), "0,140 50x20  50,140 50x20  ");
}

TEST_F(Layouts, MirrorSwapsSidesInRightToLeftLanguages)
{
    const auto card = Make("card", top, "300x100");
    card->Add<Mirror>();
    Make("icon", card, "left 10 0 50x20 pivot 0 0.5");
    const auto row = Make("row", card, "fill 100 0 20 0");
    row->Add<RowLayout>()->Spacing = 5;
    Make("a", row, "30x100");
    Make("b", row, "40x100");
    const auto keys = Make("keys", row, "50x100");
    keys->Add<Mirror>()->Off = true;
    const auto name = Make("name", keys, "left 2 0 20x10");
    Frames(1);
    const std::string cards = Children(card), rows = Children(row);
    EXPECT_EQ(cards, "10,40 50x20  100,0 180x100  ");

    Mirror::Switch(true);
    Frames(1);
    const std::string turned = "240,40 50x20  20,0 180x100  ";
    EXPECT_EQ(Children(card), turned);
    EXPECT_EQ(Children(row), "150,0 30x100  105,0 40x100  50,0 50x100  ");
    EXPECT_EQ(Children(keys), "2,45 20x10  ");
    EXPECT_EQ(Children(Instantiate(card, top)), turned);
    const auto icon = Rectangle::Of(*card->Find("icon"));
    EXPECT_EQ(icon->Position(), glm::vec2(10, 0)); // positions are given as if it weren't mirrored
    icon->SetPosition({15, 0});
    EXPECT_EQ(Children(card), "235,40 50x20  20,0 180x100  ");
    icon->SetPosition({10, 0});
    name->SetParent(card); // keeps its position on the screen
    EXPECT_EQ(Children(card), turned + "72,45 20x10  ");
    name->SetParent(keys);

    Mirror::Switch(false);
    Frames(1);
    EXPECT_EQ(Children(card), cards);
    EXPECT_EQ(Children(row), rows);
    EXPECT_EQ(Children(keys), "2,45 20x10  ");
}

TEST_F(Layouts, TextFollowsReadingDirection)
{
    const auto card = Make("card", top, "300x100");
    card->Add<Mirror>();
    const auto label = Make("label", card, "fill")->Add<Label>();
    const auto side = [&](const char* text, TextPosition position) {
        label->SetText(text);
        label->SetTextPosition(position);
        return label->TextArea().Centre().x < 0 ? "left" : "right";
    };
    for (const bool arabic : {false, true, false})
    {
        Mirror::Switch(arabic);
        EXPECT_STREQ(side("Westmark", TextPosition::Left), arabic ? "right" : "left");
        EXPECT_STREQ(side("Lv. 62", TextPosition::Right), arabic ? "left" : "right");
        // Arabic letters, which are read from the right in any language.
        EXPECT_STREQ(side("\u0628\u0628", TextPosition::Left), "right");
        EXPECT_STREQ(side("\u0628\u0628", TextPosition::Right), arabic ? "left" : "right");
    }
}

TEST_F(Layouts, CopyBelowMirrorIsMirrored)
{
    const Ref<Object> sample = Object::Create("Sample"), card = Object::Create("Card");
    Rectangle::GetOrAdd(*sample).Read("fill");
    Rectangle::GetOrAdd(*Object::Create("Corner", sample)).Read("top left 10 20 30x40");
    Rectangle::GetOrAdd(*card).Read("200x100");
    card->Add<Mirror>();
    Mirror::Switch(true);
    const Ref<Object> copy = Instantiate(sample, card);
    EXPECT_EQ(Rectangle::Of(*copy->Find("Corner"))->Corners()[3].x, 90); // 10 from the right edge
    Mirror::Switch(false);
    EXPECT_EQ(Rectangle::Of(*copy->Find("Corner"))->Corners()[0].x, -90);
}

TEST_F(Layouts, WorldTextsKeepApartBelowUpperLimit)
{
    const float previousMaxY = std::exchange(LabelPlacement::MaxY, 100.0f);
    // Four texts of height 10 ask for the same area: where do they go?
    const struct
    {
        float bottom; // of the requested area
        std::vector<int> offsets;
    } rows[] = {{75, {0, 10, -10, -20}}, {95, {-5, -15, -25, -35}}};
    for (const auto& row : rows)
    {
        LabelPlacement labels[4];
        std::vector<int> offsets;
        for (LabelPlacement& label : labels)
            label.Request({{0, row.bottom}, {30, row.bottom + 10}}, {}, 0, MaxSteps);
        Frames(1, 0.02);
        for (const LabelPlacement& label : labels)
            offsets.push_back(int(std::lround(label.OffsetY())));
        EXPECT_EQ(offsets, row.offsets) << row.bottom;
    }
    // `endless`: as for a character right beside the camera; so large that adding the gap changes nothing.
    LabelPlacement small, endless;
    small.Request({{0, -0.2f}, {30, 10}}, {});
    endless.Request({{-1042703, -577138}, {4640519, 4640519}}, {}, 0, MaxSteps);
    Frames(1, 0.02);
    EXPECT_EQ(endless.Opacity(), 0) << "a text without a free area is hidden";
    LabelPlacement::MaxY = previousMaxY;
}

TEST_F(Layouts, WorldTextsDontCoverPlayer)
{
    const Ref<Camera> camera = Object::Create("Eye")->Add<Camera>();
    OcclusionFader::Target = {0, 0, 8};
    const glm::vec2 chest = camera->ToSurface(*OcclusionFader::Target);
    LabelPlacement name, otherName, damage;
    const auto request = [&](LabelPlacement& label, float aboveChest, float priority, float maxSteps) {
        const glm::vec2 bottom = chest + glm::vec2(0, aboveChest);
        label.Request({bottom - glm::vec2(10, 0), bottom + glm::vec2(10, 10)}, *OcclusionFader::Target, priority,
                      maxSteps);
    };
    for (int i = 0; i < 20; ++i)
    {
        request(name, 0, LabelPlacement::PlayerPriority, 0);
        request(otherName, -20, 0, 0);
        request(damage, 200, 0, MaxSteps);
        Frames(1, 0.02);
    }
    EXPECT_EQ(name.Opacity(), 1) << "the player's own texts may cover the character";
    EXPECT_EQ(otherName.Opacity(), 0);
    EXPECT_EQ(damage.OffsetY(), 0);
    request(name, 200, LabelPlacement::PlayerPriority, 0);
    request(damage, 200, 0, MaxSteps);
    Frames(1, 0.02);
    EXPECT_GE(damage.OffsetY(), 10) << "the number makes way at once";
    OcclusionFader::Target.reset();
}

TEST_F(Layouts, WorldTextsDontFlicker)
{
    OcclusionFader::Target = glm::vec3(0);
    LabelPlacement first, second;
    enum Areas { Same, Apart };
    // Requests areas for both texts, at these distances from the player, for some frames. Returns their opacities.
    const auto request = [&](int frames, float firstDistance, float secondDistance, Areas areas) {
        const float secondLeft = areas == Apart ? 40 : 0;
        for (int i = 0; i < frames; ++i)
        {
            first.Request({{0, 0}, {30, 10}}, {firstDistance, 0, 0});
            second.Request({{secondLeft, 0}, {secondLeft + 30, 10}}, {secondDistance, 0, 0});
            Frames(1, 0.02);
        }
        return std::pair(first.Opacity(), second.Opacity());
    };
    EXPECT_EQ(request(1, 5, 6, Same), std::pair(1.0f, 0.0f)) << "a new text appears at once";
    EXPECT_EQ(request(50, 6.2f, 6, Same), std::pair(1.0f, 0.0f))
        << "of two texts at about the same distance, the visible one stays";
    EXPECT_EQ(request(1, 5, 6, Apart).second, 1) << "a text that never had a free area appears at once, too";
    EXPECT_EQ(request(2, 5, 6, Same).second, 1) << "a text stays if it has no free area only for a moment";
    EXPECT_EQ(request(50, 5, 6, Same).second, 0);
    EXPECT_EQ(request(10, 5, 6, Apart).second, 0) << "a text stays hidden if it has a free area only for a moment";
    EXPECT_EQ(request(50, 5, 6, Apart).second, 1);
    OcclusionFader::Target.reset();
}
}
