#include "machine/Files.h"
#include "log/Log.h"
#include "machine/Folders.h"
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fmt/format.h>
#include <memory>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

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

// A new file that will replace another one. A lock keeps other programs away from it; the system releases that of a
// killed program, and the next one overwrites the remains. On failure `errno` has the reason.
class FreshFile
{
public:
    FreshFile() = default;
    FreshFile(const FreshFile&) = delete;
    ~FreshFile()
    {
        const int why = errno;
        if (_file >= 0 && !_name.empty()) unlink(_name.c_str());
        if (_file >= 0) close(_file);
        errno = why;
    }

    bool Take(const std::string& name)
    {
        std::error_code error;
        if (const auto folder = std::filesystem::path(name).parent_path(); !folder.empty())
            std::filesystem::create_directories(folder, error);
        if (error)
        {
            errno = error.value();
            return false;
        }
        while ((_file = open(name.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666)) >= 0)
        {
            const bool taken = flock(_file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; // some disks have no locks
            if (!taken && IsStill(name))
            {
                _name = name;
                return true;
            }
            close(std::exchange(_file, -1));
            if (taken)
            {
                errno = EWOULDBLOCK;
                return false;
            }
        }
        return false;
    }

    // The data isn't forced to the disk, which would cost a frame. A killed process still leaves either the old file or
    // the new one.
    bool Replace(const std::string& path, std::string_view bytes)
    {
        if (ftruncate(_file, 0) != 0) return false;
        while (!bytes.empty())
        {
            const ssize_t count = write(_file, bytes.data(), bytes.size());
            if (count < 0 && errno != EINTR) return false;
            bytes.remove_prefix(size_t(std::max<ssize_t>(count, 0)));
        }
        if (close(dup(_file)) != 0 || rename(_name.c_str(), path.c_str()) != 0)
            return false; // network disks report errors at `close`
        _name.clear();
        return true;
    }

private:
    bool IsStill(const std::string& name) const // false: another program has renamed or deleted it meanwhile
    {
        struct stat ours, there;
        return fstat(_file, &ours) == 0 && stat(name.c_str(), &there) == 0 && ours.st_ino == there.st_ino &&
               ours.st_dev == there.st_dev;
    }
    int _file = -1;
    std::string _name;
};
}

constinit FileStore* Files::_store = &disk;
void Files::UseMachine() { _store = &disk; }
bool Files::Claim(const std::string& path)
{
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
    const int file = open((path + ".lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600); // stays open to keep the lock
    if (file < 0 || flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return true;
    close(file);
    return false;
}

std::string Files::DataFolder() { return Folders::Caches(); }

// On failure `errno` has the reason.
static std::optional<std::string> Load(const std::string& path)
{
    std::string bytes;
    const OpenFile file{std::fopen(path.c_str(), "rbe")};
    if (!file) return {};
    char part[1 << 14];
    while (const size_t count = std::fread(part, 1, sizeof part, file.get()))
        bytes.append(part, count);
    if (std::ferror(file.get())) return {};
    return bytes;
}

static bool Complain(const char* what, const std::string& path)
{
    const int why = errno;
    Log::Write(LogLevel::Error, fmt::format("Files.{}({}) - {}", what, path, std::strerror(why)));
    errno = why;
    return false;
}

std::optional<std::string> FileStore::Read(const std::string& path)
{
    auto bytes = Load(path);
    if (!bytes && errno != ENOENT) Complain("Read", path);
    return bytes;
}

bool FileStore::Exists(const std::string& path)
{
    std::error_code ignored;
    return std::filesystem::exists(path, ignored);
}

bool FileStore::Write(const std::string& path, std::string_view bytes)
{
    FreshFile fresh;
    bool good = fresh.Take(path + ".new");
    for (int i = 2; !good && errno == EWOULDBLOCK; ++i)
        good = fresh.Take(fmt::format("{}.new{}", path, i));
    return (good && fresh.Replace(path, bytes)) || Complain("Write", path);
}

bool FileStore::Change(const std::string& path, const std::function<std::string(std::string_view)>& change)
{
    FreshFile fresh;
    if (!fresh.Take(path + ".new")) return errno != EWOULDBLOCK && Complain("Change", path);
    errno = 0;
    const auto before = Load(path);
    const bool good = (before || errno == ENOENT) && fresh.Replace(path, change(before.value_or("")));
    return good || Complain("Change", path);
}
}
