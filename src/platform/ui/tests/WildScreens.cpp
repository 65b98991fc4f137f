#include "drawing/ScreenPass.h"
#include "testing/Fingers.h"
#include "ui/Autocomplete.h"
#include "ui/Canvas.h"
#include "ui/Dropdown.h"
#include "ui/Joystick.h"
#include "ui/ScreenDump.h"
#include "ui/Slider.h"
#include "ui/Toggle.h"
#include "ui/Tooltip.h"
#include <random>

namespace Platform::Testing
{
struct WildScreens : SceneTest
{
    void TearDown() override
    {
        Input::Clear();
        SceneTest::TearDown();
    }
    int RandomBelow(int end) { return int(random() % uint32_t(end)); }
    glm::vec2 RandomPoint() { return {RandomBelow(1280), RandomBelow(720)}; }
    Ref<Object> RandomObject()
    {
        Ref<Object> object = top;
        while (object->ChildCount() && RandomBelow(4))
            object = object->Child(size_t(RandomBelow(int(object->ChildCount()))));
        return object;
    }

    // Hides, moves or destroys a random object. Most widgets do this when they are used.
    void DisturbRandomObject()
    {
        const Ref<Object> object = RandomObject();
        if (object == top) return;
        switch (RandomBelow(5))
        {
        case 0: Destroy(object); break;
        case 1: object->SetActive(!object->Active()); break;
        case 2: object->SetParent(RandomObject(), RandomBelow(2) == 0); break;
        case 3: DestroyNow(object); break;
        default: object->MoveTo(0); break;
        }
    }

    void AddRandomWidget()
    {
        const Ref<Object> object = Object::Create("Thing", RandomObject());
        Rectangle& rectangle = Rectangle::GetOrAdd(*object);
        rectangle.SetAnchors({float(RandomBelow(3)) / 4, float(RandomBelow(3)) / 4},
                             {float(2 + RandomBelow(3)) / 4, float(2 + RandomBelow(3)) / 4});
        rectangle.SetOffsets({-RandomBelow(50), -RandomBelow(50)}, {RandomBelow(50), RandomBelow(50)});
        switch (RandomBelow(12))
        {
        case 0: object->Add<Button>()->Clicked.Add(*object, [this] { DisturbRandomObject(); }); break;
        case 1: object->Add<Slider>()->Changed.Add(*object, [this](float) { DisturbRandomObject(); }); break;
        case 2: object->Add<Toggle>()->Changed.Add(*object, [this](bool) { DisturbRandomObject(); }); break;
        case 3: object->Add<Dropdown>()->SetOptions({"a", "b", "c"}); break;
        case 4:
            object->Add<InputField>()->Changed.Add(*object, [this](const std::string&) { DisturbRandomObject(); });
            break;
        case 5: object->Add<Autocomplete>()->SetSource({"ab", "abc", "b"}); break;
        case 6: object->Add<StringList>()->SetTexts({"1", "2", "3", "4", "5", "6", "7", "8", "9"}); break;
        case 7: object->Add<ColumnLayout>(); break;
        case 8: object->Add<Joystick>()->TouchEnded.Add(*object, [this] { DisturbRandomObject(); }); break;
        case 9: object->Add<Tooltip>()->Text = "A text."; break;
        case 10: object->Add<Canvas>()->OverrideOrder = RandomBelow(2) == 0; break;
        default: object->Add<FitContent>(); break;
        }
    }

    std::mt19937 random{10};
    Ref<Object> top = Object::Create("Canvas")->Add<Canvas>()->Host();
};

TEST_F(WildScreens, ScreensSurviveRandomInput)
{
    Canvas::SetScreen({1280, 720});
    Painter painter;
    for (int step = 0; step < 6000; ++step)
    {
        if (RandomBelow(3) == 0) AddRandomWidget();
        if (RandomBelow(20) == 0) DisturbRandomObject();
        const InputEvent::Kind kinds[] = {InputEvent::FingerDown, InputEvent::FingerMove, InputEvent::FingerMove,
                                          InputEvent::FingerUp,   InputEvent::FingerLost, InputEvent::Wheel};
        const auto kind = kinds[RandomBelow(6)];
        Input::Post({.kind = kind,
                     .id = RandomBelow(3),
                     .position = kind == InputEvent::Wheel ? glm::vec2(0, 1) : RandomPoint()});
        if (RandomBelow(3) == 0) Input::Post({.kind = InputEvent::Text, .text = "a"});
        if (RandomBelow(9) == 0) Input::Post({.kind = InputEvent::KeyDown, .key = Key(RandomBelow(int(Key::Count)))});
        if (RandomBelow(2) == 0) Frames(1, 0.05);
        if (RandomBelow(50) == 0) Canvas::SetScreen({600 + RandomBelow(2000), 400 + RandomBelow(1000)});
        if (RandomBelow(20) == 0)
        {
            painter.Begin(Canvas::Screen());
            PaintScreens(painter);
        }
        if (RandomBelow(200) == 0) DumpScreens();
        if (RandomBelow(500) == 0)
            while (top->ChildCount())
                Destroy(top->Child(0));
    }
    EXPECT_THAT(log.Take(), testing::Each(testing::AnyOf(testing::HasSubstr("can't stand below itself"),
                                                         testing::HasSubstr("template is missing"))))
        << "only these messages are expected";
}
}
