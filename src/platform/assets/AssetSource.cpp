#include "assets/AssetSource.h"
#include "machine/Files.h"

namespace Platform
{
namespace
{
struct Folder final : AssetSource
{
    explicit Folder(std::string p) : path(std::move(p)) {}
    std::optional<std::string> Read(const std::string& file) override { return Files::Read(path + "/" + file); }
    const std::string path;
};
}

std::unique_ptr<AssetSource> AssetFolder(std::string path) { return std::make_unique<Folder>(std::move(path)); }
}
