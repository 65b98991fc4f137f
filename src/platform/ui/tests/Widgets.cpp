#include "ui/Widgets.h"
#include "assets/Template.h"
#include "drawing/ScreenPass.h"
#include "testing/Fakes.h"
#include "testing/Fingers.h"
#include "testing/TestCatalogue.h"
#include "ui/BackButton.h"
#include "ui/Blank.h"
#include "ui/Canvas.h"
#include "ui/Dropdown.h"
#include "ui/InputField.h"
#include "ui/ScrollArea.h"
#include "ui/Slider.h"
#include "ui/Toggle.h"
#include <cmath>
#include <fmt/format.h>

namespace Platform::Testing
{
struct Widgets : SceneTest
{
    void SetUp() override { Canvas::SetScreen({1280, 720}); }
    void TearDown() override
    {
        Input::Clear();
        SceneTest::TearDown();
    }
    template<class T> Ref<T> Make(const char* rectangle = "300x56", Ref<Object> parent = {})
    {
        const auto object = Object::Create("Widget", parent ? parent : top);
        EXPECT_TRUE(Rectangle::GetOrAdd(*object).Read(rectangle));
        return object->Add<T>();
    }
    Ref<Object> top = Object::Create("Canvas")->Add<Canvas>()->Host();
    Finger finger;
    static inline Painter painter;
};

TEST_F(Widgets, OnlyOneToggleOfGroupIsOn)
{
    const auto group = top->Add<ToggleGroup>();
    std::vector<Ref<Toggle>> toggles;
    for (int i = 1; i <= 3; ++i)
    {
        const auto toggle = toggles.emplace_back(Make<Toggle>(fmt::format("left {} 0 80x40", i * 100).c_str()));
        toggle->SetGroup(group);
        toggle->Changed.Add(*toggle, [i](bool on) { RecordEvent(fmt::format("{} {},", i, on ? "on" : "off")); });
    }
    toggles[0]->Set(true);
    EXPECT_EQ(TakeEvents(), "1 on,");
    toggles[2]->Set(true);
    toggles[2]->Set(true);
    EXPECT_EQ(TakeEvents(), "1 off, 3 on,");
    toggles[1]->SetQuiet(true);
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_EQ(group->Chosen(), toggles[1]);

    Tap(toggles[1]->Host()); // the player can't switch the last one off
    EXPECT_EQ(TakeEvents(), "");
    toggles[1]->Set(false);
    EXPECT_EQ(TakeEvents(), "2 off,");
    group->AllowAllOff = true;
    Tap(toggles[0]->Host());
    Tap(toggles[0]->Host());
    EXPECT_EQ(TakeEvents(), "1 on, 1 off,");
    top->Add<Group>()->Interactable = false;
    Tap(toggles[0]->Host());
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Widgets, PressedWidgetShrinksAndClickVibrates)
{
    struct Scales final : CanvasPass
    {
        void VisitGraphic(Graphic&, const GroupState& state) override { scale = state.scale; }
        float scale = 1;
    };
    const auto scale = [] {
        Frames(1);
        painter.Begin(Canvas::Screen());
        PaintScreens(painter);
        Scales last;
        Canvas::Visit(last);
        return last.scale;
    };
    const FakeDevice phone;
    const auto row = Make<Toggle>("bottom left 0 0 400x100");
    row->Style = "row";
    scale();
    finger.Down({399, 50}); // at its very edge, outside of the shrunken picture
    scale();
    EXPECT_FLOAT_EQ(scale(), 0.97f); // see WidgetFrame::DrawScale()
    finger.Move({401, 50});
    scale();
    EXPECT_EQ(scale(), 1);
    finger.Move({399, 50});
    EXPECT_EQ(TakeEvents(), "");
    finger.Up();
    EXPECT_TRUE(row->On());
    EXPECT_EQ(TakeEvents(), "buzz");
    Device::MayVibrate = [] { return false; };
    Tap(row->Host());
    EXPECT_EQ(TakeEvents(), "");
    Device::MayVibrate = [] { return true; };
}

TEST_F(Widgets, SlidersClamp)
{
    const auto slider = Make<Slider>("200x56");
    slider->SetRange(-10, 10, true);
    slider->Changed.Add(*slider, [](float v) { RecordEvent(fmt::format("{:g}", v)); });
    for (const float v : {3.4f, 2.6f, 99.f, 1e30f, NAN}) // NAN counts as the lowest value
        slider->Set(v);
    slider->SetQuiet(5);
    EXPECT_EQ(TakeEvents(), "3 10 -10");
    finger.Down({640, 360});
    finger.Move({655, 360});
    finger.Move({2000, 360});
    finger.Up();
    EXPECT_EQ(TakeEvents(), "0 2 10");
}

TEST_F(Widgets, LongLineShrinksThenEndsInDots)
{
    const auto line = Make<Label>("120x30");
    line->SetWrap(false);
    for (const auto& [text, isWhole] :
         {std::pair("Market day", true), {"Market of days", true}, {"The market is open to everybody", false}})
    {
        line->SetText(text);
        EXPECT_LE(line->TextArea().Size().x, 121) << text; // the width and Tolerance in Label.cpp
        EXPECT_EQ(line->LayOut().CharCount() == int(std::string_view(text).size()), isWhole) << text;
    }
}

TEST_F(Widgets, InputTextScrollsToCaretAndBack)
{
    const auto input = Make<InputField>("300x56");
    const auto label = input->TextLabel();
    Rectangle::Of(*label->Host())->Read("fill 54 0 17 0"); // there is an icon before it
    const auto drawAndGetScroll = [&] {                    // negative = scrolled to the right
        Frames(1);
        Painter painter;
        painter.Begin({1280, 720});
        input->Draw(painter);
        return label->TopLeft().x - label->GetRectangle().Local().min.x;
    };
    EXPECT_EQ(drawAndGetScroll(), 0);
    Tap(input->Host());
    Type("more letters than such a short field has room for");
    EXPECT_LT(drawAndGetScroll(), 0);
    PressKey(Key::Home);
    EXPECT_EQ(drawAndGetScroll(), 0);
    PressKey(Key::End);
    EXPECT_LT(drawAndGetScroll(), 0);
    input->Leave();
    EXPECT_EQ(drawAndGetScroll(), 0);
}

TEST_F(Widgets, InputSelectsCopiesAndPastes)
{
    FakeDevice device;
    const auto input = Make<InputField>("300x56");
    const auto pressWith = [](Key held, std::initializer_list<Key> keys) {
        Input::Post({.kind = InputEvent::KeyDown, .key = held});
        for (const Key key : keys)
            PressKey(key);
        Input::Post({.kind = InputEvent::KeyUp, .key = held});
        Frames(1);
    };
    input->Focus();
    Type("Ilvena");
    pressWith(Key::Shift, {Key::Left, Key::Left});
    pressWith(Key::Control, {Key::X});
    EXPECT_EQ(input->Value(), "Ilve");
    PressKey(Key::Home);
    pressWith(Key::Control, {Key::V, Key::V});
    EXPECT_EQ(input->Value(), "nanaIlve");
    pressWith(Key::Control, {Key::A});
    Type("Orv");
    EXPECT_EQ(input->Value(), "Orv") << "typing replaces the selection";

    finger.Down({490 + 17, 360}); // before the first letter
    finger.Move({700, 360});
    finger.Up();
    input->SetMasked(true);
    pressWith(Key::Control, {Key::C, Key::X});
    EXPECT_EQ(input->Value(), "Orv");
    EXPECT_EQ(Device::ClipboardText(), "na") << "a masked text can't be copied";
    input->SetMasked(false);
    pressWith(Key::Control, {Key::X});
    EXPECT_EQ(input->Value() + "|" + Device::ClipboardText(), "|Orv") << "the finger had selected all";

    input->SetMasked(true);
    for (const char* password : {"first", "second"})
    {
        input->Leave();
        finger.Down({500, 360});
        finger.Move({503, 360});
        finger.Up();
        Type(password);
        EXPECT_EQ(input->Value(), password) << "typing replaces a masked text";
    }
}

TEST_F(Widgets, InputPressesPlaceCaretThenSelectWordThenAll)
{
    const auto input = Make<InputField>("600x56");
    const auto label = input->TextLabel();
    const auto positionOf = [&](int character) { // a little left of the middle of the character
        const Rect from = label->LayOut().CaretBefore(character), to = label->LayOut().CaretBefore(character + 1);
        return glm::vec2(
            label->Host()->PointToWorld(glm::vec3(label->TopLeft() + (from.Centre() * 0.6f + to.Centre() * 0.4f), 0)));
    };
    const auto press = [&](int character, int times) {
        for (; times > 1; --times)
        {
            finger.Down(positionOf(character));
            finger.Up();
        }
        finger.Down(positionOf(character));
    };
    const auto typed = [&] { // "*" replaces the selection, or is inserted at the caret
        finger.Up();
        Type("*");
        return input->Value();
    };
    const struct
    {
        const char* text;
        int character, presses;
        const char* typed;
    } rows[] = {
        {"one two three", 5, 1, "one t*wo three"},
        {"one two three", 5, 2, "one * three"},
        {"one two three", 5, 3, "*"},
        {"one two three", 5, 4, "*"},
        {"سيف حديد", 1, 2, "* حديد"},
    };
    for (const auto& row : rows)
    {
        input->Leave();
        input->Set(row.text);
        press(row.character, row.presses);
        EXPECT_EQ(typed(), row.typed) << row.text << " " << row.presses;
    }

    // Presses so many times, drags the last press to another character and types.
    const auto dragAndType = [&](int presses, int to) {
        input->Set("one two three");
        press(5, presses);
        finger.Move(positionOf(to));
        Frames(10); // resting after a drag is no long press
        return typed();
    };
    EXPECT_EQ(dragAndType(1, 9), "one t*hree");
    EXPECT_EQ(dragAndType(2, 9), "one *");
    EXPECT_EQ(dragAndType(2, 1), "* three");

    input->SelectsAll = true;
    // Presses the field to give it the focus, later presses it again, and types.
    const auto typeAfterFocus = [&](int laterPresses) {
        input->Leave();
        input->Set("one two");
        press(5, 1);
        finger.Move(finger.position + glm::vec2(4, 4)); // the finger trembles
        if (laterPresses)
        {
            finger.Up();
            Frames(6);
            press(5, laterPresses);
        }
        return typed();
    };
    EXPECT_EQ(typeAfterFocus(0), "*");
    EXPECT_EQ(typeAfterFocus(1), "one t*wo");
    EXPECT_EQ(typeAfterFocus(2), "one *");
    input->SetMasked(true);
    EXPECT_EQ(typeAfterFocus(2), "*") << "a double press doesn't reveal where the words of a password end";
}

TEST_F(Widgets, InputFiltersTextAndSignalsChanges)
{
    const auto input = Make<InputField>();
    input->Limit = 5;
    input->Changed.Add(*input, [&](const std::string& text) {
        RecordEvent("c:" + text);
        if (text == "ab") input->Set("AB!"); // the handler sets another text
    });
    input->Submitted.Add(*input, [](const std::string& text) { RecordEvent("s:" + text); });
    input->EndEdit.Add(*input, [](const std::string& text) { RecordEvent("e:" + text); });

    Type("x"); // nothing has the focus
    EXPECT_TRUE(input->PlaceholderLabel()->Host()->Active());
    Tap(input->Host());
    Type("a");
    Type("b\n");
    EXPECT_EQ(TakeEvents(), "c:a c:ab c:AB!");
    Type("\u4e16\u00e9\u044f\u754c\u00e9");       // two characters that no font has, and one too many
    EXPECT_EQ(input->Value(), "AB\u00e9\u044f!"); // at the caret
    EXPECT_EQ(input->TextLabel()->Text(), input->Value());
    EXPECT_FALSE(input->PlaceholderLabel()->Host()->Active());
    PressKey(Key::Backspace);
    PressKey(Key::Home);
    PressKey(Key::Delete);
    EXPECT_EQ(input->Value(), "B\u00e9!");
    TakeEvents();

    Input::Post({.kind = InputEvent::KeyDown, .key = Key::W});
    Frames(1);
    EXPECT_FALSE(Input::Held(Key::W)); // keys don't reach the game while the player types
    input->Interactable = false;
    Type("x");
    EXPECT_EQ(TakeEvents(), "e:B\u00e9!") << "a disabled field gives up the focus";
    input->Interactable = true;
    Tap(input->Host());
    Frame::OnPhase(Phase::Presentation, 0, *input, [] {
        if (Input::Pressed(Key::Enter)) RecordEvent("pressed");
    });
    PressKey(Key::Enter);
    EXPECT_TRUE(Input::Held(Key::W));
    EXPECT_EQ(TakeEvents(), "e:B\u00e9! s:B\u00e9!");

    Tap(input->Host());
    finger.Down({1, 1});
    finger.Up();
    EXPECT_EQ(TakeEvents(), "e:B\u00e9!");
    input->ReadOnly = true;
    Tap(input->Host());
    Type("z");
    input->Host()->SetActive(false);
    EXPECT_EQ(TakeEvents(), "e:B\u00e9!");

    input->Host()->SetActive(true);
    input->EndEdit.Add(*input, [](const std::string&) { throw std::runtime_error("oops"); });
    const auto button = Make<Button>("top 300x56");
    button->Clicked.Add(*button, [] { RecordEvent("clicked"); });
    Tap(input->Host());
    Tap(button->Host());
    EXPECT_EQ(TakeEvents(), "e:B\u00e9! clicked") << "a handler of the field that throws doesn't stop the press";
    EXPECT_EQ(log.Take().size(), 1u);
}

// The player may still be typing. Without the pause, these keys would control the character.
TEST_F(Widgets, KeysReachGameAfterPauseWhenFieldDisappears)
{
    const struct
    {
        const char* cause;
        std::function<void(InputField&)> endInput;
        bool isByPlayer; // then keys reach the game at once
    } rows[] = {
        {"hidden", [](InputField& field) { field.Host()->SetActive(false); }, false},
        {"destroyed", [](InputField& field) { DestroyNow(field.Host()); }, false},
        {"disabled", [](InputField& field) { field.Interactable = false; }, false},
        {"Enter", [](InputField&) { PressKey(Key::Enter); }, true},
        {"Back", [](InputField&) { PressKey(Key::Back); }, true},
        {"a press",
         [this](InputField&) {
             finger.Down({1, 1});
             finger.Up();
         },
         true},
    };
    for (const auto& [cause, endInput, isByPlayer] : rows)
    {
        const auto input = Make<InputField>();
        Tap(input->Host());
        endInput(*input);
        Input::Post({.kind = InputEvent::KeyDown, .key = Key::H});
        Frames(1);
        EXPECT_EQ(Input::Held(Key::H), isByPlayer) << cause;
        Frames(8); // 0.8 s, less than EventSystem::UnexpectedContentDelay
        PressKey(Key::D1);
        Frames(8);
        EXPECT_EQ(Input::Held(Key::H), isByPlayer) << cause << ": the player is still typing";
        Frames(3);
        EXPECT_TRUE(Input::Held(Key::H)) << cause;
        Input::Clear();
    }
}

TEST_F(Widgets, KeyTriedAgainAndAgainReachesGameWhenFieldDisappears)
{
    const auto input = Make<InputField>();
    Tap(input->Host());
    input->Host()->SetActive(false);
    for (int i = 0; i < 4; ++i)
    {
        PressKey(Key::Space);
        Frames(2);
    }
    Input::Post({.kind = InputEvent::KeyDown, .key = Key::Space});
    Frames(1);
    EXPECT_TRUE(Input::Held(Key::Space));
}

TEST_F(Widgets, TabCyclesThroughPanelAndBackClosesTopmost)
{
    const auto panel = Object::Create("Panel", top);
    Rectangle::GetOrAdd(*panel).Read("fill");
    const auto make = [&](const char* rectangle) { return Make<InputField>(rectangle, panel); };
    const auto name = make("top 0 10 300x56"), frozen = make("top 0 70 300x56"), password = make("top 0 130 300x56");
    make("left 300x56");               // will be covered
    Make<InputField>("bottom 300x56"); // of another panel
    frozen->Interactable = false;
    name->Submitted.Add(*name, [password](const std::string&) { password->Focus(); });
    const auto openDialog = [&](const char* rectangle, bool hasButton) {
        const auto dialog = Make<Blank>(rectangle)->Host();
        dialog->Add<BackButton>();
        if (hasButton)
            Make<Button>("100x56", dialog)->Clicked.Add(*dialog, [dialog] {
                RecordEvent("closed");
                dialog->SetActive(false);
            });
        return dialog;
    };
    openDialog("left 400x56", true);

    name->Focus();
    password->Set("old");
    PressKey(Key::Tab);
    Type("new");
    EXPECT_TRUE(password->HasFocus());
    EXPECT_EQ(password->Value(), "new");
    PressKey(Key::Tab);
    EXPECT_TRUE(name->HasFocus()) << "Tab skips covered fields and other panels";
    Input::Post({.kind = InputEvent::KeyDown, .key = Key::Shift});
    PressKey(Key::Tab);
    EXPECT_TRUE(password->HasFocus());
    name->Focus();
    PressKey(Key::Enter);
    EXPECT_TRUE(password->HasFocus());

    PressKey(Key::Back);
    EXPECT_FALSE(password->HasFocus());
    EXPECT_EQ(TakeEvents(), "") << "Back only left the field";
    const auto message = openDialog("fill", false);
    PressKey(Key::Back);
    EXPECT_EQ(TakeEvents(), "") << "Back closes neither a message without a button nor what lies below it";
    const auto exitDialog = openDialog("fill", true);
    exitDialog->FindInChildren<Button>()->EndsGame = true;
    PressKey(Key::Back);
    EXPECT_EQ(TakeEvents(), "");
    Destroy(exitDialog);
    Destroy(message);
    Input::Post({.kind = InputEvent::KeyDown, .key = Key::Back}); // a held key repeats itself
    openDialog("right 400x56", true);
    Input::Post({.kind = InputEvent::KeyDown, .key = Key::Back});
    Frames(1);
    EXPECT_EQ(TakeEvents(), "closed");
}

TEST_F(Widgets, DropdownOpensAndChooses)
{
    const auto list = Make<Dropdown>("top 0 40 300x56");
    list->SetOptions({"Full", "Half", "Quarter"});
    list->Changed.Add(*list, [](int i) { RecordEvent(std::to_string(i)); });
    const auto below = Make<Toggle>("top 0 100 300x300");
    Tap(list->Host());
    ASSERT_TRUE(list->List());
    glm::vec2 third;
    list->List()->List()->ForEachVisibleRow([&](auto& row) {
        if (row.DataIndex == 2) third = CentreOf(row.Host());
    });
    TapTwice(third);
    EXPECT_FALSE(list->List() || below->On());
    EXPECT_EQ(TakeEvents(), "2");
    Tap(list->Host());
    finger.Down({5, 5});
    finger.Up();
    EXPECT_FALSE(list->List());
    Tap(list->Host());
    list->Host()->SetActive(false);
    EXPECT_FALSE(list->List()) << "hiding the widget closes its list";
    list->SetOptions({"One"});
    EXPECT_EQ(list->Index(), 0);
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Widgets, ScrollAreaMovesItsContent)
{
    const auto view = Make<ScrollArea>("400x200");
    const auto content = Make<Toggle>("top *x600", view->Host());
    EXPECT_EQ(view->Position(), glm::vec2(0, 1));
    finger.Down({640, 300});
    finger.Move({640, 340});
    finger.Move({640, 400});
    EXPECT_FLOAT_EQ(view->Position().y, 0.75f); // 100 of the 400 hidden units
    finger.Up();
    EXPECT_FALSE(content->On()); // the press was a drag
    Frames(100);
    EXPECT_LT(view->Position().y, 0.75f); // kept moving
    view->SetPosition({0, 0});
    Input::Post({.kind = InputEvent::MouseMove, .position = {640, 360}});
    Input::Post({.kind = InputEvent::Wheel, .position = {0, 1}});
    Frames(1);
    EXPECT_FLOAT_EQ(view->Position().y, 64 / 400.0f); // WheelStep / hidden height
    finger.Down({640, 600});                          // the content is there, but outside of the view
    finger.Up();
    EXPECT_FALSE(content->On());
    view->SetPosition({0, 0});
    view->GetRectangle().SetSize({400, 500});
    EXPECT_EQ(content->GetRectangle().Corners()[0], view->GetRectangle().Corners()[0])
        << "a larger view has no gap below the end";
    content->GetRectangle().SetSize(1, 550);
    Frames(1);
    EXPECT_EQ(content->GetRectangle().Corners()[0], view->GetRectangle().Corners()[0])
        << "nor is there one when the content has become shorter";
}

TEST_F(Widgets, NestedScrollAreasMoveInTheirOwnDirection)
{
    const auto list = Make<ScrollArea>("400x200");
    const auto row = Make<ScrollArea>("top *x600", list->Host());
    Make<Toggle>("left 800x600", row->Host());
    row->Horizontal = true;
    row->Vertical = false;
    finger.Down({640, 300});
    finger.Move({640, 340});
    finger.Move({600, 400});
    EXPECT_EQ(row->Position().x, 0);
    EXPECT_FLOAT_EQ(list->Position().y, 0.75f);
    finger.Up();
    Frames(100);
    list->SetPosition({0, 0.5f});
    finger.Down({640, 400});
    finger.Move({600, 400});
    finger.Move({540, 380});
    EXPECT_FLOAT_EQ(row->Position().x, 0.25f);
    EXPECT_FLOAT_EQ(list->Position().y, 0.5f);
    finger.Up();
}

TEST_F(Widgets, LayoutFilesCreateWidgets)
{
    RegisterWidgets();
    TestCatalogue files;
    files.Add("Page.xml", "template", R"(<object name="Page" rectangle="fill">
        <object name="Name" rectangle="top left 10 20 300x56">
            <InputField Limit="12" Value="Ilve"/>
            <object name="Placeholder"><Label Text="Name"/></object>
        </object>
        <object name="Ok" rectangle="bottom right 16 16 200x56"><Button Style="button.primary"/><Label Text="OK" Style="strong" Place="Centre"/></object>
    </object>)");
    files.Add("Layer.xml", "template", R"(<object rectangle="fill"><Canvas/></object>)");
    files.Use();
    const auto page = Instantiate(Assets::LoadNow<Template>("Page.xml"), top);
    ASSERT_TRUE(page);
    Ref<InputField> name;
    Ref<Button> ok;
    ASSERT_TRUE(Bind(page, "Name", name) && Bind(page, "Ok", ok));
    EXPECT_EQ(name->Host()->ChildCount(), 2u);
    EXPECT_EQ(name->PlaceholderLabel()->Text(), "Name");
    EXPECT_EQ(name->TextLabel()->Text(), "Ilve");
    EXPECT_EQ(ok->GetRectangle().Corners()[0], glm::vec2(1064, 16));
    Canvas::SetScreen({1600, 720});
    EXPECT_EQ(ok->GetRectangle().Corners()[0], glm::vec2(1384, 16));
    EXPECT_EQ(name->PlaceholderLabel()->GetRectangle().Size(), glm::vec2(266, 56)); // with a margin of 17 on each side

    Canvas::SetScreen({1920, 1080}); // a canvas inside another one uses its units
    const auto layer = Instantiate(Assets::LoadNow<Template>("Layer.xml"), top);
    EXPECT_EQ(layer->LocalScale(), glm::vec3(1));
    EXPECT_EQ(Rectangle::Of(*layer)->Size(), glm::vec2(1280, 720));
}
}
