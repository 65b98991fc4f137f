#include "drawing/Surface.h"
#include "testing/Fingers.h"
#include "ui/BackButton.h"
#include "ui/Canvas.h"
#include "ui/InputField.h"
#include <fmt/format.h>

namespace Platform::Testing
{
struct InvisibleGraphic final : Graphic
{
    void Draw(Painter&) override {}
};

// Reports its events, with the name of its object.
struct EventRecorder : Component
{
    void Record(const char* event) const { RecordEvent(fmt::format("{}.{}", Host()->Name, event)); }
};
struct PressRecorder final : EventRecorder, PressHandler, ClickHandler
{
    void PointerDown(const PointerEvent&) override { Record("down"); }
    void PointerUp(const PointerEvent&) override { Record("up"); }
    void PointerClick(const PointerEvent&) override
    {
        Record("click");
        if (destroyedByClick) Destroy(destroyedByClick);
    }
    Ref<Object> destroyedByClick;
};
struct ParentHider final : Component, ClickHandler
{
    void PointerClick(const PointerEvent&) override { Host()->Parent()->SetActive(false); }
};
struct DragRecorder final : EventRecorder, DragHandler
{
    void BeginDrag(const PointerEvent&) override { Record("begin"); }
    void Drag(const PointerEvent& e) override { Record(fmt::format("drag({:g},{:g})", e.delta.x, e.delta.y).c_str()); }
    void EndDrag(const PointerEvent&) override { Record("end"); }
};
struct HoverRecorder final : EventRecorder, HoverHandler, MoveHandler
{
    void PointerEnter(const PointerEvent&) override { Record("enter"); }
    void PointerExit(const PointerEvent&) override { Record("exit"); }
    void PointerMove(const PointerEvent&) override { Record("move"); }
};
struct LongPressRecorder final : EventRecorder, LongPressHandler
{
    void LongPress(const PointerEvent&) override { Record("held"); }
    void LongPressEnd(const PointerEvent&) override { Record("let"); }
};

struct Pointers : SceneTest
{
    void SetUp() override { Canvas::SetScreen({1280, 720}); }
    void TearDown() override
    {
        Input::Clear();
        SceneTest::TearDown();
    }
    // Creates an object with an invisible graphic and these components.
    template<class... T> Ref<Object> Make(const char* name, Ref<Object> parent, const char* rectangle)
    {
        const auto object = Object::Create(name, parent);
        Rectangle::GetOrAdd(*object).Read(rectangle);
        object->Add<InvisibleGraphic>();
        (object->Add<T>(), ...);
        return object;
    }
    Ref<Object> top = Object::Create("Canvas")->Add<Canvas>()->Host();
    Finger finger, other{1};
};

TEST_F(Pointers, ReleaseGoesToObjectThatTookPress)
{
    const auto a = Make<PressRecorder>("a", top, "bottom left 0 0 100x100");
    const auto b = Make<PressRecorder>("b", top, "bottom left 200 0 100x100");
    finger.Down(a);
    EXPECT_EQ(Input::TouchCount(), 1);
    other.Down(b);
    EXPECT_EQ(TakeEvents(), "a.down b.down");
    finger.Move({250, 50});
    finger.Up();
    other.Up();
    EXPECT_EQ(TakeEvents(), "a.up b.up b.click"); // no click for a, because the finger has left it
    EXPECT_EQ(Input::TouchCount(), 0);

    Input::Post({.kind = InputEvent::MouseMove, .position = {50, 50}});
    Frames(1);
    EXPECT_EQ(TakeEvents(), "");
    Input::Post({.kind = InputEvent::MouseDown, .position = {50, 50}});
    Input::Post({.kind = InputEvent::MouseUp, .position = {50, 50}}); // within one frame
    Frames(1);
    EXPECT_EQ(TakeEvents(), "a.down a.up a.click");

    finger.Down(a);
    a->SetActive(false);
    finger.Up();
    EXPECT_EQ(TakeEvents(), "a.down");
    b->Get<PressRecorder>()->destroyedByClick = b;
    Tap(b);
    finger.Down({250, 50});
    finger.Up();
    EXPECT_EQ(TakeEvents(), "b.down b.up b.click");
}

TEST_F(Pointers, TopmostGraphicGetsEvents)
{
    const auto window = Make<PressRecorder, HoverRecorder>("window", top, "400x400");
    const auto cover = Make("cover", window, "fill 100");
    const auto button = Make<HoverRecorder>("button", cover, "50x50");
    finger.Down(button); // doesn't handle presses: the window gets them
    finger.Move({640 - 40, 360});
    EXPECT_EQ(TakeEvents(), "window.enter button.enter window.down button.exit window.move");
    finger.Up();
    EXPECT_EQ(TakeEvents(), "window.up window.click window.exit");

    const auto namesAtCentre = [&] {
        std::string names;
        for (const auto& hit : EventSystem::HitAll({640, 360}))
            names += hit.object->Name + " ";
        return names;
    };
    EXPECT_EQ(namesAtCentre(), "button cover window ");
    const auto group = cover->Add<Group>();
    group->BlocksPointer = false;
    EXPECT_EQ(namesAtCentre(), "window ");
    group->SetEnabled(false);
    top->Get<Canvas>()->SetEnabled(false);
    EXPECT_EQ(namesAtCentre(), "");
}

// A dialog covers both objects while the fingers rest on them.
TEST_F(Pointers, CoveredObjectGetsNoClick)
{
    const auto button = Make<PressRecorder>("button", top, "100x100");
    const auto slot = Make<LongPressRecorder>("slot", top, "200 0 100x100");
    finger.Down(button);
    other.Down(slot);
    Make("dialog", top, "fill");
    Frames(3, 1);
    finger.Up();
    other.Up();
    EXPECT_EQ(TakeEvents(), "button.down button.up");
}

TEST_F(Pointers, ChangedWindowIgnoresEarlierPresses)
{
    const auto window = Make("window", top, "fill"), button = Make<PressRecorder>("button", window, "100x100");
    finger.Down(button);
    EventSystem::Current()->CancelPresses(*window);
    finger.Up();
    Tap(button);
    EXPECT_EQ(TakeEvents(), "button.down button.up button.down button.up button.click");

    EventSystem::Current()->CancelPresses(*window, 1); // a window that has opened by itself
    Tap(button);
    finger.Down(button);
    Frames(12);
    finger.Up();
    EXPECT_EQ(TakeEvents(), "");
    Tap(button);
    EXPECT_EQ(TakeEvents(), "button.down button.up button.click");

    EventSystem::Current()->CancelPresses(*window, EventSystem::ExpectedContentDelay);
    Input::Post({.kind = InputEvent::FingerDown, .position = CentreOf(button)});
    Frames(1, 0.33); // drawing the window took this long
    finger.Up();
    EXPECT_EQ(TakeEvents(), "");
}

// The player keeps attacking while a window opens by itself. A single tap that comes too early doesn't make the window
// wait longer.
TEST_F(Pointers, RepeatedTapsDontAnswerNewWindow)
{
    const auto attack = Make<PressRecorder>("attack", top, "100x100");
    Tap(attack);
    EXPECT_EQ(TakeEvents(), "attack.down attack.up attack.click");
    const auto window = Make("window", top, "fill"), yes = Make<PressRecorder>("yes", window, "100x100"),
               no = Make<PressRecorder>("no", window, "200 0 100x100");
    const auto tapAndWait = [&](const Ref<Object>& button) {
        finger.Down(button);
        finger.Up();
        Frames(7, 0.1);
    };
    EventSystem::Current()->CancelPresses(*window, EventSystem::UnexpectedContentDelay);
    for (int i = 0; i < 5; ++i)
        tapAndWait(yes);
    EXPECT_EQ(TakeEvents(), "");
    Frames(4, 0.1);
    tapAndWait(yes);
    EXPECT_EQ(TakeEvents(), "yes.down yes.up yes.click");

    Frames(10, 0.1);
    EventSystem::Current()->CancelPresses(*window, EventSystem::UnexpectedContentDelay);
    tapAndWait(no);
    EXPECT_EQ(TakeEvents(), "");
    Frames(4, 0.1);
    tapAndWait(no);
    EXPECT_EQ(TakeEvents(), "no.down no.up no.click");
}

// A quick second tap is meant for the window that the first one has closed.
TEST_F(Pointers, SecondTapDoesntHitContentBelowClosedWindow)
{
    Make<PressRecorder>("below", top, "fill");
    const auto window = Make("window", top, "fill"), close = Make<ParentHider>("close", window, "100x100");
    const glm::vec2 position = CentreOf(close);
    const auto tap = [&](glm::vec2 at) {
        finger.Down(at);
        finger.Up();
    };
    tap(position);
    EXPECT_FALSE(window->Active());
    tap(position + glm::vec2(5, 5));
    EXPECT_EQ(TakeEvents(), "");
    tap(position + glm::vec2(200, 0)); // too far from the first tap to be a repetition
    EXPECT_EQ(TakeEvents(), "below.down below.up below.click") << "a tap beside the window counts at once";
    Frames(5);
    tap(position);
    EXPECT_EQ(TakeEvents(), "below.down below.up below.click");
}

// The window is closed by its cross, by another of its buttons, or by the server's answer to a button.
TEST_F(Pointers, SecondTapDoesntHitContentHoweverWindowCloses)
{
    Make<PressRecorder>("below", top, "fill");
    const auto window = Make("window", top, "fill");
    const auto cross = Make<Button, BackButton>("cross", window, "100x100"),
               ok = Make<Button>("ok", window, "200 0 100x100"), asks = Make<Button>("asks", window, "-200 0 100x100");
    for (const auto& button : {cross, ok, asks})
    {
        window->SetActive(true);
        if (button != asks)
            button->Get<Button>()->Clicked.Add(*button->Get<Button>(), [window] { window->SetActive(false); });
        Tap(button);
        EXPECT_EQ(window->Active(), button == asks);
        // The player keeps running: held keys repeat themselves.
        Input::Post({.kind = InputEvent::KeyDown, .key = Key::W});
        Frames(1, 0.01);
        window->SetActive(false);
        const glm::vec2 position = CentreOf(button);
        const auto tap = [&] {
            finger.Down(position);
            finger.Up();
            return TakeEvents();
        };
        EXPECT_EQ(tap(), "");
        Frames(5);
        EXPECT_EQ(tap(), "below.down below.up below.click");
    }
    const auto menu = Make<Button>("menu", top, "bottom left 0 0 100x100");
    menu->Get<Button>()->Clicked.Add(*menu->Get<Button>(), [window] { window->SetActive(false); });
    for (const bool isByKey : {false, true})
    {
        window->SetActive(true);
        Frames(5);
        Tap(asks);
        if (isByKey)
            Input::Post({.kind = InputEvent::KeyDown, .key = Key::Back});
        else
            Tap(menu);
        Frames(1);
        EXPECT_FALSE(window->Active());
        TakeEvents();
        finger.Down(CentreOf(asks));
        finger.Up();
        EXPECT_EQ(TakeEvents(), "below.down below.up below.click")
            << "after closing it in another way, the player means the content below";
    }
}

TEST_F(Pointers, SecondTapDoesntHitContentThatFirstTapOpened)
{
    const auto pages = Make("pages", top, "fill"), next = Make<PressRecorder>("next", pages, "100x100"),
               stick = Make<PressRecorder>("stick", top, "300 0 50x50"),
               cover = Make<PressRecorder>("cover", top, "100x100");
    const glm::vec2 position = CentreOf(next);
    // Taps during a frame of that many seconds, as when drawing the new content takes long.
    const auto tap = [&](double frameTime = 0.01) {
        Input::Post({.kind = InputEvent::FingerDown, .position = finger.position = position});
        Frames(1, frameTime);
        finger.Up();
        return TakeEvents();
    };
    for (const double frameTime : {0.01, 0.1, 0.33})
    {
        cover->SetActive(false);
        Frames(5);
        EXPECT_EQ(tap(), "next.down next.up next.click");
        cover->SetActive(true); // by the server's answer
        Frames(1, 0.01);
        other.Down(stick);
        other.Up();
        TakeEvents();
        EXPECT_EQ(tap(frameTime), "") << frameTime;
        Frames(3);
        EXPECT_EQ(tap(), "cover.down cover.up cover.click") << frameTime;
    }
    cover->SetActive(false);
    Frames(5);
    tap();
    finger.Down(position);
    cover->SetActive(true); // while the finger of the second tap is down
    Frames(1, 0.01);
    finger.Up();
    TakeEvents();
    EXPECT_EQ(tap(), "") << "a third tap doesn't hit it either";
    cover->SetActive(false);
    Frames(5);
    for (const auto& gone : {next, pages})
    {
        tap();
        gone->SetActive(false); // while the next page is fetched
        Frames(1, 0.01);
        gone->SetActive(true);
        EXPECT_EQ(tap(), "next.down next.up next.click");
        Frames(5);
    }
    Frames(5);
    tap();
    cover->SetActive(true); // or something covered it meanwhile
    Frames(1, 0.01);
    cover->SetActive(false);
    EXPECT_EQ(tap(), "next.down next.up next.click");
}

TEST_F(Pointers, QuickTapsHitUnchangedTargets)
{
    const auto list = Make<DragRecorder>("list", top, "400x400"), one = Make<PressRecorder>("1", list, "50x50"),
               two = Make<PressRecorder>("2", list, "50 0 50x50");
    for (const auto& key : {one, one, two, one})
        Tap(key);
    EXPECT_EQ(TakeEvents(), "1.down 1.up 1.click 1.down 1.up 1.click 2.down 2.up 2.click 1.down 1.up 1.click");
    finger.Down({640, 500});
    Rectangle::GetOrAdd(*one).Read("50 0 50x50"); // rows follow the finger
    Rectangle::GetOrAdd(*two).Read("50x50");
    finger.Move({690, 500});
    finger.Up();
    TakeEvents();
    Tap(two);
    EXPECT_EQ(TakeEvents(), "2.down 2.up 2.click") << "the player has moved it there";
}

TEST_F(Pointers, DialogKeepsFocusAtSecondTap)
{
    const auto button = Make<Button>("message", top, "100x100"), dialog = Make("dialog", top, "0 300 400x100");
    Make<BackButton>("cancel", dialog, "50x50"); // as in the game's dialogs; nothing presses it here
    const auto field = Make<InputField>("field", dialog, "100x50")->Get<InputField>();
    button->Get<Button>()->Clicked.Add(*field, [field, button] {
        field->Focus();
        button->SetActive(false); // the dialog replaces it
    });
    for (int i = 0; i < 2; ++i)
        Tap(button);
    EXPECT_TRUE(field->HasFocus());
    Frames(5);
    const auto digit = Make<Button>("digit", top, "-300 0 100x100"); // returns the focus to the field
    int digits = 0;
    digit->Get<Button>()->Clicked.Add(*field, [&, field] {
        field->Focus();
        ++digits;
    });
    for (int i = 0; i < 3; ++i)
        Tap(digit);
    EXPECT_EQ(digits, 3);
}

TEST_F(Pointers, LosingFocusReleasesFingersAndKeys)
{
    Make<DragRecorder>("list", top, "400x400");
    const auto button = Make<PressRecorder>("button", top, "bottom left 0 0 100x100");
    finger.Down({600, 300});
    finger.Move({640, 300});
    other.Down(button);
    Input::Post({.kind = InputEvent::KeyDown, .key = Key::W});
    Frames(1);
    EXPECT_TRUE(Input::Held(Key::W));
    TakeEvents();
    Surface::FocusChanged()(false);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "list.end button.up");
    EXPECT_EQ(Input::TouchCount(), 0);
    EXPECT_FALSE(Input::Held(Key::W));
}

TEST_F(Pointers, DragsBeginPastTheThreshold)
{
    const auto list = Make<DragRecorder>("list", top, "400x400");
    const auto row = Make<PressRecorder>("row", list, "fill 100");
    finger.Down({600, 300});
    finger.Move({610, 300});
    EXPECT_EQ(TakeEvents(), "row.down");
    finger.Move({612, 300});
    EXPECT_EQ(TakeEvents(), "row.up list.begin list.drag(2,0)"); // the press became a drag of the list
    Frames(2);
    finger.Move({612, 1000});
    finger.Up();
    EXPECT_EQ(TakeEvents(), "list.drag(0,700) list.end");

    row->Add<DragRecorder>(); // the row handles drags itself and keeps the press
    finger.Down({600, 300});
    finger.Move({630, 300});
    finger.Up();
    EXPECT_EQ(TakeEvents(), "row.down row.begin row.drag(30,0) row.up row.click row.end");
}

TEST_F(Pointers, LongPressPreventsClick)
{
    const auto slot = Make<PressRecorder, LongPressRecorder>("slot", top, "100x100");
    finger.Down(slot);
    Frames(4);
    EXPECT_EQ(TakeEvents(), "slot.down");
    Frames(3);
    EXPECT_EQ(TakeEvents(), "slot.held");
    finger.Up();
    EXPECT_EQ(TakeEvents(), "slot.let slot.up");
    finger.Down(slot);
    finger.Move({0, 0});
    finger.Move(CentreOf(slot));
    Frames(10);
    finger.Up();
    EXPECT_EQ(TakeEvents(), "slot.down slot.up slot.click");
}

TEST_F(Pointers, InputReportsFingersAndKeys)
{
    finger.Down({10, 10});
    other.Down({20, 20});
    other.Move({30, 25});
    EXPECT_EQ(Input::Touch(1).start, glm::vec2(20, 20));
    EXPECT_EQ(Input::Touch(1).last, glm::vec2(20, 20));
    EXPECT_EQ(Input::Touch(1).current, glm::vec2(30, 25));
    finger.Up();
    EXPECT_EQ(Input::Touch(0).id, 1);
    EXPECT_EQ(Input::PointerPosition(), glm::vec2(30, 25));
    Finger third{77};
    third.Down({5, 5});
    EXPECT_EQ(Input::Touch(0).id, 0); // the smallest free ID

    Frame::OnPhase(Phase::Presentation, 0, *top, [] { RecordEvent(Input::Pressed(Key::I) ? "pressed" : "held"); });
    for (int i = 0; i < 3; ++i) // a keyboard repeats a key that is held
    {
        Input::Post({.kind = InputEvent::KeyDown, .key = Key::I});
        Frames(1);
    }
    EXPECT_EQ(TakeEvents(), "pressed held held");
}
}
