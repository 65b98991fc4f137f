#include "machine/Folders.h"
#include <cstdlib>

namespace Platform
{
namespace
{
std::string all;

std::string Choose(const char* name, const char* variable, const char* below)
{
    if (!all.empty()) return all + "/" + name;
    const char* set = std::getenv(variable);
    if (set && *set == '/') return std::string(set) + "/corvane"; // relative ones must be ignored
    const char* home = std::getenv("HOME");
    return std::string(home ? home : "/tmp") + below + "/corvane";
}
}

std::string Folders::Settings() { return Choose("settings", "XDG_CONFIG_HOME", "/.config"); }
std::string Folders::Caches() { return Choose("caches", "XDG_CACHE_HOME", "/.cache"); }
std::string Folders::Logs() { return Choose("logs", "XDG_STATE_HOME", "/.local/state"); }
void Folders::KeepAllIn(std::string folder) { all = std::move(folder); }
}
