#include "machine/Script.h"
#include "drawing/Surface.h"
#include "machine/Application.h"
#include "machine/Files.h"
#include "machine/Options.h"
#include "runtime/Clock.h"
#include "runtime/Scene.h"
#include "text/TrimAscii.h"
#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include "ui/Label.h"
#include "ui/Rectangle.h"
#include "ui/ScreenDump.h"
#include "ui/ScreenPart.h"
#include <algorithm>
#include <charconv>
#include <deque>
#include <filesystem>
#include <fmt/format.h>

namespace Platform
{
struct ScriptCommand
{
    std::string_view name;
    size_t numberCount;                    // numbers that follow the name
    bool hasText;                          // text follows the numbers, to the end of the line
    std::string (*run)(const ScriptLine&); // returns what failed, or an empty text
};

namespace
{
constexpr double FrameTime = 1.0 / 60; // seconds
using Kind = InputEvent::Kind;

void SendPointer(Kind kind, glm::vec2 pixels)
{
    Input::Post({.kind = kind, .position = pixels});
    Application::SkipFrame(FrameTime);
}

void Tap(glm::vec2 pixels)
{
    SendPointer(Kind::FingerDown, pixels);
    SendPointer(Kind::FingerUp, pixels);
}

// Returns the point whose x is the number with this index. Scripts count from the upper left corner, the screen from
// the lower one.
glm::vec2 PointAt(const ScriptLine& line, size_t index)
{
    return {float(line.numbers[index]), Canvas::Screen().y - float(line.numbers[index + 1])};
}

// Finds a shown object by its path: `name`, and `pathBelow` from there (empty = the object itself).
Ref<Object> FindShown(const Object& object, std::string_view name, std::string_view pathBelow)
{
    if (!object.ActiveInTree()) return {};
    if (object.Name == name)
    {
        const auto found = pathBelow.empty() ? Ref(const_cast<Object&>(object)) : object.Find(pathBelow);
        if (found && found->ActiveInTree()) return found;
    }
    for (size_t i = 0; i < object.ChildCount(); ++i)
        if (const auto found = FindShown(*object.Child(i), name, pathBelow)) return found;
    return {};
}

Ref<Object> FindShown(std::string_view path)
{
    const std::string_view name = path.substr(0, path.find('/'));
    const std::string_view pathBelow = path.substr(std::min(name.size() + 1, path.size()));
    for (const Scene* scene : Scene::All())
        for (size_t i = 0; i < scene->RootCount(); ++i)
            if (const auto found = FindShown(*scene->Root(i), name, pathBelow)) return found;
    return {};
}

// Checks a condition of the commands "until" and "expect": "Login", "no Login" or "Hero/Level = 2".
bool IsShown(std::string_view condition)
{
    constexpr std::string_view Not = "no ", HasText = " = ";
    if (condition.starts_with(Not)) return !IsShown(condition.substr(Not.size()));
    const size_t pathEnd = condition.find(HasText);
    const auto found = FindShown(condition.substr(0, pathEnd));
    if (!found || pathEnd == std::string_view::npos) return bool(found);
    const Ref<Label> label = found->Get<Label>();
    return label && label->Text() == condition.substr(pathEnd + HasText.size());
}

// ---- commands

std::string TapPoint(const ScriptLine& line)
{
    Tap(PointAt(line, 0));
    return "";
}

std::string TapObject(const ScriptLine& line)
{
    const auto object = FindShown(line.text);
    const Rectangle* rectangle = object ? Rectangle::Of(*object) : nullptr;
    if (!rectangle) return line.text + " isn't shown";
    const glm::vec2 pixels = object->PointToWorld(glm::vec3(rectangle->Local().Centre(), 0));
    const auto top = EventSystem::HitTop(pixels);
    // The touch may also go to a parent: that of a label goes to its button.
    if (!top || (!IsWithin(*top, *object) && !IsWithin(*object, *top)))
        return fmt::format("{} is covered by {}", line.text, top ? top->Name : "nothing that takes touches");
    // Waits one frame before the tap, and longer while the screen ignores touches.
    do
        Application::SkipFrame(FrameTime);
    while (EventSystem::Current()->IsInputBlocked(pixels, top));
    Tap(pixels);
    return {};
}

std::string Drag(const ScriptLine& line, Kind down, Kind move, Kind up)
{
    const glm::vec2 from = PointAt(line, 0), to = PointAt(line, 2);
    const double seconds = line.numbers[4];
    const int frames = std::max(int(seconds / FrameTime), 1);
    SendPointer(down, from);
    for (int i = 1; i <= frames; ++i)
        SendPointer(move, from + (to - from) * (float(i) / float(frames)));
    SendPointer(up, to);
    return {};
}
std::string DragFinger(const ScriptLine& line)
{
    return Drag(line, Kind::FingerDown, Kind::FingerMove, Kind::FingerUp);
}
std::string DragMouse(const ScriptLine& line) { return Drag(line, Kind::MouseDown, Kind::MouseMove, Kind::MouseUp); }

std::string Type(const ScriptLine& line)
{
    Input::Post({.kind = Kind::Text, .text = line.text});
    Application::SkipFrame(FrameTime);
    return {};
}

// Runs frames in real time until the test passes. Returns false if it doesn't within this time.
template<class Test> bool WaitUntil(double seconds, Test test)
{
    for (const double end = Clock::RealTime() + seconds; !test(); Application::RunFrame())
        if (Clock::RealTime() >= end || Application::Quitting()) return false;
    return true;
}

std::string Wait(const ScriptLine& line)
{
    WaitUntil(line.numbers[0], [] { return false; });
    return "";
}

std::string PressKey(const ScriptLine& line)
{
    Key key;
    if (!ReadEnum(line.text, key)) return "there is no key " + line.text;
    Input::Post({.kind = Kind::KeyDown, .key = key});
    if (!line.numbers.empty()) Wait(line); // "hold"
    Input::Post({.kind = Kind::KeyUp, .key = key});
    Application::SkipFrame(FrameTime);
    return {};
}

std::string Step(const ScriptLine& line)
{
    constexpr double Rounding = 1e-9; // seconds; less is the error of the subtractions
    for (double left = line.numbers[0]; left > Rounding && !Application::Quitting(); left -= FrameTime)
        Application::SkipFrame(std::min(left, FrameTime));
    return {};
}

std::string RunFrames(const ScriptLine& line)
{
    for (double left = line.numbers[0]; left >= 1 && !Application::Quitting(); --left)
        Application::SkipFrame(FrameTime);
    return {};
}

std::string Until(const ScriptLine& line)
{
    const bool isShown = WaitUntil(line.numbers[0], [&] { return IsShown(line.text); });
    return isShown ? "" : fmt::format("{} isn't shown after {} seconds", line.text, line.numbers[0]);
}

std::string Expect(const ScriptLine& line) { return IsShown(line.text) ? "" : line.text + " isn't shown"; }
// "expect" understands "no", too, but would report "no Login isn't shown".
std::string ExpectNo(const ScriptLine& line) { return IsShown(line.text) ? line.text + " is shown" : ""; }
std::string SavePicture(const ScriptLine& line) { return Surface::SavePicture(line.text) ? "" : "no picture"; }
std::string SaveDump(const ScriptLine& line) { return SaveScreenDump(line.text) ? "" : "no dump"; }

// Turns "road.png" into "road-login.png".
std::string FileNameFor(const std::string& option, const std::string& screen)
{
    const std::filesystem::path file = option;
    return (file.parent_path() / (file.stem().string() + "-" + screen + file.extension().string())).string();
}

std::string SaveScreen(const ScriptLine& line)
{
    const Options& options = Options::Given;
    // Without a window nothing was drawn yet. Drawing fades creatures, and their names and signs follow a frame later,
    // so the screen is drawn once before the picture.
    if (options.offscreen && !options.picture.empty())
    {
        Surface::Pixels();
        Application::SkipFrame(FrameTime);
    }
    if (!options.picture.empty() && !Surface::SavePicture(FileNameFor(options.picture, line.text))) return "no picture";
    if (!options.dump.empty() && !SaveScreenDump(FileNameFor(options.dump, line.text))) return "no dump";
    return "";
}

std::string Quit(const ScriptLine&)
{
    Application::Quit();
    return "";
}

std::string Follow(const ScriptLine& line)
{
    constexpr double PollInterval = 0.1; // seconds
    std::string results;
    for (size_t readBytes = 0; !Application::Quitting();)
    {
        const std::string text = Files::Read(line.text).value_or("");
        const size_t end = text.find('\n', readBytes);
        if (end == text.npos) // no new complete line
        {
            WaitUntil(PollInterval, [] { return false; });
            continue;
        }
        const std::string command = text.substr(readBytes, end - readBytes);
        readBytes = end + 1;
        std::string error;
        if (const auto script = Script::Parse(command, command, error)) error = script->Run();
        results += error.empty() ? command + ": done\n" : error + "\n";
        Files::Write(line.text + ".out", results);
    }
    return {};
}

// Commands may share a name, or its beginning: the first one whose arguments fit is taken.
constexpr ScriptCommand Commands[] = {
    // name, number count, has text, function
    {"tap", 2, false, TapPoint},     {"tap", 0, true, TapObject},       {"drag", 5, false, DragFinger},
    {"mouse", 5, false, DragMouse},  {"type", 0, true, Type},           {"key", 0, true, PressKey},
    {"hold", 1, true, PressKey},     {"wait", 1, false, Wait},          {"step", 1, false, Step},
    {"frames", 1, false, RunFrames}, {"until", 1, true, Until},         {"expect no", 0, true, ExpectNo},
    {"expect", 0, true, Expect},     {"picture", 0, true, SavePicture}, {"dump", 0, true, SaveDump},
    {"screen", 0, true, SaveScreen}, {"quit", 0, false, Quit},          {"follow", 0, true, Follow},
};

std::deque<ScriptCommand> addedCommands; // a deque, because parsed lines point to its elements

// Reads the arguments after the name. Returns false if they don't suit the command.
bool ReadArguments(std::string_view rest, const ScriptCommand& command, ScriptLine& line)
{
    constexpr double MaxNumber = 1e6;
    line.numbers.clear();
    for (size_t i = 0; i < command.numberCount; ++i)
    {
        double number = 0;
        const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
        const bool isSeparate = end == rest.data() + rest.size() || *end == ' ' || *end == '\t';
        const bool isInRange = number >= 0 && number < MaxNumber; // false for NaN
        if (error != std::errc() || !isSeparate || !isInRange) return false;
        line.numbers.push_back(number);
        rest = TrimAscii(rest.substr(size_t(end - rest.data())));
    }
    line.command = &command;
    line.text = rest;
    const bool hasText = !rest.empty();
    return hasText == command.hasText;
}
}

void Script::AddCommand(std::string_view name, std::string (*run)(const ScriptLine&))
{
    addedCommands.push_back({.name = name, .numberCount = 0, .hasText = true, .run = run});
}

std::optional<Script> Script::Parse(std::string name, std::string_view text, std::string& error)
{
    Script script;
    script._name = std::move(name);
    for (int number = 1; !text.empty(); ++number)
    {
        const std::string_view fullLine = text.substr(0, text.find('\n')), line = TrimAscii(fullLine);
        text.remove_prefix(std::min(fullLine.size() + 1, text.size()));
        if (line.empty() || line.front() == '#') continue;
        ScriptLine parsed{.number = number, .command = nullptr, .numbers = {}, .text = {}};
        bool isKnown = false, isParsed = false;
        const auto tryCommand = [&](const ScriptCommand& command) {
            if (isParsed || !line.starts_with(command.name)) return;
            const std::string_view rest = line.substr(command.name.size());
            if (!rest.empty() && rest.front() != ' ') return; // a longer name
            isKnown = true;
            isParsed = ReadArguments(TrimAscii(rest), command, parsed);
        };
        std::ranges::for_each(Commands, tryCommand);
        std::ranges::for_each(addedCommands, tryCommand);
        if (!isParsed)
        {
            error = fmt::format("{}:{}: {} {}", script._name, number,
                                isKnown ? "wrong arguments:" : "unknown command:", line);
            return {};
        }
        script._lines.push_back(std::move(parsed));
    }
    return script;
}

std::string Script::Run() const
{
    for (const ScriptLine& line : _lines)
    {
        if (Application::Quitting()) break;
        const std::string error = line.command->run(line);
        if (!error.empty()) return fmt::format("{}:{}: {}", _name, line.number, error);
    }
    return {};
}

std::string Script::Play(const std::string& file)
{
    std::string error;
    const auto text = Files::Read(file);
    if (!text) return file + ": no such script";
    const auto script = Parse(file, *text, error);
    return script ? script->Run() : error;
}
}
