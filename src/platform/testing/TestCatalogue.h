#pragma once
#include "assets/Assets.h"
#include "assets/Manifest.h"
#include "testing/Testing.h"
#include "text/Crypto.h"
#include <map>

namespace Platform::Testing
{
struct TestFiles final : AssetSource
{
    std::map<std::string, std::string> files;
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
        made->files[address] = bytes;
        const std::string digest = Hex(Sha256(BytesOf(bytes)));
        manifest += ManifestLine(
            {address, kind, address, bytes.size(), digest, "default", {dependencies.begin(), dependencies.end()}});
    }
    std::map<std::string, std::string>& Files()
    {
        made->files[std::string(Manifest::FileName)] = manifest;
        return made->files;
    }
    void Use()
    {
        Files();
        source = made.get();
        Assets::Init(std::move(made));
    }
    std::string manifest;
    std::unique_ptr<TestFiles> made = std::make_unique<TestFiles>();
    TestFiles* source = nullptr; // to change files while the catalogue uses them
    Lifetime Life;
};
}
