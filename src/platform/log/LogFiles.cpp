#include "log/LogFiles.h"
#include "log/LogLines.h"
#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <set>

namespace Platform
{
namespace
{
constexpr size_t KeptRuns = 5; // including the current one
constexpr std::string_view Endings[] = {".log", ".reports", ".events", ".crash"};
std::mutex lock;
std::string stem; // folder and name without ending; empty while closed

// Makes room for the files of a new run.
void RemoveOldRuns(const std::filesystem::path& folder)
{
    std::error_code ignored;
    std::set<std::filesystem::path> names; // without endings; they begin with the date, so the first is the oldest
    for (const auto& file : std::filesystem::directory_iterator(folder, ignored))
        if (std::ranges::count(Endings, file.path().extension())) names.insert(file.path().stem());
    while (names.size() >= KeptRuns)
    {
        for (const std::string_view ending : Endings)
            std::filesystem::remove(folder / (names.begin()->string() + std::string(ending)), ignored);
        names.erase(names.begin());
    }
}
}

void LogFiles::Open(const std::string& folder)
{
    std::string name = LogLines::Now();
    std::ranges::replace_if(name, [](char c) { return c == ' ' || c == ':' || c == '.'; }, '-');
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    RemoveOldRuns(folder);
    {
        const std::lock_guard hold(lock);
        stem = fmt::format("{}/{}", folder, name);
    }
    Log::OpenFile(PathOf(".log"));
}

void LogFiles::Close()
{
    const std::lock_guard hold(lock);
    stem.clear();
    Log::OpenFile({});
}

std::string LogFiles::PathOf(std::string_view ending)
{
    const std::lock_guard hold(lock);
    return stem.empty() ? "" : stem + std::string(ending);
}

void LogFiles::Append(std::string_view ending, std::string_view line)
{
    const std::string path = PathOf(ending);
    if (!path.empty()) std::ofstream(path, std::ios::app) << LogLines::Now() << ' ' << line << '\n';
}
}
