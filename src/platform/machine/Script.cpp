#include "machine/Script.h"
#include "drawing/Surface.h"
#include "machine/Application.h"
#include "machine/Files.h"
#include "machine/Options.h"
#include "runtime/Clock.h"
#include "runtime/Scene.h"
#include "text/Trimmed.h"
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
    size_t numbers;
    bool text;                             // follows the numbers, to the end of the line
    std::string (*run)(const ScriptLine&); // returns what failed, or an empty text
};

namespace
{
constexpr double Frame60 = 1.0 / 60;
using Kind = InputEvent::Kind;

void SendFinger(Kind kind, glm::vec2 pixels)
{
    Input::Post({.kind = kind, .position = pixels});
    Application::SkipFrame(Frame60);
}

void Tap(glm::vec2 pixels)
{
    SendFinger(Kind::FingerDown, pixels);
    SendFinger(Kind::FingerUp, pixels);
}

glm::vec2 Point(const ScriptLine& line, size_t at) // scripts count from the upper left corner
{
    return {float(line.numbers[at]), Canvas::Screen().y - float(line.numbers[at + 1])};
}

Ref<Object> FindShown(const Object& object, std::string_view name, std::string_view below)
{
    if (!object.ActiveInTree()) return {};
    if (object.Name == name)
        if (const auto found = below.empty() ? Ref(const_cast<Object&>(object)) : object.Find(below);
            found && found->ActiveInTree())
            return found;
    for (size_t i = 0; i < object.ChildCount(); ++i)
        if (const auto found = FindShown(*object.Child(i), name, below)) return found;
    return {};
}

Ref<Object> FindShown(std::string_view path)
{
    const std::string_view name = path.substr(0, path.find('/'));
    for (const Scene* scene : Scene::All())
        for (size_t i = 0; i < scene->RootCount(); ++i)
            if (const auto found =
                    FindShown(*scene->Root(i), name, path.substr(std::min(name.size() + 1, path.size()))))
                return found;
    return {};
}

// Tells whether an object is shown. "Hero/Level = 2" compares its text, too; "no Login" is true if it isn't shown.
bool IsShown(std::string_view wanted)
{
    constexpr std::string_view Reads = " = ", Not = "no ";
    if (wanted.starts_with(Not)) return !IsShown(wanted.substr(Not.size()));
    const size_t end = wanted.find(Reads);
    const auto found = FindShown(wanted.substr(0, end));
    if (!found || end == std::string_view::npos) return bool(found);
    const Ref<Label> label = found->Get<Label>();
    return label && label->Text() == wanted.substr(end + Reads.size());
}

std::string TapPoint(const ScriptLine& line)
{
    Tap(Point(line, 0));
    return "";
}

std::string TapObject(const ScriptLine& line)
{
    const auto object = FindShown(line.text);
    const Rectangle* place = object ? Rectangle::Of(*object) : nullptr;
    if (!place) return line.text + " isn't shown";
    const glm::vec2 pixels = object->PointToWorld(glm::vec3(place->Local().Centre(), 0));
    const auto top = EventSystem::HitTop(pixels);
    if (!top || (!IsWithin(*top, *object) && !IsWithin(*object, *top)))
        return fmt::format("{} is covered by {}", line.text, top ? top->Name : "nothing that takes fingers");
    // Waits one frame before the tap, and longer while the screen ignores touches.
    do
        Application::SkipFrame(Frame60);
    while (EventSystem::Current()->IsInputBlocked(pixels, top));
    Tap(pixels);
    return {};
}

std::string Drag(const ScriptLine& line, Kind down, Kind move, Kind up)
{
    const glm::vec2 from = Point(line, 0), to = Point(line, 2);
    const int frames = std::max(int(line.numbers[4] / Frame60), 1);
    SendFinger(down, from);
    for (int i = 1; i <= frames; ++i)
        SendFinger(move, from + (to - from) * (float(i) / float(frames)));
    SendFinger(up, to);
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
    Application::SkipFrame(Frame60);
    return {};
}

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

std::string HoldKey(const ScriptLine& line)
{
    Key key;
    if (!ReadEnum(line.text, key)) return "there is no key " + line.text;
    Input::Post({.kind = Kind::KeyDown, .key = key});
    if (!line.numbers.empty()) Wait(line);
    Input::Post({.kind = Kind::KeyUp, .key = key});
    Application::SkipFrame(Frame60);
    return {};
}

std::string Step(const ScriptLine& line)
{
    for (double left = line.numbers[0]; left > 1e-9 && !Application::Quitting(); left -= Frame60)
        Application::SkipFrame(std::min(left, Frame60));
    return {};
}

std::string RunFrames(const ScriptLine& line)
{
    for (double left = line.numbers[0]; left >= 1 && !Application::Quitting(); --left)
        Application::SkipFrame(Frame60);
    return {};
}

std::string Until(const ScriptLine& line)
{
    const bool came = WaitUntil(line.numbers[0], [&] { return IsShown(line.text); });
    return came ? "" : fmt::format("{} isn't shown after {} seconds", line.text, line.numbers[0]);
}

std::string Expect(const ScriptLine& line) { return IsShown(line.text) ? "" : line.text + " isn't shown"; }
std::string ExpectNo(const ScriptLine& line) { return IsShown(line.text) ? line.text + " is shown" : ""; }
std::string SavePicture(const ScriptLine& line) { return Surface::SavePicture(line.text) ? "" : "no picture"; }
std::string SaveDump(const ScriptLine& line) { return SaveScreenDump(line.text) ? "" : "no dump"; }

// "road.png" becomes "road-login.png"
std::string FileOf(const std::string& option, const std::string& screen)
{
    const std::filesystem::path file = option;
    return (file.parent_path() / (file.stem().string() + "-" + screen + file.extension().string())).string();
}

std::string SaveScreen(const ScriptLine& line)
{
    const Options& given = Options::Given;
    // Nothing was drawn yet: drawing fades creatures, and their names and signs follow a frame later.
    if (given.offscreen && !given.picture.empty())
    {
        Surface::Pixels();
        Application::SkipFrame(Frame60);
    }
    if (!given.picture.empty() && !Surface::SavePicture(FileOf(given.picture, line.text))) return "no picture";
    return given.dump.empty() || SaveScreenDump(FileOf(given.dump, line.text)) ? "" : "no dump";
}

std::string Quit(const ScriptLine&)
{
    Application::Quit();
    return "";
}

std::string Follow(const ScriptLine& line)
{
    constexpr double Pause = 0.1;
    std::string told;
    for (size_t done = 0; !Application::Quitting();)
    {
        const std::string all = Files::Read(line.text).value_or("");
        const size_t end = all.find('\n', done);
        if (end == all.npos)
        {
            WaitUntil(Pause, [] { return false; });
            continue;
        }
        const std::string one = all.substr(done, end - done);
        done = end + 1;
        std::string failed;
        if (const auto script = Script::Parse(one, one, failed)) failed = script->Run();
        told += failed.empty() ? one + ": done\n" : failed + "\n";
        Files::Write(line.text + ".out", told);
    }
    return {};
}

constexpr ScriptCommand Commands[] = {
    {"tap", 2, false, TapPoint},     {"tap", 0, true, TapObject},       {"drag", 5, false, DragFinger},
    {"mouse", 5, false, DragMouse},  {"type", 0, true, Type},           {"key", 0, true, HoldKey},
    {"hold", 1, true, HoldKey},      {"wait", 1, false, Wait},          {"step", 1, false, Step},
    {"frames", 1, false, RunFrames}, {"until", 1, true, Until},         {"expect no", 0, true, ExpectNo},
    {"expect", 0, true, Expect},     {"picture", 0, true, SavePicture}, {"dump", 0, true, SaveDump},
    {"screen", 0, true, SaveScreen}, {"quit", 0, false, Quit},          {"follow", 0, true, Follow}};

std::deque<ScriptCommand> added;

// Reads the arguments after the name. Returns false if they don't suit the command.
bool ReadArguments(std::string_view rest, const ScriptCommand& command, ScriptLine& line)
{
    line.numbers.clear();
    for (size_t i = 0; i < command.numbers; ++i)
    {
        double number = 0;
        const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
        const bool whole = end == rest.data() + rest.size() || *end == ' ' || *end == '\t';
        if (error != std::errc() || !whole || !(number >= 0 && number < 1e6)) return false;
        line.numbers.push_back(number);
        rest = Trimmed(rest.substr(size_t(end - rest.data())));
    }
    line.command = &command;
    line.text = rest;
    return command.text != rest.empty();
}
}

void Script::AddCommand(std::string_view name, std::string (*run)(const ScriptLine&))
{
    added.push_back({name, 0, true, run});
}

std::optional<Script> Script::Parse(std::string name, std::string_view text, std::string& error)
{
    Script script;
    script._name = std::move(name);
    for (int number = 1; !text.empty(); ++number)
    {
        const std::string_view whole = text.substr(0, text.find('\n')), line = Trimmed(whole);
        text.remove_prefix(std::min(whole.size() + 1, text.size()));
        if (line.empty() || line.front() == '#') continue;
        ScriptLine read{.number = number, .command = nullptr, .numbers = {}, .text = {}};
        bool known = false, good = false;
        const auto attempt = [&](const ScriptCommand& command) {
            if (good || !line.starts_with(command.name) ||
                (line.size() > command.name.size() && line[command.name.size()] != ' '))
                return;
            known = true;
            good = ReadArguments(Trimmed(line.substr(command.name.size())), command, read);
        };
        std::ranges::for_each(Commands, attempt);
        std::ranges::for_each(added, attempt);
        if (!good)
        {
            error = fmt::format("{}:{}: {} {}", script._name, number,
                                known ? "wrong arguments:" : "unknown command:", line);
            return {};
        }
        script._lines.push_back(std::move(read));
    }
    return script;
}

std::string Script::Run() const
{
    for (const ScriptLine& line : _lines)
    {
        if (Application::Quitting()) break;
        if (const std::string failed = line.command->run(line); !failed.empty())
            return fmt::format("{}:{}: {}", _name, line.number, failed);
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
