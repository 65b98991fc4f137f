#include "CodeDigests.h"
#include "Steps.h"
#include "assets/Assets.h"
#include <fmt/format.h>
#include <ranges>
#include <thread>

namespace
{
constexpr auto Words(std::string_view text)
{
    return std::views::split(text, ' ') |
           std::views::transform([](auto word) { return std::string_view(word.begin(), word.end()); });
}
constexpr bool IsCodeKnown(const Step& step)
{
    return std::ranges::all_of(Words(step.code), [](std::string_view word) {
        return std::ranges::any_of(CodeDigests, [word](const auto& source) { return source.first.starts_with(word); });
    });
}
static_assert(std::ranges::all_of(Steps, IsCodeKnown), "a step names code that isn't there");

std::string DigestOf(const Step& step)
{
    std::string digest;
    for (const auto& [source, own] : CodeDigests)
        if (std::ranges::any_of(Words(step.code), [source](std::string_view word) { return source.starts_with(word); }))
            digest += own;
    return digest;
}

bool Build(const std::string& sources, const std::string& output)
{
    try
    {
        AssetBuild build(sources, output);
        for (const Step& step : Steps)
            build.RunStep(DigestOf(step), step.run);
        return build.Finish();
    }
    catch (const std::exception& failure)
    {
        fmt::print(stderr, "error: {}\n", failure.what());
        return false;
    }
}

// Returns a text that changes whenever a file in the folder does.
std::string StampOf(const std::string& folder)
try
{
    std::string stamp;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        stamp += fmt::format("{} {}\n", file.path().native(), file.last_write_time().time_since_epoch().count());
    return stamp;
}
catch (const std::filesystem::filesystem_error&) // a file was deleted meanwhile
{
    return {};
}

int Run(const Command& command, std::span<const std::string> arguments)
try
{
    return command.run(arguments);
}
catch (const std::exception& failure)
{
    fmt::print(stderr, "error: {}\n", failure.what());
    return 1;
}

int Help()
{
    fmt::print(
        "assetc [--watch] [SOURCES [OUTPUT]]\n"
        "Makes what the client loads from the files in SOURCES (assets) into OUTPUT (beside this program's folder).\n"
        "--watch goes on doing so whenever a file changes; the gallery shows it at once, a running game when it loads "
        "it first.\n\nSteps:\n");
    for (const Step& step : Steps)
        fmt::print("  {:10} {}\n", step.name, step.what);
    fmt::print("\nassetc COMMAND ...\n");
    for (const Command& command : Commands)
        fmt::print("  {:10} {}\n", command.name, command.what);
    return 2;
}
}

int main(int count, char** arguments)
{
    const std::vector<std::string> words(arguments + 1, arguments + count);
    for (const Command& command : Commands)
        if (!words.empty() && words[0] == command.name) return Run(command, std::span(words).subspan(1));
    std::string folders[] = {"assets", Platform::Assets::FolderBesideProgram()};
    bool watch = false;
    size_t given = 0;
    for (const std::string& argument : words)
        if (argument == "--watch")
            watch = true;
        else if (argument.starts_with("-") || given == std::size(folders))
            return Help();
        else
            folders[given++] = argument;
    bool good = false;
    std::string built;
    do
    {
        if (const std::string stamp = StampOf(folders[0]); stamp != built)
        {
            good = Build(folders[0], folders[1]);
            built = stamp;
        }
        else
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
    } while (watch);
    return good ? 0 : 1;
}
