#include "Steps.h"
#include "assets/Assets.h"
#include <fmt/format.h>
#include <thread>

namespace
{
bool Build(const std::string& sources, const std::string& output)
{
    try
    {
        AssetBuild build(sources, output);
        for (const Step& step : Steps) build.RunStep(step.version, step.run);
        return build.Finish();
    }
    catch (const std::exception& failure)
    {
        fmt::print(stderr, "error: {}\n", failure.what());
        return false;
    }
}

// Another one after every change of a file.
std::string StampOf(const std::string& folder)
try
{
    std::string stamp;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        stamp += fmt::format("{} {}\n", file.path().native(), file.last_write_time().time_since_epoch().count());
    return stamp;
}
catch (const std::filesystem::filesystem_error&) // one has just gone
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
    fmt::print("assetc [--watch] [SOURCES [OUTPUT]]\n"
               "Makes what the client loads from the files in SOURCES (assets) into OUTPUT (beside this program's folder).\n"
               "--watch goes on doing so whenever a file changes; a program started with --watch shows it.\n\nSteps:\n");
    for (const Step& step : Steps) fmt::print("  {:10} {}\n", step.name, step.what);
    fmt::print("\nassetc COMMAND ...\n");
    for (const Command& command : Commands) fmt::print("  {:10} {}\n", command.name, command.what);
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
        if (argument == "--watch") watch = true;
        else if (argument.starts_with("-") || given == std::size(folders)) return Help();
        else folders[given++] = argument;
    bool good = false;
    std::string built;
    do
    {
        if (const std::string stamp = StampOf(folders[0]); stamp != built) good = Build(folders[0], folders[1]), built = stamp;
        else std::this_thread::sleep_for(std::chrono::milliseconds(200));
    } while (watch);
    return good ? 0 : 1;
}
