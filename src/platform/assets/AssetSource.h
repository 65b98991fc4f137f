#pragma once
#include <memory>
#include <optional>
#include <string>

namespace Platform
{
// Reads the files that came with the program, by their names in the manifest. Any thread. Tests use their own.
struct AssetSource
{
    virtual ~AssetSource() = default;
    virtual std::optional<std::string> Read(const std::string& file) = 0;
};

std::unique_ptr<AssetSource> AssetFolder(std::string path); // reads from a folder
}
