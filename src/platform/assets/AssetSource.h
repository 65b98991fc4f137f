#pragma once
#include <memory>
#include <optional>
#include <string>

namespace Platform
{
// The source of the catalogue's files, whose names are those of the manifest. Any thread. Tests use their own.
struct AssetSource
{
    virtual ~AssetSource() = default;
    virtual std::optional<std::string> Read(const std::string& file) = 0;
};

std::unique_ptr<AssetSource> AssetFolder(std::string path);
}
