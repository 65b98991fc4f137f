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
    int Dice(int sides) { return int(random() % uint32_t(sides)); }
    glm::vec2 Point() { return {Dice(1280), Dice(720)}; }
    Ref<Object> Any()
    {
        Ref<Object> object = top;
        while (object->ChildCount() && Dice(4))
            object = object->Child(size_t(Dice(int(object->ChildCount()))));
        return object;
    }

    // Hides, moves or destroys a random object. The handlers of most widgets call it.
    void Disturb()
    {
        const Ref<Object> victim = Any();
        if (victim == top) return;
        const int how = Dice(5);
        if (how == 0)
            Destroy(victim);
        else if (how == 1)
            victim->SetActive(!victim->Active());
        else if (how == 2)
            victim->SetParent(Any(), Dice(2) == 0);
        else if (how == 3)
            DestroyNow(victim);
        else
            victim->MoveTo(0);
    }

    void Build()
    {
        const Ref<Object> made = Object::Create("Thing", Any());
        Rectangle& place = Rectangle::GetOrAdd(*made);
        place.SetAnchors({float(Dice(3)) / 4, float(Dice(3)) / 4}, {float(2 + Dice(3)) / 4, float(2 + Dice(3)) / 4});
        place.SetOffsets({-Dice(50), -Dice(50)}, {Dice(50), Dice(50)});
        switch (Dice(12))
        {
        case 0: made->Add<Button>()->Clicked.Add(*made, [this] { Disturb(); }); break;
        case 1: made->Add<Slider>()->Changed.Add(*made, [this](float) { Disturb(); }); break;
        case 2: made->Add<Toggle>()->Changed.Add(*made, [this](bool) { Disturb(); }); break;
        case 3: made->Add<Dropdown>()->SetOptions({"a", "b", "c"}); break;
        case 4: made->Add<InputField>()->Changed.Add(*made, [this](const std::string&) { Disturb(); }); break;
        case 5: made->Add<Autocomplete>()->SetSource({"ab", "abc", "b"}); break;
        case 6: made->Add<StringList>()->SetTexts({"1", "2", "3", "4", "5", "6", "7", "8", "9"}); break;
        case 7: made->Add<ColumnLayout>(); break;
        case 8: made->Add<Joystick>()->TouchEnded.Add(*made, [this] { Disturb(); }); break;
        case 9: made->Add<Tooltip>()->Text = "A text."; break;
        case 10: made->Add<Canvas>()->OverrideOrder = Dice(2) == 0; break;
        default: made->Add<FitContent>(); break;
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
        if (Dice(3) == 0) Build();
        if (Dice(20) == 0) Disturb();
        const InputEvent::Kind kinds[] = {InputEvent::FingerDown, InputEvent::FingerMove, InputEvent::FingerMove,
                                          InputEvent::FingerUp,   InputEvent::FingerLost, InputEvent::Wheel};
        const auto kind = kinds[Dice(6)];
        Input::Post({.kind = kind, .id = Dice(3), .position = kind == InputEvent::Wheel ? glm::vec2(0, 1) : Point()});
        if (Dice(3) == 0) Input::Post({.kind = InputEvent::Text, .text = "a"});
        if (Dice(9) == 0) Input::Post({.kind = InputEvent::KeyDown, .key = Key(Dice(int(Key::Count)))});
        if (Dice(2) == 0) Frames(1, 0.05);
        if (Dice(50) == 0) Canvas::SetScreen({600 + Dice(2000), 400 + Dice(1000)});
        if (Dice(20) == 0)
        {
            painter.Begin(Canvas::Screen());
            PaintScreens(painter);
        }
        if (Dice(200) == 0) DumpScreens();
        if (Dice(500) == 0)
            while (top->ChildCount())
                Destroy(top->Child(0));
    }
    EXPECT_THAT(log.Take(), testing::Each(testing::AnyOf(testing::HasSubstr("can't stand below itself"),
                                                         testing::HasSubstr("template is missing"))))
        << "only these messages are expected";
}
}
