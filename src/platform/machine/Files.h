#pragma once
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
};

// Whole files. A missing one is no failure; every other trouble is logged.
class Files
{
public:
    static std::optional<std::string> Read(const std::string& path) { return _store->Read(path); }
    static bool Exists(const std::string& path) { return _store->Exists(path); }
    // All or nothing: a new file that takes the place of the old one. Makes missing folders.
    static bool Write(const std::string& path, std::string_view bytes) { return _store->Write(path, bytes); }
    static std::string DataFolder(); // for what the game keeps and can fetch again, such as pictures from the web

    static void Use(FileStore& store) { _store = &store; }
    static void UseMachine();

private:
    static FileStore* _store;
};
}
