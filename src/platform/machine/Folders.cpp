#include "machine/Folders.h"
#include <cstdlib>
#include <filesystem>
#include <pwd.h>
#include <unistd.h>

namespace Platform
{
namespace
{
std::string all;

std::string Home()
{
    const char* home = std::getenv("HOME");
    if (home && *home == '/') return home;
    const passwd* user = getpwuid(getuid()); // services and bare containers have no HOME
    return user && user->pw_dir ? user->pw_dir : "";
}

std::string Choose(const char* name, const char* variable, const char* below)
{
    if (!all.empty()) return all + "/" + name;
    const char* set = std::getenv(variable);
    if (set && *set == '/') return std::string(set) + "/corvane"; // relative paths must be ignored
    return Home() + below + "/corvane";
}
}

std::string Folders::Settings() { return Choose("settings", "XDG_CONFIG_HOME", "/.config"); }
std::string Folders::Caches() { return Choose("caches", "XDG_CACHE_HOME", "/.cache"); }
std::string Folders::Logs() { return Choose("logs", "XDG_STATE_HOME", "/.local/state"); }
std::string Folders::Data() { return Choose("data", "XDG_DATA_HOME", "/.local/share"); }

// The files are beside the program's folder in a build, and in `share` after an installation.
std::string Folders::Game()
{
    const std::filesystem::path place = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path(),
                                installed = place / "share/corvane";
    return std::filesystem::exists(installed) ? installed : place;
}

void Folders::KeepAllIn(std::string folder) { all = std::move(folder); }
}
