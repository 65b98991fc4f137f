#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Platform
{
// The disk. Tests put their own behind Files.
struct FileStore
{
    virtual ~FileStore() = default;
    virtual std::optional<std::string> Read(const std::string& path);
    virtual bool Exists(const std::string& path);
    virtual bool Write(const std::string& path, std::string_view bytes);
    virtual bool Change(const std::string& path, const std::function<std::string(std::string_view)>& change);
};

// Whole files. A missing one is no failure; every other trouble is logged.
class Files
{
public:
    static std::optional<std::string> Read(const std::string& path) { return _store->Read(path); }
    static bool Exists(const std::string& path) { return _store->Exists(path); }
    // All or nothing: a new file that takes the place of the old one. Makes missing folders. `errno` says why it fails.
    static bool Write(const std::string& path, std::string_view bytes) { return _store->Write(path, bytes); }
    // The same for files that several programs change: `change` gets what is there now, nothing without a file. It waits for
    // nobody: while another program is at it, the answer is false, `errno` EWOULDBLOCK, and no line in the log.
    static bool Change(const std::string& path, const std::function<std::string(std::string_view)>& change) { return _store->Change(path, change); }
    static bool Claim(const std::string& path); // until this program ends; false while another one has it. Without locks: everybody's
    static std::string DataFolder();            // for what the game keeps and can fetch again, such as pictures from the web

    static void Use(FileStore& store) { _store = &store; }
    static void UseMachine();

private:
    static FileStore* _store;
};
}
