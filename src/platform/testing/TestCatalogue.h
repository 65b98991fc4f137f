#pragma once
#include "assets/Assets.h"
#include "assets/Manifest.h"
#include "testing/Testing.h"
#include "text/Crypto.h"
#include <map>

namespace Platform::Testing
{
// Asset files in memory.
struct TestFiles final : AssetSource
{
    std::map<std::string, std::string> files; // contents by address
    std::optional<std::string> Read(const std::string& file) override
    {
        const auto found = files.find(file);
        return found == files.end() ? std::nullopt : std::optional(found->second);
    }
};

// Assets for a test: add them, then use them.
//
//     TestCatalogue files;
//     files.Add("Popup.xml", "template", "<object .../>");
//     files.Use();
struct TestCatalogue
{
    void Add(const std::string& address, std::string_view kind, const std::string& bytes,
             const std::vector<std::string>& dependencies = {})
    {
        pending->files[address] = bytes;
        const std::string digest = Hex(Sha256(BytesOf(bytes)));
        manifest += ManifestLine(
            {address, kind, address, bytes.size(), digest, "default", {dependencies.begin(), dependencies.end()}});
    }
    // Returns the added files, with a manifest that lists them.
    std::map<std::string, std::string>& FilesWithManifest()
    {
        pending->files[std::string(Manifest::FileName)] = manifest;
        return pending->files;
    }
    void Use() // replaces all assets of the program
    {
        FilesWithManifest();
        inUse = pending.get();
        Assets::Init(std::move(pending));
    }
    std::string manifest;
    std::unique_ptr<TestFiles> pending = std::make_unique<TestFiles>(); // null after Use()
    TestFiles* inUse = nullptr; // null before Use(); a test may change these files later
    Lifetime Life;              // makes this an owner, for callbacks that end with it
};
}
