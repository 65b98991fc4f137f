#include "machine/Files.h"
#include "log/Log.h"
#include "machine/Folders.h"
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fmt/format.h>
#include <memory>

namespace Platform
{
namespace
{
FileStore disk;

struct Close
{
    void operator()(FILE* file) const { std::fclose(file); }
};
using OpenFile = std::unique_ptr<FILE, Close>;
}

constinit FileStore* Files::_store = &disk;
void Files::UseMachine() { _store = &disk; }
std::string Files::DataFolder() { return Folders::Caches(); }

std::optional<std::string> FileStore::Read(const std::string& path)
{
    std::string bytes;
    if (const OpenFile file{std::fopen(path.c_str(), "rbe")})
    {
        char part[1 << 14];
        while (const size_t count = std::fread(part, 1, sizeof part, file.get())) bytes.append(part, count);
        if (!std::ferror(file.get())) return bytes;
    }
    if (errno != ENOENT) Log::Write(LogLevel::Error, fmt::format("Files.Read({}) - {}", path, std::strerror(errno)));
    return {};
}

bool FileStore::Exists(const std::string& path)
{
    std::error_code ignored;
    return std::filesystem::exists(path, ignored);
}

// Not forced to the medium, which would cost a frame: whoever kills the process finds the old file or the new one.
bool FileStore::Write(const std::string& path, std::string_view bytes)
{
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
    const std::string fresh = path + ".new";
    bool good = false;
    if (OpenFile file{std::fopen(fresh.c_str(), "wbe")})
    {
        good = std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size();
        good = std::fclose(file.release()) == 0 && good && std::rename(fresh.c_str(), path.c_str()) == 0;
    }
    if (good) return true;
    Log::Write(LogLevel::Error, fmt::format("Files.Write({}) - {}", path, std::strerror(errno)));
    std::filesystem::remove(fresh, ignored);
    return false;
}
}
