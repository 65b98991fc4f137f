#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Platform
{
// Access to the disk. Tests install their own with Files::Use().
struct FileStore
{
    virtual ~FileStore() = default;
    virtual std::optional<std::string> Read(const std::string& path);
    virtual bool Exists(const std::string& path);
    virtual bool Write(const std::string& path, std::string_view bytes);
    virtual bool Change(const std::string& path, const std::function<std::string(std::string_view)>& change);
};

// Reads and writes whole files. A missing file is no failure; all other errors are logged.
class Files
{
public:
    static std::optional<std::string> Read(const std::string& path) { return _store->Read(path); }
    static bool Exists(const std::string& path) { return _store->Exists(path); }
    // Writes a new file that replaces the old one: all or nothing. Creates missing folders. On failure `errno` has the
    // reason.
    static bool Write(const std::string& path, std::string_view bytes) { return _store->Write(path, bytes); }
    // The same for files that several programs change: `change` gets the current content, empty without a file. It
    // never waits: while another program is writing, it returns false with `errno` EWOULDBLOCK and logs nothing.
    static bool Change(const std::string& path, const std::function<std::string(std::string_view)>& change)
    {
        return _store->Change(path, change);
    }
    // Reserves the path for this program until it ends. Returns false while another program has reserved it; true if
    // the disk has no locks.
    static bool Claim(const std::string& path);
    static std::string CacheFolder(); // for files that the game can fetch again, such as pictures from the web

    static void Use(FileStore& store) { _store = &store; }
    static void UseMachine();

private:
    static FileStore* _store;
};
}
