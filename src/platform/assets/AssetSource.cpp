#include "assets/AssetSource.h"
#include <fstream>
#include <iterator>

namespace Platform
{
namespace
{
struct Folder final : AssetSource
{
    explicit Folder(std::string p) : path(std::move(p)) {}
    std::optional<std::string> Read(const std::string& file) override
    {
        std::ifstream in(path + "/" + file, std::ios::binary | std::ios::ate);
        if (!in) return {};
        std::string bytes(size_t(in.tellg()), '\0');
        in.seekg(0);
        if (!in.read(bytes.data(), std::streamsize(bytes.size()))) return {};
        return bytes;
    }
    const std::string path;
};
}

std::unique_ptr<AssetSource> AssetFolder(std::string path) { return std::make_unique<Folder>(std::move(path)); }
}
