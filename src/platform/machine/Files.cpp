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

// A temporary file that will replace another one. A lock keeps other programs away from it; the system releases that of
// a killed program, and the next one overwrites the remains. On failure `errno` has the reason.
class TemporaryFile
{
public:
    TemporaryFile() = default;
    TemporaryFile(const TemporaryFile&) = delete;
    ~TemporaryFile()
    {
        const int error = errno;
        if (_file >= 0 && !_path.empty()) unlink(_path.c_str());
        if (_file >= 0) close(_file);
        errno = error;
    }

    // Creates the file. `errno` is EWOULDBLOCK if another program uses it.
    bool Open(const std::string& path)
    {
        std::error_code error;
        if (const auto folder = std::filesystem::path(path).parent_path(); !folder.empty())
            std::filesystem::create_directories(folder, error);
        if (error)
        {
            errno = error.value();
            return false;
        }
        while ((_file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666)) >= 0)
        {
            // Any other error means that this disk has no locks.
            const bool isInUse = flock(_file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
            if (!isInUse && IsFileAt(path))
            {
                _path = path;
                return true;
            }
            close(std::exchange(_file, -1));
            if (isInUse)
            {
                errno = EWOULDBLOCK;
                return false;
            }
        }
        return false;
    }

    // The data isn't forced to the disk, which would cost a frame. A killed process still leaves either the old file or
    // the new one.
    bool WriteAndRename(const std::string& path, std::string_view bytes)
    {
        if (ftruncate(_file, 0) != 0) return false;
        while (!bytes.empty())
        {
            const ssize_t count = write(_file, bytes.data(), bytes.size());
            if (count < 0 && errno != EINTR) return false;
            bytes.remove_prefix(size_t(std::max<ssize_t>(count, 0)));
        }
        if (close(dup(_file)) != 0) return false; // network disks report errors at `close`; the lock must stay
        if (rename(_path.c_str(), path.c_str()) != 0) return false;
        _path.clear();
        return true;
    }

private:
    // Returns false if another program has renamed or deleted the file between our `open` and `flock`.
    bool IsFileAt(const std::string& path) const
    {
        struct stat opened, found;
        return fstat(_file, &opened) == 0 && stat(path.c_str(), &found) == 0 && opened.st_ino == found.st_ino &&
               opened.st_dev == found.st_dev;
    }
    int _file = -1;
    std::string _path; // empty = there is nothing to delete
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

std::string Files::CacheFolder() { return Folders::Caches(); }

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

// Logs the reason in `errno`, and keeps it there.
static void LogError(const char* function, const std::string& path)
{
    const int error = errno;
    Log::Write(LogLevel::Error, fmt::format("Files.{}({}) - {}", function, path, std::strerror(error)));
    errno = error;
}

std::optional<std::string> FileStore::Read(const std::string& path)
{
    auto bytes = Load(path);
    if (!bytes && errno != ENOENT) LogError("Read", path);
    return bytes;
}

bool FileStore::Exists(const std::string& path)
{
    std::error_code ignored;
    return std::filesystem::exists(path, ignored);
}

bool FileStore::Write(const std::string& path, std::string_view bytes)
{
    TemporaryFile temporary;
    bool isOpen = temporary.Open(path + ".new");
    for (int i = 2; !isOpen && errno == EWOULDBLOCK; ++i) // another program is writing the same file
        isOpen = temporary.Open(fmt::format("{}.new{}", path, i));
    if (isOpen && temporary.WriteAndRename(path, bytes)) return true;
    LogError("Write", path);
    return false;
}

bool FileStore::Change(const std::string& path, const std::function<std::string(std::string_view)>& change)
{
    TemporaryFile temporary; // all programs use the same one, so its lock covers reading and writing
    if (!temporary.Open(path + ".new"))
    {
        if (errno != EWOULDBLOCK) LogError("Change", path);
        return false;
    }
    errno = 0;
    const auto before = Load(path);
    const bool isReadable = before || errno == ENOENT;
    if (isReadable && temporary.WriteAndRename(path, change(before.value_or("")))) return true;
    LogError("Change", path);
    return false;
}
}
