#include "CodeDigests.h"
#include "Steps.h"
#include "assets/Assets.h"
#include <fmt/format.h>
#include <ranges>
#include <thread>

namespace
{
constexpr auto SplitWords(std::string_view text)
{
    return std::views::split(text, ' ') |
           std::views::transform([](auto word) { return std::string_view(word.begin(), word.end()); });
}

constexpr bool HasAllCodeFiles(const Step& step)
{
    return std::ranges::all_of(SplitWords(step.codeFiles), [](std::string_view prefix) {
        return std::ranges::any_of(CodeDigests,
                                   [prefix](const auto& source) { return source.first.starts_with(prefix); });
    });
}
static_assert(std::ranges::all_of(Steps, HasAllCodeFiles), "a step names code files that don't exist");

// Returns a text that changes whenever the code of the step does.
std::string CodeDigestOf(const Step& step)
{
    std::string digests;
    for (const auto& [source, digest] : CodeDigests)
        if (std::ranges::any_of(SplitWords(step.codeFiles),
                                [source](std::string_view prefix) { return source.starts_with(prefix); }))
            digests += digest;
    return digests;
}

bool Build(const std::string& sources, const std::string& output)
{
    try
    {
        AssetBuild build(sources, output);
        for (const Step& step : Steps)
            build.RunStep(CodeDigestOf(step), step.run);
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
catch (const std::filesystem::filesystem_error&) // a file was deleted meanwhile, or there is no such folder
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

int PrintHelp()
{
    fmt::print(
        "assetc [--watch] [SOURCES [OUTPUT]]\n"
        "Makes what the client loads from the files in SOURCES (assets) into OUTPUT (beside this program's folder).\n"
        "--watch goes on doing so whenever a file changes; the gallery shows it at once, a running game when it loads "
        "it first.\n\nSteps:\n");
    for (const Step& step : Steps)
        fmt::print("  {:10} {}\n", step.name, step.help);
    fmt::print("\nassetc COMMAND ...\n");
    for (const Command& command : Commands)
        fmt::print("  {:10} {}\n", command.name, command.help);
    return 2;
}

// Builds the assets; with `watches` again after every change, until the program is ended.
bool BuildOrWatch(const std::string& sources, const std::string& output, bool watches)
{
    bool succeeded = false;
    std::optional<std::string> lastStamp; // nullopt before the first build
    do
    {
        if (const std::string stamp = StampOf(sources); stamp != lastStamp)
        {
            succeeded = Build(sources, output);
            lastStamp = stamp;
        }
        else
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
    } while (watches);
    return succeeded;
}
}

int main(int count, char** values)
{
    const std::vector<std::string> arguments(values + 1, values + count);
    for (const Command& command : Commands)
        if (!arguments.empty() && arguments[0] == command.name) return Run(command, std::span(arguments).subspan(1));
    std::string folders[] = {"assets", Platform::Assets::FolderBesideProgram()}; // sources, output
    bool watches = false;
    size_t givenFolders = 0;
    for (const std::string& argument : arguments)
        if (argument == "--watch")
            watches = true;
        else if (argument.starts_with("-") || givenFolders == std::size(folders))
            return PrintHelp();
        else
            folders[givenFolders++] = argument;
    return BuildOrWatch(folders[0], folders[1], watches) ? 0 : 1;
}
