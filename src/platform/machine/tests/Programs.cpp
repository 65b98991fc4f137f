#include "machine/Application.h"
#include "machine/Options.h"
#include "machine/Script.h"
#include "testing/Fakes.h"
#include "testing/Fingers.h"
#include "ui/Canvas.h"
#include "ui/Label.h"
#include "ui/Tween.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::HasSubstr;
using testing::StartsWith;

namespace
{
struct Programs : SceneTest
{
    ~Programs() override { Input::Clear(); }
};

// Ends the program in its first frame.
struct QuittingComponent : Component
{
    void Update(float) override { Device::Quit(); }
    void LateUpdate(float) override { RecordEvent("late"); }
    void Destroyed() override { RecordEvent(Host()->Name); }
};

// A square of 100 pixels that takes touches.
struct NameField final : Graphic, PressHandler, ClickHandler, TypingHandler
{
    void Draw(Painter&) override {}
    void PointerClick(const PointerEvent& event) override
    {
        RecordEvent(fmt::format("{}({},{})", Host()->Name, event.position.x, event.position.y));
        EventSystem::Current()->SetFocus(*this);
    }
    void KeyTyped(Key key, bool, bool) override { RecordEvent(key == Key::Enter ? "enter" : "key"); }
    void TextTyped(std::string_view text) override { RecordEvent(std::string(text)); }
    void FocusLost() override {}
};

std::string RunScript(std::string_view text)
{
    std::string error;
    const auto script = Script::Parse("test", text, error);
    return script ? script->Run() : error;
}
}

TEST_F(Programs, QuitFinishesFrameAndEndsPersistentObjectsLast)
{
    const auto persistent = Object::Create("persistent");
    persistent->Add<QuittingComponent>();
    persistent->SetPersistent();
    Scene scene("Scenes/Last.scene");
    Scene::SetActive(scene);
    Object::Create("scene")->Add<QuittingComponent>();
    while (!Application::Quitting())
        Application::RunFrame();
    EXPECT_EQ(TakeEvents(), "late late") << "both objects finish the frame";
    Application::DestroyObjects();
    EXPECT_EQ(TakeEvents(), "scene persistent");
}

TEST_F(Programs, FramesKeepTheirRateAndSkippedOnesRunAtOnce)
{
    Clock::TargetFrameRate = 100;
    Application::RunFrame();
    const double start = Clock::RealTime();
    for (int i = 0; i < 10; ++i)
        Application::RunFrame();
    EXPECT_GE(Clock::RealTime() - start, 0.09);

    const auto object = Object::Create("moving");
    Clock::TargetFrameRate = 1; // 10 frames would take 10 s
    Tween::Run(*object, [] { return 0.0f; }, 1, 100, [](float) {});
    Application::RunFrame();
    const double movingStart = Clock::RealTime();
    for (int i = 0; i < 10; ++i)
        Application::RunFrame();
    EXPECT_LT(Clock::RealTime() - movingStart, 5) << "moving objects are drawn at the default rate";
    Tween::KillAll(*object);
    Clock::TargetFrameRate = -1;

    const double real = Clock::RealTime(), game = Clock::Time(), passed = Clock::PassedTime();
    const auto stepStart = std::chrono::steady_clock::now();
    EXPECT_EQ(RunScript("step 20"), "");
    EXPECT_LT(std::chrono::steady_clock::now() - stepStart, std::chrono::seconds(10));
    EXPECT_NEAR(Clock::Time() - game, 20, 1e-6);
    EXPECT_GE(Clock::RealTime() - real, 20);
    EXPECT_LT(Clock::PassedTime() - passed, 10) << "skipped time doesn't count for answers of other machines";
    Application::RunFrame();
    EXPECT_LT(Clock::UnscaledDelta(), 1) << "skipped time counts only once";
    Clock::Skip(-20); // undoes the script's step, for later tests
}

TEST_F(Programs, ScriptsTapTypeAndExpect)
{
    Canvas::SetScreen({1280, 720});
    const auto canvas = Object::Create("Login");
    canvas->Add<Canvas>();
    const auto name = Object::Create("Name", canvas), cover = Object::Create("Cover", canvas);
    name->Add<NameField>();
    cover->Add<NameField>(); // lies over the name
    cover->SetActive(false);
    EXPECT_EQ(
        RunScript("# signs in\r\n\n tap Login/Name\n type  b ob \n key Enter\nexpect Name\nexpect no Login/Cover"), "");
    EXPECT_EQ(TakeEvents(), "Name(640,360) b ob enter");
    EXPECT_EQ(RunScript("tap 600 330"), "");
    EXPECT_EQ(TakeEvents(), "Name(600,390)") << "scripts count pixels from the top";

    cover->SetActive(true);
    EXPECT_EQ(RunScript("\ntap Login/Name\ntype x"), "test:2: Login/Name is covered by Cover");
    EXPECT_EQ(RunScript("expect no Cover"), "test:1: Cover is shown");
    EXPECT_EQ(RunScript("until 0 Login/Other"), "test:1: Login/Other isn't shown after 0 seconds");
    EXPECT_EQ(TakeEvents(), "");

    Object::Create("Note", canvas)->Add<Label>()->SetText("bob");
    EXPECT_EQ(RunScript("until 0 Login/Note = bob\nuntil 0 no Login/Other\nexpect Login/Note = ann"),
              "test:3: Login/Note = ann isn't shown");
    Script::AddCommand("tell", [](const ScriptLine& line) {
        RecordEvent(line.text);
        return line.text == "no" ? "refused" : std::string();
    });
    EXPECT_EQ(RunScript("tell the king\ntell no"), "test:2: refused");
    EXPECT_EQ(TakeEvents(), "the king no");
}

TEST_F(Programs, FollowRunsLinesAddedWhilePlaying)
{
    static const TemporaryFolder folder;
    // Adds lines to the file that is being followed; the last one isn't complete yet.
    Script::AddCommand("write", [](const ScriptLine& line) {
        const std::string text = "write " + line.text + "\nexpect Nobody\ntpa\nquit\nnot yet wh";
        return Files::Write(folder / "play", text) ? std::string() : "not written";
    });
    Files::Write(folder / "play", "write more\n");
    EXPECT_EQ(RunScript("follow " + folder / "play"), "");
    EXPECT_EQ(Files::Read(folder / "play.out"),
              "write more: done\nexpect Nobody:1: Nobody isn't shown\ntpa:1: unknown command: tpa\nquit: done\n");
    Application::DestroyObjects(); // resets Quitting() for later tests
}

TEST(Scripts, ParseErrorNamesWrongLine)
{
    for (const char* invalid : {"tpa 1 2", "tap", "wait", "wait x", "wait 5s", "wait -1", "wait nan", "wait 1 2",
                                "drag 1 2 3 4", "quit now", "until Login", "taps 1 2"})
    {
        std::string error;
        EXPECT_FALSE(Script::Parse("a.txt", std::string("quit\n") + invalid, error)) << invalid;
        EXPECT_THAT(error, StartsWith("a.txt:2: "));
        EXPECT_THAT(error, HasSubstr(invalid));
    }
}

TEST(CommandLine, OptionsAreReadAndWrongOnesRefused)
{
    std::string error;
    const auto parse = [&](std::vector<const char*> args) {
        error.clear();
        return Options::Parse(args, error);
    };
    const auto all = parse({"--offscreen", "--size", "1920x1080", "--script", "a", "--picture", "b", "--dump", "c",
                            "--seed", "7", "--server", "d", "--data", "e"});
    ASSERT_TRUE(all) << error;
    EXPECT_TRUE(all->offscreen && all->width == 1920 && all->height == 1080 && all->seed == 7u);
    EXPECT_EQ(all->script + all->picture + all->dump + all->server + all->data, "abcde");
    const std::vector<const char*> invalid[] = {{"x"},
                                                {"--"},
                                                {"--siz", "1x1"},
                                                {"--size"},
                                                {"--size", "1280"},
                                                {"--size", "0x5"},
                                                {"--size", "99999x5"},
                                                {"--seed", "-1"},
                                                {"--seed", "1x"},
                                                {"--data", ""}};
    for (const std::vector<const char*>& args : invalid)
    {
        EXPECT_FALSE(parse(args)) << args.back();
        EXPECT_THAT(error, StartsWith(args.front()));
    }
}
