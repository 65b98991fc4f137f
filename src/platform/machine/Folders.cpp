#include "machine/Folders.h"
#include <cstdlib>
#include <filesystem>
#include <pwd.h>
#include <unistd.h>

namespace Platform
{
namespace
{
std::string commonFolder; // for all kinds of files; empty = the desktop's folders

std::string Home()
{
    const char* home = std::getenv("HOME");
    if (home && *home == '/') return home;
    const passwd* user = getpwuid(getuid()); // services and bare containers have no HOME
    return user && user->pw_dir ? user->pw_dir : "";
}

// Returns the folder as the XDG standard for desktops defines it: from an environment variable, else a default
// one in the home folder.
std::string FindFolder(const char* name, const char* variable, const char* defaultInHome)
{
    if (!commonFolder.empty()) return commonFolder + "/" + name;
    const char* folder = std::getenv(variable);
    if (folder && *folder == '/') return std::string(folder) + "/corvane"; // relative paths must be ignored
    return Home() + defaultInHome + "/corvane";
}
}

std::string Folders::Settings() { return FindFolder("settings", "XDG_CONFIG_HOME", "/.config"); }
std::string Folders::Caches() { return FindFolder("caches", "XDG_CACHE_HOME", "/.cache"); }
std::string Folders::Logs() { return FindFolder("logs", "XDG_STATE_HOME", "/.local/state"); }
std::string Folders::Data() { return FindFolder("data", "XDG_DATA_HOME", "/.local/share"); }

// The files are beside the program's folder in a build, and in `share` after an installation.
std::string Folders::Game()
{
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    const std::filesystem::path parent = program.parent_path().parent_path(), installed = parent / "share/corvane";
    return std::filesystem::exists(installed) ? installed : parent;
}

void Folders::KeepAllIn(std::string folder) { commonFolder = std::move(folder); }
}
