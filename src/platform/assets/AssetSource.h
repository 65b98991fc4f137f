#pragma once
#include <memory>
#include <optional>
#include <string>

namespace Platform
{
// Where the catalogue gets its bytes from; names are those of the manifest. Any thread. Tests put their own behind it.
struct AssetSource
{
    virtual ~AssetSource() = default;
    virtual std::optional<std::string> Read(const std::string& file) = 0;
};

std::unique_ptr<AssetSource> AssetFolder(std::string path);
}
