#include "core/LayerExtensions.h"
#include "core/UIExtensions.h"
#include "testing/Testing.h"
#include "ui/Canvas.h"

namespace GameMain
{
using Screens = Platform::Testing::SceneTest;

TEST_F(Screens, RectanglesAreMovedBackOntoScreen)
{
    Canvas::SetScreen(Canvas::Reference); // 1280 x 720
    const struct
    {
        glm::vec2 position, corrected; // of the middle
        glm::vec2 size = {100, 50};
        float scale = 1, margin = 0;
    } rows[] = {
        {{10, 300}, {50, 300}},
        {{1260, 710}, {1230, 695}},
        {{52.5f, 300}, {52, 300}}, // half pixels are rounded to even
        {{53.5f, 300}, {54, 300}},
        {{0, 300}, {1000, 300}, {2000, 50}}, // too wide: the left edge counts
        {{0, 0}, {60, 35}, {40, 15}, 2, 10}, // margins grow with the scale
    };
    for (const auto& row : rows)
    {
        const auto object = Object::Create("Window");
        Rectangle& window = Rectangle::GetOrAdd(*object);
        window.SetSize(row.size);
        window.SetScale(row.scale);
        object->SetPosition({row.position, 7});
        CorrectPositionResolution(window, {row.margin, row.margin, row.margin, row.margin});
        EXPECT_EQ(object->Position(), glm::vec3(row.corrected, 0));
    }

    const auto object = Object::Create("Window"), other = Object::Create("Larger");
    Rectangle &window = Rectangle::GetOrAdd(*object), &larger = Rectangle::GetOrAdd(*other);
    window.SetSize({100, 50});
    larger.SetSize({200, 80});
    window.SetWorldPosition({10, 300});
    EXPECT_EQ(GetDistanceToBorders(window, nullptr, {}), (DisplayRect{-40, 1220, 395, 275}));
    EXPECT_EQ(GetDistanceToBorders(window, &larger, {}), (DisplayRect{-40, 1120, 365, 275}));
    PlaceRelativeToCenter(window, {-1, -1});
    EXPECT_EQ(window.WorldPosition(), glm::vec2(50, 25));
    SetInCenter(window);
    EXPECT_EQ(window.WorldPosition(), glm::vec2(640, 360));
    SetUIRectParent(window, larger);
    EXPECT_EQ(window.Size(), larger.Size());
    EXPECT_EQ(window.WorldPosition(), larger.WorldPosition());
    EXPECT_EQ(ActiveChildCount(*other), 2); // counts the object itself, too

    SetLayer(*other, 5, /*includeChildren*/ true);
    EXPECT_EQ(object->Layer, 5);
    EXPECT_EQ(GetOrAddComponent<Image>(*object), GetOrAddComponent<Image>(window));
    EXPECT_EQ(SetText(*GetOrAddComponent<Label>(*object), "a", {1, -1, 0.5f, 2}).Text(), "<color=#FF0080FF>a</color>");
}

TEST_F(Screens, SlotTypesHaveTheirWindow)
{
    EXPECT_EQ(SlotTypeToInventoryType(SLOT_TYPE_SAFEBOX), RESERVED_WINDOW); // none: only the two bags have one
    EXPECT_EQ(SlotTypeToInventoryType(SLOT_TYPE_DRAGON_SOUL_INVENTORY), DRAGON_SOUL_INVENTORY);
    // Worn dragon souls are in the cells 248 to 265 of the bag's window.
    EXPECT_TRUE(IsDragonSoulEquipmentSlot(INVENTORY, 248) && IsDragonSoulEquipmentSlot(INVENTORY, 265));
    EXPECT_FALSE(IsDragonSoulEquipmentSlot(INVENTORY, 266) || IsDragonSoulEquipmentSlot(EQUIPMENT, 250));
}
}
